/*
 * Walks through the lobby that an account with the uiState "new" gets: home, camps, map, shop,
 * chat and the links between them. The fixtures write the account before the game starts, and
 * SecondLobby also waits until home can be used. Tests then move by taps or by Lobby()->GoTo, wait
 * for the state they expect and look at components, pictures or the data behind them. Several
 * change the player's data or the events directly, and where events change,
 * EventConfigDataLoader::TellChange announces it to the screens. Two fixtures also enter the other
 * lobby, to see that both lead to the same places and that switching leaves the account as it was.
 */
#include "Long.h"
#include "base/Guard.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/ClanChat.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Donations.h"
#include "data/Events.h"
#include "data/News.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/RealTime.h"
#include "data/Shop.h"
#include "engine/Skeleton.h"
#include "engine/TextRenderer.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "framework/PrefabS.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/ExhibitionBattles.h"
#include "meta/battle/ModeBattles.h"
#include "meta/chat/ClanChat.h"
#include "meta/clans/ClanState.h"
#include "meta/events/HuntMenu.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/home/ChinaMenuShopState.h"
#include "meta/home/HomeState.h"
#include "meta/home/ModeCampState.h"
#include "meta/home/ModeMapState.h"
#include "meta/home/Ways.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/ShopDataManager.h"
#include "meta/progression/SeasonOverview.h"
#include "meta/quests/QuestLists.h"
#include "meta/quests/QuestPopup.h"
#include "meta/raids/RaidTab.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/shop/MenuShopState.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ResourceBar.h"
#include "meta/widgets/Tooltips.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {
namespace {

class SecondLobby : public MainRoad {
  protected:
    // The account has to be prepared before MainRoad::SetUp, so that the game starts with it.
    // Waiting for the state, then for "Fight", then for one more second lets a test touch home in
    // its first line.
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.uiState = "new";
            player.mmr = 600;
            player.rank = 7;
        });
        MainRoad::SetUp();
        m_player.WaitForState<HomeState>();
        m_player.WaitFor("Fight");
        m_player.Wait(1);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, SecondLobby, kAllScreens);

TEST_P(SecondLobby, LeadsFromHomeToABattleAndBack) {
    // Looks at the direct children of the button only, so a badge nested deeper wouldn't be
    // counted.
    const auto countsNews = [] {
        return std::ranges::any_of(Lobby()->Find(LobbyControl::Options)->m_childs, [](UIComponent* part) {
            return dynamic_cast<UICNotificationMulti*>(part);
        });
    };
    EXPECT_TRUE(countsNews());
    TakePicture("home");
    m_player.Tap("Fight");
    m_player.WaitForState<ModeCampState>();
    TakePicture("home_battle_menu");
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    auto* battle = m_player.WaitForState<BattleState>();
    // The badge was there at home and has to go once the player has moved on to a battle. It may
    // take a moment, hence a wait instead of a check.
    m_player.WaitUntil([&] { return !countsNews(); }, "a button that leads to no news");
    LookAtResult(battle);
    m_player.WaitForState<ModeCampState>();
    // "Fight" led from home straight to the camp, but the way back has one more stop: the first
    // Escape opens the map, the second leads home.
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<ModeMapState>();
    TakePicture("home_map");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<HomeState>();
}

TEST_P(SecondLobby, LeadsToBattlesThatCountForNothing) {
    m_player.Tap("Fight");
    m_player.WaitForState<ModeCampState>();
    m_player.Wait(2);
    // Taken after two seconds in the camp, when the view has had time to settle. After the
    // friendly match the size must be exactly this again, so a camera left with the battle's zoom
    // fails.
    const float view = CameraS::m_mainCamera->m_size;
    ASSERT_TRUE(Lobby()->m_modeBattles->MayWatchBattles());
    Lobby()->m_modeBattles->StartFriendlyMatch("The Hollow Crown");
    const auto* battle = m_player.WaitForState<FriendlyMatchBattleState>();
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Wait(0.5);
    TakePicture("home_friendly");
    DefeatOpponent();
    WaitFor(battle, BattleSubState::RESULTS);
    m_player.Wait(1);
    m_player.Tap("Way home");
    m_player.WaitForState<ModeCampState>();
    m_player.Wait(3);
    EXPECT_EQ(CameraS::m_mainCamera->m_size, view);
    TakePicture("home_friendly_after");

    // Set by the callback, which may run long after the call. It is captured by reference and so
    // must outlive the request; the wait below sees to that when the armies arrive.
    bool isInvited = false;
    ExhibitionBattleDataObject::GetExhibitionBattle("Rurik", "The Hollow Crown",
                                                    {Lobby(), [&](ExhibitionBattleDataObject* others) {
                                                         isInvited = true;
                                                         Lobby()->m_modeBattles->Invite(others);
                                                     }});
    m_player.WaitUntil([&] { return isInvited; }, "the armies");
    // That nothing happens can't be waited for, so give a battle four seconds in which it could
    // wrongly begin. The camp must still be the active state afterwards.
    m_player.Wait(4);
    EXPECT_TRUE(TheGame().GetActiveStateOfType<ModeCampState>()) << "others' battles don't begin here";
}

