#include "runtime/map/MapSave.h"

namespace Tarnel {

void WriteMapState(SaveWriter&, const MapState&) {}
bool ReadMapState(SaveReader&, MapState&) { return false; }
void WritePlayer(SaveWriter&, const Game_Player&) {}
bool ReadPlayer(SaveReader&, Game_Player&) { return false; }
bool IsOwnMapSection(const SaveReader&) { return false; }

} // namespace Tarnel
