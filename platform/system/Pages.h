// Memory straight from the system, in whole pages. A page costs nothing until it is written.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace Platform {

std::span<uint8_t> TakePages(size_t size); // zeroed, at least that large; empty when memory runs out
void GiveBackPages(std::span<uint8_t> pages);

} // namespace Platform