TEST_P(SecondLobby, HasAShopThatIsScrolledSideways) {
    // Resources that fly to a target need one that fits the lobby. With a screen of 1000 by 500
    // the target's x must be above 300 and its y below -150. This is asked at home, in the shop
    // and over the purchase dialog, as the answer must be the same on each of them.
    const auto expectLeaveForBattles = [] {
        const Vector3 way = FlyingResourcesManager::Shown()->GetTargetPosition("autoRolls");
        EXPECT_GT(way.x, 0.3 * UIManager::ScreenWidth) << "what is used in battles flies to the way there";
        EXPECT_LT(way.y, -0.3 * UIManager::ScreenHeight);
    };
    expectLeaveForBattles();
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    // Switched on by hand, so that the button tapped below doesn't depend on how the account is
    // configured.
    Lobby()->m_playerData->configWebshop->showWebshopButton = true;
    m_player.Tap(Main::m_currentGame->GetActiveStateOfType<ChinaLobbyState>()->Find(LobbyControl::Shop));
    m_player.WaitForState<ChinaMenuShopState>();
    m_player.Wait(1);
    TakePicture("home_shop_offers");
    for (const char* closed : {"Looks", "Resources"})
        EXPECT_TRUE(m_player.Sees(closed)) << "all tabs have their names";
    m_player.Tap("ACTION_OPEN_WEBSHOP");
    m_player.WaitFor("The web shop");
    TakePicture("popup_home_shop_web");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("The web shop");
    m_player.Tap("gachas");
    TakePicture("home_shop_chests");
    m_player.Tap("resources");
    TakePicture("home_shop_resources");
    expectLeaveForBattles();
    m_player.Tap("goldSmall");
    m_player.WaitForState<ConfirmPurchaseState>();
    expectLeaveForBattles();
    // One Escape closes the purchase, the next leaves the shop. The pause between them keeps the
    // second from coming while the first is still at work.
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<HomeState>();
}

/// From left to right, where they begin and end.
std::vector<std::pair<float, float>> TextsIn(const UIComponent* component) {
    // Visits the component and everything beneath it. The bounds are relative to the text's own
    // transform, so its position is added: a text at 100 whose box starts at -20 and is 40 wide
    // gives the pair 80 and 120. A component without texts gives an empty list.
    std::vector<std::pair<float, float>> texts;
    if (const auto* text = dynamic_cast<const UITextBase*>(component)) {
        const Rect box = text->m_tmc->m_textMesh->TextBounds();
        const float left = text->m_TC->transform->Position().x + box.x;
        texts.emplace_back(left, left + box.width);
    }
    for (const auto& child : component->m_childs)
        std::ranges::copy(TextsIn(child), std::back_inserter(texts));
    // Pairs are ordered by their left end first. Callers rely on it: texts[0] is the leftmost
    // text, and back() is the one that begins furthest to the right.
    std::ranges::sort(texts);
    return texts;
}

TEST_P(SecondLobby, ShowsHowLongOffersLastBesideTheirTitles) {
    Corbeline::LanguageManager::SetLocale("ru-RU");  // has the longest ones
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    Ref<State> shop;
    for (const auto& [tab, block] : {std::pair(ShopTab::wagons, "directShardOffers"),
                                     {ShopTab::wagons, "directArtifactOffers"},
                                     {ShopTab::cosmetics, "directSkins"}}) {
        Lobby()->GoTo({.kind = LobbyPlace::Shop, .shopTab = tab, .block = block});
        m_player.WaitForState<ChinaMenuShopState>();
        m_player.Wait(1);
        TakePicture(std::string("home_shop_") + block);
        // Kept from the first round on. As the Ref holds the state, a shop opened anew couldn't
        // appear at the same address and pass for the old one in the comparison below.
        if (!shop) shop = TheGame().GetActiveStateOfType<ChinaMenuShopState>();
        EXPECT_EQ(TheGame().GetActiveStateOfType<ChinaMenuShopState>(), shop) << "an open shop only moves";
        const UIComponent* button = m_player.WaitFor(std::string("refresh_") + block);
        // Two levels above the refresh button lies what holds both it and the title. Exactly two
        // texts must be there, as the indices below depend on it.
        const auto texts = TextsIn(button->m_parent->m_parent);
        ASSERT_EQ(texts.size(), 2U) << block;
        // The left text has to end before the right one begins: 10 to 80 beside 85 to 120 is fine,
        // 10 to 90 would overlap.
        EXPECT_LT(texts[0].second, texts[1].first) << block;
    }
}

