#include "backend/Server.h"

#include <unistd.h>

#include <array>
#include <boost/asio.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <csignal>
#include <deque>

#include "backend/Messaging.h"
#include "base/DateTime.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;

namespace Backend {

namespace {

using asio::use_awaitable;
using Socket = asio::ip::tcp::socket;
using Task = asio::awaitable<void>;
using HttpRequest = http::request<http::vector_body<uint8_t>>;
using HttpAnswer = http::response<http::vector_body<uint8_t>>;

constexpr uint64_t kLargestBody = 16 << 20;

Request RequestOf(HttpRequest& request) {
    const auto header = [&request](const char* name) { return std::string(request[name]); };
    return {std::string(request.method_string()),
            std::string(request.target()),
            header("Host"),
            header("PLAY_HASH"),
            header("SESSION_ID"),
            std::move(request.body()),
            header("SERVER_KEY")};
}

HttpAnswer ToHttp(Answer answer, const HttpRequest& request) {
    HttpAnswer result(static_cast<http::status>(answer.status), request.version());
    const auto set = [&result](const char* name, const std::string& value) {
        if (!value.empty()) result.set(name, value);
    };
    set("play_status", answer.playStatus);
    set("play_error", answer.playError);
    set("play_hash", answer.playHash);
    result.set(http::field::content_type, answer.contentType);
    result.keep_alive(request.keep_alive());
    result.body() = std::move(answer.body);
    result.prepare_payload();
    return result;
}

}  // namespace

struct Server::Impl {
    Impl(Service& itsService, int port)
        : service(itsService),
          acceptor(io, {asio::ip::address_v4::loopback(), static_cast<uint16_t>(port)}) {}

    Task Accept() {
        for (;;) {
            boost::system::error_code error;
            Socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
            if (!error) asio::co_spawn(io, Serve(std::move(socket)), asio::detached);
        }
    }

    /// Ends with an exception when the client goes away.
    Task Serve(Socket socket) {
        socket.set_option(asio::ip::tcp::no_delay(true));
        beast::flat_buffer buffer;
        for (;;) {
            http::request_parser<http::vector_body<uint8_t>> parser;
            parser.body_limit(kLargestBody);
            co_await http::async_read(socket, buffer, parser, use_awaitable);
            HttpRequest request = parser.release();
            if (websocket::is_upgrade(request)) co_return co_await ServeFrames(std::move(socket), request);

            const int64_t now = DateTime::UtcNow().ToUnixMilliseconds();
            Answer result = service.Handle(RequestOf(request), now);
            for (const Message& message : result.messages) {
                for (const std::shared_ptr<Listener>& listener : listeners)
                    Send(listener, PushFrame(message));
            }
            const HttpAnswer answer = ToHttp(std::move(result), request);
            co_await http::async_write(socket, answer, use_awaitable);
            if (!answer.keep_alive()) co_return;
        }
    }

    /// A live connection. It takes one frame at a time.
    struct Listener {
        explicit Listener(Socket socket) : stream(std::move(socket)) {}
        websocket::stream<Socket> stream;
        std::deque<Bytes> frames;
    };

    void Send(const std::shared_ptr<Listener>& listener, Bytes frame) {
        if (frame.empty()) return;
        listener->frames.push_back(std::move(frame));
        if (listener->frames.size() == 1) asio::co_spawn(io, WriteFrames(listener), asio::detached);
    }

    static Task WriteFrames(std::shared_ptr<Listener> listener) {
        for (; !listener->frames.empty(); listener->frames.pop_front())
            co_await listener->stream.async_write(asio::buffer(listener->frames.front()), use_awaitable);
    }

    Task ServeFrames(Socket socket, HttpRequest request) {
        const auto listener = std::make_shared<Listener>(std::move(socket));
        co_await listener->stream.async_accept(request, use_awaitable);
        listener->stream.binary(true);
        listeners.push_back(listener);
        boost::system::error_code error;
        while (!error) {
            std::string frame;
            auto buffer = asio::dynamic_buffer(frame);
            co_await listener->stream.async_read(buffer, asio::redirect_error(use_awaitable, error));
            if (!error) Send(listener, AnswerFrame(AsBytes(frame)));
        }
        std::erase(listeners, listener);
    }

    Task WaitForEndOfInput() {
        asio::posix::stream_descriptor input(io, dup(STDIN_FILENO));
        std::array<char, 64> ignored;
        boost::system::error_code error;
        while (!error)
            co_await input.async_read_some(asio::buffer(ignored), asio::redirect_error(use_awaitable, error));
        io.stop();
    }

    Service& service;
    asio::io_context io{1};
    asio::ip::tcp::acceptor acceptor;
    std::vector<std::shared_ptr<Listener>> listeners;
};

Server::Server(Service& service, int port) : m_impl(std::make_unique<Impl>(service, port)) {}

Server::~Server() = default;

int Server::Port() const {
    return m_impl->acceptor.local_endpoint().port();
}

void Server::Run(bool endsWithInput) {
    asio::signal_set signals(m_impl->io, SIGINT, SIGTERM);
    signals.async_wait([this](const boost::system::error_code&, int) { m_impl->io.stop(); });
    asio::co_spawn(m_impl->io, m_impl->Accept(), asio::detached);
    if (endsWithInput) asio::co_spawn(m_impl->io, m_impl->WaitForEndOfInput(), asio::detached);
    m_impl->io.run();
}

}  // namespace Backend
