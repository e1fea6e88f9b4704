#include "library/network/PacketTransfer.h"

#include "library/core/Log.h"

#include <algorithm>
#include <bit>

namespace ReRuv {
namespace {

static_assert(std::endian::native == std::endian::little);
using Header = std::array<uint8_t, sizeof(int32_t)>;
using Chunk = std::array<uint8_t, 16384>;

constexpr int MostPacketsAtOnce = 4096; // a peer that never pauses must not keep the caller

} // namespace

int PacketReceiver::Receive(Platform::Socket& socket) {
    for (int packets = 0; ReceiveBody(socket) && packets < MostPacketsAtOnce && ring.Stored() < LargestPacket;
         ++packets) {
        Header header;
        if (socket.Receive(header, true) < header.size()) break; // an incomplete length stays in the socket
        socket.Receive(header);
        const int32_t length = std::bit_cast<int32_t>(header);
        if (length < 0 || length > LargestPacket || ring.Reserve(size_t(length)) != 0) {
            LogFormat("受信データを保存するリングバッファのリサイズに失敗しました(データサイズ %d byte)",
                      length);
            return -1;
        }
        packetSize = remaining = length;
    }
    return 0;
}

// Receives the rest of a packet. True when no packet is incomplete any more.
bool PacketReceiver::ReceiveBody(Platform::Socket& socket) {
    for (Chunk chunk; remaining > 0;) {
        const size_t count =
            socket.Receive(std::span(chunk).first(std::min(chunk.size(), size_t(remaining))));
        if (count == 0) return false;
        ring.Write(std::span(chunk).first(count));
        remaining -= int32_t(count);
    }
    packetSize = 0;
    return true;
}

void PacketSender::Send(Platform::Socket& socket) {
    while (HasWork()) {
        if (remaining == 0) {
            remaining = std::min<size_t>(ring.Stored(), LargestPacket);
            header = std::bit_cast<Header>(int32_t(remaining));
            headerPending = header.size();
        }
        if (headerPending > 0) headerPending -= socket.Send(std::span(header).last(headerPending));
        if (headerPending > 0 || !SendBody(socket)) return;
    }
}

// Sends the rest of a packet. True when all of it is sent.
bool PacketSender::SendBody(Platform::Socket& socket) {
    for (Chunk chunk; remaining > 0;) {
        const std::span next = std::span(chunk).first(std::min(chunk.size(), remaining));
        ring.Read(next, true);
        const size_t count = socket.Send(next);
        if (count == 0) return false;
        ring.Skip(count);
        remaining -= count;
    }
    return true;
}

} // namespace ReRuv
