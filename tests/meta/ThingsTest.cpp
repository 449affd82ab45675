/*
 * Draws the lobby's item widgets in many states, compares them with pictures, and checks how items
 * are dragged from a list into slots. The Things tests fill one screen each and set edge values
 * beside usual ones: none, one, more than a million, names that the rules lack. The ItemDrags
 * tests send finger input to cells and slots that share one ItemPlaces, whose callbacks write into
 * m_notes what was dropped. After a drag has ended, ExpectNothingLeft checks that the widgets are
 * back as they were.
 */
#include "meta/Things.h"

#include "data/Cosmetics.h"
#include "framework/TouchAreaS.h"
#include "meta/player/NotificationManager.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/CosmeticCards.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/ItemDrag.h"
#include "meta/widgets/RankBadges.h"
#include "meta/widgets/SkillSlots.h"
#include "meta/widgets/Titles.h"
#include "meta/widgets/TomePicture.h"
#include "meta/widgets/UnitGain.h"
#include "meta/widgets/UnitPicture.h"
#include "meta/widgets/UnitStats.h"
#include "ui/widgets/Popups.h"
#include "ui/widgets/ScrollableCanvas.h"

namespace Brindlemark {
namespace {

class Things : public ThingsTest {};
INSTANTIATE_TEST_SUITE_P(Screens, Things, kPlayersScreens);

TEST_P(Things, ShowUnitsTomesAndBadges) {
    // The widgets below take 44 of these 50 places.
    constexpr int kPerRow = 10, kRows = 5;
    const auto next = [&] {
        auto* place = NextPlace(kPerRow, kRows);
        // The fill makes the bounds of a place visible, so the picture also shows a widget that is
        // too large or off its middle.
        place->SetDrawHandler(UIDrawHandlers::Filled("00000040"));
        return place;
    };
    for (const PictureLook look :
         {PictureLook::Plain, PictureLook::Dimmed, PictureLook::Grey, PictureLook::LockedUnit,
          PictureLook::LockedCosmetic, PictureLook::Silhouette, PictureLook::DarkSilhouette})
        ShowAs(New<UIUnitPicture>(next(), "Knights"), look);
    // None, one, and a number long enough to strain the label's width.
    for (const int count : {0, 1, 1234567})
        New<UIUnitFragment>(next(), "Knights", count);

    for (const char* tome : {"", "sharpBlades", "thickHides", "lightBoots", "longBows", "steadyHands"})
        New<UITomePicture>(next(), tome);
    // The one tome marked unique in kThings, in its default form, as a stone, and as not usable.
    New<UITomePicture>(next(), "lastStand");
    New<UITomePicture>(next(), "lastStand", UITomePicture::Form::Stone);
    New<UITomePicture>(next(), "lastStand")->SetUsable(false);
    // No tome in kThings has this ID, so the picture shows what stands in for a missing one.
    New<UITomePicture>(next(), "unknown");

    // 99 lies far beyond the 16 that SetUp puts into MaxRankCached.
    for (const int rank : {1, 2, 3, 99})
        New<UICRankShieldIcon>(next(), rank);
    for (const int league : {0, 1})
        New<UICLeagueShieldIcon>(next(), league);
    // The first entry spells out std::tuple to fix the list's type, which lets plain braces do for
    // the rest. The title "long" is a row of the letter W, to show how the banner copes with too
    // much text.
    for (const auto& [title, level, unlocked] :
         {std::tuple("default", 0, true), {"default", 3, true}, {"league", 12, true}, {"long", 1, false}})
        New<UICTitleBanner>(next(), UnitDatabase::FindTitle(title), level, unlocked);

    using enum FragmentBarLook::WhenFull;
    // The bars cover amounts below, at and above what is needed. An offer of 6 on top of 7 gives
    // 13 and still falls short of 20, and the last bar has 0 of 0, where a plain division would
    // fail.
    const struct {
        int amount, needed;
        FragmentBarLook look;
    } bars[] = {{0, 20, {}},
                {7, 20, {}},
                {25, 20, {}},
                {1, 1, {.whenFull = Plus}},
                {7, 20, {.offered = 6}},
                {1234567, 1234567, {.whenFull = Nothing}},
                {3, 4, UICUnitProgressBar::SkillLook(false)},
                {5, 4, UICUnitProgressBar::SkillLook(true)},
                {0, 0, {}}};
    for (const auto& [amount, needed, look] : bars)
        Add<UICUnitProgressBar>(next(), {.height = 0.2 * ParentHeight}, New<ObservableValue>(amount), needed,
                                look);
    // Left empty on purpose: the nine bars and this place fill a row of ten, so the gains start a
    // new one.
    next();
    // The last two are filled by position, so they depend on the order of UnitGain's fields. In
    // the first of them 3 + 5 = 8 stays below 20; in the second 18 + 5 = 23 passes it, and the
    // closing flag is true.
    const UnitGain gains[] = {{.isNew = true},
                              {.fragments = 3, .offered = 5},
                              {true, false, 12, 3, 5, 20, false},
                              {true, false, 120, 18, 5, 20, true}};
    for (const UnitGain& gain : gains) {
        auto* place = next();
        New<UIUnitFragment>(place, "Golems");
        New<UIUnitGain>(place, gain);
    }
    EXPECT_TRUE(LooksLike("things_units"));
}

TEST_P(Things, ShowCosmeticsStatsAndSlots) {
    // Added before the cards are made, so that the card of this portrait can show it.
    NotificationManager::AddNotification(NotificationManager::Kind::Portrait, "profileWitch");
    const auto next = [&] {
        // The widgets take 20 of the 32 places and leave the lowest row free for the unit's stats.
        auto* place = NextPlace(8, 4);
        place->SetDrawHandler(UIDrawHandlers::Filled("00000040"));
        return place;
    };
    for (const auto& [category, id] : {std::pair(ItemKinds::BANNER_BG, "linen-banner"),
                                       {ItemKinds::PORTRAIT, "profileWitch"},
                                       {ItemKinds::TITLE, "default"},
                                       {ItemKinds::BRINDLEMARK, "field_bones"}}) {
        // Three cards for each item: owned, not owned, and owned with the selection on.
        for (const bool isOwned : {true, false})
            New<UICosmeticCard>(next(), category, id, isOwned);
        New<UICosmeticCard>(next(), category, id, true)->SetSelection(true);
    }

    // A unit at level 1 with one tome attached; the slot icons here and the stats further down
    // read it.
    auto* unit = New<Data::InventoryUnit>();
    unit->groupName = "Knights";
    unit->unitLevel = 1;
    unit->attachedSkills.Set(0, New<Data::InventorySkill>("sharpBlades"));
    const UnitGroupData* group = UnitDatabase::GetUnitGroup("Knights");
    New<UISkillFrame>(next(), *group, 0);
    auto* locked = New<UILockedSkill>(next(), 10);
    New<UILockedSkill>(next(), 1234567);
    New<UIMasteredUnitSkillSlotButton>(next(), 0, group->GetSlotTypesForIndex(0), "sharpBlades");
    New<UIMasterySkillSlotMiniIconsPanel>(Add<UICanvas>(next(), {.height = 0.3 * ParentHeight}), *unit);
    // The indicator is laid over the unit's picture, so both share one place.
    auto* knight = next();
    New<UIUnitPicture>(knight, "Knights");
    Add<UIOnFieldIndicator>(knight, {.width = 0.9 * ParentWidth}, true);
    // The numbers agree with the Knights in kThings: 150 health and 0.08 more per level make 150 *
    // 1.08 = 162 at the second level.
    Add<UICStatRow>(next(), {.height = 0.2 * ParentHeight}, "upgrade_stat_health",
                    UICStatRow::Change{150, 162});
    Add<UICStatRow>(next(), {.height = 0.2 * ParentHeight}, "upgrade_stat_buff",
                    UICStatRow::Change{.amount = 7.5, .isPercentage = true});

    // Stands in the free lowest row, 0.42 of the screen's height below the middle.
    auto* stats = Add<UICUnitUpgradeUIStats>(
        m_screen.Get(),
        {.width = 0.8 * ScreenWidth, .height = 0.1 * ScreenHeight, .offset = {0, -0.42, ScreenHeight}}, group,
        unit);
    stats->SetDrawHandler(UIDrawHandlers::Filled("4c695e"));
    // Lays everything out before the rattle starts. LooksLike then runs just two steps, so the
    // picture catches the lock early in its movement.
    m_screen->Update();
    locked->Rattle();
    EXPECT_TRUE(LooksLike("things_slots"));
    unit->unitLevel = 2;
    // The unit is changed in place, and the stats are told to read it again.
    stats->UpdateStats();
    Step(60);
    // TextsOf ends each text with a bar, so "|162|" finds a text that is exactly 162 and not a
    // longer number containing it.
    EXPECT_EQ(TextsOf(stats).find("|162|"), std::string::npos) << "the second level is the present one now";
}

TEST_P(Things, ShowPrices) {
    // Counts apart from NextPlace, since the buttons are wide and low and stand five in a row.
    int places = 0;
    const auto next = [&] {
        const int column = places % 5, row = places++ / 5;
        return Add<UICanvas>(m_screen.Get(), {.width = 0.18 * ScreenWidth,
                                              .height = 0.075 * ScreenHeight,
                                              .align = {0.03 + 0.235 * column, 0.98 - 0.105 * row}});
    };
    // Price 0 is drawn just as affordable, which leaves five buttons for each currency: one for 0
    // and two each for 1 and 1234567. So each currency fills one row.
    for (const char* currency : {"coins", "gems", "eternite", "red", "blue", "green", "prismatic", "unknown"})
        for (const int price : {0, 1, 1234567})
            for (const bool canAfford : {true, false})
                if (price > 0 || canAfford)
                    New<UIPriceButton>(next(), price, std::string(currency), canAfford, "BUY");
    New<UIPriceButton>(next(), 1, std::string(ItemKinds::RESOURCE_ADS), true, "BUY");
    // Prices that come as text, with signs for won and rouble that the font has to be able to
    // draw.
    for (const std::string& price : {PriceTextUtil::GetStorePriceText("₩13,000", 13000, "KRW"),
                                     PriceTextUtil::GetStorePriceText("1 090,00 ₽", 1090, "RUB")})
        New<UIPriceButton>(next(), price, true, "BUY");
    EXPECT_TRUE(LooksLike("things_prices"));
}

/// Two slots, of which the first takes shields, and a list of cells beside them.
class ItemDrags : public ThingsTest {
  protected:
    void SetUp() override {
        ThingsTest::SetUp();
        m_notes = New<Notes>();
        m_state = New<State>();
        // A cell sends "TAP" with its item, and the note "tap sword" tells a tap from a drop,
        // which reads "sword in 1".
        m_state->SetAction("TAP",
                           State::Action(m_state, [notes = m_notes](const std::string&, const Any& item) {
                               notes->Add("tap " + item.Get<std::string>());
                           }));
        m_root = New<Corbeline::UIRootContainer>(m_state);
        m_places = New<ItemPlaces>();
        // Slot 0 is the upper one, slot 1 the lower.
        for (const double y : {0.25, -0.25})
            m_places->m_slots.emplace_back(Add<ItemSlot>(m_root,
                                                         {.width = 0.2 * ScreenHeight,
                                                          .height = 0.2 * ScreenHeight,
                                                          .align = {0.2f, 0.5f},
                                                          .offset = {0, y, ScreenHeight}},
                                                         "artifact_background_common"));
        // Slot 1 takes anything, slot 0 just the shield.
        m_places->m_canTake = {m_notes, [](const Any& item, int slot) {
                                   return slot == 1 || item.Get<std::string>() == "shield";
                               }};
        // The callback holds a plain pointer to the notes, so they have to outlive the places;
        // TearDown lets m_notes go last.
        m_places->m_drop = {m_notes, [notes = m_notes.Get()](const Any& item, int slot) {
                                notes->Add(item.Get<std::string>() + " in " + std::to_string(slot));
                            }};
        auto* list = Add<UIScrollableCanvas>(m_root, {.width = 0.3 * ScreenWidth, .align = {0.9f, 0.5f}});
        auto* column = New<UIVerticalList>(list);
        // Eight cells of 0.2 of the screen's height make 1.6 heights, more than fits, so the list
        // has room to scroll.
        for (const char* item : {"sword", "shield", "a", "b", "c", "d", "e", "f"})
            m_cells.emplace_back(Add<DraggableCell>(
                column, {.width = 0.2 * ScreenHeight, .height = 0.2 * ScreenHeight}, "TAP", std::string(item),
                m_places, DraggableCell::MakePicture(m_notes, [](UIComponent* parent) -> UIComponent* {
                    return New<Corbeline::UICSpriteFitted>(parent, SpriteS::GetFrame("elixir_power"));
                })));
        // The cells and slots need their positions before a finger can be aimed at them with
        // PixelOf.
        m_root->Update();
        Step(2);
    }
    void TearDown() override {
        // The state is left while the widgets and places it may refer to still exist.
        m_state->Exit();
        m_state = nullptr;
        m_root = nullptr;
        m_places = nullptr;
        m_cells.clear();
        m_notes = nullptr;
        ThingsTest::TearDown();
    }
    /// Sideways first, and then to the place.
    void Carry(size_t cell, Vector2 to) {
        // Presses the cell and leaves the finger down, so the caller has to end the touch by
        // lifting or cancelling. The first move goes left by 0.12 of the screen's height, 108
        // pixels of 900, because a touch that starts upwards belongs to the list, as
        // LeaveSwipesToTheList shows.
        Vector2 at = PixelOf(m_cells[cell]);
        Engine::Input::FingerDown(0, at);
        Step();
        for (const Vector2 next : {at - Vector2(0.12f * static_cast<float>(m_screenHeight), 0), to}) {
            Engine::Input::FingerMove(0, next);
            Step(2);
        }
    }
    void SwipeUp(Vector2 from) {
        // Ten moves of 20 pixels go 200 up in all, in small steps as a real finger would. The
        // finger stays down here too.
        Engine::Input::FingerDown(0, from);
        Step();
        for (int i = 1; i <= 10; ++i) {
            Engine::Input::FingerMove(0, from + Vector2(0, i * 20));
            Step();
        }
    }
    /// Below its middle, since items hang above the finger.
    Vector2 FingerFor(size_t slot) { return PixelOf(m_places->m_slots[slot]) - Vector2(0, 40); }
    void ExpectNothingLeft() {
        // Gives the animations that end a drag time to finish before the widgets are looked at.
        Step(60);
        EXPECT_FALSE(m_places->m_drag);
        for (const Handle<ItemSlot>& slot : m_places->m_slots) {
            EXPECT_FALSE(slot->m_frame->m_overrideMaterial) << "it is grey";
            // The shine counts as an extra child, so m_slotParts must have been taken from a slot
            // at rest.
            EXPECT_EQ(slot->m_childs.size(), m_slotParts) << "it shines";
        }
        for (const Handle<DraggableCell>& cell : m_cells)
            EXPECT_FALSE(cell->m_picture->m_hidden);
    }

