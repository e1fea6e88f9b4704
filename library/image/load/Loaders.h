// The loaders of the chain. Each gets a whole file that begins with the signature of its format, if there is
// one, but may be damaged or malicious. True: the image is complete. False: the next loader gets its turn,
// and `image` may hold anything.
#pragma once

#include "library/image/BaseImage.h"

#include <cstdint>
#include <span>

namespace ReRuv {

using ImageLoaderFunction = bool (*)(std::span<const uint8_t> file, BaseImage& image);

bool LoadBmpImage(std::span<const uint8_t> file, BaseImage& image);
bool LoadJpegImage(std::span<const uint8_t> file, BaseImage& image);
bool LoadPngImageFast(std::span<const uint8_t> file, BaseImage& image); // all but interlaced ones
bool LoadPngImage(std::span<const uint8_t> file, BaseImage& image);
bool LoadTgaImage(std::span<const uint8_t> file, BaseImage& image);
bool LoadDdsImage(std::span<const uint8_t> file, BaseImage& image);
bool LoadTiffImage(std::span<const uint8_t> file, BaseImage& image);
bool LoadBgraImage(std::span<const uint8_t> file, BaseImage& image);    // our own: plain pixels
bool LoadDbimImage(std::span<const uint8_t> file, BaseImage& image);    // our own: a stored `BaseImage`
bool LoadImageWithWic(std::span<const uint8_t> file, BaseImage& image); // by the platform: GIF, WebP, others

} // namespace ReRuv
