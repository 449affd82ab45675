#include "ui/widgets/Canvas3D.h"

#include <algorithm>

#include "engine/Material.h"
#include "engine/Template.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/widgets/ScrollableCanvas.h"

using Engine::Camera;

// --- The room

void UIStage::Create(UIComponent* owner) {
    m_entity = EntityManager::AddEntity("UIComponent");
    m_content = TransformS::AddComponent(m_entity);
    m_content->transform->SetName("Content");
    TransformS::ParentComponent(m_content, owner->m_TC, Vector3(0));
    m_camera = CameraS::AddCamera("UI 3D Camera", false, Camera::Clear::DepthOnly);
    m_camera->Owner()->SetParent(m_content->transform, false);
    Update(owner);
}

void UIStage::Destroy() {
    if (Camera* camera = std::exchange(m_camera, nullptr)) CameraS::RemoveCamera(camera);
    if (Entity* entity = std::exchange(m_entity, nullptr))
        EntityManager::RemoveEntity(entity, true, true, true);
}

PrefabC* UIStage::AddSceneObject(const Engine::ObjectTemplate* object, Vector3 position, Vector3 rotation) {
    PrefabC* added = PrefabS::AddComponent(m_content, position, object);
    PrefabS::SetCamera(added, m_camera);
    added->p_object->SetEuler(rotation);
    return added;
}

void UIStage::Update(const UIComponent* owner, float aside) {
    if (!m_camera) return;
    m_camera->Owner()->SetLocalPosition({aside, 0, m_cameraOffset});
    m_camera->SetEnabled(!owner->m_hidden && owner->m_TC->m_active);
}

// --- Through a window

void UI3DCanvas::Construct(UIComponent* parent, const std::string& tag) {
    UICanvas::Construct(parent, true, tag);
    m_stage.Create(this);
    AdjustCamera();
}

void UI3DCanvas::DestroyNow(bool removeFromManager) {
    m_stage.Destroy();
    UICanvas::DestroyNow(removeFromManager);
}

void UI3DCanvas::Step() {
    AdjustCamera();
    UICanvas::Step();
}

void UI3DCanvas::AdjustCamera() {
    if (!m_stage.m_camera) return;
    const Vector2 screen(UIManager::ScreenWidth, UIManager::ScreenHeight),
        size(m_actualWidth, m_actualHeight);
    Vector2 scrolled(0);
    float clipLeft = 0, clipRight = screen.x;
    for (const UIComponent* above = m_parent; above; above = above->m_parent) {
        const auto* canvas = dynamic_cast<const UIScrollableCanvas*>(above);
        if (!canvas || !canvas->WindowTC()) continue;
        scrolled = canvas->WindowTC()->transform->LocalPosition();
        const Rect& window = canvas->m_camera->m_viewport;
        clipLeft = window.x * screen.x;
        clipRight = clipLeft + window.width * screen.x;
        break;
    }
    const Vector2 corner = Vector2(m_TC->transform->Position()) - scrolled + (screen - size) / 2.0f;
    const float cutLeft = std::max(clipLeft - corner.x, 0.0f);
    const float cutRight = std::max(corner.x + size.x - clipRight, 0.0f);

    // The camera looks from where the part that is left seems to be seen from the middle.
    m_stage.Update(this, (cutLeft - cutRight) * 0.31f);
    const Rect& add = m_cameraAddRect;
    const Rect window{(corner.x + cutLeft) / screen.x + add.x, corner.y / screen.y + add.y,
                      std::max(size.x - cutLeft - cutRight, 0.0f) / screen.x + add.width,
                      size.y / screen.y + add.height};
    m_stage.m_camera->m_viewport = window;
    if (!m_TAC) return;
    m_TAC->m_clip = true;
    m_TAC->m_clipBB = {window.x * screen.x, window.y * screen.y, (window.x + window.width) * screen.x,
                       (window.y + window.height) * screen.y};
}

// --- In a picture

void UI3DRenderTextureCanvas::Construct(UIComponent* parent, const std::string& tag,
                                        const std::string& shaderPath, bool touchable) {
    UISpriteBase::Construct(parent, tag);
    m_touchable = touchable;
    m_material = New<Engine::Material>(Engine::Shader::Find(
        shaderPath.empty() ? "Framework/VertexColorUnlitDoubleRenderTexture" : shaderPath));
    m_stage.Create(this);
    m_stage.m_camera->m_clear = Camera::Clear::Color;
    m_stage.m_camera->m_background = {0, 0, 0, 0};
    SetDrawHandler({this, &UI3DRenderTextureCanvas::DrawPicture});
}

void UI3DRenderTextureCanvas::DestroyNow(bool removeFromManager) {
    m_stage.Destroy();
    UISpriteBase::DestroyNow(removeFromManager);
}

void UI3DRenderTextureCanvas::Step() {
    m_stage.Update(this);
    UISpriteBase::Step();
}

void UI3DRenderTextureCanvas::DrawPicture() {
    const int width = static_cast<int>(m_actualWidth), height = static_cast<int>(m_actualHeight);
    if (width <= 0 || height <= 0 || !m_stage.m_camera) return;
    Ref<Engine::RenderTexture>& picture = m_stage.m_camera->m_target;
    if (!picture || picture->Width() != width || picture->Height() != height) {
        picture = CameraS::CreateRenderTexture(width, height);
        m_material->SetMainTexture(picture);
    }
    ShowPicture({m_actualWidth, m_actualHeight}, {0, 0, 1, 1}, false, false);
}
