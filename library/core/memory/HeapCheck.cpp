// Checks that a heap's records agree: its blocks as they lie in memory, its size classes and its totals.
#include "library/core/memory/Heap.h"
#include "library/core/memory/HeapReports.h"
#include "library/text/FormatText.h"

namespace ReRuv {
namespace {

// The text is formatted only on a failure, but the arguments are evaluated on each call, so they
// must be valid even when the check holds.
template <class... Arguments>
void Require(bool holds, MemTag* shown, std::string_view format, const Arguments&... arguments) {
    if (!holds) StopForHeapError("HeapErrorCheck", FormatText(format, arguments...), shown);
}

const void* Pointer(const void* address) { return address; }

// The order matters: the magic number and the range are checked before the guards, because a
// damaged size would place the back guard anywhere. `below` is the block visited just before, null
// for the first.
void CheckTag(MemTag& tag, HeapMemInfo& info, MemTag* below) {
    Require(tag.magicId == MemTag::Magic, nullptr, BadMagicText);
    Require(tag.memInfo == &info && info.Holds(tag), &tag,
            "メモリタグが確保したヒープメモリの範囲にありません  Heap->UseSeparateInfo = FALSE");
    Require(tag.size % HeapAlignment == 0, &tag,
            "メモリタグのアラインが不正です  Heap->UseSeparateInfo = FALSE");
    Require(tag.HasIntactGuards(), &tag, BrokenGuardText);
    // The first block must have no `prev`; every later one must point to the block just visited.
    Require(tag.prev == below, &tag,
            "メモリタグの連結情報が不正です  ( MemTag->Prev + MemTag->Prev->Size ):0x%016x  MemTag:0x%016x",
            Pointer(below ? below->End() : nullptr), Pointer(&tag));
    // `Release` merges upwards and `FreeMemory` downwards, so two free neighbours mean that a
    // merge was missed.
    Require(tag.inUse || !below || below->inUse, &tag,
            "空きメモリタグが下位メモリアドレス方向に連続しています");
    // The user's address is checked only while the block is in use.
    if (!tag.inUse) return;

    const uint8_t* user = tag.userAddress;
    // `Carve` doesn't record the requested alignment in the tag, so only the minimum that holds
    // for all blocks can be tested.
    Require(reinterpret_cast<uintptr_t>(user) % HeapAlignment == 0, &tag,
            "ユーザーメモリのアラインが指定されたアラインと異なります  MemTag->UserAddress:0x%016x  "
            "Heap->Aligned:0x%08x",
            Pointer(user), HeapAlignment);
    // The range is tested first, so the stored distance is read only for an address within the
    // block. It must lead back to this tag, as `CheckedTag` relies on it.
    Require(user > tag.Begin() && user < tag.End() && user - MemTag::DistanceBefore(user) == tag.Begin(),
            &tag, "ユーザーメモリが確保したヒープメモリの範囲にありません  Heap->UseSeparateInfo = FALSE");
}

// `listedIn` is the index of the list that held the tag. An index joins both levels: with L second
// levels, 3L + 5 is reported as 3 and 5.
void CheckFreeTag(MemTag& tag, unsigned listedIn) {
    constexpr unsigned Levels = SizeClasses::SecondLevels;
    const unsigned right = SizeClasses::Of(tag.size);
    Require(right == listedIn, nullptr,
            "TLSFエラー　　空きメモリタグサイズエラー  MSB:%d  i:%d  SLI:%d  j:%d", right / Levels,
            listedIn / Levels, right % Levels, listedIn % Levels);
    Require(tag.sizeClass == right, nullptr,
            "TLSFエラー　　空きメモリタグカテゴリ情報エラー  MemTag->FLI:%d  MSB:%d  MemTag->SLI:%d  SLI:%d",
            tag.sizeClass / Levels, right / Levels, tag.sizeClass % Levels, right % Levels);
    Require(!tag.inUse, &tag, "TLSFエラー　　空きメモリタグリストに使用メモリタグが含まれていました");
}

} // namespace

// Walks the blocks through memory first and the class lists afterwards, comparing both with the
// running totals. A free block of 160 bytes that is in no list passes the first walk, but leaves
// the listed size 160 short of `free.size`.
void Heap::ErrorCheck() const {
    Totals inUse;
    size_t allSizes = 0;
    for (HeapMemInfo* info = systemBlocks; info; info = info->next) {
        // Each tag is checked before `Next()` follows its size, so a damaged size stops the walk
        // instead of misleading it.
        for (MemTag *tag = info->FirstTag(), *below = nullptr; tag; below = tag, tag = tag->Next()) {
            CheckTag(*tag, *info, below);
            allSizes += tag->size;
            if (tag->inUse) inUse = {inUse.tags + 1, inUse.size + tag->size};
        }
    }
    Require(
        allSizes == used.size + free.size, nullptr,
        "総メモリサイズが一致しません  TotalSize:%lld   ( Heap->TotalUseSize + Heap->TotalFreeSize ):%lld",
        allSizes, used.size + free.size);
    Require(inUse.tags == used.tags, nullptr,
            "使用メモリタグの数が一致しません  UseNum:%d  Heap->UseTagNum:%d", inUse.tags, used.tags);
    Require(inUse.size == used.size, nullptr,
            "使用メモリのサイズが一致しません  TotalUseSize:%lld  Heap->TotalUseSize:%lld", inUse.size,
            used.size);
    CheckClasses();
}

void Heap::CheckClasses() const {
    Totals listed;
    // `firsts &= firsts - 1` clears the lowest set bit: binary 10100 visits level 2, becomes
    // 10000, visits level 4 and ends at 0.
    for (uint64_t firsts = classes.firstLevelMap; firsts; firsts &= firsts - 1) {
        const unsigned first = unsigned(std::countr_zero(firsts));
        // A set bit promises a nonempty map below it, and a bit there a nonempty list.
        Require(classes.secondLevelMaps[first] != 0, nullptr, "TLSFエラー　　カテゴリ１テーブルエラー");
        for (uint32_t seconds = classes.secondLevelMaps[first]; seconds; seconds &= seconds - 1) {
            const unsigned index = first * SizeClasses::SecondLevels + unsigned(std::countr_zero(seconds));
            Require(classes.lists[index], nullptr, "TLSFエラー　　カテゴリ２テーブルエラー");
            for (MemTag* tag = classes.lists[index]; tag; tag = tag->nextInClass) {
                CheckFreeTag(*tag, index);
                listed = {listed.tags + 1, listed.size + tag->size};
            }
        }
    }
    // Lists whose bits are clear are not visited; blocks lost in them show up here as missing from
    // the totals.
    Require(listed.tags == free.tags, nullptr,
            "空きメモリタグの数が一致しません  FreeNum:%d  Heap->FreeTagNum:%d", listed.tags, free.tags);
    Require(listed.size == free.size, nullptr,
            "空きメモリのサイズが一致しません  TotalFreeSize:%lld  Heap->TotalFreeSize:%lld", listed.size,
            free.size);
}

} // namespace ReRuv
