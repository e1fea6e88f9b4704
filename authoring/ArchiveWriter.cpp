/*
 * Builds an archive in memory, from a list of files or from a folder on disk. `MakeArchive` turns
 * the paths into a tree, and `Writer` walks it once, filling separate buffers for names, file
 * records, folder records and contents. These refer to each other by byte offsets, so they can
 * grow independently and are joined only after the walk. Behind a 64-byte header come the
 * contents, then the table of names and records. Packing comes before scrambling, for contents and
 * table alike.
 */
#include "authoring/ArchiveWriter.h"

#include "library/files/ByteWriter.h"
#include "library/files/archive/ArchiveKey.h"
#include "library/text/CharStrings.h"
#include "platform/system/Files.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <utility>

namespace Authoring {
namespace {

using ReRuv::ByteWriter;

// Stands for a packed size that doesn't exist. The root also has it as its parent, since 0 is the
// offset of a real folder record.
constexpr uint64_t NotPacked = ~0ull;
// Nine fields of 8 bytes, numbered 0 to 8 by `put`.
constexpr uint64_t FileRecordSize = 72;

struct Node {
    std::string name;
    const ArchivedFile* file = nullptr; // null: a folder
    std::vector<Node> children;
};

// Goes down one folder for each name before a slash and creates the folders that aren't there yet.
// "a/b/c.png" puts c.png into b, inside a. A path given twice yields two entries.
void AddFile(Node& root, const ArchivedFile& file) {
    Node* folder = &root;
    for (size_t start = 0;;) {
        const size_t end = file.path.find('/', start);
        const std::string name = file.path.substr(start, end - start);
        if (end == std::string::npos) {
            folder->children.push_back({name, &file, {}});
            return;
        }
        auto found = std::ranges::find_if(folder->children,
                                          [&](const Node& node) { return !node.file && node.name == name; });
        // Growing this vector moves only nodes below `folder`, but it invalidates `found`, hence
        // the new iterator from `insert`.
        if (found == folder->children.end()) found = folder->children.insert(found, {name, nullptr, {}});
        folder = &*found;
        start = end + 1;
    }
}

class Writer {
public:
    // Only the first 63 bytes of the key count. The settings are kept by reference and must
    // outlive the writer.
    explicit Writer(const ArchiveSettings& wanted) : settings(wanted), key(wanted.key.substr(0, 63)) {
        if (key.empty()) key = ReRuv::DefaultArchiveKeyString;
    }

    std::vector<uint8_t> Write(const Node& root) {
        WriteFolder(root, "", 0, NotPacked);
        ByteWriter table;
        table.Bytes(names.Data());
        const uint64_t fileRecords = table.Position();
        table.Bytes(records.Data());
        const uint64_t folderRecords = table.Position();
        table.Bytes(folders.Data());
        // The size before packing; the two offsets above also count within the unpacked table.
        const size_t tableSize = table.Position();
        std::vector<uint8_t> stored = table.Take();
        // Huffman codes the output of LZ, so a reader undoes the scrambling first, then Huffman,
        // then LZ.
        if (settings.tablePacked) stored = EncodeHuffman(EncodeLz(stored));
        if (settings.scrambled) ReRuv::ArchiveXorBytes(stored, 0, ReRuv::ArchiveMakeKey(key));

        // The fields below take 49 bytes; zeros fill the other 15.
        constexpr size_t HeaderSize = 64;
        ByteWriter archive;
        archive.U16(0x5844);
        archive.U16(8);
        archive.U32(uint32_t(tableSize));
        archive.U64(HeaderSize);
        archive.U64(HeaderSize + data.Position());
        archive.U64(fileRecords);
        archive.U64(folderRecords);
        archive.I32(settings.nameFormat);
        // The two low bits tell what is absent: version 300, packed and scrambled, gives
        // 0x012C0000; with neither, 0x012C0003.
        archive.U32(uint32_t(settings.keyVersion) << 16 | uint32_t(!settings.tablePacked) << 1 |
                    uint32_t(!settings.scrambled));
        archive.U8(uint8_t(settings.huffmanSpan));
        archive.Zeros(HeaderSize - archive.Position());
        archive.Bytes(data.Data());
        archive.Bytes(stored);
        return archive.Take();
    }

private:
    // `keyTail` ends the key of every file in this folder: the folder's name, then those of its parents.
    void WriteFolder(const Node& folder, const std::string& keyTail, uint64_t ownRecord, uint64_t parent) {
        const uint64_t place = folders.Position(), first = records.Position();
        folders.U64(ownRecord);
        folders.U64(parent);
        folders.U64(folder.children.size());
        folders.U64(first);
        // Reserves the records of all children before the loop, because nested calls append their
        // own. With three children in the root, theirs lie at 0, 72 and 144, and those of the
        // first subfolder begin at 216.
        records.Zeros(folder.children.size() * FileRecordSize);
        for (size_t i = 0; i < folder.children.size(); ++i) {
            const Node& child = folder.children[i];
            const uint64_t record = first + i * FileRecordSize;
            const auto put = [&](int field, uint64_t value) {
                records.Patch(record + 8 * size_t(field), value);
            };
            std::string searchName;
            put(0, WriteName(child.name, searchName));
            put(1, child.file ? 0x20 : 0x10);
            // In tenths of a microsecond since 1601, as in Windows file times. Being fixed, it
            // keeps the time of writing out of the archive.
            constexpr uint64_t Moment = 132'223'104'000'000'000; // the start of 2020
            put(2, Moment), put(3, Moment), put(4, Moment);
            put(7, NotPacked), put(8, NotPacked);
            if (child.file) {
                // Read before `WriteData` appends the contents, so it is where they begin.
                put(5, data.Position());
                put(6, child.file->bytes.size());
                // The key runs from the inside out: for "a/b/c.txt" and archive key "k" it is
                // "kC.TXTBA".
                const auto [lzSize, huffmanSize] = WriteData(*child.file, key + searchName + keyTail);
                put(7, lzSize), put(8, huffmanSize);
            } else {
                // The nested call puts its folder record exactly here, as long as nothing is added
                // to `folders` in between.
                put(5, folders.Position());
                WriteFolder(child, searchName + keyTail, record, place);
            }
        }
    }

