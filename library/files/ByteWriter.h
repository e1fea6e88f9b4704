// Builds little-endian data, the counterpart of `ByteReader`.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

// Values lie one after another in the order of the calls, with no padding between them, so a
// caller must write any alignment itself, for example with `Zeros`.
class ByteWriter {
public:
    void U8(uint8_t value) { Write(value); }
    void I8(int8_t value) { Write(value); }
    void U16(uint16_t value) { Write(value); }
    void I16(int16_t value) { Write(value); }
    void U32(uint32_t value) { Write(value); }
    void I32(int32_t value) { Write(value); }
    void U64(uint64_t value) { Write(value); }
    void I64(int64_t value) { Write(value); }
    void F32(float value) { Write(value); }
    void F64(double value) { Write(value); }

    void Bytes(std::span<const uint8_t> part) { bytes.insert(bytes.end(), part.begin(), part.end()); }
    void Text(std::string_view text) { bytes.insert(bytes.end(), text.begin(), text.end()); }
    void Zeros(size_t count) { bytes.resize(bytes.size() + count); }

    // Overwrites the bytes at `position`, for values such as sizes that are known only later.
    template <class Value>
    void Patch(size_t position, Value value) {
        // The bytes must exist already, as this doesn't make the data longer. Write `U32(0)`
        // first, keep the `Position` from before it, and patch there later. The type of `value`
        // sets the length: a `uint64_t` would also overwrite the four bytes after that gap.
        std::memcpy(bytes.data() + position, &value, sizeof value);
    }

    size_t Position() const { return bytes.size(); }
    const std::vector<uint8_t>& Data() const { return bytes; }
    // Moves the bytes out without a copy, so ask for `Position` first.
    std::vector<uint8_t> Take() { return std::move(bytes); }

private:
    // `Write` and `Patch` copy values as they lie in memory.
    static_assert(std::endian::native == std::endian::little);

    template <class Value>
    void Write(Value value) {
        const auto* part = reinterpret_cast<const uint8_t*>(&value);
        bytes.insert(bytes.end(), part, part + sizeof value);
    }

    std::vector<uint8_t> bytes;
};

} // namespace ReRuv
