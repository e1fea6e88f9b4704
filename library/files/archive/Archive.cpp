/*
 * Opens archives from a file, a copy in memory or the caller's bytes, and opens the files in them.
 * Each way in passes through `ReadTable`, which checks the header and restores the table on which
 * the rest depends. `OpenFile` then unpacks a packed file whole, reads a stored one piece by
 * piece, or gives a view into an unscrambled image. `header.scrambled` tells these paths whether
 * file bytes still need their key. Streams that go on using the archive share its ownership.
 */
#include "library/files/archive/Archive.h"

#include "library/files/MemoryStream.h"
#include "library/files/ReadAheadStream.h"
#include "library/files/archive/HuffmanDecoder.h"
#include "library/files/archive/LzDecoder.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

constexpr size_t MaximumKeyLength = 63;
constexpr uint64_t MaximumTableSize = 64 << 20;
constexpr uint64_t MaximumUnpackedFile = 1 << 30;
// A damaged archive could claim that a few bytes unpack to a huge file. Files above `LargestFileOfAnyGain`
// bytes may therefore be at most `LargestGainOfLargeFile` times as large as their packed data.
constexpr uint64_t LargestFileOfAnyGain = 128 << 20, LargestGainOfLargeFile = 128;
constexpr uint64_t MaximumImageSize = UINT32_MAX;

class UnpackedFileStream : public MemoryStream {
public:
    using MemoryStream::MemoryStream;
    bool IsInArchive() const override { return true; }
};

// Starts a thread or, if that isn't possible, runs the work when its result is needed.
constexpr std::launch InBackground = std::launch::async | std::launch::deferred;

template <class Future>
bool IsUnderWay(const Future& future) {
    // Deferred work reports `deferred`, not `timeout`, and so counts as idle. That matters to a
    // caller that polls: such work doesn't start until somebody asks for its result.
    return future.valid() && future.wait_for(std::chrono::seconds(0)) == std::future_status::timeout;
}

// A file that is still being unpacked; whoever needs its bytes waits for them.
class PendingFileStream : public FileStream {
public:
    PendingFileStream(std::future<std::unique_ptr<FileStream>> work, int64_t fullSize)
        : unpacking(std::move(work)), size(fullSize) {}

    size_t Read(std::span<uint8_t> out) override { return FinishRead() ? unpacked->Read(out) : 0; }
    void Seek(int64_t target) override {
        if (FinishRead()) unpacked->Seek(target);
    }
    // Needs no waiting: `Read` and `Seek` fetch the result first, so before that the position is
    // still 0.
    int64_t Tell() const override { return unpacked ? unpacked->Tell() : 0; }
    int64_t Size() const override { return size; }
    bool IsInArchive() const override { return true; }
    bool IsIdle() const override { return !IsUnderWay(unpacking); }
    bool FinishRead() override {
        // `get` waits, or runs deferred work here, and leaves the future invalid, so the result is
        // fetched once. After a failure `unpacked` stays null: reads give 0 and seeks do nothing.
        if (unpacking.valid()) unpacked = unpacking.get();
        return unpacked != nullptr;
    }

private:
    std::future<std::unique_ptr<FileStream>> unpacking;
    std::unique_ptr<FileStream> unpacked;
    int64_t size;
};

} // namespace

// A file that is stored without compression and read from the archive piece by piece.
class ArchivedFileStream : public FileStream {
public:
    // `from` is already moved away when the key is made, so the member `archive` is asked, which
    // must stay declared before `key`.
    ArchivedFileStream(std::shared_ptr<const Archive> from, const ArchiveEntry& of)
        : archive(std::move(from)), entry(of), key(archive->KeyOf(of)) {}

