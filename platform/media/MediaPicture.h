// Decodes images in formats that our own loaders don't know, through FFmpeg.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Platform {

struct MediaPicture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels; // blue, green, red, alpha; rows from the top without padding
};

// The first picture of an image file; none when it is damaged, unknown or has more than `mostPixels`.
std::optional<MediaPicture> DecodePicture(std::span<const uint8_t> file, int64_t mostPixels);

} // namespace Platform
