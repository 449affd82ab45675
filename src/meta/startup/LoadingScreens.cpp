#include "meta/startup/LoadingScreens.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Splash.h"
#include "content/I18n.h"
#include "content/LocalizedFontManager.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/startup/TitlePicture.h"
#include "meta/widgets/UIEraBanner.h"
#include "ui/core/UITweenDelegates.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using Corbeline::LocalizedFontManager;
using enum RelativeTo;

// --- The start

/// What UISplash shows.
class SplashScreen final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(SplashScreen)
    void Construct(State* state);
    void Report(float progress) { m_target = std::max(m_target, std::min(progress, 1.0f)); }
    void SetPreloadText(const std::string& text);
    void Step() override;

  private:
    void CreateCover();
    void CreateEraBanner();
    void CreateLoadingBar();
    void CreatePreloadText();
    void DrawBar(UIComponent* c);
    void FollowTarget();
    void MoveLight();

    static constexpr double kBarWidth = 0.5, kBarHeight = kBarWidth / 16.66;  // in heights of the screen
    static constexpr float kFillSeconds = 5;

    /// Black, and gone once it has faded.
    Handle<UICanvas> m_cover;
    Link<Engine::Material> m_barMaterial{Self()};
    Link<UIText> m_loadingBarText{Self()};
    Link<UIFittedText> m_infoText{Self()}, m_preloadText{Self()};
    float m_target = 0, m_shown = 0;
    float m_lightSeconds = 0;
};

void SplashScreen::Construct(State* state) {
    UIRootContainer::Construct(state, true, false);
    Place({.margins = {0.025, ScreenHeight}, .depth = 50});
    CreateEraBanner();
    CreateLoadingBar();
    CreatePreloadText();
    const bool comesFromLogos = static_cast<bool>(SplashCamera::Instance);  // they fade over it
    if (!comesFromLogos) CreateCover();
    Update();
    if (m_cover) m_cover->Destroy();
}

static TweenC* FadeCover(UIComponent* c) {
    constexpr float kSeconds = 0.2f;
    TweenC* tween = TweenS::AddTransformTween(c->m_TC, TweenedProperty::Alpha, TweenStyle::Linear, Vector3(1),
                                              Vector3(0), kSeconds, 0, true);
    TweenS::SetTweenAlphaProperties(tween, false, true, true,
                                    Engine::Shader::Find("Framework/Shaders/ColorUnlitTransparent"));
    return tween;
}

void SplashScreen::CreateCover() {
    m_cover = Add<UICanvas>(
        this,
        {.width = 1 * ScreenWidth, .height = 1 * ScreenHeight, .depth = -100, .ignoreParentMargins = true});
    m_cover->SetDrawHandler(UIDrawHandlers::Filled(kBlack));
    m_cover->SetTweenOut(&FadeCover);
}

void SplashScreen::CreateEraBanner() {
    const LogoArea& logo = UISplash::s_logoArea;
    auto* area = Add<UICanvas>(this, {.width = logo.logoHeightToWidthRatio * OwnHeight,
                                      .height = logo.logoHeight * ScreenHeight,
                                      .align = {logo.horizontalAlignmentValue, logo.verticalAlignmentValue},
                                      .ignoreParentMargins = true});
    AddEraName(Add<UICanvas>(
        area, {.width = 1.6 * ParentWidth, .height = 1.0 / 7 * OwnWidth, .align = {.y = 0.15f}}));
}

void SplashScreen::CreateLoadingBar() {
    m_barMaterial =
        New<Engine::Material>(*ResourceManager::GetMaterial(BM_RESOURCE::RegularProgressBar_Material));
    Engine::Properties& look = m_barMaterial->m_properties;
    static constexpr std::pair<const char*, float> kValues[] = {
        {"_EdgeWidth", 0.5f},     {"_WidthToHeightRatio", 16.66f},
        {"_FillAmount", 0},       {"_Flash", 1},
        {"_FlashStart", 0},       {"_FlashEnd", 0},
        {"_FlashStartAlpha", 1},  {"_FlashEndAlpha", 0},
        {"_FlashGlow", 1},        {"_FlashStartAngle", 35},
        {"_FlashEndAngle", 0},    {"_FlashStartEdgeBias", -0.04f},
        {"_FlashEndEdgeBias", 0},
    };
    for (const auto& [name, value] : kValues)
        look.SetFloat(name, value);
    static constexpr std::pair<const char*, const char*> kColors[] = {
        {"_TopColorFill", "EDD352"}, {"_BottomColorFill", "D99737"}, {"_EdgeColorFill", "EDD352"},
        {"_TopColorBG", "000000"},   {"_BottomColorBG", "232323"},   {"_EdgeColorBG", "191919"},
        {"_FlashColor", "ffffff"},
    };
    for (const auto& [name, color] : kColors)
        look.SetColor(name, ParseColor(color).value());

    auto* bar = Add<UICanvas>(
        this, {.width = kBarWidth * ScreenHeight, .height = kBarHeight * ScreenHeight, .align = {.y = 0}},
        false, "LoadingBar");
    bar->SetDrawHandler({this, &SplashScreen::DrawBar});
    const FontData font{
        LocalizedFontManager::BodyFont(), 0.025f, {.outline = "000000", .outlineWidth = 0.25f}};
    m_loadingBarText = Add<UIText>(bar, {.depth = -10}, "0%", font, ScreenHeight);
}

