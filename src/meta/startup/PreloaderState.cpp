#include "meta/startup/PreloaderState.h"

#include <algorithm>

#include "base/Log.h"
#include "content/Downloads.h"
#include "content/LanguageManager.h"
#include "data/FileVersions.h"
#include "engine/Platform.h"
#include "framework/Main.h"

namespace Brindlemark {

using namespace Corbeline;

static constexpr int64_t kMegabyte = 1'000'000;

static bool HoldsTexts(const FileMetaModel& file) {
    return ToLower(file.name).find("i18n") != std::string::npos;
}

PreloaderState::NewFiles PreloaderState::FindNewFiles(const ClientConfigData& config) {
    NewFiles files;
    for (const Ref<FileMetaModel>& file : config.files) {
        const bool isNew = FileVersions::VersionIsNewer(file->version, file->name);
        if (!isNew && FileVersions::HashMatch(file->name, file->md5)) continue;
        Files& list = file->preload ? files.preDownloads : files.bgDownloads;
        list.insert(file->preload && HoldsTexts(*file) ? list.begin() : list.end(), file);
    }
    return files;
}

void PreloaderState::Construct(float maxProgress, const ClientConfigData& config) {
    StartUpPhase::Construct(maxProgress);
    m_files = FindNewFiles(config);
    m_translationCount = static_cast<size_t>(
        std::ranges::count_if(m_files.preDownloads, [](const auto& file) { return HoldsTexts(*file); }));
    m_saveToDiscOperationThreadHandler = New<BackgroundThreadTaskSystem>();
}

void PreloaderState::Enter() {
    constexpr size_t kMostWithoutAsking = 2000;
    StartUpPhase::Enter();
    if (m_files.preDownloads.size() + m_files.bgDownloads.size() <= kMostWithoutAsking)
        return DownloadContentForPreload();
    m_popup = New<ContentDownloadConfirmation>(
        this, Delegate<void()>(this, &PreloaderState::DownloadContentForPreload));
}

void PreloaderState::DownloadContentForPreload() {
    constexpr int kLittleMemory = 1000;
    if (m_popup) m_popup->Destroy();
    m_popup = nullptr;

    const bool isConstrained = Engine::Platform::Info().memoryMegabytes < kLittleMemory;
    m_saveToDiscOperationByteLimit = (isConstrained ? 50 : 200) * kMegabyte;
    if (!m_files.preDownloads.empty()) ReportFileCount();
    BackgroundDownloader::StartDownloads(m_files.bgDownloads);
    const int atOnce = isConstrained ? 5 : 30;
    for (int i = 0; i < atOnce; ++i)
        StartNewPredownloadFileRequestFromQueue();
}

void PreloaderState::StartNewPredownloadFileRequestFromQueue() {
    if (m_nextDownload == m_files.preDownloads.size()) return;
    FetchFile(m_files.preDownloads[m_nextDownload++], {this, &PreloaderState::PreloadDataReceivedFromServer});
}

void PreloaderState::CheckForQueuingUpNewFiles() {
    const int64_t room = m_saveToDiscOperationByteLimit - m_amountOfBytesCurrentlyInSaveToHardDriveOperations;
    if (room >= 5 * kMegabyte) StartNewPredownloadFileRequestFromQueue();
}

void PreloaderState::PreloadDataReceivedFromServer(FileMetaModel* file) {
    if (IsRetired()) return;
    m_amountOfBytesCurrentlyInSaveToHardDriveOperations += std::ssize(file->data);
    const std::string path = DownloadHandler::GetSavePath(file->name);
    const auto save = [path, data = std::exchange(file->data, {})]() mutable {
        const bool isOnDisk = !path.empty() && DownloadHandler::Save(path, data);
        return SavedFile{isOnDisk, std::move(data)};
    };
    const Delegate<void(SavedFile)> saved(this, [this, file = Ref(file)](SavedFile result) {
        FileSaveToDiscOperationSucceeded(file, std::move(result));
    });
    m_saveToDiscOperationThreadHandler->AddActiveBackgroundTaskThread(
        New<TaskThreadContainer<SavedFile>>(save, saved), this);
    CheckForQueuingUpNewFiles();
}

void PreloaderState::FileSaveToDiscOperationSucceeded(FileMetaModel* file, SavedFile saved) {
    m_amountOfBytesCurrentlyInSaveToHardDriveOperations -= std::ssize(saved.data);
    // One that didn't get onto the disk is fetched again at the next start.
    file->data = std::move(saved.data);
    if (saved.isOnDisk) DownloadHandler::FileSaved(file);
    file->data = {};

    ++m_succeedCount;
    if (HoldsTexts(*file) && --m_translationCount == 0) LanguageManager::Initialize(true);
    ReportFileCount();
    Report(StartUpState::PRELOAD_PROGRESS,
           static_cast<float>(m_succeedCount) / static_cast<float>(m_files.preDownloads.size()));
    CheckForQueuingUpNewFiles();
}

/// The player reads it only once there are texts.
void PreloaderState::ReportFileCount() {
    const size_t count = m_files.preDownloads.size();
    std::string text;
    if (m_succeedCount < count) {
        if (m_translationCount > 0) return;
        text = "[" + std::to_string(m_succeedCount + 1) + "/" + std::to_string(count) + "]";
    }
    m_parentState->CallAction(StartUpState::PRELOAD_TEXT, text);
}

void PreloaderState::Execute() {
    StartUpPhase::Execute();
    m_saveToDiscOperationThreadHandler->CheckForCompletionOfAllActiveBackgroundTaskThreads();
    if (m_popup) return;
    if (m_succeedCount < m_files.preDownloads.size()) return SaveRegistryNowAndThen();
    FileVersions::SaveToDisk();
    LogInfo("Start: new files: " + std::to_string(m_succeedCount));
    Finish(StartUpState::PRELOAD_PROGRESS, StartUpState::ACTION_PRELOAD_OK);
}

/// A start that is broken off needn't fetch everything again.
void PreloaderState::SaveRegistryNowAndThen() {
    constexpr float kSecondsBetween = 2;
    m_saveTimer += Main::m_dt;
    if (m_saveTimer < kSecondsBetween || m_saveCount == m_succeedCount) return;
    m_saveTimer = 0;
    m_saveCount = m_succeedCount;
    FileVersions::SaveToDisk();
}

void PreloaderState::Exit() {
    if (m_popup) m_popup->Destroy();
    m_popup = nullptr;
    m_saveToDiscOperationThreadHandler->ClearAllCallbacksToMainThread();
    StartUpPhase::Exit();
}

}  // namespace Brindlemark
