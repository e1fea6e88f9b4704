/*
 * Moves pixels between the card and main memory, and fills and copies surfaces on the card.
 * `LockedDrawTarget` does the work for main memory: its constructor reads a rectangle, and its
 * destructor writes it back unless it was opened for reading only. `ReadPixels` uses it for a
 * target or for each texture of a graph. `CopyToGraph` first tries a copy on the card and
 * otherwise goes through `ReadPixels` and the normal upload. Waiting draws are flushed before a
 * surface is touched, since its pixels would otherwise be out of date.
 */
#include "library/graphics/d3d9/PixelAccess.h"

#include "library/core/Log.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/image/ColorValue.h"
#include "library/image/ConvertBlit.h"
#include "library/movie/MovieHandles.h"

#include <algorithm>
#include <cstring>

namespace ReRuv::D3D9 {
namespace {

constexpr uint32_t Opaque = 0xFF000000;

// Reduces a channel to the range 0 to 255. Channels that the format lacks count as full.
int LevelOfChannel(const ColorFormat& format, const uint8_t* pixel, int channel) {
    if (channel >= format.channelCount) return 255;
    const uint8_t* bytes = pixel + channel * format.channelBits / 8;
    // The last byte of a whole number is its highest, so a 16-bit 0x80FF becomes 0x80.
    if (!format.isFloat) return bytes[format.channelBits / 8 - 1];
    float value;
    if (format.channelBits == 16)
        value = HalfToFloat(uint16_t(bytes[0] | bytes[1] << 8));
    else
        std::memcpy(&value, bytes, sizeof value);
    // Values above 1 are cut to 255, and negative ones and NaN give 0. The fraction is dropped:
    // 0.5 becomes 127.
    return value > 0 ? int(std::min(value, 1.0f) * 255) : 0;
}

// Formats made of plain channels are converted here, pixel by pixel, and all others by the general
// conversion. The loop writes four bytes per pixel, so `out` must be a 32-bit image with room for
// the whole rectangle at `at`.
void ToColors(const BaseImage& locked, BaseImage& out, IntPoint at) {
    const ColorFormat& format = locked.format;
    if (!format.IsChannelFormat()) {
        ConvertColorFormatBlt(out, at.x, at.y, locked, {0, 0, locked.width, locked.height});
        return;
    }
    for (int y = 0; y < locked.height; ++y)
        for (int x = 0; x < locked.width; ++x) {
            const auto level = [&](int channel) { return LevelOfChannel(format, locked.At(x, y), channel); };
            const uint32_t color = PackColorARGB(level(0), level(1), level(2), level(3));
            std::memcpy(out.At(at.x + x, at.y + y), &color, sizeof color);
        }
}

bool ReadSurface(Renderer& renderer, const Platform::Surface& surface, const IntRect& rect, BaseImage& out,
                 IntPoint at) {
    if (IsCompressed(surface.texture->description.format)) return false;
    // Opened for reading only, so nothing is written back at the end of the scope.
    const LockedDrawTarget locked(renderer, surface, rect, true);
    if (locked.image.pixels) ToColors(locked.image, out, at);
    return locked.image.pixels != nullptr;
}

// Only the card stores the transparent pixels of a keyed image with an alpha of 0. Everywhere else they are
// opaque colours.
void MakeOpaque(BaseImage& image) {
    for (int y = 0; y < image.height; ++y)
        for (uint32_t& pixel : std::span(reinterpret_cast<uint32_t*>(image.Row(y)), size_t(image.width)))
            pixel |= Opaque;
}

// Whether pixels can be copied into the image's texture directly. Other images need the normal upload, which
// adds transparency, repeated edges and mip levels.
bool TakesPlainCopies(const GraphOriginalImage& image) {
    // Looking at the first entry is enough. Its texture is as large as the image only if the image
    // is neither split nor padded.
    const GraphTextureEntry& first = EntriesOf(image).front();
    const Platform::TextureDescription& texture = first.texture->description;
    return image.setup.renderTarget ||
           (first.TextureSize() == image.size && texture.levels == 1 && !IsCompressed(texture.format) &&
            !image.setup.keyed && !image.setup.blendImage);
}

} // namespace

// Every failure leaves `image.pixels` null. Callers must test it before they use the image, and
// the destructor then writes nothing.
LockedDrawTarget::LockedDrawTarget(Renderer& renderer, const Platform::Surface& surface, const IntRect& rect,
                                   bool readOnly)
    : renderer(renderer), surface(surface), rect(rect), readOnly(readOnly),
      transfer(renderer.surfacePool, {{rect.Width(), rect.Height()}, surface.texture->description.format}) {
    renderer.FlushAndClose();
    const Device& device = renderer.device;
    const Platform::TextureDescription& source = surface.texture->description;
    if (!transfer.Memory()) {
        LogText("バックバッファロック用システムメモリサーフェスの作成に失敗しました\n");
        return;
    }
    // A multisampled surface can't be read directly, so its pixels go through a copy with one
    // sample. The copy is as large as the surface, so the same rectangle is valid in both.
    if (source.samples > 1) {
        resolved = {device->CreateTexture({source.width, source.height, source.format})};
        if (!resolved) LogText("バックバッファロック用描画可能サーフェスの作成に失敗しました\n");
        if (!resolved || !device->Copy(surface, ToPixelRect(rect), resolved, ToPixelRect(rect))) return;
    }
    const BaseImage pixels = ImageIn(transfer.Memory(), {rect.Width(), rect.Height()}, source.format);
    // `image` is set only after the read succeeds. Otherwise the destructor could write memory
    // back that was never filled.
    if (device->Read(resolved ? resolved : surface, ToPixelRect(rect), pixels.pixels, pixels.pitch))
        image = pixels;
}

LockedDrawTarget::~LockedDrawTarget() {
    if (readOnly || !image.pixels) return;
    // Takes the way of the constructor backwards: for a multisampled surface, first into the
    // single-sample copy and from there into the surface.
    renderer.device->Write(resolved ? resolved : surface, ToPixelRect(rect), image.pixels, image.pitch);
    if (resolved) renderer.device->Copy(resolved, ToPixelRect(rect), surface, ToPixelRect(rect));
}

void ClearDrawTarget(Renderer& renderer, const Surface& target, const IntRect& rect, uint32_t argb) {
    renderer.FlushAndClose();
    renderer.device->Fill(renderer.targets.SurfaceOf(target), ToPixelRect(rect), Platform::ColorOfArgb(argb));
    // The depth buffer is cleared to 1, the farthest value, in the same rectangle, so that old
    // depths don't hide what is drawn next. It may be smaller than the target, hence the clipping.
    const SharedTexture& depth = renderer.cache.State().depthSurface;
    if (!depth || !renderer.cache.HasTestedDepth()) return;
    const auto [width, height] = SizeOf(*depth);
    const IntRect inside = ClipRect(rect, {0, 0, width, height});
    if (!inside.IsEmpty()) renderer.device->Fill({depth}, ToPixelRect(inside), {1});
}

bool FillGraph(Renderer& renderer, const GraphOriginalImage& image, const IntRect& rect, uint32_t argb) {
    // False tells the caller that nothing was filled.
    if (!image.setup.renderTarget) return false;
    renderer.FlushAndClose();
    const GraphTextureEntry& entry = EntriesOf(image).front();
    // The texture is what gets sampled, and the multisampled surface is what gets drawn into and
    // later resolved over the texture. If only one were filled, old pixels would show again.
    for (const SharedTexture& texture : {entry.texture, entry.multisample})
        if (texture) renderer.device->Fill({texture}, ToPixelRect(rect), Platform::ColorOfArgb(argb));
    return true;
}

bool CopyToGraph(Renderer& renderer, const Surface& from, const IntRect& rect, const GraphOriginalImage& to,
                 IntPoint at) {
    renderer.FlushAndClose();
    // The rectangle's size at the origin. For a `rect` from (10, 20) to (110, 70) and `at` = (5,
    // 5), `place` runs from (5, 5) to (105, 55).
    const IntRect whole{0, 0, rect.Width(), rect.Height()};
    // A source split over several textures has no single surface to copy from.
    if ((!from.image || EntriesOf(*from.image).size() == 1) && TakesPlainCopies(to)) {
        const GraphTextureEntry& entry = EntriesOf(to).front();
        const Platform::PixelRect place = ToPixelRect(Moved(whole, at.x, at.y));
        // If the card refuses the copy, the slower way below is tried. After a successful copy, a
        // multisampled target needs the pixels in its second surface too, or the next resolve
        // would overwrite them.
        if (renderer.device->Copy(renderer.targets.SurfaceOf(from), ToPixelRect(rect), {entry.texture},
                                  place))
            return !entry.multisample ||
                   renderer.device->Copy({entry.texture}, place, {entry.multisample}, place);
    }
    BaseImage pixels;
    // `MakeBaseImageARGB8` returns 0 on success, and each step runs only if the one before it
    // succeeded. The 32-bit format is the one that `ToColors` writes.
    return MakeBaseImageARGB8(whole.right, whole.bottom, pixels) == 0 &&
           ReadPixels(renderer, from, rect, pixels) && UploadImage(renderer, to, at, pixels, nullptr, whole);
}

bool Movie_CopyFrameToGraph(Renderer& renderer, const MovieHandleRecord& movie,
                            const GraphOriginalImage& to) {
    const Platform::Surface frame{TheoraMovie_GetFrameSurface(movie)};
    if (!frame) return false;
    // Draws that wait in the batch may still use the texture's present picture, so they go first.
    renderer.Flush();
    const GraphTextureEntry& entry = EntriesOf(to).front();
    // Only the part that the image uses is written, without the padding of a larger texture.
    return renderer.device->Copy(frame, WholeOf(frame), {entry.texture}, ToPixelRect(entry.part));
}

bool ReadPixels(Renderer& renderer, const Surface& from, const IntRect& rect, BaseImage& out) {
    if (!from.image) return ReadSurface(renderer, renderer.targets.SurfaceOf(from), rect, out, {});
    for (const GraphTextureEntry& entry : EntriesOf(*from.image)) {
        // Each texture gives its share. For a `rect` from x = 4000 to 4200 and a texture that
        // starts at 4096, the share runs from 4096 to 4200, which is 0 to 104 in the texture and
        // starts at 96 in `out`.
        const IntRect share = ClipRect(rect, entry.part);
        const IntRect inTexture = Moved(share, -entry.part.left, -entry.part.top);
        const IntPoint at{share.left - rect.left, share.top - rect.top};
        if (!share.IsEmpty() &&
            !ReadSurface(renderer, entry.DrawSurface(from.face, from.level), inTexture, out, at))
            return false;
    }
    // Done once after all shares, because it goes over the whole of `out`.
    if (from.image->setup.keyed) MakeOpaque(out);
    return true;
}

} // namespace ReRuv::D3D9
