#include "meta/field/SlideEffect.h"

#include <algorithm>
#include <cmath>

#include "content/ResourceManager.h"
#include "engine/Particles.h"
#include "engine/Template.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

using Engine::ParticleSystem;

/// What an effect has to know to fit its particles to the panel.
struct Placing {
    Placing(Engine::SceneObject* effect, Vector2 size, bool isMirrored)
        : object(effect), w(size.x), h(size.y), mirrored(isMirrored) {}
    Engine::SceneObject* object;
    float w, h;
    bool mirrored;

    using Shape = ParticleSystem::Shape;

    /// None when there is no system of that name.
    ParticleSystem* Named(std::string_view name) const {
        for (ParticleSystem* system : object->FindAll<ParticleSystem>())
            if (system->Owner()->Name() == name) return system;
        return nullptr;
    }
    Shape& Of(std::string_view name) const {
        ParticleSystem* system = Named(name);
        return system ? system->m_shape : m_unseen;
    }
    Shape& Root() const { return object->FindAll<ParticleSystem>().front()->m_shape; }

    void Fill() const {
        Root().position = Vector3(0);
        Root().scale.x = w;
        Root().scale.y = h;
    }
    void Leaves(Shape& leaves) const { leaves.position = {w / (mirrored ? 6.9f : -2.75f), 0, 0}; }
    void Mirror() const { object->SetLocalScale({mirrored ? -1 : 1, 1, 1}); }
    void MirrorAlso(std::string_view name) const {
        ParticleSystem* system = mirrored ? Named(name) : nullptr;
        if (!system) return;
        const Vector3 scale = system->Owner()->LocalScale();
        system->Owner()->SetLocalScale({-std::abs(scale.x), scale.y, scale.z});
    }
    /// From 0 for the lowest panels to 1.
    float Height() const { return std::clamp((h - 46.5f) / 19.4f, 0.0f, 1.0f); }
    void Bubbles(std::string_view name) const {
        const float side = mirrored ? 0.9f : -1, low = 1 - Height();
        if (ParticleSystem* system = Named(name)) system->Owner()->SetLocalPosition(Vector3(0));
        Of(name).scale = {4.15f, 1.1f, 1};
        Of(name).position = {side * (4 + 5 * low), 0, 15.86f - 6.01f * low};
    }

  private:
    mutable Shape m_unseen;
};

namespace {

struct Theme {
    const char* battlefields;  // the words after "field_"
    const char* asset;
    void (*place)(const Placing&);
};

constexpr Theme kThemes[] = {
    {"pineforest", "EffectSlides_Pineforest",
     [](const Placing& p) {
         p.Fill();
         p.Leaves(p.Of("Leaves"));
     }},
    {"field", "EffectSlides_Field",
     [](const Placing& p) {
         p.Fill();
         p.Leaves(p.Of("EffectRainRipple"));
     }},
    {"city", "EffectSlides_City", [](const Placing& p) { p.Leaves(p.Root()); }},
    {"fortress football", "EffectSlides_Fortress", [](const Placing& p) { p.Leaves(p.Root()); }},
    {"mist sacredforge", "EffectSlidesUndying", [](const Placing& p) { p.Leaves(p.Root()); }},
    {"bones giants", "EffectSlidesGiants", [](const Placing& p) { p.Leaves(p.Of("Leaves")); }},
    {"ruins fall", "EffectSlidesFall",
     [](const Placing& p) {
         p.Fill();
         p.Leaves(p.Of("Leaves"));
     }},
    {"elven", "EffectSlidesElven",
     [](const Placing& p) {
         p.Fill();
         p.Leaves(p.Of("Leaves"));
     }},
    {"eternal corrupted", "EffectSlidesCorrupted", [](const Placing& p) { p.Fill(); }},
    {"festival", "EffectSlidesFestival", [](const Placing& p) { p.Root().position = Vector3(0); }},
    {"frozen", "EffectSlidesFrost",
     [](const Placing& p) {
         p.Root().position = {0, p.h / 3, 0};
         p.Root().scale.x = p.w;
     }},
    {"stormy", "EffectSlidesStormy",
     [](const Placing& p) {
         p.Root().position = {0, p.h / 1.5f, 0};
         p.Root().scale.x = p.w;
     }},
    {"plague", "EffectSlidesPlagued",
     [](const Placing& p) {
         p.Mirror();
         p.Root().position = Vector3(0);
         p.Root().scale.x = p.w;
         p.Bubbles("PlagueBubbles");
     }},
    {"witchhouse", "EffectSlidesWitchHouse",
     [](const Placing& p) {
         p.Mirror();
         p.Root().position = Vector3(0);
         p.Root().scale.x = p.w;
         p.Bubbles("WitchHouseBubbles");
     }},
    {"bay", "EffectSlidesBay",
     [](const Placing& p) {
         for (const char* name : {"EffectSlideBayWaves", "EffectSlideBayWetSand"}) {
             p.Of(name).scale = {0.57f * p.w, 0.5f, 0};
             p.Of(name).position = {p.mirrored ? 2 : -2, 0, 12.37f + 5.83f * p.Height()};
         }
     }},
    {"gloomy halloween", "EffectSlidesGloomy",
     [](const Placing& p) {
         p.Mirror();
         p.Root().position = {0, p.w / 1.8f, 0};
         p.Root().scale = {p.w, p.h / 24, 1};
         p.Of("LowerMist").position = {0, -p.w / 1.8f, 0};
         p.Of("LowerMist").scale = {p.w, p.h / 22, 1};
     }},
    {"doom", "EffectSlidesDoom",
     [](const Placing& p) {
         p.Mirror();
         for (Placing::Shape* shape : {&p.Root(), &p.Of("Sparks")}) {
             shape->position = Vector3(0);
             shape->scale = {p.w, p.Root().scale.y, p.h};
         }
     }},
    {"hallofglory", "EffectSlidesGlorious",
     [](const Placing& p) {
         p.Fill();
         Placing::Shape& rays = p.Of("Godrays");
         rays.position = {0.5f * p.w - rays.scale.x, rays.position.y, 0.3f * p.h};
     }},
    {"cathedral", "EffectSlidesCathedral",
     [](const Placing& p) {
         p.Fill();
         p.Of("Godrays").position = {p.w / (p.mirrored ? -5.2f : -3.2f), 0, p.h / 8.2f};
         p.Of("Godrays").scale = {p.w / 3.4f, 0, 0};
     }},
    {"heaven", "EffectSlidesHoly",
     [](const Placing& p) {
         const float side = p.mirrored ? -1 : 1;
         p.Root().position = {-side * p.w / 2.5f, 0, 0};
         p.Root().scale = {3 * side * p.w, 3 * p.h, 1};
         p.Of("Godrays Holy").scale = {side * p.h / 12, 1, 1};
         p.Of("Godrays Holy").position = {0.125f * side * p.h, 0, 0.5f * side * p.w};
         p.MirrorAlso("Godrays Holy");
     }},
    {"sea", "EffectSlidesSea",
     [](const Placing& p) {
         p.Fill();
         p.Of("Godrays Holy").radius = p.w / 34.21f;
         Placing::Shape& bubbles = p.Of("SeaBubbles");
         bubbles.position.x = p.w / (p.mirrored ? 4.6f : 2.4f);
         bubbles.radius = p.w / 35;
         bubbles.thickness = p.w / 92.82f;
         p.MirrorAlso("SeaBubbles");
     }},
    {"cogwork", "EffectSlidesCogwork",
     [](const Placing& p) {
         const float side = p.mirrored ? 1 : -1;
         p.Of("CogworkSparks").position = {p.mirrored ? p.w / 9.7f : 0, 0, 0};
         p.Of("CogworkSparks").scale = {p.w / 26, p.w / 26, 1};
         p.Of("EffectSlidesCogworkFastPuff").scale = {p.w, p.w / 5.2f, 0};
         p.Of("EffectSlidesCogworkFastPuff").position = {side * p.w / 4.24f, -0.5f * p.w, 0};
         p.Of("CogworkSparksPlacement").scale = {p.w / 0.92f, p.w / 5.3f, 0};
         p.Of("CogworkSparksPlacement").position = {-side * p.w / 3.25f, 0, 0};
         for (const char* name : {"Sparks", "MainEffect"})
             p.Of(name).scale = {p.w, p.w / 0.8965f, 1};
     }},
};

}  // namespace

