// Large pictures: the title, the sky, the night when the lighthouse shines again.
#pragma once

#include "samples/first-steps/Painter.h"

namespace FirstSteps {

constexpr Point LampPlace = {478, 156}; // of the lighthouse in the title and in the ending

Canvas TitleScene();
Canvas NightScene();
Canvas Beam();      // its light, to be turned about its middle
Canvas StarrySky(); // goes on over its edges, as the two below do
Canvas Mist();
Canvas CloudShadows();

} // namespace FirstSteps
