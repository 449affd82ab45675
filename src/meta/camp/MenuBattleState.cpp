#include "meta/camp/MenuBattleState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Ads.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "engine/Skeleton.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/PrefabS.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "meta/ads/AdManager.h"
#include "meta/ads/AdSequenceState.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/camp/AdCart.h"
#include "meta/camp/CampView.h"
#include "meta/camp/GachaTimerState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/Requests.h"
#include "ui/widgets/Navigation.h"

namespace Brindlemark {

void MenuBattleState::Construct(Lobby* lobby, UIComponent* container) {
    LobbyScreen::Construct(lobby, container);
    RegisterCamp();
}

void MenuBattleState::Enter() {
    LobbyScreen::Enter();
    auto* surface = Add<UICanvas>(m_container.Get(), {.depth = 5}, true, "SCROLL CANVAS");
    surface->Update();
    m_lobby->StartBattlesFrom(surface);
    m_lobby->ChangeToDifferentArmyslots(GameMode::PVP);  // by whose size the camp is built
    m_camp = New<UIBattleMenu>(m_container, m_lobby);
    m_camp->m_state = this;  // hears of what is tapped
    constexpr double kRollsHome = 1.5;
    TimerS::CallLater(m_stateEntity, "chests", kRollsHome, {this, &MenuBattleState::ShowSlots});

    ShowOnField(GameMode::PVP, GameMode::PVP, GameMode::PVP);
    TellWhatArmyLacks(true);
    ShowButtons({.showRank = true, .showAutospins = true, .showArmyEdit = true, .showWebShopButton = true});
    PointAtUpgrades(this);

    using Tabs = Corbeline::UINavigationTabsMainRight;
    EventS::SubscribeToEvent(m_stateEntity, Tabs::EVENT_SOURCE, Tabs::EVENT_CHANGE_SUB_TAB,
                             {this, &MenuBattleState::ShowFlick});
    const bool hasFought = m_playerData->wins + m_playerData->losses > 0;
    if (!hasFought && !GameManager::m_ftueManager->RunFtue()) ShowFlick();  // else there is a lesson
    TimerS::AddTickerComponent(m_stateEntity, "beginner", 1, 0, false,
                               {this, &MenuBattleState::ShowWayToLesson});
    HelpToFlick();
}

// --- The camp

void MenuBattleState::RegisterCamp() {
    const auto onSlot = [this](const char* action, void (MenuBattleState::*verb)(GachaSlot*)) {
        SetAction(action, {this, [this, verb](const Any& data) {
                               if (auto* slot = data.As<GachaSlot>()) (this->*verb)(slot);
                           }});
    };
    onSlot(UICGachaSlot::ACTION_OPEN_SKIP_DIALOG, &MenuBattleState::OpenSkipTimerPopup);
    onSlot(UICGachaSlot::ACTION_CLAIM_REWARDS, &MenuBattleState::Claim);
    onSlot(UICGachaSlot::ACTION_WATCH_AD_GACHA, &MenuBattleState::WatchAd);
    onSlot(GachaTimerState::ACTION_START_GACHA_TIMER, &MenuBattleState::StartTimer);
    onSlot(GachaTimerState::ACTION_SKIP_GACHA_TIMER, &MenuBattleState::SkipTimer);
    SetAction(UIAdCart::ACTION_AD_CART_HIT,
              {this, [this](const Any& cart) {
                   if (!m_subStateMachine->GetCurrentState())
                       m_subStateMachine->ChangeState(New<AdSequenceState>(this, cart.As<UIComponent>()));
               }});
    SetAction(UIBattleMenu::ACTION_WATCH_AD_GOLD,
              {this, [this] {
                   Corbeline::AdManager::Watch(
                       m_camp, "AdGoldCartCamp",
                       {this, [this] {
                            if (!IsRetired() && m_camp)
                                m_camp->m_goldPool->ClaimAdGold(
                                    m_playerData->configAdPlacement->goldCoinsMultiplier);
                        }});
               }});
}

/// One chest opens at a time. While one does, gems open another.
void MenuBattleState::OpenSkipTimerPopup(GachaSlot* slot) {
    if (m_subStateMachine->GetCurrentState()) return;
    const bool canStart =
        slot->State() == Data::GachaSlotObjectState::Idle && !m_inventory->m_gachaSlots->IsAnyOpening();
    m_subStateMachine->ChangeState(New<GachaTimerState>(this, slot, canStart));
}

void MenuBattleState::StartTimer(GachaSlot* slot) {
    slot->m_slotData->StartTimer(Awaited(this,
                                         {this,
                                          [this](HttpC* c) {
                                              if (auto* answer =
                                                      Corbeline::AnswerOf<Data::GachaSlotDataObject>(c))
                                                  m_inventory->m_gachaSlots->SetUpdatedGachaSlotData(answer);
                                              SoundManager::PlayUISound("/UIPurchaseSuccessful");
                                              ShowSlots();
                                          }},
                                         {this, &MenuBattleState::ReloadSlots}));
}

/// The chest opens over the camp, which shows the next one afterwards.
static Claim ClaimOfSlot(MenuBattleState* camp, Delegate<void()> show, Delegate<void()> reload) {
    const Ref<GachaSlotManager> slots = camp->m_inventory->m_gachaSlots;
    return {.taken = {slots,
                      [slots](HttpC* c) {
                          const auto* answer = Corbeline::AnswerOf<Data::ClaimedGachaSlotData>(c);
                          if (answer && answer->gachaSlot) slots->SetUpdatedGachaSlotData(answer->gachaSlot);
                      }},
            .then = std::move(show),
            .refused = {camp, [reload] { reload(); }}};
}

void MenuBattleState::SkipTimer(GachaSlot* slot) {
    Brindlemark::Claim claim =
        ClaimOfSlot(this, {this, &MenuBattleState::ShowSlots}, {this, &MenuBattleState::ReloadSlots});
    claim.taken = {this, [taken = claim.taken](HttpC* c) {
                       SoundManager::PlayUISound("/UIPurchaseSuccessful");
                       taken(c);
                   }};
    claim.sound = "/UIButtonGeneral";
    const int price = slot->GetSkipPrice();
    m_inventory->ConsumeSpendResourcesFromUIImmediately(ItemKinds::RESOURCE_GEM, price);
    slot->m_slotData->SkipTimer(ClaimReveal(this, std::move(claim)), price);
}

void MenuBattleState::Claim(GachaSlot* slot) {
    if (m_subStateMachine->GetCurrentState()) return;
    slot->m_slotData->Claim(ClaimReveal(
        this, ClaimOfSlot(this, {this, &MenuBattleState::ShowSlots}, {this, &MenuBattleState::ReloadSlots})));
}

void MenuBattleState::WatchAd(GachaSlot* slot) {
    Corbeline::AdManager::Watch(m_camp, "AdWagonHurryUp", {this, [this, held = Ref(slot)] {
                                                               if (!IsRetired()) Shorten(held);
                                                           }});
}

/// For a watched ad. The last one opens the chest.
void MenuBattleState::Shorten(GachaSlot* slot) {
    constexpr int kMinute = 60;
    const int minutes = m_playerData->configAdPlacement->wagonHurryUpAdTimeReduction;
    const Delegate<void()> show{this, &MenuBattleState::ShowSlots};
    Brindlemark::Claim claim = ClaimOfSlot(this, show, {this, &MenuBattleState::ReloadSlots});
    claim.taken = {this, [player = m_playerData, taken = claim.taken](HttpC* c) {
                       const auto* answer = Corbeline::AnswerOf<Data::AdGachaReduceTimeData>(c);
                       if (answer && answer->playerAdPlacement)
                           player->playerAdPlacement = answer->playerAdPlacement;
                       taken(c);
                   }};
    const auto shortened = [taken = claim.taken, show](HttpC* c) {
        taken(c);
        show();
    };
    // Its time may have run out during the ad, or does before the server knows of it.
    constexpr int kOnTheWay = 3;
    const bool opens = slot->State() == Data::GachaSlotObjectState::Ready ||
                       slot->TimeLeftInSeconds() <= kMinute * minutes + kOnTheWay;
    slot->m_slotData->AdGachaReduceTimer(
        opens ? ClaimReveal(this, std::move(claim)) : Awaited(this, {this, shortened}, claim.refused),
        minutes);
}

void MenuBattleState::ShowSlots() {
    if (m_camp) m_camp->SyncSlots();
}

/// After a refusal, since the server knows better how things are.
void MenuBattleState::ReloadSlots() {
    Data::GachaSlotList::Get({this, [this](Data::GachaSlotList* list) {
                                  m_inventory->m_gachaSlots->SetUpdatedGachaSlotDatas(list->data);
                                  ShowSlots();
                              }});
}

/// Beginners whose next lesson waits in a battle don't know that.
void MenuBattleState::ShowWayToLesson() {
    constexpr int kExperiencedRank = 2;
    const FtueManager& lessons = *GameManager::m_ftueManager;
    if (m_playerData->rank < kExperiencedRank && lessons.RunFtue() && lessons.IsFirstFtueCompleted() &&
        !lessons.m_isTeaching && m_lobby->IsCampFree())
        ShowFlick();
}

void MenuBattleState::Exit() {
    LobbyScreen::Exit();
    if (m_currentLevel) m_currentLevel->RemoveUpgradeLevelPlaques(true);
    if (m_beside) m_beside->HideArmyPowerInstructionText();
    m_lobby->m_rightScroller->SetTouchArea(nullptr);
    TouchAreaS::EnableAllTouchAreas();
}

}  // namespace Brindlemark
