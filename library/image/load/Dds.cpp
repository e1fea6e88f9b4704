/*
 * Loads DDS textures with their smaller levels and cube faces, keeping the pixel data as the file
 * stores it. `DdsHeader` collects the fields, `SetupFormat` turns them into a colour format, and
 * `LoadDdsImage` works out from both how many bytes to copy. The reader passes from one step to
 * the next, so the header has to consume exactly its own bytes before the pixels are taken. A load
 * that fails may already have changed the image's format.
 */
#include "library/files/ByteReader.h"
#include "library/image/BlockCompression.h"
#include "library/image/load/Loaders.h"

#include <algorithm>
#include <array>

namespace ReRuv {
namespace {

// These belong to four different header fields, and 0x8 occurs twice: `HasPitch` is for `flags`,
// `ComplexSurface` for `caps`. `PixelsHaveCode` and `PixelsAreRgb` test `pixelFlags`, the cube
// values `caps2`.
enum DdsFlags : uint32_t {
    HasPitch = 0x8,
    HasMipMapCount = 0x20000,
    PixelsHaveCode = 0x4,
    PixelsAreRgb = 0x40,
    ComplexSurface = 0x8,
    MipMapSurface = 0x400000,
    CubeMap = 0x200,
    AllCubeFaces = 0xFC00,
};

// Packs four letters with the first in the lowest byte, so "DXT1" is 0x31545844. Being constexpr,
// it can serve as a case label.
constexpr uint32_t Code(const char (&name)[5]) {
    return uint32_t(name[0]) | uint32_t(name[1]) << 8 | uint32_t(name[2]) << 16 | uint32_t(name[3]) << 24;
}

// A format is described in one of two ways: by bit depth and masks, with no channel count, or by a
// number of equal channels and their bits, with depth and masks 0. Number 36, for example, has
// four channels of 16 bits.
struct NumberedFormat {
    uint32_t number;
    int bitDepth;
    uint32_t red, green, blue, alpha;
    int channelCount = 0, channelBits = 0;
    bool isFloat = false;
};
constexpr std::array NumberedFormats = {
    NumberedFormat{20, 24, 0xFF0000, 0xFF00, 0xFF, 0},
    NumberedFormat{21, 32, 0xFF0000, 0xFF00, 0xFF, 0xFF000000},
    NumberedFormat{22, 32, 0xFF0000, 0xFF00, 0xFF, 0},
    NumberedFormat{23, 16, 0xF800, 0x07E0, 0x001F, 0},
    NumberedFormat{24, 16, 0x7C00, 0x03E0, 0x001F, 0},
    NumberedFormat{25, 16, 0x7C00, 0x03E0, 0x001F, 0x8000},
    NumberedFormat{26, 16, 0x0F00, 0x00F0, 0x000F, 0xF000},
    NumberedFormat{27, 8, 0xE0, 0x1C, 0x03, 0},
    NumberedFormat{29, 16, 0xE0, 0x1C, 0x03, 0xFF00},
    NumberedFormat{30, 16, 0x0F00, 0x00F0, 0x000F, 0},
    NumberedFormat{31, 32, 0x3FF, 0xFFC00, 0x3FF00000, 0xC0000000},
    NumberedFormat{32, 32, 0xFF, 0xFF00, 0xFF0000, 0xFF000000},
    NumberedFormat{33, 32, 0xFF, 0xFF00, 0xFF0000, 0},
    NumberedFormat{34, 0, 0, 0, 0, 0, 2, 16},
    NumberedFormat{35, 32, 0x3FF00000, 0xFFC00, 0x3FF, 0xC0000000},
    NumberedFormat{36, 0, 0, 0, 0, 0, 4, 16},
    NumberedFormat{81, 0, 0, 0, 0, 0, 1, 16},
    NumberedFormat{111, 0, 0, 0, 0, 0, 1, 16, true},
    NumberedFormat{112, 0, 0, 0, 0, 0, 2, 16, true},
    NumberedFormat{113, 0, 0, 0, 0, 0, 4, 16, true},
    NumberedFormat{114, 0, 0, 0, 0, 0, 1, 32, true},
    NumberedFormat{115, 0, 0, 0, 0, 0, 2, 32, true},
    NumberedFormat{116, 0, 0, 0, 0, 0, 4, 32, true},
};

// Copies the header into a zeroed buffer first, so fields that a short header lacks read as 0.
// `complete` has to be checked before the other fields are used.
struct DdsHeader {
    uint32_t flags, height, width, pitch, mipMapCount;
    uint32_t pixelFlags, code, bitCount, red, green, blue, alpha;
    uint32_t caps, caps2;
    uint32_t extendedFormat = 0;
    bool complete;

