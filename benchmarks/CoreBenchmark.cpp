// The library's own heap and handle tables, next to the standard ones that they stand for.
#include "benchmarks/Comparison.h"

#include "library/core/HandleTable.h"
#include "library/core/memory/TrackedMemory.h"
#include "platform/system/Process.h"

#include <cstdlib>
#include <cstring>
#include <random>
#include <unordered_map>

namespace {

struct Thing : ReRuv::HandleRecord {
    int value = 1;
};

// Keeps `live` blocks allocated. Each call replaces 100 random ones and writes to the new blocks.
template <auto Allocate, auto Free>
std::function<void()> ComeAndGo(const std::vector<size_t>& sizes, size_t live) {
    // The closure owns its blocks and its generator. The generator starts from the default seed,
    // so both heaps are asked for the same slots and sizes in the same order. Copy the closure
    // only before its first call, while all slots are still null: a later copy would hold the same
    // pointers and free them again.
    return [sizes, blocks = std::vector<void*>(live), random = std::minstd_rand()]() mutable {
        for (int i = 0; i < 100; ++i) {
            void*& block = blocks[random() % blocks.size()];
            const size_t size = sizes[random() % sizes.size()];
            // A slot is null until it is first drawn, so early calls pass null to Free. After that
            // the number of live blocks stays constant.
            Free(block);
            block = Allocate(size);
            // Writing the whole block makes the cost of touching fresh memory count too, and
            // DoNotOptimize keeps the compiler from dropping the write.
            benchmark::DoNotOptimize(std::memset(block, 1, size));
        }
    };
}

void* Tracked(size_t size) { return ReRuv::TrackedAlloc(size); }

void CompareHeaps(const std::string& name, const std::vector<size_t>& sizes, size_t live) {
    Compare("heap: 100 " + name, ComeAndGo<Tracked, ReRuv::TrackedFree>(sizes, live),
            {{"malloc", ComeAndGo<std::malloc, std::free>(sizes, live)}});
}

} // namespace

int main(int argc, char** argv) {
    Platform::RememberStart(argc, argv); // tunes malloc as the player does
    constexpr size_t Record = 160, Glyph = 24 * 24 * 4, Character = 192 * 128 * 4, Screen = 640 * 480 * 4;
    CompareHeaps("screens, one by one", {Screen, 4 * Screen}, 1);
    // A size is drawn by its share of the list: half of the blocks are records, a quarter glyphs,
    // an eighth characters and an eighth screens. Of 300 live blocks about 37 are thus screens of
    // 1,228,800 bytes.
    CompareHeaps("of a game's mixture", {Record, Record, Record, Record, Glyph, Glyph, Character, Screen},
                 300);
    CompareHeaps("glyphs", {Glyph / 2, Glyph, Glyph * 2}, 500);
    CompareHeaps("records alone", {Record, Record * 2}, 1000);

    constexpr int Count = 1000;
    ReRuv::HandleTable<Thing> table;
    table.Register({ReRuv::HandleType::Graph, Count, "Graph"});
    std::unordered_map<int, std::unique_ptr<Thing>> map;
    std::vector<int> handles;
    for (int i = 0; i < Count; ++i) {
        handles.push_back(table.Create());
        // The map uses the table's own handles as keys, so both sides look up the same numbers in
        // the same order.
        map[handles.back()] = std::make_unique<Thing>();
    }
    Compare("1000 objects by handle",
            [&] {
                int sum = 0;
                for (const int handle : handles) sum += table.Find(handle)->value;
                benchmark::DoNotOptimize(sum);
            },
            {{"unordered_map", [&] {
                  int sum = 0;
                  for (const int handle : handles) sum += map.find(handle)->second->value;
                  benchmark::DoNotOptimize(sum);
              }}});
    return RunComparisons(argc, argv);
}
