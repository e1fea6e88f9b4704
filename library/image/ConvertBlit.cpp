/*
 * Moves a rectangle of pixels from one format to another by the shortest route that fits the two
 * formats and the options. `ConvertColorFormatBlt` tests the routes in a fixed order: nibbles,
 * palette indices, plain copy, wide pixels and last the channel map, and later routes rely on the
 * earlier ones having been ruled out. A `Blit` carries the places and formats to the chosen
 * routine. `BlitBaseImageRect` and `CopyBaseImageAt` unpack and clip first, since the conversion
 * itself checks no bounds.
 */
#include "library/image/ConvertBlit.h"

#include "library/image/BlockCompression.h"
#include "library/image/ColorValue.h"
#include "library/image/convert/PixelMap.h"
#include "library/image/convert/PixelRows.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

// Every conversion runs in steps over short pieces of a row: fetch pixels as 32-bit numbers, map their
// channels, store them. Steps that would only copy are skipped.

namespace ReRuv {
namespace {

using namespace Convert;

constexpr int PieceLength = 512;
using Piece = std::array<uint32_t, PieceLength>;

// Two pixels to a byte, the first in the low bits.
int PackNibbles(uint8_t* to, int pitch, int x, const SourcePixels& from, const IntRect& rect) {
    // Whole bytes are written, so the first pixel must land in the low half of one; an odd `x` is
    // refused.
    if (from.format->bitDepth != 8 || x % 2 != 0) return -1;
    for (int row = 0; row < rect.Height(); ++row) {
        const uint8_t* source = from.pixels + int64_t(rect.top + row) * from.pitch + rect.left;
        uint8_t* target = to + int64_t(row) * pitch + x / 2;
        // Indices 3, 5, 7 become the bytes 0x53 and 0x07. Nothing masks the indices, so each has
        // to be below 16.
        for (int i = 0; i < rect.Width(); i += 2)
            target[i / 2] = uint8_t(i + 1 < rect.Width() ? source[i] | source[i + 1] << 4 : source[i]);
    }
    return 0;
}

VECTOR_LOOPS int HighestOf(const uint8_t* bytes, int count) {
    uint8_t highest = 0;
    for (int64_t i = 0; i < count; ++i) highest = std::max(highest, bytes[i]);
    return highest;
}

// Finds the nearest colours of a palette, with a cache: pictures repeat their colours.
class NearestColor {
public:
    // Index -1 marks an empty slot. The pixel value alone can't, because 0 is also a real pixel.
    explicit NearestColor(const ColorFormat& palette) : palette(palette) { known.fill({0, -1}); }
    // The cache is keyed by the pixel alone, so one object may serve only one source format.
    uint8_t Of(uint32_t pixel, const ColorFormat& format) {
        // The product wraps at 32 bits and its top 10 bits pick one of the 1024 slots: pixel 1
        // goes to slot 632, pixel 2 to slot 241. Colours that share a slot push each other out,
        // which costs another search but never gives a wrong index.
        auto& [last, index] = known[(pixel * 2654435761u) >> 22];
        if (index < 0 || last != pixel) {
            const ColorLevels color = SplitColorValue(format, pixel);
            last = pixel;
            index = int(MakeColorValue(palette, color.red, color.green, color.blue, 0));
        }
        return uint8_t(index);
    }

private:
    // Only a reference, so the palette's format must outlive this object.
    const ColorFormat& palette;
    std::array<std::pair<uint32_t, int>, 1024> known;
};

// Plain formats need 1 to 4 bytes so that a pixel fits a 32-bit number. Channels of 32 bits are
// accepted only as floats.
bool CanConvert(const ColorFormat& format) {
    if (format.IsCompressed()) return false;
    if (!format.IsChannelFormat()) return format.bytesPerPixel >= 1 && format.bytesPerPixel <= 4;
    return format.channelCount <= 4 && (format.channelBits == 8 || format.channelBits == 16 ||
                                        (format.channelBits == 32 && format.isFloat));
}

// The options without those that make no sense for these two formats.
ConvertOptions PossibleOptions(ConvertOptions options, const ColorFormat& source, const ColorFormat& target) {
    // Alpha from a second image or from the key colour counts only if the target can hold alpha
    // and the source brings none of its own.
    const bool needsAlpha = target.alpha.width != 0 && source.alpha.width == 0;
    if (!needsAlpha || target.IsWide() || source.IsWide()) {
        options.alphaImage = {};
        options.keyToAlpha = false;
    }
    // The key has the lowest rank: an alpha image or the red of the source wins over it.
    if (options.alphaImage.pixels || options.alphaFromRed) options.keyToAlpha = false;
    return options;
}

// One conversion: a rectangle of the source, and where it goes in the target.
struct Blit {
    const TargetPixels& to;
    int x, y;
    const SourcePixels& from;
    const IntRect& rect;
    // Members are initialised in the order of their declaration, so these two must stay below
    // `from` and `to`.
    const ColorFormat& source = *from.format;
    const ColorFormat& target = *to.format;

