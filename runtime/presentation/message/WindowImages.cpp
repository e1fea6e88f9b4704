#include "runtime/presentation/message/WindowImages.h"

#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/Database.h"
#include "runtime/presentation/images/GraphicCache.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Tarnel {

void WindowImage::Release() { ReRuv::DeleteGraphHandle(std::exchange(graph, -1)); }

WindowImage LoadWindowImage(WindowImageEntry entry) {
    const Database& database = Game().systemDatabase;
    WindowImage image;
    const std::string name = database.ReadDatabaseString(WindowImagesType, entry, 0);
    if (name.empty() || name == "<<ERROR>>") return image;
    if (entry != ChoiceFrame)
        image.frames = std::max(database.ReadDatabaseValue(WindowImagesType, entry, 1), 1);
    image.graph = GraphicCache::LoadOwnGraphic(name);
    ReRuv::QueryGraphSize(image.graph, &image.width, &image.height);
    image.height /= image.frames;
    return image;
}

void DrawWindowPieces(const WindowImage& image, int frame, int left, int top, int right, int bottom,
                      int scale) {
    const int width = image.width / 3, height = image.height / 3;
    const std::array x = {left, left + width * scale, right - width * scale, right};
    const std::array y = {top, top + height * scale, bottom - height * scale, bottom};
    for (size_t row = 0; row < 3; ++row)
        for (size_t column = 0; column < 3; ++column)
            ReRuv::DrawGraphRegionStretched(x[column], y[row], x[column + 1], y[row + 1], int(column) * width,
                                            frame * image.height + int(row) * height, width, height,
                                            image.graph, true);
}

} // namespace Tarnel
