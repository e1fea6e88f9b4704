// What every area may ask of the library as a whole: the message step, whether it runs, starts or must end,
// and the fatal exit. The work behind these calls needs all areas, so `InitLibrary` hands it in from above.
#pragma once

#include "library/text/FormatText.h"

#include <string_view>

namespace ReRuv {

// The message step: window events, input, sound and all that goes on between frames. Gives 0, or -1 once the
// program must quit. While the window is inactive it doesn't return, unless the program is set to keep
// running. On other threads than the main one it only gives the result.
int ProcessWindowMessages();
int ProcessWindowMessagesCore(); // the same without taking `LibraryLock`, for waits inside the library

bool IsLibraryStarting();    // inside `InitLibrary`
bool IsLibraryInitialised(); // from a successful start to the end

// The program must end: set by the window, cleared by the next start.
void SetLibraryEndFlag();
void ClearLibraryEndFlag();
bool IsLibraryEndFlagSet();

// Logs the text and ends the process with -1; on the main thread it ends the library first.
[[noreturn]] void ExitWithFatalError(std::string_view text);
template <class... Arguments>
[[noreturn]] void ExitWithFatalErrorFormat(std::string_view format, const Arguments&... arguments) {
    ExitWithFatalError(FormatText(format, arguments...));
}

// For library/start alone.
struct LibraryServices {
    int (*messageStep)() = nullptr;
    int (*lockedMessageStep)() = nullptr;
    int (*end)() = nullptr;
};
enum class LibraryPhase { Stopped, Starting, Initialised };
void SetLibraryServices(const LibraryServices& services);
void SetLibraryPhase(LibraryPhase phase);

} // namespace ReRuv
