/*
 * Keeps one set of defaults, which the setters change and SetupDefaultSoundLoadParams hands out.
 */
#include "library/sound/SoundLoadParams.h"

#include "library/core/loading/AsyncLoad.h"
#include "library/sound/SoundServices.h"

namespace ReRuv {
namespace {

SoundLoadParams defaults;

} // namespace

void ResetSoundLoadSettings() { defaults = {}; }

void SetupDefaultSoundLoadParams(SoundLoadParams& params) {
    // Replaces every field, so callers must set their own values afterwards.
    params = defaults;
    params.asynchronous = IsAsyncLoadMode();
}

int SetSoundLoadDataType(int type) {
    if (type < 0 || type > DecodedFromDisk) return -1;
    // Type 1 is accepted and means the same as 0.
    defaults.dataType = type == 1 ? DecodedWhole : type;
    return 0;
}

int SetSoundLoadIgnoreLoopPoints(int flag) {
    defaults.ignoreLoopPoints = flag != 0;
    return 0;
}

} // namespace ReRuv
