// Makes the textures of an image.
#include "library/graphics/d3d9/GraphTextures.h"

#include "library/core/Log.h"
#include "library/graphics/d3d9/OnMainThread.h"
#include "library/graphics/d3d9/Renderer.h"

#include <algorithm>
#include <bit>

namespace ReRuv::D3D9 {
namespace {

using Platform::TextureDescription;

// Makes the surfaces of one entry after another, all with the same setup and format. It keeps
// references to the device and the setup, so it may not outlive the local setup in
// `CreateTextures`.
class TextureMaker {
public:
    TextureMaker(const Device& device, const GraphSetupParams& setup, PixelFormat format)
        : device(device), setup(setup), format(format) {}

    bool Make(GraphTextureEntry& entry) const {
        const TextureDescription description = Describe({entry.part.Width(), entry.part.Height()});
        // A cube map gets no surfaces of its own, even as a render target. When a step fails,
        // whatever the entry already holds is released together with the whole `GraphTextures`.
        if (setup.renderTarget && !setup.cubeMap && !MakeTargetSurfaces(entry, description)) return false;
        return Create(entry.texture, description,
                      setup.shadowMap ? "シャドウマップ用テクスチャ"
                      : setup.cubeMap ? "キューブマップテクスチャ"
                                      : "テクスチャ");
    }

private:
    TextureDescription Describe(IntSize used) const {
        // The card may need a larger texture than the used part, so the number of levels is
        // limited by the final size. A full chain has as many levels as the larger side has bits:
        // 256 x 64 allows 9, from 256 down to 1. A request of 0 becomes 1.
        const auto [width, height] = device.TextureSizeFor(used, setup.mipLevels);
        const int levels =
            std::clamp(setup.mipLevels, 1, int(std::bit_width(unsigned(std::max(width, height)))));
        return {width, height, format, levels,
                setup.cubeMap ? Platform::TextureShape::Cube : Platform::TextureShape::Flat};
    }

    // A multisampled target needs its own depth buffer, as the screen's has only one sample per pixel.
    bool MakeTargetSurfaces(GraphTextureEntry& entry, TextureDescription description) const {
        const PixelFormat depthFormat = device.DepthFormat(setup.depthBits);
        // The description is a copy, so the texture itself keeps its mip levels.
        description.levels = 1;
        // Colour and depth must have the same number of samples, so the weakest of the three
        // decides. A request of 8 on a card that manages 8 for the colour format but 4 for the
        // depth format gives 4.
        if (setup.multisampleCount > 1)
            description.samples = std::min(
                {setup.multisampleCount, device->MaxSamples(format), device->MaxSamples(depthFormat)});
        const bool isMultisampled = description.samples > 1;
        if (isMultisampled && !Create(entry.multisample, description, "書き込み専用サーフェス")) return false;
        // Leaves both surfaces null. Drawing then goes straight into the texture.
        if (!isMultisampled && !setup.ownDepthBuffer) return true;
        // Only the format changes, so the depth buffer matches the colour surface in size and
        // samples.
        description.format = depthFormat;
        return Create(entry.depth, description,
                      setup.shadowMap ? "シャドウマップ用深度サーフェス"
                                      : "書き込み専用マルチサンプル深度サーフェス");
    }

    bool Create(SharedTexture& texture, const TextureDescription& description, std::string_view name) const {
        texture = device.CreateCleared(description);
        if (!texture) LogFormat("%sの作成に失敗しました", name);
        return texture != nullptr;
    }

