// All other formats: compressed WAVE files, other MPEG audio, AAC, FLAC and what the system knows besides.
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
    const auto readAt = [&stream](int64_t offset, std::span<uint8_t> out) {
        stream.Seek(offset);
        return int64_t(stream.Read(out));
    };
    auto reader = Platform::SoundReader::Open({readAt, stream.Size()});
    return reader ? std::make_unique<MediaDecoder>(std::move(reader)) : nullptr;
}

} // namespace ReRuv
