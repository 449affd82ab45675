#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "data/Config.h"
#include "data/Donations.h"
#include "data/Player.h"
#include "editor/GizmoManager.h"
#include "engine/Files.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "main/Game.h"
#include "main/TroubledServer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/BattleState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/MenuState.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/Realtime.h"
#include "support/KeptAccount.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

/// A player with two armies, of which the second has only one group.
class Armies : public PlayedScreens {
  protected:
    void SetUp() override {
        PlayedScreens::SetUp();
        const Ref<MenuState> menu = m_player.WaitForState<MenuState>();
        const Data::LevelMeta& first = *Self().levels.front();
        const Ref<Data::LevelMeta> second = first.DeepCopy<Data::LevelMeta>();
        second->version = "slot_1";
        second->slide = "field_snow";
        second->unitGroupsOnSlide.Edit().resize(1);
        auto* armies = New<Data::LevelListUpdateData>();
        armies->activeArmy = first.version;
        armies->levels = {second};
        bool isSaved = false;
        armies->SendToServer({menu, [&](HttpC*) { isSaved = true; }}, {menu, [](HttpC*) {}});
        m_player.WaitUntil([&] { return isSaved; }, "the server's answer");

        Main::m_currentGame->Login(true);
        m_player.WaitUntil(
            [&] { return menu->IsRetired() || !Lobby() || Lobby()->m_childMenuState != menu; });
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
    }
    static Data::PlayerData& Self() { return *static_cast<Game*>(Main::m_currentGame.Get())->m_playerData; }
    static BaseState* Lobby() { return Main::m_currentGame->GetActiveStateOfType<BaseState>(); }
    static int UnitCount() { return BrindlemarkUnitSystem::Get().m_singleUnits.Count(); }

    void FlickArmies(float by) {
        m_player.WaitFor("Left scroller");
        const Vector2 besideTheArmy(0.08f * static_cast<float>(m_screenWidth),
                                    0.5f * static_cast<float>(m_screenHeight));
        m_player.FlickAt(besideTheArmy, {0, by});
        m_player.WaitUntil([] { return Lobby()->m_leftScroller->IsIdle(); }, "the army's field");
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, Armies, kWideAndTablet);

TEST_P(Armies, AreChosenByAFlick) {
    const int units = UnitCount();
    const auto current = [] { return std::string(Lobby()->m_currentLevelData->version); };
    const auto firstPlace = [] {
        return BrindlemarkUnitSystem::Get().m_singleUnits.At(0)->m_TC->transform->Position();
    };
    EXPECT_EQ(current(), "0.0.1");
    TakePicture("armies_1_first");
    FlickArmies(0.3f);
    EXPECT_EQ(current(), "slot_1");
    EXPECT_LT(UnitCount(), units);
    EXPECT_GT(UnitCount(), 0);
    EXPECT_LT(std::abs(firstPlace().y), Lobby()->m_currentLevel->m_editHeight / 2)
        << "it stands on its field";
    TakePicture("armies_2_second");
    for (int i = 0; i < 2; ++i)
        FlickArmies(0.3f);
    EXPECT_EQ(current(), "slot_2") << "there is no fourth army";
    for (int i = 0; i < 2; ++i)
        FlickArmies(-0.3f);
    EXPECT_EQ(current(), "0.0.1");
    EXPECT_EQ(UnitCount(), units);
    TakePicture("armies_3_first_again");
}

/// While a finger drags it, the armies' strip has all touches.
TEST_P(Armies, LeaveTouchesToOthersOnceTheirStripIsStopped) {
    using Scroller = BackgroundScrollerRight;
    for (const char* event : {Scroller::EVENT_DISABLE_SCROLLER, Scroller::EVENT_RESET_SCROLLER_STATE}) {
        SCOPED_TRACE(event);
        Vector2 finger(0.08f * static_cast<float>(m_screenWidth), 0.5f * static_cast<float>(m_screenHeight));
        Engine::Input::FingerDown(0, finger);
        for (int i = 0; i < 10; ++i) {
            Step();
            Engine::Input::FingerMove(0, finger += Vector2(0, 10));
        }
        Step();
        EXPECT_FALSE(m_player.CanTouch("SCROLL CANVAS"));
        EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, event, SlideVisibilityData::LEFT);
        Engine::Input::FingerUp(0, finger);
        m_player.Wait(2);
        EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
        EXPECT_FALSE(Lobby()->m_currentLevel->GetAllUnitGroups().front()->m_TC->parent)
            << "the army hangs on the strip only while that moves";
        EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_ENABLE_SCROLLER,
                                     SlideVisibilityData::LEFT);
    }
}

TEST_P(Armies, RollUnderAFlickFromAButtonNotUnderOneThatSlips) {
    const UIComponent* button = Lobby()->Find(LobbyControl::ArmyEdit);
    m_player.Flick(button, {0, 0.3f});
    m_player.WaitUntil([] { return std::string(Lobby()->m_currentLevelData->version) == "slot_1"; },
                       "the second army");
    m_player.Drag(button, {0, -0.018f});
    m_player.WaitForState<ArmyEditState>();
}

