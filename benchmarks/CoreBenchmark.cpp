// What every part of the program calls all the time, next to what the standard libraries offer for it.
#include "benchmarks/Comparison.h"

#include "library/core/HandleTable.h"
#include "library/core/Log.h"
#include "library/core/memory/TrackedMemory.h"
#include "library/text/CharCodes.h"
#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "platform/system/CodePages.h"
#include "platform/system/Process.h"

#include <cstdlib>
#include <cstring>
#include <iconv.h>
#include <random>
#include <unordered_map>

namespace {

struct Thing : ReRuv::HandleRecord {
    int value = 1;
};

std::string Iconv(iconv_t converter, std::string_view text) {
    std::string out(text.size() * 2, '\0');
    char *from = const_cast<char*>(text.data()), *to = out.data();
    size_t fromLeft = text.size(), toLeft = out.size();
    if (iconv(converter, &from, &fromLeft, &to, &toLeft) != 0) std::abort();
    out.resize(out.size() - toLeft);
    return out;
}

// So many blocks live at a time; one after the other is replaced by a new one, which is then written.
template <auto Allocate, auto Free>
std::function<void()> ComeAndGo(const std::vector<size_t>& sizes, size_t live) {
    return [sizes, blocks = std::vector<void*>(live), random = std::minstd_rand()]() mutable {
        for (int i = 0; i < 100; ++i) {
            void*& block = blocks[random() % blocks.size()];
            const size_t size = sizes[random() % sizes.size()];
            Free(block);
            block = Allocate(size);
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

    Compare("format a report line",
            [] {
                benchmark::DoNotOptimize(
                    ReRuv::FormatText("Ev%d CommonEv%d %s %.2i", 12, 345, "picture.png", 7));
            },
            {{"snprintf", [] {
                  char line[256];
                  std::snprintf(line, sizeof line, "Ev%d CommonEv%d %s %.2i", 12, 345, "picture.png", 7);
                  benchmark::DoNotOptimize(std::string(line));
              }}});

    Compare("read a number", [] { benchmark::DoNotOptimize(ReRuv::ParseDecimal(" -1234567")); },
            {{"strtol", [] { benchmark::DoNotOptimize(std::strtol(" -1234567", nullptr, 10)); }}});

    std::string japanese;
    while (japanese.size() < 20000) japanese += "勇者は「はい」とこたえた。 HP 120\r\n";
    const std::string shiftJis = Platform::Utf8ToCodePage(japanese, 932);
    const iconv_t toUtf8 = iconv_open("UTF-8", "CP932"), toShiftJis = iconv_open("CP932", "UTF-8");
    Compare("20 KB Shift-JIS to UTF-8",
            [&] { benchmark::DoNotOptimize(Platform::CodePageToUtf8(shiftJis, 932)); },
            {{"iconv", [&] { benchmark::DoNotOptimize(Iconv(toUtf8, shiftJis)); }}});
    Compare("20 KB UTF-8 to Shift-JIS",
            [&] { benchmark::DoNotOptimize(Platform::Utf8ToCodePage(japanese, 932)); },
            {{"iconv", [&] { benchmark::DoNotOptimize(Iconv(toShiftJis, japanese)); }}});
    Compare("20 KB by character code",
            [&] {
                benchmark::DoNotOptimize(
                    ReRuv::ConvertStringCharCode(japanese, ReRuv::Utf8, ReRuv::ShiftJis));
            },
            {{"iconv", [&] { benchmark::DoNotOptimize(Iconv(toShiftJis, japanese)); }}});
    return RunComparisons(argc, argv);
}
