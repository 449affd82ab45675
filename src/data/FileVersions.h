#pragma once

#include <string>
#include <string_view>

#include "base/Text.h"

namespace Corbeline {

/// Remembers which downloaded files the game has, and in which versions. They lie in the folder "Downloads"
/// of the game's own folder or in folders below; a file is known by its bare name, wherever it lies.
class FileVersions {
  public:
    static void Initialize();
    static void Shutdown();

    /// Of the running game.
    static NullableText GetClientVersion();
    /// The server's version of the stored file; null when there is none.
    static NullableText GetFileVersion(std::string_view file);
    /// The game's version under which the file was last seen; null when it is missing.
    static NullableText GetFileClientVersion(std::string_view file);

    /// Records a file that was just stored. What is not saved to the disk is forgotten at the next start.
    static void AddFileVersion(std::string_view file, std::string_view version, std::string_view md5Hash,
                               bool saveToDisk);
    /// Its file has gone, and has to be fetched again.
    static void FileRemoved(std::string_view file);
    /// Writes nothing when nothing has changed.
    static void SaveToDisk();

    /// True when the file has to be fetched again.
    static bool VersionIsNewer(std::string_view newVersion, std::string_view file);
    static bool HashMatch(std::string_view file, std::string_view newHash);
    static bool FileExists(std::string_view file);
    static bool HasAnyWithExtension(std::string_view extension);
};

}  // namespace Corbeline
