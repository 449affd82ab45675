#include "meta/camp/CampPools.h"

#include <cmath>

#include "base/Numbers.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using Data::PlayerResources;
using enum RelativeTo;

struct UICampResourcePool::Look {
    const char *rig, *skin, *icon, *resource, *header, *text, *headerColor, *sound;
    const char* noRoom;  ///< when the player can hold no more
    const char* name;    ///< in the analytics; none for gold, where only the ad's button has one
    ProgressBarColors full, notFull;
    int (PlayerInventoryData::*amount)() const;
    int (*capacity)(int rank);
    void (PlayerInventoryData::*reset)();
    void (PlayerInventoryData::*claim)(int amount);
    bool PoolClaims::* isClaimed;
};
const UICampResourcePool::Look UICampResourcePool::kLooks[] = {
    {"GoldCart_Template",
     "gold",
     "resource_gold",
     "coins",
     "coins",
     "tooltip_gold_text",
     "#FFBC2C",
     "/WarResources_ClaimGold",
     "",
     nullptr,
     {"#FFE500", "#D49523", "#D49523"},
     {"#efdb2f", "#C88C21", "#C88C21"},
     &PlayerInventoryData::GetCurrentGold,
     [](int rank) { return Economy::GetMaxGoldPile(rank); },
     &PlayerInventoryData::ResetLastGoldClaimed,
     &PlayerInventoryData::ClaimGold,
     &PoolClaims::m_goldClaimInProgress},
    {"FoodTruck_Template",
     "bonus",
     "rpb_icon",
     "bonusRP",
     "bonusRP",
     "tooltip_bonus_xp_text",
     "#e880ff",
     "/WarResources_ClaimBonusRp",
     "RP bar full",
     "bonus_xp",
     {"#EC79FF", "#B821D1", "#B821D1"},
     {"#E66BFA", "#9F2AB3", "#9F2AB3"},
     &PlayerInventoryData::GetCurrentBonusRP,
     [](int) { return Economy::GetMaxRPPile(); },
     &PlayerInventoryData::ResetLastRPClaimed,
     &PlayerInventoryData::ClaimBonusRP,
     &PoolClaims::m_bonusRpClaimInProgress},
    {"AutospinBarrel_Template",
     "rolls",
     "resource_autoroll",
     "autoRolls",
     "autoRolls",
     "tooltip_autospins_text",
     "#8DCBE0",
     "/WarResources_ClaimAutoRoll",
     "MAXED",
     "roll_token",
     {"#84dcff", "#6299af", "#6299af"},
     {"#76c1e0", "#558ba0", "#558ba0"},
     &PlayerInventoryData::GetCurrentAutoRollPoolAmount,
     [](int) { return Economy::GetMaxAutoRollPile(); },
     &PlayerInventoryData::ResetLastAutoRollsClaimed,
     &PlayerInventoryData::ClaimAutoRoll,
     &PoolClaims::m_autorollClaimInProgress},
};

void UICampResourcePool::Construct(UIComponent* parent, Kind kind, Lobby* lobby) {
    UICampButton::Construct(parent, {this, &UICampResourcePool::Pressed});
    m_look = &kLooks[static_cast<size_t>(kind)];
    m_lobby = lobby;
    m_maxCapacity = std::max(m_look->capacity(lobby->m_playerData->rank), 1);
    EntityManager::AddTagForEntity(m_entity, std::string("Pool of ") + m_look->resource);
    SetTouchAreaSizeMultipler(0.85f);

    m_rig = New<UIRig>(AddBuildingPlace(*lobby), m_look->rig, m_look->skin, "1");
    m_value = New<ObservableValue>(CurrentValue());
    auto* bar = Add<UICUnitProgressBar>(this,
                                        {.width = 0.62 * ParentWidth,
                                         .height = BMUIConfig::BattleMenuProgressBarHeight() * ScreenAverage,
                                         .align = {.y = 0},
                                         .offset = {0.04, 0.08, ParentHeight},
                                         .depth = -5},
                                        m_value.Get(), m_maxCapacity,
                                        FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Nothing,
                                                        .isSmooth = true,
                                                        .covered = Between(0.21, 0.26, 0.26),
                                                        .isBright = true,
                                                        .full = m_look->full,
                                                        .notFull = m_look->notFull});
    AddBoard(bar);
    Add<UICSpriteFitted>(bar,
                         {.width = 1.8 * ParentHeight,
                          .height = 1.8 * ParentHeight,
                          .align = {.x = 0},
                          .offset = {Between(-0.62, -0.5, -0.5), 0, OwnWidth},  // bars of tablets are short
                          .depth = -4},
                         SpriteS::GetFrame(m_look->icon));
    // Below the pool's own touch area, but "Claim!" is what people tap. Long words reach over the icon.
    auto* status = Add<UICampButton>(this,
                                     {.width = 0.9 * ParentWidth,
                                      .height = 0.17 * ParentHeight,
                                      .align = {.y = 0},
                                      .offset = {0, -0.1, ParentHeight},
                                      .depth = -12},
                                     Delegate<void()>(this, &UICampResourcePool::Pressed));
    for (UICampButton* button : {static_cast<UICampButton*>(this), status})
        if (m_look->name) button->SetAnalyticsParams("click", ScreenName(), m_look->name, "button");
    m_statusText = New<UICTextFitted>(status, "", BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_statusGround = New<UITextGround>(m_statusText.Get());  // tents are as bright as the letters
    m_statusGround->SetDepthOffset(7);
    Refresh();
    ShowStatus();
}

int UICampResourcePool::CurrentValue() const {
    return std::max((*m_lobby->m_inventory.*m_look->amount)(), 0);
}

