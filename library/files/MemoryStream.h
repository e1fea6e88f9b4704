// A file that lies in memory.
#pragma once

#include "library/files/FileStream.h"

namespace ReRuv {

class MemoryStream : public FileStream {
public:
    // `owner` keeps the bytes alive; without one the caller does.
    explicit MemoryStream(std::span<const uint8_t> given, std::shared_ptr<const void> owner = {})
        : keeper(std::move(owner)), bytes(given) {}
    explicit MemoryStream(std::vector<uint8_t>&& given) : owned(std::move(given)), bytes(owned) {}

    size_t Read(std::span<uint8_t> out) override;
    void Seek(int64_t target) override;
    int64_t Tell() const override { return int64_t(position); }
    int64_t Size() const override { return int64_t(bytes.size()); }
    std::span<const uint8_t> Memory() const override { return bytes; }
    std::vector<uint8_t> TakeRest() && override;

private:
    std::shared_ptr<const void> keeper;
    std::vector<uint8_t> owned;
    std::span<const uint8_t> bytes;
    size_t position = 0;
};

} // namespace ReRuv
