#include "meta/saga/SagaBattleState.h"

#include <algorithm>

#include "common/Actions.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Season.h"
#include "engine/Sdk.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "meta/ads/AdManager.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/ModeBattles.h"
#include "meta/field/Lobby.h"
#include "meta/field/SlideData.h"
#include "meta/gacha/GachaState.h"
#include "meta/gacha/RewardCards.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/ShopDataManager.h"
#include "meta/saga/UISagaBattleState.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/ResourceBar.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Data::SagaButtonState, Data::SagaMatchStartDataObject, Data::SagaMatchResultData;

// --- The army that waits

void SagaBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                const Retry* again) {
    BattleState::Construct(shared, lobby, rightSlide);
    m_editArmyBeforeBattle = true;
    m_sagaEncounter = GameConfig::m_sagaConfig.GetSagaEncounterConfig(m_playerData->saga->Position());
    if (again) {
        m_matchData = again->m_matchStartDataObject;
        m_firstArmyTab = again->m_startIndexForArmyEditor;
    }
    s_adsAvailable |= Corbeline::AdManager::AdsAvailable();
    SetAction(ACTION_TRY_AGAIN, {this, [this] { TryAgain(ArmyEditState::NONE); }});
    SetAction(ACTION_TRY_AGAIN_AND_GO_TO_INVENTORY, {this, [this] { TryAgain(ArmyEditState::UNITS); }});
    SetAction(ACTION_USE_POWER_STONES, {this, [this] { TryAgain(ArmyEditState::ITEMS); }});
    SetAction(ACTION_UPDATE_SAGA_BUTTON_STATE, {this, [this] { Menu().ShowPrice(); }});
}

int SagaBattleState::GetPlayerRank() const {
    return m_playerData->saga->region;
}

UIBattleState* SagaBattleState::CreateMenu() {
    return New<UISagaBattleState>(this, m_sagaEncounter.Get());
}

UISagaBattleState& SagaBattleState::Menu() const {
    return static_cast<UISagaBattleState&>(*m_menu);
}

void SagaBattleState::SearchOpponent() {
    if (GameConfig::m_seasonConfig->HasEnded())
        return m_menu->CreateRestartPopup({this, [] { Main::m_currentGame->Login(true); }});
    if (!m_matchData) m_matchData = KnownArmy();
    if (m_matchData) return ShowArmy();
    SagaMatchStartDataObject::GetSagaMatchmaking({this, &SagaBattleState::TakeArmy},
                                                 m_sagaEncounter->Position());
}

/// The server may tell at the login which armies wait in the next encounters.
SagaMatchStartDataObject* SagaBattleState::KnownArmy() const {
    SagaMatchStartDataObject* match = nullptr;
    for (const Ref<Data::PremadeLevelData>& known : m_playerData->saga->sagaLevels) {
        if (!known->index || !known->level ||
            SagaPosition{known->region, known->chapter, *known->index} != m_sagaEncounter->Position())
            continue;
        match = New<SagaMatchStartDataObject>();
        match->level = known->level->ToLevelData();
    }
    return match;
}

void SagaBattleState::TakeArmy(HttpC* c) {
    if (IsRetired()) return;
    const Ref<SagaMatchStartDataObject> answer = Corbeline::AnswerOf<SagaMatchStartDataObject>(c);
    if (!answer || !answer->level) return Corbeline::GenericFailureCallback(c);
    m_matchData = answer;
    ShowArmy();
}

void SagaBattleState::ShowArmy() {
    auto* army = static_cast<SagaMatchStartDataObject&>(*m_matchData).level.Get();
    TakeOpponent(army, New<Data::PlayerProfileData>());
}

void SagaBattleState::ScrollFinished() {
    BattleState::ScrollFinished();
    if (m_subState != BattleSubState::EDITING || m_firstArmyTab == ArmyEditState::NONE) return;
    const auto tab =
        static_cast<ArmyEditState::ArmySubTab>(std::exchange(m_firstArmyTab, ArmyEditState::NONE));
    // The field is entered with the next frame.
    TimerS::CallLater(m_stateEntity, "editor", 0.01,
                      {this, [this, tab] { ArmyEditState::OpenOn(*m_parentBasestate, tab); }});
}

// --- What the fight costs

SagaButtonState SagaBattleState::Payment() const {
    const Data::SagaEnergyConfig* rules = GameConfig::m_journeyAdsAndGemsConfig;
    if (m_inventory->m_energyRations->GetCurrentValue() >= 1) return SagaButtonState::ENERGY;
    return s_adsAvailable && m_playerData->playerEnergyModel->watchedAd < rules->dailyAdsLimit
               ? SagaButtonState::ADS
               : SagaButtonState::GEMS;
}

int SagaBattleState::GemPrice() const {
    return GameConfig::m_journeyAdsAndGemsConfig->GemPrice(*m_playerData->playerEnergyModel);
}

