#include "meta/progression/RankUpRewardsState.h"

#include "base/Numbers.h"
#include "battle/field/BrindlemarkLevel.h"
#include "common/Actions.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/ShopDataManager.h"
#include "meta/progression/Glints.h"
#include "meta/widgets/PictureLooks.h"
#include "meta/widgets/RankBadges.h"
#include "meta/widgets/RarityGlow.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

// --- The state

void RankUpRewardsState::Open(BmState* screen, RankUpKind kind, int number, float delay,
                              Delegate<void()> then) {
    screen->m_subStateMachine->ChangeStateImmediately(
        New<RankUpRewardsState>(screen, kind, number, delay, std::move(then)));
}

void RankUpRewardsState::Construct(BmState* screen, RankUpKind kind, int number, float delay,
                                   Delegate<void()> then) {
    BmState::Construct(*screen);
    m_kind = kind;
    m_number = number;
    m_delay = delay;
    m_then = std::move(then);
    SetAction(Actions::BACK, {this, [this] { m_view->Advance(); }});
}

/// A new rank has the shop sell more.
static void FindNewShopItems(const Data::PlayerData* player, int rank) {
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    if (!shop) return;
    NotificationManager::SyncNotificationsWithShopItems(*shop, rank, player, [](const PurchasableItem& item) {
        return ShopDataManager::GetShopItemAvailabilityState(item).isAvailable;
    });
}

void RankUpRewardsState::Enter() {
    BmState::Enter();
    if (m_kind == RankUpKind::Rank) FindNewShopItems(m_playerData, m_number);
    GameManager::m_ftueManager->DetermineNextFtueStep(m_playerData);
    m_view = New<UIRankUpRewards>(
        this, Delegate<void()>(this, [this] { m_view->TweenOut({this, &RankUpRewardsState::Leave}); }));
    m_view->Update();
    TimerS::CallLater(m_stateEntity, "celebration", m_delay,
                      {this, [this] { m_view->ShowRise(m_kind, m_number); }});
}

void RankUpRewardsState::Exit() {
    BmState::Exit();
    if (m_view) m_view->DestroyNow();
}

void RankUpRewardsState::Leave() {
    const Ref<RankUpRewardsState> running = this;
    const Delegate<void()> then = std::exchange(m_then, nullptr);
    if (m_stateMachine && m_stateMachine->GetCurrentState() == this) m_stateMachine->ClearState();
    if (then) then();
}

// --- The view

void UIRankUpRewards::Construct(State* state, Delegate<void()> seen) {
    UIRewardScreenContainer::Construct(state, 1);
    m_seen = std::move(seen);
    CoverAll();
}

// On wider screens the band's edges take more of it, so all stands as far from its middle as the badge does.
static constexpr double kHeader = 0.26, kPrizes = -0.19;

void UIRankUpRewards::ShowRise(RankUpKind kind, int number) {
    const bool isLeague = kind == RankUpKind::League;
    CreateContentContainer(true, true, BMUIConfig::PrizeStateScreenHeight, 0.5f);
    auto* band = Add<UICanvas>(m_uiAnchor, {.height = Between(0.35, 0.4) * ParentHeight,
                                            .align = {.y = 0.675},
                                            .offset = {0, isLeague ? -0.3 : 0, OwnHeight}});
    AddBadge(band, kind, number);
    AddTitle(band, kind, number);
    m_header = Add<UICanvas>(m_uiAnchor, {.width = 0.8 * ParentWidth,
                                          .height = Between(0.2, 0.22) * ParentHeight,
                                          .offset = {0, kHeader, ScreenShortest},
                                          .depth = -6});
    constexpr const char* kHeaders[] = {"Rank up!", "league_up", "saga_region_up_rewards_header"};
    New<UICTextFitted>(m_header, I18n::Translate(kHeaders[static_cast<size_t>(kind)]),
                       BMUIConfig::GetRankUpHeaderFontData());
    if (!isLeague) AddPrizes(PrizesOf(kind, number));
    Update();
    m_header->Hide();
    for (const Handle<UICanvas>& prize : m_prizes)
        prize->Hide();
    TweenIn({this, [this, kind, number] { Celebrate(kind, number); }});
}

void UIRankUpRewards::AddBadge(UIComponent* band, RankUpKind kind, int number) {
    m_badgePlace = Add<UICanvas>(
        band, {.width = 1 * OwnHeight, .height = Between(0.7, 0.8) * ParentHeight, .depth = -4});
    if (kind == RankUpKind::League) {
        m_badge = New<UICLeagueShieldIcon>(m_badgePlace, number);
        return;
    }
    if (kind == RankUpKind::Region) {
        m_badge = New<UICSagaCrestIcon>(m_badgePlace, number);
        return;
    }
    m_badge = New<UICRankShieldIcon>(m_badgePlace, number);
    New<UICTextFitted>(m_badge->m_rankTextCanvas, IntText(number),
                       BMUIConfig::GetRankUpShieldNumberFontData());
}

