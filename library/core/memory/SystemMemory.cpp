/*
 * Hands out pages and keeps at most one returned block as a spare.
 */
#include "library/core/memory/SystemMemory.h"

#include "platform/system/Pages.h"

#include <utility>

namespace ReRuv {

SystemBlock PagedMemory::Alloc(size_t size) {
    // Not marked as zeroed, since the spare still holds its last user's bytes.
    if (spare.size() >= size) return {std::exchange(spare, {})};
    DropSpare();
    return {Platform::TakePages(size), true};
}

void PagedMemory::Free(std::span<uint8_t> bytes) {
    constexpr size_t LargestSpare = 64 << 20;
    // Whichever block isn't kept goes back: an oversized one itself, else the previous spare.
    Platform::GiveBackPages(bytes.size() > LargestSpare ? bytes : std::exchange(spare, bytes));
}

void PagedMemory::DropSpare() { Platform::GiveBackPages(std::exchange(spare, {})); }

} // namespace ReRuv