TEST_P(SecondLobby, HasAMenuForEachKindOfBattles) {
    // Each round ends at home again, so every mode is entered from the same place and what one
    // menu leaves behind can show in the next round.
    for (const ModeRow& mode : ModeRow::All()) {
        SCOPED_TRACE(mode.event);
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = mode.mode});
        m_player.WaitForState<ModeCampState>();
        m_player.Wait(3);
        TakePicture("home_menu_" + std::string(mode.event));
        EXPECT_TRUE(Lobby()->Components()->m_resourceBar->GetResource("eternite"));
        // One group with arrows is enough. For PVE the result must be false, since a player
        // without a clan has no army there that could have any.
        const bool pointsAtUpgrades =
            std::ranges::any_of(Lobby()->m_currentLevel->GetAllUnitGroups(),
                                [](const Ref<UnitGroup>& group) { return group->m_showUpgradeArrows; });
        EXPECT_EQ(pointsAtUpgrades, mode.mode != GameMode::PVE) << "who has no clan has no army there";
        m_player.ExpectReadableTexts();
        Lobby()->GoTo({});
        m_player.WaitForState<HomeState>();
        m_player.Wait(1);
        // The mode just visited must not stick: even after a round with SAGA, home has to be back
        // at the slots of PVP.
        EXPECT_EQ(Lobby()->GetArmySlotsType(), GameMode::PVP) << "home shows what that army carries";
    }
}

/// A player who has come far, in the lobby that all players begin with.
class LobbyChoices : public MainRoad {
  protected:
    void SetUp() override {
        // Sets no uiState, unlike SecondLobby. LeadThereAndBack relies on it, as its first step is
        // to choose the new lobby.
        PreparePlayer([](Data::PlayerData& player) {
            player.mmr = 600;
            player.rank = 7;
        });
        MainRoad::SetUp();
    }
    // Works from either lobby. The new one has an options button with the settings behind it;
    // where that isn't found, the settings have a button of their own. It stops when "Restart" is
    // offered and leaves the tap to the caller, who may want to disturb it.
    void Choose(const char* lobby) {
        WaitForHome();
        m_player.Wait(1);
        if (const UIComponent* options = Lobby()->Find(LobbyControl::Options)) {
            m_player.Tap(options);
            m_player.Tap("Settings");
        } else {
            m_player.Tap(Lobby()->Find(LobbyControl::Settings));
        }
        m_player.Tap(lobby);
        m_player.WaitFor("Restart");
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, LobbyChoices, kWide);

TEST_P(LobbyChoices, LeadThereAndBack) {
    const Account before = AccountInBackend();
    // Both lengths contain an even and an odd round, so the short run also covers both ways to
    // restart.
    for (int i = 0; i < WholeOrShort(10, 2); ++i) {
        // Every other time the game is killed before it hears that the server knows.
        const auto restart = [&] {
            const auto press = [this] { m_player.Tap("Restart"); };
            // Rounds 0, 2 and so on just tap. In rounds 1, 3 and so on the same tap is made while
            // the answer to updateUI gets lost, and the game must still come up in the lobby that
            // was chosen.
            i % 2 == 1 ? LoseAnswer("/v1/player/updateUI", press) : press();
        };
        Choose("Use the new lobby");
        if (i == 0) TakePicture("popup_lobby_new");
        restart();
        m_player.WaitForState<HomeState>();
        EXPECT_EQ(Stored()->uiState, "new");
        Choose("Use the old lobby");
        m_player.WaitFor("Back to the old lobby?");
        if (i == 0) TakePicture("popup_lobby_old");
        restart();
        m_player.WaitForState<MenuState>();
    }
    // However often the lobby was changed, the account must end as it began, uiState included if
    // it is part of what is compared.
    EXPECT_EQ(AccountInBackend(), before);
}

TEST_P(SecondLobby, HasSmallMenusInItsCorner) {
    m_player.Tap(Lobby()->Find(LobbyControl::Options));
    TakePicture("popup_home_options");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    Corbeline::LanguageManager::SetLocale("ru-RU");  // has longer words
    m_player.Tap(Lobby()->Find(LobbyControl::Options));
    for (const char* option : {"Settings", "Messages"}) {
        const UIComponent* row = m_player.WaitFor(I18n::Translate(option));
        // Stops at null as well, so that an option outside any row fails in the assertion below,
        // with its name, and isn't dereferenced.
        while (row && !dynamic_cast<const UISettingsComponent*>(row))
            row = row->m_parent;
        ASSERT_TRUE(row) << option;
        // The row's position is its middle, so half its width is added to get the right edge. For
        // a row at 0 that is 400 wide, the last text may reach 200 at most.
        EXPECT_LE(TextsIn(row).back().second, row->m_TC->transform->Position().x + row->m_actualWidth / 2)
            << option;
    }
    TakePicture("popup_home_options_ru-RU");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    // The names tapped from here on are the English ones, so the language has to go back before
    // them.
    Corbeline::LanguageManager::SetLocale("en-US");
    m_player.Tap("More resources");
    TakePicture("popup_home_resources");
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    m_player.Tap("Buy more");
    m_player.WaitForState<ChinaMenuShopState>();
}

TEST_P(SecondLobby, ShowsWhatTheClanSaysBesideTheBanners) {
    // Puts a message into the chat as an event, without a server. The text serves as id too, so
    // messages with different texts have different ids.
    const auto say = [](const std::string& text) {
        auto* message = New<Data::Message>();
        message->id = text;
        message->playerId = "somebody";
        message->name = "Bela";
        message->content = text;
        EventS::SendEventImmidiately(ClanChat::EVENT_SOURCE, ClanChat::HAPPENED, message);
    };
    say("Who comes along?");
    const UIComponent* said = m_player.WaitFor("Who comes along?");
    TakePicture("home_chat");
    const UIComponent* banner = m_player.WaitFor("Banner 1");
    // Compares the left edge of the message with the right edge of the banner. A message around
    // 900 that is 300 wide starts at 750, which is clear of a banner around 500 that is 400 wide
    // and ends at 700.
    EXPECT_GT(PixelOf(said).x - said->m_actualWidth / 2, PixelOf(banner).x + banner->m_actualWidth / 2);

    // Those who say a lot take turns.
    const std::string all[] = {"First" + std::string(100, 'w'), "Second" + std::string(100, 'w'), "Third"};
    // All three are sent before the first is looked for, so the later ones have to queue. Waiting
    // for them in the same order below shows that none is dropped, even with a hundred wide
    // letters in two of them.
    for (const std::string& text : all)
        say(text);
    for (const std::string& text : all) {
        const UIComponent* next = m_player.WaitFor(text);
        m_player.Wait(0.2);
        // Five letters keep the long texts out of the picture's name: "First", "Secon" and "Third"
        // are still distinct.
        TakePicture("home_chat_" + text.substr(0, 5));
        const Rect rect = next->GetRectInScreenSpace();
        EXPECT_LT(rect.y + rect.height, 0.95f) << text;
    }
}

TEST_P(SecondLobby, IsReadableInAllLanguages) {
    const auto& inventory = *Lobby()->m_inventory;
    for (const auto& value : {inventory.m_coins, inventory.m_gems}) {
        // Both the amount and the value meant for the UI are set, so the two agree. Seven digits
        // take far more room than a small amount would.
        value->SetCurrentValue(1'234'567);
        value->SetUIValue(1'234'567);
    }
    // The language changes while the lobby is open, so texts already on the screen have to follow.
    // English comes last and is what remains when the test ends.
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        SCOPED_TRACE(locale);
        Corbeline::LanguageManager::SetLocale(locale);
        // The pause comes first, since texts that are still moving or fading in would spoil both
        // the picture and the check.
        const auto look = [&](const char* screen) {
            m_player.Wait(1.5);
            TakePicture(std::string(screen) + "_" + locale);
            m_player.ExpectReadableTexts();
        };
        Lobby()->GoTo({.kind = LobbyPlace::Battles});
        m_player.WaitForState<ModeCampState>();
        look("home_battles");
        Lobby()->CallAction("ACTION_GAMEMODE");
        m_player.WaitForState<ModeMapState>();
        look("home_map");
        Lobby()->GoTo({});
        m_player.WaitForState<HomeState>();
        look("home");
    }
}

