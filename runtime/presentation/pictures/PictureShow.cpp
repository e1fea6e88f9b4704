/*
 * Carries out the commands that show a picture: as an image or shape, as an image with four free
 * corners, or as text. Each command first checks for a delay, then clears the old state, converts
 * to map positions, gets its source, and sets new targets while the start values hold what was
 * shown before. A picture without an earlier image starts at its targets and fades in. The
 * transition is started last, and a source that fails to load leaves the picture removed.
 */
#include "library/core/Math.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/Graphs.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/images/ImageCut.h"
#include "runtime/presentation/images/NinePieces.h"
#include "runtime/presentation/pictures/PictureFilters.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureImages.h"
#include "runtime/presentation/pictures/PictureMotion.h"
#include "runtime/presentation/pictures/PictureShapes.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/state/MapFrame.h"
#include "runtime/presentation/state/SystemState.h"

#include <cmath>

namespace Tarnel {

namespace {

using Kind = WaitingPictureCommand::Kind;

constexpr int GraphLimit = 32000;
constexpr int PlainCornersVersion = 312; // from this data version on four-corner shows ignore zoom and angle

// Must run before the source is loaded, because loading sets the shape, capture and cut fields
// anew. It does not reset `graph` or `fourCorner` itself: the callers still ask them what was
// shown before.
void BecomeShown(Picture& p) {
    ClearEffectImage(p);
    p.erasing = p.removed = p.noImage = p.isText = p.isSized = 0;
    p.shapeKind = NoShape;
    p.shapeFilled = 1;
    p.captureKind = -1;
    p.cutActive = p.isMovie = 0;
    p.nearestSampling = Game().state.picturesUnsmoothed;
}

// Makes the position one on the map for a picture that scrolls with it. A relative position changes only when
// the picture goes from the screen to the map or back.
void LinkToMap(Picture& p, PictureShow& show) {
    const bool onMap = show.flags & ShowOnMap;
    int sign = 0;
    // Relative by 10 from screen to map at viewX 400 gives 10 + 100, so the picture moves just 10
    // on the screen. If it was already on the map, nothing is added. The old scrollLinked is
    // needed here and is overwritten only afterwards.
    if (onMap && !(show.relative && p.scrollLinked)) sign = 1;
    if (!onMap && p.scrollLinked && show.relative) sign = -1;
    p.scrollLinked = onMap;

    const int dx = sign * (Game().mapFrame.viewX / 4), dy = sign * (Game().mapFrame.viewY / 4);
    show.x += dx, show.y += dy;
    for (int& x : show.corners.x) x += dx;
    for (int& y : show.corners.y) y += dy;
}

// Sources.

bool LoadSized(Picture& p, const PictureShow& show) {
    p.fourCorner = 0;
    p.isSized = 1;
    const bool ready = show.source.starts_with("<") ? ReadShape(p, show.source)
                                                    : LoadPictureImage(p, NinePieceGrid, show.source);
    // For a sized picture these are width and height in pixels; the image itself is cut by the
    // nine-piece grid.
    p.columns = show.columns, p.rows = show.rows;
    return ready;
}

// Raises columns and rows below 1 to 1 in `show`, from which LoadPlain then takes them; the report
// about it appears only in test play. False means that the picture cannot be shown.
bool HasRoomForCells(const Picture& p, PictureShow& show) {
    if ((show.columns < 1 || show.rows < 1) && Game().values.testPlayFlag)
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("[ﾃｽﾄ時専用ｴﾗｰ] ﾋﾟｸﾁｬ %d が分割数(ｻｲｽﾞ)0以下です！ > 横%d 縦%d"),
                              p.number, show.columns, show.rows),
            GetMessageText("ディレイを使用していた場合は↓と位置が変わることがあります"),
            ExecutionPointText());
    show.columns = std::max(show.columns, 1), show.rows = std::max(show.rows, 1);

    // In 64 bits, since two large counts would overflow an int before the limit is tested.
    const int64_t cells = int64_t(show.columns) * show.rows;
    if (cells >= PictureCellLimit) {
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("【エラー】ﾋﾟｸﾁｬ %d の分割数が10000個以上です！ > 横%d 縦%d"),
                              p.number, show.columns, show.rows),
            GetMessageText("このピクチャは表示されません。分割数は1万個以内にしてください！"),
            ExecutionPointText());
        return false;
    }
    // Counts one handle for each new cell: with 31990 in use, 10 more cells are already refused.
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

