#include "meta/progression/SeasonOverview.h"

#include <algorithm>
#include <cmath>

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/QuestEvents.h"
#include "meta/progression/Corner.h"
#include "meta/progression/SeasonBar.h"
#include "meta/shop/SeasonPassOffer.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/SeasonTimer.h"
#include "meta/widgets/UIEraBanner.h"
#include "net/Requests.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Covers.h"
#include "ui/widgets/UIBackgroundShadow.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

namespace {

/// The era whose banner has the right form.
constexpr int kEra = 4;

/// Side by side from the middle over the whole width. Sizes are heights of the screen.
void AddFrieze(UIComponent* wall, const char* picture, double width, double height, double align, double up) {
    const double screen = static_cast<double>(UIManager::ScreenWidth) / UIManager::ScreenHeight;
    const int half = static_cast<int>(std::ceil((screen / width - 1) / 2));
    for (int i = -half; i <= half; ++i)
        Add<UICBundledFittedTexture>(wall,
                                     {.width = width * ScreenHeight,
                                      .height = height * ScreenHeight,
                                      .align = {.y = align},
                                      .offset = {i * width, up, ScreenHeight},
                                      .depth = -0.5f},
                                     picture);
}

}  // namespace

// --- The state

void MenuSeasonOverviewState::Construct(const IBmState& shared) {
    BmState::Construct(shared);
    SetAction(Actions::BACK, {this, [this] { Leave(); }});
    SetAction(QuestEvents::ACTION_OPEN, {this, &MenuSeasonOverviewState::OpenQuests});
}

void MenuSeasonOverviewState::Enter() {
    BmState::Enter();
    m_seasonOverview =
        New<UISeasonOverview>(this, UISeasonOverview::Claim(this, &MenuSeasonOverviewState::ClaimReward),
                              Delegate<void()>(this, [this] { Leave(&ShowSeasonPassInShop); }),
                              Delegate<void()>(this, [this] { Leave(); }));
}

void MenuSeasonOverviewState::Exit() {
    BmState::Exit();
    m_seasonOverview->Destroy();
}

/// The server's answers bring new records, after a purchase for example.
void MenuSeasonOverviewState::StateDataUpdated() {
    if (m_seasonOverview) m_seasonOverview->ShowPath();
}

void MenuSeasonOverviewState::Leave(const Delegate<void()>& then) {
    SoundManager::PlayUISound("/UIButtonClose");
    const auto leave = [this, machine = m_stateMachine, beneath = m_parentState, then] {
        if (machine->GetCurrentState() == this) machine->ClearState();
        FlyingResourcesManager::SendKeptGains(dynamic_cast<BmState&>(*beneath));
        if (then) then();
    };
    New<UIScreenFader>(m_parentState)->FadeOutAndIn({this, leave});
}

/// Those that this screen was opened from are there already.
void MenuSeasonOverviewState::OpenQuests() {
    Leave({nullptr, [] {
               if (auto* lobby = Lobby::Current()) lobby->CallAction(QuestEvents::ACTION_OPEN);
           }});
}

void MenuSeasonOverviewState::ClaimReward(int step, UICButton* button) {
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::GrayScale, ButtonBevelSize::Small);
    button->DisableTouchAreas();
    button->Update();
    const Ref<Data::PlayerData> player = m_playerData;
    const auto taken = [player](HttpC* c) {
        const auto* answer = AnswerOf<Data::ClaimedPlayerGachaData>(c);
        if (answer && answer->player) {
            player->claimedSeasonPathRewards = answer->player->claimedSeasonPathRewards;
            player->seasonData = answer->player->seasonData;
        }
        EventS::SendEventImmidiately(SEASON_OVERVIEW_EVENT_SOURCE, SEASON_PATH_REWARD_CLAIMED_EVENT, {});
    };
    Data::ClaimSeasonRewardDataObject::Send(
        step, ClaimReveal(this, {.taken = {player, taken},
                                 .then = {this, [this, step] { RewardsSeen(step); }},
                                 .refused = {this, [this] { m_seasonOverview->ShowPath(); }},
                                 .keepsGains = true,
                                 .sound = "/UIButtonGeneral"}));
}

void MenuSeasonOverviewState::RewardsSeen(int step) {
    m_seasonOverview->ShowPath();
    if (std::ranges::count(GameConfig::m_seasonPassPopupConfig->seasonPassPopupSteps, step) > 0)
        OfferSeasonPass(this, {this, [this] { Leave(&ShowSeasonPassInShop); }});
}

// --- The view

