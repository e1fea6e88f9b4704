/*
 * Brings all areas up and down as one and steps them with the window messages. `InitLibrary` has
 * no effect while the library runs, and `EndLibrary` without a start only returns 0. The end flag
 * is atomic; the other variables are not.
 */
#include "library/core/Library.h"

#include "library/core/LibraryAreas.h"
#include "library/core/Log.h"
#include "platform/Process.h"

#include <atomic>

namespace ReRuv {
namespace {

bool initialised = false;
bool starting = false;
std::atomic<bool> endFlag = false;
LastError lastError;

} // namespace

int InitLibrary() {
    if (initialised) return 0;
    starting = true;
    ClearLibraryEndFlag();
    // After a failure `StartAreas` has already ended what it started, so nothing is left for
    // `EndLibrary`.
    initialised = StartAreas(LibraryAreas()) == 0;
    starting = false;
    return initialised ? 0 : -1;
}

int EndLibrary() {
    if (initialised) EndAreas(LibraryAreas());
    initialised = false;
    return 0;
}

bool IsLibraryInitialised() { return initialised; }
bool IsLibraryStarting() { return starting; }

int ProcessWindowMessages() { return ProcessWindowMessagesCore(); }

int ProcessWindowMessagesCore() {
    if (initialised) StepAreas(LibraryAreas());
    return endFlag ? -1 : 0;
}

void SetLibraryEndFlag() { endFlag = true; }
void ClearLibraryEndFlag() { endFlag = false; }
bool IsLibraryEndFlagSet() { return endFlag; }

void SetLastErrorInfo(int code, std::string_view text) { lastError = {code, std::string(text)}; }
const LastError& GetLastErrorInfo() { return lastError; }

void ExitWithFatalError(std::string_view text) {
    // Logged first, since `EndLibrary` closes the log.
    LogText(std::string(text) + "\n");
    EndLibrary();
    Platform::ExitAtOnce(-1);
}

} // namespace ReRuv
