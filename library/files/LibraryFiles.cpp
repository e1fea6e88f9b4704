/*
 * Reads whole files and finds file sizes, looking in folders and archives in the same order as
 * `OpenFileStream`.
 */
#include "library/files/LibraryFiles.h"

#include "library/files/Archives.h"
#include "library/files/FileStream.h"
#include "library/files/archive/Archive.h"
#include "platform/system/Files.h"

namespace ReRuv {

std::optional<std::vector<uint8_t>> ReadLibraryFile(std::string_view path) {
    const std::unique_ptr<FileStream> stream = OpenFileStream(path);
    if (!stream) return std::nullopt;
    // Asked before the bytes are taken, since a memory stream that gives its buffer away has size
    // 0 afterwards.
    const int64_t size = stream->Size();
    std::vector<uint8_t> bytes = std::move(*stream).TakeRest();
    // An error shows as too few bytes, while an empty file passes with 0 of 0.
    if (std::ssize(bytes) != size) return std::nullopt;
    return bytes;
}

int64_t GetFileSizeByPath(std::string_view path) {
    const auto plainSize = [&]() -> int64_t {
        const std::optional<Platform::FileInfo> info = Platform::GetFileInfo(path);
        // A folder counts as no file.
        return info && !info->isFolder ? info->size : -1;
    };
    if (IsPlainFileFirst())
        if (const int64_t size = plainSize(); size >= 0) return size;
    const ArchivePlace place = MapPathToArchive(path);
    const ArchiveEntry* entry = place.archive ? place.archive->Table().FindFile(place.path) : nullptr;
    return entry ? int64_t(entry->size) : plainSize();
}

} // namespace ReRuv