SlideEffect* SlideEffect::ForTheme(std::string_view battlefield, TransformC* panel, Vector2 size,
                                   bool mirrored) {
    constexpr std::string_view kPrefix = "field_";
    if (!battlefield.starts_with(kPrefix)) return nullptr;
    const std::string name = " " + std::string(battlefield.substr(kPrefix.size())) + " ";
    for (const Theme& theme : kThemes)
        if ((" " + std::string(theme.battlefields) + " ").find(name) != std::string::npos)
            return Make(theme.asset, theme.place, panel, size, mirrored);
    return nullptr;
}

SlideEffect* SlideEffect::ForRank(int rank, TransformC* panel, Vector2 size, bool mirrored) {
    constexpr int kLastRank = 16;
    if (rank < 0 || rank > kLastRank) return nullptr;
    if (rank == kLastRank)
        return Make("EffectSlidesCorrupted", [](const Placing& p) { p.Fill(); }, panel, size, mirrored);
    return Make("EffectSlides_Rank" + std::to_string(rank), [](const Placing&) {}, panel, size, mirrored);
}

SlideEffect* SlideEffect::Make(std::string_view asset, Place place, TransformC* panel, Vector2 size,
                               bool mirrored) {
    const Engine::ObjectTemplate* drawn =
        ResourceManager::GetObjectTemplate(std::string(asset) + "_Template");
    if (!drawn) return nullptr;
    auto* effect = New<SlideEffect>();
    effect->m_prefab = PrefabS::AddComponent(panel, Vector3(0), drawn);
    effect->m_place = place;
    effect->m_mirrored = mirrored;
    for (ParticleSystem* system : effect->m_prefab->p_object->FindAll<ParticleSystem>())
        effect->m_parts.push_back({system, system->m_sortingOrder});
    effect->ChangeSize(size);
    return effect;
}

void SlideEffect::ChangeSize(Vector2 size) {
    if (m_prefab && !m_parts.empty()) m_place({m_prefab->p_object, size, m_mirrored});
}

void SlideEffect::SetShown(bool shown) {
    for (const Part& part : m_parts)
        if (part.renderer) part.renderer->SetEnabled(shown);
}

void SlideEffect::SetPaused(bool paused) {
    if (!m_prefab) return;
    for (ParticleSystem* system : m_prefab->p_object->FindAll<ParticleSystem>())
        paused ? system->Pause(false) : system->Play(false);
}

void SlideEffect::SetSortingOrderOffset(int offset) {
    for (const Part& part : m_parts)
        if (part.renderer) part.renderer->m_sortingOrder = part.order + offset;
}

void SlideEffect::Destroy() {
    if (m_prefab) PrefabS::RemoveComponent(m_prefab);
    Retire();
}

}  // namespace Brindlemark
