// Things that move, open or glow: the pictures of events that aren't people.
#pragma once

#include "samples/first-steps/Painter.h"

#include <string>
#include <utility>
#include <vector>

namespace FirstSteps {

// Pictures by file name. A name that ends in "$" is a single picture; one in "TX" is a sheet with four rows
// of six cells, three at rest and three in motion.
std::vector<std::pair<std::string, Canvas>> Sprites();

Canvas LargeStar(); // for the ending

} // namespace FirstSteps