TEST_P(SecondLobby, HasRoomForLongNamesAndStandsWithoutNews) {
    Data::PlayerData& player = *Lobby()->m_playerData;
    // W is among the widest letters in usual fonts, so this needs about the most room that a name
    // of its length can.
    player.name = "WWWWWWWWWWWWWWWW";
    for (const char* value : {"coins", "gems", "eternite"}) {
        const Ref<ObservableValue> amount = Lobby()->m_inventory->GetObservableValue(value);
        amount->SetCurrentValue(1'234'567);
        amount->SetUIValue(1'234'567);
    }
    // The first item is changed below, and front() of an empty list would be undefined.
    ASSERT_FALSE(player.uiLobbyItems.empty());
    // Goes to the camp and back before it looks, so that home is entered anew with the data
    // changed beforehand. Looking without leaving would test a home that was opened with the old
    // name and banners.
    const auto look = [&](const char* picture) {
        Lobby()->GoTo({.kind = LobbyPlace::Battles});
        m_player.WaitForState<ModeCampState>();
        m_player.Wait(1);
        Lobby()->GoTo({});
        m_player.WaitForState<HomeState>();
        m_player.Wait(1);
        TakePicture(picture);
        m_player.ExpectReadableTexts();
    };
    // Its picture can't be had.
    player.uiLobbyItems.front()->bannerImage->uri =
        Corbeline::Config::m_config->SERVER_BASE + "/pictures/none.png";
    look("home_long_name");
    // Now there is neither a banner nor news. Home must still open, stay readable and lead on to
    // battles.
    player.uiLobbyItems.clear();
    player.news.clear();
    look("home_no_news");
    m_player.Tap("Fight");
    m_player.WaitForState<ModeCampState>();
}

TEST_P(SecondLobby, ShowsEachDaysBanners) {
    const TimeSpan day = TimeSpan::FromSeconds(86400);
    const DateTime yesterday = Corbeline::ServerTime::UtcNow() - day;
    // Ended two days ago, and so also a day before the time that is set below. The item therefore
    // stays over in either time, and "Over" can vanish only when other banners take its place.
    Lobby()->m_playerData->uiLobbyItems.front()->endTime = yesterday - day;
    // Emptied here so that news found later must have been fetched after the change of day.
    Lobby()->m_playerData->news.clear();
    m_player.WaitFor("Over");
    Corbeline::ServerTime::Sync(yesterday.ToUnixMilliseconds());  // any other day
    m_player.WaitUntil([] { return !Lobby()->m_playerData->news.empty(); }, "the day's news");
    m_player.WaitUntilGone("Over");
    TakePicture("home_next_day");
}

