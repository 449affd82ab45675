#include "meta/widgets/RarityGlow.h"

#include <algorithm>

#include "engine/Particles.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TimerS.h"
#include "meta/widgets/Effects.h"

namespace {

struct Effects {
    std::string_view rarity;
    const char *burst, *glow;
    float scale = 1;
};
constexpr Effects kEffects[] = {
    {"Common", "EffectRarityBurstCommon_Template", "EffectRarityGlowCommon_Template"},
    {"Rare", "EffectRarityBurstRare_Template", "EffectRarityGlowRare_Template"},
    {"Mythic", "EffectRarityBurstMythic_Template", "EffectRarityGlowMythic_Template"},
    {"RankUp", "EffectRankUpBurst_Template", "EffectRankUp_Template", 1.2f},
};

}  // namespace

void UICRarityGlow::Construct(UIComponent* parent, std::string_view rarity, float scale) {
    UICanvas::Construct(parent, false, "RarityGlow");
    const auto found = std::ranges::find(kEffects, rarity, &Effects::rarity);
    const Effects& effects = found == std::end(kEffects) ? kEffects[0] : *found;
    m_burst = effects.burst;
    m_glow = effects.glow;
    m_scale = scale * effects.scale;
}

void UICRarityGlow::SetRayColor(const Color& color) {
    const float brightest = std::max({color.r, color.g, color.b});
    m_rayColor = Color{color.r / brightest, color.g / brightest, color.b / brightest, 1};
}

void UICRarityGlow::CreateParticles() {
    constexpr double kLater = 0.03;
    ShowEffect(m_burst.c_str());
    TimerS::CallLater(m_entity, "glow", kLater, {this, [this] { ShowEffect(m_glow.c_str()); }});
}

void UICRarityGlow::ShowEffect(const char* effect) {
    const float size = UIManager::ScaleValueByAspectRatio(140, 150) *
                       static_cast<float>(UIManager::ScreenHeight) / 1000 * m_scale;
    const PrefabC* shown = Brindlemark::ShowParticles(this, std::string(effect), size);
    if (!shown || !m_rayColor) return;
    for (auto* system : shown->p_object->FindAll<Engine::ParticleSystem>())
        if (system->Owner()->Name() == "Rays") system->m_color = system->m_otherColor = *m_rayColor;
}
