#include "meta/lobby/LobbyEdges.h"

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Player.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "meta/army/ArmyEditButton.h"
#include "meta/army/ArmyEditState.h"
#include "meta/chat/ClanButton.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatOverlay.h"
#include "meta/clans/ClanState.h"
#include "meta/collection/UIElixirResourceButton.h"
#include "meta/home/OptionsMenu.h"
#include "meta/home/ShopButton.h"
#include "meta/lobby/AutoplayButton.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/offers/WebShopInfo.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/RankButton.h"
#include "meta/quests/QuestPopup.h"
#include "meta/saga/WorldMapState.h"
#include "meta/widgets/Badges.h"
#include "ui/materials/UIConfig.h"
#include "ui/materials/UIMaterial.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::ServerTime;

namespace {

// In shares of the screen's shortest side.

float ByRatio(float tablet, float phone) {
    return UIManager::ScaleValueByAspectRatio(tablet, phone);
}
float Notch() {
    return UIManager::HasNotch() ? 0.075f : 0;
}
float Small() {
    return ByRatio(0.07f, 0.09f);
}
float Large() {
    return 1.25f * Small();
}
float FromEdge() {
    return UIManager::XOffSetWithoutNotch();
}
float Gap() {
    return ByRatio(0.01f, 0.0125f);
}

UIPlace LowerLeft(float size, float x, float y) {
    return {.width = size * ScreenShortest,
            .height = size * ScreenShortest,
            .align = {0, 0},
            .offset = {FromEdge() + Notch() + x, FromEdge() + y, ScreenShortest},
            .touchArea = 1};
}

/// Up to three stand in a column over the clans' large button, below the armies' dots.
template <int INDEX>
UIPlace InColumn() {
    const float size = ByRatio(0.07f, 0.074f);
    return LowerLeft(size, (Large() - size) / 2,
                     Large() + static_cast<float>(INDEX) * size + static_cast<float>(INDEX + 1) * Gap());
}

/// In the middle of the column where the tabs stand; from the top or, for the last place, at the bottom.
template <int INDEX, bool IS_LAST = false>
UIPlace InRightColumn() {
    const float size = Small(), room = UIMaterial::TabsMainSideWidth() - size;
    const float down = FromEdge() + static_cast<float>(INDEX) * (size + 2 * Gap());
    return {.width = size * ScreenShortest,
            .height = size * ScreenShortest,
            .align = {1, IS_LAST ? 0 : 1},
            .offset = {-0.48 * room, IS_LAST ? down : -down, ScreenShortest},
            .depth = -50,
            .touchArea = INDEX == 0 && !IS_LAST ? 1.5f : 1};
}

Vector2 ToRight() {
    return {0.32f, 0};
}
Vector2 ToLeft() {
    return {-0.16f - Notch(), 0};
}
Vector2 Down() {
    return {0, -0.18f};
}
Vector2 Up() {
    return {0, 0.36f};
}

bool KnowsMessages(const LobbyBaseState&) {
    return GameManager::m_ftueManager->ShowMessageCenter();
}
/// The very first battle is only watched.
bool HasSeenFirstBattle(const LobbyBaseState&) {
    return GameManager::m_ftueManager->m_nextFtueStep != FtueSteps::massBattle;
}

Corbeline::UICButton* MakeMapButton(UIComponent* view, LobbyBaseState*) {
    UIMaterial* wood = UIConfig::WoodMaterial();
    auto* button = New<Corbeline::UICButton>(view, WorldMapState::ACTION_ENTER, wood);
    button->SetMargins({0.08f, OwnHeight});
    Add<Corbeline::UICSpriteFitted>(
        button,
        {.width = 0.9 * ParentWidth, .height = 0.65 * ParentHeight, .align = {.y = 0.775}, .depth = -1},
        SpriteS::GetFrame("worldmap_icon"));
    Add<Corbeline::UICTextFitted>(button,
                                  {.width = 0.9 * ParentWidth,
                                   .height = 0.35 * ParentHeight,
                                   .align = {.y = 0},
                                   .offset = {0, 0.1, OwnHeight},
                                   .depth = -1},
                                  I18n::Translate("map_text"), wood->GetSubHeaderFontData());
    return button;
}

Corbeline::UICButton* MakeWebShopButton(UIComponent* view, LobbyBaseState* lobby) {
    auto* button = New<Corbeline::UICButton>(view, ACTION_OPEN_WEBSHOP, UIConfig::WoodMaterial());
    button->SetMargins(0);
    button->SetIcon("button_webshop");
    AddWebShopBadge(button, lobby);
    return button;
}

// --- In both tables

constexpr EdgeButton AutoplayAt(UIPlace (*place)()) {
    return {.control = LobbyControl::Autoplay,
            .isShown = &LobbyButtons::showAutospins,
            .place = place,
            .wayOut = &ToRight,
            .mayCome = [](const LobbyBaseState&) { return GameManager::m_ftueManager->AbleToAutoplay(); },
            .make = &MakeEdgeButton<UICAutoplayButton>};
}

template <int EXITS_BELOW>
UIPlace AtRightEdge() {
    return {.width = UIMaterial::TabsMainSideWidth() * ScreenShortest,
            .height = 0.1 * ScreenShortest,
            .align = {1, 0},
            .offset = {0, EXITS_BELOW * (Small() + FromEdge() + 4 * Gap()), ScreenShortest},
            .depth = -117};
}

constexpr EdgeButton kRank{
    .control = LobbyControl::Rank,
    .isShown = &LobbyButtons::showRank,
    .action = UICRankProgressionButton::ACTION_ENTER_RANK_OVERVIEW,
    .place = &PlaceOfRank,
    .wayOut = &Up,
    .mayCome =
        [](const LobbyBaseState&) { return GameManager::m_ftueManager->ShouldShowRankProgressionButton(); },
    .make = &MakeEdgeButton<UICRankProgressionButton>,
    .name = "trophy_progression"};

constexpr EdgeButton kClan{
    .control = LobbyControl::Clan,
    .isShown = &LobbyButtons::showClans,
    .action = ClanState::ACTION_OPEN,
    .place = [] { return LowerLeft(Large(), 0, 0); },
    .wayOut = [] { return Vector2(-0.16f - Notch(), -0.18f); },
    .mayCome = [](const LobbyBaseState& lobby) { return KnowsMessages(lobby) && !lobby.DoOthersFight(); },
    .make = &MakeEdgeButton<UIClanButton>,
    .name = "clan"};

constexpr EdgeButton SeasonPathAt(UIPlace (*place)()) {
    return {
        .control = LobbyControl::SeasonPath,
        .isShown = &LobbyButtons::showSeasonPathButton,
        .action = Actions::ENTER_SEASON_PATH_STATE,
        .place = place,
        .wayOut = &ToLeft,
        .mayCome =
            [](const LobbyBaseState&) {
                return GameManager::m_ftueManager->FtueStepIsNextOrFinished(FtueSteps::seasonIntroduction);
            },
        .make = &MakeSeasonPathButton,
        .name = "season_path"};
}

constexpr EdgeButton kArmyEdit{
    .control = LobbyControl::ArmyEdit,
    .isShown = &LobbyButtons::showArmyEdit,
    .action = Actions::ENTER_ARMY_EDIT_STATE,
    .place =
        [] {
            UIPlace place = LowerLeft(Large(), Large() + Gap(), 0);
            place.width = 2 * OwnHeight;
            return place;
        },
    .wayOut = &Down,
    .mayCome =
        [](const LobbyBaseState&) {
            return GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::firstBattleEnd);
        },
    .make = [](UIComponent* view, LobbyBaseState* lobby) -> Corbeline::UICButton* {
        return New<UIArmyEditButton>(view, lobby->m_inventory->m_armySlots);
    },
    .name = "armyEdit"};