    explicit DdsHeader(ByteReader& reader) {
        const uint32_t size = reader.U32();
        // A shorter header lacks its last fields, of a longer one we read no more.
        std::array<uint8_t, 120> bytes{};
        // The stored size counts its own 4 bytes: 124 leaves 120 to read. A size below 4 gives
        // nothing, and `complete` becomes false.
        const std::span<const uint8_t> found = reader.Bytes(size >= 4 ? size - 4 : 0);
        std::copy_n(found.begin(), std::min(found.size(), bytes.size()), bytes.begin());
        ByteReader fields(bytes);
        flags = fields.U32();
        height = fields.U32();
        width = fields.U32();
        pitch = fields.U32();
        fields.U32();
        mipMapCount = fields.U32();
        // Passes eleven reserved numbers and the size of the pixel format block.
        fields.Skip(44 + 4);
        pixelFlags = fields.U32();
        code = fields.U32();
        bitCount = fields.U32();
        red = fields.U32();
        green = fields.U32();
        blue = fields.U32();
        alpha = fields.U32();
        caps = fields.U32();
        caps2 = fields.U32();
        // The extension lies between header and pixels. All its 20 bytes are taken, though only
        // the first number is used, so that the reader then stands at the pixels.
        if (pixelFlags & PixelsHaveCode && code == Code("DX10")) {
            ByteReader extension(reader.Bytes(20));
            extendedFormat = extension.U32();
        }
        complete = reader.ok() && !found.empty();
    }
};

int BlockKind(const DdsHeader& header) { // PlainPixels for all others
    if (!(header.pixelFlags & PixelsHaveCode)) return PlainPixels;
    switch (header.code) {
    case Code("DXT1"): return BlockDxt1;
    case Code("DXT2"): return BlockDxt2;
    case Code("DXT3"): return BlockDxt3;
    case Code("DXT4"): return BlockDxt4;
    case Code("DXT5"): return BlockDxt5;
    // Other extended formats count as plain, and `SetupFormat` then refuses them unless the RGB
    // flag is set too.
    case Code("DX10"):
        return header.extendedFormat == 98   ? BlockBc7
               : header.extendedFormat == 99 ? BlockBc7Srgb
                                             : PlainPixels;
    default: return PlainPixels;
    }
}

// Tries numbered formats first, then block compression, then masks. False means that none of them
// fits.
bool SetupFormat(const DdsHeader& header, ColorFormat& format) {
    // Numbers count only when the code flag stands alone; with further flags the search goes on
    // below.
    if (header.pixelFlags == PixelsHaveCode)
        for (const NumberedFormat& known : NumberedFormats)
            if (known.number == header.code) {
                SetupColorFormatFromMasks(format, known.bitDepth, known.red, known.green, known.blue,
                                          known.alpha, known.channelCount, known.channelBits, known.isFloat);
                return true;
            }
    if (const int kind = BlockKind(header); kind != PlainPixels) {
        SetupColorFormatARGB8(format);
        format.kind = uint8_t(kind);
        // Bits per pixel: a block of 4 x 4 pixels takes 8 bytes in DXT1, 16 in the other kinds.
        format.bitDepth = kind == BlockDxt1 ? 4 : 8;
        return true;
    }
    if (!(header.pixelFlags & PixelsAreRgb)) return false;
    const uint32_t bits = header.bitCount;
    // Whole bytes in these two layouts are given as one or two channels of 8 bits; everything else
    // goes by its masks.
    if (bits == 8 && header.red == 0xFF)
        SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, 1, 8);
    else if (bits == 16 && header.red == 0xFF00 && header.green == 0xFF)
        SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, 2, 8);
    else if (bits == 8 || bits == 16 || bits == 24 || bits == 32)
        SetupColorFormatFromMasks(format, int(bits), header.red, header.green, header.blue, header.alpha);
    else
        return false;
    return true;
}

