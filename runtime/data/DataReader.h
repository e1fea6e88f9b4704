// Reads the fields that the game's data files and saves have in common. `ByteReader` says what happens when
// the data is damaged.
#pragma once

#include "library/files/ByteReader.h"

#include <string>
#include <vector>

namespace Tarnel {

constexpr int Utf8CodePage = 65001;

class DataReader : public ReRuv::ByteReader {
public:
    explicit DataReader(std::span<const uint8_t> data, int codePage = Utf8CodePage)
        : ByteReader(data), codePage(codePage) {}

    int codePage; // of the texts in the file

    // A count in 32 bits, or in 8. One that is negative, above the limit, or more than the bytes left can
    // hold at `itemSize` bytes each, fails and gives 0.
    int32_t Count(size_t itemSize, int32_t limit = INT32_MAX) { return CheckCount(I32(), itemSize, limit); }
    int32_t Count8(size_t itemSize) { return CheckCount(U8(), itemSize); }
    int32_t CheckCount(int32_t count, size_t itemSize, int32_t limit = INT32_MAX) {
        if (count >= 0 && count <= limit && uint64_t(count) * itemSize <= Remaining()) return count;
        Fail();
        return 0;
    }

    void Ints(std::span<int32_t> out); // without a count

    std::string Text(); // stored as 32-bit length (with the zero), text, zero; returned as UTF-8
    void Texts(int32_t count, std::vector<std::string>& list); // appends to the list
    void SkipText() { StoredText(I32()); }
    std::string_view StoredText(int64_t length); // the bytes before the first zero, unconverted
};

} // namespace Tarnel
