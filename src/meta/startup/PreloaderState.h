#pragma once

#include "framework/BackgroundThreadTasks.h"
#include "meta/startup/StartUpPhases.h"

namespace Brindlemark {

/// Fetches the server's files that are new or have changed, and has those that can wait fetched meanwhile.
/// Texts come first, so that the loading screen soon speaks the player's language.
class PreloaderState final : public StartUpPhase {
  public:
    TYPE_NAME(PreloaderState)
    using Files = std::vector<Ref<Corbeline::FileMetaModel>>;

    void Construct(float maxProgress, const Corbeline::ClientConfigData& config);

    /// What the device lacks.
    struct NewFiles {
        Files preDownloads;  ///< needed before the login
        Files bgDownloads;
    };
    static NewFiles FindNewFiles(const Corbeline::ClientConfigData& config);

    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// While it is on the screen.
    Ref<ContentDownloadConfirmation> m_popup;

  private:
    struct SavedFile {
        bool isOnDisk = false;
        Bytes data;
    };
    void DownloadContentForPreload();
    void StartNewPredownloadFileRequestFromQueue();
    void CheckForQueuingUpNewFiles();
    void PreloadDataReceivedFromServer(Corbeline::FileMetaModel* file);
    void FileSaveToDiscOperationSucceeded(Corbeline::FileMetaModel* file, SavedFile saved);
    void ReportFileCount();
    void SaveRegistryNowAndThen();

    NewFiles m_files;
    size_t m_nextDownload = 0;
    size_t m_succeedCount = 0;
    size_t m_translationCount = 0;  ///< still to come

    // Bytes that are fetched and not written yet take memory.
    int64_t m_amountOfBytesCurrentlyInSaveToHardDriveOperations = 0;
    int64_t m_saveToDiscOperationByteLimit = 0;
    Ref<Corbeline::BackgroundThreadTaskSystem> m_saveToDiscOperationThreadHandler;

    float m_saveTimer = 0;
    size_t m_saveCount = 0;
};

}  // namespace Brindlemark
