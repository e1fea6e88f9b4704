// The free blocks of a heap by size: each power of two is divided into 32 classes, and two levels of bitmaps
// tell which classes hold a block. A block that is large enough is thus found in constant time.
#pragma once

#include "library/core/memory/MemTag.h"

#include <array>
#include <bit>

namespace ReRuv {

struct SizeClasses {
    static constexpr unsigned FirstLevels = 48, SecondLevelBits = 5, SecondLevels = 1 << SecondLevelBits;

    // First level × 32 + second level.
    static constexpr unsigned Of(size_t size) {
        const unsigned first = unsigned(std::bit_width(size)) - 1;
        return first * SecondLevels + unsigned(size >> (first - SecondLevelBits)) % SecondLevels;
    }

    void Insert(MemTag& tag) {
        const unsigned index = Of(tag.size);
        tag.sizeClass = uint16_t(index);
        tag.prevInClass = nullptr;
        tag.nextInClass = lists[index];
        if (tag.nextInClass) tag.nextInClass->prevInClass = &tag;
        lists[index] = &tag;
        firstLevelMap |= uint64_t{1} << index / SecondLevels;
        secondLevelMaps[index / SecondLevels] |= 1u << index % SecondLevels;
    }

    void Remove(MemTag& tag) {
        const unsigned index = tag.sizeClass;
        (tag.prevInClass ? tag.prevInClass->nextInClass : lists[index]) = tag.nextInClass;
        if (tag.nextInClass) tag.nextInClass->prevInClass = tag.prevInClass;
        if (lists[index]) return;
        uint32_t& map = secondLevelMaps[index / SecondLevels];
        map &= ~(1u << index % SecondLevels);
        if (!map) firstLevelMap &= ~(uint64_t{1} << index / SecondLevels);
    }

    // The newest block of the same class if it is large enough, else a block of the next class that isn't
    // empty, or null.
    MemTag* FindAtLeast(size_t size) const {
        if (MemTag* alike = lists[Of(size)]; alike && alike->size >= size) return alike;
        const unsigned least = Of(size) + 1;
        unsigned first = least / SecondLevels;
        uint32_t candidates = secondLevelMaps[first] & ~0u << least % SecondLevels;
        if (!candidates) {
            const uint64_t higher = firstLevelMap & ~uint64_t{1} << first;
            if (!higher) return nullptr;
            first = unsigned(std::countr_zero(higher));
            candidates = secondLevelMaps[first];
        }
        return lists[first * SecondLevels + unsigned(std::countr_zero(candidates))];
    }

    uint64_t firstLevelMap = 0;
    std::array<uint32_t, FirstLevels> secondLevelMaps{};
    std::array<MemTag*, FirstLevels * SecondLevels> lists{};
};

} // namespace ReRuv
