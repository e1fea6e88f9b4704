// Plays loaded sounds, and changes their settings and positions.
#include "library/core/LibThread.h"
#include "library/core/LibraryState.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundHandle.h"
#include "library/sound/SoundServices.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Shared by all handles, but read only when a volume is set, so levels that were set earlier don't
// change with it.
bool flatVolumeCurve = false;

int ChangeSettings(int handle, const std::function<void(PlaySettings&)>& change) {
    return WithSound(handle, [&](SoundHandleData& sound) { sound.ChangeSettings(change); });
}

int SetLevels(int level, int handle) {
    // Fills the levels of all channels, so it replaces what SetSoundHandleChannelVolume set
    // before.
    return ChangeSettings(handle, [&](PlaySettings& settings) { settings.levels.fill(level); });
}

// Levels count from SilentLevel. A volume of 500 is stored as SilentLevel + 500 and read back as
// 500; negative volumes become 0.
int LevelOfVolumeDb(int volume) { return std::max(volume, 0) + SilentLevel; }
bool IsChannel(int channel) { return channel >= 0 && channel < ChannelLevelCount; }

bool Is3D(int handle) {
    // The comparison makes any result other than 1 count as not 3D.
    return WithSound(handle, [](const SoundHandleData& sound) { return int(sound.is3D); }) == 1;
}

int SetFrame(SoundHandleData& sound, int64_t frame) {
    if (sound.stream) return sound.stream->Seek(frame);
    // Moves the current buffer alone; the other buffers of the sound keep their places.
    return sound.buffers[sound.current]->SetPosition(frame) ? 0 : -1;
}

// Looks the handle up again in each round, because handling window messages may delete the sound.
// A nonzero result from the messages ends the wait early.
void WaitForEnd(int handle) {
    while (IsSoundHandlePlaying(handle) == 1 && ProcessWindowMessages() == 0) SleepMilliseconds(1);
}

} // namespace

int PlaySoundHandle(int handle, int playType, int restart) {
    // This may block for as long as the window is inactive, so it runs before the sound is looked
    // up.
    WaitBeforeSoundCall();
    return WithSound(handle, [&](SoundHandleData& sound) {
        // The bit with the value 2 asks for a loop; the comparison with PlayToEnd below takes the
        // whole value.
        const bool loop = playType & 2;
        SoundBuffer* buffer = sound.PrepareToPlay(loop, restart != 0);
        // Without a buffer there is nothing to start. That is a failure for a stream, but not for
        // a sound held in buffers.
        if (!buffer) return sound.stream ? -1 : 0;
        buffer->Play(loop);
        if (playType == PlayToEnd) WaitForEnd(handle); // the sound may be gone afterwards
        return 0;
    });
}

int StopSoundHandle(int handle, int finishPass) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        if (sound.stream) return finishPass ? sound.stream->FinishPass() : sound.stream->Stop();
        // Reaches every buffer of the sound and not just the current one.
        for (const auto& buffer : sound.buffers) finishPass ? buffer->PlayToTheEnd() : buffer->Stop();
    });
}

int IsSoundHandlePlaying(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) { return int(sound.IsPlaying()); });
}

int SetSoundHandleDeleteOnEnd(int flag, int handle) {
    // Only marks the sound. ProcessDeleteOnEndSounds deletes marked sounds that aren't playing, so
    // one that is already silent goes at the next visit.
    return WithSound(handle, [&](SoundHandleData& sound) { sound.deleteOnEnd = flag != 0; });
}

int SetSoundHandleVolume(int volume, int handle) {
    return SetLevels(LevelOfVolume(volume, flatVolumeCurve), handle);
}

int SetSoundHandleVolumeDb(int volume, int handle) { return SetLevels(LevelOfVolumeDb(volume), handle); }

int SetSoundVolumeCurveSwitch(int flag) {
    flatVolumeCurve = flag != 0;
    return 0;
}

int SetSoundHandleChannelVolume(int channel, int volume, int handle) {
    // The lambda uses the channel as an index without another check, so it has to be tested here.
    if (!IsChannel(channel)) return -1;
    return ChangeSettings(
        handle, [&](PlaySettings& settings) { settings.levels[size_t(channel)] = LevelOfVolumeDb(volume); });
}

int GetSoundHandleChannelVolume(int channel, int handle) {
    if (!IsChannel(channel)) return -1;
    return WithSound(handle, [&](const SoundHandleData& sound) {
        return sound.CurrentSettings().levels[size_t(channel)] - SilentLevel;
    });
}

int SetSoundHandlePan(int pan, int handle) {
    return ChangeSettings(handle, [&](PlaySettings& settings) { settings.pan = pan; });
}

int GetSoundHandlePan(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) { return sound.CurrentSettings().pan; });
}

int SetSoundHandleFrequency(int hertz, int handle) {
    return ChangeSettings(handle, [&](PlaySettings& settings) { settings.frequency = hertz; });
}

int GetSoundHandleFrequency(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) {
        const int frequency = sound.CurrentSettings().frequency;
        // A stored frequency of 0 stands for the sound's own rate.
        return frequency ? frequency : sound.format.sampleRate;
    });
}

int SetSoundHandleEmitter(const Emitter& emitter, int handle) {
    if (!Is3D(handle)) return -1;
    return ChangeSettings(handle, [&](PlaySettings& settings) { settings.emitter = emitter; });
}

int SetSoundHandleReverbPreset(int preset, int handle) {
    const std::optional<ReverbParameters> reverb = ReverbPreset(preset);
    // An unknown preset has no value, so it must be refused before the lambda reads it.
    if (!reverb || !Is3D(handle)) return -1;
    return ChangeSettings(handle, [&](PlaySettings& settings) { settings.reverb = *reverb; });
}

int SetSoundHandleNextPlay(const NextPlaySettings& settings, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) { sound.nextPlay = settings; });
}

int SetSoundHandleCurrentPosition(int64_t byte, int handle) {
    // Rounds down to a whole frame: with blocks of 4 bytes, byte 10 leads to frame 2, which is
    // byte 8.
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
        // PlayedFrames counts on through the repeats of a source, while TotalFrames counts each
        // source once. With 1000 frames in total and 2500 played, this gives the time of frame
        // 1000.
        return sound.format.ToMilliseconds(std::min(sound.PlayedFrames(), sound.TotalFrames()));
    });
}

int64_t GetSoundHandleTotalSamples(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) { return sound.TotalFrames(); });
}

int64_t GetSoundHandleTotalTime(int handle) {
    return WithSound(handle, [](const SoundHandleData& sound) {
        return sound.format.ToMilliseconds(sound.TotalFrames());
    });
}

} // namespace ReRuv
