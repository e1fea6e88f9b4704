/*
 * Converts game text between code pages and UTF-8, and searches, strips and cuts it byte by byte.
 * The functions for engine text step over control sequences with ControlEnd, which moves on by at
 * least one byte and stops at the end of the text, so a damaged sequence can't hold up a scan or
 * lead it outside. Nothing is kept between calls.
 */
#include "runtime/base/TextConversion.h"

#include "platform/system/CodePages.h"
#include "runtime/base/ControlCodes.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr size_t LongestControl = 16; // a length byte this large belongs to no control sequence
constexpr size_t LongestSkippingPattern = 3;

uint8_t ByteAt(std::string_view text, size_t at) { return at < text.size() ? uint8_t(text[at]) : 0; }

// Where the control sequence at `at` ends; never behind the end of the text.
size_t ControlEnd(std::string_view text, size_t at) {
    // The length byte counts itself but not the mark: at 5 with length 4, the sequence fills bytes
    // 5 to 9 and the end is 10. A length of 0, or none at the end of the text, counts as 1.
    return std::min(text.size(), at + 1 + std::max<size_t>(1, ByteAt(text, at + 1)));
}

// The position after the next `end`, searched from `at` on; the end of the text when there is none.
size_t Behind(std::string_view text, char end, size_t at) {
    const size_t found = text.find(end, at);
    return found == std::string_view::npos ? text.size() : found + 1;
}

// Needs a pattern that isn't empty, since it reads the first byte. A pattern that begins with the
// control mark looks for a sequence itself, so sequences can't be skipped for it.
bool SkipsControls(std::string_view pattern) {
    return pattern.size() <= LongestSkippingPattern && pattern[0] != ControlMark;
}

bool IsAsciiAlphanumeric(char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

} // namespace

std::string TextInCodePage(std::string_view text, int codePage) {
    constexpr std::string_view Mark = "\xEF\xBB\xBF", SwappedMark = "\xEF\xBF\xBE";
    if (text.size() > Mark.size() && (text.starts_with(Mark) || text.starts_with(SwappedMark)))
        text.remove_prefix(Mark.size());
    return Platform::Utf8ToCodePage(text, codePage);
}

std::string EngineTextToUtf8(std::string_view text, int codePage) {
    std::string out;
    size_t at = 0;
    while (at < text.size()) {
        const size_t control = std::min(text.find(ControlMark, at), text.size());
        out += Platform::CodePageToUtf8(text.substr(at, control - at), codePage);
        if (control == text.size()) break;
        // With a length that no sequence can have, the pieces made so far are dropped and the
        // whole text is converted as plain text.
        if (ByteAt(text, control + 1) >= LongestControl) return Platform::CodePageToUtf8(text, codePage);
        at = ControlEnd(text, control);
        out += text.substr(control, at - control);
    }
    return out;
}

int FindInEngineText(std::string_view text, std::string_view pattern, int start) {
    if (pattern.empty() || start < 0) return -1;
    const bool skipControls = SkipsControls(pattern);
    for (size_t at = size_t(start); at + pattern.size() <= text.size();) {
        if (skipControls && text[at] == ControlMark) {
            at = ControlEnd(text, at);
        } else {
            if (text.substr(at, pattern.size()) == pattern) return int(at);
            ++at;
        }
    }
    return -1;
}

