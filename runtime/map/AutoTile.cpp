#include "runtime/map/AutoTile.h"

namespace Tarnel {

int AutoTileShape(const MapState&, int, int, int) { return 0; }
int AutoTilePieceAt(int, int, int, int, int, bool) { return -1; }

} // namespace Tarnel
