#include "engine/Camera.h"

#include <GLES3/gl3.h>

#include "base/Guard.h"
#include "engine/Blur.h"
#include "engine/Device.h"
#include "engine/DrawBatches.h"
#include "engine/Graphics.h"
#include "engine/Scene.h"
#include "engine/Template.h"

namespace Engine {

namespace {

std::vector<Camera*>& WorkingCameras() {
    static std::vector<Camera*> cameras;
    return cameras;
}

/// A renderer with what decides about its place in the picture.
struct Seen {
    int order;
    float distance;
    uint64_t object, renderer;
    Renderer* shown;

    bool operator<(const Seen& other) const {
        if (order != other.order) return order < other.order;
        if (distance != other.distance) return distance > other.distance;
        return object != other.object ? object < other.object : renderer < other.renderer;
    }
};

DrawBatches& Batches() {
    static DrawBatches* batches = new DrawBatches;  // it keeps its memory from frame to frame
    return *batches;
}

}  // namespace

void Camera::OnEnabled() {
    WorkingCameras().push_back(this);
}

void Camera::OnDisabled() {
    std::erase(WorkingCameras(), this);
}

void Camera::ReadFields(const TemplateFields& fields) {
    fields.Read("depth", m_depth);
    std::vector<int> layers;
    fields.Read("layers", layers);
    if (fields.Has("layers")) m_layers = 0;
    for (const int layer : layers)
        m_layers |= uint64_t{1} << (layer & 63);
    fields.Read("clear", m_clear, {"color", "depth", "nothing"});
    fields.Read("background", m_background);
    fields.Read("orthographic", m_orthographic);
    fields.Read("size", m_size);
    fields.Read("fieldOfView", m_fieldOfView);
    fields.Read("near", m_near);
    fields.Read("far", m_far);
    fields.Read("viewport", m_viewport);
}

std::vector<Camera*> Camera::All() {
    std::vector<Camera*> cameras = WorkingCameras();
    std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        if (a->m_depth != b->m_depth) return a->m_depth < b->m_depth;
        return a->Owner()->CreationOrder() < b->Owner()->CreationOrder();
    });
    return cameras;
}

Camera* Camera::Main() {
    const SceneObject* object = Scene::Find("Main Camera");
    return object ? object->Find<Camera>() : nullptr;
}

// --- Between the world and the screen

static Rect PartOf(Vector2 size, const Rect& viewport) {
    return {viewport.x * size.x, viewport.y * size.y, viewport.width * size.x, viewport.height * size.y};
}

Rect Camera::PixelRect() const {
    return m_target ? DrawnRect() : PartOf({Graphics::Width(), Graphics::Height()}, m_viewport);
}

Rect Camera::DrawnRect() const {
    const Device::Size size = Device::TargetSize(m_target);
    return PartOf({size.width, size.height}, m_viewport);
}