// Loads an image. When its name begins with a cut (see ImageCut.h), only this part of each cell is shown.
bool LoadPlain(Picture& p, PictureShow& show) {
    if (!HasRoomForCells(p, show)) return false;
    // Comes before the other steps because a cut stands in front of the name that they examine.
    if (const auto cut = TakeImageCut(show.source)) {
        p.cutActive = 1;
        p.cutX = cut->left, p.cutWidth = cut->width;
        p.cutY = cut->top, p.cutHeight = cut->height;
    }
    if (show.source.starts_with(ScreenCaptureName)) {
        // Any value from 1 up makes RestoreImage erase the picture after loading a save.
        p.captureKind = 2;
        ScreenImages& images = Game().screenImages;
        images.Request(ScreenCapture::Screen);
        // After a new capture, the image cached under this name shows the old screen and must go
        // before the load below.
        if (images.CaptureScreen(ScreenCapture::Screen)) Game().pictureImages.ReleaseCachedImage(show.source);
    }
    return LoadPictureImage(p, {show.columns, show.rows}, show.source);
}

// The cache keeps the image as long as a picture claims it.
void ClaimImage(Picture& p, const std::string& source) {
    PictureImageCache& cache = Game().pictureImages;
    // The old name is offered only if it differs; otherwise the image about to be kept would be
    // offered, too. It has to happen before the name is overwritten.
    if (p.sourceName != source) cache.OfferForPurge(p.sourceName);
    p.sourceName = source;
    cache.KeepCachedImage(source);
}

// Places.

// Gives a four-corner picture one position again: the middle of the corners as they are shown.
void LeaveCorners(Picture& p) {
    const auto middle = [&p](const std::array<double, 4>& targets, const std::array<double, 4>& starts) {
        double sum = 0;
        for (size_t i = 0; i < 4; ++i) sum += std::trunc(p.Shown(targets[i], starts[i]));
        return sum * 0.25;
    };
    p.fourCorner = 0;
    // Start and target get the same value, so no old single position can show through: corners at
    // 0, 100, 0 and 100 give 50 for both.
    p.x = p.startX = middle(p.cornerX, p.startCornerX);
    p.y = p.startY = middle(p.cornerY, p.startCornerY);
}

// When the anchor changes, the point that is shown must not jump.
void CorrectAnchor(Picture& p, int newAnchor) {
    const auto before = AnchorOffset(p.anchor, p.cellWidth, p.cellHeight);
    const auto after = AnchorOffset(newAnchor, p.cellWidth, p.cellHeight);
    const auto way = [](int distance, double zoom) {
        return ReRuv::TruncateToInt(float(distance) * float(zoom) / 100.0f);
    };
    // Only the start moves, as the target is already meant for the new anchor. From upper left to
    // the middle of a cell 100 wide, the distance is -50, so the start goes 50 to the right at
    // zoom 100. This needs the start zoom set by StartFromShown.
    p.startX -= way(before.x - after.x, p.startZoomX);
    p.startY -= way(before.y - after.y, p.startZoomY);
}

// Steps at the end of every show.

void SetZooms(Picture& p, const PictureShow& show) {
    if (show.zoomX != KeepValue) p.zoomX = show.zoomX;
    if (show.zoomY != KeepValue) p.zoomY = show.zoomY;
}

// A picture that showed nothing before fades in where it is.
void StartAtTargets(Picture& p, const PictureShow& show) {
    p.startX = show.x, p.startY = show.y;
    p.startAngle = show.angle == KeepValue ? 0 : p.angle;
    p.startOpacity = 0;
    p.startZoomX = p.zoomX, p.startZoomY = p.zoomY;
    if (!(show.colour & KeepColour)) p.startToneR = p.toneR, p.startToneG = p.toneG, p.startToneB = p.toneB;
}

// Has to follow CorrectAnchor, which still reads the old anchor from the picture.
void SettleAnchor(Picture& p, int anchor) {
    p.anchor = p.previousAnchor = int16_t(anchor);
    p.previousCellWidth = p.cellWidth;
    p.previousCellHeight = p.cellHeight;
}

void StartTransition(Picture& p, int frames) {
    p.effectOffsetX = p.effectOffsetY = 0;
    p.framesLeft = p.framesTotal = frames;
}

} // namespace

