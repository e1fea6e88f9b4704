/*
 * Reads font data files and looks up glyph pictures in them. `ReadFontData` checks the plain
 * header, unpacks the body of metrics, glyph entries and kerning pairs, and keeps a copy of the
 * whole file. Pictures stay in that copy until `FontData::Find` cuts one out, unpacking it if
 * needed. The body is read strictly front to back, so each helper must consume exactly its part.
 */
#include "library/font/FontData.h"

#include "library/files/ByteReader.h"
#include "library/files/archive/LzDecoder.h"
#include "library/font/FontSettings.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr uint64_t HeaderSize = 24;
constexpr uint64_t GlyphSize = 32, KerningSize = 16;
constexpr uint64_t MostBodyBytes = 64 << 20, MostPictureBytes = 16 << 20;
constexpr int LargestSide = 4096;

// Bytes from the kerning count to the format byte. Files of version 0 lack them.
constexpr uint64_t KerningAndReserve = 44;

struct PictureFormat {
    GlyphSource source;
    int bits; // per pixel
    int type;
};
constexpr PictureFormat Formats[] = {{GlyphSource::Bits, 1, PlainFont},
                                     {GlyphSource::Nibbles, 4, SmoothFont4x4},
                                     {GlyphSource::Levels255, 8, SmoothFont8x8}};

std::u16string ReadFace(ByteReader& body) {
    std::u16string face;
    // Reads all 128 units in any case, so that the metrics come next even after a short name.
    for (int i = 0; i < 128; ++i) face += char16_t(body.U16());
    return face.substr(0, face.find(u'\0'));
}

void ReadMetrics(ByteReader& body, FontData& font) {
    FontMetrics& metrics = font.metrics;
    metrics.thickness = body.U16();
    metrics.size = body.U16();
    metrics.height = body.U16();
    metrics.leading = body.U16();
    metrics.italic = body.U8() != 0;
    body.Skip(1);
    metrics.widestGlyph = body.U16();
    font.characterSet = body.U16();
    const int code = body.U16();
    font.characterCode = code == 0xFFFF ? -1 : code;
    metrics.ascent = body.I16();
    body.Skip(2);
}

void ReadPicture(ByteReader& body, const PictureFormat& format, uint64_t pictureArea, FontData& font) {
    const char32_t character = body.U32();
    FontData::Picture picture;
    picture.packed = body.U8() == 1;
    body.Skip(1);
    picture.glyph.source = format.source;
    picture.glyph.left = body.I16();
    picture.glyph.top = body.I16();
    picture.glyph.advance = body.I16();
    picture.glyph.width = body.U16();
    picture.glyph.height = body.U16();
    picture.offset = pictureArea + body.U32();
    const uint32_t pitch = body.U32();
    body.Skip(8);
    // A row must hold the whole width: 10 pixels of 4 bits need a pitch of at least 5. Entries
    // that fail are left out, but only after their 32 bytes are read, so the next one starts at
    // the right place.
    const bool possible = picture.glyph.width <= LargestSide && picture.glyph.height <= LargestSide &&
                          pitch <= 4 * LargestSide &&
                          int64_t(pitch) * 8 >= int64_t(picture.glyph.width) * format.bits;
    picture.glyph.pitch = int(pitch);
    // A later entry for the same character replaces the earlier one.
    if (possible) font.pictures[character] = picture;
}

} // namespace

std::optional<FontData> ReadFontData(std::span<const uint8_t> file) {
    ByteReader header(file);
    const bool known = header.Text(4) == "FNTF";
    const int version = header.U16();
    header.Skip(2);
    const uint64_t pictureArea = header.U32(), largestPicture = header.U32(), glyphCount = header.U32();
    header.Skip(4);
    if (!known || version > 1 || !header.ok()) return std::nullopt;
    // The header check above guarantees the 24 bytes that `subspan` skips.
    const auto unpacked = ArchiveLzDecode(file.subspan(HeaderSize), MostBodyBytes);
    if (!unpacked) return std::nullopt;

    FontData font;
    ByteReader body(*unpacked);
    font.face = ReadFace(body);
    ReadMetrics(body, font);
    const uint64_t kerningCount = version == 1 ? body.U32() : 0;
    if (version == 1) body.Skip(KerningAndReserve - 4);
    // An unknown format number is treated as the first format, with one bit per pixel.
    const size_t format = std::min<size_t>(body.U8(), std::size(Formats));
    const PictureFormat& pictures = Formats[format < std::size(Formats) ? format : 0];
    font.type = pictures.type;
    body.Skip(67);
    // Dividing the remaining bytes, rather than multiplying the count, can't overflow, and it
    // limits the loop to entries that exist.
    if (!body.ok() || glyphCount > body.Remaining() / GlyphSize) return std::nullopt;
    for (uint64_t i = 0; i < glyphCount; ++i) ReadPicture(body, pictures, pictureArea, font);
    if (kerningCount > body.Remaining() / KerningSize) return std::nullopt;
    for (uint64_t i = 0; i < kerningCount; ++i) {
        const char32_t first = body.U32(), second = body.U32();
        font.kerning.push_back({first, second, body.I32()});
        body.Skip(4);
    }
    // Picture offsets count from the start of the file, header included.
    font.file.assign(file.begin(), file.end());
    font.largestPicture = std::min(largestPicture, MostPictureBytes);
    return font;
}

std::optional<RawGlyph> FontData::Find(char32_t character, std::vector<uint8_t>& unpacked) const {
    const auto found = pictures.find(character);
    if (found == pictures.end()) return std::nullopt;
    const Picture& picture = found->second;
    RawGlyph glyph = picture.glyph;
    const uint64_t size = uint64_t(glyph.height) * uint64_t(glyph.pitch);
    // A blank: it has an advance but no pixels, so its offset doesn't matter.
    if (size == 0) return glyph;
    if (picture.offset > file.size()) return std::nullopt;
    std::span<const uint8_t> bytes = std::span(file).subspan(size_t(picture.offset));
    if (picture.packed) {
        auto decoded = ArchiveLzDecode(bytes, largestPicture);
        if (!decoded) return std::nullopt;
        unpacked = std::move(*decoded);
        bytes = unpacked;
    }
    if (bytes.size() < size) return std::nullopt;
    // The pixels point into `file` or `unpacked`, so they last only until that changes; a later
    // call with the same buffer may replace them.
    glyph.pixels = bytes.first(size_t(size));
    return glyph;
}

} // namespace ReRuv
