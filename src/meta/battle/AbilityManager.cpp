#include "meta/battle/AbilityManager.h"

#include <algorithm>

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Abilities.h"
#include "data/ItemKinds.h"
#include "data/Match.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/battle/AbilityButton.h"
#include "meta/battle/BattleState.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;
using UseTypes = UICAbilityButton::UseTypes;

namespace {

/// In the order in which they stand in the row. Each comes after so many battles, or with its lesson.
struct Offer {
    AbTestGroups group;
    const char *type, *icon;
    UseTypes use;
    float coolDown;
    bool sharedCooldown = false;
    int manaCost = 0;  // also what each further use costs more
    float size = 0, showTime = 0, duration = 0;
    const char* spell = "";
    int battles;
    FtueSteps lesson;
};

constexpr Offer kOffers[] = {
    {.group = AbTestGroups::BuffAbilities,
     .type = "RighteousFerver",
     .icon = "modifier_icon_EnhancedMelee",
     .use = UseTypes::NonTargetable,
     .coolDown = 6,
     .sharedCooldown = true,
     .battles = GameManager::GroupA2FtueBattleCount,
     .lesson = FtueSteps::abilitiesTestGroupARighteousFervor},
    {.group = AbTestGroups::BuffAbilities,
     .type = "RainOfArrows",
     .icon = "modifier_icon_EnhancedRanged",
     .use = UseTypes::NonTargetable,
     .coolDown = 6,
     .sharedCooldown = true,
     .battles = GameManager::GroupA1FtueBattleCount,
     .lesson = FtueSteps::abilitiesTestGroupARainOfArrows},
    {.group = AbTestGroups::DraggableAbilities,
     .type = "SpawnSkeletons",
     .icon = "abilities_icon_summon_skeletons",
     .use = UseTypes::Targetable,
     .coolDown = 6,
     .manaCost = 1,
     .size = 3,
     .showTime = 0.9f,
     .spell = "BattleAbilitySpawnSkeletons",
     .battles = GameManager::GroupB2FtueBattleCount,
     .lesson = FtueSteps::abilitiesTestGroupBSpawnSkeletons},
    {.group = AbTestGroups::DraggableAbilities,
     .type = "FireBall",
     .icon = "abilities_icon_fireball",
     .use = UseTypes::Targetable,
     .coolDown = 6,
     .manaCost = 1,
     .size = 4,
     .showTime = 0.8f,
     .spell = "BattleAbilityFireballCast",
     .battles = GameManager::GroupB1FtueBattleCount,
     .lesson = FtueSteps::abilitiesTestGroupBFireball},
    {.group = AbTestGroups::Commands,
     .type = "CommandMelee",
     .icon = "abilities_target_melee",
     .use = UseTypes::Command,
     .coolDown = 1,
     .size = 3.5f,
     .showTime = 4.8f,
     .duration = 5,
     .battles = GameManager::GroupC2FtueBattleCount,
     .lesson = FtueSteps::abilitiesTestGroupCCommandMelee},
    {.group = AbTestGroups::Commands,
     .type = "CommandRanged",
     .icon = "abilities_target_ranged",
     .use = UseTypes::Command,
     .coolDown = 1,
     .size = 3.5f,
     .showTime = 4.8f,
     .duration = 5,
     .battles = GameManager::GroupC1FtueBattleCount,
     .lesson = FtueSteps::abilitiesTestGroupCCommandRanged},
};

Data::BattleAbilityDataObject* Describe(const Offer& offer) {
    auto* data = New<Data::BattleAbilityDataObject>();
    data->abilityType = offer.type;
    data->iconName = offer.icon;
    data->useType = static_cast<int>(offer.use);
    data->coolDown = offer.coolDown;
    data->sharedCooldown = offer.sharedCooldown;
    data->startsReady = true;
    data->useCount = -1;
    data->manaCost = data->manaCostInc = offer.manaCost;
    data->hasManaCost = offer.manaCost > 0;
    data->targetingSize = offer.size;
    data->targetingShowTime = offer.showTime;
    data->effectDuration = offer.duration;
    data->abilityAbilityId = offer.spell;
    return data;
}

void MoveTo(UIComponent* component, Vector3 place, TweenStyle style, float duration, float delay) {
    TweenS::RemoveAllTweensFromEntity(component->m_entity);
    TweenS::AddTransformTween(component->m_TC, TweenedProperty::Position, style, place, duration, delay,
                              true);
}

}  // namespace

void AbilityManager::Construct(BattleState* battle, UIComponent* screen) {
    m_battleState = battle;
    const Data::PlayerData& player = *battle->m_playerData;
    m_isActive = (battle->IsRanked() || battle->m_isAbilityFtue) &&
                 GameManager::m_abTestGroup != AbTestGroups::None &&
                 player.rank < ItemKinds::LOCK_ABILITIES_RANK;
    m_playerCurrentMana = m_manaAtStart = player.resources->mana;
    if (!m_isActive) return;
    const float height = UIManager::ScreenWidth < UIManager::ScreenHeight ? 0.13f : 0.16f;
    m_abilityPanel = Add<UICanvas>(screen, {.width = 0.85 * ParentWidth,
                                            .height = height * ParentHeight,
                                            .align = {1, 0},
                                            .offset = {-0.15, 0.08, OwnHeight},
                                            .depth = -10});
    CreateAbilityButtons();
    m_abilityPanel->Update();
    TransformS::Move(m_abilityPanel->m_TC, {0, -2 * m_abilityPanel->GetActualHeight(), 0});
}

