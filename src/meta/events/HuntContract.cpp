#include "meta/events/HuntContract.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/BmState.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/ParticleEffectManager.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "meta/battle/ModeBattles.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/quests/QuestWidgets.h"
#include "meta/shop/PriceButton.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/Screen.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;

// --- What it is about

static bool IsForFriends(const Data::HuntLogicDataObject& logic) {
    const std::string_view deed = logic.logicType.Value();
    return deed == "Heal" || deed == "Resurrect" || deed == "Bless";
}

bool IsArmyValidForHuntContract(const BrindlemarkLevel& army, const Data::HuntContractDataObject& contract) {
    const auto has = [&army](std::string_view group) {
        // Such units come with others, and only in the battle.
        const UnitGroupData* data = UnitDatabase::GetUnitGroup(group);
        if (data && data->HasTag("hideInventory")) return true;
        return std::ranges::any_of(army.GetUnitGroupNodes(), [group](const Ref<UnitGroupNode>& node) {
            return node->m_groupData->name == group;
        });
    };
    if (!contract.logic || !has(contract.logic->sourceUnit.Value())) return false;
    const std::string_view target = contract.logic->targetUnit.Value();
    return target.empty() || !IsForFriends(*contract.logic) || has(target);
}

std::string CreateDescription(const Data::HuntContractDataObject& contract) {
    const Data::HuntLogicDataObject& logic = *contract.logic;
    const auto firstOf = [](std::initializer_list<std::string_view> names) {
        for (const std::string_view name : names)
            if (!name.empty()) return I18n::Translate(std::string(name));
        return std::string();
    };
    return I18n::Translate("hunt_description_" + std::string(logic.logicType.Value()),
                           {firstOf({logic.descriptionSourceUnit.Value(), logic.sourceUnit.Value()}),
                            firstOf({logic.subTargetUnit.Value(), logic.targetUnit.Value(),
                                     IsForFriends(logic) ? "any_friend_group" : "any_unit_group"}),
                            logic.subAmount, logic.amount});
}

UIComponent* AddHuntTarget(UIComponent* parent, const UIPlace& place,
                           const Data::HuntContractDataObject& contract) {
    auto* target = Add<UICSpriteFitted>(parent, place, SpriteS::GetFrame("event_hunt_target_background"));
    auto* unit = Add<UICanvas>(target, {.width = 0.8 * ParentWidth,
                                        .height = 1.2 * ParentHeight,
                                        .align = {.y = 0},
                                        .offset = {0, 0.12, ParentHeight},
                                        .depth = -3});
    New<UIUnitPicture>(unit, std::string(contract.logic->sourceUnit.Value()));
    return target;
}

UICanvas* AddBounty(UIComponent* parent, const UIPlace& place, int amount) {
    auto* badge = Add<UICanvas>(parent, place);
    badge->SetDrawHandler(+[](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.RoundedRect(0.3f * c->GetActualHeight(), 6), "20120be0");
    });
    FontData font = BMUIConfig::GetDefaultWhiteFontData();
    font.colors.color = "ffe3c2";
    Add<UICTextFitted>(
        badge, {.width = 0.5 * ParentWidth, .height = 0.74 * ParentHeight, .align = {.x = 0.1}, .depth = -2},
        IntText(amount), font);
    Add<UICSpriteFitted>(
        badge,
        {.width = 1.25 * ParentHeight, .height = 1.25 * ParentHeight, .align = {.x = 0.95}, .depth = -2},
        SpriteS::GetFrame("resource_hunt_coin_icon"));
    return badge;
}

UICUnitProgressBar* AddHuntBar(UIComponent* parent, const UIPlace& place, ObservableValue* progress,
                               int needed) {
    return Add<UICUnitProgressBar>(parent, place, progress, needed,
                                   FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Nothing,
                                                   .isSmooth = true,
                                                   .notFull = {"FF6867", "A5140E", "ff8a7a"}});
}

// --- The card

static void DrawCard(UIComponent* c, const char* color) {
    UIPainter painter(c);
    const float height = c->GetActualHeight();
    const Points outline = painter.CutRect(0.08f * height);
    painter.Fill(outline, color);
    painter.Stroke(outline, UIButtonDrawer::CreateColorsByDirection(color, color), 0.03f * height,
                   {.depth = -0.1f});
}

