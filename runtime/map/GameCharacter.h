// One character of the map, the base of player, followers and events: plain data that saves copy, and what
// scripts do with it. Places count cells of half a tile, movement and the view quarter pixels; directions are
// those of a numeric keypad. Saves keep each member as wide as its type, so another type makes older saves
// unreadable.
#pragma once

#include "runtime/data/EventCommand.h"
#include "runtime/presentation/images/PictureColour.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

struct MapCell { // half a tile
    int32_t x = 0, y = 0;
    bool operator==(const MapCell&) const = default;
};

struct OpacityFade {
    int32_t start = 255, left = 0, total = 0; // frames; ends at the character's `opacity`
};

struct ColourFlash {
    int32_t colour = NeutralColour, left = 0, total = 0;
};

struct ColourCycle {
    int32_t colour = NeutralColour;
    int32_t mode = 0;             // 0 back and forth over two periods, 1 saw-tooth over one
    int32_t period = 0, time = 0; // frames; period 0: none
};

struct DisplaySwing {
    int32_t amplitudeX = 0, amplitudeY = 0;
    int32_t count = 0; // swings left; from 100000 up without end
    int32_t period = 0, time = 0;
};

struct Game_Character {
    int32_t id = -1;                      // an event from 0 up, -2 the player, -3 to -7 the followers
    int32_t x = 0, y = 0;                 // cell of the upper left corner of its tile-sized square;
                                          // during a step already where the step ends
    int32_t stepLeftX = 0, stepLeftY = 0; // quarter pixels still to go
    int32_t jumpLeft = 0, jumpTotal = 0;  // frames; 0 without a jump
    int32_t offsetX = 0, offsetY = 0;     // pixels inside the cell
    int32_t height = 0;                   // pixels above the ground
    int16_t direction = 2;
    int16_t rememberedDirection = -1; // direction before an event's start turned it; -1 none
    int16_t opacity = 255;            // where a running fade ends
    uint8_t displayMode = 0;          // blending, numbered as in pictures
    uint8_t masked = 0;               // drawn through the mask screen

    uint8_t walkAnimation = 1, standAnimation = 1;
    uint8_t fixedDirection = 0;
    uint8_t passThrough = 0;
    uint8_t aboveAll = 0;
    uint8_t fullHeight = 0; // touched anywhere on its square, not only at its feet
    uint8_t moveKind = 0, animationSpeed = 3, moveSpeed = 3, moveFrequency = 3;

    uint8_t pattern = 1, basePattern = 1; // animation column; the one that an event returns to
    int8_t patternStep = 1;
    // The sheet holds 0 a walk, 1 a still picture and a walk, 2 two animations, -1 one image.
    int8_t layout = 0;
    int32_t animationTime = 0;
    bool walks = false;     // shows its walking animation in this frame
    int32_t stepping = 0;   // 1: the walking animation goes on while it stands
    int32_t fixedCell = 0;  // from 1 up: sheet cell shown in place of the computed one
    int32_t shownTile = -1; // base tile shown in place of a sheet

    uint8_t forcedRunning = 0;          // 1: follows a route given by a script
    uint8_t operandsResolved = 0;       // 1: that route holds plain values, no variable addresses
    int32_t forcedStep = 0;             // next step of that route
    int32_t ownStep = 0, routeWait = 0; // next step of the event's own route; frames to wait before it

    OpacityFade fade;
    ColourFlash flash;
    ColourCycle cycle;
    DisplaySwing swing;

    // Updates don't read the members from here on. They stand last so that the others lie close together in
    // memory: maps update thousands of characters.
    std::string graphicFile;               // path below the data folder; empty: not shown, not in the party
    std::vector<std::string> overlayFiles; // at most 5, drawn over the sheet
    std::vector<uint8_t> extraBytes;       // the first is the shadow number; scripts read two more
    MoveRoute forcedRoute;

    int Shadow() const { return extraBytes.empty() ? 0 : extraBytes[0]; } // 0 none
    void SetShadow(int number);

    bool IsPlayer() const { return id == -2; }
    bool IsFollower() const { return id < -2; }
    bool HasDiagonals() const; // whether the game has diagonal directions
    bool UpdateIsMoving() const { return stepLeftX != 0 || stepLeftY != 0; }
    bool IsInMotion() const { return UpdateIsMoving() || stepping != 0; }

    // The place on the map in quarter pixels, and on the screen in game pixels without zoom and map shake.
    // `ScreenX` is the character's middle, `ScreenY` its feet less height and jump. With `wrap`, the screen
    // place is that of the copy nearest to the middle of the screen, for looping maps.
    int64_t QuarterX() const;
    int64_t QuarterY() const;
    int ScreenX(bool wrap) const;
    int ScreenY(bool wrap) const;
    int SortY() const;   // where the feet stand on the screen, without height and jump; orders the drawing
    int TileTag() const; // tag of the tile under the feet

    void SetGraphicFile(std::string_view name);                // "<TILE>" and a tile index shows a tile
    void SetOverlayGraphic(std::string_view name, int number); // 1 to 5
    void ResetAnimation();

    // Puts the character on a tile; with `half`, x and y count half tiles. A place outside the map is
    // reported, and the nearest one inside taken.
    void ClampToMap(int x, int y, bool half);
    void MoveByPixels(int dx, int dy); // stops at the first blocked cell

    void ForceMoveRoute(const MoveRoute& route);
    void FaceForEventStart(); // turns to the player
    void RestoreFacing();

    void FadeOpacity(int target, int frames);
    void StartFlash(int32_t colour, int frames);
    void StartColorCycle(int32_t colour, int mode, int period);
    void StartShake(int amplitudeX, int amplitudeY, int count, int period);
};

// The options that bits 0 to 5 of `MoveRoute::optionFlags` set.
constexpr std::array<uint8_t Game_Character::*, 6> CharacterOptions = {
    &Game_Character::walkAnimation, &Game_Character::standAnimation, &Game_Character::fixedDirection,
    &Game_Character::passThrough,   &Game_Character::aboveAll,       &Game_Character::fullHeight};

} // namespace Tarnel
