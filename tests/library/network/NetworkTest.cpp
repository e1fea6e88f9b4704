// The socket layer against a peer on the loopback address.
#include "library/network/Network.h"
#include "library/core/WindowListeners.h"
#include "platform/desktop/WindowEvents.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <chrono>
#include <thread>

namespace ReRuv {
namespace {

using Bytes = std::vector<uint8_t>;

// The period of 251 does not divide the usual block sizes, so a block that lands in the wrong
// place changes the bytes.
Bytes Pattern(size_t size) {
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i) bytes[i] = uint8_t(i % 251);
    return bytes;
}

// The length that goes before each packet, lowest byte first: 700 becomes BC 02 00 00.
Bytes Length(int32_t length) {
    return {uint8_t(length), uint8_t(length >> 8), uint8_t(length >> 16), uint8_t(length >> 24)};
}

// Every test begins with a listening socket and one accepted connection in the handle table. peer
// is the far end, used directly, and handle names the near end.
class Network : public testing::Test {
protected:
    Network() {
        const int listening = socket(AF_INET, SOCK_STREAM, 0);
        // The port in address is still 0, so the system picks a free one. getsockname writes it
        // back for Dial to use.
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(listening, Address(), size) | listen(listening, 4) |
                      getsockname(listening, Address(), &size),
                  0);
        listener = AddNetworkSocket(Platform::Socket(listening), SocketRole::Listening);
        Connect();
    }
    ~Network() override { EXPECT_EQ(EndNetworkSystem(), 0); }

    sockaddr* Address() { return reinterpret_cast<sockaddr*>(&address); }
    Platform::Socket Dial() {
        Platform::Socket dialed(socket(AF_INET, SOCK_STREAM, 0));
        connect(dialed.Number(), Address(), sizeof address);
        return dialed;
    }
    void Connect() {
        const int before = NetworkHandles().Count();
        peer = Dial();
        ASSERT_TRUE(StepUntil([&] { return NetworkHandles().Count() > before; }));
        handle = -1;
        // Keeps the first record visited, which relies on ForEach giving the newest first.
        NetworkHandles().ForEach(
            [&](NetworkHandleRecord& newest) { handle = handle == -1 ? newest.handle : handle; });
    }

