/*
 * Accepts connections on the loopback address and passes what arrives to the Service, as HTTP
 * requests or, after an upgrade, as WebSocket frames. Each connection is a coroutine that starts
 * in Serve and may go over into ServeFrames; an exception ends it, and its destructors take it off
 * the list of visitors. Beside them run the accept loop, a timer for the service's own work and,
 * if wanted, a wait for the end of standard input. All of them share one io_context that a single
 * thread runs, so visitors and frames need no locks.
 */
#include "backend/Server.h"

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <boost/asio.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <csignal>
#include <deque>
#include <list>

#include "base/DateTime.h"
#include "base/SteadyTime.h"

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

using Clock = std::chrono::steady_clock;

// 16 MiB, or 16,777,216 bytes. The parser fails on a larger body, which ends the connection.
constexpr uint64_t kLargestBody = 16 << 20;

// Moves the body out of the request. What is used of it later, its version and keep-alive setting,
// stays intact.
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
        // A header without a value is left out rather than sent empty.
        if (!value.empty()) result.set(name, value);
    };
    set("play_status", answer.playStatus);
    set("play_error", answer.playError);
    set("play_hash", answer.playHash);
    result.set(http::field::content_type, answer.contentType);
    result.keep_alive(request.keep_alive());
    result.body() = std::move(answer.body);
    // Derives the length header from the body, so it has to follow the assignment of the body.
    result.prepare_payload();
    return result;
}

}  // namespace

struct Server::Impl {
    // With port 0 the system picks a free one, which Port() then tells.
    Impl(Service& itsService, int port, int hoursAhead)
        : service(itsService),
          ahead(hoursAhead * int64_t{3'600'000}),
          acceptor(io, {asio::ip::address_v4::loopback(), static_cast<uint16_t>(port)}) {}

    /// A connection. It counts as used whenever something comes in.
    struct Visitor {
        // Set by whoever owns the socket at the moment: first Serve, then ServeFrames.
        std::function<void()> close;
        Clock::time_point lastUse = Clock::now();
    };
    /// On the list for as long as it is served.
    class Visit {
      public:
        // The place stays valid while other connections come and go, because a std::list doesn't
        // move its elements. A copy would erase the same place twice, hence the deleted
        // constructor.
        explicit Visit(std::list<Visitor>& visitors)
            : m_visitors(visitors), m_place(visitors.emplace(visitors.end())) {}
        ~Visit() { m_visitors.erase(m_place); }
        Visit(const Visit&) = delete;
        Visitor* operator->() const { return &*m_place; }

      private:
        std::list<Visitor>& m_visitors;
        const std::list<Visitor>::iterator m_place;
    };

    Task Accept() {
        for (;;) {
            boost::system::error_code error;
            Socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
            if (error) continue;
            // Comes before Serve puts the new connection on the list, so the newcomer can't be the
            // one that is closed.
            MakeRoom();
            asio::co_spawn(io, Serve(std::move(socket)), asio::detached);
        }
    }

    /// A process may have so many files open, and some have to be left for what players have.
    void MakeRoom() {
        constexpr size_t kForFiles = 50, kMost = 10'000;
        rlimit files = {};
        getrlimit(RLIMIT_NOFILE, &files);
        // A limit of 1024 files leaves room for 974 connections, a limit of 30 for 1, and a very
        // high or infinite one for 9,950. Since the result is at least 1, the list can't be empty
        // when the idlest is looked for.
        const size_t room = std::clamp<size_t>(files.rlim_cur, kForFiles + 1, kMost) - kForFiles;
        if (visitors.size() < room) return;
        const auto idlest = std::ranges::min_element(visitors, {}, &Visitor::lastUse);
        // Only closes the socket. The visitor leaves the list when its coroutine wakes up with an
        // error and ends.
        idlest->close();
    }

    /// Whether another web page than the server's own sends the request.
    bool IsFromForeignPage(const HttpRequest& request) const {
        const std::string origin(request[http::field::origin]);
        const std::string port = std::to_string(acceptor.local_endpoint().port());
        return !origin.empty() && origin != "http://127.0.0.1:" + port &&
               origin != "http://localhost:" + port;
    }