void AbilityManager::CreateAbilityButtons() {
    // Their lessons can be paid. Buttons that exist would wake up before the fight.
    const bool isLesson = GameManager::ShowGroupB1Ftue() || GameManager::ShowGroupB2Ftue();
    if (m_playerCurrentMana == 0 && isLesson) m_playerCurrentMana = 1;
    const bool makesRoom = GameManager::GetAutoplayEnabled();
    auto* row = Add<UIHorizontalList>(
        m_abilityPanel, {.height = 0.9 * ParentHeight, .align = {makesRoom ? 0.888f : 1.0f, 1}});
    row->SetSpacing(0.04f, ParentHeight);
    UIComponent* cell = nullptr;
    bool needsMana = false;
    for (const Offer& offer : kOffers) {
        if (offer.group != GameManager::m_abTestGroup) continue;
        if (Settings::playedMatchesWithAbilities < offer.battles &&
            !GameManager::m_ftueManager->FtueStepIsFinished(offer.lesson))
            continue;
        cell = Add<UICanvas>(row, {.width = 1 * OwnHeight, .height = 1 * ParentHeight});
        auto* button = New<UICAbilityButton>(cell, this, Describe(offer));
        m_abilityButtons.emplace_back(button);
        m_abilityMetricData.push_back(button->m_abilityMetricData);
        needsMana |= offer.manaCost > 0;
    }
    if (needsMana) CreateManaDisplay(cell);
}

void AbilityManager::CreateManaDisplay(UIComponent* lastCell) {
    auto* mana = Add<UICanvas>(lastCell, {.width = 2 * OwnHeight,
                                          .height = 0.8 * ParentHeight,
                                          .offset = {0.1, 1, ParentHeight},
                                          .depth = -2});
    New<UICSpriteFitted>(mana, SpriteS::GetFrame("abilities_mana_manapool"));
    m_manaText = Add<UICTextFitted>(
        mana, {.height = 0.5 * ParentHeight, .offset = {0, -0.08, ParentHeight}, .depth = -3},
        std::to_string(m_playerCurrentMana), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void AbilityManager::TweenInAbilityPanel(float delay, float duration) {
    if (!m_isActive) return;
    const Vector3 place = m_abilityPanel->m_TC->transform->LocalPosition();
    MoveTo(m_abilityPanel, place + Vector3(0, 2 * m_abilityPanel->GetActualHeight(), 0), TweenStyle::Linear,
           duration, delay);
    // They hop one after the other.
    constexpr float kHop = 0.085f, kBetween = 0.065f, kHeight = 0.15f;
    for (size_t i = 0; i < m_abilityButtons.size(); ++i) {
        const UIComponent* button = m_abilityButtons[i];
        TweenC* hop = TweenS::AddTransformTween(
            button->m_TC, TweenedProperty::Position, TweenStyle::CubicOut,
            button->m_TC->transform->LocalPosition() + Vector3(0, kHeight * button->GetActualHeight(), 0),
            kHop, delay + duration + kBetween * static_cast<float>(i), true);
        TweenS::SetAdditionalTweenProperties(hop, 1, true, TweenStyle::Linear);
    }
}

void AbilityManager::TweenOutAbilityPanel(float delay, float duration) {
    if (!m_isActive || !m_abilityPanel) return;
    for (const Ref<UICAbilityButton>& button : m_abilityButtons)
        button->End();
    const Vector3 place = m_abilityPanel->m_TC->transform->LocalPosition();
    MoveTo(m_abilityPanel, place - Vector3(0, 2 * m_abilityPanel->GetActualHeight(), 0), TweenStyle::CubicOut,
           duration, delay);
}

void AbilityManager::ActivateButtons() {
    for (const Ref<UICAbilityButton>& button : m_abilityButtons)
        button->StartActivateAbility();
}

void AbilityManager::TakeMana(int amount) {
    const int lent = m_playerCurrentMana - m_manaAtStart;  // for a lesson
    m_manaAtStart = amount;
    m_playerCurrentMana = std::max(amount, lent);
    ShowMana();
    for (const Ref<UICAbilityButton>& button : m_abilityButtons)
        button->ShowManaCost();
}

void AbilityManager::ShowMana() {
    if (!m_manaText) return;
    m_manaText->SetText(std::to_string(m_playerCurrentMana));
    m_manaText->Update();
}

void AbilityManager::ChangePlayerMana(int change) {
    m_playerCurrentMana = std::max(m_playerCurrentMana + change, 0);
    ShowMana();
    for (const Ref<UICAbilityButton>& button : m_abilityButtons)
        button->UpdateValuesOtherwise();
}

void AbilityManager::IncManaTouches() {
    constexpr int kTouches = 5, kMana = 20;
    if (++m_manaTouches % kTouches == 0) ChangePlayerMana(kMana);
}

int AbilityManager::UsedMana() const {
    return m_isActive ? std::max(m_manaAtStart - m_playerCurrentMana, 0) : 0;
}

void AbilityManager::ResetAllSharedCooldowns() {
    for (const Ref<UICAbilityButton>& button : m_abilityButtons)
        if (button->HasSharedCooldown()) button->ResetCooldown();
}

void AbilityManager::SetTouchesOfOthers(const UICAbilityButton* dragged, bool enabled) {
    for (const Ref<UICAbilityButton>& button : m_abilityButtons)
        if (button != dragged) button->m_touchesDisabled = !enabled;
}

void AbilityManager::Destroy() {
    if (IsRetired()) return;
    for (const Ref<UICAbilityButton>& button : m_abilityButtons)
        button->End();
    if (m_abilityPanel) m_abilityPanel->DestroyNow();
    Retire();
}

}  // namespace Brindlemark
