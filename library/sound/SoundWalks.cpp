// Work that visits all sound handles.
#include "library/sound/SoundHandle.h"
#include "library/sound/SoundServices.h"

namespace ReRuv {
namespace {

// Decoding takes a while, so it works on these copied pointers, without the table's lock.
std::vector<std::shared_ptr<SoundStream>> Streams() {
    std::vector<std::shared_ptr<SoundStream>> streams;
    const TracedLockGuard guard(soundHandles.Lock());
    soundHandles.ForEach([&](const SoundHandleData& sound) {
        if (sound.stream) streams.push_back(sound.stream);
    });
    return streams;
}

} // namespace

void ProcessStreamSounds() {
    for (const auto& stream : Streams()) stream->Refill();
}

void Process3DSoundHandles() {
    const TracedLockGuard guard(soundHandles.Lock());
    soundHandles.ForEach([](SoundHandleData& sound) {
        if (sound.stream) sound.stream->CycleReverb();
        for (const auto& buffer : sound.buffers) buffer->CycleReverb();
    });
}

void ProcessDeleteOnEndSounds() {
    soundHandles.ForEach([](const SoundHandleData& sound) {
        if (sound.deleteOnEnd && !sound.IsPlaying()) soundHandles.Delete(sound.handle);
    });
}

void PauseSoundHandles(int pause) {
    soundHandles.ForEach([&](SoundHandleData& sound) {
        sound.ForEachBuffer([&](SoundBuffer& buffer) { buffer.HoldBack(pause != 0); });
    });
}

} // namespace ReRuv
