#include "library/image/ConvertBlit.h"

#include "library/image/BlockCompression.h"
#include "library/image/ColorValue.h"
#include "library/image/PixelLoops.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#ifdef __x86_64__
#include <tmmintrin.h>
#endif

// Every conversion runs in steps over short pieces of a row: fetch pixels as 32-bit numbers, map their
// channels, store them. Steps that would only copy are skipped.

namespace ReRuv {
namespace {

using Unaligned::Pixel;
using Unaligned::Word;

constexpr int PieceLength = 512;
using Piece = std::array<uint32_t, PieceLength>;

uint32_t Highest(int width) { return width >= 32 ? ~0u : (1u << width) - 1; }

const ColorFormat& Argb8() {
    static const ColorFormat format = [] {
        ColorFormat made;
        SetupColorFormatARGB8(made);
        return made;
    }();
    return format;
}

// The layout of the numbers that `Fetch` gives and `Store` takes.
const ColorFormat& NumbersOf(const ColorFormat& format) {
    return format.IsChannelFormat() ? Argb8() : format;
}

// From 16-bit layouts to wider ones. Some pairs have always kept their own rounding, and games show it.

enum class Widening {
    Proportional, // the brightest stays the brightest
    ZeroBits,     // new low bits are 0
    RepeatLowest, // one new low bit repeats the old one
};

struct Layout {
    int bits;
    uint32_t red, green, blue, alpha;
    bool Is(const ColorFormat& format) const {
        return format.bitDepth == bits && format.red.mask == red && format.green.mask == green &&
               format.blue.mask == blue && format.alpha.mask == alpha;
    }
};
constexpr Layout R5G6B5{16, 0xF800, 0x07E0, 0x001F, 0}, X1R5G5B5{16, 0x7C00, 0x03E0, 0x001F, 0},
    A1R5G5B5{16, 0x7C00, 0x03E0, 0x001F, 0x8000}, R5G5B5X1{16, 0xF800, 0x07C0, 0x003E, 0},
    RGB8{24, 0xFF0000, 0xFF00, 0xFF, 0}, XRGB8{32, 0xFF0000, 0xFF00, 0xFF, 0},
    ARGB8{32, 0xFF0000, 0xFF00, 0xFF, 0xFF000000}, ABGR8{32, 0xFF, 0xFF00, 0xFF0000, 0xFF000000};

struct WideningRule {
    Layout from, to;
    bool plain, keyed; // holds without and with a colour key
    Widening widening = Widening::ZeroBits;
};
constexpr std::array WideningRules = {
    WideningRule{X1R5G5B5, ARGB8, true, true},
    WideningRule{X1R5G5B5, ABGR8, true, true},
    WideningRule{R5G6B5, ARGB8, false, true},
    WideningRule{R5G6B5, ABGR8, true, true},
    WideningRule{R5G6B5, RGB8, true, false},
    WideningRule{R5G6B5, XRGB8, true, false},
    WideningRule{A1R5G5B5, ABGR8, true, false},
    WideningRule{R5G5B5X1, ARGB8, true, false},
    WideningRule{R5G5B5X1, ABGR8, true, false},
    WideningRule{R5G5B5X1, R5G6B5, true, false},
    WideningRule{X1R5G5B5, R5G6B5, true, false, Widening::RepeatLowest},
};

Widening WideningBetween(const ColorFormat& from, const ColorFormat& to, bool keyed) {
    if (from.bitDepth != 16) return Widening::Proportional;
    for (const WideningRule& rule : WideningRules)
        if ((keyed ? rule.keyed : rule.plain) && rule.from.Is(from) && rule.to.Is(to)) return rule.widening;
    return Widening::Proportional;
}

uint32_t ScaleChannel(uint32_t value, int fromWidth, int toWidth, Widening widening) {
    if (fromWidth >= toWidth) return value >> (fromWidth - toWidth);
    const int more = toWidth - fromWidth;
    if (widening == Widening::Proportional)
        return uint32_t(uint64_t(value) * Highest(toWidth) / Highest(fromWidth));
    return value << more | (widening == Widening::RepeatLowest ? value & 1 : 0);
}

// One channel on its way. Where new low bits are none or 0 that is a shift, else a table of the results.
struct ChannelMove {
    uint32_t mask = 0;
    int right = 0, left = 0;
    bool useTable = false;
    std::array<uint32_t, 1024> table;

