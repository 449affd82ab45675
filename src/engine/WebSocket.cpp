#include "engine/WebSocket.h"

#include <deque>
#include <future>

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "base/Guard.h"
#include "engine/WebAddress.h"

namespace Engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;

namespace {

// Naming the executor and leaving compression out halves the time that this file takes to compile.
using Executor = asio::io_context::executor_type;
using Socket = asio::basic_stream_socket<tcp, Executor>;
using PlainStream = websocket::stream<Socket, false>;
using SecureStream = websocket::stream<asio::ssl::stream<Socket>, false>;
using Task = asio::awaitable<void, Executor>;
constexpr asio::use_awaitable_t<Executor> use_awaitable;

using Endpoints = tcp::resolver::results_type;
constexpr std::chrono::seconds kConnectTime(30);

/// Looks up hosts for all sockets. It is never destroyed, since that would wait for look-ups that still run.
struct HostNames {
    asio::io_context io;
    tcp::resolver resolver{io};

    static HostNames& Get() {
        static HostNames* names = new HostNames;
        return *names;
    }
};

/// Runs what is ready, without waiting.
void Poll(asio::io_context& io) {
    io.restart();
    io.poll();
}

}  // namespace

struct WebSocket::Connection {
    struct Frame {
        Bytes bytes;
        bool binary;
    };

    Connection(WebSocket& socket, const WebAddress& address) : m_socket(socket), m_address(address) {}
    virtual ~Connection() = default;

    /// Goes on after the host was looked up, or ends with the error.
    virtual void Start(error_code error, const Endpoints& endpoints) = 0;
    virtual void Send(Frame frame) = 0;
    virtual void Close() = 0;
    /// Ends at once and without a word. Steps that are left waiting for each other would never be freed.
    virtual void Break() = 0;

    template <class... Args, class... Given>
    void Tell(const Delegate<void(Args...)>& listener, const Given&... given) {
        if (listener && !m_broken) Guarded("WebSocket", [&] { listener(given...); });
    }

    WebSocket& m_socket;
    WebAddress m_address;
    asio::io_context m_io;
    bool m_started = false;
    bool m_open = false;
    bool m_closing = false;
    bool m_broken = false;
};

template <class Stream>
struct WebSocket::ConnectionOver final : Connection {
    static constexpr bool kSecure = std::is_same_v<Stream, SecureStream>;

    ConnectionOver(WebSocket& socket, const WebAddress& address)
        : Connection(socket, address), m_stream(MakeStream()) {}

    Stream MakeStream() {
        if constexpr (kSecure) {
            return Stream(m_io, m_security);
        } else {
            return Stream(m_io);
        }
    }

    void Start(error_code error, const Endpoints& endpoints) override {
        if (std::exchange(m_started, true)) return;
        asio::co_spawn(m_io, Run(error, endpoints), asio::detached);
    }

    Task Run(error_code error, Endpoints endpoints) {
        try {
            if (error) throw boost::system::system_error(error);
            co_await Open(endpoints);
            m_open = true;
            Tell(m_socket.m_opened);
            for (;;)
                co_await Receive();
        } catch (const boost::system::system_error& end) {
            error = end.code();
        }
        m_open = false;
        if (m_closing || error == websocket::error::closed) {
            Tell(m_socket.m_closed, std::string(m_stream.reason().reason.c_str()));
        } else {
            Tell(m_socket.m_failed, error.message());
        }
        if (!m_broken) m_socket.Retire();
    }

    Task Open(const Endpoints& endpoints) {
        asio::steady_timer timeout(m_io, kConnectTime);
        timeout.async_wait([this](error_code stopped) {
            if (!stopped) beast::get_lowest_layer(m_stream).close();
        });
        co_await asio::async_connect(beast::get_lowest_layer(m_stream), endpoints, use_awaitable);
        if constexpr (kSecure) {
            co_await ReadTrustedAuthorities();
            auto& secure = m_stream.next_layer();
            secure.set_verify_mode(asio::ssl::verify_peer);
            secure.set_verify_callback(asio::ssl::host_name_verification(m_address.Host()));
            SSL_set_tlsext_host_name(secure.native_handle(), m_address.Host().c_str());
            co_await secure.async_handshake(asio::ssl::stream_base::client, use_awaitable);
        }
        timeout.cancel();
        m_stream.set_option(websocket::stream_base::timeout::suggested(beast::role_type::client));
        co_await m_stream.async_handshake(m_address.server, m_address.target, use_awaitable);
    }

