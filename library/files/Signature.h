// The bytes by which the format of a file is recognised.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

struct Signature {
    std::string_view text;
    size_t place = 0; // in the file

    bool IsIn(std::span<const uint8_t> file) const {
        const std::string_view bytes(reinterpret_cast<const char*>(file.data()), file.size());
        return place <= bytes.size() && bytes.substr(place).starts_with(text);
    }
};

} // namespace ReRuv
