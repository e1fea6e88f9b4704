// Fills the textures of an image from a picture in memory.
#include "library/core/Log.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/OnMainThread.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/image/BlockCompression.h"
#include "library/image/ConvertBlit.h"
#include "library/image/ImageDrawing.h"

#include <algorithm>
#include <cstring>

namespace ReRuv::D3D9 {
namespace {

// `UploadImage` refuses a picture with more images than `CubeFaces`. Compressed formats store
// squares of `BlockSide` pixels, so their rows are counted in blocks.
constexpr int CubeFaces = 6, BlockSide = 4;

// One mip level of one face. A picture holds its faces one after the other, each followed by its smaller
// levels.
BaseImage PictureLevel(const BaseImage& picture, int face, int level) {
    // Level 0 keeps the picture's own pitch, which may include padding, while smaller uncompressed
    // levels are taken as tightly packed. The pixel pointer isn't moved here.
    const auto view = [&](int number) {
        BaseImage one = picture;
        const auto [width, height] = LevelSize({picture.width, picture.height}, number);
        one.width = width, one.height = height;
        if (picture.format.IsCompressed())
            one.pitch = int(GetBlockDataSize(picture.format.kind, width, BlockSide, 1));
        else if (number > 0)
            one.pitch = width * picture.format.bytesPerPixel;
        return one;
    };
    // A count of 0 stands for a single level, and raising it to 1 also keeps `before % levels`
    // from dividing by zero.
    const int levels = std::max(picture.mipMapCount, 1);
    BaseImage wanted = view(level);
    // Adds up the bytes of the images stored earlier. An 8x8 picture with 4 bytes per pixel, a
    // pitch of 32 and 4 levels takes 256 + 64 + 16 + 4 = 340 bytes per face, so level 1 of face 1
    // starts at 340 + 256 = 596.
    for (int before = 0; before < face * levels + level; ++before) {
        const BaseImage skipped = view(before % levels);
        // Rounds up because a partly used block is stored whole: 10 pixel rows take 3 rows of
        // blocks.
        const int rows =
            picture.format.IsCompressed() ? (skipped.height + BlockSide - 1) / BlockSide : skipped.height;
        wanted.pixels += int64_t(skipped.pitch) * rows;
    }
    return wanted;
}

// Repeats the last column and row, so that smooth sampling at the picture's edge doesn't mix in unused
// texels.
void RepeatEdges(BaseImage& image, IntSize filled) {
    const auto pixel = size_t(image.format.bytesPerPixel);
    // Columns come first, so that the row copied below already has its extra pixel and the corner
    // is filled too. `filled` must be at least 1 by 1.
    if (image.width > filled.width)
        for (int y = 0; y < filled.height; ++y)
            std::memcpy(image.At(filled.width, y), image.At(filled.width - 1, y), pixel);
    if (image.height > filled.height)
        std::memcpy(image.Row(filled.height), image.Row(filled.height - 1), pixel * size_t(image.width));
}

// The upload of a rectangle of a picture to one texture.
struct Upload {
    Renderer& renderer;
    const GraphSetupParams& setup;
    const GraphTextureEntry& entry;
    const BaseImage& picture;
    const BaseImage* alphaPicture;
    IntRect from, to; // in the picture, and in the texture
    // Initialised from `entry`, so it has to stay declared after it.
    const Platform::TextureDescription& texture = entry.texture->description;

    bool Run() const {
        const int faces = setup.cubeMap ? std::max(picture.imageCount, 1) : 1;
        for (int face = 0; face < faces; ++face)
            if (!(IsCompressed(texture.format) ? CopyBlocks(face) : ConvertFace(face))) return false;
        const Platform::PixelRect rect = ToPixelRect(to);
        // The multisampled surface takes its pixels from the texture, so this copy has to follow
        // the writes above.
        if (entry.multisample)
            OnMainThread([&] { renderer.device->Copy({entry.texture}, rect, {entry.multisample}, rect); });
        return true;
    }

private:
    // Only with this exact fit do the picture's own smaller levels line up with those of the
    // texture.
    bool IsWhole() const {
        const IntRect whole{0, 0, texture.width, texture.height};
        return to == whole && from == whole && IntSize{picture.width, picture.height} == entry.TextureSize();
    }
    bool BringsLevels() const { return IsWhole() && std::max(picture.mipMapCount, 1) >= texture.levels; }

