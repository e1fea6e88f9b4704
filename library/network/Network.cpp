/*
 * Runs the sockets of the layer, held as records in one handle table. In each message step
 * `HandleEvents` polls a socket and turns its state into events, and `HandleEvent` passes these on
 * to the accept, receive and send calls, which move data between the socket and the rings of its
 * record. A notice posted to the window reaches the same `HandleEvent` through
 * `NetworkWindowMessage`. The entry points take the table's lock and call one another while they
 * hold it, so the same thread must be able to take it again.
 */
#include "library/network/Network.h"

#include "library/core/Log.h"
#include "library/core/WindowListeners.h"

namespace ReRuv {
namespace {

constexpr int MostConnections = 8192;
constexpr int ErrorShift = 16;

HandleTable<NetworkHandleRecord> connections; // registered while the layer is started
int listeningHandle = -1;

// Gives -1 so that a failing caller can log and return in one statement.
int NetworkLog(std::string_view text) {
    LogFormat("ネットワークログ。%s[%d]", text, Platform::LastSocketError());
    return -1;
}

// Null, with the reason in the log, when `caller` must leave the connection alone.
NetworkHandleRecord* FindUsable(int handle, std::string_view caller) {
    NetworkHandleRecord* connection = connections.Find(handle);
    // A deferred connection is refused before the other tests, so it leaves no line in the log.
    if (!connection || connection->deferred) return nullptr;
    if (connection->valid && !connection->failed) return connection;
    LogFormat(connection->valid ? "このネットワークハンドルにはエラーが発生しています in %s"
                                : "有効なネットワークハンドルではありません in %s",
              caller);
    return nullptr;
}

// Walks the whole table, because records are found by handle and not by socket number.
NetworkHandleRecord* FindBySocket(int socketNumber) {
    NetworkHandleRecord* found = nullptr;
    connections.ForEach([&](NetworkHandleRecord& connection) {
        if (connection.socket.Number() == socketNumber) found = &connection;
    });
    return found;
}

// Both ways to a connection end here: a finished connect and an accepted socket. A peer that can't
// be told leaves an empty address, not a failure.
void FinishConnecting(NetworkHandleRecord& connection) {
    connection.connecting = false;
    connection.connected = true;
    connection.peer = connection.socket.Peer().value_or(Platform::PeerAddress{});
}

int HandleEvent(NetworkHandleRecord& connection, SocketEvent event, bool hasError = false) {
    if (connection.deferred) {
        // `|=` keeps an earlier note when a different event follows. Accept, connect and close
        // events leave no note.
        connection.readPending |= event == FD_READ;
        connection.writePending |= event == FD_WRITE;
        return 1;
    }
    switch (event) {
    case FD_ACCEPT: return AcceptNetWork();
    case FD_READ: RecvSocket(connection.handle); break;
    case FD_WRITE: SendSocket(connection.handle); break;
    case FD_CLOSE: connection.connected = connection.closePending = false; break;
    case FD_CONNECT:
        if (!hasError) FinishConnecting(connection);
    }
    return 1;
}

// Asks the socket for its state, so an event that was not handled completely comes again in the next step.
void HandleEvents(NetworkHandleRecord& connection) {
    // What a state means depends on the role. A readable listener has a caller waiting, and a
    // connecting socket becomes writable when the attempt is over; if it has no peer then, the
    // attempt failed. Other sockets are read before they are closed, so that data which came ahead
    // of the close is still fetched.
    const Platform::Socket::Readiness socket = connection.socket.Poll();
    if (connection.handle == listeningHandle) {
        if (socket.readable) HandleEvent(connection, FD_ACCEPT);
    } else if (connection.connecting) {
        if (socket.writable) HandleEvent(connection, FD_CONNECT, !connection.socket.Peer());
    } else if (!connection.failed) {
        if (socket.readable) HandleEvent(connection, FD_READ);
        // A socket is writable nearly all the time, so without `HasWork` idle connections would
        // get a write event in every step.
        if (socket.writable && connection.sender.HasWork()) HandleEvent(connection, FD_WRITE);
        if (socket.closed && connection.connected) HandleEvent(connection, FD_CLOSE);
    }
}

// A failed connection is done whatever its other flags say. One that didn't fail needs three
// things: not connected, `closePending` set and `autoClose` on.
bool IsDone(const NetworkHandleRecord& connection) {
    const bool closesItself =
        !connection.connected && connection.closePending && connection.options.autoClose;
    return connection.valid && (connection.failed || closesItself);
}

void OnNotice(int number, int64_t socketNumber, int64_t eventWord) {
    if (number == SocketNotice) NetworkWindowMessage(int(socketNumber), uint32_t(eventWord));
}
constexpr WindowListener Listener{.notice = OnNotice};

void StartLayer() {
    // The table comes before the listener, since a notice looks for its socket there.
    connections.Register({HandleType::Socket, MostConnections, "Network"});
    AddWindowListener(Listener);
}

} // namespace

HandleTable<NetworkHandleRecord>& NetworkHandles() { return connections; }

int AddNetworkSocket(Platform::Socket socket, SocketRole role, const NetworkOptions& options) {
    if (!connections.IsRegistered()) StartLayer();
    // Looks the handle up instead of comparing it with -1, so the place is free again once the old
    // listener is deleted.
    if (role == SocketRole::Listening && connections.Find(listeningHandle)) return -1;
    NetworkHandleRecord* connection = connections.Find(connections.Create());
    if (!connection) return -1;
    connection->socket = std::move(socket);
    connection->options = options;
    // Stays set until the message step sees the socket writable and finds a peer.
    connection->connecting = role == SocketRole::Connecting;
    if (role == SocketRole::Connected) FinishConnecting(*connection);
    if (role == SocketRole::Listening) listeningHandle = connection->handle;
    return connection->handle;
}

int AcceptNetWork() {
    const TracedLockGuard guard(connections.Lock());
    NetworkHandleRecord* listener = connections.Find(listeningHandle);
    if (!listener) return -1;
    std::optional<Platform::Socket> accepted = listener->socket.Accept();
    if (!accepted) return NetworkLog("acceptに失敗しました");
    if (AddNetworkSocket(std::move(*accepted), SocketRole::Connected, listener->options) != -1) return 1;
    return LogErrorAndFail("accept 用のハンドル作成に失敗しました \n");
}

int RecvSocket(int handle) {
    const TracedLockGuard guard(connections.Lock());
    NetworkHandleRecord* connection = FindUsable(handle, "RecvSocket");
    if (!connection) return -1;
    // Without `packetFraming` the receiver isn't asked and the call gives 0. A failure is kept in
    // the record, so `FindUsable` turns away later calls for this handle.
    connection->failed =
        connection->options.packetFraming && connection->receiver.Receive(connection->socket) != 0;
    return connection->failed ? -1 : 0;
}

int SendSocket(int handle) {
    const TracedLockGuard guard(connections.Lock());
    NetworkHandleRecord* connection = FindUsable(handle, "SendSocket");
    if (!connection) return -1;
    // What the socket doesn't take stays in the sender, and `HasWork` brings a further write
    // event.
    if (connection->options.packetFraming) connection->sender.Send(connection->socket);
    return 0;
}

int NetworkWindowMessage(int socketNumber, uint32_t eventWord) {
    const TracedLockGuard guard(connections.Lock());
    NetworkHandleRecord* connection = FindBySocket(socketNumber);
    // An `eventWord` of 0x00010010 splits into event 16, `FD_CONNECT`, and error code 1, so the
    // connection isn't marked as connected.
    if (connection)
        return HandleEvent(*connection, SocketEvent(uint16_t(eventWord)), eventWord >> ErrorShift != 0);
    LogText("通信エラー No.1\n");
    return 0;
}

int ProcessNetworkMessages(int closeFlag) {
    if (!connections.IsRegistered()) return 0;
    const TracedLockGuard guard(connections.Lock());
    // The predicate names the records to keep. Deleting comes before the events, so a connection
    // that fails in this step can still be looked at until the next one.
    if (closeFlag == 1)
        connections.DeleteAll([](const NetworkHandleRecord& connection) { return !IsDone(connection); });
    connections.ForEach(HandleEvents);
    return 0;
}

int EndNetworkSystem() {
    if (!connections.IsRegistered()) return 0;
    NetworkLog("ネットワーク関連の終了処理を行います \n");
    // The listener goes first, so that no notice reaches a table that is no longer registered. The
    // next `AddNetworkSocket` starts the layer again.
    RemoveWindowListener(Listener);
    connections.Unregister();
    listeningHandle = -1;
    NetworkLog("ネットワーク関連の終了処理は完了しました\n");
    return 0;
}

} // namespace ReRuv
