/*
 * Reads an archive's header and turns the unpacked table into one flat list of entries that refer
 * to each other by index. `ReadTree` walks the folders; for each record `ReadEntry` checks the
 * sizes and `ReadNames` finds the names, and one bad record refuses the whole table. Names are
 * views into `block`, so the table has to keep that block unchanged. `Find` then descends from the
 * root, one path component at a time.
 */
#include "library/files/archive/ArchiveTable.h"

#include "library/files/ByteReader.h"
#include "library/text/CharStrings.h"

#include <algorithm>
#include <array>
#include <unordered_set>

namespace ReRuv {
namespace {

constexpr uint16_t Signature = 0x5844;
constexpr uint16_t Version = 8;
constexpr size_t FileRecordSize = 72, FolderRecordSize = 32;
constexpr uint64_t FolderAttribute = 0x10;
constexpr uint32_t NotScrambledFlag = 1, PlainTableFlag = 2;
constexpr int WholeFilesMark = 255;
// A file's key is made of its name and those of all its folders, so these bound the work for each file.
constexpr size_t LongestName = 1024, LongestChainOfNames = 2040, DeepestFolder = 256;

// A format that isn't listed is read as Shift-JIS; the archive isn't refused for it.
int KnownNameFormat(int format) {
    constexpr std::array Known = {932, 936, 949, 950, 1200, 1201, 1252, 32764, 32766, 32767, 65001};
    return std::ranges::find(Known, format) != Known.end() ? format : int(ShiftJis);
}

// `fileTime` counts steps of 100 nanoseconds since 1601.
int64_t ToSecondsSince1970(uint64_t fileTime) { return int64_t(fileTime / 10'000'000) - 11'644'473'600; }

// A name up to its zero terminator, as a view into the data. One that is too long is cut, but stays longer
// than `LongestName`.
std::string_view ReadText(std::span<const uint8_t> bytes, int format) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()),
                                std::min(bytes.size(), LongestName + sizeof(char32_t)));
    return text.substr(0, size_t(StrLengthByCode(format, text)) * size_t(GetCodeUnitSize(format)));
}

// How many bytes the archive keeps of a file; nothing for sizes that make no sense.
std::optional<uint64_t> StoredSize(const ArchiveEntry& file, uint64_t huffmanSpan) {
    const uint64_t size = file.LzStreamSize();
    if (file.huffmanSize == ArchiveEntry::NotPacked) return size;
    // Up to twice the span, the two coded ends meet and the whole stream is Huffman-coded. With a
    // span of 10240, a stream of 100000 bytes keeps 79520 plain bytes in its middle, which come on
    // top of `huffmanSize`.
    if (huffmanSpan == ArchiveHeader::WholeFiles || size <= 2 * huffmanSpan) return file.huffmanSize;
    const uint64_t plainMiddle = size - 2 * huffmanSpan;
    // Both sizes come from the archive, so their sum could wrap around to a small number and pass
    // the check in `ReadEntry`.
    if (plainMiddle > ~file.huffmanSize) return std::nullopt;
    return file.huffmanSize + plainMiddle;
}

} // namespace

std::optional<ArchiveHeader> ReadArchiveHeader(std::span<const uint8_t> bytes) {
    ByteReader reader(bytes);
    // The size is tested first, and these two reads also move the reader on to `tableSize`.
    if (bytes.size() < ArchiveHeader::Size || reader.U16() != Signature || reader.U16() != Version)
        return std::nullopt;
    ArchiveHeader header;
    header.tableSize = reader.U32();
    header.dataStart = reader.U64();
    header.tableStart = reader.U64();
    header.fileRecords = reader.U64();
    header.folderRecords = reader.U64();
    header.nameFormat = KnownNameFormat(reader.I32());
    const uint32_t flags = reader.U32();
    header.scrambled = !(flags & NotScrambledFlag);
    header.tablePacked = !(flags & PlainTableFlag);
    header.keyVersion = int(flags >> 16);
    const int span = reader.U8();
    // A mark of 255 leaves the default `WholeFiles`; 10 stands for 10240 bytes at each end.
    if (span != WholeFilesMark) header.huffmanSpan = uint64_t(span) * 1024;
    return header;
}

std::optional<ArchiveTable> ArchiveTable::Read(std::vector<uint8_t> block, const ArchiveHeader& header,
                                               uint64_t archiveSize) {
    // Moving the table out later keeps the block's heap memory where it is, so the names stay
    // valid.
    ArchiveTable table(std::move(block), header);
    if (!table.ReadTree(archiveSize)) return std::nullopt;
    return table;
}

