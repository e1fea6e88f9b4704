/*
 * Keeps open streams in a handle table and reads from them by handle. Opening hands the work to
 * the loader, which stores the finished stream in the record. A read finds the record and goes to
 * its stream directly or, in the asynchronous-load mode, as queued work.
 */
#include "library/files/FileHandles.h"

#include "library/core/Log.h"
#include "library/core/loading/LoadIntoHandle.h"
#include "library/files/FileStream.h"
#include "library/files/FullPath.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int MaximumFileHandles = 32768;

struct FileHandleRecord : HandleRecord {
    std::unique_ptr<FileStream> stream;

    void Dump() const override {
        LogFormat("Handle:0x%08x Type:Normal    FileSize:%lld CurrentPos:%lld", handle, stream->Size(),
                  stream->Tell());
    }
};

HandleTable<FileHandleRecord>& FileHandles() {
    static HandleTable<FileHandleRecord> handles;
    return handles;
}

} // namespace

int InitFileAccess() {
    // A second call changes nothing, so `OpenFileHandle` can call this each time and ignore the
    // result.
    if (FileHandles().IsRegistered()) return -1;
    LogText("ファイルアクセス処理の初期化...");
    FileHandles().Register({HandleType::File, MaximumFileHandles, "File"});
    LogText("成功\n");
    return 0;
}

int EndFileAccess() { return FileHandles().Unregister(); }

int OpenFileHandle(std::string_view path, bool asynchronousRead) {
    InitFileAccess();
    const StreamOptions options{.asynchronous = asynchronousRead};
    // The path is made absolute and copied into the work now, because the work may run after the
    // caller's text is gone or the current folder has changed.
    const int handle = LoadIntoHandle(
        FileHandles(), [path = BuildFullPath(path), options] { return OpenFileStream(path, options); },
        [](FileHandleRecord& record, std::unique_ptr<FileStream> stream) {
            record.stream = std::move(stream);
            return 0;
        });
    // Negative error codes become 0, the value for "no file".
    return std::max(handle, 0);
}

int64_t ReadFileHandle(std::span<uint8_t> out, int handle) {
    const FileHandleRecord* record = FileHandles().Find(handle);
    if (!record) return -1;
    FileStream* stream = record->stream.get(); // stays valid: a deletion waits for the read
    if (!IsAsyncLoadMode()) return int64_t(stream->Read(out));
    // `FinishRead` is needed for streams with a thread of their own, whose `Read` only announces a
    // length.
    return LoadIntoExistingHandle(
        FileHandles(), handle,
        [stream, out] { return stream->Read(out) == out.size() && stream->FinishRead(); },
        [](FileHandleRecord&, bool) { return 0; });
}

int FinishFileHandleRead(int handle) {
    const FileHandleRecord* record = FileHandles().Find(handle);
    return record && record->stream->FinishRead() ? 0 : -1;
}

} // namespace ReRuv