    // The condition is tried after at least one round of processing. With 30,000 sleeps of 1 ms, a
    // failure takes half a minute or more.
    template <class Condition>
    static bool StepUntil(Condition condition) {
        for (int step = 0; step < 30'000; ++step) {
            ProcessNetworkMessages(1);
            if (condition()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }

    NetworkHandleRecord& Connection() { return *NetworkHandles().Find(handle); }
    void Send(const Bytes& bytes) { ASSERT_EQ(peer.Send(bytes), bytes.size()); }
    // CompleteBytes counts the contents of whole packets without their lengths, so one call may
    // take several packets together.
    Bytes Take(size_t size) {
        Bytes bytes(size);
        EXPECT_TRUE(StepUntil([&] { return Connection().receiver.CompleteBytes() >= size; }));
        Connection().receiver.ring.Read(bytes);
        return bytes;
    }

    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    Platform::Socket peer;
    int listener = -1, handle = -1;
};

TEST(SleepingNetwork, DoesNothing) {
    EXPECT_EQ(ProcessNetworkMessages(1) | EndNetworkSystem(), 0);
    // The bitwise "and" is -1 only when all three calls return -1.
    EXPECT_EQ(AcceptNetWork() & RecvSocket(1) & SendSocket(1), -1);
}

TEST_F(Network, ASplitLengthWaitsForItsRest) {
    EXPECT_EQ(Connection().peer.bytes[0], 127);
    Send({3, 0});
    ASSERT_TRUE(StepUntil([&] { return Connection().socket.Poll().readable; }));
    // Half a length is no error. The two zero bytes that follow complete it to 3.
    EXPECT_EQ(RecvSocket(handle), 0);
    Send({0, 0, 7, 8});
    ASSERT_TRUE(StepUntil([&] { return Connection().receiver.ring.Stored() == 2; }));
    EXPECT_EQ(Connection().receiver.CompleteBytes(), 0u);
    Send({9, 0, 0, 0, 0, 1, 0, 0, 0, 10}); // an empty packet stands between the two
    EXPECT_EQ(Take(4), (Bytes{7, 8, 9, 10}));
}

TEST_F(Network, PacketsGoRoundTheRing) {
    const Bytes packet = Pattern(700);
    // Five packets are 3500 bytes, so a ring of 1700 has to wrap. Each is taken before the next is
    // sent, so the ring need not grow.
    for (int i = 0; i < 5; ++i) {
        Send(Length(700));
        Send(packet);
        EXPECT_EQ(Take(700), packet);
    }
    EXPECT_EQ(Connection().receiver.ring.Capacity(), 1700u);
}

TEST_F(Network, APacketLargerThanTheLineArrivesWholeAtAConnectionOfOurOwn) {
    const int dialed = AddNetworkSocket(Dial(), SocketRole::Connecting);
    const Bytes packet = Pattern(8 << 20);
    NetworkHandles().Find(dialed)->sender.ring.Write(packet);
    // Both ends are in the table now: the listener, the first connection, the dialed socket and
    // its accepted counterpart. The loop below finds the last by leaving out the other three.
    ASSERT_TRUE(StepUntil([&] { return NetworkHandles().Count() == 4; }));
    NetworkHandles().ForEach([&, known = handle](NetworkHandleRecord& other) {
        if (other.handle != listener && other.handle != dialed && other.handle != known)
            handle = other.handle;
    });
    EXPECT_TRUE(Take(packet.size()) == packet);
    EXPECT_TRUE(NetworkHandles().Find(dialed)->connected);
}

TEST_F(Network, ALyingLengthEndsTheConnection) {
    for (const int32_t length : {-1, INT32_MAX, LargestPacket + 1}) {
        Send(Length(length));
        EXPECT_TRUE(StepUntil([&] { return !NetworkHandles().Find(handle); })) << length;
        // The record went with the bad length, so the next round needs a new connection.
        Connect();
    }
}

TEST_F(Network, APeerThatGoesAwayLeavesItsWholePackets) {
    // A whole packet with 42, then a length of 9 with one byte behind it. The unfinished packet
    // must not count as complete.
    Send({1, 0, 0, 0, 42, 9, 0, 0, 0, 1});
    peer = Platform::Socket();
    ASSERT_TRUE(StepUntil([&] { return !Connection().connected; }));
    EXPECT_EQ(Connection().receiver.CompleteBytes(), 1u);
    EXPECT_EQ(Take(1), Bytes{42});
    // TCP usually accepts the first write after the peer has closed and fails only later ones, so
    // one round would not be enough.
    for (int i = 0; i < 3; ++i) { // sending to a closed peer must not end the program by a signal
        Connection().sender.ring.Write(Pattern(10));
        EXPECT_EQ(SendSocket(handle), 0);
    }
    Connection().closePending = true;
    ProcessNetworkMessages(1);
    EXPECT_FALSE(NetworkHandles().Find(handle));
}

TEST_F(Network, ANoticeToTheWindowIsAnEventOfItsSocket) {
    AnnounceEvent({.number = SocketNotice, .values = {Connection().socket.Number(), FD_CLOSE}});
    // The event acts within AnnounceEvent: no round of processing comes between.
    EXPECT_FALSE(Connection().connected);
}

TEST_F(Network, ADeferredConnectionOnlyNotesItsEvents) {
    Connection().deferred = true;
    Send({1, 0, 0, 0, 5});
    ASSERT_TRUE(StepUntil([&] { return Connection().readPending; }));
    EXPECT_EQ(Connection().receiver.ring.Stored(), 0u);
    EXPECT_FALSE(Connection().writePending);
    EXPECT_EQ(NetworkWindowMessage(Connection().socket.Number(), FD_WRITE), 1);
    EXPECT_TRUE(Connection().writePending);
    // The number of the peer's socket is not in the table, so the message is not taken.
    EXPECT_EQ(NetworkWindowMessage(peer.Number(), FD_READ), 0);
    Connection().deferred = false;
    // The byte stayed in the socket while the connection was deferred, so nothing is lost.
    EXPECT_EQ(Take(1), Bytes{5});
}

} // namespace

} // namespace ReRuv
