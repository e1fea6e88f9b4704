// Writes the LZ streams of archives and of embedded packs.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Authoring {

std::vector<uint8_t> EncodeLz(std::span<const uint8_t> bytes);

} // namespace Authoring
