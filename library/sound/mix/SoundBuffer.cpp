#include "library/sound/mix/SoundBuffer.h"

#include "library/sound/convert/SoundConverter.h"

#include <algorithm>

namespace ReRuv {
namespace {

std::shared_ptr<WaveData> MakeRing(WaveFormat format, int64_t frames) {
    auto ring = std::make_shared<WaveData>();
    ring->format = format;
    ring->samples.resize(size_t(frames * format.channels));
    return ring;
}

} // namespace

SoundBuffer::SoundBuffer(std::shared_ptr<const WaveData> shared) : data(std::move(shared)) {
    voice.samples = data->samples.data();
    voice.channels = data->format.channels;
    voice.frameCount = data->FrameCount();
    SetFrequency(0);
}

SoundBuffer::~SoundBuffer() { Stop(); }

void SoundBuffer::Play(bool loop) {
    const std::lock_guard guard(mixerLock);
    voice.loop = loop;
    StartVoice(voice);
    heldBack = false;
}

void SoundBuffer::Stop() {
    const std::lock_guard guard(mixerLock);
    StopVoice(voice);
    heldBack = false;
}

bool SoundBuffer::IsPlaying() const {
    const std::lock_guard guard(mixerLock);
    return voice.playing || heldBack;
}

void SoundBuffer::HoldBack() {
    const std::lock_guard guard(mixerLock);
    heldBack |= voice.playing;
    StopVoice(voice);
}

void SoundBuffer::LetGo() {
    const std::lock_guard guard(mixerLock);
    if (heldBack) StartVoice(voice);
    heldBack = false;
}

bool SoundBuffer::SetPosition(int64_t frame) {
    if (frame < 0 || frame >= voice.frameCount) return false;
    const std::lock_guard guard(mixerLock);
    voice.position = frame;
    voice.fraction = 0;
    return true;
}

int64_t SoundBuffer::Position() const {
    const std::lock_guard guard(mixerLock);
    return voice.position;
}

void SoundBuffer::SetLevel(int newLevel, int newPan) {
    level = newLevel;
    pan = std::clamp(newPan, -MostPan, MostPan);
    voice.gain = GainOf(level, pan);
}

void SoundBuffer::SetFrequency(int hertz) {
    frequency = std::max(hertz, 0);
    voice.step = (uint64_t(Frequency()) << 32) / MixRate;
}

StreamBuffer::StreamBuffer(WaveFormat format, int64_t frames) : StreamBuffer(MakeRing(format, frames)) {}

StreamBuffer::StreamBuffer(std::shared_ptr<WaveData> made) : SoundBuffer(made), ring(std::move(made)) {
    voice.queued = 0;
}

int64_t StreamBuffer::Queued() const {
    const std::lock_guard guard(mixerLock);
    return voice.queued;
}

int64_t StreamBuffer::Heard() const {
    const std::lock_guard guard(mixerLock);
    return voice.heard;
}

bool StreamBuffer::HasEnded() const {
    const std::lock_guard guard(mixerLock);
    return voice.lastQueued && voice.queued == 0;
}

int64_t StreamBuffer::Feed(SoundConverter& converter, int64_t frames) {
    const int64_t channels = voice.channels, part = std::min(frames, voice.frameCount - writePosition);
    const std::span<int16_t> room =
        std::span(ring->samples).subspan(size_t(writePosition * channels), size_t(part * channels));
    const int64_t fed = converter.Read(room);
    writePosition = (writePosition + fed) % voice.frameCount;
    const std::lock_guard guard(mixerLock);
    voice.queued += fed;
    return fed;
}

void StreamBuffer::EndHere() {
    const std::lock_guard guard(mixerLock);
    voice.lastQueued = true;
}

void StreamBuffer::Cut(int64_t heard) {
    const std::lock_guard guard(mixerLock);
    const int64_t kept = std::clamp<int64_t>(heard - voice.heard, 0, voice.queued);
    voice.queued = kept;
    voice.lastQueued = false;
    writePosition = (voice.position + kept) % voice.frameCount;
}

void StreamBuffer::Empty() {
    const std::lock_guard guard(mixerLock);
    voice.queued = voice.heard = voice.position = voice.fraction = 0;
    voice.lastQueued = false;
    writePosition = 0;
}

} // namespace ReRuv
