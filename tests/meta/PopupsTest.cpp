#include "common/State.h"
#include "meta/Things.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/GachaRewardData.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Tooltips.h"

namespace Brindlemark {
namespace {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICSpriteFitted,
    Corbeline::UICTextFitted;
using enum RelativeTo;

// Popups of three kinds, as screens write them.

/// Explains something new.
class LessonPopup : public UIFramedPopup {
  public:
    TYPE_NAME(LessonPopup)
    void Construct(State* state, const std::string& title, const std::string& text, const char* picture,
                   Delegate<void()> then) {
        UIFramedPopup::Construct(state, PopupSize::PURCHASE_WIDE, title);
        SetCloseAction(std::move(then));
        AddPicture(picture);
        AddText(text);
        AddButton("Got it", {this, &LessonPopup::Close});
        Open();
    }
};

/// Asks for up to five stars. It can't be closed before the player has answered.
class RatingPopup : public UIFramedPopup {
  public:
    TYPE_NAME(RatingPopup)
    void Construct(State* state, const std::string& title, const std::string& text) {
        UIFramedPopup::Construct(state, PopupSize::REQUEST_REVIEW, title);
        StayOpen();
        AddText(text);
        AddStars({this, &RatingPopup::Chosen});
        m_rate = AddButton("Rate", {this, &RatingPopup::Destroy}, ButtonColorScheme::Gray);
        Open();
    }
    void Chosen(int stars) {
        m_stars = stars;
        UIButtonDrawer::DrawButton(m_rate, ButtonColorScheme::Green);
        m_rate->Update();
    }
    int m_stars = 0;
    Handle<UICButton> m_rate;
};

/// What a strong opponent is like.
class OpponentPopup : public UIFramedPopup {
  public:
    TYPE_NAME(OpponentPopup)
    void Construct(State* state, const std::string& name, const std::string& description) {
        UIFramedPopup::Construct(state, PopupSize::HALF_SCREEN_SCALED, name, UIConfig::StoneMaterial());
        UIComponent* list = AddScroller()->m_vertiList;
        auto* row = Add<UICanvas>(list, {.width = 0.9 * ParentWidth, .height = 0.22 * OwnWidth});
        AddAmount(row, 1, "raid_boss_heart", "12/40");
        AddAmount(row, 0, "time_icon", "90s");
        Add<UICSpriteFitted>(row, {.width = 0.3 * ParentWidth, .align = {1, 0.5}},
                             SpriteS::GetFrame("raid_rating_icon"));
        New<UICategoryDivider>(list);
        auto* text = Add<Corbeline::UICTextbox>(list, {.width = 0.9 * ParentWidth}, description,
                                                BMUIConfig::GetContentWhiteFontData(), Align::Center);
        text->AdjustHeightToTextHeight(true);
        AddButton("To arms!", {this, &OpponentPopup::Close});
        Open();
    }
    static void AddAmount(UIComponent* row, float align, const char* icon, const std::string& amount) {
        auto* line = Add<UICanvas>(
            row, {.width = 0.4 * ParentWidth, .height = 0.43 * ParentHeight, .align = {0, align}});
        Add<UICSpriteFitted>(line, {.width = 1.2 * ParentHeight, .align = {.x = 0}, .depth = -5},
                             SpriteS::GetFrame(icon));
        Add<UICTextFitted>(line, {.width = 0.7 * ParentWidth, .align = {.x = 1}}, amount,
                           BMUIConfig::GetContentWhiteFontData());
    }
};

class Popups : public ThingsTest {
  protected:
    void SetUp() override {
        ThingsTest::SetUp();
        m_state = New<State>();
    }
    void TearDown() override {
        m_state->Exit();
        m_state = nullptr;
        ThingsTest::TearDown();
    }
    Ref<State> m_state;
};
INSTANTIATE_TEST_SUITE_P(Screens, Popups, kPlayersScreens);

TEST_P(Popups, LookAsTheyAreDescribed) {
    constexpr float kPopsUp = 60;
    const std::string text = "It explains in some sentences what this is about, so that nobody has to guess.";
    UIFramedPopup* popup =
        New<LessonPopup>(m_state, "Something new", text, "spearman_portrait", Delegate<void()>());
    Step(kPopsUp);
    EXPECT_TRUE(LooksLike("popup_lesson"));
    popup->DestroyNow();

    auto* rating = New<RatingPopup>(m_state, "How do you like it?", text);
    Step(kPopsUp);
    const UIComponent* stars = rating->AboveButtons()->m_childs.back();
    Tap(stars->m_childs[2]);
    EXPECT_EQ(rating->m_stars, 3);
    rating->Close();
    EXPECT_TRUE(LooksLike("popup_rating"));
    EXPECT_FALSE(rating->IsRetired());
    rating->DestroyNow();

    popup = New<OpponentPopup>(m_state, "Gravel King", text + " " + text);
    Step(kPopsUp);
    EXPECT_TRUE(LooksLike("popup_opponent"));
    popup->DestroyNow();
}

TEST_F(WidgetsTest, PromisesOnlyWhatTheShopSells) {
    for (const auto& [missing, isSold] : {std::pair{"coins", true}, {"gems", false}}) {
        const Ref<State> question = New<GoToShopPopupState>(missing, true);
        question->Enter();
        std::string texts;
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            texts += TextsOf(root);
        EXPECT_EQ(texts.find("The shop has some.") != std::string::npos, isSold) << texts;
        question->Exit();
        Step(60);
    }
}

/// As when an answer comes late.
TEST_F(WidgetsTest, RevealsOverAScreenThatHasEndedEndUnseen) {
    const Ref<BmState> screen = New<BmState>(IBmState());
    screen->State::Exit();
    const size_t layers = UIManager::m_uiLayers.size();
    GachaState::Open(screen)->SetClaimedRewards(GachaState::Chests{New<GachaRewardData>()});
    Step(2);
    EXPECT_EQ(UIManager::m_uiLayers.size(), layers);
}

}  // namespace
}  // namespace Brindlemark
