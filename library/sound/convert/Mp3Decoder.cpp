#include "library/sound/convert/Mp3Frames.h"
#include "library/sound/convert/SoundDecoder.h"
#include "platform/media/MediaReader.h"

#include <algorithm>
#include <string_view>

namespace ReRuv {
namespace {

class Mp3Decoder : public SoundDecoder {
public:
    Mp3Decoder(std::vector<uint8_t> kept, std::span<const uint8_t> given, Mp3Frames found)
        : owned(std::move(kept)), file(given), frames(std::move(found)), decoder(frames.header.layer) {
        format = {frames.header.channels, frames.header.sampleRate};
        frameCount = int64_t(frames.frames.size()) * frames.header.frameSamples;
    }

    int64_t Decode(std::span<int16_t> out) override {
        if (taken == samples.size() && !DecodeNext()) return 0;
        const size_t count = std::min(out.size(), samples.size() - taken);
        std::copy_n(samples.begin() + std::ptrdiff_t(taken), count, out.begin());
        taken += count;
        return int64_t(count) / format.channels;
    }

    // A frame uses what frames before it left over, so decoding begins some of them earlier.
    bool Seek(int64_t frame) override {
        constexpr size_t RunUp = 10;
        const size_t target = size_t(std::min(frame, frameCount) / frames.header.frameSamples);
        decoder.Reset();
        next = target > RunUp ? target - RunUp : 0;
        while (next < target) DecodeNext();
        samples.clear();
        taken = 0;
        if (!DecodeNext()) return true; // at the end
        taken = size_t(frame % frames.header.frameSamples * format.channels);
        return true;
    }

private:
    bool DecodeNext() {
        if (next == frames.frames.size()) return false;
        const Mp3Frame& frame = frames.frames[next++];
        const std::span<const int16_t> decoded = decoder.Decode(file.subspan(frame.start, frame.size));
        // A damaged frame is as long as any other, so that the places behind it stay.
        samples.assign(size_t(frames.header.frameSamples * format.channels), 0);
        if (decoded.size() == samples.size()) std::ranges::copy(decoded, samples.begin());
        taken = 0;
        return true;
    }

    std::vector<uint8_t> owned;
    std::span<const uint8_t> file;
    Mp3Frames frames;
    Platform::MpegAudioDecoder decoder;
    size_t next = 0; // frame
    std::vector<int16_t> samples;
    size_t taken = 0;
};

// WAVE files may hold MPEG audio too; what others hold could look like some.
bool IsOtherWaveFile(std::span<const uint8_t> file) {
    constexpr std::string_view Kind = "RIFF";
    constexpr size_t FormatTag = 20;
    constexpr uint8_t Mp3 = 0x55;
    return file.size() > FormatTag && std::equal(Kind.begin(), Kind.end(), file.begin()) &&
           file[FormatTag] != Mp3;
}

} // namespace

std::unique_ptr<SoundDecoder> OpenMp3Decoder(FileStream& stream) {
    std::vector<uint8_t> owned;
    std::span<const uint8_t> file = stream.Memory();
    if (file.empty()) {
        owned = stream.ReadRest();
        file = owned;
    }
    if (IsOtherWaveFile(file)) return nullptr;
    std::optional<Mp3Frames> frames = FindMp3Frames(file);
    if (!frames) return nullptr;
    return std::make_unique<Mp3Decoder>(std::move(owned), file, std::move(*frames));
}

} // namespace ReRuv
