/*
 * Links variable numbers to fields of SystemState through one table built at compile time. The
 * index in the table is the variable's number, and an empty entry means that the number isn't a
 * plain field. Reads and writes fetch the entry and visit its member pointer, so the same code
 * serves all three field widths. IsField guards the table access on both paths, and writes must
 * also pass TakesStateVariable.
 */
#include "runtime/variables/StateVariables.h"

#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <optional>
#include <variant>

namespace Tarnel {

namespace {

// One table entry. The member pointer names a field without tying it to an object, so the same
// entry works for the live state and for that of a save.
struct StateField {
    std::variant<int32_t SystemState::*, int16_t SystemState::*, uint8_t SystemState::*> member;
    // The defaults span all of int32_t, so clamping changes nothing for a field without limits of
    // its own.
    int32_t least = INT32_MIN, most = INT32_MAX; // limits for written values
    bool isReadOnly = false;
};

constexpr auto StateFields = [] {
    using S = SystemState;
    // The highest index that fits is 139. A higher number needs a larger array, and IsField
    // follows the new size by itself.
    std::array<std::optional<StateField>, 140> fields;
    fields[0] = {&S::scriptValue0};
    fields[1] = {&S::messageWindowX};
    fields[2] = {&S::messageWindowY};
    fields[3] = {&S::choiceWindowX};
    fields[4] = {&S::choiceWindowY};
    fields[5] = {&S::signX};
    fields[6] = {&S::signYOffset};
    fields[7] = {&S::choiceStartCursor};
    fields[8] = {&S::defaultFontSize};
    fields[9] = {&S::defaultTypingSpeed};
    fields[10] = {&S::windowOpenDelay};
    fields[11] = {&S::pictureTypingSpeed};
    fields[14] = {&S::choiceFrameMode};
    // A single value after the member sets only the lower limit: a written 0 becomes 1, and there
    // is no upper limit but that of int32_t.
    fields[15] = {&S::keyRepeatDelay, 1};
    fields[16] = {&S::keyRepeatInterval, 1};
    fields[17] = {&S::decideSoundEffect};
    fields[18] = {&S::cursorSoundEffect};
    fields[19] = {&S::cancelSoundEffect};
    fields[21] = {&S::shadowOffset};
    fields[22] = {&S::cursorBlendMode, 0, 3};
    fields[23] = {&S::rubySize, 0};
    // Named initializers leave the limits at their defaults and set only the flag that makes
    // TakesStateVariable refuse the number.
    fields[24] = {.member = &S::isSavedState, .isReadOnly = true};
    fields[25] = {&S::lastSaveSlot};
    fields[26] = {&S::choiceMarginX};
    fields[27] = {&S::choiceMarginY};
    fields[28] = {&S::scriptValue28};
    fields[29] = {&S::playTimeSeconds};
    fields[30] = {&S::playTimeRemainderMs};
    fields[31] = {.member = &S::measuredFps, .isReadOnly = true};
    fields[32] = {.member = &S::drawnFps, .isReadOnly = true};
    fields[33] = {&S::frameSkipLevel};
    fields[36] = {&S::partyShadow};
    fields[37] = {&S::followerDistance};
    fields[40] = {&S::textEntryX};
    fields[41] = {&S::textEntryY};
    fields[42] = {&S::textEntryFontType, 0, 3};
    fields[49] = {&S::scriptValue49};
    fields[50] = {&S::scriptValue50};
    fields[59] = {&S::confirmRepeats};
    fields[60] = {&S::cancelRepeats};
    fields[61] = {&S::fogSetting};
    fields[62] = {&S::fogScrollX};
    fields[63] = {&S::fogScrollY};
    fields[64] = {&S::fogBlend};
    fields[65] = {&S::fogOpacity};
    fields[66] = {&S::panoramaSetting};
    fields[67] = {&S::panoramaScrollX};
    fields[68] = {&S::panoramaScrollY};
    fields[73] = {&S::mouseOperation};
    fields[100] = {&S::bgmVolume, 0};
    fields[101] = {&S::bgsVolume, 0};
    fields[102] = {&S::seVolume};
    fields[121] = {&S::tileDrawMode};
    fields[122] = {&S::smoothTiles, 0, 1};
    fields[123] = {&S::picturesUnsmoothed, 0, 1};
    fields[125] = {&S::textThickness, 1, 10};
    fields[127] = {&S::savesOmitTiles, 0, 1};
    fields[129] = {&S::characterPercentX, 0, 10'000};
    fields[130] = {&S::characterPercentY, 0, 10'000};
    fields[131] = {&S::cameraOffsetX, -99'999, 99'999};
    fields[132] = {&S::cameraOffsetY, -99'999, 99'999};
    fields[134] = {&S::hatGivesDirections, 0, 1};
    fields[135] = {&S::stickGivesDirections, 0, 1};
    fields[139] = {&S::widensRowsWhenZoomed, 0, 1};
    return fields;
}();

// The range is tested before the table is indexed, so negative and too large numbers are harmless.
// A number inside the range but without an entry, such as 12, fails on the empty optional.
bool IsField(int32_t number) {
    return number >= 0 && number < std::ssize(StateFields) && StateFields[number];
}

} // namespace

int32_t ReadStateVariable(const SystemState& state, int32_t number) {
    if (!IsField(number)) return -1;
    // Unsigned bytes are read as signed, so a field that holds 255 reads as -1. A -1 written to a
    // byte field without limits therefore comes back as -1.
    const auto withSign = [](auto value) { return int32_t(std::make_signed_t<decltype(value)>(value)); };
    return std::visit([&](auto member) { return withSign(state.*member); }, StateFields[number]->member);
}

void WriteStateVariable(SystemState& state, int32_t number, int32_t value) {
    if (!TakesStateVariable(number)) return;
    const StateField& field = *StateFields[number];
    // Clamping comes before the narrowing in the next step. Without limits, 70000 written to a
    // 16-bit field is stored as 4464.
    value = std::clamp(value, field.least, field.most);
    std::visit([&]<class Value>(Value SystemState::*member) { state.*member = Value(value); }, field.member);
}

bool TakesStateVariable(int32_t number) { return IsField(number) && !StateFields[number]->isReadOnly; }

} // namespace Tarnel
