#include "meta/home/HomeView.h"

#include "battle/units/UnitDatabase.h"
#include "common/Actions.h"
#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Commanders.h"
#include "data/News.h"
#include "data/Player.h"
#include "meta/chat/ClanButton.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatOverlay.h"
#include "meta/clans/ClanState.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/home/LobbyBanner.h"
#include "meta/home/ModeMap.h"
#include "meta/home/OptionsMenu.h"
#include "meta/home/ShopButton.h"
#include "meta/progression/RankButton.h"
#include "meta/quests/QuestPopup.h"
#include "meta/raids/RaidKind.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/Screen.h"
#include "ui/widgets/UIRig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

namespace {

// In shares of the screen's shortest side.

float Small() {
    return UIManager::ScaleValueByAspectRatio(0.075f, 0.09f);
}
float FightHeight() {
    return 1.5f * Small();
}
float Gap() {
    return UIManager::ScaleValueByAspectRatio(0.01f, 0.0125f);
}

constexpr double kFightWidth = 2.7;  // in heights

UIPlace LowerRight(double width, double x, double y) {
    return {.width = width * OwnHeight,
            .height = FightHeight() * ScreenShortest,
            .align = {1, 0},
            .offset = {-UIManager::DefaultXOffSet() - x, UIManager::DefaultYOffSet() + y, ScreenShortest},
            .depth = -20,
            .touchArea = 1};
}

/// At the upper right, below the resources.
template <int INDEX>
UIPlace InColumn() {
    const double down = BMUIConfig::ResourcesBarHeight + 0.03 + INDEX * 1.18 * Small();
    return {.width = 1 * OwnHeight,
            .height = Small() * ScreenShortest,
            .align = {1, 1},
            .offset = {-UIManager::DefaultXOffSet(), -down, ScreenShortest},
            .depth = -20,
            .touchArea = 1};
}

Vector2 ToRight() {
    return {0.9f, 0};
}

/// An icon, and what it means.
UICButton* MakeLarge(UIComponent* view, const char* action, const char* icon, const char* label,
                     ButtonColorScheme colors) {
    auto* button = New<UICButton>(view, action);
    UIButtonDrawer::DrawButton(button, colors);
    Add<UICSpriteFitted>(button,
                         {.width = 0.75 * ParentHeight,
                          .height = 0.75 * ParentHeight,
                          .align = {.x = 0},
                          .offset = {0.12, 0, ParentHeight},
                          .depth = -2},
                         SpriteS::GetFrame(icon));
    auto* text = Add<UICanvas>(button, {.margins = {0.9, 0.15, 0.15, 0.15, OwnHeight}, .depth = -3});
    New<UICTextFitted>(text, I18n::Translate(label), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    return button;
}

/// Who is shown around for the first time sees no more than what leads on.
bool KnowsHome() {
    return !GameManager::m_ftueManager->NextFtueStepIsOneOfThese(
        {FtueSteps::shopIntro, FtueSteps::lobbyIntro});
}
bool MayFight(const LobbyBaseState&) {
    return !GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::shopIntro);
}
bool MayLookAround(const LobbyBaseState&) {
    return KnowsHome();
}

/// It tells of raids that have begun or ended, which only the map leads to.
UICButton* MakeModesButton(UIComponent* view, LobbyBaseState* lobby) {
    UICButton* button =
        MakeLarge(view, Actions::ACTION_GAMEMODE, "gamemode_icon", "game_modes", ButtonColorScheme::Toffee);
    NotificationPackage news;
    for (const GameMode raid : {GameMode::PVE, GameMode::GRB}) {
        const NotificationPackage own = RaidKind::Of(raid).News(*lobby->m_playerData);
        news.news += own.news;
        news.rewards += own.rewards;
    }
    if (news.TotalNotificationCount() > 0)
        // Above the label's last letter.
        Add<UICNotificationSingle>(button, {.align = {1, 1}, .offset = {0.2, 0.35, OwnHeight}, .depth = -8},
                                   news.GetNotificationType(), news.TotalNotificationCount());
    return button;
}

constexpr EdgeButton kButtons[] = {
    {.control = LobbyControl::Fight,
     .action = Actions::ACTION_BATTLE,
     .place = [] { return LowerRight(kFightWidth, 0, 0); },
     .wayOut = &ToRight,
     .mayCome = &MayFight,
     .make =
         [](UIComponent* view, LobbyBaseState*) {
             return MakeLarge(view, Actions::ACTION_BATTLE, "side_tab_icon_battle_on", "Fight",
                              ButtonColorScheme::Orange);
         },
     .name = "fight"},
    {.control = LobbyControl::Modes,
     .action = Actions::ACTION_GAMEMODE,
     .place = [] { return LowerRight(2.3, kFightWidth * FightHeight() + Gap(), 0); },
     .wayOut = &ToRight,
     .mayCome = [](const LobbyBaseState& lobby) { return lobby.m_playerData->rank > 1 && KnowsHome(); },
     .make = &MakeModesButton,
     .name = "gamemode"},
    {.control = LobbyControl::SeasonPath,
     .action = Actions::ENTER_SEASON_PATH_STATE,
     .place = [] { return LowerRight(1, 0, FightHeight() + Gap()); },
     .wayOut = &ToRight,
     .mayCome = &MayLookAround,
     .make = &MakeSeasonPathButton,
     .name = "season_path"},
    {.control = LobbyControl::Options,
     .place = &InColumn<0>,
     .wayOut = &ToRight,
     .make = &MakeEdgeButton<UIOptionsButton>,
     .name = "hamburger_menu"},
    {.control = LobbyControl::Clan,
     .action = ClanState::ACTION_OPEN,
     .place = &InColumn<1>,
     .wayOut = &ToRight,
     .mayCome = &MayLookAround,
     .make = &MakeEdgeButton<UIClanButton>,
     .name = "clan"},
    {.control = LobbyControl::Quests,
     .action = UIQuestPopupButton::ACTION_OPEN,
     .place = &InColumn<2>,
     .wayOut = &ToRight,
     .mayCome = &MayLookAround,
     .make = &MakeEdgeButton<UIQuestPopupButton>,
     .name = "quest"},
    {.control = LobbyControl::Shop,
     .action = Actions::ENTER_SHOP_STATE,
     .place = &InColumn<3>,
     .wayOut = &ToRight,
     .make = &MakeEdgeButton<UIShopButton>,
     .name = "store"},
    {.control = LobbyControl::Rank,
     .action = UICRankProgressionButton::ACTION_ENTER_RANK_OVERVIEW,
     .place = &PlaceOfRank,
     .wayOut = [] { return Vector2(0, 0.36f); },
     .make = &MakeEdgeButton<UICRankProgressionButton>,
     .name = "trophy_progression"},
};

void ExplainCommanders(ChinaLobbyState* lobby) {
    auto* popup =
        New<UIFramedPopup>(lobby, PopupSize::PURCHASE, I18n::Translate("commander_info_popup_header"));
    popup->AddPicture("commander_info_popup_image");
    popup->AddText(I18n::Translate("commander_info_popup_content"));
    popup->AddButton(I18n::Translate("Ok"), {popup, &UIFramedPopup::Close});
    popup->Open();
}

}  // namespace

