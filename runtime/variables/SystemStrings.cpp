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

// The system strings 62 to 65 and 67 are the fonts of the slots 0 to 4; -1 for others.
int FontSlotOf(int32_t number) {
    if (number >= 62 && number <= 65) return number - 62;
    return number == 67 ? 4 : -1;
}

std::string FontFamily(int slot) {
    constexpr int firstFontText = 3; // of the basic data
    const SystemState& state = Game().state;
    if (size_t(slot) < state.fontSlotResults.size() && state.fontSlotResults[slot] == -1)
        return "<<NotFound>>";
    if (slot == 4) return state.defaultFontName;
    if (size_t(slot) < state.fontSlotNames.size() && !state.fontSlotNames[slot].empty())
        return state.fontSlotNames[slot];
    const std::string& chosen = Game().basicData.Text(firstFontText + slot);
    return chosen.empty() ? Game().messageFonts.defaultFamily : chosen;
}

// The player (0) or a follower (from 1).
Game_Character& PartyMember(int32_t member) {
    Game_Player& player = Game().player;
    return member == 0 ? player : player.followers[member - 1];
}

void SetPartyGraphic(int32_t member, std::string_view file) {
    const std::string path = ReplaceAll(file, ControlSequence(ControlOp::Backslash), "/");
    PartyMember(member).SetGraphicFile(ReplaceAll(path, "//", "/"));
}

} // namespace

std::string ReadSystemString(int32_t number) {
    const GameGlobals& game = Game();
    if (number >= 1 && number <= 6) return PadButtonName((number - 1) % 3, number <= 3);
    if (number >= 10 && number <= 15) return PartyMember(number - 10).graphicFile;
    if (number >= 40 && number <= 49) return game.windows.choiceTexts[number - 40];
    if (const int slot = FontSlotOf(number); slot >= 0) return FontFamily(slot);
    switch (number) {
    case 20: return game.settings.proxy;
    case 21: return game.settings.proxyPort;
    case 25: return game.windows.lastMessageText;
    case 26: return game.state.messagePrefix;
    case 27: return game.state.messageSuffix;
    case 30: return game.state.panoramaFile;
    case 31: return game.state.fogFile;
    case 33: return game.state.currentBgmFile;
    case 34: return game.state.currentBgsFile;
    case 51: return game.values.keptScriptText;
    case 52: return game.values.dataFolderName;
    case 54: return game.values.lastErrorText;
    case 55: return CallStackText(game.executionPoint.interpreter, false);
    case 57: return Game().clipboard.Read();
    case 60: return game.state.windowTitleText;
    default: return {};
    }
}

void WriteSystemString(int32_t number, std::string_view value) {
    GameGlobals& game = Game();
    if (number >= 10 && number <= 15) return SetPartyGraphic(number - 10, value);
    if (const int slot = FontSlotOf(number); slot >= 0) {
        game.messageFonts.SetFontSlot(slot, value);
        return;
    }
    switch (number) {
    case 20: game.settings.proxy = value; break;
    case 21: game.settings.proxyPort = value; break;
    case 26: game.state.messagePrefix = value; break;
    case 27: game.state.messageSuffix = value; break;
    case 30: game.state.panoramaFile = value; break;
    case 31: game.state.fogFile = value; break;
    case 51: game.values.keptScriptText = value; break;
    case 57: game.clipboard.Write(value); break;
    case 60:
        game.state.windowTitleText = value;
        game.session.titleInfoMode = ComposeTitle;
        break;
    default: break;
    }
}

} // namespace Tarnel