std::string RemoveFromEngineText(std::string text, std::string_view pattern) {
    if (pattern.empty()) return text;
    const bool skipControls = SkipsControls(pattern);
    size_t kept = 0;        // bytes at the front that stay
    size_t controlsEnd = 0; // the end of the last control sequence among them
    // Packs the text in place: bytes that stay move to `kept`, while `at` reads ahead. Removing
    // "ab" from "aabb" keeps "a", meets "ab", puts the kept "a" back before the last "b" and so
    // finds "ab" again, which leaves nothing.
    for (size_t at = 0; at < text.size();) {
        if (skipControls && text[at] == ControlMark) {
            const size_t end = ControlEnd(text, at);
            while (at < end) text[kept++] = text[at++];
            controlsEnd = kept;
        } else if (text[at] != pattern[0] || !std::string_view(text).substr(at).starts_with(pattern)) {
            text[kept++] = text[at++];
        } else {
            // The last bytes that stay may begin the pattern again, so they are searched once more.
            const size_t again = std::min(kept - controlsEnd, pattern.size() - 1);
            // At most one byte less than the pattern goes back, and none from before the last
            // control sequence, so text from both sides of a sequence is never joined to a match.
            at += pattern.size() - again;
            kept -= again;
            std::copy_n(text.begin() + ptrdiff_t(kept), again, text.begin() + ptrdiff_t(at));
        }
    }
    text.resize(kept);
    return text;
}

std::string StripEngineText(std::string_view text) {
    std::string out;
    for (size_t at = 0; at < text.size();) {
        if (text[at] != ControlMark) {
            out += text[at++];
            continue;
        }
        const ControlOp op = ControlOp(ByteAt(text, at + 2));
        at = ControlEnd(text, at);
        if (op == ControlOp::Backslash) out += '\\';
        if (op == ControlOp::Ruby) { // "word,reading]" keeps the word
            // Without a comma the rest of the text is kept; without "]" everything behind the
            // comma is dropped.
            const size_t comma = std::min(text.find(',', at), text.size());
            out += text.substr(at, comma - at);
            at = Behind(text, ']', comma);
        }
        if (op == ControlOp::Image || op == ControlOp::PlainImage) at = Behind(text, ']', at);
    }
    return out;
}

bool IsValidUtf8(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const uint8_t first = uint8_t(text[at]);
        // Continuation bytes and values from 0xF8 on get the length 0 and fail: 0x82 can't begin a
        // character.
        const size_t length = first < 0x80             ? 1
                              : (first & 0xE0) == 0xC0 ? 2
                              : (first & 0xF0) == 0xE0 ? 3
                              : (first & 0xF8) == 0xF0 ? 4
                                                       : 0;
        if (length == 0 || at + length > text.size()) return false;
        for (size_t i = 1; i < length; ++i)
            if ((uint8_t(text[at + i]) & 0xC0) != 0x80) return false;
        at += length;
    }
    return true;
}

// Moves the cut back while the first byte left out is a continuation byte. For 61 E3 81 82 and 3
// bytes it steps from 3 over 2 to 1 and gives "a".
std::string_view Utf8Prefix(std::string_view text, size_t byteCount) {
    if (text.size() <= byteCount) return text;
    while (byteCount > 0 && (uint8_t(text[byteCount]) & 0xC0) == 0x80) --byteCount;
    return text.substr(0, byteCount);
}

std::string ReplaceAll(std::string_view text, std::string_view pattern, std::string_view replacement) {
    // An empty pattern would match at the same place forever.
    if (pattern.empty()) return std::string(text);
    std::string out;
    size_t at = 0;
    // The search goes on behind the match and doesn't look into the replacement, so replacing "a"
    // by "aa" ends.
    for (size_t found; (found = text.find(pattern, at)) != std::string_view::npos;
         at = found + pattern.size()) {
        out += text.substr(at, found - at);
        out += replacement;
    }
    out += text.substr(at);
    return out;
}

std::string UrlEncode(std::string_view text) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string out;
    // Works on bytes, so a letter of several bytes gives several escapes: E3 81 82 becomes
    // "%E3%81%82".
    for (const char c : text) {
        if (IsAsciiAlphanumeric(c) || std::string_view("&*-.=_").find(c) != std::string_view::npos)
            out += c;
        else if (c == ' ')
            out += '+';
        else
            out += {'%', digits[uint8_t(c) >> 4], digits[uint8_t(c) & 15]};
    }
    return out;
}

} // namespace Tarnel
