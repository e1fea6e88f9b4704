// Writes packed archives, such as "Data.kelv" for the folder "Data": for tests and for the sample game.
#pragma once

#include "authoring/LzEncoder.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Authoring {

enum class Packing { None, Lz, Huffman, LzAndHuffman };

struct ArchivedFile {
    std::string path; // relative to the packed folder, with "/" between names
    std::vector<uint8_t> bytes;
    Packing packing = Packing::None;
};

struct ArchiveSettings {
    std::string key;    // as the reader is given it; empty: the format's default key
    int keyVersion = 0; // 0, 300, 314: versions 10, 11, 12 of ArchiveKeys.ini; 1000: the game has a key file
    bool scrambled = true;
    bool tablePacked = true;
    int huffmanSpan = 255;  // KiB that are Huffman-coded at each end of a long file; 255: the whole file
    int nameFormat = 65001; // a `CharCodeFormat`
};

std::vector<uint8_t> MakeArchive(const std::vector<ArchivedFile>& files,
                                 const ArchiveSettings& settings = {});

// Packs all files below a folder. False when the archive could not be written.
bool PackFolder(std::string_view folder, std::string_view archivePath, const ArchiveSettings& settings = {},
                Packing packing = Packing::None);

std::vector<uint8_t> EncodeHuffman(std::span<const uint8_t> bytes);

} // namespace Authoring
