#include "library/core/memory/TrackedMemory.h"

#include <algorithm>
#include <cstdlib>

namespace ReRuv {

void* TrackedAllocAligned(size_t size, size_t alignment, Caller) {
    void* block = nullptr;
    return posix_memalign(&block, std::max<size_t>(alignment, 16), std::max<size_t>(size, 1)) ? nullptr
                                                                                              : block;
}

void* TrackedAlloc(size_t size, Caller caller) { return TrackedAllocAligned(size, 0, caller); }

void* TrackedCalloc(size_t size, Caller) { return std::calloc(std::max<size_t>(size, 1), 1); }

void TrackedFree(void* block) { std::free(block); }

} // namespace ReRuv