    /// Ends with an exception when the client goes away.
    Task Serve(Socket socket) {
        const Visit visit(visitors);
        visit->close = [&socket] { socket.close(); };
        socket.set_option(asio::ip::tcp::no_delay(true));
        // Lives outside the loop because a read may already fetch the start of the next request.
        // The parser, in contrast, serves for one message and is made anew each time.
        beast::flat_buffer buffer;
        for (;;) {
            http::request_parser<http::vector_body<uint8_t>> parser;
            parser.body_limit(kLargestBody);
            co_await http::async_read(socket, buffer, parser, use_awaitable);
            visit->lastUse = Clock::now();
            HttpRequest request = parser.release();
            const bool isForeign = IsFromForeignPage(request);
            // A foreign page's upgrade isn't followed; it gets the 403 below like its other
            // requests.
            if (websocket::is_upgrade(request) && !isForeign)
                co_return co_await ServeFrames(std::move(socket), request, visit);

            const HttpAnswer answer = ToHttp(
                isForeign ? Answer{.status = 403} : service.Handle(RequestOf(request), Now()), request);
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
        listener->frames.push_back(std::move(frame));
        // A stream allows one write at a time. A size of 1 means that no writer is running, so one
        // is started; with more, the running one gets to the new frame by itself.
        if (listener->frames.size() == 1) asio::co_spawn(io, WriteFrames(listener), asio::detached);
    }

    static Task WriteFrames(std::shared_ptr<Listener> listener) {
        // A frame is removed after its write has finished: the write refers to its bytes, and Send
        // takes a non-empty queue for a running writer.
        for (; !listener->frames.empty(); listener->frames.pop_front())
            co_await listener->stream.async_write(asio::buffer(listener->frames.front()), use_awaitable);
    }

    Task ServeFrames(Socket socket, HttpRequest request, const Visit& visit) {
        const auto listener = std::make_shared<Listener>(std::move(socket));
        // Replaces the closure from Serve, whose socket has been moved from. The shared pointer
        // also keeps the stream alive for a writer that outlasts this coroutine.
        visit->close = [listener] { listener->stream.next_layer().close(); };
        co_await listener->stream.async_accept(request, use_awaitable);
        listener->stream.binary(true);

        struct Connection {
            Messaging& messaging;
            const int number;
            // Runs when a failed read throws out of the loop below, so the service hears of each
            // connection's end.
            ~Connection() { messaging.Disconnect(number); }
        };
        Messaging& messaging = service.Connections();
        const Connection connection{messaging, messaging.Connect([this, listener](Bytes frame) {
                                        Send(listener, std::move(frame));
                                    })};
        for (;;) {
            std::string frame;
            auto buffer = asio::dynamic_buffer(frame);
            co_await listener->stream.async_read(buffer, use_awaitable);
            visit->lastUse = Clock::now();
            messaging.Receive(connection.number, AsBytes(frame));
        }
    }

    /// What happens without being asked.
    Task Live() {
        constexpr std::chrono::seconds kPause(1);
        asio::steady_timer timer(io);
        for (;;) {
            // The pause starts after the last call has returned, so calls never overlap.
            timer.expires_after(kPause);
            co_await timer.async_wait(use_awaitable);
            service.Live(Now());
        }
    }

    Task WaitForEndOfInput() {
        // The descriptor object closes what it holds, so it gets a duplicate and standard input
        // itself stays open.
        asio::posix::stream_descriptor input(io, dup(STDIN_FILENO));
        std::array<char, 64> ignored;
        boost::system::error_code error;
        // The input's content doesn't matter. Its end arrives as an error, which leaves the loop
        // and stops the server.
        while (!error)
            co_await input.async_read_some(asio::buffer(ignored), asio::redirect_error(use_awaitable, error));
        io.stop();
    }

    /// One that belongs to a game has the game's time, even when somebody sets the device's clock.
    int64_t Now() const {
        return ahead + (belongsToGame ? static_cast<int64_t>(SteadySecondsSince1970() * 1000)
                                      : DateTime::UtcNow().ToUnixMilliseconds());
    }

    Service& service;
    const int64_t ahead;  ///< milliseconds
    bool belongsToGame = false;
    std::list<Visitor> visitors;  // outlives what is served, which goes with the next one
    asio::io_context io{1};
    asio::ip::tcp::acceptor acceptor;
};

Server::Server(Service& service, int port, int hoursAhead)
    : m_impl(std::make_unique<Impl>(service, port, hoursAhead)) {}

Server::~Server() = default;

int Server::Port() const {
    return m_impl->acceptor.local_endpoint().port();
}

void Server::Run(bool endsWithInput) {
    // Set before any task is started, because Now() depends on it.
    m_impl->belongsToGame = endsWithInput;
    asio::signal_set signals(m_impl->io, SIGINT, SIGTERM);
    signals.async_wait([this](const boost::system::error_code&, int) { m_impl->io.stop(); });
    asio::co_spawn(m_impl->io, m_impl->Accept(), asio::detached);
    asio::co_spawn(m_impl->io, m_impl->Live(), asio::detached);
    if (endsWithInput) asio::co_spawn(m_impl->io, m_impl->WaitForEndOfInput(), asio::detached);
    // Blocks until a signal or the end of input stops the context; the accept loop doesn't end by
    // itself.
    m_impl->io.run();
}

}  // namespace Backend
