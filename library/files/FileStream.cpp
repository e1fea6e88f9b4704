#include "library/files/FileStream.h"

#include "library/core/Log.h"
#include "library/files/Archives.h"
#include "library/files/MemoryStream.h"
#include "library/files/archive/Archive.h"
#include "platform/system/Files.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

constexpr long MaximumOpenFiles = 32768;

class PlainFileStream : public FileStream {
public:
    explicit PlainFileStream(Platform::File&& opened)
        : file(std::move(opened)), size(std::max<int64_t>(file.Size(), 0)) {}

    size_t Read(std::span<uint8_t> out) override {
        const size_t wanted = size_t(std::min<int64_t>(int64_t(out.size()), size - position));
        const int64_t got = std::max<int64_t>(file.ReadAt(position, out.first(wanted)), 0);
        position += got;
        return size_t(got);
    }
    void Seek(int64_t target) override { position = std::clamp<int64_t>(target, 0, size); }
    int64_t Position() const override { return position; }
    int64_t Size() const override { return size; }

private:
    Platform::File file;
    int64_t size;
    int64_t position = 0;
};

std::unique_ptr<FileStream> OpenPlainFile(std::string_view path) {
    std::optional<Platform::File> file = Platform::File::Open(path, Platform::File::Mode::Read);
    return file ? std::make_unique<PlainFileStream>(std::move(*file)) : nullptr;
}

std::unique_ptr<FileStream> OpenArchivedFile(std::string_view path) {
    const ArchivePlace place = MapPathToArchive(path);
    const ArchiveEntry* entry = place.archive ? place.archive->Table().FindFile(place.path) : nullptr;
    return entry ? place.archive->OpenFile(*entry) : nullptr;
}

} // namespace

std::vector<uint8_t> FileStream::ReadRest() {
    std::vector<uint8_t> bytes(size_t(Size() - Position()));
    bytes.resize(Read(bytes));
    return bytes;
}

std::unique_ptr<FileStream> OpenFileStream(std::string_view path) {
    static const auto openFiles = std::make_shared<int>();
    if (openFiles.use_count() > MaximumOpenFiles) {
        LogText("同時に開けるファイルの数が限界を超えました\n");
        return nullptr;
    }
    const bool plainFirst = IsPlainFileFirst();
    std::unique_ptr<FileStream> stream = plainFirst ? OpenPlainFile(path) : OpenArchivedFile(path);
    if (!stream) stream = plainFirst ? OpenArchivedFile(path) : OpenPlainFile(path);
    if (stream) stream->openFile = openFiles;
    return stream;
}

std::unique_ptr<FileStream> OpenMemoryStream(std::span<const uint8_t> bytes) {
    return std::make_unique<MemoryStream>(bytes);
}

std::unique_ptr<FileStream> OpenMemoryStream(std::vector<uint8_t>&& bytes) {
    return std::make_unique<MemoryStream>(std::move(bytes));
}

size_t MemoryStream::Read(std::span<uint8_t> out) {
    const size_t count = std::min(out.size(), bytes.size() - position);
    if (count) std::memcpy(out.data(), bytes.data() + position, count);
    position += count;
    return count;
}

void MemoryStream::Seek(int64_t target) { position = size_t(std::clamp<int64_t>(target, 0, Size())); }

} // namespace ReRuv
