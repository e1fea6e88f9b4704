// Makes files of images with plain pixels through libpng and libjpeg, in memory. Empty when that fails.
#pragma once

#include "library/image/BaseImage.h"

#include <cstdint>
#include <vector>

namespace ReRuv {

std::vector<uint8_t> MakePngFile(const BaseImage& image, int compressionLevel);
std::vector<uint8_t> MakeJpegFile(const BaseImage& image, int quality);

} // namespace ReRuv
