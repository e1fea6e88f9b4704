/*
 * Converts text between code pages, UTF-8 and UTF-16. iconv serves only to fill the two tables of
 * a page, which TablesOf has built at the first use and shares between later calls. Pages 0, 65001
 * and 1200 need no tables. Several converters reserve the largest possible output, write through a
 * bare pointer and then cut the string to what was written, so whoever changes what one character
 * may yield must keep those sizes in step.
 */
#include "platform/system/CodePages.h"

#include <algorithm>
#include <cstring>
#include <iconv.h>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

namespace Platform {
namespace {

// One page as two tables: code to character and character to code. A code is one byte or lead << 8 | trail.
struct PageTables {
    std::vector<char16_t> characters = std::vector<char16_t>(65536); // 0: no such code
    std::vector<uint16_t> codes = std::vector<uint16_t>(65536);      // 0: not in this page
    char16_t substitute = u'?';
    bool doubleByte = false;

    bool IsLead(uint8_t byte) const { return doubleByte && leads[byte]; }
    bool leads[256] = {};
};

bool Convert(iconv_t converter, const char* in, size_t inSize, char* out, size_t outSize, size_t& written) {
    // Puts the converter back into its initial state, so that a conversion that failed before has
    // no effect on this one.
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    char* from = const_cast<char*>(in);
    char* to = out;
    size_t left = outSize;
    // iconv returns the number of characters that it converted inexactly, so an approximation
    // counts as a failure here.
    const bool clean = iconv(converter, &from, &inSize, &to, &left) == 0 && inSize == 0;
    written = outSize - left;
    return clean;
}

// The character of a single byte that Windows defines and the C library does not; 0 if there is none.
char16_t WindowsByte(int page, int byte) {
    if (page == 932)
        return byte == 0x80   ? 0x80
               : byte == 0xA0 ? 0xF8F0
               : byte >= 0xFD ? char16_t(0xF8F1 + byte - 0xFD)
                              : 0;
    return page >= 1250 && page <= 1258 ? char16_t(byte) : 0;
}

std::unique_ptr<PageTables> BuildTables(int page) {
    auto tables = std::make_unique<PageTables>();
    // Of the pages that TablesOf lets through, those below 1000 are 932, 936, 949 and 950, the
    // double-byte ones.
    tables->doubleByte = page < 1000;
    tables->substitute = page == 932 ? u'\u30FB' : u'?';
    const std::string name = "CP" + std::to_string(page);
    const iconv_t toUnicode = iconv_open("UTF-16LE", name.c_str());
    const iconv_t fromUnicode = iconv_open(name.c_str(), "UTF-16LE");
    char16_t unit[2];
    size_t written;
    for (int byte = 0; byte < 256; ++byte) {
        const char in = char(byte);
        const bool known =
            Convert(toUnicode, &in, 1, reinterpret_cast<char*>(unit), 4, written) && written == 2;
        tables->characters[byte] = known ? unit[0] : WindowsByte(page, byte);
        // A byte that is a character by itself can't be a lead, so only undefined ones from 0x81
        // to 0xFE are tried with trail bytes.
        if (tables->characters[byte] || !tables->doubleByte || byte < 0x81 || byte > 0xFE) continue;
        for (int trail = 0x40; trail <= 0xFE; ++trail) {
            const char pair[2] = {char(byte), char(trail)};
            if (!Convert(toUnicode, pair, 2, reinterpret_cast<char*>(unit), 4, written) || written != 2)
                continue;
            // In page 932 the bytes 0x82 0xA0 put U+3042 at index 0x82A0. One valid pair is enough
            // to make the byte a lead.
            tables->characters[byte << 8 | trail] = unit[0];
            tables->leads[byte] = true;
        }
    }
    // Runs downwards so that the lowest code of a character is written last and stays. Code 0 is
    // left out because 0 means absent in codes.
    for (int code = 65535; code > 0; --code)
        if (tables->characters[code]) tables->codes[tables->characters[code]] = uint16_t(code);
    // If several codes stand for one character, the one that the C library writes is right.
    for (int character = 1; character < 65536; ++character) {
        if (!tables->codes[character]) continue;
        const char16_t in = char16_t(character);
        uint8_t out[4];
        // A character that the C library can't write back, such as one from WindowsByte, keeps the
        // code found above.
        if (!Convert(fromUnicode, reinterpret_cast<const char*>(&in), 2, reinterpret_cast<char*>(out), 4,
                     written))
            continue;
        if (written == 1) tables->codes[character] = out[0];
        if (written == 2) tables->codes[character] = uint16_t(out[0] << 8 | out[1]);
    }
    iconv_close(toUnicode);
    iconv_close(fromUnicode);
    return tables;
}

const PageTables& TablesOf(int page) {
    static std::mutex lock;
    static std::map<int, std::unique_ptr<PageTables>> pages;
    const bool known =
        page == 932 || page == 936 || page == 949 || page == 950 || (page >= 1250 && page <= 1258);
    std::lock_guard guard(lock);
    // An unknown page shares the entry of 1252. The returned reference stays valid after the lock
    // is released, because tables are neither changed nor removed once built.
    std::unique_ptr<PageTables>& tables = pages[known ? page : 1252];
    if (!tables) tables = BuildTables(known ? page : 1252);
    return *tables;
}

bool IsUtf8Page(int page) { return page == 0 || page == 65001; }

// Reads the character at `at` and moves `at` behind it. False for a byte that begins no character.
bool NextUtf8(std::string_view text, size_t& at, char32_t& character) {
    const uint8_t first = uint8_t(text[at]);
    // Leads from 0xE1 to 0xEC allow neither overlong forms nor surrogates, so checking the two
    // continuation bytes suffices. 0xE3 0x81 0x82 gives 0x3000 | 0x40 | 0x02 = U+3042.
    if (first >= 0xE1 && first <= 0xEC && at + 3 <= text.size()) { // fast path for most Japanese characters
        const uint8_t second = uint8_t(text[at + 1]), third = uint8_t(text[at + 2]);
        if ((second & 0xC0) == 0x80 && (third & 0xC0) == 0x80) {
            character = char32_t(first & 0xF) << 12 | char32_t(second & 0x3F) << 6 | (third & 0x3F);
            return at += 3, true;
        }
    }
    // 0xC0 and 0xC1 could only begin overlong forms, and from 0xF5 on the value would exceed
    // U+10FFFF.
    const int length = first < 0x80   ? 1
                       : first < 0xC2 ? 0
                       : first < 0xE0 ? 2
                       : first < 0xF0 ? 3
                       : first < 0xF5 ? 4
                                      : 0;
    // A failure moves on by just one byte, so that a valid character right after a broken one is
    // still found and the callers' loops come to an end.
    if (length == 0 || at + size_t(length) > text.size()) return ++at, false;
    // The mask keeps the payload bits of the lead: 0x1F for two bytes, 0x0F for three, 0x07 for
    // four.
    character = length == 1 ? first : first & (0x7F >> length);
    for (int i = 1; i < length; ++i) {
        const uint8_t next = uint8_t(text[at + size_t(i)]);
        if ((next & 0xC0) != 0x80) return ++at, false;
        character = character << 6 | (next & 0x3F);
    }
    const bool overlong = (length == 3 && character < 0x800) || (length == 4 && character < 0x10000);
    if (overlong || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) return ++at, false;
    at += size_t(length);
    return true;
}

// Writes up to 4 bytes and returns the position after them.
char* PutUtf8(char* out, char32_t character) {
    if (character < 0x80) {
        *out++ = char(character);
        return out;
    }
    if (character < 0x800) {
        *out++ = char(0xC0 | character >> 6);
    } else {
        if (character < 0x10000) {
            *out++ = char(0xE0 | character >> 12);
        } else {
            *out++ = char(0xF0 | character >> 18);
            *out++ = char(0x80 | (character >> 12 & 0x3F));
        }
        *out++ = char(0x80 | (character >> 6 & 0x3F));
    }
    *out++ = char(0x80 | (character & 0x3F));
    return out;
}

// The length of the ASCII text that begins at `at`. Looks at eight bytes at once as far as possible.
size_t AsciiRun(std::string_view text, size_t at) {
    size_t end = at;
    for (uint64_t eight; end + 8 <= text.size(); end += 8) {
        // The address need not be aligned, hence memcpy. The mask tests the top bit of the eight
        // bytes at once.
        std::memcpy(&eight, text.data() + end, 8);
        if (eight & 0x8080808080808080u) break;
    }
    while (end < text.size() && uint8_t(text[end]) < 0x80) ++end;
    return end - at;
}

char16_t NextOfPage(const PageTables& tables, std::string_view bytes, size_t& at) {
    const uint8_t byte = uint8_t(bytes[at++]);
    char16_t character = tables.characters[byte];
    // A lead at the very end has no partner and gives the substitute, since its own entry is 0. An
    // unknown pair uses up both bytes and gives one substitute.
    if (tables.IsLead(byte) && at < bytes.size())
        character = tables.characters[byte << 8 | uint8_t(bytes[at++])];
    return character || byte == 0 ? character : tables.substitute;
}

char* PutOfPage(const PageTables& tables, char* out, char32_t character) {
    // 0 is both the code of U+0000 and the sign for a missing character, hence the second test
    // below.
    const uint16_t code = character < 0x10000 ? tables.codes[character] : 0;
    if (code > 0xFF) *out++ = char(code >> 8);
    *out++ = code || character == 0 ? char(code & 0xFF) : '?';
    return out;
}

} // namespace

std::u16string Utf8ToUtf16(std::string_view text) {
    // One unit per byte is enough: four bytes give at most a surrogate pair, and a broken byte
    // gives one U+FFFD.
    std::u16string units(text.size(), u'\0');
    char16_t* out = units.data();
    for (size_t at = 0; at < text.size();) {
        char32_t character = 0xFFFD;
        if (!NextUtf8(text, at, character)) character = 0xFFFD;
        // U+1F600 becomes 0xD800 + 0x3D = 0xD83D and 0xDC00 + 0x200 = 0xDE00.
        if (character >= 0x10000) {
            *out++ = char16_t(0xD800 + ((character - 0x10000) >> 10));
            *out++ = char16_t(0xDC00 + (character & 0x3FF));
        } else {
            *out++ = char16_t(character);
        }
    }
    units.resize(size_t(out - units.data()));
    return units;
}

std::string Utf16ToUtf8(std::u16string_view text) {
    // A single unit needs at most three bytes, and a pair takes four for its two units.
    std::string bytes(text.size() * 3, '\0');
    char* out = bytes.data();
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        const bool pair = character >= 0xD800 && character < 0xDC00 && i + 1 < text.size() &&
                          text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
        if (pair)
            character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00);
        else if (character >= 0xD800 && character < 0xE000)
            character = 0xFFFD;
        out = PutUtf8(out, character);
    }
    bytes.resize(size_t(out - bytes.data()));
    return bytes;
}

