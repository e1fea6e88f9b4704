/*
 * Chooses the font families of a game, makes fonts on demand and loads the icons for texts.
 * SetupDefaultFonts has to run first: it picks the default family by language and fills the slots,
 * which SetFontSlot can change later. CreateMessageFont looks in the map `fonts` before it makes a
 * font, and marks each use with the frame number so that DropIdleFonts can tell what is still
 * shown. LoadIconList fills a list by icon number, from which FindIcon answers.
 */
#include "runtime/presentation/message/MessageFonts.h"

#include "library/core/HandleTable.h"
#include "library/files/FileSearch.h"
#include "library/files/LibraryFiles.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Graphs.h"
#include "library/text/CharCodes.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/BasicData.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <cctype>
#include <span>
#include <utility>

namespace Tarnel {
namespace {

constexpr int Utf8CharacterSet = 7, AnyCharacterSet = -1;
constexpr int FirstFontName = 3;   // index into the texts of "Game.dat": one name for each slot
constexpr int GlyphsPerFont = 170; // room in a new font's cache
constexpr size_t MostFonts = 100;  // with more, fonts that the screen doesn't show are deleted
constexpr std::string_view IconFolder = "BasicData/", IconPrefix = "icon";

// The faces of a language, best first, and the one to ask for when none of them is installed.
struct LanguageFaces {
    std::span<const std::string_view> faces;
    std::string_view otherwise;
};

constexpr std::string_view Japanese[] = {"Meiryo", "MS UI Gothic"};
constexpr std::string_view Korean[] = {"Malgun Gothic", "Batang", "Gulim"};
constexpr std::string_view TraditionalChinese[] = {"Microsoft JhengHei", "微軟正黑體", "PMingLiu",
                                                   "新細明體"};
constexpr std::string_view SimplifiedChinese[] = {"Microsoft YaHei", "黑体", "SimHei",      "KaiTi",   "楷体",
                                                  "SimSun",          "宋体", "SimSun-ExtB", "中易宋体"};
constexpr std::string_view Western[] = {"Arial", "Segoe UI", "Times New Roman", "MS Serif", "System"};
constexpr std::string_view Others[] = {"Segoe UI", "Times New Roman", "MS Serif"};

// The index is the game's TextLanguage(), so the order of the lines must stay. The first two share
// the Japanese faces.
constexpr LanguageFaces FacesByLanguage[] = {
    {Japanese, "MS UI Gothic"},
    {Japanese, "MS UI Gothic"},
    {Korean, "Malgun Gothic"},
    {TraditionalChinese, "Microsoft JhengHei"},
    {SimplifiedChinese, "Microsoft YaHei"},
    {Western, "Arial"},
    {Others, "Arial"},
    {Others, "Arial"},
};

// The faces are tried in order. `otherwise` is returned without a test, so the result may be a
// font that isn't installed.
std::string ChooseFace(const LanguageFaces& language) {
    for (const std::string_view face : language.faces)
        if (ReRuv::CheckFontNameInstalled(face, AnyCharacterSet)) return std::string(face);
    return std::string(language.otherwise);
}

// Names of the icon files: from the list of a packed game, or from the folder.
std::vector<std::string> IconFiles() {
    const std::string folder = Game().values.dataFolderPath + std::string(IconFolder);
    std::vector<std::string> names;
    if (!PathGate().ToRead(folder)) return names;
    // When the list exists, the folder isn't searched. One name stands on each line, and the last
    // needs no line feed; if the file ends with one, an empty name is added, which LoadIconList
    // skips.
    if (const auto list = ReadFileIfInside(folder + "EncodedIconList.xxxxx")) {
        std::string line;
        for (const uint8_t letter : *list) {
            if (letter == '\n')
                names.push_back(std::exchange(line, {}));
            else if (letter != '\r')
                line += char(letter);
        }
        names.push_back(line);
        return names;
    }
    for (const auto& entry : ReRuv::FindDirEntries(folder + "icon*.png")) {
        // "icon12.png" has 10 characters, which less 8 gives 2 digits. Just the length is tested
        // here; LoadIconList checks that a digit follows "icon".
        const size_t digits = entry.name.size() - std::string_view("icon.png").size();
        if (!entry.isFolder && digits >= 1 && digits <= 4) names.push_back(entry.name);
    }
    return names;
}

} // namespace

// Falls back on `defaultFamily`, so that has to be chosen before the slots are filled. Slot 2
// reads text 3 + 2 = 5.
std::string MessageFontTable::FamilyOfGame(int slot) const {
    const std::string& name = Game().basicData.Text(size_t(FirstFontName + slot));
    return name.empty() ? defaultFamily : name;
}

void MessageFontTable::SetupDefaultFonts() {
    const BasicInfoData& settings = Game().basicData;
    ReRuv::SetDefaultFontSize(10);
    ReRuv::SetDefaultFontThickness(5);
    ReRuv::SetDefaultFontType(34);

    const int language = std::max(settings.TextLanguage(), 0);
    // A language beyond the table keeps the family from before; a negative one counts as 0.
    if (size_t(language) < std::size(FacesByLanguage)) defaultFamily = ChooseFace(FacesByLanguage[language]);
    Game().state.defaultFontName = defaultFamily;
    ReRuv::SetDefaultFontName(defaultFamily, Utf8CharacterSet);
    for (int slot = 0; slot < int(slotFamilies.size()); ++slot)
        slotFamilies[size_t(slot)] = FamilyOfGame(slot);
    ResetGlyphCache();

    renderPercent = 100;
    // A setting of 2 changes the rendering size and leaves `antiAliasDefault` as it was.
    switch (settings.TextSmoothing()) {
    case 0: antiAliasDefault = 1; break;
    case 1: antiAliasDefault = 0; break;
    case 2: renderPercent = 200; break;
    }
}

bool MessageFontTable::SetFontSlot(int slot, std::string_view family) {
    if (slot < 0 || slot >= FontSlotCount) return false;
    SystemState& state = Game().state;
    state.fontSlotNames.resize(FontSlotCount);
    state.fontSlotResults.resize(FontSlotCount);

    // An empty name counts as not found, which gives the slot its default back.
    const bool found = !family.empty() && ReRuv::CheckFontNameInstalled(family, Utf8CharacterSet);
    // Slots 0 to 3 belong to messages; the one beyond them sets the default font name in the
    // state.
    const bool forMessages = size_t(slot) < slotFamilies.size();
    (forMessages ? slotFamilies[size_t(slot)] : state.defaultFontName) = found         ? std::string(family)
                                                                         : forMessages ? FamilyOfGame(slot)
                                                                                       : defaultFamily;
    // The name is kept as asked for, even when the font is missing. The result tells the cases
    // apart: 0 no name, 1 found, -1 not installed.
    state.fontSlotNames[size_t(slot)] = family;
    state.fontSlotResults[size_t(slot)] = family.empty() ? 0 : found ? 1 : -1;
    // The keys of `fonts` hold the slot but not the family, so fonts of the old family would still
    // be found.
    ResetGlyphCache();
    return true;
}

// Both steps belong together: an entry left in `fonts` would give out a deleted handle.
void MessageFontTable::ResetGlyphCache() {
    ReRuv::DeleteAllFontHandles();
    fonts.clear();
}

void MessageFontTable::DropIdleFonts() {
    std::erase_if(fonts, [&](const auto& entry) {
        const Font& font = entry.second;
        // In frame 10, fonts used in frame 9 or 10 stay and those last used in frame 8 go.
        const bool isIdle = font.usedInFrame < frame - 1;
        if (isIdle) ReRuv::DeleteHandle(font.handle);
        return isIdle;
    });
}

int MessageFontTable::CreateMessageFont(int slot, int size, int thickness, int edgeWidth, int kind) {
    // Kinds other than 0 and 1 mean the default. This is settled before the key is built, so -1
    // shares the font of the kind it stands for.
    const int glyphKind = kind == 0 || kind == 1 ? kind : antiAliasDefault;
    const std::array key = {slot, edgeWidth, glyphKind, size};
    if (const auto known = fonts.find(key); known != fonts.end()) {
        known->second.usedInFrame = frame;
        return known->second.handle;
    }
    // The limit is soft: when all fonts were used lately, none is deleted and the map grows on.
    if (fonts.size() > MostFonts) DropIdleFonts();

    ReRuv::SetDefaultFontCacheCharCount(GlyphsPerFont);
    std::string& family = slotFamilies[size_t(std::clamp(slot, 0, 3))];
    const int type = (glyphKind == 1 ? 34 : 0) + (edgeWidth >= 1);
    // `family` is a reference, so the last attempt below uses the name that was exchanged in
    // between.
    const auto create = [&] {
        return ReRuv::CreateFontFromName(family, size, thickness, type, Utf8CharacterSet, edgeWidth);
    };
    int font = create();
    // After a first failure all fonts are deleted to try again, which ends the handles from
    // earlier calls.
    if (font < 1) {
        ResetGlyphCache();
        font = create();
    }
    // After a second failure the slot itself takes the default family, so later sizes of this slot
    // use it too.
    if (font < 1) {
        ShowRuntimeError(std::exchange(family, defaultFamily), "This font was not generable.");
        font = create();
    }
    // A failed result is stored as well; while the entry stays, the same request returns it
    // without new attempts.
    fonts[key] = {font, frame};
    return font;
}

void MessageFontTable::LoadIconList() {
    ResetGlyphCache();
    // The table owns the graphs, and MessageIcon doesn't delete them itself, so this has to come
    // before the list is cleared.
    for (const MessageIcon& icon : icons) ReRuv::DeleteGraphHandle(icon.graph);
    icons.clear();
    for (const std::string& name : IconFiles()) {
        if (name.size() <= IconPrefix.size() || !std::isdigit(uint8_t(name[IconPrefix.size()]))) continue;
        // Up to four characters behind "icon" are read: "icon0012.png" gives 12.
        const int number = ReRuv::ParseDecimal(std::string_view(name).substr(IconPrefix.size(), 4));
        const CutGraphic image = LoadSplitGraphic(std::string(IconFolder) + name, {}, true);
        if (image.graph == -1) continue;
        const MessageIcon icon{image.graph, image.width, image.height};
        // Numbers without a file become entries with graph 0, for which FindIcon returns null.
        if (icons.size() <= size_t(number)) icons.resize(size_t(number) + 1);
        // "icon1.png" and "icon01.png" have the same number: the later one stays, and the graph of
        // the earlier one is deleted.
        ReRuv::DeleteGraphHandle(std::exchange(icons[size_t(number)], icon).graph);
    }
}

// The pointer leads into `icons`, so it holds until the next LoadIconList.
const MessageIcon* MessageFontTable::FindIcon(int number) const {
    const bool known = number >= 0 && size_t(number) < icons.size() && icons[size_t(number)].graph > 0;
    return known ? &icons[size_t(number)] : nullptr;
}

} // namespace Tarnel
