#include "content/I18n.h"
#include "engine/Input.h"
#include "engine/TextRenderer.h"
#include "framework/BMParticleS.h"
#include "framework/EventS.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UIIcons.h"
#include "ui/widgets/UIPaperScrollInfo.h"
#include "ui/widgets/UISpriteEffects.h"
#include "ui/widgets/ValueTexts.h"

using namespace Brindlemark;
using enum RelativeTo;

namespace {

class Widgets : public UITest {
  protected:
    static int Ticks(float seconds) { return static_cast<int>(std::lround(seconds / Main::m_dt)); }
    void Seconds(float seconds) { Step(Ticks(seconds)); }
};

TEST_F(Widgets, NumbersRunToTheirValue) {
    const Ref<ObservableValue> gold = New<ObservableValue>(100);
    auto* screen = New<UICanvas>(nullptr);
    int behind = 0;
    EventS::SubscribeToEvent(screen->m_entity, UICTextValueListener::AUTO_ROLL_TEXT,
                             UICTextValueListener::VALUE_CHANGED_EVENT,
                             {screen, [&](EventC*, const Any& data) { behind = data.Get<int>(); }});
    auto* text = New<UICTextValueListener>(screen, gold, UIConfig::GetBodyFontData());
    auto* other = New<UIChangingAmountText>(screen, gold, UIConfig::GetBodyFontData());
    gold->SetCurrentValue(30000161);
    EXPECT_EQ(behind, 30000061);
    gold->SetCurrentValue(160);
    gold->SetUIValue(160);
    Seconds(0.25f);
    const int halfway = std::stoi(text->Text());
    EXPECT_GT(halfway, 120);
    EXPECT_LT(halfway, 140);
    EXPECT_EQ(other->Text(), text->Text());
    gold->SetUIValue(30000161);  // more than a float holds
    Seconds(0.6f);
    EXPECT_EQ(text->Text(), "30000161");

    const Ref<ParticleProgress> flight = New<ParticleProgress>(20, "gold");
    text->AddResourceProgress(flight);
    gold->SetUIValue(30000181);
    flight->m_finished = 5;
    Seconds(0.6f);
    EXPECT_EQ(text->Text(), "30000166");
    flight->m_finished = 20;
    Seconds(0.1f);
    EXPECT_EQ(text->Text(), "30000181") << "what flies in counts once";

    text->Destroy();
    gold->SetUIValue(7);
    EXPECT_EQ(other->Text(), "7") << "nobody runs it any more";
}

TEST_F(Widgets, TextsThatAHiddenPopupGetsAppearWithIt) {
    auto* popup = New<UICanvas>(nullptr);
    popup->Hide();
    const auto* text = New<Corbeline::UICTextFitted>(popup, "Late", UIConfig::GetBodyFontData());
    EXPECT_FALSE(text->m_tmc->m_go->IsActive());
    popup->Show();
    EXPECT_TRUE(text->m_tmc->m_go->IsActive());
}

TEST_F(Widgets, MessagesStayUntilTheyAreRead) {
    const Ref<UIForegroundText> texts = New<UIForegroundText>(nullptr);
    const std::string message = "Twenty letters long.";
    EXPECT_FALSE(texts->IsShown() || texts->m_camera->IsEnabled());
    texts->AddMessage(message, 0.7f, 0.5f, {0.5f, 0.5f});
    const UIComponent* text = texts->m_childs[0];
    const float low = PixelOf(text).y;
    Seconds(0.75f);
    EXPECT_NEAR(PixelOf(text).y - low, 45, 1) << "it has risen";
    EXPECT_NEAR(PixelOf(text).y, 150, 1);
    Seconds(1.7f);
    texts->AddMessage(message, 0.7f, 0.5f, {0.5f, 0.5f});  // while it fades
    Seconds(1.65f);
    EXPECT_NEAR(PixelOf(text).y, 150, 1) << "it doesn't rise again";
    EXPECT_TRUE(texts->IsShown() && texts->m_camera->IsEnabled());
    Seconds(0.6f);
    EXPECT_FALSE(texts->IsShown() || texts->m_camera->IsEnabled());

    texts->AddMessage("Another one", 0.7f, 0.5f, {0.5f, 0.5f});
    EXPECT_TRUE(texts->IsShown() && texts->m_camera->IsEnabled());
    auto* popup = New<UILayer>(nullptr);
    popup->CreateUniqueCamera();
    EXPECT_GT(texts->m_camera->m_depth, popup->m_camera->m_depth) << "what opens meanwhile covers it";
    texts->ClearMessage();
    EXPECT_FALSE(texts->IsShown() || texts->m_camera->IsEnabled());
    EXPECT_EQ(dynamic_cast<const Corbeline::UICTextbox&>(*text).m_tmc->m_textMesh->m_look.alpha, 0)
        << "closing pages switch all cameras on";

    const float line = text->GetActualHeight();
    const ScopedValue<Handle<UIForegroundText>> lobbys(UIForegroundText::m_foregroundTextCamera, texts);
    auto* button = Add<UICanvas>(nullptr, {.width = 0.1 * ScreenWidth});
    button->Update();
    UIForegroundText::AddDefaultFloatingTextToUIElementCenter(button, "Not enough", {}, true);
    EXPECT_NEAR(text->GetActualHeight(), line, 1) << "one line, though the button is narrow";
}

/// What a touch opens would lie behind them.
TEST_F(Widgets, MessagesGoWhenThePlayerGoesOn) {
    const Ref<UIForegroundText> texts = New<UIForegroundText>(nullptr);
    texts->AddMessage(std::string(60, 'a'), 0.7f, 0.5f, {0.5f, 0.5f});
    const auto tap = [this] {
        Engine::Input::FingerDown(0, {20, 20});
        Step(2);
        Engine::Input::FingerUp(0, {20, 20});
        Seconds(0.7f);
    };
    Seconds(0.8f);
    tap();
    EXPECT_TRUE(texts->IsShown()) << "nobody has read it yet";
    Seconds(0.3f);
    tap();
    EXPECT_FALSE(texts->IsShown());
}

TEST_F(Widgets, ButtonsSayWhenAPriceIsTappedTooSoon) {
    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    const Ref<UIForegroundText> texts = New<UIForegroundText>(nullptr);
    const ScopedValue<Handle<UIForegroundText>> lobbys(UIForegroundText::m_foregroundTextCamera, texts);
    int hits = 0;
    auto* button = New<Corbeline::UICButton>(nullptr, Delegate<void()>(texts, [&hits] { ++hits; }));
    button->Update();
    Seconds(0.5f);
    Tap(button);
    button->SetNeedsPause(NeedsPause::Always);
    Seconds(0.5f);
    Tap(button, {0, 30});
    EXPECT_FALSE(texts->IsShown()) << "who moves a list buys nothing";
    Tap(button);
    EXPECT_TRUE(texts->IsShown());
    EXPECT_EQ(hits, 1);
}

TEST_F(Widgets, MessagesLeaveNoWordAlone) {
    const Ref<UIForegroundText> texts = New<UIForegroundText>(nullptr);
    const auto* text = dynamic_cast<const Corbeline::UICTextbox*>(texts->m_childs[0].Get());
    for (const char* message : {"World raids begin at rank 5.", "沒有自動戰鬥次數了，營地會再累積。"}) {
        const auto lengthWithin = [&](float share) {
            texts->ClearMessage();
            texts->AddMessage(message, 0, 0.5f, {0.5f, 0.5f}, share);
            return TextMeshS::GetTextSize(text->m_tmc).x;
        };
        const float whole = lengthWithin(10);
        EXPECT_LT(lengthWithin(0.97f * whole / static_cast<float>(UIManager::ScreenWidth)), 0.7f * whole)
            << message;
    }
}

TEST_F(Widgets, ChineseMessagesEndTheirLinesAtMarks) {
    const Ref<UIForegroundText> texts = New<UIForegroundText>(nullptr);
    const auto* text = dynamic_cast<const Corbeline::UICTextbox*>(texts->m_childs[0].Get());
    const auto shownWithin = [&](float share) {
        texts->ClearMessage();
        texts->AddMessage("寶箱已滿，自動戰鬥暫停。滑動營地即可繼續。", 0, 0.5f, {0.5f, 0.5f}, share);
        return text->Text();
    };
    EXPECT_EQ(shownWithin(10), "寶箱已滿，自動戰鬥暫停。滑動營地即可繼續。");
    const float whole = TextMeshS::GetTextSize(text->m_tmc).x / static_cast<float>(UIManager::ScreenWidth);
    EXPECT_EQ(shownWithin(0.6f * whole), "寶箱已滿，自動戰鬥暫停。\n滑動營地即可繼續。");
    EXPECT_EQ(shownWithin(0.5f * whole), "寶箱已滿，\n自動戰鬥暫停。\n滑動營地即可繼續。");
    EXPECT_EQ(shownWithin(0.3f * whole), "寶箱已滿，自動戰鬥暫停。滑動營地即可繼續。")
        << "there is no room for a whole clause";
}

TEST_F(Widgets, FlashesSweepAndPulsesStop) {
    auto* screen = New<UICanvas>(nullptr);
    auto* sprite = New<Corbeline::UICSprite>(screen, SpriteS::GetFrame("star"));
    auto* flash = New<UICDirectionalFlashEffect>(screen, sprite);
    flash->SetupEffect({.delay = 0.5f, .repeat = true});
    flash->SetLooppingDelay(1);
    const auto value = [&](const char* name) { return sprite->m_overrideMaterial->m_properties.Float(name); };
    flash->StartEffect();
    Seconds(1);
    EXPECT_NEAR(value("_FlashStart"), 0, 0.1f);
    Seconds(1);
    EXPECT_FLOAT_EQ(value("_FlashStart"), -2) << "it waits for the next sweep";
    Seconds(1);
    EXPECT_NEAR(value("_FlashStart"), 0, 0.2f);
    flash->StopEffect();
    EXPECT_FLOAT_EQ(value("_FlashStart"), 2);
    for (const auto& [wanted, delay] : {std::pair(0.8f, 0.3f), {0.2f, 0.0f}}) {
        flash->AdjustDelayForWaveTopToReachMidpointAtGivenDelay(wanted);
        EXPECT_FLOAT_EQ(flash->m_settings.delay, delay);
    }

    auto* pulse = New<UICPulsatingColorEffect>(screen, sprite);
    pulse->SetupEffect(1, {}, {.brightness = 0.4f}, 0, 1, 2);
    pulse->StartEffect();
    Seconds(1.5f);
    EXPECT_NEAR(value("_Brightness"), 0.4f, 0.01f);
    Seconds(1);
    EXPECT_FLOAT_EQ(value("_Brightness"), 0) << "after two cycles";
}

/// A screen to look at.
struct InfoLooks : Widgets {
    InfoLooks() {
        m_screenWidth = 640;
        m_screenHeight = 360;
    }
};
TEST_F(InfoLooks, ScrollsMarksAndMessages) {
    CameraS::m_mainCamera->m_background = Color{0.36f, 0.5f, 0.27f, 1};
    AddPictures({{"scroll_side", {728, 128, 40, 160}},
                 {"scroll_middle", {768, 128, 80, 160}},
                 {"shop_no_resource_banner", {224, 296, 200, 112}},
                 {"selected_mark", {424, 8, 64, 64}},
                 {"star", {320, 8, 96, 96}}});
    auto* screen = New<UICanvas>(nullptr);
    auto* scroll = Add<UIPaperScrollInfo>(
        screen, {.width = 0.6 * ParentWidth, .height = 0.4 * ParentHeight, .align = {0.1f, 0.95f}},
        "Tome of fire",
        "Burns everybody who stands near the one that carries it, for as long as the battle goes on.",
        nullptr, -1, ScrollTextWidths{1, 0.95f});
    auto* mark = Add<UISelectedMark>(
        screen, {.width = 1 * OwnHeight, .height = 0.2 * ParentHeight, .align = {0.9f, 0.9f}});
    Add<UIIconLabel>(screen, {.width = 1 * OwnHeight, .height = 0.3 * ParentHeight, .align = {0.9f, 0.1f}},
                     SpriteS::GetFrame("star"), Align::TopRight);
    screen->Update();
    mark->ShowSprite();
    mark->ShowSprite();
    EXPECT_EQ(mark->m_childs.size(), 1u);
    UIForegroundText::m_foregroundTextCamera = New<UIForegroundText>(nullptr);
    UIForegroundText::AddDefaultFloatingTextToUIElementCenter(scroll, "Not enough gold", {0, -0.45f});
    Seconds(1);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_infos"));
    scroll->UpdateTextElements("", "Short.");
    scroll->SetScrollType(UIPaperScrollInfo::DescriptionType::METAL_BADGE);
    EXPECT_FALSE(scroll->m_headerText);
    mark->HideSprite();
    EXPECT_FALSE(mark->m_selectedMarkSprite);
}

}  // namespace
