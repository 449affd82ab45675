#include "meta/raids/BossPreview.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Level.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/Material.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "framework/Entity.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/battle/BattleState.h"
#include "meta/field/BackgroundManager.h"
#include "meta/field/Lobby.h"
#include "meta/player/ModeLocks.h"
#include "meta/raids/RaidKind.h"

namespace Brindlemark {

void PlayBossMove(Unit* boss, BossMove move) {
    constexpr struct {
        const char *animation, *effect, *sound;
    } kMoves[] = {{"Special3", "BossAppears", "/BossAppear"},
                  {"Special2", "BossFalls", "/BossDefeated"},
                  {"Special4", "BossEscapes", "/BossEscaped"}};
    const auto& [animation, effect, sound] = kMoves[static_cast<size_t>(move)];
    SoundManager::PlayUISound(sound);
    if (!boss) return;
    ParticleEffectManager::PlayEffectAtPosition(effect, boss->m_graphicsTransformC->transform->Position());
    boss->m_animation->Play(animation, false);
}

BossPreview::BossPreview(Lobby* lobby, const RaidKind& kind, const Data::RaidState& raid, bool isBossAlone) {
    m_entity = EntityManager::AddEntity("Boss preview");
    const BackgroundManager& fields = *lobby->m_backgroundManager;
    m_level = New<BrindlemarkLevel>(100, 100);
    m_level->UseLayer(0);
    m_level->SetLevelSize(static_cast<float>(lobby->m_playerData->rank));
    const Ref<Data::LevelMeta> army = kind.ArmyOf(raid, lobby->m_playerData->rank);
    auto& groups = army->unitGroupsOnSlide.Edit();
    const UnitData* boss = BossOf(raid);
    if (isBossAlone)
        std::erase_if(groups, [boss](const Ref<UnitGroupLevelInfo>& group) {
            return !boss || UnitDatabase::GetUnitGroup(group->unitType)->unitName != boss->name;
        });
    m_level->AddSlimUnitGroupsToLevel(groups, {}, "", false, false);
    m_level->MarkAsOpponent();
    BattleState::PutOntoStrip(m_entity, *m_level, fields.m_rightSlideTC,
                              -fields.m_cutHeight * static_cast<float>(ModeRow::Of(kind.mode).camp));
    m_look =
        New<Engine::Material>(*ResourceManager::GetMaterial(BM_RESOURCE::EffectRaidTeleportMat_Material));
    for (const Ref<Unit>& unit : m_level->GetAllUnits()) {
        if (const std::string* skin = army->skins->Find(unit->m_data->name))
            unit->m_looks.ChangeSkin(UnitDatabase::GetSkin(*skin));
        unit->m_animation->SetSharedMat(m_look);
    }
    if (Boss()) Boss()->SetRaidBossStartPosition();
}

void BossPreview::Destroy() {
    if (m_level) m_level->Destroy();
    m_level = nullptr;
    if (m_entity) EntityManager::RemoveEntity(m_entity);
}

Unit* BossPreview::Boss() const {
    return m_level ? m_level->GetBossUnitOnLevel() : nullptr;
}

void BossPreview::ShowLevels() {
    if (m_level) m_level->CreateUpgradeLevelPlaques();
}

void BossPreview::Show(float share) {
    constexpr float kWhole = 3;
    if (!m_level) return;
    m_look->m_properties.SetFloat("_TransparencyIntensity", kWhole * share);
    for (const Ref<Unit>& unit : m_level->GetAllUnits())
        unit->m_looks.EnableShadow(share >= 1);
}

void BossPreview::Play(BossMove move, Delegate<void()> then) {
    constexpr double kArrival = 1.8, kLeave = 2.5;
    constexpr float kFade = 1;
    const bool comes = move == BossMove::Arrive;
    if (!comes && m_level) m_level->RemoveUpgradeLevelPlaques(false);  // the escort fades, too
    PlayBossMove(Boss(), move);
    const Ref<BossPreview> held = this;
    TweenS::AddFloatTween(m_entity, TweenStyle::Linear, !comes, comes, kFade, comes ? 0 : kLeave - kFade,
                          {this, &BossPreview::Show});
    TimerS::CallLater(m_entity, "boss", comes ? kArrival : kLeave, {this, [held, comes, then] {
                                                                        Unit* boss = held->Boss();
                                                                        if (boss && comes)
                                                                            boss->m_animation->Play("Idle",
                                                                                                    true);
                                                                        then();
                                                                    }});
}

// --- The stones

TeleportStones::TeleportStones(Lobby* lobby, const RaidKind& kind, bool canFight) {
    constexpr float kScale = 2.6f, kFromMiddle = 0.215f;
    m_entity = EntityManager::AddEntity("Teleport stones");
    const BackgroundManager& fields = *lobby->m_backgroundManager;
    TransformC* ground = TransformS::AddComponent(m_entity);
    TransformS::ParentComponent(ground, fields.m_rightSlideTC);
    TransformS::SetGlobalPosition(ground, Vector3(0));
    const Vector3 middle = ground->transform->LocalPosition();
    const float width = BrindlemarkLevel::LayerWidthByRank(static_cast<float>(lobby->m_playerData->rank));
    TransformS::SetPosition(
        ground, {middle.x + kFromMiddle * width,
                 -fields.m_cutHeight * static_cast<float>(ModeRow::Of(kind.mode).camp), middle.z});
    TransformS::SetRotation(ground, {-45, 0, 0});
    const PrefabC* stones = PrefabS::AddComponent(
        ground, Vector3(0), ResourceManager::GetObjectTemplate(BM_RESOURCE::TeleportStones_Template));
    stones->p_object->SetLocalScale(Vector3(kScale));
    if (!stones->p_skeletalAnimation) return;
    stones->p_skeletalAnimation->SetSkin(kind.mode == GameMode::GRB ? "world" : "clan");
    stones->p_skeletalAnimation->Play(0, canFight ? "Idle" : "Special", true);
}

void TeleportStones::Destroy() {
    if (m_entity) EntityManager::RemoveEntity(m_entity);
}

}  // namespace Brindlemark
