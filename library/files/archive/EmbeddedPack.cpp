#include "library/files/archive/EmbeddedPack.h"

#include "library/files/ByteReader.h"
#include "library/files/archive/LzDecoder.h"
#include "library/text/Base64.h"

#include <algorithm>

namespace ReRuv {

std::optional<std::vector<uint8_t>> UnpackEmbedded(std::string_view text) {
    constexpr size_t LengthLetters = 6;
    constexpr uint64_t MaximumSize = 64 << 20;
    const std::vector<uint8_t> prefix = DecodeBase64(text.substr(0, LengthLetters));
    const std::vector<uint8_t> packed = DecodeBase64(text.substr(std::min(LengthLetters, text.size())));
    const uint32_t length = ByteReader(prefix).U32();
    if (length > packed.size()) return std::nullopt;
    return ArchiveLzDecode(std::span(packed).first(length), MaximumSize);
}

} // namespace ReRuv
