// One packed archive. An open one never changes: any number of threads may read it. Its streams keep it open.
#pragma once

#include "library/files/FileStream.h"
#include "library/files/archive/ArchiveKey.h"
#include "library/files/archive/ArchiveTable.h"
#include "platform/system/Files.h"

#include <memory>
#include <string>

namespace ReRuv {

class Archive : public std::enable_shared_from_this<Archive> {
public:
    // Null for a damaged archive, another format or the wrong key. An empty key string stands for the
    // format's own; it ends at a zero byte, and the first 63 count.
    static std::shared_ptr<const Archive> Open(std::string_view path, std::string_view keyString);
    static std::shared_ptr<const Archive> OpenIntoMemory(std::string_view path, std::string_view keyString);
    static std::shared_ptr<const Archive> OpenImage(std::vector<uint8_t> image, std::string_view keyString);

    const ArchiveTable& Table() const { return *table; }
    bool IsInMemory() const { return !file; }

    // A packed file is unpacked here. Null when its bytes are damaged.
    std::unique_ptr<FileStream> OpenFile(const ArchiveEntry& entry) const;

private:
    friend class ArchivedFileStream;

    static std::shared_ptr<const Archive> Open(std::shared_ptr<Archive> archive, std::string_view keyString);
    bool ReadTable();
    void UnscrambleImage();
    ArchiveKey KeyOf(const ArchiveEntry& entry) const;
    bool Read(uint64_t position, std::span<uint8_t> out) const;
    std::optional<std::vector<uint8_t>> Unpack(const ArchiveEntry& entry) const;

    std::optional<Platform::File> file;
    std::vector<uint8_t> image; // when there is no file; its files are not scrambled any more
    uint64_t size = 0;
    std::string keyString;
    ArchiveHeader header;
    std::optional<ArchiveTable> table;
};

} // namespace ReRuv
