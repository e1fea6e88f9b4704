// Texts in the encodings that games, archives and fonts use, each named by a number. Strings are bytes here,
// also in UTF-16 and UTF-32; a string ends with its view or at a zero code unit. Inside, the program uses
// UTF-8.
//
// The code of a character is its bytes as one number in a code page, and its Unicode value in UTF-8, -16 and
// -32.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ReRuv {

enum CharCodeFormat : int {
    ShiftJis = 932,
    Gbk = 936,
    Uhc = 949,
    Big5 = 950,
    Windows1252 = 1252,
    Iso8859_15 = 32764,
    Ascii = 32765, // bytes as they are
    Utf16Le = 1200,
    Utf16Be = 1201,
    Utf32Le = 32766,
    Utf32Be = 32767,
    Utf8 = 65001
};

// The encoding of scanned texts. Paths, the log and `FormatText` are UTF-8 whatever is set here.
int SetCharCodeFormat(int format); // UTF-8 unless set
int GetCharCodeFormat();

// The default character set of fonts: 0 any, 1 Shift-JIS, 2 UHC, 3 Big5, 4 GBK, 5 Windows-1252,
// 6 ISO-8859-15, 7 UTF-8. `SetCharCodeFormat` chooses it, too, with an encoding of this list.
int SetCharSetIndex(int index); // -1 for any other number
int GetCharSetIndex();

int GetCodeUnitSize(int format); // 1, 2, 4; -1 for an encoding that is not in the list

// Length in bytes of the first character, at most what the text has of it; 0 at the end, -1 if the bytes
// begin no character.
int GetCharByteLength(int format, std::string_view text);

// The code of the first character; 0, with a `byteLength` of 0, at the end and if the bytes begin no
// character.
uint32_t DecodeCharByCode(std::string_view text, int format, int& byteLength);
std::string EncodeCharByCode(uint32_t code, int format); // empty when the encoding can't hold it

uint32_t ConvertCharCode(uint32_t code, int from, int to); // 0 when the other encoding lacks it

// Leaves out characters that `to` lacks. The result ends with the last whole character that fits into `size`
// bytes together with a terminator.
std::string ConvertStringCharCode(std::string_view text, int from, int to, size_t size = SIZE_MAX);

constexpr char AsciiUpper(char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 32) : letter; }
constexpr char AsciiLower(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; }

} // namespace ReRuv
