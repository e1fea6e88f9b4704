// Plays PCM of 16 bits as a stream handle of the sound engine. It offers `D_IBasicAudio`.
#pragma once

#include "library/mediagraph/base/BaseFilter.h"

namespace ReRuv {

Ref<D_CBaseFilter> CreateSoundRenderer();

} // namespace ReRuv
