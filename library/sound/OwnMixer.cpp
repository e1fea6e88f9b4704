/*
 * Mixes one block of stereo sound: the music source writes it, each playing voice adds its
 * samples, and the limiter goes over the sum. Playing voices form a linked list through
 * `nextPlaying`, which `StartVoice` and `StopVoice` change and the mix walks. Positions have whole
 * frames in the upper 32 bits and the fraction in the lower 32. The music has its own lock, so a
 * slow source doesn't hold up callers who need the mixer's lock.
 */
#include "library/sound/OwnMixer.h"

#include "library/sound/PeakLimiter.h"

#include <algorithm>
#include <utility>

namespace ReRuv {
namespace {

MixerVoice* playingVoices = nullptr; // under the mixer's lock
PeakLimiter limiter(MixRate / 2);

std::mutex musicLock; // held while the source runs
MusicSource musicSource;
// Atomic, so that a new volume needn't wait for a source that is running.
std::atomic<float> musicVolume = 1;

constexpr float SampleScale = 1.0f / 32768;

// ---- Samples into the mix. `out` holds left and right in turn. ----

template <int Channels>
void Add(const int16_t* samples, StereoGain gain, std::span<float> out) {
    for (size_t i = 0; i < out.size() / 2; ++i) {
        out[i * 2] += samples[i * Channels] * gain.left;
        // For mono `Channels - 1` is 0, so the same sample goes to both sides.
        out[i * 2 + 1] += samples[i * Channels + Channels - 1] * gain.right;
    }
}

// In between samples the sound goes in a straight line. `at` counts from `samples` on.
template <int Channels>
void AddResampled(const int16_t* samples, uint64_t at, uint64_t step, StereoGain gain, std::span<float> out) {
    constexpr int Right = Channels - 1;
    for (size_t i = 0; i < out.size(); i += 2, at += step) {
        const int16_t* pair = samples + (at >> 32) * Channels;
        // 24 bits fit a float exactly, so `part` stays below 1. A fraction of 0x80000000 gives
        // 0.5, and samples of 100 and 200 give 150. The frame after the last position is read too,
        // so the caller must make sure that it exists.
        const float part = float(uint32_t(at) >> 8) * 0x1p-24f;
        out[i] += (float(pair[0]) + float(pair[Channels] - pair[0]) * part) * gain.left;
        out[i + 1] += (float(pair[Right]) + float(pair[Channels + Right] - pair[Right]) * part) * gain.right;
    }
}

// ---- One voice. Its samples are played in runs that lie in one piece. ----

class VoiceMix {
public:
    // A voice with queued frames plays from a ring, so it counts as looping even without `loop`.
    explicit VoiceMix(MixerVoice& given)
        : voice(given), step(given.step), loops(given.loop || given.queued != MixerVoice::Whole),
          gain(given.gain) {
        gain.left *= SampleScale;
        gain.right *= SampleScale;
    }

    void AddTo(std::span<float> out) {
        while (!out.empty() && voice.playing) {
            if (voice.position >= voice.frameCount && !Wrap()) return End();
            const int64_t run = Run();
            // The queue is empty. After the last piece the voice ends; otherwise it keeps playing
            // and adds nothing more to this block.
            if (run == 0) return voice.lastQueued ? End() : void();
            const bool isDirect = step == MixerVoice::OneFrame && voice.fraction == 0;
            const size_t frames = isDirect ? AddRun(run, out) : AddResampledRun(run, out);
            out = out.subspan(frames * 2);
        }
        // What just ended is said to have ended now, not with the next mix.
        if (voice.playing && !loops && voice.position >= voice.frameCount) End();
        if (voice.playing && voice.lastQueued && voice.queued == 0) End();
    }

private:
    // With 1000 frames in the ring, position 900 and 300 queued, the first run is 100 frames and
    // the one after the wrap 200.
    int64_t Run() const {
        const int64_t toEnd = voice.frameCount - voice.position;
        return voice.queued == MixerVoice::Whole ? toEnd : std::min(toEnd, voice.queued);
    }

    bool Wrap() {
        if (!loops || voice.frameCount == 0) return false;
        // A remainder and not 0, because a step of more than one frame can land behind the end.
        voice.position %= voice.frameCount;
        return true;
    }

    void End() {
        // A large step may have gone past the end, so the position is put exactly there. A ring
        // keeps its position.
        if (voice.queued == MixerVoice::Whole) voice.position = voice.frameCount;
        voice.fraction = 0;
        StopVoice(voice);
    }