    void Setup(const ChannelBits& from, const ChannelBits& to, Widening widening) {
        if (from.width == 0 || to.width == 0) return;
        if (from.width >= to.width || widening == Widening::ZeroBits) {
            const int dropped = std::max(from.width - to.width, 0),
                      added = std::max(to.width - from.width, 0);
            mask = Highest(from.width - dropped) << (from.shift + dropped);
            const int distance = to.shift + added - (from.shift + dropped);
            left = std::max(distance, 0);
            right = std::max(-distance, 0);
            return;
        }
        const int width = std::min<int>(from.width, 10); // wider channels lose what no game can see
        useTable = true;
        mask = Highest(width);
        right = from.shift + from.width - width;
        for (uint32_t i = 0; i <= mask; ++i)
            table[i] = ScaleChannel(i, width, to.width, widening) << to.shift;
    }
    uint32_t Of(uint32_t pixel) const {
        return useTable ? table[pixel >> right & mask] : (pixel & mask) >> right << left;
    }
};

class PixelMap {
public:
    PixelMap(const ColorFormat& from, const ColorFormat& to, const ConvertOptions& options)
        : hasAlphaImage(options.alphaImage.pixels) {
        const Widening widening = WideningBetween(from, to, options.keyToAlpha);
        if (!options.clearColor) {
            channels[0].Setup(from.red, to.red, widening);
            channels[1].Setup(from.green, to.green, widening);
            channels[2].Setup(from.blue, to.blue, widening);
        }
        if (options.keyToAlpha) {
            keyed = true;
            alphaMask = to.alpha.mask;
            colorMask = from.red.mask | from.green.mask | from.blue.mask;
            const int red = int(options.colorKey >> 16 & 255), green = int(options.colorKey >> 8 & 255),
                      blue = int(options.colorKey & 255);
            key = MakeColorValue(from, red, green, blue, 255);
            if (from.IsPalette()) key = std::bit_cast<uint32_t>(from.palette[key]);
            key &= colorMask;
        } else if (options.alphaFromRed) {
            channels[3].Setup(from.red, to.alpha, Widening::Proportional);
        } else if (hasAlphaImage) {
            alphaImageRed.Setup(NumbersOf(*options.alphaImage.format).red, to.alpha, Widening::Proportional);
        } else if (from.alpha.width) {
            channels[3].Setup(from.alpha, to.alpha, Widening::Proportional);
        } else {
            constant = to.alpha.mask;
        }
        constant |= to.unused.mask;
        usesTables = std::ranges::any_of(channels, [](const ChannelMove& move) { return move.useTable; });
    }

