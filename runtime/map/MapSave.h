// The map and the player in a save file. Damage gives a false answer, and the reader is no longer `ok()`.
#pragma once

namespace Tarnel {

struct MapState;
struct Game_Player;
class SaveReader;
class SaveWriter;

void WriteMapState(SaveWriter& writer, const MapState& map);
bool ReadMapState(SaveReader& reader, MapState& map); // `Game_Map::Restore` makes it live
void WritePlayer(SaveWriter& writer, const Game_Player& player);
bool ReadPlayer(SaveReader& reader, Game_Player& player);

// Whether a map section that `ReadMapState` knows begins at the reader's place, which doesn't move.
bool IsOwnMapSection(const SaveReader& reader);

} // namespace Tarnel
