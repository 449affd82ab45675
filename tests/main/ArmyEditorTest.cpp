#include <array>
#include <set>

#include "Long.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Units.h"
#include "editor/GizmoManager.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "engine/TextRenderer.h"
#include "engine/Texture.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TextMeshS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "main/MainRoad.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/army/UnitInfoState.h"
#include "meta/battle/BattleState.h"
#include "meta/collection/UnitCard.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ResourceBar.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/widgets/UITextbox.h"

namespace Brindlemark {
namespace {

class ArmyEditor : public MainRoad {
  protected:
    void SetUp() override {
        MainRoad::SetUp();
        GoToCamp();
        m_player.Wait(2);
    }
    static ArmyEditState* Editor() { return Main::m_currentGame->GetActiveStateOfType<ArmyEditState>(); }
    static size_t GroupCount() { return Lobby()->m_currentLevel->GetUnitGroupNodes().size(); }
    static Vector2 PlaceOf(const UnitGroup& group) {
        return Vector2(CameraS::m_mainCamera->WorldToScreen(group.m_TC->transform->Position()));
    }
    /// A shorter touch also tells about the group.
    void TapArmy() {
        m_player.TapAt(PlaceOf(*Lobby()->m_currentLevel->GetAllUnitGroups().front()), 0.4);
        m_player.WaitForState<ArmyEditState>();
        m_player.Wait(1);
    }
    /// Moves the finger there and leaves it down.
    void MoveFinger(Vector2 to, double seconds = 0.5) {
        const Vector2 from = m_finger;
        const int frames = static_cast<int>(seconds * 60);
        for (int i = 1; i <= frames; ++i) {
            m_finger = from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames));
            Engine::Input::FingerMove(0, m_finger);
            Step();
        }
        Step(10);  // what hangs on it comes to rest
    }
    void PutFinger(Vector2 at) {
        m_finger = at;
        Engine::Input::FingerDown(0, at);
        Step();
    }
    void LiftFinger() {
        Engine::Input::FingerUp(0, m_finger);
        Step();
    }
    Vector2 OnScreen(float x, float y) const {
        return {x * static_cast<float>(m_screenWidth), y * static_cast<float>(m_screenHeight)};
    }
    static UICDraggableUnit* CardOf(const std::string& group) {
        auto* units = Main::m_currentGame->GetActiveStateOfType<ArmyUnitsState>();
        Data::InventoryUnit unit;
        unit.groupName = group;
        return units->CardOf(unit);
    }
    Vector2 m_finger{0};

    void CloseWithKey() {
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return !Editor(); }, "the end of the editor");
        m_player.Wait(0.5);
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, ArmyEditor, kAllScreensAndLobbies);

TEST_P(ArmyEditor, OpensFromTheArmyAndFromItsButton) {
    TapArmy();
    // Beside the way out.
    EXPECT_TRUE(m_player.CanTouch(Lobby()->Components()->m_resourceBar->GetResource("gems")));
    TakePicture("editor_1_open");
    CloseWithKey();
    TakePicture("editor_2_closed");
}

TEST_P(ArmyEditor, HasAGapInItsBorderOnlyForTheButtonsThatChangeTheArmy) {
    using Events = Brindlemark::Lobby;
    TapArmy();
    FtueSteps& next = GameManager::m_ftueManager->m_nextFtueStep;
    const FtueSteps none = next;
    for (const FtueSteps step : {none, FtueSteps::addUnits2}) {  // the second has no such buttons yet
        next = step;
        EventS::SendEventImmidiately(Events::EVENT_SOURCE, Events::EVENT_PRESET_SCROLL_ENDED);
        EntityManager::Update();
        const std::vector<Entity*> borders = EntityManager::GetEntitiesByTag("Army border");
        ASSERT_EQ(borders.size(), 1u);
        const size_t lines = EntityManager::GetComponentsByEntity<TransformC>(borders.front()).size();
        EXPECT_EQ(lines, step == none ? 5u : 4u);
    }
    next = none;
}

