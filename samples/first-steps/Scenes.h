// Large pictures: the title, the sky, the night when the lighthouse shines again.
#pragma once

#include "samples/first-steps/Painter.h"

namespace FirstSteps {

constexpr Point LampPlace = {478, 156}; // the lamp of the lighthouse in the title and in the ending

Canvas TitleScene();
Canvas NightScene();
Canvas Beam();      // the light of the lighthouse, to be turned about its middle
Canvas StarrySky(); // can be repeated seamlessly, like `Mist` and `CloudShadows`
Canvas Mist();
Canvas CloudShadows();

} // namespace FirstSteps
