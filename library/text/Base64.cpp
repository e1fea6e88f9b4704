#include "library/text/Base64.h"

#include <algorithm>
#include <array>

namespace ReRuv {
namespace {

constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<uint8_t, 256> Values = [] {
    std::array<uint8_t, 256> values{};
    for (size_t i = 0; i < Letters.size(); ++i) values[uint8_t(Letters[i])] = uint8_t(i);
    return values;
}();

} // namespace

std::string EncodeBase64(std::span<const uint8_t> bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (; !bytes.empty(); bytes = bytes.subspan(std::min<size_t>(bytes.size(), 3))) {
        const size_t count = std::min<size_t>(bytes.size(), 3);
        uint32_t group = 0;
        for (size_t i = 0; i < 3; ++i) group = group << 8 | (i < count ? bytes[i] : 0);
        for (size_t i = 0; i < 4; ++i) text += i <= count ? Letters[group >> (18 - 6 * i) & 63] : '=';
    }
    return text;
}

std::vector<uint8_t> DecodeBase64(std::string_view text) {
    text = text.substr(0, text.find_last_not_of('=') + 1);
    std::vector<uint8_t> bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    uint32_t bits = 0;
    int count = 0;
    for (const char letter : text) {
        bits = bits << 6 | Values[uint8_t(letter)];
        count += 6;
        if (count < 8) continue;
        count -= 8;
        bytes.push_back(uint8_t(bits >> count));
    }
    return bytes;
}

} // namespace ReRuv
