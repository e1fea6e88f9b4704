// How a heap lays out its memory. A system block begins with a `HeapMemInfo`; blocks follow without gaps:
//
//     MemTag, ending in a guard | padding | distance to the tag | the user's bytes | guard
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

namespace ReRuv {

constexpr size_t HeapAlignment = 16;
constexpr size_t RoundUp(size_t size, size_t alignment) { return (size + alignment - 1) & ~(alignment - 1); }

// Who asked for a block, and when.
struct BlockStamp {
    const char* file = "NoName";
    uint32_t line = 0;
    uint32_t number : 24 = 0; // counts a heap's allocations
    uint16_t time = 0;        // seconds
};

struct HeapGuard {
    static constexpr uint64_t Pattern = 0xAAAA'AAAA'AAAA'AAAA;
    uint64_t words[2] = {Pattern, Pattern};
    bool IsIntact() const { return words[0] == Pattern && words[1] == Pattern; }
};

struct HeapMemInfo;

struct MemTag {
    static constexpr uint32_t Magic = 0x4D454D44; // "DMEM"
    using Distance = uint32_t;

    uint32_t magicId = Magic;
    bool inUse = false;
    uint16_t sizeClass = 0; // while it is free
    size_t size = 0;        // of the whole block
    size_t userSize = 0;
    uint8_t* userAddress = nullptr;
    HeapMemInfo* memInfo = nullptr;
    MemTag* prev = nullptr;                                // the block just below in the same system block
    MemTag *prevInClass = nullptr, *nextInClass = nullptr; // while it is free
    BlockStamp stamp{"Free"};
    HeapGuard frontGuard;

    uint8_t* Begin() { return reinterpret_cast<uint8_t*>(this); }
    uint8_t* End() { return Begin() + size; }
    MemTag* Next(); // the block just above in the same system block, or null
    HeapGuard& BackGuard() { return reinterpret_cast<HeapGuard*>(End())[-1]; }
    bool HasIntactGuards() { return frontGuard.IsIntact() && BackGuard().IsIntact(); }

    static Distance DistanceBefore(const uint8_t* user) {
        Distance distance;
        std::memcpy(&distance, user - sizeof distance, sizeof distance);
        return distance;
    }
};

struct alignas(HeapAlignment) HeapMemInfo {
    std::span<uint8_t> bytes;     // the whole system block
    uint8_t* untouched = nullptr; // from here on all bytes are still zero, except the last guard
    size_t usedTagCount = 0;
    HeapMemInfo* next = nullptr;

    uint8_t* Begin() { return bytes.data() + sizeof(HeapMemInfo); }
    uint8_t* End() { return bytes.data() + bytes.size(); }
    MemTag* FirstTag() { return reinterpret_cast<MemTag*>(Begin()); }
    size_t UsableSize() const { return bytes.size() - sizeof(HeapMemInfo); }
    bool Holds(MemTag& tag) { return tag.size >= sizeof(MemTag) && tag.size <= size_t(End() - tag.Begin()); }
};

inline MemTag* MemTag::Next() { return End() == memInfo->End() ? nullptr : reinterpret_cast<MemTag*>(End()); }

} // namespace ReRuv
