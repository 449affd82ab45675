#include "meta/quests/QuestPopup.h"

#include <algorithm>

#include "common/Actions.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/field/Lobby.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "meta/player/QuestRefresh.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/quests/QuestLists.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/TabbedPopup.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

using Corbeline::UIPopupTabs, Corbeline::UIRootContainer;
using Data::QuestPeriod, Data::QuestTierState;
using enum RelativeTo;

// --- What can be claimed

static int CountClaimable(const Data::PlayerData& player, const QuestPeriod& period) {
    const Ref<Data::QuestProgressDataObject>& progress = player.questProgress;
    if (!progress || !progress->questState) return 0;
    int count = 0;
    for (const Data::SortableDailyQuestEntry& quest :
         player.GetDailyOrWeeklyQuestsThatPlayerCanProgress(period.questType))
        count += quest.m_questState == QuestTierState::COMPLETED_NOT_CLAIMED;
    if (!GameConfig::m_questChestConfig) return count;
    const auto& chests = (*GameConfig::m_questChestConfig).*period.chests;
    for (size_t i = 0; i < chests.size(); ++i)
        count += StateOfChest(*progress->questState, period, i, *chests[i]) ==
                 QuestTierState::COMPLETED_NOT_CLAIMED;
    return count;
}

void ListenToQuests(UICNotificationMulti* badge, BmState* screen, std::string_view questType) {
    using List = DailyQuestListingState;
    using Refresh = DailyQuestBackgroundLoadingSystem;
    const auto count = [owner = Ref<BmState>(screen), questType] {
        if (owner->IsRetired() || owner->m_playerData->rank < 1) return 0;
        int sum = 0;
        for (const QuestPeriod& period : Data::QUEST_PERIODS)
            if (questType.empty() || questType == period.questType)
                sum += CountClaimable(*owner->m_playerData, period);
        const bool countsAchievements = questType.empty() || questType == "achievement";
        return sum + (countsAchievements ? owner->m_inventory->m_questManager->GetClaimableQuestsCount() : 0);
    };
    badge->Listen(
        {badge, count},
        {{Data::PlayerData::EVENT_SOURCE, Data::PlayerData::QUEST_COMPLETED},
         {Data::PlayerData::EVENT_SOURCE, Data::PlayerData::RANK_POINTS_CHANGED},  // maybe the first rank
         {List::DAILY_QUEST_LISTING_STATE_EVENT_SOURCE, List::DAILY_QUEST_CLAIMED_EVENT},
         {List::DAILY_QUEST_LISTING_STATE_EVENT_SOURCE, List::QUEST_CHEST_CLAIMED},
         {Refresh::EVENT_SOURCE, Refresh::NEW_QUESTS_EVENT},
         {QuestManager::EVENT_SOURCE, QuestManager::EVENT_QUEST_COMPLETED},
         {QuestManager::EVENT_SOURCE, QuestManager::EVENT_QUEST_CLAIMED}});
}

void UIQuestPopupButton::Construct(UIComponent* parent, BmState* screen) {
    UICButton::Construct(parent, ACTION_OPEN, UIConfig::WoodMaterial());
    SetMargins(0);
    Add<Corbeline::UICSpriteFitted>(this,
                                    {.width = 0.72 * ParentWidth, .height = 0.72 * ParentHeight, .depth = -2},
                                    SpriteS::GetFrame("quest_badge_double_golden"));
    m_badge = Add<UICNotificationMulti>(this, {.offset = {0.1, 0.1, ParentWidth}}, RewardNotification);
    ListenToQuests(m_badge, screen);
}

// --- The popup

static constexpr const char* kSeasonPath = Actions::ENTER_SEASON_PATH_STATE;

void QuestAndAchievementParentState::Construct(const IBmState& shared) {
    BmState::Construct(shared);
    SetAction(Actions::BACK, {this, &QuestAndAchievementParentState::ExitQuestState});
    SetAction(kSeasonPath, {this, [] {
                                if (auto* lobby = Lobby::Current()) lobby->CallAction(kSeasonPath);
                            }});
}

