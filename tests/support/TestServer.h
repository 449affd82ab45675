#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// What a client asked, as it arrived.
struct TestRequest {
    std::string line;  ///< "GET /units?id=7 HTTP/1.1"
    std::string method;
    std::string target;  ///< "/units?id=7"
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    int connection = 0;  ///< its number, from 1

    /// The header of that name in any letter case, "" when there is none.
    std::string Header(std::string_view name) const;
};

struct TestAnswer {
    int status = 200;  ///< 0 closes the connection without a word
    std::string body;
    std::vector<std::pair<std::string, std::string>> headers;
    double delay = 0;                          ///< seconds before the answer begins
    const std::atomic<bool>* isDue = nullptr;  ///< the answer doesn't begin before that is true
    double pause = 0;                          ///< seconds in the middle of the body
    bool breaks = false;                       ///< closes the connection in the middle of the body
};

struct TestFrame {
    std::string bytes;
    bool binary = true;
    bool operator==(const TestFrame&) const = default;
};

/// A web server for one test, on a free port of the loopback address:
///
///     TestServer server([](const TestRequest& request) { return TestAnswer{.body = "hello"}; });
///     WebRequest request(server.Address("/greeting"));
///
/// It works on a thread of its own, and so do the handlers: they may not touch the game's objects.
class TestServer {
  public:
    using Handler = std::function<TestAnswer(const TestRequest&)>;
    /// Answers a web socket's frame with any number of others.
    using FrameHandler = std::function<std::vector<TestFrame>(const TestFrame&)>;

    /// Without a handler all requests get an empty answer. A port is given when the address of a server that
    /// is gone has to answer again.
    explicit TestServer(Handler handler = {}, FrameHandler frameHandler = {}, int port = 0);
    ~TestServer();

    /// The scheme is http, https, ws or wss. Clients don't trust the secure ones until they are told to trust
    /// the certificate.
    std::string Address(std::string_view target = "/", std::string_view scheme = "http") const;
    int Port() const;
    std::string CertificateFile() const;

    /// All requests and frames so far.
    std::vector<TestRequest> Requests() const;
    std::vector<TestFrame> Frames() const;

    // --- For all open web sockets.
    int SocketCount() const;
    void Send(TestFrame frame);
    void CloseSockets(std::string reason = {});
    void BreakSockets();

  private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

/// Waits for what other threads do; answers false when it didn't come to pass in time.
bool WaitUntil(const std::function<bool()>& condition, double seconds = 10);
