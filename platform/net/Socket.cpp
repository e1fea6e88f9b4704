/*
 * Gives a system socket one owner and makes its calls return at once instead of waiting. The
 * constructor switches the descriptor to non-blocking mode, and sockets from Accept pass through
 * it too. Failed transfers come back as 0 bytes, so a caller tells a quiet connection from a
 * broken one with Poll or LastSocketError.
 */
#include "platform/net/Socket.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace Platform {

Socket::Socket(int systemNumber) : number(systemNumber) {
    if (number >= 0) fcntl(number, F_SETFL, fcntl(number, F_GETFL) | O_NONBLOCK);
}

Socket::Socket(Socket&& other) noexcept : number(std::exchange(other.number, -1)) {}

Socket& Socket::operator=(Socket&& other) noexcept {
    // The old descriptor ends up in the other socket, whose destructor closes it.
    std::swap(number, other.number);
    return *this;
}

Socket::~Socket() {
    if (number >= 0) close(number);
}

std::optional<Socket> Socket::Accept() {
    const int accepted = accept4(number, nullptr, nullptr, SOCK_CLOEXEC);
    return accepted >= 0 ? std::optional(Socket(accepted)) : std::nullopt;
}

std::optional<PeerAddress> Socket::Peer() const {
    union {
        sockaddr any;
        sockaddr_in four;
        sockaddr_in6 six;
    } address{};
    socklen_t size = sizeof address;
    if (getpeername(number, &address.any, &size) != 0) return std::nullopt;
    PeerAddress peer{.isIPv6 = address.any.sa_family == AF_INET6};
    if (peer.isIPv6)
        std::memcpy(peer.bytes.data(), &address.six.sin6_addr, sizeof address.six.sin6_addr);
    else
        std::memcpy(peer.bytes.data(), &address.four.sin_addr, sizeof address.four.sin_addr);
    peer.port = peer.isIPv6 ? address.six.sin6_port : address.four.sin_port;
    return peer;
}

size_t Socket::Receive(std::span<uint8_t> out, bool peek) {
    // recv gives -1 on failure, which would become a huge size_t if it weren't raised to 0 first.
    return size_t(std::max<ssize_t>(recv(number, out.data(), out.size(), peek ? MSG_PEEK : 0), 0));
}

size_t Socket::Send(std::span<const uint8_t> bytes) {
    // Without MSG_NOSIGNAL, sending on a closed connection would raise SIGPIPE, which ends the
    // process by default.
    return size_t(std::max<ssize_t>(send(number, bytes.data(), bytes.size(), MSG_NOSIGNAL), 0));
}

Socket::Readiness Socket::Poll() const {
    pollfd asked{.fd = number, .events = POLLIN | POLLOUT | POLLRDHUP};
    if (poll(&asked, 1, 0) <= 0) return {};
    // poll reports POLLHUP and POLLERR unasked, so they are missing from the events above.
    return {.readable = bool(asked.revents & POLLIN),
            .writable = bool(asked.revents & POLLOUT),
            .closed = bool(asked.revents & (POLLRDHUP | POLLHUP | POLLERR))};
}

int LastSocketError() { return errno; }

} // namespace Platform
