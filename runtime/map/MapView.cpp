/*
 * Moves the view and turns places on the map into screen pixels. View, offset and scroll count
 * quarter game pixels, while the projection counts whole ones. `FollowPlayer` rebuilds an unlocked
 * view from the player's place plus the offset, so a scroll has to change the offset along with
 * the view, or the next rebuild would undo it. `MapProjection::Now` takes a snapshot of view,
 * shake and zoom for drawing.
 */
#include "runtime/map/MapView.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/presentation/state/EasedValues.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// The part of a way that a scroll goes in one frame.
int32_t ScrollPart(int32_t left, int way) { return std::clamp(left, -way, way); }

void ShiftView(Game_Map& map, int32_t x, int32_t y) {
    map.viewX += x;
    map.viewY += y;
    if (Game().state.viewLocked) return;
    map.viewOffsetX += x;
    map.viewOffsetY += y;
}

// With 20 tiles of 32 pixels on a screen of 320, the last place is 4 * (640 - 320) = 1280. A map
// smaller than the screen stays at 0.
int32_t Limited(int64_t view, int tiles, int screenSize) {
    const int64_t last = int64_t(4) * (int64_t(tiles) * Game().values.chipSize - screenSize);
    return int32_t(std::clamp<int64_t>(view, 0, std::max<int64_t>(0, last)));
}

// Half the range, so that the difference of two such values still fits an `int32_t`.
int32_t ToInt(int64_t value) { return int32_t(std::clamp<int64_t>(value, INT32_MIN / 2, INT32_MAX / 2)); }

// The view that has a character at (x, y) in its middle. All in quarter pixels.
ReRuv::IntPoint ViewAround(int64_t x, int64_t y) {
    const SystemState& state = Game().state;
    // Half a tile in quarter pixels. With tiles of 32, a width of 320 and no camera offset, x =
    // 3200 gives 3200 + 64 - 640 = 2624.
    const int square = 2 * Game().values.chipSize;
    ReRuv::IntPoint view{ToInt(x + square - 2 * GameScreenWidth() - int64_t(4) * state.cameraOffsetX),
                         ToInt(y + square - 2 * GameScreenHeight() - int64_t(4) * state.cameraOffsetY)};
    Game().map.LimitView(view.x, view.y);
    return view;
}

// Sets the offset so that the view is back on the player when the scroll is over.
void EndScrollAtPlayer(Game_Map& map) {
    // In an unlocked view `ShiftView` adds to the offset what the scroll takes from its way, so
    // both reach 0 together: 80 and -80 become 72 and -72.
    map.viewOffsetX = -map.scrollLeftX;
    map.viewOffsetY = -map.scrollLeftY;
}

// How far a shake moves the picture now, in game pixels.
int ShakeOffset(const MapShake& shake) {
    if (shake.left <= 0) return 0;
    const int half = ShakeHalfPeriod(shake.speed), amplitude = ShakeAmplitude(shake.strength);
    // With a half period of 5 and an amplitude of 10, times 3 and 7 both give 6, and time 13 gives
    // -6.
    const int time = shake.time % (4 * half); // out and back to one side, then to the other
    const int place = time % (2 * half);
    const int way = (place < half ? place : 2 * half - place) * amplitude / half;
    return time < 2 * half ? way : -way;
}

// For a piece from `begin` to `end`, of which the screen shows what lies from `from` to `to`.
MapCopies CopiesInSight(int64_t begin, int64_t end, int64_t from, int64_t to, bool loops, int tiles) {
    // Without a loop the step is so long that only a shift of 0 can come into sight.
    constexpr int64_t OutOfSight = int64_t(1) << 40;
    const int64_t step = loops && tiles > 0 ? int64_t(tiles) * Game().values.chipSize : OutOfSight;
    // Of something several times as large as sight and map together, the copy in the middle covers
    // everything.
    if (end - begin > 4 * (to - from + step)) {
        // Finds the multiple of `step` that brings the two middles closest together. For a step of
        // 640 and a way of 1500 it is 1280.
        const int64_t toMiddle = (from + to - begin - end) / 2;
        const int64_t nearest = toMiddle - ShortestWay(toMiddle, step);
        return {nearest, nearest, step};
    }
    // Goes from the first copy that ends behind `from` to the last that begins before `to`. On a
    // loop of 640 with 0 to 320 in sight, a piece from 620 to 660 gives -640 for both. With
    // nothing in sight, `first` is greater than `last`.
    return {(FloorDivide(from - end, step) + 1) * step, (CeilDivide(to - begin, step) - 1) * step, step};
}

ZoomedView ZoomNow(const MapZoom& zoom) {
    return {EasedValue(zoom.x, zoom.startX, zoom.left, zoom.total),
            EasedValue(zoom.y, zoom.startY, zoom.left, zoom.total),
            std::max(1, EasedValue(zoom.percent, zoom.startPercent, zoom.left, zoom.total))};
}

} // namespace

int GameScreenWidth() { return Game().values.screenWidth / std::max(1, Game().values.screenScale); }
int GameScreenHeight() { return Game().values.screenHeight / std::max(1, Game().values.screenScale); }

int64_t NearestCopy(int64_t place, int64_t mapSize, int screenSize) {
    // On a map of 640 and a screen of 320, place 600 lies 440 from the middle. The shortest way is
    // -200, so the answer is -40.
    const int64_t middle = screenSize / 2;
    return middle + ShortestWay(place - middle, mapSize);
}

MapProjection MapProjection::Now() {
    const Game_Map& map = Game().map;
    // Rounds down, not toward zero, so that a view crosses 0 evenly: -1 becomes -1, not 0.
    return {FloorDivide(map.viewX, 4),  FloorDivide(map.viewY, 4), ShakeOffset(map.shakes[0]),
            ShakeOffset(map.shakes[1]), ZoomNow(map.zoom),         std::max(1, Game().values.screenScale)};
}

