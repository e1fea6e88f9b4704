// Tile numbers of scripts.
#pragma once

#include <cstdint>

namespace Tarnel {

// Convert tileset indices for games with older data, which have 16 auto-tile slots in place of 32.
int32_t AdaptChipIndexFromScript(int32_t index);
int32_t AdaptChipIndexToScript(int32_t index); // -1 for a slot that they lack

} // namespace Tarnel
