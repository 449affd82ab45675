#include "Long.h"
#include "base/Random.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "framework/CameraS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "main/WayHome.h"
#include "meta/collection/ChestEntries.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/gacha/GachaState.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/PopupFrames.h"
#include "ui/core/UILayer.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {
namespace {

using enum RelativeTo;
using enum PopupSize;

struct Frame {
    PopupSize size;
    const char* name;
};
constexpr Frame kFrames[] = {
    {HALF_SCREEN, "side"},
    {HALF_SCREEN_SCALED, "chances"},
    {ALERT_BOX_RIGHT_SIDE, "alert_right"},
    {ALERT_BOX_CENTER, "alert"},
    {FTUE_TUTORIAL, "lesson"},
    {REQUEST_REVIEW, "review"},
    {CHINA_HALF_SCREEN, "half"},
    {PURCHASE, "purchase"},
    {PURCHASE_WIDE, "purchase_wide"},
    {PAPER, "paper"},
    {NOTICE, "notice"},
    {CORNER, "corner"},
};

class PopupFrames : public WayHome {
  protected:
    void SetUp() override {
        WayHome::SetUp();
        m_lobby = m_player.WaitForState<LobbyBaseState>();
        m_player.Wait(3);
        m_before = Count();
    }
    void TearDown() override {
        m_lobby = nullptr;
        WayHome::TearDown();
    }
    /// What stays behind would be among these.
    static std::tuple<size_t, size_t, size_t, Engine::Camera*> Count() {
        return {UIManager::m_uiLayers.size(), CameraS::m_cameras.size(), UIManager::m_uiComponents.size(),
                TouchAreaS::GetTouchCameraFilter()};
    }
    UIFramedPopup* OpenPopup(PopupSize size, const std::string& title = "A title with Wide Words") {
        auto* popup = New<UIFramedPopup>(m_lobby, size, title);
        popup->SetCloseAction({m_lobby, [this] { ++m_closed; }});
        if (size == HALF_SCREEN_SCALED) {
            auto* scroller = popup->AddScroller();
            for (int i = 0; i < 4; ++i) {
                AddGridHeader(scroller->m_vertiList, "Units");
                AddChances(scroller->m_vertiList, "resource_gem_pile", {69, 24, 7.5});
            }
        } else {
            popup->AddText("It explains in some sentences what this is about, so that nobody has to guess.");
        }
        popup->AddButton("Go on", {m_lobby, [this] { ++m_pressed; }});
        if (size == NOTICE || size == PURCHASE_WIDE)
            popup->AddButton("Stay", {popup, &UIFramedPopup::Close}, ButtonColorScheme::Gray);
        popup->Open();
        return popup;
    }