    // `Target` and `Source` take the same row and column, counted from the corner of the
    // rectangle. The products are made in 64 bits, as 20000 rows of 120000 bytes already exceed an
    // int.
    uint8_t* Target(int row, int column = 0) const {
        return to.pixels + int64_t(y + row) * to.pitch + int64_t(x + column) * target.bytesPerPixel;
    }
    const uint8_t* Source(int row, int column = 0) const {
        return from.pixels + int64_t(rect.top + row) * from.pitch +
               int64_t(rect.left + column) * source.bytesPerPixel;
    }
};

// Copies palette indices and gives the highest one.
int CopyIndices(const Blit& blit) {
    const int width = blit.rect.Width();
    int highest = 0;
    for (int row = 0; row < blit.rect.Height(); ++row) {
        // `memmove` allows the two rows to overlap, as when an image is shifted sideways within
        // itself.
        std::memmove(blit.Target(row), blit.Source(row), size_t(width));
        highest = std::max(highest, HighestOf(blit.Target(row), width));
    }
    return highest;
}

void CopyPixels(const Blit& blit) {
    for (int row = 0; row < blit.rect.Height(); ++row)
        std::memmove(blit.Target(row), blit.Source(row),
                     size_t(blit.rect.Width()) * blit.target.bytesPerPixel);
}

// Gives pixels as 32-bit numbers: in place if the format stores them so, else converted into `piece`.
const Pixel* FetchNumbers(const ColorFormat& format, const uint8_t* from, Piece& piece, int count) {
    // Callers must go on with the returned pointer: in this case it points into the image and
    // `piece` stays unfilled.
    if (!format.IsChannelFormat() && format.bytesPerPixel == 4) return reinterpret_cast<const Pixel*>(from);
    if (format.IsWide())
        for (int i = 0; i < count; ++i) piece[i] = ReadWideAsArgb(format, from + i * format.bytesPerPixel);
    else
        Fetch(format, from, piece.data(), count);
    return piece.data();
}

// Calls `convert` with each piece of a row: the row, the first column and the number of pixels.
template <class Step>
void ForEachPiece(const IntRect& rect, Step convert) {
    // A width of 1300 gives pieces at 0, 512 and 1024 with 512, 512 and 276 pixels, so `count`
    // never exceeds a `Piece`.
    for (int row = 0; row < rect.Height(); ++row)
        for (int start = 0; start < rect.Width(); start += PieceLength)
            convert(row, start, std::min(PieceLength, rect.Width() - start));
}

void ChooseIndices(const Blit& blit) {
    // Fetching may have changed the layout, so the numbers are split by the format from
    // `NumbersOf`, not by the source's own.
    const ColorFormat& numbers = NumbersOf(blit.source);
    NearestColor nearest(blit.target);
    Piece piece;
    ForEachPiece(blit.rect, [&](int row, int start, int count) {
        const Pixel* pixels = FetchNumbers(blit.source, blit.Source(row, start), piece, count);
        uint8_t* out = blit.Target(row, start);
        for (int i = 0; i < count; ++i) out[i] = nearest.Of(pixels[i], numbers);
    });
}

// Goes directly from pixel to pixel, because a 32-bit number has no room for, say, four channels
// of 16 bits.
void WriteWidePixels(const Blit& blit) {
    for (int row = 0; row < blit.rect.Height(); ++row)
        for (int i = 0; i < blit.rect.Width(); ++i)
            WriteWide(blit.target, blit.Target(row, i), blit.source, blit.Source(row, i));
}

// Lets `make` write pixels as 32-bit numbers: straight into the target if its format stores them so, else
// into `piece`, from which they are converted.
template <class Make>
void StoreMade(const ColorFormat& format, uint8_t* to, int count, Piece& piece, Make make) {
    // `make` may get the image itself here, so it must write exactly `count` pixels and none
    // beyond.
    if (!format.IsChannelFormat() && format.bytesPerPixel == 4) return make(reinterpret_cast<Pixel*>(to));
    make(piece.data());
    Store(format, piece.data(), to, count);
}

// Converts the palette once; each pixel is then only looked up.
void MapPalette(const Blit& blit, const PixelMap& map) {
    // All 256 entries are mapped, so whatever byte a pixel holds, its lookup stays inside the
    // table.
    std::array<uint32_t, 256> colors;
    const auto entries = std::bit_cast<std::array<uint32_t, 256>>(blit.source.palette);
    map.Run(entries.data(), colors.data(), 256, nullptr);
    Piece mapped;
    ForEachPiece(blit.rect, [&](int row, int start, int count) {
        const uint8_t* in = blit.Source(row, start);
        StoreMade(blit.target, blit.Target(row, start), count, mapped, [&](Pixel* out) {
            for (int i = 0; i < count; ++i) out[i] = colors[in[i]];
        });
    });
}

void MapPixels(const Blit& blit, const PixelMap& map, const SourcePixels& alphaImage) {
    // `alpha` is filled only if there is an alpha image; otherwise its contents are undefined and
    // the map must not use them.
    Piece fetched, mapped, alpha;
    ForEachPiece(blit.rect, [&](int row, int start, int count) {
        const Pixel* pixels = FetchNumbers(blit.source, blit.Source(row, start), fetched, count);
        // The place follows the source rectangle, not the target: with its corner at (10, 20), row
        // 2 and start 512 read alpha from column 522 of row 22. The alpha image must therefore
        // cover the whole source rectangle.
        if (alphaImage.pixels)
            Fetch(*alphaImage.format,
                  alphaImage.pixels + int64_t(blit.rect.top + row) * alphaImage.pitch +
                      int64_t(blit.rect.left + start) * alphaImage.format->bytesPerPixel,
                  alpha.data(), count);
        StoreMade(blit.target, blit.Target(row, start), count, mapped,
                  [&](Pixel* out) { map.Run(pixels, out, count, alpha.data()); });
    });
}

} // namespace

int ConvertColorFormatBlt(const TargetPixels& to, int x, int y, const SourcePixels& from, const IntRect& rect,
                          const ConvertOptions& asked) {
    if (rect.IsEmpty()) return -1;
    const ColorFormat &target = *to.format, &source = *from.format;
    // Has to come before the `Blit`, which counts in whole bytes per pixel and can't address half
    // a byte. `x` is passed on separately because only `PackNibbles` knows to halve it.
    if (target.bitDepth == 4) return PackNibbles(to.pixels + int64_t(y) * to.pitch, to.pitch, x, from, rect);
    if (!CanConvert(target) || !CanConvert(source)) return -1;
    const ConvertOptions options = PossibleOptions(asked, source, target);
    const SourcePixels& alphaImage = options.alphaImage;
    // Checked after `PossibleOptions`, so an alpha image that was dropped can't make the call
    // fail.
    if (alphaImage.pixels && !CanConvert(*alphaImage.format)) return -1;

    const Blit blit{to, x, y, from, rect};
    // Both options change the values of pixels, so they rule out the copying routes. They also
    // keep a one-byte target that is to receive alpha from being treated as palette indices.
    const bool colorsOnly = !options.clearColor && !options.alphaFromRed;
    if (target.IsPalette() && colorsOnly) {
        // Without `remapPalette` indices are copied even between different palettes; with it,
        // equal palettes still spare the search.
        const bool samePalette = !options.remapPalette || source.palette == target.palette;
        if (source.IsPalette() && samePalette) return CopyIndices(blit);
        ChooseIndices(blit);
        return 0;
    }
    // A target with unused bits is not copied as it is, since whatever the source holds in those
    // bits would come along.
    const bool sameNumbers = source.SameLayout(target) && target.unused.mask == 0 && !source.IsPalette();
    if (sameNumbers && colorsOnly && !alphaImage.pixels && !options.keyToAlpha) {
        CopyPixels(blit);
        return 0;
    }
    if (target.IsWide()) {
        WriteWidePixels(blit);
        return 0;
    }
    const PixelMap map(NumbersOf(source), NumbersOf(target), options);
    // An alpha image gives two pixels of the same index different alpha, so one lookup per index
    // would not do then.
    if (source.IsPalette() && !alphaImage.pixels)
        MapPalette(blit, map);
    else
        MapPixels(blit, map, alphaImage);
    return 0;
}

int BlitBaseImageRect(int sourceX, int sourceY, int width, int height, int x, int y, BaseImage& source,
                      BaseImage& target) {
    if (DecompressBaseImageDXT(source) < 0 || DecompressBaseImageDXT(target) < 0) return -1;
    // Cuts off what lies outside of either image; in 64 bits no sum can overflow.
    const auto clip = [](int from, int to, int length, int fromSize, int toSize, int64_t& begin,
                         int64_t& end) {
        // `begin` and `end` are offsets into the requested length, so a cut on one side moves both
        // images alike. From -5 to 10 with length 20 and both sizes 100 gives 5 to 20: source
        // columns 0 to 14 land on 15 to 29.
        begin = std::max({int64_t(0), -int64_t(from), -int64_t(to)});
        end = std::min({int64_t(length), int64_t(fromSize) - from, int64_t(toSize) - to});
        return begin < end;
    };
    int64_t left, right, top, bottom;
    if (!clip(sourceX, x, width, source.width, target.width, left, right) ||
        !clip(sourceY, y, height, source.height, target.height, top, bottom))
        return 0;
    const IntRect rect{int(sourceX + left), int(sourceY + top), int(sourceX + right), int(sourceY + bottom)};
    // The target keeps its own palette, so indices from a different one are matched anew.
    ConvertColorFormatBlt(target, int(x + left), int(y + top), source, rect, {.remapPalette = true});
    return 0;
}

int CopyBaseImageAt(int x, int y, BaseImage& source, BaseImage& target) {
    return BlitBaseImageRect(0, 0, source.width, source.height, x, y, source, target);
}

int ClearBaseImageRect(BaseImage& image, int x, int y, int width, int height) {
    if (x >= image.width || y >= image.height || width <= 0 || height <= 0) return -1;
    // Must be computed before `x` is raised to 0: -10 with width 30 ends at 20, not at 30.
    const int64_t right = std::min<int64_t>(int64_t(x) + width, image.width);
    const int64_t bottom = std::min<int64_t>(int64_t(y) + height, image.height);
    x = std::max(x, 0);
    y = std::max(y, 0);
    // A rectangle wholly left of the image ends here; a negative width would turn into a huge
    // `size_t` below.
    if (right <= x) return 0;
    for (; y < bottom; ++y) std::memset(image.At(x, y), 0, size_t(right - x) * image.format.bytesPerPixel);
    return 0;
}

} // namespace ReRuv
