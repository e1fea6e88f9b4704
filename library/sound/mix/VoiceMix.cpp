#include "library/sound/mix/MixerVoice.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

constexpr float SampleScale = 1.0f / 32768;
constexpr double OneFrame = 0x1p32; // positions and steps are fixed-point numbers with 32 bits of fraction

// `Floats` holds two output frames: left, right, left, right.
using Floats = float __attribute__((vector_size(16)));
using Ints = int32_t __attribute__((vector_size(16)));
using Parts = uint32_t __attribute__((vector_size(16)));
using Shorts = int16_t __attribute__((vector_size(16)));

// Each half of `samples` holds the two source frames around one output frame. Takes the first (`Frame` 0) or
// the second (1) of both halves.
template <int Channels, int Frame>
Floats SamplesOf(Shorts samples) {
    constexpr int Left = Frame * Channels, Right = Left + Channels - 1;
    const Shorts doubled = __builtin_shufflevector(samples, samples, Left, Left, Right, Right, Left + 4,
                                                   Left + 4, Right + 4, Right + 4);
    return __builtin_convertvector((Ints)doubled >> 16, Floats);
}

// Adds source frames to the interleaved stereo in `out`, with linear interpolation. `at` is the position of
// the first output frame, counted from `samples`.
template <int Channels>
void Add(const int16_t* samples, uint64_t at, uint64_t step, StereoGain gain, std::span<float> out) {
    using Pairs = uint64_t __attribute__((vector_size(16)));
    const auto framesAt = [&](uint64_t place) {
        uint64_t frames = 0;
        std::memcpy(&frames, samples + (place >> 32) * Channels, Channels * 4);
        return frames;
    };
    const auto mix = [&](uint64_t first, uint64_t second, Parts parts, Floats& mixed) {
        const Shorts frames = (Shorts)Pairs{framesAt(first), framesAt(second)};
        const Floats before = SamplesOf<Channels, 0>(frames), behind = SamplesOf<Channels, 1>(frames);
        const Floats part = __builtin_convertvector((Ints)(parts >> 8), Floats) * 0x1p-24f;
        mixed += (before + (behind - before) * part) * Floats{gain.left, gain.right, gain.left, gain.right};
    };
    const uint32_t now = uint32_t(at), next = uint32_t(at + step);
    Parts parts = {now, now, next, next};
    for (; out.size() >= 4; out = out.subspan(4), at += step * 2, parts += uint32_t(step * 2)) {
        Floats mixed;
        std::memcpy(&mixed, out.data(), sizeof mixed);
        mix(at, at + step, parts, mixed);
        std::memcpy(out.data(), &mixed, sizeof mixed);
    }
    if (out.empty()) return;
    Floats last = {out[0], out[1]};
    mix(at, at, parts, last);
    out[0] = last[0];
    out[1] = last[1];
}

// Mixes one voice, in runs of frames that are contiguous in memory.
class VoiceMix {
public:
    VoiceMix(MixerVoice& given, int outputRate)
        : voice(given), step(std::max<uint64_t>(uint64_t(given.tuning.frequency * OneFrame / outputRate), 1)),
          loops(given.loop || given.queued != MixerVoice::Whole), gain(given.tuning.gain) {
        gain.left *= SampleScale;
        gain.right *= SampleScale;
    }

    void AddTo(std::span<float> out) {
        while (!out.empty() && voice.playing) {
            if (voice.position >= voice.frameCount && !Wrap()) return End();
            const int64_t run = Run();
            if (run == 0) return voice.lastQueued ? End() : void();
            out = out.subspan(AddRun(run, out) * 2);
        }
        // A voice that has just played its last frame ends now, not with the next mix.
        if (voice.playing && !loops && voice.position >= voice.frameCount) End();
        if (voice.playing && voice.lastQueued && voice.queued == 0) End();
    }

private:
    int64_t Run() const {
        const int64_t toEnd = voice.frameCount - voice.position;
        return voice.queued == MixerVoice::Whole ? toEnd : std::min(toEnd, voice.queued);
    }

    bool Wrap() {
        if (!loops || voice.frameCount == 0) return false;
        voice.position %= voice.frameCount;
        return true;
    }

    void End() {
        if (voice.queued == MixerVoice::Whole) voice.position = voice.frameCount;
        voice.fraction = 0;
        voice.playing = false;
    }

    void Advance(uint64_t distance) {
        const uint64_t to = voice.fraction + distance;
        int64_t frames = int64_t(to >> 32);
        voice.fraction = uint32_t(to);
        if (voice.queued != MixerVoice::Whole) {
            frames = std::min(frames, voice.queued);
            voice.queued -= frames;
            voice.mixed += frames;
        }
        voice.steadyFrames += frames;
        voice.position += frames;
    }

    const int16_t* Samples() const { return voice.samples + voice.position * voice.channels; }

    // Returns the number of output frames.
    size_t AddRun(int64_t run, std::span<float> out) {
        const auto add = voice.channels == 1 ? Add<1> : Add<2>;
        const uint64_t inside = uint64_t(run - 1) << 32; // from here on, the next frame is outside of the run
        if (voice.fraction >= inside) {
            int16_t pair[4] = {};
            std::copy_n(Samples(), voice.channels, pair);
            if (const int16_t* next = FrameBehind(run))
                std::copy_n(next, voice.channels, pair + voice.channels);
            add(pair, voice.fraction, 0, gain, out.first(2));
            Advance(step);
            return 1;
        }
        const uint64_t most = (inside - voice.fraction + step - 1) / step;
        const size_t frames = size_t(std::min<uint64_t>(most, out.size() / 2));
        add(Samples(), voice.fraction, step, gain, out.first(frames * 2));
        Advance(frames * step);
        return frames;
    }

    // The frame that follows the last one of a run; null for silence.
    const int16_t* FrameBehind(int64_t run) const {
        if (!loops || run == voice.queued) return nullptr;
        return voice.samples;
    }

    MixerVoice& voice;
    const uint64_t step;
    const bool loops;
    StereoGain gain;
};

} // namespace

void MixVoice(MixerVoice& voice, int outputRate, std::span<float> out) {
    const int64_t silent = std::min(voice.delay, std::ssize(out) / 2);
    voice.delay -= silent;
    VoiceMix(voice, outputRate).AddTo(out.subspan(size_t(silent) * 2));
}

} // namespace ReRuv