// One byte a pixel always means a palette here, so it gets the colours that the masks describe.
void ReplaceMasksByPalette(ColorFormat& format) {
    // The copy is needed because the next call sets up `format` anew, while the masks are still
    // read in the loop.
    const ColorFormat masks = format;
    SetupColorFormatPAL8(format, masks.alpha.width > 0);
    for (uint32_t value = 0; value < format.palette.size(); ++value) {
        const auto level = [&](const ChannelBits& bits) {
            // Stretches a channel to 0 to 255: with mask 0xE0, value 0x60 is 3 of 7 and becomes
            // 109. The 64 bits keep the product from overflowing, and a channel without bits gives
            // 0 instead of a division by zero.
            return uint8_t(bits.width ? uint64_t(bits.Of(value)) * 255 / bits.Of(bits.mask) : 0);
        };
        format.palette[value] = {level(masks.blue), level(masks.green), level(masks.red), level(masks.alpha)};
    }
}

} // namespace

bool LoadDdsImage(std::span<const uint8_t> file, BaseImage& image) {
    ByteReader reader(file);
    reader.Skip(4);
    const DdsHeader header(reader);
    if (!header.complete || !SetupFormat(header, image.format)) return false;
    if (image.format.IsPalette()) ReplaceMasksByPalette(image.format);
    // The subtraction is unsigned, so a side of 0 wraps to the largest number and is refused
    // together with sides above the limit. Only after this are the sides turned into `int`.
    if (header.width - 1 >= uint32_t(MaxImageSide) || header.height - 1 >= uint32_t(MaxImageSide))
        return false;

    constexpr uint32_t MostLevels = 17; // down from the largest side to 1
    // The level count is believed only when all three flags agree; otherwise 0 stands for a single
    // level.
    const bool hasLevels =
        header.flags & HasMipMapCount && header.caps & ComplexSurface && header.caps & MipMapSurface;
    const int levels = hasLevels ? int(std::min(header.mipMapCount, MostLevels)) : 0;
    // A cube needs all six faces. With fewer, only one picture is loaded.
    const bool isCube = header.caps2 & CubeMap && (header.caps2 & AllCubeFaces) == AllCubeFaces;
    const int pictures = isCube ? 6 : 1;
    const int width = int(header.width), height = int(header.height);

    // Rows may be padded when there is only one level. Many writers name a wrong pitch: it counts when the
    // file has the bytes for it.
    const int64_t tightPitch = int64_t(width) * image.format.bytesPerPixel;
    // Compressed data has no rows of pixels, and its pitch of 0 also keeps it out of the padding
    // case below.
    int64_t pitch = image.format.IsCompressed() ? 0 : tightPitch;
    int64_t size = image.format.IsCompressed()
                       ? GetBlockDataSize(image.format.kind, width, height, levels)
                       : GetPlainDataSize(width, height, image.format.bytesPerPixel, levels);
    // Three pixels of 24 bits take 9 bytes, so a pitch of 12 means 3 bytes of padding a row. The
    // sum is done in 64 bits because the file may name any pitch.
    if (pitch && levels < 2 && header.flags & HasPitch && header.pitch > tightPitch &&
        int64_t(header.pitch) * height * pictures <= int64_t(reader.Remaining())) {
        pitch = header.pitch;
        size = pitch * height;
    }
    // `size` covers one picture with its levels, and a cube has six of these in a row.
    const std::span<const uint8_t> data = reader.Bytes(uint64_t(size) * uint64_t(pictures));
    if (data.empty() || !AllocatePixels(image, int64_t(data.size()), false)) return false;
    std::ranges::copy(data, image.pixels);
    image.width = width;
    image.height = height;
    image.pitch = int32_t(pitch);
    image.mipMapCount = levels;
    // Here 0 marks an ordinary picture, unlike `pictures`, which is a factor and must be 1.
    image.imageCount = isCube ? 6 : 0;
    return true;
}

} // namespace ReRuv
