// WAVE files, also the 64-bit kind (RF64). Sizes in their headers aren't trusted: nothing is read past the
// end of the file.
#include "library/files/ByteReader.h"
#include "library/sound/convert/SoundDecoder.h"

#include <algorithm>
#include <optional>

namespace ReRuv {
namespace {

constexpr int PlainSamples = 1, FloatSamples = 3, Mp3Samples = 0x55; // format tags
// The file begins with a name, a size and a kind of four bytes each.
constexpr int64_t FirstChunk = 12;

struct Chunk {
    int64_t start = 0, size = 0; // position and size of the data, as the header says
    // Chunks are padded to an even length: with a start of 20 and a size of 5, the next one begins
    // at 26.
    int64_t End() const { return start + size + (size & 1); }
};

// Gives fewer bytes than asked for where the file ends. Callers notice this by the size or by the
// state of their reader.
std::vector<uint8_t> ReadBytes(FileStream& stream, int64_t from, size_t count) {
    std::vector<uint8_t> bytes(count);
    stream.Seek(from);
    bytes.resize(stream.Read(bytes));
    return bytes;
}

// The first chunk with this name at or after the offset `from`, where a chunk begins.
std::optional<Chunk> FindChunk(FileStream& stream, int64_t from, std::string_view name) {
    constexpr int MostChunks = 4096; // every eight zeros of an unfinished recording look like one
    for (int i = 0; i < MostChunks; ++i) {
        const std::vector<uint8_t> header = ReadBytes(stream, from, 8);
        if (header.size() < 8) return std::nullopt;
        ByteReader reader(header);
        const bool found = reader.Text(4) == name;
        const Chunk chunk{from + 8, reader.U32()};
        if (found) return chunk;
        // This moves on by at least the 8 bytes of the header, so that a size of 0 can't hold the
        // search in place.
        from = chunk.End();
    }
    return std::nullopt;
}

// Searches behind the data first and then from the first chunk, so that it finds a sampler chunk
// on either side.
LoopArea ReadLoop(FileStream& stream, Chunk data) {
    // The sampler chunk has 36 bytes of fixed fields and then 24 for each loop, so one loop needs
    // 60. Its start comes after two fields of four bytes, at 36 + 8 = 44.
    constexpr int64_t LeastSize = 60, FirstLoopStart = 44;
    std::optional<Chunk> sampler = FindChunk(stream, data.End(), "smpl");
    if (!sampler) sampler = FindChunk(stream, FirstChunk, "smpl");
    if (!sampler || sampler->size < LeastSize) return {};
    const std::vector<uint8_t> bytes = ReadBytes(stream, sampler->start + FirstLoopStart, 8);
    ByteReader reader(bytes);
    // The braces guarantee that the two numbers are read in the order in which they are stored.
    const LoopArea loop{reader.U32(), reader.U32()};
    return reader.ok() ? loop : LoopArea();
}

struct WaveLayout {
    int tag = 0, bits = 0; // format tag, and bits per sample in the file
    WaveFormat format;
    Chunk data;

    bool IsPlain() const { return tag == PlainSamples || (tag == FloatSamples && bits == 32); }
    // In the file, not in the output: 24-bit stereo has 3 * 2 = 6 bytes.
    int64_t FrameBytes() const { return bits / 8 * format.channels; }
};

bool ReadFormat(FileStream& stream, Chunk chunk, WaveLayout& layout) {
    const std::vector<uint8_t> bytes = ReadBytes(stream, chunk.start, 16);
    ByteReader reader(bytes);
    // The reader moves along with each call, so these must keep the order of the fields in the
    // file.
    layout.tag = reader.U16();
    layout.format.channels = reader.U16();
    layout.format.sampleRate = reader.I32();
    reader.Skip(4);
    const int blockAlign = reader.U16();
    layout.bits = reader.U16();
    // Must come before the division by the channel count below.
    if (!reader.ok() || layout.format.channels < 1) return false;
    // Takes the width from the space that a sample fills: mono samples of 12 bits in blocks of 2
    // bytes count as 16 bits.
    if (layout.tag == PlainSamples && chunk.size == 16) layout.bits = blockAlign / layout.format.channels * 8;
    return true;
}

std::optional<WaveLayout> ReadLayout(FileStream& stream) {
    const std::vector<uint8_t> header = ReadBytes(stream, 0, FirstChunk);
    ByteReader reader(header);
    const std::string_view kind = reader.Text(4);
    reader.Skip(4);
    if ((kind != "RIFF" && kind != "RF64") || reader.Text(4) != "WAVE") return std::nullopt;

    WaveLayout layout;
    const std::optional<Chunk> format = FindChunk(stream, FirstChunk, "fmt ");
    if (!format || !ReadFormat(stream, *format, layout)) return std::nullopt;
    // The search begins behind the format, so a data chunk before it isn't found.
    std::optional<Chunk> data = FindChunk(stream, format->End(), "data");
    if (!data) return std::nullopt;
    // A size of 32 bits is too small for these files, so the real one is in a chunk of its own,
    // behind the 8 bytes for the size of the whole file. The start of the data still comes from
    // the data chunk.
    if (kind == "RF64") {
        const std::optional<Chunk> sizes = FindChunk(stream, FirstChunk, "ds64");
        if (!sizes) return std::nullopt;
        const std::vector<uint8_t> dataSize = ReadBytes(stream, sizes->start + 8, 8);
        data->size = ByteReader(dataSize).I64();
    }
    // In a file of 1000 bytes with data at 44, at most 956 remain, whatever the header says, and a
    // negative size becomes 0. FindChunk has read the chunk's header, so the start can't lie past
    // the end and the upper bound is never below 0.
    layout.data = {data->start, std::clamp<int64_t>(data->size, 0, stream.Size() - data->start)};
    return layout;
}

// Keeps no position of its own but derives it from the stream, so nothing else may move the stream
// between two calls.
class WaveDecoder : public SoundDecoder {
public:
    // Expects a layout that IsPlain has accepted, where floats have 32 bits. The widths allowed
    // here also keep FrameBytes above 0, by which the constructor divides.
    static bool Reads(const WaveLayout& layout) {
        const bool isWhole = layout.bits == 8 || layout.bits == 16 || layout.bits == 24;
        return layout.format.channels <= 2 && (isWhole || layout.tag == FloatSamples);
    }

