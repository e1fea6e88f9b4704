// Circles and ovals.
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/RowRuns.h"
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SoftwareDraw.h"

namespace ReRuv {
namespace {

void PaintRound(SoftwareTarget to, const Oval& oval, uint32_t color, bool shiftX, bool shiftY) {
    // The division by 256 means that, under a bright colour other than white, a 32-bit channel of
    // 255 with factor 255 becomes 254.
    const RowPainter painter(to, BrightenColor(to, color, 256));
    // Without a blend function, `PaintSolid` would call a null pointer.
    if (painter.DrawsNothing()) return;
    const auto paint = [&](int x, int y, int count) { painter.PaintSolid(x, y, count); };
    WalkRound(oval, painter.Area(), paint, shiftX, shiftY);
}

} // namespace

void MemImgCircle(SoftwareTarget to, int centerX, int centerY, int radius, uint32_t color, bool filled,
                  bool shiftX, bool shiftY) {
    // A negative radius draws nothing, while 0 still goes on to `WalkRound`.
    if (radius >= 0)
        PaintRound(to, {centerX, centerY, radius, radius, 1, filled, true}, color, shiftX, shiftY);
}

void MemImgOval(SoftwareTarget to, int centerX, int centerY, int radiusX, int radiusY, uint32_t color,
                bool filled, bool shiftX, bool shiftY) {
    // The last member is left at its default here, unlike in `MemImgCircle`.
    PaintRound(to, {centerX, centerY, radiusX, radiusY, 1, filled}, color, shiftX, shiftY);
}

} // namespace ReRuv