    bool CopyBlocks(int face) const {
        if (!picture.format.IsCompressed() || !BringsLevels()) {
            LogText("DXTフォーマットのテクスチャに標準形式のイメージを転送することはできません\n");
            return true; // callers rely on success here, although nothing was copied
        }
        for (int level = 0; level < texture.levels; ++level)
            if (!Write(PictureLevel(picture, face, level), {}, face, level)) return false;
        return true;
    }

    bool ConvertFace(int face) const {
        // Writes straight from the picture's memory, without a buffer in between.
        if (IsReadyAsItIs()) {
            BaseImage part;
            MakeBaseImageView(PictureLevel(picture, face, 0), from.left, from.top, from.right, from.bottom,
                              part);
            return Write(part, {to.left, to.top}, face, 0);
        }
        const TransferShape shape{entry.TextureSize(), texture.format, texture.levels, setup.cubeMap};
        // The temporary vector lives until the end of this statement, so its memory stays valid
        // throughout `ConvertLevels`.
        if (setup.managed) return ConvertLevels(face, TrackedVector<uint8_t>(shape.Bytes()).data());
        // The shape has the full texture size even for a part, so that updates of differently
        // sized parts can share a buffer.
        const bool isPart = !IsWhole() && texture.levels == 1;
        // This may wait for a buffer. The entry goes back to the pool when `transfer` leaves its
        // scope, after the last level has been written.
        const Transfer transfer(isPart ? renderer.surfacePool : renderer.texturePool, shape);
        if (transfer.Memory()) return ConvertLevels(face, transfer.Memory());
        LogText(texture.levels > 1 ? "ミップマップテクスチャ用のメモリサーフェスの取得に失敗しました\n"
                                   : "画像転送用のシステムメモリテクスチャの作成に失敗しました\n");
        return false;
    }

    // True when a conversion would change no pixel and no edge has to be repeated. The pitch must
    // also be a whole number of pixels: 30 bytes won't do for 4 bytes per pixel.
    bool IsReadyAsItIs() const {
        return texture.levels == 1 && !setup.keyed && !setup.blendImage && !alphaPicture &&
               SizeWithEdges() == IntSize{to.Width(), to.Height()} &&
               picture.format.SameLayout(*GetColorFormat(texture.format)) &&
               picture.pitch % picture.format.bytesPerPixel == 0;
    }

    // Adds one column or row where the rectangle reaches the end of the used part and the texture
    // goes on. With a part 100 wide in a texture 128 wide, a rectangle ending at 100 becomes one
    // column wider.
    IntSize SizeWithEdges() const {
        const bool right = to.right == entry.part.Width() && to.right < texture.width;
        const bool below = to.bottom == entry.part.Height() && to.bottom < texture.height;
        return {to.Width() + right, to.Height() + below};
    }

    // Packs the levels one after the other into `memory`, which must hold
    // `TransferShape::Bytes()`. Each level stays intact until the next one has been made from it.
    bool ConvertLevels(int face, uint8_t* memory) const {
        BaseImage larger = ImageIn(memory, SizeWithEdges(), texture.format);
        if (!Convert(larger, face, 0, from)) return false;
        RepeatEdges(larger, {to.Width(), to.Height()});
        if (!Write(larger, {to.left, to.top}, face, 0)) return false;
        for (int level = 1; level < texture.levels; ++level) {
            const IntSize size = LevelSize({larger.width, larger.height}, 1);
            BaseImage smaller = ImageIn(larger.Row(larger.height), size, texture.format);
            // `Convert` reads an alpha picture at its level 0 only, which wouldn't fit a smaller
            // level. With an alpha picture, the levels are therefore averaged from the converted
            // one above.
            const bool isMade = BringsLevels() && !alphaPicture
                                    ? Convert(smaller, face, level, {0, 0, size.width, size.height})
                                    : Halve(smaller, larger);
            const IntSize room = LevelSize(entry.TextureSize(), level);
            // A side never shrinks below 1, so the shifted position can lie too far out. For a
            // left edge of 2 and a width of 1, 2 >> 1 is 1, but in a level only 1 wide this gives
            // 0.
            const IntPoint at{std::min(to.left >> level, room.width - size.width),
                              std::min(to.top >> level, room.height - size.height)};
            if (!isMade || !Write(smaller, at, face, level)) return false;
            larger = smaller;
        }
        return true;
    }

