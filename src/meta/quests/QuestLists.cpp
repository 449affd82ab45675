#include "meta/quests/QuestLists.h"

#include <algorithm>

#include "common/Actions.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/QuestDeeds.h"
#include "data/Shop.h"
#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/QuestRefresh.h"
#include "meta/quests/QuestPopup.h"
#include "meta/quests/QuestTrack.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/Tooltips.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/Requests.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::ServerTime;
using Data::QuestDataObject, Data::QuestPlace, Data::QuestTierState;
using enum RelativeTo;

// --- Where quests are done

namespace {

LobbyPlace Battles(GameMode mode) {
    return {.kind = LobbyPlace::Battles, .mode = mode};
}

/// To a place of the lobby, a screen that opens over it, or a tab of the army's editor.
struct QuestWay {
    QuestPlace to;
    LobbyPlace place;
    const char* action = nullptr;
    ArmyEditState::ArmySubTab editorTab = ArmyEditState::NONE;
};
const QuestWay kWays[] = {
    {QuestPlace::Ranked, Battles(GameMode::PVP)},
    {QuestPlace::Saga, Battles(GameMode::SAGA)},
    {QuestPlace::Skirmish, Battles(GameMode::SKIRMISH)},
    {QuestPlace::Hunt, Battles(GameMode::HUNT)},
    {QuestPlace::ClanRaid, Battles(GameMode::PVE)},
    {QuestPlace::WorldRaid, Battles(GameMode::GRB)},
    {QuestPlace::Offers, {.kind = LobbyPlace::Shop, .shopTab = ShopTab::offers}},
    {QuestPlace::Chests, {.kind = LobbyPlace::Shop, .shopTab = ShopTab::wagons}},
    {QuestPlace::Clan, {}, Actions::ACTION_ENTER_CLAN_STATE},
    {QuestPlace::Units, {}, nullptr, ArmyEditState::UNITS},
    {QuestPlace::Artifacts, {}, nullptr, ArmyEditState::ARTIFACTS},
};

}  // namespace

void GoWhereQuestIsDone(std::string_view logic, QuestAndAchievementParentState& popup,
                        const UIComponent* view) {
    const auto refuse = [view](const std::string& why) {
        UIForegroundText::AddDefaultFloatingTextToUIElement(view, why);
    };
    const Ref<Lobby> lobby = Lobby::Current();
    if (!lobby) return;
    const auto deed = std::ranges::find(Data::QUEST_DEEDS, logic, &Data::QuestDeed::logic);
    if (deed == std::end(Data::QUEST_DEEDS)) return;
    const QuestWay& way = *std::ranges::find(kWays, deed->place, &QuestWay::to);
    if (way.editorTab != ArmyEditState::NONE) {
        popup.ExitQuestState();
        return ArmyEditState::OpenOn(*lobby, way.editorTab);
    }
    if (way.action) {
        popup.ExitQuestState();
        return (void)lobby->CallAction(way.action);
    }
    const LobbyPlace& place = way.place;
    const std::string why =
        place.kind == LobbyPlace::Battles ? WhyLocked(place.mode, *popup.m_playerData) : "";
    if (!why.empty()) return refuse(why);
    popup.ExitQuestState();
    lobby->GoTo(place);
}

// --- Lists

void QuestListState::Construct(const BmState& above, QuestAndAchievementParentState* popup,
                               UIComponent* container) {
    BmState::Construct(above);
    m_popup = popup;
    m_container = container;
    PassAction(Actions::BACK);
}

void QuestListState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    CreateUI();
}

void QuestListState::Rebuild() {
    m_cards.clear();
    m_container->DestroyChildren();
    CreateUI();
}

UIComponent* QuestListState::CreateView() {
    m_view = New<UICanvas>(m_container, false, "Quest list");
    m_view->m_state = this;
    m_view->SetDrawHandler(
        {UIConfig::WoodMaterial(), &UIMaterialWood::PopupScrollableContentWithOuterStoneDrawHandler});
    return m_view;
}

