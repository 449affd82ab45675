#include "tools/capture/GifMaker.h"

#include <cmath>

#include "base/Log.h"
#include "engine/Files.h"
#include "framework/Main.h"

using Engine::Color32;
using Pixels = std::vector<Color32>;

namespace {

Pixels Scaled(const Engine::Texture& picture, int width, int height) {
    const Pixels all = picture.Pixels(0, 0, picture.Width(), picture.Height());
    Pixels scaled;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            scaled.push_back(all[static_cast<size_t>(y * picture.Height() / height * picture.Width() +
                                                     x * picture.Width() / width)]);
    return scaled;
}

void LayOver(Pixels& picture, const Pixels& overlay) {
    for (size_t i = 0; i < std::min(picture.size(), overlay.size()); ++i) {
        const Color32 above = overlay[i];
        const auto blend = [&above](uint8_t& below, uint8_t value) {
            below = static_cast<uint8_t>((value * above.a + below * (255 - above.a)) / 255);
        };
        blend(picture[i].r, above.r);
        blend(picture[i].g, above.g);
        blend(picture[i].b, above.b);
    }
}

}  // namespace

// --- Recording

void GifMaker::StartRecord(const GifRecordOptions& options) {
    m_isPaused = false;
    if (!IsSaving()) m_encoding = nullptr;
    m_lastTime -= std::exchange(m_time, 0);  // the next picture comes when it would have
    if (m_isRecording) return;
    m_lastTime = 0;
    m_record = options;
    const int width = std::max(options.FrameRectWidth, 1), height = std::max(options.FrameRectHeight, 1);
    const size_t count = static_cast<size_t>(std::max(options.MaxFramesToKeep, 1));
    if (m_ring.size() != count || m_ring[0]->Width() != width || m_ring[0]->Height() != height) {
        FreeMem();
        for (size_t i = 0; i < count; ++i)
            m_ring.emplace_back(New<Engine::RenderTexture>(width, height, "GIF"));
    }
    m_count = m_next = 0;
    m_isRecording = true;
}

void GifMaker::OnLateUpdate() {
    if (!m_isRecording || m_isPaused) return;
    if (m_time >= m_lastTime + m_record.FrameInterval) {
        m_lastTime = m_time;
        Capture();
    }
    m_time += Main::m_ticksPerFrame * Main::m_dtD;
}

void GifMaker::Capture() {
    if (m_record.OnStartFrameCapture) m_record.OnStartFrameCapture();
    for (Engine::Camera* camera : m_record.TargetCameras) {
        if (!camera) continue;
        const Ref<Engine::RenderTexture> target = std::exchange(camera->m_target, m_ring[m_next]);
        camera->Render();
        camera->m_target = target;
    }
    m_next = (m_next + 1) % m_ring.size();
    m_count = std::min(m_count + 1, m_ring.size());
    if (m_record.OnEndFrameCapture) m_record.OnEndFrameCapture();
}

std::vector<Engine::RenderTexture*> GifMaker::GetFrames() const {
    std::vector<Engine::RenderTexture*> frames;
    const size_t oldest = m_count < m_ring.size() ? 0 : m_next;
    for (size_t i = 0; i < m_count; ++i)
        frames.push_back(m_ring[(oldest + i) % m_ring.size()]);
    return frames;
}

void GifMaker::FreeMem() {
    m_isRecording = false;
    for (const Ref<Engine::RenderTexture>& frame : m_ring)
        frame->Destroy();
    m_ring.clear();
    m_count = m_next = 0;
}

// --- Saving

bool GifMaker::SaveGif(const GifEncodeOptions& options, const Engine::Material* overlay) {
    if (m_isRecording || m_count == 0 || IsSaving()) return false;
    m_encode = options;
    const int width = m_ring[0]->Width(), height = m_ring[0]->Height();
    const Engine::Texture* picture = overlay ? overlay->MainTexture() : nullptr;
    const Pixels above = picture && picture->Width() > 0 ? Scaled(*picture, width, height) : Pixels();
    std::vector<Pixels> frames;
    for (const Engine::RenderTexture* frame : GetFrames()) {
        frames.push_back(frame->Pixels(0, 0, width, height));
        LayOver(frames.back(), above);
    }
    const float quality = std::clamp(options.Quality, 0.05f, 1.0f);
    // Those who show GIFs take less than two hundredths of a second for ten.
    const GifSettings settings{
        .width = width,
        .height = height,
        .colors = static_cast<int>(256 * quality),
        .hundredths = std::clamp(static_cast<int>(std::lround(options.Delay * 100)), 2, 65535),
        .repeats = std::clamp(options.RepeatCount, 0, 65535)};
    m_encoding = std::make_shared<GifProgress>();
    const auto encode = [frames = std::move(frames), settings, progress = m_encoding,
                         path = options.OutputPath]() mutable -> std::optional<Bytes> {
        std::optional<Bytes> file = EncodeGif(std::move(frames), settings, *progress);
        if (!file || progress->isStopped || path.empty()) return file;
        return Engine::Files::Write(path, *file) ? file : std::nullopt;
    };
    m_task = New<Task>(encode, Delegate<void(std::optional<Bytes>)>(this, &GifMaker::Deliver));
    m_task->StartWork();
    return true;
}

void GifMaker::OnUpdate() {
    const Ref<Task> task = m_task;
    if (task) task->CheckForCompletionAndCallbackToMainThreadIfDid();
}

void GifMaker::Deliver(std::optional<Bytes> file) {
    m_task = nullptr;
    const GifEncodeOptions options = std::exchange(m_encode, GifEncodeOptions());
    if (file && options.OutputPath.empty() && options.Stream) options.Stream(*file);
    if (options.OnSaveComplete) options.OnSaveComplete(file.has_value());
}

void GifMaker::StopEncode() {
    if (!m_task) return;
    m_encoding->isStopped = true;
    m_task->Clear();
    m_task = nullptr;
    m_encode = {};
}

void GifMaker::OnDestroyed() {
    StopEncode();
    FreeMem();
}