    WaveDecoder(FileStream& given, const WaveLayout& found) : stream(given), layout(found) {
        format = layout.format;
        // Wider samples are reduced to 16 bits while decoding, so 24 and 32 are reported as 16.
        bits = std::min(layout.bits, 16);
        frameCount = layout.data.size / layout.FrameBytes();
        stream.Seek(layout.data.start);
    }

    int64_t Decode(std::span<int16_t> out) override {
        const int64_t frameBytes = layout.FrameBytes();
        // Counts only whole frames of the data, so chunks behind it are never played as sound.
        const int64_t left = frameCount - (stream.Tell() - layout.data.start) / frameBytes;
        const int64_t frames = std::min(int64_t(out.size()) / format.channels, left);
        if (frames <= 0) return 0;
        const size_t size = size_t(frames * frameBytes);
        // These samples already have the output's form and go straight into it, without the detour
        // through `raw`.
        if (layout.bits == 16)
            return int64_t(stream.Read({reinterpret_cast<uint8_t*>(out.data()), size})) / frameBytes;

        raw.resize(size);
        // The division drops a frame that was cut off by the end of the file.
        const int64_t read = int64_t(stream.Read(raw)) / frameBytes;
        ByteReader reader(raw);
        for (int16_t& sample : out.first(size_t(read * format.channels))) sample = ReadSample(reader);
        return read;
    }

    bool Seek(int64_t frame) override {
        stream.Seek(layout.data.start + std::min(frame, frameCount) * layout.FrameBytes());
        return true;
    }

private:
    int16_t ReadSample(ByteReader& reader) const {
        if (layout.bits == 8) return SampleOfByte(reader.U8());
        if (layout.bits == 32) return SampleOfFloat(reader.F32());
        // The lowest byte comes first and is dropped: 56 34 12 in hexadecimal becomes 0x1234.
        reader.Skip(1);
        return reader.I16();
    }

    FileStream& stream;
    const WaveLayout layout;
    std::vector<uint8_t> raw;
};

} // namespace

// The system's decoder takes over wide samples and more than two channels. It doesn't read loop points.
std::unique_ptr<SoundDecoder> OpenWaveDecoder(FileStream& stream) {
    const std::optional<WaveLayout> layout = ReadLayout(stream);
    // Other tags are left to OpenCompressedWaveDecoder, which SoundConverter tries later.
    if (!layout || !layout->IsPlain()) return nullptr;
    // Must come before the decoder is made: the constructor puts the stream at the data, and this
    // search would move it away again.
    const LoopArea loop = ReadLoop(stream, layout->data);
    auto decoder = WaveDecoder::Reads(*layout) ? std::make_unique<WaveDecoder>(stream, *layout)
                                               : OpenMediaDecoder(stream);
    if (decoder) decoder->loop = loop;
    return decoder;
}

std::unique_ptr<SoundDecoder> OpenCompressedWaveDecoder(FileStream& stream) {
    const std::optional<WaveLayout> layout = ReadLayout(stream);
    if (!layout) return nullptr;
    // The MP3 frames are taken out of their wrapper into memory. When OpenMp3Frames refuses them,
    // the system's decoder gets the stream, as for other tags.
    if (layout->tag == Mp3Samples) {
        auto frames = ReadBytes(stream, layout->data.start, size_t(layout->data.size));
        if (auto decoder = OpenMp3Frames(std::move(frames))) return decoder;
    }
    return OpenMediaDecoder(stream);
}

} // namespace ReRuv
