#include "engine/Graphics.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

#include <cstring>
#include <fstream>
#include <mutex>

#include "base/Guard.h"
#include "base/Log.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/DrawBatches.h"

namespace Engine {

namespace {

struct OpenDevice {
    uint32_t number = 0;  // 0 when closed
    bool software = false;
    int width = 1600, height = 900;
    float sharpness = 1;
    int windowWidth = 0, windowHeight = 0;
    bool windowHasSamples = false;
    // Off-screen only.
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLContext context = EGL_NO_CONTEXT;
    // Also for a window that can't be drawn to as if it were the picture.
    DeviceObject framebuffer, screen;
    GLuint showing = 0;  // the program that puts the picture into the window

    DeviceObject white;
    GLuint samplers[2][3] = {};  // by whether the texture repeats, and the smaller versions that are read
    Handle<RenderTexture> target;
    bool targetIsTexture = false;
    bool drawsToScreen = false;
    Graphics::Statistics statistics;

    std::mutex dropLock;
    std::vector<std::pair<DeviceObject::Kind, uint32_t>> dropped;
};

OpenDevice& TheDevice() {
    static OpenDevice* device = new OpenDevice;  // things of the device may go after static objects
    return *device;
}

DrawBatches& NowBatches() {
    static DrawBatches* batches = new DrawBatches;
    return *batches;
}

/// Names what the device complains about: a fault in the drawing code.
void ReportErrors(const char* place) {
    while (const GLenum error = glGetError())
        ReportCaught(place, std::runtime_error("the graphics device reports error " + std::to_string(error)));
}

bool Start(int width, int height) {
    static uint32_t devices = 0;
    OpenDevice& device = TheDevice();
    device.number = ++devices;
    device.width = width;
    device.height = height;
    device.sharpness = 1;
    device.dropped.clear();
    const char* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    GLint major = 0, minor = 0;
    glGetIntegerv(GL_MAJOR_VERSION, &major);
    glGetIntegerv(GL_MINOR_VERSION, &minor);
    if (!name || major < 3) {
        LogError("the graphics device doesn't know OpenGL ES 3");
        device.number = 0;
        return false;
    }
    device.software = std::strstr(name, "llvmpipe") && major * 10 + minor >= 32;

    glGenSamplers(6, device.samplers[0]);
    for (const int repeats : {0, 1}) {
        for (const SmallerVersions smaller :
             {SmallerVersions::None, SmallerVersions::Half, SmallerVersions::Blended}) {
            const GLuint sampler = device.samplers[repeats][static_cast<size_t>(smaller)];
            const GLint wrap = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
            glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, wrap);
            glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, wrap);
            constexpr GLint kFilters[] = {GL_LINEAR, GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_LINEAR};
            glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, kFilters[static_cast<size_t>(smaller)]);
            if (smaller == SmallerVersions::Half) glSamplerParameterf(sampler, GL_TEXTURE_MIN_LOD, 1);
            glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        }
    }
    constexpr uint8_t kOpaque[] = {255, 255, 255, 255};
    glBindTexture(GL_TEXTURE_2D, device.white.Make(DeviceObject::Kind::Texture));
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, kOpaque);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    // Some closed drivers only have windows that brighten what is drawn, unless they are told not to.
    constexpr GLenum kFramebufferSrgb = 0x8DB9;
    const char* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    if (extensions && std::strstr(extensions, "GL_EXT_sRGB_write_control")) glDisable(kFramebufferSrgb);
    return true;
}

void MakeOffScreen() {
    OpenDevice& device = TheDevice();
    const auto [width, height] = Device::TargetSize(nullptr);
    device.screen.Drop();
    device.framebuffer.Drop();
    glBindTexture(GL_TEXTURE_2D, device.screen.Make(DeviceObject::Kind::Texture));
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, device.framebuffer.Make(DeviceObject::Kind::Framebuffer));
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, device.screen.Id(), 0);
    glDisable(GL_SCISSOR_TEST);
    Device::Clear(kBlack);
}

constexpr const char* kCorners = R"(#version 300 es
out highp vec2 uv;
void main() {
    uv = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    gl_Position = vec4(uv * 2.0 - 1.0, 0, 1);
})";
constexpr const char* kPicture = R"(#version 300 es
precision mediump float;
uniform sampler2D picture;
in highp vec2 uv;
out vec4 screen;
void main() {
    screen = texture(picture, uv);
})";