    // `alpha` holds pixels of the alpha image. Both places may be the same.
    void Run(const Pixel* in, Pixel* out, int count, const uint32_t* alpha) const {
        if (usesTables)
            for (int i = 0; i < count; ++i) {
                const uint32_t pixel = in[i];
                uint32_t made = constant;
                for (const ChannelMove& channel : channels) made |= channel.Of(pixel);
                out[i] = keyed && (pixel & colorMask) != key ? made | alphaMask : made;
            }
        else if (keyed)
            RunShifts<true>(in, out, count);
        else
            RunShifts<false>(in, out, count);
        if (hasAlphaImage)
            for (int i = 0; i < count; ++i) out[i] |= alphaImageRed.Of(alpha[i]);
    }

private:
    template <bool Keyed>
    VECTOR_LOOPS void RunShifts(const Pixel* in, Pixel* out, int count) const {
        const uint32_t redMask = channels[0].mask, greenMask = channels[1].mask, blueMask = channels[2].mask,
                       sourceAlphaMask = channels[3].mask;
        const int redRight = channels[0].right, redLeft = channels[0].left;
        const int greenRight = channels[1].right, greenLeft = channels[1].left;
        const int blueRight = channels[2].right, blueLeft = channels[2].left;
        const int alphaRight = channels[3].right, alphaLeft = channels[3].left;
        const uint32_t same = constant, colors = colorMask, hole = key, solid = alphaMask;
        if (redRight + redLeft + greenRight + greenLeft + blueRight + blueLeft + alphaRight + alphaLeft ==
            0) {
            const uint32_t kept = redMask | greenMask | blueMask | sourceAlphaMask;
            for (int64_t i = 0; i < count; ++i) {
                const uint32_t pixel = in[i];
                uint32_t made = (pixel & kept) | same;
                if (Keyed) made |= (pixel & colors) == hole ? 0 : solid;
                out[i] = made;
            }
            return;
        }
        for (int64_t i = 0; i < count; ++i) {
            const uint32_t pixel = in[i];
            uint32_t made = (pixel & redMask) >> redRight << redLeft |
                            (pixel & greenMask) >> greenRight << greenLeft |
                            (pixel & blueMask) >> blueRight << blueLeft |
                            (pixel & sourceAlphaMask) >> alphaRight << alphaLeft | same;
            if (Keyed) made |= (pixel & colors) == hole ? 0 : solid;
            out[i] = made;
        }
    }