UIComponent* QuestListState::CreateList(double height) {
    auto* scroller =
        New<Corbeline::UIContainerScrollableVertical>(m_view, nullptr, "ContainerVerticalScroll");
    scroller->Place({.height = height * ParentHeight, .margins = 0, .align = {.y = 0}});
    scroller->CreateTopAndBottomGradients(-6);
    UIComponent* list = scroller->m_vertiList;
    static_cast<UIList*>(list)->SetSpacing(0.012f, OwnWidth);
    Add<UICanvas>(list, {.height = 0.012 * ParentWidth});
    return list;
}

void QuestListState::AddCard(UIComponent* list, const QuestLook& look, const QuestCardContent& content) {
    m_cards.emplace_back(New<UIDailyQuestListElement>(list, look, content));
}

UIDailyQuestListElement* QuestListState::FindCard(std::string_view id) const {
    for (const Handle<UIDailyQuestListElement>& card : m_cards)
        if (card && card->Content().id == id) return card;
    return nullptr;
}

void QuestListState::SendReward(const UIDailyQuestListElement& card, const GenericItemData& reward) {
    if (!card.m_reward) return;
    const Vector3 place = card.m_reward->m_camera->WorldToScreen(card.m_reward->m_TC->transform->Position());
    const float size = card.m_reward->GetActualWidth();
    if (!m_popup) return FlyingResourcesManager::SendGains(*m_inventory, m_stateEntity);
    m_popup->Flights()->SendSingleFlyingResources(place, {-size / 2, -size / 2, size, size}, reward.name,
                                                  reward.amount, m_stateEntity);
}

// --- Of a day, a week or a season

void DailyQuestListingState::Construct(QuestAndAchievementParentState* popup, UIComponent* container,
                                       const Data::QuestPeriod& period) {
    QuestListState::Construct(*popup, popup, container);
    m_period = &period;
    SetAction(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED,
              {this, [this](const Any& id) { QuestClaimButtonPressed(id.Get<std::string>()); }});
    SetAction(UIQuestTrack::ACTION_QUEST_PROGRESSION_REWARD_CHEST_PRESSED,
              {this, [this](const Any& index) { ClaimDailyQuestChest(index.Get<int>()); }});
    EventS::SubscribeToEvent(m_stateEntity, DailyQuestBackgroundLoadingSystem::EVENT_SOURCE,
                             DailyQuestBackgroundLoadingSystem::NEW_QUESTS_EVENT,
                             {this, &DailyQuestListingState::NewQuestsReceivedFromServer});
    EventS::SubscribeToEvent(m_stateEntity, Data::PlayerData::EVENT_SOURCE,
                             Data::PlayerData::QUEST_PROGRESSED,
                             {this, [this](const Any& data) { QuestsProgressedEvent(data); }});
}

Data::PlayerQuestProgressionsDataObject& DailyQuestListingState::State() const {
    return *m_playerData->questProgress->questState;
}

void DailyQuestListingState::CreateUI() {
    const QuestLook& look = QuestLook::Of(m_period->questType);
    m_end = State().*m_period->nextReset;
    UIComponent* view = CreateView();
    auto* header = Add<UICanvas>(view, {.height = 0.29 * ParentHeight, .align = {.y = 1}, .depth = -15});
    header->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterialWood::DrawBottomSideBewelAndOnlyBewel});
    const auto tab = static_cast<double>(m_period - Data::QUEST_PERIODS);
    m_timer = Add<UIQuestTimerBanner>(header,
                                      {.width = 0.3 * ParentWidth,
                                       .height = 0.2 * ParentHeight,
                                       .align = {0.03 + 0.31 * tab, 0.97},  // below its tab
                                       .depth = -2},
                                      m_end, IsSeasonal() ? look.barTop : look.bevels[4]);
    m_track = Add<UIQuestTrack>(
        header,
        {.width = 0.84 * ParentWidth, .height = 0.72 * ParentHeight, .align = {0.5, 0.06}, .depth = -2},
        *m_period, *m_playerData->questProgress);
    m_popup->Flights()->SetTarget(look.points, m_track->Target());

    std::vector<Data::SortableDailyQuestEntry> quests =
        m_playerData->GetDailyOrWeeklyQuestsThatPlayerCanProgress(m_period->questType);
    // What can be claimed comes first, then what is still to be done.
    std::ranges::sort(quests, {}, [](const Data::SortableDailyQuestEntry& quest) {
        constexpr int kPlace[] = {1, 0, 2};
        return std::pair(kPlace[static_cast<int>(quest.m_questState)], quest.tiebreakerSortNumber);
    });
    UIComponent* list = CreateList(0.71);
    for (const Data::SortableDailyQuestEntry& quest : quests)
        AddCard(list, look, QuestCardContent::Of(*quest.m_metaData, *quest.progressionProgressionStatusData));
    Add<UICanvas>(list, {.height = 0.03 * ParentWidth});
    if (IsOver() && IsSeasonal()) m_timer->ShowThatSeasonHasEnded();
    view->Update();
}

