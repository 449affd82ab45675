/*
 * A server for tests that hands requests on to the real one and then spoils the answers until
 * their path is mended. Answer decides for each request, PassOn fetches the real answer, and the
 * Mend methods change the decision from the thread of the test. Frames of the real-time connection
 * do not go to the real server but to a Messaging of its own. The paths with trouble and the
 * mended ones are shared between threads and guarded by one lock.
 */
#pragma once

#include <algorithm>
#include <atomic>
#include <mutex>
#include <set>

#include "backend/core/Messaging.h"
#include "base/Text.h"
#include "data/HashGenerator.h"
#include "engine/WebRequest.h"
#include "support/TestServer.h"

/// Stands between the game and its server. Each path has trouble until it is mended: the server does what it
/// is asked, but its answers get lost.
class TroubledServer {
  public:
    /// A port is given when one that is gone comes back.
    TroubledServer(std::string realServer, TestAnswer trouble, std::string onlyPath, int port = 0)
        : m_realServer(std::move(realServer)),
          m_trouble(std::move(trouble)),
          m_onlyPath(std::move(onlyPath)),
          m_port(port) {}

    std::string Address() const { return m_server.Address(""); }
    int Port() const { return m_server.Port(); }
    /// Mends the paths that have had trouble so far, and answers them.
    std::set<std::string> Mend() {
        const std::lock_guard guard(m_lock);
        // Moves the paths over, so that HadTrouble tells of later trouble only. The result holds
        // the paths of earlier calls too.
        m_mended.merge(m_troubled);
        return m_mended;
    }

    /// How often something was asked there.
    int64_t Count(std::string_view path) const {
        // Compares only the beginning, so a query does not matter, but "/clan" also counts
        // "/clans".
        return std::ranges::count_if(m_server.Requests(), [path](const TestRequest& request) {
            return request.target.starts_with(path);
        });
    }

    /// Those of the real-time connection, which has no other trouble.
    void BreakSockets() { m_server.BreakSockets(); }

    /// Without asking the server at all.
    void Refuse() { m_refuses = true; }
    bool HadTrouble() {
        const std::lock_guard guard(m_lock);
        return !m_troubled.empty();
    }
    // Unlike Mend this also covers paths nobody has asked for yet, and it ends a refusal.
    void MendAll() {
        const std::lock_guard guard(m_lock);
        m_isMended = true;
    }

  private:
    TestAnswer Answer(const TestRequest& request) {
        // The query is cut off, so "/a?x=1" and "/a?x=2" are mended together.
        const std::string path = Split(request.target, '?')[0];
        // Asked twice, before and after the request is passed on. The lock is held only for the
        // question, so the test can mend a path while the real server is still at work, and the
        // true answer then gets through.
        const auto isWell = [&] {
            const std::lock_guard guard(m_lock);
            return m_isMended || (!m_onlyPath.empty() && m_onlyPath != path) || m_mended.contains(path);
        };
        TestAnswer answer;
        if (!m_refuses || isWell()) answer = PassOn(request);
        EndThread();
        if (isWell()) return answer;
        const std::lock_guard guard(m_lock);
        m_troubled.insert(path);
        // A delay keeps the true answer and only makes it late. Without one, the given trouble
        // replaces it.
        if (m_trouble.delay > 0) {
            answer.delay = m_trouble.delay;
            return answer;
        }
        answer = m_trouble;
        for (auto& [name, value] : answer.headers) {
            // An empty hash in the trouble asks for a fitting one. It depends on the target of the
            // request, so it cannot be written down beforehand.
            if (name == "play_hash" && value.empty())
                value = Corbeline::HashGenerator::GenerateHash(request.target, AsBytes(answer.body));
        }
        return answer;
    }
    // Blocks until the real server has answered. Only the headers named here travel on, and only
    // two come back, so a new header the game depends on has to be added.
    TestAnswer PassOn(const TestRequest& request) const {
        const ByteView body = AsBytes(request.body);
        const Ref<Engine::WebRequest> passed = New<Engine::WebRequest>(
            m_realServer + request.target, request.method, Bytes(body.begin(), body.end()));
        for (const char* name :
             {"Host", "PLAY_HASH", "SESSION_ID", "PLAYER_ID", "SERVER_KEY", "Content-Type"}) {
            if (const std::string value = request.Header(name); !value.empty())
                passed->SetHeader(name, value);
        }
        passed->Send();
        WaitUntil([&] { return passed->IsDone(); });
        return {.status = passed->Status(),
                .body = std::string(passed->Text()),
                .headers = {{"play_status", passed->Header("play_status")},
                            {"play_hash", passed->Header("play_hash")}}};
    }

    const std::string m_realServer;
    const TestAnswer m_trouble;
    const std::string m_onlyPath;
    const int m_port;
    std::mutex m_lock;
    bool m_isMended = false;
    // Atomic because Answer reads it without the lock.
    std::atomic<bool> m_refuses = false;
    std::set<std::string> m_troubled, m_mended;
    // Everybody may listen to everything.
    std::vector<TestFrame> m_frames;
    Backend::Messaging m_messaging{
        {[](std::string_view) { return "player"; }, [](auto&&...) { return true; }}};
    // Whatever Messaging sends is collected in m_frames, which is therefore declared before it.
    const int m_connection =
        m_messaging.Connect([this](const Bytes& frame) { m_frames.push_back({std::string(AsText(frame))}); });
    // Stays the last member: its handlers use all the others, which must exist before it starts
    // and until it is gone.
    TestServer m_server{[this](const TestRequest& request) { return Answer(request); },
                        [this](const TestFrame& frame) {
                            // Leaves only the frames that this one brings about as the reply.
                            m_frames.clear();
                            m_messaging.Receive(m_connection, AsBytes(frame.bytes));
                            return m_frames;
                        },
                        m_port};
};
