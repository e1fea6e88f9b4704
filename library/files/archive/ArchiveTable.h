// The table of a packed archive: a tree of folders and files. It is checked as a whole when it is read, so
// its users never meet a wrong offset, a folder inside itself or a file that reaches beyond the end of the
// archive.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ReRuv {

struct ArchiveHeader {
    static constexpr size_t Size = 64;
    static constexpr uint64_t WholeFiles = ~0ull;

    uint64_t tableSize = 0; // unpacked
    uint64_t dataStart = 0;
    uint64_t tableStart = 0;
    uint64_t fileRecords = 0, folderRecords = 0; // offsets in the table
    int nameFormat = 0;                          // a `CharCodeFormat`
    bool scrambled = false;
    bool tablePacked = false;
    int keyVersion = 0;                // tells the program that wrote it which key string belongs to it
    uint64_t huffmanSpan = WholeFiles; // bytes at each end of a long file that are Huffman-coded
};

// Nothing when the bytes are not the beginning of an archive.
std::optional<ArchiveHeader> ReadArchiveHeader(std::span<const uint8_t> bytes);

struct ArchiveEntry {
    static constexpr uint64_t NotPacked = ~0ull;

    std::string_view name, searchName; // in the archive's encoding; `searchName` has a to z in upper case
    bool isFolder = false;
    uint32_t parent = 0; // index of the folder that holds the entry; the root is its own parent
    uint32_t firstChild = 0, childCount = 0;
    uint64_t size = 0;
    uint64_t position = 0, storedSize = 0; // where its bytes lie in the archive
    uint64_t lzSize = NotPacked, huffmanSize = NotPacked;
    int64_t createdTime = 0, changedTime = 0; // seconds since 1970

    bool IsPacked() const { return lzSize != NotPacked || huffmanSize != NotPacked; }
    uint64_t LzStreamSize() const { return lzSize != NotPacked ? lzSize : size; } // what Huffman coding packs
};

class ArchiveTable {
public:
    // `block` is the unpacked table.
    static std::optional<ArchiveTable> Read(std::vector<uint8_t> block, const ArchiveHeader& header,
                                            uint64_t archiveSize);

    // These take a path from the root on, in UTF-8 with "/"; the case of a to z doesn't matter. Null when
    // there is no such entry.
    const ArchiveEntry* FindFile(std::string_view path) const { return Find(path, false); }
    const ArchiveEntry* FindFolder(std::string_view path) const { return Find(path, true); }

    std::span<const ArchiveEntry> Entries() const { return entries; } // the root folder first
    std::span<const ArchiveEntry> Children(const ArchiveEntry& folder) const {
        return Entries().subspan(folder.firstChild, folder.childCount);
    }
    std::string NameOf(const ArchiveEntry& entry) const; // in UTF-8

private:
    ArchiveTable(std::vector<uint8_t> bytes, const ArchiveHeader& of) : block(std::move(bytes)), header(of) {}
    bool ReadTree(uint64_t archiveSize);
    bool ReadEntry(std::span<const uint8_t> record, uint64_t archiveSize, ArchiveEntry& entry) const;
    bool ReadNames(uint64_t offset, ArchiveEntry& entry) const;
    const ArchiveEntry* Find(std::string_view path, bool isFolder) const;

    std::vector<uint8_t> block; // holds the names
    ArchiveHeader header;
    std::vector<ArchiveEntry> entries;
};

} // namespace ReRuv
