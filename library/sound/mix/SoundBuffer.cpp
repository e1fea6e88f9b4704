/*
 * Turns calls such as play, stop and seek into changes of a voice that the mixer reads. Once a
 * buffer is built, its voice is changed under the mixer's lock; the channels and frame count stay
 * fixed, so they are read without it. A stream uses its samples as a ring: a feed writes into the
 * space from `Room`, then hands it over with `Queue`.
 */
#include "library/sound/mix/SoundBuffer.h"

#include "library/sound/convert/SoundConverter.h"

#include <algorithm>
#include <utility>

namespace ReRuv {
namespace {

std::shared_ptr<WaveData> MakeRing(WaveFormat format, int64_t frames) {
    auto ring = std::make_shared<WaveData>();
    ring->format = format;
    ring->samples.resize(size_t(frames * format.channels));
    return ring;
}

} // namespace

SoundBuffer::SoundBuffer(std::shared_ptr<Mixer> given, std::shared_ptr<const WaveData> shared, bool placed)
    : mixer(std::move(given)), data(std::move(shared)), is3D(placed) {
    voice.samples = data->samples.data();
    voice.channels = data->format.channels;
    voice.frameCount = data->FrameCount();
    voice.tuning = mixer->Rules().tune(settings, data->format, is3D);
    voice.reverb = settings.reverb;
}

SoundBuffer::~SoundBuffer() {
    // The mixer keeps bare pointers to voices, and an echo keeps a stopped voice in the mix, so
    // both calls are needed before the voice goes away.
    const std::lock_guard guard(mixer->lock);
    mixer->Stop(voice);
    mixer->EndEcho(voice);
}

void SoundBuffer::Play(bool loop) {
    const std::lock_guard guard(mixer->lock);
    voice.loop = loop;
    mixer->Start(voice);
    heldBack = false;
    stoppedAt.reset();
}

void SoundBuffer::Stop() {
    const std::lock_guard guard(mixer->lock);
    mixer->Stop(voice);
    heldBack = false;
}

void SoundBuffer::PlayToTheEnd() {
    const std::lock_guard guard(mixer->lock);
    voice.loop = false;
}

bool SoundBuffer::IsPlaying() const {
    const std::lock_guard guard(mixer->lock);
    return voice.playing || heldBack;
}

void SoundBuffer::HoldBack(bool held) {
    const std::lock_guard guard(mixer->lock);
    // A sound that was neither playing nor held back stays silent when the window returns. `Stop`
    // clears the flag, so a sound stopped meanwhile stays silent too.
    if (!voice.playing && !heldBack) return;
    heldBack = held;
    held ? mixer->Stop(voice) : mixer->Start(voice);
    stoppedAt.reset();
}

bool SoundBuffer::SetPosition(int64_t frame) {
    if (frame < 0 || frame >= voice.frameCount) return false;
    const std::lock_guard guard(mixer->lock);
    voice.position = frame;
    voice.fraction = 0;
    voice.steadyFrames = 0;
    return true;
}

int64_t SoundBuffer::GetPosition() const {
    const std::lock_guard guard(mixer->lock);
    const int64_t heard = voice.position - mixer->UnheardFrames(voice);
    // Unheard frames can reach back across the start of a loop: at position 100 with 300 unheard,
    // a sound of 1000 frames is heard at 800. The second remainder turns a full 1000 into 0.
    return heard >= 0 ? heard : (heard % voice.frameCount + voice.frameCount) % voice.frameCount;
}

void SoundBuffer::Apply(const PlaySettings& wanted) {
    const int oldFrequency = settings.frequency;
    settings = Accepted(wanted, settings);
    const VoiceTuning tuning = mixer->Rules().tune(settings, data->format, is3D);
    const std::lock_guard guard(mixer->lock);
    voice.tuning = tuning;
    if (settings.frequency != oldFrequency) voice.steadyFrames = 0;
    if (std::exchange(voice.reverb, settings.reverb) != settings.reverb) mixer->RenewRoom(voice);
}

void SoundBuffer::CycleReverb() {
    constexpr double EchoSeconds = 3;
    if (!is3D) return;
    const double now = mixer->Seconds();
    const std::lock_guard guard(mixer->lock);
    if (!voice.room || voice.playing) return;
    // The clock starts at the first call that finds the voice stopped, and `Play` resets it.
    if (!stoppedAt) stoppedAt = now;
    if (now - *stoppedAt >= EchoSeconds) mixer->EndEcho(voice);
}

StreamBuffer::StreamBuffer(std::shared_ptr<Mixer> given, WaveFormat format, int64_t frames, bool placed)
    : StreamBuffer(std::move(given), MakeRing(format, frames), placed) {}

// The base is built first and gets a copy of the pointer; the move into `ring`, which may write
// the samples, comes after.
StreamBuffer::StreamBuffer(std::shared_ptr<Mixer> given, std::shared_ptr<WaveData> made, bool placed)
    : SoundBuffer(std::move(given), made, placed), ring(std::move(made)) {
    // Any value but `Whole` makes the voice a ring; 0 lets it wait for the first feed.
    voice.queued = 0;
}

int64_t StreamBuffer::Queued() const {
    const std::lock_guard guard(mixer->lock);
    return voice.queued;
}

int64_t StreamBuffer::Mixed() const {
    const std::lock_guard guard(mixer->lock);
    return voice.mixed;
}

int64_t StreamBuffer::Heard() const {
    const std::lock_guard guard(mixer->lock);
    return voice.mixed - mixer->UnheardFrames(voice);
}

bool StreamBuffer::HasEnded() const {
    const std::lock_guard guard(mixer->lock);
    return voice.lastQueued && voice.queued == 0;
}

std::span<int16_t> StreamBuffer::Room(int64_t frames) {
    // In a ring of 1000 frames with the write position at 900, a wish for 300 gives 100.
    const int64_t part = std::min(frames, voice.frameCount - writePosition);
    return std::span(ring->samples)
        .subspan(size_t(writePosition * voice.channels), size_t(part * voice.channels));
}

void StreamBuffer::Queue(int64_t frames) {
    writePosition = (writePosition + frames) % voice.frameCount;
    const std::lock_guard guard(mixer->lock);
    // Counted after the samples are written, so the mixer can't reach frames that are still being
    // copied.
    voice.queued += frames;
}

int64_t StreamBuffer::Feed(SoundConverter& converter, int64_t frames) {
    const int64_t fed = converter.Read(Room(frames));
    Queue(fed);
    return fed;
}

void StreamBuffer::Feed(std::span<const int16_t> samples) {
    // Goes round again where the ring wraps. Samples short of a whole frame at the end are left
    // out.
    while (std::ssize(samples) >= voice.channels) {
        const std::span<int16_t> room = Room(std::ssize(samples) / voice.channels);
        std::ranges::copy(samples.first(room.size()), room.begin());
        samples = samples.subspan(room.size());
        Queue(std::ssize(room) / voice.channels);
    }
}

void StreamBuffer::EndHere() {
    const std::lock_guard guard(mixer->lock);
    voice.lastQueued = true;
}

void StreamBuffer::Cut(int64_t place) {
    const std::lock_guard guard(mixer->lock);
    // With 500 mixed and 300 queued, place 600 keeps 100 frames, and a place already mixed keeps
    // none. The next feed writes over the dropped frames.
    const int64_t kept = std::clamp<int64_t>(place - voice.mixed, 0, voice.queued);
    voice.queued = kept;
    voice.lastQueued = false;
    writePosition = (voice.position + kept) % voice.frameCount;
}

void StreamBuffer::Empty() {
    const std::lock_guard guard(mixer->lock);
    voice.queued = voice.mixed = voice.steadyFrames = voice.position = voice.fraction = 0;
    voice.lastQueued = false;
    writePosition = 0;
}

} // namespace ReRuv
