/*
 * Gives a picture new targets for place, corners, look and zoom, and starts the transition towards
 * them. A move first fixes what is shown at that moment as the start, then sets the targets, and
 * sets the frame counters last. That order matters: the shown values come from the old targets and
 * counters, and relative targets count from the new start. Corners are kept in the order upper
 * left, upper right, lower left, lower right.
 */
#include "library/core/Math.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/pictures/PictureMotion.h"
#include "runtime/presentation/pictures/PicturePlace.h"

#include <numeric>

namespace Tarnel {

namespace {

using Kind = WaitingPictureCommand::Kind;

void SetZooms(Picture& picture, const PictureMove& move) {
    // One kept zoom keeps both.
    if (move.zoomX == KeepValue || move.zoomY == KeepValue) return;
    picture.zoomX = move.zoomX;
    picture.zoomY = move.zoomY;
}

} // namespace

void Picture::Move(const PictureMove& move) {
    if (WaitsForDelay(*this, Kind::Move, move)) return;
    StartFromShown(*this, !fourCorner);
    SetPlace(*this, move.x, move.y, move.relative);
    SetLook(*this, move, move.blendCode);
    SetZooms(*this, move);
    if (isText)
        textBox.MeasureText(cellWidth, cellHeight);
    else if (!isSized && !PatternExists(*this))
        return;
    framesLeft = framesTotal = move.frames;
}

void Picture::MoveExtended(const PictureMove& move) {
    if (WaitsForDelay(*this, Kind::MoveCorners, move)) return;
    if (isText || isSized) { // can't be bent
        PictureMove plain = move;
        // The first corner, the upper left one, serves as the position. The delay is below 1 here,
        // so `Move` runs at once.
        plain.x = move.corners.x[0], plain.y = move.corners.y[0];
        return Move(plain);
    }
    // Start and target both become the present rectangle, so the bending begins without a jump.
    if (!fourCorner) TakeCorners(*this, Game().values.screenScale == 1 ? 0.5 : 0);
    StartFromShown(*this, false);
    SetCorners(*this, move.corners, move.relative);
    SetLook(*this, move, move.blendCode);
    SetZooms(*this, move);
    if (!PatternExists(*this)) return;
    fourCorner = 1;
    framesLeft = framesTotal = move.frames;
}

// Ends at -1: with a `frameFactor` of 2, 3 goes to 1 and then to -1.
void Picture::CountDownFrames() { framesLeft = std::max(framesLeft - Game().values.frameFactor, -1); }

// Makes the start equal to the targets, so that place, corners, zoom and angle stay the same at
// any point of the countdown. Opacity and tone are left out.
void Picture::StandStill() {
    startX = x, startY = y;
    startCornerX = cornerX, startCornerY = cornerY;
    startZoomX = zoomX, startZoomY = zoomY;
    startAngle = angle;
    previousAnchor = anchor;
    previousCellWidth = cellWidth, previousCellHeight = cellHeight;
}

void Picture::SetTone(int32_t colour) {
    if (colour & KeepColour) return;
    const auto tone = ColourTone(colour);
    toneR = tone[0], toneG = tone[1], toneB = tone[2];
}

void StartFromShown(Picture& p, bool alsoOpacity) {
    p.CountDownFrames();
    const auto whole = [&p](double target, double start) {
        return ReRuv::TruncateToInt(p.Shown(target, start));
    };
    p.startX = whole(p.x, p.startX);
    p.startY = whole(p.y, p.startY);
    for (size_t i = 0; i < 4; ++i) {
        p.startCornerX[i] = whole(p.cornerX[i], p.startCornerX[i]);
        p.startCornerY[i] = whole(p.cornerY[i], p.startCornerY[i]);
    }
    p.startZoomX = p.Shown(p.zoomX, p.startZoomX);
    p.startZoomY = p.Shown(p.zoomY, p.startZoomY);
    p.startAngle = p.Shown(p.angle, p.startAngle);
    if (alsoOpacity || p.framesLeft <= 0) p.startOpacity = p.Shown(p.opacity, p.startOpacity);
    // Erasing fades towards 0, so there is no target field for it.
    p.eraseOpacity = p.Shown(0, p.eraseOpacity);
    p.startToneR = p.Shown(p.toneR, p.startToneR);
    p.startToneG = p.Shown(p.toneG, p.startToneG);
    p.startToneB = p.Shown(p.toneB, p.startToneB);
    p.previousAnchor = p.anchor;
}

void SetPlace(Picture& p, int x, int y, bool relative) {
    if (!p.fourCorner) {
        p.x = x + (relative ? p.startX : 0);
        p.y = y + (relative ? p.startY : 0);
        return;
    }
    // The corners keep their shape; their middle comes to the place.
    const auto middle = [](const std::array<double, 4>& starts) {
        return ReRuv::TruncateToInt(std::accumulate(starts.begin(), starts.end(), 0.0) * 0.25);
    };
    // With corners at x 100, 200, 100, 200 the middle is 150. A place of 300 gives `dx` 150 and
    // corners at 250, 350, 250, 350; a relative 300 is itself the way.
    const int dx = relative ? x : x - middle(p.startCornerX), dy = relative ? y : y - middle(p.startCornerY);
    SetCorners(p, {{dx, dx, dx, dx}, {dy, dy, dy, dy}}, true);
}

void SetCorners(Picture& p, const PictureCorners& corners, bool relative) {
    for (size_t i = 0; i < 4; ++i) {
        p.cornerX[i] = corners.x[i] + (relative ? p.startCornerX[i] : 0);
        p.cornerY[i] = corners.y[i] + (relative ? p.startCornerY[i] : 0);
    }
}

bool PatternExists(const Picture& p) {
    // The highest pattern equals the number of cells: of 6 cells, 6 passes and 7 is reported. A
    // picture without cells passes, and only the upper limit is tested.
    if (p.cellGraphs.Count() == 0 || p.pattern <= p.cellGraphs.Count()) return true;
    ShowRuntimeError(
        ReRuv::FormatText(
            GetMessageText("ｴﾗｰ【ピクチャ】パターン番号が大きすぎます！ >ID%d パターン%d(Max%d)"), p.number,
            p.pattern, p.cellGraphs.Count()),
        GetMessageText("※ディレイが設定されていた場合は、↓の位置とは異なります"), ExecutionPointText());
    return false;
}

void TakeCorners(Picture& p, double rounding) {
    const auto [left, top, right, bottom] = ShownRectangle(p, rounding);
    p.startCornerX = p.cornerX = {double(left), double(right), double(left), double(right)};
    p.startCornerY = p.cornerY = {double(top), double(top), double(bottom), double(bottom)};
}

} // namespace Tarnel
