#include "meta/gacha/Treasury.h"

#include <array>
#include <utility>

#include "common/Settings.h"
#include "content/ResourceManager.h"
#include "engine/Mesh.h"
#include "engine/Resources.h"
#include "engine/Texture.h"
#include "ui/core/UIComponent.h"
#include "ui/core/UIManager.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

/// The second lobby leaves more room at its edge, where no notch is.
float Treasury::ChestFromEdge() {
    return Corbeline::Settings::isChinaUI ? 4 * UIManager::XOffSetWithoutNotch() : 0;
}

void Treasury::LoadAhead() {
    static bool s_wasRead = false;
    if (!std::exchange(s_wasRead, true)) Engine::Resources::LoadAhead<Engine::Texture>("gachas/treasury");
}

void Treasury::Draw(UIComponent* c, float chestAlign, bool isLit) {
    // In the picture, whose lower half is the light: where a chest stands, how much of a half is seen at a
    // time, and how far that goes down.
    constexpr float kChest = 0.86f, kSeen = 0.5f * 0.8625f, kDown = 0.5f - kSeen;
    const float x = c->m_actualWidth / 2, y = c->m_actualHeight / 2,
                unit = static_cast<float>(UIManager::ScreenShortestSize());
    const float margin = UIManager::DefaultMargin * unit,
                chest = x - margin - kChestWidth * (x - margin) - ChestFromEdge() * unit;
    const std::array columns{std::pair(-x, 0.0f), std::pair(0.0f, 0.5f), std::pair(chest, kChest),
                             std::pair(x, 1.0f)};
    const float top = (isLit ? 0.5f : 1) - chestAlign * kDown;
    auto* mesh = New<Engine::Mesh>("Treasury");
    for (const auto& [place, u] : columns) {
        mesh->m_positions.insert(mesh->m_positions.end(), {{place, -y, 0}, {place, y, 0}});
        mesh->m_uvs.insert(mesh->m_uvs.end(), {{u, top - kSeen}, {u, top}});
    }
    mesh->m_colors.assign(mesh->m_positions.size(), kWhite);
    for (uint32_t i = 0; i + 2 < mesh->m_positions.size(); i += 2)
        mesh->m_triangles.insert(mesh->m_triangles.end(), {i, i + 1, i + 3, i, i + 3, i + 2});
    UIPainter(c).Show(mesh,
                      {.material = ResourceManager::GetMaterial(BM_RESOURCE::TreasuryMaterial_Material)});
}

}  // namespace Brindlemark
