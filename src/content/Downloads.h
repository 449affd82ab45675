#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"
#include "base/Delegate.h"

class HttpC;

namespace Corbeline {

class FileMetaModel;

/// Fetches the file from its address and calls back with its `data`. When that fails or the file arrives
/// damaged twice, the player is asked to try again. Of those that are `queued`, one runs at a time.
HttpC* FetchFile(FileMetaModel* file, Delegate<void(FileMetaModel*)> okCallback, bool queued = false);

/// Files that the game needs some time later. They are fetched one after the other, beside all else.
class BackgroundDownloader {
  public:
    static void StartDownloads(const std::vector<Ref<FileMetaModel>>& files);
};

/// Keeps files of the server in the folder "Downloads" and remembers their versions.
class DownloadHandler {
  public:
    /// Stores a file that was fetched, and lets go of its data. Sound banks are heard from then on.
    static void HandleFile(FileMetaModel* file);

    // The same in steps, for those who write on a worker.

    /// Deletes what isn't as it was stored, at the start: disks and other programs damage files. They come
    /// anew, from the game's own folder or from the server.
    static void RemoveDamaged();

    /// Where a file of that name belongs; "" when the name leads elsewhere.
    static std::string GetSavePath(std::string_view fileName);
    /// Answers whether all of it is on the disk. May run on a worker.
    static bool Save(const std::string& path, ByteView data);
    static void FileSaved(const FileMetaModel* file);
};

/// Files that the game came with, until the server has newer ones.
class StreamingAssetManager {
  public:
    /// Where the file lies; "" when there is none.
    static std::string GetStreamingAssetPath(std::string_view fileName);
    /// The same within the downloads, where files of the game are copied to.
    static std::string SaveBytesAndReturnPath(std::string_view fileName);

    /// Copies the bundles that are new since the last start. Answers where those files lie that it couldn't
    /// copy.
    static std::vector<std::string> CopyShippedBundles();
};

/// Sound banks by their names: "Game.bank".
class AudioMiddlewareManager {
  public:
    static void LoadBank(std::string_view fileName);
    static void UnloadBank(std::string_view fileName);
};

}  // namespace Corbeline
