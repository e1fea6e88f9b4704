// Converts texts between Windows code pages and Unicode. Never fails: characters without a counterpart are
// replaced. Known pages: 932, 936, 949, 950, 1250 to 1258, 65001 (UTF-8), 1200 (UTF-16) and 0 (the system's
// page, always UTF-8 here). Any other page is treated as 1252.
#pragma once

#include <string>
#include <string_view>

namespace Platform {

std::u16string CodePageToUtf16(std::string_view bytes, int codePage);
std::string Utf16ToCodePage(std::u16string_view text, int codePage); // "?" for characters that the page lacks

std::string CodePageToUtf8(std::string_view bytes, int codePage);
std::string Utf8ToCodePage(std::string_view text, int codePage);

std::u16string Utf8ToUtf16(std::string_view text); // U+FFFD for bytes that are no UTF-8
std::string Utf16ToUtf8(std::u16string_view text); // U+FFFD for lone surrogates
bool IsWellFormedUtf8(std::string_view text);

} // namespace Platform