void UIHome::Construct(ChinaLobbyState* lobby) {
    constexpr int kCells = 2;
    UIWholeScreen::Construct(lobby, "Home");
    m_lobby = lobby;
    m_world = AddWorld(this, "home_background");
    ShowCommander();
    m_components = New<UIMenuComponents>(this, *lobby);
    m_components->CreatePlayerBanner(GameMode::PVP, false, true, true);
    m_components->CreateResourceBar(kCells, 0);
    if (KnowsHome()) AddBanners();
    m_buttons = New<EdgeButtons>(this, lobby, kButtons);
    AddChat();
    Update();
    m_buttons->Ready();
}

/// In the sky beside the column of buttons: on the left it would cover the banners.
void UIHome::AddChat() {
    const float beside = UIManager::DefaultXOffSet() + Small() + 0.06f;
    // Between the resources and the commander's face.
    const double top = BMUIConfig::ResourcesBarHeight + 0.01,
                 bottom = UIManager::ScaleValueByAspectRatio(0.3f, 0.25f);
    Add<ClanChatOverlay>(this,
                         {.width = 0.35 * ParentWidth,
                          .height = (bottom - top) * ScreenShortest,
                          .align = {1, 1},
                          .offset = {-beside, -top, ScreenShortest},
                          .depth = -50},
                         m_lobby->m_clanChat);
}

void UIHome::SlideIn() {
    m_buttons->Show({}, "home_screen");
    m_shownLesson = GameManager::m_ftueManager->m_nextFtueStep;
}

/// Another commander may have been chosen on a screen that lay over this one, and each day has its banners.
void UIHome::Step() {
    UIWholeScreen::Step();
    // What a lesson has hidden comes as soon as it has ended.
    if (m_shownLesson && m_shownLesson != GameManager::m_ftueManager->m_nextFtueStep) SlideIn();
    if (m_banners ? m_lobby->m_playerData->uiLobbyItems != m_shownBanners : KnowsHome()) {
        const Handle<UICanvas> before = m_banners;
        AddBanners();
        m_banners->Update();
        if (before) before->DestroyNow();  // only now, so that pictures that stay needn't be loaded again
    }
    if (Figure() == m_shownFigure) return;
    ShowCommander();
    m_world->Update();
}

// --- The commander

