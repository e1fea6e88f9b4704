/*
 * Turns the text of "Game.ini" into GameIniSettings and back. Reading searches the whole text for
 * each key, while writing fills one fixed template, so comments and unknown keys that a player
 * added are lost at the next write. ReadGameIni must run before WriteGameIni, which refuses
 * otherwise. A new number setting needs an entry in NumberKeys as well as a place in the template.
 */
#include "runtime/base/GameIni.h"

#include "library/graphics/Screen.h"
#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"

#include <optional>

namespace Tarnel {
namespace {

// A number in the file. Only `width` characters after the "=" count: the rest of the line may be a comment.
struct NumberKey {
    // Holds no spaces, because ReadGameIni strips them from the text before it searches. The "="
    // belongs to the name, so that a key isn't found inside a longer one.
    std::string_view name;
    // "SEandBGM=3  # 0:..." is "3#0:..." after the key once the spaces are gone, and a width of 1
    // leaves "3". It also limits such a setting to one digit.
    size_t width;
    int GameIniSettings::*value;
};
constexpr NumberKey NumberKeys[] = {
    {"SoftModeFlag=", 1, &GameIniSettings::softModeFlag},
    {"WindowModeFlag=", 2, &GameIniSettings::windowModeFlag},
    {"SEandBGM=", 1, &GameIniSettings::seAndBgm},
    {"FrameSkip=", 1, &GameIniSettings::frameSkip},
    {"ScreenShotFlag=", 1, &GameIniSettings::screenShotFlag},
    {"F12_Reset=", 1, &GameIniSettings::f12Reset},
    {"Display_Number=", 1, &GameIniSettings::displayNumber},
    {"Old_DirectX_Use=", 1, &GameIniSettings::oldDirectXUse},
    {"ClipBoard_Use=", 1, &GameIniSettings::clipBoardUse},
    {"MainText_to_ClipBoard=", 1, &GameIniSettings::mainTextToClipBoard},
    {"SelectedText_to_ClipBoard_F2=", 1, &GameIniSettings::selectedTextToClipBoardF2},
};

std::string IniPath() { return Game().values.exeFolder + "Game.ini"; }

std::optional<std::string_view> TextAfter(std::string_view text, std::string_view key) {
    // The first match counts, wherever it stands in the text. An empty result means a missing key,
    // which lets ReadGameIni keep the default.
    const size_t found = text.find(key);
    if (found == std::string_view::npos) return std::nullopt;
    return text.substr(found + key.size());
}

std::string LineAfter(std::string_view text, std::string_view key) {
    const std::string_view rest = TextAfter(text, key).value_or("");
    // On a last line without a line break the search finds nothing, and substr then takes all the
    // rest.
    return std::string(rest.substr(0, rest.find_first_of("\r\n")));
}

} // namespace

int ReadGameIni() {
    const std::vector<uint8_t> file = ReadFileIfInside(IniPath()).value_or(std::vector<uint8_t>());
    // This lets "FrameSkip = 2" match its key. The proxy texts lose their spaces too.
    const std::string text = ReplaceAll({reinterpret_cast<const char*>(file.data()), file.size()}, " ", "");

    GameIniSettings& settings = Game().settings;
    // A second read starts from the defaults again, so keys that have gone from the file don't
    // keep their old values.
    settings = {};
    // Set even if no file was found, so that WriteGameIni can then create one from the defaults.
    settings.wasRead = true;
    for (const NumberKey& key : NumberKeys)
        if (const auto value = TextAfter(text, key.name))
            settings.*key.value = ReRuv::ParseDecimal(value->substr(0, key.width));
    settings.proxy = LineAfter(text, "Proxy=");
    settings.proxyPort = LineAfter(text, "ProxyPort=");
    // A missing key counts as 0, so a first start isn't taken for one that was never finished.
    return ReRuv::ParseDecimal(TextAfter(text, "Start=").value_or("0"));
}

bool WriteGameIni(int start) {
    const GameIniSettings& settings = Game().settings;
    // This is the one failure that comes without a message.
    if (!settings.wasRead) return false;
    // The values are matched to the placeholders by position. The template passes through
    // GetMessageText, so any other wording of it must keep the same placeholders in the same
    // order.
    const std::string text = ReRuv::FormatText(
        GetMessageText(
            "Start=%d\nSoftModeFlag=%d\nWindowModeFlag=%d\n"
            "SEandBGM=%d  # 0:SE･BGMなし 1:SEのみ 2:BGMのみ 3:SE+BGMあり\nFrameSkip=%d\nProxy=%s\n"
            "ProxyPort=%s\nScreenShotFlag=%d\nF12_Reset=%d\nDisplay_Number=%d\nOld_DirectX_Use=%d\n"
            "ClipBoard_Use=%d\nMainText_to_ClipBoard=%d\nSelectedText_to_ClipBoard_F2=%d\n"),
        start, settings.softModeFlag, settings.windowModeFlag, settings.seAndBgm, settings.frameSkip,
        settings.proxy, settings.proxyPort, settings.screenShotFlag, settings.f12Reset,
        settings.displayNumber, settings.oldDirectXUse, settings.clipBoardUse, settings.mainTextToClipBoard,
        settings.selectedTextToClipBoardF2);
    const std::optional<WritablePath> path = PathGate().ToWrite(IniPath());
    if (path && WriteGameFile(*path, ReplaceAll(text, "\n", "\r\n"))) return true;
    Platform::ShowMessage(
        Platform::DialogKind::Ok, GetMessageText("書き込みエラー"),
        GetMessageText("Game.iniに書き込めませんでした。\r\nアクセス権限などをご確認下さい。"));
    return false;
}

bool IsFullScreen() { return Game().settings.windowModeFlag != 1; }

bool DrawsInSoftware() { return !ReRuv::IsHardwareRendering(); }

} // namespace Tarnel