std::optional<QuestCardContent> DailyQuestListingState::ContentOf(const std::string& id) const {
    const auto [quest, status] = GameManager::GetDailyWeeklyQuestMetaDataAndProgressionUsingQuestIdentifier(
        id, *m_playerData->questProgress);
    if (!quest || !status) return {};
    return QuestCardContent::Of(*quest, *status);
}

bool DailyQuestListingState::IsOver() const {
    constexpr int64_t kLastMoment = 3000;
    const auto isPast = [](const DateTime& end) {
        return ServerTime::Epoch() + kLastMoment >= end.ToUnixMilliseconds();
    };
    if (IsSeasonal()) return isPast(m_end);
    // With a new day or week all others come anew, too.
    return isPast(State().nextDailyReset) || isPast(State().nextWeeklyReset);
}

/// Those of a season that has ended stay to be looked at.
void DailyQuestListingState::NewQuestsReceivedFromServer() {
    if (IsRetired() || !m_view) return;
    const bool isNew = State().*m_period->nextReset != m_end;
    if (IsSeasonal() && (isNew || IsOver())) return m_timer->ShowThatSeasonHasEnded();
    if (isNew) return Rebuild();
    for (const Handle<UIDailyQuestListElement>& card : m_cards) {
        const std::optional<QuestCardContent> content = card ? ContentOf(card->Content().id) : std::nullopt;
        if (content) ShowProgress(*card, *content);
    }
    m_track->StartExperienceGainAnimation();
}

void DailyQuestListingState::QuestsProgressedEvent(const Any& data) {
    const auto* news = data.As<Data::DailyQuestProgressionUpdatedEvent>();
    UIDailyQuestListElement* card = news ? FindCard(news->newProgression->quest) : nullptr;
    const std::optional<QuestCardContent> content = card ? ContentOf(card->Content().id) : std::nullopt;
    if (content) ShowProgress(*card, *content);
}

void DailyQuestListingState::ShowProgress(UIDailyQuestListElement& card, const QuestCardContent& content) {
    if (card.Content().amount == content.amount && card.Content().state == content.state) return;
    if (card.Content().state == content.state) return card.ShowContent(content);
    card.TurnTo([this, id = content.id] { return ContentOf(id); });
}

void DailyQuestListingState::TellThatSeasonHasEnded() const {
    if (IsSeasonal()) UIForegroundText::AddDefaultFloatingTextToUIElement(m_view, "season_has_ended");
}

void DailyQuestListingState::QuestClaimButtonPressed(const std::string& id) {
    if (IsOver()) return TellThatSeasonHasEnded();
    const auto [quest, status] = GameManager::GetDailyWeeklyQuestMetaDataAndProgressionUsingQuestIdentifier(
        id, *m_playerData->questProgress);
    if (!quest || !status) return;
    const QuestTierState state = status->State(*quest);
    if (state == QuestTierState::COMPLETED_NOT_CLAIMED) return Claim(quest, status);
    if (state == QuestTierState::NOT_COMPLETED) GoWhereQuestIsDone(quest->logic, *m_popup, m_view);
}

