/*
 * Runs the choice window from frame to frame: it waits for the text of new choices, measures and
 * places it, moves the cursor by keys or mouse and hands over a result. Requests and results
 * travel through `Game().windows`, which other code shares, while look and position come from
 * `Game().state`. `UpdateFrame` drives everything: a closed window opens when choice text is
 * pending, then counts down its delay, and only after that reads input. All ways of choosing end
 * in `Close`, which takes the result from `cursor`, so `cursor` has to be set first.
 */
#include "runtime/presentation/message/ChoiceWindow.h"

#include "library/graphics/DrawSettings.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"
#include "runtime/presentation/images/NinePieces.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace Tarnel {
namespace {

// Results that stand for no line. `Close` adds `FirstBranch`, so the script gets 100, 101 and 102.
enum SpecialChoice { LeftKeyChoice = 98, RightKeyChoice = 99, ForcedChoice = 100 };
// Bits of `choiceOptions`: a value of 3 allows both side keys.
enum ChoiceOption { LeftKeyOption = 1, RightKeyOption = 2, ForcedOption = 4 };
constexpr int FirstBranch = 2; // branch of the waiting script for the first choice

constexpr int OpaqueFrame = 255, FadeInStep = 64, FadeOutStep = 60;
constexpr int OpeningFrames = 4;
constexpr int BlinkLength = 140, BlinkStep = 3, DarkestBlink = 185;

// Choices that belong to a message wait until it is fully shown; others wait while one is.
bool IsWaitingForMessage() {
    const WindowHandover& windows = Game().windows;
    return windows.choicesFollowMessage != windows.messageFullyShown;
}

} // namespace

ChoiceWindow::ChoiceWindow() {
    Game().windows.choiceWindow = this;
    text.choiceMode = text.instant = true;
    LoadCursorImage();
}

ChoiceWindow::~ChoiceWindow() {
    ReleaseImages();
    Game().windows.choiceWindow = nullptr;
}

void ChoiceWindow::ReleaseImages() {
    frame.Release();
    cursorImage.Release();
}

void ChoiceWindow::LoadCursorImage() {
    // Releasing first lets this run again on a window that already has its images.
    ReleaseImages();
    frame = LoadWindowImage(ChoiceFrame);
    cursorImage = LoadWindowImage(ChoiceCursor);
    text.InvalidateColors();
    // The height is 0 when the image has more rows than pixels: 48 pixels in 51 rows, for example.
    // `CutGraph` makes no cells from such an image.
    if (cursorImage.IsLoaded() && cursorImage.cut.CellHeight() == 0)
        ShowRuntimeError(
            GetMessageText("システムデータベース タイプ10「ウィンドウ画像」、データ2の"),
            GetMessageText("選択肢カーソル指定の「縦分割数」が[画像サイズ/3]を超えています！"),
            GetMessageText(
                "「縦分割数」を減らしてください。一部環境でゲームが強制終了する可能性があります。"));
}

// A height of 0 marks a choice without a line. Both lists are checked for length, since callers
// index both with the same number.
bool ChoiceWindow::IsSelectable(int choice) const {
    return choice >= 0 && size_t(choice) < std::min(text.lineTops.size(), text.lineHeights.size()) &&
           text.lineHeights[size_t(choice)] != 0;
}

void ChoiceWindow::OpenChoices() {
    WindowHandover& windows = Game().windows;
    SystemState& state = Game().state;
    open = active = windows.windowsBusy = true;
    openDelay = windows.choicesFollowMessage ? state.windowOpenDelay : OpeningFrames;
    // Kept within the choices: a start of 5 among 3 choices becomes 2, and without choices it is
    // 0. The start counts for one window only, hence the reset below.
    cursor = std::max(std::min(state.choiceStartCursor, windows.choiceCount - 1), 0);
    state.choiceStartCursor = 0;

    text.sourceText = windows.pendingChoicesText;
    text.lastText.clear();
    // Goes before the checks and the layout below, which read the line measures of this text.
    TextRenderer(text, 1, 1, false, 0);
    if (text.lineTops.empty()) {
        // With no line to show, the cancel choice is taken at once instead of waiting for the
        // player. `Close` reads `cursor`, so it is set before.
        cursor = windows.choiceCancelCase;
        Close();
        windows.choiceCursorIndex = cursor;
        return;
    }
    // The start may be a choice without a line; the next one below that has a line is taken, going
    // round at the end.
    if (!IsSelectable(cursor)) MoveCursor(1);
    ComputeLayout();
}

