/*
 * Checks where list widgets put their children and when they lay them out again. Children get
 * World sizes or shares, the list is updated, and PlaceOf gives the middle and the size as "x y
 * width height". The screen measures 400 by 300, so the expected numbers can be worked out by
 * hand.
 */
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/core/UIModel.h"
#include "ui/widgets/ElementLists.h"
#include "ui/widgets/Lists.h"

using enum RelativeTo;

namespace {

using ElementLists = UITest;

struct Brick : UICanvas {
    void Layout() override {
        ++m_layouts;
        UICanvas::Layout();
    }
    int m_layouts = 0;
};

TEST_F(ElementLists, LayOutWhatIsNewOnly) {
    auto* root = New<UICanvas>(nullptr);
    auto* column = New<UIFixedVList>(root);
    column->SetSpacing(10, World);
    const auto add = [](UIComponent* list) {
        return Add<Brick>(list, {.width = 60 * World, .height = 40 * World});
    };
    Brick *first = add(column), *second = add(column);
    root->Update();
    root->Update();
    // 40 + 10 + 40 = 90, with the first brick at 45 - 20 = 25. A third makes it 140 and lifts the
    // first to 70 - 20 = 50.
    EXPECT_EQ(PlaceOf(column), "0 0 400 90");
    EXPECT_EQ(PlaceOf(first), "0 25 60 40");
    Brick* third = add(column);
    root->Update();
    EXPECT_EQ(PlaceOf(first), "0 50 60 40");
    EXPECT_EQ(PlaceOf(third), "0 -50 60 40");
    first->Destroy();
    root->Update();
    EXPECT_EQ(PlaceOf(second), "0 25 60 40");
    // Both have moved since they were added, but a move alone must not lay out their contents
    // again.
    EXPECT_EQ(second->m_layouts, 1);
    EXPECT_EQ(third->m_layouts, 1);
    // 0.2 of 300 is 60, so two elements and the spacing take 60 + 10 + 60 = 130.
    column->SetElementHeight(0.2f, ScreenHeight);
    root->Update();
    EXPECT_EQ(PlaceOf(column), "0 0 400 130");

    auto* row = New<UIFixedHList>(root);
    row->SetMargins({5, World});
    add(row);
    Brick* last = add(row);
    root->Update();
    EXPECT_EQ(PlaceOf(row), "0 0 130 50");
    EXPECT_EQ(PlaceOf(last), "30 0 60 40");
}

TEST_F(ElementLists, HaveABarThatComesBackWhenTheyScrollUp) {
    auto* list = New<UIScrollableCanvas>(nullptr);
    auto* bar = Add<UIHidingVerticalListBar>(list, {.height = 40 * World, .align = {.y = 1}});
    bar->SetRogue();
    auto* rows = Add<UIFixedVList>(list, {.align = {.y = 1}});
    for (int i = 0; i < 60; ++i)
        New<UIVerticalListButton>(rows, list, nullptr, "Row", nullptr, "field");
    rows->SetSpacing(2, World);
    list->Update();
    Step(2);
    const float top = list->WindowTC()->transform->LocalPosition().y;
    // How far the bar's upper edge is above that of the window.
    const auto above = [&](float scrolledTo) {
        TransformS::SetPosition(list->WindowTC(), {0, top - scrolledTo, 0});
        list->PreventScroll();
        Step();
        const float window = list->WindowTC()->transform->LocalPosition().y + 150;
        return std::lround(bar->m_TC->transform->LocalPosition().y + 20 - window);
    };
    const auto atRest = above(0);
    EXPECT_EQ(above(25), atRest + 25);
    EXPECT_EQ(above(300), atRest + 40) << "it waits right above the window";
    EXPECT_EQ(above(285), atRest + 25);
    EXPECT_EQ(above(200), atRest);
    EXPECT_EQ(above(210), atRest + 10);
}

TEST_F(ElementLists, LeaveTheirChildrenTheirShare) {
    auto* list = Add<UIFixedHeightVList>(nullptr, {.width = 100 * World, .height = 90 * World});
    New<UICanvas>(list)->Place({.height = 2 * Siblings});
    auto* last = Add<UICanvas>(list, {.height = 1 * Siblings});
    // The lower margin leaves 60 of 90, shared 2 to 1. The last child gets 20, from 5 down to -15,
    // so its middle is at -5.
    list->SetMargins({0, 0, 0, 30, World});
    list->Update();
    EXPECT_EQ(PlaceOf(last), "0 -5 100 20");
    last->Update();
    EXPECT_EQ(PlaceOf(last), "0 -5 100 20");
}

TEST_F(ElementLists, AreAsWideAsTheirWidestRow) {
    auto* list = New<UIVerticalList>(nullptr);
    Add<UICanvas>(list, {.width = 100 * World, .height = 40 * World});
    Add<UICanvas>(list,
                  {.width = 60 * World, .height = 40 * World, .align = {.x = 0}, .offset = {50, 0, World}});
    auto* bar = Add<UIHidingVerticalListBar>(list, {.width = 80 * World, .height = 20 * World});
    list->Update();
    // The offset of the second row doesn't widen the list; the height is 40 + 40 + 20.
    EXPECT_EQ(PlaceOf(list), "0 0 100 100");
    const std::string place = PlaceOf(bar);
    Step(2);
    EXPECT_EQ(PlaceOf(bar), place);
}

}  // namespace
