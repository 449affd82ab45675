#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Bytes.h"
#include "engine/WebAddress.h"

namespace Engine {

struct SocketEvent {
    enum Kind { Opened, Binary, Text, Closed, Failed } kind;
    Bytes bytes;       ///< of a frame
    std::string text;  ///< why it closed or failed
};

/// The network's side of a WebSocket. What is behind it takes a minute to compile, so its source file
/// includes nothing that changes often.
class SocketConnection {
  public:
    /// Starts to connect.
    static std::unique_ptr<SocketConnection> Open(const WebAddress& address);
    /// Breaks the connection.
    virtual ~SocketConnection() = default;

    /// Works on without waiting, and gives what has happened. The last event is Closed or Failed.
    virtual std::vector<SocketEvent> Poll() = 0;

    virtual bool IsOpen() const = 0;
    /// Only while it is open.
    virtual void Send(Bytes bytes) = 0;
    virtual void Close() = 0;
};

}  // namespace Engine
