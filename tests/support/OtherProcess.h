#pragma once

#include <gtest/gtest.h>
#include <spawn.h>

#include <cstdlib>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

/// The test that runs, as a filter.
inline std::string ThisTest() {
    const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
    return std::string(test->test_suite_name()) + "." + test->name();
}

/// Plays a test in a process and process group of its own, with more settings in its environment. It ends
/// when this process does, even if that is killed.
inline pid_t PlayInOtherProcess(const std::string& test,
                                std::vector<std::pair<const char*, std::string>> settings) {
    settings.emplace_back("VARNHOLD_ENDS_WITH_PARENT", "1");
    for (const auto& [name, value] : settings)
        setenv(name, value.c_str(), 1);
    std::string program = "/proc/self/exe", filter = "--gtest_filter=" + test, brief = "--gtest_brief=1";
    char* const arguments[] = {program.data(), filter.data(), brief.data(), nullptr};
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    pid_t process = 0;
    const int error = posix_spawn(&process, program.c_str(), nullptr, &attributes, arguments, environ);
    posix_spawnattr_destroy(&attributes);
    for (const auto& [name, value] : settings)
        unsetenv(name);
    if (error != 0) throw std::runtime_error("can't start " + test);
    return process;
}
