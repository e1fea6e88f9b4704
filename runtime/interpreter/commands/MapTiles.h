// Tile numbers of scripts.
#pragma once

#include <cstdint>

namespace Tarnel {

// Older games count 16 auto-tile slots, today there are 32.
int32_t AdaptChipIndexFromScript(int32_t index);
int32_t AdaptChipIndexToScript(int32_t index); // -1 for a slot that they don't know

} // namespace Tarnel
