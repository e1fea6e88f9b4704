/*
 * Keeps the held keys up to date and answers key queries from them together with the short presses
 * in `keyTaps`. ReadKeys first runs the guarded update, which may process window messages, and
 * then merges both sources.
 */
#include "library/core/LibraryState.h"
#include "library/core/MainThread.h"
#include "library/core/Time.h"
#include "library/input/InputState.h"
#include "library/window/ActiveWait.h"

#include <utility>

namespace ReRuv {
namespace {

// Set while an update runs, because processing messages can lead back into a key query; the inner
// call then leaves `heldKeys` as it is.
bool updating = false;

} // namespace

// A program may ask for one key after the other; the desktop is asked once a millisecond.
int Input_Win_UpdateKeyboard(int processMessagesFirst) {
    const int now = GetSystemMilliseconds();
    const bool due = std::exchange(inputState.lastKeyPoll, now) != now;
    // Messages go first so that the keys read below include what they changed.
    if (due && processMessagesFirst && ProcessWindowMessagesCore() != 0) return 0;
    const bool inBackground = UsesDirectInput() && !IsMainWindowActive();
    if (inBackground && !due) return 0;
    inputState.heldKeys = inBackground ? Platform::Devices().KeysWithoutFocus() : Platform::Devices().Keys();
    return 1;
}

int UpdateKeyboardStateGuarded(int processMessagesFirst) {
    if (!IsMainThread() || updating) return 0;
    updating = true;
    const int updated = Input_Win_UpdateKeyboard(processMessagesFirst);
    updating = false;
    return updated;
}

Taps::Bits ReadKeys(InputCall call, const Taps::Bits& asked) {
    UpdateKeyboardStateGuarded(1);
    // Take clears only the asked keys, so a query for one key doesn't use up the presses of
    // others.
    Taps::Bits keys = inputState.keyTaps.Take(call, asked);
    for (size_t key = 0; key < keys.size(); ++key)
        if (inputState.heldKeys[key]) keys.set(key);
    return keys & asked;
}

int CheckKeyDown(int key) {
    if (!PrepareInputCall() || key < 0 || key > 255) return 0;
    return ReadKeys(InputCall::Detail, Taps::Bits().set(size_t(key))).any();
}

int GetKeyboardStateAll(std::array<uint8_t, 256>& keys) {
    const Taps::Bits held = PrepareInputCall() ? ReadKeys(InputCall::State) : Taps::Bits();
    for (size_t key = 0; key < keys.size(); ++key) keys[key] = held[key];
    return 0;
}

} // namespace ReRuv