    void Advance(uint64_t distance) {
        // A step of 1.5 from a fraction of 0.5 makes 2.0: two frames on, fraction 0. In a ring the
        // advance is cut to what is queued, so `queued` doesn't fall below 0.
        const uint64_t to = voice.fraction + distance;
        int64_t frames = int64_t(to >> 32);
        voice.fraction = uint32_t(to);
        if (voice.queued != MixerVoice::Whole) {
            frames = std::min(frames, voice.queued);
            voice.queued -= frames;
            voice.heard += frames;
        }
        voice.position += frames;
    }

    const int16_t* Samples() const { return voice.samples + voice.position * voice.channels; }

    size_t AddRun(int64_t run, std::span<float> out) {
        const size_t frames = size_t(std::min(run, int64_t(out.size() / 2)));
        (voice.channels == 1 ? Add<1> : Add<2>)(Samples(), gain, out.first(frames * 2));
        Advance(frames * MixerVoice::OneFrame);
        return frames;
    }

    size_t AddResampledRun(int64_t run, std::span<float> out) {
        const auto add = voice.channels == 1 ? AddResampled<1> : AddResampled<2>;
        const uint64_t inside = uint64_t(run - 1) << 32; // from there on the next sample lies elsewhere
        // The position is on the last frame of the run, whose neighbour isn't next to it in
        // memory. Both are copied side by side and one output frame is made; without a neighbour
        // the zeros let the sound run towards silence.
        if (voice.fraction >= inside) {
            int16_t pair[4] = {};
            std::copy_n(Samples(), voice.channels, pair);
            if (const int16_t* next = SamplesBehind(run)) std::copy_n(next, voice.channels, pair + voice.channels);
            add(pair, voice.fraction, 0, gain, out.first(2));
            Advance(step);
            return 1;
        }
        // Rounds up to count the output frames that start before the last sample. With a run of 3
        // and a step of 1.5 from 0 these are two, at 0 and 1.5.
        const uint64_t most = (inside - voice.fraction + step - 1) / step;
        const size_t frames = size_t(std::min<uint64_t>(most, out.size() / 2));
        add(Samples(), voice.fraction, step, gain, out.first(frames * 2));
        Advance(frames * step);
        return frames;
    }

    // What follows a run that is played to its last sample; null for silence.
    const int16_t* SamplesBehind(int64_t run) const {
        // A run as long as the queue has nothing known behind it. Otherwise it ends at the end of
        // the memory, and the sound goes on at its start.
        if (!loops || run == voice.queued) return nullptr;
        return voice.samples;
    }

    MixerVoice& voice;
    const uint64_t step;
    const bool loops;
    StereoGain gain;
};

// True when there is music in the mix now.
bool StartWithMusic(std::span<float> interleaved) {
    const std::lock_guard guard(musicLock);
    if (!musicSource) return false;
    musicSource(interleaved, MixRate);
    const float volume = musicVolume;
    for (float& sample : interleaved) sample *= volume;
    return true;
}

} // namespace

void StartVoice(MixerVoice& voice) {
    // A second start must not link the voice again, or the list would lead back to itself.
    if (std::exchange(voice.playing, true)) return;
    voice.nextPlaying = playingVoices;
    playingVoices = &voice;
}

void StopVoice(MixerVoice& voice) {
    if (!std::exchange(voice.playing, false)) return;
    // Pointing at the link instead of the voice makes the head no special case. The search needs
    // no null test, since `playing` means that the voice is in the list.
    MixerVoice** link = &playingVoices;
    while (*link != &voice) link = &(*link)->nextPlaying;
    *link = voice.nextPlaying;
}

void MixPlayingSoundBuffers(std::span<float> interleaved) {
    // The block isn't cleared ahead of a source, which therefore has to fill all of it.
    if (!StartWithMusic(interleaved)) std::ranges::fill(interleaved, 0.0f);
    const std::lock_guard guard(mixerLock);
    for (MixerVoice* voice = playingVoices; voice;) {
        MixerVoice* next = voice->nextPlaying; // it may end
        VoiceMix(*voice).AddTo(interleaved);
        voice = next;
    }
    limiter.Process(interleaved);
}

void SetMusicSource(MusicSource source) {
    // Waits for a running source, so the old one is no longer in use on return. A source must not
    // call this itself, as the lock can't be taken twice.
    const std::lock_guard guard(musicLock);
    musicSource = std::move(source);
}

void SetMusicSourceVolume(float volume) { musicVolume = volume; }

} // namespace ReRuv
