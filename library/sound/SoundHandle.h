// What a sound handle stands for: samples with buffers that play them in turn, or a stream.
#pragma once

#include "library/core/HandleTable.h"
#include "library/sound/SoundStream.h"

#include <memory>
#include <vector>

namespace ReRuv {

constexpr int MostBuffers = 10; // of one sound

struct SoundHandleData : HandleRecord {
    ~SoundHandleData() override;

    bool keptOnDeleteAll = false;
    WaveFormat format;
    int level = 0, pan = 0, frequency = 0; // as `SoundBuffer` takes them

    std::shared_ptr<const WaveData> data; // null for a stream
    std::vector<std::unique_ptr<SoundBuffer>> buffers;
    size_t current = 0; // buffer of the last play

    std::shared_ptr<SoundStream> stream; // the refilling thread may use it a little longer

    void SetData(std::shared_ptr<const WaveData> samples, int bufferCount);
    void SetStream(std::shared_ptr<SoundStream> source);
    void ConvertToStream(); // the sound stops, everything else stays

    // The next buffer in turn, with the settings above, where the last one is or at the start. Null when it
    // plays still and shall not start again.
    SoundBuffer* PrepareNextBuffer(bool restart);
    void ApplySettings(); // to all buffers
    void ApplySettings(SoundBuffer& buffer) const;

    int64_t TotalFrames() const { return stream ? stream->TotalFrames() : data ? data->FrameCount() : 0; }
    int64_t PlayedFrames() const;
};

// Its lock guards `stream` against the refilling thread.
extern HandleTable<SoundHandleData> soundHandles;

} // namespace ReRuv
