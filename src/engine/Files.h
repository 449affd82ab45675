#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"

/// Files and folders by full path. What fails says so in its answer and in one line of the log. Workers may
/// call all of it but SetPersistentFolder().
namespace Engine::Files {

/// Where the game keeps what it writes, without a slash at the end: $VARNHOLD_DATA, else the user's data
/// folder. Other users of the machine can't read what is written there.
const std::string& PersistentFolder();

/// Tests keep their files apart with it.
void SetPersistentFolder(std::string folder);

/// Where the files lie that the game came with: $VARNHOLD_ASSETS, else those of the build.
const std::string& ShippedFolder();

std::optional<Bytes> Read(const std::string& path);

/// Replaces the file as a whole: whatever happens meanwhile, it holds the old content or the new.
bool Write(const std::string& path, ByteView content);
bool Write(const std::string& path, std::string_view text);
/// The same with what another file holds, but without waiting for the disk: after a power cut the copy may be
/// damaged.
bool Copy(const std::string& path, const std::string& newPath);

/// True for files only.
bool Exists(const std::string& path);
/// -1 when there is no such file.
int64_t Size(const std::string& path);
/// Whether the first file was written after the second; false when one is missing.
bool IsNewer(const std::string& path, const std::string& thanPath);
/// Replaces what has the new path already.
bool Move(const std::string& path, const std::string& newPath);
/// True also when there was no such file.
bool Delete(const std::string& path);

constexpr int kInUse = -2;
/// Keeps other programs that ask for it away from what lies there, and waits so long for one that is about to
/// end. Answers the lock, which close() ends, as does the end of the process; -1 when it can't be had, kInUse
/// when another program has it.
int Lock(const std::string& path, int seconds = 5);

bool FolderExists(const std::string& path);
/// Makes the folders above it too. True also when it was there.
bool MakeFolder(const std::string& path);
/// Deletes all that it holds. True also when there was no such folder.
bool DeleteFolder(const std::string& path);

/// The files in a folder in alphabetical order, as paths within it. `deep` adds those of the folders below.
/// None when there is no such folder.
std::vector<std::string> List(const std::string& folder, bool deep = false);

/// The part of a path behind its last slash.
std::string_view NameOf(std::string_view path);

}  // namespace Engine::Files
