// WAVE files with plain samples, also the 64-bit kind (RF64). Sizes in their headers are claims: nothing is
// read behind the end of the file.
#include "library/core/Math.h"
#include "library/files/ByteReader.h"
#include "library/sound/convert/SoundDecoder.h"

#include <algorithm>
#include <optional>

namespace ReRuv {
namespace {

constexpr int PlainSamples = 1, FloatSamples = 3; // format tags
constexpr int64_t FirstChunk = 12;

struct Chunk {
    int64_t start = 0, size = 0; // of its data, as its header says
    int64_t End() const { return start + size + (size & 1); }
};

std::vector<uint8_t> ReadBytes(FileStream& stream, int64_t from, size_t count) {
    std::vector<uint8_t> bytes(count);
    stream.Seek(from);
    bytes.resize(stream.Read(bytes));
    return bytes;
}

// The first chunk of this name from a place on.
std::optional<Chunk> FindChunk(FileStream& stream, int64_t from, std::string_view name) {
    while (true) {
        const std::vector<uint8_t> header = ReadBytes(stream, from, 8);
        if (header.size() < 8) return std::nullopt;
        ByteReader reader(header);
        const bool found = reader.Text(4) == name;
        const Chunk chunk{from + 8, reader.U32()};
        if (found) return chunk;
        from = chunk.End();
    }
}

LoopArea ReadLoop(FileStream& stream, Chunk data) {
    constexpr int64_t LeastSize = 60, FirstLoopStart = 44;
    std::optional<Chunk> sampler = FindChunk(stream, data.End(), "smpl");
    if (!sampler) sampler = FindChunk(stream, FirstChunk, "smpl");
    if (!sampler || sampler->size < LeastSize) return {};
    const std::vector<uint8_t> bytes = ReadBytes(stream, sampler->start + FirstLoopStart, 8);
    ByteReader reader(bytes);
    const LoopArea loop{reader.U32(), reader.U32()};
    return reader.ok() ? loop : LoopArea();
}

int16_t SampleOfByte(uint8_t value) { return int16_t(value * 257 - 32768); }
int16_t SampleOfFloat(float value) {
    return int16_t(std::clamp(TruncateToInt(double(value) * 32768), -32768, 32767));
}

class WaveDecoder : public SoundDecoder {
public:
    explicit WaveDecoder(FileStream& given) : stream(given) {}

    bool Open() {
        const std::vector<uint8_t> header = ReadBytes(stream, 0, FirstChunk);
        ByteReader reader(header);
        const std::string_view kind = reader.Text(4);
        reader.Skip(4);
        if ((kind != "RIFF" && kind != "RF64") || reader.Text(4) != "WAVE" || !ReadFormat()) return false;

        std::optional<Chunk> data = FindChunk(stream, formatEnd, "data");
        if (!data) return false;
        if (kind == "RF64") {
            const std::optional<Chunk> sizes = FindChunk(stream, FirstChunk, "ds64");
            if (!sizes) return false;
            const std::vector<uint8_t> dataSize = ReadBytes(stream, sizes->start + 8, 8);
            data->size = ByteReader(dataSize).I64();
        }
        data->size = std::clamp<int64_t>(data->size, 0, stream.Size() - data->start);
        dataStart = data->start;
        frameCount = data->size / FrameBytes();
        loop = ReadLoop(stream, *data);
        return Seek(0);
    }

    int64_t Decode(std::span<int16_t> out) override {
        const int64_t left = frameCount - (stream.Position() - dataStart) / FrameBytes();
        const int64_t frames = std::min(int64_t(out.size()) / format.channels, left);
        if (frames <= 0) return 0;
        const size_t size = size_t(frames * FrameBytes());
        if (bits == 16)
            return int64_t(stream.Read({reinterpret_cast<uint8_t*>(out.data()), size})) / FrameBytes();

        raw.resize(size);
        const int64_t read = int64_t(stream.Read(raw)) / FrameBytes();
        ByteReader reader(raw);
        for (int16_t& sample : out.first(size_t(read * format.channels))) sample = ReadSample(reader);
        return read;
    }

    bool Seek(int64_t frame) override {
        stream.Seek(dataStart + std::min(frame, frameCount) * FrameBytes());
        return true;
    }

private:
    int64_t FrameBytes() const { return bits / 8 * format.channels; }

    bool ReadFormat() {
        const std::optional<Chunk> chunk = FindChunk(stream, FirstChunk, "fmt ");
        if (!chunk) return false;
        formatEnd = chunk->End();
        const std::vector<uint8_t> bytes = ReadBytes(stream, chunk->start, 16);
        ByteReader reader(bytes);
        const int tag = reader.U16();
        format.channels = reader.U16();
        format.sampleRate = reader.I32();
        reader.Skip(4);
        const int blockAlign = reader.U16();
        bits = reader.U16();
        if (!reader.ok() || format.channels < 1 || format.channels > 2)
            return false; // more: folded by others
        if (tag == PlainSamples && chunk->size == 16) bits = blockAlign / format.channels * 8;
        return tag == PlainSamples ? bits == 8 || bits == 16 || bits == 24
                                   : tag == FloatSamples && bits == 32;
    }

    int16_t ReadSample(ByteReader& reader) const {
        if (bits == 8) return SampleOfByte(reader.U8());
        if (bits == 32) return SampleOfFloat(reader.F32());
        reader.Skip(1);
        return reader.I16();
    }

    FileStream& stream;
    int bits = 0; // of a sample in the file
    int64_t formatEnd = 0, dataStart = 0;
    std::vector<uint8_t> raw;
};

} // namespace

std::unique_ptr<SoundDecoder> OpenWaveDecoder(FileStream& stream) {
    auto decoder = std::make_unique<WaveDecoder>(stream);
    return decoder->Open() ? std::move(decoder) : nullptr;
}

} // namespace ReRuv