bool IsWellFormedUtf8(std::string_view text) {
    char32_t character;
    for (size_t at = 0; at < text.size();)
        if (!NextUtf8(text, at, character)) return false;
    return true;
}

std::u16string CodePageToUtf16(std::string_view bytes, int codePage) {
    if (IsUtf8Page(codePage)) return Utf8ToUtf16(bytes);
    std::u16string out;
    if (codePage == 1200) {
        // The low byte comes first; an odd byte at the end is dropped.
        for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            out += char16_t(uint8_t(bytes[i]) | uint8_t(bytes[i + 1]) << 8);
        return out;
    }
    const PageTables& tables = TablesOf(codePage);
    out.reserve(bytes.size());
    for (size_t at = 0; at < bytes.size();) out += NextOfPage(tables, bytes, at);
    return out;
}

std::string Utf16ToCodePage(std::u16string_view text, int codePage) {
    if (IsUtf8Page(codePage)) return Utf16ToUtf8(text);
    std::string out;
    out.reserve(text.size() * 2);
    if (codePage == 1200) {
        for (const char16_t unit : text) out += {char(unit & 0xFF), char(unit >> 8)};
        return out;
    }
    const PageTables& tables = TablesOf(codePage);
    out.resize(text.size() * 2);
    char* end = out.data();
    for (size_t i = 0; i < text.size(); ++i) {
        end = PutOfPage(tables, end, text[i]);
        if (text[i] >= 0xD800 && text[i] < 0xDC00 && i + 1 < text.size()) ++i; // one "?" for a pair
    }
    out.resize(size_t(end - out.data()));
    return out;
}