void ChoiceWindow::ComputeLayout() {
    const SystemState& state = Game().state;
    const GameValues& values = Game().values;
    if (state.choiceFrameMode == 0) frameAlpha = 0;
    // Modes above 1 leave the frame as it was for the previous window.
    if (state.choiceFrameMode <= 1) frameShown = state.choiceFrameMode == 1;

    layout = {.dataVersion = Game().basicData.DataVersion(),
              .chipSize = values.chipSize,
              .screenScale = values.screenScale,
              .marginX = state.choiceMarginX,
              .marginY = state.choiceMarginY};
    const size_t last = std::min(text.lineTops.size(), text.lineHeights.size());
    layout.width = *std::ranges::max_element(text.lineWidths) + layout.ContentMargin();
    layout.height = layout.ContentMargin();
    // The end of the last line is the height of the text: a top of 60 and a height of 24 give 84,
    // plus the content margin of old layouts.
    if (last > 0) layout.height += text.lineTops[last - 1] + text.lineHeights[last - 1];
    // The X setting is the centre of the window, the Y setting its top edge. At -1 the centre is
    // 10 tiles from the left, which is 320 for tiles of 32, and Y is centred as well.
    layout.x = (state.choiceWindowX == -1 ? values.chipSize * 10 : state.choiceWindowX) - layout.width / 2;
    layout.y = state.choiceWindowY == -1 ? 170 / values.screenScale - layout.height / 2 : state.choiceWindowY;
    // Needs the final `x` and `y` of the layout, so it comes last.
    text.x = float(layout.TextPlace().x);
    text.y = float(layout.TextPlace().y);
}

void ChoiceWindow::UpdateFrame() {
    WindowHandover& windows = Game().windows;
    blinkPhase = (blinkPhase + BlinkStep) % BlinkLength;
    // Wraps after the last frame of the cursor image, so that the division in `Draw` gives a frame
    // that exists.
    cursorClock = (cursorClock + 1) % (cursorImage.frames * UpdatesPerWindowFrame);

    if (IsWaitingForMessage()) {
        windows.choiceCursorIndex = -1;
        return;
    }
    if (openDelay > 0) {
        openDelay -= frameAlpha == OpaqueFrame ? 3 : 1;
        return;
    }
    text.AdvanceTyping();
    // With a frame, the opacity goes 64, 128, 192, 255; without one it stays at 0.
    frameAlpha = active && frameShown ? std::min(frameAlpha + FadeInStep, OpaqueFrame)
                                      : std::max(frameAlpha - FadeOutStep, 0);
    if (!open) {
        if (!windows.pendingChoicesText.empty()) return OpenChoices();
        if (std::exchange(active, false)) windows.windowsBusy = false;
        windows.choiceCursorIndex = -1;
        return;
    }
    if (!text.IsFullyShown()) return;
    if (windows.closeChoicesRequest) {
        // A forced close reports its own result only if the command asked for it; otherwise the
        // choice under the cursor counts.
        if (windows.choiceOptions & ForcedOption) cursor = ForcedChoice;
        return Close();
    }
    PressKeys();
    // A key may have closed the window just now, and then the mouse must not move the cursor off
    // the chosen result.
    if (open && Game().state.mouseOperation == 1) PointMouse();
    windows.choiceCursorIndex = cursor;
}

void ChoiceWindow::MoveCursor(int step) {
    const int count = Game().windows.choiceCount;
    for (int tries = 0; tries < count; ++tries) {
        // Adding the count keeps the number from going negative: up from choice 0 of 3 is (0 - 1 +
        // 3) % 3 = 2. The loop ends after one round even if no choice has a line, and with a count
        // of 0 the division isn't reached.
        cursor = (cursor + step + count) % count;
        if (IsSelectable(cursor)) return;
    }
}

// Several keys may go down in one frame: the first one chooses, but each plays its sound.
void ChoiceWindow::PressKeys() {
    const WindowHandover& windows = Game().windows;
    const SystemState& state = Game().state;
    const InputState& input = Game().input;
    if (input.verticalRepeat != 0) {
        // 8 is up; other values move down.
        MoveCursor(input.verticalRepeat == 8 ? -1 : 1);
        Game().sound.PlaySoundEffect(state.cursorSoundEffect);
    }
    if (input.buttonPressed[Confirm]) Choose(cursor, state.decideSoundEffect);
    // A cancel case of -1 means that the choices can't be cancelled.
    if (input.buttonPressed[Cancel] && windows.choiceCancelCase != -1)
        Choose(windows.choiceCancelCase, state.cancelSoundEffect);
    if (input.dirPressed[Left] && windows.choiceOptions & LeftKeyOption)
        Choose(LeftKeyChoice, state.cancelSoundEffect);
    if (input.dirPressed[Right] && windows.choiceOptions & RightKeyOption)
        Choose(RightKeyChoice, state.cancelSoundEffect);
}