float Camera::Aspect() const {
    if (m_aspect > 0) return m_aspect;
    const Rect pixels = PixelRect();
    return pixels.width > 0 && pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Vector2 Camera::HalfView(float distance) const {
    const float height =
        m_orthographic ? m_size : distance * std::tan(m_fieldOfView * 0.5f * kDegreesToRadians);
    return {height * Aspect(), height};
}

Matrix4 Camera::ToView() const {
    const Quaternion back = glm::conjugate(Owner()->Rotation());
    Matrix4 toView = glm::mat4_cast(back);
    toView[3] = Vector4(-(back * Owner()->Position()), 1);
    return toView;
}

Matrix4 Camera::Projection() const {
    const Vector2 half = HalfView(1);
    const float depth = m_far - m_near;
    Matrix4 projection(0);
    projection[0][0] = 1 / half.x;
    projection[1][1] = 1 / half.y;
    if (m_orthographic) {
        projection[2][2] = 2 / depth;
        projection[3] = {0, 0, -(m_far + m_near) / depth, 1};
    } else {
        projection[2] = {0, 0, (m_far + m_near) / depth, 1};
        projection[3][2] = -2 * m_far * m_near / depth;
    }
    return projection;
}

Vector3 Camera::ScreenToWorld(Vector3 pixels) const {
    const Rect rect = PixelRect();
    Vector2 place(0);
    if (rect.width > 0 && rect.height > 0)
        place = (Vector2(pixels) - Vector2(rect.x, rect.y)) / Vector2(rect.width, rect.height) * 2.0f - 1.0f;
    return Owner()->Position() + Owner()->Rotation() * Vector3(place * HalfView(pixels.z), pixels.z);
}

Vector3 Camera::WorldToViewport(Vector3 world) const {
    const Vector3 seen = glm::conjugate(Owner()->Rotation()) * (world - Owner()->Position());
    // What stands at the camera's own depth has no place on a perspective picture.
    const Vector2 half = HalfView(seen.z == 0 ? 1e-6f : seen.z);
    return {Vector2(seen) / half * 0.5f + 0.5f, seen.z};
}

Vector3 Camera::WorldToScreen(Vector3 world) const {
    const Vector3 place = WorldToViewport(world);
    const Rect rect = PixelRect();
    return {rect.x + place.x * rect.width, rect.y + place.y * rect.height, place.z};
}

Camera::Ray Camera::ScreenRay(Vector2 pixels) const {
    const Vector3 origin = ScreenToWorld({pixels, m_near});
    return {origin, glm::normalize(ScreenToWorld({pixels, m_near + 1}) - origin)};
}

// --- Drawing

bool Camera::ClearsScreen() const {
    return !m_target && m_clear == Clear::Color && m_background.a == 1 && m_viewport == Rect{0, 0, 1, 1};
}

void Camera::Render() {
    Draw(nullptr, {});
}

void Camera::RenderWith(Shader* shader, std::string_view tag) {
    if (shader && shader->Code()) Draw(shader, tag);
}

void Camera::Draw(const Shader* replacement, std::string_view tag) {
    const Rect pixels = DrawnRect();
    if (!Graphics::IsOpen() || !Owner() || !(pixels.width > 0 && pixels.height > 0)) return;
    Blur* const blur = Owner()->Find<Blur>();
    const bool blurs = blur && blur->IsWorking();
    if (blurs && blur->ShowsStored(*this)) return;
    Scene::WillDraw(*this);
    if (!Owner()) return;

    static std::vector<Seen> seen;
    static bool drawing = false;
    if (drawing) throw std::logic_error("a renderer can't make a camera draw while it is drawn itself");
    const ScopedValue scope(drawing, true);
    seen.clear();
    const Vector3 forward = Owner()->Forward();
    for (Renderer* renderer : Renderer::Working()) {
        const SceneObject* object = renderer->Owner();
        if (!(m_layers >> object->Layer() & 1)) continue;
        seen.push_back({renderer->m_sortingOrder, glm::dot(forward, object->Position()),
                        object->CreationOrder(), renderer->CreationOrder(), renderer});
    }
    std::sort(seen.begin(), seen.end());

    const Device::Size target = Device::TargetSize(m_target);
    const Vector2 size(target.width, target.height);
    Matrix4 toTarget(1);
    toTarget[0][0] = pixels.width / size.x;
    toTarget[1][1] = pixels.height / size.y;
    toTarget[3][0] = (2 * pixels.x + pixels.width) / size.x - 1;
    toTarget[3][1] = (2 * pixels.y + pixels.height) / size.y - 1;
    DrawBatches& batches = Batches();
    batches.Begin(this, Projection() * ToView(), toTarget, {pixels.width, pixels.height});
    if (replacement) batches.ReplaceShaders(replacement->Code(), tag);
    const bool hasBackdrop = ClearsScreen() && !replacement;
    if (hasBackdrop) batches.SetApart(m_backdrop.Count());
    for (const Seen& item : seen) {
        batches.SetOpacity(item.shown->Owner()->OpacityInScene());
        Guarded(item.shown, "Draw", [&] { item.shown->Draw(batches); });
    }

    if (!Device::BindTarget(m_target)) return;
    Device::ClipTo(pixels);
    if (hasBackdrop) {
        m_backdrop.Draw(batches, m_background);
    } else {
        if (m_clear == Clear::Color) Device::Clear(m_background);
        batches.Draw();
    }
    Device::Count(batches.Draws(), static_cast<int>(seen.size()), batches.Triangles());
    if (blurs) blur->Apply(*this);
}

}  // namespace Engine