std::string CodePageToUtf8(std::string_view bytes, int codePage) {
    if (IsUtf8Page(codePage) || codePage == 1200) return Utf16ToUtf8(CodePageToUtf16(bytes, codePage));
    const PageTables& tables = TablesOf(codePage);
    // A table entry is a single UTF-16 unit and needs at most three bytes in UTF-8.
    std::string text(bytes.size() * 3, '\0');
    char* out = text.data();
    for (size_t at = 0; at < bytes.size();) {
        // ASCII runs skip the tables. NextOfPage takes a trail byte together with its lead, so a
        // trail such as 0x5C isn't mistaken for plain text here.
        const size_t plain = AsciiRun(bytes, at);
        out = std::copy_n(bytes.data() + at, plain, out);
        at += plain;
        if (at < bytes.size()) out = PutUtf8(out, NextOfPage(tables, bytes, at));
    }
    text.resize(size_t(out - text.data()));
    return text;
}

std::string Utf8ToCodePage(std::string_view text, int codePage) {
    if (IsUtf8Page(codePage) || codePage == 1200) return Utf16ToCodePage(Utf8ToUtf16(text), codePage);
    const PageTables& tables = TablesOf(codePage);
    // Beyond ASCII a character takes at least two bytes in UTF-8 and at most two in a page, so
    // valid text can't outgrow this size.
    std::string bytes(text.size(), '\0');
    char* out = bytes.data();
    for (size_t at = 0; at < text.size();) {
        const size_t plain = AsciiRun(text, at);
        out = std::copy_n(text.data() + at, plain, out);
        at += plain;
        char32_t character = 0;
        if (at < text.size())
            out = PutOfPage(tables, out, NextUtf8(text, at, character) ? character : 0xFFFD);
    }
    bytes.resize(size_t(out - bytes.data()));
    return bytes;
}

} // namespace Platform
