// Shows and moves of one picture. Each goes on from where the picture is shown at that moment.
#include "library/core/Math.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/Graphs.h"
#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/images/ImageCut.h"
#include "runtime/presentation/pictures/PictureImages.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/pictures/PicturePlace.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/DebugText.h"
#include "runtime/shell/GameGlobals.h"
#include "runtime/shell/RuntimeError.h"

#include <numeric>

namespace Tarnel {

namespace {

using Kind = WaitingPictureCommand::Kind;

constexpr int CellLimit = 10000, GraphLimit = 32000;
constexpr int PlainCornersVersion = 312; // from this data version on four-corner shows know no zoom and angle

template <class Command>
bool WaitsForDelay(Picture& picture, Kind kind, const Command& command, int traceKind) {
    if (command.delay < 1) return false;
    Command later = command;
    later.delay = 0;
    picture.delayed.push_back(
        {command.delay, kind, std::move(later), TracePictureCommand(picture.number, traceKind)});
    return true;
}

void CountDown(Picture& picture) {
    picture.framesLeft = std::max(picture.framesLeft - Game().values.frameFactor, -1);
}

int32_t Whole(double value) { return ReRuv::TruncateToInt(value); }

// What is shown now becomes the start of the next transition.
void StartFromShown(Picture& p, bool alsoOpacity) {
    p.startX = Whole(p.Shown(p.x, p.startX));
    p.startY = Whole(p.Shown(p.y, p.startY));
    for (int i = 0; i < 4; ++i) {
        p.startCornerX[i] = Whole(p.Shown(p.cornerX[i], p.startCornerX[i]));
        p.startCornerY[i] = Whole(p.Shown(p.cornerY[i], p.startCornerY[i]));
    }
    p.startZoomX = p.Shown(p.zoomX, p.startZoomX);
    p.startZoomY = p.Shown(p.zoomY, p.startZoomY);
    p.startAngle = p.Shown(p.angle, p.startAngle);
    if (alsoOpacity || p.framesLeft <= 0) p.startOpacity = p.Shown(p.opacity, p.startOpacity);
    p.startToneR = p.Shown(p.toneR, p.startToneR);
    p.startToneG = p.Shown(p.toneG, p.startToneG);
    p.startToneB = p.Shown(p.toneB, p.startToneB);
    p.previousAnchor = p.anchor;
}

// The target of a place: from the start on when it is relative.
void SetPlace(Picture& p, int x, int y, bool relative) {
    p.x = x + (relative ? p.startX : 0);
    p.y = y + (relative ? p.startY : 0);
    if (!p.fourCorner) return;

    // The corners keep their shape; their middle comes to the place.
    auto middle = [](const std::array<double, 4>& starts) {
        return Whole(std::accumulate(starts.begin(), starts.end(), 0.0) * 0.25);
    };
    const int dx = relative ? x : x - middle(p.startCornerX), dy = relative ? y : y - middle(p.startCornerY);
    for (int i = 0; i < 4; ++i) {
        p.cornerX[i] = p.startCornerX[i] + dx;
        p.cornerY[i] = p.startCornerY[i] + dy;
    }
}

void SetCorners(Picture& p, const PictureCorners& corners, bool relative) {
    for (int i = 0; i < 4; ++i) {
        p.cornerX[i] = corners.x[i] + (relative ? p.startCornerX[i] : 0);
        p.cornerY[i] = corners.y[i] + (relative ? p.startCornerY[i] : 0);
    }
}

void CornersFromRectangle(Picture& p, double left, double top, double right, double bottom) {
    p.startCornerX = p.cornerX = {left, right, left, right};
    p.startCornerY = p.cornerY = {top, top, bottom, bottom};
}

void SetColour(Picture& p, int32_t colour) {
    if (colour & KeepColour) return;
    const auto tone = ColourTone(colour);
    p.toneR = tone[0], p.toneG = tone[1], p.toneB = tone[2];
}

// What shows and moves have in common.
template <class Command>
void SetTargets(Picture& p, const Command& command, int blendCode) {
    if (command.pattern != KeepValue) p.pattern = command.pattern;
    if (command.opacity != KeepValue) p.opacity = command.opacity;
    if (blendCode != KeepBlend) p.blendMode = blendCode;
    if (command.angle != KeepValue) p.angle = command.angle;
    SetColour(p, command.colour);
}

bool PatternExists(const Picture& p) {
    if (p.cellGraphs.empty() || p.pattern <= std::ssize(p.cellGraphs)) return true;
    ShowRuntimeError(
        ReRuv::FormatText(
            GetMessageText("ｴﾗｰ【ピクチャ】パターン番号が大きすぎます！ >ID%d パターン%d(Max%d)"), p.number,
            p.pattern, p.cellGraphs.size()),
        GetMessageText("※ディレイが設定されていた場合は、↓の位置とは異なります"), ExecutionPointText());
    return false;
}

void StartTransition(Picture& p, int frames) {
    p.effectOffsetX = p.effectOffsetY = 0;
    p.framesLeft = p.framesTotal = frames;
}

// ---- Shows ----

void BecomeShown(Picture& p) {
    RemoveImageFilters(p);
    p.erasing = p.removed = p.noImage = p.isText = p.isSized = 0;
    p.shapeKind = NoShape;
    p.shapeFilled = 1;
    p.captureKind = -1;
    p.cutActive = 0;
    p.nearestSampling = Game().state.pictureValue123;
}

bool HasRoomForCells(const Picture& p, PictureShow& show) {
    const int64_t cells = int64_t(std::max(show.columns, 1)) * std::max(show.rows, 1);
    if ((show.columns < 1 || show.rows < 1) && Game().values.testPlayFlag)
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("[ﾃｽﾄ時専用ｴﾗｰ] ﾋﾟｸﾁｬ %d が分割数(ｻｲｽﾞ)0以下です！ > 横%d 縦%d"),
                              p.number, show.columns, show.rows),
            GetMessageText("ディレイを使用していた場合は↓と位置が変わることがあります"),
            ExecutionPointText());
    show.columns = std::max(show.columns, 1), show.rows = std::max(show.rows, 1);
    if (cells >= CellLimit) {
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("【エラー】ﾋﾟｸﾁｬ %d の分割数が10000個以上です！ > 横%d 縦%d"),
                              p.number, show.columns, show.rows),
            GetMessageText("このピクチャは表示されません。分割数は1万個以内にしてください！"),
            ExecutionPointText());
        return false;
    }
    if (ReRuv::GetGraphHandleCount() + cells >= GraphLimit) {
        ShowRuntimeError(
            GetMessageText(
                "総スプライト数が32000を超えました！　これ以上は正常に表示されません。表示中のピクチャや、"
                "ピクチャの分割数を減らしてください"),
            ExecutionPointText());
        return false;
    }
    return true;
}

