// Maps as their files hold them: size, tiles, events with pages. Loaded maps are shared and never change; the
// map that is played keeps its changes beside them.
#pragma once

#include "runtime/data/EventCommand.h"

#include <array>
#include <string_view>

namespace Tarnel {

// When an event page may be the active one. Conditions count from the first on until one is switched off.
struct PageConditions {
    uint8_t triggerKind = 0;
    std::array<uint8_t, 4> operators = {0x20, 0x20, 0x20, 0x20}; // bit 0: in use; high half: comparison
    std::array<int32_t, 4> addresses = {};
    std::array<int32_t, 4> values = {}; // constants or addresses

    // Reads the live variables. Conditions on "this event" mean `eventId`.
    bool TestPageConditions(int32_t eventId) const;
};

struct EventPage {
    int32_t number = -1;
    std::string graphicFile;
    uint8_t direction = 2;
    uint8_t pattern = 1;
    uint8_t opacity = 255;
    uint8_t displayMode = 0;
    PageConditions conditions;
    MoveRoute route;
    SharedCommands commands = EmptyCommandList();
    std::vector<uint8_t> extraBytes = {0, 0, 0}; // the first is the shadow number
};

struct MapEvent {
    int32_t id = -1;
    std::string name;
    int32_t x = 0, y = 0; // in tiles
    std::vector<EventPage> pages = std::vector<EventPage>(1);
};

struct MapHeader {
    std::string name;
    int32_t tileSetIndex = 0;
    int32_t width = 20, height = 15; // in tiles
};

constexpr int32_t NoTile = 100000;

// Three layers of width x height cells each, column by column.
using MapLayers = std::array<std::vector<int32_t>, 3>;

struct MapData {
    MapHeader header;
    MapLayers layers;
    std::vector<MapEvent> events; // by ascending ID
};

// Name relative to the data folder. Null after a message to the player when the file is missing or damaged.
std::shared_ptr<const MapData> LoadMapFile(std::string_view name);

} // namespace Tarnel
