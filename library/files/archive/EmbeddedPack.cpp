/*
 * Decodes Base64 text to an LZ stream and unpacks that with a limit of 64 MiB; text that isn't
 * Base64 gives nothing.
 */
#include "library/files/archive/EmbeddedPack.h"

#include "library/files/archive/LzDecoder.h"
#include "library/text/Base64.h"

namespace ReRuv {

std::optional<std::vector<uint8_t>> UnpackEmbedded(std::string_view text) {
    constexpr uint64_t MaximumSize = 64 << 20;
    const std::optional<std::vector<uint8_t>> stream = Base64TextToBytes(text);
    return stream ? ArchiveLzDecode(*stream, MaximumSize) : std::nullopt;
}

} // namespace ReRuv
