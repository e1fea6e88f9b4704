// One packed archive. An open one never changes: any number of threads may read it. Its streams keep it open.
#pragma once

#include "library/core/memory/TrackedMemory.h"
#include "library/files/FileStream.h"
#include "library/files/archive/ArchiveKey.h"
#include "library/files/archive/ArchiveTable.h"
#include "platform/system/Files.h"

#include <future>
#include <memory>
#include <string>

namespace ReRuv {

class Archive : public std::enable_shared_from_this<Archive> {
public:
    // Null for a damaged archive, another format or the wrong key. An empty key string stands for the
    // format's own; it ends at a zero byte, and the first 63 count.
    static std::shared_ptr<const Archive> OpenFromFile(std::string_view path, std::string_view keyString);

    // With `asynchronous` only the table is read at once; files that are opened wait for the rest.
    static std::shared_ptr<const Archive> OpenIntoMemory(std::string_view path, std::string_view keyString,
                                                         bool asynchronous = false);

    // `OpenImage` copies the image. `OpenImageInPlace` reads it in place and never changes it; the image must
    // outlive the archive.
    static std::shared_ptr<const Archive> OpenImage(std::span<const uint8_t> image,
                                                    std::string_view keyString);
    static std::shared_ptr<const Archive> OpenImageInPlace(std::span<const uint8_t> image,
                                                           std::string_view keyString);

    const ArchiveTable& Table() const { return *table; }
    bool IsInMemory() const { return !image.empty(); }
    bool FinishPendingOpen() const; // false while it is still being read into memory; doesn't wait

    // Unpacks a packed file, in the background for an asynchronous stream. Null when its bytes are damaged;
    // an asynchronous stream then fails at its first read.
    std::unique_ptr<FileStream> OpenFile(const ArchiveEntry& entry, const StreamOptions& options = {}) const;

private:
    friend class ArchivedFileStream;

    static std::shared_ptr<Archive> OpenTable(std::string_view path, std::string_view keyString);
    static std::shared_ptr<Archive> OpenTable(std::span<const uint8_t> image, std::string_view keyString);
    bool ReadTable(std::string_view keyString);
    bool AllocateImage();
    bool FillImage();
    void UnscrambleImage();
    ArchiveKey KeyOf(const ArchiveEntry& entry) const;
    bool Read(uint64_t position, std::span<uint8_t> out) const;
    std::optional<std::vector<uint8_t>> Unpack(const ArchiveEntry& entry) const;
    std::unique_ptr<FileStream> OpenPackedFile(const ArchiveEntry& entry) const;

    std::optional<Platform::File> file;
    std::span<const uint8_t> image; // used when there is no `file`
    TrackedBytes ownImage;
    uint64_t size = 0;
    std::string keyString;
    ArchiveHeader header; // `scrambled` turns off once `ownImage` has been unscrambled
    std::optional<ArchiveTable> table;
    std::shared_future<bool> imageFilled; // last member: its thread ends before the others are destroyed
};

} // namespace ReRuv
