/*
 * Maps well-known Windows font names to a script and to a comma-separated list of families that
 * can take their place. The lookup compares whole names exactly, so the caller must bring a name
 * into lower case first. Many fonts have two entries, one for the native and one for the English
 * name, and both must be kept alike. Most lists end in a generic family, so that there is still a
 * choice when none of the named ones is installed.
 */
#include "platform/font/FontSubstitutes.h"

#include <algorithm>

namespace Platform {
namespace {

// Fixed: a Latin letter is half as wide as a kana, which texts in columns rely on.
constexpr const char* FixedGothic = "IPAGothic,Noto Sans Mono CJK JP,VL Gothic,TakaoGothic,monospace";
// Proportional: letters have their own widths, so this must not replace a font that texts in
// columns rely on.
constexpr const char* Gothic = "IPAPGothic,VL PGothic,TakaoPGothic,Noto Sans CJK JP,sans-serif";
constexpr const char* EvenGothic = "Noto Sans CJK JP,Noto Sans JP,IPAGothic,VL Gothic,sans-serif";
constexpr const char* FixedMincho = "IPAMincho,TakaoMincho,Noto Serif CJK JP,serif";
constexpr const char* Mincho = "IPAPMincho,TakaoPMincho,Noto Serif CJK JP,serif";
// A generic family says nothing about the language, so the script of the entry has to narrow the
// choice.
constexpr const char* Sans = "sans-serif";
constexpr const char* Serif = "serif";

// Full-width letters count too: "ＭＳ ゴシック" is found only once its capitals have become "ｍｓ".
constexpr FontSubstitute Substitutes[] = {
    {"ｍｓ ゴシック", Script::Japanese, FixedGothic},
    {"ms gothic", Script::Japanese, FixedGothic},
    {"ｍｓ ｐゴシック", Script::Japanese, Gothic},
    {"ms pgothic", Script::Japanese, Gothic},
    {"ms ui gothic", Script::Japanese, Gothic},
    {"メイリオ", Script::Japanese, EvenGothic},
    {"meiryo", Script::Japanese, EvenGothic},
    {"meiryo ui", Script::Japanese, EvenGothic},
    {"游ゴシック", Script::Japanese, EvenGothic},
    {"yu gothic", Script::Japanese, EvenGothic},
    {"yu gothic ui", Script::Japanese, EvenGothic},
    {"ｍｓ 明朝", Script::Japanese, FixedMincho},
    {"ms mincho", Script::Japanese, FixedMincho},
    {"ｍｓ ｐ明朝", Script::Japanese, Mincho},
    {"ms pmincho", Script::Japanese, Mincho},
    {"游明朝", Script::Japanese, Mincho},
    {"yu mincho", Script::Japanese, Mincho},
    {"malgun gothic", Script::Korean, Sans},
    {"맑은 고딕", Script::Korean, Sans},
    {"gulim", Script::Korean, Sans},
    {"굴림", Script::Korean, Sans},
    {"dotum", Script::Korean, Sans},
    {"돋움", Script::Korean, Sans},
    {"batang", Script::Korean, Serif},
    {"바탕", Script::Korean, Serif},
    {"microsoft jhenghei", Script::TraditionalChinese, Sans},
    {"微軟正黑體", Script::TraditionalChinese, Sans},
    {"pmingliu", Script::TraditionalChinese, Serif},
    {"新細明體", Script::TraditionalChinese, Serif},
    {"mingliu", Script::TraditionalChinese, Serif},
    {"細明體", Script::TraditionalChinese, Serif},
    {"microsoft yahei", Script::SimplifiedChinese, Sans},
    {"微软雅黑", Script::SimplifiedChinese, Sans},
    {"simhei", Script::SimplifiedChinese, Sans},
    {"黑体", Script::SimplifiedChinese, Sans},
    {"simsun", Script::SimplifiedChinese, Serif},
    {"宋体", Script::SimplifiedChinese, Serif},
    {"kaiti", Script::SimplifiedChinese, Serif},
    {"楷体", Script::SimplifiedChinese, Serif},
    {"arial", Script::Latin, "Arial"},
    {"segoe ui", Script::Latin, "Open Sans,Noto Sans,sans-serif"},
    {"tahoma", Script::Latin, "Tahoma"},
    {"verdana", Script::Latin, "Verdana"},
    {"times new roman", Script::Latin, "Times New Roman"},
    {"courier new", Script::Latin, "Courier New"},
    {"ms sans serif", Script::Latin, Sans},
    {"ms serif", Script::Latin, Serif},
};

} // namespace

const FontSubstitute* FindFontSubstitute(std::string_view lowerCaseName) {
    // The result points into the constant table, so it stays valid and nobody has to free it.
    const auto found = std::ranges::find(Substitutes, lowerCaseName, &FontSubstitute::name);
    return found == std::end(Substitutes) ? nullptr : found;
}

} // namespace Platform
