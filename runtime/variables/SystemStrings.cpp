/*
 * Turns string numbers into texts of the running game, for reading and for writing. Both
 * directions handle the contiguous ranges first, where the distance from the first number is the
 * index, and then use a switch for single texts. Fonts, party graphics and the clipboard pass
 * through helpers or other objects, while the rest are mostly plain fields. Writing accepts fewer
 * numbers than reading: key names, choices, the last message, the music files, the data folder,
 * the last error and the call stack can only be read.
 */
#include "runtime/variables/SystemStrings.h"

#include "runtime/base/ControlCodes.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/Session.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/variables/ScriptClipboard.h"

namespace Tarnel {

namespace {

enum SystemStringNumber {
    FirstKeyName = 1, // the keys of the confirm, cancel and sub button
    FirstPadButtonName = 4,
    LastPadButtonName = 6,
    PlayerGraphic = 10,
    LastFollowerGraphic = 15,
    Proxy = 20,
    ProxyPort,
    LastMessage = 25,
    MessagePrefix,
    MessageSuffix,
    PanoramaFile = 30,
    FogFile,
    BgmFile = 33,
    BgsFile,
    FirstChoice = 40,
    LastChoice = 49,
    KeptText = 51, // any text that a script wants to keep
    DataFolderName,
    LastErrorText = 54,
    CallStack,
    ClipboardText = 57,
    WindowTitle = 60,
    FirstMessageFont = 62,
    LastMessageFont = 65,
    DefaultFont = 67
};

// Numbers 62 to 65 give slots 0 to 3, and the default font's number is mapped here separately
// because it doesn't follow on from them.
constexpr int DefaultFontSlot = FontSlotCount - 1; // the message fonts have the slots before it

// The font slot that the number names, -1 for other texts.
int FontSlotOf(int32_t number) {
    if (number >= FirstMessageFont && number <= LastMessageFont) return number - FirstMessageFont;
    return number == DefaultFont ? DefaultFontSlot : -1;
}

// Finds the family in a fixed order: a slot marked -1 reports that its font wasn't found, then
// comes the name set in the state, then the one in the basic data, and last the default family.
// The size checks allow for lists in the state that are shorter than the number of slots.
std::string FontFamily(int slot) {
    constexpr int firstFontText = 3; // in the basic data
    const SystemState& state = Game().state;
    if (size_t(slot) < state.fontSlotResults.size() && state.fontSlotResults[slot] == -1)
        return "<<NotFound>>";
    // Returned even when empty; the fallbacks below serve the message fonts only.
    if (slot == DefaultFontSlot) return state.defaultFontName;
    if (size_t(slot) < state.fontSlotNames.size() && !state.fontSlotNames[slot].empty())
        return state.fontSlotNames[slot];
    // Slot 0 uses text 3 of the basic data, slot 1 text 4 and so on.
    const std::string& chosen = Game().basicData.Text(firstFontText + slot);
    return chosen.empty() ? Game().messageFonts.defaultFamily : chosen;
}

// The player (0) or a follower (from 1).
Game_Character& PartyMember(int32_t member) {
    // Numbers 10 to 15 arrive as members 0 to 5, so followers must hold at least five entries.
    Game_Player& player = Game().player;
    return member == 0 ? player : player.followers[member - 1];
}

void SetPartyGraphic(int32_t member, std::string_view file) {
    // Backslash control sequences become slashes, and doubled slashes are then merged. Two
    // sequences in a row thus end up as one separator, which is why the merging comes second.
    const std::string path = ReplaceAll(file, ControlSequence(ControlOp::Backslash), "/");
    PartyMember(member).SetGraphicFile(ReplaceAll(path, "//", "/"));
}

} // namespace

std::string ReadSystemString(int32_t number) {
    const GameGlobals& game = Game();
    // The remainder picks the button and the comparison picks the device: number 5 gives (5 - 1) %
    // 3 = 1, the cancel button, on the pad.
    if (number >= FirstKeyName && number <= LastPadButtonName)
        return PadButtonName((number - FirstKeyName) % 3, number < FirstPadButtonName);
    if (number >= PlayerGraphic && number <= LastFollowerGraphic)
        return PartyMember(number - PlayerGraphic).graphicFile;
    if (number >= FirstChoice && number <= LastChoice) return game.windows.choiceTexts[number - FirstChoice];
    if (const int slot = FontSlotOf(number); slot >= 0) return FontFamily(slot);
    switch (number) {
    case Proxy: return game.settings.proxy;
    case ProxyPort: return game.settings.proxyPort;
    case LastMessage: return game.windows.lastMessageText;
    case MessagePrefix: return game.state.messagePrefix;
    case MessageSuffix: return game.state.messageSuffix;
    case PanoramaFile: return game.state.panoramaFile;
    case FogFile: return game.state.fogFile;
    case BgmFile: return game.state.currentBgmFile;
    case BgsFile: return game.state.currentBgsFile;
    case KeptText: return game.values.keptScriptText;
    case DataFolderName: return game.values.dataFolderName;
    case LastErrorText: return game.values.lastErrorText;
    case CallStack: return CallStackText(game.executionPoint.interpreter, false);
    // Goes through Game() because reading the clipboard changes the clipboard object, and the
    // local reference is const.
    case ClipboardText: return Game().clipboard.Read();
    case WindowTitle: return game.state.windowTitleText;
    default: return {};
    }
}

void WriteSystemString(int32_t number, std::string_view value) {
    GameGlobals& game = Game();
    if (number >= PlayerGraphic && number <= LastFollowerGraphic)
        return SetPartyGraphic(number - PlayerGraphic, value);
    // Fonts are handed to messageFonts rather than stored here, although FontFamily reads the
    // names from the state.
    if (const int slot = FontSlotOf(number); slot >= 0) {
        game.messageFonts.SetFontSlot(slot, value);
        return;
    }
    switch (number) {
    case Proxy: game.settings.proxy = value; break;
    case ProxyPort: game.settings.proxyPort = value; break;
    case MessagePrefix: game.state.messagePrefix = value; break;
    case MessageSuffix: game.state.messageSuffix = value; break;
    // This and the fog file only store the name. ChangeBackground is called when the matching
    // setting is written through WriteSystemVariable.
    case PanoramaFile: game.state.panoramaFile = value; break;
    case FogFile: game.state.fogFile = value; break;
    case KeptText: game.values.keptScriptText = value; break;
    case ClipboardText: game.clipboard.Write(value); break;
    case WindowTitle:
        game.state.windowTitleText = value;
        // The mode changes with the text whatever it was before, whereas SetLanguage switches it
        // only from ShowTitle.
        game.session.titleInfoMode = ComposeTitle;
        break;
    default: break;
    }
}

} // namespace Tarnel
