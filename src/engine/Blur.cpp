#include "engine/Blur.h"

#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "engine/Mesh.h"
#include "engine/Template.h"

namespace Engine {

namespace {

template <class T>
void FitSize(Ref<T>& texture, int width, int height) {
    if (Alive(texture) && texture->Width() == width && texture->Height() == height) return;
    texture = New<T>(width, height);
}

}  // namespace

void Blur::OnDisabled() {
    m_material = nullptr;
    m_picture = nullptr;
    m_between = nullptr;
}

void Blur::ReadFields(const TemplateFields& fields) {
    fields.Read("downsample", downsample);
    fields.Read("blurSize", blurSize);
    fields.Read("iterations", iterations);
}

bool Blur::ShowsStored(Camera& camera) {
    if (update || !done || !Alive(storedTex)) return false;
    Draw(storedTex, camera.m_target, camera.DrawnRect(), {0, 0});
    return true;
}

void Blur::Apply(Camera& camera) {
    if (!update) return;
    const Rect view = camera.DrawnRect(), counted = camera.PixelRect();
    const int shrink = 1 << std::clamp(downsample, 0, 8);
    // Of the same size in any window, so that it looks equally blurred.
    const int width = std::max(1, static_cast<int>(counted.width) / shrink);
    const int height = std::max(1, static_cast<int>(counted.height) / shrink);
    FitSize(m_picture, static_cast<int>(view.width), static_cast<int>(view.height));
    FitSize(storedTex, width, height);
    FitSize(m_between, width, height);

    Graphics::SetTarget(camera.m_target);
    Graphics::CopyTarget(view, *m_picture);
    const Rect small{0, 0, static_cast<float>(width), static_cast<float>(height)};
    const Vector2 texel(1.0f / small.width, 1.0f / small.height);
    // Shrinking spreads its samples over the pixels that become one.
    Draw(m_picture, storedTex, small, texel * 0.25f);
    for (int i = 0; i < iterations; ++i) {
        const float reach = blurSize + static_cast<float>(i);
        Draw(storedTex, m_between, small, {0, texel.y * reach / 3});
        Draw(m_between, storedTex, small, {texel.x * reach / 3, 0});
    }
    Draw(storedTex, camera.m_target, view, {0, 0});
    if (updateOnce) update = updateOnce = false;
}

void Blur::Draw(Texture* from, RenderTexture* target, Rect to, Vector2 step) {
    if (!m_material)
        m_material = New<Material>(blurShader ? blurShader.Get() : Shader::Find("Hidden/FastBlur"));
    m_material->SetMainTexture(from);
    m_material->m_properties.SetVector("_Step", {step.x, step.y, 0, 0});
    const Ref<RenderTexture> before = Graphics::Target();
    Graphics::SetTarget(target);
    const Mesh* quad = Mesh::Quad();
    Matrix4 place(1);
    place[0][0] = to.width;
    place[1][1] = to.height;
    place[3] = {to.x + to.width / 2, to.y + to.height / 2, 0, 1};
    Graphics::DrawNow(*quad, *m_material, place);
    Graphics::SetTarget(before);
}

}  // namespace Engine