// Places on the map are kept as such; a relative one already counts from a place on the map.
void LinkToMap(Picture& p, PictureShow& show) {
    const bool onMap = show.flags & ShowOnMap;
    int sign = 0;
    if (onMap && !(show.relative && p.scrollLinked)) sign = 1;
    if (!onMap && p.scrollLinked && show.relative) sign = -1;
    p.scrollLinked = onMap;

    const int dx = sign * (Game().map.viewX / 4), dy = sign * (Game().map.viewY / 4);
    show.x += dx, show.y += dy;
    for (int& x : show.corners.x) x += dx;
    for (int& y : show.corners.y) y += dy;
}

bool ReadShape(Picture& p, std::string_view name) {
    struct Keyword {
        std::string_view start;
        PictureShape shape;
        bool canBeFrame;
    };
    constexpr Keyword Keywords[] = {{"<SQUARE>", ShapeSquare, true},    {"<LINE>", ShapeLine, false},
                                    {"<CIRCLE>", ShapeCircle, true},    {"<TRI-", ShapeTriangle, true},
                                    {"<GRADX-", ShapeGradientX, false}, {"<GRADY-", ShapeGradientY, false}};
    constexpr std::string_view Directions[] = {"DOWN>", "LEFT>", "RIGHT>", "UP>"};
    constexpr size_t GradientLength = 15; // "<GRADX-123-456>"

    for (const auto& [start, shape, canBeFrame] : Keywords) {
        const bool isGradient = shape == ShapeGradientX || shape == ShapeGradientY;
        if (!name.starts_with(start) || (isGradient && name.size() != GradientLength)) continue;
        p.shapeKind = shape;
        if (canBeFrame && name.find("FRAME") != std::string_view::npos) p.shapeFilled = 0;
        if (isGradient)
            p.shapeParam =
                ReRuv::ParseDecimal(std::string(name.substr(7, 3)) + std::string(name.substr(11, 3)));
        if (shape != ShapeTriangle) return true;

        for (int i = 0; i < 4; ++i)
            if (name.substr(start.size()).starts_with(Directions[i])) {
                p.shapeParam = i + 1;
                return true;
            }
        ShowRuntimeError(
            GetMessageText("[ピクチャ表示] <TRI-?\?\?>で入力可能な?\?\?は DOWN,LEFT,RIGHT,UP のみです"), name,
            ExecutionPointText());
        return true;
    }
    ShowRuntimeError(std::string(GetMessageText("[ピクチャ表示]対応する図形モードがありません　＞　")) +
                         "FileName",
                     GetMessageText("選択例一覧=>[<SQUARE><LINE><TRI-?\?>(?\?=UP/DOWN/LEFT/RIGHT) "
                                    "<CIRCLE><GRADX-999-000><GRADY-911-119>]"),
                     ExecutionPointText());
    return false;
}

