// Buffers for pixels on their way to and from the card. Uploads of one shape tend to repeat (a movie makes
// one in every frame), so a buffer is kept for the next upload and freed after it has been idle for a while.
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

    enum Kind { Surfaces, Textures }; // parts of a picture; whole textures with all their levels

    explicit TransferPool(Kind kind) : kind(kind) {}

    struct Entry {
        TransferShape shape;
        TrackedBytes memory; // null: the slot is free
        bool inUse = false;
        uint32_t useCount = 0;
        int64_t returnTime = 0;
    };

    // Returns the index of an entry that belongs to the caller until `Return`. -1 when too many are in use or
    // there is no memory.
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

// Holds an entry of the pool during its lifetime. Loading threads may use it too. The constructor waits while
// all entries of this shape are in use.
class Transfer {
public:
    Transfer(TransferPool& pool, const TransferShape& shape);
    Transfer(const Transfer&) = delete;
    ~Transfer();

    uint8_t* Memory() const { return memory; } // null without an entry

private:
    bool TakeOrMustWait(const TransferShape& shape);

    TransferPool& pool;
    int index = -1;
    uint8_t* memory = nullptr;
};

// An image over memory that belongs to the caller, with rows that follow each other without padding.
BaseImage ImageIn(uint8_t* memory, IntSize size, PixelFormat format);

} // namespace ReRuv::D3D9
