/*
 * Serves the library's tracked allocations from two heaps, one for small and one for large blocks,
 * behind a single lock. Allocations pass through Allocate, which picks the heap by size; freeing
 * and resizing ask the heaps who owns the address. The live totals change under the same lock as
 * the heaps, so the two agree whenever the lock is free. Some functions call others here while
 * they hold the lock, so it must let the same thread take it again.
 */
#include "library/core/memory/TrackedMemory.h"

#include "library/core/Log.h"
#include "library/core/Time.h"
#include "library/core/TracedLock.h"
#include "library/core/memory/Heap.h"
#include "library/core/memory/MallocHeap.h"

#include <algorithm>

namespace ReRuv {
namespace {

#ifdef __SANITIZE_ADDRESS__
using BlockHeap = MallocHeap;
#else
using BlockHeap = Heap;
#endif

// Inclusive: 65536 bytes still go to the small heap, 65537 to the large one.
constexpr size_t LargestSmallBlock = 64 << 10;

struct Tracked {
    TracedLock lock;
    // Declared before the heaps, which receive references to them during construction.
    PagedMemory smallPages, largePages;
    BlockHeap small{smallPages, 4 << 20}, large{largePages, 32 << 20};
    size_t liveBlocks = 0, liveBytes = 0;

    // An address that neither heap owns goes to the one that can best report what is wrong with it.
    BlockHeap& HeapOf(const void* block) {
        if (small.Owns(block)) return small;
        return large.Owns(block) || !small.WasLastToLeave(block) ? large : small;
    }
};

// Never destroyed: static objects free their blocks when the program ends.
Tracked& Memory() {
    static Tracked& memory = *new Tracked;
    return memory;
}

void* Allocate(size_t size, size_t alignment, Caller caller, bool zeroed = false) {
    // A size of 0 becomes 1 here, before the heap is chosen, and adds 1 to the live bytes.
    const HeapRequest request{std::max<size_t>(size, 1), alignment, caller, zeroed};
    Tracked& memory = Memory();
    const TracedLockGuard guard(memory.lock);
    void* block = (request.size <= LargestSmallBlock ? memory.small : memory.large).Alloc(request);
    if (!block) {
        // Failure leaves the totals as they were. The log gets all live blocks before the check,
        // which may stop the program.
        DumpTrackedAllocs();
        CheckTrackedHeaps();
        return nullptr;
    }
    ++memory.liveBlocks;
    memory.liveBytes += request.size;
    return block;
}

} // namespace

void* TrackedAlloc(size_t size, Caller caller) { return Allocate(size, HeapAlignment, caller); }

void* TrackedAllocAligned(size_t size, size_t alignment, Caller caller) {
    return Allocate(size, alignment, caller);
}

void* TrackedCalloc(size_t size, Caller caller) { return Allocate(size, HeapAlignment, caller, true); }

void* TrackedRealloc(void* block, size_t size, Caller caller) {
    return TrackedReallocAligned(block, size, HeapAlignment, caller);
}

void* TrackedReallocAligned(void* block, size_t size, size_t alignment, Caller caller) {
    if (!block) return TrackedAllocAligned(size, alignment, caller);
    Tracked& memory = Memory();
    const TracedLockGuard guard(memory.lock);
    // The block stays with the heap that owns it, whatever its new size: one of 1 KiB that grows
    // to 1 MiB remains in the small heap. Ownership can therefore not be told from the size.
    BlockHeap& heap = memory.HeapOf(block);
    // Must be read before the move, after which the old address may no longer be valid.
    const size_t oldSize = heap.GetAllocSize(block);
    void* moved = heap.ReallocMemory(block, {size, alignment, caller});
    if (moved)
        memory.liveBytes += size - oldSize;
    else
        DumpTrackedAllocs();
    return moved;
}

void TrackedFree(void* block) {
    if (!block) return;
    Tracked& memory = Memory();
    const TracedLockGuard guard(memory.lock);
    memory.liveBytes -= memory.HeapOf(block).FreeMemory(block);
    --memory.liveBlocks;
}

size_t GetTrackedBlockCount() {
    const TracedLockGuard guard(Memory().lock);
    return Memory().liveBlocks;
}

size_t GetTrackedByteCount() {
    const TracedLockGuard guard(Memory().lock);
    return Memory().liveBytes;
}

void LogTrackedTotals() {
    const Tracked& memory = Memory();
    const TracedLockGuard guard(Memory().lock);
    LogFormat("\tTotal size:%d(%.3fkb)  Alloc num:%d", memory.liveBytes, float(memory.liveBytes) / 1024,
              memory.liveBlocks);
}

void DumpTrackedAllocs() {
    // Held over both heaps and the totals, so that no other thread changes them in between.
    const TracedLockGuard guard(Memory().lock);
    LogText("\n");
    LogText("Alloc memory dump\n");
    Memory().small.DumpBlocks();
    Memory().large.DumpBlocks();
    LogTrackedTotals();
    LogText("\n");
}

int CheckTrackedHeaps() {
    const TracedLockGuard guard(Memory().lock);
    Memory().small.ErrorCheck();
    Memory().large.ErrorCheck();
    return 0;
}

int InitTrackedMemory() { return UpdateTrackedMemory(); }

int UpdateTrackedMemory() {
    // Wraps to 0 after 65535 seconds, a little over 18 hours, so stamps order blocks only within
    // such a span.
    const auto seconds = uint16_t(GetSystemMilliseconds() / 1000);
    const TracedLockGuard guard(Memory().lock);
    Memory().small.SetTime(seconds);
    Memory().large.SetTime(seconds);
    return 0;
}

int EndTrackedMemory() {
    const TracedLockGuard guard(Memory().lock);
    Memory().smallPages.DropSpare();
    Memory().largePages.DropSpare();
    return 0;
}

} // namespace ReRuv