bool LoadSized(Picture& p, const PictureShow& show) {
    p.fourCorner = 0;
    p.isSized = 1;
    const bool ready =
        show.source.starts_with("<") ? ReadShape(p, show.source) : LoadPictureImage(p, 3, 3, show.source);
    p.columns = show.columns, p.rows = show.rows;
    return ready;
}

void LimitCut(Picture& p) {
    p.cutX = std::clamp(p.cutX, 0, std::max(p.cellWidth - 1, 0));
    p.cutY = std::clamp(p.cutY, 0, std::max(p.cellHeight - 1, 0));
    p.cutWidth = std::clamp(p.cutWidth, 0, std::max(p.cellWidth - p.cutX, 1));
    p.cutHeight = std::clamp(p.cutHeight, 0, std::max(p.cellHeight - p.cutY, 1));
    p.cellWidth = std::min(p.cellWidth, p.cutWidth);
    p.cellHeight = std::min(p.cellHeight, p.cutHeight);
}

// `source` becomes the name of what is loaded.
bool LoadPlain(Picture& p, const PictureShow& show, std::string& source) {
    if (const auto cut = TakeImageCut(source)) {
        p.cutActive = 1;
        p.cutX = cut->left, p.cutWidth = cut->width;
        p.cutY = cut->top, p.cutHeight = cut->height;
    }
    if (source.starts_with("<SCREENSHOT>")) {
        p.captureKind = 2;
        ScreenImages& images = Game().windows.images;
        images.Request(ScreenCapture::Screen);
        if (images.CaptureScreen(ScreenCapture::Screen)) Game().graphics.ReleaseCachedImage(source);
    }
    const bool loaded = LoadPictureImage(p, show.columns, show.rows, source);
    if (loaded && p.cutActive) LimitCut(p);
    return loaded || p.captureKind == 2;
}

void StartMovie(Picture& p) {
    ReRuv::PlayGraphMovie(p.graph, 1);
    if (!p.isMovie) return;
    ReRuv::SeekGraphMovie(p.graph, 0);
    p.movieLoop =
        p.sourceName.find("_loop.") != std::string::npos || p.sourceName.find("_LOOP.") != std::string::npos;
    p.moviePosition = 0;
    p.moviePlaying = 1;
    p.movieVolume = p.movieSpeed = 100;
    p.movieResync = 1;
}