TEST_P(ArmyEditor, LetsNoBattleBeginBelowIt) {
    TapArmy();
    UIComponent* surface = Lobby()->BattleSurface();
    Lobby()->StartBattlesFrom(surface);  // as raids do whenever something changes
    EXPECT_FALSE(surface->m_TAC->d_TouchEventDelegate);
    CloseWithKey();
    EXPECT_TRUE(surface->m_TAC->d_TouchEventDelegate);
}

TEST_P(ArmyEditor, GroupsGoToTheirCardsAndBackUnderOneFinger) {
    TapArmy();
    const size_t groups = GroupCount();
    const int power = Lobby()->m_currentLevel->armyPower;
    const Ref<UnitGroup> first = Lobby()->m_currentLevel->GetUnitGroupNodes().front()->GetUnitGroup();
    const std::string name = Lobby()->m_currentLevel->GetUnitGroupNodes().front()->m_groupName;
    const std::string id = Lobby()->m_currentLevel->GetUnitGroupNodes().front()->m_inventoryId;
    PutFinger(PlaceOf(*first));
    for (int i = 0; i < 3; ++i) {
        MoveFinger(OnScreen(0.75f, 0.4f), i == 1 ? 0.05 : 0.5);
        EXPECT_LT(glm::distance(PixelOf(CardOf(name)->m_childs.back()), m_finger),
                  0.15f * static_cast<float>(m_screenHeight))
            << "it doesn't leave the finger";
        EXPECT_EQ(GroupCount(), groups - 1);
        EXPECT_LT(Lobby()->m_currentLevel->armyPower, power);
        if (i == 0) TakePictureNow("editor_3_card_under_finger");
        MoveFinger(OnScreen(0.2f, 0.5f));
        EXPECT_EQ(GroupCount(), groups);
        if (i == 0) TakePictureNow("editor_4_group_under_finger");
    }
    LiftFinger();
    EXPECT_EQ(Lobby()->m_currentLevel->armyPower, power);
    m_player.Wait(1);
    const UnitGroupNode* placed = Lobby()->m_currentLevel->GetUnitNode(name, id);
    ASSERT_TRUE(placed);
    const Vector2 place = PlaceOf(*placed->GetUnitGroup());
    EXPECT_LT(glm::distance(place, m_finger), 0.15f * static_cast<float>(m_screenHeight))
        << "but for the room that others need";

    // Who pulls the plug now finds the army as it is.
    const auto stored = [] { return Stored()->levels.front()->unitGroupsOnSlide->size(); };
    // Let go over the cards, it stays there until its card is dragged.
    PutFinger(place);
    MoveFinger(OnScreen(0.75f, 0.4f));
    MoveFinger(PixelOf(CardOf(name)));
    LiftFinger();
    m_player.Wait(1);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>()) << "it was no tap";
    EXPECT_EQ(GroupCount(), groups - 1);
    TakePictureNow("editor_5_taken_back");
    m_player.Wait(0.5);
    WaitForAnswers();
    EXPECT_EQ(stored(), groups - 1);
    m_player.Drag(CardOf(name), {-0.75f, 0.05f});
    EXPECT_EQ(GroupCount(), groups);
    m_player.Wait(1);
    TakePictureNow("editor_6_full_again");
    CloseWithKey();
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.WaitForState<BattleState>();
}

TEST_P(ArmyEditor, PutsGroupsWhereAQuickFingerLetsThemGo) {
    TapArmy();
    const std::string name = "SpearmanGroup";  // wider ones would reach the field's edge
    Editor()->Clear();                         // the others would push it away
    m_player.Wait(0.5);
    const auto height = static_cast<float>(m_screenHeight);
    const Vector2 card = PixelOf(CardOf(name)), target = OnScreen(0.25f, 0.5f);
    m_player.FlickAt(card, (target - card) / height, 0.2);
    m_player.Wait(0.5);
    ASSERT_EQ(GroupCount(), 1u);
    const UnitGroup& group = *Lobby()->m_currentLevel->GetAllUnitGroups().front();
    EXPECT_LT(glm::distance(PlaceOf(group), target), 0.01f * height);
    m_player.FlickAt(target, {0, 0.15f}, 0.2);
    m_player.Wait(0.5);
    EXPECT_LT(glm::distance(PlaceOf(group), target + Vector2(0, 0.15f * height)), 0.01f * height);
}

