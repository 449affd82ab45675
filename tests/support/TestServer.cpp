#include "support/TestServer.h"

#include <array>
#include <chrono>
#include <fstream>
#include <list>
#include <mutex>
#include <thread>

#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <boost/asio.hpp>
#include <boost/asio/experimental/awaitable_operators.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include "base/Numbers.h"
#include "base/Text.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using namespace asio::experimental::awaitable_operators;
using boost::system::error_code;

namespace {

using Executor = asio::io_context::executor_type;
using Socket = asio::basic_stream_socket<tcp, Executor>;
using SecureStream = asio::ssl::stream<Socket>;
using WebSocketStream = websocket::stream<Socket, false>;
using Task = asio::awaitable<void, Executor>;
constexpr asio::use_awaitable_t<Executor> use_awaitable;

TestRequest ParseHead(std::string_view head) {
    TestRequest request;
    for (std::string& line : Split(ReplaceAll(head, "\r\n", "\n"), '\n')) {
        const size_t colon = line.find(':');
        if (request.line.empty()) {
            request.line = line;
        } else if (colon != line.npos) {
            request.headers.emplace_back(line.substr(0, colon),
                                         Trim(std::string_view(line).substr(colon + 1)));
        }
    }
    const size_t first = request.line.find(' '), last = request.line.rfind(' ');
    request.method = request.line.substr(0, first);
    if (first < last) request.target = request.line.substr(first + 1, last - first - 1);
    return request;
}

std::string WriteHead(const TestAnswer& answer) {
    std::string head = "HTTP/1.1 " + std::to_string(answer.status) + " Answer\r\n";
    for (const auto& [name, value] : answer.headers)
        head += name + ": " + value + "\r\n";
    return head + "Content-Length: " + std::to_string(answer.body.size()) + "\r\n\r\n";
}

/// A certificate for "localhost" that nobody has signed but its own key.
void UseNewCertificate(asio::ssl::context& security, const std::string& file) {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, X509_VERSION_3);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    const auto* host = reinterpret_cast<const unsigned char*>("localhost");
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, host, -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_sign(certificate, key, EVP_sha256());

    SSL_CTX_use_certificate(security.native_handle(), certificate);
    SSL_CTX_use_PrivateKey(security.native_handle(), key);
    FILE* output = std::fopen(file.c_str(), "w");
    PEM_write_X509(output, certificate);
    std::fclose(output);
    X509_free(certificate);
    EVP_PKEY_free(key);
}

}  // namespace

std::string TestRequest::Header(std::string_view name) const {
    for (const auto& [headerName, value] : headers) {
        if (EqualsIgnoreCase(headerName, name)) return value;
    }
    return {};
}

struct TestServer::Impl {
    Impl(Handler answer, FrameHandler answerFrame, int port)
        : m_handler(std::move(answer)),
          m_frameHandler(std::move(answerFrame)),
          m_acceptor(m_io, {asio::ip::address_v4::loopback(), static_cast<asio::ip::port_type>(port)}) {
        UseNewCertificate(m_security, CertificateFile());
        asio::co_spawn(m_io, Accept(), asio::detached);
        asio::co_spawn(m_io, AcceptSecure(), asio::detached);
        m_thread = std::thread([this] { m_io.run(); });
    }
    ~Impl() {
        m_io.stop();
        m_thread.join();
        std::remove(CertificateFile().c_str());
    }

    std::string CertificateFile() const {
        return testing::TempDir() + "certificate" + std::to_string(Port(m_acceptor)) + ".pem";
    }
    static int Port(const tcp::acceptor& acceptor) { return acceptor.local_endpoint().port(); }

    Task Accept() {
        for (;;) {
            Socket socket(m_io);
            co_await m_acceptor.async_accept(socket, use_awaitable);
            asio::co_spawn(m_io, Serve(std::move(socket)), asio::detached);
        }
    }

    Task Serve(Socket socket) {
        const int connection = ++m_connections;
        std::string input;
        for (;;) {
            auto buffer = asio::dynamic_buffer(input);
            const size_t end = co_await asio::async_read_until(socket, buffer, "\r\n\r\n", use_awaitable);
            const std::string head = input.substr(0, end);
            input.erase(0, end);
            TestRequest request = ParseHead(head);
            if (EqualsIgnoreCase(request.Header("Upgrade"), "websocket")) {
                co_return co_await ServeFrames(std::move(socket), head);
            }
            const size_t length = ParseInt32(request.Header("Content-Length")).value_or(0);
            if (input.size() < length) {
                const auto rest = asio::transfer_exactly(length - input.size());
                co_await asio::async_read(socket, buffer, rest, use_awaitable);
            }
            request.body = input.substr(0, length);
            request.connection = connection;
            input.erase(0, length);

            const TestAnswer answer = Answer(request);
            co_await Wait(answer.delay);
            while (answer.isDue && !*answer.isDue)
                co_await Wait(0.002);
            if (answer.status == 0) co_return;
            const std::string output = WriteHead(answer) + answer.body;
            const size_t middle = output.size() - (answer.body.size() + 1) / 2;
            co_await asio::async_write(socket, asio::buffer(output, middle), use_awaitable);
            co_await Wait(answer.pause);
            if (answer.breaks) co_return;
            co_await asio::async_write(socket, asio::buffer(output) + middle, use_awaitable);
        }
    }

    TestAnswer Answer(const TestRequest& request) {
        {
            std::scoped_lock guard(m_lock);
            m_requests.push_back(request);
        }
        return m_handler ? m_handler(request) : TestAnswer{};
    }