/// It draws a texture over the viewport, as a strip of four corners.
GLuint MakeShowing() {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, source] :
         {std::pair(GL_VERTEX_SHADER, kCorners), {GL_FRAGMENT_SHADER, kPicture}}) {
        const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}

void Delete(DeviceObject::Kind kind, uint32_t id) {
    switch (kind) {
        case DeviceObject::Kind::Texture:
            return glDeleteTextures(1, &id);
        case DeviceObject::Kind::Framebuffer:
            return glDeleteFramebuffers(1, &id);
        case DeviceObject::Kind::Buffer:
            return glDeleteBuffers(1, &id);
    }
}

void DeleteDropped() {
    OpenDevice& device = TheDevice();
    std::scoped_lock guard(device.dropLock);
    for (const auto& [kind, id] : device.dropped)
        Delete(kind, id);
    device.dropped.clear();
}

}  // namespace

// --- DeviceObject

uint32_t DeviceObject::Make(Kind kind) {
    Drop();
    OpenDevice& device = TheDevice();
    if (!device.number) throw std::logic_error("no graphics device is open");
    DeleteDropped();
    switch (kind) {
        case Kind::Texture:
            glGenTextures(1, &m_id);
            break;
        case Kind::Framebuffer:
            glGenFramebuffers(1, &m_id);
            break;
        case Kind::Buffer:
            glGenBuffers(1, &m_id);
            break;
    }
    m_kind = kind;
    m_device = device.number;
    return m_id;
}

void DeviceObject::Drop() {
    if (!m_id) return;
    OpenDevice& device = TheDevice();
    std::scoped_lock guard(device.dropLock);
    if (m_device == device.number) device.dropped.emplace_back(m_kind, m_id);
    m_id = 0;
}

uint32_t DeviceObject::Id() const {
    return m_device == TheDevice().number ? m_id : 0;
}

// --- Device

namespace Device {

uint32_t Number() {
    return TheDevice().number;
}

bool IsSoftware() {
    return TheDevice().software;
}

bool BindTarget(RenderTexture* target) {
    const uint32_t framebuffer = target ? target->DeviceFramebuffer() : TheDevice().framebuffer.Id();
    if (target && !framebuffer) return false;
    TheDevice().drawsToScreen = !target;
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    const Size size = TargetSize(target);
    glViewport(0, 0, size.width, size.height);
    if (target) target->MarkDrawnOn();
    return true;
}

Size TargetSize(const RenderTexture* target) {
    if (target) return {target->Width(), target->Height()};
    const OpenDevice& device = TheDevice();
    const Vector2 size = glm::round(Vector2(device.width, device.height) * device.sharpness);
    return {static_cast<int>(size.x), static_cast<int>(size.y)};
}

void ClipTo(Rect pixels) {
    // A pixel belongs to the rectangle that holds its middle, so neighbours share none and leave no gap.
    const int left = static_cast<int>(std::ceil(pixels.x - 0.5f));
    const int bottom = static_cast<int>(std::ceil(pixels.y - 0.5f));
    const int right = static_cast<int>(std::ceil(pixels.x + pixels.width - 0.5f));
    const int top = static_cast<int>(std::ceil(pixels.y + pixels.height - 0.5f));
    glEnable(GL_SCISSOR_TEST);
    glScissor(left, bottom, std::max(0, right - left), std::max(0, top - bottom));
}

void CopyScreenTo(RenderTexture& texture, int x, int y) {
    const uint32_t to = texture.DeviceFramebuffer();
    const auto [width, height] = TargetSize(nullptr);
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, TheDevice().framebuffer.Id());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(0, 0, width, height, x, y, x + width, y + height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    BindTarget(nullptr);
}

void CopyToScreen(RenderTexture& texture, int x, int y) {
    const uint32_t from = texture.DeviceFramebuffer();
    const auto [width, height] = TargetSize(nullptr);
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, TheDevice().framebuffer.Id());
    glBlitFramebuffer(x, y, x + width, y + height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    BindTarget(nullptr);
}

void Clear(Color color) {
    const float alpha = TheDevice().drawsToScreen ? 1 : color.a;  // nothing lies behind the screen
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, alpha);
    glClear(GL_COLOR_BUFFER_BIT);
}

void BindTexture(int unit, Texture* texture, bool shrinks) {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    const uint32_t id = texture ? texture->DeviceTexture(shrinks) : TheDevice().white.Id();
    glBindTexture(GL_TEXTURE_2D, id);
    const bool repeats = texture && texture->GetWrap() == Wrap::Repeat;
    const SmallerVersions read = texture && shrinks ? texture->GetSmallerVersions() : SmallerVersions::None;
    glBindSampler(static_cast<GLuint>(unit), TheDevice().samplers[repeats][static_cast<size_t>(read)]);
}