/// However quickly or shortly a group is dragged, only a tap tells about it.
TEST_P(ArmyEditor, TellsAboutGroupsThatAreTappedNotAboutThoseThatAreDragged) {
    TapArmy();
    const std::string name = Lobby()->m_currentLevel->GetUnitGroupNodes().front()->m_groupName;
    const auto height = static_cast<float>(m_screenHeight);
    const Vector2 front = OnScreen(0.46f, 0.5f), back = OnScreen(0.2f, 0.5f);
    const Vector2 card = PixelOf(CardOf(name));
    const struct {
        const char* what;
        Vector2 from, to;
        double seconds;
    } drags[] = {
        {"to the front row", card, front, 0.1},
        {"the same slowly", card, front, 0.6},
        {"far away", card, back, 0.1},
        {"a nudge", back, back + Vector2(0, 0.04f * height), 0.05},
    };
    for (const auto& [what, from, to, seconds] : drags) {
        SCOPED_TRACE(what);
        if (from == card) Editor()->Clear();
        m_player.Wait(0.5);
        m_player.FlickAt(from, (to - from) / height, seconds);
        m_player.Wait(0.5);
        EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>());
        ASSERT_EQ(GroupCount(), 1u);
    }
    m_player.TapAt(PlaceOf(*Lobby()->m_currentLevel->GetAllUnitGroups().front()));
    m_player.WaitForState<MenuStateUnitInfo>();
}

TEST_P(ArmyEditor, TellsNothingOfAGroupThatASecondFingerTapsWhileItIsDragged) {
    TapArmy();
    const auto height = static_cast<float>(m_screenHeight);
    const Ref<UnitGroupNode> node = Lobby()->m_currentLevel->GetUnitGroupNodes().front();
    const struct {
        const char* what;
        float to;
        double seconds;
        int taps;
    } drags[] = {{"as the drag begins", 0.4f, 0.02, 1}, {"twice, later", 0.6f, 0.5, 2}};
    for (const auto& [what, to, seconds, taps] : drags) {
        SCOPED_TRACE(what);
        PutFinger(PlaceOf(*node->GetUnitGroup()));
        MoveFinger(OnScreen(0.25f, to), seconds);
        const Vector2 second = m_finger + Vector2(0.02f * height, 0);
        for (int i = 0; i < taps; ++i) {
            Engine::Input::FingerDown(1, second);
            Step(2);
            Engine::Input::FingerUp(1, second);
            Step(2);
        }
        LiftFinger();
        m_player.Wait(0.5);
        ASSERT_FALSE(Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>());
    }
    m_player.TapAt(PlaceOf(*node->GetUnitGroup()));
    m_player.WaitForState<MenuStateUnitInfo>();
}

TEST_P(ArmyEditor, DragsGroupsBesideAHandThatRests) {
    TapArmy();
    const Ref<UnitGroupNode> node = Lobby()->m_currentLevel->GetUnitGroupNodes().front();
    const Vector2 rests[] = {OnScreen(0.12f, 0.5f), OnScreen(0.75f, 0.4f)};  // on the field and on the cards
    for (float to = 0.3f; const Vector2& rest : rests) {
        Engine::Input::FingerDown(1, rest);
        Step(2);
        PutFinger(PlaceOf(*node->GetUnitGroup()));
        MoveFinger(OnScreen(0.25f, to));
        EXPECT_LT(glm::distance(PlaceOf(*node->GetUnitGroup()), m_finger),
                  0.1f * static_cast<float>(m_screenHeight));
        LiftFinger();
        Engine::Input::FingerUp(1, rest);
        m_player.Wait(0.5);
        to = 0.65f;
    }
}

