/*
 * Runs the effect command, whose argument 1 packs a target and a kind into one word. CmdEffect
 * reads the operands into Values and hands them to the function for pictures, a character, the map
 * and screen, or the mask. The same three values mean different things by target and kind, such as
 * colour channels, shake settings or a position. Kinds and targets without a branch do nothing,
 * and the command returns true in each case.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/DebugTrace.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {
namespace {

// These are the values of the low four bits of argument 1.
enum Target { Pictures, Character, MapAndScreen, Mask };

enum CharacterEffect {
    CharacterFlash,
    CharacterShake,
    CharacterBlink,
    CharacterSawTooth,
    CharacterOpacity,
    CharacterCell,
    CharacterHeight,
    CharacterShift,
    CharacterStepping,
    // The numbering jumps here, so the overlay is 51. These two kinds take their image name from
    // the command's text.
    CharacterImage = 50,
    CharacterOverlay
};

enum MaskEffect {
    MaskReset,
    MaskPictures,
    UnmaskPictures,
    MaskShowAll,
    MaskHideAll,
    MaskImage,
    MaskImageInverse,
    MaskCharacters,
    UnmaskCharacters,
    MaskTiles,
    UnmaskTiles
};

// Arguments 2 to 7 of the command: frames, the two ends of a range and three values.
struct Values {
    // Members are initialised in this declared order, so the operands are read from argument 2 up
    // to argument 7.
    int32_t frames, from, to, a, b, c;

    Values(const Game_Interpreter& self, const EventCommand& command)
        : frames(ReadIntOperand(self, command.arg(2))), from(ReadIntOperand(self, command.arg(3))),
          to(ReadIntOperand(self, command.arg(4))), a(ReadIntOperand(self, command.arg(5))),
          b(ReadIntOperand(self, command.arg(6))), c(ReadIntOperand(self, command.arg(7))) {}

    // A script may give the range ends in either order. Users of the range go through First and
    // Last, while a single character is named by `from` alone.
    int32_t First() const { return std::min(from, to); }
    int32_t Last() const { return std::max(from, to); }
};

void ApplyToPictures(const Values& values, int kind) {
    Game().pictures.ApplyPictureEffects(values.First(), values.Last(), kind, values.a, values.b, values.c,
                                        values.frames);
}

// Moves each channel from -100..100 to 0..200 before packing, so 0 becomes 100, 30 becomes 130 and
// -150 is first held at -100 and becomes 0. The clamp keeps a channel from going negative.
int32_t CharacterColour(const Values& values) {
    const auto channel = [](int32_t value) { return std::clamp(value, -100, 100) + 100; };
    return PackColour(channel(values.a), channel(values.b), channel(values.c));
}

std::string ImageName(const Game_Interpreter& self, const EventCommand& command) {
    return NormaliseScriptPath(CompileText(self, command.text(0)));
}

void ApplyToCharacter(const Game_Interpreter& self, const EventCommand& command, const Values& values,
                      int kind) {
    // Only the first range value names the character here; an unresolved one ends the effect
    // without a message.
    Game_Character* character = ResolveCharacter(self, values.from);
    if (!character) return;
    switch (kind) {
    case CharacterFlash: character->StartFlash(CharacterColour(values), values.frames); break;
    case CharacterShake: character->StartShake(values.a, values.b, values.c, values.frames); break;
    case CharacterBlink: character->StartColorCycle(CharacterColour(values), 0, values.frames); break;
    // The sawtooth differs from the blink in the second argument alone, 1 instead of 0.
    case CharacterSawTooth: character->StartColorCycle(CharacterColour(values), 1, values.frames); break;
    case CharacterOpacity: character->FadeOpacity(values.a, values.frames); break;
    case CharacterCell: character->fixedCell = values.a; break;
    case CharacterHeight: character->height = values.a; break;
    case CharacterShift: character->MoveByPixels(values.a, values.b); break;
    // This takes argument 5 as written in the command, not the operand value held in values.a.
    case CharacterStepping: character->stepping = std::clamp(command.arg(5), 0, 1); break;
    case CharacterImage: character->SetGraphicFile(ImageName(self, command)); break;
    case CharacterOverlay: character->SetOverlayGraphic(ImageName(self, command), values.a); break;
    }
}

void ApplyToScreen(const Values& values, int kind) {
    // The third value is raised to at least 1 before it reaches the zoom.
    if (kind == 0) Game().map.StartZoom(values.a, values.b, std::max(values.c, 1), values.frames);
    if (kind == 10) Game().state.SetScreenFilter(-1, 0, 0, 0, 0);
    // Subtracting 10 turns kinds 11 to 13 into filters 1 to 3, and 16 to 18 into 6 to 8. Kinds 14
    // and 15 are left out and do nothing.
    if ((kind >= 11 && kind <= 13) || (kind >= 16 && kind <= 18))
        Game().state.SetScreenFilter(kind - 10, values.a, values.b, values.c, values.frames);
}

// Sets or clears the mask flag on the player, the followers and the map events whose numbers lie
// in the range, both ends included. One range can therefore cover several sorts of character.
void SetCharacterMasks(const Game_Interpreter& self, const Values& values, uint8_t masked) {
    const auto named = [&](int32_t number) { return values.First() <= number && number <= values.Last(); };
    Game_Player& player = Game().player;
    if (named(player.id)) player.masked = masked;
    for (Game_Character& follower : player.followers)
        if (named(follower.id)) follower.masked = masked;
    // A range that includes -1 also means the map event this interpreter runs for, whatever its
    // own number is.
    for (Game_Event& event : Game().map.events)
        if (named(event.id) || (named(-1) && event.id == self.mapEventId)) event.masked = masked;
}

void ApplyToMask(const Game_Interpreter& self, const EventCommand& command, const Values& values, int kind) {
    ScreenMask& mask = Game().screenMask;
    switch (kind) {
    case MaskReset:
        // The range spans nearly all of int32_t, stopping one short of each extreme, so pictures
        // of any usual number go back to drawing without the mask before the mask itself is reset.
        Game().pictures.ApplyPictureEffects(-INT32_MAX, INT32_MAX - 1, DrawWithoutMask, values.a, values.b,
                                            values.c, values.frames);
        mask.Reset();
        break;
    case MaskPictures: ApplyToPictures(values, DrawThroughMask); break;
    case UnmaskPictures: ApplyToPictures(values, DrawWithoutMask); break;
    case MaskShowAll: mask.Fill(0); break;
    case MaskHideAll: mask.Fill(1); break;
    case MaskImage:
    case MaskImageInverse:
        mask.DrawImage(values.a, values.b, kind == MaskImageInverse, command.arg(7) == 1,
                       CompileText(self, command.text(0), MessageMode::ValuesOnly));
        break;
    case MaskCharacters: SetCharacterMasks(self, values, 1); break;
    case UnmaskCharacters: SetCharacterMasks(self, values, 0); break;
    case MaskTiles: Game().state.tilesMasked = 1; break;
    case UnmaskTiles: Game().state.tilesMasked = 0; break;
    }
}

} // namespace

bool CmdEffect(Game_Interpreter& self, const EventCommand& command) {
    const uint32_t word = uint32_t(command.arg(1));
    // The kind sits in the eight bits above the target. A word of 0x21 gives target 1, a
    // character, and kind 2, the blink.
    const int kind = word >> 4 & 255;
    const Values values(self, command);
    switch (word & 15) {
    case Pictures:
        ApplyToPictures(values, kind);
        TracePictures(values.First(), values.Last(), GetMessageText("Effect"));
        break;
    case Character: ApplyToCharacter(self, command, values, kind); break;
    case MapAndScreen: ApplyToScreen(values, kind); break;
    case Mask: ApplyToMask(self, command, values, kind); break;
    }
    return true;
}

} // namespace Tarnel