/// What battles end with leads to the same places in both lobbies.
class WaysFromBattles : public MainRoad {
  protected:
    void SetUp() override {
        // Leaves uiState alone, as the lobby comes with the parameter from kBothLobbies.
        PreparePlayer([](Data::PlayerData& player) { RiseTo(player, 5); });
        MainRoad::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, WaysFromBattles, kBothLobbies);

TEST_P(WaysFromBattles, LeadToTheSeasonPass) {
    WaitForHome();
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    WaitForResult(battle);
    m_player.Tap("Get the season pass");
    // The same state and the same "season_pass" have to be reached from either lobby, so the test
    // needs no branch for them.
    m_player.WaitForState<ShopSubMenuState>();
    m_player.WaitUntil([this] { return m_player.CanTouch("season_pass"); }, "the pass");
    TakePicture("ways_season_pass");
}

/// What doesn't depend on the screen.
class SecondLobbyOnWide : public SecondLobby {};
INSTANTIATE_TEST_SUITE_P(Screens, SecondLobbyOnWide, kWide);

TEST_P(SecondLobbyOnWide, ShowsTalentsOnTheArmy) {
    Data::CommanderEffectDataObject& talent =
        *Definitions::GetTalentMetaData("battleCry")->talentEffects.front();
    // The talent belongs to the shared definitions, not to this player, so effect and values are
    // replaced for the test's scope only.
    const ScopedValue<std::string> effect(talent.effectType, "AoEArtifactMainEffect");
    const ScopedValue<OrderedMap<std::string, std::string>> values(talent.values, {{"initEffect", ""}});
    auto* commander = New<CommanderSlotConfig>();
    commander->commanderId = "captainAda";
    commander->active = true;
    Lobby()->m_playerData->resources->commanders = {commander};
    // The army is entered anew for each reading, since talents changed in the data have to reach
    // its units. The unit is picked in the camp but read once home is shown; the Ref keeps it
    // through the change. What is measured is thus what home makes of the army.
    const auto reach = [this] {
        Lobby()->GoTo({.kind = LobbyPlace::Battles});
        m_player.WaitForState<ModeCampState>();
        m_player.Wait(1);
        const Ref<Unit> unit = Lobby()->m_currentLevel->GetAllUnits().front();
        Lobby()->GoTo({});
        m_player.WaitForState<HomeState>();
        m_player.Wait(1);
        return unit->m_sideDependantValues->m_aoeRangeMultiplier;
    };
    EXPECT_EQ(reach(), 1);
    commander->attachedTalents = {"battleCry"};
    // The bonus is added to the neutral 1, so a value of 0.2 would give 1.2. Clearing the talents
    // afterwards must bring back exactly 1, which shows that nothing adds up over visits.
    EXPECT_FLOAT_EQ(reach(), 1 + talent.ValueAt(1));
    commander->attachedTalents.clear();
    EXPECT_EQ(reach(), 1);
}

TEST_P(SecondLobbyOnWide, HasItsShopBesideRankedBattlesOnly) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    // The button can be found in any mode, so its place tells whether it is shown. On a screen
    // 1000 wide, a middle at 950 counts as beside the battles and one at 1050 as gone. The four
    // seconds leave time for it to move.
    const auto isBeside = [this](GameMode mode) {
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = mode});  // as a quest does
        m_player.Wait(4);
        return PixelOf(Lobby()->Find(LobbyControl::Shop)).x < static_cast<float>(UIManager::ScreenWidth);
    };
    EXPECT_TRUE(isBeside(GameMode::PVP));
    EXPECT_FALSE(isBeside(GameMode::SAGA));
    // Asked again after SAGA, so that a button which leaves but doesn't come back is noticed.
    EXPECT_TRUE(isBeside(GameMode::PVP));
    m_player.Tap(Lobby()->Find(LobbyControl::Shop));
    m_player.WaitForState<ChinaMenuShopState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    // Kept short on purpose of the check below: half a second after Escape the camp must already
    // be active, which a longer transition wouldn't manage.
    m_player.Wait(0.5);
    EXPECT_TRUE(TheGame().GetActiveStateOfType<ModeCampState>()) << "no clouds on the way back";
}

TEST_P(SecondLobbyOnWide, OpensNothingWhilePlayersGoElsewhere) {
    const Ref<Data::FragmentRequestDataObject> request = New<Data::FragmentRequestDataObject>();
    // A reference to the entry itself, so the assignment below fills the map and not a copy. One
    // donation then makes the request count as having unseen donors.
    Ref<Data::DonorData>& donor = request->donors["somebody"];
    donor = New<Data::DonorData>();
    donor->dons = 1;
    m_player.Wait(2);
    const UIComponent* fight = m_player.WaitFor("Fight");
    // Opened before the request is set, so the news of donors arrives while something lies on top.
    // It must still be unseen half a second later.
    New<UICToolTip>(Lobby()->Find(LobbyControl::Options), "It lies over everything.")->Open();
    Lobby()->m_playerData->fragmentRequest = request;
    m_player.Wait(0.5);
    EXPECT_TRUE(request->HasUnseenDonors());
    // Finger down and up are sent by hand to hold the touch for half a second. News that opened
    // during that time could swallow the tap, and the camp would never be reached.
    Engine::Input::FingerDown(0, PixelOf(fight));
    m_player.Wait(0.5);
    Engine::Input::FingerUp(0, PixelOf(fight));
    m_player.WaitForState<ModeCampState>();
    EXPECT_TRUE(request->HasUnseenDonors());
    // Held back doesn't mean lost: in the camp, with nothing in the way, the donors must be shown
    // without any further tap.
    m_player.WaitUntil([&] { return !request->HasUnseenDonors(); }, "the news, once they can be read");
}

