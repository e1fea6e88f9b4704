// Undoes the filters that PNG applies to its rows.
#pragma once

#include <cstdint>

namespace ReRuv {

// Changes the row in place. `above` is the finished row over it, or zeros; `pixelBytes` is the distance to
// the left neighbour (1 to 8). An unknown filter counts as none.
void UnfilterPngRow(int filter, uint8_t* row, const uint8_t* above, int64_t size, int pixelBytes);

} // namespace ReRuv
