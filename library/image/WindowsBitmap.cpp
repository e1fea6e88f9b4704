/*
 * Converts between Windows bitmaps and images in both directions. Reading checks the header
 * against the amount of data before it allocates, then decodes runs, unpacks indices or converts
 * colour rows. Writing produces rows from the top down, either in new memory or by sharing the
 * image's pixels. `CreateDIBGraph` chains the two, with an optional mirroring between them. Row
 * order, row padding and the ownership of shared pixels are what a change must keep intact.
 */
#include "library/image/WindowsBitmap.h"

#include "library/files/ByteReader.h"
#include "library/image/ColorValue.h"
#include "library/image/ConvertBlit.h"
#include "library/image/ImageDrawing.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace ReRuv {
namespace {

// Red, green and blue in this order, as in `BitmapInfo::masks`. Files with one of these sets keep
// their layout; other sets are converted to 24 bits.
constexpr std::array<uint32_t, 3> Masks555{0x7C00, 0x03E0, 0x001F}, Masks565{0xF800, 0x07E0, 0x001F},
    Masks888{0xFF0000, 0xFF00, 0xFF}, MasksRgbx{0xFF000000, 0xFF0000, 0xFF00};

// Rounds a row up to a multiple of 4 bytes, as bitmaps require: 3 pixels of 3 bytes make 9, and (9
// + 3) / 4 * 4 = 12.
int64_t RowSizeOf(int64_t width, const ColorFormat& format) {
    return (width * format.bytesPerPixel + 3) / 4 * 4;
}

// Makes an image of palette indices, one byte each.
bool MakeIndexImage(const BitmapInfo& info, int64_t height, int maxPaletteIndex, BaseImage& image) {
    // The format has to be complete before the allocation, since the row size is computed from it.
    SetupColorFormatPaletteRGB(image.format);
    image.format.palette = info.colors;
    image.format.maxPaletteIndex = maxPaletteIndex;
    return AllocateBaseImage(image, info.width, height, RowSizeOf(info.width, image.format));
}

// Decodes run-length encoded pixels. Pixels outside of the image are dropped; missing ones stay 0.
void DecodeRuns(const BitmapInfo& info, std::span<const uint8_t> data, BaseImage& image) {
    const bool nibbles = info.compression == BitmapRuns4;
    ByteReader reader(data);
    int64_t x = 0, y = 0;
    const auto put = [&](int index) {
        // `y` counts lines in the order of the data, so it is mirrored for bitmaps that run from
        // the bottom up. It needs no check here: the loop below tests it, and it changes only
        // after the pixels of a step are put.
        const int64_t row = info.height > 0 ? image.height - 1 - y : y;
        if (x < image.width) image.Row(int(row))[x] = uint8_t(index);
        // Moves on even for a dropped pixel, so that a run over the right edge doesn't pile up in
        // the last column.
        ++x;
    };
    while (reader.Remaining() >= 2 && y < image.height) {
        const int count = reader.U8(), value = reader.U8();
        if (count > 0) {
            // With 4 bits a run alternates between the two halves of its byte, the high one first:
            // count 3 with value 0x12 gives 1, 2, 1.
            for (int i = 0; i < count; ++i) put(!nibbles ? value : i % 2 ? value & 15 : value >> 4);
        } else if (value == 0) { // end of the line
            x = 0;
            ++y;
        } else if (value == 1) { // end of the image
            return;
        } else if (value == 2) { // skips columns and rows
            x += reader.U8();
            y += reader.U8();
        } else { // single pixels, padded to an even number of bytes
            // Here `value` counts pixels, not bytes: 5 pixels of 4 bits take 3 bytes, and one byte
            // of padding follows.
            const int bytes = nibbles ? (value + 1) / 2 : value;
            const std::span<const uint8_t> pixels =
                reader.Bytes(std::min<size_t>(size_t(bytes), reader.Remaining()));
            // When the data end early, only the pixels that were really read are put.
            for (int i = 0; i < std::min<int>(value, int(pixels.size()) * (nibbles ? 2 : 1)); ++i)
                put(!nibbles ? pixels[size_t(i)]
                    : i % 2  ? pixels[size_t(i / 2)] & 15
                             : pixels[size_t(i / 2)] >> 4);
            // All other codes take an even number of bytes, so an odd position can only come from
            // the pixels just read.
            if (reader.Position() % 2) reader.Skip(1);
        }
    }
}

// Which rows of the image the data hold, and where they lie in the data.
struct PresentRows {
    int first = 0, count = 0;
    const uint8_t* begin = nullptr;
    int pitch = 0; // negative for rows from the bottom up

