// Texts of any encoding in `CharCodeFormat`, taken by character. As everywhere here a text ends with its view
// or at a zero unit. For texts known to be UTF-8 the standard library does as well.
#pragma once

#include "library/text/CharCodes.h"

#include <vector>

namespace ReRuv {

int StrLengthByCode(int format, std::string_view text);  // in units, 0 for an encoding not in the list
int CountCharsByCode(int format, std::string_view text); // up to the first byte that starts no character
std::vector<uint32_t> DecodeStringToCodes(std::string_view text, int format);

// Where a character begins, counted from 0; the end of the text for one more than there are, then null.
const char* GetCharPointerByIndex(int format, std::string_view text, int index);

// -1, 0 or 1. The first compares units as unsigned numbers. The second takes a to z as A to Z; of two
// different characters the one with more bytes is the greater, of equally long ones the one with the higher
// code.
int StrCompareByCode(int format, std::string_view first, std::string_view second);
int StrCompareNoCaseByCode(int format, std::string_view first, std::string_view second);

// As `StrCompareByCode`: over so many units at most, and against a text of one byte for each unit.
int StrNCompareByCode(int format, std::string_view first, std::string_view second, int units);
int StrCompareAsciiByCode(int format, std::string_view text, std::string_view bytes);

// Bytes before the place, -1 when it is not there. Any text but an empty one begins with an empty part.
int64_t StrCharByCode(int format, std::string_view text, uint32_t code);
int64_t StrFindByCode(int format, std::string_view text, std::string_view part);

// Only the letters a to z change, never a byte inside of another character.
std::string StrUpperByCode(int format, std::string_view text);
std::string StrLowerByCode(int format, std::string_view text);

// The beginning that fits into so many bytes with its terminator. It may end inside of a character.
std::string_view StrCutByCode(int format, std::string_view text, size_t size);

// Blanks, a sign, digits. The first saturates; the second wraps, and gives -1 for 256 digits or more.
int32_t StrToIntByCode(int format, std::string_view text);
int64_t StrToInt64ByCode(int format, std::string_view text);
std::string IntToStrByCode(int format, int32_t value, int radix = 10); // radix 2 to 36

} // namespace ReRuv
