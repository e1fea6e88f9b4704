/*
 * Starts and ends the library under a lock and keeps its phase in step with that. `InitLibrary`
 * hands the message and end functions to the services, then `StartLibrary` settles the screen
 * mode, starts the areas in their order and chooses the draw target. A failure puts the phase back
 * to stopped.
 */
#include "library/start/Library.h"

#include "library/core/Log.h"
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/start/LibraryAreas.h"
#include "library/start/MessageStep.h"
#include "library/window/LibraryLock.h"
#include "library/window/MainWindow.h"
#include "library/window/SystemServices.h"

namespace ReRuv {
namespace {

// Told apart from the plain -1 so that `InitLibrary` can log it as a code.
constexpr int RefusedColorBits = 0x01010001;

// Compares the screen settings with every mode of the display: the size must match and the bits
// too, unless 32 bits are accepted in their place.
bool DisplayHasRequestedMode(bool alsoWith32Bits) {
    const auto [size, bits] = GetScreenWidthHeightBits();
    LogFormat("設定されている画面設定 %dx%d %dbit color", size.width, size.height, bits);
    for (int i = 0; i < CountDisplayModes(-1); ++i) {
        const DisplayMode mode = GetDisplayModeEntry(i, -1);
        if (size == IntSize{mode.width, mode.height} &&
            (mode.bits == bits || (alsoWith32Bits && mode.bits == 32)))
            return true;
    }
    LogFormat("対応している画面モードなし");
    return false;
}

// A program that chose no screen mode gets 32 bits if the display has no mode with 16.
void CheckFullScreenMode() {
    const ScreenMode usual;
    // Settings that differ from the defaults count as the program's own choice and stay, even if
    // no mode matches.
    if (DisplayHasRequestedMode(false) || GetScreenWidthHeightBits() != usual) return;
    const GraphicsState& graphics = GetGraphicsState();
    if (!graphics.softwareRequested)
        SetScreenMode(usual.size.width, usual.size.height, 32, graphics.requestedRefreshRate);
    DisplayHasRequestedMode(graphics.softwareRequested);
}

int StartLibrary() {
    ServeMainWindow();
    // An earlier run may have left the flag set through `RunMessageStep`.
    ClearLibraryEndFlag();
    if (InRealFullScreen()) CheckFullScreenMode();
    // Checked before any area starts, so this return has nothing to end.
    if (GetScreenColorBits() == 24) {
        LogText("ReRuvライブラリは２４ビットカラーモードに対応していません\n");
        return RefusedColorBits;
    }
    SetGraphicsRestoreCallback(nullptr);
    // `StartAreas` has already ended what it had started, so no cleanup follows here.
    if (StartAreas(LibraryAreas()) < 0) return -1;
    SetLibraryPhase(LibraryPhase::Initialised);
    if (InRealFullScreen()) SetAbsoluteForegroundWindow(1);
    SetDrawTarget(BackScreen);
    SetDrawTarget(FrontScreen); // until the game draws frames, what is drawn shows at once
    return 0;
}

int EndLibraryCore() {
    // Makes a second end harmless. The lock is left to the caller: `EndLibrary` takes it first.
    if (!IsLibraryInitialised()) return 0;
    Window_PrepareEnd();
    EndAreas(LibraryAreas());
    SetLibraryPhase(LibraryPhase::Stopped);
    return 0;
}

int RunLockedMessageStep() {
    const LibraryLock lock;
    EndInputFrame();
    return RunMessageStep();
}

} // namespace

int InitLibrary() {
    const LibraryLock lock;
    if (IsLibraryInitialised()) return 0;
    SetLibraryServices({RunMessageStep, RunLockedMessageStep, EndLibraryCore});
    SetLibraryPhase(LibraryPhase::Starting);
    LogText("ReRuvライブラリの初期化処理開始\n");
    LogIndentIn();
    // 0, -1 or `RefusedColorBits`; anything but 0 counts as a failure.
    const int failure = StartLibrary();
    if (failure) SetLibraryPhase(LibraryPhase::Stopped);
    LogIndentOut();
    if (failure == RefusedColorBits) return LogTextWithCode(failure, "ReRuvライブラリの初期化処理失敗\n");
    LogText(failure ? "ReRuvライブラリの初期化処理失敗\n" : "ReRuvライブラリの初期化処理終了\n");
    return failure ? -1 : 0;
}

int EndLibrary() {
    const LibraryLock lock;
    return EndLibraryCore();
}

} // namespace ReRuv