void SplashScreen::DrawBar(UIComponent* c) {
    const float line = 0.005f * static_cast<float>(UIManager::ScreenHeight);
    const UIColor brown = "2d0700";
    UIPainter painter(c);
    painter.Fill(painter.Rect(), brown, {.depth = -0.5f, .material = m_barMaterial, .uv = Rect{0, 0, 1, 1}});
    painter.Stroke(painter.RoundedRect(c->m_actualHeight / 2, 6), brown,
                   {line, GeometryGenerator::Position::Center}, {.depth = -5});
}

void SplashScreen::CreatePreloadText() {
    constexpr double kAboveBar = kBarHeight + 0.01;
    auto* list = Add<UIHorizontalList>(this,
                                       {.height = 0.03 * ScreenHeight,
                                        .margins = {0, 0, -kAboveBar, kAboveBar, ScreenHeight},
                                        .align = {.y = 0}},
                                       "infoArea");
    const FontColors colors{.outline = "000000"};
    m_infoText =
        Add<UIFittedText>(list, {.width = 0.25 * ScreenHeight}, "",
                          FontData{LocalizedFontManager::HeaderFont(), 0.025f, colors}, ScreenHeight);
    m_preloadText =
        Add<UIFittedText>(list, {.width = 0.125 * ScreenHeight}, "",
                          FontData{LocalizedFontManager::MonospacedFont(), 0.025f, colors}, ScreenHeight);
}

void SplashScreen::SetPreloadText(const std::string& text) {
    if (text.empty()) {
        m_infoText->SetText("");
    } else if (m_infoText->Text().empty()) {
        m_infoText->SetText(I18n::Translate("Loading new assets"));
    }
    m_preloadText->SetText(text);
}

void SplashScreen::Step() {
    UIRootContainer::Step();
    if (m_cover) return;
    FollowTarget();
    MoveLight();
}

void SplashScreen::FollowTarget() {
    constexpr float kAlmostDone = 0.99f;
    const float faster = m_target > kAlmostDone ? 12 : 1;  // the lobby comes half a second later
    const float shown = std::min(m_shown + faster * Main::m_dt / kFillSeconds, m_target);
    if (shown == m_shown) return;
    m_shown = shown;
    m_loadingBarText->SetText(IntText(RoundToInt32(shown * 100)) + "%");
    m_barMaterial->m_properties.SetFloat("_FillAmount", shown);
}

/// A light runs over what is filled: first its front, then its end.
void SplashScreen::MoveLight() {
    constexpr float kSeconds = 0.5f;
    if (m_lightSeconds >= 2 * kSeconds && m_shown < 1) m_lightSeconds = 0;
    m_lightSeconds += Main::m_dt;
    const float front = 1.1f * std::min(m_lightSeconds / kSeconds, 1.0f);
    const float end = std::clamp(m_lightSeconds / kSeconds - 1, 0.0f, 1.0f);
    m_barMaterial->m_properties.SetFloat("_FlashStart", front * m_shown);
    m_barMaterial->m_properties.SetFloat("_FlashEnd", end * m_shown);
}

UISplash::UISplash(State* state) {
    AddTitlePicture(state->m_stateEntity);
    SoundManager::PlayUISound("/UITitle");
    m_screen = New<SplashScreen>(state);
    if (SplashCamera::Instance) SplashCamera::Instance->FadeOut();
}

void UISplash::SetLoadingBarProgression(float progress) {
    if (m_screen) m_screen->Report(progress);
}

void UISplash::SetPreloadText(const std::string& text) {
    if (m_screen) m_screen->SetPreloadText(text);
}

void UISplash::Destroy() {
    if (m_screen) m_screen->DestroyNow();
    LoadingScreen::Destroy();
}

// --- Signs that something loads

namespace {

void AddCircle(UIComponent* parent, double height) {
    Add<UILoadingCircle>(
        parent,
        {.width = height * ScreenHeight, .height = height * ScreenHeight, .align = {0.0125f, 0.0125f}});
    parent->SetTweenOut(&UITweenDelegates::PopupFadeOutDelegate);
}

class CornerCircle final : public Corbeline::UILoadingScreen {
    void CreateContent() override {
        AddCircle(m_uiAnchor, 0.05);
        m_uiAnchor->SetTweenIn(&UITweenDelegates::PopupTweenInDelegate);
        TweenIn();
    }
};

}  // namespace

BackgroundLoadingPopup::BackgroundLoadingPopup(State* state) {
    m_screen = New<CornerCircle>(state, false, false, true);
}

void BackgroundLoadingPopup::Destroy() {
    if (m_screen) m_screen->Destroy();
    LoadingScreen::Destroy();
}

void LoadingPopup::CreateContent() {
    m_uiAnchor->SetDrawHandler(UIDrawHandlers::Filled(kBlack));
    AddCircle(m_uiAnchor, 0.2);
}

}  // namespace Brindlemark
