// What loaders of images and sounds read from: a file of a folder or of an archive, or bytes in memory.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

// Either gives the stream a thread of its own.
struct StreamOptions {
    bool useCache = false;     // it reads 128 KiB ahead while it is idle
    bool asynchronous = false; // `Read` gives its length at once; `out` is the stream's until it is idle
};

class FileStream {
public:
    virtual ~FileStream() = default;

    // Bytes read: fewer than asked only at the end, 0 there and after an error.
    virtual size_t Read(std::span<uint8_t> out) = 0;
    virtual void Seek(int64_t position) = 0; // from the start; held inside the file
    virtual int64_t Tell() const = 0;
    virtual int64_t Size() const = 0;
    virtual bool IsInArchive() const { return false; }
    // All bytes when they lie in memory anyway, else empty; valid as long as the stream.
    virtual std::span<const uint8_t> Memory() const { return {}; }

    bool Eof() const { return Tell() >= Size(); }

    virtual bool IsIdle() const { return true; } // no asynchronous read is under way
    // Waits until it is; false when fewer bytes came than announced.
    virtual bool FinishRead() { return true; }

    // From the position on: all of it, or nothing after an error and when it is too much to hold.
    std::vector<uint8_t> ReadRest();
    virtual std::vector<uint8_t> TakeRest() && { return ReadRest(); } // may spare the copy

private:
    friend std::unique_ptr<FileStream> OpenFileStream(std::string_view path, const StreamOptions& options);
    std::shared_ptr<const void> openFile; // counts them
};

// Null when there is no such file.
std::unique_ptr<FileStream> OpenFileStream(std::string_view path, const StreamOptions& options = {});

std::unique_ptr<FileStream> CreateMemoryStream(std::span<const uint8_t> bytes); // the caller keeps the bytes
std::unique_ptr<FileStream> CreateMemoryStream(std::vector<uint8_t>&& bytes);

} // namespace ReRuv
