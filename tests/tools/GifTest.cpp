#include <gif_lib.h>
#include <sys/resource.h>

#include <csignal>

#include "engine/Application.h"
#include "engine/Files.h"
#include "support/Installation.h"
#include "support/LogReader.h"
#include "support/Picture.h"
#include "tools/capture/GifMaker.h"

using Engine::Color32;

namespace {

/// A camera that sees another colour in each capture.
class Gif : public PictureTest {
  protected:
    void SetUp() override {
        m_camera = Open(64, 48);
        m_maker = Engine::SceneObject::Create("GIF")->Add<GifMaker>();
        m_path = Engine::Files::PersistentFolder() + "/film.gif";
    }
    void TearDown() override {
        m_maker = nullptr;
        PictureTest::TearDown();
    }

    static Color ColorOf(int capture) { return {static_cast<float>(capture) / 25, 0.4f, 1, 1}; }

    void Record(int captures, int ring = 10) {
        int count = 0;
        m_maker->StartRecord(
            {.TargetCameras = {m_camera},
             .FrameInterval = 0.05f,
             .FrameRectWidth = 32,
             .FrameRectHeight = 24,
             .MaxFramesToKeep = ring,
             .OnStartFrameCapture = {m_maker, [&] { m_camera->m_background = ColorOf(count++); }},
             .OnEndFrameCapture = {}});
        EXPECT_EQ(m_maker->GetGifProgress(), 0) << "that was of the GIF before";
        while (count < captures)
            Engine::StepFrame(nullptr);
        m_maker->StopRecord();
    }
    bool Save(GifMaker::GifEncodeOptions options = {}) {
        std::optional<bool> isSaved;
        options.OnSaveComplete = {m_maker, [&isSaved](bool saved) { isSaved = saved; }};
        if (!m_maker->SaveGif(options)) return false;
        EXPECT_FALSE(m_maker->SaveGif(options)) << "one after the other";
        EXPECT_TRUE(WaitUntil([&] {
            Engine::StepFrame(nullptr);
            return isSaved.has_value();
        }));
        return isSaved.value_or(false);
    }
    static bool WaitUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 20000 && !condition(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return condition();
    }

    const Installation m_installation;
    Handle<Engine::Camera> m_camera;
    Handle<GifMaker> m_maker;
    std::string m_path;
};

struct Frames {
    std::vector<Color> colors;  ///< of a pixel of each
    std::vector<int> delays;
};

Frames Read(const std::string& path) {
    Frames frames;
    int error = 0;
    GifFileType* gif = DGifOpenFileName(path.c_str(), &error);
    if (!gif || DGifSlurp(gif) != GIF_OK) return frames;
    EXPECT_EQ(gif->SWidth, 32);
    EXPECT_EQ(gif->SHeight, 24);
    for (int i = 0; i < gif->ImageCount; ++i) {
        const SavedImage& image = gif->SavedImages[i];
        const GifColorType color = image.ImageDesc.ColorMap->Colors[image.RasterBits[40]];
        frames.colors.push_back({color.Red / 255.0f, color.Green / 255.0f, color.Blue / 255.0f, 1});
        GraphicsControlBlock control;
        DGifSavedExtensionToGCB(gif, i, &control);
        frames.delays.push_back(control.DelayTime);
    }
    DGifCloseFile(gif, &error);
    return frames;
}

TEST_F(Gif, HoldsTheLastPicturesInOrder) {
    for (const auto& [captures, first, count] : {std::array{25, 15, 10}, std::array{4, 0, 4}}) {
        Record(captures);
        ASSERT_TRUE(Save({.OutputPath = m_path, .Stream = {}, .Delay = 0.12f, .OnSaveComplete = {}}));
        const Frames frames = Read(m_path);
        ASSERT_EQ(frames.colors.size(), count);
        for (int i = 0; i < count; ++i) {
            const Color seen = frames.colors[static_cast<size_t>(i)], drawn = ColorOf(first + i);
            EXPECT_NEAR(seen.r, drawn.r, 0.005f) << i;
            EXPECT_NEAR(seen.g, drawn.g, 0.005f);
            EXPECT_NEAR(seen.b, drawn.b, 0.005f);
            EXPECT_EQ(frames.delays[static_cast<size_t>(i)], 12);
        }
    }
    Record(3, 2);
    EXPECT_EQ(m_maker->GetFrames().size(), 2) << "another ring";
    Bytes bytes;
    EXPECT_TRUE(Save({.OutputPath = {},
                      .Stream = {m_maker, [&bytes](const Bytes& file) { bytes = file; }},
                      .OnSaveComplete = {}}));
    EXPECT_EQ(AsText(bytes).substr(0, 6), "GIF89a");
}

TEST_F(Gif, GoesOnWhenItIsStartedAgain) {
    int count = 0;
    const GifMaker::GifRecordOptions options{.TargetCameras = {m_camera},
                                             .FrameInterval = 0.05f,
                                             .OnStartFrameCapture = {m_maker, [&count] { ++count; }},
                                             .OnEndFrameCapture = {}};
    const auto record = [&](int captures) {
        int frames = 0;
        for (const int end = count + captures; count < end && frames < 1000; ++frames)
            Engine::StepFrame(nullptr);
        return frames;
    };
    m_maker->StartRecord(options);
    record(10);
    const int frames = record(10);
    m_maker->StartRecord(options);
    EXPECT_EQ(record(10), frames);
}

TEST_F(Gif, SaysWhenItCouldNotBeWritten) {
    EXPECT_FALSE(Save({.OutputPath = m_path, .Stream = {}, .OnSaveComplete = {}})) << "there are no pictures";
    Record(5);
    const LogReader log;
    EXPECT_FALSE(Save({.OutputPath = "/proc/none/film.gif", .Stream = {}, .OnSaveComplete = {}}));

    // As on a full disk.
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    const auto old = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit small{100, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const bool isSaved = Save({.OutputPath = m_path, .Stream = {}, .OnSaveComplete = {}});
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, old);
    EXPECT_FALSE(isSaved);
    EXPECT_TRUE(Engine::Files::List(Engine::Files::PersistentFolder(), true).empty()) << "no half file";
}

TEST_F(Gif, EndsWithItsSceneAndWhenItIsStopped) {
    for (const bool isSceneLeft : {false, true}) {
        Record(50, 50);
        bool isTold = false;
        ASSERT_TRUE(m_maker->SaveGif({.OutputPath = m_path,
                                      .Stream = {},
                                      .OnSaveComplete = {m_maker, [&isTold](bool) { isTold = true; }}}));
        isSceneLeft ? m_maker->Owner()->DestroyNow() : m_maker->StopEncode();
        for (int i = 0; i < 50; ++i) {
            Engine::StepFrame(nullptr);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_FALSE(isTold);
        for (const std::string& file : Engine::Files::List(Engine::Files::PersistentFolder(), true))
            EXPECT_EQ(Read(Engine::Files::PersistentFolder() + "/" + file).colors.size(), 50)
                << "whole or not at all";
    }
}

}  // namespace
