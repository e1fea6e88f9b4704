/*
 * Turns a thick outline into spans by walking two thin outlines, one grown outwards and one shrunk
 * inwards. `MeasureRows` notes how far each outline lies from the middle column in every row of
 * the area, and `BuildRingRows` mirrors those distances into one or two clipped spans per row.
 */
#include "library/graphics/RingRows.h"

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/RoundWalks.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Calls `visit`(across, down) with the distances from the middle of the points of a quarter of the outline.
template <class Visit>
void WalkQuarter(int64_t radiusX, int64_t radiusY, bool circle, const Visit& visit) {
    if (circle) {
        // The walk covers an eighth, and swapping its distances gives the other eighth of the
        // quarter.
        for (CircleWalk walk(radiusX); !walk.IsOver(); walk.Step()) {
            visit(walk.along, walk.aside);
            visit(walk.aside, walk.along);
        }
        return;
    }
    const bool isWide = radiusX >= radiusY;
    // `OvalWalk` expects the long radius first, so a tall oval is walked on its side and its
    // distances are swapped back.
    for (OvalWalk walk(std::max(radiusX, radiusY), std::min(radiusX, radiusY)); walk.along >= 0; walk.Step())
        isWide ? visit(walk.along, walk.aside) : visit(walk.aside, walk.along);
}

struct RingRow { // distances from the middle column; -1 where the outline doesn't reach this row
    int64_t outer = -1, inner = -1;
};

std::vector<RingRow> MeasureRows(const Oval& oval, const IntRect& area) {
    std::vector<RingRow> rows(size_t(area.Height()));
    const auto walk = [&](int64_t growth, const auto& note) {
        const int64_t radiusX = oval.radiusX + growth, radiusY = oval.radiusY + growth;
        // An outline that is skipped leaves its -1 in the rows. For the inner one that means no
        // hole, so the ring comes out filled.
        if (std::min(radiusX, radiusY) < 1 || std::max(radiusX, radiusY) > LongestRadius) return;
        WalkQuarter(radiusX, radiusY, oval.circle, [&](int64_t across, int64_t down) {
            for (const int64_t y : {oval.y - down, oval.y + down})
                if (y >= area.top && y < area.bottom) note(rows[size_t(y - area.top)], across);
        });
    };
    // The two growths add up to the thickness whether it is odd or even. With radius 10, thickness
    // 4 gives radii 12 and 9, and thickness 5 gives 12 and 8, both ends included. A row can be
    // visited several times, so the farthest outer point is kept.
    walk(oval.thickness / 2, [](RingRow& row, int64_t across) { row.outer = std::max(row.outer, across); });
    // Here the nearest point is kept, so that flat parts of the inner outline belong to the ring.
    walk(-(oval.thickness - 1) / 2, [](RingRow& row, int64_t across) {
        if (row.inner == -1 || across < row.inner) row.inner = across;
    });
    return rows;
}

} // namespace

std::vector<IntRect> BuildRingRows(const Oval& oval, const IntRect& area) {
    std::vector<IntRect> spans;
    if (area.IsEmpty()) return spans;
    int y = area.top;
    const auto add = [&](int64_t first, int64_t last) {
        const IntRect span =
            ClipRect({ClampToInt(oval.x + first), y, ClampToInt(oval.x + last + 1), y + 1}, area);
        if (!span.IsEmpty()) spans.push_back(span);
    };
    for (const auto& [outer, inner] : MeasureRows(oval, area)) {
        // An inner distance of 0 also takes the single span, or the middle column would be covered
        // twice. With x 50, outer 12 and inner 9, the spans cover columns 38 to 41 and 59 to 62.
        if (inner > 0) {
            add(-outer, -inner);
            add(inner, outer);
        } else {
            add(-outer, outer);
        }
        ++y;
    }
    return spans;
}

} // namespace ReRuv
