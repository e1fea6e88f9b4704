// Reads a zip archive, also one with 64-bit sizes. It writes nothing and doesn't check names.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct zip;

namespace Platform {

class File;

class ZipReader {
public:
    struct Entry {
        std::string name;  // UTF-8 with "/"; a folder has one at its end
        uint64_t size = 0; // unpacked; `Read` never gives more
    };
    using Sink = std::function<bool(std::span<const uint8_t>)>;

    // Nothing when the file is no archive. `codePage`: of names that are not UTF-8.
    static std::optional<ZipReader> Open(const File& file, int codePage);

    const std::vector<Entry>& Entries() const { return entries; }

    // Hands the bytes of an entry to the sink, piece by piece. False when the bytes are damaged or the sink
    // gives false.
    bool Read(size_t entry, const Sink& sink);

private:
    struct Closer {
        void operator()(zip* archive) const;
    };
    std::unique_ptr<zip, Closer> archive;
    std::vector<Entry> entries;
};

} // namespace Platform
