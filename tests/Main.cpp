#include <filesystem>

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "base/Log.h"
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

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    std::filesystem::current_path(REPOSITORY);  // tests name their files from here
    testing::UnitTest::GetInstance()->listeners().Append(new LeakCheck);

    // What the game keeps on the disk goes to a folder of this run's own, not to the player's.
    const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("varnhold-test-" + std::to_string(getpid()));
    setenv("VARNHOLD_DATA", data.c_str(), 1);
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(data);
    return result;
}
