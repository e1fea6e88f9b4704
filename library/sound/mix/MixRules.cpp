/*
 * Computes the gain and speed of a sound in three ways and offers each as a constant that the
 * mixer can use through a function pointer. Two of them share the simple 3-D placement, which
 * gives only a gain. The third places the sound in a room, which also changes its speed.
 */
#include "library/sound/mix/MixRules.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr Listener TheListener;

double FrequencyOf(const PlaySettings& settings, const WaveFormat& format) {
    // A frequency of 0 or less means the sound's own rate.
    return settings.frequency > 0 ? settings.frequency : format.sampleRate;
}

StereoGain CombinedGain(int left, int right, int pan) {
    const LevelAndPan combined = CombinePan(left, right, pan);
    return GainOf(combined.level, combined.pan);
}

StereoGain Simple3DGain(const PlaySettings& settings) {
    const SimplePlacement place = PlaceSimply(TheListener, settings.emitter);
    // A lowering of 0.25 leaves three quarters of the factor. A negative one counts as 0, so that
    // a pan lowers one side without raising the other.
    const auto level = [&](int own, float lowering) {
        return LevelOfFactor(LevelFactor(own) * (1 - std::max(lowering, 0.0f)) * place.gain);
    };
    return CombinedGain(level(settings.levels[0], place.pan), level(settings.levels[1], -place.pan),
                        settings.pan);
}

VoiceTuning TuneOwn(const PlaySettings& settings, const WaveFormat& format, bool is3D) {
    return {is3D ? Simple3DGain(settings) : GainOf(settings.levels[0], settings.pan),
            FrequencyOf(settings, format)};
}

VoiceTuning TuneBuffer(const PlaySettings& settings, const WaveFormat& format, bool is3D) {
    const int level = settings.levels[0];
    return {is3D ? Simple3DGain(settings) : CombinedGain(level, level, settings.pan),
            FrequencyOf(settings, format)};
}

VoiceTuning TuneVoice(const PlaySettings& settings, const WaveFormat& format, bool is3D) {
    constexpr double MostSpeed = 2;
    const int left = settings.levels[0], right = format.channels == 1 ? left : settings.levels[1];
    VoiceTuning tuning{{GainOf(left, settings.pan).left, GainOf(right, settings.pan).right},
                       FrequencyOf(settings, format)};
    if (is3D) {
        tuning.room = PlaceInRoom(TheListener, settings.emitter);
        tuning.frequency *= tuning.room->doppler;
    }
    // Comes after the Doppler factor, so that it limits the final speed: a sound at 44100 Hz gets
    // at most 88200.
    tuning.frequency = std::min(tuning.frequency, MostSpeed * format.sampleRate);
    return tuning;
}

} // namespace

constinit const MixRules OwnRules = {.tune = TuneOwn, .limitsPeaks = true};
constinit const MixRules VoiceRules = {.tune = TuneVoice, .hasReverb = true};
constinit const MixRules BufferRules = {.tune = TuneBuffer};

} // namespace ReRuv
