// Where the choice window and its lines stand, in game pixels. Games keep the layout of the editor that they
// were made with.
#pragma once

#include "library/core/GraphicsTypes.h"

namespace Tarnel {

struct ChoiceLayout {
    int dataVersion = 0, chipSize = 32, screenScale = 1;
    int marginX = 14, marginY = 14; // around the lines, from data version 230 on
    int x = 0, y = 0;               // upper left corner of the window
    int width = 0, height = 0;      // size of the window's content

    int ContentMargin() const; // pixels that older layouts add to the size of the text
    ReRuv::PointF TextPlace() const;
    ReRuv::IntRect Frame() const;
    // The cursor on a line. The mouse picks a line inside the same rectangle.
    ReRuv::IntRect Line(int top, int lineHeight) const;
};

} // namespace Tarnel
