// Things that move, open or glow: the pictures of events that aren't people.
#pragma once

#include "samples/first-steps/Painter.h"

#include <string>
#include <utility>
#include <vector>

namespace FirstSteps {

// By file name. Names that end in "$" are one picture; in "TX" six across (three at rest, three in motion)
// and four rows.
std::vector<std::pair<std::string, Canvas>> Sprites();

Canvas LargeStar(); // of the ending

} // namespace FirstSteps
