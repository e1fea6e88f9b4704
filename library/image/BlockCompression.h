// Unpacks images of compressed blocks.
#pragma once

#include "library/image/BaseImage.h"

namespace ReRuv {

// Turns a DXT1 to DXT5 image into ARGB8; an uncompressed image stays as it is. Only the largest mipmap level
// of each picture remains. -1 for other kinds and when blocks are missing; the image is then unchanged.
int DecompressBaseImageDXT(BaseImage& image);

// Bytes of one picture with all its levels, the largest first. Levels of a cube map's pictures stay together.
int64_t GetBlockDataSize(int kind, int width, int height, int levels);

} // namespace ReRuv
