// Unpacks images of compressed blocks.
#pragma once

#include "library/image/BaseImage.h"

namespace ReRuv {

// Makes an ARGB8 image of a DXT1 to DXT5 one; a plain image stays as it is. Of each picture in a cube map the
// largest level remains. -1 for other kinds and for blocks that are missing; the image is then unchanged.
int DecompressBaseImageDXT(BaseImage& image);

} // namespace ReRuv
