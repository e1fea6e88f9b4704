// Pulls the bytes of a file from a reader and decodes them. One output pin delivers the pictures, another one
// the sound. Each has its own streaming thread and seeks independently.
#pragma once

#include "library/mediagraph/base/BaseFilter.h"
#include "library/mediagraph/source/DecodedStreams.h"

namespace ReRuv {

// The output pins appear when the input is connected, which is possible only once.
Ref<D_CBaseFilter> CreateDecoderFilter(PictureForm form);

} // namespace ReRuv
