// The socket layer: connections by handle, whose packets travel during the message step. It does nothing
// until a socket is added, and the player of games adds none. All calls belong to the main thread.
#pragma once

#include "library/core/HandleTable.h"
#include "library/network/PacketTransfer.h"

namespace ReRuv {

struct NetworkOptions {
    bool packetFraming = true; // without it the layer moves no data
    bool autoClose = true;     // see `closePending`
};

enum class SocketRole { Listening, Connecting, Connected };

struct NetworkHandleRecord : HandleRecord {
    Platform::Socket socket;
    NetworkOptions options;
    Platform::PeerAddress peer;
    PacketReceiver receiver;
    PacketSender sender;

    bool valid = true;
    bool failed = false; // the next message step deletes it
    bool connecting = false, connected = false;
    bool closePending = false; // with `autoClose`, the message step deletes it once it is not connected

    bool deferred = false; // its events are not handled; `readPending` and `writePending` note them
    bool readPending = false, writePending = false;
};

// Starts the layer and gives the socket a handle, or -1. Only one socket can listen at a time; the
// connections that it accepts get its options.
int AddNetworkSocket(Platform::Socket socket, SocketRole role, const NetworkOptions& options = {});
HandleTable<NetworkHandleRecord>& NetworkHandles();

// Handles the events of all sockets; a `closeFlag` of 1 first deletes connections that are finished.
int ProcessNetworkMessages(int closeFlag);
int EndNetworkSystem();

enum SocketEvent : uint16_t { FD_READ = 1, FD_WRITE = 2, FD_ACCEPT = 8, FD_CONNECT = 16, FD_CLOSE = 32 };

// Handles one event of the socket with this number; the high half of `eventWord` is an error code. Gives 1, 0
// when the socket is unknown, or the result of `AcceptNetWork`. A `SocketNotice` that is posted to the window
// ends up here.
int NetworkWindowMessage(int socketNumber, uint32_t eventWord);

int AcceptNetWork();        // 1 or -1
int RecvSocket(int handle); // 0, also when there was nothing to do, or -1
int SendSocket(int handle);

} // namespace ReRuv