constexpr EdgeButton kWorldMap{
    .control = LobbyControl::WorldMap,
    .isShown = &LobbyButtons::showWorldMapButton,
    .action = WorldMapState::ACTION_ENTER,
    .place =
        [] {
            const float height = Small() * ByRatio(1.2f, 1.35f);
            return UIPlace{
                .width = 1.2 * height * ScreenShortest,
                .height = height * ScreenShortest,
                .align = {0, 1},
                .offset = {ByRatio(0.015f, 0.0275f), ByRatio(-0.03f, -0.035f), ScreenHeight},
                .depth = -50,  // also for those who have won the whole saga, which covers its screen
                .touchArea = 1};
        },
    .wayOut = &Up,
    .make = &MakeMapButton};

constexpr EdgeButton SettingsAt(UIPlace (*place)()) {
    return {.control = LobbyControl::Settings,
            .isShown = &LobbyButtons::showSettings,
            .action = Actions::ACTION_SETTINGS,
            .icon = "icon_settings",
            .place = place,
            .wayOut = &ToRight,
            .mayCome = &HasSeenFirstBattle};
}

constexpr EdgeButton kBesideTabs[] = {
    SettingsAt(&InRightColumn<0>),
    AutoplayAt(&AtRightEdge<0>),
    kRank,
    kClan,
    {.control = LobbyControl::Quests,
     .isShown = &LobbyButtons::showQuests,
     .action = UIQuestPopupButton::ACTION_OPEN,
     .place = &InColumn<0>,
     .wayOut = &ToLeft,
     .mayCome = &KnowsMessages,
     .make = &MakeEdgeButton<UIQuestPopupButton>},
    {.control = LobbyControl::MessageCenter,
     .isShown = &LobbyButtons::showMessageCenter,
     .action = UIMessageCenterButton::ACTION_OPEN,
     .place = &InColumn<1>,
     .wayOut = &ToLeft,
     .mayCome = &KnowsMessages,
     .make = &MakeEdgeButton<UIMessageCenterButton>},
    SeasonPathAt(&InColumn<2>),
    kArmyEdit,
    {.control = LobbyControl::WebShop,
     .isShown = &LobbyButtons::showWebShopButton,
     .action = ACTION_OPEN_WEBSHOP,
     .place = [] { return LowerLeft(Large(), Large() + Small() + 12.8f * Gap(), 0); },
     .wayOut = &Down,
     .mayCome =
         [](const LobbyBaseState& lobby) { return HasWebShop(*lobby.m_playerData) && KnowsMessages(lobby); },
     .make = &MakeWebShopButton},
    kWorldMap,
};

