/*
 * Hands message and choice texts to the window code through Game().windows and gives the
 * interpreter a WindowWaiter to wait on. CmdMessage also takes in a choices command that directly
 * follows it, so that both show together. Nothing new is handed over while an earlier text is
 * still pending. The two close commands only leave a request.
 */
#include "runtime/base/Clipboard.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/TextConversion.h"
#include "runtime/interpreter/CommandCodes.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {
namespace {

bool IsWindowTaken() {
    const WindowHandover& windows = Game().windows;
    return !windows.pendingMessageText.empty() || !windows.pendingChoicesText.empty();
}

// False when the choices need no window: they are all empty, and the cancel case is taken at once.
bool SetupChoices(Game_Interpreter& self, const EventCommand& command) {
    WindowHandover& windows = Game().windows;
    const int32_t word = command.arg(1);
    windows.closeChoicesRequest = false;
    windows.choiceCount = std::min<int32_t>(word & 15, int32_t(windows.choiceTexts.size()));
    windows.choiceTexts.fill({});
    bool allEmpty = true;
    std::string lines;
    for (size_t i = 0; i < std::min(command.texts.size(), windows.choiceTexts.size()); ++i) {
        windows.choiceTexts[i] = CompileText(self, command.texts[i]);
        allEmpty &= windows.choiceTexts[i].empty();
        lines += windows.choiceTexts[i] + "\n";
    }
    // The cancel case is stored less 2. With 0x13 there are three choices and the cancel case is
    // -1.
    windows.choiceCancelCase = (word >> 4 & 15) - 2;
    windows.choiceOptions = word >> 8 & 15;

    self.choiceIndent = command.indent;
    self.waitingForWindow = std::make_shared<WindowWaiter>();
    // Also true for a command without texts. Adding 2 undoes the subtraction above, so the waiter
    // finishes with the bits as written.
    if (allEmpty) {
        windows.closeChoicesRequest = true;
        windows.closeMessageRequest = false;
        self.waitingForWindow->Finish(windows.choiceCancelCase + 2);
        return false;
    }
    windows.pendingChoicesText = lines;
    windows.LinkChoiceWaiter(self.waitingForWindow);
    return true;
}

} // namespace

bool CmdMessage(Game_Interpreter& self, const EventCommand& command) {
    // Leaves before anything changes, so the pending text isn't overwritten.
    if (IsWindowTaken()) return false;
    WindowHandover& windows = Game().windows;
    const std::string text = CompileText(self, command.text(0), MessageMode::Message);
    self.waitingForWindow = std::make_shared<WindowWaiter>();
    windows.LinkMessageWaiter(self.waitingForWindow);
    windows.pendingMessageText = text.empty() ? " " : text; // an empty message opens a window too
    windows.lastMessageText = text;
    windows.messageOpenDelay = Game().state.windowOpenDelay;
    const GameIniSettings& settings = Game().settings;
    if (settings.clipBoardUse >= 1 && settings.mainTextToClipBoard >= 1)
        SetClipboardText(StripEngineText(text));
    windows.closeMessageRequest = false;

    const CommandList& list = self.Commands();
    if (size_t(self.line) + 1 >= list.size() || list[self.line + 1].code() != CommandChoices) return true;
    // Steps over the choices command so that it doesn't run a second time by itself.
    ++self.line;
    windows.LinkChoicesToMessage(true);
    // SetupChoices replaces the message's waiter, so the script now waits for the choice. If no
    // choices window is needed, the link is taken back.
    if (!SetupChoices(self, list[self.line])) windows.LinkChoicesToMessage(false);
    return true;
}

bool CmdChoices(Game_Interpreter& self, const EventCommand& command) {
    if (IsWindowTaken()) return false;
    Game().windows.LinkChoicesToMessage(false);
    SetupChoices(self, command);
    return true;
}

bool CmdCloseChoices(Game_Interpreter&, const EventCommand&) {
    Game().windows.closeChoicesRequest = true;
    return true;
}

bool CmdCloseMessage(Game_Interpreter&, const EventCommand&) {
    Game().windows.closeMessageRequest = true;
    return true;
}

} // namespace Tarnel
