// All other formats: compressed WAVE files, other MPEG audio, AAC, FLAC and what the system knows besides.
#include "library/sound/convert/SoundDecoder.h"
#include "platform/media/MediaReader.h"

#include <algorithm>

namespace ReRuv {
namespace {

class MediaDecoder : public SoundDecoder {
public:
    explicit MediaDecoder(std::unique_ptr<Platform::SoundTrack> opened) : track(std::move(opened)) {
        format = {track->Channels(), track->SampleRate()};
        frameCount = track->FrameCount();
        if (frameCount < 0) CountFrames();
    }
    int64_t Decode(std::span<int16_t> out) override { return track->Read(out); }
    bool Seek(int64_t frame) override { return track->Seek(frame); }

private:
    void CountFrames() {
        std::vector<int16_t> piece(65536);
        frameCount = 0;
        while (const int64_t frames = track->Read(piece)) frameCount += frames;
        track->Seek(0);
    }

    std::unique_ptr<Platform::SoundTrack> track;
};

} // namespace

std::unique_ptr<SoundDecoder> OpenMediaDecoder(FileStream& stream) {
    const auto readAt = [&stream](int64_t offset, std::span<uint8_t> out) {
        stream.Seek(offset);
        return int64_t(stream.Read(out));
    };
    auto track = Platform::SoundTrack::Open({readAt, stream.Size()});
    return track ? std::make_unique<MediaDecoder>(std::move(track)) : nullptr;
}

} // namespace ReRuv
