#include <gtest/gtest.h>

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
    testing::UnitTest::GetInstance()->listeners().Append(new LeakCheck);
    return RUN_ALL_TESTS();
}
