#include "meta/widgets/WebPictures.h"

#include "content/WebTextureService.h"
#include "engine/Camera.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "ui/core/UIComponent.h"
#include "ui/draw/GGData.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIMaterial.h"

namespace Brindlemark {

WebTextureDrawer::WebTextureDrawer(Data::ImageDataObject* image, Engine::Shader* shader)
    : m_image(Self(), image),
      m_material(Self(), New<Engine::Material>(
                             shader ? shader : Engine::Shader::Find("Framework/ColorUnlitTransparent"))) {}

void WebTextureDrawer::TextureAsyncLoad(Engine::Texture* texture) {
    m_texture = texture;
    m_isLoading = false;
    if (m_ui) Draw(m_ui);
}

void WebTextureDrawer::Draw(UIComponent* c) {
    // The first layout asks for the picture, and whoever asks gives it back in the end.
    if (!std::exchange(m_ui, c) && m_image && !m_texture) {
        m_isLoading = true;
        m_texture = WebTextureService::LoadImage(m_image->uri, {this, &WebTextureDrawer::TextureAsyncLoad});
    }
    if (m_shown) PrefabS::RemoveComponent(m_shown);
    if (c->m_actualWidth <= 0 || c->m_actualHeight <= 0) return;
    const auto show = [this, c](const GGData& shape) {
        m_shown = UIPainter::Over(c).Show(
            GeometryGenerator::GenerateFlatMesh(shape),
            {.depth = m_offset.z, .offset = Vector2(m_offset), .material = m_material});
    };
    if (!m_texture) {
        const std::optional<Color> color =
            m_isLoading ? ParseColor(m_image->loadingBackgroundColorHex) : std::nullopt;
        if (color) show({GetShape(*c), *color});
        return;
    }
    m_material->SetMainTexture(m_texture);
    const auto formOf = [](auto width, auto height) {
        return static_cast<float>(height) / static_cast<float>(width);
    };
    const float picture = m_image->width > 0 && m_image->height > 0
                              ? formOf(m_image->width, m_image->height)
                              : formOf(m_texture->Width(), m_texture->Height());
    const float ratio = formOf(c->m_actualWidth, c->m_actualHeight) / picture;
    const Rect uv = ratio >= 1 ? Rect{0.5f - 0.5f / ratio, 0, 1 / ratio, 1}
                               : Rect{0, 0.5f - ratio / 2, MaxWidth(), ratio};
    show({GetShape(*c), kWhite, uv});
}

void WebTextureDrawer::Destroy() {
    if (m_ui && m_image)
        WebTextureService::RemoveTextureReference(m_image->uri, {this, &WebTextureDrawer::TextureAsyncLoad});
    m_ui = nullptr;
    m_texture = nullptr;
    if (m_shown) PrefabS::RemoveComponent(m_shown);
}

Points WebTextureDrawer::GetShape(const UIComponent& c) const {
    return DebugDraw::GetRect(c.m_actualWidth, c.m_actualHeight);
}

void TextureDrawer::Draw(UIComponent* c) {
    Destroy();
    UIPainter painter = UIPainter::Over(c);
    m_shown = painter.Fill(painter.Rect(), m_color, {.material = m_material, .uv = Rect{0, 0, 1, 1}});
}

void TextureDrawer::Destroy() {
    if (m_shown) PrefabS::RemoveComponent(m_shown);
}

Points TextureDrawHandlerSliced::GetShape(const UIComponent& c) const {
    const float left = -c.m_actualWidth / 2, y = c.m_actualHeight / 2;
    return {
        {left + 0.3f * c.m_actualWidth, -y}, {left, -y}, {left, y}, {left + MaxWidth() * c.m_actualWidth, y}};
}

TextureDrawHandlerHeader::TextureDrawHandlerHeader(Data::ImageDataObject* image, const UIMaterial& header)
    : WebTextureDrawer(image),
      m_bevel(header.m_defaultBevelWidth),
      m_radius(header.m_roundedRectRadiusDefault) {
    m_offset = {0, -m_bevel / 2, 0};
}

Points TextureDrawHandlerHeader::GetShape(const UIComponent& c) const {
    return DebugDraw::GetFlatBottomRoundedRect(c.m_actualWidth - m_bevel, c.m_actualHeight - m_bevel,
                                               m_radius, 2);
}

}  // namespace Brindlemark
