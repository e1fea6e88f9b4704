/*
 * Computes where text, frame and cursor lines of the choice window go, from position, content size
 * and data version. From version 230 on the margins are settings and `x` is the left edge of the
 * text; before that, fixed insets and a table by tile size apply, and `x` is the reference for the
 * old offsets.
 */
#include "runtime/presentation/message/ChoiceLayout.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Game pixels that layouts before data version 230 add to each edge. They differ by tile size: see `Old`.
struct OldMeasures {
    int lineLeft, lineRight, lineTop;
    int frameLeft, frameRight;
    int frameBottom, frameBottom228; // for data versions below 228, and from 228 on
};

// Tiles of 16, 32, 40 and 48 pixels.
constexpr OldMeasures ByTileRank[] = {
    {-3, -9, 1, -1, -8, -10, -10},
    {-8, 3, 0, 0, 3, 2, 2},
    {-8, 13, 0, 0, 13, 2, 8},
    {-13, 21, 0, 0, 16, 12, 12},
};

// Sizes other than 32, 40 and 48 use the row for 16.
const OldMeasures& Old(int chipSize) {
    return ByTileRank[chipSize == 48 ? 3 : chipSize == 40 ? 2 : chipSize == 32 ? 1 : 0];
}

constexpr int FirstVersionWithMargins = 230;

} // namespace

int ChoiceLayout::ContentMargin() const { return dataVersion < FirstVersionWithMargins ? 26 : 0; }

// Multiplied by the screen scale, unlike the rectangles of `Frame` and `Line`.
ReRuv::PointF ChoiceLayout::TextPlace() const {
    // Tiles of 32 give 12 + 2 = 14 pixels.
    const int inset = chipSize * 4 / 10 + 2;
    if (dataVersion < FirstVersionWithMargins)
        return {double((x + inset) * screenScale), double((y + inset) * screenScale)};
    return {double(x * screenScale), double((y + marginY) * screenScale)};
}

ReRuv::IntRect ChoiceLayout::Frame() const {
    // The margin grows the frame to both sides but only downwards: `y` is already its top edge, so
    // both vertical margins are added at the bottom.
    if (dataVersion >= FirstVersionWithMargins)
        return {x - marginX, y, x + width + marginX, y + height + 2 * marginY};
    const OldMeasures& old = Old(chipSize);
    return {x + old.frameLeft, y, x + width + old.frameRight,
            y + height + (dataVersion < 228 ? old.frameBottom : old.frameBottom228)};
}

ReRuv::IntRect ChoiceLayout::Line(int top, int lineHeight) const {
    if (dataVersion >= FirstVersionWithMargins) {
        // At scale 2 this is 2 beside and 1 above, at scale 1 it is 4 and 3. A smaller margin
        // keeps the cursor inside the frame's sides.
        const int beside = std::min(marginX, 4) / screenScale, above = 3 / screenScale;
        return {x - beside, y + marginY + top - above, x + width + beside,
                y + marginY + top + lineHeight + above};
    }
    const OldMeasures& old = Old(chipSize);
    const int inset = chipSize * 4 / 10;
    // With tiles of 32 the left edge is x + 12 + 6 - 8, so x + 10, and the right edge x + width -
    // 12 + 3.
    return {x + inset + chipSize * 2 / 10 + old.lineLeft, y + inset + top + old.lineTop,
            x + width - inset + old.lineRight, y + inset + 3 + top + lineHeight};
}

} // namespace Tarnel
