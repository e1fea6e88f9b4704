/*
 * Moves pixels held as 32-bit numbers from one channel layout to another, with the work split into
 * a costly setup and a cheap run. The constructor of `PixelMap` prepares one `ChannelMove` for
 * each colour and picks a single source of alpha. `Run` then ORs the moved channels together with
 * a constant. It takes the vectorised shift loop when no channel needs a table, and otherwise goes
 * channel by channel. The alpha of an alpha image is added in a last pass over the finished
 * pixels.
 */
#include "library/image/convert/PixelMap.h"

#include "library/image/ColorValue.h"

#include <algorithm>
#include <bit>

namespace ReRuv::Convert {
namespace {

const ColorFormat& Argb8() {
    // Built on the first call and kept for good, so references to it stay valid.
    static const ColorFormat format = [] {
        ColorFormat made;
        SetupColorFormatARGB8(made);
        return made;
    }();
    return format;
}

struct Layout {
    int bits;
    uint32_t red, green, blue, alpha;
    // Compares the depth and all four masks, so X1R5G5B5 and A1R5G5B5, which differ only in the
    // alpha mask, get separate rules.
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
    bool plain, keyed; // whether the rule holds without and with a colour key
    Widening widening = Widening::ZeroBits;
};
// A pair that isn't listed, or is listed only for the other key setting, widens proportionally:
// R5G6B5 to ARGB8 gets zero bits with a key, but 31 becomes 255 without one. In the last rule only
// green grows, from 5 to 6 bits: 16 becomes 32 and 31 becomes 63.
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

// A narrower target drops the low bits. From 5 to 8 bits, level 16 becomes 16 * 255 / 31 = 131
// proportionally, but 16 << 3 = 128 with zero bits. The product is taken in 64 bits because a wide
// target could overflow 32.
uint32_t ScaleChannel(uint32_t value, int fromWidth, int toWidth, Widening widening) {
    if (fromWidth >= toWidth) return value >> (fromWidth - toWidth);
    const int more = toWidth - fromWidth;
    if (widening == Widening::Proportional)
        return uint32_t(uint64_t(value) * Highest(toWidth) / Highest(fromWidth));
    return value << more | (widening == Widening::RepeatLowest ? value & 1 : 0);
}

} // namespace

// `Fetch` expands channel formats to ARGB8, so their numbers have that layout and not the format's
// own.
const ColorFormat& NumbersOf(const ColorFormat& format) {
    return format.IsChannelFormat() ? Argb8() : format;
}

void ChannelMove::Setup(const ChannelBits& from, const ChannelBits& to, Widening widening) {
    // A channel missing on either side keeps its mask of 0, so `Of` gives 0 and the channel adds
    // nothing.
    if (from.width == 0 || to.width == 0) return;
    // The mask keeps only the bits that survive, and at most one of `left` and `right` is above 0.
    // For 8 bits at shift 16 going to 5 bits at shift 11, three bits are dropped, the mask is
    // 0xF80000 and the distance is 11 - 19 = -8, a shift right by 8.
    if (from.width >= to.width || widening == Widening::ZeroBits) {
        const int dropped = std::max(from.width - to.width, 0), added = std::max(to.width - from.width, 0);
        mask = Highest(from.width - dropped) << (from.shift + dropped);
        const int distance = to.shift + added - (from.shift + dropped);
        left = std::max(distance, 0);
        right = std::max(-distance, 0);
        return;
    }
    const int width = std::min<int>(from.width, 10); // wider channels lose low bits that nobody can see
    useTable = true;
    mask = Highest(width);
    // Brings the top `width` bits of the channel down to bit 0 as the table index. The entries are
    // already shifted to their place in the target, so `Of` needs no further shift.
    right = from.shift + from.width - width;
    for (uint32_t i = 0; i <= mask; ++i) table[i] = ScaleChannel(i, width, to.width, widening) << to.shift;
}

PixelMap::PixelMap(const ColorFormat& from, const ColorFormat& to, const ConvertOptions& options)
    : hasAlphaImage(options.alphaImage.pixels) {
    const bool takesAlpha = hasAlphaImage || options.alphaFromRed;
    const Widening widening =
        takesAlpha ? Widening::Proportional : WideningBetween(from, to, options.keyToAlpha);
    // With `clearColor` the three moves stay empty and the colour bits come out as 0.
    if (!options.clearColor) {
        channels[0].Setup(from.red, to.red, widening);
        channels[1].Setup(from.green, to.green, widening);
        channels[2].Setup(from.blue, to.blue, widening);
    }
    // The first case that applies decides the alpha: colour key, red channel, alpha image, the
    // pixel's own alpha, or else fully opaque.
    if (options.keyToAlpha) {
        keyed = true;
        alphaMask = to.alpha.mask;
        colorMask = from.red.mask | from.green.mask | from.blue.mask;
        const int red = int(options.colorKey >> 16 & 255), green = int(options.colorKey >> 8 & 255),
                  blue = int(options.colorKey & 255);
        key = MakeColorValue(from, red, green, blue, 255);
        // For a palette format the key value is an index, while the fetched pixels are palette
        // entries, so the key has to become an entry too.
        if (from.IsPalette()) key = std::bit_cast<uint32_t>(from.palette[key]);
        // Without the bits outside the colour channels, a pixel matches the key whatever its alpha
        // is.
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
    // One table among the four moves sends the whole map through the slower loop. The alpha
    // image's move isn't counted, since it runs in its own pass.
    usesTables = std::ranges::any_of(channels, [](const ChannelMove& move) { return move.useTable; });
}

template <bool Keyed>
VECTOR_LOOPS void PixelMap::RunShifts(const Pixel* in, Pixel* out, int count) const {
    // Stores through `out` can't change these locals, so the compiler needn't reload them for each
    // pixel.
    const uint32_t redMask = channels[0].mask, greenMask = channels[1].mask, blueMask = channels[2].mask,
                   sourceAlphaMask = channels[3].mask;
    const int redRight = channels[0].right, redLeft = channels[0].left;
    const int greenRight = channels[1].right, greenLeft = channels[1].left;
    const int blueRight = channels[2].right, blueLeft = channels[2].left;
    const int alphaRight = channels[3].right, alphaLeft = channels[3].left;
    const uint32_t same = constant, colors = colorMask, hole = key, solid = alphaMask;
    // No shift is negative, so a sum of 0 means that every channel stays in its place and one
    // common mask does the work of four.
    if (redRight + redLeft + greenRight + greenLeft + blueRight + blueLeft + alphaRight + alphaLeft == 0) {
        const uint32_t kept = redMask | greenMask | blueMask | sourceAlphaMask;
        for (int64_t i = 0; i < count; ++i) {
            const uint32_t pixel = in[i];
            uint32_t made = (pixel & kept) | same;
            // A pixel whose colour bits equal the key gets no alpha bits, and any other gets all
            // of them.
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

// Each pixel is read before its place is written, which lets `in` and `out` be the same. `alpha`
// needs `count` entries whenever the options held an alpha image, even if a key or red decided the
// alpha.
void PixelMap::Run(const Pixel* in, Pixel* out, int count, const uint32_t* alpha) const {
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
    // The alpha bits are still 0 here if the image is their source, so an OR is enough to set
    // them.
    if (hasAlphaImage)
        for (int i = 0; i < count; ++i) out[i] |= alphaImageRed.Of(alpha[i]);
}

} // namespace ReRuv::Convert
