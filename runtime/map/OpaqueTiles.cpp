#include "runtime/map/OpaqueTiles.h"

#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/image/BaseImage.h"
#include "runtime/map/MapImages.h"

#include <cstring>

namespace Tarnel {

namespace {

// Whether any pixel is not opaque. Black counts as a hole, too: images without alpha use it as their
// transparent colour.
bool HasHoles(const ReRuv::BaseImage& image, int left, int top, int size) {
    for (int y = top; y < top + size; ++y)
        for (int x = left; x < left + size; ++x) {
            uint32_t pixel;
            std::memcpy(&pixel, image.At(x, y), sizeof pixel);
            if (pixel <= 0xFF000000) return true;
        }
    return false;
}

} // namespace

void OpaqueTiles::Look(const std::string& imageName, int tileSize) {
    if (ReRuv::IsHardwareRendering()) return; // a card blends as fast as it copies, and is slow to read from
    if (imageName == name && tileSize == size) return;
    name = imageName;
    size = tileSize;
    opaque.clear();
    const CutGraphic* image = MapImage(name);
    ReRuv::BaseImage pixels;
    if (!image || ReRuv::ReadGraphPixels(image->graph, {0, 0, image->width, image->height}, pixels) != 0)
        return;
    columns = image->width / size;
    const int rows = image->height / size;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            opaque.push_back(!HasHoles(pixels, column * size, row * size, size));
}

} // namespace Tarnel
