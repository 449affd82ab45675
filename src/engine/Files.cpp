#include "engine/Files.h"

#include <SDL_filesystem.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <system_error>
#include <thread>

#include "base/Log.h"

namespace Engine::Files {

namespace fs = std::filesystem;

namespace {

/// Answers whether the step went well; otherwise logs what failed.
bool Check(const std::error_code& error, const char* what, const std::string& path) {
    if (error) LogWarning(std::string(what) + " failed: " + path + ": " + error.message());
    return !error;
}

std::error_code LastError() {
    return {errno, std::generic_category()};
}

std::string WithoutSlash(std::string folder) {
    while (folder.size() > 1 && folder.ends_with('/'))
        folder.pop_back();
    return folder;
}

/// Whoever reads what the game keeps could play in its player's place.
void HideFromOthers(const std::string& folder) {
    std::error_code error;
    fs::permissions(folder, fs::perms::group_all | fs::perms::others_all, fs::perm_options::remove, error);
    if (error) LogOnce(LogLevel::Warning, "Others may look into " + folder + ": " + error.message());
}

std::string FindPersistentFolder() {
    if (const char* chosen = std::getenv("VARNHOLD_DATA")) {
        std::string folder = WithoutSlash(chosen);
        const bool isNew = !FolderExists(folder);  // one that was there may be for others, too
        if (MakeFolder(folder) && isNew) HideFromOthers(folder);
        return folder;
    }
    char* found = SDL_GetPrefPath("", "varnhold");
    if (!found) {
        LogError("No folder to keep the game's files in; they go to the current one");
        return ".";
    }
    std::string folder = found;
    SDL_free(found);
    return WithoutSlash(folder);
}

/// Programs that never ask for the folder, such as those that make assets, don't need one.
std::atomic<bool> s_hasPersistentFolder = false;

std::string& PersistentFolderVariable() {
    static std::string folder = FindPersistentFolder();
    s_hasPersistentFolder = true;
    return folder;
}

bool IsPersistent(const std::string& path) {
    return s_hasPersistentFolder && path.starts_with(PersistentFolder() + "/");
}

mode_t ModeOf(const std::string& path) {
    return IsPersistent(path) ? 0600 : 0666;
}

/// Opens a file's draft for this writer alone. One that was killed may have left it.
int OpenDraft(const std::string& draft, mode_t mode) {
    while (true) {
        const int file = open(draft.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, mode);
        if (file < 0) return file;
        while (flock(file, LOCK_EX) != 0 && errno == EINTR) {
        }
        // The draft that another writer held until now has taken its place.
        struct stat held = {}, current = {};
        fstat(file, &held);
        if (stat(draft.c_str(), &current) == 0 && held.st_ino == current.st_ino) return file;
        close(file);
    }
}

std::error_code WriteAll(int file, ByteView content) {
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written >= 0)
            content = content.subspan(static_cast<size_t>(written));
        else if (errno != EINTR)
            return LastError();
    }
    return {};
}

/// The system does it, without the content passing through the game.
std::error_code CopyAll(int file, const std::string& path) {
    constexpr size_t kAtOnce = 1 << 30;
    const int source = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (source < 0) return LastError();
    ssize_t copied = 1;
    while (copied > 0 || (copied < 0 && errno == EINTR))
        copied = sendfile(file, source, nullptr, kAtOnce);
    const std::error_code error = copied < 0 ? LastError() : std::error_code();
    close(source);
    return error;
}

/// A device or a pipe, which no file may take the place of.
template <class Fill>
bool PourInto(const std::string& path, const Fill& fill) {
    const int file = open(path.c_str(), O_WRONLY | O_CLOEXEC);
    const std::error_code error = file < 0 ? LastError() : fill(file);
    if (file >= 0) close(file);
    return Check(error, "Writing", path);
}

/// Where a link leads, else the path itself.
std::string TargetOf(const std::string& path) {
    std::error_code error;
    const fs::path target = fs::is_symlink(path, error) ? fs::canonical(path, error) : fs::path();
    return target.empty() ? path : target.string();
}

