/*
 * Builds WAV data in memory: a format chunk for 16-bit samples, a header around a given format
 * chunk, and a whole image with the samples behind it.
 */
#include "library/sound/WaveFile.h"

#include "library/files/ByteWriter.h"

namespace ReRuv {

std::vector<uint8_t> WaveFormatChunk(const WaveFormat& format) {
    constexpr uint16_t PlainSamples = 1, Bits = 16, ExtraBytes = 0;
    ByteWriter out;
    out.U16(PlainSamples);
    out.U16(uint16_t(format.channels));
    out.I32(format.sampleRate);
    // Bytes per second: 44100 Hz with blocks of 4 bytes gives 176400.
    out.I32(format.sampleRate * format.BlockAlign());
    out.U16(uint16_t(format.BlockAlign()));
    out.U16(Bits);
    out.U16(ExtraBytes);
    return out.Take();
}

std::vector<uint8_t> WaveFileHeader(std::span<const uint8_t> formatChunk, uint32_t dataBytes) {
    constexpr size_t SizePlace = 4, UncountedBytes = 8;
    ByteWriter out;
    out.Text("RIFF");
    out.U32(0);
    out.Text("WAVEfmt ");
    out.U32(uint32_t(formatChunk.size()));
    out.Bytes(formatChunk);
    // RIFF chunks start at even places; the size above doesn't count this padding.
    if (formatChunk.size() % 2) out.U8(0);
    out.Text("data");
    out.U32(dataBytes);
    // Known only now. With an 18-byte format chunk the header has 46 bytes, so 1000 data bytes
    // give 1038.
    out.Patch(SizePlace, uint32_t(out.Position() - UncountedBytes + dataBytes));
    return out.Take();
}

std::vector<uint8_t> BuildWaveFileImage(std::span<const uint8_t> formatChunk, std::span<const uint8_t> data) {
    std::vector<uint8_t> image = WaveFileHeader(formatChunk, uint32_t(data.size()));
    image.insert(image.end(), data.begin(), data.end());
    return image;
}

} // namespace ReRuv