/// The finger that dragged it rolls to no other army then. The next one can.
TEST_P(ArmyEditor, KeepsAGroupWhereAHandHasEndedItsDrag) {
    const auto shown = [] { return Lobby()->m_inventory->m_armySlots->GetActiveArmySlot()->m_currentIndex; };
    TapArmy();
    const Vector2 ground = OnScreen(0.12f, 0.3f);
    const Ref<UnitGroupNode> node = Lobby()->m_currentLevel->GetUnitGroupNodes().front();
    PutFinger(PlaceOf(*node->GetUnitGroup()));
    MoveFinger(OnScreen(0.25f, 0.5f));
    Engine::Input::FingerDown(1, ground);
    Step(2);
    Engine::Input::FingerUp(1, ground);
    const Vector2 place = PlaceOf(*node->GetUnitGroup());
    MoveFinger(OnScreen(0.25f, 0.8f), 0.1);
    LiftFinger();
    m_player.Wait(2);
    EXPECT_EQ(shown(), 0);
    EXPECT_LT(glm::distance(PlaceOf(*node->GetUnitGroup()), place),
              0.05f * static_cast<float>(m_screenHeight));
    WaitForAnswers();
    EXPECT_NEAR(Stored()->levels.front()->unitGroupsOnSlide->front()->positionX, node->m_position.x, 0.1f);
    m_player.FlickAt(ground, {0, 0.4f});
    m_player.WaitUntil([&] { return shown() != 0; }, "another army");
}

/// The dots of the armies stand there, too.
TEST_P(ArmyEditor, TakesGroupsAtTheEdgeByTheirOuterSide) {
    TapArmy();
    const Ref<UnitGroup> group = Lobby()->m_currentLevel->GetAllUnitGroups().front();
    const Vector2 dots = PixelOf(m_player.WaitFor("Army presets"));
    PutFinger(PlaceOf(*group));
    MoveFinger({0, dots.y});
    LiftFinger();
    m_player.Wait(0.5);
    m_player.TapAt(OnScreen(0.15f, 0.3f));  // the ring goes
    m_player.Wait(0.5);
    TakePicture("editor_group_at_edge");
    Vector2 outermost = PlaceOf(*group);
    for (const Ref<UnitBase>& unit : group->m_children) {
        const Vector2 place(CameraS::m_mainCamera->WorldToScreen(unit->m_TC->transform->Position()));
        if (place.x < outermost.x) outermost = place;
    }
    PutFinger(outermost);
    MoveFinger(OnScreen(0.3f, 0.5f));
    LiftFinger();
    EXPECT_GT(PlaceOf(*group).x, 0.2f * static_cast<float>(m_screenWidth));
}

/// Not the whole army, for another one.
TEST_P(ArmyEditor, DragsGroupsWhileAnotherTabIsOpen) {
    TapArmy();
    m_player.Tap("Looks");
    m_player.Wait(0.5);
    const Ref<UnitGroup> group = Lobby()->m_currentLevel->GetAllUnitGroups().back();
    const Vector2 start = PlaceOf(*group);
    m_player.DragAt(start, {0, 0.2f});
    m_player.Wait(0.5);
    ASSERT_FALSE(group->IsRetired());
    EXPECT_GT(PlaceOf(*group).y, start.y + 0.1f * static_cast<float>(m_screenHeight));
    EXPECT_TRUE(Main::m_currentGame->GetActiveStateOfType<ArmyUnitsState>());
}

/// Several fingers can do that.
TEST_P(ArmyEditor, LetsGoOfAGroupWhoseArmyIsRolledAway) {
    using Events = Brindlemark::Lobby;
    using Scroller = BackgroundScrollerRight;
    TapArmy();
    PutFinger(PlaceOf(*Lobby()->m_currentLevel->GetAllUnitGroups().front()));
    EventS::SendEvent(Events::EVENT_SOURCE, Events::EVENT_PRESET_SCROLL_STARTED);
    LiftFinger();  // its window is about to open
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    PutFinger(PlaceOf(*Lobby()->m_currentLevel->GetAllUnitGroups().front()));
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_CHANGE_PRESET, 1);
    MoveFinger(OnScreen(0.25f, 0.5f));
    LiftFinger();
    EXPECT_EQ(GroupCount(), 0u);
}

