#include "backend/server/LocalServer.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "backend/server/Server.h"
#include "base/Crypto.h"
#include "base/Log.h"
#include "base/Numbers.h"

extern char** environ;

namespace Backend {

namespace {

struct Pipe {
    Pipe() {
        if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("No pipe to the local server");
    }
    ~Pipe() {
        for (const int end : ends) {
            if (end >= 0) close(end);
        }
    }
    int ends[2] = {-1, -1};  ///< for reading, for writing
};

/// The first line that comes within the time, or less when there is none.
std::string ReadLine(int file, int milliseconds) {
    std::string line;
    char character = 0;
    pollfd waiting{file, POLLIN, 0};
    while (poll(&waiting, 1, milliseconds) > 0 && read(file, &character, 1) == 1 && character != '\n')
        line += character;
    return line;
}

/// The program lies beside the game's.
std::string ProgramPath() {
    return std::filesystem::read_symlink("/proc/self/exe").replace_filename("varnhold-backend").string();
}

}  // namespace

LocalServer::Socket::~Socket() {
    close(file);
}

LocalServer::LocalServer(std::string dataFolder) : m_socket{Listen(0)}, m_dataFolder(std::move(dataFolder)) {
    Start();
}

void LocalServer::Start(bool isAnew) {
    m_key = NewGuid();
    Pipe input, output;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, input.ends[0], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, output.ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, m_socket.file, SOCKET);
    posix_spawn_file_actions_addclosefrom_np(&actions, SOCKET + 1);
    const std::string program = ProgramPath();
    const std::string hours = std::to_string(s_hoursAhead);
    // Something that is stored may have ended the last one.
    const char* const arguments[] = {program.c_str(),
                                     "--child",
                                     "--data",
                                     m_dataFolder.c_str(),
                                     "--hours",
                                     hours.c_str(),
                                     isAnew ? "--doubt" : nullptr,
                                     nullptr};
    const int error = posix_spawn(&m_process, program.c_str(), &actions, nullptr,
                                  const_cast<char* const*>(arguments), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0) {
        m_process = 0;
        throw std::runtime_error("Can't start " + program);
    }

    close(std::exchange(output.ends[1], -1));
    m_input = std::exchange(input.ends[1], -1);
    const std::string firstLine = m_key + "\n";
    const bool isTold = write(m_input, firstLine.data(), firstLine.size()) == std::ssize(firstLine);
    constexpr int kPatienceMs = 30'000;
    const std::optional<int32_t> port = ParseInt32(ReadLine(output.ends[0], kPatienceMs));
    if (!port || !isTold) {
        kill(m_process, SIGKILL);
        waitpid(std::exchange(m_process, 0), nullptr, 0);
        close(m_input);
        throw std::runtime_error("The local server doesn't start");
    }
    m_address = "http://127.0.0.1:" + std::to_string(*port);
}

/// Closes connections while no server runs, so that nobody waits for an answer.
void LocalServer::TurnAway() const {
    for (int visitor; (visitor = accept(m_socket.file, nullptr, nullptr)) >= 0;)
        close(visitor);
}

bool LocalServer::KeepRunning() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::seconds kPause(5);  // the game stands still while it starts
    if (m_process != 0) {
        if (waitpid(m_process, nullptr, WNOHANG) == 0) return false;
        Log(LogLevel::Warning, "The local server has ended; it starts again");
        m_process = 0;
        close(m_input);
    }
    if (Clock::now() < m_nextStart) {
        TurnAway();
        return false;
    }
    m_nextStart = Clock::now() + kPause;
    Start(true);
    return true;
}

LocalServer::~LocalServer() {
    if (m_process == 0) return;
    close(m_input);
    for (int tenths = 0; tenths < 50; ++tenths) {
        if (waitpid(m_process, nullptr, WNOHANG) != 0) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    kill(m_process, SIGKILL);
    waitpid(m_process, nullptr, 0);
}

}  // namespace Backend
