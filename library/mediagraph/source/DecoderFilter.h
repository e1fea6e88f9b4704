// Pulls the bytes of a file from a reader and gives what they hold: one output pin for its pictures, one for
// its sound. Each has a streaming thread of its own and seeks by itself.
#pragma once

#include "library/mediagraph/base/BaseFilter.h"
#include "library/mediagraph/source/DecodedStreams.h"

namespace ReRuv {

// The output pins appear when its input is connected, which it can be once.
Ref<D_CBaseFilter> CreateDecoderFilter(PictureForm form);

} // namespace ReRuv