void UIRankUpRewards::AddTitle(UIComponent* band, RankUpKind kind, int number) {
    const std::string title =
        kind == RankUpKind::Region ? I18n::Translate(IntText(number) + "region_name")
        : kind == RankUpKind::League
            ? I18n::Translate(
                  "league_title",
                  {I18n::Translate(RankLadders::GetLeagueIdForLeagueNumber(number, false) + "_league")})
            : I18n::Translate(IntText(number) + "_rank_name");
    auto* plate = Add<UICanvas>(band, {.width = 2.5 * ParentHeight,
                                       .height = 0.4 * ParentHeight,
                                       .align = {.y = 0},
                                       .offset = {0, -0.375, OwnHeight},
                                       .depth = -3});
    New<ThreePieceHorizontalSprite>(plate, StripPictures::Of("rank_progression_rank_header", DrawnEnd::Right))
        ->SetFilter(RankLadders::GetRankColors(number)->headerColor);
    Add<UICTextFitted>(plate, {.width = 0.8 * ParentWidth, .height = 0.6 * ParentHeight, .depth = -5}, title,
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

// --- What comes with a rank

std::vector<UIRankUpRewards::Prize> UIRankUpRewards::PrizesOf(RankUpKind kind, int number) const {
    std::vector<Prize> prizes;
    const bool isRank = kind == RankUpKind::Rank;
    const RankThresholdDataObject* start = isRank ? RankLadders::GetRankThreshold(number) : nullptr;
    const Data::GachaConfigDataObject* chest = start ? Definitions::GetGacha(start->reward) : nullptr;
    const Ref<BmState> screen = ScreenOf(*this);
    const int place = isRank ? RankLadders::s_ranks.StartOf(number) : -1;
    // Who loses a rank and wins it back has its prize already.
    const bool isHad =
        screen && place >= 0 &&
        Ladder::IsClaimed(RankLadders::s_ranks[place], screen->m_playerData->claimedRankRewards);
    if (chest && !chest->spriteAssetName.empty())
        prizes.push_back({.name = "Rank Prize", .picture = chest->spriteAssetName, .isHad = isHad});
    const auto zoom = [](int of) { return BrindlemarkLevel::TranslateRankToZoomLevelMpl(of); };
    if (zoom(number) != zoom(number - 1)) prizes.push_back({"Field Size Up", "rankup_fieldsize", ""});
    Ref<Data::PlayerData> player = New<Data::PlayerData>();
    player->rank = number;
    player->saga = New<Data::SagaProgress>();
    player->saga->region = number;
    const int power = isRank ? Economy::ArmySizeIncrease(*player) : Economy::SagaArmySizeIncrease(*player);
    if (power != 0) prizes.push_back({"Army Power Up", "rankup_armypower", "+" + IntText(power)});
    if (!isRank) return prizes;
    prizes.push_back({"New Items Available", "rankup_newitems", ""});
    struct Tab {
        GameMode mode;
        const char *name, *icon;
    };
    for (const auto& [mode, name, icon] : {Tab{GameMode::SAGA, "Saga", "side_tab_icon_sagamap_on"},
                                           {GameMode::SKIRMISH, "Event", "side_tab_icon_event_skirmish_on"},
                                           {GameMode::PVE, "raid_tab", "side_tab_icon_event_on"}})
        if (ModeRow::Of(mode).firstRank() == number)
            prizes.push_back({.name = name, .picture = icon, .size = 1.35});
    return prizes;
}

void UIRankUpRewards::AddPrizes(const std::vector<Prize>& prizes) {
    constexpr double kWidth = 0.25, kHeight = 0.185;
    for (size_t i = 0; i < prizes.size(); ++i) {
        const Prize& prize = prizes[i];
        const double x = static_cast<double>(i) - 0.5 * static_cast<double>(prizes.size() - 1);
        auto* place = Add<UICanvas>(m_uiAnchor, {.width = kWidth * ScreenShortest,
                                                 .height = kHeight * ScreenShortest,
                                                 .offset = {x * kWidth, kPrizes, ScreenShortest},
                                                 .depth = -2});
        auto* picture = Add<UICSpriteFitted>(place,
                                             {.height = 0.68 * prize.size * ParentHeight,
                                              .align = {.y = 1},
                                              .offset = {0, 0.34 * (prize.size - 1), ParentHeight}},
                                             SpriteS::GetFrame(prize.picture));
        if (prize.isHad) {
            ShowAs(picture, PictureLook::Grey);
            Add<UICSpriteFitted>(
                picture,
                {.width = 0.4 * ParentHeight, .height = 0.4 * ParentHeight, .align = {1, 0}, .depth = -3},
                SpriteS::GetFrame("selected_mark"));
        }
        Add<UICTextFitted>(
            place,
            {.width = 0.84 * ParentWidth, .height = 0.24 * ParentHeight, .align = {.y = 0}, .depth = -2},
            I18n::Translate(prize.name), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        if (!prize.amount.empty())
            Add<UICTextFitted>(
                place,
                {.width = 0.3 * ParentWidth, .height = 0.3 * ParentHeight, .align = {1, 0.6}, .depth = -3},
                prize.amount, BMUIConfig::GetMmrGainFontData());
        m_prizes.emplace_back(place);
    }
}

// --- The celebration

/// What shines most on a badge. Further ones shine white.
static UIColor GlintOf(RankUpKind kind, int number) {
    static constexpr const char* kBadges[] = {"8097A6", "76888C", "8C867E", "838C98", "868E93", "618C71",
                                              "6A8280", "8E886D", "919387", "668477", "A48C6B", "77868E",
                                              "7D8E88", "788786", "846263", "4D7B6B"};
    static constexpr const char* kCrests[] = {"81919C", "735437", "846F5C", "6B6F78", "827975", "3A8455",
                                              "317476", "8E841D", "8C9064", "486357", "846034", "5E7B89",
                                              "2B617B", "69828C", "893E31", "2F8284"};
    const auto& colors = kind == RankUpKind::Region ? kCrests : kBadges;
    const int place = kind == RankUpKind::League ? number : number - 1;
    return place >= 0 && place < std::ssize(colors) ? UIColor(colors[place]) : UIColor();
}

void UIRankUpRewards::Celebrate(RankUpKind kind, int number) {
    constexpr double kFirstPrize = 1.4;
    const float height = m_badgePlace->GetActualHeight();
    const Vector3 place = m_badgePlace->m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(m_badgePlace->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut,
                              Vector3(0.5f, 0.5f, 1), Vector3(1.4f, 1.4f, 1), 0.5f, 0, true);
    const Vector3 up = place + Vector3(0, 0.15f * height, 0);
    TweenC* rise = TweenS::AddTransformTween(m_badgePlace->m_TC, TweenedProperty::Position,
                                             TweenStyle::QuadInOut, place, up, 0.5f, 0, true);
    TweenS::AddTweenEndEventListener(
        rise, {this, [this, up, height] {
                   SwingForEver(TweenS::AddTransformTween(
                       m_badgePlace->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut, up,
                       up + Vector3(0, 0.1f * height, 0), 0.9f, 0.1f, false));
               }});

    m_header->Show();
    m_header->Appear({.seconds = 0.25f});
    m_header->ScaleTo({.from = 0.1f, .seconds = 0.5f, .style = TweenStyle::ElasticOut});
    SoundManager::PlayUISound("/RankUp");

    auto* burst = Add<UICRarityGlow>(m_badgePlace, {.depth = 3}, "RankUp",
                                     UIManager::ScaleValueByAspectRatio(0.55f, 0.6f));
    burst->SetRayColor(UIColor(RankLadders::GetRankColors(number)->headerColor));
    burst->Update();
    burst->CreateParticles();
    Glints::Add(m_badge, m_badge, Glints::NewBadge(GlintOf(kind, number)), 1.25f);

    m_screenHitListener = {this, &UIRankUpRewards::Advance};
    AwaitPrize(kFirstPrize);
}

void UIRankUpRewards::AwaitPrize(double seconds) {
    if (m_shown < m_prizes.size())
        m_next = TimerS::CallLater(m_entity, "next prize", seconds, {this, &UIRankUpRewards::Advance});
}

void UIRankUpRewards::Advance() {
    constexpr double kNextPrize = 0.4;
    if (!m_screenHitListener) return;  // it hasn't begun
    if (m_next) TimerS::RemoveComponent(m_next);
    if (ShowNextPrize()) return AwaitPrize(kNextPrize);
    m_screenHitListener = nullptr;
    SoundManager::PlayUISound("/TransitionWhoosh");
    if (const auto seen = std::exchange(m_seen, nullptr)) seen();
}

bool UIRankUpRewards::ShowNextPrize() {
    if (m_shown == m_prizes.size()) return false;
    UICanvas* prize = m_prizes[m_shown++];
    prize->Show();
    prize->Appear({.seconds = 0.1f});
    prize->ScaleTo({.from = 1.5f, .seconds = 0.4f, .style = TweenStyle::ElasticOut});
    SoundManager::PlayUISound("/RankItemAppear");
    return true;
}

}  // namespace Brindlemark
