#include "library/files/LibraryFiles.h"

#include "library/core/HandleTable.h"
#include "library/files/FileStream.h"
#include "platform/Files.h"

namespace ReRuv {
namespace {

struct FileHandleRecord : HandleRecord {
    std::unique_ptr<FileStream> stream;
};

HandleTable<FileHandleRecord>& FileHandles() {
    static HandleTable<FileHandleRecord> handles;
    if (!handles.IsRegistered()) handles.Register({HandleType::File, 32768, "File"});
    return handles;
}

} // namespace

std::optional<std::vector<uint8_t>> ReadLibraryFile(std::string_view path) {
    const std::unique_ptr<FileStream> stream = OpenFileStream(path);
    if (!stream) return std::nullopt;
    return stream->ReadRest();
}

int64_t GetFileSizeByPath(std::string_view path) {
    const std::unique_ptr<FileStream> stream = OpenFileStream(path);
    return stream ? stream->Size() : -1;
}

std::vector<DirEntryInfo> FindDirEntries(std::string_view pattern) {
    const size_t separator = pattern.find_last_of("/\\");
    const std::string_view folder =
        separator == std::string_view::npos ? "." : pattern.substr(0, separator + 1);
    std::vector<DirEntryInfo> found;
    for (Platform::FileInfo& info : Platform::ListFolder(folder, pattern.substr(separator + 1)))
        found.push_back({std::move(info.name), info.isFolder, info.size, ToLocalDateTime(info.createdTime),
                         ToLocalDateTime(info.changedTime)});
    return found;
}

int OpenFileHandle(std::string_view path) {
    std::unique_ptr<FileStream> stream = OpenFileStream(path);
    if (!stream) return 0;
    const int handle = FileHandles().Create();
    FileHandleRecord* record = FileHandles().Find(handle);
    if (!record) return 0;
    record->stream = std::move(stream);
    return handle;
}

int64_t ReadFileHandle(std::span<uint8_t> out, int handle) {
    FileHandleRecord* record = FileHandles().Find(handle);
    return record && record->stream ? int64_t(record->stream->Read(out)) : -1;
}

} // namespace ReRuv
