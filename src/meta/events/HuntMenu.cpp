#include "meta/events/HuntMenu.h"

#include "common/Actions.h"
#include "data/Events.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/ModeBattles.h"
#include "meta/events/HuntContract.h"
#include "meta/events/HuntTowns.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/EventNotifications.h"
#include "meta/shop/PayQuestion.h"
#include "meta/widgets/Dividers.h"
#include "net/Requests.h"
#include "ui/Screen.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using enum RelativeTo;
using Data::EventTypeBl, Data::HuntContractDataObject;

// --- What is shown

void UIMenuHunt::Construct(UIComponent* container, State* state, int playerRank) {
    UIEventView::Construct(container, state, GameMode::HUNT);
    const Data::HuntEventDataObject& hunt = *EventConfigDataLoader::Hunt();
    const bool isBlocked = ShowObstacle(playerRank);
    if (hunt.huntProgress && hunt.SecondsLeftEventStart() < 1) {
        if (!isBlocked) AddContracts(hunt, *hunt.huntProgress);
        AddTown(hunt, *hunt.huntProgress);
    } else if (!isBlocked) {
        Add<UILoadingCircle>(m_contentHolder.Get(),
                             {.width = 0.25 * ParentWidth, .height = 0.25 * ParentWidth, .depth = -4});
    }
}

void UIMenuHunt::AddContracts(const Data::HuntEventDataObject& hunt,
                              const Data::PlayerHuntDataObject& progress) {
    auto* list = Add<UIFixedHeightVList>(
        m_contentHolder.Get(),
        {.width = 0.9 * ParentWidth, .height = 0.7 * ParentHeight, .align = {.y = 0.88}, .depth = -4});
    static_cast<UIList*>(list)->SetSpacing(0.035f, ParentHeight);
    const bool isCompleted = hunt.HuntCompleted(progress);
    for (const Ref<HuntContractDataObject>& contract : progress.contracts) {
        auto* card = Add<UICHuntContract>(list, {.height = 1 * Siblings}, contract.Get(), isCompleted, true);
        m_contractUis.emplace_back(card);
        if (!isCompleted && contract->IsOngoing() &&
            EventNotifications::HuntIsThisContractNew(contract->contractId))
            card->CreateNotificationEffect();
    }
}

void UIMenuHunt::AddTown(const Data::HuntEventDataObject& hunt, const Data::PlayerHuntDataObject& progress) {
    m_divider = Add<UICanvas>(
        m_contentHolder.Get(),
        {.width = 0.96 * ParentWidth, .height = 0.02 * ParentHeight, .align = {.y = 0.2}, .depth = -4});
    New<UIWoodenDivider>(m_divider);
    Add<UICTownProgression>(
        m_contentHolder.Get(),
        {.width = 0.9 * ParentWidth, .height = 0.165 * ParentHeight, .align = {.y = 0.025}, .depth = -4},
        hunt, progress);
}

void UIMenuHunt::TellWhyAutoRollWaits(const char* why) {
    if (!m_divider || static_cast<bool>(why) == static_cast<bool>(m_whyAutoRollWaits)) return;
    why ? static_cast<void>(m_divider->Hide()) : m_divider->Show();
    if (!why) return m_whyAutoRollWaits->DestroyNow();
    auto* text = Add<Corbeline::UICTextbox>(
        m_contentHolder.Get(),
        {.width = 0.9 * ParentWidth, .height = 0.07 * ParentHeight, .align = {.y = 0.204}, .depth = -5},
        I18n::Translate(why), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), Align::Center);
    text->SetMinMaxFontSize(0, 0.46f, OwnHeight);
    text->Update();
    m_whyAutoRollWaits = text;
}

void UIMenuHunt::UpdateContractUIs() {
    for (const Handle<UICHuntContract>& contract : m_contractUis)
        if (contract) contract->UpdateBattleButton();
}

// --- The screen

void MenuEventHuntState::Construct(Lobby* lobby, UIComponent* container) {
    EventViewState::Construct(lobby, container, GameMode::HUNT, ModeBattles::ACTION_START_HUNT_BATTLE);
    SetAction(UICTownProgression::ACTION_OPEN_TOWN_MENU,
              {this, [this] { m_subStateMachine->ChangeState(New<HuntTownProgressionState>(this)); }});
    const auto onContract = [this](const char* action, auto verb) {
        SetAction(action, {this, [verb](const std::string&, const Any& data) {
                               if (auto* contract = data.As<HuntContractDataObject>()) verb(contract);
                           }});
    };
    onContract(UICHuntContract::ACTION_REROLL_CONTRACT, [this](auto* contract) { RerollContract(contract); });
    onContract(UICHuntContract::ACTION_SKIP_CONTRACT_COOLDOWN,
               [this](auto* contract) { SkipCooldown(contract); });
    onContract(UICHuntContract::ACTION_OPEN_UNIT_GROUP_MENU,
               [this](auto* contract) { OpenUnit(std::string(contract->logic->sourceUnit.Value())); });
    EventS::SubscribeToEvent(m_stateEntity, ArmyEditState::EVENT_SOURCE, ArmyEditState::EVENT_ARMY_CHANGED,
                             {this, [this](EventC*, const Any&) {
                                  if (m_huntUI) m_huntUI->UpdateContractUIs();
                              }});
}

