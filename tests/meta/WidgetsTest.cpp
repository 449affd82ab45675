/*
 * Draws the lobby's shared widgets and compares them with pictures, then checks two effects by
 * numbers: that a highlight ring can be seen and retires, and that a hidden element comes back
 * from where it went. The tests build their own canvas, update it to get positions, and run a
 * fixed number of steps, so that movements are caught at the same moment in each run.
 */
#include "data/Clan.h"
#include "data/Player.h"
#include "meta/Widgets.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/ProgressBars.h"
#include "meta/widgets/Timers.h"
#include "support/Picture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UIBackgroundShadow.h"

using namespace Brindlemark;
using enum RelativeTo;

namespace {

// A profile with all that the banner shows. The name contains "<b>", so the picture tells whether
// the banner takes markup in a name as plain letters.
Data::PlayerProfileData* Somebody() {
    auto* profile = New<Data::PlayerProfileData>();
    profile->name = "Gwydion <b>";
    profile->mmr = 1240;
    profile->rank = 4;
    profile->leaderBoardPos = 87;
    profile->titleId = "default";
    profile->titleUpgradeLevel = 3;
    return profile;
}

}  // namespace

TEST_F(WidgetsTest, BannersBarAndFlyingResourcesLookRight) {
    Corbeline::AssetBundleManager::LoadAssetBundles();
    auto* screen = New<UICanvas>(nullptr);
    auto* player = New<Data::PlayerData>();
    player->name = "Maren";
    player->mmr = 1180;
    player->titleId = "default";
    player->slidingWinRate = 54.5;
    // The player's side fills the left third, and the opponent's banner stands at the right. Their
    // visibility settings differ in the second flag, so the picture covers both.
    auto* left = Add<UICanvas>(screen, {.width = 0.33 * ScreenWidth, .align = {.x = 0}});
    New<PlayerCanvas>(left, false, "Player", player, GameMode::PVP, false, true)
        ->m_banner->SetMmrVisibilityState(true, false, false);
    auto* opponent = Add<UICPlayerBanner>(screen,
                                          {.width = BMUIConfig::BannerWidth() * ScreenWidth,
                                           .height = 0.259 * OwnWidth,
                                           .align = {0.95f, 0.7f}},
                                          Somebody(), true, GameMode::PVP);
    opponent->SetMmrVisibilityState(true, true, false);

    auto* top = Add<UICanvas>(screen, {.width = 0.5 * ScreenWidth,
                                       .height = BMUIConfig::ResourcesBarHeight * ScreenShortest,
                                       .align = {1, 0.98f}});
    UICResourceBar* bar = AddBar(top);
    screen->Update();
    // The bar is laid out and has come to rest before the manager gets it as the target of the
    // flights.
    Step(30);
    const Ref<FlyingResourcesManager> manager =
        New<FlyingResourcesManager>(ResourceValues(m_purse, &Purse::Value), bar);
    Entity* entity = EntityManager::AddEntity();
    manager->SendSingleFlyingResources("coins", 50, entity);
    manager->SendSingleFlyingResources("eternite", 12, entity);
    // Must happen between sending and the first step, while the flights have not yet moved.
    for (const BMParticleC* flight : EntityManager::GetComponentsByEntity<BMParticleC>(entity))
        flight->m_ps->m_randomLocationDistance = 0;  // else they fly another way each time
    Step(75);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_lobby"));
}

