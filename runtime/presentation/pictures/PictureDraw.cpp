#include "library/core/Math.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/map/MapImages.h"
#include "runtime/presentation/pictures/PictureShapes.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/SystemState.h"

#include <cmath>

namespace Tarnel {

namespace {

constexpr int ScreenToneVersion = 306;   // from this data version on the tone reaches pictures below 0
constexpr int SeparateZoomVersion = 230; // and turned pictures have a zoom for each direction

using Tone = std::array<int, 3>;

PictureView ViewNow() {
    const GameValues& values = Game().values;
    const Game_Map& map = Game().map;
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
    auto strength = [channel](int32_t packed) { return (ColourChannels(packed)[channel] - 100) * 2.55; };
    double tone = 0;
    auto add = [&tone](double value) { tone = ReRuv::TruncateToInt(tone + value); };

    const ColourBurst &flash = effects.flash, &wave = effects.wave;
    if (flash.left > 0) add(strength(flash.colour) * 2 * flash.left / std::max(flash.total, 1));
    if (wave.left > 0) {
        const int half = std::max(wave.total / 2, 1);
        add(strength(wave.colour) * (half - std::abs(wave.left - half)) / half);
    }
    add((effects.colour.Now(channel) - 100) * 2.55 * 2);
    const ColourBlink& blink = effects.blink;
    if (blink.period > 0) {
        const int64_t shown = blink.mode == 0   ? std::abs(int64_t(blink.phase) - blink.period)
                              : blink.mode == 1 ? int64_t(blink.period) - blink.phase
                                                : 0;
        add(strength(blink.colour) * 2 * double(shown) / blink.period);
    }
    return int(tone);
}

Tone ToneOf(const Picture& p) {
    return {p.Shown(p.toneR, p.startToneR) + EffectTone(p.effects, 0),
            p.Shown(p.toneG, p.startToneG) + EffectTone(p.effects, 1),
            p.Shown(p.toneB, p.startToneB) + EffectTone(p.effects, 2)};
}

void Brighten(const Tone& tone) {
    auto channel = [](int value) { return std::clamp(value, 0, 255); };
    ReRuv::SetBrightColor(channel(tone[0]), channel(tone[1]), channel(tone[2]));
}

// Darkens by the tone; pictures behind the map's characters also take the screen's.
void Darken(const Picture& p, const Tone& tone) {
    const bool screenTone = p.number < 0 && Game().basicData.DataVersion() >= ScreenToneVersion;
    Tone bright;
    for (size_t i = 0; i < 3; ++i) {
        const int factor = screenTone ? 255 + std::min<int>(Game().state.toneCurrent[i], 0) : 255;
        bright[i] = std::min(255, tone[i] + 255) * factor / 255;
    }
    Brighten(bright);
}

int BlendCode(int blendMode) {
    constexpr int LastKnown = 12;
    return blendMode >= 0 && blendMode <= LastKnown ? DrawBlendOf(blendMode) : int(ReRuv::BlendAlpha);
}

// What is drawn.

int ShownPattern(const Picture& p) {
    const PatternAnimation& animation = p.effects.pattern;
    if (p.isText || p.isSized || animation.stepLength < 1) return p.pattern;
    return std::min(animation.current, int(p.cellGraphs.size()));
}

void DrawImage(const Picture& p, const PicturePlace& place, int graph, int scale) {
    const auto& [left, top, right, bottom] = place.rectangle;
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
        ReRuv::DrawGraphRotatedAboutPoint(place.centre.x * scale, place.centre.y * scale, p.cellWidth / 2,
                                          p.cellHeight / 2, float(place.zoomX * 0.01 * scale),
                                          float(place.zoomY * 0.01 * scale), float(place.angle), graph, true);
    }
}

// Nine pieces: corners as they are, edges and middle stretched or repeated.
void DrawWindow(const Picture& p, const PictureRectangle& r, double angle, int scale) {
    if (p.cellGraphs.size() < 9) return;
    const int width = p.cellWidth, height = p.cellHeight;
    const std::array<int, 4> x{r.left, r.left + width, r.right - width, r.right};
    const std::array<int, 4> y{r.top, r.top + height, r.bottom - height, r.bottom};
    // Repeats stand in the middle of their edge.
    const int offsetX = width > 0 ? (x[2] - x[1]) % (2 * width) / 2 * scale : 0;
    const int offsetY = height > 0 ? (y[2] - y[1]) % (2 * height) / 2 * scale : 0;
    for (size_t piece = 0; piece < 9; ++piece) {
        const size_t column = piece % 3, row = piece / 3;
        const int x1 = x[column] * scale, x2 = x[column + 1] * scale;
        const int y1 = y[row] * scale, y2 = y[row + 1] * scale;
        const bool corner = column != 1 && row != 1, middle = column == 1 && row == 1;
        if (!corner && (x2 <= x1 || y2 <= y1)) continue;
        if (corner || !p.edgeTile)
            ReRuv::DrawGraphStretched(x1, y1, x2, y2, p.cellGraphs[piece], true);
        else
            ReRuv::DrawGraphTiled(x1, y1, x2, y2, column == 1 ? offsetX : 0, row == 1 ? offsetY : 0, scale,
                                  middle ? angle : 0, p.cellGraphs[piece], true);
    }
}

void DrawContent(Picture& p, const PicturePlace& place, int pattern) {
    const int scale = Game().values.screenScale;
    if (p.isText) {
        p.textBox.x = float(place.rectangle.left * scale);
        p.textBox.y = float(place.rectangle.top * scale);
        return TextRenderer(p.textBox, place.zoomX * 0.01, place.zoomY * 0.01, true, place.angle);
    }
    if (p.isSized && p.shapeKind == NoShape) return DrawWindow(p, place.rectangle, place.angle, scale);
    if (p.isSized) return DrawShape(p, place.rectangle, scale);

    if (pattern < 1 || pattern > std::ssize(p.cellGraphs)) return;
    const int cell = p.cellGraphs[size_t(pattern - 1)];
    if (!p.cutActive) return DrawImage(p, place, cell, scale);
    const int part = ReRuv::CreateDerivedGraph(p.cutX, p.cutY, p.cutWidth, p.cutHeight, cell);
    DrawImage(p, place, part, scale);
    ReRuv::DeleteGraphHandle(part);
}

bool IsOffScreen(const Picture& p, const PicturePlace& place, const PictureView& view) {
    if (p.isText || p.isSized || p.fourCorner || place.turned) return false;
    const auto& [left, top, right, bottom] = place.rectangle;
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
    Remember(*this, place);
    const int shownPattern = ShownPattern(*this);
    if (shownPattern < 1 || place.opacity < 1 || IsOffScreen(*this, place, view)) return;

    Game().screenMask.SetScreenMaskActive(useScreenMask != 0);
    if (nearestSampling == 1) ReRuv::SetDrawFilterMode(0);
    const int strength = drawnOpacity = std::min(place.opacity, 255);
    const Tone tone = ToneOf(*this);
    ReRuv::SetBlendModeAndParam(BlendCode(blendMode), strength);
    Darken(*this, tone);
    DrawContent(*this, place, shownPattern);

    if (tone[0] > 0 || tone[1] > 0 || tone[2] > 0) { // the bright part of the tone is added on top
        ReRuv::SetBlendModeAndParam(ReRuv::BlendAdd, strength);
        Brighten(tone);
        DrawContent(*this, place, shownPattern);
    }

    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::SetBrightColor(255, 255, 255);
    if (nearestSampling == 1) ReRuv::SetDrawFilterMode(Game().values.screenFilterMode);
}

} // namespace Tarnel
