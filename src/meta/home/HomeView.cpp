#include "meta/home/HomeView.h"

#include "content/I18n.h"
#include "data/Player.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/RankButton.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/quests/QuestPopup.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton;

namespace {

// In shares of the screen's shortest side.

float Small() {
    return UIManager::ScaleValueByAspectRatio(0.07f, 0.09f);
}
float FightHeight() {
    return 1.47f * Small();
}
float Gap() {
    return UIManager::ScaleValueByAspectRatio(0.01f, 0.0125f);
}

UIPlace LowerRight(double width, double x, double y) {
    return {.width = width * OwnHeight,
            .height = FightHeight() * ScreenShortest,
            .align = {1, 0},
            .offset = {-UIManager::DefaultXOffSet() - x, UIManager::DefaultYOffSet() + y, ScreenShortest},
            .depth = -20,
            .touchArea = 1};
}

constexpr double kFightWidth = 2.6;

template <int INDEX>
UIPlace InColumn() {
    return {.width = 1 * OwnHeight,
            .height = Small() * ScreenShortest,
            .align = {1, 1},
            .offset = {-UIManager::DefaultXOffSet(), -0.08 - INDEX * 1.2 * Small(), ScreenShortest},
            .depth = -20,
            .touchArea = 1};
}

Vector2 ToRight() {
    return {0.9f, 0};
}

UICButton* MakeLabelled(UIComponent* view, const char* action, const char* label, ButtonColorScheme colors) {
    auto* button = New<UICButton>(view, action);
    UIButtonDrawer::DrawButton(button, colors);
    Add<Corbeline::UICTextFitted>(
        button, {.width = 0.85 * ParentWidth, .height = 0.6 * ParentHeight, .depth = -3},
        I18n::Translate(label), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    return button;
}

constexpr EdgeButton kButtons[] = {
    {LobbyControl::Fight, nullptr, "ACTION_BATTLE", "", [] { return LowerRight(kFightWidth, 0, 0); },
     &ToRight, nullptr,
     [](UIComponent* view, LobbyBaseState*) {
         return MakeLabelled(view, "ACTION_BATTLE", "Fight", ButtonColorScheme::Orange);
     }},
    {LobbyControl::Modes, nullptr, "ACTION_GAMEMODE", "",
     [] { return LowerRight(2, kFightWidth * FightHeight() + Gap(), 0); }, &ToRight,
     [](const LobbyBaseState& lobby) { return lobby.m_playerData->rank > 1; },
     [](UIComponent* view, LobbyBaseState*) {
         return MakeLabelled(view, "ACTION_GAMEMODE", "game_modes", ButtonColorScheme::Toffee);
     }},
    {LobbyControl::SeasonPath, nullptr, "ENTER_SEASON_PATH_STATE", "",
     [] { return LowerRight(1, 0, FightHeight() + Gap()); }, &ToRight, nullptr,
     [](UIComponent* view, LobbyBaseState* lobby) -> UICButton* {
         return New<UISeasonPathButton>(view, lobby->m_playerData, lobby->m_inventory->m_bonusRp,
                                        "ENTER_SEASON_PATH_STATE");
     }},
    {LobbyControl::Settings, nullptr, "ACTION_SETTINGS", "icon_settings", &InColumn<0>, &ToRight},
    {LobbyControl::Clan, nullptr, "ACTION_ENTER_CLAN_STATE", "clan_banner_empty", &InColumn<1>, &ToRight},
    {LobbyControl::Quests, nullptr, UIQuestPopupButton::ACTION_OPEN, "", &InColumn<2>, &ToRight, nullptr,
     [](UIComponent* view, LobbyBaseState* lobby) -> UICButton* {
         return New<UIQuestPopupButton>(view, lobby);
     }},
    {LobbyControl::Shop, nullptr, "ENTER_SHOP_STATE", "side_tab_icon_shop_on", &InColumn<3>, &ToRight},
    {LobbyControl::Rank, nullptr, UICRankProgressionButton::ACTION_ENTER_RANK_OVERVIEW, "",
     [] {
         return UIPlace{.width = Between(0.07, 0.095) * ScreenAverage,
                        .height = 1.5 * OwnWidth,
                        .align = {0, 1},
                        .offset = {0.026 * ScreenAverage, -0.011 * ScreenAverage},
                        .depth = -20};
     },
     [] { return Vector2(0, 0.36f); }, nullptr,
     [](UIComponent* view, LobbyBaseState* lobby) -> UICButton* {
         return New<UICRankProgressionButton>(view, lobby);
     }},
};

}  // namespace

void UIHome::Construct(ChinaLobbyState* lobby) {
    UIWholeScreen::Construct(lobby, "Home");
    m_ground->SetDrawHandler(UIDrawHandlers::Filled(VerticalGradient{"5d90b8", "2a5f4e"}));
    m_components = New<UIMenuComponents>(this, *lobby);
    m_components->CreatePlayerBanner(GameMode::PVP, false, true);
    m_components->CreateResourceBar();
    m_buttons = New<EdgeButtons>(this, lobby, kButtons);
    Update();
    m_buttons->Ready();
}

void UIHome::Unlink() {
    UIWholeScreen::Unlink();
    m_buttons = nullptr;
}

void UIHome::SlideIn() {
    m_buttons->Show({});
}

}  // namespace Brindlemark
