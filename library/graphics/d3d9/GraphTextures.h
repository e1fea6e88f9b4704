// The textures behind an image. An image larger than the card's largest texture is split over several.
#pragma once

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/d3d9/Device.h"

#include <span>
#include <vector>

namespace ReRuv {
struct BaseImage;
}

namespace ReRuv::D3D9 {

struct Renderer;

struct GraphTextureEntry {
    IntRect part; // the part of the image that lies in the texture's upper left corner
    SharedTexture texture;
    SharedTexture multisample, depth; // only for render targets that were made with them

    IntSize TextureSize() const { return SizeOf(*texture); }
    Platform::Surface DrawSurface(int face = 0, int level = 0) const; // the surface to draw into
};

struct GraphTextures : BackendImage {
    std::vector<GraphTextureEntry> entries; // row by row

    ~GraphTextures() override; // may run on a loading thread
};

inline std::span<const GraphTextureEntry> EntriesOf(const GraphOriginalImage& image) {
    return static_cast<const GraphTextures&>(*image.device).entries;
}
// The first entry that contains a part of `source`.
const GraphTextureEntry& FirstEntry(const GraphOriginalImage& image, const IntRect& source);

// Null, with a line in the log, when the card can't make them. A render target always has a single texture.
std::unique_ptr<GraphTextures> CreateTextures(const Device& device, const GraphOriginalImage& image);

// Whether a picture compressed in this way must be decompressed for the image.
bool CheckConversion(const GraphOriginalImage& image, int kind);

// Converts the pixels, and makes the smaller mip levels that the picture lacks. A compressed picture is only
// uploaded as a whole, and only to a texture of the same format. A loading thread does the conversion itself.
bool UploadImage(Renderer& renderer, const GraphOriginalImage& to, IntPoint at, const BaseImage& picture,
                 const BaseImage* alphaPicture, const IntRect& from);

// Copies what was drawn into a multisampled target to its texture.
void ResolveMultiSample(Renderer& renderer, const GraphTextureEntry& entry);

// The target's depth buffer as a texture that shaders can read; for a multisampled target, a resolved copy.
// May be null.
SharedTexture ReadableDepthOf(Renderer& renderer, const GraphTextureEntry& entry);

// The piece of a drawn part of an image that lies in one texture.
struct GraphDrawTile {
    struct Axis {
        double from, to;              // in pixels from the upper left corner of the drawn part
        double firstTexel, lastTexel; // the places in the texture at `from` and `to`
    };

    const GraphTextureEntry* entry;
    Axis x, y;
};

template <class Visit>
void ForEachDrawTile(const GraphOriginalImage& image, const IntRect& source, const Visit& visit) {
    const auto axis = [](int from, int to, int sourceStart, int textureStart) {
        return GraphDrawTile::Axis{double(from - sourceStart), double(to - sourceStart),
                                   double(from - textureStart), double(to - textureStart)};
    };
    const auto entries = EntriesOf(image);
    for (const GraphTextureEntry& entry : entries) {
        const IntRect share = entries.size() == 1 ? source : ClipRect(source, entry.part);
        if (share.IsEmpty()) continue;
        visit(GraphDrawTile{&entry, axis(share.left, share.right, source.left, entry.part.left),
                            axis(share.top, share.bottom, source.top, entry.part.top)});
    }
}

} // namespace ReRuv::D3D9