/// Whatever they have done, short of leaving.
TEST_P(ArmyEditor, WorksAfterFiveFingersHavePlayedAtOnce) {
    Random chance(m_screenWidth);
    TapArmy();
    for (int round = 0; round < WholeOrShort(150, 3); ++round) {
        SCOPED_TRACE(round);
        std::array<Vector2, 5> hand{};
        for (int i = 0; i < 300; ++i) {
            const int finger = chance.Range(0, 5);
            Vector2& place = hand[static_cast<size_t>(finger)];
            const float what = chance.Value();
            if (what < 0.1f)
                Engine::Input::FingerDown(
                    finger, place = OnScreen(chance.Range(0.05f, 0.8f), chance.Range(0.15f, 0.85f)));
            else if (what < 0.15f)
                Engine::Input::FingerUp(finger, place);
            else
                Engine::Input::FingerMove(finger, place += chance.InsideUnitCircle() * 60.0f);
            Step();
        }
        for (int finger = 0; finger < 5; ++finger)
            Engine::Input::FingerUp(finger, hand[static_cast<size_t>(finger)]);
        m_player.Wait(1);
        while (!m_player.CanTouch("Units")) {
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(1);
        }
        m_player.Tap("Units");  // hints close
        Editor()->Select(nullptr);
        m_player.Wait(1);
        for (const Ref<UnitGroupNode>& node : Lobby()->m_currentLevel->GetUnitGroupNodes()) {
            const Vector2 start = PlaceOf(*node->GetUnitGroup());
            if (start.x < OnScreen(0.15f, 0).x) continue;  // below the armies' buttons
            PutFinger(start);
            const UnitGroupNode* taken = ArmyFieldState::SelectedGroup();
            ASSERT_TRUE(taken);
            MoveFinger(OnScreen(0.25f, start.y > OnScreen(0, 0.5f).y ? 0.35f : 0.65f));
            EXPECT_LT(glm::distance(PlaceOf(*taken->GetUnitGroup()), m_finger), OnScreen(0, 0.2f).y);
            LiftFinger();
            break;
        }
    }
}

/// Also where the areas of groups overlap.
TEST_P(ArmyEditor, TakesTheGroupOfTheUnitThatIsTouched) {
    const Vector2 middle(0, 0.019f * static_cast<float>(m_screenHeight));  // above the feet
    TapArmy();
    for (const auto& group : Lobby()->m_currentLevel->GetUnitGroupNodes()) {
        SCOPED_TRACE(group->m_groupName);
        for (const Ref<IAssemblage>& assembled : group->m_assembledClasses) {
            const auto* unit = dynamic_cast<const Unit*>(assembled.Get());
            if (!unit) continue;
            PutFinger(Vector2(CameraS::m_mainCamera->WorldToScreen(unit->m_TC->transform->Position())) +
                      middle);
            const auto taken = Corbeline::GizmoManager::GetSelection();
            ASSERT_EQ(taken.size(), 1u);
            EXPECT_EQ(taken[0], group);
            m_player.Wait(0.4);  // a shorter touch opens the group's window
            LiftFinger();
            Corbeline::GizmoManager::ClearSelection();  // whose handle reaches over others
            Corbeline::GizmoManager::Update();
        }
    }
}

/// Whatever ends a drag, the army is as it was, and the next drag works.
TEST_P(ArmyEditor, DragsThatComeToNothingLeaveNothingBehind) {
    TapArmy();
    const Ref<UnitGroupNode> node = Lobby()->m_currentLevel->GetUnitGroupNodes().front();
    Editor()->TakeBack(node);
    m_player.Wait(1);
    const size_t groups = GroupCount();
    const int most = Lobby()->m_maxArmyPower->GetCurrentValue();
    const auto lift = [&] {
        UICDraggableUnit* card = CardOf(node->m_groupName);
        const Vector2 middle = PixelOf(card);
        PutFinger(middle);
        MoveFinger(middle + Vector2(0.12f * static_cast<float>(m_screenHeight), 0));
        EXPECT_TRUE(card->m_lifted);
    };
    const struct {
        const char* what;
        std::function<void()> happens;
    } cases[] = {
        {"let go over the cards", [] {}},
        {"a call", [] { TouchAreaS::CancelAllTouches(); }},
        {"no power left",
         [&] {
             Lobby()->m_maxArmyPower->SetCurrentValue(Lobby()->m_currentLevel->armyPower);
             MoveFinger(OnScreen(0.2f, 0.5f));
             TakePictureNow("editor_7_no_power");
             Lobby()->m_maxArmyPower->SetCurrentValue(most);
         }},
        {"the editor closes", [this] { CloseWithKey(); }},
    };
    for (const auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        lift();
        happens();
        LiftFinger();
        m_player.Wait(1);
        EXPECT_EQ(GroupCount(), groups);
        EXPECT_FALSE(TouchAreaS::GetTouchCameraFilter());
        if (!Editor()) TapArmy();
        EXPECT_FALSE(CardOf(node->m_groupName)->m_lifted);
    }
    lift();
    MoveFinger(OnScreen(0.2f, 0.5f));
    LiftFinger();
    EXPECT_EQ(GroupCount(), groups + 1);
}

