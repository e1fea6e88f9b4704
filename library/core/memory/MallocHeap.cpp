/*
 * Takes each block straight from the C library and keeps its size and stamp in a map under the
 * hidden address. Alloc adds the entry and FreeMemory removes it; FreeMemory and GetAllocSize stop
 * the program for an address without one.
 */
#include "library/core/memory/MallocHeap.h"

#include "library/core/memory/HeapReports.h"

#include <algorithm>
#include <cstdlib>

namespace ReRuv {

void* MallocHeap::Alloc(const HeapRequest& request) {
    void* block = nullptr;
    if (request.size == 0) return nullptr;
    // calloc promises only the basic alignment, so zeroed blocks with a stricter one are cleared
    // by hand.
    if (request.zeroed && request.alignment <= HeapAlignment)
        block = std::calloc(request.size, 1);
    else if (posix_memalign(&block, std::max(request.alignment, HeapAlignment), request.size) == 0 &&
             request.zeroed)
        std::memset(block, 0, request.size);
    // The mask fits the number to its 24-bit field: 16777215 is followed by 0.
    const BlockStamp stamp{request.caller.file_name(), request.caller.line(), ++allocationNumber & 0xFFFFFF,
                           time};
    if (block) blocks[Hide(block)] = {request.size, stamp};
    return block;
}

void* MallocHeap::ReallocMemory(void* block, const HeapRequest& request) {
    void* moved = Alloc(request);
    if (!moved) return nullptr;
    // Growing from 10 to 30 bytes copies 10, and so does shrinking from 30 to 10.
    std::memcpy(moved, block, std::min(GetAllocSize(block), request.size));
    FreeMemory(block);
    return moved;
}

size_t MallocHeap::FreeMemory(void* block) {
    const auto entry = blocks.extract(Hide(block));
    if (!entry) StopForHeapError("FreeMemory", BadMagicText);
    std::free(block);
    return entry.mapped().size;
}

size_t MallocHeap::GetAllocSize(const void* block) const {
    if (!Owns(block)) StopForHeapError("GetAllocSize", BadMagicText);
    return blocks.at(Hide(block)).size;
}

void MallocHeap::DumpBlocks() const {
    // Inverting the key a second time gives the address back.
    for (const auto& [hidden, block] : blocks)
        LogHeapBlock(block.stamp, block.size, {reinterpret_cast<const uint8_t*>(~hidden), block.size});
}

} // namespace ReRuv
