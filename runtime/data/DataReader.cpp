#include "runtime/data/DataReader.h"

#include "platform/system/CodePages.h"

namespace Tarnel {

void DataReader::Ints(std::span<int32_t> out) {
    const std::span<const uint8_t> stored = Bytes(out.size_bytes());
    if (!stored.empty()) std::memcpy(out.data(), stored.data(), stored.size());
}

std::string_view DataReader::StoredText(int64_t length) {
    if (length < 0) Fail();
    const std::string_view text = ByteReader::Text(static_cast<uint64_t>(length));
    return text.substr(0, text.find('\0'));
}

std::string DataReader::Text() {
    const std::string_view text = StoredText(I32());
    return codePage == Utf8CodePage ? std::string(text) : Platform::CodePageToUtf8(text, codePage);
}

void DataReader::Texts(int32_t count, std::vector<std::string>& list) {
    list.reserve(list.size() + count);
    for (; count > 0; --count)
        if (codePage == Utf8CodePage)
            list.emplace_back(StoredText(I32()));
        else
            list.push_back(Text());
}

} // namespace Tarnel
