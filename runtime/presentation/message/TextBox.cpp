/*
 * Counts how far a text has been typed and tells whether it is paused or done. AdvanceTyping
 * raises the progress, then a drawing or ReadTyped walks the text up to it and writes the free
 * bytes, the waits and the typing speed back into the box. The answers about the state therefore
 * go by the latest walk.
 */
#include "runtime/presentation/message/TextBox.h"

#include "library/graphics/ScreenColor.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/input/InputState.h"
#include "runtime/presentation/message/TextPass.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr double MostProgress = 5e7, InstantProgress = 1e6;
constexpr double FramesOfSpeed = 30; // frames that a typing speed refers to

double StepOf(const TextBox& box) { return Game().values.frameFactor * box.typingSpeed / FramesOfSpeed; }

} // namespace

uint32_t TextBox::ColorAt(int index) const {
    const bool isListed = index >= 0 && size_t(index) < colours.size();
    return ReRuv::GetScreenColorValue(isListed ? colours[size_t(index)] : ReRuv::ColorLevels{});
}

int TextBox::FontThickness() { return Game().state.textThickness; }

void TextBox::Restart() {
    lastText = compiledText = sourceText;
    lineWidths.clear();
    lineTops.clear();
    lineHeights.clear();
    rawLineWidths.clear();
    missingImages.clear();
    widestRawLine = 0;
    progress = instant ? InstantProgress : 0;
    waitPosition = waitCounter = keyWaitPosition = freeBytes = 0;
    waitingForKey = autoClose = false;

    // Typing must not run past a code that changes its speed before a drawn frame has read the code.
    const size_t speedChange = compiledText.find(ControlSequence(ControlOp::TypingSpeed).substr(0, 3));
    if (speedChange == std::string::npos) return;
    // A code at byte 4 with a frame factor of 1 gives 5 * 30 = 150, so a frame types at most 5
    // units.
    const double reached = double(speedChange + 1) * FramesOfSpeed / Game().values.frameFactor;
    typingSpeed = std::max(1.0, std::min(typingSpeed, reached));
}

void TextBox::AdvanceTyping() {
    const GameGlobals& game = Game();
    // The counter falls after this test, so at a frame factor of 1 a wait of 16 holds the progress
    // for 16 calls and the 17th types again.
    if (!waitingForKey && waitCounter <= 0) progress = std::min(MostProgress, progress + StepOf(*this));
    if (waitCounter >= 1) waitCounter -= game.values.frameFactor;
    if (keyResume && game.input.buttonPressed[Confirm]) waitingForKey = false;
}

void TextBox::ReadTyped() { TextPass(*this, 1, 1, true, 0).Read(); }

// Whether a pause holds the text back. The progress can't tell: fast typing may have counted far past the
// pause.
bool TextBox::IsPausing() const {
    // A short wait at the very end of the text stores a position one past its size and so holds
    // nothing back.
    return waitingForKey || (waitCounter >= 1 && waitPosition <= int64_t(compiledText.size()));
}

bool TextBox::IsFullyShown() const {
    return !IsPausing() && int64_t(progress) + freeBytes >= int64_t(compiledText.size());
}

bool TextBox::IsAlmostShown() const {
    return !IsPausing() &&
           double(int64_t(progress) + freeBytes) - StepOf(*this) + 1 >= double(compiledText.size());
}

void TextBox::MeasureText(int& width, int& height) {
    width = height = 0;
    // The renderer returns on empty text without clearing the line lists, which may still hold the
    // size of the previous text.
    if (sourceText.empty()) return;
    TextRenderer(*this, 1, 1, false, 0);
    for (const int32_t lineWidth : lineWidths) width = std::max(width, lineWidth);
    for (size_t i = 0; i < std::min(lineTops.size(), lineHeights.size()); ++i)
        height = std::max(height, lineTops[i] + lineHeights[i]);
}

} // namespace Tarnel
