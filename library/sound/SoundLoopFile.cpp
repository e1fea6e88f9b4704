/*
 * Turns the text file beside a sound into a LoopArea. ReadLoopFile converts the bytes to UTF-8,
 * and ParseLoopFile then eats one view from front to back: name, value, name, value. Each helper
 * shortens that view, so the order of the calls matters. Text that doesn't fit gives an unset
 * area.
 */
#include "library/sound/SoundLoopFile.h"

#include "library/text/CharCodes.h"
#include "library/text/ParseNumber.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr std::string_view Digits = "0123456789";

// Reads the number after the next "=" and removes the text up to its last digit; -1 without a number.
int64_t TakeValue(std::string_view& text) {
    // Without "=" the search starts at the end of the text and finds nothing, which gives -1.
    const size_t start = text.find_first_of(Digits, std::min(text.find('='), text.size()));
    if (start == std::string_view::npos) return -1;
    const size_t end = std::min(text.find_first_not_of(Digits, start), text.size());
    const int64_t value = ParseDecimal64(text.substr(start, end - start));
    text.remove_prefix(end);
    return value;
}

bool TakeName(std::string_view& text, std::string_view name) {
    // Skips to the next "L"; without one the text becomes empty and no name matches.
    text.remove_prefix(std::min(text.find('L'), text.size()));
    return text.starts_with(name);
}

} // namespace

std::string LoopFilePath(std::string_view soundPath) {
    // A dot counts only behind the last separator: "a.b/music" becomes "a.b/music_loop.txt".
    if (const size_t last = soundPath.find_last_of("./\\"); last != soundPath.npos && soundPath[last] == '.')
        soundPath = soundPath.substr(0, last);
    return std::string(soundPath) + "_loop.txt";
}

LoopArea ParseLoopFile(std::string_view text) {
    if (!TakeName(text, "LOOPSTART")) return {};
    const int64_t start = TakeValue(text);
    if (start < 0 || text.empty()) return {};
    const bool isLength = TakeName(text, "LOOPLENGTH");
    if (!isLength && !text.starts_with("LOOPEND")) return {};
    const int64_t value = TakeValue(text);
    // Checked before the addition, which could overflow. Start 1000 with length 4000 ends at 5000.
    if (value < 0 || (isLength && value > INT64_MAX - start)) return {};
    const LoopArea loop{start, isLength ? start + value : value};
    return loop.IsSet() ? loop : LoopArea();
}

LoopArea ReadLoopFile(std::span<const uint8_t> file) {
    constexpr size_t MostBytes = 1024; // the numbers stand in the first lines
    std::string_view text(reinterpret_cast<const char*>(file.data()), std::min(file.size(), MostBytes));
    int format = ShiftJis;
    for (const auto& [mark, encoding] :
         {std::pair{std::string_view("\xFF\xFE"), Utf16Le}, {"\xFE\xFF", Utf16Be}, {"\xEF\xBB\xBF", Utf8}}) {
        if (!text.starts_with(mark)) continue;
        text.remove_prefix(mark.size());
        format = encoding;
        break;
    }
    return ParseLoopFile(ConvertStringCharCode(text, format, Utf8));
}

} // namespace ReRuv
