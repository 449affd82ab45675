#include "ui/widgets/UISprite.h"

#include <algorithm>

#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Renderer.h"
#include "engine/Texture.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "ui/draw/GGData.h"
#include "ui/draw/UIPainter.h"

using Engine::Material;
using Engine::Texture;
using enum RelativeTo;

void UISpriteBase::Construct(UIComponent* parent, const std::string& tag) {
    UICanvas::Construct(parent, false, tag);
}

void UISpriteBase::DestroyNow(bool removeFromManager) {
    UICanvas::DestroyNow(removeFromManager);
    m_overrideMaterial = nullptr;
}

// --- Materials

Material* UISpriteBase::BaseMaterial() const {
    return m_frame && m_frame->sheet ? m_frame->sheet->m_material.Get() : nullptr;
}

Texture* UISpriteBase::BaseTexture() const {
    const Material* material = BaseMaterial();
    return material ? material->MainTexture() : nullptr;
}

Material* UISpriteBase::MaterialInUse() const {
    if (m_overrideMaterial) return m_overrideMaterial;
    return m_sharedMaterial ? m_sharedMaterial.Get() : BaseMaterial();
}

void UISpriteBase::ShowMaterial() {
    if (m_rect) m_rect->p_object->Find<Engine::Renderer>()->SetSharedMaterial(MaterialInUse());
}

void UISpriteBase::UseOwnMaterial(Material* material) {
    m_overrideMaterial = material;
    if (material) material->SetMainTexture(BaseTexture());
    ShowMaterial();
}

void UISpriteBase::SetOverrideShader(Engine::Shader* shader) {
    UseOwnMaterial(shader ? New<Material>(shader) : nullptr);
}

void UISpriteBase::SetOverrideMaterial(const Material* material) {
    UseOwnMaterial(material ? New<Material>(*material) : nullptr);
}

void UISpriteBase::SetSharedMaterial(Material* material) {
    if (material && material->MainTexture() != BaseTexture()) return;
    m_overrideMaterial = nullptr;
    m_sharedMaterial = material;
    ShowMaterial();
}

void UISpriteBase::SetColor(UIColor color) {
    m_color = color;
    if (m_rect) PrefabS::SetVertexColors(m_rect, m_color);
}

void UISpriteBase::SetFilter(UIColor color) {
    const Color filter = color;
    SetColor(Color{filter.r / 2, filter.g / 2, filter.b / 2, filter.a});
}

// --- Picture

void UISpriteBase::ShowPicture(Vector2 size, Rect part, bool flipX, bool flipY) {
    if (flipX) part = {part.x + part.width, part.y, -part.width, part.height};
    if (flipY) part = {part.x, part.y + part.height, part.width, -part.height};
    ShowMesh(GeometryGenerator::GeneratePlaneMesh(size, m_color, part));
}

void UISpriteBase::ShowMesh(Engine::Mesh* mesh) {
    PrefabS::RemoveComponentsByEntity(m_entity);
    if (!mesh) return;
    mesh->m_colorsAreTints = true;
    m_rect = UIPainter::Over(this).Show(mesh, {.material = MaterialInUse()});
}

void UISpriteBase::ShowFrame(Vector2 size) {
    if (m_frame) ShowPicture(size, m_frame->GetUVRect(), m_frame->flipX, m_frame->flipY);
}

void UISpriteBase::ShowMirroredFrame(Vector2 size) {
    if (m_frame && size.x > 0 && size.y > 0)
        ShowMesh(GeometryGenerator::GenerateXMirroredQuad(size, m_color, m_frame->GetUVRect()));
}

// --- Fitted

void UIFittedSprite::Construct(UIComponent* parent, Frame* frame, const std::string& tag) {
    UISpriteBase::Construct(parent, tag);
    m_frame = frame;
}

Vector2 UIFittedSprite::PictureSize() const {
    return m_frame ? Vector2(m_frame->width, m_frame->height) : Vector2(0);
}

