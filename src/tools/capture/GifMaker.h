#pragma once

#include <algorithm>
#include <memory>
#include <span>

#include "base/Bytes.h"
#include "engine/Camera.h"
#include "engine/Material.h"
#include "framework/BackgroundThreadTasks.h"
#include "tools/capture/GifFile.h"

/// Keeps the last pictures of some cameras, and makes a GIF of them when asked.
class GifMaker final : public Engine::Component {
  public:
    COMPONENT(GifMaker)

    struct GifRecordOptions {
        std::vector<Handle<Engine::Camera>> TargetCameras;  ///< each draws over the ones before it
        float FrameInterval = 0.1f;                         ///< seconds of game time
        int FrameRectWidth = 480, FrameRectHeight = 270;
        int MaxFramesToKeep = 50;
        Delegate<void()> OnStartFrameCapture, OnEndFrameCapture;
    };
    struct GifEncodeOptions {
        /// Where the file goes; without a path the stream gets its bytes.
        std::string OutputPath;
        Delegate<void(const Bytes&)> Stream;
        int RepeatCount = 0;  ///< 0 is for ever
        float Quality = 1;    ///< the share of 256 colours, from 0.05 to 1
        float Delay = 0.1f;   ///< seconds for each picture
        /// Told whether all of it was written.
        Delegate<void(bool)> OnSaveComplete;
    };

    /// While it is recording, this only sets progress and clock back; else it begins with no pictures.
    void StartRecord(const GifRecordOptions& options);
    void StopRecord() { m_isRecording = false; }
    void PauseRecord(bool pause) { m_isPaused = pause; }
    bool IsRecording() const { return m_isRecording; }
    bool IsPaused() const { return m_isPaused; }
    /// From the oldest to the newest.
    std::vector<Engine::RenderTexture*> GetFrames() const;
    /// Stops, and gives up the pictures.
    void FreeMem();

    /// Answers false and does nothing while it records or saves, and without pictures. The overlay's main
    /// texture lies over all of each picture.
    bool SaveGif(const GifEncodeOptions& options, const Engine::Material* overlay = nullptr);
    /// Nothing is written unless it was all but done, and nobody is told.
    void StopEncode();
    bool IsSaving() const { return m_task.Get() != nullptr; }
    /// The index of the last picture that is done.
    int GetGifProgress() const { return m_encoding ? std::max(m_encoding->done.load() - 1, 0) : 0; }

    /// The one of the scene.
    static inline Handle<GifMaker> Instance;

  private:
    void OnCreated() override { Instance = this; }
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;
    void Capture();
    void Deliver(std::optional<Bytes> file);

    Dropped<GifRecordOptions> m_record{Self()};
    Dropped<GifEncodeOptions> m_encode{Self()};
    bool m_isRecording = false, m_isPaused = false;
    std::vector<Ref<Engine::RenderTexture>> m_ring;
    size_t m_count = 0, m_next = 0;
    double m_time = 0, m_lastTime = 0;

    using Task = Corbeline::TaskThreadContainer<std::optional<Bytes>>;
    Ref<Task> m_task;
    /// Shared with the worker.
    std::shared_ptr<GifProgress> m_encoding;
};
