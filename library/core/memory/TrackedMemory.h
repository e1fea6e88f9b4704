// The library's memory for what is large or lives long: pixels, samples, archive images, the records behind
// handles. Every block knows the line that asked for it, and what is left at the library's end goes to the
// log. Any thread may use it. It takes a lock, so use ordinary memory for the strings and scratch vectors of
// a draw.
//
//     TrackedVector<int16_t> samples(count);                        // throws std::bad_alloc
//     TrackedBytes pixels(static_cast<uint8_t*>(TrackedCalloc(n))); // null when there is no memory
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <source_location>
#include <vector>

namespace ReRuv {

using Caller = std::source_location;

// Null when there is no memory. A size of 0 counts as 1. Alignments are powers of two, and at least 16.
void* TrackedAlloc(size_t size, Caller caller = Caller::current());
void* TrackedAllocAligned(size_t size, size_t alignment, Caller caller = Caller::current());
void* TrackedCalloc(size_t size, Caller caller = Caller::current()); // zeroed

// `block` may be null. Null means failure, also for a size of 0; the old block then stays valid.
void* TrackedRealloc(void* block, size_t size, Caller caller = Caller::current());
void* TrackedReallocAligned(void* block, size_t size, size_t alignment, Caller caller = Caller::current());

// Null is ignored. A foreign, damaged or already freed block is logged and stops the program.
void TrackedFree(void* block);

size_t GetTrackedBlockCount();
size_t GetTrackedByteCount(); // sum of the requested sizes
void LogTrackedTotals();
void DumpTrackedAllocs();
int CheckTrackedHeaps(); // 0; damage is logged and stops the program

int InitTrackedMemory();   // the first allocation does it too
int UpdateTrackedMemory(); // sets the time with which new blocks are stamped
int EndTrackedMemory();    // gives unused memory back to the system; live blocks stay valid

struct TrackedDeleter {
    void operator()(void* block) const { TrackedFree(block); }
};
using TrackedBytes = std::unique_ptr<uint8_t[], TrackedDeleter>;

template <class T>
struct TrackedAllocator {
    using value_type = T;

    TrackedAllocator() = default;
    template <class Other>
    TrackedAllocator(const TrackedAllocator<Other>&) {}
    bool operator==(const TrackedAllocator&) const = default;

    T* allocate(size_t count) {
        if (void* block = TrackedAllocAligned(count * sizeof(T), alignof(T))) return static_cast<T*>(block);
        throw std::bad_alloc();
    }
    void deallocate(T* block, size_t) { TrackedFree(block); }
};

template <class T>
using TrackedVector = std::vector<T, TrackedAllocator<T>>;

} // namespace ReRuv