void UIFittedSprite::Layout() {
    const Vector2 picture = PictureSize();
    if (m_hidden || picture.x <= 0 || picture.y <= 0) return;
    const UnitScale unscaled(this);
    const auto asked = std::tuple(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo);
    CalculateReferenceSizes();
    UpdateSize();
    UpdateMargins();
    if (m_sizeReferenceFrame) {
        m_actualWidth *= picture.x / m_sizeReferenceFrame->width;
        m_actualHeight *= picture.y / m_sizeReferenceFrame->height;
    }
    if (IsFitted()) {
        const float scale = std::min(m_actualWidth / picture.x, m_actualHeight / picture.y);
        m_width = picture.x * scale;
        m_height = picture.y * scale;
        m_widthRelativeTo = m_heightRelativeTo = World;
        CalculateReferenceSizes();
        UpdateSize();
    }
    UpdateOffset();
    if (m_marginsRelativeTo == OwnWidth || m_marginsRelativeTo == OwnHeight) UpdateMargins();
    UpdateAlign();
    DrawPicture();
    Draw();
    if (IsRetired()) return;
    UpdateUniqueCamera();
    UpdateChildren();
    if (IsRetired()) return;
    ArrangeContents();
    std::tie(m_width, m_widthRelativeTo, m_height, m_heightRelativeTo) = asked;
    if (!m_parent) UpdateSpecial();
}

// --- Textures

void UIFittedTexture::Construct(UIComponent* parent, Texture* texture, const Material* material,
                                bool ignoreFitted, const std::string& tag) {
    UIFittedSprite::Construct(parent, nullptr, tag);
    m_material = material ? New<Material>(*material)
                          : New<Material>(Engine::Shader::Find("Framework/ColorUnlitTransparent"));
    m_ignoreFitted = ignoreFitted;
    SetTexture(texture);
}

void UIFittedTexture::SetTexture(Texture* texture) {
    m_texture = texture;
    m_material->SetMainTexture(texture);
}

Texture* UIFittedTexture::GetTexture() const {
    return m_texture;
}
Texture* UIFittedTexture::BaseTexture() const {
    return m_texture;
}
Material* UIFittedTexture::BaseMaterial() const {
    return m_material;
}

Vector2 UIFittedTexture::PictureSize() const {
    return m_texture ? Vector2(m_texture->Width(), m_texture->Height()) * Vector2(m_part.width, m_part.height)
                     : Vector2(0);
}

void UIFittedTexture::DrawPicture() {
    ShowPicture({m_actualWidth, m_actualHeight}, m_part, flipX, flipY);
}

// --- Stretched

void UISprite::Construct(UIComponent* parent, Frame* frame, const std::string& tag) {
    UISpriteBase::Construct(parent, tag);
    m_frame = frame;
    SetDrawHandler({this, &UISprite::DrawPicture});
}

void UISprite::Construct(UIComponent* parent, Material* textureMaterial, const std::string& tag) {
    UISprite::Construct(parent, static_cast<Frame*>(nullptr), tag);
    m_textureMaterial = textureMaterial;
}

Material* UISprite::BaseMaterial() const {
    return m_textureMaterial ? m_textureMaterial.Get() : UISpriteBase::BaseMaterial();
}

void UISprite::DrawPicture() {
    const Vector2 size(m_actualWidth, m_actualHeight);
    if (size.x <= 0 || size.y <= 0) return;
    if (m_textureMaterial) {
        ShowPicture(size, {0, 0, 1, 1}, false, false);
    } else {
        ShowFrame(size);
    }
}

// --- Mirrored

/// Without the column beside the middle, which fades out.
static Frame* LeftHalf(Frame* frame) {
    if (frame) frame->width -= 1;
    return frame;
}

void UIMirroredSprite::Construct(UIComponent* parent, Frame* frame, const std::string& tag) {
    UISpriteBase::Construct(parent, tag);
    m_frame = LeftHalf(frame);
    SetDrawHandler({this, &UIMirroredSprite::DrawPicture});
}

void UIMirroredFittedSprite::Construct(UIComponent* parent, Frame* frame, const std::string& tag) {
    UIFittedSprite::Construct(parent, LeftHalf(frame), tag);
}

Vector2 UIMirroredFittedSprite::PictureSize() const {
    const Vector2 half = UIFittedSprite::PictureSize();
    return {2 * half.x, half.y};
}
