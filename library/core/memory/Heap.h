// The allocator below the tracked memory. It takes large blocks from the system, divides them in constant
// time, and gives one back as soon as all of it is free. Every block carries its owner and a guard at both
// ends; any misuse or damage that the heap sees is logged and stops the program. It has no lock of its own.
#pragma once

#include "library/core/memory/SizeClasses.h"
#include "library/core/memory/SystemMemory.h"

#include <source_location>
#include <string_view>

namespace ReRuv {

struct HeapRequest {
    size_t size = 0;
    size_t alignment = HeapAlignment; // a power of two; less than 16 counts as 16
    std::source_location caller = std::source_location::current();
    bool zeroed = false; // only for a new block
};

class Heap {
public:
    // `growth` is what it takes from the system beyond a request that doesn't fit.
    constexpr Heap(SystemMemory& source, size_t growth) : system(source), autoGrowSize(growth) {}
    Heap(const Heap&) = delete;

    // Null for a size of 0 and when there is no memory; the old block stays as it is then.
    void* Alloc(const HeapRequest& request);
    void* ReallocMemory(void* block, const HeapRequest& request);

    size_t FreeMemory(void* block); // gives the size that it had
    size_t GetAllocSize(const void* block) const;
    bool Owns(const void* block) const { return MemInfoOf(block) != nullptr; }
    bool WasLastToLeave(const void* block) const { return block == lastToLeave; }

    void SetTime(uint16_t seconds) { time = seconds; }
    void DumpBlocks() const; // one line of the log for each block in use
    void ErrorCheck() const;

private:
    friend struct HeapSaboteur; // damages heaps in the tests

    struct Operation {
        std::string_view name, usedAfterFree;
    };
    struct Totals {
        size_t tags = 0, size = 0;
    };

    HeapMemInfo* MemInfoOf(const void* address) const;
    MemTag& CheckedTag(const void* block, const Operation& operation) const;

    void CheckClasses() const;

    bool GrowForRequest(size_t size);
    bool AddSystemMemory(size_t size);
    void SubHeapMemory(HeapMemInfo& info);

    void AddFreeTag(MemTag& tag);
    void TakeFreeTag(MemTag& tag);
    void* Carve(MemTag& tag, uint8_t* user, const HeapRequest& request);
    void Release(MemTag& tag);

    SystemMemory& system;
    size_t autoGrowSize;
    HeapMemInfo* systemBlocks = nullptr; // the newest first
    const void* lastToLeave = nullptr;   // the block whose release gave a system block back
    Totals used, free;
    uint32_t allocationNumber = 0;
    uint16_t time = 0;
    SizeClasses classes;
};

} // namespace ReRuv
