#include "runtime/map/EventTriggers.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/TileGrid.h"
#include "runtime/presentation/message/WindowHandover.h"

namespace Tarnel {

namespace {

// An event with `fullHeight` may be touched anywhere on its square, others only at their feet.
bool Touches(const Game_Event& event, MapCell player) {
    const MapState& map = Game().map;
    return BodiesMeet(map, player, {event.x, event.y}) ||
           (event.fullHeight && BodiesMeet(map, player, {event.x, event.y - 1}));
}

template <class Fits>
bool StartFirst(MapCell player, const Fits& fits) {
    for (Game_Event& event : Game().map.events) {
        if (!Touches(event, player) || !fits(event.TriggerKind())) continue;
        event.RequestStart();
        if (event.startRequest) return true;
    }
    return false;
}

bool StartsByTouch(int kind) { return kind == TriggerPlayerTouch || kind == TriggerTouch; }

} // namespace

bool IsMainEventRunning() { return Game().scripts.IsMainEventRunning() || Game().windows.windowsBusy; }

bool TestConfirm() {
    if (IsMainEventRunning()) return false;
    const Game_Player& player = Game().player;
    MapCell cell{player.x, player.y};
    for (int reach = 0; reach <= CheckReach; ++reach) {
        if (StartFirst(cell, [](int kind) { return kind == TriggerConfirm; })) return true;
        cell = WrapCell(Game().map, CellToward(cell, player.direction));
    }
    return false;
}

bool TestArrival() {
    const Game_Player& player = Game().player;
    return !IsMainEventRunning() && StartFirst({player.x, player.y}, StartsByTouch);
}

bool TestPlayerBump(MapCell refusedAt) {
    return !IsMainEventRunning() && StartFirst(refusedAt, StartsByTouch);
}

void TestEventBump(Game_Character& character, MapCell refusedAt) {
    if (character.id < 0 || IsMainEventRunning()) return;
    auto& event = static_cast<Game_Event&>(character);
    const Game_Player& player = Game().player;
    if (event.TriggerKind() == TriggerTouch && BodiesMeet(Game().map, refusedAt, {player.x, player.y}))
        event.RequestStart();
}

void TestEventArrival(Game_Event& event) {
    const Game_Player& player = Game().player;
    if (event.TriggerKind() == TriggerTouch && Touches(event, {player.x, player.y}) && !IsMainEventRunning())
        event.RequestStart();
}

} // namespace Tarnel
