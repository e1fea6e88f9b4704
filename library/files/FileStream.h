// What loaders of images and sounds read from: a file of a folder or of an archive, or bytes in memory.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

// Each of these options gives the stream a thread of its own.
struct StreamOptions {
    bool useCache = false;     // the stream reads 128 KiB ahead while it is idle
    bool asynchronous = false; // `Read` returns at once; leave its `out` alone until the stream is idle
};

class FileStream {
public:
    virtual ~FileStream() = default;

    // Gives the number of bytes read: fewer than asked for only at the end of the file and after an error.
    virtual size_t Read(std::span<uint8_t> out) = 0;
    virtual void Seek(int64_t position) = 0; // from the start; limited to the size of the file
    virtual int64_t Tell() const = 0;
    virtual int64_t Size() const = 0;
    virtual bool IsInArchive() const { return false; }
    // The whole file if it lies in memory anyway, else empty; valid as long as the stream.
    virtual std::span<const uint8_t> Memory() const { return {}; }

    bool Eof() const { return Tell() >= Size(); }

    virtual bool IsIdle() const { return true; } // no asynchronous read is under way
    // Waits until the stream is idle; false when it read fewer bytes than `Read` announced.
    virtual bool FinishRead() { return true; }

    // The bytes from the current position to the end; empty after an error and when memory can't hold them.
    std::vector<uint8_t> ReadRest();
    virtual std::vector<uint8_t> TakeRest() && { return ReadRest(); } // may spare the copy

private:
    friend std::unique_ptr<FileStream> OpenFileStream(std::string_view path, const StreamOptions& options);
    std::shared_ptr<const void> openFile; // shared by all open files, which limits their number
};

// Null when there is no such file.
std::unique_ptr<FileStream> OpenFileStream(std::string_view path, const StreamOptions& options = {});

std::unique_ptr<FileStream> CreateMemoryStream(std::span<const uint8_t> bytes); // the caller keeps the bytes
std::unique_ptr<FileStream> CreateMemoryStream(std::vector<uint8_t>&& bytes);

} // namespace ReRuv
