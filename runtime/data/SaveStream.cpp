/*
 * Writes texts with their length and a closing zero, and brings texts read from older saves to
 * UTF-8 and today's control codes.
 */
#include "runtime/data/SaveStream.h"

#include "runtime/base/ControlCodes.h"
#include "runtime/base/TextConversion.h"

namespace Tarnel {

void SaveWriter::Ints(std::span<const int32_t> values) {
    Bytes({reinterpret_cast<const uint8_t*>(values.data()), values.size_bytes()});
}

void SaveWriter::Text32(std::string_view text) {
    I32(static_cast<int32_t>(text.size() + 1));
    Text(text);
    U8(0);
}

void SaveWriter::Text16(std::string_view text) {
    // One less than the field can hold, since the stored length counts the closing zero: 65534
    // bytes of text give 65535.
    text = Utf8Prefix(text, UINT16_MAX - 1);
    U16(static_cast<uint16_t>(text.size() + 1));
    Text(text);
    U8(0);
}

void SaveWriter::Text8(std::string_view text) {
    text = Utf8Prefix(text, UINT8_MAX - 1);
    U8(static_cast<uint8_t>(text.size() + 1));
    Text(text);
    U8(0);
}

// Converts to UTF-8 first, as the upgrade works on the converted text. Version 124 is upgraded,
// 125 is not.
std::string SaveReader::Modern(std::string_view stored) const {
    constexpr int currentControlsVersion = 125;
    std::string text = codePage == Utf8CodePage ? std::string(stored) : EngineTextToUtf8(stored, codePage);
    return version < currentControlsVersion ? UpgradeMessageCodes(std::move(text)) : text;
}

std::string SaveReader::Text32() { return Modern(StoredText(I32())); }
std::string SaveReader::Text16() { return Modern(StoredText(U16())); }

} // namespace Tarnel
