#include <cstdio>

#include "main/Program.h"

int main(int count, char** arguments) {
    Engine::LaunchOptions options;
    const std::string error = options.Parse(count, arguments);
    if (!error.empty()) {
        std::fprintf(stderr, "varnhold: %s\n", error.c_str());
        return 2;
    }
    Brindlemark::Program program;
    return Engine::Run(program, options);
}
