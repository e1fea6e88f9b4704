// Unpacks images of compressed blocks.
#pragma once

#include "library/image/BaseImage.h"

namespace ReRuv {

// Makes an ARGB8 image of a DXT1 to DXT5 one; a plain image stays as it is. Of each picture in a cube map the
// largest level remains. -1 for other kinds and for blocks that are missing; the image is then unchanged.
int DecompressBaseImageDXT(BaseImage& image);

// Bytes of one picture with all its levels, the largest first. Levels of a cube map's pictures stay together.
int64_t GetBlockDataSize(int kind, int width, int height, int levels);

} // namespace ReRuv
