/*
 * Reads the headers of a bitmap file into a `BitmapInfo`, adds masks or a palette where the format
 * has them, and leaves the pixels themselves to `ConvertBitmapToBaseImage`.
 */
#include "library/files/ByteReader.h"
#include "library/image/WindowsBitmap.h"
#include "library/image/load/Loaders.h"

#include <algorithm>
#include <bit>

namespace ReRuv {

bool LoadBmpImage(std::span<const uint8_t> file, BaseImage& image) {
    constexpr size_t FileHeaderSize = 14;
    constexpr uint32_t OldHeaderSize = 12, HeaderSize = 40; // newer ones only add to the 40 bytes
    ByteReader reader(file);
    reader.Skip(10);
    const uint32_t dataStart = reader.U32(), headerSize = reader.U32();
    const bool old = headerSize == OldHeaderSize;

    BitmapInfo info;
    info.width = old ? reader.U16() : reader.I32();
    info.height = old ? reader.U16() : reader.I32();
    reader.U16();
    info.bitCount = reader.U16();
    if (!old) {
        info.compression = reader.U32();
        // Goes to byte 54, where masks stand whether they follow a 40 byte header or belong to a
        // longer one.
        reader.Seek(FileHeaderSize + HeaderSize);
    }
    // Must come before `first` and `subspan` below, which need `dataStart` to lie within the file.
    if (!reader.ok() || dataStart > file.size()) return false;
    if (info.compression == BitmapMasks)
        for (uint32_t& mask : info.masks) mask = reader.U32();

    // Colours stand between the header and the pixels; missing ones are black.
    if (info.bitCount <= 8) {
        const size_t colorsStart = FileHeaderSize + (old ? OldHeaderSize : std::max(headerSize, HeaderSize));
        const size_t entrySize = old ? 3 : 4;
        // This reader ends at the pixels, so a short palette takes none of their bytes: from 54 to
        // 118 there are 16 colours of 4 bytes.
        ByteReader colors(file.first(dataStart));
        colors.Seek(colorsStart);
        for (int i = 0; i < 1 << info.bitCount && colors.Remaining() >= entrySize; ++i) {
            const std::span<const uint8_t> color = colors.Bytes(entrySize);
            info.colors[size_t(i)] = {color[0], color[1], color[2], 0};
        }
    }
    return reader.ok() && ConvertBitmapToBaseImage(info, file.subspan(dataStart), image);
}

} // namespace ReRuv
