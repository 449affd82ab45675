/*
 * Runs the gallery as an engine application. The options are parsed first, so that a wrong one
 * (exit code 2) or a call for help (0) ends the program before Run starts; otherwise Run's result
 * is the exit code.
 */
#include "gallery/Gallery.h"

#include <cstdio>

#include "engine/Application.h"

/// Shows the gallery in a window; with --shot FILE, saves its picture.
int main(int count, char** arguments) {
    struct Viewer final : Engine::Application {
        void OnStart() override { BuildGallery(); }
    };
    Engine::LaunchOptions options;
    options.title = "Varnhold: gallery";
    const std::string problem = options.Parse(count, arguments);
    if (!problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 2;
    }
    if (options.isHelpWanted) {
        std::printf("varnhold-gallery [OPTION]...\n%s", Engine::LaunchOptions::kHelp);
        return 0;
    }
    // A picture without a number of frames gets 90 of them, off the screen; a number that was
    // given leaves both settings alone.
    if (!options.shot.empty() && options.frames == 0) {
        options.frames = 90;
        options.offScreen = true;
    }
    Viewer viewer;
    return Engine::Run(viewer, options);
}
