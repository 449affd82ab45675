#include "meta/events/HuntBattleState.h"

#include <algorithm>

#include "battle/modes/HuntManager.h"
#include "common/Actions.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "meta/battle/ModeBattles.h"
#include "meta/events/HuntTowns.h"
#include "meta/events/UIHuntBattleState.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/Requests.h"
#include "ui/widgets/UICanvas.h"

namespace Brindlemark {

using Data::ClaimedGachaData, Data::HuntMatchResultData, Data::MatchStartDataObject;

void HuntBattleState::Construct(const IBmState& shared, Lobby* lobby, TransformC* rightSlide,
                                Data::HuntContractDataObject* contract, bool isAutoRolled) {
    BattleState::Construct(shared, lobby, rightSlide, isAutoRolled);
    m_contract = contract;
    m_hunt = EventConfigDataLoader::Hunt();
    m_oldProgress = m_hunt->huntProgress;
    m_huntManager = New<HuntManager>(*m_oldProgress);
}

UIBattleState* HuntBattleState::CreateMenu() {
    return New<UIHuntBattleState>(this, m_contract.Get());
}

const Data::HuntEventDataObject* HuntBattleState::Event() const {
    const Data::HuntEventDataObject* now = EventConfigDataLoader::Hunt();
    return now && now->identifier == m_hunt->identifier ? now : nullptr;
}

// --- The opponent

void HuntBattleState::SearchOpponent() {
    constexpr double kShortest = 0.8;  // the player reads what it is about
    TimerS::CallLater(m_stateEntity, "search", kShortest, {this, [this] {
                                                               m_hasSearched = true;
                                                               ShowOpponent();
                                                           }});
    const auto found = [this](HttpC* c) {
        if (IsRetired()) return;
        const Ref<MatchStartDataObject> answer = Corbeline::AnswerOf<MatchStartDataObject>(c);
        if (!answer || !answer->match || !answer->match->opponentArmy)
            return Corbeline::GenericFailureCallback(c);
        m_matchData = answer;
        ShowOpponent();
    };
    MatchStartDataObject::GetHuntMatchmaking(
        {.ok = {this, found}, .error = {this, [this](const Any&) { Refused(); }}}, m_contract->contractId,
        m_hunt->identifier, m_isAutoRolled);
}

/// In the town, and without artifacts.
void HuntBattleState::ShowOpponent() {
    constexpr std::pair<std::string_view, std::string_view> kFields[] = {{"town", "field_city"},
                                                                         {"desert", "field_desert"},
                                                                         {"jungle", "field_jungle"},
                                                                         {"pirate", "field_bay"}};
    if (!m_hasSearched || !m_matchData) return;
    Data::LevelMeta& army = *m_matchData->match->opponentArmy;
    army.artifacts.clear();
    const size_t town = static_cast<size_t>(std::max(m_oldProgress->town, 0));
    const std::string place = town < m_hunt->towns.size() ? m_hunt->towns[town]->townMapAsset : "";
    const auto field = std::ranges::find_if(
        kFields, [&place](const auto& f) { return place.find(f.first) != std::string::npos; });
    if (field != std::end(kFields)) army.slide = field->second;
    TakeOpponent(*m_matchData->match);
}

/// The event has ended, for example.
void HuntBattleState::Refused() {
    EventConfigDataLoader::GetNewData();
    if (!IsRetired()) CallExitAction();
}

// --- The result

void HuntBattleState::SendResults() {
    RemoveAction(Actions::BACK);
    m_huntManager->Settle(!m_surrender && GetEndResult() == EndResult::Victory);
    m_huntManager->Results()->SendHuntProgressesToServer(
        m_hunt->identifier, m_contract->contractId, m_amountOfEnemyUnitsThatHaveDied,
        {.ok = {this, &HuntBattleState::ResultSendOk}, .error = {this, [this](const Any&) { Refused(); }}});
    m_menu->CreateLoadingIcon();
}

void HuntBattleState::ResultSendOk(HttpC* c) {
    const Ref<HuntMatchResultData> answer = Corbeline::AnswerOf<HuntMatchResultData>(c);
    if (!answer || !answer->huntProgress) return Corbeline::GenericFailureCallback(c);
    EventConfigDataLoader::SetHuntProgress(answer->huntProgress);
    m_inventory->TakeRewards(answer->resources);
    if (IsRetired()) return;
    m_result = answer;
    BeginNewContracts();
    const Data::PlayerHuntDataObject &before = *m_oldProgress, &now = *answer->huntProgress;
    const int gained = m_hunt->ProgressGained(before, now);
    m_isNewTown =
        before.town < now.town || (gained > 0 && now.townProgress >= m_hunt->RequiredProgress(now.town));
    if (m_isNewTown) SplitTownReward();
    if (gained < 1) return;
    auto* bounty = New<ClaimedGachaData>();
    bounty->addedResources = {New<GenericItemData>(std::string(ItemKinds::RESOURCE),
                                                   std::string(ItemKinds::RESOURCE_HUNT_BOUNTY), 0, gained)};
    answer->claimedGachas.insert(answer->claimedGachas.begin(), bounty);
}

/// One that has come meanwhile shows what was done for it from the start.
void HuntBattleState::BeginNewContracts() {
    auto& before = m_oldProgress->contracts;
    const auto& now = m_result->huntProgress->contracts;
    for (size_t i = 0; i < std::min(before.size(), now.size()); ++i) {
        if (before[i]->IsOngoing() || !now[i]->IsOngoing()) continue;
        before[i] = now[i]->DeepCopy<Data::HuntContractDataObject>();
        before[i]->amount = 0;
    }
}

/// What the town gives is among the rewards.
void HuntBattleState::SplitTownReward() {
    const Data::GachaConfigDataObject* chest =
        GameConfig::m_huntTownRewardConfig ? GameConfig::m_huntTownRewardConfig->GetTownRewardAsGachaConfig(
                                                 m_oldProgress->town, m_playerData->rank)
                                           : nullptr;
    if (!chest) return;
    const Data::GachaEntryDataObject& reward = *chest->gachaEntries.front();
    std::vector<Ref<ClaimedGachaData>>& all = m_result->claimedGachas;
    // The town's comes last of those that look alike.
    const auto found =
        std::find_if(all.rbegin(), all.rend(), [&reward](const Ref<ClaimedGachaData>& claimed) {
            const auto& converted = claimed->conversionInfos;
            const auto& added = claimed->addedResources;
            return (!converted.empty() && converted[0]->itemType == reward.category &&
                    converted[0]->item == reward.name) ||
                   (!added.empty() && added[0]->category == reward.category && added[0]->name == reward.name);
        });
    if (found == all.rend()) return;
    m_townReward = *found;
    all.erase(std::next(found).base());
}

UIHuntBattleState& HuntBattleState::Menu() const {
    return static_cast<UIHuntBattleState&>(*m_menu);
}

void HuntBattleState::CreateResultUI() {
    Menu().CreateHuntResultUI(*m_hunt, *m_oldProgress, *m_result->huntProgress,
                              !m_result->claimedGachas.empty());
}

void HuntBattleState::ResultsSeen() {
    m_result->claimedGachas.empty() ? CallExitAction() : ShowRewards();
}

/// The way to the town fills while the bounty is shown.
void HuntBattleState::ShowRewards() {
    SetAction(GachaState::ACTION_GACHA_REWARD_SHOW,
              {this, [this](const std::string&, const Any& data) {
                   const auto* item = data.As<GenericItemData>();
                   if (item && item->name == ItemKinds::RESOURCE_HUNT_BOUNTY && Menu().Town())
                       Menu().Town()->IncreaseProgress(item->amount, 0.2f);
               }});
    GachaState::Show(this, m_result->claimedGachas, {this, &HuntBattleState::ShowTown}, {.chestAlign = 1});
    Menu().BringTownToFront();
}

void HuntBattleState::ShowTown() {
    Menu().SlideTownOut();
    const bool isThereMore = m_oldProgress->town + 1 < std::ssize(m_hunt->towns);
    const bool isRewardEarned = m_townReward;
    if (!m_isNewTown || (!isRewardEarned && !isThereMore)) return CallExitAction();
    m_isNewTown = isRewardEarned;  // the way on is shown after it
    const auto goOn = [this] {
        if (!m_townReward) return CallExitAction();
        GachaState::Show(this, {std::exchange(m_townReward, nullptr)}, {this, &HuntBattleState::ShowTown});
    };
    if (!Event()) return goOn();  // its map has gone
    m_subStateMachine->ChangeState(
        New<HuntTownProgressionState>(this, HuntMapNews{.isNewTown = true, .isRewardEarned = isRewardEarned},
                                      Delegate<void()>(this, goOn)));
}

/// Home, or on with the same contract.
void HuntBattleState::CallExitAction() {
    const auto isSame = [this](const auto& contract) {
        return contract->contractId == m_contract->contractId && contract->IsOngoing();
    };
    const Data::HuntEventDataObject* hunt = Event();
    const char* whyAutoRollWaits = "autoroll_on_hunt";
    if (m_result && hunt && hunt->IsRunning()) {
        const Data::PlayerHuntDataObject& progress = *m_result->huntProgress;
        const bool isThereAnother = progress.HasOngoingContract() && !hunt->HuntCompleted(progress);
        const auto same = std::ranges::find_if(progress.contracts, isSame);
        if (same == progress.contracts.end())
            whyAutoRollWaits = isThereAnother ? "autoroll_contract" : nullptr;
        else if (m_parentBasestate->m_modeBattles->HuntOn(*same))
            return;
    }
    m_parentBasestate->m_autoRollStop = {GameMode::HUNT, whyAutoRollWaits};
    m_parentBasestate->GoHome(GameMode::HUNT);
}

}  // namespace Brindlemark
