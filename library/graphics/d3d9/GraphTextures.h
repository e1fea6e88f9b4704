// The textures behind an image. One is enough unless the image is larger than the card allows.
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
    IntRect part; // of the image; it begins at the texture's corner, and the texture may be larger
    SharedTexture texture;
    SharedTexture multisample, depth; // of render targets that have asked for them

    IntSize TextureSize() const { return SizeOf(*texture); }
    Platform::Surface DrawSurface(int face = 0, int level = 0) const; // what draws land in
};

struct GraphTextures : BackendImage {
    std::vector<GraphTextureEntry> entries; // row by row

    ~GraphTextures() override; // also on a loading thread
};

inline std::span<const GraphTextureEntry> EntriesOf(const GraphOriginalImage& image) {
    return static_cast<const GraphTextures&>(*image.device).entries;
}
const GraphTextureEntry& FirstEntry(const GraphOriginalImage& image, const IntRect& source); // that it meets

// Null, with a line in the log, when the card can't have it. A render target is always one texture.
std::unique_ptr<GraphTextures> CreateTextures(const Device& device, const GraphOriginalImage& image);

// Whether packed blocks of this kind must be unpacked for the image.
bool CheckConversion(const GraphOriginalImage& image, int kind);

// Converts the pixels, and makes the smaller levels that the picture doesn't bring. Packed blocks go only as
// a whole, and only into a texture of their kind. A loading thread does the converting itself.
bool UploadImage(Renderer& renderer, const GraphOriginalImage& to, IntPoint at, const BaseImage& picture,
                 const BaseImage* alphaPicture, const IntRect& from);

// Lets a multisampled target's texture show what was drawn.
void ResolveMultiSample(Renderer& renderer, const GraphTextureEntry& entry);

// Its depth buffer in a form that shaders can read, which that of a multisampled target is not. May be null.
SharedTexture ReadableDepthOf(Renderer& renderer, const GraphTextureEntry& entry);

// The share of a drawn part of an image that lies in one texture.
struct GraphDrawTile {
    struct Axis {
        double from, to;              // counted from the drawn part's corner
        double firstTexel, lastTexel; // what lies at those two places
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
