// Where the map lies on the screen. The view is the part of the map that fills the screen when nothing zooms
// or shakes; it follows the player.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "runtime/map/GameMap.h"

namespace Tarnel {

constexpr int64_t FloorDivide(int64_t value, int64_t divisor) {
    return value / divisor - (value % divisor != 0 && (value < 0) != (divisor < 0));
}
constexpr int64_t CeilDivide(int64_t value, int64_t divisor) { return -FloorDivide(-value, divisor); }

// Of all ways round a looping map that end in the same place, the shortest. `mapSize` is in the same unit.
constexpr int64_t ShortestWay(int64_t way, int64_t mapSize) {
    return mapSize < 1 ? way : way - FloorDivide(way + mapSize / 2, mapSize) * mapSize;
}

int GameScreenWidth(); // in game pixels
int GameScreenHeight();

// Of all copies of a place on a looping map, the one nearest to the middle of the screen.
int64_t NearestCopy(int64_t place, int64_t mapSize, int screenSize);

// How far the copies of something that the screen shows lie from it: game pixels, from `first` to `last` in
// steps of a map's length.
struct MapCopies {
    int64_t first = 0, last = 0, step = 1;
};

struct ZoomedView {
    int x = 0, y = 0, percent = 100; // the centre in game pixels
};

// Turns places on the map into pixels of the screen, with zoom, shake and screen scale. Pieces that share an
// edge on the map share it on the screen.
struct MapProjection {
    int64_t viewX = 0, viewY = 0; // game pixels
    int shakeX = 0, shakeY = 0;
    ZoomedView zoom;
    int screenScale = 1;

    static MapProjection Now();

    bool KeepsSize() const { return zoom.percent == 100 && screenScale == 1; }
    // Places count game pixels from the upper left corner of the view.
    int ScreenX(int64_t x) const { return OnScreen(x + shakeX, zoom.x); }
    int ScreenY(int64_t y) const { return OnScreen(y + shakeY, zoom.y); }
    ReRuv::IntRect VisibleArea() const; // what the screen shows, in the same coordinates
    // The copies in sight of what covers `area`. Where the map doesn't loop, there is only the thing itself.
    MapCopies CopiesAcross(const ReRuv::IntRect& area) const;
    MapCopies CopiesDown(const ReRuv::IntRect& area) const;

private:
    int OnScreen(int64_t place, int centre) const;
};

void UpdateScrollShakeZoom(); // one frame
void FollowPlayer();          // unless the view is locked
void PutViewOnPlayer();       // even when it is locked

} // namespace Tarnel