    size_t Read(std::span<uint8_t> out) override {
        out = out.first(size_t(std::min<uint64_t>(out.size(), entry.size - position)));
        // Scrambled files are read in pieces, which are unscrambled while they are still in the processor's
        // cache.
        const size_t largest = archive->header.scrambled ? 512 << 10 : out.size();
        size_t done = 0;
        while (done < out.size()) {
            const std::span<uint8_t> piece = out.subspan(done, std::min(largest, out.size() - done));
            // A failed piece ends the read; the pieces before it still count, and the position
            // stands behind them.
            if (!archive->Read(entry.position + position, piece)) break;
            // The offset for the key starts at the file's size and moves with the position: byte
            // 1000 of a file of 5000 bytes has offset 6000. So it makes no difference where a read
            // starts or how it is cut into pieces.
            if (archive->header.scrambled) ArchiveXorBytes(piece, entry.size + position, key);
            done += piece.size();
            position += piece.size();
        }
        return done;
    }
    void Seek(int64_t target) override { position = uint64_t(std::clamp<int64_t>(target, 0, Size())); }
    int64_t Tell() const override { return int64_t(position); }
    int64_t Size() const override { return int64_t(entry.size); }
    bool IsInArchive() const override { return true; }

private:
    std::shared_ptr<const Archive> archive;
    const ArchiveEntry& entry; // owned by `archive`
    ArchiveKey key;
    uint64_t position = 0;
};

std::shared_ptr<const Archive> Archive::OpenFromFile(std::string_view path, std::string_view keyString) {
    return OpenTable(path, keyString);
}

std::shared_ptr<const Archive> Archive::OpenIntoMemory(std::string_view path, std::string_view keyString,
                                                       bool asynchronous) {
    const std::shared_ptr<Archive> archive = OpenTable(path, keyString);
    if (!archive || !archive->AllocateImage()) return nullptr;
    if (!asynchronous) return archive->FillImage() ? archive : nullptr;
    // The table is read already, so the archive can be returned while its image is being filled;
    // `OpenFile` waits for that. The work may use a plain pointer because the future lies in the
    // archive, and the last future of `std::async` waits for its thread when it is destroyed.
    archive->imageFilled = std::async(InBackground, &Archive::FillImage, archive.get());
    return archive;
}

std::shared_ptr<const Archive> Archive::OpenImage(std::span<const uint8_t> image,
                                                  std::string_view keyString) {
    const std::shared_ptr<Archive> archive = OpenTable(image, keyString);
    if (!archive || !archive->AllocateImage()) return nullptr;
    // `image` is the caller's data here, while the archive's own view already points to the new
    // memory. The copy is needed because unscrambling writes into the bytes.
    std::ranges::copy(image, archive->ownImage.get());
    archive->UnscrambleImage();
    return archive;
}

std::shared_ptr<const Archive> Archive::OpenImageInPlace(std::span<const uint8_t> image,
                                                         std::string_view keyString) {
    // Nothing is copied or changed, so the caller's bytes must outlive the archive and its
    // streams. Scrambled files are unscrambled at each read.
    return OpenTable(image, keyString);
}

// Doesn't wait. It is true also when nothing was started in the background and when filling the
// image failed; `OpenFile` reports the failure.
bool Archive::FinishPendingOpen() const { return !IsUnderWay(imageFilled); }

std::shared_ptr<Archive> Archive::OpenTable(std::string_view path, std::string_view keyString) {
    auto archive = std::make_shared<Archive>();
    archive->file = Platform::File::Open(path, Platform::File::Mode::Read);
    if (!archive->file) return nullptr;
    archive->size = uint64_t(std::max<int64_t>(archive->file->Size(), 0));
    return archive->ReadTable(keyString) ? archive : nullptr;
}

std::shared_ptr<Archive> Archive::OpenTable(std::span<const uint8_t> image, std::string_view keyString) {
    auto archive = std::make_shared<Archive>();
    archive->image = image;
    archive->size = image.size();
    return archive->ReadTable(keyString) ? archive : nullptr;
}

