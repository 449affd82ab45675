/*
 * Plays through the army screens of the lobby with a simulated finger and compares what appears
 * with the inventory, the field and the stored player. UnitGrowth brings the game to the list of
 * unit cards, and its tests go on from there into the info, skin, upgrade and skill states.
 * ExperiencedUnits prepares a richer player first and then runs the same set-up, so its tests
 * begin on the upgrade screen of a level 9 unit. The states lie on top of each other, so a test
 * closes them in reverse order, mostly with Escape. Checks of the stored player come after
 * WaitForAnswers, so that requests under way are finished first.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitGroupData.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Cosmetics.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/TextRenderer.h"
#include "engine/Texture.h"
#include "framework/CameraS.h"
#include "framework/TextMeshS.h"
#include "framework/TransformS.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/army/OwnedUnits.h"
#include "meta/army/SellItemsState.h"
#include "meta/army/SkillEditState.h"
#include "meta/army/SkillWidgets.h"
#include "meta/army/UnitInfoState.h"
#include "meta/army/UnitSkinsState.h"
#include "meta/army/UnitUpgradePanel.h"
#include "meta/army/UnitUpgradeState.h"
#include "meta/collection/DraggableUnit.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/MenuShopState.h"
#include "net/LoginState.h"
#include "support/GameRules.h"
#include "ui/widgets/UITextbox.h"

namespace Brindlemark {
namespace {

/// What players do with their units between battles.
class UnitGrowth : public MainRoad {
  protected:
    // The base class has to bring up the game before Lobby() can be asked for its controls. Tests
    // rely on m_units being the open list of cards when this returns.
    void SetUp() override {
        MainRoad::SetUp();
        m_player.WaitForState<MenuState>();
        m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));
        m_units = m_player.WaitForState<ArmyUnitsState>();
        m_player.Wait(1);
    }
    // Goes through Lobby() at each call instead of keeping a pointer, so a test gets the inventory
    // that the lobby holds at that moment.
    static PlayerInventoryData& Inventory() { return *Lobby()->m_inventory; }
    // A unit with nothing but a group name is enough for CardOf to find the card of the whole
    // group. The list of cards must be in front, and the info is left open for the caller to
    // close.
    void OpenInfo(const std::string& group) {
        Data::InventoryUnit unit;
        unit.groupName = group;
        m_player.Tap(m_units->CardOf(unit));
        m_player.WaitForState<MenuStateUnitInfo>();
        m_player.Wait(0.5);
    }
    // Gives a reference and doesn't check that the group was found, so it is only for groups that
    // the inventory knows. Callers ask again after a change, or copy a Ref out of it.
    static const std::vector<Ref<Data::InventoryUnit>>& UnitsOf(const std::string& group) {
        return *Inventory().m_unitItemDatas.Find(group);
    }
    // The result holds only as long as neither the camera nor the group moves. Take it right
    // before the touch, or compare two results to prove that nothing has moved.
    static Vector2 PixelOf(const UnitGroupNode& node) {
        return Vector2(
            CameraS::m_mainCamera->WorldToScreen(node.GetUnitGroup()->m_TC->transform->Position()));
    }
    Ref<ArmyUnitsState> m_units;
};

INSTANTIATE_TEST_SUITE_P(Screens, UnitGrowth, kAllScreens);

TEST_P(UnitGrowth, ShowsWhatAGroupIsAndWhoBelongsToIt) {
    // The way leads down and up again: info, skins, back to the info, upgrade, info, cards. One
    // Escape closes one state, so the last two belong to the upgrade screen and the info.
    OpenInfo("SwordsmanGroup");
    TakePicture("unit_info");
    m_player.Tap(I18n::Translate("Skins"));
    m_player.WaitForState<MenuStateUnitSkins>();
    TakePicture("unit_skins");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Tap("UnitCard");
    m_player.WaitForState<UnitDeployAndUpgradeState>();
    TakePicture("unit_upgrade");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    // Waits for the state itself to go instead of for a fixed time, so the picture can't show an
    // info that is still closing.
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>(); },
                       "the end of the info");
    TakePicture("unit_info_closed");
}

/// The parchment has room for three lines; a fourth would lie on its edges.
TEST_P(UnitGrowth, DescribesEachGroupInThreeLines) {
    // The locale is set before the info opens, because the description is then looked up by its
    // translated text. As en-US comes last, it is the locale in force when the loop ends.
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        Corbeline::LanguageManager::SetLocale(locale);
        OpenInfo("SwordsmanGroup");
        // One description on the screen lends its text format to the measuring below, so the other
        // groups needn't be opened one by one. Without the component there is no format, hence the
        // ASSERT.
        const auto* shown =
            dynamic_cast<const UITextBase*>(m_player.WaitFor(I18n::Translate("SwordsmanGroupDescription")));
        ASSERT_TRUE(shown);
        for (const UnitGroupData* group : UnitDatabase::GetUnitGroups()) {
            const std::string text = I18n::Translate(group->name + "Description");
            Engine::TextLayout layout;
            layout.Update(text, shown->m_tmc->m_textMesh->m_format);
            // Groups that aren't live are laid out too, but their length doesn't count.
            if (group->isLive) {
                EXPECT_LE(layout.Lines().size(), 3u) << locale << " " << text;
            }
        }
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    }
}

// First a skin that the player lacks, then one that stays chosen through closing the screens,
// taking the group off the field, placing it again, storing and fighting.
TEST_P(UnitGrowth, WearsWhatThePlayerChooses) {
    const auto openSkins = [this](const char* group) {
        OpenInfo(group);
        m_player.Tap(I18n::Translate("Skins"));
        m_player.Wait(0.5);
    };
    const auto close = [this] {
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.5);
    };
    openSkins("KnightGroup");
    TakePicture("skins_1_locked");
    m_player.Tap("sunKnight");  // which the player doesn't have
    EXPECT_NE(Lobby()->m_currentLevelData->GetSelectedSkinForUnit("KnightUnit")->skinID, "sunKnight");
    // The first call leaves the skins and the second the info, which uncovers the cards for the
    // next openSkins.
    close();
    close();
    openSkins("ArcherGroup");
    m_player.Tap("winterArcher");
    m_player.Wait(0.5);
    TakePicture("skins_2_chosen");
    close();
    TakePicture("skins_3_info");
    close();
    TakePicture("skins_4_cards");
    const auto army = Lobby()->m_currentLevel->GetUnitGroupNodes();
    // The army that the player starts with has to contain archers, as the result of find is used
    // directly.
    const Ref<UnitGroupNode> archers = *std::ranges::find(army, "ArcherGroup", &UnitGroupNode::m_groupName);
    // A flick this far to the side takes the group off the field; CountsInTheNextBattle does the
    // same and counts the groups afterwards. The drag from the card then has to create a new node,
    // which must wear the skin as well.
    m_player.FlickAt(PixelOf(*archers), {0.9f, 0}, 0.6);
    m_player.Wait(1);
    m_player.Drag(m_units->CardOf(*Inventory().GetHighestLevelUnitInInventory("ArcherGroup")), {-0.85f, 0});
    m_player.Wait(1.2);
    TakePicture("skins_5_placed_again");
    // The choice has to be in the stored player and not just in the lobby, so the answers are
    // awaited before Stored is read.
    WaitForAnswers();
    EXPECT_EQ(Stored()->levels.front()->GetSelectedSkinForUnit("ArcherUnit")->skinID, "winterArcher");
    // Leaves the cards, since the battle is begun from the lobby.
    close();
    WaitFor(BeginBattle(), BattleSubState::BATTLE);
    m_player.Wait(1);
    TakePictureNow("skins_6_battle");
}

/// Where there is no list to scroll, the finger may go any way.
TEST_P(UnitGrowth, HandsUnitsOutUpAndDownToo) {
    // Deployed straight through the inventory, before the info opens, so that there is sure to be
    // a unit whose card can be dragged.
    const Ref<Data::InventoryUnit> unit = Inventory().DeployUnit("SwordsmanGroup");
    OpenInfo("SwordsmanGroup");
    auto* info = Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>();
    UICDraggableUnit* card = info->CardOf(*unit);
    const Vector2 middle(card->m_camera->WorldToScreen(card->m_TC->transform->Position()));
    Engine::Input::FingerDown(0, middle);
    // Twelve steps of one percent of the height, with a frame after each: on a screen 1000 pixels
    // high the finger ends 120 pixels from the middle. x never changes, so a drag that waited for
    // a sideways movement wouldn't start.
    for (int i = 1; i <= 12; ++i) {
        Engine::Input::FingerMove(0, middle - Vector2(0, 0.01f * static_cast<float>(i * m_screenHeight)));
        Step();
    }
    EXPECT_EQ(card->Dragged(), unit);
    // The finger lifts where it went down, on the card, and the drag has to end there.
    Engine::Input::FingerUp(0, middle);
    m_player.Wait(1);
    EXPECT_FALSE(card->Dragged());
}

TEST_P(UnitGrowth, PutsNewGroupsWithTheOthers) {
    // Only the names are filled in, which is what CardOf needs for groups. The wolves are the
    // group that the player doesn't have yet.
    Data::InventoryUnit wolf, priest;
    wolf.groupName = "WolfGroup";
    priest.groupName = "PriestGroup";
    // Asks for the card anew each time, because the list is ordered differently once the wolves
    // are deployed. Larger y is higher up, so "below" means a smaller y.
    const auto placeOf = [this](const Data::InventoryUnit& unit) {
        return Vector2(m_units->CardOf(unit)->m_TC->transform->Position());
    };
    EXPECT_LT(placeOf(wolf).y, placeOf(priest).y) << "below those that the player has";
    OpenInfo(wolf.groupName);
    // One tap has to be enough here, while the swordsmen in LeadsFromRecruitsToSkills take two,
    // the first of which tells the price.
    m_player.Tap(I18n::Translate("deploy_unit_button"));
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    EXPECT_GE(placeOf(wolf).y, placeOf(priest).y);
    TakePicture("unit_first_wolf");
}

// The wolves are deployed first, so the refusal further down can only come from the army power and
// not from a missing unit.
TEST_P(UnitGrowth, StaysInItsCardsWhenTheArmyIsFull) {
    OpenInfo("WolfGroup");
    m_player.Tap(I18n::Translate("deploy_unit_button"));
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    // Fetches the list at each call; a list kept from before the drag couldn't show that a group
    // was added.
    const auto groups = [] { return Lobby()->m_currentLevel->GetUnitGroupNodes(); };
    const size_t count = groups().size();
    const Vector2 place = PixelOf(*groups().front());
    Data::InventoryUnit wolf;
    wolf.groupName = "WolfGroup";
    const Ref<UICDraggableUnit> card = m_units->CardOf(wolf);
    m_player.Drag(card, {-0.9f, 0.1f});
    EXPECT_TRUE(m_player.Sees("Not enough army power left for them."));
    // Compared exactly: had the drag scrolled the camera or shifted the group by a fraction of a
    // pixel, the two places would differ.
    EXPECT_EQ(PixelOf(*groups().front()), place) << "the finger doesn't move the field either";
    TakePicture("unit_finds_no_room");
    EXPECT_EQ(groups().size(), count);
    // The card has to be back in the list and free for the next touch.
    EXPECT_TRUE(m_player.CanTouch(card));
}

TEST_P(UnitGrowth, SellsFragmentsThatNobodyNeeds) {
    const std::string group = "SwordsmanGroup";
    OpenInfo(group);
    // Both amounts are read before the sale. One fragment must go, while the gold only has to
    // grow, so a change of the price doesn't break the test.
    const int coins = Inventory().m_coins->GetCurrentValue(),
              fragments = Inventory().GetUnitFragments(group)->GetCurrentValue();
    m_player.Tap(UISellButton::ACTION_OPEN_SELL_ITEMS_POPUP);
    m_player.Wait(0.5);
    TakePicture("popup_unit_sale");
    m_player.Tap("Confirm");
    m_player.Wait(0.5);
    TakePicture("unit_sold");
    EXPECT_EQ(Inventory().GetUnitFragments(group)->GetCurrentValue(), fragments - 1);
    EXPECT_GT(Inventory().m_coins->GetCurrentValue(), coins);
}

/// From the first recruit to a skill that fights.
TEST_P(UnitGrowth, LeadsFromRecruitsToSkills) {
    const std::string group = "SwordsmanGroup";
    OpenInfo(group);
    const size_t before = UnitsOf(group).size();
    m_player.Tap(I18n::Translate("deploy_unit_button"));
    m_player.Wait(0.5);
    TakePicture("unit_recruit");
    // Read between the two taps, since the first only shows the price. With 500 coins here, 450
    // must be left after the second.
    const int coins = Inventory().m_coins->GetCurrentValue();
    m_player.Tap(I18n::Translate("deploy_unit_button"));
    m_player.Wait(1);
    // An ASSERT, because the rest of the test works with the first unit of this list.
    ASSERT_EQ(UnitsOf(group).size(), before + 1);
    EXPECT_EQ(Inventory().m_coins->GetCurrentValue(), coins - 50);

    const Ref<Data::InventoryUnit> unit = UnitsOf(group).front();
    auto* info = Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>();
    m_player.Tap(info->CardOf(*unit));
    auto* upgrade = m_player.WaitForState<UnitDeployAndUpgradeState>();
    m_player.Wait(0.5);
    // The unit starts at level 1, so two taps lead to 3. The level is compared right after the
    // tap, before any waiting: it must not depend on the animation.
    for (int level = 2; level <= 3; ++level) {
        m_player.Tap(upgrade->m_panel->m_button.Get());
        EXPECT_EQ(unit->unitLevel, level);
        if (level == 2) TakePictureNow("unit_risen");
        m_player.Wait(1.5);
    }
    TakePicture("unit_upgrade_3");
    // The front slot has index 0, which is also the key under which the trained skill is looked
    // for in attachedSkills below.
    m_player.Tap(upgrade->m_panel->m_skillSlots.front().button.Get());
    auto* skills = m_player.WaitForState<SkillEditState>();
    m_player.Wait(0.5);
    TakePicture("skills_1_empty");
    // Choosing a cell only selects the tome; the skill is learnt with the train button.
    m_player.Tap(skills->CellOf("sharpBlades").Get());
    m_player.Wait(0.3);
    TakePicture("skills_2_chosen");
    m_player.Tap(skills->m_train.Get());
    m_player.Wait(0.5);
    ASSERT_TRUE(unit->attachedSkills.Contains(0));
    TakePicture("skills_3_trained");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    TakePicture("unit_upgrade_4_skilled");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    TakePicture("unit_info_without_fragments");
    // The level is written in the slot around the card and not in the card, so the search climbs
    // the parents until it meets a UICUnitSlot. It ends with null if there is none, which the
    // ASSERT catches.
    const UIComponent* slot = info->CardOf(*unit);
    while (slot && !dynamic_cast<const UICUnitSlot*>(slot))
        slot = slot->m_parent;
    ASSERT_TRUE(slot);
    EXPECT_EQ(m_player.TextOf(slot), "3");
    // Two rounds with a pause between them: what is sent only during the two seconds is awaited by
    // the second round.
    WaitForAnswers();
    m_player.Wait(2);
    WaitForAnswers();
    const Ref<Data::PlayerData> player = Stored();
    const auto& units = player->resources->units;
    // The stored player consists of other objects than the inventory, so the unit is found by its
    // id and not by its address.
    const auto stored = std::ranges::find(units, unit->inventoryId, &Data::InventoryUnit::inventoryId);
    ASSERT_NE(stored, units.end());
    EXPECT_EQ((*stored)->unitLevel, 3);
    EXPECT_EQ((*stored)->attachedSkills.At(0)->tomeId, "sharpBlades");
    EXPECT_EQ(player->resources->coins, Inventory().m_coins->GetCurrentValue());
}

/// Units of the group can be touched on the field, too, and all others can't.
TEST_P(UnitGrowth, FollowsTouchesOfTheField) {
    // Null while the screen is closed, so the lambda serves both to check for the screen and to
    // reach it. The same goes for info below.
    const auto unitScreen = [] {
        return Main::m_currentGame->GetActiveStateOfType<UnitDeployAndUpgradeState>();
    };
    const auto info = [] { return Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>(); };
    std::vector<Ref<UnitGroupNode>> archers;
    Ref<UnitGroupNode> other;
    // Sorts the groups into the archers and the last of the others. The cast to void gives both
    // branches the same type, as push_back returns nothing.
    for (const Ref<UnitGroupNode>& node : Lobby()->m_currentLevel->GetUnitGroupNodes())
        node->m_groupName == "ArcherGroup" ? archers.push_back(node) : void(other = node);
    // Both archers are used by index below.
    ASSERT_EQ(archers.size(), 2u);
    // Works out the place at each tap, since the field may lie elsewhere on the screen once a
    // state has opened or closed.
    const auto tap = [&](const UnitGroupNode& node) {
        m_player.TapAt(PixelOf(node));
        m_player.Wait(0.7);
    };
    tap(*archers[0]);
    ASSERT_TRUE(info());
    EXPECT_FALSE(unitScreen()) << "the first tap tells about the group";
    tap(*other);
    EXPECT_FALSE(info()) << "the others are as good as ground";
    tap(*archers[0]);
    tap(*archers[0]);
    ASSERT_TRUE(unitScreen()) << "the next one about the unit";
    // With the unit screen open, a tap on another group of the same kind must not close it, but
    // switch it to that unit. CardOf below proves the switch.
    tap(*archers[1]);
    ASSERT_TRUE(unitScreen());
    const auto unitOf = [](const UnitGroupNode& node) {
        return Inventory().GetUnitItemData(node.m_groupName, node.m_inventoryId);
    };
    EXPECT_TRUE(unitScreen()->CardOf(*unitOf(*archers[1])));
    TakePicture("unit_selected");

    // Three tenths of the height away from the archers, 216 pixels on a screen 720 high, where no
    // group may stand.
    const Vector2 ground = PixelOf(*archers[0]) + Vector2(0, 0.3f * static_cast<float>(m_screenHeight));
    const size_t groups = Lobby()->m_currentLevel->GetUnitGroupNodes().size();
    // Each tap on the ground goes back by one state: from the unit to the info, and from the info
    // to the bare field.
    m_player.TapAt(ground);
    m_player.Wait(0.7);
    EXPECT_FALSE(unitScreen());
    ASSERT_TRUE(info());
    m_player.TapAt(ground);
    m_player.Wait(0.7);
    EXPECT_FALSE(info());
    // The taps may close screens but must not take a group off the field.
    EXPECT_EQ(Lobby()->m_currentLevel->GetUnitGroupNodes().size(), groups);

    // So short a movement must count as a tap and open the info.
    m_player.FlickAt(PixelOf(*archers[0]), {0.01f, 0});  // fingers tremble
    m_player.Wait(0.7);
    ASSERT_TRUE(info());
    // The first tap closes the info, and the second follows at once. It falls on the bare field
    // and must not open anything.
    m_player.TapAt(ground);
    m_player.TapAt(ground);
    m_player.Wait(0.7);
    ASSERT_FALSE(info());
    // Begins near the left edge, away from the groups, and goes along y. With no info open, this
    // must change to another army slot; the test starts in slot 0.
    m_player.FlickAt({0.12f * static_cast<float>(m_screenWidth), 0.3f * static_cast<float>(m_screenHeight)},
                     {0, 0.4f});
    m_player.WaitUntil([] { return Inventory().m_armySlots->GetActiveArmySlot()->m_currentIndex != 0; },
                       "another army");
}

/// What somebody does who has the game for the first time.
TEST_P(UnitGrowth, CountsInTheNextBattle) {
    const std::string group = "SwordsmanGroup";
    const auto close = [this] {
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    };
    OpenInfo(group);
    for (int tap = 0; tap < 2; ++tap) {  // the first one tells the price
        m_player.Tap(I18n::Translate("deploy_unit_button"));
        m_player.Wait(1);
    }
    close();
    // Before any upgrade, the test remembers one unit by its Ref, and uses its inventoryId to
    // recognise it on the field and in the battle.
    const Ref<Data::InventoryUnit> unit = Inventory().GetHighestLevelUnitInInventory(group);
    ASSERT_TRUE(unit);

    // One of the healers makes room, and the new one takes its place among the others.
    BrindlemarkLevel& field = *Lobby()->m_currentLevel;
    const auto army = field.GetUnitGroupNodes();
    const auto healers = std::ranges::find(army, "PriestGroup", &UnitGroupNode::m_groupName);
    m_player.FlickAt(PixelOf(**healers), {0.9f, 0}, 0.6);
    m_player.Wait(1);
    // Proves that there is room now. If the healers had stayed, the drag could fail for lack of
    // army power.
    ASSERT_EQ(field.GetUnitGroupNodes().size(), army.size() - 1);
    m_player.Drag(m_units->CardOf(*unit), {-0.85f, 0});
    m_player.Wait(1);
    // Looks for the id as well as the group, since the army may hold other swordsmen.
    UnitGroupNode* node = field.GetUnitNode(group, unit->inventoryId);
    ASSERT_TRUE(node);
    TakePicture("newcomer_1_army");

    m_player.TapAt(PixelOf(*node));
    auto* info = m_player.WaitForState<MenuStateUnitInfo>();
    m_player.Wait(0.5);
    m_player.Tap(info->CardOf(*unit));
    auto* upgrade = m_player.WaitForState<UnitDeployAndUpgradeState>();
    for (int level = 2; level <= 3; ++level) {
        m_player.Tap(upgrade->m_panel->m_button.Get());
        m_player.Wait(1.5);
    }
    m_player.Tap(upgrade->m_panel->m_skillSlots.front().button.Get());
    auto* skills = m_player.WaitForState<SkillEditState>();
    m_player.Wait(0.5);
    m_player.Tap(skills->CellOf("sharpBlades").Get());
    m_player.Tap(skills->m_train.Get());
    m_player.Wait(0.5);
    // Closes whatever is still open, however many states that are, because the battle can't be
    // begun from below them.
    while (Main::m_currentGame->GetActiveStateOfType<ArmyEditState>())
        close();

    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    // Takes the first fighter of the group in the battle's own level and not in the lobby's, so
    // the power is the one that really counts in the fight.
    const auto powerOf = [&](const std::string& id) {
        const UnitGroupNode* fighters = battle->m_currentLevel->GetUnitNode(group, id);
        return static_cast<Unit*>(fighters->GetUnitGroup()->m_children.front().Get())
            ->GetAttackPower(DamageType::Melee);
    };
    // A comrade still at level 1 is the measure. It has to fight in the same battle, and whatever
    // raises both alike cancels out in the ratio.
    const auto other = std::ranges::find(UnitsOf(group), 1, &Data::InventoryUnit::unitLevel);
    const UnitData& data = *UnitDatabase::GetUnit("SwordsmanUnit");
    // If level 1 gave 10 and level 3 gave 12, the ratio would have to be 1.08 * 12 / 10 = 1.296,
    // give or take 0.01. 1.08f comes first, which keeps the division from being one of integers.
    EXPECT_NEAR(powerOf(unit->inventoryId) / powerOf((*other)->inventoryId),
                1.08f * data.GetAttackPowerForLevel(3) / data.GetAttackPowerForLevel(1), 0.01f);
    m_player.Wait(3);
    TakePictureNow("newcomer_2_battle");
}

/// With units that have seen some battles, and tomes to choose from.
class ExperiencedUnits : public UnitGrowth {
  protected:
    // The player is prepared before UnitGrowth::SetUp opens the lobby, and m_unit is taken after
    // it, from the inventory in use. Level 9 is one tap short of the tenth level that several
    // tests are about.
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            RiseTo(player, 5);
            Data::PlayerResources& has = *player.resources;
            has.coins = 1'000'000;
            has.fragments.Set("SwordsmanGroup", 5000);
            for (const char* tome : {"sharpBlades", "keenEye", "lastStand", "thickHides"})
                has.tomes.Set(tome, 5);
            for (const Ref<Data::InventoryUnit>& unit : has.units)
                if (unit->groupName == "SwordsmanGroup") unit->unitLevel = 9;
        });
        UnitGrowth::SetUp();
        OpenInfo("SwordsmanGroup");
        m_unit = UnitsOf("SwordsmanGroup").front();
        m_player.Tap(Main::m_currentGame->GetActiveStateOfType<MenuStateUnitInfo>()->CardOf(*m_unit));
        m_screen = m_player.WaitForState<UnitDeployAndUpgradeState>();
        m_player.Wait(0.5);
    }
    // Needs the upgrade screen in front, and a slot number that the panel has. It stays usable
    // only while the skill state is open.
    SkillEditState* OpenSlot(size_t slot) {
        m_player.Tap(m_screen->m_panel->m_skillSlots[slot].button.Get());
        auto* skills = m_player.WaitForState<SkillEditState>();
        m_player.Wait(0.5);
        return skills;
    }
    // Shared by the tests; whoever leaves the upgrade screen has to assign m_screen again, as
    // RiseAfterPausesToo does.
    Ref<Data::InventoryUnit> m_unit;
    Ref<UnitDeployAndUpgradeState> m_screen;
};

INSTANTIATE_TEST_SUITE_P(Screens, ExperiencedUnits, kAllScreens);

// An empty class, because parameters belong to a suite: tests put into ExperiencedUnits itself
// would run on all the screens.
class UnitsInNeed : public ExperiencedUnits {};
INSTANTIATE_TEST_SUITE_P(WideScreen, UnitsInNeed, kWide);

TEST_P(UnitsInNeed, StayAsTheyAreWithoutFragmentsOrGold) {
    // Sets the real amount and the displayed one together, so that the two can't differ while the
    // test goes on.
    const auto leave = [](ObservableValue* of, int amount) {
        of->SetCurrentValue(amount);
        of->SetUIValue(amount);
    };
    const std::string group = "SwordsmanGroup";
    // The price of the step from 9 to 10. If it were 40, the player would be left with 38, and the
    // message has to name the missing 2.
    const int needed = Economy::GetUpgradeFragmentCost(UnitDatabase::GetUnitGroup(group)->rarity, 10);
    leave(Inventory().GetUnitFragments(group), needed - 2);
    m_player.Tap(m_screen->m_panel->m_button.Get());
    m_player.WaitFor("Fragments still needed: 2");
    TakePicture("unit_lacks_fragments");
    m_player.Wait(3);  // the words fade
    // The fragments are filled up again, so that the second refusal can only be about gold.
    leave(Inventory().GetUnitFragments(group), needed);
    leave(Inventory().m_coins, 0);
    m_player.Tap(m_screen->m_panel->m_button.Get());
    m_player.WaitFor("ACTION_GO_TO_SHOP");
    TakePicture("popup_unit_lacks_gold");
    m_player.Tap("ACTION_GO_TO_SHOP");
    m_player.WaitForState<ShopSubMenuState>();
    EXPECT_EQ(UnitsOf(group).front()->unitLevel, 9);
}

TEST_P(ExperiencedUnits, CelebrateEveryTenthLevel) {
    TakePicture("unit_level_9");
    m_player.Tap(m_screen->m_panel->m_button.Get());
    // The level is already 10 when the tap returns; the pictures afterwards follow only the show.
    EXPECT_EQ(m_unit->unitLevel, 10);
    m_player.Wait(0.25);
    TakePictureNow("unit_level_10_rises");
    m_player.Wait(1);
    TakePictureNow("unit_level_10_lock");
    TakePicture("unit_level_10");
}

TEST_P(ExperiencedUnits, RiseAsFastAsThePlayerTaps) {
    const UIUnitDeployAndUpgrade& panel = *m_screen->m_panel;
    // Measures the green of one pixel, 0.9 card widths from the middle of the card and so 0.4
    // beyond its edge. A frame is drawn first, or the pixel might come from an older one.
    const auto groundBesideUnit = [&] {
        const UIComponent& unit = *panel.m_card;
        const Vector2 place(unit.m_camera->WorldToScreen(unit.m_TC->transform->Position() -
                                                         Vector3(0.9f * unit.GetActualWidth(), 0, 0)));
        Engine::Graphics::DrawFrame();
        return Engine::Graphics::ReadPixels({place.x, place.y, 1, 1})->Pixels(0, 0, 1, 1).front().g;
    };
    const int before = groundBesideUnit();
    m_player.Tap(panel.m_button.Get());
    // Short enough for the second tap to fall into the show for level 10, which mustn't swallow
    // it: 9 and two taps make 11.
    m_player.Wait(0.35);
    m_player.Tap(panel.m_button.Get());
    EXPECT_EQ(m_unit->unitLevel, 11);
    m_player.Wait(2);
    TakePicture("unit_level_11");
    // If the green was 120 before, 117 to 123 will do.
    EXPECT_NEAR(groundBesideUnit(), before, 3) << "the light of the tenth level has gone";
}

TEST_P(ExperiencedUnits, RiseAfterPausesToo) {
    // Logs in again while the game runs and compares the address of the group's data: the login
    // must keep the very object that open screens may refer to.
    const auto pause = [this] {
        const Ref<const UnitGroupData> shown = UnitDatabase::GetUnitGroup("SwordsmanGroup");
        TheGame().Login(false);
        m_player.WaitUntil([] { return !Corbeline::LoginState::m_loggingIn; }, "the login");
        m_player.Wait(1);
        EXPECT_EQ(UnitDatabase::GetUnitGroup("SwordsmanGroup"), shown.Get());
    };
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    // Once with the info in front and once with the upgrade screen, since both have to go on
    // working after a login.
    pause();
    m_player.Tap(TheGame().GetActiveStateOfType<MenuStateUnitInfo>()->CardOf(*m_unit));
    m_screen = m_player.WaitForState<UnitDeployAndUpgradeState>();
    pause();
    m_player.Tap(m_screen->m_panel->m_button.Get());
    m_player.Wait(0.5);
    // Read from the inventory and not from m_unit, which was taken before the logins.
    EXPECT_EQ(UnitsOf("SwordsmanGroup").front()->unitLevel, 10);
}

TEST_P(ExperiencedUnits, ExplainTheEraAlsoByADoubleTap) {
    OpenSlot(0);
    // The second tap mustn't close what the first has opened.
    m_player.TapTwice("i");
    m_player.Wait(0.5);
    EXPECT_TRUE(m_player.Sees(I18n::Translate("seasonal_powers_era_timer_tooltip_body")));
}

TEST_P(ExperiencedUnits, LoseSkillsOnlyWhenThePlayerIsSure) {
    // Gives "" both for a slot without an entry and for an entry that is null, so the checks
    // needn't tell them apart.
    const auto learnt = [&] {
        const Ref<Data::InventorySkill>* skill = m_unit->attachedSkills.Find(0);
        return skill && *skill ? (*skill)->tomeId : "";
    };
    SkillEditState* skills = OpenSlot(0);
    m_player.Tap(skills->CellOf("sharpBlades").Get());
    m_player.Tap(skills->m_train.Get());
    m_player.Wait(0.5);
    ASSERT_EQ(learnt(), "sharpBlades");
    m_player.Tap(skills->CellOf("lastStand").Get());
    m_player.Wait(0.5);
    TakePicture("skills_4_other");
    // A point near the right edge that must lie beside the cells, because a tap there is meant to
    // hit nothing.
    const Vector2 besideTomes(0.9f * static_cast<float>(m_screenWidth),
                              0.2f * static_cast<float>(m_screenHeight));
    m_player.DragAt(besideTomes, {-0.1f, 0});
    m_player.Wait(0.5);
    EXPECT_TRUE(skills->m_train) << "scrolling lets go of nothing";
    // Unlike the drag, a tap lets go of the chosen tome, and the train button goes with it. That
    // is why lastStand is chosen again below.
    m_player.TapAt(besideTomes);
    m_player.Wait(0.5);
    EXPECT_FALSE(skills->m_train);
    m_player.Tap(skills->CellOf("lastStand").Get());
    m_player.Wait(0.5);
    m_player.Tap("tome_type_unique");
    m_player.WaitFor(I18n::Translate("tome_type_unique_tooltip"));
    m_player.Tap(skills->m_train.Get());
    TakePicture("popup_skills_5_replace");
    // With a skill already in the slot, the train button only opens a question. Nothing may change
    // before the confirmation.
    EXPECT_EQ(learnt(), "sharpBlades");
    m_player.Tap(I18n::Translate("season_powers_replace_popup_confirm_button_label"));
    m_player.Wait(1);
    EXPECT_EQ(learnt(), "lastStand");
    TakePicture("skills_6_replaced");

    m_player.Tap(UISkillSlot::ACTION_OPEN_REMOVE_SKILL_MENU);
    TakePicture("popup_skills_7_remove");
    const std::string destroy = I18n::Translate("destroy_skill");
    // Held for 0.3 seconds nothing may happen, and held for a whole one the skill must go.
    m_player.Hold(destroy, 0.3);
    m_player.Wait(1);
    EXPECT_EQ(learnt(), "lastStand") << "held too short";
    m_player.Hold(destroy, 1);
    m_player.Wait(0.2);
    EXPECT_EQ(learnt(), "");
    TakePictureNow("skills_8_removed");
    WaitForAnswers();
    m_player.Wait(1.5);
    WaitForAnswers();
    const Ref<Data::PlayerData> player = Stored();
    // Goes through all the stored units, so a skill left on a wrong one would be noticed too.
    for (const Ref<Data::InventoryUnit>& unit : player->resources->units)
        EXPECT_EQ(unit->attachedSkills.Count(), 0);
    // Checks that the stored and the shown amount agree, whatever the number is.
    EXPECT_EQ(*player->resources->tomes.Find("sharpBlades"), Inventory().TomeAmount("sharpBlades"));
}

}  // namespace
}  // namespace Brindlemark