void UICHuntContract::Construct(UIComponent* parent, Data::HuntContractDataObject* contract,
                                bool huntCompleted, bool showButtons) {
    UICanvas::Construct(parent, false, "Contract " + contract->contractId);
    m_contract = contract;
    m_showButtons = showButtons;
    const bool isOngoing = contract->IsOngoing();
    SetDrawHandler(isOngoing ? +[](UIComponent* c) { DrawCard(c, "d1bb97"); }
                             : +[](UIComponent* c) { DrawCard(c, "8a8578"); });
    if (isOngoing) return ShowOngoing();
    if (huntCompleted) return ShowText("no_more_contracts_available");
    contract->SecondsCooldownLeft() < 1 ? ShowWaiting() : ShowCooldown();
}

void UICHuntContract::ShowOngoing() {
    constexpr double kWithButtons = 0.74, kWithout = 0.9;
    AddHuntTarget(this,
                  {.width = 1 * OwnHeight,
                   .height = (m_showButtons ? kWithButtons : kWithout) * ParentHeight,
                   .align = {.x = 0, .y = m_showButtons ? 1.1 : 0.5},
                   .offset = {0.16, 0, OwnHeight},
                   .depth = -3},
                  *m_contract);
    auto* text = Add<UICTextbox>(this,
                                 {.width = 0.5 * ParentWidth,
                                  .height = 0.46 * ParentHeight,
                                  .align = {.x = 0.5, .y = 0.86},
                                  .depth = -3},
                                 CreateDescription(*m_contract),
                                 BMUIConfig::GetQuestDescriptionFontData(false), Align::Center);
    text->SetFontColors({.color = "4a2c18"});
    text->SetMinMaxFontSize(0.01f, 0.4f, ParentHeight);
    m_progress = New<ObservableValue>(m_contract->amount);
    AddHuntBar(this,
               {.width = 0.46 * ParentWidth,
                .height = 0.24 * ParentHeight,
                .align = {.x = 0.5, .y = 0.12},
                .depth = -4},
               m_progress, m_contract->logic->amount);
    AddReward();
    if (!m_showButtons) return;
    auto* reroll = Add<UICButton>(this,
                                  {.width = 0.36 * ParentHeight,
                                   .height = 0.36 * ParentHeight,
                                   .margins = 0,
                                   .align = {1, 1},
                                   .offset = {0.3, 0.3, OwnHeight},
                                   .depth = -12,
                                   .stopsTouches = true},
                                  ACTION_REROLL_CONTRACT, nullptr, m_contract);
    UIButtonDrawer::DrawButton(reroll, ButtonColorScheme::Toffee, ButtonBevelSize::Small);
    Add<UICSpriteFitted>(reroll, {.width = 0.74 * ParentWidth, .height = 0.74 * ParentHeight, .depth = -2},
                         SpriteS::GetFrame("refresh_icon"));
    UpdateBattleButton();
}

void UICHuntContract::AddReward() {
    auto* place = Add<UICanvas>(
        this, {.width = 0.17 * ParentWidth, .height = 0.88 * ParentHeight, .align = {.x = 0.98}});
    if (m_contract->reward) {
        const Data::BasicResource* reward = m_contract->reward->GetRewardAsBasicResource();
        Add<UICReward>(place, {.width = 0.66 * ParentHeight, .offset = {0, 0.32, ParentHeight}, .depth = -3},
                       Definitions::GetGeneratedGachaConfig(reward->category, reward->name, reward->amount),
                       RewardSource{.rank = PlayerRankOn(*this)});
    }
    AddBounty(place,
              {.width = 0.95 * ParentWidth, .height = 0.28 * ParentHeight, .align = {.y = 0}, .depth = -4},
              m_contract->progressReward);
}

