// What callers do with a loaded sound.
#include "library/core/LibraryState.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundHandle.h"
#include "library/sound/SoundLevels.h"
#include "library/sound/SoundSystem.h"
#include "library/window/ActiveWait.h"
#include "platform/system/Clock.h"

#include <algorithm>

namespace ReRuv {
namespace {

bool flatVolumeCurve = false;

// -1 for a handle that is gone, else what `use` answers; 0 when it answers nothing.
template <class Use>
auto WithSound(int handle, Use use) {
    SoundHandleData* sound = soundHandles.Find(handle);
    if constexpr (std::is_void_v<decltype(use(*sound))>) {
        if (sound) use(*sound);
        return sound ? 0 : -1;
    } else {
        using Result = decltype(use(*sound));
        return sound ? use(*sound) : Result(-1);
    }
}

bool IsPlaying(const SoundHandleData& sound) {
    if (sound.stream) return sound.stream->IsPlaying();
    return std::ranges::any_of(sound.buffers, [](const auto& buffer) { return buffer->IsPlaying(); });
}

int SetFrame(SoundHandleData& sound, int64_t frame) {
    if (sound.stream) return sound.stream->Seek(frame);
    return sound.buffers[sound.current]->SetPosition(frame) ? 0 : -1;
}

void WaitForEnd(int handle) {
    while (HasSoundDevice() && IsSoundHandlePlaying(handle) == 1 && ProcessWindowMessages() == 0)
        Platform::SleepNanoseconds(1'000'000);
}

} // namespace

int PlaySoundHandle(int handle, int playType, int restart) {
    WaitUntilActive();
    const int result = WithSound(handle, [&](SoundHandleData& sound) {
        const bool loop = playType & 2;
        SoundBuffer* buffer = sound.stream ? sound.stream->PrepareToPlay(loop, restart != 0)
                                           : sound.PrepareNextBuffer(restart != 0);
        if (!buffer) return; // it plays already
        sound.ApplySettings(*buffer);
        buffer->Play(loop);
    });
    if (result == 0 && playType == PlayToEnd) WaitForEnd(handle);
    return result;
}

int StopSoundHandle(int handle, int finishPass) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        if (sound.stream) return finishPass ? sound.stream->FinishPass() : sound.stream->Stop();
        for (const auto& buffer : sound.buffers) finishPass ? buffer->PlayToTheEnd() : buffer->Stop();
    });
}

int IsSoundHandlePlaying(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) { return int(IsPlaying(sound)); });
}

void PauseSoundHandles(int pause) {
    soundHandles.ForEach([&](SoundHandleData& sound) {
        const auto apply = [&](SoundBuffer& buffer) { pause ? buffer.HoldBack() : buffer.LetGo(); };
        if (StreamBuffer* buffer = sound.stream ? sound.stream->OwnBuffer() : nullptr) apply(*buffer);
        for (const auto& buffer : sound.buffers) apply(*buffer);
    });
}

int SetSoundHandleVolume(int volume, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        sound.level = LevelOfVolume(volume, flatVolumeCurve);
        sound.ApplySettings();
    });
}

int SetSoundHandleVolumeDb(int volume, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        sound.level = std::max(volume, 0) + SilentLevel;
        sound.ApplySettings();
    });
}

int SetSoundVolumeCurveSwitch(int flag) {
    flatVolumeCurve = flag != 0;
    return 0;
}

int GetSoundHandleChannelVolume(int channel, int handle) {
    constexpr int ChannelCount = 8;
    if (channel < 0 || channel >= ChannelCount) return -1;
    return WithSound(handle, [](const SoundHandleData& sound) { return sound.level - SilentLevel; });
}

int SetSoundHandlePan(int pan, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        sound.pan = std::clamp(pan, -MostPan, MostPan);
        sound.ApplySettings();
    });
}

int GetSoundHandlePan(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) { return sound.pan; });
}

int SetSoundHandleFrequency(int hertz, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        sound.frequency = std::max(hertz, 0);
        sound.ApplySettings();
    });
}

int GetSoundHandleFrequency(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) {
        return sound.frequency ? sound.frequency : sound.format.sampleRate;
    });
}

int SetSoundHandleCurrentPosition(int64_t byte, int handle) {
    return WithSound(
        handle, [&](SoundHandleData& sound) { return SetFrame(sound, byte / sound.format.BlockAlign()); });
}

int64_t GetSoundHandleCurrentPosition(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) {
        return sound.PlayedFrames() * sound.format.BlockAlign();
    });
}

int SetSoundHandlePositionMs(int64_t milliseconds, int handle) {
    return WithSound(
        handle, [&](SoundHandleData& sound) { return SetFrame(sound, sound.format.ToFrames(milliseconds)); });
}

int64_t GetSoundHandleCurrentTime(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) {
        return sound.format.ToMilliseconds(std::min(sound.PlayedFrames(), sound.TotalFrames()));
    });
}

int64_t GetSoundHandleTotalTime(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) {
        return sound.format.ToMilliseconds(sound.TotalFrames());
    });
}

int SetSoundHandleLoopPosSamples(int64_t start, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        if (start >= sound.TotalFrames()) return -1;
        sound.ConvertToStream();
        return sound.stream->SetLoopStart(start);
    });
}

int SetSoundHandleLoopEndSamples(int64_t end, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        sound.ConvertToStream();
        return sound.stream->SetLoopEnd(end);
    });
}

int SetSoundHandleLoopAreaSamples(int64_t start, int64_t end, int handle) {
    if (start >= end || SetSoundHandleLoopPosSamples(start, handle) != 0) return -1;
    return SetSoundHandleLoopEndSamples(end, handle);
}

int SetSoundHandleLoopPosMs(int64_t start, int handle) {
    if (start == -1) return SetSoundHandleLoopPosSamples(-1, handle);
    return WithSound(handle, [&](const SoundHandleData& sound) {
        return SetSoundHandleLoopPosSamples(sound.format.ToFrames(start), handle);
    });
}

} // namespace ReRuv
