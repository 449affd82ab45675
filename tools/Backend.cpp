// The local server: varnhold-backend [--data FOLDER] [--port N] [--child]. It writes its port as the first
// line of its output.

#include <iostream>
#include <string_view>

#include "backend/Server.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "data/Config.h"
#include "engine/Files.h"

namespace Files = Engine::Files;

namespace {

struct Options {
    std::string data;
    int port = 0;
    bool isChild = false;  ///< ends with the game that started it
};

Options ReadOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = arguments[i];
        const std::string_view value = i + 1 < count ? arguments[i + 1] : "";
        if (option == "--child") {
            options.isChild = true;
        } else if (option == "--data" && !value.empty()) {
            options.data = arguments[++i];
        } else if (option == "--port" && ParseInt32(value)) {
            options.port = *ParseInt32(arguments[++i]);
        } else {
            throw std::runtime_error("Usage: varnhold-backend [--data FOLDER] [--port N] [--child]");
        }
    }
    if (options.data.empty()) options.data = Files::PersistentFolder() + "/Server";
    return options;
}

void Run(const Options& options) {
    Corbeline::Config::m_config = New<Corbeline::Configuration>();
    Files::MakeFolder(options.data);
    const std::string game = Files::ShippedFolder() + "/game";
    Backend::Service service(Backend::SampleGame::Load(game), options.data + "/world",
                             Backend::LoadTexts(Files::ShippedFolder() + "/languages", game));
    EndFrame();
    Backend::Server server(service, options.port);
    std::cout << server.Port() << std::endl;
    server.Run(options.isChild);
}

}  // namespace

int main(int count, char** arguments) {
    try {
        Run(ReadOptions(count, arguments));
    } catch (const std::exception& error) {
        LogError(error.what());
        return 1;
    }
    Corbeline::Config::m_config = nullptr;
    EndFrame();
    return 0;
}