void UICHuntContract::UpdateBattleButton() {
    const Ref<BmState> screen = ScreenOf(*this);
    if (!m_showButtons || !m_contract->IsOngoing() || !screen) return;
    if (m_startHuntButton) m_startHuntButton->DestroyNow();
    const bool isUnitThere = IsArmyValidForHuntContract(*screen->m_currentLevel, *m_contract);
    const bool canFight = isUnitThere && screen->m_currentLevel->m_isValidArmy;
    m_startHuntButton =
        Add<UICButton>(this,
                       {.width = 0.24 * ParentWidth,
                        .height = 0.34 * ParentHeight,
                        .margins = 0,
                        .align = {0, 0},
                        .offset = {0.03 * ParentWidth, 0.06 * ParentHeight},
                        .depth = -12,
                        .stopsTouches = true},
                       isUnitThere ? ModeBattles::ACTION_START_HUNT_BATTLE : ACTION_OPEN_UNIT_GROUP_MENU,
                       nullptr, m_contract);
    UIButtonDrawer::DrawButton(m_startHuntButton, canFight      ? ButtonColorScheme::Green
                                                  : isUnitThere ? ButtonColorScheme::GrayScale
                                                                : ButtonColorScheme::LightBlue);
    Add<UICTextFitted>(m_startHuntButton.Get(),
                       {.width = 0.86 * ParentWidth, .height = 0.66 * ParentHeight, .depth = -2},
                       I18n::Translate(isUnitThere ? "Battle" : "add_unit"),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    if (isUnitThere && !canFight) {
        m_startHuntButton->SetHitStateActionCall("");
        m_startHuntButton->SetHitAction({this, [this] {
                                             UIForegroundText::AddDefaultFloatingTextToUIElement(
                                                 this, WhatArmyLacks(*ScreenOf(*this)->m_currentLevel));
                                         }});
    }
    if (m_actualWidth > 0) m_startHuntButton->Update();
}

// --- Until the next one comes

void UICHuntContract::ShowText(const std::string& key) {
    Add<UICTextbox>(this, {.width = 0.8 * ParentWidth, .height = 0.5 * ParentHeight, .depth = -3},
                    I18n::Translate(key), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(),
                    Align::Center);
}

void UICHuntContract::ShowCooldown() {
    auto* row = Add<UICanvas>(this, {.width = (m_showButtons ? 0.6 : 0.8) * ParentWidth,
                                     .align = {.x = m_showButtons ? 0.05 : 0.5}});
    Add<UICTextFitted>(row, {.height = 0.3 * ParentHeight, .align = {.y = 0.8}, .depth = -3},
                       I18n::Translate("New contract in:"),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    Add<UIEventCountdown>(
        row, {.width = 0.6 * ParentWidth, .height = 0.32 * ParentHeight, .align = {.y = 0.2}, .depth = -3},
        "",
        UIEventCountdown::Counted{.secondsLeft = {this, [this] { return m_contract->SecondsCooldownLeft(); }},
                                  .finished = {this, [this] {
                                                   DestroyChildren();
                                                   ShowWaiting();
                                                   m_parent->Update();
                                               }}});
    if (m_showButtons) UpdatePrice();
}

void UICHuntContract::ShowWaiting() {
    Add<UILoadingCircle>(this, {.width = 0.6 * ParentHeight, .height = 0.6 * ParentHeight, .depth = -3});
}

/// It falls as time goes by.
void UICHuntContract::UpdatePrice() {
    if (!m_contract->MaySkipCooldown()) {
        if (m_skipButton) m_skipButton->DestroyNow();
        return;
    }
    const int price = m_contract->GemPrice();
    if (std::exchange(m_shownPrice, price) == price) return;
    if (m_skipButton) m_skipButton->DestroyNow();
    const Ref<BmState> screen = ScreenOf(*this);
    const std::string& currency = m_contract->cooldownSkipCurrency;
    m_skipButton = Add<UIPriceButton>(this,
                                      {.width = 0.27 * ParentWidth,
                                       .height = 0.46 * ParentHeight,
                                       .align = {.x = 0.95},
                                       .depth = -6,
                                       .stopsTouches = true},
                                      price, currency,
                                      currency == ItemKinds::RESOURCE_ADS || !screen ||
                                          screen->m_inventory->CanAffordPurchase(price, currency),
                                      ACTION_SKIP_CONTRACT_COOLDOWN, m_contract);
    // It only asks.
    m_skipButton->SetNeedsPause(NeedsPause::Never);
    if (m_actualWidth > 0) m_skipButton->Update();  // the card's own size is known to its list alone
}

void UICHuntContract::Step() {
    UICanvas::Step();
    if (!IsRetired() && m_skipButton) UpdatePrice();
}

// --- What a battle has brought

void UICHuntContract::IncreaseProgress(int amount, float delay) {
    if (!m_progress || amount < 1) return;
    const int target = m_progress->GetCurrentValue() + amount;
    TimerS::CallLater(m_entity, "Progress", delay, {this, [this, target] {
                                                        m_progress->SetCurrentValue(target);
                                                        m_progress->SetUIValue(target);
                                                    }});
}

void UICHuntContract::CreateRewardClaimEffect(float delay) {
    constexpr float kUntilFull = 0.75f;
    TimerS::CallLater(m_entity, "Fulfilled", delay + kUntilFull,
                      {this, [this] {
                           auto* particles = Add<UICQuestClaimParticles>(this, {.depth = -20});
                           particles->Update();
                           particles->ClaimBurst();
                           SoundManager::PlayUISound("/UIClaimQuestReward");
                       }});
}

void UICHuntContract::CreateNotificationEffect() {
    auto* badge =
        Add<UICNotificationEvent>(this, {.align = {0, 1}, .offset = {0.2, 0.15, OwnHeight}, .depth = -115});
    badge->Blink(0.3f, 3);
    badge->CloseAfter(2.3f);
}

}  // namespace Brindlemark