    bool Convert(BaseImage& converted, int face, int level, const IntRect& rect) const {
        ConvertOptions options{.keyToAlpha = setup.keyed, .colorKey = setup.transparentColor};
        options.alphaFromRed = setup.blendImage;
        BaseImage alphaFace;
        if (alphaPicture) {
            // An alpha picture with fewer faces than the picture lends its first face to the
            // others.
            alphaFace = PictureLevel(*alphaPicture, face < alphaPicture->imageCount ? face : 0, 0);
            options.alphaImage = alphaFace;
        }
        return ConvertColorFormatBlt(converted, 0, 0, PictureLevel(picture, face, level), rect, options) >= 0;
    }

    // Leaves out an odd last row or column of the larger level.
    static bool Halve(BaseImage& smaller, const BaseImage& larger) {
        // A side of 5 halves to 2 and has 4 texels read. A side of 1 stays 1, and the minimum
        // keeps the read inside the image.
        return BltHalfScaleAverage(larger.format, smaller.pixels, smaller.pitch, larger.pixels, larger.pitch,
                                   std::min(2 * smaller.width, larger.width),
                                   std::min(2 * smaller.height, larger.height)) == 0;
    }

    bool Write(const BaseImage& pixels, IntPoint at, int face, int level) const {
        const Platform::PixelRect rect{at.x, at.y, at.x + pixels.width, at.y + pixels.height};
        // Flush and write run as one request, so the main thread can't batch another draw between
        // them.
        const bool isWritten = OnMainThread([&] {
            renderer.Flush(); // batched draws still need the old pixels
            return renderer.device->Write({entry.texture, level, face}, rect, pixels.pixels, pixels.pitch);
        });
        if (isWritten) return true;
        const bool hasLevels = texture.levels > 1;
        if (setup.renderTarget)
            LogText("描画可能テクスチャへの画像の転送に失敗しました\n");
        else
            LogFormat("%s%sテクスチャのロックに失敗しました",
                      hasLevels && setup.cubeMap ? "キューブマップ" : "", hasLevels ? "ミップマップ" : "");
        return false;
    }
};

} // namespace

bool UploadImage(Renderer& renderer, const GraphOriginalImage& to, IntPoint at, const BaseImage& picture,
                 const BaseImage* alphaPicture, const IntRect& from) {
    if (picture.imageCount > CubeFaces || CheckConversion(to, picture.format.kind)) return false;
    if (alphaPicture && alphaPicture->format.IsCompressed()) return false;
    // The shift leads from the picture to the graph. If 4..104 of the picture goes to x = 10, it
    // covers 10..110 of the graph. A texture holding 64..128 then gets 64..110, which is 58..104
    // in the picture and 0..46 in the texture.
    const int shiftX = at.x - from.left, shiftY = at.y - from.top;
    // Stops at the first texture that fails; those before it keep their new pixels.
    return std::ranges::all_of(EntriesOf(to), [&](const GraphTextureEntry& entry) {
        const IntRect share = ClipRect(Moved(from, shiftX, shiftY), entry.part);
        if (share.IsEmpty()) return true;
        const IntRect inPicture = Moved(share, -shiftX, -shiftY);
        const IntRect inTexture = Moved(share, -entry.part.left, -entry.part.top);
        return Upload{renderer, to.setup, entry, picture, alphaPicture, inPicture, inTexture}.Run();
    });
}

} // namespace ReRuv::D3D9