std::optional<std::string> UIHome::Figure() const {
    const Data::PlayerData& player = *m_lobby->m_playerData;
    if (player.rank < Data::CommanderUnlockRankConfig::RankOf(player.commanderUnlockRankConfig)) return {};
    for (const Ref<CommanderSlotConfig>& commander : player.resources->commanders) {
        const Artifacts::CommanderMetaData* data =
            commander->active ? UnitDatabase::GetCommanderMetaData(commander->commanderId) : nullptr;
        if (data) return data->asset;
    }
    return "";
}

void UIHome::ShowCommander() {
    constexpr double kOnStage = 0.2;
    if (m_commander) m_commander->DestroyNow();
    m_shownFigure = Figure();
    m_commander = Add<UICButton>(m_world.Get(), {.width = 0.52 * ParentHeight,
                                                 .height = 1 * OwnWidth,
                                                 .margins = 0,
                                                 .align = {0.5, 0},
                                                 .offset = {0, kOnStage, ParentHeight},
                                                 .depth = -5});
    m_commander->RemoveDrawHandler();
    m_commander->SetAnalyticsParams("click", "home_screen", "commander", "button");
    if (m_shownFigure)
        m_commander->SetHitAction(
            {m_lobby, [lobby = m_lobby.Get()] { lobby->CallAction(Actions::ACTION_COMMANDAR_STATE); }});
    else
        m_commander->SetHitAction({m_lobby, [lobby = m_lobby.Get()] { ExplainCommanders(lobby); }});
    if (m_shownFigure && !m_shownFigure->empty()) {
        m_commander->m_touchTweeningComponent = Add<UIBundleSpline>(
            m_commander.Get(), {.offset = {0, -0.26, OwnHeight}, .depth = -2}, *m_shownFigure, "", "Idle");
        return;
    }
    Add<Corbeline::UICBundledFittedTexture>(m_commander.Get(),
                                            {.height = 0.9 * ParentHeight, .align = {.y = 0}, .depth = -2},
                                            "commander_silhouette");
    const double size = 0.2;
    // On the chest, so that the face can be seen.
    Add<UICSpriteFitted>(m_commander.Get(),
                         {.width = size * ParentWidth,
                          .height = size * ParentWidth,
                          .offset = {0, -0.13, ParentHeight},
                          .depth = -4},
                         SpriteS::GetFrame(m_shownFigure ? "skill_available_plus_big" : "lock"));
    const std::string text = m_shownFigure ? I18n::Translate("pick_your_commander")
                                           : I18n::Translate("unlocks_at_rank") + " " +
                                                 IntText(Data::CommanderUnlockRankConfig::RankOf(
                                                     m_lobby->m_playerData->commanderUnlockRankConfig));
    // On tablets above the bubbles of lessons, which hide it on wider screens.
    auto* line = Add<UICanvas>(m_commander.Get(), {.width = 0.9 * ParentWidth,
                                                   .height = 0.1 * ParentHeight,
                                                   .align = {.y = 0},
                                                   .offset = {0, Between(0.18, 0.1, 0.1), ParentHeight},
                                                   .depth = -4});
    New<UITextGround>(line);
    New<UICTextFitted>(line, text, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

// --- The banners

/// Those for everybody stand above the one that is the player's own.
void UIHome::AddBanners() {
    constexpr size_t kForAll = 3;
    constexpr int kOwn = 4;  // the number in the analytics
    const auto& items = m_shownBanners = m_lobby->m_playerData->uiLobbyItems;
    const float down = UIManager::ScaleValueByAspectRatio(0.25f, 0.24f);
    m_banners = Add<UICanvas>(this, {.width = Between(0.32, 0.28) * ScreenWidth,
                                     .height = 0.6 * ScreenHeight,
                                     .align = {0, 1},
                                     .offset = {UIManager::DefaultXOffSet(), -down, ScreenShortest},
                                     .depth = -10});
    auto* list = Add<UIVerticalList>(m_banners.Get(), {.width = 1 * ParentWidth, .align = {.y = 1}});
    list->SetSpacing(0.015f, ScreenShortest);
    const auto addHeader = [list](const char* key) {
        auto* line = Add<UICanvas>(list, {.height = 0.045 * ScreenShortest});
        auto* text = New<UICTextFitted>(line, I18n::Translate(key),
                                        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        text->SetTextAlign(Align::Left);
    };
    bool hasHeader = false;
    for (size_t i = 0; i < std::min(items.size(), kForAll); ++i) {
        if (items[i]->section != "1") continue;
        if (!std::exchange(hasHeader, true)) addHeader("CheckItOut");
        New<UILobbyScreenOfferBanner>(list, m_lobby, items[i], static_cast<int>(i) + 1);
    }
    const auto own = std::ranges::find(items, "2", [](const auto& item) { return item->section; });
    if (own == items.end()) return;
    addHeader("OnlyForYou");
    New<UILobbyScreenOfferBanner>(list, m_lobby, *own, kOwn);
}

}  // namespace Brindlemark