    const Device& device;
    const GraphSetupParams& setup;
    PixelFormat format;
};

// Cuts the image into pieces as large as the card allows. Render targets and cube maps can't be cut, so the
// card refuses them when they are too large.
std::vector<GraphTextureEntry> CutIntoParts(const Device& device, const GraphOriginalImage& image) {
    const auto [width, height] = image.size;
    const int side = std::min(device.caps.maxTextureWidth, device.caps.maxTextureHeight);
    const bool staysWhole = image.setup.renderTarget || image.setup.cubeMap;
    // With a limit of 4096, an image of 5000 x 3000 becomes two parts, one from 0 to 4096 and one
    // from 4096 to 5000. The loops go row by row, which is the order that `GraphTextures`
    // promises.
    const IntSize step = staysWhole ? image.size : IntSize{side, side};
    std::vector<GraphTextureEntry> entries;
    for (int y = 0; y < height; y += step.height)
        for (int x = 0; x < width; x += step.width)
            entries.push_back({{x, y, std::min(x + step.width, width), std::min(y + step.height, height)}});
    return entries;
}

} // namespace

// Only level 0 is drawn with several samples. The smaller levels are always those of the texture.
Platform::Surface GraphTextureEntry::DrawSurface(int face, int level) const {
    return multisample && level == 0 ? Platform::Surface{multisample}
                                     : Platform::Surface{texture, level, face};
}

GraphTextures::~GraphTextures() {
    // The entries are cleared here because the members would otherwise be destroyed on the calling
    // thread, which may be a loading thread.
    OnMainThread([&] { entries.clear(); });
}

const GraphTextureEntry& FirstEntry(const GraphOriginalImage& image, const IntRect& source) {
    const auto entries = EntriesOf(image);
    const auto met = std::ranges::find_if(
        entries, [&](const GraphTextureEntry& entry) { return !ClipRect(source, entry.part).IsEmpty(); });
    // A part that lies wholly outside the image still gets an entry, the first one.
    return met == entries.end() ? entries.front() : *met;
}

std::unique_ptr<GraphTextures> CreateTextures(const Device& device, const GraphOriginalImage& image) {
    auto textures = std::make_unique<GraphTextures>();
    textures->entries = CutIntoParts(device, image);
    // A copy, because the block kind may be changed below while the image keeps its own setup.
    GraphSetupParams setup = image.setup;
    const bool fitsExactly =
        textures->entries.size() == 1 && device.TextureSizeFor(image.size, setup.mipLevels) == image.size;
    if (!fitsExactly) setup.blockKind = PlainPixels; // blocks can be neither cut nor padded
    const PixelFormat format = FormatOfImage(*device, device.formats, setup);
    if (format == PixelFormat::None) {
        LogFormat("%sのフォーマットで作成できるテクスチャフォーマットがありませんでした",
                  setup.shadowMap ? "シャドウマップデータ用" : "指定");
        return nullptr;
    }
    const TextureMaker maker(device, setup, format);
    // On failure the textures made so far are released with `textures`.
    for (GraphTextureEntry& entry : textures->entries)
        if (!maker.Make(entry)) return nullptr;
    return textures;
}

bool CheckConversion(const GraphOriginalImage& image, int kind) {
    const PixelFormat format = EntriesOf(image).front().texture->description.format;
    // Counts from the first compressed format, so both enumerations must list the kinds in the
    // same order. One entry is enough to look at, since all entries of an image share a format.
    const int kindOfTexture =
        IsCompressed(format) ? BlockDxt1 + int(format) - int(PixelFormat::Dxt1) : PlainPixels;
    return kind != PlainPixels && kind != kindOfTexture;
}

void ResolveMultiSample(Renderer& renderer, const GraphTextureEntry& entry) {
    if (!entry.multisample) return;
    // Draws that still wait in the batch must reach the surface before it is copied. One rectangle
    // serves both sides because the two were made with the same size.
    renderer.Flush();
    const Platform::Surface samples{entry.multisample};
    renderer.device->Copy(samples, WholeOf(samples), {entry.texture}, WholeOf(samples));
}

SharedTexture ReadableDepthOf(Renderer& renderer, const GraphTextureEntry& entry) {
    // A depth buffer with one sample per pixel is returned itself, so later draws change it. The
    // copy made below stays as it is now.
    if (!entry.depth || !entry.multisample) return entry.depth;
    renderer.Flush();
    TextureDescription description = entry.depth->description;
    description.samples = 0;
    const Platform::Surface samples{entry.depth}, resolved{renderer.device->CreateTexture(description)};
    const bool isCopied = renderer.device->Copy(samples, WholeOf(samples), resolved, WholeOf(samples));
    return isCopied ? resolved.texture : nullptr;
}

} // namespace ReRuv::D3D9
