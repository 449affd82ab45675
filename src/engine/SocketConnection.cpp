/*
 * Talks to WebSocket servers, plain or over TLS, in steps that advance when Poll is called, so its
 * handlers and coroutines run on the caller's thread. A shared resolver looks up the host, its
 * answer starts Live, and that coroutine connects, shakes hands and reads messages until an error
 * ends it. Results wait in m_events until Poll hands them over. Sending works beside this from a
 * queue, one message at a time, and closing an open connection waits until that queue is empty.
 */
#include "engine/SocketConnection.h"

#include <chrono>
#include <deque>
#include <future>
#include <map>

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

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

/// Runs what is ready, without waiting.
void Run(asio::io_context& io) {
    // A context that ran out of work counts as stopped, and poll would then return at once without
    // running anything new.
    io.restart();
    io.poll();
}

/// Looks up hosts for all connections. It is never destroyed, since that would wait for look-ups that still
/// run.
class HostNames {
  public:
    using Answer = std::function<void(error_code, const Endpoints&)>;

    static HostNames& Get() {
        static HostNames* names = new HostNames;
        return *names;
    }

    /// Gives a number with which the question can be forgotten.
    int Ask(const std::string& host, const std::string& port, Answer answer) {
        const int number = ++m_last;
        m_asking[number] = std::move(answer);
        m_resolver.async_resolve(host, port, [this, number](error_code error, const Endpoints& endpoints) {
            // Taking the entry out first means that an answer is called once at most. A forgotten
            // number finds nothing, so a destroyed connection isn't called.
            const auto asked = m_asking.extract(number);
            if (asked) asked.mapped()(error, endpoints);
        });
        return number;
    }
    void Forget(int number) { m_asking.erase(number); }
    void Poll() { Run(m_io); }

  private:
    asio::io_context m_io;
    tcp::resolver m_resolver{m_io};
    std::map<int, Answer> m_asking;
    int m_last = 0;
};

template <class Stream>
class ConnectionOver final : public SocketConnection {
  public:
    explicit ConnectionOver(const WebAddress& address) : m_address(address), m_stream(MakeStream()) {
        const std::string port = !m_address.Port().empty() ? m_address.Port() : kSecure ? "443" : "80";
        m_question = HostNames::Get().Ask(
            m_address.Host(), port,
            [this](error_code error, const Endpoints& endpoints) { Start(error, endpoints); });
    }

    /// Steps that were left waiting for each other would never be freed.
    ~ConnectionOver() override {
        // The order matters: first no answer can reach this object any more, then closing the
        // socket makes its pending steps fail, and Run lets their handlers finish while the
        // members still exist.
        HostNames::Get().Forget(m_question);
        beast::get_lowest_layer(m_stream).close();
        Run(m_io);
    }

    std::vector<SocketEvent> Poll() override {
        // Look-ups go first, so that a connection whose answer has just come can start in the same
        // call. This may also deliver answers to other connections, which go on at their own Poll.
        HostNames::Get().Poll();
        Run(m_io);
        return std::exchange(m_events, {});
    }

    bool IsOpen() const override { return m_open && !m_closing; }

    void Send(Bytes bytes) override {
        // The message being written stays at the front until its handler removes it, so a size of
        // 1 means that no write is running. The stream allows only one at a time, and push_back on
        // a deque doesn't move the bytes in use.
        m_outgoing.push_back(std::move(bytes));
        if (m_outgoing.size() == 1) SendNext();
    }

    void Close() override {
        if (std::exchange(m_closing, true)) return;
        if (m_open) {
            if (m_outgoing.empty()) SendClose();
        } else {
            // If the look-up is still running, this starts Live with an error, so that Closed is
            // reported, and the late answer finds m_started set. If Live is already connecting,
            // this does nothing, and closing the socket below makes its current step fail.
            Start(asio::error::operation_aborted, {});
            beast::get_lowest_layer(m_stream).close();
        }
    }

  private:
    static constexpr bool kSecure = std::is_same_v<Stream, SecureStream>;

    Stream MakeStream() {
        if constexpr (kSecure) {
            return Stream(m_io, m_security);
        } else {
            return Stream(m_io);
        }
    }

