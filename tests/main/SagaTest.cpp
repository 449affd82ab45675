#include "base/Numbers.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/GameConfig.h"
#include "engine/Camera.h"
#include "engine/TextRenderer.h"
#include "framework/TransformS.h"
#include "main/MainRoad.h"
#include "meta/progression/RankUpRewardsState.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/saga/WorldMap.h"
#include "meta/saga/WorldMapNode.h"
#include "meta/saga/WorldMapState.h"
#include "ui/widgets/UITextbox.h"

namespace Brindlemark {
namespace {

/// The saga between its battles, for a player who is in the middle of the second chapter.
class Saga : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { Place(player, {1, 1, 4}); });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(1);
        GoToSaga();
    }

    static void Place(Data::PlayerData& player, const SagaPosition& place) {
        player.saga->region = place.region;
        player.saga->chapter = place.chapter;
        player.saga->index = place.index;
    }
    /// As after a battle that was won.
    void ComeBackAt(const SagaPosition& place) {
        Place(*Lobby()->m_playerData, place);
        Lobby()->GoHome(GameMode::SAGA);
        m_player.WaitForState<MenuSagaState>();
    }
    UIWorldMap& OpenMap() {
        m_player.Tap(Lobby()->Find(LobbyControl::WorldMap));
        m_player.WaitForState<WorldMapState>();
        return *dynamic_cast<UIWorldMap*>(m_player.WaitFor("World map")->GetRoot());
    }
    static UIWorldMapLocationNode* Region(const UIWorldMap& map, int number) {
        return map.m_worldMap->m_worldMapAnimation->NodeOf(number);
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, Saga, kAllScreensAndLobbies);

TEST_P(Saga, ShowsTheChapterAndWhatCanBeEntered) {
    TakePicture("saga_chapter");
    EXPECT_GT(BrindlemarkUnitSystem::Get().m_singleUnits.Count(), 0) << "there is an army for it";
    m_player.Tap("Saga node 20");
    m_player.WaitFor("Win encounter 19 first");
    TakePictureNow("saga_locked_node");
    m_player.Wait(3);  // until the text has gone
    m_player.Tap("Saga node 15");
    m_player.WaitFor("You have already won here");
}

TEST_P(Saga, ShowsHowThePlayerComesFurther) {
    ComeBackAt({1, 1, 5});
    m_player.Wait(1);
    TakePictureNow("saga_next_encounter");
    ComeBackAt({1, 2, 0});
    m_player.WaitFor("A new chapter begins!");
    m_player.Wait(1);
    TakePictureNow("saga_next_chapter");
}

TEST_P(Saga, FollowsWhatThePlayerWinsOnAnotherDevice) {
    const Ref<Data::PlayerData> answer = Self().DeepCopy<Data::PlayerData>();
    Place(*answer, {1, 1, 7});
    Lobby()->SetPlayerData(answer);
    m_player.Wait(2);
    m_player.Tap("Saga node 20");
    m_player.WaitFor("You have already won here");
}

TEST_P(Saga, HasAMapOfItsRegions) {
    const UIWorldMap& map = OpenMap();
    const auto& number = dynamic_cast<const UITextBase&>(*m_player.WaitFor("1"));
    EXPECT_LT(TextMeshS::GetTextSize(number.m_tmc).y, 1.3f * number.GetActualHeight()) << "it fits its disc";
    TakePicture("saga_map");
    m_player.Tap(Region(map, 1));
    m_player.WaitFor("14/30 Cleared");
    TakePicture("saga_map_region");
    m_player.Tap("GO!");
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<WorldMapState>(); },
                       "the end of the map");

    Lobby()->m_playerData->saga->sagaComplete = true;
    ComeBackAt({1, 1, 4});
    m_player.WaitFor("You have won the whole saga. More is to come!");
    m_player.Tap(Region(OpenMap(), 1));
    m_player.WaitFor("30/30 Cleared");
}

TEST_P(Saga, NamesTheUnitsOfItsRegionsWhole) {
    Corbeline::LanguageManager::SetLocale("ru-RU");  // has long names
    const UIWorldMap& map = OpenMap();
    map.m_worldMap->SetScrollPositionToChild(Region(map, 2));
    m_player.Tap(Region(map, 2));
    for (const char* unit : {"SunSeerGroup", "TreantGroup"}) {
        const auto& name = dynamic_cast<const UITextBase&>(*m_player.WaitFor(I18n::Translate(unit)));
        Engine::TextRenderer& text = *name.m_tmc->m_textMesh;
        const int shown = text.VertexCount();
        text.m_format.overflow = Engine::TextOverflow::Show;
        EXPECT_EQ(shown, text.VertexCount()) << I18n::Translate(unit);
    }
    Corbeline::LanguageManager::SetLocale("en-US");
}

TEST_P(Saga, LetsTheMapBeDragged) {
    const UIWorldMap& map = OpenMap();
    m_player.Wait(1);
    const Vector2 before = map.m_worldMap->ScrollPosition();
    for (int i = 0; i < 2; ++i)
        m_player.Drag("World map window", {-0.4f, 0});
    EXPECT_NE(map.m_worldMap->ScrollPosition().x, before.x);
    TakePicture("saga_map_dragged");
    m_player.Tap(Region(map, 2));
    m_player.WaitFor("Win region 1 first");
    TakePicture("saga_map_locked_region");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("Win region 1 first");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<WorldMapState>(); },
                       "the end of the map");
}

TEST_P(Saga, OpensANewRegion) {
    ComeBackAt({2, 0, 0});
    m_player.WaitForState<WorldMapState>();
    const auto& map = dynamic_cast<UIWorldMap&>(*m_player.WaitFor("World map")->GetRoot());
    m_player.Wait(0.7);
    const UIComponent* last = Region(map, 1);
    const Vector2 seen(last->m_camera->WorldToScreen(last->m_TC->transform->Position()));
    EXPECT_TRUE(seen.x > 0 && seen.x < static_cast<float>(m_screenWidth) && seen.y > 0 &&
                seen.y < static_cast<float>(m_screenHeight))
        << "the flight sets off there";
    TakePictureNow("saga_region_before");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(2);
    TakePictureNow("saga_region_flight");
    m_player.WaitFor("Tap to unlock");
    TakePicture("saga_region_unlock");
    m_player.Tap("Region 2");
    m_player.WaitForState<RankUpRewardsState>();
    m_player.WaitFor("A new region!");
    TakePicture("saga_region_rewards");
    m_player.WaitUntil(
        [this] {
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
            return !Main::m_currentGame->GetActiveStateOfType<RankUpRewardsState>();
        },
        "the end of the celebration");
    TakePicture("saga_region_open");
    const Vector2 place = map.m_worldMap->ScrollPosition();
    m_player.Drag("World map window", {0.4f, 0});
    EXPECT_NE(map.m_worldMap->ScrollPosition().x, place.x);
    m_player.Tap("Back");
    m_player.WaitFor("A new chapter begins!");
    TakePicture("saga_region_first_chapter");
    m_player.Wait(3);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<WorldMapState>()) << "it is shown once";
}

/// Encounters can come before the rules that announce them.
TEST_P(Saga, OpensARegionBeyondItsAnnouncedEnd) {
    GameConfig::m_sagaConfig.m_sagaEndConfig->sagaEndRegion = 1;
    ComeBackAt({2, 0, 0});
    m_player.WaitFor("Tap to unlock");
    m_player.Tap("Region 2");
    m_player.WaitForState<RankUpRewardsState>();
}

}  // namespace
}  // namespace Brindlemark
