#pragma once

#include <functional>
#include <memory>

#include "backend/server/Service.h"

namespace Backend {

/// A socket that listens on the loopback address. Port 0 takes a free one. Throws when the port is taken.
int Listen(int port);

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

  private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

}  // namespace Backend