TEST_P(SecondLobbyOnWide, SaysOnAllScreensThatTheGameHasToStartAnew) {
    for (const LobbyPlace::Kind kind : {LobbyPlace::Home, LobbyPlace::Battles, LobbyPlace::Shop}) {
        // After the first round this finds the lobby of the new start. The Ref also keeps the old
        // one, so that it can still be asked at the end of the round whether it has retired.
        const Ref<ChinaLobbyState> lobby = m_player.WaitForState<ChinaLobbyState>();
        m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
        m_player.Wait(1);
        if (kind != LobbyPlace::Home) lobby->GoTo({.kind = kind});
        m_player.Wait(1);
        lobby->m_startsAnew = true;
        m_player.Tap("OK");
        m_player.WaitUntil([&] { return lobby->IsRetired(); }, "the new start");
    }
}

TEST_P(SecondLobbyOnWide, DrawsNothingBehindItsHome) {
    m_player.Tap(Lobby()->Find(LobbyControl::Quests));  // what lies beneath them stands still
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    // Shows that home is really back. Otherwise a camera that is off because of the quests could
    // pass the next check.
    EXPECT_TRUE(m_player.Sees("Fight"));
    EXPECT_FALSE(CameraS::m_mainCamera->IsEnabled());
}

TEST_P(SecondLobbyOnWide, TellsOnTheMapThatAnEventIsOver) {
    EventConfigDataLoader::ResetData(Data::EventTypeBl::hunt);
    Lobby()->CallAction("ACTION_MENU_TO_HUNT");
    m_player.WaitUntil(
        [] {
            // Runs each time the condition is asked, not just at the end, so a camp that is seen
            // on the way to the map fails as well.
            EXPECT_FALSE(TheGame().GetActiveStateOfType<ModeCampState>());
            return static_cast<bool>(TheGame().GetActiveStateOfType<ModeMapState>());
        },
        "the map");
}

TEST_P(SecondLobbyOnWide, HasNoArmyBeforeAnEventBegins) {
    // An hour ahead, so the hunt is known but can't be played yet. The menu has to show the next
    // event and neither an army nor the complaint about an empty field.
    EventConfigDataLoader::Hunt()->startTime = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(3600);
    Lobby()->CallAction("ACTION_MENU_TO_HUNT");
    m_player.WaitFor("Next event");
    m_player.Wait(2);
    EXPECT_FALSE(m_player.CanTouch("ENTER_ARMY_EDIT_STATE"));
    EXPECT_FALSE(m_player.Sees(I18n::Translate("No active units on the field.")));
    EventConfigDataLoader::Hunt()->startTime = Corbeline::ServerTime::UtcNow();
    // Changing startTime in the data alone announces nothing. After this call the open menu must
    // offer the army without being entered again.
    EventConfigDataLoader::TellChange();
    m_player.Tap("ENTER_ARMY_EDIT_STATE");
    m_player.WaitForState<ArmyEditState>();
}

/// Raids have none for a player without a clan.
TEST_P(SecondLobbyOnWide, LeadsFromQuestsToAnArmyWhenNoneWasShown) {
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::PVE});
    m_player.WaitForState<EventMenuSubState>();
    m_player.Wait(1.5);
    // What follows is about a lobby that comes from a menu without an army. If the raid menu had
    // one, the test would pass without testing that.
    ASSERT_EQ(Lobby()->GetArmySlotsType(), GameMode::NONE);
    Lobby()->GoTo({});
    m_player.WaitForState<HomeState>();
    // Tapped as soon as home is reached, without the pause that other tests make. The quest then
    // has to find an army to edit although the menu before had none.
    m_player.Tap(Lobby()->Find(LobbyControl::Quests));
    GoWhereQuestIsDone(Data::QuestDataObject::QUEST_UPGRADE_UNIT,
                       *m_player.WaitForState<QuestAndAchievementParentState>(), Lobby()->Overlay());
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(1.5);
    EXPECT_TRUE(TheGame().GetActiveStateOfType<ArmyEditState>()) << "nothing else takes its place";
}

// A figure is clear when its own _Saturation is exactly 0. The search goes down until it meets a
// figure, whose answer counts for that branch, and one clear figure is enough. A place without
// figures doesn't stand out.
static bool StandsOutClearly(const UIComponent& place) {
    if (const auto* figure = dynamic_cast<const UIBundleSpline*>(&place))
        return figure->m_character->p_skeletalAnimation->OwnProperties().Float("_Saturation") == 0;
    return std::ranges::any_of(place.m_childs, [](const auto& child) { return StandsOutClearly(*child); });
}

