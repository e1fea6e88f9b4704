#include "library/files/FileStream.h"

#include "platform/Files.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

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

class MemoryStream : public FileStream {
public:
    explicit MemoryStream(std::span<const uint8_t> given) : bytes(given) {}
    explicit MemoryStream(std::vector<uint8_t>&& given) : owned(std::move(given)), bytes(owned) {}

    size_t Read(std::span<uint8_t> out) override {
        const size_t count = std::min(out.size(), bytes.size() - position);
        if (count) std::memcpy(out.data(), bytes.data() + position, count);
        position += count;
        return count;
    }
    void Seek(int64_t target) override { position = size_t(std::clamp<int64_t>(target, 0, Size())); }
    int64_t Position() const override { return int64_t(position); }
    int64_t Size() const override { return int64_t(bytes.size()); }
    std::span<const uint8_t> Memory() const override { return bytes; }

private:
    std::vector<uint8_t> owned;
    std::span<const uint8_t> bytes;
    size_t position = 0;
};

} // namespace

std::vector<uint8_t> FileStream::ReadRest() {
    std::vector<uint8_t> bytes(size_t(Size() - Position()));
    bytes.resize(Read(bytes));
    return bytes;
}

std::unique_ptr<FileStream> OpenFileStream(std::string_view path) {
    std::optional<Platform::File> file = Platform::File::Open(path, Platform::File::Mode::Read);
    if (!file) return nullptr;
    return std::make_unique<PlainFileStream>(std::move(*file));
}

std::unique_ptr<FileStream> OpenMemoryStream(std::span<const uint8_t> bytes) {
    return std::make_unique<MemoryStream>(bytes);
}

std::unique_ptr<FileStream> OpenMemoryStream(std::vector<uint8_t>&& bytes) {
    return std::make_unique<MemoryStream>(std::move(bytes));
}

} // namespace ReRuv