void UISeasonOverview::Construct(MenuSeasonOverviewState* state, Claim claim, Delegate<void()> getPass,
                                 Delegate<void()> close) {
    UIWholeScreen::Construct(state, "Season overview");
    m_owner = state;
    m_claim = std::move(claim);
    m_getPass = std::move(getPass);
    Pave(BMUIConfig::GetEraSpecificSeasonOverviewBackgroundColors(kEra));
    AddHeader();

    auto* block =
        Add<UICanvas>(this, {.height = Between(0.625, 0.645, 0.73) * ScreenHeight, .align = {.y = 0}});
    block->SetDrawHandler(UIDrawHandlers::Filled(VerticalGradient{"#00000060", "#00000080"}));
    Frame* torn = SpriteS::GetFrame("ripped_side");
    // Without the row of pixels at which it meets the block.
    torn->y += 1;
    torn->height -= 1;
    Add<UIFittedSprite>(block, {.align = {.y = 1}, .offset = {0, 1, OwnHeight}}, torn)->SetFilter("00000080");
    AddFrieze(block, "season_garland", 0.32, 0.14, 1, 0.045);
    AddFrieze(block, "season_ledge", 0.32, 0.12, 0, 0);
    auto* banner = New<UIEraBanner>(block, BMUIConfig::GetEraBackgroundBanner(kEra));
    banner->StandOpen();
    banner->Place({.align = {.y = Between(0.6, 0.575, 0.52)}, .offset = {0, 0, ParentHeight}});
    m_banner = banner;
    AddButtons(close);
    ShowPath();
}

void UISeasonOverview::ShowPath() {
    using Path = UICSeasonProgressBarWithThresholds;
    const Data::PlayerData& player = *m_owner->m_playerData;
    Path::Start start{
        .points = player.rankPoints,
        .bonusPoints = player.resources->bonusRP,
        .claim = m_claim,
        .revealsPass = std::exchange(*GameManager::m_firstTimeInSeasonOverviewAfterSeasonPassPurchase, false),
        .scrolledTo = m_path ? m_path->ScrollPosition() : 0,
        .getPass = m_getPass};
    const bool isFirst = !m_path;
    if (m_path) m_path->DestroyNow();
    m_path = New<Path>(m_banner, &player, start, Path::Size{{0.87, 0.825, 0.77}, {0.35, 0.35, 0.35}});
    m_path->AdjustMarginsForNotch(0.05f);
    Update();
    m_path->TweenSeasonPassButtonIn(isFirst ? 1 : 0);
}

void UISeasonOverview::AddHeader() {
    auto* header = Add<UICanvas>(this, {.height = Between(0.17, 0.17, 0.175) * ScreenHeight,
                                        .align = {.y = Between(0.9, 0.925, 0.95)}});
    auto* banner = Add<UICanvas>(header, {.width = 7 * OwnHeight,
                                          .height = Between(0.85, 0.95) * ParentHeight,
                                          .offset = {0, 0.06, ParentHeight}});
    AddEraName(banner);
    m_season = Add<UICanvas>(banner, {.height = 0.27 * ParentHeight, .align = {.y = 0}, .depth = -5});
    ShowSeason();
}

/// As soon as its countdown says so.
static bool IsSeasonOver() {
    return GameConfig::m_seasonConfig->SecondsLeftToSeasonEnd() < 0;
}

void UISeasonOverview::ShowSeason() {
    m_isOver = IsSeasonOver();
    m_season->DestroyChildren();
    // What stands before the clock is longer than the time behind it, but not than that the season has ended.
    m_season->SetOffset(m_isOver ? -0.7f : 0.6f, -0.3f, ParentHeight);
    Add<UITextGround>(m_season.Get(), {.width = 0.75 * ParentWidth,
                                       .height = 1.3 * ParentHeight,
                                       .offset = {m_isOver ? 0.1 : -0.085, 0, ParentWidth},
                                       .depth = 1});
    AddSeasonRow(m_season, SeasonName() + (m_isOver ? "" : "  -  " + I18n::Translate("ends_in_timer_text")));
}

void UISeasonOverview::Step() {
    UIWholeScreen::Step();
    if (m_isOver == IsSeasonOver()) return;
    ShowSeason();
    ShowPath();  // which sells no pass any more
}

void UISeasonOverview::AddButtons(const Delegate<void()>& close) {
    const UIShare size = Between(0.075, 0.09), fromSide = Between(0.0375, 0.035);
    UIButtonDrawer::CreateExitButton(Add<UICanvas>(this, UpperCorner(1, size, fromSide)), close);
    if (!GameManager::m_ftueManager->IsFirstFtueCompleted()) return;
    if (Lobby* lobby = Lobby::Current())
        New<UIBackgroundShadow>(lobby->AddQuestsButton(this, UpperCorner(0, size, fromSide), m_owner), 1.15f);
}

}  // namespace Brindlemark
