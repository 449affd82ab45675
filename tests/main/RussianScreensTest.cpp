/*
 * Walks through the menus in Russian and checks at each stop that no text is cut and that the exit
 * button stays within the right edge. The player is made rich and far advanced before the game
 * starts, so that the screens are full. The test visits the battle modes and shop tabs first, then
 * a table of screens that are opened by an action and explored by taps. Look judges each stop, and
 * GoBackTo returns to the camp before the next row.
 */
#include "common/Actions.h"
#include "content/LanguageManager.h"
#include "data/Shop.h"
#include "main/CutTexts.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/commanders/CommanderState.h"
#include "meta/progression/RankButton.h"
#include "meta/quests/QuestPopup.h"
#include "meta/saga/WorldMapState.h"
#include "meta/widgets/Badges.h"

namespace Brindlemark {
namespace {

/// The longest words, on the narrowest screen, for players who have come far enough to see everything.
class RussianScreens : public MainRoad {
  protected:
    // The player and the clan are prepared before the base starts the game, which then finds them
    // in place.
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            RiseTo(player, 15);
            Data::PlayerResources& has = *player.resources;
            has.coins = 1'234'567;
            has.gems = 12'345;
            has.mana = has.eternite = 1234;
            // Goes over a copy of the amounts, since Set changes the map that is being read.
            for (auto* amounts : {&has.fragments, &has.tomes})
                for (const auto& [name, amount] : OrderedMap<std::string, int>(*amounts))
                    amounts->Set(name, 600);
            auto* commander = New<CommanderSlotConfig>();
            commander->commanderId = "captainAda";
            commander->level = commander->talentPoints = 8;
            commander->active = true;
            has.commanders = {commander};
            player.gachaSlots[0]->state = "timerRunning";
            // One second short of four hours, 14,399,000 ms ahead, so the countdown starts from
            // 3:59:59 and not from a round number.
            player.gachaSlots[0]->endTime = DateTime::UtcNow().ToUnixMilliseconds() + 4 * 3600 * 1000 - 1000;
        });
        PrepareClan();
        MainRoad::SetUp();
    }
    /// From whatever is open there.
    void GoBackTo(GameMode mode) {
        // Stores the new mode and compares the old one. The first call always travels, as m_mode
        // starts at NONE. From the third row of the table on, the mode stays PVP and Escape is
        // used instead.
        if (std::exchange(m_mode, mode) != mode) {
            Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = mode});
            return m_player.Wait(2);
        }
        // Looks before it presses, so that no Escape is spent once the camp can be touched.
        // Screens may lie on top of each other, hence one press for each round.
        const auto isThere = [this] {
            if (m_player.CanTouch("SCROLL CANVAS")) return true;
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.7);
            return false;
        };
        m_player.WaitUntil(isThere, "the camp");
    }
    void Look(const std::string& screen) {
        m_player.Wait(1.5);
        EXPECT_EQ(CutText(), "") << screen;
        if (!m_player.Sees("Exit button")) return;
        const UIComponent* cross = m_player.WaitFor("Exit button");
        // On 1280 pixels a cross 80 wide may have its centre at 1240 at most. Screens without one
        // have left above.
        EXPECT_LE(PixelOf(cross).x + cross->GetActualWidth() / 2, m_screenWidth) << screen;
    }
    GameMode m_mode = GameMode::NONE;
};
INSTANTIATE_TEST_SUITE_P(Tablet, RussianScreens, testing::Values(PlayedOn{1280, 1024}));

/// Opened by an action, and what is tapped there one after the other.
struct OpenScreen {
    const char* action;
    // Left empty where opening the screen is all there is to see.
    std::vector<const char*> taps = {};
    GameMode mode = GameMode::PVP;
};

TEST_P(RussianScreens, HaveRoomForAllWords) {
    const OpenScreen screens[] = {
        {Actions::ENTER_ARMY_EDIT_STATE, {}, GameMode::PVE},
        {Actions::ENTER_ARMY_EDIT_STATE, {"artifacts", "Looks", "items"}},
        {CommanderState::ACTION_OPEN, {CommanderState::ACTION_RUNES}},
        {UIQuestPopupButton::ACTION_OPEN, {"Weekly", "Seasonal Challenges", "Achievements"}},
        {Actions::ACTION_ENTER_CLAN_STATE, {"clan_info_header"}},
        {Actions::ACTION_OWN_PLAYER_BANNER_SELECTED},
        {Actions::ACTION_SETTINGS},
        {UIMessageCenterButton::ACTION_OPEN},
        {Actions::ENTER_SEASON_PATH_STATE},
        {WorldMapState::ACTION_ENTER},
        {Actions::ACTION_ENTER_RAID_REWARDS_OVERVIEW},
        {Actions::ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW},
        {UICRankProgressionButton::ACTION_ENTER_RANK_OVERVIEW},
    };
    WaitForHome();
    Corbeline::LanguageManager::SetLocale("ru-RU");
    // The game starts again after the change of language, so no screen keeps words made before it.
    StartAnew();
    for (size_t mode = 0; mode < GAME_MODES; ++mode) {
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = static_cast<GameMode>(mode)});
        Look("battles " + std::to_string(mode));
    }
    for (const ShopTab tab : {ShopTab::offers, ShopTab::wagons, ShopTab::cosmetics, ShopTab::resources}) {
        Lobby()->GoTo({.kind = LobbyPlace::Shop, .shopTab = tab});
        Look("shop " + std::to_string(static_cast<int>(tab)));
    }
    for (const OpenScreen& screen : screens) {
        GoBackTo(screen.mode);
        Lobby()->CallAction(screen.action);
        Look(screen.action);
        // The taps build on each other: there is no way back between them, so each must be
        // reachable from where the last one led.
        for (const char* tap : screen.taps) {
            m_player.Tap(tap);
            Look(tap);
        }
    }
}

}  // namespace
}  // namespace Brindlemark
