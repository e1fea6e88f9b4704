/*
 * Decides which event the player or a moving event sets off, and requests its start. The confirm
 * key, a bump, a closed tile and an arrival each bring their own condition, and one search picks
 * the nearest event that fits it. The player keeps the cell last tested and the cell reached by
 * input, and each event keeps whether it meets the player already, so that one contact doesn't
 * count twice. The tests read these marks before they change them, so the order of their lines
 * matters.
 */
#include "runtime/map/EventTriggers.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/data/BasicData.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/TileGrid.h"
#include "runtime/presentation/message/WindowHandover.h"

namespace Tarnel {

namespace {

MapCell PlayerCell() { return {Game().player.x, Game().player.y}; }

// Whether a player on a cell meets the event: at its feet, or anywhere on its square with `fullHeight`.
bool Meets(const Game_Event& event, MapCell player) {
    const MapState& map = Game().map;
    return ShareTile(map, player, {event.x, event.y}) ||
           (event.fullHeight && ShareTile(map, player, {event.x, event.y - 1}));
}

// The distance counts cells on both axes together: 2 across and 1 down make 3. Only a strictly
// shorter way replaces the event found so far, which is what settles ties. Null when nothing fits
// or can start.
template <class Fits>
Game_Event* FindNearest(const Fits& fits) {
    Game_Event* nearest = nullptr;
    int64_t shortest = INT64_MAX;
    for (Game_Event& event : Game().map.events) {
        if (!fits(event) || !event.CanStart()) continue;
        const auto [dx, dy] = WayBetween(Game().map, PlayerCell(), {event.x, event.y});
        const int64_t distance = std::abs(dx) + std::abs(dy);
        if (distance < shortest) nearest = &event, shortest = distance;
    }
    return nearest;
}

template <class Fits>
bool StartNearest(const Fits& fits) {
    Game_Event* nearest = FindNearest(fits);
    if (nearest) nearest->RequestStart();
    return nearest != nullptr;
}

bool StartsByTouch(const Game_Event& event) {
    const int kind = event.TriggerKind();
    return kind == TriggerPlayerTouch || kind == TriggerTouch;
}

// The player's cell is noted only when something starts; while another event runs, the search is
// skipped.
template <class Fits>
bool StartByPush(const Fits& fits) {
    const bool started = !IsMainEventRunning() && StartNearest([&](const Game_Event& event) {
        return fits(event) && StartsByTouch(event);
    });
    if (started) Game().player.bumpedAt = PlayerCell();
    return started;
}

// The ways in which the player looks for somebody, the likeliest first.
std::vector<int> LooksOf(const Game_Player& player) {
    const int direction = player.direction;
    if (direction % 2 == 0) return {direction};
    // Keypad 7 splits into 8 and 4, keypad 3 into 2 and 6. Without diagonal sheets the looks for 7
    // are 8, 8, 4, 7, so the diagonal itself comes last.
    const int vertical = direction < 5 ? 2 : 8, horizontal = direction % 3 == 1 ? 4 : 6;
    const bool hasDiagonalSheet = Game().basicData.Byte(ImageDirectionsByte) == 8;
    return {hasDiagonalSheet ? direction : vertical, vertical, horizontal, direction};
}

MapCell CellAhead(int direction, int tiles) {
    const MapCell cell = PlayerCell(), way = CellToward({0, 0}, direction);
    // A tile is two cells, so one tile to the right of (10, 10) is (12, 10). The result isn't
    // wrapped at the edge of the map here.
    return {cell.x + 2 * tiles * way.x, cell.y + 2 * tiles * way.y};
}

bool StartAhead(int direction, int tiles) {
    const MapCell cell = CellAhead(direction, tiles);
    const bool isAside = direction == 4 || direction == 6;
    return StartNearest([&](const Game_Event& event) {
        // Events that meet the player already are left to the last search of TestConfirm, so
        // whatever stands ahead goes first.
        if (event.TriggerKind() != TriggerConfirm || Meets(event, PlayerCell())) return false;
        const auto [dx, dy] = WayBetween(Game().map, cell, {event.x, event.y});
        // Looking left or right also finds an event that stands one cell, half a tile, higher or
        // lower than the cell ahead.
        const bool isHalfATileOff = isAside && std::abs(dx) < 2 && std::abs(dy) < 2;
        return isHalfATileOff || Meets(event, cell);
    });
}

// Whether there is a table under the feet of somebody who would stand on the cell.
bool IsTable(MapCell cell) {
    // The feet cover the two lower cells of the square, and either is enough. A table needs all
    // the closed bits and at least one table bit.
    const auto isTable = [](int x, int y) {
        const int flags = WayFlags(Game().map, x, y);
        return (flags & TileClosed) == TileClosed && flags & TileTableBits;
    };
    return isTable(cell.x, cell.y + 1) || isTable(cell.x + 1, cell.y + 1);
}

} // namespace

bool IsMainEventRunning() { return Game().scripts.IsMainEventRunning() || Game().windows.windowsBusy; }

bool TestConfirm() {
    if (IsMainEventRunning()) return false;
    for (const int direction : LooksOf(Game().player)) {
        if (StartAhead(direction, 1)) return true;
        // The look across a table comes only after the nearer tile in the same direction has
        // started nothing.
        if (IsTable(CellAhead(direction, 1)) && StartAhead(direction, 2)) return true;
    }
    return StartNearest([](const Game_Event& event) {
        return event.TriggerKind() == TriggerConfirm && Meets(event, PlayerCell());
    });
}

Game_Event* EventOfArrival() {
    if (Game().player.steppedTo != PlayerCell()) return nullptr;
    return FindNearest([](const Game_Event& event) {
        return !event.meetsPlayer && Meets(event, PlayerCell()) && StartsByTouch(event);
    });
}

bool TestArrival() {
    Game_Player& player = Game().player;
    if (player.testedCell == PlayerCell()) return false;
    const bool byInput = player.steppedTo == PlayerCell(); // not carried there by a script
    // This returns before the cell is marked as tested, which keeps the arrival open for a later
    // call.
    if (byInput && IsMainEventRunning()) return false;     // tested as soon as that ends
    Game_Event* started = EventOfArrival();
    if (started) started->RequestStart();
    // The marks may change only now, because EventOfArrival needs `steppedTo` and the old
    // `meetsPlayer` flags. After a move by script it finds nothing, yet the flags are still
    // renewed, so an event met that way counts as known.
    player.testedCell = PlayerCell();
    player.steppedTo = Game_Player::NoCell;
    for (Game_Event& event : Game().map.events) event.meetsPlayer = Meets(event, PlayerCell());
    return started != nullptr;
}

bool TestPlayerBump(MapCell refusedAt) {
    return StartByPush(
        [&](const Game_Event& event) { return Meets(event, refusedAt) && !Meets(event, PlayerCell()); });
}

bool TestLockedIn() {
    return !CanLeaveTile(Game().player) &&
           StartByPush([](const Game_Event& event) { return Meets(event, PlayerCell()); });
}

void TestEventBump(Game_Character& character, MapCell refusedAt) {
    // Ids from 0 up belong to events, and the cast below relies on that.
    if (character.id < 0) return;
    auto& event = static_cast<Game_Event&>(character);
    const MapState& map = Game().map;
    const bool barsTheWay =
        ShareTile(map, refusedAt, PlayerCell()) && !ShareTile(map, {event.x, event.y}, PlayerCell());
    if (!barsTheWay) return;
    // Counts for every trigger kind and also while another event runs, but not on a route given by
    // a script.
    if (!event.forcedRunning) ++event.barredSteps;
    if (event.TriggerKind() != TriggerTouch || IsMainEventRunning()) return;
    event.RequestStart();
    Game().player.bumpedAt = PlayerCell();
}

void TestEventArrival(Game_Event& event) {
    const bool meets = Meets(event, PlayerCell());
    const bool isNew = meets && !event.meetsPlayer && event.TriggerKind() == TriggerTouch;
    if (!meets) event.meetsPlayer = false;
    // On its own route the event leaves the flag unset while another event runs. On a script's
    // route the flag is set without a start, so that contact is used up.
    if (!isNew || (IsMainEventRunning() && !event.forcedRunning)) return; // it is new at its next step, too
    event.meetsPlayer = true;
    if (!IsMainEventRunning()) event.RequestStart();
}

} // namespace Tarnel
