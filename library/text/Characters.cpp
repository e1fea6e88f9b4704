#include "library/text/Characters.h"

#include "library/text/CharCodes.h"

#include <algorithm>

namespace ReRuv {

std::string ToUtf8(std::u32string_view text) {
    std::string utf8;
    for (const char32_t character : text) utf8 += EncodeCharByCode(character, Utf8);
    return utf8;
}

std::u32string ToUtf32(std::string_view utf8) {
    std::u32string text;
    while (!utf8.empty()) {
        int length = 0;
        const char32_t character = DecodeCharByCode(utf8, Utf8, length);
        if (length > 0 && character) text += character;
        utf8.remove_prefix(size_t(std::max(length, 1)));
    }
    return text;
}

std::string FromLibraryCode(std::string_view text) {
    return GetCharCodeFormat() == Utf8 ? std::string(text)
                                       : ConvertStringCharCode(text, GetCharCodeFormat(), Utf8);
}

std::string ToLibraryCode(std::string_view utf8) {
    return GetCharCodeFormat() == Utf8 ? std::string(utf8)
                                       : ConvertStringCharCode(utf8, Utf8, GetCharCodeFormat());
}

} // namespace ReRuv
