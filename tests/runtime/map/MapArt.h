// Painted images for the tests' maps, at any tile size.
#pragma once

#include <string>

namespace TestSupport {

// "Tiles.png", "Water.png" (an auto-tile with two frames), "HeroTX.png", "Person.png", "Sky.png" and
// "Mist.png".
void PaintMapImages(const std::string& dataFolder, int chipSize);

} // namespace TestSupport
