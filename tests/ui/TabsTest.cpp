#include "framework/EventS.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/draw/Drawers.h"
#include "ui/widgets/Navigation.h"

using namespace Corbeline;
using enum RelativeTo;

namespace {

class Tabs : public UITest {
  protected:
    void TearDown() override {
        m_notes = nullptr;
        m_state->Exit();
        m_state = nullptr;
        UITest::TearDown();
    }
    void SetUp() override {
        UITest::SetUp();
        m_notes = New<Notes>();
        m_state = New<State>();
        m_root = New<UIContainer>(nullptr);
        m_root->m_state = m_state;
    }
    Delegate<void(UIComponent*)> Noting(const std::string& what) {
        return {m_notes, [this, what](UIComponent*) { m_notes->Add(what); }};
    }
    /// In hundredths of the row, with the tab's label.
    static std::string Widths(const UIComponent* tabs) {
        std::string text;
        for (const UIComponent* tab : tabs->m_childs)
            text += (text.empty() ? "" : " ") + std::to_string(std::lround(tab->m_width * 100));
        return text;
    }

    Ref<Notes> m_notes;
    Ref<State> m_state;
    Handle<UIContainer> m_root;
};

TEST_F(Tabs, ShowTheSelectedOneLargerAndBuildItsContent) {
    auto* row = New<UIHorizontalList>(m_root);
    row->SetHeight(0.2f, ParentHeight);
    const Ref<TabsControl> tabs = New<TabsControl>(m_root->m_material, row, m_root, 1);
    m_state->SetAction("OPEN_CLAN", State::Action(m_notes, [&](const std::string&, const Any& data) {
                           m_notes->Add(data.As<UIContainer>() == m_root.Get() ? "clan" : "nowhere");
                       }));
    tabs->AddTab(Noting("army"), "ARMY", "Army");
    EXPECT_EQ(Widths(row), "85") << "none is selected yet";
    auto* clan = tabs->AddTab("OPEN_CLAN", "CLAN", "Clan");
    tabs->AddTab(Noting("saga"), "SAGA", "Saga");
    EXPECT_EQ(Widths(row), "26 48 26");
    EXPECT_EQ(clan->m_text->Text(), "CLAN");
    m_root->Update();

    tabs->ChangeTab(1);
    EXPECT_EQ(m_notes->Take(), "clan") << "the first content is still to be built";
    tabs->ChangeTab(1);
    tabs->ChangeTab(5);
    tabs->ChangeTab(-1);
    EXPECT_EQ(m_notes->Take(), "");
    Tap(row->m_childs[2]);
    EXPECT_EQ(m_notes->Take(), "saga");
    EXPECT_EQ(Widths(row), "26 26 48");
    EXPECT_EQ(clan->m_text->Text(), "Clan");

    tabs->DisableTab(0);
    m_root->Update();
    Tap(row->m_childs[0]);
    EXPECT_EQ(m_notes->Take(), "");
    tabs->EnableTab(0);
    Tap(row->m_childs[0]);
    EXPECT_EQ(m_notes->Take(), "army");
}

TEST_F(Tabs, OfTheRightBarAskTheMenuForTheirContent) {
    const auto on = [this](const char* source, const char* event) {
        EventS::SubscribeToEvent(
            m_state->m_stateEntity, source, event,
            {m_notes, [this, event](EventC*, const Any& data) {
                 const auto* change = data.As<ChangeTabEventData>();
                 m_notes->Add(std::string(event).substr(6) + " " + std::to_string(change->mainTab) + "." +
                              std::to_string(change->subTab) + (change->container ? " here" : ""));
             }});
    };
    using Bar = UINavigationTabsMainRight;
    on(Bar::EVENT_SOURCE_MAIN_MENU, Bar::EVENT_MAIN_MENU_CHANGE_TAB);
    on(Bar::EVENT_SOURCE, Bar::EVENT_CHANGE_SUB_TAB);

    auto* bar = New<Bar>(m_root, UIConfig::WoodMaterial(), 1, 0.71f);
    const auto ask = [](int tab, int sub = 0, bool force = false) {
        EventS::SendEventImmidiately(Bar::EVENT_SOURCE, Bar::EVENT_CHANGE_TAB,
                                     New<ChangeTabEventData>(tab, sub, true, "", force));
    };
    for (int i = 0; i < 5; ++i)
        bar->AddTab({bar, [ask, i] { ask(i); }}, std::to_string(i), std::to_string(i));
    EXPECT_FLOAT_EQ(bar->m_tabs->m_childs[1]->m_height, 0.182f);
    EXPECT_FLOAT_EQ(bar->m_tabs->m_childs[4]->m_height, 0.132f);
    m_root->Update();
    m_root->Update();
    EXPECT_EQ(m_notes->Take(), "MAIN_MENU_CHANGE_TAB 1.0 here") << "once, with the first layout";

    Tap(bar->m_tabs->m_childs[3]);
    EXPECT_EQ(m_notes->Take(), "MAIN_MENU_CHANGE_TAB 3.0 here");
    ask(3, 2);
    EXPECT_EQ(m_notes->Take(), "CHANGE_SUB_TAB 3.2");
    ask(3, 2, true);
    EXPECT_EQ(m_notes->Take(), "MAIN_MENU_CHANGE_TAB 3.2 here");
    auto* block = New<UIContainer>(bar);
    EXPECT_EQ(block->m_parent.Get(), bar->m_contentContainer.Get());

    bar->DisableTab(2, nullptr, {});
    Tap(bar->m_tabs->m_childs[2]);
    EXPECT_EQ(m_notes->Take(), "");
    bar->Destroy();
    ask(0);
    EXPECT_EQ(m_notes->Take(), "") << "the subscription has ended";
}

TEST_F(Tabs, OfTheBottomBarFollowThePages) {
    using Bar = UINavigationTabsMainBottom;
    m_state->SetAction("OPEN", State::Action(m_notes, [&](const std::string&, const Any& data) {
                           m_notes->Add("page " + std::to_string(data.Get<int>()));
                       }));
    auto* bar = New<Bar>(m_root, nullptr, 0);
    for (int i = 0; i < 3; ++i) {
        bar->AddTab("OPEN", m_state, "on", "off");
        bar->CreatePage();
    }
    m_root->Update();
    EXPECT_EQ(m_notes->Take(), "page 0");
    EventS::SendEventImmidiately(Bar::EVENT_SOURCE, Bar::EVENT_CHANGE_TAB, -1);
    EventS::SendEventImmidiately(Bar::EVENT_SOURCE, Bar::EVENT_CHANGE_TAB, 3);
    EXPECT_EQ(m_notes->Take(), "");
    Step(5);

    // A finger pushes the page away.
    const Vector2 start = PixelOf(bar->m_contentContainer);
    Engine::Input::FingerDown(0, start);
    Step();
    for (int i = 1; i <= 10; ++i) {
        Engine::Input::FingerMove(0, start - Vector2(12 * i, 0));
        Step();
    }
    Engine::Input::FingerUp(0, start - Vector2(120, 0));
    Step(90);
    EXPECT_EQ(m_notes->Take(), "page 1");
    EXPECT_EQ(dynamic_cast<UICTabVertical*>(bar->m_tabs->m_childs[1].Get())->m_text->Text(), "on");

    Tap(bar->m_tabs->m_childs[2]);
    Step(90);
    EXPECT_EQ(m_notes->Take(), "page 2");
    EXPECT_EQ(bar->m_contentContainer->CurrentPage(), 2);
}

/// A screen to look at.
class TabScreens : public Tabs {
  protected:
    TabScreens() {
        m_screenWidth = 800;
        m_screenHeight = 450;
    }
    void SetUp() override {
        Tabs::SetUp();
        CameraS::m_mainCamera->m_background = Color{0.36f, 0.5f, 0.27f, 1};
        AddPictures({{"coin", {8, 8, 96, 96}},
                     {"gem", {112, 8, 96, 96}},
                     {"food", {216, 8, 96, 96}},
                     {"star", {320, 8, 96, 96}}});
    }
};

TEST_F(TabScreens, OfBlocksAndTabs) {
    auto* bar = New<UINavigationTabsMainRight>(m_root, UIConfig::WoodMaterial(), 1, 0.71f);
    for (const char* icon : {"coin", "gem", "star", "food"})
        bar->AddTab({}, icon, icon, icon, icon);
    auto* popup = Add<UIContainer>(
        bar, {.width = 0.5 * ParentWidth, .height = 0.85 * ParentHeight, .align = {.x = 0.05f}});
    popup->SetDrawHandler({popup->m_material, &UIMaterial::PopupContentDrawHandler});
    auto* column = New<UIContainerScaleToContentHeight>(popup);
    column->SetVerticalAlign(1);
    New<UIHeaderTitle>(column, "Raid camp", true);
    New<UIBlockText>(column,
                     "The camp rests at night. Come back when the fires are out, and bring some wood.");
    New<UIBlockStringInput>(column, Keyboard::TextCallback(), "Ann", "Name");
    auto* footer = New<UIFooter>(popup, "Proceed", "GO", "Later", "LATER");
    footer->SetVerticalAlign(0);

    auto* tabbed = Add<UIContainer>(
        bar, {.width = 0.42 * ParentWidth, .height = 0.85 * ParentHeight, .align = {.x = 0.95f}},
        UIConfig::StoneMaterial());
    tabbed->SetDrawHandler({tabbed->m_material, &UIMaterial::SubTabsContentDrawHandler});
    auto* header = New<UIHeaderTitleTabs>(tabbed, 0, true);
    header->SetVerticalAlign(1);
    for (const char* text : {"Army", "Clan", "Saga"})
        header->TabsControl()->AddTab(Noting(text), text, text, "star", "star");
    header->TabsControl()->DisableTab(2);
    m_root->Update();
    EXPECT_TRUE(PictureTest::LooksLike("widgets_blocks"));
}

TEST_F(TabScreens, OfPagesAboveTabs) {
    auto* bar = New<UINavigationTabsMainBottom>(m_root, UIConfig::WoodMaterial(), 1, 0.2f);
    for (const char* icon : {"coin", "gem", "star", "food"}) {
        bar->AddTab(UINavigationTabsMainBottom::CreateContent(m_notes, [](UINavigationTabsMainBottom*) {}),
                    m_state, icon, icon, icon, icon);
        auto* text = New<UIBlockText>(bar->CreatePage(), std::string("The page of the ") + icon);
        text->m_text->SetColor("603b0c");
    }
    m_root->Update();
    bar->SetBackground(Engine::Resources::Load<Engine::Texture>("UI/wood"));
    Step(90);
    EXPECT_EQ(bar->m_contentContainer->CurrentPage(), 1) << "it begins with the selected tab";
    EXPECT_TRUE(PictureTest::LooksLike("widgets_pages"));
}

TEST_F(TabScreens, OfListsThatScroll) {
    m_root->SetDrawHandler({UIConfig::StoneMaterial(), &UIMaterial::PopupContentDrawHandler});
    auto* list = Add<UIContainerScrollableVertical>(
        m_root, {.width = 0.45 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 0.05f}},
        UIConfig::WoodMaterial());
    list->SetMarginsAndSpacing();
    list->CreateTopAndBottomGradients(-20);
    for (int i = 1; i <= 12; ++i) {
        auto* row = Add<UIBlock>(list, {.height = 0.12 * ScreenHeight});
        EXPECT_EQ(row->m_parent.Get(), list->m_vertiList.Get());
        EXPECT_EQ(row->m_material.Get(), UIConfig::WoodMaterial());
        row->SetDrawHandler({row->m_material, &UIMaterial::ButtonDrawHandler});
        New<UICTextFitted>(row, "Row " + std::to_string(i), row->m_material->GetHeaderFontData());
    }
    auto* shaded = Add<UIScrollableCanvas>(
        m_root, {.width = 0.4 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 0.95f}});
    auto* column = Add<UIVerticalList>(shaded, {.width = 1 * ParentWidth, .align = {.y = 1}});
    for (int i = 0; i < 3; ++i)
        New<UIBlockText>(column,
                         "A scroll view has a shadow under its upper edge, which stays while texts move.");
    shaded->m_drawer = New<Brindlemark::ScrollableCanvasTopGradientDrawer>(0.2f, ParentHeight);
    auto* plain = New<UICanvas>(m_root);
    plain->m_drawer = New<Brindlemark::ScrollableCanvasTopGradientDrawer>(0.2f, ParentHeight);
    list->SetScrollPosition(0, 0.4f);
    m_root->Update();
    Step(3);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_scrolling"));

    // What is added later is placed alone.
    const Ref<UIComponent> first = list->m_vertiList->m_childs.front();
    first->DestroyNow();
    list->UpdateChildPlacementAndOwnScaleNothingElse();
    EXPECT_NEAR(list->m_contentHeight, 11 * 54 + 10 * 4.5f + 2 * 4.5f, 1);
}

}  // namespace