    // With `count` 0 `begin` stays null, so callers must test the count before they use the rows.
    PresentRows(const BitmapInfo& info, int height, std::span<const uint8_t> rows) {
        // With 3 pixels of 24 bits `used` is 9 and `size` 12. 21 bytes then hold (21 + 12 - 9) /
        // 12 = 2 rows, but 20 bytes only 1.
        const int64_t size = info.RowSize(), used = (int64_t(info.width) * info.bitCount + 7) / 8;
        // The last row may lack its padding.
        count = int(std::min<int64_t>((int64_t(rows.size()) + size - used) / size, height));
        if (count == 0) return;
        const bool bottomUp = info.height > 0;
        // Data from the bottom up that end early lack the top rows. With 3 of 4 rows present,
        // `first` is 1 and `begin` points to the third stored row, from which the negative pitch
        // leads down the picture.
        first = bottomUp ? height - count : 0;
        begin = rows.data() + (bottomUp ? (count - 1) * size : 0);
        pitch = int(bottomUp ? -size : size);
    }
};

// Spreads packed indices to one byte each. The leftmost pixel lies in the highest bits: with 4
// bits pixel 0 is shifted by 4 and pixel 1 by 0. With 8 bits the shift is 0 and the mask 255, so
// the bytes pass through.
void UnpackIndices(const BitmapInfo& info, const PresentRows& rows, BaseImage& image) {
    const int bits = info.bitCount, perByte = 8 / bits, mask = (1 << bits) - 1;
    for (int row = 0; row < rows.count; ++row) {
        const uint8_t* from = rows.begin + int64_t(row) * rows.pitch;
        uint8_t* to = image.Row(rows.first + row);
        for (int x = 0; x < image.width; ++x)
            to[x] = from[x / perByte] >> (8 - bits * (x % perByte + 1)) & mask;
    }
}

// The layout of the file's pixels, and of the image that we make of them.
bool SetupFormats(const BitmapInfo& info, ColorFormat& file, ColorFormat& made) {
    const bool masked = info.compression == BitmapMasks;
    if (info.bitCount == 24) {
        SetupColorFormatRGB24(file);
    } else if (info.bitCount == 32 && !masked) {
        SetupColorFormatARGB8(file);
    } else if (info.bitCount == 16 || info.bitCount == 32) {
        // Only 16 bits can arrive here without masks, hence the 5-5-5 default.
        const std::array<uint32_t, 3>& masks = masked ? info.masks : Masks555;
        SetupColorFormatFromMasks(file, info.bitCount, masks[0], masks[1], masks[2], 0);
        const bool common = info.bitCount == 16 ? masks == Masks555 || masks == Masks565
                                                : masks == Masks888 || masks == MasksRgbx;
        // Different layouts for `file` and `made` also rule out using the caller's rows in place.
        if (!common) {
            SetupColorFormatRGB24(made);
            return true;
        }
    } else {
        return false;
    }
    made = file;
    return true;
}

// Either points the image at the caller's rows or allocates and converts.
bool ConvertColorRows(const BitmapInfo& info, const PresentRows& rows, int height, bool copy,
                      BaseImage& image) {
    ColorFormat file;
    if (!SetupFormats(info, file, image.format)) return false;
    // Rows can be used in place only if they run from the top down, are all present and need no
    // conversion. The image then has no `memory` of its own, so the data must outlive it.
    if (!copy && rows.pitch > 0 && rows.count == height && file.SameLayout(image.format)) {
        image = {.format = file,
                 .width = info.width,
                 .height = height,
                 .pitch = rows.pitch,
                 .pixels = const_cast<uint8_t*>(rows.begin)};
        return true;
    }
    if (!AllocateBaseImage(image, info.width, height, RowSizeOf(info.width, image.format))) return false;
    ConvertColorFormatBlt(image, 0, rows.first, SourcePixels(rows.begin, rows.pitch, file),
                          {0, 0, image.width, rows.count});
    return true;
}

// The rows of the image must be as long as those of a bitmap.
Bitmap BitmapOf(const BaseImage& image) {
    const ColorFormat& format = image.format;
    BitmapInfo info{.width = image.width, .height = -image.height, .bitCount = format.bitDepth};
    if (format.IsPalette()) {
        info.colors = format.palette;
        for (PaletteEntry& color : info.colors) color.alpha = 0;
    } else if (info.bitCount != 24) {
        info.compression = BitmapMasks;
        info.masks = {format.red.mask, format.green.mask, format.blue.mask};
    }
    return {info, {image.pixels, size_t(image.pitch) * size_t(image.height)}, image.memory};
}

// Narrow channels get low bits of 0.
void WidenWords(const BaseImage& from, BaseImage& to) {
    for (int y = 0; y < from.height; ++y)
        for (int x = 0; x < from.width; ++x) {
            const uint32_t color = GetBaseImagePixelARGB(from, x, y);
            // Copies 3 bytes, as a fourth would overwrite the next pixel or run past the end of
            // the last row.
            std::memcpy(to.At(x, y), &color, 3);
        }
}

// Always makes new pixels. Going from 16 to 24 bits takes its own loop; all other pairs use the
// general conversion, which remaps indices only if the two palettes differ.
std::optional<Bitmap> BitmapInFormat(const BaseImage& image, const ColorFormat& format) {
    BaseImage made;
    if (MakeBaseImageWithFormat(image.width, image.height, format, made) < 0) return std::nullopt;
    const ConvertOptions options{.remapPalette = format.palette != image.format.palette};
    if (image.format.bitDepth == 16 && format.bitDepth == 24)
        WidenWords(image, made);
    else if (ConvertColorFormatBlt(made, 0, 0, image, {0, 0, image.width, image.height}, options) < 0)
        return std::nullopt;
    return BitmapOf(made);
}

} // namespace