    Ref<Notes> m_notes;
    Ref<State> m_state;
    Ref<Corbeline::UIRootContainer> m_root;
    // Hides the counter of the same name in ThingsTest; NextPlace goes on using that one.
    Ref<ItemPlaces> m_places;
    std::vector<Handle<DraggableCell>> m_cells;
    // A test that calls ExpectNothingLeft has to set it before its first drag, or the comparison
    // is with 0.
    size_t m_slotParts = 0;
};
INSTANTIATE_TEST_SUITE_P(Screens, ItemDrags, kPlayersScreens);

TEST_P(ItemDrags, EndInASlotOrLeaveAllAsItWas) {
    // Taken before any drag, while the slots hold just their own parts.
    m_slotParts = m_places->m_slots[0]->m_childs.size();
    Carry(0, FingerFor(1));
    EXPECT_TRUE(m_places->m_drag);
    EXPECT_TRUE(m_places->m_slots[0]->m_frame->m_overrideMaterial) << "it takes no swords";
    // Calls PictureTest directly, since the inherited LooksLike would first update m_screen and
    // run two more steps in the middle of the drag.
    EXPECT_TRUE(PictureTest::LooksLike(std::string("things_drag") + (m_screenWidth == 1600   ? ""
                                                                     : m_screenWidth == 1200 ? "_tablet"
                                                                                             : "_phone")));
    Engine::Input::FingerUp(0, FingerFor(1));
    Step(2);
    EXPECT_EQ(m_notes->Take(), "sword in 1");
    ExpectNothingLeft();

    // The sword over the slot that takes shields alone: letting go must drop nothing.
    Carry(0, FingerFor(0));
    Engine::Input::FingerUp(0, FingerFor(0));
    Step(2);
    EXPECT_EQ(m_notes->Take(), "") << "refused";
    ExpectNothingLeft();

    Carry(1, {3, 3});
    Engine::Input::FingerUp(0, {3, 3});
    Step(2);
    EXPECT_EQ(m_notes->Take(), "") << "let go outside";
    ExpectNothingLeft();

    // The shield would be welcome in slot 0, so an empty note here is due to the cancelling and
    // not to a refusal.
    Carry(1, FingerFor(0));
    TouchAreaS::CancelAllTouches();
    Step(2);
    EXPECT_EQ(m_notes->Take(), "") << "cancelled over a slot";
    // The finger is lifted after its touch was cancelled. A drop noted now would turn up in the
    // next Take.
    Engine::Input::FingerUp(0, FingerFor(0));
    ExpectNothingLeft();

    Carry(1, FingerFor(0));
    // The cell goes while its item is in the air. It must leave m_cells as well, since
    // ExpectNothingLeft reads the picture of each cell there.
    m_cells[1]->DestroyNow();
    m_cells.erase(m_cells.begin() + 1);
    Step(2);
    Engine::Input::FingerUp(0, FingerFor(0));
    Step(2);
    EXPECT_EQ(m_notes->Take(), "") << "the list was made anew meanwhile";
    ExpectNothingLeft();

    // A cancelled touch or a lost cell must not leave input blocked: taps and scrolling still have
    // to work. m_cells[1] is now the cell "a".
    Tap(m_cells[0]);
    EXPECT_EQ(m_notes->Take(), "tap sword");
    const Vector2 start = PixelOf(m_cells[1]);
    SwipeUp(start);
    // The swipe went 200 pixels, so 50 leaves room for the distance lost before the list starts to
    // follow.
    EXPECT_GT(PixelOf(m_cells[1]).y, start.y + 50) << "the new list scrolls";
    Engine::Input::FingerUp(0, start);
    Step(2);
}

TEST_P(ItemDrags, LeaveSwipesToTheList) {
    const Vector2 start = PixelOf(m_cells[1]);
    SwipeUp(start);
    // Once the list has the touch, a wide move to the left must not turn it into a drag.
    Engine::Input::FingerMove(0, start + Vector2(-300, 200));
    Step(2);
    EXPECT_FALSE(m_places->m_drag);
    EXPECT_GT(PixelOf(m_cells[1]).y, start.y + 50) << "it scrolls";
    Engine::Input::FingerUp(0, start);
    Step(2);
    // Neither a tap nor a drop came of the swipe.
    EXPECT_EQ(m_notes->Take(), "");
}

}  // namespace
}  // namespace Brindlemark
