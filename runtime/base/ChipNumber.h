// Chip numbers as authors write them in commands.
#pragma once

namespace Tarnel {

// Gives the tileset index of a chip number: 0 to 31 are auto-tiles, plain tiles start at 32. An impossible
// chip number is reported and gives 0.
int ConvertChipNumber(int chipNumber);

} // namespace Tarnel
