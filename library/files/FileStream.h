// What loaders of images and sounds read from: a file of a folder or of an archive, or bytes in memory.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

class FileStream {
public:
    virtual ~FileStream() = default;

    // Bytes read: fewer than asked only at the end, 0 there and after an error.
    virtual size_t Read(std::span<uint8_t> out) = 0;
    virtual void Seek(int64_t position) = 0; // from the start; held inside the file
    virtual int64_t Position() const = 0;
    virtual int64_t Size() const = 0;
    virtual bool IsInArchive() const { return false; }
    // All bytes when they lie in memory anyway, else empty; valid as long as the stream.
    virtual std::span<const uint8_t> Memory() const { return {}; }

    std::vector<uint8_t> ReadRest(); // from the position on

private:
    friend std::unique_ptr<FileStream> OpenFileStream(std::string_view path);
    std::shared_ptr<const void> openFile; // counts them
};

std::unique_ptr<FileStream> OpenFileStream(std::string_view path); // null when there is no such file

std::unique_ptr<FileStream> OpenMemoryStream(std::span<const uint8_t> bytes); // the caller keeps the bytes
std::unique_ptr<FileStream> OpenMemoryStream(std::vector<uint8_t>&& bytes);

} // namespace ReRuv
