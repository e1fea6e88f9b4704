/*
 * Draws one picture. `Draw` takes the current screen and map view, has `PlacePicture` work out the
 * place, and stores that place in the `drawn` members before it decides whether anything is
 * visible. Then it sets mask and filter mode, adds the effects' colours to the picture's tone, and
 * hands `DrawToned` a callback that draws a text, window image, shape or image cell. Places are in
 * game pixels until the draw calls multiply them by the screen scale.
 */
#include "library/core/Math.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/presentation/images/NinePieces.h"
#include "runtime/presentation/images/TonedDraw.h"
#include "runtime/presentation/pictures/PictureShapes.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/MapFrame.h"
#include "runtime/presentation/state/SystemState.h"

#include <cmath>

namespace Tarnel {

namespace {

constexpr int ScreenToneVersion = 306; // from this data version on the screen tone darkens pictures below 0
// From this data version on rotated pictures have a zoom for each direction, and texts can be rotated.
constexpr int SeparateZoomVersion = 230;

// Dividing by the scale turns screen pixels into game pixels: a width of 1280 at scale 2 gives
// 640.
PictureView ViewNow() {
    const GameValues& values = Game().values;
    const MapFrame& map = Game().mapFrame;
    return {.screenWidth = values.screenWidth / values.screenScale,
            .screenHeight = values.screenHeight / values.screenScale,
            .mapX = map.viewX / 4,
            .mapY = map.viewY / 4,
            .mapWidth = map.width * values.chipSize,
            .mapHeight = map.height * values.chipSize,
            .mapLoopsX = map.loopX != 0,
            .mapLoopsY = map.loopY != 0};
}

void Remember(Picture& p, const PicturePlace& place) {
    p.drawnLeft = place.rectangle.left, p.drawnRight = place.rectangle.right;
    p.drawnTop = place.rectangle.top, p.drawnBottom = place.rectangle.bottom;
    for (int i = 0; i < 4; ++i)
        p.drawnCornerX[i] = place.corners[i].x, p.drawnCornerY[i] = place.corners[i].y;
    p.effectOffsetX = place.wrap.x, p.effectOffsetY = place.wrap.y;
}

// Colour.

// What the running colour effects add to a channel.
int EffectTone(const PictureEffects& effects, size_t channel) {
    double tone = 0;
    // The sum is cut to a whole number after each effect, not once at the end: adding 0.6 twice
    // gives 0, not 1. Joining the steps would shift colours slightly.
    auto add = [&tone](double value) { tone = ReRuv::TruncateToInt(tone + value); };

    const ColourBurst &flash = effects.flash, &wave = effects.wave;
    add(FlashTone(flash.colour, channel, flash.left, flash.total));
    if (wave.left > 0) {
        // The wave peaks halfway: with a total of 60, half is 30, so 60 frames left add nothing,
        // 30 the full strength and 15 half of it. The lower limit of 1 avoids a division by zero
        // when the total is 1.
        const int half = std::max(wave.total / 2, 1);
        add(ColourStrength(wave.colour, channel) * (half - std::abs(wave.left - half)) / half);
    }
    // 100 is neutral here, and each step away from it counts 5.1: a channel at 150 adds 255, one
    // at 50 takes 255 away.
    add((effects.colour.Now(channel) - 100) * 2.55 * 2);
    const ColourBlink& blink = effects.blink;
    add(BlinkTone(blink.colour, channel, blink.mode, blink.phase, blink.period));
    return int(tone);
}

Tone ToneOf(const Picture& p) {
    return {p.Shown(p.toneR, p.startToneR) + EffectTone(p.effects, 0),
            p.Shown(p.toneG, p.startToneG) + EffectTone(p.effects, 1),
            p.Shown(p.toneB, p.startToneB) + EffectTone(p.effects, 2)};
}

// Pictures behind the map's characters darken with the screen.
Tone LightOn(const Picture& p) {
    Tone light = FullLight;
    if (p.number >= 0 || Game().basicData.DataVersion() < ScreenToneVersion) return light;
    // Only the negative part of the screen tone counts, so a screen tone that brightens leaves
    // these pictures at full light.
    for (size_t i = 0; i < 3; ++i) light[i] += std::min<int>(Game().state.toneCurrent[i], 0);
    return light;
}

int BlendCode(int blendMode) {
    constexpr int LastKnown = 12;
    // Modes outside the known range, which a script or save could hold, are drawn with plain alpha
    // blending.
    return blendMode >= 0 && blendMode <= LastKnown ? DrawBlendOf(blendMode) : int(ReRuv::BlendAlpha);
}

// What is drawn.

int ShownPattern(const Picture& p) {
    const PatternAnimation& animation = p.effects.pattern;
    if (p.isText || p.isSized || animation.stepLength < 1) return p.pattern;
    // An animation that runs past the last cell stays on that cell. Without cells this gives at
    // most 0, and `Draw` stops there.
    return std::min(animation.current, p.cellGraphs.Count());
}

void DrawImage(const Picture& p, const PicturePlace& place, int graph, int scale) {
    const auto& [left, top, right, bottom] = place.rectangle;
    // The order of the cases matters: a picture with four corners ignores its rectangle and angle,
    // and the plain stretched draw serves only unturned pictures. Older data versions turn with
    // one even zoom, later ones with a zoom for each direction.
    if (p.fourCorner) {
        auto corner = [&](int i) {
            return ReRuv::PointF{float(place.corners[i].x * scale), float(place.corners[i].y * scale)};
        };
        ReRuv::DrawGraphQuad(corner(0), corner(1), corner(2), corner(3), graph, true);
    } else if (!place.turned) {
        ReRuv::DrawGraphStretched(left * scale, top * scale, right * scale, bottom * scale, graph, true);
    } else if (Game().basicData.DataVersion() < SeparateZoomVersion) {
        ReRuv::DrawGraphRotated(place.centre.x * scale, place.centre.y * scale, place.evenZoom * 0.01 * scale,
                                place.angle, graph, true);
    } else {
        // The pivot is the middle of the cell in whole pixels: a cell 33 wide turns about 16.
        ReRuv::DrawGraphRotatedAboutPoint(place.centre.x * scale, place.centre.y * scale, p.cellWidth / 2,
                                          p.cellHeight / 2, float(place.zoomX * 0.01 * scale),
                                          float(place.zoomY * 0.01 * scale), float(place.angle), graph, true);
    }
}

void DrawWindow(const Picture& p, const PicturePlace& place) {
    const auto& [left, top, right, bottom] = place.rectangle;
    // The nine-piece draw needs nine cells; an image with fewer draws nothing.
    if (p.cellGraphs.Count() < 9) return;
    DrawNinePieces({.cells = p.cellGraphs,
                    .cellSize = {p.cellWidth, p.cellHeight},
                    .tiled = p.edgeTile != 0,
                    .middleAngle = place.angle},
                   {left, top, right, bottom});
}

// A text rotates about its upper left corner, so this corner is first rotated about the centre.
void DrawText(Picture& p, const PicturePlace& place, int scale) {
    double x = place.rectangle.left, y = place.rectangle.top;
    if (place.angle != 0 && Game().basicData.DataVersion() >= SeparateZoomVersion) {
        // The angle is in radians. For a quarter turn, a corner 50 left of and 10 above the centre
        // ends up 10 right of and 50 above it.
        const double dx = x - place.centre.x, dy = y - place.centre.y;
        x = std::round(place.centre.x + dx * std::cos(place.angle) - dy * std::sin(place.angle));
        y = std::round(place.centre.y + dx * std::sin(place.angle) + dy * std::cos(place.angle));
    }
    p.textBox.x = float(x * scale);
    p.textBox.y = float(y * scale);
    TextRenderer(p.textBox, place.zoomX * 0.01, place.zoomY * 0.01, true, place.angle);
}

void DrawContent(Picture& p, const PicturePlace& place, int pattern) {
    const int scale = Game().values.screenScale;
    if (p.isText) return DrawText(p, place, scale);
    if (p.isSized && p.shapeKind == NoShape) return DrawWindow(p, place);
    if (p.isSized) return DrawShape(p, place.rectangle, scale);

    // Patterns count from 1 and cells from 0, so pattern 1 is cell 0. A pattern without a cell
    // draws nothing.
    if (pattern < 1 || pattern > p.cellGraphs.Count()) return;
    const int cell = p.cellGraphs.At(pattern - 1);
    if (!p.cutActive) return DrawImage(p, place, cell, scale);
    // The shown part is a temporary graph made for this draw alone. It must be deleted after the
    // draw, or each frame would leave one behind.
    const int part = ReRuv::CreateDerivedGraph(p.cutX, p.cutY, p.cutWidth, p.cutHeight, cell);
    DrawImage(p, place, part, scale);
    ReRuv::DeleteGraphHandle(part);
}

bool IsOffScreen(const Picture& p, const PicturePlace& place, const PictureView& view) {
    // For these kinds the plain rectangle may not tell what is covered, so they are not skipped
    // here.
    if (p.isText || p.isSized || p.fourCorner || place.turned) return false;
    const auto& [left, top, right, bottom] = place.rectangle;
    // The smaller and larger edge are compared because the edges may come in swapped order. The
    // upper limit is looser than the left one: a picture ending at y -5 is still drawn, one ending
    // at x -5 is not.
    return std::min(left, right) > view.screenWidth || std::min(top, bottom) > view.screenHeight ||
           std::max(left, right) < 0 || std::max(top, bottom) < -10;
}

} // namespace

void Picture::UpdateDrawnPlace() {
    if (removed || noImage) return;
    Remember(*this, PlacePicture(*this, ViewNow()));
}

void Picture::Draw() {
    if (removed || noImage) return;
    const PictureView view = ViewNow();
    const PicturePlace place = PlacePicture(*this, view);
    // This comes before the early return, so that a transparent or off-screen picture still has a
    // current place for questions. `drawnOpacity` changes only further down and keeps the value of
    // the last real draw.
    Remember(*this, place);
    const int shownPattern = ShownPattern(*this);
    if (shownPattern < 1 || place.opacity < 1 || IsOffScreen(*this, place, view)) return;

    Game().screenMask.SetScreenMaskActive(useScreenMask != 0);
    if (nearestSampling == 1) ReRuv::SetDrawFilterMode(0);
    drawnOpacity = std::min(place.opacity, 255);
    DrawToned({BlendCode(blendMode), drawnOpacity, ToneOf(*this), LightOn(*this)},
              [&] { DrawContent(*this, place, shownPattern); });
    // Brightness and filter mode are settings of the renderer, not of this picture, so they are
    // put back for whatever is drawn next.
    ReRuv::SetBrightColor(255, 255, 255);
    if (nearestSampling == 1) ReRuv::SetDrawFilterMode(Game().values.screenFilterMode);
}

} // namespace Tarnel
