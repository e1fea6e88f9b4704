// The library's random generator: MT19937 with the seeding of 1998. The window seeds it from the clock when
// it starts; games draw from a generator of their own. Only for the main thread.
#pragma once

#include <cstdint>

namespace ReRuv {

void SeedLibraryRandom(uint32_t seed);
uint32_t NextLibraryRandom();

} // namespace ReRuv
