#include <sys/stat.h>

#include <csignal>
#include <cstdio>
#include <iostream>
#include <optional>
#include <string_view>

#include "backend/server/LocalServer.h"
#include "backend/server/Server.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "data/Config.h"
#include "engine/Files.h"

namespace Files = Engine::Files;

namespace {

constexpr const char* kHelp =
    "varnhold-backend [OPTION]...\n"
    "The local server. The first line that it writes is its port.\n"
    "  --data FOLDER  keeps there what players have\n"
    "  --port N       listens there instead of on a free port\n"
    "  --address IP   listens there instead of on 127.0.0.1; 0.0.0.0 lets other machines in, too\n"
    "  --hours N      its clock is so many hours ahead\n"
    "  --doubt        first looks for damage in all that is stored, however long that takes\n"
    "  --child        belongs to the game that starts it: gets the socket on which it listens from there,\n"
    "                 reads the key that opens it as the first line of its input, and ends with that input\n";

struct Options {
    std::string data, address = "127.0.0.1";
    int port = 0, hoursAhead = 0;
    bool isChild = false;  ///< ends with the game that started it
    bool isDoubtful = false;
    bool isHelpWanted = false;
};

/// None when they are wrong.
std::optional<Options> ReadOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = arguments[i];
        const std::string_view value = i + 1 < count ? arguments[i + 1] : "";
        const std::optional<int32_t> number = ParseInt32(value);
        if (option == "--help") {
            options.isHelpWanted = true;
            return options;
        } else if (option == "--child") {
            options.isChild = true;
        } else if (option == "--doubt") {
            options.isDoubtful = true;
        } else if (option == "--data" && !value.empty()) {
            options.data = arguments[++i];
        } else if (option == "--port" && number && std::in_range<uint16_t>(*number)) {
            options.port = *number;
            ++i;
        } else if (option == "--address" && !value.empty()) {
            options.address = arguments[++i];
        } else if (option == "--hours" && number) {
            options.hoursAhead = *number;
            ++i;
        } else {
            return {};
        }
    }
    if (options.data.empty()) options.data = Files::PersistentFolder() + "/Server";
    return options;
}

void Run(const Options& options) {
    umask(S_IRWXG | S_IRWXO);  // what players have and who they are is nobody else's business
    signal(SIGXFSZ, SIG_IGN);  // a file that can't grow is like a full disk
    std::string key;
    if (options.isChild) std::getline(std::cin, key);
    Corbeline::Config::m_config = New<Corbeline::Configuration>();
    const std::string folder = Files::ShippedFolder() + "/game";
    Backend::SampleGame* game = Backend::SampleGame::Load(folder);
    const char* tutorial = std::getenv("VARNHOLD_TUTORIAL");
    game->hasBeginners = !tutorial || tutorial != std::string_view("0");
    Backend::Service service(game, options.data,
                             Backend::LoadTexts(Files::ShippedFolder() + "/languages", folder), key);
    if (options.isDoubtful) service.LookThroughEverything();
    EndFrame();
    const int socket =
        options.isChild ? Backend::LocalServer::SOCKET : Backend::Listen(options.port, options.address);
    Backend::Server server(service, socket, options.hoursAhead);
    std::cout << server.Port() << std::endl;
    server.Run(options.isChild);
}

}  // namespace

int main(int count, char** arguments) {
    const std::optional<Options> options = ReadOptions(count, arguments);
    if (!options || options->isHelpWanted) {
        std::fputs(kHelp, options ? stdout : stderr);
        return options ? 0 : 2;
    }
    try {
        Run(*options);
    } catch (const std::exception& error) {
        LogError(error.what());
        return 1;
    }
    Corbeline::Config::m_config = nullptr;
    EndFrame();
    return 0;
}
