#include <cstdio>

#include "engine/Files.h"
#include "engine/Window.h"
#include "main/Program.h"

int main(int count, char** arguments) {
    Engine::LaunchOptions options;
    const std::string error = options.Parse(count, arguments);
    if (!error.empty()) {
        std::fprintf(stderr, "varnhold: %s\n", error.c_str());
        return 2;
    }
    // Two games with the same data would undo each other's settings.
    const std::string& folder = Engine::Files::PersistentFolder();
    if (!Engine::Files::MakeFolder(folder) || Engine::Files::Lock(folder + "/game") < 0) {
        Engine::Window::ShowError(
            "Either the game runs already, or it isn't allowed to write into its folder " + folder);
        return 1;
    }

    Brindlemark::Program program(options.scene);
    return Engine::Run(program, options);
}
