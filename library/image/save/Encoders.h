// Images as the bytes of a file; none when the format can't hold the image.
#pragma once

#include "library/image/BaseImage.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace ReRuv {

std::optional<std::vector<uint8_t>> EncodePng(const BaseImage& image, int compressionLevel);
std::optional<std::vector<uint8_t>> EncodeJpeg(const BaseImage& image, int quality);

} // namespace ReRuv