void DailyQuestListingState::Claim(const Ref<QuestDataObject>& quest, const Ref<Status>& status) {
    const Ref<Data::PlayerQuestProgressionsDataObject> state = &State();
    const auto turn = [this, quest](UIDailyQuestListElement* card) {
        if (card) card->TurnTo([this, id = quest->identifier] { return ContentOf(id); });
    };
    const auto mark = [this, quest, status, state](bool isClaimed) {
        status->claimed = isClaimed;
        (*state).*m_period->points += isClaimed ? quest->points : -quest->points;
        EventS::SendEventImmidiately(DAILY_QUEST_LISTING_STATE_EVENT_SOURCE, DAILY_QUEST_CLAIMED_EVENT,
                                     quest->identifier);
    };
    const auto refused = [=, this] {
        mark(false);
        if (IsRetired()) return;
        turn(FindCard(quest->identifier));
        m_track->StartExperienceGainAnimation();
    };
    UIDailyQuestListElement* card = FindCard(quest->identifier);
    if (card) SendReward(*card, *card->Content().reward);
    mark(true);
    turn(card);
    m_track->StartExperienceGainAnimation();
    SoundManager::PlayUISound("/UIClaimQuestReward");
    m_period->ClaimQuest(quest->identifier, Answered(this, +[] {}, {this, refused}));
}

void DailyQuestListingState::ClaimDailyQuestChest(int index) {
    if (IsOver()) return TellThatSeasonHasEnded();
    const auto& chests = (*GameConfig::m_questChestConfig).*m_period->chests;
    const Ref<Data::PlayerQuestProgressionsDataObject> state = &State();
    const QuestTierState its =
        StateOfChest(*state, *m_period, static_cast<size_t>(index), *chests[static_cast<size_t>(index)]);
    if (its == QuestTierState::NOT_COMPLETED) return CreateChestRewardContentPreviewTooltip(index);
    if (its == QuestTierState::CLAIMED || m_subStateMachine->GetCurrentState()) return;

    const auto mark = [this, state, index](bool isClaimed) {
        std::vector<int>& claimed = (*state).*m_period->claimedChests;
        if (isClaimed) {
            claimed.push_back(index);
        } else {
            std::erase(claimed, index);
        }
        if (!IsRetired()) m_track->UpdateChestStates();
        EventS::SendEventImmidiately(DAILY_QUEST_LISTING_STATE_EVENT_SOURCE, QUEST_CHEST_CLAIMED, index);
    };
    const auto taken = [this](HttpC* c) {
        const auto* answer = Corbeline::AnswerOf<Data::ClaimDailyQuestRewardChestResponse>(c);
        if (!answer || !answer->player) return;
        m_chestRewards = New<GachaRewardData>(answer->claimedGachas);
        m_playerData->seasonPathIndex = answer->player->seasonPathIndex;
        m_playerData->autoElixirExpiration = answer->autoElixirExpiration;
        m_playerData->UpdateRankPointsAndSendEventForThat(answer->playerSeasonXp);
    };
    const auto more = [](HttpC* c) -> Data::ClaimedGachaData* {
        const auto* answer = Corbeline::AnswerOf<Data::ClaimDailyQuestRewardChestResponse>(c);
        if (!answer || answer->seasonXpGain <= 0) return nullptr;
        auto* points = New<Data::ClaimedGachaData>();
        points->addedResources.emplace_back(New<GenericItemData>(std::string(ItemKinds::RESOURCE),
                                                                 std::string(ItemKinds::RESOURCE_SEASON_EXP),
                                                                 0, answer->seasonXpGain));
        return points;
    };
    m_chestRewards = nullptr;
    const auto seen = [this] {
        m_popup->SeasonPointsCame();
        if (const Ref<GachaRewardData> rewards = std::exchange(m_chestRewards, nullptr))
            m_popup->ElixirsCame(*rewards);
    };
    m_popup->AwaitSeasonPoints();
    mark(true);
    m_period->ClaimChest(index, ClaimReveal(this, {.taken = {this, taken},
                                                   .more = {this, more},
                                                   .then = {this, seen},
                                                   .refused = {this, [this, mark] {
                                                                   mark(false);
                                                                   m_popup->SeasonPointsCame();
                                                               }}}));
}

