#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/Bytes.h"
#include "base/Delegate.h"
#include "base/Object.h"

namespace Engine {

class SocketConnection;
struct SocketEvent;

/// A connection that both sides send frames over. Its owner calls Update() once per frame, and listeners run
/// only within it. Letting go of the socket breaks the connection.
class WebSocket final : public Object {
  public:
    TYPE_NAME(WebSocket)

    /// Starts to connect to a ws:// or wss:// address.
    explicit WebSocket(const std::string& address);
    ~WebSocket() override;

    // --- Listeners. Each socket ends with exactly one call of m_closed or m_failed, and then forgets them.
    Delegate<void()> m_opened;
    Delegate<void(const Bytes& bytes)> m_binaryReceived;
    Delegate<void(const std::string& text)> m_textReceived;
    /// Either side asked for the end.
    Delegate<void(const std::string& reason)> m_closed;
    /// The connection couldn't be made, or broke.
    Delegate<void(const std::string& error)> m_failed;

    /// Calls the listeners for what has happened since the last call.
    void Update();

    bool IsOpen() const;
    /// Frames are sent in order. Outside of an open connection they are dropped.
    void SendBinary(const Bytes& bytes);
    /// Asks for an orderly end; m_closed tells when it has come.
    void Close();

  protected:
    void Unlink() override;

  private:
    void Tell(const SocketEvent& event) const;

    std::unique_ptr<SocketConnection> m_connection;  // none for what is no address
};

}  // namespace Engine
