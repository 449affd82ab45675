#include "meta/shop/WheelState.h"

#include "base/AtClamped.h"
#include "base/Random.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "meta/ads/AdManager.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/WheelPopup.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "net/Requests.h"

namespace Brindlemark {

using Data::WheelOfFortuneResponseDataObject;

WheelSpin NextSpin(const Data::PlayerWheelOfFortune& today, const Data::WheelOfFortuneConfig& rules) {
    if (today.freeSpins < rules.dailyFreeSpinLimit) return {"free", today.freeSpins};
    if (today.watchedAd < rules.dailyAdsLimit) return {"ad", today.watchedAd};
    const int price = rules.gemConfig.empty() ? 0 : AtClamped(rules.gemConfig, today.usedGemIndex);
    return {"gem", today.usedGemIndex, price};
}

bool WheelState::IsThere() {
    const Data::WheelOfFortuneConfig* rules = GameConfig::m_wheelOfFortuneConfig;
    return rules && rules->featureEnabled && !rules->wheelGachaRewards.empty() &&
           GameManager::m_ftueManager->IsFirstFtueCompleted();
}

void WheelState::Open(BmState* screen) {
    screen->m_subStateMachine->ChangeState(New<WheelState>(screen));
}

void WheelState::Construct(BmState* screen) {
    BmState::Construct(*screen);
    if (!m_playerData->playerWheelOfFortune)
        m_playerData->playerWheelOfFortune = New<Data::PlayerWheelOfFortune>();
    SetAction(Actions::BACK, {this, [this] {
                                  if (m_popup) m_popup->Close();
                              }});
    SetAction(UIWheelPopup::ACTION_SPIN, {this, [this] { Spin(); }});
}

void WheelState::Enter() {
    BmState::Enter();
    m_popup =
        New<UIWheelPopup>(this, GameConfig::m_wheelOfFortuneConfig->wheelGachaRewards, m_playerData->rank);
    m_popup->SetCloseAction({this, &WheelState::Leave});
    m_popup->SetMayClose({this, [this] { return !m_isBusy; }});  // not before the prize was seen
    Execute();
    m_popup->Open("/UIButtonSmall");
    New<TemporaryResourceBar>(*this, m_popup);
}

/// A new day brings a free turn, also while the player looks at the wheel.
void WheelState::Execute() {
    BmState::Execute();
    if (m_isBusy || IsRetired() || !GameConfig::m_wheelOfFortuneConfig) return;
    const WheelSpin next = NextSpin(*m_playerData->playerWheelOfFortune, *GameConfig::m_wheelOfFortuneConfig);
    const std::pair shown(next, next.gems <= m_inventory->m_gems->GetCurrentValue());
    if (m_shown == shown) return;
    m_shown = shown;
    m_popup->ShowSpin(shown.first, shown.second);
}

/// The way to the shop's resources ends it while it turns, too.
void WheelState::Exit() {
    if (m_prize) m_inventory->SetCurrentValuesToUIValues(true);
    BmState::Exit();
    m_popup->Destroy();
}

void WheelState::Leave() {
    if (!IsRetired()) m_stateMachine->ClearState();
}

void WheelState::Spin() {
    if (m_isBusy) return;
    const WheelSpin spin = NextSpin(*m_playerData->playerWheelOfFortune, *GameConfig::m_wheelOfFortuneConfig);
    if (spin.type == "ad")
        return Corbeline::AdManager::Watch(m_popup, "", {this, [this, spin] { Claim(spin); }});
    if (spin.gems > 0 && !CanPay(this, spin.gems, Data::PlayerResources::RESOURCE_GEM, true)) return;
    Claim(spin);
}

void WheelState::Claim(const WheelSpin& spin) {
    if (IsRetired() || std::exchange(m_isBusy, true)) return;
    if (spin.gems > 0)
        m_inventory->ConsumeSpendResourcesFromUIImmediately(ItemKinds::RESOURCE_GEM, spin.gems);
    if (spin.type != "ad") SoundManager::PlayUISound("/UIButtonGeneral");
    m_popup->Turn();
    const auto refused = [this](const Any&) {
        if (IsRetired()) return;
        m_isBusy = false;
        m_popup->Rest();
    };
    Data::WheelOfFortuneResponseDataObject::Spin(spin.type, spin.count,
                                                 Answered(this, {this, &WheelState::Won}, {this, refused}));
}

/// One of those where the chest lies; -1 for none.
static int SlotOf(const std::string& chest) {
    const std::vector<std::string>& chests = GameConfig::m_wheelOfFortuneConfig->wheelGachaRewards;
    std::vector<int> slots;
    for (size_t i = 0; i < chests.size(); ++i)
        if (chests[i] == chest) slots.push_back(static_cast<int>(i));
    if (slots.empty()) return -1;
    return slots[static_cast<size_t>(Random(ClockSeed()).Range(0, static_cast<int>(slots.size())))];
}

/// The player's record has the prize from now on, whatever becomes of the wheel.
void WheelState::Won(HttpC* c) {
    const Ref<WheelOfFortuneResponseDataObject> answer =
        Corbeline::AnswerOf<WheelOfFortuneResponseDataObject>(c);
    if (!answer || !answer->playerWheelOfFortune) return Corbeline::GenericFailureCallback(c);
    m_playerData->playerWheelOfFortune = answer->playerWheelOfFortune;
    m_inventory->TakeRewards(answer->resources);
    if (IsRetired()) return m_inventory->SetCurrentValuesToUIValues(true);
    m_prize = answer;
    const std::string won = answer->claimedGachas.empty() ? "" : answer->claimedGachas.front()->gachaId;
    const int slot = SlotOf(won);
    if (slot < 0) return ShowPrize();
    m_popup->Stop(slot, {this, [this] {
                             constexpr double kJoy = 1;
                             TimerS::CallLater(m_stateEntity, "prize", kJoy, {this, &WheelState::ShowPrize});
                         }});
}

void WheelState::ShowPrize() {
    const Ref<WheelOfFortuneResponseDataObject> prize = std::exchange(m_prize, nullptr);
    m_popup->Rest();
    const auto seen = [this] {
        m_isBusy = false;
        FlyingResourcesManager::SendGains(*m_inventory, m_stateEntity);
    };
    if (!prize || prize->claimedGachas.empty()) return seen();
    SoundManager::PlayUISound("/UIButtonGeneral");
    m_popup->Hide();  // its letters would shine through the dark
    GachaState::Show(this, prize->claimedGachas, {this, [this, seen] {
                                                      m_popup->Show();
                                                      seen();
                                                  }});
}

}  // namespace Brindlemark
