/*
 * Lays blizzards over the battlefield as particle prefabs with one common sound. ShowBlizzard
 * merely notes what a side wants; the next Update hands the notes to Add, which picks one template
 * for both sides together and fits its particle systems to the camera. Whatever is put up is kept
 * in a list, from which Destroy takes it down again.
 */
#include "battle/modes/BattleWholeScreenEffects.h"

#include <string_view>

#include "battle/modes/BattleFight.h"
#include "common/Settings.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Camera.h"
#include "engine/Particles.h"
#include "engine/Template.h"
#include "framework/CameraS.h"
#include "framework/PrefabS.h"
#include "framework/SoundS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

namespace {

/// The systems whose names end in 1 are over the player's half, those with 2 over the opponent's. Clouds lie
/// just inside the screen's edge, what blows comes from beyond it.
void PlaceBlizzard(Engine::SceneObject* blizzard, float height, bool overPlayer, bool overEnemy) {
    // Places are measured from the middle of the screen, so half its width is where the edge lies.
    // With half = 10, clouds 4 wide are centred at 8 and reach from 6 to 10, while snowfall 4 wide
    // is centred at 12 and begins at 10.
    const Engine::Camera* camera = CameraS::m_mainCamera;
    const float half = camera->m_size * camera->Aspect();
    for (Engine::ParticleSystem* system : blizzard->FindAll<Engine::ParticleSystem>()) {
        Engine::SceneObject* object = system->Owner();
        const std::string_view name = object->Name();
        // The check for an empty name has to come before back(), which is undefined on an empty
        // view.
        if (object == blizzard || name.empty()) continue;
        const bool isPlayers = name.back() == '1';
        Engine::ParticleSystem::Shape& shape = system->m_shape;
        float x = half;
        if (name.starts_with("Snowclouds")) {
            x = half - shape.scale.x / 2;
        } else if (name.starts_with("Snowfall")) {
            x = half + shape.scale.x / 2;
            shape.scale.y = height;
        } else if (name.starts_with("WindBlasts")) {
            // Here the shape's axes are swapped: y is its extent across the screen and x the one
            // that is stretched to the height.
            x = half + shape.scale.y / 2;
            shape.scale.x = height;
        } else if (name.starts_with("GroundWind")) {
            // A radius, so half the height makes it span the whole; its centre stays on the edge.
            shape.radius = height / 2;
        } else {
            // Systems with other names keep the place and the active state that the template gives
            // them.
            continue;
        }
        const Vector3 place = object->LocalPosition();
        object->SetLocalPosition({isPlayers ? -x : x, place.y, place.z});
        // One template serves both halves, so the systems of a half without weather are switched
        // off.
        object->SetActive(isPlayers ? overPlayer : overEnemy);
    }
}

/// Towards the camera.
PrefabC* AddTilted(TransformC* field, const Engine::ObjectTemplate& drawn, bool isTurned) {
    PrefabC* weather = PrefabS::AddComponent(field, Vector3(0), &drawn);
    weather->p_object->SetLocalRotation(FromEuler({-45, 0, isTurned ? 180.0f : 0}));
    return weather;
}

}  // namespace

void BattleWholeScreenEffects::ShowBlizzard(bool enemy, bool withWind) {
    (enemy ? m_enemy : m_player) = withWind ? Weather::SnowAndWind : Weather::Snow;
    m_isWaiting = true;
}

// Clearing the flag while reading it makes Add run once, however many requests came before this
// tick. The sound is out of step when isPlaying equals muteSound: playing though muted, it is
// stopped; silent though not muted, it is started.
void BattleWholeScreenEffects::Update(TransformC* field) {
    if (std::exchange(m_isWaiting, false) && field) Add(field);
    // The player may switch sounds off and on while it rages.
    if (m_sound && m_sound->isPlaying == Corbeline::Settings::muteSound)
        m_sound->isPlaying ? SoundS::StopSound(m_sound) : SoundManager::PlaySound(m_sound);
}

void BattleWholeScreenEffects::Add(TransformC* field) {
    using enum Weather;
    const bool both = m_player != None && m_enemy != None;
    // True when exactly one side has wind. Snow against SnowAndWind gives true, SnowAndWind on
    // both sides gives false, since they are equal.
    const bool isOneSided = m_player != m_enemy && (m_player == SnowAndWind || m_enemy == SnowAndWind);
    // The order matters: wind against plain snow is caught first, so the second case is left with
    // wind on both sides. Plain snow on both sides falls through to the last.
    const char* asset = both && isOneSided                ? "ArtifactEffectBlizzardWindBliz_Template"
                        : both && m_player == SnowAndWind ? "ArtifactEffectBlizzardWindWind_Template"
                        : isOneSided || (m_player == Snow && !both) ? "ArtifactEffectBlizzardWind_Template"
                                                                    : "ArtifactEffectBlizzard_Template";
    const Engine::ObjectTemplate* drawn = ResourceManager::GetObjectTemplate(asset);
    if (!drawn) return;
    if (isOneSided) {  // the wind blows from the side that has it
        AddOverBothSides(field, *drawn, m_enemy == SnowAndWind);
    } else {
        PrefabC* blizzard = AddTilted(field, *drawn, false);
        PlaceBlizzard(blizzard->p_object, BattleFight::m_areaHeight, m_player != None, m_enemy != None);
        m_shown.emplace_back(blizzard);
    }
    // One sound is enough for all blizzards; Update keeps it in line with the player's setting.
    if (m_sound) return;
    m_sound = SoundS::AddComponent(field, "/Artifact_Blizzard");
}

PrefabC* BattleWholeScreenEffects::AddOverBothSides(TransformC* field, const Engine::ObjectTemplate& drawn,
                                                    bool isTurned) {
    PrefabC* weather = AddTilted(field, drawn, isTurned);
    PlaceBlizzard(weather->p_object, BattleFight::m_areaWidth, true, true);
    // Listed here as well, so that Destroy also removes weather that was asked for directly.
    m_shown.emplace_back(weather);
    return weather;
}

void BattleWholeScreenEffects::Destroy() {
    if (m_sound) SoundS::StopSound(m_sound);
    for (const Handle<PrefabC>& shown : m_shown)
        if (shown) PrefabS::RemoveComponent(shown);
    Retire();
}

}  // namespace Brindlemark
