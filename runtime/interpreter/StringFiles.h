// What the string command does with files. Each call replaces `text`, the name of a file or folder, with the
// answer. False, after a report to the author, when the command must store nothing.
#pragma once

#include <string>

namespace Tarnel {

enum TextFileCoding { DetectCoding, Utf8Coding, GameCoding };
bool ReadScriptTextFile(int coding, std::string& text);
bool ReadScriptFileAsBase64(std::string& text);
bool ListScriptFolder(std::string& text);

void WriteScriptFile(bool withSignature, const std::string& name, const std::string& content);

} // namespace Tarnel
