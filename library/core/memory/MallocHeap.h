// Stands in for `Heap` under the address sanitizer, which sees use after free, overruns and leaks only in
// blocks that come from `malloc`.
#pragma once

#include "library/core/memory/Heap.h"

#include <map>

namespace ReRuv {

class MallocHeap {
public:
    MallocHeap(SystemMemory&, size_t) {}

    void* Alloc(const HeapRequest& request);
    void* ReallocMemory(void* block, const HeapRequest& request);
    size_t FreeMemory(void* block);
    size_t GetAllocSize(const void* block) const;
    bool Owns(const void* block) const { return blocks.contains(Hide(block)); }
    bool WasLastToLeave(const void*) const { return false; }

    void SetTime(uint16_t seconds) { time = seconds; }
    void DumpBlocks() const;
    void ErrorCheck() const {} // the sanitizer checks every access

private:
    struct Block {
        size_t size;
        BlockStamp stamp;
    };

    // A pointer in this list would keep the leak checker from seeing that the block is lost.
    static uintptr_t Hide(const void* block) { return ~reinterpret_cast<uintptr_t>(block); }

    std::map<uintptr_t, Block> blocks;
    uint32_t allocationNumber = 0;
    uint16_t time = 0;
};

} // namespace ReRuv
