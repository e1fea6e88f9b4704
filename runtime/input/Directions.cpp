/*
 * Turns the four held flags into keypad digits: one per axis, one for both axes joined, and one
 * among all four directions, each with its press and repeat value. The choices are kept in the
 * input record from poll to poll, which is how the last pressed direction stays known.
 * ResolveDirections updates them first, reads them as digits, and only then derives presses and
 * repeats from those digits.
 */
#include "runtime/input/Directions.h"

#include "runtime/input/InputState.h"

namespace Tarnel {
namespace {

constexpr int KeypadDigit[] = {8, 2, 4, 6}; // by DirectionIndex

using Directions = std::array<bool, 4>;

struct Changes {
    const Directions& held;
    const Directions& before;
    bool Pressed(int direction) const { return held[size_t(direction)] && !before[size_t(direction)]; }
};

// Keeps one direction chosen among `direction` and its rivals `others`: the one pressed last. When it is
// released, the first of `others` that is still held takes over.
template <size_t Count>
void Choose(Directions& choice, const Changes& changes, int direction, const int (&others)[Count]) {
    // Sets one and clears its rivals, so at most one of the group stays chosen.
    const auto set = [&](int chosen) {
        for (const int other : others) choice[size_t(other)] = other == chosen;
        choice[size_t(direction)] = direction == chosen;
    };
    // When two rivals are pressed in the same poll, the later call to Choose wins: Up and Down
    // together give Down.
    if (changes.Pressed(direction)) return set(direction);
    // An older key that is still held changes nothing, whether it is chosen or has lost to a newer
    // one.
    if (changes.held[size_t(direction)]) return;
    choice[size_t(direction)] = false;
    for (const int other : others)
        if (choice[size_t(other)]) return;
    for (const int other : others)
        if (changes.held[size_t(other)]) return set(other);
}

int Chosen(const Directions& choice, int first, int last) {
    for (int direction = first; direction <= last; ++direction)
        if (choice[size_t(direction)]) return KeypadDigit[direction];
    return 0;
}

int Combine(int vertical, int horizontal) {
    if (vertical == 0) return horizontal;
    if (horizontal == 0) return vertical;
    // On the keypad the neighbours of 8 are 7 and 9: 8 with right gives 9, 2 with left gives 1.
    return vertical + (horizontal == 6 ? 1 : -1);
}

} // namespace

bool IsRepeatPulse(int frames, int delay, int interval) {
    // Delay 20 and interval 5 fire at 20, 25, 30. The interval must not be 0.
    return frames >= delay && (frames - delay) % interval == 0;
}

int ResolveHatAngle(int angle, int lastStraightAngle) {
    // For 4500 the neighbours are 0 and 9000; for 31500 they are 27000 and, wrapped round, 0.
    const int before = angle - QuarterTurn / 2, after = (angle + QuarterTurn / 2) % (4 * QuarterTurn);
    if (lastStraightAngle == before) return after;
    if (lastStraightAngle == after) return before;
    return before % (2 * QuarterTurn) == 0 ? before : after; // up or down
}

void ResolveDirections(InputState& input, const std::array<bool, 4>& heldBefore, int repeatDelay,
                       int repeatInterval) {
    const Changes changes{input.dirHeld, heldBefore};
    const int lastDir8 = input.dir8;

    Choose(input.axisChoice, changes, Up, {Down});
    Choose(input.axisChoice, changes, Down, {Up});
    Choose(input.axisChoice, changes, Left, {Right});
    Choose(input.axisChoice, changes, Right, {Left});
    input.vertical = Chosen(input.axisChoice, Up, Down);
    input.horizontal = Chosen(input.axisChoice, Left, Right);
    input.dir8 = Combine(input.vertical, input.horizontal);

    Choose(input.dir4Choice, changes, Up, {Down, Left, Right});
    Choose(input.dir4Choice, changes, Down, {Up, Left, Right});
    Choose(input.dir4Choice, changes, Left, {Right, Up, Down});
    Choose(input.dir4Choice, changes, Right, {Left, Up, Down});
    input.dir4 = Chosen(input.dir4Choice, Up, Right);

    input.dir4Pressed = input.verticalPressed = input.horizontalPressed = 0;
    for (int direction = Up; direction <= Right; ++direction) {
        input.dirPressed[size_t(direction)] = changes.Pressed(direction);
        if (!changes.Pressed(direction)) continue;
        const int digit = KeypadDigit[direction];
        input.dir4Pressed = digit;
        // A press counts for its axis only if it also won the axis above.
        if (digit == input.vertical) input.verticalPressed = digit;
        if (digit == input.horizontal) input.horizontalPressed = digit;
    }
    input.dir8Changed = input.dir8 != lastDir8 ? input.dir8 : 0;
    // The first poll of a direction counts as 0, and a change of direction starts over.
    input.dir8Frames = input.dir8 != 0 && input.dir8 == lastDir8 ? input.dir8Frames + 1 : 0;

    const bool repeats = IsRepeatPulse(input.dir8Frames, repeatDelay, repeatInterval);
    input.dir4Repeat = repeats ? input.dir4 : input.dir4Pressed;
    input.dir8Repeat = repeats ? input.dir8 : input.dir8Changed;
    input.verticalRepeat = repeats ? input.vertical : input.verticalPressed;
    input.horizontalRepeat = repeats ? input.horizontal : input.horizontalPressed;
}

} // namespace Tarnel
