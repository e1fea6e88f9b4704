/*
 * Carries out three event commands: one changes the images and behaviour of the player and the
 * followers, one shakes the map, and one scrolls or locks the view. Each handler unpacks bit
 * fields from argument 1, reads further numbers as operands and passes the work to the player, the
 * map or the system state in Game(). Party changes work on a list of image names that is indexed
 * from 0, while members are numbered from 1.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr int PartySize = 6; // the player and the followers

enum PartyOperation { RemoveMember, InsertMember, ReplaceMember, RemoveByImage, WholeParty };

enum WholePartyOperation {
    CloseGaps,
    EmptyParty,
    Gather,
    StepModeOn,
    StepModeOff,
    MakeTransparent,
    MakeOpaque,
    RememberImages,
    RestoreImages,
    FollowOn,
    FollowOff
};

// Number 2 gives followers[0] and number 6 gives followers[4]. Callers must keep the number within
// 1 to PartySize.
Game_Character& Member(int number) { // 1 is the player
    return number == 1 ? static_cast<Game_Character&>(Game().player) : Game().player.followers[number - 2];
}

std::vector<std::string> PartyImages() {
    std::vector<std::string> images;
    for (int n = 1; n <= PartySize; ++n) images.push_back(Member(n).graphicFile);
    return images;
}

// Members without an image in the list get none.
void SetPartyImages(const std::vector<std::string>& images) {
    // The loop runs over the members, not the list, so names after the sixth are dropped.
    for (int n = 1; n <= PartySize; ++n) {
        const std::string image = size_t(n) <= images.size() ? images[n - 1] : std::string();
        if (Member(n).graphicFile != image) Member(n).SetGraphicFile(image);
    }
}

void ResetFollowerLooks() {
    const SystemState& state = Game().state;
    for (size_t i = 0; i < Game().player.followers.size(); ++i) {
        Game_Character& follower = Game().player.followers[i];
        follower.rememberedDirection = -1;
        // A list that is too short for this follower counts as -1, which means the shadow of the
        // party.
        const int32_t own = i < state.followerShadows.size() ? state.followerShadows[i] : -1;
        follower.SetShadow(own == -1 ? state.partyShadow : own);
    }
}

std::string ImageName(const Game_Interpreter& self, const EventCommand& command) {
    std::string name = command.text(0);
    // Bit 8 of argument 1 chooses an operand instead of the name written in the command.
    if (command.arg(1) >> 8 & 1) {
        name = ReadStringOperand(self, command.arg(3));
        // The operand held no string, so its integer value is taken as another operand and the
        // name is read from there.
        if (name == "<<ERROR>>") name = ReadStringOperand(self, ReadIntOperand(self, command.arg(3)));
    }
    return NormaliseScriptPath(name);
}

void OperateOnWholeParty(int operation) {
    Game_Player& player = Game().player;
    SystemState& state = Game().state;
    switch (operation) {
    case CloseGaps: {
        // Images A, none, B, none, none, none become A, B and four members without an image. The
        // order of the others is kept.
        std::vector<std::string> images = PartyImages();
        std::erase(images, std::string());
        if (!images.empty()) SetPartyImages(images);
        break;
    }
    case EmptyParty: SetPartyImages({}); break;
    case Gather: player.GatherFollowers(); break;
    case StepModeOn:
    case StepModeOff: player.SetFollowerStepMode(operation == StepModeOn); break;
    case MakeTransparent:
    case MakeOpaque:
        for (int n = 1; n <= PartySize; ++n) Member(n).opacity = operation == MakeOpaque ? 255 : 0;
        break;
    case RememberImages: state.storedPartyImages = PartyImages(); break;
    case RestoreImages: SetPartyImages(state.storedPartyImages); break;
    case FollowOn:
    case FollowOff: state.followersFollow = operation == FollowOn; break;
    }
}

// Reports a number outside the party and returns false. The messages spell out the limits, so they
// have to change together with PartySize.
bool IsMemberNumber(int32_t number) {
    if (number >= 1 && number <= PartySize) return true;
    if (number < 1)
        ShowRuntimeError(GetMessageText("キャラ操作エラー：「0」人目以下の値が指定されました"),
                         GetMessageText("この指定は「1」人目以上でなければなりません"), ExecutionPointText());
    else
        ShowRuntimeError(GetMessageText("キャラ操作エラー：「7」人目以上の値が指定されました"),
                         GetMessageText("この指定は「6」人目以下でなければなりません"), ExecutionPointText());
    return false;
}

enum ScrollOperation { ScrollBy, ReturnToPlayer, LockView, UnlockView };

} // namespace

bool CmdPartyMember(Game_Interpreter& self, const EventCommand& command) {
    // Happens before the operation is decoded, so even a command that stops at a wrong member
    // number resets the followers.
    ResetFollowerLooks();
    // The low four bits hold the operation and the next four the operation on the whole party:
    // 0x24 gives WholeParty with Gather.
    const int operation = command.arg(1) & 15;
    if (operation == WholeParty) {
        OperateOnWholeParty(command.arg(1) >> 4 & 15);
        return true;
    }
    // RemoveByImage needs no member number, so 1 stands in and passes the check. Unknown
    // operations leave without a report because they are tested first.
    const int32_t number = operation <= ReplaceMember ? ReadIntOperand(self, command.arg(2)) : 1;
    if (operation > WholeParty || !IsMemberNumber(number)) return true;

    std::vector<std::string> images = PartyImages();
    const std::string name = operation == RemoveMember ? std::string() : ImageName(self, command);
    switch (operation) {
    case RemoveMember:
    case ReplaceMember: Member(number).SetGraphicFile(name); break;
    case InsertMember:
        // Inserting at 2 moves the old second image to member 3, and the image of member 6 falls
        // off the end.
        images.insert(images.begin() + number - 1, name);
        SetPartyImages(images);
        break;
    case RemoveByImage:
        for (int n = 1; n <= PartySize; ++n)
            if (images[n - 1] == name) Member(n).SetGraphicFile({});
        break;
    }
    return true;
}

bool CmdScreenShake(Game_Interpreter& self, const EventCommand& command) {
    const int32_t word = command.arg(1);
    // Kinds 0 and 1 start a shake, 2 stops it, and higher ones do nothing.
    const int kind = word >> 8 & 15;
    if (kind <= 1)
        Game().map.StartShake(word & 15, word >> 4 & 15, kind, ReadIntOperand(self, command.arg(2)));
    if (kind == 2) Game().map.StopShake();
    return true;
}

bool CmdScrollControl(Game_Interpreter& self, const EventCommand& command) {
    const int32_t word = command.arg(1);
    const int speed = word >> 4 & 15;
    switch (word & 15) {
    case ScrollBy: {
        // With a chipSize of 16, an operand of 3 gives 4 * 16 * 3 = 192, or 4 * 3 = 12 when bit 9
        // is set.
        const int64_t unit = word >> 9 & 1 ? 4 : 4 * Game().values.chipSize;
        const auto distance = [&](int n) {
            // The product is formed in 64 bits, so it cannot wrap before it is clamped.
            return int(std::clamp<int64_t>(unit * ReadIntOperand(self, command.arg(n)), INT32_MIN / 4,
                                           INT32_MAX / 4));
        };
        const int dx = distance(2), dy = distance(3);
        Game().map.StartScroll(dx, dy, speed);
        break;
    }
    case ReturnToPlayer: Game().map.ScrollToPlayer(speed); break;
    // Locking and unlocking return at once and leave waitingForScroll as it was.
    case LockView: Game().state.viewLocked = 1; return true;
    case UnlockView: Game().state.viewLocked = 0; return true;
    default: return true;
    }
    // Reached by the two scrolling operations alone. A clear bit 8 also ends an earlier wait.
    self.waitingForScroll = word >> 8 & 1;
    return true;
}

} // namespace Tarnel
