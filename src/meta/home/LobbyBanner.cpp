#include "meta/home/LobbyBanner.h"

#include "base/Numbers.h"
#include "content/ServerTexts.h"
#include "data/News.h"
#include "framework/Entity.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/WebPictures.h"
#include "ui/Screen.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

Points Shape(const UIComponent& c) {
    return DebugDraw::GetRoundedRect(c.m_actualWidth, c.m_actualHeight, 0.1f * c.m_actualHeight, 4);
}

/// Until the picture is there.
void DrawBacking(UIComponent* c) {
    UIPainter(c).Fill(Shape(*c), "2D3A3A");
}

/// Else the picture would run into the landscape behind it.
void DrawFrame(UIComponent* c) {
    UIPainter(c).Stroke(Shape(*c), VerticalGradient{"5e3a1c", "a5713c"},
                        0.003f * UIManager::ScreenAverageSize());
}

class BannerPicture final : public WebTextureDrawer {
  public:
    TYPE_NAME(BannerPicture)
    using WebTextureDrawer::WebTextureDrawer;

  private:
    Points GetShape(const UIComponent& c) const override { return Shape(c); }
};

}  // namespace

void UILobbyScreenOfferBanner::Construct(UIComponent* parent, LobbyBaseState* lobby, LobbyDataObject* item,
                                         int number) {
    UICButton::Construct(parent);
    Place({.width = 1 * ParentWidth, .height = 0.2 * OwnWidth, .margins = 0, .touchArea = 1});
    EntityManager::AddTagForEntity(m_entity, "Banner " + IntText(number));
    SetDrawHandler({nullptr, &DrawBacking});
    New<UIBackgroundShadow>(this);
    SetAnalyticsParams("click", "home_screen", "ad_banner_" + IntText(number), "button");
    if (lobby->HasSideScreen(item->redirectionLink))
        SetHitAction({lobby, [lobby, link = item->redirectionLink] { lobby->CallAction(link); }});
    Add<UICanvas>(this, {.depth = -1})->m_drawer =
        New<BannerPicture>(item->bannerImage, Engine::Shader::Find("Corbeline/Unlit/ColorUnlit"));
    Add<UICanvas>(this, {.depth = -5})->SetDrawHandler(&DrawFrame);
    auto* headline = Add<UICanvas>(this, {.width = 0.6 * ParentWidth,
                                          .height = 0.5 * ParentHeight,
                                          .align = {1, 1},
                                          .offset = {-0.22, -0.03, ParentHeight},
                                          .depth = -4});
    New<UITextGround>(headline);
    New<Corbeline::UICTextFitted>(headline, FillIn(item->bannerText),
                                  BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow())
        ->SetTextAlign(Align::Right);
    AddTime(item);
}

void UILobbyScreenOfferBanner::AddTime(LobbyDataObject* item) {
    const FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    auto* line = Add<UICanvas>(this, {.width = 0.5 * ParentWidth,
                                      .height = 0.34 * ParentHeight,
                                      .align = {1, 0},
                                      .offset = {-0.22, 0.035, ParentHeight},
                                      .depth = -4});
    New<UITextGround>(line);
    auto* time = New<UICTimerText>(line, item->SecondsLeftEventStart(), font,
                                   I18n::Translate("ends_in_timer_text") + " ", "", I18n::Translate("NAN"));
    time->SetTimerDelegates({item, &LobbyDataObject::SecondsLeftEventStart});
    time->SetTextAlign(Align::Right);
}

}  // namespace Brindlemark