bool Archive::ReadTable(std::string_view givenKey) {
    // The key ends at its first zero character and after 63 characters at the latest. An empty one
    // is replaced by the default.
    givenKey = givenKey.substr(0, std::min(givenKey.find('\0'), MaximumKeyLength));
    keyString = givenKey.empty() ? DefaultArchiveKeyString : givenKey;
    std::vector<uint8_t> bytes(ArchiveHeader::Size);
    if (!Read(0, bytes)) return false;
    const std::optional<ArchiveHeader> found = ReadArchiveHeader(bytes);
    // Also keeps the subtractions from `size` below from wrapping.
    if (!found || found->tableStart > size) return false;
    header = *found;
    // A packed table reaches to the end of the archive: with 10000 bytes and a start at 9000 it
    // takes 1000. `tableSize` is then its size after unpacking.
    const uint64_t storedSize = header.tablePacked ? size - header.tableStart : header.tableSize;
    if (storedSize > MaximumTableSize || header.tableSize > MaximumTableSize) return false;
    if (storedSize > size - header.tableStart) return false;
    bytes.resize(size_t(storedSize));
    if (!Read(header.tableStart, bytes)) return false;
    // The table's key is made of the key string alone, since the names that `KeyOf` adds are still
    // inside the table.
    if (header.scrambled) ArchiveXorBytes(bytes, 0, ArchiveMakeKey(keyString));
    if (header.tablePacked) {
        // The Huffman code lies around the LZ data and must come off first.
        const auto stream = ArchiveHuffmanDecode(bytes, MaximumTableSize);
        auto block = stream ? ArchiveLzDecode(*stream, header.tableSize) : std::nullopt;
        if (!block || block->size() != header.tableSize) return false;
        bytes = std::move(*block);
    }
    table = ArchiveTable::Read(std::move(bytes), header, size);
    return table.has_value();
}

bool Archive::AllocateImage() {
    if (size <= MaximumImageSize) ownImage.reset(static_cast<uint8_t*>(TrackedAlloc(size)));
    if (ownImage) image = {ownImage.get(), size};
    return ownImage != nullptr;
}

bool Archive::FillImage() {
    // While `file` is set, `Read` goes to the disk. It may be dropped only after this copy, and
    // from then on `Read` uses the image.
    if (!Read(0, {ownImage.get(), size})) return false;
    file.reset();
    UnscrambleImage();
    return true;
}

// Unscrambles all files once, so that they can be read straight from the image. If that takes more work than
// one pass over the image, which happens when files share their bytes or are very small, the files stay
// scrambled and each is unscrambled when it is read.
void Archive::UnscrambleImage() {
    constexpr uint64_t WorkOfKey = 64; // making a key takes at least as long as unscrambling this many bytes
    if (!header.scrambled) return;
    // The work is added up before a byte is changed, so giving up leaves the image as it was. In
    // an archive of 50000 bytes, 1000 files of 10 stored bytes count as 64000, which is too much.
    uint64_t work = 0;
    for (const ArchiveEntry& entry : table->Entries())
        if (entry.size > 0 && (work += std::max(entry.storedSize, WorkOfKey)) > size) return;
    for (const ArchiveEntry& entry : table->Entries())
        if (entry.size > 0)
            ArchiveXorBytes({ownImage.get() + entry.position, entry.storedSize}, entry.size, KeyOf(entry));
    // From here on `OpenFile` gives out views of stored files, so the flag may change only after
    // the last file is done.
    header.scrambled = false;
}

// Each file has a key of its own, made of its name and those of its folders.
ArchiveKey Archive::KeyOf(const ArchiveEntry& entry) const {
    std::string whole = keyString;
    const std::span<const ArchiveEntry> entries = table->Entries();
    // Goes from the file up to the first entry, the root, whose name isn't added. For a file in
    // one folder the text is the key string, the file's `searchName` and then the folder's. Parent
    // links must lead to the root, or the loop wouldn't end.
    for (const ArchiveEntry* at = &entry; at != &entries[0]; at = &entries[at->parent])
        whole += at->searchName;
    return ArchiveMakeKey(whole);
}

bool Archive::Read(uint64_t position, std::span<uint8_t> out) const {
    // Compares with the rest instead of adding, as `position + out.size()` could overflow for a
    // huge position.
    if (position > size || out.size() > size - position) return false;
    if (file) return file->ReadAt(int64_t(position), out) == int64_t(out.size());
    // An empty span may have a null pointer, which `memcpy` must not get even for 0 bytes.
    if (!out.empty()) std::memcpy(out.data(), image.data() + position, out.size());
    return true;
}