int ChoiceWindow::ChoiceUnderMouse() const {
    const InputState& input = Game().input;
    for (int choice = 0; choice < Game().windows.choiceCount; ++choice) {
        if (!IsSelectable(choice)) continue;
        const ReRuv::IntRect line =
            layout.Line(text.lineTops[size_t(choice)], text.lineHeights[size_t(choice)]);
        // The border itself doesn't count. Where the rectangles of two lines overlap, the choice
        // with the lower number wins.
        if (input.mouseX > line.left && input.mouseX < line.right && input.mouseY > line.top &&
            input.mouseY < line.bottom)
            return choice;
    }
    return cursor;
}

void ChoiceWindow::PointMouse() {
    const InputState& input = Game().input;
    const SystemState& state = Game().state;
    const bool moves = input.mouseDX != 0 || input.mouseDY != 0, clicks = input.mousePressed[LeftButton];
    if (moves || clicks) cursor = ChoiceUnderMouse(); // a mouse that rests leaves the cursor to the keys
    // Beside the lines `ChoiceUnderMouse` returns the cursor's choice, so a left click there
    // chooses that one.
    if (clicks) Choose(cursor, state.decideSoundEffect);
    if (input.mousePressed[RightButton] && Game().windows.choiceCancelCase != -1)
        Choose(Game().windows.choiceCancelCase, state.cancelSoundEffect);
}

void ChoiceWindow::Choose(int choice, int soundEffect) {
    // A second choice in the same frame finds the window closed and can't replace the first
    // result, but its sound still plays.
    if (open) {
        cursor = choice;
        Close();
    }
    Game().sound.PlaySoundEffect(soundEffect);
}

void ChoiceWindow::Close() {
    WindowHandover& windows = Game().windows;
    text.sourceText.clear();
    open = active = false;
    frameAlpha = 0;
    // The third choice has number 2 and gives branch 4.
    windows.SetChoiceResult(cursor + FirstBranch);
    // `UpdateFrame` opens a closed window whenever this text isn't empty, so leaving it would show
    // the same choices again.
    windows.pendingChoicesText.clear();
    windows.windowsBusy = windows.closeChoicesRequest = windows.closeMessageRequest = false;
    windows.closeMessageAfterChoice = windows.choicesFollowMessage;
}

void ChoiceWindow::DrawFrame(const WindowImage& image, int frameNumber, const ReRuv::IntRect& place) const {
    const CutGraphic& cut = image.cut;
    DrawNinePieces({.cells = cut.cells,
                    .cellSize = {cut.CellWidth(), cut.CellHeight()},
                    .frame = frameNumber,
                    .mirrorsOverlap = true},
                   place);
}

void ChoiceWindow::Draw() {
    if (!active || IsWaitingForMessage()) return;
    if (frameAlpha != 0 && frame.IsLoaded()) {
        ReRuv::SetBlendModeAndParam(frameAlpha == OpaqueFrame ? ReRuv::BlendNone : ReRuv::BlendAlpha,
                                    frameAlpha);
        DrawFrame(frame, 0, layout.Frame());
    }
    // With a frame, the cursor waits until the frame is opaque; without one it shows at once.
    if ((!frameShown || frameAlpha == OpaqueFrame) && cursorImage.IsLoaded() && IsSelectable(cursor)) {
        // Swings between 255 at phase 0 and 185 at phase 70.
        const int blink = std::abs(blinkPhase - BlinkLength / 2) + DarkestBlink;
        ReRuv::SetBlendModeAndParam(Game().state.cursorBlendMode + 1, blink);
        DrawFrame(cursorImage, cursorClock / UpdatesPerWindowFrame,
                  layout.Line(text.lineTops[size_t(cursor)], text.lineHeights[size_t(cursor)]));
    }
    // Resets the cursor's blending before the text is drawn.
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    if (openDelay < 1) TextRenderer(text, 1, 1, true, 0);
}

} // namespace Tarnel