void SagaBattleState::StartBattleManually() {
    m_payment = Payment();
    switch (m_payment) {
        case SagaButtonState::ENERGY:
            return BattleState::StartBattleManually();
        case SagaButtonState::GEMS: {
            // Whoever can't pay goes on editing the army afterwards.
            auto& editor = dynamic_cast<BmState&>(*m_subStateMachine->GetCurrentState());
            const std::string more = UICResources::WhenMoreCome("energyRations", 0);
            const std::string wait = more.empty() ? "" : I18n::Translate("saga_more_provisions", {more});
            if (CanPay(&editor, GemPrice(), "gems", true, wait)) BattleState::StartBattleManually();
            return;
        }
        case SagaButtonState::ADS:
            return WatchAd();
    }
}

void SagaBattleState::WatchAd() {
    s_adsAvailable = Corbeline::AdManager::AdsAvailable();
    if (!s_adsAvailable) {
        UIForegroundText::AddDefaultFloatingTextToUIElement(m_menu, "Ad is not available");
        return Menu().ShowPrice();
    }
    const auto watched = [this](Engine::AdResult result) {
        if (result == Engine::AdResult::Skipped) Metrics::SendAdEvent("ad_interrupted", "roll_offer");
        if (result == Engine::AdResult::Finished && !IsRetired() && m_subState == BattleSubState::EDITING)
            BattleState::StartBattleManually();
    };
    Corbeline::AdManager::ShowAd({this, watched}, "AdJourneyMode");
}

void SagaBattleState::SelectedArmyForBattle() {
    BattleState::SelectedArmyForBattle();
    SagaMatchStartDataObject::StartSagaBattle(
        {this, &SagaBattleState::PaymentTaken}, m_sagaEncounter->Position(),
        {.energy = m_payment == SagaButtonState::ENERGY,
         .ads = m_payment == SagaButtonState::ADS,
         .useGems = m_payment == SagaButtonState::GEMS,
         .usedGemIndex = m_playerData->playerEnergyModel->usedGemIndex});
}

void SagaBattleState::PaymentTaken(HttpC* c) {
    const Ref<Data::PlayerResourcesDataObject> answer =
        Corbeline::AnswerOf<Data::PlayerResourcesDataObject>(c);
    if (!answer) return Corbeline::GenericFailureCallback(c);
    m_isPaid = true;
    m_playerData->playerEnergyModel = answer->playerEnergyModel;
    m_inventory->SetNewResources(answer->resources);
    s_adsAvailable |= Corbeline::AdManager::AdsAvailable();
}

// --- The fight

void SagaBattleState::StartBattle() {
    m_menu->m_menuUIComponents->SetResourceVisibility(false, true);
    BattleState::StartBattle();
}

/// Nobody gives up the first one.
void SagaBattleState::CreateSurrenderButton() {
    if (m_sagaEncounter->number > 1) BattleState::CreateSurrenderButton();
}

void SagaBattleState::SendResults() {
    RemoveAction(Actions::BACK);
    const EndResult end = GetEndResult();
    m_won = !m_surrender && end == EndResult::Victory;
    SagaMatchStartDataObject::SendToServerSaga({this, &SagaBattleState::ResultSendOk},
                                               m_sagaEncounter->Position(),
                                               m_surrender              ? "forfeit"
                                               : end == EndResult::Draw ? "draw"
                                               : m_won                  ? "win"
                                                                        : "loss",
                                               m_amountOfEnemyUnitsThatHaveDied);
    HandleQuestProgressionAfterBattle();
    m_menu->CreateLoadingIcon();
}

// --- What it has brought

void SagaBattleState::ResultSendOk(HttpC* c) {
    Ref<SagaMatchResultData> answer = Corbeline::AnswerOf<SagaMatchResultData>(c);
    if (m_won && (!answer || !answer->saga)) return Corbeline::GenericFailureCallback(c);
    if (IsRetired()) return;
    // Of a lost battle the player knows all that counts.
    if (!answer) answer = New<SagaMatchResultData>();
    Data::PlayerData& player = *m_playerData;
    // Other lessons may come first. Whoever has fought on meanwhile needn't be told what the saga is.
    FtueManager& lessons = *GameManager::m_ftueManager;
    const FtueSteps step = m_sagaEncounter->number == 1 ? FtueSteps::firstSagaBattle : FtueSteps::sagaPopup;
    if (!lessons.FtueStepIsFinished(step)) lessons.SetFtueStepFinished(m_playerData, step, true);
    m_inventory->m_questManager->SetUpdatedQuestDatas(answer->quests, true);
    if (m_won) {
        m_rankedUp = player.saga->region < answer->saga->region;
        player.saga = answer->saga;
        if (answer->sagaRewards) TakeRewards(*answer->sagaRewards);
        if (answer->seasonRewardIndex) player.seasonPathIndex = *answer->seasonRewardIndex;
        player.UpdateRankPointsAndSendEventForThat(answer->playerSeasonXp);
        player.mmr = answer->newPlayerRating;
        player.leaderBoardPos = answer->position;
        m_maxSagaArmyPower->SetCurrentValue(Economy::SagaMaxArmyCost(player));
        ShopDataManager::AddOffers(answer->sagaOffers);
    }
    if (m_rankedUp) {
        ShopDataManager::InvalidateShopDataExpirationDate();
        SlideDataManager::PlayerProgressedToNewRegion(player.saga->region);
    }
    m_matchResultData = answer;
}