    Ref<State> m_lobby;
    std::tuple<size_t, size_t, size_t, Engine::Camera*> m_before;
    int m_closed = 0, m_pressed = 0;
};
INSTANTIATE_TEST_SUITE_P(Screens, PopupFrames, kAllScreens);

TEST_P(PopupFrames, CloseInEachWayAndLeaveNothing) {
    for (const auto& [size, name] : kFrames) {
        SCOPED_TRACE(name);
        m_closed = m_pressed = 0;
        for (int way = 0; way < 4; ++way) {
            const Handle<UIFramedPopup> popup =
                way == 1 ? OpenPopup(size, std::string(60, 'W')) : OpenPopup(size);
            if (way == 0) {
                TakePicture(std::string("popup_frame_") + name);
                m_player.Tap("Go on");
                EXPECT_EQ(m_pressed, 1);
                m_player.TapAt(
                    Vector2(popup->m_camera->WorldToScreen(popup->m_popup->m_TC->transform->Position())) +
                    Vector2(0, 0.3f * popup->m_popup->m_actualHeight));
                ASSERT_TRUE(popup) << "a touch on the popup isn't one beside it";
                m_player.Tap(popup->m_header->m_exitButton);
            } else if (way == 1) {
                const Vector2 beside(static_cast<float>(m_screenWidth) - 3, 3);
                m_player.Wait(0.4);
                m_player.TapAt(beside);  // the second tap of a slow double tap
                EXPECT_EQ(m_closed, 1);
                TakePicture(std::string("popup_long_") + name);
                m_player.TapAt(beside);
            } else if (way == 2) {
                m_player.Press(Engine::Key::Escape);
                m_player.Press(Engine::Key::Escape);  // while it goes
            } else {
                Step(5);
                popup->DestroyNow();
            }
            m_player.Wait(0.5);
            EXPECT_FALSE(popup) << way;
            EXPECT_EQ(Count(), m_before) << way;
        }
        EXPECT_EQ(m_closed, 3);
    }
}

TEST_P(PopupFrames, HoldThreeButtons) {
    auto* popup = New<UIFramedPopup>(m_lobby, PURCHASE, "What would you like more of?");
    popup->AddPicture("side_tab_icon_sagamap_on");
    const UIComponent* first = popup->AddButton("More battles", {});
    popup->AddButton("More events", {});
    const UIComponent* last = popup->AddButton("More stories", {});
    popup->Open();
    TakePicture("popup_three_buttons");
    const auto edge = [](const UIComponent* c, float side) {
        return c->m_TC->transform->Position().x + side * c->m_actualWidth / 2;
    };
    EXPECT_GT(edge(first, -1), edge(popup->m_popup, -1));
    EXPECT_LT(edge(last, 1), edge(popup->m_popup, 1));
}

TEST_P(PopupFrames, TooltipsAreOpenOneAtATimeAndCloseInEachWay) {
    const Handle<UIFramedPopup> popup = OpenPopup(ALERT_BOX_CENTER);
    for (UIComponent* ground :
         {static_cast<UIComponent*>(m_player.WaitFor("ACTION_SETTINGS")), popup->m_content.Get()}) {
        const auto before = Count();
        auto* icon = Add<UICanvas>(ground, {.width = 60 * World, .height = 60 * World, .depth = -20});
        icon->Update();
        for (int way = 0; way < 6; ++way) {
            const Handle<UICToolTip> first = New<UICToolTip>(icon, "The first one.");
            first->Open();
            const Handle<UICToolTip> tooltip =
                New<UICToolTip>(icon,
                                "It explains in some sentences what this is about, so that nobody has to "
                                "guess.",
                                "A header", "#FEBB2C");
            tooltip->Open();
            EXPECT_FALSE(first && !first->IsRetired());
            m_player.Wait(0.5);
            if (way == 0) {
                TakePictureNow(ground == popup->m_content.Get() ? "popup_tooltip_on_popup" : "popup_tooltip");
                m_player.Tap(tooltip->m_contentList);
            } else if (way == 1) {
                m_player.TapAt(
                    {static_cast<float>(m_screenWidth) / 2, static_cast<float>(m_screenHeight) * 0.62f});
            } else if (way == 2) {
                m_player.Press(Engine::Key::Escape);
            } else if (way == 3) {
                m_player.Wait(8);  // everybody has read it
            } else if (way == 4) {
                const Ref<Corbeline::UIRootContainer> above =
                    New<Corbeline::UIRootContainer>(popup->GetState(), false, true);
                m_player.Wait(0.1);
                above->DestroyNow();
            } else {
                icon->DestroyNow();
            }
            m_player.Wait(0.4);
            EXPECT_FALSE(tooltip) << way;
            EXPECT_TRUE(popup) << way;
        }
        EXPECT_EQ(Count(), before);
    }
}

TEST_P(PopupFrames, TallTooltipsCoverAsLittleAsTheyCan) {
    const Ref<Corbeline::UIRootContainer> ground = New<Corbeline::UIRootContainer>(m_lobby, false, true);
    for (const double y : {0.4, 0.6}) {
        auto* icon = Add<UICanvas>(
            ground.Get(), {.width = 60 * World, .height = 60 * World, .align = {0.5, static_cast<float>(y)}});
        ground->Update();
        auto* tooltip = New<UICToolTipCustomizable>(icon);
        Add<UICanvas>(tooltip->m_contentList.Get(), {.width = 1 * ParentWidth, .height = 0.7 * ScreenHeight});
        tooltip->Open();
        const float away = tooltip->m_contentList->m_TC->transform->Position().y;
        EXPECT_EQ(away > 0, y < 0.5) << away;
        tooltip->DestroyNow();
    }
    ground->DestroyNow();
}

TEST_P(PopupFrames, TooltipsExplainEachKindOfItem) {
    const std::pair<const char*, const char*> items[] = {
        {"unit", "KnightGroup"},        {"tome", "lastStand"},     {"randomTome", ""},
        {"elixir", "elixir_power"},     {"artifact", "warHorn"},   {"skin", "knight"},
        {"portrait", "profileWitch"},   {"banner", "iron-banner"}, {"brindlemark", "field_snow"},
        {"gacha", "GoldenChest"},       {"gacha", "TomeCase"},     {"gacha", "ElixirPack"},
        {"gacha", "ShopWagonCosmetic"}, {"resource", "coins"},     {"resource", "prismatic"},
        {"resource", "autoRolls"},      {"randomRune", ""}};
    auto* ground = m_player.WaitFor("ACTION_SETTINGS");
    for (const auto& [category, name] : items) {
        SCOPED_TRACE(std::string(category) + " " + name);
        GenericItemData item(category, name, 0, 1);
        item.InitializeRarity();
        auto* icon = Add<UICanvas>(ground, {.width = 60 * World, .height = 60 * World, .depth = -20});
        auto* handler = New<UICGenericItemTooltipHandler>(icon, item);
        icon->Update();
        m_player.Tap(handler);
        m_player.WaitFor("Tooltip");
        TakePicture("popup_tooltip_" + std::string(category) + name);
        for (const std::string& text : m_player.Texts())
            EXPECT_EQ(text.find('_'), std::string::npos) << text << " is a key";
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntilGone("Tooltip");
        icon->DestroyNow();
    }
    EXPECT_EQ(Count(), m_before);
}

TEST_P(PopupFrames, TooltipsOfRewardsTellOfThatOneAlone) {
    auto* popup = OpenPopup(CHINA_HALF_SCREEN);
    auto* rewards = Add<UICanvas>(popup->m_content.Get(), {.height = 0.2 * ParentHeight, .depth = -20});
    AddChestEntries(rewards, *Definitions::GetGacha("IronChest"), 5, {.rank = 1});
    rewards->Update();
    const UIComponent* fragments = rewards->m_childs.at(0)->m_childs.at(0)->m_childs.at(1);
    m_player.Tap(fragments->m_childs.at(0)->m_childs.back());
    m_player.WaitFor("Tooltip");
    TakePicture("popup_tooltip_of_reward");
    const std::vector<std::string> texts = m_player.Texts();
    const auto tellsOf = [&texts](const char* thing) {
        return std::ranges::any_of(texts, [thing](const auto& text) { return text.ends_with(thing); });
    };
    EXPECT_TRUE(tellsOf(" unit fragments"));
    EXPECT_FALSE(tellsOf(" gold"));
}

TEST_P(PopupFrames, TouchesOfAnyKindLeaveNothing) {
    Handle<UILayer> open;
    const auto openSomething = [&](Random& random) {
        const int kind = random.Range(0, 6);
        auto* screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
        if (kind == 0 && screen && screen->m_playerData) {
            auto* chest = New<Data::ClaimedGachaData>();
            for (const char* name : {"coins", "gems"})
                chest->addedResources.emplace_back(New<GenericItemData>("resource", name, 0, 20));
            GachaState::Show(screen, GachaState::ClaimedChests{chest});
        } else if (kind == 1) {
            auto* fader = New<UIScreenFader>(m_lobby);
            fader->FadeOutAndIn({m_lobby, [] {}});
            open = fader;
        } else {
            auto* popup = OpenPopup(kFrames[random.Range(1, static_cast<int>(std::size(kFrames)))].size);
            New<UICGenericItemTooltipHandler>(popup->m_content, GenericItemData("resource", "coins", 0, 5));
            popup->Update();
            open = popup;
        }
    };
    const auto isOpen = [&] {
        return (open && !open->IsRetired()) || Main::m_currentGame->GetActiveStateOfType<GachaState>();
    };
    for (int run = 0; run < WholeOrShort(50, 2); ++run) {
        SCOPED_TRACE(run);
        Random random(run);
        for (int touch = 0; touch < 200; ++touch) {
            if (!isOpen()) openSomething(random);
            const Vector2 place(random.Range(0, m_screenWidth), random.Range(0, m_screenHeight));
            Engine::Input::FingerDown(0, place);
            Step(random.Range(1, 10));
            Engine::Input::FingerUp(0, place + random.InsideUnitCircle() * 30.0f);
            Step(random.Range(1, 20));
            if (isOpen() && random.Value() < 0.1f) m_player.Press(Engine::Key::Escape);
        }
        // Touches between two popups may have opened something of the lobby's, or another tab.
        m_player.WaitUntil([this] { return GoBack(); }, "the way back to the lobby");
        m_player.Wait(2);
        ASSERT_EQ(Count(), m_before) << Player::DescribeScreen();
        ASSERT_TRUE(m_player.CanTouch("SCROLL CANVAS")) << Player::DescribeScreen();
    }
}

}  // namespace
}  // namespace Brindlemark
