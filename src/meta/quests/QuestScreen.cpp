#include "meta/quests/QuestScreen.h"

#include "common/Actions.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TransformS.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/quests/QuestCard.h"
#include "meta/quests/QuestLists.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ScrollableCanvas.h"

namespace Brindlemark {

using Data::QuestTierState;
using enum RelativeTo;

// --- A card

void UICQuest::Construct(UIComponent* list, QuestData* quest) {
    UICButton::Construct(list, Delegate<void()>(this, &UICQuest::Pressed));
    RemoveDrawHandler();
    Place({.width = 0.95 * ParentWidth, .height = 0.15 * OwnWidth, .margins = 0, .depth = -10});
    m_quest = quest;
    EventS::SubscribeToEvent(m_entity, QuestManager::EVENT_SOURCE, QuestManager::EVENT_QUEST_COMPLETED,
                             {this, [this](const Any& completed) {
                                  if (completed.As<QuestData>() != m_quest || m_isClaiming) return;
                                  Fill();
                                  Update();
                              }});
    Fill();
}

void UICQuest::Fill() {
    DestroyChildren();
    const QuestCardContent content = QuestCardContent::Of(*m_quest, m_quest->CurrentTier());
    auto* card = New<UIDailyQuestListElement>(this, QuestLook::Of("achievement"), content, false);
    card->Place({.width = 1.15 * ParentWidth, .height = 1 * ParentHeight});
    m_reward = card->m_reward;
    if (content.state != QuestTierState::COMPLETED_NOT_CLAIMED) return;
    Add<UICQuestClaimParticles>(this, {.depth = -4});
    Add<UICNotificationSingle>(this, {.depth = -30}, RewardNotification, 0)->Blink(0.3f, 1);
}

void UICQuest::Pressed() {
    if (m_isClaiming) return;
    if (m_quest->IsClaimable()) {
        m_isClaiming = true;
        GetState()->CallAction(ACTION_CLAIM_REWARD, New<QuestClaimData>(m_quest, m_reward));
        return Turn();
    }
    if (m_quest->NumberOfTiers() > 1) GetState()->CallAction(ACTION_OPEN_QUEST_INFO, m_quest.Get());
}

/// Shrinks away, and comes back with the next tier.
void UICQuest::Turn() {
    constexpr float kSeconds = 0.4f, kDelay = 0.6f;
    const auto comeBack = [this] {
        m_isClaiming = false;
        Fill();
        Update();
        ScaleTo({.to = 1, .from = 0, .seconds = kSeconds});
    };
    ScaleTo({.to = 0,
             .seconds = kSeconds,
             .after = kDelay,
             .style = TweenStyle::CubicInOut,
             .then = {this, comeBack}});
}

void UIBlockQuestCategory::Construct(UIComponent* list, const std::vector<Ref<QuestData>>& quests) {
    UIVerticalList::Construct(list);
    Place({.width = 1 * ParentWidth, .depth = -10});
    SetSpacing(0.02f, OwnWidth);
    for (const Ref<QuestData>& quest : quests)
        New<UICQuest>(this, quest);
    if (quests.empty()) Add<UICanvas>(this, {.height = 0.1 * ParentWidth});
}

// --- Its tiers

void UIQuestInfoPopup::Construct(State* screen, const QuestData& quest) {
    const std::string tiers =
        std::to_string(quest.CurrentTier() + 1) + "/" + std::to_string(quest.NumberOfTiers());
    UIFramedPopup::Construct(screen, PopupSize::PAPER,
                             I18n::Translate(quest.m_achievement->identifier) + " " + tiers,
                             UIConfig::StoneMaterial());
    UIVerticalList* list = AddScroller()->m_vertiList;
    list->SetSpacing(0.012f, OwnWidth);
    AddGridEnd(list);
    for (int tier = 0; tier < quest.NumberOfTiers(); ++tier) {
        const bool isActive = tier == quest.ActiveTier();
        New<UIDailyQuestListElement>(list, QuestLook::Of("achievement"), QuestCardContent::Of(quest, tier),
                                     false)
            ->Place({.width = (isActive ? 0.95 : 0.8) * ParentWidth});
    }
    AddGridEnd(list);
    Open();
}

// --- The screen

void UIQuestContainer::Construct(State* screen) {
    UIFramedPopup::Construct(screen, PopupSize::PAPER, I18n::Translate("Quests"), UIConfig::StoneMaterial());
    SetCloseAction({screen, [screen] { screen->CallAction("ACTION_EXIT"); }});
    m_list = AddScroller()->m_vertiList;
}

void QuestState::Construct(const BmState& above) {
    BmState::Construct(above);
    const auto leave = [this] {
        if (!IsRetired()) m_stateMachine->ClearState();
    };
    SetAction("ACTION_EXIT", {this, leave});
    SetAction(Actions::BACK, {this, leave});
    SetAction(UICQuest::ACTION_CLAIM_REWARD, {this, [this](const Any& claim) {
                                                  if (auto* data = claim.As<QuestClaimData>())
                                                      ClaimQuestReward(*data);
                                              }});
    SetAction(UICQuest::ACTION_OPEN_QUEST_INFO, {this, [this](const Any& quest) {
                                                     if (auto* data = quest.As<QuestData>())
                                                         New<UIQuestInfoPopup>(this, *data);
                                                 }});
}

static void SwitchField(const PlayerInventoryData& inventory, bool isOn) {
    using Scroller = BackgroundScrollerRight;
    ArmyFieldState::EnableScroller(*inventory.m_armySlots, isOn);
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE,
                                 isOn ? Scroller::EVENT_ENABLE_SCROLLER : Scroller::EVENT_DISABLE_SCROLLER,
                                 SlideVisibilityData::RIGHT);
}

void QuestState::Enter() {
    BmState::Enter();
    SwitchField(*m_inventory, false);
    m_frame = New<UIQuestContainer>(this);
    for (const auto& [category, title] : QuestManager::CATEGORIES) {
        AddGridHeader(m_frame->m_list, title);
        New<UIBlockQuestCategory>(m_frame->m_list, m_inventory->m_questManager->GetCategory(category));
    }
    m_frame->Open();
    m_resources = New<TemporaryResourceBar>(*this, m_frame);
}

void QuestState::Exit() {
    BmState::Exit();
    m_frame->Destroy();
    SwitchField(*m_inventory, true);
    if (m_hasClaimed) TellScreen(m_parentState, ACTION_EXIT_QUEST_STATE_WITH_CHANGED_RESOURCES);
}

void QuestState::ClaimQuestReward(const QuestClaimData& claim) {
    const Ref<QuestData> quest = claim.questData;
    const Ref<GenericItemData> reward = quest->GetTierData(quest->CurrentTier()).reward;
    m_inventory->m_questManager->ClaimQuest(quest, this);
    m_hasClaimed = true;
    SoundManager::PlayUISound("/UIClaimQuestReward");
    if (!reward || !claim.shown) return;
    if (reward->category != ItemKinds::RESOURCE)
        return SendRewardToArmy(m_frame, claim.shown, *reward, {m_frame, [] {}});
    const Vector3 place = claim.shown->m_camera->WorldToScreen(claim.shown->m_TC->transform->Position());
    m_resources->m_flyingResourcesManager->SendSingleFlyingResources(place, reward->name, reward->amount,
                                                                     m_stateEntity);
}

}  // namespace Brindlemark
