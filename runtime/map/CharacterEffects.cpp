/*
 * Starts the visual effects of a character, counts them on once a frame and works out what they
 * add to its looks. The Start methods and FadeOpacity store settings and times in the character,
 * UpdateEffects changes the times, and the other functions derive opacity, tone and offset from
 * them without changing anything.
 */
#include "runtime/map/CharacterEffects.h"

#include "library/core/Math.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/images/TonedDraw.h"
#include "runtime/presentation/state/EasedValues.h"

namespace Tarnel {

namespace {

constexpr int32_t EndlessSwings = 100000;

int SwingFrames(const DisplaySwing& swing) { return std::max(1, swing.period / 2); }

} // namespace

void Game_Character::FadeOpacity(int target, int frames) {
    // Read before the new target is stored, so a fade that interrupts another begins at the
    // opacity now seen.
    fade.start = ShownOpacity(*this);
    fade.left = fade.total = std::max(0, frames);
    opacity = int16_t(std::clamp(target, 0, 255));
}

void Game_Character::StartFlash(int32_t colour, int frames) {
    flash.colour = colour;
    flash.left = flash.total = std::max(0, frames);
}

void Game_Character::StartColorCycle(int32_t colour, int mode, int period) {
    cycle = {colour, mode, std::max(0, period), 0};
}

void Game_Character::StartShake(int amplitudeX, int amplitudeY, int count, int period) {
    swing = {amplitudeX, amplitudeY, std::max(0, count), std::max(0, period), 0};
}

void UpdateEffects(Game_Character& character) {
    if (!(character.fade.left | character.flash.left | character.cycle.period | character.swing.count))
        return;
    int frames = Game().values.frameFactor;
    character.fade.left = std::max(0, character.fade.left - frames);
    character.flash.left = std::max(0, character.flash.left - frames);
    // In mode 0 a cycle lasts two periods, otherwise one. The 64-bit sum keeps long periods from
    // overflowing.
    if (ColourCycle& cycle = character.cycle; cycle.period > 0)
        cycle.time =
            int((int64_t(cycle.time) + frames) % (int64_t(cycle.period) * (cycle.mode == 0 ? 2 : 1)));
    if (DisplaySwing& swing = character.swing; swing.count > 0) {
        swing.time += frames;
        if (swing.time < SwingFrames(swing)) return;
        swing.time = 0;
        // Keeps an endless shake going while its count still changes between even and odd, which
        // decides the side: 100000 becomes 100002, then 100001, and the next swing brings it back
        // to 100000.
        if (swing.count >= EndlessSwings && swing.count % 2 == 0) swing.count += 2;
        --swing.count;
    }
}

int ShownOpacity(const Game_Character& character) {
    int shown = EasedValue(int32_t(character.opacity), character.fade.start, character.fade.left,
                           character.fade.total);
    return std::clamp(shown, 0, 255);
}

std::array<int, 3> EffectTone(const Game_Character& character) {
    const ColourFlash& flash = character.flash;
    const ColourCycle& cycle = character.cycle;
    Tone tone{};
    if (flash.left <= 0 && cycle.period <= 0) return tone;
    for (size_t i = 0; i < 3; ++i)
        tone[i] = ReRuv::TruncateToInt(FlashTone(flash.colour, i, flash.left, flash.total) +
                                       BlinkTone(cycle.colour, i, cycle.mode != 0, cycle.time, cycle.period));
    return tone;
}

std::array<int, 2> SwingOffset(const Game_Character& character) {
    const DisplaySwing& swing = character.swing;
    if (swing.count <= 0) return {0, 0};
    int frames = SwingFrames(swing);
    // Goes from 0 to 1 and back within one swing. With a period of 20 a swing has 10 frames: time
    // 2 gives 0.4, time 5 gives 1.
    double way = 1 - std::abs(2.0 * swing.time / frames - 1); // out and back
    if (swing.count % 2 == 0) way = -way;
    return {int(swing.amplitudeX * way), int(swing.amplitudeY * way)};
}

} // namespace Tarnel
