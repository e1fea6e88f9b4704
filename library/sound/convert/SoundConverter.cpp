/*
 * Finds a decoder for a sound and hands out its samples as interleaved 16-bit frames. A stream
 * goes through a table of methods in order until one yields a usable decoder, while samples or a
 * decoder given directly skip that table. Reading, seeking and decoding as a whole then share one
 * decoder, a position in frames and an end flag, which a read sets and a successful seek clears.
 */
#include "library/sound/convert/SoundConverter.h"

#include <algorithm>
#include <atomic>

namespace ReRuv {
namespace {

std::atomic<OpenDecoder> mp3GraphDecoder = nullptr;

std::unique_ptr<SoundDecoder> OpenMp3GraphDecoder(FileStream& stream) {
    // Copied once, so that the test and the call see the same pointer even when another thread
    // replaces it in between.
    const OpenDecoder open = mp3GraphDecoder;
    return open ? open(stream) : nullptr;
}

struct Method {
    SkippedFormats skippedBy;
    OpenDecoder open;
};
// The order counts, as the first usable decoder wins. The system's decoder comes last because it
// takes whatever it can.
constexpr Method Methods[] = {{SkipWave, OpenWaveDecoder},  {SkipVorbis, OpenVorbisDecoder},
                              {SkipOpus, OpenOpusDecoder},  {SkipCompressedWave, OpenCompressedWaveDecoder},
                              {SkipMp3, OpenMp3Decoder},    {SkipMp3Graph, OpenMp3GraphDecoder},
                              {SkipMedia, OpenMediaDecoder}};

// Keeps out a channel count of 0, by which Read and SampleDecoder would divide.
bool IsUsable(const SoundDecoder* decoder) {
    return decoder && (decoder->format.channels == 1 || decoder->format.channels == 2) &&
           decoder->format.sampleRate > 0 && decoder->format.sampleRate <= HighestSampleRate &&
           decoder->frameCount >= 0;
}

class SampleDecoder : public SoundDecoder {
public:
    explicit SampleDecoder(std::shared_ptr<const WaveData> given) : data(std::move(given)) {
        format = data->format;
        frameCount = data->FrameCount();
    }
    int64_t Decode(std::span<int16_t> out) override {
        // Counts whole frames: room for 10 stereo samples is 5 frames, and with 3 left it gives 3,
        // then 0 on the next call.
        const int64_t count = std::min(int64_t(out.size()) / format.channels, frameCount - position);
        std::copy_n(data->samples.begin() + position * format.channels, count * format.channels, out.begin());
        position += count;
        return count;
    }
    bool Seek(int64_t frame) override {
        // A frame past the end becomes the end, where the next Decode gives 0.
        position = std::min(frame, frameCount);
        return true;
    }

private:
    std::shared_ptr<const WaveData> data;
    int64_t position = 0;
};

} // namespace

void SetMp3GraphDecoder(OpenDecoder open) { mp3GraphDecoder = open; }

std::unique_ptr<SoundDecoder> OpenSamples(std::shared_ptr<const WaveData> data) {
    return std::make_unique<SampleDecoder>(std::move(data));
}

std::unique_ptr<SoundConverter> SoundConverter::Open(std::unique_ptr<FileStream> stream, int skipped,
                                                     int vorbisSampleBytes) {
    if (!stream) return nullptr;
    auto converter = std::make_unique<SoundConverter>();
    for (const Method& method : Methods) {
        if (skipped & method.skippedBy) continue;
        // A method that declined may have left the stream anywhere, but each one expects it at its
        // start.
        stream->Seek(0);
        const bool wantsBytes = method.skippedBy == SkipVorbis && vorbisSampleBytes == 1;
        converter->decoder = wantsBytes ? OpenByteVorbisDecoder(*stream) : method.open(*stream);
        if (!IsUsable(converter->decoder.get())) continue;
        // This moves only the pointer. The stream object stays where it is, so the decoder's
        // reference to it remains valid.
        converter->stream = std::move(stream);
        return converter;
    }
    converter->decoder.reset(); // must go before the stream that it reads
    return nullptr;
}

std::unique_ptr<SoundConverter> SoundConverter::Open(std::shared_ptr<const WaveData> data) {
    return Open(OpenSamples(std::move(data)));
}

std::unique_ptr<SoundConverter> SoundConverter::Open(std::unique_ptr<SoundDecoder> decoder) {
    auto converter = std::make_unique<SoundConverter>();
    converter->decoder = std::move(decoder);
    return IsUsable(converter->decoder.get()) ? std::move(converter) : nullptr;
}

int64_t SoundConverter::Read(std::span<int16_t> out) {
    const size_t channels = size_t(GetFormat().channels);
    // Rounds down to whole frames: room for 7 stereo samples takes 6.
    const size_t wanted = out.size() / channels * channels;
    size_t written = 0;
    // A decoder may give fewer frames than asked for without being at its end, so only a result of
    // 0 or less stops this.
    while (!ended && written < wanted) {
        const int64_t frames = decoder->Decode(out.subspan(written, wanted - written));
        ended = frames <= 0;
        if (!ended) written += size_t(frames) * channels;
    }
    position += int64_t(written / channels);
    return int64_t(written / channels);
}

bool SoundConverter::SeekSample(int64_t frame) {
    if (frame < 0) return false;
    // After the end even the current frame needs a real seek, which clears the flag.
    if (frame == position && !ended) return true;
    ended = !decoder->Seek(frame);
    position = frame;
    return !ended;
}

std::shared_ptr<const WaveData> SoundConverter::DecodeAll(int64_t mostFrames) {
    constexpr size_t PieceFrames = 65536;
    auto data = std::make_shared<WaveData>();
    data->format = GetFormat();
    SeekSample(0);
    // The count from the file is only a hint for the reservation, and the clamp keeps a wrong one
    // within the limit.
    data->samples.reserve(size_t(std::clamp<int64_t>(FrameCount(), 0, mostFrames) * GetFormat().channels));
    // The -1 only lets the loop begin. A sound of 100000 frames comes as 65536, 34464 and 0.
    for (int64_t frames = -1; frames != 0;) {
        const size_t start = data->samples.size();
        data->samples.resize(start + PieceFrames * size_t(GetFormat().channels));
        frames = Read(std::span(data->samples).subspan(start));
        data->samples.resize(start + size_t(frames * GetFormat().channels));
        if (data->FrameCount() > mostFrames) return nullptr;
    }
    data->samples.shrink_to_fit();
    return data;
}

} // namespace ReRuv
