#include "library/files/ByteReader.h"
#include "library/image/ImageDrawing.h"
#include "library/image/load/Loaders.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace ReRuv {
namespace {

enum TgaType { Mapped = 1, TrueColor = 2, PackedMapped = 9, PackedTrueColor = 10 };
constexpr int LargestSide = 32768;

struct TgaHeader {
    int idSize, type, mapStart, mapLength, mapBits, width, height, pixelBits, descriptor;
    bool hasMap, sensible;

    explicit TgaHeader(ByteReader& reader) {
        idSize = reader.U8();
        hasMap = reader.U8() != 0;
        type = reader.U8();
        mapStart = reader.U16();
        mapLength = reader.U16();
        mapBits = reader.U8();
        const int originX = reader.U16(), originY = reader.U16();
        width = reader.U16();
        height = reader.U16();
        pixelBits = reader.U8();
        descriptor = reader.U8();
        sensible = reader.ok() && originX == 0 && originY == 0 && width > 0 && height > 0 &&
                   width <= LargestSide && height <= LargestSide;
    }
    bool IsMapped() const { return type == Mapped || type == PackedMapped; }
    bool IsPacked() const { return type >= PackedMapped; }
    bool IsMirrored() const { return descriptor & 0x10; }
    bool IsTopDown() const { return descriptor & 0x20; }
};

// The file without its footer, so that packed data end at the right place.
std::span<const uint8_t> WithoutFooter(std::span<const uint8_t> file) {
    constexpr size_t Size = 26;
    constexpr char Signature[] = "TRUEVISION-XFILE.";
    if (file.size() < Size) return file;
    ByteReader footer(file.last(Size));
    const bool noExtension = footer.U32() == 0;
    footer.U32();
    const bool found = std::memcmp(footer.Bytes(sizeof Signature).data(), Signature, sizeof Signature) == 0;
    return found && noExtension ? file.first(file.size() - Size) : file;
}

// Unpacks runs of one value and sequences of different ones. What is missing at the end stays 0.
void Unpack(ByteReader& reader, size_t valueSize, uint8_t* out, size_t size) {
    uint8_t* const end = out + size;
    while (out < end && reader.Remaining() > valueSize) {
        const uint8_t head = reader.U8();
        const size_t count = std::min<size_t>((head & 127) + 1, size_t(end - out) / valueSize);
        if (head & 128) {
            const std::span<const uint8_t> value = reader.Bytes(valueSize);
            for (size_t i = 0; i < count; ++i) out = std::copy(value.begin(), value.end(), out);
        } else {
            out = std::ranges::copy(reader.Bytes(std::min(count, reader.Remaining() / valueSize) * valueSize),
                                    out)
                      .out;
        }
    }
}

// The values of all pixels in file order; false when plain data are cut short.
bool ReadValues(const TgaHeader& header, ByteReader& reader, size_t valueSize, uint8_t* out, size_t size) {
    if (header.IsPacked()) {
        Unpack(reader, valueSize, out, size);
        return true;
    }
    const std::span<const uint8_t> values = reader.Bytes(size);
    std::ranges::copy(values, out);
    return values.size() == size;
}

} // namespace

bool LoadTgaImage(std::span<const uint8_t> file, BaseImage& image) {
    ByteReader reader(WithoutFooter(file));
    const TgaHeader header(reader);
    const bool known = header.type == TrueColor || header.type == PackedTrueColor || header.IsMapped();
    if (!header.sensible || !known || (header.IsMapped() && header.pixelBits != 8)) return false;
    switch (header.IsMapped() ? header.mapBits : header.pixelBits) {
    case 16: SetupColorFormatX1R5G5B5(image.format); break;
    case 24: SetupColorFormatRGB24(image.format); break;
    case 32: SetupColorFormatARGB8(image.format); break;
    default: return false;
    }
    reader.Skip(size_t(header.idSize));
    const size_t pixelBytes = image.format.bytesPerPixel;
    std::array<uint8_t, 256 * 4> map{};
    if (header.hasMap || header.IsMapped()) {
        const size_t entryBytes = size_t(header.mapBits + 7) / 8;
        const std::span<const uint8_t> entries = reader.Bytes(entryBytes * size_t(header.mapLength));
        const size_t start = std::min<size_t>(size_t(header.mapStart) * pixelBytes, map.size());
        if (header.IsMapped())
            std::copy_n(entries.begin(), std::min(entries.size(), map.size() - start),
                        map.begin() + ptrdiff_t(start));
    }

    const size_t pixels = size_t(header.width) * size_t(header.height);
    const size_t expected = header.IsMapped() ? pixels : pixels * pixelBytes;
    constexpr size_t LongestRun = 128; // packed data that could never fill the image aren't worth its memory
    if (reader.Remaining() < (header.IsPacked() ? pixels / LongestRun : expected)) return false;
    if (!AllocateBaseImage(image, header.width, header.height)) return false;
    if (!header.IsMapped()) {
        if (!ReadValues(header, reader, pixelBytes, image.pixels, expected)) return false;
    } else {
        // The indices stand at the end of the pixel memory, so that each is read before it is overwritten.
        uint8_t* const indices = image.pixels + pixels * pixelBytes - pixels;
        if (!ReadValues(header, reader, 1, indices, pixels)) return false;
        for (size_t i = 0; i < pixels; ++i)
            std::memcpy(image.pixels + i * pixelBytes, &map[indices[i] * pixelBytes], pixelBytes);
    }
    if (!header.IsTopDown()) MirrorBaseImageY(image);
    if (header.IsMirrored()) MirrorBaseImageX(image);
    return true;
}

} // namespace ReRuv
