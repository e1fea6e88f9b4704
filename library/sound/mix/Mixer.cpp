/*
 * Adds music sources and voices to slices of stereo sound, then limits, clamps and counts them.
 * One lock guards the sources and their pause, the other the voices and the rest of the mixing
 * state. Starting and stopping a voice take neither, so the caller must hold the voices' lock
 * while another thread may mix. The count of mixed frames, compared with what the device has
 * played, tells how much is still unheard.
 */
#include "library/sound/mix/Mixer.h"

#include "library/sound/mix/WriteFrames.h"

#include <algorithm>
#include <utility>

namespace ReRuv {

void Mixer::SetDevice(const Platform::AudioDevice* given) {
    const int rate = given ? given->Format().sampleRate : sampleRate;
    // Takes both locks together, which can't deadlock with another thread that holds one of them.
    const std::scoped_lock guard(sourcesLock, lock);
    device = given;
    // Turns the frames so far into seconds while the old rate is still known: 88200 at 44100 Hz
    // become 2 seconds. Seconds() then goes on from there although the count restarts.
    earlierSeconds += double(mixedFrameCount) / sampleRate;
    mixedFrameCount = 0;
    if (rate == sampleRate) return;
    sampleRate = rate;
    limiter = PeakLimiter(rate / 2);
    for (MixerVoice* voice : voices) RenewRoom(*voice);
    for (MusicSource* source : sources) source->SetSampleRate(rate);
}

void Mixer::Mix(std::span<float> interleaved) {
    for (size_t done = 0; done < interleaved.size(); done += SliceFrames * 2)
        MixSlice(interleaved.subspan(done, std::min(SliceFrames * 2, interleaved.size() - done)));
}

void Mixer::MixPlayingSoundBuffers(const Platform::AudioBlock& block, Platform::SampleType type) {
    Slice slice;
    for (int done = 0; done < block.frames; done += int(SliceFrames)) {
        const std::span<float> mix =
            std::span(slice).first(std::min(SliceFrames, size_t(block.frames - done)) * 2);
        MixSlice(mix);
        WriteFrames(mix, type, block, done);
    }
}

void Mixer::MixSlice(std::span<float> interleaved) {
    // Sources and voices add to what is there, so the slice must begin silent.
    std::ranges::fill(interleaved, 0.0f);
    {
        // Ends before the other lock is taken, so that work on voices needn't wait for music.
        const std::lock_guard guard(sourcesLock);
        if (!sourcesPaused)
            for (MusicSource* source : sources) source->AddTo(interleaved);
    }
    const std::lock_guard guard(lock);
    for (MixerVoice* voice : voices)
        voice->room ? MixThroughRoom(*voice, interleaved) : MixVoice(*voice, sampleRate, interleaved);
    DropFinishedVoices();
    if (rules.limitsPeaks) limiter.Process(interleaved);
    // Without the limiter, this is what clips the peaks.
    for (float& sample : interleaved) sample = std::clamp(sample, -1.0f, 1.0f);
    if (tap) tap(interleaved);
    mixedFrameCount += std::ssize(interleaved) / 2;
    // A stopped voice counts as replaced only by a start before the end of the next slice.
    stopped = nullptr;
}

void Mixer::MixThroughRoom(MixerVoice& voice, std::span<float> interleaved) const {
    // The voice goes into a silent slice of its own, because the room needs it apart from the rest
    // of the mix.
    Slice slice{};
    const std::span<float> sound = std::span(slice).first(interleaved.size());
    MixVoice(voice, sampleRate, sound);
    voice.room->Add(sound, *voice.tuning.room, interleaved);
}

void Mixer::DropFinishedVoices() {
    // A voice with a room stays after its stop, so that its echo can go on until EndEcho.
    std::erase_if(voices, [](const MixerVoice* voice) { return !voice->playing && !voice->room; });
}

void Mixer::AddSource(MusicSource& source) {
    const std::lock_guard guard(sourcesLock);
    sources.push_back(&source);
}

void Mixer::RemoveSource(MusicSource& source) {
    const std::lock_guard guard(sourcesLock);
    std::erase(sources, &source);
}

void Mixer::PauseSources(bool paused) {
    const std::lock_guard guard(sourcesLock);
    sourcesPaused = paused;
}

void Mixer::SetTap(std::function<void(std::span<const float>)> given) {
    const std::lock_guard guard(lock);
    tap = std::move(given);
}

double Mixer::Seconds() const {
    const std::lock_guard guard(lock);
    return earlierSeconds + double(mixedFrameCount) / sampleRate;
}

void Mixer::Start(MixerVoice& voice) {
    if (voice.playing) return;
    // A voice that still has its room is still in the list and would be mixed twice. This must
    // come before the next line, which creates the room.
    if (!voice.room) voices.push_back(&voice);
    if (!voice.room && voice.tuning.room) voice.room = std::make_unique<RoomEffect>(voice.reverb, sampleRate);
    voice.playing = true;
    voice.steadyFrames = 0;
    if (stopped == &voice) stopped = nullptr; // it begins anew and replaces nothing
    // A jump in music must leave no gap, nor must an effect in place of another sound.
    voice.delay = voice.queued == MixerVoice::Whole && !stopped ? HeardOfPeriod() : 0;
}

void Mixer::Stop(MixerVoice& voice) {
    if (!std::exchange(voice.playing, false)) return;
    DropFinishedVoices();
    stopped = &voice;
}

void Mixer::EndEcho(MixerVoice& voice) {
    if (std::exchange(voice.room, nullptr)) DropFinishedVoices();
}

void Mixer::RenewRoom(MixerVoice& voice) const {
    if (voice.room) *voice.room = RoomEffect(voice.reverb, sampleRate);
}

int64_t Mixer::HeardOfPeriod() const {
    constexpr int64_t Step = 128; // sounds that start in one moment stay together
    if (!device) return 0;
    // With a period of 480 frames, 1000 heard and 1200 mixed, this is 280, rounded down to 256.
    const int64_t heard = device->PeriodFrames() + device->HeardFrames() - mixedFrameCount;
    return std::max<int64_t>(heard, 0) / Step * Step;
}

int64_t Mixer::UnheardFrames(const MixerVoice& voice) const {
    if (!device || !voice.playing) return 0;
    // Converts frames of the device to frames of the sound: 480 at 48000 Hz are 240 of a sound
    // played at 24000.
    const double onTheWay =
        double(mixedFrameCount - device->HeardFrames()) * voice.tuning.frequency / sampleRate;
    return std::clamp<int64_t>(int64_t(onTheWay), 0, voice.steadyFrames);
}

} // namespace ReRuv
