#pragma once

#include <chrono>
#include <string>

namespace Backend {

/// The backend as a process of its own, which the game starts when no other server is set. It ends with this
/// object, and with the game however that ends.
class LocalServer {
  public:
    /// Returns when it answers. It keeps the player's account in the folder. Throws when it can't start. Its
    /// port belongs to the game and is never free, so nobody else can take the place of a server that has
    /// ended.
    explicit LocalServer(std::string dataFolder);
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;

    /// Call it now and then: should the server have ended by itself, it starts again at the same address with
    /// another key, and this answers true. Throws when it can't, and tries again some seconds later.
    bool KeepRunning();

    /// "http://127.0.0.1:PORT"
    const std::string& Address() const { return m_address; }
    /// Nobody gets an answer there who doesn't send it as the header "SERVER_KEY".
    const std::string& Key() const { return m_key; }
    int ProcessId() const { return m_process; }

    /// How far the clocks of servers are ahead that start from now on. Tests let time pass with it.
    static inline int s_hoursAhead = 0;
    /// What the program has its listening socket as, when a game has started it.
    static constexpr int SOCKET = 3;

  private:
    void Start(bool isAnew = false);
    void TurnAway() const;

    struct Socket {
        ~Socket();
        const int file;
    };
    const Socket m_socket;
    const std::string m_dataFolder;
    std::string m_key, m_address;
    int m_process = 0;  ///< 0 when none runs
    int m_input = -1;   ///< its standard input; it ends when this is closed
    std::chrono::steady_clock::time_point m_nextStart;
};

}  // namespace Backend