TEST_P(ArmyEditor, HasTheGroupsBackThatAreThrownAway) {
    TapArmy();
    const size_t groups = GroupCount();
    const Ref<UnitGroupNode> node = ArmyFieldState::SelectedGroup();
    const std::string name = node->m_groupName;
    PutFinger(PlaceOf(*node->GetUnitGroup()));
    MoveFinger({0, OnScreen(0, 0.5f).y});
    LiftFinger();
    m_player.Wait(0.5);
    const Engine::SceneObject* trash = Engine::Scene::Find("Remove");
    ASSERT_TRUE(trash);
    const Vector2 place(CameraS::m_uiCamera->WorldToScreen(trash->Position()));
    EXPECT_GT(place.x, 0.02f * static_cast<float>(m_screenHeight)) << "at the field's edge, too";
    const Vector2 away = place - PlaceOf(*node->GetUnitGroup());
    EXPECT_NEAR(std::abs(away.x), away.y, 2) << "beside the ring, not on a unit";
    TakePicture("editor_trash_at_edge");
    m_player.TapAt(place);
    m_player.Wait(0.5);
    EXPECT_EQ(GroupCount(), groups - 1);
    m_player.Drag(CardOf(name), {-0.75f, 0.05f});
    EXPECT_EQ(GroupCount(), groups);
}

/// Wherever fingers go, the server takes the army that stands there.
TEST_P(ArmyEditor, LetsNoArmyStandThatTheServerRefuses) {
    TapArmy();
    Random chance(1);
    const int edits = WholeOrShort(340, 25);        // on each screen
    Lobby()->m_inventory->DeployUnit("WolfGroup");  // more than the army has power for
    Editor()->ArmyChanged();
    for (int i = 0; i < edits; ++i) {
        const std::vector<Ref<UnitGroupNode>> army = Lobby()->m_currentLevel->GetUnitGroupNodes();
        // The fuller the field, the more often from there.
        const bool fromField = chance.Range(0, 12) < static_cast<int>(army.size());
        const auto pick = [&chance](const auto& list) {
            return list[static_cast<size_t>(chance.Range(0, static_cast<int>(list.size())))];
        };
        PutFinger(fromField ? PlaceOf(*pick(army)->GetUnitGroup())
                            : OnScreen(chance.Range(0.54f, 0.88f), chance.Range(0.3f, 0.95f)));
        for (int way = chance.Range(1, 4); way > 0; --way)
            MoveFinger(OnScreen(chance.Range(0.02f, 0.88f), chance.Range(0.2f, 0.9f)), 0.2);
        LiftFinger();
        m_player.Wait(0.5);
        if (!Editor()) TapArmy();
        const BrindlemarkLevel& field = *Lobby()->m_currentLevel;
        EXPECT_LE(field.armyPower, Lobby()->m_maxArmyPower->GetCurrentValue());
        if (i % 10 != 9) continue;
        m_player.Wait(1.2);
        WaitForAnswers();
        std::vector<std::string> stands, stored;
        for (const Ref<UnitGroupNode>& node : field.GetUnitGroupNodes())
            stands.push_back(node->m_inventoryId);
        const Ref<Data::PlayerData> player = Stored();
        for (const Ref<UnitGroupLevelInfo>& group : player->levels.front()->unitGroupsOnSlide)
            stored.emplace_back(group->inventoryId);
        std::ranges::sort(stands);
        std::ranges::sort(stored);
        ASSERT_EQ(stands, stored) << "after edit " << i;
    }
}

