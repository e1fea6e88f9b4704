// A file or folder as the system knows it once it is open. For the sources of this layer.
#pragma once

#include <sys/types.h>
#include <unistd.h>

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Platform {

struct Place;

constexpr mode_t ReadAndWriteBits = 0666, ExecuteBits = 0111;
constexpr std::string_view PendingSuffix = ".tarnel-new"; // of a file that is about to take its place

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
    operator int() const { return number; } // the system answers -1 with an error, so nobody needs to ask
    int Release() { return std::exchange(number, -1); }

private:
    int number;
};

// What lies at a place; it fails when a link lies there or on the way.
Descriptor OpenPlace(const Place& place, int flags);
Descriptor OpenPath(std::string_view path, int flags); // the same for a path as in Files.h; to read only

std::vector<std::string> NamesIn(const Descriptor& folder); // without "." and ".."
bool BeginsAsProgram(std::span<const uint8_t> start);       // machine code or a script

} // namespace Platform
