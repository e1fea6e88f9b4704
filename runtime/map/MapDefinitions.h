// Numbers that decide how maps behave: what the data files' codes mean here, and the speeds and sizes of
// movement and display. Each stands in this one place, so it can be changed without searching.
#pragma once

#include <algorithm>
#include <cstdint>

namespace Tarnel {

// Tiles.

enum TileFlag : int32_t { // a side can't be crossed while its bit is set
    TileClosedDown = 1 << 0,
    TileClosedLeft = 1 << 1,
    TileClosedRight = 1 << 2,
    TileClosedUp = 1 << 3,
    TileClosed = 15,
    TileAboveBit = 1 << 4, // drawn above all characters
    // We guess what these two bits are for: a closed tile with either of them is a table, and one can talk
    // to somebody behind it.
    TileTableBits = 3 << 6,
    TileRowBit = 1 << 8,      // drawn between the characters, by rows
    TileSeeBelowBit = 1 << 9, // the layer below decides where one can walk
};

constexpr int BaseTileColumns = 8;    // tiles in a row of the base image
constexpr int AutoTileFrameWait = 24; // frames each picture of an animated auto-tile stays

// Data files.

// Items of the map list.
constexpr int MapFileItem = 0, MapBgmItem = 1, MapBgsItem = 2, MapLoopItem = 3;
enum MapLoop { MapLoopNone, MapLoopAcross, MapLoopDown, MapLoopBoth };

constexpr int MapMusicFade = 20; // frames

// Setting bytes of the basic data.
constexpr int HalfTileByte = 5;         // 0: steps of whole tiles
constexpr int PatternCountByte = 7;     // pictures of the walking animation: 3 or 5
constexpr int ImageDirectionsByte = 15; // 8: sheets have diagonal directions; else 4
constexpr int MoveDirectionsByte = 16;  // 8: characters walk diagonally; else 4

// Numbers of the 16-bit settings of the basic data that hold the speed in quarter pixels a frame.
constexpr int PlayerSpeedSetting(int moveSpeed) { return 2 * moveSpeed + 1; }
constexpr int EventSpeedSetting(int moveSpeed) { return 2 * moveSpeed + 2; }
constexpr int TopMoveSpeed = 6; // the highest animation speed and move frequency, too
constexpr uint8_t LimitedSpeed(int speed) { return uint8_t(std::clamp(speed, 0, TopMoveSpeed)); }

// Start triggers of an event page.
enum EventTrigger : uint8_t {
    TriggerConfirm = 0,
    TriggerAutoRun = 1,
    TriggerParallel = 2,
    TriggerPlayerTouch = 3, // the player walks into or onto it
    TriggerTouch = 4,       // either walks into or onto the other
};

enum MoveKind : uint8_t { MoveNone, MoveOwnRoute, MoveRandom, MoveTowardPlayer };

// Steps of a move route. The eight directions are 2, 4, 6, 8, 1, 3, 7, 9.
enum RouteCode : uint8_t {
    RouteStep = 0, // 0 to 7: a step in each direction
    RouteFace = 8, // 8 to 15: a turn to each direction
    RouteStepForward = 16,
    RouteStepBack = 17,
    RouteStepRandom = 18,
    RouteStepToward = 19,
    RouteStepAway = 20,
    RouteTurnRight = 21,
    RouteTurnLeft = 22,
    RouteTurnRound = 23,
    RouteFaceRandom = 24,
    RouteFacePlayer = 25,
    RouteFaceAway = 26,
    RouteJump = 27,
    RouteSetVariable = 28,
    RouteWait = 29,
    RouteMoveSpeed = 30,
    RouteMoveFrequency = 31,
    RouteAnimationSpeed = 32,
    RouteOption = 33,
    RouteOpacity = 34,
    RouteHeight = 35,
    RouteGraphic = 36,
    RouteSound = 37,
    RouteAddVariable = 55,
};

// Movement.

// Frames between two steps of a character that moves by itself.
constexpr int StepPause(int moveFrequency) { return moveFrequency >= 6 ? 0 : 1 << (8 - moveFrequency); }
constexpr int RetryPause = 16; // frames; the least after a refused step
// An event whose way the player has barred this often lets him through, or else a patrol could shut him in.
constexpr int TriesBeforeYielding = 6;

constexpr int AnimationFrames(int animationSpeed) { return 1 << (6 - std::clamp(animationSpeed, 0, 6)); }

constexpr int JumpFrames = 24;
constexpr int JumpHeight(int chipSize) { return chipSize; } // pixels

constexpr size_t StepHistorySize = 100;

// View and display.

constexpr int ScrollSpeed(int speed) { return 1 << speed; } // quarter pixels a frame
constexpr int ScrollAtOnce = 8;                             // from this speed on a scroll takes no time

constexpr int ShakeAmplitude(int strength) { return 2 * strength; } // pixels
constexpr int ShakeHalfPeriod(int speed) { return 16 - std::clamp(speed, 0, 15); }

// The shadow of a character: an oval on its feet line.
constexpr int ShadowWidth(int chipSize) { return chipSize * 3 / 4; }
constexpr int ShadowHeight(int chipSize) { return chipSize / 4; }
constexpr int ShadowAlpha = 96;

// Percent of the view's movement that the background follows.
constexpr int PanoramaFollow = 50, FogFollow = 100;

} // namespace Tarnel
