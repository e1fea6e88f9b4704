/*
 * Serves requests from free blocks found by size and joins neighbours again when they are
 * released. The blocks of a system block lie end to end, each headed by its `MemTag`; the free
 * ones are also listed in `classes`. `Alloc` takes a free block out of its class and `Carve` cuts
 * it to size, while `FreeMemory` finds the tag through `CheckedTag`, merges it with free
 * neighbours and lists the result. `ReallocMemory` combines `Release` and `Carve` to resize in
 * place where it can. Two rules hold between calls: no two free blocks are neighbours, and a block
 * leaves its class before its size changes.
 */
#include "library/core/memory/Heap.h"

#include "library/core/Log.h"
#include "library/core/memory/HeapReports.h"

#include <algorithm>
#include <new>

namespace ReRuv {
namespace {

constexpr size_t Mebibyte = 1 << 20;
// These limits keep the sums of sizes and offsets in `Alloc` far from overflowing 64 bits.
constexpr size_t LargestRequest = size_t{1} << 40, LargestAlignment = size_t{1} << 30;
constexpr size_t LeastUserOffset = sizeof(MemTag) + sizeof(MemTag::Distance);
// A smaller remainder stays with the block it was cut from, as it could hardly serve a request
// with its own tag, distance and guard.
constexpr size_t SmallestFreeBlock = 144;
static_assert(SmallestFreeBlock >= LeastUserOffset + sizeof(HeapGuard));

size_t AlignmentOf(const HeapRequest& request) { return std::max(request.alignment, HeapAlignment); }

// The power of two is tested after raising the alignment to 16: an alignment of 3 passes as 16,
// but 24 is refused.
bool IsPossible(const HeapRequest& request) {
    return request.size > 0 && request.size <= LargestRequest && request.alignment <= LargestAlignment &&
           std::has_single_bit(AlignmentOf(request));
}

// The bytes from the user's address to the end of the block.
size_t RoomFor(const HeapRequest& request) {
    // 100 bytes aligned to 16 need 112 bytes and the guard; aligned to 64 they need 128 and the
    // guard.
    return RoundUp(request.size, AlignmentOf(request)) + sizeof(HeapGuard);
}

size_t Address(const void* pointer) { return reinterpret_cast<uintptr_t>(pointer); }

// The block above is found through the new size, so after a merge or a split its `prev` must be
// pointed at this tag.
void SetSize(MemTag& tag, size_t size) {
    tag.size = size;
    if (MemTag* next = tag.Next()) next->prev = &tag;
}

} // namespace

[[gnu::flatten]] void* Heap::Alloc(const HeapRequest& request) {
    if (!IsPossible(request)) return nullptr;
    const size_t alignment = AlignmentOf(request);
    // The worst case: blocks start at multiples of 16, so a larger alignment can skip at most
    // `alignment - 16` further bytes, for example 48 for an alignment of 64.
    const size_t largestUserOffset = RoundUp(LeastUserOffset, HeapAlignment) + alignment - HeapAlignment;
    const size_t searchSize = largestUserOffset + RoomFor(request);
    MemTag* tag;
    while (!(tag = classes.FindAtLeast(searchSize)))
        if (!GrowForRequest(searchSize)) return nullptr;
    if (tag->size < searchSize)
        StopForHeapError(FormatText("TLSF カテゴリ構造エラー 2  MemTag->Size %d", tag->size), nullptr);

    uint8_t* user = reinterpret_cast<uint8_t*>(RoundUp(Address(tag) + LeastUserOffset, alignment));
    // Pages that nobody has written are left alone: they hold zeros and cost nothing yet.
    if (const uint8_t* untouched = tag->memInfo->untouched; request.zeroed && user < untouched)
        std::memset(user, 0, std::min(request.size, size_t(untouched - user)));
    TakeFreeTag(*tag);
    // `Carve` raises `untouched`, so the zeroing above has to come first.
    return Carve(*tag, user, request);
}

// Unlike `realloc`, a null block gives null and no new memory, and a size of 0 leaves the block
// allocated.
void* Heap::ReallocMemory(void* block, const HeapRequest& request) {
    if (!block) return nullptr;
    MemTag& tag = CheckedTag(block, {"ReallocMemory", "解放済みのメモリに対して再確保をしようとしました"});
    if (!IsPossible(request)) return nullptr;

    MemTag* next = tag.Next();
    // The room reaches from the user's address to the end of this block, or of the block above if
    // that is free.
    const size_t room = size_t((next && !next->inUse ? next->End() : tag.End()) - tag.userAddress);
    if (room >= RoomFor(request) && Address(block) % AlignmentOf(request) == 0) {
        // The user's bytes stay where they are. The system block's count may drop to 0 between
        // these two calls, but only `FreeMemory` acts on that.
        Release(tag);
        return Carve(tag, tag.userAddress, request);
    }
    // The old block is freed only after the new one exists, so a failure leaves it untouched.
    void* moved = Alloc(request);
    if (!moved) return nullptr;
    std::memcpy(moved, block, std::min(tag.userSize, request.size));
    FreeMemory(block);
    return moved;
}

[[gnu::flatten]] size_t Heap::FreeMemory(void* block) {
    if (!block) return 0;
    MemTag* tag = &CheckedTag(block, {"FreeMemory", "解放済みのメモリに対して再度解放しようとしました"});
    // Read now, because the tag's memory may go back to the system below.
    const size_t userSize = tag->userSize;
    Release(*tag);
    if (tag->prev && !tag->prev->inUse) {
        const size_t size = tag->size;
        tag = tag->prev;
        // The lower block is taken out with its old size; otherwise `free.size` would shrink by
        // the merged size.
        TakeFreeTag(*tag);
        SetSize(*tag, tag->size + size);
    }
    AddFreeTag(*tag);
    if (tag->memInfo->usedTagCount == 0) {
        // Its tag is about to vanish with the system block. Remembering the address lets
        // `CheckedTag` still report a second release as such.
        lastToLeave = block;
        SubHeapMemory(*tag->memInfo);
    }
    return userSize;
}

size_t Heap::GetAllocSize(const void* block) const {
    return CheckedTag(block,
                      {"GetAllocSize", "解放済みのメモリに対して確保メモリサイズの取得を行おうとしました"})
        .userSize;
}

// The unsigned difference covers both ends with one comparison: an address 16 bytes below
// `Begin()` wraps to 2^64 - 16, which is beyond any usable size.
HeapMemInfo* Heap::MemInfoOf(const void* address) const {
    HeapMemInfo* info = systemBlocks;
    while (info && Address(address) - Address(info->Begin()) >= info->UsableSize()) info = info->next;
    return info;
}

// Reads nothing outside the heap's own memory, whatever the address.
MemTag& Heap::CheckedTag(const void* block, const Operation& operation) const {
    HeapMemInfo* info = MemInfoOf(block);
    if (!info)
        StopForHeapError(operation.name, WasLastToLeave(block) ? operation.usedAfterFree : BadMagicText);
    const size_t distance = MemTag::DistanceBefore(static_cast<const uint8_t*>(block));
    const size_t address = Address(block) - distance;
    auto* tag = reinterpret_cast<MemTag*>(address);
    // Tested before the tag is read: the distance must leave room for a tag and must not lead
    // below the first block.
    const bool isPlausible = distance >= LeastUserOffset &&
                             distance <= Address(block) - Address(info->Begin()) &&
                             address % HeapAlignment == 0;
    if (!isPlausible || tag->magicId != MemTag::Magic || tag->userAddress != block || !info->Holds(*tag))
        StopForHeapError(operation.name, BadMagicText);
    if (!tag->inUse) StopForHeapError(operation.name, operation.usedAfterFree, tag);
    if (!tag->HasIntactGuards()) StopForHeapError(operation.name, BrokenGuardText, tag);
    return *tag;
}

// If the system is short of memory, this asks for less and less beyond what is needed.
bool Heap::GrowForRequest(size_t size) {
    // The addition puts the new block into a higher size class, where the search is sure to find it.
    const size_t needed = size + std::max(Mebibyte, size / SizeClasses::SecondLevels);
    // With a growth of 16 MiB it tries 16, 8, 4, 2 and at last 1 MiB beyond the need; with a
    // growth of 0 it tries once.
    for (size_t beyond = autoGrowSize; !AddSystemMemory(needed + beyond); beyond /= 2)
        if (beyond < 2 * Mebibyte) return false;
    return true;
}

bool Heap::AddSystemMemory(size_t size) {
    const SystemBlock block = system.Alloc(RoundUp(size + sizeof(HeapMemInfo), HeapAlignment));
    if (block.bytes.empty()) {
        LogFormat("ヒープ用メモリの確保に失敗しました");
        return false;
    }
    auto* info = new (block.bytes.data()) HeapMemInfo{.bytes = block.bytes, .next = systemBlocks};
    // Memory that came zeroed is known to be clean above the first tag; otherwise nothing counts
    // as untouched. The guard written at the end does no harm, since a user's bytes end below it.
    info->untouched = block.zeroed ? info->Begin() + sizeof(MemTag) : info->End();
    systemBlocks = info;
    auto* tag = new (info->Begin()) MemTag{.size = info->UsableSize(), .memInfo = info};
    tag->BackGuard() = {};
    AddFreeTag(*tag);
    return true;
}

// Gives a system block back. None of its blocks may be in use: it then holds a single free block.
void Heap::SubHeapMemory(HeapMemInfo& info) {
    MemTag& first = *info.FirstTag();
    const auto stop = [&](std::string_view text) { StopForHeapError("SubHeapMemory", text, &first); };
    if (first.inUse) stop("ヒープメモリを使用している先頭タグが使用メモリタグでした");
    if (first.memInfo != &info)
        stop(FormatText("ヒープメモリを使用している先頭タグが使用しているヒープメモリ情報と一致しません "
                        "MemTag->UseHeapMem:0x%016x  HeapMemInfo:0x%016x",
                        Address(first.memInfo), Address(&info)));
    if (first.Next()) stop("ヒープメモリを使用している使用メモリタグが二つ以上あります");
    // The tag must leave its class before the memory goes, or the list would point into returned
    // memory.
    TakeFreeTag(first);
    HeapMemInfo** link = &systemBlocks;
    while (*link != &info) link = &(*link)->next;
    *link = info.next;
    // `info` itself lies in these bytes, so it is unlinked first and not used afterwards.
    system.Free(info.bytes);
}

void Heap::AddFreeTag(MemTag& tag) {
    classes.Insert(tag);
    ++free.tags;
    free.size += tag.size;
}

void Heap::TakeFreeTag(MemTag& tag) {
    classes.Remove(tag);
    --free.tags;
    free.size -= tag.size;
}

// Prepares a block for its user and makes a free block of the bytes that the request doesn't need. The block
// must be in no size class.
void* Heap::Carve(MemTag& tag, uint8_t* user, const HeapRequest& request) {
    HeapMemInfo& info = *tag.memInfo;
    uint8_t* const end = user + RoomFor(request);
    // A rest of 128 bytes stays in the block as slack, while 144 become a free block. Callers pass
    // blocks without a free neighbour above, so the split needs no merging.
    if (const size_t rest = size_t(tag.End() - end); rest >= SmallestFreeBlock) {
        auto* split = new (end) MemTag{.memInfo = &info, .prev = &tag};
        SetSize(*split, rest);
        AddFreeTag(*split);
        tag.size -= rest;
        // The split keeps the guard at the old end; only the shortened block needs a new one.
        tag.BackGuard() = {};
    }
    // The mark covers the tag of the block above, which has been written too. It never moves down,
    // so released memory counts as written.
    info.untouched = std::max(info.untouched, tag.Next() ? tag.End() + sizeof(MemTag) : tag.End());

    // Alignment can put the user's address at varying distances from the tag; `CheckedTag` finds
    // the way back by this number.
    const auto distance = MemTag::Distance(user - tag.Begin());
    std::memcpy(user - sizeof distance, &distance, sizeof distance);
    tag.inUse = true;
    tag.userAddress = user;
    tag.userSize = request.size;
    // The number keeps its low 24 bits, so 0 follows 16777215.
    tag.stamp = {request.caller.file_name(), request.caller.line(), ++allocationNumber & 0xFFFFFF, time};
    ++info.usedTagCount;
    ++used.tags;
    used.size += tag.size;
    return user;
}

// Takes a block from its user and merges it with a free block above it. The result is not yet in a size
// class.
void Heap::Release(MemTag& tag) {
    tag.inUse = false;
    --tag.memInfo->usedTagCount;
    --used.tags;
    // Subtracted before the merge, while the size is still the one that `Carve` added, slack
    // included.
    used.size -= tag.size;
    if (MemTag* next = tag.Next(); next && !next->inUse) {
        TakeFreeTag(*next);
        SetSize(tag, tag.size + next->size);
    }
}

void Heap::DumpBlocks() const {
    for (HeapMemInfo* info = systemBlocks; info; info = info->next)
        for (MemTag* tag = info->FirstTag(); tag; tag = tag->Next())
            if (tag->inUse) LogHeapBlock(*tag);
}

} // namespace ReRuv
