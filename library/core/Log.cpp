#include "library/core/Log.h"

#include "library/core/Library.h"

#include <cstdio>

namespace ReRuv {
namespace {

bool enabled = true;
int indentation = 0;

} // namespace

void SetLogEnabled(bool on) { enabled = on; }

int OpenLogFile() { return 0; }
int CloseLogFile() { return 0; }

void LogIndentIn() { ++indentation; }
void LogIndentOut() { indentation -= indentation > 0; }

int LogText(std::string_view text) { return LogTextWithCode(0, text); }

int LogErrorAndFail(std::string_view text) {
    LogText(text);
    return -1;
}

int LogTextWithCode(int errorCode, std::string_view text) {
    if (errorCode) SetLastErrorInfo(errorCode, text);
    if (enabled) std::fwrite(text.data(), 1, text.size(), stderr);
    return errorCode ? -1 : 0;
}

} // namespace ReRuv
