#include "library/files/archive/Archive.h"

#include "library/files/MemoryStream.h"
#include "library/files/archive/HuffmanDecoder.h"
#include "library/files/archive/LzDecoder.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

constexpr size_t MaximumKeyLength = 63;
constexpr uint64_t MaximumTableSize = 256 << 20;
constexpr uint64_t MaximumUnpackedFile = 1 << 30;

class UnpackedFileStream : public MemoryStream {
public:
    using MemoryStream::MemoryStream;
    bool IsInArchive() const override { return true; }
};

} // namespace

// An unpacked file that is read from the archive piece by piece.
class ArchivedFileStream : public FileStream {
public:
    ArchivedFileStream(std::shared_ptr<const Archive> from, const ArchiveEntry& of)
        : archive(std::move(from)), entry(of), key(archive->KeyOf(of)) {}

    size_t Read(std::span<uint8_t> out) override {
        out = out.first(size_t(std::min<uint64_t>(out.size(), entry.size - position)));
        // Scrambled bytes come in pieces that the processor's cache still holds when they are unscrambled.
        const size_t largest = archive->header.scrambled ? 512 << 10 : out.size();
        size_t done = 0;
        while (done < out.size()) {
            const std::span<uint8_t> piece = out.subspan(done, std::min(largest, out.size() - done));
            if (!archive->Read(entry.position + position, piece)) break;
            if (archive->header.scrambled) ArchiveXorBytes(piece, entry.size + position, key);
            done += piece.size();
            position += piece.size();
        }
        return done;
    }
    void Seek(int64_t target) override { position = uint64_t(std::clamp<int64_t>(target, 0, Size())); }
    int64_t Position() const override { return int64_t(position); }
    int64_t Size() const override { return int64_t(entry.size); }
    bool IsInArchive() const override { return true; }

private:
    std::shared_ptr<const Archive> archive;
    const ArchiveEntry& entry; // the archive's
    ArchiveKey key;
    uint64_t position = 0;
};

std::shared_ptr<const Archive> Archive::Open(std::string_view path, std::string_view keyString) {
    auto archive = std::make_shared<Archive>();
    archive->file = Platform::File::Open(path, Platform::File::Mode::Read);
    if (!archive->file) return nullptr;
    archive->size = uint64_t(std::max<int64_t>(archive->file->Size(), 0));
    return Open(std::move(archive), keyString);
}

std::shared_ptr<const Archive> Archive::OpenIntoMemory(std::string_view path, std::string_view keyString) {
    std::optional<std::vector<uint8_t>> bytes = Platform::ReadWholeFile(path);
    return bytes ? OpenImage(std::move(*bytes), keyString) : nullptr;
}

std::shared_ptr<const Archive> Archive::OpenImage(std::vector<uint8_t> image, std::string_view keyString) {
    auto archive = std::make_shared<Archive>();
    archive->image = std::move(image);
    archive->size = archive->image.size();
    return Open(std::move(archive), keyString);
}

std::shared_ptr<const Archive> Archive::Open(std::shared_ptr<Archive> archive, std::string_view keyString) {
    keyString = keyString.substr(0, std::min(keyString.find('\0'), MaximumKeyLength));
    archive->keyString = keyString.empty() ? DefaultArchiveKeyString : keyString;
    if (!archive->ReadTable()) return nullptr;
    if (archive->IsInMemory() && archive->header.scrambled) archive->UnscrambleImage();
    return archive;
}

