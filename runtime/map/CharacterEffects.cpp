#include "runtime/map/CharacterEffects.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/pictures/PictureColour.h"
#include "runtime/presentation/state/EasedValues.h"

namespace Tarnel {

namespace {

constexpr int32_t EndlessSwings = 100000;

int SwingFrames(const DisplaySwing& swing) { return std::max(1, swing.period / 2); }

// 0 to 1: how much of its colour the cycle shows now.
double CycleWeight(const ColourCycle& cycle) {
    if (cycle.period <= 0) return 0;
    int way = cycle.mode == 0 ? std::abs(cycle.time - cycle.period) : cycle.period - cycle.time;
    return double(way) / cycle.period;
}

} // namespace

void Game_Character::FadeOpacity(int target, int frames) {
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
    if (ColourCycle& cycle = character.cycle; cycle.period > 0)
        cycle.time =
            int((int64_t(cycle.time) + frames) % (int64_t(cycle.period) * (cycle.mode == 0 ? 2 : 1)));
    if (DisplaySwing& swing = character.swing; swing.count > 0) {
        swing.time += frames;
        if (swing.time < SwingFrames(swing)) return;
        swing.time = 0;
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
    double flashWeight = flash.left > 0 ? double(flash.left) / flash.total : 0;
    double cycleWeight = CycleWeight(character.cycle);
    std::array<int, 3> tone{};
    if (flashWeight == 0 && cycleWeight == 0) return tone;
    auto flashTone = ColourTone(flash.colour), cycleTone = ColourTone(character.cycle.colour);
    for (int i = 0; i < 3; ++i)
        tone[i] = int(flashTone[i] * 2 * flashWeight) + int(cycleTone[i] * 2 * cycleWeight);
    return tone;
}

std::array<int, 2> SwingOffset(const Game_Character& character) {
    const DisplaySwing& swing = character.swing;
    if (swing.count <= 0) return {0, 0};
    int frames = SwingFrames(swing);
    double way = 1 - std::abs(2.0 * swing.time / frames - 1); // out and back
    if (swing.count % 2 == 0) way = -way;
    return {int(swing.amplitudeX * way), int(swing.amplitudeY * way)};
}

} // namespace Tarnel