int UICampResourcePool::Claimable() const {
    constexpr int kMostBonusPoints = 1'000'000;
    const int amount = CurrentValue();
    if (m_look == &kLooks[static_cast<size_t>(Kind::AutoRolls)])
        return m_lobby->m_inventory->GetCurrentAutoRollClaimableAmount();
    if (m_look != &kLooks[static_cast<size_t>(Kind::BonusPoints)]) return amount;
    return std::clamp(kMostBonusPoints - m_lobby->m_inventory->m_bonusRp->GetCurrentValue(), 0, amount);
}

bool UICampResourcePool::IsWaitingForServer() const {
    return (*m_lobby->m_inventory).*m_look->isClaimed;
}

// --- What it shows

void UICampResourcePool::Refresh() {
    const int amount =
        CurrentValue() + static_cast<int>(std::lround(std::max(m_runsDownFor, 0.0f) * m_runsDownBy));
    if (amount != m_value->GetCurrentValue()) {
        m_value->SetCurrentValue(amount);
        m_value->SetUIValue(amount);
        ShowStatus();
    }
    const float share = static_cast<float>(amount) / static_cast<float>(m_maxCapacity);
    const char* level = share > 0.66f ? "4" : share > 0.33f ? "3" : share > 0.15f ? "2" : "1";
    const std::string animation = std::string(level) + (m_emptiesFor > 0 ? "_active" : "");
    if (std::exchange(m_animation, animation) != animation) m_rig->SetLoopingAnimation(animation);
}

void UICampResourcePool::ShowStatus() {
    if (m_messageFor > 0) return;
    const bool isWorthIt = CurrentValue() > 0 && CurrentValue() >= m_maxCapacity / 3;
    const bool isGold = m_look == kLooks;
    const bool isLimited = !isWorthIt && isGold && m_lobby->DailyGoldRemaining() < 1;
    const char* status = isLimited         ? "Daily Limit"
                         : !isWorthIt      ? ""
                         : Claimable() > 0 ? "Claim!"
                                           : m_look->noRoom;
    m_statusText->SetFontColors(isLimited ? BMUIConfig::DailyLimitColors : BMUIConfig::CampGachaFontColors);
    Say(*status && m_emptiesFor <= 0 ? I18n::Translate(status) : "");
}

void UICampResourcePool::Say(const std::string& text) {
    m_statusText->SetText(text);
    m_statusGround->SetAlpha(text.empty() ? 0 : 1);
}

void UICampResourcePool::Step() {
    UICampButton::Step();
    if (IsRetired() || !m_lobby || m_lobby->IsRetired()) return;
    const bool wasBusy = m_emptiesFor > 0 || m_messageFor > 0, ranDown = m_runsDownFor > 0;
    m_emptiesFor -= Main::m_dt;
    m_messageFor -= Main::m_dt;
    m_runsDownFor -= Main::m_dt;
    if (ranDown || !IsWaitingForServer()) Refresh();
    if (wasBusy && m_emptiesFor <= 0 && m_messageFor <= 0) ShowStatus();
}

// --- What it gives

void UICampResourcePool::Pressed() {
    constexpr float kMessage = 0.4f;
    if (m_emptiesFor > 0 || IsWaitingForServer()) return;
    const int amount = Claimable();
    if (amount > 0) {
        if (IsNew()) Explain();
        return Claim(amount, false);
    }
    if (CurrentValue() < 1) return Explain();
    SoundManager::PlayUISound("/UIError2");
    Say(I18n::Translate(m_look->noRoom));
    m_messageFor = kMessage;
}

void UICampResourcePool::ClaimAdGold(double goldMultiplier) {
    if (m_emptiesFor <= 0 && !IsWaitingForServer())
        Claim(TruncToInt32(CurrentValue() * goldMultiplier), true);
}

/// It is the player's at once; the server's answer tells what is left.
void UICampResourcePool::Claim(int amount, bool withAd) {
    constexpr float kFlies = 1, kLeast = 0.3f;
    if (amount < 1) return;
    // The lobby first asks how much the player could hold.
    const int before = CurrentValue();
    PlayerInventoryData& inventory = *m_lobby->m_inventory;
    (inventory.*m_look->reset)();
    m_runsDownFor = std::max(static_cast<float>(before) / static_cast<float>(m_maxCapacity), kLeast);
    m_runsDownBy = static_cast<float>(before - CurrentValue()) / m_runsDownFor;
    m_emptiesFor = m_runsDownFor + kFlies;
    if (withAd)
        inventory.ClaimAdGold(amount);
    else
        (inventory.*m_look->claim)(amount);
    SoundManager::PlaySingleShotWithParameter(m_look->sound, Vector3(0), "Amount",
                                              static_cast<float>(amount));
    SendParticles(amount);
    Refresh();
    ShowStatus();
}

void UICampResourcePool::SendParticles(int amount) {
    auto* flying = FlyingResourcesManager::Shown();
    if (!flying) return m_lobby->m_inventory->SetCurrentValuesToUIValues(true);
    const Rect area(0, 0.2f * m_actualHeight, 0.8f * m_actualWidth, 0.4f * m_actualHeight);
    flying->SendSingleFlyingResources(m_TC->transform->Position(), area, m_look->resource, amount,
                                      m_lobby->m_stateEntity, m_camera);
}

/// The first lessons are about gold and bonus points. The one about auto-rolls comes with their first use.
bool UICampResourcePool::IsNew() const {
    return m_look == &kLooks[static_cast<size_t>(Kind::AutoRolls)] &&
           !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::autoSpinPopup);
}

void UICampResourcePool::Explain() {
    New<UICToolTip>(this, I18n::Translate(m_look->text), I18n::Translate(m_look->header), m_look->headerColor)
        ->Open();
}

}  // namespace Brindlemark
