#include "library/files/LibraryFiles.h"

#include "library/core/HandleTable.h"
#include "library/core/Log.h"
#include "library/files/Archives.h"
#include "library/files/FileStream.h"
#include "library/files/archive/Archive.h"
#include "library/text/CharStrings.h"
#include "platform/system/Files.h"

#include <algorithm>

namespace ReRuv {
namespace {

struct FileHandleRecord : HandleRecord {
    std::unique_ptr<FileStream> stream;
};

HandleTable<FileHandleRecord>& FileHandles() {
    static HandleTable<FileHandleRecord> handles;
    return handles;
}

constexpr int MaximumFileHandles = 32768;

// In upper case, one number a character.
std::u32string Letters(std::string_view text) {
    const std::vector<uint32_t> codes = DecodeStringToCodes(StrUpperByCode(Utf8, text), Utf8);
    return {codes.begin(), codes.end()};
}

// "?" stands for any character; "*" reaches to the first place of the character after it, never further.
bool MatchesInArchive(std::u32string_view name, std::u32string_view pattern) {
    while (!pattern.empty()) {
        if (pattern[0] == U'*') {
            pattern.remove_prefix(std::min(pattern.find_first_not_of(U'*'), pattern.size()));
            if (pattern.empty()) return true;
            if (pattern[0] != U'?') name.remove_prefix(std::min(name.find(pattern[0]), name.size()));
        }
        if (name.empty() || (pattern[0] != U'?' && pattern[0] != name[0])) return false;
        name.remove_prefix(1);
        pattern.remove_prefix(1);
    }
    return name.empty();
}

std::vector<DirEntryInfo> FindInArchive(const Archive& archive, std::string_view path) {
    const size_t nameStart = path.rfind('/') + 1;
    const ArchiveTable& table = archive.Table();
    const ArchiveEntry* folder = table.FindFolder(path.substr(0, nameStart));
    if (!folder) return {};
    const std::u32string pattern = Letters(path.substr(nameStart));
    std::vector<DirEntryInfo> found;
    for (const ArchiveEntry& entry : table.Children(*folder)) {
        std::string name = table.NameOf(entry);
        if (!MatchesInArchive(Letters(name), pattern)) continue;
        found.push_back({std::move(name), entry.isFolder, int64_t(entry.size),
                         ToLocalDateTime(entry.createdTime), ToLocalDateTime(entry.changedTime)});
    }
    std::ranges::sort(found, {}, [](const DirEntryInfo& info) { return StrUpperByCode(Utf8, info.name); });
    return found;
}

} // namespace

std::optional<std::vector<uint8_t>> ReadLibraryFile(std::string_view path) {
    const std::unique_ptr<FileStream> stream = OpenFileStream(path);
    if (!stream) return std::nullopt;
    return stream->ReadRest();
}

int64_t GetFileSizeByPath(std::string_view path) {
    const auto plainSize = [&]() -> int64_t {
        const std::optional<Platform::FileInfo> info = Platform::GetFileInfo(path);
        return info && !info->isFolder ? info->size : -1;
    };
    if (IsPlainFileFirst())
        if (const int64_t size = plainSize(); size >= 0) return size;
    const ArchivePlace place = MapPathToArchive(path);
    const ArchiveEntry* entry = place.archive ? place.archive->Table().FindFile(place.path) : nullptr;
    return entry ? int64_t(entry->size) : plainSize();
}

std::vector<DirEntryInfo> FindDirEntries(std::string_view pattern) {
    if (const ArchivePlace place = MapPathToArchive(pattern); place.archive)
        return FindInArchive(*place.archive, place.path);
    const size_t separator = pattern.find_last_of("/\\");
    const std::string_view folder =
        separator == std::string_view::npos ? "." : pattern.substr(0, separator + 1);
    std::vector<DirEntryInfo> found;
    for (Platform::FileInfo& info : Platform::ListFolder(folder, pattern.substr(separator + 1)))
        found.push_back({std::move(info.name), info.isFolder, info.size, ToLocalDateTime(info.createdTime),
                         ToLocalDateTime(info.changedTime)});
    return found;
}

int InitFileAccess() {
    if (FileHandles().IsRegistered()) return -1;
    LogText("ファイルアクセス処理の初期化...");
    FileHandles().Register({HandleType::File, MaximumFileHandles, "File"});
    LogText("成功\n");
    return 0;
}

int EndFileAccess() { return FileHandles().Unregister(); }

int OpenFileHandle(std::string_view path) {
    InitFileAccess();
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
