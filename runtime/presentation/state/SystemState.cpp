/*
 * Works out layout defaults from screen and tile size, and puts a loaded record's cursor and
 * language settings into effect.
 */
#include "runtime/presentation/state/SystemState.h"

#include "library/input/InputCalls.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

void SystemState::ResetScreenDefaults() {
    const GameValues& values = Game().values;
    const int width = values.screenWidth / values.screenScale, tile = values.chipSize;

    defaultFontSize = width >= 800 ? 28 : width >= 640 ? 22 : 12;
    rubySize = width >= 640 ? 10 : 5;
    signX = int16_t(tile * 10);
    // Fractions are cut off: tiles of 32 give 137, not 137.6.
    signYOffset = int16_t(tile * 4.3);
    textEntryX = int16_t(tile * 4.7);
    textEntryY = int16_t(tile * 12.5);
    // Whole-number division: a scale of 2 gives 7.
    choiceMarginX = choiceMarginY = Game().basicData.DataVersion() < 230 ? -999 : 14 / values.screenScale;
    frameSkipLevel = std::clamp(Game().settings.frameSkip, 0, 2);
    // Levels 0, 1 and 2 give rates of 1, 0.5 and 0.25.
    drawRate = 1.0f / float(1 << frameSkipLevel);
}

void SystemState::ApplyLoadedSettings() {
    ReRuv::SetMouseCursorVisible(mouseCursorShown);
    if (languageSetting != -1) Game().language.index = languageSetting < 1 ? 0 : 1;
}

} // namespace Tarnel