    Task Wait(double seconds) {
        if (seconds <= 0) co_return;
        asio::steady_timer timer(m_io, std::chrono::microseconds(static_cast<int64_t>(seconds * 1e6)));
        co_await timer.async_wait(use_awaitable);
    }

    Task ServeFrames(Socket socket, std::string head) {
        http::request_parser<http::empty_body> request;
        error_code error;
        request.put(asio::buffer(head), error);
        WebSocketStream stream(std::move(socket));
        co_await stream.async_accept(request.get(), use_awaitable);

        const auto place = AddStream(&stream);
        try {
            for (;;) {
                TestFrame frame;
                auto buffer = asio::dynamic_buffer(frame.bytes);
                co_await stream.async_read(buffer, use_awaitable);
                frame.binary = stream.got_binary();
                for (const TestFrame& answer : AnswerFrame(frame))
                    Write(stream, answer);
            }
        } catch (const std::exception&) {
        }
        std::scoped_lock guard(m_lock);
        m_streams.erase(place);
    }

    std::list<WebSocketStream*>::iterator AddStream(WebSocketStream* stream) {
        std::scoped_lock guard(m_lock);
        return m_streams.insert(m_streams.end(), stream);
    }

    std::vector<TestFrame> AnswerFrame(const TestFrame& frame) {
        {
            std::scoped_lock guard(m_lock);
            m_frames.push_back(frame);
        }
        return m_frameHandler ? m_frameHandler(frame) : std::vector<TestFrame>();
    }

    static void Write(WebSocketStream& stream, const TestFrame& frame) {
        error_code ignored;
        stream.binary(frame.binary);
        stream.write(asio::buffer(frame.bytes), ignored);
    }

    /// Runs something for every open web socket, on the server's thread.
    template <class Action>
    void ForStreams(Action action) {
        asio::post(m_io, [this, action = std::move(action)] {
            for (WebSocketStream* stream : m_streams)
                action(*stream);
        });
    }

    /// The secure port only takes the encryption off and passes the bytes on to the plain one.
    Task AcceptSecure() {
        for (;;) {
            Socket socket(m_io);
            co_await m_secureAcceptor.async_accept(socket, use_awaitable);
            asio::co_spawn(m_io, Unwrap(std::move(socket)), asio::detached);
        }
    }

    Task Unwrap(Socket socket) {
        SecureStream outside(std::move(socket), m_security);
        Socket inside(m_io);
        co_await outside.async_handshake(asio::ssl::stream_base::server, use_awaitable);
        co_await inside.async_connect(m_acceptor.local_endpoint(), use_awaitable);
        co_await (Pass(outside, inside) && Pass(inside, outside));
    }

    template <class From, class To>
    static Task Pass(From& from, To& to) {
        std::array<char, 16384> bytes;
        try {
            for (;;) {
                const size_t count = co_await from.async_read_some(asio::buffer(bytes), use_awaitable);
                co_await asio::async_write(to, asio::buffer(bytes, count), use_awaitable);
            }
        } catch (const std::exception&) {
        }
        error_code ignored;
        beast::get_lowest_layer(to).close(ignored);
    }

    const Handler m_handler;
    const FrameHandler m_frameHandler;
    asio::io_context m_io{1};
    asio::ssl::context m_security{asio::ssl::context::tls_server};
    tcp::acceptor m_acceptor;
    tcp::acceptor m_secureAcceptor{m_io, {asio::ip::address_v4::loopback(), 0}};
    int m_connections = 0;
    mutable std::mutex m_lock;
    std::vector<TestRequest> m_requests;
    std::vector<TestFrame> m_frames;
    std::list<WebSocketStream*> m_streams;
    std::thread m_thread;
};

TestServer::TestServer(Handler handler, FrameHandler frameHandler, int port)
    : m_impl(std::make_unique<Impl>(std::move(handler), std::move(frameHandler), port)) {}

TestServer::~TestServer() = default;

std::string TestServer::Address(std::string_view target, std::string_view scheme) const {
    const bool secure = scheme == "https" || scheme == "wss";
    const int port = Impl::Port(secure ? m_impl->m_secureAcceptor : m_impl->m_acceptor);
    const std::string host = secure ? "://localhost:" : "://127.0.0.1:";
    return std::string(scheme) + host + std::to_string(port) + std::string(target);
}

int TestServer::Port() const {
    return Impl::Port(m_impl->m_acceptor);
}

std::string TestServer::CertificateFile() const {
    return m_impl->CertificateFile();
}

std::vector<TestRequest> TestServer::Requests() const {
    std::scoped_lock guard(m_impl->m_lock);
    return m_impl->m_requests;
}

std::vector<TestFrame> TestServer::Frames() const {
    std::scoped_lock guard(m_impl->m_lock);
    return m_impl->m_frames;
}

int TestServer::SocketCount() const {
    std::scoped_lock guard(m_impl->m_lock);
    return static_cast<int>(m_impl->m_streams.size());
}

void TestServer::Send(TestFrame frame) {
    m_impl->ForStreams([frame](WebSocketStream& stream) { Impl::Write(stream, frame); });
}

void TestServer::CloseSockets(std::string reason) {
    m_impl->ForStreams([reason](WebSocketStream& stream) {
        stream.async_close({websocket::close_code::normal, reason}, [](error_code) {});
    });
}

void TestServer::BreakSockets() {
    m_impl->ForStreams([](WebSocketStream& stream) { beast::get_lowest_layer(stream).close(); });
}

bool WaitUntil(const std::function<bool()>& condition, double seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}
