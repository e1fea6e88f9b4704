// Writes images with plain pixels through libpng and libjpeg. The file is put together in memory, so an old
// one stays as it was when that fails. 0 or -1.
#pragma once

#include "library/image/BaseImage.h"

#include <string_view>

namespace ReRuv {

int WritePngFile(std::string_view path, const BaseImage& image, int compressionLevel);
int WriteJpegFile(std::string_view path, const BaseImage& image, int quality);

} // namespace ReRuv
