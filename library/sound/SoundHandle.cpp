#include "library/sound/SoundHandle.h"

#include <algorithm>

namespace ReRuv {

SoundHandleData::~SoundHandleData() {
    if (stream) stream->LeaveBuffer();
}

void SoundHandleData::SetData(std::shared_ptr<const WaveData> samples, int bufferCount) {
    data = std::move(samples);
    format = data->format;
    buffers.clear();
    for (int i = 0; i < std::clamp(bufferCount, 1, MostBuffers); ++i)
        buffers.push_back(std::make_unique<SoundBuffer>(data));
}

void SoundHandleData::SetStream(std::shared_ptr<SoundStream> source) {
    const TracedLockGuard guard(soundHandles.Lock());
    buffers.clear();
    data.reset();
    format = source->Format();
    stream = std::move(source);
}

void SoundHandleData::ConvertToStream() {
    if (stream) return;
    const int64_t position = PlayedFrames();
    auto converted = std::make_shared<SoundStream>();
    converted->AddSource(SoundConverter::Open(data), 0);
    converted->Seek(position);
    SetStream(std::move(converted));
}

SoundBuffer* SoundHandleData::PrepareNextBuffer(bool restart) {
    const int64_t position = restart ? 0 : buffers[current]->Position();
    current = (current + 1) % buffers.size();
    SoundBuffer& next = *buffers[current];
    if (!restart && next.IsPlaying()) return nullptr;
    next.Stop();
    next.SetPosition(position); // one that has ended keeps its place
    ApplySettings(next);
    return &next;
}

void SoundHandleData::ApplySettings(SoundBuffer& buffer) const {
    buffer.SetLevel(level, pan);
    buffer.SetFrequency(frequency);
}

void SoundHandleData::ApplySettings() {
    if (StreamBuffer* streamed = stream ? stream->OwnBuffer() : nullptr) ApplySettings(*streamed);
    for (const auto& buffer : buffers) ApplySettings(*buffer);
}

int64_t SoundHandleData::PlayedFrames() const {
    return stream ? stream->PlayedFrames() : buffers.empty() ? 0 : buffers[current]->Position();
}

} // namespace ReRuv
