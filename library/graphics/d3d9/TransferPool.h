// Memory through which pixels go to the card and come back. Uploads of one shape follow each other, every
// frame for a movie, so a block is kept for the next one and freed when nobody has asked for it for a while.
#pragma once

#include "library/core/memory/TrackedMemory.h"
#include "library/graphics/d3d9/TextureFormats.h"
#include "library/image/BaseImage.h"

#include <vector>

namespace ReRuv::D3D9 {

struct TransferShape {
    IntSize size;
    PixelFormat format = PixelFormat::None; // not a compressed one
    int levels = 1;
    bool cube = false;

    size_t Bytes() const;
    bool operator==(const TransferShape&) const = default;
};

// For the main thread only.
class TransferPool {
public:
    static constexpr int Capacity = 2048, MostOfOneShape = 16;
    static constexpr int64_t IdleMilliseconds = 2000;

    enum Kind { Surfaces, Textures }; // for parts of a picture, and for whole textures with all their levels

    explicit TransferPool(Kind kind) : kind(kind) {}

    struct Entry {
        TransferShape shape;
        TrackedBytes memory; // null: the slot is free
        bool inUse = false;
        uint32_t useCount = 0;
        int64_t returnTime = 0;
    };

    // The number of an entry that is the caller's until `Return`. -1 when too many are in use, or without
    // memory.
    int Get(const TransferShape& shape);
    void Return(int index);
    const Entry& operator[](int index) const { return entries[size_t(index)]; }
    int Count() const;
    int CountInUse(const TransferShape& shape) const;

    void Release(bool keepInUse);
    void ReleaseIdle();

private:
    int FreeSlot();
    bool CreateObject(Entry& entry);
    void LogEntries() const;

    Kind kind;
    std::vector<Entry> entries;
    bool hasFailedBefore = false;
};

// An entry for as long as this lives. Also for loading threads; it waits while they hold all of its shape.
class Transfer {
public:
    Transfer(TransferPool& pool, const TransferShape& shape);
    Transfer(const Transfer&) = delete;
    ~Transfer();

    uint8_t* Memory() const { return memory; } // null when there is none

private:
    bool TakeOrMustWait(const TransferShape& shape);

    TransferPool& pool;
    int index = -1;
    uint8_t* memory = nullptr;
};

// Rows without gaps, in memory that the caller keeps.
BaseImage ImageIn(uint8_t* memory, IntSize size, PixelFormat format);

} // namespace ReRuv::D3D9
