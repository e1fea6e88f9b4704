// What a sound handle stands for: samples with buffers that play them in turn, or a stream.
#pragma once

#include "library/core/HandleTable.h"
#include "library/sound/SoundStream.h"

#include <memory>
#include <vector>

namespace ReRuv {

constexpr int MostBuffers = 10; // per sound

struct SoundHandleData : HandleRecord {
    ~SoundHandleData() override;
    void Dump() const override;

    bool is3D = false, keptOnDeleteAll = false, deleteOnEnd = false;
    WaveFormat format;
    PlaySettings settings;
    NextPlaySettings nextPlay;

    std::shared_ptr<const WaveData> data; // null for a stream
    std::vector<std::unique_ptr<SoundBuffer>> buffers;
    size_t current = 0; // the buffer that was started last

    std::shared_ptr<SoundStream> stream; // shared: the streaming thread may use it a little longer

    bool HasSound() const { return data || stream; }
    void SetData(std::shared_ptr<const WaveData> samples, int bufferCount);
    void SetStream(SoundStreamSource first, const SoundStream* sharer = nullptr);
    void ConvertToStream(); // stops the sound; its position and settings stay

    // The buffer for the next play, with its settings applied. Null without `restart` when it still plays.
    SoundBuffer* PrepareToPlay(bool loop, bool restart);

    template <class Visit>
    void ForEachBuffer(Visit visit) {
        if (StreamBuffer* streamed = stream ? stream->OwnBuffer() : nullptr) visit(*streamed);
        for (const auto& buffer : buffers) visit(*buffer);
    }

    // Changes the settings of the handle and of each buffer. A buffer keeps its other single-play values.
    void ChangeSettings(const std::function<void(PlaySettings&)>& change);
    const PlaySettings& CurrentSettings() const; // including values for a single play

    bool IsPlaying() const;
    int64_t TotalFrames() const { return stream ? stream->TotalFrames() : data->FrameCount(); }
    int64_t PlayedFrames() const { return stream ? stream->PlayedFrames() : buffers[current]->GetPosition(); }

private:
    void Clear();
    SoundBuffer* PrepareNextSoundBuffer(bool restart);
};

// The table's lock guards `buffers` and `stream` against the streaming thread.
inline HandleTable<SoundHandleData> soundHandles;

// Calls `use` with the sound and returns its result, or 0 when that is void. Returns -1 for a deleted handle
// and for one without a sound.
template <class Use>
auto WithSound(int handle, Use use) {
    SoundHandleData* sound = soundHandles.Find(handle);
    const bool isUsable = sound && sound->HasSound();
    if constexpr (std::is_void_v<decltype(use(*sound))>) {
        if (isUsable) use(*sound);
        return isUsable ? 0 : -1;
    } else {
        using Result = decltype(use(*sound));
        return isUsable ? use(*sound) : Result(-1);
    }
}

} // namespace ReRuv
