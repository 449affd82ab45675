#include <gtest/gtest.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "base/Object.h"

namespace {

/// A test that leaves objects behind has a leak or a cycle that nothing takes apart.
class LeakCheck : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        EndFrame();
        std::string left;
        for (const auto& [name, count] : LiveObjects())
            left += " " + name + " x" + std::to_string(count);
        if (!left.empty()) ADD_FAILURE() << "objects left behind:" << left;
    }
};

constexpr std::string_view kFolderName = "varnhold-test-";

/// In memory, if there is plenty: the game waits for the disk whenever it saves something.
std::filesystem::path TemporaryFolder() {
    constexpr uintmax_t kPlenty = uintmax_t{4} << 30;
    const std::filesystem::path inMemory = "/dev/shm";
    std::error_code error;
    const std::filesystem::space_info space = std::filesystem::space(inMemory, error);
    return !error && space.available >= kPlenty ? inMemory : std::filesystem::temp_directory_path();
}

/// Tests that were killed leave their folders behind.
void RemoveLeftovers(const std::filesystem::path& folder) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = entry.path().filename();
        if (!name.starts_with(kFolderName)) continue;
        const int process = std::atoi(name.c_str() + kFolderName.size());
        if (process > 0 && kill(process, 0) != 0 && errno == ESRCH)
            std::filesystem::remove_all(entry.path(), error);
    }
}

}  // namespace

// The search for leaks crashes now and then when it looks into the thread data of a graphics driver.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// The sound library never gives back some memory of damaged files.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:vorbis_info_init";
}

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    std::filesystem::current_path(REPOSITORY);  // tests name their files from here
    testing::UnitTest::GetInstance()->listeners().Append(new LeakCheck);

    // What the game keeps on the disk goes to a folder of this run's own, not to the player's.
    const std::filesystem::path temporary = TemporaryFolder();
    RemoveLeftovers(temporary);
    const std::filesystem::path data = temporary / (std::string(kFolderName) + std::to_string(getpid()));
    setenv("VARNHOLD_DATA", data.c_str(), 1);
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(data);
    return result;
}
