// How the player handles the game, as scripts have set it: keys, cursor and the size of plain text. A part of
// `SystemState`, and saved with it.
#pragma once

#include <array>
#include <cstdint>

namespace Tarnel {

struct InterfaceSettings {
    // For the confirm, cancel and sub button: a keyboard code, and a bit of `InputState::padBits`.
    std::array<int32_t, 3> buttonKeys = {144, 145, 146};
    std::array<int32_t, 3> buttonPadBits = {16, 32, 64};

    int32_t keyRepeatDelay = 16, keyRepeatInterval = 5;
    int32_t confirmRepeats = 0, cancelRepeats = 0; // 1: scripts that wait for it get its key repeat too
    uint8_t hatGivesDirections = 1, stickGivesDirections = 1;
    uint8_t mouseCursorShown = 1;
    int32_t defaultFontSize = 22;
};

} // namespace Tarnel
