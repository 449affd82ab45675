#include "engine/Platform.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "engine/Files.h"
#include "support/TestServer.h"

namespace Engine {

namespace {

TEST(Platform, FindsWeakDevices) {
    struct Case {
        int width, height, processors, memory;
        bool copiesTextures, isLowEnd;
    };
    const Case cases[] = {
        {1600, 900, 8, 8000, true, false}, {801, 1200, 3, 2000, true, false},
        {1600, 900, 8, 8000, false, true}, {1600, 900, 2, 8000, true, true},
        {1600, 900, 8, 1999, true, true},  {800, 1600, 8, 8000, true, true},
        {1600, 800, 8, 8000, true, true},
    };
    for (const Case& device : cases) {
        PlatformInfo info;
        info.SetScreen(device.width, device.height);
        info.processors = device.processors;
        info.memoryMegabytes = device.memory;
        info.copiesTextures = device.copiesTextures;
        EXPECT_EQ(info.IsLowEnd(), device.isLowEnd) << device.width << " x " << device.height;
    }
}

TEST(Platform, KnowsThisMachine) {
    const PlatformInfo& info = Platform::Info();
    EXPECT_GE(info.processors, 1);
    EXPECT_GT(info.memoryMegabytes, 100);
    EXPECT_EQ(info.platform, "Linux");
    EXPECT_EQ(info.uniqueId.size(), 32u);
    EXPECT_GE(info.language.size(), 2u);
}

/// Stands in for the system's own opener, and writes down the arguments that it gets.
TEST(Platform, HandsWebAddressesToTheSystemAsTheyAre) {
    const std::string folder = Files::PersistentFolder() + "/bin", opened = folder + "/opened";
    Files::DeleteFolder(folder);
    Files::MakeFolder(folder);
    ASSERT_TRUE(Files::Write(folder + "/xdg-open", "#!/bin/sh\nprintf '%s|' \"$@\" >> " + opened + "\n"));
    std::filesystem::permissions(folder + "/xdg-open", std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder + ":" + path).c_str(), 1);

    const std::string address = "https://example.org/help?a=1&b=$(touch x);`c` 'd'";
    EXPECT_TRUE(Platform::OpenAddress(address));
    for (const char* refused : {"file:///etc/passwd", "javascript:alert(1)", "--help", ""})
        EXPECT_FALSE(Platform::OpenAddress(refused)) << refused;
    EXPECT_TRUE(WaitUntil([&] { return Files::Size(opened) > 0; }));
    EXPECT_EQ(AsText(Files::Read(opened).value()), address + "|");
    EXPECT_TRUE(Platform::OpenAddress("market://details?id=varnhold")) << "the store's own links, too";
    setenv("PATH", (folder + "/none").c_str(), 1);
    EXPECT_FALSE(Platform::OpenAddress(address)) << "nothing is there to open it";
    setenv("PATH", path.c_str(), 1);
}

}  // namespace
}  // namespace Engine