    /// Takes longer than a frame, so it is done beside the game.
    Task ReadTrustedAuthorities() {
        using namespace std::chrono_literals;
        m_reading = std::async(std::launch::async, [this] { m_security.set_default_verify_paths(); });
        while (m_reading.wait_for(0s) != std::future_status::ready)
            co_await asio::steady_timer(m_io, 5ms).async_wait(use_awaitable);
    }

    Task Receive() {
        Bytes bytes;
        auto buffer = asio::dynamic_buffer(bytes);
        co_await m_stream.async_read(buffer, use_awaitable);
        if (m_stream.got_binary()) {
            Tell(m_socket.m_binaryReceived, bytes);
        } else {
            Tell(m_socket.m_textReceived, std::string(bytes.begin(), bytes.end()));
        }
    }

    void Send(Frame frame) override {
        m_outgoing.push_back(std::move(frame));
        if (m_outgoing.size() == 1) SendNext();
    }

    void SendNext() {
        m_stream.binary(m_outgoing.front().binary);
        m_stream.async_write(asio::buffer(m_outgoing.front().bytes), [this](error_code error, size_t) {
            m_outgoing.pop_front();
            if (error) return;
            if (!m_outgoing.empty()) {
                SendNext();
            } else if (m_closing) {
                SendClose();
            }
        });
    }

    void SendClose() {
        m_stream.async_close(websocket::close_code::normal, [](error_code) {});
    }

    void Close() override {
        if (std::exchange(m_closing, true)) return;
        if (m_open) {
            if (m_outgoing.empty()) SendClose();
        } else {
            Start(asio::error::operation_aborted, {});
            beast::get_lowest_layer(m_stream).close();
        }
    }

    void Break() override {
        m_broken = true;
        beast::get_lowest_layer(m_stream).close();
        Poll(m_io);
    }

    asio::ssl::context m_security{asio::ssl::context::tls_client};
    Stream m_stream;
    std::deque<Frame> m_outgoing;
    std::future<void> m_reading;
};

WebSocket::WebSocket(const std::string& text) {
    const WebAddress address = WebAddress::Parse(text).value_or(WebAddress{});
    const bool secure = address.scheme == "wss";
    if (secure) {
        m_connection = std::make_unique<ConnectionOver<SecureStream>>(*this, address);
    } else {
        m_connection = std::make_unique<ConnectionOver<PlainStream>>(*this, address);
    }
    if (!secure && address.scheme != "ws") {
        m_connection->Start(asio::error::invalid_argument, {});
        return;
    }
    const std::string port = !address.Port().empty() ? address.Port() : secure ? "443" : "80";
    const auto lookedUp = [socket = Handle<WebSocket>(this)](error_code error, const Endpoints& endpoints) {
        if (socket) socket->m_connection->Start(error, endpoints);
    };
    HostNames::Get().resolver.async_resolve(address.Host(), port, lookedUp);
}

WebSocket::~WebSocket() {
    m_connection->Break();
}

void WebSocket::Unlink() {
    m_opened = nullptr;
    m_binaryReceived = nullptr;
    m_textReceived = nullptr;
    m_closed = nullptr;
    m_failed = nullptr;
}

void WebSocket::Update() {
    Poll(HostNames::Get().io);
    Poll(m_connection->m_io);
}

bool WebSocket::IsOpen() const {
    return m_connection->m_open && !m_connection->m_closing;
}

void WebSocket::SendBinary(const Bytes& bytes) {
    if (IsOpen()) m_connection->Send({bytes, true});
}

void WebSocket::SendText(const std::string& text) {
    if (IsOpen()) m_connection->Send({{text.begin(), text.end()}, false});
}

void WebSocket::Close() {
    m_connection->Close();
}

}  // namespace Engine
