// Game text in its code page to UTF-8, and engine text: text with the control sequences of the message
// compiler in it (byte 1, a length byte L, L - 1 further bytes). Everything inside the runtime is UTF-8;
// plain conversions between code pages stand in platform/system/CodePages.h.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Tarnel {

constexpr size_t LargestText = 100'000'000; // bytes that a string variable can hold

// A leading byte-order mark is left out, unless it is the whole text.
std::string TextInCodePage(std::string_view text, int codePage);

std::string EngineTextToUtf8(std::string_view text, int codePage); // control sequences stay as they are

// Position of a short pattern (1 to 3 bytes) outside of control sequences, of a longer one anywhere; -1 when
// absent.
int FindInEngineText(std::string_view text, std::string_view pattern, int start = 0);
// Removes every match of `FindInEngineText`, also those that arise when a removal joins the text around it.
std::string RemoveFromEngineText(std::string text, std::string_view pattern);
std::string StripEngineText(std::string_view text); // without control sequences, as a player reads it

// Bytes that look like UTF-8. More lenient than IsWellFormedUtf8: overlong forms and surrogates pass.
bool IsValidUtf8(std::string_view text);

// The longest beginning of a UTF-8 text that has at most this many bytes and ends with a whole character.
std::string_view Utf8Prefix(std::string_view text, size_t byteCount);

std::string ReplaceAll(std::string_view text, std::string_view pattern, std::string_view replacement);

std::string UrlEncode(std::string_view text); // " " becomes "+"

} // namespace Tarnel
