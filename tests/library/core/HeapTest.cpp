/*
 * Checks the heap and the tracked allocation functions built on memory blocks. One fixture gives
 * each test its own heap over a system memory that counts blocks and can refuse large ones. Random
 * operations are compared with a plain model, deliberate misuse must end the process with the
 * right message, and the last tests watch the global counts of tracked blocks and bytes, comparing
 * them with their values at the start because other code may hold blocks too.
 */
#include "library/core/memory/Heap.h"

#include "library/core/memory/TrackedMemory.h"
#include "platform/system/Pages.h"
#include "tests/support/LogFolder.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <thread>

namespace ReRuv {

// Opens the heap's bookkeeping to the tests, so that they can damage single fields and see whether
// the checks notice.
struct HeapSaboteur {
    static MemTag& TagOf(uint8_t* block) {
        // The tag lies in front of the block, at a distance that depends on the block's address.
        return *reinterpret_cast<MemTag*>(block - MemTag::DistanceBefore(block));
    }
    static auto& Used(Heap& heap) { return heap.used; }
    static auto& Free(Heap& heap) { return heap.free; }
    static SizeClasses& Classes(Heap& heap) { return heap.classes; }
};

namespace {

struct CountedMemory final : SystemMemory {
    size_t largest = SIZE_MAX;
    int blocks = 0;

