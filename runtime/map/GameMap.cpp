#include "runtime/map/GameMap.h"

#include "runtime/interpreter/CommonEventRunner.h"

namespace Tarnel {


const Game_Event* MapState::FindEvent(int id) const {
    for (const Game_Event& event : events)
        if (event.id == id) return &event;
    return nullptr;
}

Game_Event* MapState::FindEvent(int id) {
    return const_cast<Game_Event*>(static_cast<const MapState*>(this)->FindEvent(id));
}

Game_Map::Game_Map() = default;
Game_Map::~Game_Map() = default;

void Game_Map::Reset() {}
bool Game_Map::SetupEvents(int) { return false; }
bool Game_Map::LoadMap(int) { return false; }
void Game_Map::Restore(MapState) {}
void Game_Map::ApplyTileSet(int) {}
void Game_Map::PlayMapMusic() {}
Game_Character* Game_Map::FindCharacter(int) { return nullptr; }
void Game_Map::RefreshEvents() {}
void Game_Map::DrawTextInputBox(size_t) {}
bool Game_Map::IsPassable(int, int, int) const { return false; }
bool Game_Map::IsCellPassable(int, int) const { return false; }
bool Game_Map::IsCellFreeOfEvents(int, int) const { return false; }
void Game_Map::StartScroll(int, int, int) {}
void Game_Map::SetView(int, int) {}
void Game_Map::LimitView(int&, int&) const {}
void Game_Map::StartShake(int, int, int, int) {}
void Game_Map::StopShake() {}
void Game_Map::StartZoom(int, int, int, int) {}

void UpdateMap() {}
void ReloadTestPlayData() {}

} // namespace Tarnel
