#include "backend/server/Server.h"

#include <arpa/inet.h>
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
#include <stdexcept>

#include "base/DateTime.h"
#include "base/Log.h"
#include "base/SteadyTime.h"
#include "base/Zip.h"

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

// What is taken in at once: of a body, and of all bodies. Strangers get little, and leave room for others.
constexpr uint64_t kLargestBody = 16 << 20, kMostAtOnce = 64 << 20;
constexpr uint64_t kLargestOfStrangers = 64 << 10, kMostOfStrangers = kMostAtOnce / 2;
constexpr std::chrono::seconds kSlowestBody(60);  // a busy machine is slow
/// What a listener may leave unread: games that stand still for longer come back and ask.
constexpr size_t kMostUnread = 4 << 20, kLargestFrame = 64 << 10;

Request RequestOf(const HttpRequest& request, Bytes body = {}) {
    const auto header = [&request](const char* name) { return std::string(request[name]); };
    return {std::string(request.method_string()),
            std::string(request.target()),
            header("Host"),
            header("PLAY_HASH"),
            header("SESSION_ID"),
            std::move(body),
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
    // Friends may have slow lines. The signature is that of the unpacked body; pictures are packed already.
    constexpr size_t kWorthPacking = 1000;
    if (answer.body.size() > kWorthPacking && !answer.contentType.starts_with("image/") &&
        request[http::field::accept_encoding].find("gzip") != std::string_view::npos) {
        result.set(http::field::content_encoding, "gzip");
        answer.body = Gzip(answer.body);
    }
    result.body() = std::move(answer.body);
    result.prepare_payload();
    return result;
}

}  // namespace

