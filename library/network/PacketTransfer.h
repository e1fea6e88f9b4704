// Packets over a socket: four bytes of length, the lowest first, and then that many bytes. Each direction has
// a ring and goes on where the socket last stopped it.
#pragma once

#include "library/core/RingBuffer.h"
#include "platform/net/Socket.h"

namespace ReRuv {

inline constexpr int32_t LargestPacket = 64 << 20; // a peer that announces more is not believed

class PacketReceiver {
public:
    // Takes what has arrived; while the ring holds `LargestPacket` bytes, no further packet. -1 for a length
    // that can't be stored: the stream is lost then.
    int Receive(Platform::Socket& socket);

    // Those of whole packets.
    size_t CompleteBytes() const { return ring.Stored() - size_t(packetSize - remaining); }

    RingBuffer ring; // the packets without their lengths; its reader takes at most the complete bytes

private:
    bool ReceiveBody(Platform::Socket& socket);

    int32_t packetSize = 0, remaining = 0; // of a packet that is not whole yet
};

class PacketSender {
public:
    void Send(Platform::Socket& socket); // all that the ring holds when a packet begins is that packet
    bool HasWork() const { return ring.Stored() > 0; }

    RingBuffer ring;

private:
    bool SendBody(Platform::Socket& socket);

    std::array<uint8_t, 4> header{};
    size_t headerPending = 0, remaining = 0;
};

} // namespace ReRuv