    // Stores the upper-case name for searching, then the name as given, and returns the offset of
    // the entry. `searchName` goes back to the caller, which builds keys from it.
    uint64_t WriteName(const std::string& name, std::string& searchName) {
        const uint64_t place = names.Position();
        const std::string stored = ReRuv::ConvertStringCharCode(name, ReRuv::Utf8, settings.nameFormat);
        searchName = ReRuv::StrUpperByCode(settings.nameFormat, stored);
        uint16_t sum = 0;
        for (const char byte : searchName) sum = uint16_t(sum + uint8_t(byte));
        // Counts units of four bytes, including at least one closing zero: three letters take one
        // unit, four take two.
        names.U16(uint16_t((searchName.size() + 4) / 4));
        names.U16(sum);
        names.Text(searchName);
        names.Zeros(4 - searchName.size() % 4);
        names.Text(stored);
        names.Zeros(4 - stored.size() % 4);
        return place;
    }

    // Appends the contents and returns the sizes after LZ and after Huffman, `NotPacked` for a
    // step that wasn't taken.
    std::pair<uint64_t, uint64_t> WriteData(const ArchivedFile& file, const std::string& fileKey) {
        uint64_t lzSize = NotPacked, huffmanSize = NotPacked;
        std::vector<uint8_t> stored = file.bytes;
        if (file.packing == Packing::Lz || file.packing == Packing::LzAndHuffman) {
            stored = EncodeLz(stored);
            lzSize = stored.size();
        }
        if (file.packing == Packing::Huffman || file.packing == Packing::LzAndHuffman) {
            const size_t span = size_t(settings.huffmanSpan) * 1024;
            std::vector<uint8_t> middle;
            // With a span of 1 KiB and 5000 bytes, the first and last 1024 are joined and coded,
            // and the 2952 between them follow uncoded. Up to twice the span there is no middle.
            // After LZ, its output is what gets measured.
            if (settings.huffmanSpan != 255 && stored.size() > 2 * span) {
                middle.assign(stored.begin() + ptrdiff_t(span), stored.end() - ptrdiff_t(span));
                stored.erase(stored.begin() + ptrdiff_t(span), stored.end() - ptrdiff_t(span));
            }
            stored = EncodeHuffman(stored);
            // Taken before the middle is added: it covers the coded part alone.
            huffmanSize = stored.size();
            stored.insert(stored.end(), middle.begin(), middle.end());
        }
        if (settings.scrambled)
            ReRuv::ArchiveXorBytes(stored, file.bytes.size(), ReRuv::ArchiveMakeKey(fileKey));
        data.Bytes(stored);
        return {lzSize, huffmanSize};
    }

    const ArchiveSettings& settings;
    std::string key;
    ByteWriter names, records, folders, data;
};

struct BitWriter {
    std::vector<uint8_t> bytes;
    int used = 0; // bits used in the last byte
    bool mostSignificantFirst = true;

