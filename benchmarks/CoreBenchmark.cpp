// What every part of the program calls all the time, next to what the standard libraries offer for it.
#include "benchmarks/Comparison.h"

#include "library/core/HandleTable.h"
#include "library/core/Log.h"
#include "library/text/CharCodes.h"
#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "platform/system/CodePages.h"

#include <cstdlib>
#include <iconv.h>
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

} // namespace

int main(int argc, char** argv) {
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
