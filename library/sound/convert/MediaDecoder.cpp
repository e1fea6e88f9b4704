// All formats without a decoder of their own: compressed WAVE files, other MPEG audio, AAC, FLAC and more.
#include "library/sound/convert/MediaByteStream.h"
#include "library/sound/convert/SoundDecoder.h"
#include "platform/media/SoundReader.h"

#include <algorithm>

namespace ReRuv {
namespace {

using Platform::SoundReader;

// Some formats can only seek by decoding everything before the target, which would delay each pass of a loop.
// For those a second reader, the pre-roll, decodes up to the loop start while the first one plays, and waits
// there.
class MediaDecoder : public SoundDecoder {
public:
    MediaDecoder(Platform::MediaBytes given, std::unique_ptr<SoundReader> opened)
        : bytes(std::move(given)), reader(std::move(opened)) {
        format = {reader->Channels(), reader->SampleRate()};
        frameCount = reader->FrameCount();
        if (frameCount < 0) CountFrames();
    }

    int64_t Decode(std::span<int16_t> out) override {
        constexpr int64_t PreRollSpeed = 4; // in time if the loop is at least a quarter of its intro
        const int64_t frames = reader->Read(out);
        if (preRoll) AdvancePreRoll(frames * PreRollSpeed);
        return frames;
    }

    bool Seek(int64_t frame) override {
        if (preRoll && StartFor(frame, *preRoll) > StartFor(frame, *reader)) std::swap(reader, preRoll);
        return reader->Seek(frame);
    }

    void ExpectSeek(int64_t frame) override {
        loopStart = frame;
        if (frame > 0 && !preRoll && !reader->CanJump()) preRoll = SoundReader::Open(bytes);
    }

private:
    // Where a reader must start to decode to reach the frame.
    static int64_t StartFor(int64_t frame, const SoundReader& from) {
        return from.Position() <= frame ? from.Position() : 0;
    }

    void AdvancePreRoll(int64_t frames) {
        preRoll->Seek(std::min(StartFor(loopStart, *preRoll) + frames, loopStart));
    }

    void CountFrames() {
        std::vector<int16_t> piece(65536);
        frameCount = 0;
        while (const int64_t frames = reader->Read(piece)) frameCount += frames;
        reader->Seek(0);
    }

    const Platform::MediaBytes bytes;
    std::unique_ptr<SoundReader> reader, preRoll;
    int64_t loopStart = 0;
};

Platform::MediaBytes BytesOf(FileStream& stream) {
    const auto byteStream = CreateSoundConvertMFByteStream(stream, uint64_t(stream.Size()));
    byteStream->StartReadThread();
    const auto readAt = [byteStream](int64_t offset, std::span<uint8_t> out) {
        size_t count = 0;
        byteStream->SetCurrentPosition(uint64_t(offset));
        byteStream->Read(out, count);
        return int64_t(count);
    };
    return {readAt, int64_t(byteStream->GetLength())};
}

} // namespace

std::unique_ptr<SoundDecoder> OpenMediaDecoder(FileStream& stream) {
    const Platform::MediaBytes bytes = BytesOf(stream);
    auto reader = SoundReader::Open(bytes);
    return reader ? std::make_unique<MediaDecoder>(bytes, std::move(reader)) : nullptr;
}

} // namespace ReRuv