void Count(int draws, int renderers, int triangles) {
    Graphics::Statistics& frame = TheDevice().statistics;
    frame.draws += draws;
    frame.renderers += renderers;
    frame.triangles += triangles;
}

}  // namespace Device

TextureTarget::TextureTarget(uint32_t texture, Use use) {
    const GLenum place = use == Use::Read ? GL_READ_FRAMEBUFFER : GL_DRAW_FRAMEBUFFER;
    glGenFramebuffers(1, &m_framebuffer);
    glBindFramebuffer(place, m_framebuffer);
    glFramebufferTexture2D(place, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
}

TextureTarget::~TextureTarget() {
    glDeleteFramebuffers(1, &m_framebuffer);
}

// --- Graphics

namespace Graphics {

bool OpenOffScreen(int width, int height) {
    OpenDevice& device = TheDevice();
    if (device.number && device.context != EGL_NO_CONTEXT) {
        device.width = width;
        device.height = height;
        device.sharpness = 1;
        MakeOffScreen();
        return true;
    }
    Close();
    device.display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
    constexpr EGLint kVersion[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
    if (!eglInitialize(device.display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API) ||
        !(device.context = eglCreateContext(device.display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, kVersion)) ||
        !eglMakeCurrent(device.display, EGL_NO_SURFACE, EGL_NO_SURFACE, device.context) ||
        !Start(width, height)) {
        LogError("drawing off-screen doesn't work: EGL error " + std::to_string(eglGetError()));
        Close();
        return false;
    }
    MakeOffScreen();
    return true;
}

bool Attach(int width, int height) {
    if (!Start(width, height)) return false;
    // Players can have a driver smooth all that windows show. Nothing can be copied into such a window.
    GLint samples = 0;
    glGetIntegerv(GL_SAMPLES, &samples);
    TheDevice().windowHasSamples = samples > 0;
    TheDevice().showing = MakeShowing();
    return true;
}

/// How much larger the picture is in a window.
static float ScaleIn(Vector2 window) {
    return std::min(window.x / static_cast<float>(Width()), window.y / static_cast<float>(Height()));
}

void SetWindowSize(int width, int height) {
    OpenDevice& device = TheDevice();
    device.windowWidth = width;
    device.windowHeight = height;
    // The processor would take too long to fill more pixels.
    SetSharpness(device.software ? 1 : std::max(1.0f, ScaleIn({width, height})));
}

void SetSharpness(float sharpness) {
    OpenDevice& device = TheDevice();
    device.sharpness = sharpness;
    const Device::Size size = Device::TargetSize(nullptr);
    const bool isWindow = size.width == device.windowWidth && size.height == device.windowHeight;
    if (!isWindow || device.windowHasSamples) return MakeOffScreen();
    device.screen.Drop();
    device.framebuffer.Drop();
}

float Sharpness() {
    return TheDevice().sharpness;
}

Rect PlaceInWindow(int width, int height) {
    const Vector2 window(width, height);
    const Vector2 size = glm::round(Vector2(Width(), Height()) * ScaleIn(window));
    const Vector2 corner = glm::floor((window - size) / 2.0f);
    return {corner.x, corner.y, size.x, size.y};
}

void ScaleIntoWindow() {
    const OpenDevice& device = TheDevice();
    if (!device.framebuffer.Id()) return;
    const Rect place = PlaceInWindow(device.windowWidth, device.windowHeight);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    Device::Clear(kBlack);
    glViewport(static_cast<int>(place.x), static_cast<int>(place.y), static_cast<int>(place.width),
               static_cast<int>(place.height));
    glDisable(GL_BLEND);
    glUseProgram(device.showing);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, device.screen.Id());
    glBindSampler(0, device.samplers[0][static_cast<size_t>(SmallerVersions::None)]);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    Device::BindTarget(nullptr);
}

void Close() {
    OpenDevice& device = TheDevice();
    device.number = 0;
    SetTarget(nullptr);
    if (device.context != EGL_NO_CONTEXT) {
        eglMakeCurrent(device.display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(device.display, device.context);
        device.context = EGL_NO_CONTEXT;
    }
    // The display stays: ending it unloads the driver, which leaves memory behind.
}

bool IsOpen() {
    return TheDevice().number != 0;
}

int Width() {
    return TheDevice().width;
}

int Height() {
    return TheDevice().height;
}

void DrawFrame() {
    if (!IsOpen()) return;
    DeleteDropped();
    TheDevice().statistics = {};
    RenderTexture* const target = Target();
    SetTarget(nullptr);
    bool isClear = false;
    for (const Ref<Camera> camera : Camera::All()) {
        if (!camera->IsWorking()) continue;  // another one's drawing may have switched it off
        if (!isClear && !camera->m_target) {
            if (!camera->ClearsScreen()) Clear(kBlack);
            isClear = true;
        }
        camera->Render();
    }
    if (!isClear) Clear(kBlack);
    SetTarget(target);
    // A window waits for the frame that it shows. Off-screen nobody does, and a device that is told ever more
    // keeps all that was drawn, with textures that have gone since.
    if (TheDevice().context != EGL_NO_CONTEXT) glFinish();
    ReportErrors("drawing a frame");
}

void SetTarget(RenderTexture* target) {
    TheDevice().target = target;
    TheDevice().targetIsTexture = target != nullptr;
}

RenderTexture* Target() {
    return TheDevice().target;
}

namespace {

/// False when there is nothing to draw to: the device is closed, or the target texture went.
bool BindCurrentTarget() {
    OpenDevice& device = TheDevice();
    if (!device.number || (device.targetIsTexture && !device.target)) return false;
    return Device::BindTarget(device.target);
}

}  // namespace

void Clear(Color color) {
    if (!BindCurrentTarget()) return;
    glDisable(GL_SCISSOR_TEST);
    Device::Clear(color);
}

void DrawNow(const Mesh& mesh, const Material& material, const Matrix4& toPixels) {
    if (!BindCurrentTarget()) return;
    glDisable(GL_SCISSOR_TEST);
    const Device::Size size = Device::TargetSize(Target());
    Matrix4 toView(1);
    toView[0][0] = 2.0f / static_cast<float>(size.width);
    toView[1][1] = 2.0f / static_cast<float>(size.height);
    toView[2][2] = 0;
    toView[3] = {-1, -1, 0, 1};
    NowBatches().Begin(nullptr, toView, Matrix4(1), {size.width, size.height});
    NowBatches().Add(mesh, material, toPixels);
    NowBatches().Draw();
}

namespace {

/// Copies from the bound framebuffer what lies within it and within the texture. glCopyTexSubImage2D may not
/// add the alpha that windows lack.
void CopyBound(Device::Size source, Rect rect, Texture& to, int x, int y) {
    const int fromX = static_cast<int>(rect.x), fromY = static_cast<int>(rect.y);
    const int left = std::max({0, -fromX, -x}), bottom = std::max({0, -fromY, -y});
    const int right = std::min({static_cast<int>(rect.width), source.width - fromX, to.Width() - x});
    const int top = std::min({static_cast<int>(rect.height), source.height - fromY, to.Height() - y});
    if (left >= right || bottom >= top) return;
    const TextureTarget target(to.DeviceTexture(), TextureTarget::Use::Draw);
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(fromX + left, fromY + bottom, fromX + right, fromY + top, x + left, y + bottom,
                      x + right, y + top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    to.MarkDrawnOn();
}

}  // namespace

void Copy(Texture& from, Rect rect, Texture& to, int x, int y) {
    if (!IsOpen()) return;
    const uint32_t source = from.DeviceTexture();
    if (!source || !to.DeviceTexture()) return;
    const TextureTarget reading(source, TextureTarget::Use::Read);
    CopyBound({from.Width(), from.Height()}, rect, to, x, y);
}

void CopyTarget(Rect rect, Texture& to) {
    // The texture is made before the target is bound, since making one binds others.
    if (IsOpen() && to.DeviceTexture() && BindCurrentTarget())
        CopyBound(Device::TargetSize(Target()), rect, to, 0, 0);
}

Texture* ReadPixels(Rect rect) {
    Texture* pixels = New<Texture>(static_cast<int>(rect.width), static_cast<int>(rect.height));
    CopyTarget(rect, *pixels);
    return pixels;
}

bool SaveScreen(const std::string& path) {
    RenderTexture* const target = Target();
    SetTarget(nullptr);
    const auto [width, height] = Device::TargetSize(nullptr);
    const Texture* picture = ReadPixels({0, 0, static_cast<float>(width), static_cast<float>(height)});
    SetTarget(target);
    const std::vector<uint8_t> bytes = picture->ToPng();
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    file.close();
    return !bytes.empty() && file.good();
}

const Statistics& LastFrame() {
    return TheDevice().statistics;
}

}  // namespace Graphics
}  // namespace Engine