    std::array<ChannelMove, 4> channels;
    ChannelMove alphaImageRed;
    uint32_t constant = 0;
    bool usesTables = false, keyed = false, hasAlphaImage = false;
    uint32_t colorMask = 0, key = 0, alphaMask = 0;
};

// Of channel formats with 8 bits: one channel is grey, two repeat.
uint32_t ChannelsToArgb(const uint8_t* at, int count) {
    switch (count) {
    case 1: return at[0] * 0x01010101u;
    case 2: return (at[0] | uint32_t(at[1]) << 8) * 0x00010001u;
    default: return PackColorARGB(at[0], at[1], at[2], count > 3 ? at[3] : 255);
    }
}

VECTOR_LOOPS void FetchWords(const Word* from, uint32_t* out, int count) {
    for (int64_t i = 0; i < count; ++i) out[i] = from[i];
}

#ifdef __x86_64__
// Four pixels at a time; gives how many it took. Leaves the last ones, of which it could read too much.
__attribute__((target("ssse3"))) int Fetch24InFours(const uint8_t* from, Pixel* out, int count) {
    const __m128i spread = _mm_setr_epi8(0, 1, 2, -1, 3, 4, 5, -1, 6, 7, 8, -1, 9, 10, 11, -1);
    int i = 0;
    for (; i + 6 <= count; i += 4) {
        const __m128i packed = _mm_loadu_si128(reinterpret_cast<const __m128i*>(from + 3 * i));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(out + i), _mm_shuffle_epi8(packed, spread));
    }
    return i;
}
#endif

void Fetch24(const uint8_t* from, Pixel* out, int count) {
    int i = 0;
#ifdef __x86_64__
    static const bool inFours = __builtin_cpu_supports("ssse3");
    if (inFours) i = Fetch24InFours(from, out, count);
#endif
    for (; i < count; ++i) out[i] = from[3 * i] | from[3 * i + 1] << 8 | from[3 * i + 2] << 16;
}

void Fetch(const ColorFormat& format, const uint8_t* from, uint32_t* out, int count) {
    if (format.IsChannelFormat())
        for (int i = 0; i < count; ++i)
            out[i] = ChannelsToArgb(from + i * format.bytesPerPixel, format.channelCount);
    else if (format.bytesPerPixel == 1)
        for (int i = 0; i < count; ++i) out[i] = std::bit_cast<uint32_t>(format.palette[from[i]]);
    else if (format.bytesPerPixel == 2)
        FetchWords(reinterpret_cast<const Word*>(from), out, count);
    else if (format.bytesPerPixel == 3)
        Fetch24(from, out, count);
    else
        std::memcpy(out, from, size_t(count) * 4);
}

VECTOR_LOOPS void StoreWords(const uint32_t* from, Word* to, int count) {
    for (int64_t i = 0; i < count; ++i) to[i] = uint16_t(from[i]);
}

void Store(const ColorFormat& format, const uint32_t* from, uint8_t* to, int count) {
    if (format.IsChannelFormat()) // the numbers are ARGB8
        for (int i = 0; i < count; ++i)
            for (int channel = 0; channel < format.channelCount; ++channel)
                *to++ = uint8_t(from[i] >> (channel == 3 ? 24 : 16 - 8 * channel));
    else if (format.bytesPerPixel == 1)
        for (int i = 0; i < count; ++i) to[i] = uint8_t(from[i]);
    else if (format.bytesPerPixel == 2)
        StoreWords(from, reinterpret_cast<Word*>(to), count);
    else if (format.bytesPerPixel == 3)
        for (int i = 0; i < count; ++i, to += 3) {
            to[0] = uint8_t(from[i]);
            to[1] = uint8_t(from[i] >> 8);
            to[2] = uint8_t(from[i] >> 16);
        }
    else
        std::memcpy(to, from, size_t(count) * 4);
}

// Formats with more than 8 bits a channel are converted one pixel at a time.

constexpr ChannelBits ColorFormat::*Channels[] = {&ColorFormat::red, &ColorFormat::green, &ColorFormat::blue,
                                                  &ColorFormat::alpha};

// A channel of an image in the form that the target wants; missing ones are full.
float ReadFloat(const ColorFormat& format, const uint8_t* at, int channel) {
    if (!format.IsWide()) {
        const ChannelBits& bits = NumbersOf(format).*Channels[channel];
        uint32_t pixel;
        Fetch(format, at, &pixel, 1);
        return bits.width ? float(bits.Of(pixel)) / float(Highest(bits.width)) : 1.0f;
    }
    if (channel >= format.channelCount) return 1.0f;
    if (!format.isFloat) return float(reinterpret_cast<const Word*>(at)[channel]) / 65535.0f;
    if (format.channelBits == 16) return HalfToFloat(reinterpret_cast<const Word*>(at)[channel]);
    return std::bit_cast<float>(uint32_t(reinterpret_cast<const Pixel*>(at)[channel]));
}

uint32_t FloatToLevel(float value, float highest) {
    return value > 1 ? uint32_t(highest) : value > 0 ? uint32_t(value * highest) : 0;
}

uint16_t ReadWord(const ColorFormat& format, const uint8_t* at, int channel) {
    if (!format.IsWide()) {
        const ChannelBits& bits = NumbersOf(format).*Channels[channel];
        uint32_t pixel;
        Fetch(format, at, &pixel, 1);
        return bits.width ? uint16_t(uint64_t(bits.Of(pixel)) * 65535 / Highest(bits.width)) : 65535;
    }
    if (format.isFloat) return uint16_t(FloatToLevel(ReadFloat(format, at, channel), 65535));
    return channel < format.channelCount ? reinterpret_cast<const Word*>(at)[channel] : 65535;
}

uint32_t ReadWideAsArgb(const ColorFormat& format, const uint8_t* at) {
    std::array<int, 4> levels;
    for (int i = 0; i < 4; ++i)
        levels[i] =
            format.isFloat ? int(FloatToLevel(ReadFloat(format, at, i), 255)) : ReadWord(format, at, i) >> 8;
    return PackColorARGB(levels[0], levels[1], levels[2], levels[3]);
}

void WriteWide(const ColorFormat& to, uint8_t* target, const ColorFormat& from, const uint8_t* source) {
    for (int i = 0; i < to.channelCount; ++i)
        if (!to.isFloat)
            reinterpret_cast<Word*>(target)[i] = ReadWord(from, source, i);
        else if (to.channelBits == 16)
            reinterpret_cast<Word*>(target)[i] = FloatToHalf(ReadFloat(from, source, i));
        else
            reinterpret_cast<Pixel*>(target)[i] = std::bit_cast<uint32_t>(ReadFloat(from, source, i));
}

// Two pixels to a byte, the first in the low bits.
int PackNibbles(uint8_t* to, int pitch, int x, const SourcePixels& from, const IntRect& rect) {
    if (from.format->bitDepth != 8 || x % 2 != 0) return -1;
    for (int row = 0; row < rect.Height(); ++row) {
        const uint8_t* source = from.pixels + int64_t(rect.top + row) * from.pitch + rect.left;
        uint8_t* target = to + int64_t(row) * pitch + x / 2;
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

// Looks up nearest colours; pictures repeat theirs, so most answers are known already.
class NearestColor {
public:
    explicit NearestColor(const ColorFormat& palette) : palette(palette) { known.fill({0, -1}); }
    uint8_t Of(uint32_t pixel, const ColorFormat& format) {
        auto& [last, index] = known[(pixel * 2654435761u) >> 22];
        if (index < 0 || last != pixel) {
            const ColorLevels color = SplitColorValue(format, pixel);
            last = pixel;
            index = int(MakeColorValue(palette, color.red, color.green, color.blue, 0));
        }
        return uint8_t(index);
    }

private:
    const ColorFormat& palette;
    std::array<std::pair<uint32_t, int>, 1024> known;
};

bool CanConvert(const ColorFormat& format) {
    if (format.IsCompressed()) return false;
    if (!format.IsChannelFormat()) return format.bytesPerPixel >= 1 && format.bytesPerPixel <= 4;
    return format.channelCount <= 4 && (format.channelBits == 8 || format.channelBits == 16 ||
                                        (format.channelBits == 32 && format.isFloat));
}

// Without those that make no sense for these two formats.
ConvertOptions PossibleOptions(ConvertOptions options, const ColorFormat& source, const ColorFormat& target) {
    const bool needsAlpha = target.alpha.width != 0 && source.alpha.width == 0;
    if (!needsAlpha || target.IsWide() || source.IsWide()) {
        options.alphaImage = {};
        options.keyToAlpha = false;
    }
    if (options.alphaImage.pixels || options.alphaFromRed) options.keyToAlpha = false;
    return options;
}

// One conversion: a rectangle of the source, and the place where it lands.
struct Blit {
    const TargetPixels& to;
    int x, y;
    const SourcePixels& from;
    const IntRect& rect;
    const ColorFormat& source = *from.format;
    const ColorFormat& target = *to.format;

    uint8_t* Target(int row, int column = 0) const {
        return to.pixels + int64_t(y + row) * to.pitch + int64_t(x + column) * target.bytesPerPixel;
    }
    const uint8_t* Source(int row, int column = 0) const {
        return from.pixels + int64_t(rect.top + row) * from.pitch +
               int64_t(rect.left + column) * source.bytesPerPixel;
    }
};

// Gives the highest index.
int CopyIndices(const Blit& blit) {
    const int width = blit.rect.Width();
    int highest = 0;
    for (int row = 0; row < blit.rect.Height(); ++row) {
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

// Pixels as numbers: where they lie when they are such already, else in `piece`.
const Pixel* FetchNumbers(const ColorFormat& format, const uint8_t* from, Piece& piece, int count) {
    if (!format.IsChannelFormat() && format.bytesPerPixel == 4) return reinterpret_cast<const Pixel*>(from);
    if (format.IsWide())
        for (int i = 0; i < count; ++i) piece[i] = ReadWideAsArgb(format, from + i * format.bytesPerPixel);
    else
        Fetch(format, from, piece.data(), count);
    return piece.data();
}

// Calls `convert` with each piece of a row: the row, the first column and the number of pixels.
template <class Convert>
void ForEachPiece(const IntRect& rect, Convert convert) {
    for (int row = 0; row < rect.Height(); ++row)
        for (int start = 0; start < rect.Width(); start += PieceLength)
            convert(row, start, std::min(PieceLength, rect.Width() - start));
}

void ChooseIndices(const Blit& blit) {
    const ColorFormat& numbers = NumbersOf(blit.source);
    NearestColor nearest(blit.target);
    Piece piece;
    ForEachPiece(blit.rect, [&](int row, int start, int count) {
        const Pixel* pixels = FetchNumbers(blit.source, blit.Source(row, start), piece, count);
        uint8_t* out = blit.Target(row, start);
        for (int i = 0; i < count; ++i) out[i] = nearest.Of(pixels[i], numbers);
    });
}

void WriteWidePixels(const Blit& blit) {
    for (int row = 0; row < blit.rect.Height(); ++row)
        for (int i = 0; i < blit.rect.Width(); ++i)
            WriteWide(blit.target, blit.Target(row, i), blit.source, blit.Source(row, i));
}

// Lets `make` write pixels as numbers: into the target itself where it holds such, else by way of `piece`.
template <class Make>
void StoreMade(const ColorFormat& format, uint8_t* to, int count, Piece& piece, Make make) {
    if (!format.IsChannelFormat() && format.bytesPerPixel == 4) return make(reinterpret_cast<Pixel*>(to));
    make(piece.data());
    Store(format, piece.data(), to, count);
}

// A whole palette is mapped once, its pixels are then only looked up.
void MapPalette(const Blit& blit, const PixelMap& map) {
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
    Piece fetched, mapped, alpha;
    ForEachPiece(blit.rect, [&](int row, int start, int count) {
        const Pixel* pixels = FetchNumbers(blit.source, blit.Source(row, start), fetched, count);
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
    if (target.bitDepth == 4) return PackNibbles(to.pixels + int64_t(y) * to.pitch, to.pitch, x, from, rect);
    if (!CanConvert(target) || !CanConvert(source)) return -1;
    const ConvertOptions options = PossibleOptions(asked, source, target);
    const SourcePixels& alphaImage = options.alphaImage;
    if (alphaImage.pixels && !CanConvert(*alphaImage.format)) return -1;

    const Blit blit{to, x, y, from, rect};
    const bool colorsOnly = !options.clearColor && !options.alphaFromRed;
    if (target.IsPalette() && colorsOnly) {
        const bool samePalette = !options.remapPalette || source.palette == target.palette;
        if (source.IsPalette() && samePalette) return CopyIndices(blit);
        ChooseIndices(blit);
        return 0;
    }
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
    if (source.IsPalette() && !alphaImage.pixels)
        MapPalette(blit, map);
    else
        MapPixels(blit, map, alphaImage);
    return 0;
}

int BlitBaseImageRect(int sourceX, int sourceY, int width, int height, int x, int y, BaseImage& source,
                      BaseImage& target) {
    if (DecompressBaseImageDXT(source) < 0 || DecompressBaseImageDXT(target) < 0) return -1;
    // What lies outside of either image is cut off; 64 bits hold every sum.
    const auto clip = [](int from, int to, int length, int fromSize, int toSize, int64_t& begin,
                         int64_t& end) {
        begin = std::max({int64_t(0), -int64_t(from), -int64_t(to)});
        end = std::min({int64_t(length), int64_t(fromSize) - from, int64_t(toSize) - to});
        return begin < end;
    };
    int64_t left, right, top, bottom;
    if (!clip(sourceX, x, width, source.width, target.width, left, right) ||
        !clip(sourceY, y, height, source.height, target.height, top, bottom))
        return 0;
    const IntRect rect{int(sourceX + left), int(sourceY + top), int(sourceX + right), int(sourceY + bottom)};
    ConvertColorFormatBlt(target, int(x + left), int(y + top), source, rect, {.remapPalette = true});
    return 0;
}

int CopyBaseImageAt(int x, int y, BaseImage& source, BaseImage& target) {
    return BlitBaseImageRect(0, 0, source.width, source.height, x, y, source, target);
}

int ClearBaseImageRect(BaseImage& image, int x, int y, int width, int height) {
    if (x >= image.width || y >= image.height || width <= 0 || height <= 0) return -1;
    const int64_t right = std::min<int64_t>(int64_t(x) + width, image.width);
    const int64_t bottom = std::min<int64_t>(int64_t(y) + height, image.height);
    x = std::max(x, 0);
    y = std::max(y, 0);
    if (right <= x) return 0;
    for (; y < bottom; ++y) std::memset(image.At(x, y), 0, size_t(right - x) * image.format.bytesPerPixel);
    return 0;
}

} // namespace ReRuv