std::optional<std::vector<uint8_t>> Archive::Unpack(const ArchiveEntry& entry) const {
    // The limits are tested before memory is requested, and they keep the product below far from
    // overflowing.
    if (entry.size > MaximumUnpackedFile || entry.storedSize > MaximumUnpackedFile) return std::nullopt;
    // 1 MiB of packed data may become 128 MiB, and 2 MiB may become 256 MiB.
    const uint64_t largest = std::max(LargestFileOfAnyGain, entry.storedSize * LargestGainOfLargeFile);
    if (entry.size > largest) return std::nullopt;
    std::vector<uint8_t> bytes(size_t(entry.storedSize));
    if (!Read(entry.position, bytes)) return std::nullopt;
    if (header.scrambled) ArchiveXorBytes(bytes, entry.size, KeyOf(entry));
    if (entry.huffmanSize != ArchiveEntry::NotPacked) {
        // In a long file only the two ends are Huffman-coded; the bytes between them follow as they are.
        const uint64_t coded = entry.huffmanSize, whole = entry.LzStreamSize();
        // With 300000 bytes stored, 100000 of them coded, 200000 are plain. If the whole is
        // 340000, the coded part must decode to exactly 140000.
        const uint64_t plain = entry.storedSize - coded;
        if (whole > MaximumUnpackedFile) return std::nullopt;
        auto ends = ArchiveHuffmanDecode(std::span(bytes).first(size_t(coded)), whole);
        if (!ends || ends->size() != whole - plain) return std::nullopt;
        // The plain bytes go behind the first `huffmanSpan` decoded ones. Without plain bytes the
        // place is 0, as a short file may have fewer decoded bytes than the span.
        ends->insert(ends->begin() + ptrdiff_t(plain ? header.huffmanSpan : 0),
                     bytes.begin() + ptrdiff_t(coded), bytes.end());
        bytes = std::move(*ends);
    }
    if (entry.lzSize != ArchiveEntry::NotPacked) {
        auto unpacked = ArchiveLzDecode(bytes, entry.size);
        if (!unpacked) return std::nullopt;
        bytes = std::move(*unpacked);
    }
    // Tested for files without LZ data too, because streams promise the size from the table.
    if (bytes.size() != entry.size) return std::nullopt;
    return bytes;
}

std::unique_ptr<FileStream> Archive::OpenPackedFile(const ArchiveEntry& entry) const {
    // The sizes come from the archive, so a lack of memory is treated like a damaged file. In
    // background work the exception would otherwise come out of `FinishRead`.
    try {
        std::optional<std::vector<uint8_t>> bytes = Unpack(entry);
        return bytes ? std::make_unique<UnpackedFileStream>(std::move(*bytes)) : nullptr;
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

std::unique_ptr<FileStream> Archive::OpenFile(const ArchiveEntry& entry, const StreamOptions& options) const {
    // Waits for the image if it is still being filled. If that failed, no file of this archive can
    // be opened.
    if (imageFilled.valid() && !imageFilled.get()) return nullptr;
    if (entry.IsPacked()) {
        if (!options.asynchronous) return OpenPackedFile(entry);
        // The shared pointer keeps the archive alive during the work, and with it the entry, which
        // is passed by reference.
        return std::make_unique<PendingFileStream>(
            std::async(InBackground, &Archive::OpenPackedFile, shared_from_this(), std::cref(entry)),
            entry.size);
    }
    if (!IsInMemory() || header.scrambled)
        return WithReadAhead(std::make_unique<ArchivedFileStream>(shared_from_this(), entry), options);
    // The view costs no copy; the shared pointer given with it keeps the image in memory as long
    // as the stream.
    return std::make_unique<UnpackedFileStream>(
        entry.size ? image.subspan(size_t(entry.position), size_t(entry.size)) : image.first(0),
        shared_from_this());
}

} // namespace ReRuv