int MapProjection::OnScreen(int64_t place, int centre) const {
    // At 200% around 160, place 100 goes to (16000 - 12000) / 100 = 40. Zoom and screen scale
    // share one division, so rounding happens once.
    const int64_t zoomed =
        zoom.percent == 100
            ? place * screenScale
            : FloorDivide((int64_t(centre) * 100 + (place - centre) * zoom.percent) * screenScale, 100);
    return int(std::clamp<int64_t>(zoomed, -(1 << 24), 1 << 24));
}

ReRuv::IntRect MapProjection::VisibleArea() const {
    // Reverses `OnScreen` without the screen scale, as these edges already count game pixels. At
    // 200% around 160, a width of 320 shows 80 to 240.
    const auto shown = [&](int edge, int centre, int shake, int rounding) {
        return int(FloorDivide(int64_t(edge - centre) * 100 + rounding, zoom.percent)) + centre - shake;
    };
    // Makes the division round up for the far edges, so that a pixel partly in sight counts.
    const int up = zoom.percent - 1;
    return {shown(0, zoom.x, shakeX, 0), shown(0, zoom.y, shakeY, 0),
            shown(GameScreenWidth(), zoom.x, shakeX, up), shown(GameScreenHeight(), zoom.y, shakeY, up)};
}

MapCopies MapProjection::CopiesAcross(const ReRuv::IntRect& area) const {
    const ReRuv::IntRect sight = VisibleArea();
    return CopiesInSight(area.left, area.right, sight.left, sight.right, Game().map.loopX, Game().map.width);
}

MapCopies MapProjection::CopiesDown(const ReRuv::IntRect& area) const {
    const ReRuv::IntRect sight = VisibleArea();
    return CopiesInSight(area.top, area.bottom, sight.top, sight.bottom, Game().map.loopY, Game().map.height);
}

void UpdateScrollShakeZoom() {
    Game_Map& map = Game().map;
    const int frames = Game().values.frameFactor;
    if (map.IsScrolling()) {
        const int way = ScrollSpeed(std::clamp(map.scrollSpeed, 0, ScrollAtOnce)) * frames;
        // Each axis goes at most `way`, so the shorter one arrives first. With 10 left and a way
        // of 8, it goes 8 and then 2.
        const int32_t x = ScrollPart(map.scrollLeftX, way), y = ScrollPart(map.scrollLeftY, way);
        map.scrollLeftX -= x;
        map.scrollLeftY -= y;
        ShiftView(map, x, y);
    }
    for (MapShake& shake : map.shakes) {
        shake.left = std::max(0, shake.left - frames);
        shake.time = shake.left > 0 ? shake.time + frames : 0;
    }
    map.zoom.left = std::max(0, map.zoom.left - frames);
}

void FollowPlayer() {
    if (Game().state.viewLocked)
        EndScrollAtPlayer(Game().map); // unlocking then shows the player
    else
        PutViewOnPlayer();
}

void PutViewOnPlayer() {
    Game_Map& map = Game().map;
    const auto [x, y] = ViewAround(Game().player.QuarterX(), Game().player.QuarterY());
    // The offset is added after the limits, so a scroll can lead past the edge of the map.
    map.viewX = x + map.viewOffsetX;
    map.viewY = y + map.viewOffsetY;
}

void Game_Map::StartScroll(int dx, int dy, int speed) {
    scrollLeftX = scrollLeftY = 0;
    if (speed >= ScrollAtOnce) return ShiftView(*this, dx, dy);
    scrollLeftX = dx;
    scrollLeftY = dy;
    scrollSpeed = speed;
}

void Game_Map::ScrollToPlayer(int speed) {
    const int64_t cell = 2 * Game().values.chipSize;
    const auto [x, y] = ViewAround(cell * Game().player.x, cell * Game().player.y); // where the step ends
    // On a loop of 2560, the way from 100 to 2500 is -160. The view is then set to 2660 below, so
    // that the scroll ends exactly at 2500.
    const int dx = loopX ? int(ShortestWay(x - viewX, 2 * cell * width)) : x - viewX;
    const int dy = loopY ? int(ShortestWay(y - viewY, 2 * cell * height)) : y - viewY;
    viewX = x - dx; // on a looping map perhaps a round further, where the picture is the same
    viewY = y - dy;
    StartScroll(dx, dy, speed);
    // Has to follow `StartScroll`: it needs the new way, and it replaces the offset that a shift
    // at once has changed.
    EndScrollAtPlayer(*this);
}

void Game_Map::SetView(int x, int y) { ShiftView(*this, x - viewX, y - viewY); }

void Game_Map::LimitView(int& x, int& y) const {
    if (!loopX) x = Limited(x, width, GameScreenWidth());
    if (!loopY) y = Limited(y, height, GameScreenHeight());
}

void Game_Map::StartShake(int strength, int speed, int kind, int frames) {
    if (kind >= 0 && kind < int(shakes.size())) shakes[kind] = {strength, speed, std::max(0, frames), 0};
}

void Game_Map::StopShake() { shakes = {}; }

void Game_Map::StartZoom(int x, int y, int percent, int frames) {
    // Taken before the target is overwritten, so that a new zoom goes on from where a running one
    // stands.
    const ZoomedView now = ZoomNow(zoom);
    zoom = {x, y, std::max(1, percent), now.x, now.y, now.percent, std::max(0, frames), std::max(0, frames)};
    // At 100% the centre has no effect, so the zoom begins at the new centre instead of sliding
    // there from the old one.
    if (now.percent != 100) return;
    zoom.startX = x;
    zoom.startY = y;
}

} // namespace Tarnel
