/*
 * Carries out the commands that move the party or a character, that play, load or release sounds,
 * and that once spoke text. Moving the party only leaves a plan in the session, while another
 * character is moved at once; both ways can end by starting a screen transition. The sound command
 * unpacks a packed word, settles on a sound number and hands it to the SoundManager. CmdTransfer
 * returns false, with nothing changed, while an earlier transfer or transition is still under way.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/Session.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/sound/SoundManager.h"

namespace Tarnel {
namespace {

// Who is moved, as written in the command.
constexpr int32_t WrittenPlace = -10001, WrittenParty = -1, WrittenRunningEvent = -2;
// The same, as the value of an operand.
constexpr int32_t PartyHere = -2, Nobody = -1000;

constexpr int32_t PlaceListType = 7; // of the system database

struct Destination {
    int32_t map = 0, x = 0, y = 0; // half tiles
};

// Each of the three fields may itself be an operand, so it is resolved after being read. Listed
// places are in whole tiles: (10, 7) becomes (20, 14) in half tiles.
Destination ListedPlace(const Game_Interpreter& self, int32_t entry) {
    const auto item = [&](int32_t n) {
        return ReadIntOperand(self, Game().systemDatabase.ReadDatabaseValue(PlaceListType, entry, n));
    };
    const int32_t map = item(0), x = item(1), y = item(2);
    return {map, x * 2, y * 2};
}

Destination WrittenDestination(const Game_Interpreter& self, const EventCommand& command, bool half) {
    // Another map is possible only for WrittenParty with an arg(4) other than -1. A party chosen
    // through an operand stays on the current map.
    const bool here = command.arg(1) != WrittenParty || command.arg(4) == -1;
    const int32_t map = here ? Game().map.mapId : ReadIntOperand(self, command.arg(4));
    const int32_t x = ReadIntOperand(self, command.arg(2)), y = ReadIntOperand(self, command.arg(3));
    return half ? Destination{map, x, y} : Destination{map, x * 2, y * 2};
}

// Records the plan without touching the map, and gives this interpreter a frame to wait.
void TransferParty(Game_Interpreter& self, const Destination& destination) {
    MapTransfer& transfer = Game().session.plans.transfer;
    transfer.pending = true;
    transfer.mapId = destination.map;
    transfer.x = destination.x;
    transfer.y = destination.y;
    self.waitFrames = 1;
}

void StartTransition(int mode) {
    ScreenTransition& transition = Game().transition;
    WindowHandover& windows = Game().windows;
    if (mode != 1 && mode != 2) return;
    // Set before the check below, so mode 2 asks for the wait even when a transition is already
    // running and no new one is started.
    if (mode == 2) transition.waitFlag = true;
    if (windows.windowsBusy || transition.active) return;
    transition.PrepareTransition();
    transition.StartTransition();
}

// Both lists are matched against bit fields of the sound command, so their order is fixed.
enum SoundAction { PlaySound, PreloadSound, ReleaseSound, ReleaseAllSounds };
enum SoundSource { ListNumber, ListNumberOperand, SoundFile };

} // namespace

bool CmdTransfer(Game_Interpreter& self, const EventCommand& command) {
    const int32_t who = command.arg(1);
    // Without arg(5) the options are 0: whole tiles and no transition. Otherwise 0x21 means half
    // tiles (bit 0) and transition mode 2 (bits 4 to 7).
    const int32_t options = command.argCount() > 5 ? command.arg(5) : 0;
    const bool half = options & 1;
    const bool written = who == WrittenPlace || who == WrittenParty || who == WrittenRunningEvent;
    // The written constants are not operands and must not be resolved. The 0 is a filler, which is
    // why the tests below look at `written` before they use it.
    const int32_t value = written ? 0 : ReadIntOperand(self, who);

    if (who == WrittenPlace || who == WrittenParty || (!written && value == PartyHere)) {
        // A second plan would overwrite the one that is still waiting.
        if (Game().session.plans.transfer.pending || Game().transition.active) return false;
        TransferParty(self, who == WrittenPlace ? ListedPlace(self, ReadIntOperand(self, command.arg(2)))
                                                : WrittenDestination(self, command, half));
    } else {
        // This range means that nobody moves, so the command ends without a transition.
        if (!written && value <= Nobody) return true;
        Game_Character* character = ResolveCharacter(self, who == WrittenRunningEvent ? -1 : value);
        if (!character) return true;
        const int32_t x = ReadIntOperand(self, command.arg(2)), y = ReadIntOperand(self, command.arg(3));
        // The coordinates go on undoubled, together with `half`, unlike those of the party.
        character->ClampToMap(x, y, half);
    }
    StartTransition(options >> 4 & 15);
    return true;
}

bool CmdSound(Game_Interpreter& self, const EventCommand& command) {
    // Bits 0 to 3 hold the action, 4 to 7 the kind, 8 to 23 the list number and 24 to 27 the
    // source. For example, 0x510 plays entry 5 of kind 1 from the list.
    const uint32_t word = uint32_t(command.arg(1));
    const int action = word & 15, kind = word >> 4 & 15, source = word >> 24 & 15;
    if (kind > SoundEffect) return true;
    const auto value = [&](int n) { return ReadIntOperand(self, command.arg(n)); };
    const auto percent = [&](int n) {
        const int32_t given = value(n);
        return given == 0 ? 100 : given;
    };

    SoundManager& sound = Game().sound;
    int32_t number = source == ListNumber ? int32_t(word >> 8 & 0xFFFF) : -1;
    const int32_t position = command.argCount() >= 5 ? value(4) : 0;
    int32_t tag = 0;
    if (source == ListNumberOperand) {
        number = value(3);
        if (action == ReleaseSound && number == -1) return true;
    }
    if (source == SoundFile) {
        const MessageContext context = {self.mapEventId, self.commonEventId, Game().map.mapId};
        const std::string name =
            DecompileMessageText(MessageTextCompiler(command.text(0), context, MessageMode::ValuesOnly));
        const int32_t frames = value(2), volume = percent(5), tempo = percent(6);
        const int32_t extra = kind == SoundEffect ? 0 : value(7);
        // The returned number takes the place of a written one for the action below; -10 ends the
        // command here.
        number = sound.PlayFile(kind, frames, extra, volume, tempo, position, name);
        if (number == -10) return true;
    } else if (kind == SoundEffect && command.argCount() >= 8) {
        tag = value(7);
    }

    // Comes before the check for -2 so that it works whatever the number is. The switch below has
    // no case for this action.
    if (action == ReleaseAllSounds) sound.ReleaseSounds(false);
    if (number == -2) return true;
    switch (action) {
    case PlaySound: {
        const int32_t frames = value(2);
        sound.Play(kind, number, frames, position, tag);
        break;
    }
    case PreloadSound: sound.LoadSound(kind, number); break;
    case ReleaseSound: sound.ReleaseSound(kind, number); break;
    }
    return true;
}

bool CmdSpeechSynthesis(Game_Interpreter&, const EventCommand&) {
    ShowRuntimeError(
        GetMessageText(
            "【合成音声】＜エラー＞ Kelv RPGエディターVer2.00より、合成音声機能は使用できなくなりました。"),
        GetMessageText("この処理は実行されません。"), ExecutionPointText());
    // The command counts as done, although it has only shown the message.
    return true;
}

} // namespace Tarnel
