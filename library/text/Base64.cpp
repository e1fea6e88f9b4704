/*
 * Packs three bytes into four letters and back. The plain pair of functions writes and accepts "="
 * at the end. The other pair drops it and puts the length in front, so the reader knows where the
 * bytes end.
 */
#include "library/text/Base64.h"

#include <algorithm>
#include <array>
#include <ranges>

namespace ReRuv {
namespace {

constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The reverse of `Letters`, built at compile time. Characters outside the alphabet keep the 0 they
// start with.
constexpr std::array<uint8_t, 256> Values = [] {
    std::array<uint8_t, 256> values{};
    for (size_t i = 0; i < Letters.size(); ++i) values[uint8_t(Letters[i])] = uint8_t(i);
    return values;
}();

// Four length bytes are 32 bits, which need six letters of 6 bits; the "==" after them is cut off.
constexpr size_t LengthLetters = 6;

std::string_view WithoutFilling(std::string_view text) {
    // If the text is nothing but "=", the search gives `npos`, and adding 1 wraps to 0: an empty
    // text.
    return text.substr(0, text.find_last_not_of('=') + 1);
}

} // namespace

std::string EncodeBase64(std::span<const uint8_t> bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (; !bytes.empty(); bytes = bytes.subspan(std::min<size_t>(bytes.size(), 3))) {
        const size_t count = std::min<size_t>(bytes.size(), 3);
        uint32_t group = 0;
        for (size_t i = 0; i < 3; ++i) group = group << 8 | (i < count ? bytes[i] : 0);
        // `count` bytes fill `count` + 1 letters. The single byte 77 makes the group 0x4D0000, so
        // the letters 19 and 16, "TQ", then "==".
        for (size_t i = 0; i < 4; ++i) text += i <= count ? Letters[group >> (18 - 6 * i) & 63] : '=';
    }
    return text;
}

std::vector<uint8_t> DecodeBase64(std::string_view text) {
    text = WithoutFilling(text);
    std::vector<uint8_t> bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    uint32_t bits = 0;
    int count = 0;
    for (const char letter : text) {
        bits = bits << 6 | Values[uint8_t(letter)];
        count += 6;
        if (count < 8) continue;
        count -= 8;
        // `count` is the number of bits still waiting below this byte. "TQ" gives 12 bits, 1232,
        // and 1232 >> 4 is 77 again; the last 4 bits are dropped. Older bits leave at the top of
        // `bits` and do no harm.
        bytes.push_back(uint8_t(bits >> count));
    }
    return bytes;
}

std::string BytesToBase64Text(std::span<const uint8_t> bytes) {
    std::array<uint8_t, 4> length;
    // Lowest byte first: the length 5 is written as "BQAAAA".
    for (size_t i = 0; i < length.size(); ++i) length[i] = uint8_t(bytes.size() >> 8 * i);
    return EncodeBase64(length).substr(0, LengthLetters).append(WithoutFilling(EncodeBase64(bytes)));
}

std::optional<std::vector<uint8_t>> Base64TextToBytes(std::string_view text) {
    if (text.size() < LengthLetters) return std::nullopt;
    size_t length = 0;
    for (const uint8_t byte : DecodeBase64(text.substr(0, LengthLetters)) | std::views::reverse)
        length = length << 8 | byte;
    std::vector<uint8_t> bytes = DecodeBase64(text.substr(LengthLetters));
    // Too few bytes is a failure, while surplus ones are cut off below.
    if (bytes.size() < length) return std::nullopt;
    bytes.resize(length);
    return bytes;
}

} // namespace ReRuv
