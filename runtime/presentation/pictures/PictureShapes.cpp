/*
 * Turns a shape name into three numbers in the picture and later draws the shape from these
 * numbers alone. ReadShape sets kind, parameter and filling; DrawShape never looks at the name.
 * Since a save holds the same three numbers, a loaded shape can be drawn without reading its name
 * again. Positions are in game pixels until they are multiplied by the scale for drawing.
 */
#include "runtime/presentation/pictures/PictureShapes.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/ScreenColor.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"

#include <cstdlib>

namespace Tarnel {

namespace {

constexpr size_t GradientLength = 15; // "<GRADX-123-456>"

struct ShapeName {
    std::string_view start;
    PictureShape shape;
    bool canBeFrame; // the outline alone, when the name says "FRAME" somewhere
};
// ReadTriangle uses ShapeTriangle as an index into this table, so the triangle's row must stay at
// that place.
constexpr ShapeName ShapeNames[] = {{"<SQUARE>", ShapeSquare, true},    {"<LINE>", ShapeLine, false},
                                    {"<CIRCLE>", ShapeCircle, true},    {"<TRI-", ShapeTriangle, true},
                                    {"<GRADX-", ShapeGradientX, false}, {"<GRADY-", ShapeGradientY, false}};

// Same order as Directions in ReadTriangle: "<TRI-RIGHT>" is found at index 2 and stored as 3. The
// numbers go into saves, so they must not change.
enum TriangleDirection { PointsDown = 1, PointsLeft, PointsRight, PointsUp };

void ReadTriangle(Picture& picture, std::string_view name) {
    constexpr std::string_view Directions[] = {"DOWN>", "LEFT>", "RIGHT>", "UP>"};
    const std::string_view direction = name.substr(ShapeNames[ShapeTriangle].start.size());
    for (int i = 0; i < 4; ++i)
        if (direction.starts_with(Directions[i])) {
            picture.shapeParam = PointsDown + i;
            return;
        }
    ShowRuntimeError(
        GetMessageText("[ピクチャ表示] <TRI-?\?\?>で入力可能な?\?\?は DOWN,LEFT,RIGHT,UP のみです"), name,
        ExecutionPointText());
}

// Fades from the first colour to the second. `shapeParam` has three digits for each.
void DrawGradient(const Picture& p, const PictureRectangle& r, int scale) {
    const bool across = p.shapeKind == ShapeGradientX;
    const int first = across ? r.left : r.top, last = across ? r.right : r.bottom;
    const int64_t steps = std::abs(int64_t(last) - first);
    std::array<int, 6> levels;
    // Takes the digits from the back: 123456 puts 6 * 29 = 174 in the last level and 29 in the
    // first. A 9 would give 261 and is held at 255. Leading zeros lost in the number come back as
    // level 0.
    for (int i = 5, digits = p.shapeParam; i >= 0; --i, digits /= 10)
        levels[size_t(i)] = std::clamp(digits % 10 * 29, 0, 255);
    const auto colourAt = [&](int place) {
        // Counts from the first edge, also when mirrored: from 100 down to 0, place 99 is step 0
        // and place 0 is step 99.
        const int64_t step = first < last ? place - first : first - 1 - place;
        const auto level = [&](size_t channel) {
            const int from = levels[channel], to = levels[channel + 3];
            // With 100 steps from 255 to 0, step 50 gives 255 - 127 = 128. An empty rectangle has
            // 0 steps, but then the loop below never asks for a colour.
            return int(from - (from - to) * step / steps);
        };
        return ReRuv::GetScreenColorValue(level(0), level(1), level(2));
    };

    const ReRuv::IntRect seen = ReRuv::GetDrawArea();
    // Nothing is computed beyond the draw area. Its edge is divided by the scale to get game
    // pixels, and the 1 covers a pixel that is cut by the edge.
    const int end = std::min(std::max(first, last), (across ? seen.right : seen.bottom) / scale + 1);
    for (int low = std::max(std::min(first, last), 0), high; low < end; low = high) {
        const uint32_t colour = colourAt(low);
        // Neighbours of equal colour are joined into one box, which saves many draw calls in wide,
        // slow fades. `high` is the first place that no longer belongs.
        for (high = low + 1; high < end && colourAt(high) == colour;) ++high;
        if (across)
            ReRuv::DrawBoxPrimitive(low * scale, r.top * scale, high * scale, r.bottom * scale, colour, true);
        else
            ReRuv::DrawBoxPrimitive(r.left * scale, low * scale, r.right * scale, high * scale, colour, true);
    }
}

} // namespace

bool ReadShape(Picture& picture, std::string_view name) {
    for (const auto& [start, shape, canBeFrame] : ShapeNames) {
        const bool isGradient = shape == ShapeGradientX || shape == ShapeGradientY;
        // A gradient of another length matches no row and ends in the report below, so the fixed
        // digit places further down are sure to exist.
        if (!name.starts_with(start) || (isGradient && name.size() != GradientLength)) continue;
        picture.shapeKind = shape;
        picture.shapeFilled = !canBeFrame || name.find("FRAME") == std::string_view::npos;
        if (shape == ShapeTriangle) ReadTriangle(picture, name);
        if (isGradient)
            picture.shapeParam =
                ReRuv::ParseDecimal(std::string(name.substr(7, 3)) + std::string(name.substr(11, 3)));
        return true;
    }
    ShowRuntimeError(std::string(GetMessageText("[ピクチャ表示]対応する図形モードがありません　＞　")) +
                         "FileName",
                     GetMessageText("選択例一覧=>[<SQUARE><LINE><TRI-?\?>(?\?=UP/DOWN/LEFT/RIGHT) "
                                    "<CIRCLE><GRADX-999-000><GRADY-911-119>]"),
                     ExecutionPointText());
    return false;
}

// A mirrored rectangle is allowed: the radii of the circle are made positive, and the tip of a
// triangle turns to the opposite side with the edges.
void DrawShape(const Picture& p, const PictureRectangle& r, int scale) {
    const int x1 = r.left * scale, y1 = r.top * scale, x2 = r.right * scale, y2 = r.bottom * scale;
    const int middleX = (x1 + x2) / 2, middleY = (y1 + y2) / 2;
    const bool filled = p.shapeFilled != 0;
    const uint32_t white = ReRuv::GetScreenColorValue(255, 255, 255);
    const auto triangle = [&](int ax, int ay, int bx, int by, int cx, int cy) {
        ReRuv::DrawTrianglePrimitive(ax, ay, bx, by, cx, cy, white, filled);
    };
    switch (p.shapeKind) {
    case ShapeSquare: ReRuv::DrawBoxPrimitive(x1, y1, x2, y2, white, filled); break;
    case ShapeLine: ReRuv::DrawLinePrimitive(x1, y1, x2, y2, white, p.shapeFilled); break;
    case ShapeCircle:
        ReRuv::DrawOvalPrimitive(middleX, middleY, std::abs(x2 - x1) / 2, std::abs(y2 - y1) / 2, white,
                                 filled);
        break;
    case ShapeTriangle:
        switch (p.shapeParam) {
        case PointsDown: triangle(x1, y1, x2, y1, middleX, y2); break;
        case PointsLeft: triangle(x2, y1, x2, y2, x1, middleY); break;
        case PointsRight: triangle(x1, y1, x1, y2, x2, middleY); break;
        case PointsUp: triangle(x1, y2, x2, y2, middleX, y1); break;
        }
        break;
    case ShapeGradientX:
    case ShapeGradientY: DrawGradient(p, r, scale); break;
    }
}

} // namespace Tarnel
