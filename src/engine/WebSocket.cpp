#include "engine/WebSocket.h"

#include "base/Guard.h"
#include "engine/SocketConnection.h"

namespace Engine {

WebSocket::WebSocket(const std::string& text) {
    const std::optional<WebAddress> address = WebAddress::Parse(text);
    const bool isGood = address && (address->scheme == "ws" || address->scheme == "wss");
    if (isGood) m_connection = SocketConnection::Open(*address);
}

WebSocket::~WebSocket() = default;

void WebSocket::Unlink() {
    m_opened = nullptr;
    m_binaryReceived = nullptr;
    m_textReceived = nullptr;
    m_closed = nullptr;
    m_failed = nullptr;
}

void WebSocket::Update() {
    if (IsRetired()) return;
    const std::vector<SocketEvent> events =
        m_connection ? m_connection->Poll()
                     : std::vector<SocketEvent>{{SocketEvent::Failed, {}, "no web socket's address"}};
    for (const SocketEvent& event : events) {
        Guarded("WebSocket", [&] { Tell(event); });
        if (event.kind == SocketEvent::Closed || event.kind == SocketEvent::Failed) Retire();
    }
}

void WebSocket::Tell(const SocketEvent& event) const {
    switch (event.kind) {
        case SocketEvent::Opened:
            if (m_opened) m_opened();
            break;
        case SocketEvent::Binary:
            if (m_binaryReceived) m_binaryReceived(event.bytes);
            break;
        case SocketEvent::Text:
            if (m_textReceived) m_textReceived(std::string(AsText(event.bytes)));
            break;
        case SocketEvent::Closed:
            if (m_closed) m_closed(event.text);
            break;
        case SocketEvent::Failed:
            if (m_failed) m_failed(event.text);
            break;
    }
}

bool WebSocket::IsOpen() const {
    return m_connection && m_connection->IsOpen();
}

void WebSocket::SendBinary(const Bytes& bytes) {
    if (IsOpen()) m_connection->Send(bytes);
}

void WebSocket::Close() {
    if (m_connection) m_connection->Close();
}

}  // namespace Engine