int Listen(int port, const std::string& ip) {
    const int file = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const int yes = 1;
    setsockopt(file, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    if (inet_pton(AF_INET, ip.c_str(), &address.sin_addr) != 1 ||
        bind(file, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
        listen(file, SOMAXCONN) != 0) {
        close(file);
        throw std::runtime_error("Can't listen on " + ip + ":" + std::to_string(port));
    }
    return file;
}

struct Server::Impl {
    Impl(Service& itsService, int socket, int hoursAhead)
        : service(itsService),
          ahead(hoursAhead * int64_t{3'600'000}),
          acceptor(io, asio::ip::tcp::v4(), socket) {}

    /// A connection. It counts as used whenever something comes in.
    struct Visitor {
        std::function<void()> close;
        Clock::time_point lastUse = Clock::now();
        uint64_t coming = 0;                                  ///< the size of a body that is being taken in
        Clock::time_point latest = Clock::time_point::max();  ///< by which it has to be there
    };
    /// On the list for as long as it is served.
    class Visit {
      public:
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
        asio::steady_timer pause(io);
        for (;;) {
            boost::system::error_code error;
            Socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
            if (error) {
                // There is no room for a file, or no memory. The same would happen at once.
                pause.expires_after(std::chrono::milliseconds(100));
                co_await pause.async_wait(use_awaitable);
                continue;
            }
            MakeRoom();
            asio::co_spawn(io, Serve(std::move(socket)), asio::detached);
        }
    }

    /// A process may have so many files open, and some have to be left for what players have.
    void MakeRoom() {
        constexpr size_t kForFiles = 50, kMost = 10'000;
        rlimit files = {};
        getrlimit(RLIMIT_NOFILE, &files);
        const size_t room = std::clamp<size_t>(files.rlim_cur, kForFiles + 1, kMost) - kForFiles;
        if (visitors.size() < room) return;
        const auto idlest = std::ranges::min_element(visitors, {}, &Visitor::lastUse);
        idlest->close();
    }

    /// Whether another web page than the server's own sends the request.
    bool IsFromForeignPage(const HttpRequest& request) const {
        const std::string origin(request[http::field::origin]);
        const std::string port = std::to_string(acceptor.local_endpoint().port());
        return !origin.empty() && origin != "http://127.0.0.1:" + port &&
               origin != "http://localhost:" + port;
    }

    uint64_t AllThatComes() const {
        uint64_t size = 0;
        for (const Visitor& visitor : visitors)
            size += visitor.coming;
        return size;
    }

    /// Lets go of a body, piece by piece: clients hear no answer before they have said everything.
    static Task Skip(Socket& socket, beast::flat_buffer& buffer, uint64_t size) {
        std::vector<char> piece(kLargestOfStrangers);
        const uint64_t known = std::min<uint64_t>(size, buffer.size());
        buffer.consume(known);
        for (uint64_t left = size - known; left > 0;)
            left -= co_await socket.async_read_some(
                asio::buffer(piece, std::min<uint64_t>(left, piece.size())), use_awaitable);
    }

    /// Ends with an exception when the client goes away.
    Task Serve(Socket socket) {
        const Visit visit(visitors);
        visit->close = [&socket] { socket.close(); };
        socket.set_option(asio::ip::tcp::no_delay(true));
        beast::flat_buffer buffer;
        for (;;) {
            http::request_parser<http::vector_body<uint8_t>> parser;
            parser.body_limit(kLargestBody);
            co_await http::async_read_header(socket, buffer, parser, use_awaitable);
            visit->lastUse = Clock::now();
            const HttpRequest& head = parser.get();
            const Request question = RequestOf(head);
            // The game tries again, with the key of this one.
            if (service.IsForAnother(question)) co_return;
            const bool isForeign = IsFromForeignPage(head);
            if (websocket::is_upgrade(head) && !isForeign)
                co_return co_await ServeFrames(std::move(socket), head, visit);

            // Only small ones may leave out their size.
            const uint64_t size =
                parser.content_length().value_or(parser.chunked() ? kLargestOfStrangers : 0);
            if (parser.chunked()) parser.body_limit(kLargestOfStrangers);
            const bool isKnown = size > 0 && !isForeign && service.IsKnown(question, Now()),
                       isTaken = isKnown || size <= kLargestOfStrangers;
            visit->coming = isTaken ? size : 0;
            visit->latest = Clock::now() + kSlowestBody;
            if (AllThatComes() > (isKnown ? kMostAtOnce : kMostOfStrangers)) co_return;
            if (isTaken)
                co_await http::async_read(socket, buffer, parser, use_awaitable);
            else
                co_await Skip(socket, buffer, size);
            visit->coming = 0;
            visit->latest = Clock::time_point::max();
            HttpRequest request = parser.release();

            const HttpAnswer answer =
                ToHttp(isForeign  ? Answer{.status = 403}
                       : !isTaken ? Answer{.playStatus = "ERROR", .playError = "SESSION_ERROR"}
                                  : service.Handle(RequestOf(request, std::move(request.body())), Now()),
                       request);
            co_await http::async_write(socket, answer, use_awaitable);
            if (!answer.keep_alive()) co_return;
        }
    }

    /// A live connection. It takes one frame at a time.
    struct Listener {
        explicit Listener(Socket socket) : stream(std::move(socket)) {}
        websocket::stream<Socket> stream;
        std::deque<Bytes> frames;
        size_t unread = 0;  ///< bytes of them
    };

    void Send(const std::shared_ptr<Listener>& listener, Bytes frame) {
        listener->unread += frame.size();
        if (listener->unread > kMostUnread) return listener->stream.next_layer().close();
        listener->frames.push_back(std::move(frame));
        if (listener->frames.size() == 1) asio::co_spawn(io, WriteFrames(listener), asio::detached);
    }

    static Task WriteFrames(std::shared_ptr<Listener> listener) {
        for (; !listener->frames.empty(); listener->frames.pop_front()) {
            co_await listener->stream.async_write(asio::buffer(listener->frames.front()), use_awaitable);
            listener->unread -= listener->frames.front().size();
        }
    }

    Task ServeFrames(Socket socket, HttpRequest request, const Visit& visit) {
        const auto listener = std::make_shared<Listener>(std::move(socket));
        visit->close = [listener] { listener->stream.next_layer().close(); };
        auto patience = websocket::stream_base::timeout::suggested(beast::role_type::server);
        patience.idle_timeout = s_longestSilence;
        listener->stream.set_option(patience);
        co_await listener->stream.async_accept(request, use_awaitable);
        listener->stream.binary(true);
        listener->stream.read_message_max(kLargestFrame);

        struct Connection {
            Messaging& messaging;
            const int number;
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

    void EndSlowOnes() {
        for (const Visitor& visitor : visitors)
            if (visitor.latest < Clock::now()) visitor.close();
    }

    /// What happens without being asked.
    Task DoWhatIsDue() {
        constexpr std::chrono::seconds kPause(1);
        asio::steady_timer timer(io);
        for (;;) {
            timer.expires_after(kPause);
            co_await timer.async_wait(use_awaitable);
            try {
                EndSlowOnes();
                service.DoWhatIsDue(Now());
            } catch (const std::exception& error) {
                LogOnce(LogLevel::Error, std::string("Nothing happens by itself: ") + error.what());
            }
        }
    }

    Task WaitForEndOfInput() {
        asio::posix::stream_descriptor input(io, dup(STDIN_FILENO));
        std::array<char, 64> ignored;
        boost::system::error_code error;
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

Server::Server(Service& service, int socket, int hoursAhead)
    : m_impl(std::make_unique<Impl>(service, socket, hoursAhead)) {}

Server::~Server() = default;

int Server::Port() const {
    return m_impl->acceptor.local_endpoint().port();
}

void Server::Run(bool endsWithInput) {
    m_impl->belongsToGame = endsWithInput;
    asio::signal_set signals(m_impl->io, SIGINT, SIGTERM);
    signals.async_wait([this](const boost::system::error_code&, int) { m_impl->io.stop(); });
    asio::co_spawn(m_impl->io, m_impl->Accept(), asio::detached);
    asio::co_spawn(m_impl->io, m_impl->DoWhatIsDue(), asio::detached);
    if (endsWithInput) asio::co_spawn(m_impl->io, m_impl->WaitForEndOfInput(), asio::detached);
    m_impl->io.run();
}

}  // namespace Backend