TEST_P(ArmyEditor, EditsTheArmyThatIsRolledIntoView) {
    const auto shown = [] { return Lobby()->m_inventory->m_armySlots->GetActiveArmySlot()->m_currentIndex; };
    const std::string hint = I18n::Translate("Swipe up and down to change army slot.");
    m_player.Tap("Army presets");
    m_player.Wait(0.5);
    EXPECT_TRUE(
        std::ranges::any_of(m_player.Texts(), [&](const auto& text) { return text.starts_with(hint); }));
    TakePicture("popup_armies_1_explained");
    Lobby()->m_currentLevelData->SetSkin("NecromancerUnit", "emberNecromancer");
    TapArmy();
    const auto& groups = Lobby()->m_currentLevel->GetAllUnitGroups();
    const std::string name = groups.front()->m_data->name;
    const auto other = std::ranges::find_if(groups, [&](const auto& g) { return g->m_data->name != name; });
    ASSERT_NE(other, groups.end());
    m_player.TapAt(PlaceOf(*groups.front()));
    m_player.WaitForState<MenuStateUnitInfo>();
    m_player.Wait(1);
    m_player.FlickAt(PlaceOf(**other), {0, 0.4f});
    m_player.Wait(1);
    EXPECT_EQ(shown(), 0) << "who pulled at a group that can't be moved now wanted no other army";
    m_player.FlickAt(OnScreen(0.12f, 0.3f), {0, 0.4f});
    m_player.WaitUntil([&] { return shown() != 0; }, "another army");
    m_player.Wait(1.5);
    EXPECT_EQ(GroupCount(), 0u);
    m_player.Drag(CardOf("SwordsmanGroup"), {-0.75f, 0.05f});
    EXPECT_EQ(GroupCount(), 1u) << "who stands in one army is free for another";
    TakePicture("armies_2_second");
    const auto isToldOfPower = [&] {
        return std::ranges::count(m_player.Texts(), I18n::Translate("Army power not fully used.")) > 0;
    };
    m_player.WaitUntil(isToldOfPower, "what the army lacks");
    PutFinger(PlaceOf(*Lobby()->m_currentLevel->GetAllUnitGroups().front()));
    MoveFinger(OnScreen(0.25f, 0.75f));
    Step(120);
    EXPECT_FALSE(isToldOfPower()) << "where the finger takes the group";
    LiftFinger();
    m_player.WaitUntil(isToldOfPower, "what the army still lacks");
    EXPECT_EQ(CardOf("NecromancerGroup")->m_picture->GetTexture()->Name(), "necromancer_portrait")
        << "a card far down wears what this army does, too";
}

TEST_P(ArmyEditor, ShowsCardsInTheOrderThatThePlayerLikes) {
    TapArmy();
    const auto order = [this] { return m_player.TextOf("Sort units"); };
    const std::string first = order();
    std::set<std::string> orders;
    for (int i = 0; i < 5; ++i) {
        orders.insert(order());
        TakePicture("cards_" + IntText(i));
        m_player.Tap("Sort units");
        m_player.Wait(0.3);
    }
    EXPECT_EQ(orders.size(), 5u);
    EXPECT_EQ(order(), first);
    m_player.Tap("Sort units");
    CloseWithKey();
    TapArmy();
    EXPECT_NE(order(), first) << "it stays as it was";
}

/// Russian has the longest ones.
TEST_P(ArmyEditor, HasTitlesThatCanBeReadOnNarrowScreensToo) {
    Corbeline::LanguageManager::SetLocale("ru-RU");
    TapArmy();
    for (const char* tab : {"Units", "artifacts", "Looks", "items"}) {
        m_player.Tap(tab);
        m_player.Wait(0.5);
        const auto& title = dynamic_cast<const UITextBase&>(*m_player.WaitFor(I18n::Translate(tab)));
        EXPECT_GE(title.m_tmc->m_textMesh->FontSize() * Engine::TextLayout::kUnitsPerPoint,
                  0.016f * static_cast<float>(m_screenHeight))
            << title.Text();
        TakePicture(std::string("editor_10_") + tab);
    }
}

