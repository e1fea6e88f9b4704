// From UTF-8, which the program uses inside, to the other forms of a text, and back.
#pragma once

#include <string>
#include <string_view>

namespace ReRuv {

std::string ToUtf8(std::u32string_view text);
std::u32string ToUtf32(std::string_view utf8); // leaves out zeros, and bytes where no character begins

// Between UTF-8 and the encoding that the program chose for its 8-bit texts.
std::string FromLibraryCode(std::string_view text);
std::string ToLibraryCode(std::string_view utf8);

} // namespace ReRuv