// The view itself counts too, then everything beneath it.
static bool HasCountdown(const UIComponent& view) {
    return dynamic_cast<const UIEventCountdown*>(&view) ||
           std::ranges::any_of(view.m_childs, [](const auto& child) { return HasCountdown(*child); });
}

/// Who stands out clearly can be visited, whatever the player's rank and whatever goes on.
TEST_P(SecondLobbyOnWide, HasAMapThatKeepsItsWord) {
    const auto openMap = [this] {
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::NONE});
        m_player.WaitForState<ModeMapState>();
        m_player.Wait(1);
        WaitForAnswers();
    };
    // Taps every place and compares what its look promised with what happens. The names of those
    // that open are collected in the order of ModeRow::All(), each with a space after it, so rank
    // 2 gives "pvp saga ". The string catches a map that keeps its promises but promises too
    // little.
    const auto visitAll = [&](const std::string& openModes) {
        std::string open;
        for (const ModeRow& mode : ModeRow::All()) {
            SCOPED_TRACE(mode.event);
            const std::string name = "Event " + std::string(mode.event);
            // Must be read before the tap, which may leave the map and take the figure with it.
            const bool isPromised = StandsOutClearly(*m_player.WaitFor(name));
            m_player.Tap(name);
            m_player.Wait(2.5);
            EXPECT_EQ(TheGame().GetActiveStateOfType<ModeCampState>() != nullptr, isPromised);
            // A place that isn't promised leaves the player on the map, so there is nothing to
            // return from.
            if (!isPromised) continue;
            open += std::string(mode.event) + " ";
            openMap();
        }
        EXPECT_EQ(open, openModes);
    };
    openMap();
    Lobby()->m_playerData->rank = 2;
    EventConfigDataLoader::TellChange();
    visitAll("pvp saga ");
    Lobby()->m_playerData->rank = 8;
    const std::vector<Ref<Data::EventDataObject>> events = GameManager::m_eventDatas;
    // An event of a kind that has no place on the map. With it as the only event, the hunt isn't
    // on, so even rank 8 mustn't make it stand out or open.
    auto* unknown = New<Data::EventDataObject>();
    unknown->eventType = "fishing";
    GameManager::m_eventDatas = {unknown};
    EventConfigDataLoader::TellChange();
    m_player.Wait(0.5);
    EXPECT_FALSE(StandsOutClearly(*m_player.WaitFor("Event hunt")));
    m_player.Tap("Event hunt");
    m_player.Wait(2.5);
    EXPECT_TRUE(TheGame().GetActiveStateOfType<ModeMapState>());
    LeaveForAWhile();  // the new login brings them again
    WaitForAnswers();
    m_player.Wait(1);
    visitAll("pvp saga skirmish hunt pve grb ");
}

TEST_P(SecondLobbyOnWide, HasAMapThatFollowsEventsAndRaids) {
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::NONE});
    m_player.WaitForState<ModeMapState>();
    m_player.Wait(2);
    Data::RaidEncounter* raid = Lobby()->m_playerData->globalRaidData->Encounter();
    // The raid is changed through this pointer below, so without one the test has to stop here.
    ASSERT_TRUE(raid);
    const DateTime now = Corbeline::ServerTime::UtcNow();
    raid->start = now - TimeSpan::FromSeconds(60);
    // The raid began a minute ago. With 7200 seconds left it is running and needs a countdown;
    // with -1 its end has just passed and the countdown must go, without TellChange being called.
    for (const int secondsLeft : {7200, -1}) {
        raid->end = now + TimeSpan::FromSeconds(secondsLeft);
        m_player.Wait(0.2);
        EXPECT_EQ(HasCountdown(*m_player.WaitFor("Event grb")), secondsLeft > 0);
    }
    EventConfigDataLoader::Hunt()->startTime = now + TimeSpan::FromSeconds(3600);
    // The hunt begins in an hour, which is no reason to hide it. Only the rank decides here: with
    // 1 it doesn't stand out, with 8 it does.
    for (const int rank : {1, 8}) {
        Lobby()->m_playerData->rank = rank;
        EventConfigDataLoader::TellChange();
        m_player.Wait(0.5);
        EXPECT_EQ(StandsOutClearly(*m_player.WaitFor("Event hunt")), rank == 8)
            << "what comes can be entered";
    }
    // What lies over the map stays there.
    Lobby()->PauseGame();
    m_player.Wait(1);
    // Makes the map refresh while the menu lies over it. If that closed or covered the menu, the
    // button below couldn't be tapped.
    EventConfigDataLoader::TellChange();
    m_player.Tap("Use the old lobby");
    m_player.WaitFor("Restart");
}

/// The flattest screen that is usual.
class SecondLobbyOnWidest : public SecondLobby {};
// 2100 by 900 is 7 to 3, about 2.33 to 1, so the height is what runs short.
INSTANTIATE_TEST_SUITE_P(Screens, SecondLobbyOnWidest, testing::Values(PlayedOn{2100, 900}));

