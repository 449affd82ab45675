#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "base/Object.h"

// Releases are built without the memory checks.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(
    void (*taken)(const volatile void*, size_t), void (*givenBack)(const volatile void*));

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

/// A program may be told to run one group of its tests only. Those that tests start get theirs by name.
class Group : public testing::EmptyTestEventListener {
    void OnTestProgramStart(const testing::UnitTest&) override {
        unsetenv("GTEST_TOTAL_SHARDS");
        unsetenv("GTEST_SHARD_INDEX");
    }
};

constexpr std::string_view kFolderName = "varnhold-run-";

/// In memory, if there is plenty: the game waits for the disk whenever it saves something.
std::filesystem::path TemporaryFolder() {
    constexpr uintmax_t kPlenty = uintmax_t{4} << 30;
    const std::filesystem::path inMemory = "/dev/shm";
    std::error_code error;
    const std::filesystem::space_info space = std::filesystem::space(inMemory, error);
    return !error && space.available >= kPlenty ? inMemory : std::filesystem::temp_directory_path();
}

/// Until the process ends. Its number wouldn't tell others that it lives: each container counts its own.
bool TryToLock(const std::filesystem::path& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle >= 0 && flock(handle, LOCK_EX | LOCK_NB) == 0) return true;
    if (handle >= 0) close(handle);
    return false;
}

/// Tests that were killed leave their folders behind.
void RemoveLeftovers(const std::filesystem::path& parent) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(parent, error)) {
        const std::string name = entry.path().filename();
        if (name.starts_with(kFolderName) && TryToLock(entry.path()))
            std::filesystem::remove_all(entry.path(), error);
    }
}

std::filesystem::path MakeFolder(const std::filesystem::path& parent) {
    std::string folder;
    do {
        folder = parent / (std::string(kFolderName) + "XXXXXX");
        if (!mkdtemp(folder.data())) {
            std::perror("No folder for the tests' data");
            std::exit(1);
        }
    } while (!TryToLock(folder));
    return folder;
}

/// Called for each new block of memory. Large ones, such as a device's textures, are taken and given back
/// again and again, and the system would need longer for their thousands of small pages than the game for its
/// work.
void TakeLargePages(const volatile void* block, size_t size) {
    constexpr size_t kLarge = size_t{1} << 20, kPage = 4096;
    if (size < kLarge) return;
    const uintptr_t begin = (reinterpret_cast<uintptr_t>(block) + kPage - 1) / kPage * kPage;
    madvise(reinterpret_cast<void*>(begin), size - kPage, MADV_HUGEPAGE);
}

}  // namespace

// The search for leaks crashes now and then when it looks into the thread data of a graphics driver. Freed
// memory is held back for a while, so that its use is noticed; the usual 256 MB of it would double the time
// of played tests.
constexpr const char* kMemoryChecks =
    "intercept_tls_get_addr=0:malloc_context_size=12:quarantine_size_mb=16:"
    "allocator_release_to_os_interval_ms=-1";

extern "C" const char* __asan_default_options() {
    return kMemoryChecks;
}

// The sound library never gives back some memory of damaged files, nor Debian 13's graphics driver some of
// its own, and the search doesn't see what the system's list of fonts still holds.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:vorbis_info_init\nleak:libgallium\nleak:libfontconfig";
}

int main(int count, char** arguments) {
    if (__sanitizer_install_malloc_and_free_hooks)
        __sanitizer_install_malloc_and_free_hooks(&TakeLargePages, [](const volatile void*) {});
    const bool isSecond = std::getenv("VARNHOLD_ENDS_WITH_PARENT");
    if (isSecond) prctl(PR_SET_PDEATHSIG, SIGKILL);
    // For the servers that tests start. Nobody would see what they tell of leaks when they end.
    setenv("ASAN_OPTIONS", (std::string(kMemoryChecks) + ":detect_leaks=0").c_str(), 0);
    // The software renderer draws in the test's own thread: as many tests as processors run at a time, and
    // Debian 12's now and then frees what its own threads still use.
    setenv("LP_NUM_THREADS", "0", 0);
    // Graphics cards differ by a pixel here and there, so no test draws with one, whatever was set. So do
    // processors, unless the renderer reads pictures in its precise way.
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    setenv("__EGL_VENDOR_LIBRARY_FILENAMES", "/usr/share/glvnd/egl_vendor.d/50_mesa.json", 1);
    setenv("GALLIVM_PERF", "no_aos_sampling", 1);
    // Far from UTC, with half hours and summer time, so that it shows when a local time passes for another.
    // Games that a test starts beside its own are played on the other side of the world.
    setenv("TZ", isSecond ? "America/St_Johns" : "Australia/Adelaide", 1);
    testing::InitGoogleTest(&count, arguments);
    // Tests name their files from the repository's root; the program is in build/NAME/bin.
    std::filesystem::current_path(std::filesystem::canonical("/proc/self/exe").parent_path() / "../../..");
    testing::UnitTest::GetInstance()->listeners().Append(new Group);
    testing::UnitTest::GetInstance()->listeners().Append(new LeakCheck);

    // What the game keeps on the disk goes to a folder of this run's own, not to the player's.
    const std::filesystem::path temporary = TemporaryFolder();
    RemoveLeftovers(temporary);
    const std::filesystem::path data = MakeFolder(temporary);
    setenv("VARNHOLD_DATA", data.c_str(), 1);
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(data);
    return result;
}