TEST_P(ArmyEditor, HasRoomForThePowerOfTheLargestArmies) {
    Lobby()->m_maxArmyPower->SetCurrentValue(16);
    Lobby()->m_maxArmyPower->SetUIValue(16);
    TapArmy();
    TakePicture("editor_9_most_power");
    for (const char* word : {"Clear army", "Power"}) {
        const auto& text = dynamic_cast<const UITextBase&>(*m_player.WaitFor(word));
        EXPECT_GE(text.m_tmc->m_textMesh->FontSize() * Engine::TextLayout::kUnitsPerPoint,
                  0.014f * static_cast<float>(m_screenHeight))
            << word;
    }
    const UIComponent* meter = m_player.WaitFor("Component power meter");
    EXPECT_LT(PixelOf(meter).x + meter->GetActualWidth() / 2, OnScreen(0.5f, 0).x) << "the cards begin there";
}

/// Where the server has it so.
TEST_P(ArmyEditor, HidesNoGroupWithItsHintForLongWhichComesBackInTheCamp) {
    const std::string hint = I18n::Translate("Army power not fully used.");
    Lobby()->m_maxArmyPower->SetCurrentValue(100);
    TapArmy();
    m_player.WaitUntilGone(hint);
    CloseWithKey();
    m_player.WaitFor(hint);
}

class SquareArmyEditor : public ArmyEditor {};
INSTANTIATE_TEST_SUITE_P(Screens, SquareArmyEditor, testing::Values(PlayedOn{1280, 1024}));

TEST_P(SquareArmyEditor, HasItsHintBesideTheWayOut) {
    Lobby()->m_maxArmyPower->SetCurrentValue(100);
    TapArmy();
    const UIComponent* hint = m_player.WaitFor(I18n::Translate("Army power not fully used."));
    const UIComponent* exit = Lobby()->Find(LobbyControl::ArmyEdit);
    TakePicture("editor_11_hint");
    EXPECT_GT(PixelOf(hint).x - hint->GetActualWidth() / 2, PixelOf(exit).x + exit->GetActualWidth() / 2);
}

TEST_P(ArmyEditor, TellsHowMuchHelpTheLowestGroupsGet) {
    GameConfig::m_unitBoostingConfig->enabled = true;
    GameConfig::m_unitBoostingConfig->minRank = 0;
    for (const Ref<UnitGroupNode>& node : Lobby()->m_currentLevel->GetUnitGroupNodes())
        if (node != Lobby()->m_currentLevel->GetUnitGroupNodes().front())
            Lobby()->m_inventory->GetUnitItemData(node->m_groupName, node->m_inventoryId)->unitLevel = 5;
    TapArmy();
    TakePicture("boost_1_meter");
    m_player.Tap("BoostMeter info");
    m_player.Wait(0.5);
    TakePicture("popup_boost_2_explained");
}

TEST_P(ArmyEditor, OpensAndClosesAsQuicklyAsOneLikes) {
    for (int i = 0; i < 10; ++i) {
        m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));
        m_player.WaitForState<ArmyEditState>();
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return !Editor(); }, "the end of the editor");
    }
    m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(1);
    m_player.Hold("Clear army", 2);
    EXPECT_EQ(GroupCount(), 0u);
    TakePicture("editor_8_cleared");
    m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));  // it closes the editor now
    m_player.WaitUntil([] { return !Editor(); }, "the end of the editor");
    m_player.WaitFor(I18n::Translate("No active units on the field."));
}

/// An army of nobody but priests.
class Healers : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            auto* priests = New<Data::InventoryUnit>();
            priests->groupName = "PriestGroup";
            priests->inventoryId = "priests";
            priests->unitLevel = 3;
            player.resources->units.emplace_back(priests);
            std::vector<Ref<UnitGroupLevelInfo>>& army = player.levels.front()->unitGroupsOnSlide.Edit();
            army.resize(1);
            army.front()->unitType = priests->groupName;
            army.front()->inventoryId = priests->inventoryId;
        });
        MainRoad::SetUp();
        GoToCamp();
        m_player.Wait(2);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, Healers, kAllScreens);

TEST_P(Healers, AreToldThatTheyCantFightAlone) {
    m_player.WaitFor(I18n::Translate("army_has_only_healers"));
    TakePicture("army_of_healers");
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.Wait(3);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<BattleState>());
}

}  // namespace
}  // namespace Brindlemark