    void Put(int bit) {
        // A full byte stays last until another bit comes, so no empty byte is left at the end.
        if (used % 8 == 0) bytes.push_back(0), used = 0;
        bytes.back() |= uint8_t(bit << (mostSignificantFirst ? 7 - used : used));
        ++used;
    }
    void Put(uint64_t value, int count) {
        while (count-- > 0) Put(int(value >> count & 1));
    }
    // Six bits hold the width less one, so widths 1 to 64 fit; 0 takes one bit. 300 becomes
    // 001000, then 100101100.
    void PutSized(uint64_t value) {
        const int width = std::max(int(std::bit_width(value)), 1);
        Put(uint64_t(width - 1), 6);
        Put(value, width);
    }
};

} // namespace

// Writes both sizes, the 256 weights and then the codes. The codes themselves aren't listed, so a
// reader must build the same tree from the weights, with the same choice among equals.
std::vector<uint8_t> EncodeHuffman(std::span<const uint8_t> bytes) {
    std::array<uint64_t, 511> weights{};
    for (const uint8_t byte : bytes) ++weights[byte];
    const uint64_t heaviest = *std::max_element(weights.begin(), weights.begin() + 256);
    // The header has room for 16 bits per weight. Rounding up keeps a rare byte above zero: 1 of
    // 131070 becomes 1, not 0.
    for (size_t i = 0; i < 256 && heaviest > 0xFFFF; ++i)
        weights[i] = (weights[i] * 0xFFFF + heaviest - 1) / heaviest;

    // Joins the two lightest nodes that have no parent yet; among equals the lowest index wins.
    std::array<int, 511> parents, sides;
    parents.fill(-1);
    // 256 leaves need 255 joins, so the root is node 510. Bytes that don't occur take part with
    // weight 0.
    for (int node = 256; node < 511; ++node) {
        for (int side = 0; side < 2; ++side) {
            int lightest = -1;
            for (int i = 0; i < node; ++i)
                if (parents[size_t(i)] < 0 &&
                    (lightest < 0 || weights[size_t(i)] < weights[size_t(lightest)]))
                    lightest = i;
            parents[size_t(lightest)] = node;
            sides[size_t(lightest)] = side;
            weights[size_t(node)] += weights[size_t(lightest)];
        }
    }
    std::array<std::vector<int>, 256> codes;
    for (int leaf = 0; leaf < 256; ++leaf) {
        // Climbs from leaf to root, which yields the bits last to first.
        for (int node = leaf; node != 510; node = parents[size_t(node)])
            codes[size_t(leaf)].push_back(sides[size_t(node)]);
        std::ranges::reverse(codes[size_t(leaf)]);
    }

    BitWriter coded{.mostSignificantFirst = false};
    for (const uint8_t byte : bytes)
        for (const int bit : codes[byte]) coded.Put(bit);

    BitWriter header;
    header.PutSized(bytes.size());
    header.PutSized(coded.bytes.size());
    int64_t before = 0;
    // Each weight is stored as its difference from the one before: number of bit pairs less one,
    // sign, size. From 5 to 2 gives 000, 1, 11.
    for (size_t i = 0; i < 256; ++i) {
        const int64_t difference = int64_t(weights[i]) - before;
        const uint64_t size = uint64_t(std::abs(difference));
        const int pairs = std::max((int(std::bit_width(size)) + 1) / 2, 1);
        header.Put(uint64_t(pairs - 1), 3);
        header.Put(difference < 0);
        header.Put(size, 2 * pairs);
        before = int64_t(weights[i]);
    }
    header.bytes.insert(header.bytes.end(), coded.bytes.begin(), coded.bytes.end());
    return header.bytes;
}

// The tree points into `files`, whose order it keeps within each folder.
std::vector<uint8_t> MakeArchive(const std::vector<ArchivedFile>& files, const ArchiveSettings& settings) {
    Node root;
    for (const ArchivedFile& file : files) AddFile(root, file);
    return Writer(settings).Write(root);
}

// One unreadable file ends the work before anything is written. Empty folders leave no trace, as
// only files create nodes.
bool PackFolder(std::string_view folder, std::string_view archivePath, const ArchiveSettings& settings,
                Packing packing) {
    std::vector<ArchivedFile> files;
    std::vector<std::string> folders = {""};
    for (size_t next = 0; next < folders.size(); ++next) {
        // A copy, because `push_back` below can move the strings.
        const std::string inside = folders[next];
        for (const Platform::FileInfo& info : Platform::ListFolder(std::string(folder) + "/" + inside)) {
            const std::string path = inside + info.name;
            if (info.isFolder) {
                folders.push_back(path + "/");
                continue;
            }
            auto bytes = Platform::ReadWholeFile(std::string(folder) + "/" + path);
            if (!bytes) return false;
            files.push_back({path, std::move(*bytes), packing});
        }
    }
    return Platform::WriteWholeFile(archivePath, MakeArchive(files, settings));
}

} // namespace Authoring
