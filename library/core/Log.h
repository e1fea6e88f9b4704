// The library's log: "Log.txt" in the folder that is current when it opens, and the terminal. Games have it
// on only in test play. Texts are UTF-8; a text without "\n" at its end is continued by the next one.
#pragma once

#include "library/text/FormatText.h"

#include <string>
#include <string_view>

namespace ReRuv {

void SetLogEnabled(bool on);
int OpenLogFile(); // -1 when the file can't be made; the first text opens it too
int CloseLogFile();

// Indent the following lines by one tab more or less.
void LogIndentIn();
void LogIndentOut();

int LogText(std::string_view text);
int LogErrorAndFail(std::string_view text); // always -1: `return LogErrorAndFail("...")`

// A code other than 0 is kept with the text as the library's last error, even while the log is off. Returns
// 0, or -1 after such a code or when the log file can't be opened.
int LogTextWithCode(int errorCode, std::string_view text);

struct LastError {
    int code = 0;
    std::string text;
};
void SetLastErrorInfo(int code, std::string_view text);
LastError GetLastErrorInfo();

// Like `FormatText`; adds the line end.
template <class... Arguments>
int LogFormat(std::string_view format, const Arguments&... arguments) {
    return LogText(FormatText(format, arguments...) + "\n");
}

template <class... Arguments>
int LogFormatWithCode(int errorCode, std::string_view format, const Arguments&... arguments) {
    return LogTextWithCode(errorCode, FormatText(format, arguments...) + "\n");
}

} // namespace ReRuv
