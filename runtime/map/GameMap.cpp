/*
 * Loads a map, joins its events with those already in the state, and runs it frame by frame.
 * SetupEvents empties the event list before LoadMap, while Restore first puts the saved state in
 * place, so that BindEvents can keep events by ID. Events point into the loaded file, so the two
 * are replaced together. In a frame, pages are refreshed on request, then the view and the events
 * move, and the parallel scripts run last.
 */
#include "runtime/map/GameMap.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/base/Session.h"
#include "runtime/base/Shutdown.h"
#include "runtime/data/Database.h"
#include "runtime/data/MapFile.h"
#include "runtime/data/TileSets.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/CharacterEffects.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/EventTriggers.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapView.h"
#include "runtime/map/MoveRoutes.h"
#include "runtime/map/TileGrid.h"
#include "runtime/presentation/sound/SoundManager.h"

#include <utility>

namespace Tarnel {

namespace {

int LoopOf(int mapId) {
    const Database& database = Game().systemDatabase;
    // A map list whose loop item isn't a number gives maps that don't loop.
    if (database.GetDatabaseItemKind(MapListType, MapLoopItem) != IntegerItem) return MapLoopNone;
    return database.ReadDatabaseValue(MapListType, mapId, MapLoopItem);
}

// A number in the map list goes to Play, except -2, which leaves the present sound alone. A text
// goes through PlayFile first, and Play follows only if the answer isn't AllDone.
void PlayListedSound(int kind, int mapId, int item) {
    const Database& database = Game().systemDatabase;
    SoundManager& sound = Game().sound;
    constexpr int KeepPlaying = -2;
    int number = KeepPlaying;
    switch (database.GetDatabaseItemKind(MapListType, item)) {
    case IntegerItem:
        number = database.ReadDatabaseValue(MapListType, mapId, item);
        if (number == KeepPlaying) return;
        break;
    case TextItem:
        number = sound.PlayFile(kind, MapMusicFade, 0, 100, 100, 0,
                                database.ReadDatabaseString(MapListType, mapId, item));
        if (number == SoundManager::AllDone) return;
        break;
    default: return;
    }
    sound.Play(kind, number, MapMusicFade, 0, -1);
}

Game_Event MakeEvent(const MapEvent& source) {
    Game_Event event;
    event.id = source.id;
    event.source = &source;
    // Places count half tiles, so tile 7 becomes cell 14. The product is formed in 64 bits because
    // a large value from the file could overflow 32.
    event.x = int32_t(2 * int64_t(source.x));
    event.y = int32_t(2 * int64_t(source.y));
    event.passThrough = 1; // as long as no page is active
    return event;
}

// Run once, when the event is made: a page that stands half a tile up moves it from cell 14 to 13.
// Without an active page the first page decides.
void PlaceByPage(Game_Event& event) {
    const EventPage* page = event.ActivePage();
    const MoveRoute& route = page ? page->route : event.source->pages.front().route;
    event.y -= route.StandsHalfATileUp();
    event.x -= route.StandsHalfATileLeft();
}

void UpdateEvent(Game_Event& event) {
    UpdateEffects(event);
    // Stops at 0, since a value below would make the event count as not erased: 1 frame left minus
    // a factor of 2 gives 0, not -1.
    if (event.eraseLeft > 0) event.eraseLeft = std::max(0, event.eraseLeft - Game().values.frameFactor);
    const bool moved = UpdateMovement(event);
    // Arrival is tested before the route is updated, while the event still stands on the cell it
    // has reached.
    if (moved && !IsBetweenCells(event)) TestEventArrival(event);
    UpdateEventRoute(event, moved);
    UpdateAnimation(event, moved);
}

// All events are placed before the first one moves, so it also finds those that come later in the
// list. Each is placed again after its own update, so the later ones find it where it is now. The
// places hold only during this loop.
void MoveEvents(Game_Map& map) {
    EventPlaces& places = map.eventPlaces;
    const auto place = [&](size_t i) { places.Set(i, WrapCell(map, {map.events[i].x, map.events[i].y})); };
    places.Resize(map.events.size());
    for (size_t i = 0; i < map.events.size(); ++i) place(i);
    for (size_t i = 0; i < map.events.size(); ++i) {
        UpdateEvent(map.events[i]);
        if (!places.IsEmpty()) place(i);
    }
    places.Clear();
}

} // namespace

const Game_Event* MapState::FindEvent(int id) const {
    // Where two events share an ID, the first in the list is found.
    for (const Game_Event& event : events)
        if (event.id == id) return &event;
    return nullptr;
}

Game_Event* MapState::FindEvent(int id) {
    return const_cast<Game_Event*>(static_cast<const MapState*>(this)->FindEvent(id));
}

Game_Map::Game_Map() = default;
Game_Map::~Game_Map() = default;

Game_Character* Game_Map::FindCharacter(int number) {
    if (number >= 0) return FindEvent(number);
    Game_Player& player = Game().player;
    if (number == player.id) return &player;
    for (Game_Character& follower : player.followers)
        if (follower.id == number) return &follower;
    return nullptr;
}

// Loading.

void Game_Map::Reset() {
    // Replaces only the part that saves keep; mapSettingTable and frameCounter, for instance, stay
    // as they are.
    static_cast<MapState&>(*this) = {};
    Game().scripts.DropRunners();
    Game().scripts.DropParallelScripts();
    eventIdsByName.clear();
    reportedFaults.clear();
    refreshRequest = 0;
}

bool Game_Map::SetupEvents(int id) {
    // With the list empty, BindEvents makes every event anew, so erased ones are back even when
    // the same map is entered again.
    events.clear();
    Game().scripts.DropRunners();
    Game().scripts.DropParallelScripts();
    reportedFaults.clear();
    scrollLeftX = scrollLeftY = 0;
    shakes = {};
    zoom = {};
    return LoadMap(id);
}

bool Game_Map::LoadMap(int id) {
    std::string name = Game().systemDatabase.ReadDatabaseString(MapListType, id, MapFileItem);
    if (name == "<<ERROR>>") name.clear();
    std::shared_ptr<const MapData> loaded = LoadMapFile(name);
    // LoadMap has changed nothing of the state up to here, so a failure leaves the former map's
    // size, layers and file in place.
    if (!loaded) {
        QuitAfterFailure();
        return false;
    }
    mapId = id;
    width = loaded->header.width;
    height = loaded->header.height;
    layers = loaded->layers;
    const int loop = LoopOf(id);
    loopX = loop == MapLoopAcross || loop == MapLoopBoth;
    loopY = loop == MapLoopDown || loop == MapLoopBoth;
    const int tileSetCount = Game().tileSets.Count();
    const int wanted = loaded->header.tileSetIndex;
    // An index outside the list falls back to tile set 0.
    ApplyTileSet(wanted >= 0 && wanted < tileSetCount ? wanted : 0);
    // Gives the file away, so everything needed from its header and layers must be read before.
    BindEvents(std::move(loaded));

    Game().scripts.CreateRunners();
    Game().values.tileTablesChanged = true;
    return true;
}

void Game_Map::BindEvents(std::shared_ptr<const MapData> newFile) {
    // The old events' source pointers lead into the old file, which the next line may free. Only
    // their IDs and state may be used after that, and each one kept gets a new source.
    const std::vector<Game_Event> before = std::exchange(events, {});
    file = std::move(newFile);
    Game().scripts.DropParallelScripts();
    eventIdsByName.clear();

    // Both lists have ascending IDs; events of one ID keep their order.
    size_t old = 0;
    std::vector<size_t> added;
    // Walks both lists side by side. With old IDs 1, 3, 4 and IDs 1, 2, 4 in the file, 1 and 4 are
    // kept, 2 is made and 3 is dropped.
    for (const MapEvent& source : file->events) {
        eventIdsByName[source.name] = source.id;
        while (old < before.size() && before[old].id < source.id) ++old;
        if (old < before.size() && before[old].id == source.id) {
            Game_Event& event = events.emplace_back(before[old++]);
            event.source = &source;
            if (event.activePage >= int32_t(source.pages.size())) event.LeavePage();
        } else {
            // Notes indexes, not pointers, because the list may still move in memory as it grows.
            added.push_back(events.size());
            events.push_back(MakeEvent(source));
        }
    }
    // Waits until the list is complete, since scripts are found by an event's position in it.
    for (const Game_Event& event : events) RenewParallelScript(event);
    // Only new events choose a page now; those kept hold theirs until the next refresh.
    // PlaceByPage needs the page that Refresh has chosen.
    for (size_t i : added) {
        events[i].Refresh();
        PlaceByPage(events[i]);
    }
}

void Game_Map::ApplyTileSet(int number) {
    const std::vector<TileSet>& tileSets = Game().tileSets.tileSets;
    if (number < 0 || size_t(number) >= tileSets.size()) return;
    tileSet = number;
    tileFileNames = tileSets[number].fileNames;
    // The second copy stays as the set has it, so that Restore can tell which flags were changed.
    tileFlags = baseTileFlags = tileSets[number].tileFlags;
    tileTags = tileSets[number].tileTags;
}

bool Game_Map::Restore(MapState state) {
    if (state.mapId < 0) {
        Reset();
        return true;
    }
    // LoadMap overwrites layers, tile set and flags with those of the files, so the saved ones are
    // set aside first.
    const size_t savedEvents = state.events.size();
    const int savedTileSet = state.tileSet;
    const MapLayers savedLayers = state.layers;
    const std::vector<int32_t> savedFlags = state.tileFlags, savedBase = state.baseTileFlags;
    static_cast<MapState&>(*this) = std::move(state);
    reportedFaults.clear();
    // The failure is dealt with in LoadMap; false is kept for a file that has fewer events than
    // the save.
    if (!LoadMap(mapId)) return true;

    // A saved layer of another size doesn't fit the file's map, so the file's own layer stays.
    for (size_t i = 0; i < layers.size(); ++i)
        if (savedLayers[i].size() == layers[i].size()) layers[i] = savedLayers[i];
    ApplyTileSet(savedTileSet);
    const size_t flagCount = std::min({savedFlags.size(), savedBase.size(), tileFlags.size()});
    // Carries over only flags that differed from their set: saved 15 over base 0 gives 15, while
    // saved 0 over base 0 leaves what the tile set says now.
    for (size_t i = 0; i < flagCount; ++i)
        if (savedFlags[i] != savedBase[i]) tileFlags[i] = savedFlags[i];
    refreshRequest = 1;
    return file->events.size() >= savedEvents;
}

void Game_Map::PlayMapMusic() {
    PlayListedSound(SoundBgm, mapId, MapBgmItem);
    PlayListedSound(SoundBgs, mapId, MapBgsItem);
}

// One frame.

void Game_Map::RefreshEvents() {
    for (size_t i = 0; i < events.size(); ++i) events[i].Refresh();
    Game().scripts.RefreshRunners();
    refreshRequest = 0;
}

void Game_Map::RenewParallelScript(const Game_Event& event) {
    // The position comes from the address, so the event must be an element of this map's list, not
    // a copy.
    Game().scripts.RenewParallelScript(&event - events.data());
}

void UpdateMap() {
    Game_Map& map = Game().map;
    if (map.mapId < 0) return;
    Game().scripts.commandStepCounter = 0;
    map.frameCounter += Game().values.frameFactor;
    // However many changes asked for it since the last frame, the pages are chosen once, before
    // anything moves.
    if (map.refreshRequest) map.RefreshEvents();
    UpdateScrollShakeZoom();
    MoveEvents(map);
    Game().scripts.RunParallelScripts();
}

// What scripts ask.

bool Game_Map::IsCellPassable(int x, int y) const {
    return IsCellInside(*this, x, y) && WayBits(*this, x, y) != TileClosed;
}

bool Game_Map::IsPassable(int x, int y, int direction) const {
    if (direction != 0) return HalfStepFree(*this, x, y, direction);
    // A character covers two by two cells, but only the lower two count: at (4, 6) these are (4,
    // 7) and (5, 7).
    return IsCellPassable(x, y + 1) && IsCellPassable(x + 1, y + 1);
}

bool Game_Map::IsCellFreeOfEvents(int x, int y) const {
    // Both sides are wrapped, so an event across the edge of a looping map is found too. One at
    // (4, 6) takes the cells up to (5, 7); (6, 7) is free of it.
    const MapCell cell = WrapCell(*this, {x, y});
    for (const Game_Event& event : events) {
        if (!Blocks(event)) continue;
        for (const MapCell corner : {MapCell{0, 0}, {1, 0}, {0, 1}, {1, 1}})
            if (WrapCell(*this, {event.x + corner.x, event.y + corner.y}) == cell) return false;
    }
    return true;
}

} // namespace Tarnel
