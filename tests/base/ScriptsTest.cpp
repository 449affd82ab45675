#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

namespace {

/// Else the tools that build would fail at some file, and not say why.
TEST(Scripts, RefuseFoldersWhoseNamesCantBeBuiltIn) {
    namespace fs = std::filesystem;
    const fs::path root = fs::temp_directory_path() / ("varnhold-folders-" + std::to_string(getpid()));
    const struct {
        const char* name;
        bool isRefused;
    } cases[] = {
        {"-it's (fine) & schön, 100%", false},
        {"a$b", true},
        {"a[b", true},
        {"a]b", true},
        {"a;b", true},
        {"a#b", true},
        {"a\"b", true},
        {"a\\b", true},
        {"a`b", true},
        {"a|b", true},
        {"a<b", true},
        {"a>b", true},
        {"a\nb", true},
    };
    for (const auto& [name, isRefused] : cases) {
        const fs::path scripts = root / name / "scripts";
        fs::create_directories(scripts);
        fs::copy(fs::absolute("scripts/common.sh"), scripts);
        std::ofstream(scripts / "packages.txt");
        setenv("SCRIPTS", scripts.c_str(), 1);
        EXPECT_EQ(std::system("bash -c 'source \"$SCRIPTS/common.sh\"' 2>/dev/null") != 0, isRefused) << name;
    }
    unsetenv("SCRIPTS");
    fs::remove_all(root);
}

}  // namespace