// The cache keeps the image as long as a picture claims it.
void ClaimImage(Picture& p, const std::string& source) {
    GraphicCache& cache = Game().graphics;
    if (p.sourceName != source) cache.OfferForPurge(p.sourceName, p.number);
    p.sourceName = source;
    cache.KeepCachedImage(source);
}

// A picture that showed nothing before fades in where it is.
void StartAtTargets(Picture& p, const PictureShow& show) {
    p.startX = show.x, p.startY = show.y;
    for (int i = 0; i < 4; ++i) {
        p.startCornerX[i] = show.corners.x[i];
        p.startCornerY[i] = show.corners.y[i];
    }
    p.startAngle = show.angle == KeepValue ? 0 : p.angle;
    p.startOpacity = 0;
    p.startZoomX = p.zoomX, p.startZoomY = p.zoomY;
    if (!(show.colour & KeepColour)) p.startToneR = p.toneR, p.startToneG = p.toneG, p.startToneB = p.toneB;
}

// When the anchor changes, the point that is shown must not jump.
void CorrectAnchor(Picture& p, int newAnchor) {
    const auto before = AnchorOffset(p.anchor, p.cellWidth, p.cellHeight);
    const auto after = AnchorOffset(newAnchor, p.cellWidth, p.cellHeight);
    p.startX -= Whole(float(before.x - after.x) * float(p.startZoomX) / 100.0f);
    p.startY -= Whole(float(before.y - after.y) * float(p.startZoomY) / 100.0f);
}

void SettleSizes(Picture& p) {
    p.previousAnchor = p.anchor;
    p.previousCellWidth = p.cellWidth;
    p.previousCellHeight = p.cellHeight;
}

} // namespace

void Picture::ShowShape(const PictureShow& given, bool sized) {
    if (WaitsForDelay(*this, sized ? Kind::ShowSized : Kind::Show, given, 0)) return;
    PictureShow show = given;
    std::string source = show.source;
    BecomeShown(*this);
    removed = !sized && !HasRoomForCells(*this, show);
    if (removed) return;
    LinkToMap(*this, show);
    edgeTile = (show.flags & ShowTiledEdge) != 0;

    const bool showedImage = graph != 0;
    removed = !(sized ? LoadSized(*this, show) : LoadPlain(*this, show, source));
    if (removed) return;
    if (sourceName != source && fourCorner) { // back to a place of its own
        StartFromShown(*this, false);
        fourCorner = 0;
        x = std::accumulate(startCornerX.begin(), startCornerX.end(), 0.0) * 0.25;
        y = std::accumulate(startCornerY.begin(), startCornerY.end(), 0.0) * 0.25;
        startX = x, startY = y;
    }
    ClaimImage(*this, source);
    StartMovie(*this);

    CountDown(*this);
    StartFromShown(*this, false);
    SetPlace(*this, show.x, show.y, show.relative);
    if (showedImage && !fourCorner) CorrectAnchor(*this, show.anchor);
    SetTargets(*this, show, show.flags & 15);
    if (show.zoomX != KeepValue) zoomX = show.zoomX;
    if (show.zoomY != KeepValue) zoomY = show.zoomY;
    anchor = int16_t(show.anchor);
    if (!showedImage) StartAtTargets(*this, show);
    SettleSizes(*this);
    if (!sized && !PatternExists(*this)) return;
    StartTransition(*this, show.frames);
}

