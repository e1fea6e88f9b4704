/*
 * Keeps what a sound handle plays, either shared samples with buffers used in turn or one stream,
 * and switches between the two. SetData and SetStream clear the old sound under the table's lock
 * before they install the new one. PrepareToPlay then picks the buffer for a play and applies the
 * settings, while ChangeSettings carries a change to the handle and its buffers alike.
 */
#include "library/sound/SoundHandle.h"

#include "library/core/Log.h"
#include "library/sound/SoundServices.h"

#include <algorithm>
#include <utility>

namespace ReRuv {

SoundHandleData::~SoundHandleData() { Clear(); }

void SoundHandleData::Dump() const {
    constexpr int Bits = 16;
    if (stream)
        LogFormat("Handle:0x%08x Type:Stream SamplePerSec:%d BitsPerSample:%d Channels:%d", handle,
                  format.sampleRate, Bits, format.channels);
    else if (data)
        LogFormat("Handle:0x%08x Type:Normal SamplePerSec:%d BitsPerSample:%d Channels:%d Samples:%d", handle,
                  format.sampleRate, Bits, format.channels, int(TotalFrames()));
}

void SoundHandleData::Clear() {
    // Resetting the pointer may not end the stream, as the streaming thread can still hold it; so
    // it leaves its buffer first.
    if (stream) stream->LeaveBuffer();
    stream.reset();
    buffers.clear();
    data.reset();
    current = 0;
}

void SoundHandleData::SetData(std::shared_ptr<const WaveData> samples, int bufferCount) {
    const TracedLockGuard guard(soundHandles.Lock());
    Clear();
    data = std::move(samples);
    format = data->format;
    // A count of 0 gives 1 buffer and 15 gives 10; a 3D sound has just one.
    for (int i = 0; i < (is3D ? 1 : std::clamp(bufferCount, 1, MostBuffers)); ++i)
        buffers.emplace_back(std::make_unique<SoundBuffer>(SoundMixer(), data, is3D))->Apply(settings);
}

void SoundHandleData::SetStream(SoundStreamSource first, const SoundStream* sharer) {
    auto made = std::make_shared<SoundStream>(SoundMixer(), std::move(first), is3D, sharer);
    const TracedLockGuard guard(soundHandles.Lock());
    Clear();
    stream = std::move(made);
    format = stream->Format();
}

void SoundHandleData::ConvertToStream() {
    if (stream) return;
    // Must be read before SetStream, which clears the buffers that know it.
    const int64_t position = PlayedFrames();
    SetStream({SoundConverter::Open(data)});
    stream->Seek(position);
}

SoundBuffer* SoundHandleData::PrepareToPlay(bool loop, bool restart) {
    SoundBuffer* buffer =
        stream ? stream->PrepareSoundBuffer(loop, restart) : PrepareNextSoundBuffer(restart);
    // The single-play values are used up here; when there is no buffer they stay for the next try.
    if (buffer) buffer->Apply(Replaced(settings, std::exchange(nextPlay, {})));
    return buffer;
}

// The next buffer in turn, at the position of the last one or, with `restart`, at the start.
SoundBuffer* SoundHandleData::PrepareNextSoundBuffer(bool restart) {
    // Taken before `current` moves on. With three buffers the turns go 0, 1, 2, 0; with one, the
    // next buffer is the last one itself.
    const int64_t position = restart ? 0 : buffers[current]->GetPosition();
    current = (current + 1) % buffers.size();
    SoundBuffer& next = *buffers[current];
    if (!restart && next.IsPlaying()) return nullptr;
    next.Stop();
    next.SetPosition(position); // changes nothing when the last one has ended
    return &next;
}

void SoundHandleData::ChangeSettings(const std::function<void(PlaySettings&)>& change) {
    const auto changed = [&](PlaySettings copy) {
        change(copy);
        return copy;
    };
    // `change` runs once for the handle and again for each buffer, each time on a copy, so it must
    // give a sensible result when repeated.
    settings = Accepted(changed(settings), settings);
    ForEachBuffer([&](SoundBuffer& buffer) { buffer.Apply(changed(buffer.Settings())); });
}

const PlaySettings& SoundHandleData::CurrentSettings() const {
    if (!stream) return buffers[current]->Settings();
    return stream->IsPlaying() ? stream->OwnBuffer()->Settings() : settings;
}

bool SoundHandleData::IsPlaying() const {
    if (stream) return stream->IsPlaying();
    return std::ranges::any_of(buffers, [](const auto& buffer) { return buffer->IsPlaying(); });
}

} // namespace ReRuv
