// Reads little-endian data that may be damaged or malicious. Nothing is ever read outside the bytes: a read
// that asks for more than is left gives zeros and turns `ok` off for good, so a reader of a whole record
// tests once, at its end. Compare every count with `Remaining` before you make room for it.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

namespace ReRuv {

class ByteReader {
public:
    ByteReader() = default;
    explicit ByteReader(std::span<const uint8_t> data) : bytes(data) {}

    uint8_t U8() { return Read<uint8_t>(); }
    int8_t I8() { return Read<int8_t>(); }
    uint16_t U16() { return Read<uint16_t>(); }
    int16_t I16() { return Read<int16_t>(); }
    uint32_t U32() { return Read<uint32_t>(); }
    int32_t I32() { return Read<int32_t>(); }
    uint64_t U64() { return Read<uint64_t>(); }
    int64_t I64() { return Read<int64_t>(); }
    float F32() { return Read<float>(); }
    double F64() { return Read<double>(); }

    // A view into the data; empty when fewer than `count` bytes are left.
    std::span<const uint8_t> Bytes(uint64_t count) {
        if (count > Remaining()) {
            valid = false;
            return {};
        }
        const std::span<const uint8_t> part = bytes.subspan(position, size_t(count));
        position += size_t(count);
        return part;
    }
    std::string_view Text(uint64_t count) {
        const std::span<const uint8_t> part = Bytes(count);
        return {reinterpret_cast<const char*>(part.data()), part.size()};
    }

    void Skip(uint64_t count) { Bytes(count); }
    void Seek(uint64_t target) { // from the start of the data
        if (target > bytes.size())
            valid = false;
        else
            position = size_t(target);
    }

    size_t Position() const { return position; }
    size_t Remaining() const { return valid ? bytes.size() - position : 0; }
    size_t Size() const { return bytes.size(); }
    bool ok() const { return valid; }
    void Fail() { valid = false; } // for callers that find impossible values

private:
    static_assert(std::endian::native == std::endian::little);

    template <class Value>
    Value Read() {
        Value value{};
        const std::span<const uint8_t> part = Bytes(sizeof value);
        if (!part.empty()) std::memcpy(&value, part.data(), sizeof value);
        return value;
    }

    std::span<const uint8_t> bytes;
    size_t position = 0;
    bool valid = true;
};

} // namespace ReRuv
