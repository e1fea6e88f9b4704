// Chip numbers as authors write them in commands.
#pragma once

namespace Tarnel {

// The tileset index (0 to 31 auto-tiles, from 32 plain tiles) of a chip number. An impossible one is
// reported: 0.
int ConvertChipNumber(int chipNumber);

} // namespace Tarnel
