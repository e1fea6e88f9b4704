// Turns any sound file into samples, piece by piece or as a whole.
#pragma once

#include "library/sound/convert/SoundDecoder.h"

namespace ReRuv {

// Flags for the formats that `Open` doesn't try.
enum SkippedFormats {
    SkipWave = 1,
    SkipVorbis = 2,
    SkipOpus = 4,
    SkipCompressedWave = 8,
    SkipMp3 = 0x10,
    SkipMp3Graph = 0x20,
    SkipMedia = 0x40,
};

constexpr int64_t MostDecodedFrames = int64_t(1) << 27; // for a sound in memory: 50 minutes at 44100 Hz

class SoundConverter {
public:
    // Null when nobody can decode the stream.
    static std::unique_ptr<SoundConverter> Open(std::unique_ptr<FileStream> stream, int skipped = 0,
                                                int vorbisSampleBytes = 2);
    static std::unique_ptr<SoundConverter> Open(std::shared_ptr<const WaveData> data);
    static std::unique_ptr<SoundConverter> Open(std::unique_ptr<SoundDecoder> decoder);

    const WaveFormat& GetFormat() const { return decoder->format; }
    int Bits() const { return decoder->bits; }
    int64_t FrameCount() const { return decoder->frameCount; }                        // as the file says
    LoopArea GetLoopArea() const { return decoder->loop; }                            // likewise
    int64_t GetOutputSize() const { return FrameCount() * GetFormat().BlockAlign(); } // bytes

    int64_t Read(std::span<int16_t> out); // frames; fewer than there is room for only at the end
    bool SeekSample(int64_t frame);       // the next read begins exactly there
    // Announces the frame to which a loop will seek again and again.
    void SetLoopStartSample(int64_t frame) { decoder->ExpectSeek(frame); }
    int64_t Position() const { return position; }
    bool IsEnded() const { return ended; } // a read has reached the end

    // Everything from the start; nothing when that is more than `mostFrames`.
    std::shared_ptr<const WaveData> DecodeAll(int64_t mostFrames);

private:
    std::unique_ptr<FileStream> stream; // declared before the decoder, which reads it
    std::unique_ptr<SoundDecoder> decoder;
    int64_t position = 0;
    bool ended = false;
};

} // namespace ReRuv