constexpr EdgeButton kOfBattleMenus[] = {
    {.control = LobbyControl::Options,
     .isShown = &LobbyButtons::showSettings,
     .place = &InRightColumn<0>,
     .wayOut = &ToRight,
     .mayCome = &HasSeenFirstBattle,
     .make = &MakeEdgeButton<UIOptionsButton>,
     .name = "hamburger_menu"},
    {.control = LobbyControl::Home,
     .isShown = &LobbyButtons::showExitButton,
     .action = Actions::ACTION_HOME,
     .icon = "home_icon",
     .place = &InRightColumn<1>,
     .wayOut = &ToRight,
     .mayCome = &KnowsMessages,
     .name = "home"},
    {.control = LobbyControl::Shop,
     .isShown = &LobbyButtons::showExitButton,
     .action = Actions::ENTER_SHOP_STATE,
     .place = &InRightColumn<2>,
     .wayOut = &ToRight,
     .mayCome =
         [](const LobbyBaseState& lobby) {
             return lobby.GetArmySlotsType() == GameMode::PVP && KnowsMessages(lobby);
         },
     .make = &MakeEdgeButton<UIShopButton>,
     .name = "store"},
    {.control = LobbyControl::Exit,
     .isShown = &LobbyButtons::showExitButton,
     .action = Actions::ACTION_BATTLE_TO_LOBBY,
     .icon = "army_editor_button_exit_icon",
     .place = &InRightColumn<0, true>,
     .wayOut = &Down,
     .mayCome = &KnowsMessages},
    AutoplayAt(&AtRightEdge<1>),
    kRank,
    kClan,
    SeasonPathAt(&InColumn<0>),
    kArmyEdit,
    kWorldMap,
};

}  // namespace

std::span<const EdgeButton> UILobbyEdges::BesideTabs() {
    return kBesideTabs;
}

std::span<const EdgeButton> UILobbyEdges::OfBattleMenus() {
    return kOfBattleMenus;
}

void UILobbyEdges::Construct(LobbyBaseState* lobby, std::span<const EdgeButton> buttons) {
    UIRootContainer::Construct(lobby, false, false, true, false, "Lobby edges");
    m_lobby = lobby;
    lobby->m_edgeButtons = New<EdgeButtons>(this, lobby, buttons);
    UIPlace chat = LowerLeft(0, Large() + Gap(), Large() + Gap());
    chat.width = 0.35 * ParentWidth;
    chat.height = 0.5 * ParentHeight;
    m_clanMessages = Add<ClanChatOverlay>(this, chat, lobby->m_clanChat);
    Update();
    lobby->m_edgeButtons->Ready();
}

void UILobbyEdges::Step() {
    UIRootContainer::Step();
    // They would lie on the field whose units the player moves.
    m_clanMessages->StayAway(Main::m_currentGame->GetActiveStateOfType<ArmyEditState>());
    if (ElixirWorks() == static_cast<bool>(m_elixir)) return;
    m_elixir ? m_elixir->DestroyNow() : AddElixir();
}

/// For the army that is seen: the ranked one, between battles.
bool UILobbyEdges::ElixirWorks() const {
    return m_lobby->Components() && !GameManager::autoElixirId->empty() &&
           m_lobby->GetArmySlotsType() == GameMode::PVP &&
           ServerTime::SecondsLeft(m_lobby->m_playerData->autoElixirExpiration) > 0 &&
           !Main::m_currentGame->GetActiveStateOfType<ArmyEditState>();
}

void UILobbyEdges::AddElixir() {
    const float up = UIManager::ScaleValueByAspectRatioThreeReferencePoints({4.0f / 3, 16.0f / 9, 7.0f / 3},
                                                                            {0.6f, 0.55f, 0.45f});
    UIPlace place = LowerLeft(Small(), (Large() - Small()) / 2, Large() + Gap() + up);
    place.width = 1.4 * OwnHeight;
    m_elixir = Add<UIElixirResourceButton>(
        this, place, GameManager::autoElixirId, Delegate<int()>(m_lobby, [lobby = m_lobby.Get()] {
            return ServerTime::SecondsLeft(lobby->m_playerData->autoElixirExpiration);
        }));
    New<UIBackgroundShadow>(m_elixir);
    m_elixir->Update();
}

}  // namespace Brindlemark