TEST_P(SecondLobbyOnWidest, ShowsAllOfTheMap) {
    m_player.Tap(Lobby()->Find(LobbyControl::Modes));
    m_player.WaitForState<ModeMapState>();
    TakePicture("home_map_widest");
    // A lambda can't call itself by name, so it gets itself as the first argument. The return type
    // is written out because it couldn't be deduced from a body that already makes the call.
    const auto expectWhole = [this](const auto& self, const UIComponent& from) -> void {
        if (dynamic_cast<const UIFittedText*>(&from)) {
            // PixelOf gives the middle, so half the height lies on either side. A text around 20
            // that is 50 high would begin at -5 and fail.
            const float y = PixelOf(&from).y, half = from.GetActualHeight() / 2;
            EXPECT_GE(y - half, 0);
            EXPECT_LE(y + half, static_cast<float>(m_screenHeight));
        }
        for (const Ref<UIComponent>& child : from.m_childs)
            self(self, *child);
    };
    for (const ModeRow& mode : ModeRow::All()) {
        SCOPED_TRACE(mode.event);
        expectWhole(expectWhole, *m_player.WaitFor("Event " + std::string(mode.event)));
    }
}

TEST_P(SecondLobbyOnWide, FollowsLinks) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    // Pairs each link with the state it must open. The type's name is compared as text, so states
    // of unrelated types fit into one table.
    const struct {
        const char* link;
        std::string_view screen;
    } links[] = {
        {"ACTION_MENU_TO_SHOP_OFFER", ShopSubMenuState::kTypeName},
        {"ACTION_MENU_TO_PVP", MenuBattleState::kTypeName},
        {"ACTION_MENU_TO_SAGA", MenuSagaState::kTypeName},
        {"ACTION_MENU_TO_HUNT", MenuEventHuntState::kTypeName},
        {"ACTION_MENU_TO_SKIRMISH", MenuSkirmishState::kTypeName},
        {"ACTION_MENU_TO_RAID", EventMenuSubState::kTypeName},
        {"ACTION_MENU_TO_GRB", GlobalRaidBossMenuSubState::kTypeName},
        {"ACTION_MENU_TO_CLAN", ClanState::kTypeName},
        {"ACTION_MENU_TO_SEASON_PATH", MenuSeasonOverviewState::kTypeName},
        {"ACTION_GAMEMODE", ModeMapState::kTypeName},
        {"ENTER_ARMY_EDIT_STATE", ArmyEditState::kTypeName},
    };
    for (const auto& [link, screen] : links) {
        SCOPED_TRACE(link);
        ASSERT_TRUE(Lobby()->HasSideScreen(link));
        Lobby()->CallAction(link);
        m_player.WaitUntil(
            [&screen = screen] {
                const State* open = TheGame().GetCurrentState();
                // The wanted state may be a parent of the current one, for example when a menu has
                // opened a part of its own. Reaching null means that it isn't open yet, and the
                // wait goes on.
                while (open && open->TypeName() != screen)
                    open = open->m_parentState;
                return open != nullptr;
            },
            "the place");
        m_player.Wait(2);
        // Back home after each link, so that none of them profits from where the one before has
        // led.
        Lobby()->GoTo({});
        m_player.WaitForState<HomeState>();
        m_player.Wait(1);
    }
    // An address that isn't one of the game's own links must be turned down, or the assertion in
    // the loop would prove nothing.
    EXPECT_FALSE(Lobby()->HasSideScreen("https://elsewhere"));
}

TEST_P(SecondLobbyOnWide, LeadsToOffersThatCanStillBeBought) {
    m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
    // Asks the link anew where it would lead, without going there. The answer therefore has to
    // follow the shop's present data and can't be one remembered from before.
    const auto expectLeadTo = [](ShopTab tab, const char* block) {
        const LobbyPlace place = Way::Find("ACTION_MENU_TO_SHOP_OFFER")->place(*Lobby());
        EXPECT_EQ(place.shopTab, tab) << block;
        EXPECT_EQ(place.block, block);
    };
    // Nothing is paid: the offer just has no purchases left. It must be among the purchases, as
    // what Find gives is dereferenced at once.
    const auto buy = [](const char* offer) {
        (*ShopDataManager::CurrentShopData()->purchases.Find(offer))->purchasesLeft = 0;
    };
    // The order of preference is walked down step by step: the single offer, then the season's
    // offers, then the starter pack, and at last the wagons. Each step uses up what the one before
    // led to, so the steps can't be reordered.
    expectLeadTo(ShopTab::offers, "singleOffer");
    buy("ironBundle");
    expectLeadTo(ShopTab::offers, "seasonOffers");
    buy("campaignBundle");
    expectLeadTo(ShopTab::offers, "armyStarterPack");
    PurchasableItem& pack =
        ShopDataManager::CurrentShopData()->GetShopBlockWithItem("starterPack")->items.front();
    // A pack is used up by its sequence and not by purchasesLeft. With a length of 3, an index of
    // 3 means that no step remains.
    pack.currentSequenceIndex = pack.sequenceLength;
    expectLeadTo(ShopTab::wagons, "");
}

}  // namespace
}  // namespace Brindlemark
