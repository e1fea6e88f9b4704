#include "library/core/Log.h"

#include "library/core/Time.h"
#include "platform/system/Files.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>
#include <optional>
#include <string>

namespace ReRuv {
namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

std::atomic<bool> enabled = true;
std::atomic<int> indentation = 0;

std::mutex logLock;                 // guards the variables below
std::optional<Platform::File> file; // stays open after `CloseLogFile`, so that each run has one log
bool open = false;
bool lineContinues = false;
int startTime = 0;
LastError lastError;

bool OpenLocked() {
    if (open) return true;
    if (!file) {
        const std::string path = Platform::CurrentFolder() + "/Log.txt";
        file = Platform::File::Open(path, Platform::File::Mode::Create);
        if (!file && Platform::DeleteFile(path)) // a file with several hard links can't be opened for writing
            file = Platform::File::Open(path, Platform::File::Mode::Create);
        if (!file || !file->Write(ByteOrderMark)) return false;
    }
    open = true;
    lineContinues = false;
    indentation = 0;
    startTime = GetSystemMilliseconds();
    return true;
}

// Turns LF into CR LF. From the first CR LF on, the text stays as it is.
std::string WithLineEnds(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\n' && i > 0 && text[i - 1] == '\r') return out.append(text.substr(i));
        if (text[i] == '\n') out += '\r';
        out += text[i];
    }
    return out;
}

// Flushes after each text, so that a crash loses none.
bool Write(std::string_view text) {
    std::lock_guard guard(logLock);
    if (!OpenLocked()) return false;
    std::string line;
    if (!lineContinues) {
        line = std::to_string((GetSystemMilliseconds() - startTime) & 0x7FFFFFFF) + ":";
        line.append(size_t(std::max(indentation.load(), 0)), '\t');
    }
    line += WithLineEnds(text);
    if (!line.empty()) lineContinues = line.back() != '\n';
    file->Write(line);
    file->Flush();
    std::fwrite(text.data(), 1, text.size(), stderr);
    return true;
}

} // namespace

void SetLogEnabled(bool on) { enabled = on; }

int OpenLogFile() {
    std::lock_guard guard(logLock);
    return !enabled || OpenLocked() ? 0 : -1;
}

int CloseLogFile() {
    std::lock_guard guard(logLock);
    open = false;
    return 0;
}

void LogIndentIn() { ++indentation; }

void LogIndentOut() {
    if (indentation > 0) --indentation;
}

int LogText(std::string_view text) { return LogTextWithCode(0, text); }

int LogErrorAndFail(std::string_view text) {
    LogText(text);
    return -1;
}

void SetLastErrorInfo(int code, std::string_view text) {
    std::lock_guard guard(logLock);
    lastError = {code, std::string(text)};
}

LastError GetLastErrorInfo() {
    std::lock_guard guard(logLock);
    return lastError;
}

int LogTextWithCode(int errorCode, std::string_view text) {
    if (errorCode) SetLastErrorInfo(errorCode, text);
    const bool written = !enabled || Write(text);
    return errorCode || !written ? -1 : 0;
}

} // namespace ReRuv
