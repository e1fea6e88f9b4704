/*
 * Passes message steps and the library's end on to functions stored by `SetLibraryServices`, and
 * keeps the phase and the end flag. Those two are atomic, so other threads may ask for them;
 * `services` is plain and has to be set before it is used.
 */
#include "library/core/LibraryState.h"

#include "library/core/Log.h"
#include "library/core/MainThread.h"
#include "platform/system/Process.h"

#include <atomic>

namespace ReRuv {
namespace {

LibraryServices services;
std::atomic<LibraryPhase> phase = LibraryPhase::Stopped;
std::atomic<bool> endFlag = false;

// Takes the pointer by reference, so that other threads return before `services` is read. Without
// a step the result is 0.
int StepOnMainThread(int (*const& step)()) {
    if (!IsMainThread()) return endFlag ? -1 : 0;
    return step ? step() : 0;
}

} // namespace

int ProcessWindowMessages() { return StepOnMainThread(services.lockedMessageStep); }
int ProcessWindowMessagesCore() { return StepOnMainThread(services.messageStep); }

bool IsLibraryStarting() { return phase == LibraryPhase::Starting; }
bool IsLibraryInitialised() { return phase == LibraryPhase::Initialised; }

void SetLibraryEndFlag() { endFlag = true; }
void ClearLibraryEndFlag() { endFlag = false; }
bool IsLibraryEndFlagSet() { return endFlag; }

void ExitWithFatalError(std::string_view text) {
    LogText(std::string(text) + "\n");
    if (IsMainThread() && services.end) services.end(); // another thread would wait for its own end here
    Platform::ExitAtOnce(-1);
}

void SetLibraryServices(const LibraryServices& given) { services = given; }
void SetLibraryPhase(LibraryPhase next) { phase = next; }

} // namespace ReRuv