void QuestAndAchievementParentState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    UIMaterial* stone = UIConfig::StoneMaterial();
    m_ui = New<UIRootContainer>(this, false, false, false, false, "Quests");
    m_ui->CreateUniqueCamera();
    m_ui->FadeWhenClosed();
    m_ui->DarkenBeneath({this, &QuestAndAchievementParentState::ExitQuestState});
    auto* area = Add<Corbeline::UIContainer>(m_ui,
                                             {.width = 1.3333 * OwnHeight,
                                              .height = 0.88 * ParentHeight,
                                              .align = {.y = 0.1},
                                              .depth = -20,
                                              .stopsTouches = true},
                                             stone, "ContainerScaleToParent");
    m_tabs = New<UIPopupTabs>(area, stone, 0, true);
    m_tabs->m_header->TabsControl()->m_activeTabSizeDifferenceMultiplier = 0;
    AddTab("daily");
    AddTab("weekly");
    if (m_playerData->questProgress && !m_playerData->questProgress->seasonalQuests.empty())
        AddTab("seasonal");
    AddTab("achievement");

    AddExitButton(*m_tabs, {this, &QuestAndAchievementParentState::ExitQuestState}, 1.2f);
    const float height = stone->m_tabsHeaderHeight;
    auto* path = Add<UISeasonPathButton>(m_tabs->m_header.Component(),
                                         {.width = 1.15 * height * ScreenShortest,
                                          .height = 1.15 * height * ScreenShortest,
                                          .align = {0, 1},
                                          .offset = {-0.12, 0.08, OwnHeight},
                                          .depth = -5,
                                          .ignoreParentMargins = true},
                                         m_playerData, m_inventory->m_bonusRp, kSeasonPath, 5.0f);
    path->SetRogue();
    m_resources = New<TemporaryResourceBar>(*this, m_ui);
    m_seasonPath = path;
    Flights()->SetTarget(std::string(ItemKinds::RESOURCE_SEASON_EXP), path);
    m_ui->FreezeBackground();
    m_ui->Update();
    m_ui->TweenIn();
    if (const auto* lobby = Lobby::Current()) lobby->m_questRefresh->RefreshIfDeaf();
}

void QuestAndAchievementParentState::AddTab(std::string_view questType) {
    const std::string label = I18n::Translate(QuestLook::Of(questType).title);
    const auto open = [this, questType](UIComponent* container) { ChangeSubState(container, questType); };
    auto* tab = m_tabs->AddTab(Corbeline::TabsControl::CreateContent(this, open), label, label);
    const UIMaterial& stone = *UIConfig::StoneMaterial();
    const float size = 0.72f * stone.m_tabsHeaderFontSize;  // four of them, with badges
    tab->InitText(label, label,
                  stone.GetHeaderFontData({.size = size, .colors = stone.m_tabsHeaderActiveFontColors}),
                  stone.GetHeaderFontData({.size = size, .colors = stone.m_tabsHeaderInactiveFontColors}));
    EntityManager::AddTagForEntity(tab->m_entity, QuestLook::Of(questType).title);
    ListenToQuests(Add<UICNotificationMulti>(tab, {.offset = {0.25, 0.45, ParentHeight}, .depth = -6},
                                             RewardNotification),
                   this, questType);
}

void QuestAndAchievementParentState::ChangeSubState(UIComponent* container, std::string_view questType) {
    container->DestroyChildren();
    if (m_subStateMachine->GetCurrentState()) SoundManager::PlayUISound("/UIButtonSmall");
    const QuestPeriod* period = QuestPeriod::Find(questType);
    m_subStateMachine->ChangeStateImmediately(
        period ? static_cast<State*>(New<DailyQuestListingState>(this, container, *period))
               : New<JourneyQuestListingState>(*this, this, container));
}

FlyingResourcesManager* QuestAndAchievementParentState::Flights() const {
    return m_resources->m_flyingResourcesManager;
}

void QuestAndAchievementParentState::AwaitSeasonPoints() {
    m_seasonPath->WaitFor(std::numeric_limits<float>::infinity());
}

void QuestAndAchievementParentState::SeasonPointsCame() {
    constexpr float kFlight = 2;
    m_seasonPath->WaitFor(kFlight);
}

void QuestAndAchievementParentState::ElixirsCame(const GachaRewardData& rewards) {
    const Lobby* lobby = Lobby::Current();
    const UIMenuComponents* beside = lobby ? lobby->Components() : nullptr;
    const PlayerCanvas* player = beside ? beside->m_playerBanner.Get() : nullptr;
    if (!player) return;
    for (const GenericItemData* item : rewards.m_claimedRewards)
        if (item->category == ItemKinds::ELIXIR)
            Flights()->SetTarget(item->name, player->m_banner->m_portraitCanvas);
    Flights()->SendFlyingResourcesElixir(&rewards, m_stateEntity);
}

void QuestAndAchievementParentState::ExitQuestState() {
    if (m_stateMachine) m_stateMachine->ClearState();
}

void QuestAndAchievementParentState::Exit() {
    BmState::Exit();
    m_ui->Destroy();
    SoundManager::PlayUISound("/UIButtonClose");
    EventS::SendEventImmidiately(DailyQuestListingState::DAILY_QUEST_LISTING_STATE_EVENT_SOURCE,
                                 DailyQuestListingState::QUEST_CHEST_CLAIMED, 0);
}

}  // namespace Brindlemark