bool Archive::ReadTable() {
    std::vector<uint8_t> bytes(ArchiveHeader::Size);
    if (!Read(0, bytes)) return false;
    const std::optional<ArchiveHeader> found = ReadArchiveHeader(bytes);
    if (!found || found->tableStart > size) return false;
    header = *found;
    const uint64_t storedSize = header.tablePacked ? size - header.tableStart : header.tableSize;
    if (storedSize > MaximumTableSize || header.tableSize > MaximumTableSize) return false;
    if (storedSize > size - header.tableStart) return false;
    bytes.resize(size_t(storedSize));
    if (!Read(header.tableStart, bytes)) return false;
    if (header.scrambled) ArchiveXorBytes(bytes, 0, ArchiveMakeKey(keyString));
    if (header.tablePacked) {
        const auto stream = ArchiveHuffmanDecode(bytes, MaximumTableSize);
        auto block = stream ? ArchiveLzDecode(*stream, header.tableSize) : std::nullopt;
        if (!block || block->size() != header.tableSize) return false;
        bytes = std::move(*block);
    }
    table = ArchiveTable::Read(std::move(bytes), header, size);
    return table.has_value();
}

// Once for all, so that files are served from where they lie.
void Archive::UnscrambleImage() {
    for (const ArchiveEntry& entry : table->Entries())
        if (entry.size > 0)
            ArchiveXorBytes(std::span(image).subspan(entry.position, entry.storedSize), entry.size,
                            KeyOf(entry));
    header.scrambled = false;
}

// Each file has a key of its own, made of its name and those of its folders.
ArchiveKey Archive::KeyOf(const ArchiveEntry& entry) const {
    std::string whole = keyString;
    const std::span<const ArchiveEntry> entries = table->Entries();
    for (const ArchiveEntry* at = &entry; at != &entries[0]; at = &entries[at->parent])
        whole += at->searchName;
    return ArchiveMakeKey(whole);
}

bool Archive::Read(uint64_t position, std::span<uint8_t> out) const {
    if (position > size || out.size() > size - position) return false;
    if (file) return file->ReadAt(int64_t(position), out) == int64_t(out.size());
    if (!out.empty()) std::memcpy(out.data(), image.data() + position, out.size());
    return true;
}

std::optional<std::vector<uint8_t>> Archive::Unpack(const ArchiveEntry& entry) const {
    if (entry.size > MaximumUnpackedFile || entry.storedSize > MaximumUnpackedFile) return std::nullopt;
    std::vector<uint8_t> bytes(size_t(entry.storedSize));
    if (!Read(entry.position, bytes)) return std::nullopt;
    if (header.scrambled) ArchiveXorBytes(bytes, entry.size, KeyOf(entry));
    if (entry.huffmanSize != ArchiveEntry::NotPacked) {
        // A long file has only its two ends coded; what lies between them follows as it is.
        const uint64_t coded = entry.huffmanSize, whole = entry.LzStreamSize();
        const uint64_t plain = entry.storedSize - coded;
        if (whole > MaximumUnpackedFile) return std::nullopt;
        auto ends = ArchiveHuffmanDecode(std::span(bytes).first(size_t(coded)), whole);
        if (!ends || ends->size() != whole - plain) return std::nullopt;
        ends->insert(ends->begin() + ptrdiff_t(plain ? header.huffmanSpan : 0),
                     bytes.begin() + ptrdiff_t(coded), bytes.end());
        bytes = std::move(*ends);
    }
    if (entry.lzSize != ArchiveEntry::NotPacked) {
        auto unpacked = ArchiveLzDecode(bytes, entry.size);
        if (!unpacked) return std::nullopt;
        bytes = std::move(*unpacked);
    }
    if (bytes.size() != entry.size) return std::nullopt;
    return bytes;
}

std::unique_ptr<FileStream> Archive::OpenFile(const ArchiveEntry& entry) const {
    if (entry.IsPacked()) {
        std::optional<std::vector<uint8_t>> bytes = Unpack(entry);
        if (!bytes) return nullptr;
        return std::make_unique<UnpackedFileStream>(std::move(*bytes));
    }
    if (!IsInMemory()) return std::make_unique<ArchivedFileStream>(shared_from_this(), entry);
    const std::span<const uint8_t> whole = image;
    return std::make_unique<UnpackedFileStream>(
        entry.size ? whole.subspan(size_t(entry.position), size_t(entry.size)) : whole.first(0),
        shared_from_this());
}

} // namespace ReRuv
