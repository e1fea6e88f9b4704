/*
 * Decodes MPEG audio from a list of its frames, so that a position is found by arithmetic instead
 * of a search. `Mp3Decoder` keeps the output of one frame in `samples`, hands it out piece by
 * piece through `taken`, and calls `DecodeNext` when it is used up. Files with one format are
 * decoded on demand. Those whose format changes are decoded completely at opening, run by run,
 * into one block of samples with the most channels and the highest rate found.
 */
#include "library/sound/convert/Mp3Frames.h"
#include "library/sound/convert/SoundConverter.h"
#include "library/sound/convert/SoundDecoder.h"
#include "platform/media/MpegAudioDecoder.h"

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

    bool IsOpen() const { return decoder.IsOpen(); }

    int64_t Decode(std::span<int16_t> out) override {
        if (taken == samples.size() && !DecodeNext()) return 0;
        // Gives at most the rest of one frame, so callers must repeat the call to fill a larger
        // buffer.
        const size_t count = std::min(out.size(), samples.size() - taken);
        std::copy_n(samples.begin() + std::ptrdiff_t(taken), count, out.begin());
        taken += count;
        return int64_t(count) / format.channels;
    }

    // A frame may need data from earlier frames, so decoding begins a few frames before the target, and many
    // where they are small: of 24 bytes, the smallest, up to 90.
    bool Seek(int64_t frame) override {
        // Both limits must be met: frames of 144 bytes need 15 for 2160 bytes, while larger ones
        // of 417 bytes stop at 10. The start of the file ends the run-up early.
        constexpr size_t RunUp = 10, RunUpBytes = 90 * 24;
        const size_t target = size_t(std::min(frame, frameCount) / frames.header.frameSamples);
        decoder.Reset();
        next = target;
        for (size_t bytes = 0; next > 0 && (target - next < RunUp || bytes < RunUpBytes);)
            bytes += frames.frames[--next].size;
        while (next < target) DecodeNext();
        // At the end of the file these stay empty, and the next `Decode` returns 0 instead of
        // leftovers of the run-up.
        samples.clear();
        taken = 0;
        if (!DecodeNext()) return true; // at the end
        // Frame 1500 in stereo with 1152 samples per frame: the target is 1, and 348 * 2 = 696
        // samples of it are passed over.
        taken = size_t(frame % frames.header.frameSamples * format.channels);
        return true;
    }

private:
    bool DecodeNext() {
        if (next == frames.frames.size()) return false;
        const Mp3Frame& frame = frames.frames[next++];
        const std::span<const int16_t> decoded = decoder.Decode(file.subspan(frame.start, frame.size));
        // A damaged frame becomes silence of the same length, so that later positions stay right.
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

// Container files may hold MPEG audio, or samples that look like it. Other decoders read them.
bool IsContainer(std::span<const uint8_t, 8> start) {
    using namespace std::string_view_literals;
    // The suffix keeps the leading zeros; as a plain C string this mark would be empty.
    constexpr std::string_view MatroskaMark = "\x1A\x45\xDF\xA3", AsfMark = "\x30\x26\xB2\x75",
                               MpegMark = "\0\0\1\xBA"sv;
    constexpr std::string_view Marks[] = {"RIFF", "RF64", "riff",       "FORM",  "caff",  ".snd",
                                          "fLaC", "OggS", MatroskaMark, AsfMark, MpegMark};
    const std::string_view text(reinterpret_cast<const char*>(start.data()), start.size());
    // `ftyp` follows a four-byte size, so it is looked for at the end of the 8 bytes.
    return std::ranges::count(Marks, text.substr(0, 4)) > 0 || text.ends_with("ftyp");
}

std::unique_ptr<SoundDecoder> Open(std::vector<uint8_t> owned, std::span<const uint8_t> file) {
    std::optional<Mp3Frames> frames = FindMp3Frames(file);
    if (!frames) return nullptr;
    auto decoder = std::make_unique<Mp3Decoder>(std::move(owned), file, std::move(*frames));
    return decoder->IsOpen() ? std::move(decoder) : nullptr;
}

// Appends a part in the format of the whole, with linear interpolation; mono goes to both channels. False
// when the whole gets too long.
bool AppendResampled(SoundDecoder& part, WaveData& whole) {
    const WaveFormat from = part.format, to = whole.format;
    const int64_t frames = part.frameCount * to.sampleRate / from.sampleRate;
    if (whole.FrameCount() + frames > MostDecodedFrames) return false;

    std::vector<int16_t> samples(size_t(part.frameCount * from.channels));
    for (std::span rest(samples); !rest.empty();)
        rest = rest.subspan(size_t(part.Decode(rest) * from.channels));
    // The frame after the last one repeats the last, and a mono part gives channel 0 for both.
    const auto at = [&](int64_t frame, int channel) {
        return samples[size_t(std::min(frame, part.frameCount - 1) * from.channels +
                              channel % from.channels)];
    };
    for (int64_t frame = 0; frame < frames; ++frame) {
        // From 22050 to 44100, output frame 3 gives 66150: `before` is 1 and `way` is 22050, half
        // of the way to source frame 2.
        const int64_t before = frame * from.sampleRate / to.sampleRate,
                      way = frame * from.sampleRate % to.sampleRate;
        for (int channel = 0; channel < to.channels; ++channel) {
            const int left = at(before, channel), right = at(before + 1, channel);
            whole.samples.push_back(int16_t(left + (right - left) * way / to.sampleRate));
        }
    }
    return true;
}

} // namespace

std::unique_ptr<SoundDecoder> OpenMp3Frames(std::vector<uint8_t> bytes) {
    const std::span<const uint8_t> file = bytes;
    // Moving a vector keeps its buffer in place, so the span still points at the bytes the decoder
    // then owns.
    return Open(std::move(bytes), file);
}

std::unique_ptr<SoundDecoder> OpenChangingMp3Frames(std::vector<uint8_t> bytes) {
    if (FindMp3Frames(bytes)) return OpenMp3Frames(std::move(bytes));
    const std::vector<Mp3Frames> runs = FindMp3Runs(bytes);
    const auto whole = std::make_shared<WaveData>();
    // The whole needs its final format before the first part is converted to it.
    for (const Mp3Frames& run : runs) {
        whole->format.channels = std::max(whole->format.channels, run.header.channels);
        whole->format.sampleRate = std::max(whole->format.sampleRate, run.header.sampleRate);
    }
    for (const Mp3Frames& run : runs) {
        // The decoder owns no bytes here; it only lives for one pass of the loop, and `bytes`
        // outlives it.
        Mp3Decoder decoder({}, bytes, run);
        if (!decoder.IsOpen() || !AppendResampled(decoder, *whole)) return nullptr;
    }
    return runs.empty() ? nullptr : OpenSamples(whole);
}

bool MayBeMpegAudio(FileStream& stream) {
    uint8_t start[8] = {};
    stream.Read(start);
    stream.Seek(0);
    return !IsContainer(start);
}

std::unique_ptr<SoundDecoder> OpenMp3Decoder(FileStream& stream) {
    if (!MayBeMpegAudio(stream)) return nullptr;
    // A stream already in memory is viewed without a copy, so that memory must outlive the
    // decoder.
    return stream.Memory().empty() ? OpenMp3Frames(stream.ReadRest()) : Open({}, stream.Memory());
}

} // namespace ReRuv