TEST_P(Armies, CanBeEditedOneAfterTheOther) {
    const auto groups = [] { return Lobby()->m_currentLevel->GetUnitGroupNodes(); };
    m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));
    auto* editor = m_player.WaitForState<ArmyEditState>();
    m_player.Wait(1);
    const size_t first = groups().size();
    editor->TakeBack(groups().front());
    FlickArmies(0.3f);
    EXPECT_EQ(groups().size(), 1u);
    TakePicture("armies_5_second_in_editor");
    editor->Clear();
    FlickArmies(-0.3f);
    EXPECT_EQ(groups().size(), first - 1);
    FlickArmies(0.3f);
    EXPECT_EQ(groups().size(), 0u);
    m_player.Wait(2);
    WaitForAnswers();
    const auto account = Backend::ReadAccount();
    std::map<std::string, size_t> stored;
    for (const Ref<Data::LevelMeta>& army : account->player->levels)
        stored[army->version] = army->unitGroupsOnSlide->size();
    EXPECT_EQ(stored["0.0.1"], first - 1);
    EXPECT_EQ(stored["slot_1"], 0u);
}

/// Who has forgotten half of it hears so before it is too late to learn from it.
TEST_P(Armies, ArePointedOutWhenTheyCouldBeStronger) {
    FlickArmies(0.3f);
    const std::string text = I18n::Translate("Army power not fully used.");
    m_player.WaitFor(text);
    m_player.WaitFor("Hand");
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<Data::FragmentRequestDataObject> request = New<Data::FragmentRequestDataObject>();
    Ref<Data::DonorData>& donor = request->donors["somebody"];
    donor = New<Data::DonorData>();
    donor->dons = 1;
    Self().fragmentRequest = request;
    m_player.Wait(1);
    EXPECT_TRUE(request->HasUnseenDonors()) << "news wait until the player can read them";
    EXPECT_TRUE(m_player.Sees(text));
    EXPECT_FALSE(m_player.Sees("Hand")) << "it has shown how to flick";
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<BattleState>());
    m_player.TakePicture("armies_4_weak");
    m_player.WaitForState<BattleState>();
    m_player.WaitUntilGone(text);
}

TEST_P(Armies, HaveToHaveUnits) {
    m_player.Wait(1);
    BrindlemarkLevel& army = *Lobby()->m_currentLevel;
    army.m_isValidArmy = army.m_hasHealers = false;
    m_player.WaitFor("Hand");
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.WaitUntilGone("Hand");
    m_player.WaitFor(I18n::Translate("No active units on the field."));
    m_player.Wait(3);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<BattleState>());
    EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
}

class TouchedArmy : public PlayedGame {
  protected:
    /// The middle of the first group.
    void TapArmy() {
        const UnitGroup& group = *Lobby()->m_currentLevel->GetAllUnitGroups().front();
        const Vector2 pixel(CameraS::m_mainCamera->WorldToScreen(group.m_TC->transform->Position()));
        m_player.TapAt(pixel);
        Step();
    }
    static BaseState* Lobby() { return Main::m_currentGame->GetActiveStateOfType<BaseState>(); }
    static size_t Selected() { return Corbeline::GizmoManager::GetSelection().size(); }
};

TEST_F(TouchedArmy, TellsTheOpenScreenOfItsSelection) {
    m_player.WaitForState<MenuState>();
    m_player.Wait(2);
    std::string log;
    Lobby()->SetAction("ENTER_ARMY_EDIT_STATE",
                       State::Action(Lobby(), [&log](const std::string&) { log += "editor;"; }));
    State* tab = Main::m_currentGame->GetCurrentState();
    for (const char* action :
         {MenuState::ACTION_SUBSTATE_UNIT_SELECTED, MenuState::ACTION_SUBSTATE_UNIT_UNSELECTED,
          MenuState::ACTION_SUBSTATE_TOUCH, MenuState::ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED})
        tab->SetAction(action, State::Action(tab, [&log](const std::string& key) {
                           log += key.substr(sizeof "ACTION_SUBSTATE") + ";";
                       }));
    TapArmy();
    EXPECT_EQ(std::exchange(log, {}), "editor;UNIT_SELECTED;");
    EXPECT_EQ(Selected(), 1u);
    const auto tapGround = [this] {
        m_player.TapAt({200, 450});
        Step();
    };
    tapGround();
    EXPECT_EQ(std::exchange(log, {}), "UNIT_UNSELECTED;");
    EXPECT_EQ(Selected(), 0u);
    tapGround();
    EXPECT_EQ(std::exchange(log, {}), "TOUCH;");
    Lobby()->m_childMenuState->DisableUnitSelections();
    TapArmy();
    EXPECT_EQ(std::exchange(log, {}), "TOUCH_WHEN_SELECTION_DISABLED;");
}

TEST_F(TouchedArmy, TheRealTimeConnectionComesBackUnnoticed) {
    using Status = Centrifugo::CentrifugoWebsocketProtobuf::Status;
    const Ref<MenuState> menu = m_player.WaitForState<MenuState>();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {}, "none");
    const ScopedValue between(address, server.Address());
    Main::m_currentGame->Login(true);
    m_player.WaitUntil([&] { return menu->IsRetired(); });
    m_player.WaitForState<MenuState>();
    const auto is = [](Status status) { return Lobby()->m_realtimeConnection->m_status == status; };
    m_player.WaitUntil([&] { return m_player.CanTouch("SCROLL CANVAS"); }, "the camp");
    for (int i = 0; i < 2; ++i) {
        m_player.WaitUntil([&] { return is(Status::CONNECTED); }, "the real-time connection");
        server.BreakSockets();
        m_player.WaitUntil([&] { return !is(Status::CONNECTED); }, "its end");
        EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
    }
    WaitForAnswers();
}

}  // namespace
}  // namespace Brindlemark