/// The resource bar stays behind until they fly there.
void SagaBattleState::TakeRewards(const Data::ClaimedPlayerGachaData& rewards) {
    m_debrief = SagaDebrief::Of(rewards, m_inventory->m_ownedItems);
    std::ranges::copy_if(
        m_sagaEncounter->rewards->unitUnlocks, std::back_inserter(m_debrief.unlocked),
        [this](const std::string& group) { return !GameManager::IsUnitUnlocked(*m_playerData, group); });
    if (rewards.player && rewards.player->unlocks) m_playerData->unlocks = rewards.player->unlocks;
    m_inventory->TakeRewards(rewards.resources);
}

void SagaBattleState::CreateResultUI() {
    m_menu->m_menuUIComponents->SetResourceVisibility(true, true);
    Menu().CreateSagaResultUI(m_won);
}

/// Each resource once.
void SagaBattleState::SendResourceFlying(const UICGachaRewardBase& reward) {
    FlyingResourcesManager* bar = FlyingResourcesManager::Shown();
    const std::string& resource = reward.m_item->name;
    if (!bar || std::ranges::count(m_sentResources, resource) > 0) return;
    m_sentResources.push_back(resource);
    const float width = reward.GetActualWidth(), height = reward.GetActualHeight();
    bar->SendSingleFlyingResources(reward.m_TC->transform->Position(),
                                   {0, 0.15f * height, 0.85f * width, 0.8f * height}, resource,
                                   reward.m_item->amount, reward.m_entity, reward.m_camera);
}

void SagaBattleState::ResultsSeen() {
    if (m_debrief.revealed.empty()) return CallExitAction();
    GachaState::Show(this, m_debrief.revealed, {this, &SagaBattleState::CallExitAction});
}

void SagaBattleState::CallExitAction() {
    const Delegate<void()> home = {m_parentBasestate,
                                   [lobby = m_parentBasestate] { lobby->GoHome(GameMode::SAGA); }};
    m_rankedUp ? m_parentBasestate->GrowBattlefields(home) : home();
}

void SagaBattleState::TryAgain(int armyTab) {
    auto* again = New<Retry>();
    again->m_matchStartDataObject = m_matchData;
    again->m_startIndexForArmyEditor = armyTab;
    m_parentBasestate->m_modeBattles->TrySagaAgain(again);
}

// --- Which reward is shown where

SagaDebrief SagaDebrief::Of(const Data::ClaimedPlayerGachaData& rewards,
                            const std::unordered_set<std::string>& ownedItems) {
    const auto isUnit = [](const GenericItemData& item) {
        return item.category == ItemKinds::UNIT_FRAGMENT || item.category == ItemKinds::UNIT;
    };
    std::vector<Ref<GenericItemData>> items;
    auto* news = New<Data::ClaimedGachaData>();
    SagaDebrief debrief;
    for (const Ref<Data::ClaimedGachaData>& claimed : rewards.claimedGachas) {
        const Data::GachaConfigDataObject* chest = Definitions::GetGacha(claimed->gachaId);
        if (chest && !chest->spineSkinName.empty()) {
            debrief.revealed.emplace_back(claimed);
            items.emplace_back(New<GenericItemData>(std::string(ItemKinds::GACHA), claimed->gachaId, 0, 1))
                ->rarity = ItemKinds::SILVER;
            continue;
        }
        news->conversionInfos.insert(news->conversionInfos.end(), claimed->conversionInfos.begin(),
                                     claimed->conversionInfos.end());
        auto converted = claimed->conversionInfos;
        for (const Ref<GenericItemData>& item : claimed->addedResources) {
            // What a duplicate became shows on its own card.
            const auto became = std::ranges::find_if(converted, [&item](const ItemConversionInfo* each) {
                return each->currency == item->name && each->convertedAmount == item->amount;
            });
            if (became != converted.end()) {
                converted.erase(became);
                continue;
            }
            const auto same = std::ranges::find_if(items, [&](const GenericItemData* other) {
                return isUnit(*other) && isUnit(*item) && other->name == item->name;
            });
            if (same == items.end())
                items.emplace_back(New<GenericItemData>(*item));
            else
                (*same)->amount += item->amount;
        }
    }
    const auto isNew = [&](const GenericItemData* item) {
        const bool isCollected =
            isUnit(*item) || item->category == ItemKinds::TOME || item->category == ItemKinds::ELIXIR;
        return isCollected && !ownedItems.contains(item->name);
    };
    std::ranges::copy_if(items, std::back_inserter(news->addedResources), isNew);
    std::erase_if(items, isNew);
    if (!news->addedResources.empty() || !news->conversionInfos.empty()) debrief.revealed.emplace_back(news);
    GachaRewardData sorted(std::move(items), {}, "", 0, "");
    sorted.PrepareForReveal();
    debrief.shown = std::move(sorted.m_claimedRewards);
    for (GenericItemData* item : debrief.shown)
        if (item->category == ItemKinds::GACHA) item->rarity = ItemKinds::SILVER;
    return debrief;
}

}  // namespace Brindlemark
