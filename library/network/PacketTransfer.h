// Packets over a socket: four bytes of length, the lowest first, and then that many bytes. Each direction has
// a ring and goes on where the socket last stopped it.
#pragma once

#include "library/core/RingBuffer.h"
#include "platform/net/Socket.h"

namespace ReRuv {

inline constexpr int32_t LargestPacket = 64 << 20; // a peer that announces more counts as faulty

class PacketReceiver {
public:
    // Reads what has arrived, but begins no further packet while the ring holds `LargestPacket` bytes. -1 for
    // a length that can't be stored; nothing more can be read from the connection then.
    int Receive(Platform::Socket& socket);

    // The number of bytes in the ring that belong to complete packets.
    size_t CompleteBytes() const { return ring.Stored() - size_t(packetSize - remaining); }

    RingBuffer ring; // the packets without their lengths; its reader takes at most the complete bytes

private:
    bool ReceiveBody(Platform::Socket& socket);

    int32_t packetSize = 0, remaining = 0; // of the incomplete packet
};

class PacketSender {
public:
    void Send(Platform::Socket& socket); // everything in the ring when a packet begins becomes that packet
    bool HasWork() const { return ring.Stored() > 0; }

    RingBuffer ring;

private:
    bool SendBody(Platform::Socket& socket);

    std::array<uint8_t, 4> header{};
    size_t headerPending = 0, remaining = 0;
};

} // namespace ReRuv
