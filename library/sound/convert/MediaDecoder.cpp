// All other formats: compressed WAVE files, other MPEG audio, AAC, FLAC and what the system knows besides.
#include "library/sound/convert/MediaByteStream.h"
#include "library/sound/convert/SoundDecoder.h"
#include "platform/media/SoundReader.h"

#include <algorithm>

namespace ReRuv {
namespace {

class MediaDecoder : public SoundDecoder {
public:
    explicit MediaDecoder(std::unique_ptr<Platform::SoundReader> opened) : reader(std::move(opened)) {
        format = {reader->Channels(), reader->SampleRate()};
        frameCount = reader->FrameCount();
        if (frameCount < 0) CountFrames();
    }
    int64_t Decode(std::span<int16_t> out) override { return reader->Read(out); }
    bool Seek(int64_t frame) override { return reader->Seek(frame); }

private:
    void CountFrames() {
        std::vector<int16_t> piece(65536);
        frameCount = 0;
        while (const int64_t frames = reader->Read(piece)) frameCount += frames;
        reader->Seek(0);
    }

    std::unique_ptr<Platform::SoundReader> reader;
};

} // namespace

std::unique_ptr<SoundDecoder> OpenMediaDecoder(FileStream& stream) {
    // The reader never begins a read that it doesn't wait for, so the stream needs no thread.
    const Ref<D_IMFByteStream> bytes = CreateSoundConvertMFByteStream(stream, uint64_t(stream.Size()));
    const auto readAt = [bytes](int64_t offset, std::span<uint8_t> out) {
        size_t count = 0;
        bytes->SetCurrentPosition(uint64_t(offset));
        bytes->Read(out, count);
        return int64_t(count);
    };
    auto reader = Platform::SoundReader::Open({readAt, int64_t(bytes->GetLength())});
    return reader ? std::make_unique<MediaDecoder>(std::move(reader)) : nullptr;
}

} // namespace ReRuv