void DailyQuestListingState::CreateChestRewardContentPreviewTooltip(int index) {
    constexpr int kPerRow = 6;
    const Data::QuestChestDataObject& chest =
        *((*GameConfig::m_questChestConfig).*m_period->chests)[static_cast<size_t>(index)];
    std::vector<Ref<Data::GachaConfigDataObject>> contents;
    const auto add = [&](const Data::GachaEntryDataObject& entry) {
        auto* content = New<Data::GachaConfigDataObject>();
        content->gachaEntries.emplace_back(New<Data::GachaEntryDataObject>(entry));
        contents.emplace_back(content);
    };
    if (chest.seasonXpReward > 0) {
        Data::GachaEntryDataObject points;
        points.category = ItemKinds::RESOURCE;
        points.name = ItemKinds::RESOURCE_SEASON_EXP;
        points.amount = chest.seasonXpReward;
        add(points);
    }
    if (const Data::GachaConfigDataObject* gacha = Definitions::GetGacha(chest.gachaReward))
        for (const Data::GachaEntryDataObject* entry : gacha->gachaEntries)
            add(*entry);
    const int count = static_cast<int>(contents.size());
    const int perRow = count > kPerRow ? (count + 1) / 2 : count;
    if (count == 0) return;
    auto* tooltip = New<UICToolTipCustomizable>(
        m_track->Chest(index), TooltipForm{.width = (perRow * 0.12 + 0.1) * ScreenHeight, .seconds = -1});
    tooltip->AddHeader(I18n::Translate("daily_chest_content_tooltip_header"), "ebb11a");
    for (int i = 0; i < count; i += perRow) {
        UIFixedWidthHList* row = AddGridRow(tooltip->m_contentList, 0);
        // A shorter one stands in the middle.
        const int end = std::min(i + perRow, count);
        const auto indent = [&] {
            if (end - i < perRow) Add<UICanvas>(row, {.width = 0.5 * (perRow - end + i) * Siblings});
        };
        indent();
        for (int thing = i; thing < end; ++thing)
            Add<UICReward>(row, {.width = 1 * Siblings, .height = 1.3 * OwnWidth},
                           contents[static_cast<size_t>(thing)], RewardSource{.rank = m_playerData->rank});
        indent();
    }
    tooltip->Open();
}

// --- Achievements

void JourneyQuestListingState::Construct(const BmState& above, QuestAndAchievementParentState* popup,
                                         UIComponent* container) {
    QuestListState::Construct(above, popup, container);
    SetAction(UIDailyQuestListElement::QUEST_CARD_CLAIM_BUTTON_PRESSED,
              {this, [this](const Any& id) { QuestClaimButtonPressed(id.Get<std::string>()); }});
    SetAction(UIDailyQuestListElement::ACTION_OPEN_QUEST_INFO,
              {this, [this](const Any& id) { OpenTierViewForASingleQuest(id.Get<std::string>()); }});
    for (const char* news : {QuestManager::EVENT_QUEST_COMPLETED, QuestManager::EVENT_QUESTS_UPDATED})
        EventS::SubscribeToEvent(m_stateEntity, QuestManager::EVENT_SOURCE, news,
                                 {this, &JourneyQuestListingState::ShowProgress});
}

void JourneyQuestListingState::ShowProgress() {
    for (const Handle<UIDailyQuestListElement>& card : m_cards) {
        const QuestData* quest = card ? m_inventory->m_questManager->Find(card->Content().id) : nullptr;
        if (!quest) continue;
        const QuestCardContent content = QuestCardContent::Of(*quest, quest->CurrentTier());
        if (card->Content().amount != content.amount || card->Content().state != content.state)
            card->ShowContent(content);
    }
}

void JourneyQuestListingState::CreateUI() {
    UIComponent* view = CreateView();
    UIComponent* list = CreateList(1);
    for (const auto& [category, title] : QuestManager::CATEGORIES) {
        AddGridHeader(list, title);
        for (const QuestData* quest : m_inventory->m_questManager->GetCategory(category))
            AddCard(list, QuestLook::Of("achievement"), QuestCardContent::Of(*quest, quest->CurrentTier()));
        Add<UICanvas>(list, {.height = 0.03 * ParentWidth});
    }
    view->Update();
}

