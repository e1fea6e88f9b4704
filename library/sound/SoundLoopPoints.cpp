// The loop points of sound handles.
#include "library/sound/SoundApi.h"
#include "library/sound/SoundHandle.h"

namespace ReRuv {
namespace {

int SetLoopPoint(int (SoundStream::*set)(int64_t), int64_t frame, int handle) {
    return WithSound(handle, [&](SoundHandleData& sound) {
        // A frame of -1 passes this check and reaches the stream, where it clears the loop point.
        if (frame >= sound.TotalFrames()) return -1;
        sound.ConvertToStream();
        return (*sound.stream.*set)(frame);
    });
}

int64_t FramesOf(int64_t milliseconds, int handle) {
    // Here -1 is a mark and not a time, so it must skip the conversion.
    if (milliseconds == -1) return -1;
    return WithSound(handle,
                     [&](const SoundHandleData& sound) { return sound.format.ToFrames(milliseconds); });
}

} // namespace

int SetSoundHandleLoopPosSamples(int64_t start, int handle) {
    return SetLoopPoint(&SoundStream::SetLoopStart, start, handle);
}

int SetSoundHandleLoopEndSamples(int64_t end, int handle) {
    return SetLoopPoint(&SoundStream::SetLoopEnd, end, handle);
}

// An area may reach to the very end of the sound, which needs no loop end.
int SetSoundHandleLoopAreaSamples(int64_t start, int64_t end, int handle) {
    // The start goes first because SoundStream::SetLoopEnd compares the end with the start that is
    // set by then.
    if (start >= end || SetSoundHandleLoopPosSamples(start, handle) != 0) return -1;
    // With 5000 samples in total, the area 1000 to 5000 passes -1, and 1000 to 4000 passes 4000.
    return SetSoundHandleLoopEndSamples(end < GetSoundHandleTotalSamples(handle) ? end : -1, handle);
}

int SetSoundHandleLoopPosMs(int64_t start, int handle) {
    return SetSoundHandleLoopPosSamples(FramesOf(start, handle), handle);
}

int SetSoundHandleLoopEndMs(int64_t end, int handle) {
    return SetSoundHandleLoopEndSamples(FramesOf(end, handle), handle);
}

int SetSoundHandleLoopAreaMs(int64_t start, int64_t end, int handle) {
    // An end of -1 stays -1 and fails the start >= end test, so an area can't be cleared this way.
    return SetSoundHandleLoopAreaSamples(FramesOf(start, handle), FramesOf(end, handle), handle);
}

} // namespace ReRuv