    SystemBlock Alloc(size_t size) override {
        // An empty block tells the heap that the system has no memory of this size.
        if (size > largest) return {};
        ++blocks;
        return {Platform::TakePages(size), true};
    }
    void Free(std::span<uint8_t> bytes) override {
        --blocks;
        Platform::GiveBackPages(bytes);
    }
};

struct OwnHeap : testing::Test {
    // The system memory is declared before the heap that refers to it, so it is destroyed after
    // it.
    CountedMemory system;
    Heap heap{system, 4 << 20};
    uint8_t* Alloc(size_t size) { return static_cast<uint8_t*>(heap.Alloc({size})); }
};

TEST_F(OwnHeap, AgreesWithAModel) {
    struct Block {
        uint8_t* address;
        std::vector<uint8_t> bytes;
        bool IsIntact() const { return std::memcmp(address, bytes.data(), bytes.size()) == 0; }
    };
    std::vector<Block> model;
    std::mt19937 random(3);
    int mostSystemBlocks = 0;
    // After 4000 turns only frees follow, until no block is left.
    for (int turn = 0; turn < 4000 || !model.empty(); ++turn) {
        // The shift picks a magnitude first, so small sizes come up as often as large ones. The
        // bound runs from 2 to 2 << 20, which gives sizes from 1 byte to 2 MiB, and alignments run
        // from 1 to 512.
        const HeapRequest request{.size = 1 + random() % (2u << random() % 21),
                                  .alignment = size_t{1} << random() % 10,
                                  .zeroed = random() % 2 == 0};
        // Actions 0 to 3 allocate, 4 to 6 resize and 7 to 9 free. An empty model forces an
        // allocation, since the other actions need a block to pick.
        const unsigned action = turn >= 4000 ? 9 : model.empty() ? 0 : random() % 10;
        if (action < 4) model.push_back({static_cast<uint8_t*>(heap.Alloc(request))});
        if (action >= 4) std::swap(model[random() % model.size()], model.back());
        Block& block = model.back();
        // The model's new bytes are zeros, so the comparison below proves that the heap cleared
        // the block. Without the request they stay empty and nothing is compared.
        if (action < 4 && request.zeroed) block.bytes.resize(request.size);
        if (action >= 4 && action < 7) {
            block.address = static_cast<uint8_t*>(heap.ReallocMemory(block.address, request));
            // Resizing must keep the content up to the smaller of the old and the new size.
            block.bytes.resize(std::min(block.bytes.size(), request.size));
        }
        ASSERT_TRUE(block.bytes.empty() || block.IsIntact()) << turn;
        if (action >= 7) {
            ASSERT_EQ(heap.FreeMemory(block.address), block.bytes.size());
            model.pop_back();
        } else {
            ASSERT_EQ(reinterpret_cast<uintptr_t>(block.address) % request.alignment, 0u);
            ASSERT_EQ(heap.GetAllocSize(block.address), request.size);
            block.bytes.resize(request.size);
            // The fill value is odd and so never 0, even for turn 256, whose low byte is 0. Memory
            // that is reused without clearing therefore fails a later check for zeros.
            std::memset(block.bytes.data(), turn | 1, request.size);
            std::memcpy(block.address, block.bytes.data(), request.size);
        }
        heap.ErrorCheck();
        mostSystemBlocks = std::max(mostSystemBlocks, system.blocks);
    }
    // Makes sure that the run really spread over several system blocks.
    EXPECT_GT(mostSystemBlocks, 3);
    EXPECT_EQ(system.blocks, 0);
}

TEST_F(OwnHeap, GrowsInPlaceAndMakesDoWithLittle) {
    system.largest = 3 << 20;
    uint8_t* block = Alloc(100);
    ASSERT_TRUE(block) << "the heap must make do with a smaller system block than it prefers";
    EXPECT_EQ(heap.ReallocMemory(block, {50000}), block);
    EXPECT_FALSE(heap.ReallocMemory(block, {0}));
    // The system refuses 4 MiB here, so the resize fails. The old block must survive both
    // failures, as freeing it with 50000 bytes shows.
    EXPECT_FALSE(heap.ReallocMemory(block, {4 << 20}));
    // Adding any overhead beyond 20 bytes to this size would overflow, and the request must still
    // fail cleanly with null.
    EXPECT_FALSE(Alloc(SIZE_MAX - 20));
    EXPECT_EQ(heap.FreeMemory(block), 50000u);
}

TEST_F(OwnHeap, NamesEachMisuseAndStops) {
    using Saboteur = HeapSaboteur;
    // The freed block lies between two that stay in use, so it remains a free block of its own.
    // The last one is larger than the 4 MiB that the heap was set up with.
    uint8_t *first = Alloc(32), *freed = Alloc(32), *last = Alloc(32), *alone = Alloc(9 << 20);
    heap.FreeMemory(freed);
    heap.FreeMemory(alone);
    int foreign = 0;
    // Each message is a pattern for the text printed at the end of the process. The indices 32 and
    // 47 lie just behind the 32 bytes of the first block, in its guard area.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"FreeMemory Error : メモリタグの MagicID", [&] { heap.FreeMemory(&foreign); }},
        {"FreeMemory Error : メモリタグの MagicID", [&] { heap.FreeMemory(first + 16); }},
        {"FreeMemory Error : 解放済み.*user size: +32", [&] { heap.FreeMemory(freed); }},
        {"FreeMemory Error : 解放済み", [&] { heap.FreeMemory(alone); }},
        {"FreeMemory Error : 解放済み", [&] { heap.FreeMemory(last), heap.FreeMemory(last); }},
        {"FreeMemory Error : デバッグ領域", [&] { first[32] = 0, heap.FreeMemory(first); }},
        {"ReallocMemory Error : メモリタグの MagicID", [&] { heap.ReallocMemory(&foreign, {8}); }},
        {"ReallocMemory Error : 解放済み", [&] { heap.ReallocMemory(freed, {8}); }},
        {"ReallocMemory Error : デバッグ領域", [&] { first[47] = 0, heap.ReallocMemory(first, {8}); }},
        {"GetAllocSize Error : メモリタグの MagicID", [&] { heap.GetAllocSize(&foreign); }},
        {"GetAllocSize Error : 解放済み", [&] { heap.GetAllocSize(freed); }},
        {"SubHeapMemory Error : .*使用メモリタグでした",
         [&] { Saboteur::TagOf(last).memInfo->usedTagCount = 1, heap.FreeMemory(last); }},
        // Damage that only `ErrorCheck` finds.
        {"HeapErrorCheck Error : メモリタグの MagicID", [&] { Saboteur::TagOf(last).magicId = 0; }},
        {"メモリタグが確保したヒープメモリの範囲にありません", [&] { Saboteur::TagOf(last).size = 1 << 30; }},
        {"HeapErrorCheck Error : デバッグ領域", [&] { Saboteur::TagOf(last).frontGuard.words[1] = 0; }},
        {"連結情報が不正", [&] { Saboteur::TagOf(last).prev = nullptr; }},
        {"連続しています", [&] { Saboteur::TagOf(last).inUse = false; }},
        {"ユーザーメモリが確保した", [&] { last[-4] ^= 16; }},
        {"総メモリサイズ", [&] { Saboteur::Free(heap).size += 16; }},
        {"使用メモリタグの数", [&] { ++Saboteur::Used(heap).tags; }},
        {"空きメモリタグの数", [&] { ++Saboteur::Free(heap).tags; }},
        {"カテゴリ１テーブル", [&] { Saboteur::Classes(heap).firstLevelMap |= 1 << 12; }},
        {"カテゴリ２テーブル", [&] { Saboteur::Classes(heap).secondLevelMaps[7] |= 1; }},
        {"カテゴリ情報エラー", [&] { ++Saboteur::TagOf(freed).sizeClass; }},
    };
    // The statement runs in a child process, so no damage reaches this heap or the next case. The
    // ErrorCheck serves the cases whose misuse does not stop by itself.
    for (const auto& [message, misuse] : cases) EXPECT_DEATH((misuse(), heap.ErrorCheck()), message);
    heap.FreeMemory(first);
    heap.FreeMemory(last);
}

TEST(TrackedMemory, CountsAndDumpsWhatIsLeft) {
    const size_t blocks = GetTrackedBlockCount(), bytes = GetTrackedByteCount();
    void* empty = TrackedAlloc(0);
    void* block = TrackedCalloc(100'000);
    // The request for 0 bytes counts as 1, which makes 100'000 + 1.
    EXPECT_EQ(GetTrackedByteCount() - bytes, 100'001u);
    block = TrackedRealloc(block, 3);
    // Must stay directly below the resize, because the log names the line of that call.
    const int line = __LINE__ - 1;
    static_cast<uint8_t*>(block)[1] = 0xAB;
    EXPECT_EQ(GetTrackedBlockCount() - blocks, 2u);
    EXPECT_EQ(GetTrackedByteCount() - bytes, 4u);

    // The failed resize writes the blocks in use to the log and leaves the block valid. Its bytes
    // are 00 ab 00, since the allocation was zeroed and only the second byte was set.
    EXPECT_FALSE(TrackedRealloc(block, 0));
    const std::string log = TestSupport::LoggedText();
    EXPECT_NE(log.find("file:core/HeapTest.cpp           line:" + std::to_string(line)), std::string::npos);
    EXPECT_NE(log.find("data:[00 ab 00]\r\n"), std::string::npos);

    EndTrackedMemory(); // blocks in use must stay valid
    TrackedFree(block);
    TrackedFree(empty);
    EXPECT_EQ(GetTrackedBlockCount(), blocks);
    EXPECT_EQ(GetTrackedByteCount(), bytes);
    EXPECT_DEATH(TrackedFree(empty), "FreeMemory Error");
}

TEST(TrackedMemory, ServesManyThreads) {
    const size_t bytes = GetTrackedByteCount();
    {
        // The inner scope joins the threads before the heaps are checked and counted.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([i] {
                for (size_t size = 1; size < 100'000; size += 997) {
                    const TrackedVector<int> numbers(size, i);
                    ASSERT_EQ(numbers.front() + numbers.back(), 2 * i);
                }
            });
    }
    CheckTrackedHeaps();
    EXPECT_EQ(GetTrackedByteCount(), bytes);
}

} // namespace
} // namespace ReRuv
