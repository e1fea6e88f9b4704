// The Huffman streams of archives.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace ReRuv {

// Nothing for a damaged stream, or one that gives more than `maximumSize` bytes.
std::optional<std::vector<uint8_t>> ArchiveHuffmanDecode(std::span<const uint8_t> stream,
                                                         uint64_t maximumSize);

} // namespace ReRuv
