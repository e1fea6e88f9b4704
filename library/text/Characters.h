// Texts as rows of Unicode values, for code that works on them character by character.
#pragma once

#include <string>
#include <string_view>

namespace ReRuv {

std::string ToUtf8(std::u32string_view text);
std::u32string ToUtf32(std::string_view utf8); // leaves out zeros, and bytes where no character begins

} // namespace ReRuv
