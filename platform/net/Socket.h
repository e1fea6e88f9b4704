// One end of a TCP connection, or a socket that waits for some. No call blocks.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

namespace Platform {

struct PeerAddress {
    bool isIPv6 = false;
    std::array<uint8_t, 16> bytes{}; // in network order; IPv4 fills the first four
    uint16_t port = 0;               // in network order too
};

class Socket {
public:
    explicit Socket(int systemNumber = -1); // takes the system's socket over, and closes it in the end
    Socket(Socket&& other) noexcept;
    Socket& operator=(Socket&& other) noexcept;
    ~Socket();

    int Number() const { return number; }

    std::optional<Socket> Accept();
    std::optional<PeerAddress> Peer() const; // nothing while it is not connected

    // Bytes moved: 0 when none can be now, also at the end of the connection and after an error.
    size_t Receive(std::span<uint8_t> out, bool peek = false);
    size_t Send(std::span<const uint8_t> bytes);

    struct Readiness {
        bool readable = false; // or a connection waits
        bool writable = false;
        bool closed = false; // the peer sends no more, or the connection failed
    };
    Readiness Poll() const;

private:
    int number;
};

int LastSocketError(); // of this thread, as the system numbers them

} // namespace Platform