void Picture::ShowShape(const PictureShow& given, bool sized) {
    // A waiting command is handed over as given, before LinkToMap, so no map scroll has been added
    // to it yet.
    if (WaitsForDelay(*this, sized ? Kind::ShowSized : Kind::Show, given)) return;
    PictureShow show = given;
    BecomeShown(*this);
    LinkToMap(*this, show);
    edgeTile = (show.flags & ShowTiledEdge) != 0;
    // Asked before loading, which may give the picture a new image.
    const bool showedImage = graph != 0;
    removed = !(sized ? LoadSized(*this, show) : LoadPlain(*this, show));
    if (removed) return;
    // Compares with the old name, so it must stand before ClaimImage. With the same source the
    // picture keeps its four corners, and the anchor is not corrected below.
    if (fourCorner && sourceName != show.source) LeaveCorners(*this);
    ClaimImage(*this, show.source);
    StartMovie(*this);

    // Takes the present look as the start, so it must come before the first new target.
    StartFromShown(*this, false);
    SetPlace(*this, show.x, show.y, show.relative);
    if (showedImage && !fourCorner) CorrectAnchor(*this, show.anchor);
    SetLook(*this, show, show.flags & 15);
    SetZooms(*this, show);
    if (!showedImage) StartAtTargets(*this, show);
    SettleAnchor(*this, show.anchor);
    // A plain picture starts its transition only if its pattern exists.
    if (sized || PatternExists(*this)) StartTransition(*this, show.frames);
}

void Picture::ShowImage(const PictureShow& given) {
    if (WaitsForDelay(*this, Kind::ShowCorners, given)) return;
    PictureShow show = given;
    // A picture that was not four-cornered gets corners first, so that it can move from its
    // present outline to the new one. This has to precede the load, which may change the cell
    // size.
    if (!fourCorner) TakeCorners(*this, 0);
    BecomeShown(*this);
    LinkToMap(*this, show);
    const bool showedImage = graph != 0;
    removed = !LoadPlain(*this, show);
    if (removed) return;
    ClaimImage(*this, show.source);
    StartMovie(*this);

    StartFromShown(*this, false);
    SetCorners(*this, show.corners, show.relative);
    SetLook(*this, show, show.flags & 15);
    SetZooms(*this, show);
    // Stands after SetLook and SetZooms in order to overrule the values of the command.
    if (Game().basicData.DataVersion() >= PlainCornersVersion) {
        angle = 0;
        zoomX = zoomY = 100;
    }
    if (!showedImage) {
        StartAtTargets(*this, show);
        // Without an earlier image there is nothing to be relative to, so the corners are set
        // again as absolute ones.
        SetCorners(*this, show.corners, false);
        startCornerX = cornerX, startCornerY = cornerY;
    }
    SettleAnchor(*this, show.anchor);
    // Without the pattern, neither the four-corner state nor the transition begins.
    if (!PatternExists(*this)) return;
    fourCorner = 1;
    StartTransition(*this, show.frames);
}

void Picture::ShowText(const PictureShow& given) {
    if (WaitsForDelay(*this, Kind::ShowText, given)) return;
    PictureShow show = given;
    BecomeShown(*this);
    LinkToMap(*this, show);
    isText = 1;
    fourCorner = 0;
    // A later image shown in this picture thus counts as new and fades in.
    graph = 0;
    ClaimImage(*this, {});

    textBox.instant = false;
    textBox.keyResume = true;
    textBox.sourceText = show.source;
    textBox.lastText.clear(); // so that the same text is typed anew, too
    textBox.nearestSampling = nearestSampling;
    textBox.typingSpeed = Game().state.pictureTypingSpeed;

    StartFromShown(*this, false);
    SetPlace(*this, show.x, show.y, show.relative);
    SetLook(*this, show, show.flags & 15);
    SetZooms(*this, show);
    // Unlike images, text does this at every show, even when the picture was visible before.
    StartAtTargets(*this, show);
    // StartAtTargets begins a kept angle at 0; text stands at its final angle from the start.
    startAngle = angle;
    // Must precede SettleAnchor, which records the cell size.
    textBox.MeasureText(cellWidth, cellHeight);
    SettleAnchor(*this, show.anchor);
    StartTransition(*this, show.frames);
}

} // namespace Tarnel