    /// Goes on after the host was looked up, or ends with the error.
    void Start(error_code error, const Endpoints& endpoints) {
        if (!std::exchange(m_started, true)) asio::co_spawn(m_io, Live(error, endpoints), asio::detached);
    }

    // Takes the endpoints by value, because the coroutine runs after the caller's reference may be
    // gone.
    Task Live(error_code error, Endpoints endpoints) {
        try {
            if (error) throw boost::system::system_error(error);
            co_await Connect(endpoints);
            m_open = true;
            m_events.push_back({SocketEvent::Opened, {}, {}});
            for (;;)
                co_await Receive();
        } catch (const boost::system::system_error& end) {
            error = end.code();
        }
        m_open = false;
        // After Close, whatever error ended the reading counts as a normal end. A close that came
        // from the server arrives as error::closed.
        if (m_closing || error == websocket::error::closed) {
            m_events.push_back({SocketEvent::Closed, {}, m_stream.reason().reason.c_str()});
        } else {
            m_events.push_back({SocketEvent::Failed, {}, error.message()});
        }
    }

    Task Connect(const Endpoints& endpoints) {
        asio::steady_timer timeout(m_io, kConnectTime);
        timeout.async_wait([this](error_code stopped) {
            if (!stopped) beast::get_lowest_layer(m_stream).close();
        });
        co_await asio::async_connect(beast::get_lowest_layer(m_stream), endpoints, use_awaitable);
        if constexpr (kSecure) {
            co_await ReadTrustedAuthorities();
            auto& secure = m_stream.next_layer();
            secure.set_verify_mode(asio::ssl::verify_peer);
            // Checking the chain alone would accept a valid certificate that belongs to another
            // host.
            secure.set_verify_callback(asio::ssl::host_name_verification(m_address.Host()));
            SSL_set_tlsext_host_name(secure.native_handle(), m_address.Host().c_str());
            co_await secure.async_handshake(asio::ssl::stream_base::client, use_awaitable);
        }
        // Without this the timer would close a working connection 30 seconds after it began. From
        // here on the stream's own timeouts apply.
        timeout.cancel();
        m_stream.set_option(websocket::stream_base::timeout::suggested(beast::role_type::client));
        co_await m_stream.async_handshake(m_address.server, m_address.target, use_awaitable);
    }

    /// Takes longer than a frame, so it is done beside the game.
    Task ReadTrustedAuthorities() {
        using namespace std::chrono_literals;
        m_reading = std::async(std::launch::async, [this] { m_security.set_default_verify_paths(); });
        // Waiting on the future directly would block the game, so this looks every 5 ms and gives
        // control back in between. The handshake must not start earlier, as it needs the loaded
        // certificates.
        while (m_reading.wait_for(0s) != std::future_status::ready)
            co_await asio::steady_timer(m_io, 5ms).async_wait(use_awaitable);
    }

    Task Receive() {
        Bytes bytes;
        auto buffer = asio::dynamic_buffer(bytes);
        co_await m_stream.async_read(buffer, use_awaitable);
        m_events.push_back(
            {m_stream.got_binary() ? SocketEvent::Binary : SocketEvent::Text, std::move(bytes), {}});
    }

    void SendNext() {
        m_stream.binary(true);
        m_stream.async_write(asio::buffer(m_outgoing.front()), [this](error_code error, size_t) {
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

    WebAddress m_address;
    std::vector<SocketEvent> m_events;
    bool m_started = false, m_open = false, m_closing = false;
    int m_question = 0;

    // The context and the TLS settings come before m_stream, which is built from them. m_reading
    // comes after m_security, so it is destroyed first, and its destructor waits for the thread
    // that still writes there.
    asio::io_context m_io;
    asio::ssl::context m_security{asio::ssl::context::tls_client};
    Stream m_stream;
    std::deque<Bytes> m_outgoing;
    std::future<void> m_reading;
};

}  // namespace

// The stream type sets kSecure at compile time, and with it the TLS steps and the default port.
// Any scheme other than "wss" gets the plain stream.
std::unique_ptr<SocketConnection> SocketConnection::Open(const WebAddress& address) {
    if (address.scheme == "wss") return std::make_unique<ConnectionOver<SecureStream>>(address);
    return std::make_unique<ConnectionOver<PlainStream>>(address);
}

}  // namespace Engine