// Reads folder by folder from the root on, so that the entries of each folder lie side by side.
bool ArchiveTable::ReadTree(uint64_t archiveSize) {
    struct Folder {
        uint64_t record;
        uint32_t entry;
        size_t depth = 0, chainOfNames = 0;
    };
    // A queue that grows while the loop runs: folders wait here until all entries of the earlier
    // ones are listed.
    std::vector<Folder> folders = {{0, 0}};
    // The folders found so far; none may stand in two places.
    std::unordered_set<uint64_t> known = {0};
    // One record for each 72 bytes, and one more for the root, which is added without reading a
    // file record: 720 bytes allow 11 entries.
    const size_t mostEntries = block.size() / FileRecordSize + 1; // no archive of this size can have more
    entries.reserve(mostEntries);
    entries.push_back({.isFolder = true});
    for (size_t next = 0; next < folders.size(); ++next) {
        // A copy, because `push_back` below may move the elements of `folders`.
        const Folder folder = folders[next];
        ByteReader reader(block);
        reader.Seek(header.folderRecords);
        reader.Skip(folder.record);
        if (reader.Remaining() < FolderRecordSize) return false;
        reader.Skip(16); // offsets of its own file record and its parent
        const uint64_t count = reader.U64(), first = reader.U64();
        // The limit holds for all folders together, so folders that share the same records can't
        // swell the list. `entries.size()` never exceeds `mostEntries`, which keeps the
        // subtraction from wrapping.
        if (count > mostEntries - entries.size()) return false;

        // The children are appended from here on. If the root has three, they get the indexes 1 to
        // 3, and the first subfolder's own entries start at 4.
        entries[folder.entry].firstChild = uint32_t(entries.size());
        entries[folder.entry].childCount = uint32_t(count);
        reader.Seek(header.fileRecords);
        reader.Skip(first);
        for (uint64_t i = 0; i < count; ++i) {
            ArchiveEntry entry{.parent = folder.entry};
            if (!ReadEntry(reader.Bytes(FileRecordSize), archiveSize, entry)) return false;
            const size_t chainOfNames = folder.chainOfNames + entry.searchName.size();
            if (chainOfNames > LongestChainOfNames) return false;
            if (entry.isFolder) {
                // A folder's `position` is the offset of its folder record. Since 0, the root's,
                // is known from the start, a folder that leads back to the root or to any other
                // listed folder is refused, and the walk ends.
                if (folder.depth == DeepestFolder || !known.insert(entry.position).second) return false;
                // This has to come before the entry is added: the size is still the index it is
                // about to get.
                folders.push_back({entry.position, uint32_t(entries.size()), folder.depth + 1, chainOfNames});
            }
            entries.push_back(entry);
        }
    }
    return true;
}

bool ArchiveTable::ReadEntry(std::span<const uint8_t> record, uint64_t archiveSize,
                             ArchiveEntry& entry) const {
    ByteReader reader(record);
    const uint64_t nameOffset = reader.U64();
    entry.isFolder = reader.U64() & FolderAttribute;
    entry.createdTime = ToSecondsSince1970(reader.U64());
    reader.Skip(8);
    entry.changedTime = ToSecondsSince1970(reader.U64());
    entry.position = reader.U64();
    entry.size = reader.U64();
    entry.lzSize = reader.U64();
    entry.huffmanSize = reader.U64();
    if (!reader.ok() || !ReadNames(nameOffset, entry)) return false;
    // A folder leaves here with `position` still an offset in the table; only a file's becomes one
    // in the archive.
    if (entry.isFolder) {
        entry.size = 0;
        return true;
    }
    // An empty file stores nothing, whatever packed sizes its record gives, and its position isn't
    // checked below.
    if (entry.size == 0) entry.lzSize = entry.huffmanSize = ArchiveEntry::NotPacked;
    const std::optional<uint64_t> stored = StoredSize(entry, header.huffmanSpan);
    if (!stored || header.dataStart > archiveSize) return false;
    const uint64_t room = archiveSize - header.dataStart;
    // The position is compared first so that the subtraction can't wrap. With room for 1000 bytes,
    // a file at 900 may store 100 but not 101.
    if (entry.size > 0 && (entry.position > room || *stored > room - entry.position)) return false;
    entry.position += header.dataStart;
    entry.storedSize = *stored;
    return true;
}

bool ArchiveTable::ReadNames(uint64_t offset, ArchiveEntry& entry) const {
    ByteReader reader(block);
    reader.Seek(offset);
    // The length of the upper-case name counts units of four bytes, padding included. With 3 the
    // name as written starts 12 bytes after the first one.
    const uint64_t words = reader.U16();
    reader.Skip(2); // a checksum that speeds up searches through the raw table
    entry.searchName = ReadText(reader.Bytes(4 * words), header.nameFormat);
    if (!reader.ok()) return false;
    entry.name = ReadText(reader.Bytes(reader.Remaining()), header.nameFormat);
    // `ReadText` cuts at 1028 bytes, so a name that was cut still fails here and is never taken
    // for a shorter one.
    return entry.searchName.size() <= LongestName && entry.name.size() <= LongestName;
}

const ArchiveEntry* ArchiveTable::Find(std::string_view path, bool isFolder) const {
    const ArchiveEntry* entry = &entries[0];
    for (size_t start = 0; start < path.size();) {
        // Without another slash `find` gives `npos`, which becomes the end of the path.
        const size_t end = std::min(path.find('/', start), path.size());
        // The component is brought into the form of `searchName`, so that comparing bytes is
        // enough.
        const std::string name =
            StrUpperByCode(header.nameFormat,
                           ConvertStringCharCode(path.substr(start, end - start), Utf8, header.nameFormat));
        // Whatever stands before a slash must be a folder: for the file "a/b", "a" is sought among
        // folders and "b" among files.
        const bool wanted = isFolder || end < path.size();
        const auto children = Children(*entry);
        const auto found = std::ranges::find_if(children, [&](const ArchiveEntry& child) {
            return child.isFolder == wanted && child.searchName == name;
        });
        if (found == children.end()) return nullptr;
        entry = &*found;
        start = end + 1;
    }
    // Matters when the loop stops at a folder or never runs: an empty path gives the root to
    // `FindFolder` and null to `FindFile`, and "a/" is no file either.
    return entry->isFolder == isFolder ? entry : nullptr;
}

std::string ArchiveTable::NameOf(const ArchiveEntry& entry) const {
    return ConvertStringCharCode(entry.name, header.nameFormat, Utf8);
}

} // namespace ReRuv