void JourneyQuestListingState::QuestClaimButtonPressed(const std::string& id) {
    const Ref<QuestData> quest = m_inventory->m_questManager->Find(id);
    if (!quest || !quest->IsClaimable()) return;
    const auto turn = [quest](UIDailyQuestListElement* card) {
        if (card) card->TurnTo([quest] { return QuestCardContent::Of(*quest, quest->CurrentTier()); });
    };
    const auto refused = [this, turn, quest] {
        if (!IsRetired()) turn(FindCard(quest->m_achievement->identifier));
    };
    const Ref<GenericItemData> reward = quest->GetTierData(quest->CurrentTier()).reward;
    UIDailyQuestListElement* card = FindCard(id);
    m_inventory->m_questManager->ClaimQuest(quest, this, {this, refused});
    SoundManager::PlayUISound("/UIClaimQuestReward");
    if (!card) return;
    if (!reward || !card->m_reward) return turn(card);
    if (reward->category != ItemKinds::RESOURCE) {
        card->BeginClaim();
        return SendRewardToArmy(m_view, card->m_reward, *reward, {card, [=] { turn(card); }});
    }
    SendReward(*card, *reward);
    turn(card);
}

/// Where no army stands, to the player's own portrait.
static const UIComponent* WhereArmyIsEdited() {
    const Lobby* lobby = Lobby::Current();
    if (!lobby || lobby->ArmyButton()) return lobby ? lobby->ArmyButton() : nullptr;
    const UIMenuComponents* beside = lobby->Components();
    const PlayerCanvas* player = beside ? beside->m_playerBanner.Get() : nullptr;
    return player ? player->m_banner->m_portraitCanvas.Get() : nullptr;
}

void SendRewardToArmy(UIComponent* view, UICQuestReward* shown, const GenericItemData& reward,
                      Delegate<void()> arrived) {
    const UIComponent* army = WhereArmyIsEdited();
    auto* copy = Add<UICQuestReward>(view, {.height = shown->GetActualHeight() * World, .depth = -200},
                                     &reward, false, QuestLook::Of("achievement"));
    copy->ShowOverEverything();
    copy->Update();
    const auto placeOf = [copy](const UIComponent& there) {
        return copy->m_camera->ScreenToWorld(
            there.m_camera->WorldToScreen(there.m_TC->transform->Position()));
    };
    TransformS::SetGlobalPosition(copy->m_TC, placeOf(*shown));
    shown->Hide();
    copy->MoveRewardToPos(army ? placeOf(*army) : Vector3(0, 1, 0), std::move(arrived));
}

void JourneyQuestListingState::OpenTierViewForASingleQuest(const std::string& id) {
    const QuestData* quest = m_inventory->m_questManager->Find(id);
    if (quest) New<UIQuestTiersPopup>(this, *quest);
}

// --- The tiers of one

void UIQuestTiersPopup::Construct(State* screen, const QuestData& quest) {
    UIFramedPopup::Construct(screen, PopupSize::PAPER,
                             I18n::Translate(quest.m_achievement->identifier) + " " +
                                 std::to_string(quest.CurrentTier() + 1) + "/" +
                                 std::to_string(quest.NumberOfTiers()),
                             UIConfig::StoneMaterial());
    m_content->SetDrawHandler(
        {UIConfig::WoodMaterial(), &UIMaterialWood::PopupScrollableContentWithOuterStoneDrawHandler});
    UIVerticalList* list = AddScroller()->m_vertiList;
    static_cast<UIList*>(list)->SetSpacing(0.012f, OwnWidth);
    Add<UICanvas>(list, {.height = 0.012 * ParentWidth});
    for (int tier = 0; tier < quest.NumberOfTiers(); ++tier)
        New<UIDailyQuestListElement>(list, QuestLook::Of("achievement"), QuestCardContent::Of(quest, tier),
                                     false);
    Add<UICanvas>(list, {.height = 0.03 * ParentWidth});
    Open();
}

}  // namespace Brindlemark
