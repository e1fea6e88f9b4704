// The map that the player is on: its tiles, events and view. `MapState` is what saves keep, plain data; the
// one live `Game_Map` adds the running scripts.
#pragma once

#include "runtime/map/EventPlaces.h"
#include "runtime/map/GameEvent.h"
#include "runtime/presentation/state/MapFrame.h"

#include <array>
#include <map>
#include <memory>
#include <set>

namespace Tarnel {

struct MapData;

// The value of a map cell: below `AutoTileUnit` a tile of the base image, else an auto-tile: (slot + 1) *
// `AutoTileUnit` + its four-digit shape code.
constexpr int32_t AutoTileUnit = 100000;
constexpr int AutoTileSlots = 32; // slot 0 is "no tile"

struct MapShake {
    int32_t strength = 0, speed = 0, left = 0, time = 0;
};

struct MapZoom {
    int32_t x = 0, y = 0, percent = 100; // end of the zoom; centre in game pixels
    int32_t startX = 0, startY = 0, startPercent = 100;
    int32_t left = 0, total = 0;
};

struct MapState : MapFrame {
    std::shared_ptr<const MapData> file;        // as loaded; events point into it
    std::array<std::vector<int32_t>, 3> layers; // column by column
    int32_t tileSet = 0;
    std::array<std::string, AutoTileSlots> tileFileNames; // the base image, then the auto-tiles
    std::vector<int32_t> tileFlags;                       // by tile index; scripts may change them
    std::vector<int32_t> baseTileFlags;                   // the tile set's own flags
    std::vector<uint8_t> tileTags;

    int32_t viewOffsetX = 0, viewOffsetY = 0; // quarter pixels away from the view that follows the player
    int32_t scrollLeftX = 0, scrollLeftY = 0, scrollSpeed = 0;
    std::array<MapShake, 2> shakes; // across, down
    MapZoom zoom;

    std::vector<Game_Event> events; // in the order of the file: ascending IDs

    int32_t& Cell(int layer, int x, int y) { return layers[layer][size_t(x) * height + y]; }
    int32_t Cell(int layer, int x, int y) const { return layers[layer][size_t(x) * height + y]; }

    // x and y count half tiles; looping maps wrap them. `TileIndexAt` gives the index into flags and tags, -1
    // outside the map.
    int TileIndexAt(int x, int y, int layer) const;
    int TileTagAt(int x, int y) const; // the uppermost layer's tag that is not 0

    Game_Event* FindEvent(int id); // null when absent
    const Game_Event* FindEvent(int id) const;
};

// An image that scripts put in place of a tile. Its frames lie one below the other and are shown in turn.
struct TileImageSetting {
    std::string imageFile; // empty: none
    int32_t offsetX = 0, offsetY = 0;
    int32_t frameCount = 1, frameWait = 1;
};

class Game_Map : public MapState {
public:
    Game_Map();
    ~Game_Map();
    Game_Map(const Game_Map&) = delete;

    std::map<std::string, int32_t, std::less<>> eventIdsByName;
    uint8_t refreshRequest = 0;                    // a variable changed: choose pages anew at the next update
    std::vector<TileImageSetting> mapSettingTable; // entry e is for tile index e - 1
    std::set<std::string, std::less<>> reportedFaults; // images and tiles; each is reported once on a map
    int32_t frameCounter = 0;                          // drives animated tiles
    EventPlaces eventPlaces;

    void Reset();             // leaves the map
    bool SetupEvents(int id); // enters a map afresh
    bool LoadMap(int id);     // keeps the state of events that it has already; a failure ends the game
    // Makes the state from a save the live one. False when the map's file has fewer events than the save.
    bool Restore(MapState state);
    void ApplyTileSet(int number); // ignores a number that no tile set has
    void PlayMapMusic();

    // Events by ID from 0 up, -2 the player, -3 and below the followers; null when absent.
    Game_Character* FindCharacter(int number);
    void RefreshEvents();
    // Call it after the event's page changed, but never from inside that event's own script.
    void RenewParallelScript(const Game_Event& event);

    // x and y count half tiles. With `direction` 0: whether a character fits there, else whether it can go on
    // from there in that direction.
    bool IsPassable(int x, int y, int direction) const;
    bool IsCellPassable(int x, int y) const;
    bool IsCellFreeOfEvents(int x, int y) const;

    // The view. Distances and places in quarter pixels.
    void StartScroll(int dx, int dy, int speed); // replaces a running one; from speed 8 on at once
    void ScrollToPlayer(int speed);
    bool IsScrolling() const { return scrollLeftX != 0 || scrollLeftY != 0; }
    void SetView(int x, int y);
    void LimitView(int& x, int& y) const;                           // into the map, where it doesn't loop
    void StartShake(int strength, int speed, int kind, int frames); // kind 0 across, 1 down
    void StopShake();
    void StartZoom(int x, int y, int percent, int frames); // centre in game pixels

private:
    void BindEvents(std::shared_ptr<const MapData> newFile);
};

// One frame of the map, its events and their parallel scripts.
void UpdateMap();

} // namespace Tarnel