/// Puts what fill(file) writes in the place of the file that is there.
template <class Fill>
bool Replace(const std::string& link, const Fill& fill, bool mustLast = true) {
    const std::string path = TargetOf(link);
    std::error_code unknown;
    if (fs::is_other(path, unknown)) return PourInto(path, fill);
    const std::string draft = path + ".unfinished";
    const int file = OpenDraft(draft, ModeOf(link));
    std::error_code error = file < 0 || ftruncate(file, 0) != 0 ? LastError() : fill(file);
    // Before a file that must last takes its place, its content must have reached the disk.
    if (!error && mustLast && fsync(file) != 0) error = LastError();
    if (!error) fs::rename(draft, path, error);
    if (error && file >= 0) unlink(draft.c_str());
    if (file >= 0) close(file);  // lets the next writer in
    return Check(error, "Writing", path);
}

}  // namespace

const std::string& PersistentFolder() {
    return PersistentFolderVariable();
}

void SetPersistentFolder(std::string folder) {
    PersistentFolderVariable() = WithoutSlash(std::move(folder));
}

const std::string& ShippedFolder() {
    static const std::string folder = [] {
        const char* chosen = std::getenv("VARNHOLD_ASSETS");
        return WithoutSlash(chosen ? chosen : VARNHOLD_ASSETS);
    }();
    return folder;
}

std::optional<Bytes> Read(const std::string& path) {
    // The size is asked of the open file: another one may take its place at any time.
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    std::error_code error = file ? std::error_code() : LastError();
    if (FolderExists(path)) error = std::make_error_code(std::errc::is_a_directory);
    Bytes content(file && !error ? static_cast<size_t>(file.tellg()) : 0);
    file.seekg(0);
    file.read(reinterpret_cast<char*>(content.data()), static_cast<std::streamsize>(content.size()));
    if (!error && !file) error = std::make_error_code(std::errc::io_error);
    if (!Check(error, "Reading", path)) return {};
    return content;
}

bool Write(const std::string& path, ByteView content) {
    return Replace(path, [content](int file) { return WriteAll(file, content); });
}

bool Write(const std::string& path, std::string_view text) {
    return Write(path, AsBytes(text));
}

bool Copy(const std::string& path, const std::string& newPath) {
    return Replace(newPath, [&path](int file) { return CopyAll(file, path); }, false);
}

int Lock(const std::string& path, int seconds) {
    const int lock = open((path + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, ModeOf(path));
    if (!Check(lock < 0 ? LastError() : std::error_code(), "Writing", path + ".lock")) return -1;
    for (int tenths = 0; tenths <= 10 * seconds; ++tenths) {
        if (flock(lock, LOCK_EX | LOCK_NB) == 0) return lock;
        if (tenths == 0) LogInfo("another game is using " + path + "; waits for its end");
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    close(lock);
    LogError("another game is using " + path);
    return kInUse;
}

bool Exists(const std::string& path) {
    std::error_code error;
    return fs::is_regular_file(path, error);
}

int64_t Size(const std::string& path) {
    std::error_code error;
    const uintmax_t size = fs::file_size(path, error);
    return error ? -1 : static_cast<int64_t>(size);
}

bool IsNewer(const std::string& path, const std::string& thanPath) {
    std::error_code error, otherError;
    const fs::file_time_type time = fs::last_write_time(path, error);
    const fs::file_time_type other = fs::last_write_time(thanPath, otherError);
    return !error && !otherError && time > other;
}

bool Move(const std::string& path, const std::string& newPath) {
    std::error_code error;
    fs::rename(path, newPath, error);
    return Check(error, "Moving", path);
}

bool Delete(const std::string& path) {
    std::error_code error;
    if (FolderExists(path))
        error = std::make_error_code(std::errc::is_a_directory);
    else
        fs::remove(path, error);
    return Check(error, "Deleting", path);
}

bool FolderExists(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

bool MakeFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    if (!error && IsPersistent(path)) HideFromOthers(path);  // also one that an older game has made
    return Check(error, "Making a folder", path);
}

bool DeleteFolder(const std::string& path) {
    std::error_code error;
    fs::remove_all(path, error);
    return Check(error, "Deleting", path);
}

std::vector<std::string> List(const std::string& folder, bool deep) {
    std::vector<std::string> files;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        if (!deep) entry.disable_recursion_pending();
        std::error_code unreadable;
        if (!entry->is_regular_file(unreadable)) continue;
        const std::string_view name = std::string_view(entry->path().native()).substr(folder.size());
        files.emplace_back(name.substr(name.find_first_not_of('/')));
    }
    if (FolderExists(folder)) Check(error, "Listing", folder);
    std::sort(files.begin(), files.end());
    return files;
}

std::string_view NameOf(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

}  // namespace Engine::Files