bool ConvertBitmapToBaseImage(const BitmapInfo& info, std::span<const uint8_t> data, BaseImage& image,
                              bool copy) {
    // Widened first because the lowest 32-bit height has no positive counterpart in 32 bits.
    const int64_t height = std::abs(int64_t(info.height));
    if (info.width <= 0 || height == 0 || info.width > MaxImageSide || height > MaxImageSide || data.empty())
        return false;
    // Two bytes of a 4-bit run give at most 255 pixels, just under 128 a byte. The limit is tested
    // before any allocation, so a tiny file can't claim a huge picture.
    constexpr int64_t PixelsOfAByte = 128; // no runs pack better
    if (info.width * height > MostPixelsOfFile(data.size(), PixelsOfAByte)) return false;
    if ((info.compression == BitmapRuns8 && info.bitCount == 8) ||
        (info.compression == BitmapRuns4 && info.bitCount == 4)) {
        if (!MakeIndexImage(info, height, 255, image)) return false;
        DecodeRuns(info, data, image);
        return true;
    }
    // Runs whose kind doesn't match the bit count also end here.
    if (info.compression != BitmapPlain && info.compression != BitmapMasks) return false;

    const bool indexed = info.bitCount == 1 || info.bitCount == 2 || info.bitCount == 4 || info.bitCount == 8;
    if (!indexed && info.bitCount != 16 && info.bitCount != 24 && info.bitCount != 32) return false;
    const PresentRows rows(info, int(height), data);
    if (rows.count == 0) return false;

    if (!indexed) return ConvertColorRows(info, rows, int(height), copy, image);

    if (!MakeIndexImage(info, height, info.bitCount == 8 ? 255 : 15, image)) return false;
    UnpackIndices(info, rows, image);
    if (info.bitCount != 2) return true;
    BaseImage colors; // 2 bits a pixel become plain colours
    if (MakeBaseImageRGB24(image.width, image.height, colors) < 0) return false;
    CopyBaseImageAt(0, 0, image, colors);
    image = std::move(colors);
    return true;
}

std::optional<Bitmap> ConvertBaseImageToBitmap(const BaseImage& image, bool copy, bool force24Bits) {
    if (!image.pixels || image.format.IsCompressed() || image.format.IsWide()) return std::nullopt;
    ColorFormat format = image.format;
    // Only palette images that aren't forced keep their format; everything else is aimed at 24
    // bits.
    if (!format.IsPalette() || force24Bits) SetupColorFormatRGB24(format);
    // Sharing also needs the bitmap's row length: 3 pixels of 24 bits must have a pitch of exactly
    // 12.
    const bool fits = format.SameLayout(image.format) && image.pitch == RowSizeOf(image.width, format);
    return fits && !copy ? BitmapOf(image) : BitmapInFormat(image, format);
}

std::optional<Bitmap> CreateDIBGraph(const BitmapInfo& info, std::span<const uint8_t> rows, bool mirror,
                                     ColorFormat* wanted) {
    BaseImage image;
    // Copies by default, so the mirroring below works on new pixels and leaves the caller's rows
    // alone.
    if (!ConvertBitmapToBaseImage(info, rows, image)) return std::nullopt;
    if (mirror) MirrorBaseImageX(image);
    // Can share without a copy, because the image was made here and the bitmap takes over its
    // memory.
    if (!wanted) return ConvertBaseImageToBitmap(image, false, info.bitCount != 8);
    if (wanted->IsCompressed() || wanted->IsChannelFormat()) return std::nullopt;
    // Changes the caller's format too, which is how the caller learns the depth that was really
    // made.
    if (wanted->bitDepth > 24 && info.bitCount == 24) SetupColorFormatRGB24(*wanted);
    ColorFormat format = *wanted;
    if (format.bitDepth == 24) SetupColorFormatRGB24(format); // such a bitmap has no masks
    return BitmapInFormat(image, format);
}

} // namespace ReRuv