UIEventView* MenuEventHuntState::CreateView(UIComponent* container) {
    if (std::exchange(m_awaitsContract, false)) EventNotifications::EventSeen(EventTypeBl::hunt);
    m_huntUI = New<UIMenuHunt>(container, this, m_playerData->rank);
    if (EventConfigDataLoader::Hunt()->huntProgress) EventNotifications::EventSeen(EventTypeBl::hunt);
    return m_huntUI;
}

void MenuEventHuntState::Execute() {
    constexpr double kPause = 3;  // seconds until a contract that hasn't come yet is asked for again
    EventViewState::Execute();
    if (m_huntUI) m_huntUI->TellWhyAutoRollWaits(m_lobby->WhyAutoRollWaits(GameMode::HUNT));
    const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
    if (IsRetired() || !hunt || !hunt->IsRunning()) return;
    const bool isOld =
        !hunt->huntProgress || (!hunt->HuntCompleted(*hunt->huntProgress) &&
                                std::ranges::any_of(hunt->huntProgress->contracts, [](const auto& contract) {
                                    return !contract->IsOngoing() && contract->SecondsCooldownLeft() < 1;
                                }));
    if (!isOld || Main::m_gameTimeSinceAppStarted < m_askedAt + kPause) return;
    m_askedAt = Main::m_gameTimeSinceAppStarted;
    m_awaitsContract = static_cast<bool>(hunt->huntProgress);
    EventConfigDataLoader::GetNewData();
}

// --- Other contracts

void MenuEventHuntState::RerollContract(HuntContractDataObject* contract) {
    const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
    if (!hunt || !hunt->huntProgress) return;  // it has just ended
    const Ref<HuntContractDataObject> held = contract;
    const std::string currency = hunt->huntProgress->rerollCurrency;
    PayQuestionState::Open(
        this,
        {.title = "reroll_header",
         .text = "reroll_description",
         .caption = "reroll_now",
         .price = {this,
                   [currency]() -> std::optional<int> {
                       // Another day may have another one.
                       const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
                       const bool isStillPaidSo =
                           hunt && hunt->huntProgress && hunt->huntProgress->rerollCurrency == currency;
                       if (!isStillPaidSo) return {};
                       return GameConfig::m_huntConfig->contractRerollPriceGems;
                   }},
         .currency = currency,
         .placement = "RerollHuntContract",
         .pay = {this,
                 [held, currency, id = hunt->identifier](int, const Corbeline::RequestCallbacks& callbacks) {
                     held->ReRoll(id, currency, callbacks);
                 }},
         .done = {this, &MenuEventHuntState::ContractChanged},
         .picture = {this, [held](UIComponent* area) {
                         AddHuntTarget(area, {.width = 1 * ParentHeight, .align = {.x = 0}}, *held);
                         auto* text = Add<Corbeline::UICTextbox>(
                             area,
                             {.width = 0.58 * ParentWidth, .height = 0.7 * ParentHeight, .align = {.x = 1}},
                             CreateDescription(*held), BMUIConfig::GetBannerNameFontData(), Align::Center);
                         text->SetMinMaxFontSize(0.01f, 0.3f, ParentHeight);
                     }}});
}

void MenuEventHuntState::SkipCooldown(HuntContractDataObject* contract) {
    const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
    if (!hunt) return;
    const Ref<HuntContractDataObject> held = contract;
    PayQuestionState::Open(
        this,
        {.title = "Contract board",
         .text = "Do you want to skip the timer on the contract and get a new one immediately?",
         .caption = "Skip now!",
         .price = {this,
                   [held]() -> std::optional<int> {
                       if (!held->MaySkipCooldown()) return {};
                       return held->GemPrice();
                   }},
         .currency = contract->cooldownSkipCurrency,
         .placement = "SkipHuntContract",
         .pay = {this,
                 [held, id = hunt->identifier](int price, const Corbeline::RequestCallbacks& callbacks) {
                     held->SkipCooldown(id, price, callbacks);
                 }},
         .done = {this, &MenuEventHuntState::ContractChanged},
         .picture = {this, [held](UIComponent* area) {
                         Add<UIEventCountdown>(
                             area, {.width = 0.6 * ParentWidth, .height = 0.4 * ParentHeight}, "",
                             UIEventCountdown::Counted{
                                 .secondsLeft = {area, [held] { return held->SecondsCooldownLeft(); }}});
                     }}});
}

void MenuEventHuntState::ContractChanged(HttpC* c) {
    if (const auto* answer = Corbeline::AnswerOf<Data::HuntMatchResultData>(c))
        EventConfigDataLoader::SetHuntProgress(answer->huntProgress);
}

void MenuEventHuntState::OpenUnit(const std::string& unitGroup) {
    ArmyEditState::OpenOn(*m_lobby, ArmyEditState::UNITS, unitGroup);
}

}  // namespace Brindlemark
