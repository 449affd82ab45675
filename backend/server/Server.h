#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>

#include "backend/server/Service.h"

namespace Backend {

/// A socket that listens on an IPv4 address of this machine, or on all of them with "0.0.0.0". Port 0 takes a
/// free one. Throws when the port is taken or the address is none.
int Listen(int port, const std::string& ip = "127.0.0.1");

/// Brings requests from the network to a service: HTTP and web sockets. All of it happens on the thread that
/// calls Run().
class Server {
  public:
    /// Takes over a socket that listens. Its clock may be ahead, for tests.
    Server(Service& service, int socket, int hoursAhead = 0);
    ~Server();

    int Port() const;
    /// Until the process is told to end. With `endsWithInput`, also when standard input is closed: whoever
    /// started the process holds the other end, and lets go of it however it ends.
    void Run(bool endsWithInput);

    /// After which a live connection ends: devices that fall asleep or leave the network say no goodbye.
    static inline std::chrono::seconds s_longestSilence{300};

  private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

}  // namespace Backend
