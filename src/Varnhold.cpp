#include <cstdio>
#include <cstdlib>

#include "engine/Files.h"
#include "engine/Window.h"
#include "main/Program.h"

namespace Files = Engine::Files;

/// Two games with the same data would undo each other's settings. Answers what keeps this one from having
/// them, "" when all is well.
static std::string TakeData() {
    constexpr int kSecondsToEnd = 1;  // for a game that was just closed
    const std::string& folder = Files::PersistentFolder();
    if (folder == "." && !std::getenv("VARNHOLD_DATA"))
        return "The game can't write into your home folder.\n"
               "Start it with VARNHOLD_DATA=FOLDER, where FOLDER is one in which it can.";
    const int lock = Files::MakeFolder(folder) ? Files::Lock(folder + "/game", kSecondsToEnd) : -1;
    if (lock == Files::kInUse)
        return "The game is already running.\n"
               "A second player starts it with VARNHOLD_DATA=FOLDER, where FOLDER is one of their own.";
    return lock < 0 ? "The game can't write into its folder " + folder : "";
}

int main(int count, char** arguments) {
    Engine::LaunchOptions options;
    const std::string error = options.Parse(count, arguments);
    if (!error.empty()) {
        std::fprintf(stderr, "varnhold: %s\n", error.c_str());
        return 2;
    }
    if (options.isHelpWanted) {
        std::printf("varnhold [OPTION]...\n%s", Engine::LaunchOptions::kHelp);
        return 0;
    }
    const std::string obstacle = TakeData();
    if (!obstacle.empty()) {
        Engine::Window::ShowError(obstacle);
        return 1;
    }

    Brindlemark::Program program(options.scene);
    return Engine::Run(program, options);
}
