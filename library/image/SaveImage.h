// Writes images to files. An existing file stays as it was until the new one is complete; -1 when that fails,
// and for images that the format can't hold.
#pragma once

#include "library/image/BaseImage.h"

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

int SaveBaseImageBmpFile(std::string_view path, const BaseImage& image); // without alpha
int SaveBaseImagePngFile(std::string_view path, const BaseImage& image, int compressionLevel); // 0 to 9
int SaveBaseImageJpegFile(std::string_view path, const BaseImage& image, int quality);         // 0 to 100

// The same files in memory; empty when they can't be made.
std::vector<uint8_t> EncodeBaseImageAsPng(const BaseImage& image, int compressionLevel);
std::vector<uint8_t> EncodeBaseImageAsJpeg(const BaseImage& image, int quality);
int WriteImageFile(std::string_view path, const std::vector<uint8_t>& file); // -1 for an empty one

// One image, or six for a cube map; with two levels or more each image is followed by its smaller ones.
int SaveBaseImageDdsFile(std::string_view path, std::span<const BaseImage> images, bool cubeMap = false,
                         int levelCount = 1);

} // namespace ReRuv
