// Writing and reading the bytes of a save, little-endian and field by field. Every part of the saved game has
// a pair of functions over these two. The load tests `ok` once, at the end; readers only take care that no
// count or index goes wild.
#pragma once

#include "library/files/ByteWriter.h"
#include "runtime/data/DataReader.h"

namespace Tarnel {

constexpr int SaveVersion = 139; // written into new saves

class SaveWriter : public ReRuv::ByteWriter {
public:
    void Ints(std::span<const int32_t> values); // without a count

    // Length with the closing zero in 32, 16 or 8 bits, text, zero. What is too long is cut at a whole
    // character.
    void Text32(std::string_view text);
    void Text16(std::string_view text);
    void Text8(std::string_view text);
};

class SaveReader : public DataReader {
public:
    using DataReader::DataReader;

    int version = SaveVersion; // of the file being read; fields of later versions keep what they held

    // Texts in UTF-8 and with the control sequences of today, whatever the file holds.
    std::string Text32();
    std::string Text16();

private:
    std::string Modern(std::string_view text) const;
};

} // namespace Tarnel
