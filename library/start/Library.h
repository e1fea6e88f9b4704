// The life of the library: settings first, then `InitLibrary`, then `ProcessWindowMessages` at least once a
// frame, `EndLibrary` last.
#pragma once

#include "library/text/FormatText.h"

#include <string>
#include <string_view>

namespace ReRuv {

int InitLibrary(); // 0 also when it runs already; -1 after a failure, with nothing left started
int EndLibrary();  // 0

// The message step: window events, input, sound and all that goes on between frames. 0 to go on, -1 from the
// moment on at which the program must quit. While the window is inactive it keeps its caller, unless that is
// switched off.
int ProcessWindowMessages();
int ProcessWindowMessagesCore(); // the same without the library's lock, for waits inside it

// The program must end: set by the window, cleared by the next start.
void SetLibraryEndFlag();
bool IsLibraryEndFlagSet();

struct LastError {
    int code = 0;
    std::string text;
};
void SetLastErrorInfo(int code, std::string_view text);
LastError GetLastErrorInfo();

// Logs the text, ends the library and the process with -1.
[[noreturn]] void ExitWithFatalError(std::string_view text);
template <class... Arguments>
[[noreturn]] void ExitWithFatalErrorFormat(std::string_view format, const Arguments&... arguments) {
    ExitWithFatalError(FormatText(format, arguments...));
}

} // namespace ReRuv