TEST_F(WidgetsTest, SmallPartsLookRight) {
    auto* screen = New<UICanvas>(nullptr);
    // Positions run from the middle of the screen, right and up positive, in World units.
    const auto place = [](double x, double y, double width, double height) {
        return UIPlace{
            .width = width * World, .height = height * World, .align = {0.5f, 0.5f}, .offset = {x, y, World}};
    };
    const FontData white = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    // 93784 seconds are 1 day, 2 hours, 3 minutes and 4 seconds, so each unit has a number of its
    // own. The 7300 further down are a little over 2 hours.
    Add<UICTimerText>(screen, place(-600, 350, 300, 50), 93784, white, "Ends in ");
    New<UIAnimatedClock>(Add<UICanvas>(screen, place(-400, 350, 60, 60)));
    New<UIAnimatedClock>(Add<UICanvas>(screen, place(-330, 350, 60, 60)), true);
    Add<UICTimeText>(screen, place(-100, 350, 200, 50), 7300, white);

    auto* bar = Add<UISimpleProgressBarChunk>(screen, place(-550, 250, 400, 40));
    bar->SetProgressbarProperties(0.4f, 0.7f, {"#7ec8ff", "#2a5f9e", "#214d7c"},
                                  {"#ffe58f", "#f3b840", "#c07a22"});

    // Four bars, 220 apart and 190 wide, from empty to full. A value of 1 in 10 shows how the
    // sprite looks when it is very short.
    int x = -40;
    for (const int value : {0, 1, 5, 10}) {
        auto* requests = Add<UICSpriteProgressBar>(screen, place(x, 250, 190, 40), value, 10,
                                                   "clan_request_bar_background", "clan_request_bar_rare");
        requests->CreateText(white, 0.7f);
        x += 220;
    }
    // Six buttons, 210 apart, reach from -700 to 350 and leave room for the info button at 720.
    x = -700;
    for (const ButtonColorScheme scheme :
         {ButtonColorScheme::Green, ButtonColorScheme::Gray, ButtonColorScheme::Red, ButtonColorScheme::Gold,
          ButtonColorScheme::LightBlue, ButtonColorScheme::GrayScale}) {
        auto* button = Add<UICanvas>(screen, place(x, 100, 180, 90));
        UIButtonDrawer::DrawButton(button, scheme);
        x += 210;
    }
    InfoButton::CreateInfoButton(screen)->Place(place(720, 100, 60, 60));

    auto* glowing = Add<UICanvas>(screen, place(-600, -100, 240, 100));
    UIButtonDrawer::DrawButton(glowing, ButtonColorScheme::Green, ButtonBevelSize::Medium,
                               ButtonEdgeSize::Medium, false);
    New<UIBackgroundGlow>(glowing, UIBackgroundGlow::Colors{{1, 1, 0.5f, 0.9f}, {1, 0.8f, 0, 0}},
                          UIBackgroundGlow::Form{.size = 1.4f});
    New<Corbeline::UICSpriteFitted>(Add<UICanvas>(screen, place(-300, -100, 100, 100)),
                                    SpriteS::GetFrame("lock"));

    std::vector<Ref<HideableUIElement>> elements;
    // The same picture three times: the first stays, the second is caught on its way out, the
    // third on its way back.
    for (const int at : {0, 200, 400}) {
        auto* element = Add<UICanvas>(screen, place(at, -100, 100, 100));
        New<Corbeline::UICSpriteFitted>(element, SpriteS::GetFrame("resource_gold_pile"));
        elements.emplace_back(New<HideableUIElement>(element, Vector2(0, -2), OwnHeight));
    }
    // The elements need their positions before they are hidden or shown.
    screen->Update();
    elements[1]->HideUI(true);
    elements[2]->HideUI(false);
    Step(2);
    // The two steps before this let the third element be away first. When the picture is taken,
    // the second has had nine steps since HideUI, the third seven since ShowUI.
    elements[2]->ShowUI(true);
    Step(7);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_parts"));
}

TEST_F(WidgetsTest, RingsAreSeenAroundWhatTheyPointAt) {
    auto* screen = New<UICanvas>(nullptr);
    auto* pointed = Add<UICanvas>(screen, {.width = 100 * World, .height = 100 * World});
    // Fills the surroundings with black, against which the bright ring stands out.
    auto* beside = Add<UICanvas>(screen, {.depth = -5});
    beside->SetDrawHandler(UIDrawHandlers::Filled(kBlack));
    screen->Update();
    const Ref<HighlightPulseUI> ring = New<HighlightPulseUI>(pointed);
    ring->DoPulse(0, true, 1);
    // Turns seconds into whole steps of Main::m_dt, dropping any remainder.
    const auto step = [this](float seconds) { Step(static_cast<int>(seconds / Main::m_dt)); };
    step(0.2f);
    // Draws the present state, so that the pixels read next belong to it.
    Engine::Graphics::DrawFrame();
    const Ref<Engine::Texture> shown = PictureTest::Screen();
    const auto pixels = shown->Pixels(0, 0, shown->Width(), shown->Height());
    // The camera's background has a green of 0.56 * 255 = 143, below the limit of 150, so neither
    // it nor the black canvas can be taken for the ring.
    EXPECT_GT(std::ranges::count_if(pixels, [](Engine::Color32 pixel) { return pixel.g > 150; }), 200);
    // 0.8 seconds have passed in all, by which time the pulse must have ended by itself.
    step(0.6f);
    EXPECT_TRUE(ring->IsRetired());
}

TEST_F(WidgetsTest, HiddenElementsComeBackFromWhereTheyWent) {
    auto* screen = New<UICanvas>(nullptr);
    auto* right = Add<UICanvas>(screen, {.width = 0.5 * ScreenWidth, .align = {.x = 1}});
    auto* element = Add<UICanvas>(right, {.width = 100 * World, .height = 100 * World});
    // It goes away by twice its own width, which is 200 to the right.
    const Ref<HideableUIElement> hideable = New<HideableUIElement>(element, Vector2(2, 0), OwnWidth);
    screen->Update();
    const float shown = element->m_TC->transform->Position().x;
    // Called straight after one another: hiding without a movement puts the element at its far
    // place at once, and showing has to start from there. After two steps it must still be more
    // than 50 off; starting from its usual place would fail this.
    hideable->HideUI(false);
    hideable->ShowUI(true);
    Step(2);
    EXPECT_GT(element->m_TC->transform->Position().x, shown + 50);
}
