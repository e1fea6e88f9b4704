/*
 * Finds the images of the map display by name, remembers names that failed, and draws image parts
 * through a `MapProjection`. `MapImage` and `IsNewFault` share `reportedFaults`, so a name entered
 * by either one is no longer loaded. Drawing is one to one where nothing scales, and from edge to
 * edge otherwise.
 */
#include "runtime/map/MapImages.h"

#include "library/graphics/Draws.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/images/GraphicCache.h"

namespace Tarnel {

const CutGraphic* MapImage(const std::string& name, CellGrid grid) {
    if (name.empty() || Game().map.reportedFaults.contains(name)) return nullptr;
    const CutGraphic* image = Game().graphics.LoadGraphic(name, grid);
    if (image && image->graph != -1 && image->width > 0 && image->height > 0) return image;
    // From now on the name is turned away before loading, until the set is emptied.
    Game().map.reportedFaults.insert(name);
    return nullptr;
}

bool IsNewFault(std::string_view fault) { return Game().map.reportedFaults.emplace(fault).second; }

void DrawOnMap(const MapProjection& projection, const ImagePart& part, int64_t left, int64_t top, int width,
               int height) {
    const int x = projection.ScreenX(left), y = projection.ScreenY(top);
    if (projection.KeepsSize() && width == part.width && height == part.height) {
        ReRuv::DrawGraphRegion(x, y, part.x, part.y, width, height, part.graph, part.hasHoles, false, false);
        return;
    }
    // Projects the far edges, not the size. At 150% around 0, two pieces 3 wide end at 4 and 9,
    // and the second begins at 4, so no gap opens.
    const int right = projection.ScreenX(left + width), bottom = projection.ScreenY(top + height);
    if (x < right && y < bottom)
        ReRuv::DrawGraphRegionStretched(x, y, right, bottom, part.x, part.y, part.width, part.height,
                                        part.graph, part.hasHoles);
}

void DrawOnMap(const MapProjection& projection, const ImagePart& part, int64_t left, int64_t top) {
    DrawOnMap(projection, part, left, top, part.width, part.height);
}

} // namespace Tarnel
