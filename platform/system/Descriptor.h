// Owns a file descriptor. Only the .cpp files of this layer include this.
#pragma once

#include <sys/types.h>
#include <unistd.h>

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Platform {

struct Place;

constexpr mode_t ReadAndWriteBits = 0666, ExecuteBits = 0111;
constexpr std::string_view PendingSuffix = ".tarnel-new"; // ends the names of files that are being written

class Descriptor {
public:
    explicit Descriptor(int opened = -1) : number(opened) {}
    Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept {
        std::swap(number, other.number);
        return *this;
    }
    ~Descriptor() {
        if (number >= 0) close(number);
    }

    explicit operator bool() const { return number >= 0; }
    operator int() const { return number; } // system calls refuse -1, so callers needn't check first
    int Release() { return std::exchange(number, -1); }

private:
    int number;
};

// Opens the file or folder at a place. Fails if it, or a folder on the way, is a link.
Descriptor OpenPlace(const Place& place, int flags);
// Opens a path as in Files.h, for reading only. Follows links, but not out of the held folders of Places.h.
Descriptor OpenPath(std::string_view path, int flags);

std::vector<std::string> NamesIn(const Descriptor& folder); // without "." and ".."

} // namespace Platform
