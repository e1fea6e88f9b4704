/*
 * Opens files by path from folders and archives. `OpenFileStream` tries both places in the order
 * that `IsPlainFileFirst` gives, the second only if the first has no stream to offer. Plain files
 * get a stream that keeps its own position, wrapped in a read-ahead thread if the options ask for
 * it; archived files are opened by their archive.
 */
#include "library/files/FileStream.h"

#include "library/core/Log.h"
#include "library/files/Archives.h"
#include "library/files/ReadAheadStream.h"
#include "library/files/archive/Archive.h"
#include "platform/system/Files.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr long MaximumOpenFiles = 32768;

class PlainFileStream : public FileStream {
public:
    explicit PlainFileStream(Platform::File&& opened)
        : file(std::move(opened)), size(std::max<int64_t>(file.Size(), 0)) {}

    size_t Read(std::span<uint8_t> out) override {
        // `position` stays between 0 and `size`, so the difference can't be negative. The size is
        // the one found at opening: bytes added to the file later aren't read.
        const size_t wanted = size_t(std::min<int64_t>(int64_t(out.size()), size - position));
        // An error counts as 0 bytes and leaves the position alone.
        const int64_t got = std::max<int64_t>(file.ReadAt(position, out.first(wanted)), 0);
        position += got;
        return size_t(got);
    }
    void Seek(int64_t target) override { position = std::clamp<int64_t>(target, 0, size); }
    int64_t Tell() const override { return position; }
    int64_t Size() const override { return size; }

private:
    // Must stay before `size`, which is initialised by asking this file.
    Platform::File file;
    int64_t size;
    int64_t position = 0;
};

std::unique_ptr<FileStream> OpenPlainFile(std::string_view path, const StreamOptions& options) {
    std::optional<Platform::File> file = Platform::File::Open(path, Platform::File::Mode::Read);
    return file ? WithReadAhead(std::make_unique<PlainFileStream>(std::move(*file)), options) : nullptr;
}

std::unique_ptr<FileStream> OpenArchivedFile(std::string_view path, const StreamOptions& options) {
    const ArchivePlace place = MapPathToArchive(path);
    const ArchiveEntry* entry = place.archive ? place.archive->Table().FindFile(place.path) : nullptr;
    return entry ? place.archive->OpenFile(*entry, options) : nullptr;
}

} // namespace

std::vector<uint8_t> FileStream::ReadRest() {
    std::optional<std::vector<uint8_t>> bytes = Platform::MakeFileBuffer(Size() - Tell());
    // An asynchronous `Read` gives its count before the bytes are there, so `FinishRead` must
    // confirm them.
    if (!bytes || Read(*bytes) != bytes->size() || !FinishRead()) return {};
    return std::move(*bytes);
}

std::unique_ptr<FileStream> OpenFileStream(std::string_view path, const StreamOptions& options) {
    // The use count serves as the counter. This pointer is one use itself, so a count of 32769
    // means that 32768 streams are open. A stream gives its share back when it is destroyed.
    static const auto openFiles = std::make_shared<int>();
    if (openFiles.use_count() > MaximumOpenFiles) {
        LogText("同時に開けるファイルの数が限界を超えました\n");
        return nullptr;
    }
    const bool plainFirst = IsPlainFileFirst();
    std::unique_ptr<FileStream> stream =
        plainFirst ? OpenPlainFile(path, options) : OpenArchivedFile(path, options);
    if (!stream) stream = plainFirst ? OpenArchivedFile(path, options) : OpenPlainFile(path, options);
    if (stream) stream->openFile = openFiles;
    return stream;
}

} // namespace ReRuv
