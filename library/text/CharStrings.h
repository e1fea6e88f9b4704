// Texts of any encoding in `CharCodeFormat`, taken by character. As everywhere here a text ends with its view
// or at a zero unit. For texts known to be UTF-8 the standard library is enough.
#pragma once

#include "library/text/CharCodes.h"

#include <vector>

namespace ReRuv {

int StrLengthByCode(int format, std::string_view text);  // in code units; 0 for an unknown encoding
int CountCharsByCode(int format, std::string_view text); // up to the first byte that starts no character
std::vector<uint32_t> DecodeStringToCodes(std::string_view text, int format);

// Where the character with this index begins, counted from 0. The end of the text if `index` is the number of
// characters, null beyond that.
const char* GetCharPointerByIndex(int format, std::string_view text, int index);

// These give -1, 0 or 1. `StrCompareByCode` compares code units as unsigned numbers. `StrCompareNoCaseByCode`
// takes a to z as A to Z; of two different characters the one with more bytes is the greater, of equally long
// ones the one with the higher code.
int StrCompareByCode(int format, std::string_view first, std::string_view second);
int StrCompareNoCaseByCode(int format, std::string_view first, std::string_view second);

// Like `StrCompareByCode`, but over at most `units` code units, and against a text with one byte for each
// character.
int StrNCompareByCode(int format, std::string_view first, std::string_view second, int units);
int StrCompareAsciiByCode(int format, std::string_view text, std::string_view bytes);

// Offset in bytes of the first match, -1 when there is none. An empty `part` matches at 0, except in an empty
// text.
int64_t StrCharByCode(int format, std::string_view text, uint32_t code);
int64_t StrFindByCode(int format, std::string_view text, std::string_view part);

// Only the letters a to z change, never a byte of a longer character.
std::string StrUpperByCode(int format, std::string_view text);
std::string StrLowerByCode(int format, std::string_view text);

// The beginning of the text that fits into `size` bytes together with a terminator. It may end inside a
// character.
std::string_view StrCutByCode(int format, std::string_view text, size_t size);

// Read blanks, a sign and digits. Numbers that are too large saturate in the first and wrap in the second,
// which gives -1 for 256 digits or more.
int32_t StrToIntByCode(int format, std::string_view text);
int64_t StrToInt64ByCode(int format, std::string_view text);
std::string IntToStrByCode(int format, int32_t value, int radix = 10); // radix 2 to 36

} // namespace ReRuv