void Picture::ShowImage(const PictureShow& given) {
    if (WaitsForDelay(*this, Kind::ShowCorners, given, 0)) return;
    PictureShow show = given;
    std::string source = show.source;
    if (!fourCorner) {
        CornersFromRectangle(*this, drawnLeft, drawnTop, drawnRight, drawnBottom);
    }
    BecomeShown(*this);
    removed = !HasRoomForCells(*this, show);
    if (removed) return;
    LinkToMap(*this, show);

    const bool showedImage = graph != 0;
    removed = !LoadPlain(*this, show, source);
    if (removed) return;
    ClaimImage(*this, source);
    StartMovie(*this);

    CountDown(*this);
    StartFromShown(*this, false);
    SetCorners(*this, show.corners, show.relative);
    if (showedImage) CorrectAnchor(*this, show.anchor);
    SetTargets(*this, show, show.flags & 15);
    if (Game().basicData.DataVersion() >= PlainCornersVersion) {
        angle = 0;
        zoomX = zoomY = 100;
    } else {
        if (show.zoomX != KeepValue) zoomX = show.zoomX;
        if (show.zoomY != KeepValue) zoomY = show.zoomY;
    }
    anchor = int16_t(show.anchor);
    if (!showedImage) {
        StartAtTargets(*this, show);
        SetCorners(*this, show.corners, false);
    }
    SettleSizes(*this);
    if (!PatternExists(*this)) return;
    fourCorner = 1;
    StartTransition(*this, show.frames);
}

void Picture::ShowText(const PictureShow& given) {
    if (WaitsForDelay(*this, Kind::ShowText, given, 0)) return;
    PictureShow show = given;
    BecomeShown(*this);
    isText = 1;
    fourCorner = 0;
    LinkToMap(*this, show);

    textBox.instant = false;
    textBox.keyResume = true;
    textBox.sourceText = show.source;
    textBox.lastText.clear(); // types it anew even when it is the same
    textBox.nearestSampling = nearestSampling;
    textBox.typingSpeed = Game().state.textValue11;

    Game().graphics.OfferForPurge(sourceName, number);
    sourceName.clear();
    graph = 0;
    CountDown(*this);
    StartFromShown(*this, false);
    SetPlace(*this, show.x, show.y, show.relative);
    SetTargets(*this, show, show.flags & 15);
    if (show.zoomX != KeepValue) zoomX = show.zoomX;
    if (show.zoomY != KeepValue) zoomY = show.zoomY;
    anchor = int16_t(show.anchor);
    StartAtTargets(*this, show);
    startAngle = angle;

    textBox.MeasureText(cellWidth, cellHeight);
    SettleSizes(*this);
    StartTransition(*this, show.frames);
}

// ---- Moves ----

void Picture::Move(const PictureMove& move) {
    if (WaitsForDelay(*this, Kind::Move, move, 1)) return;
    CountDown(*this);
    StartFromShown(*this, !fourCorner);
    SetPlace(*this, move.x, move.y, move.relative);
    SetTargets(*this, move, move.blendCode);
    if (move.zoomX != KeepValue && move.zoomY != KeepValue) zoomX = move.zoomX, zoomY = move.zoomY;
    if (isText)
        textBox.MeasureText(cellWidth, cellHeight);
    else if (!isSized && !PatternExists(*this))
        return;
    framesLeft = framesTotal = move.frames;
}

void Picture::MoveExtended(const PictureMove& move) {
    if (WaitsForDelay(*this, Kind::MoveCorners, move, 1)) return;
    if (isText || isSized) { // can't be bent
        PictureMove plain = move;
        plain.x = move.corners.x[0], plain.y = move.corners.y[0];
        return Move(plain);
    }
    if (!fourCorner) {
        const PictureRectangle shown = ShownRectangle(*this);
        CornersFromRectangle(*this, shown.left, shown.top, shown.right, shown.bottom);
    }
    CountDown(*this);
    StartFromShown(*this, false);
    SetCorners(*this, move.corners, move.relative);
    SetTargets(*this, move, move.blendCode);
    if (move.zoomX != KeepValue && move.zoomY != KeepValue) zoomX = move.zoomX, zoomY = move.zoomY;
    if (!PatternExists(*this)) return;
    framesLeft = framesTotal = move.frames;
    fourCorner = 1;
}

} // namespace Tarnel
