#include "meta/widgets/PopupFrames.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/BmState.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIMaterialWood.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;
using enum PopupSize;

// --- The shade

void UIMainMenuBGDarkener::Construct(UIComponent* parent, BackgroundDarkenerState state) {
    UICanvas::Construct(parent, false, "background darkener");
    SetRogue();
    Place({.width = 1 * ScreenWidth, .height = 1 * ScreenHeight, .depth = 1, .ignoreParentMargins = true});
    m_currentState = state;
    SetDrawHandler({this, &UIMainMenuBGDarkener::DrawShade});
}

void UIMainMenuBGDarkener::SetDark(BackgroundDarkenerState state) {
    if (std::exchange(m_currentState, state) != state) Update();
}

void UIMainMenuBGDarkener::DrawShade(UIComponent* c) {
    UIPainter painter(c);
    const float width = c->m_actualWidth, height = c->m_actualHeight;
    // The parent may stand elsewhere.
    const Vector2 middle = -Vector2(c->m_TC->transform->Position());
    // From one share of the width to another, counted from the screen's middle.
    const auto fill = [&](float from, float to, Color left, Color right) {
        painter.Fill(
            DebugDraw::GetRect((to - from) * width, height, middle + Vector2((from + to) / 2 * width, 0)),
            HorizontalGradient{left, right});
    };
    const auto black = [](float alpha) { return Color{0, 0, 0, alpha}; };
    switch (m_currentState) {
        case BackgroundDarkenerState::MENU_SIDE_GRADIENT:
            return fill(0.4f, 0.5f, UIColor("000C2A00"), UIColor("000C2A66"));
        case BackgroundDarkenerState::MENU_SCREEN_HALF_GRADIENT:
        case BackgroundDarkenerState::MENU_SCREEN_HALF_GRADIENT_STRONG: {
            const bool isStrong = m_currentState == BackgroundDarkenerState::MENU_SCREEN_HALF_GRADIENT_STRONG;
            const float alpha = isStrong ? 0.65f : 0.4f;
            fill(-0.025f, 0.025f, black(0), black(alpha));
            fill(0.025f, 0.4f, black(alpha), black(alpha));
            return fill(0.4f, 0.5f, black(alpha), black(0.75f));
        }
        case BackgroundDarkenerState::NONE:
            return;
    }
}

// --- Where popups stand

/// Lays out what lies around the popup: the part of the screen that it may fill.
UIComponent* UIFramedPopup::CreateArea() {
    const bool isBesideField = m_size == HALF_SCREEN || m_size == BESIDE_FIELD,
               isAtSide = isBesideField || m_size == HALF_SCREEN_SCALED;
    // What scrolls has a camera of its own, which gets no touches where one camera has them all.
    if (TouchAreaS::GetTouchCameraFilter()) {
        CoverAll();
    } else {
        CreateUniqueCamera();
    }
    auto* beside = Add<UICanvas>(this, {.width = (isBesideField ? 0.5 : 1) * ScreenWidth,
                                        .height = 1 * ScreenHeight,
                                        .align = {.x = 1},
                                        .stopsTouches = true});
    // The second tap of a slow double tap isn't meant to close what the first one has opened.
    beside->SetHitAction({this, [this, opened = Main::m_gameTimeSinceAppStarted] {
                              constexpr double kDoubleTap = 0.6;
                              if (Main::m_gameTimeSinceAppStarted - opened > kDoubleTap) Close();
                          }});
    if (isAtSide) {
        New<UIMainMenuBGDarkener>(this, BackgroundDarkenerState::MENU_SCREEN_HALF_GRADIENT_STRONG);
    } else {
        beside->SetDrawHandler(UIDrawHandlers::Filled(Color{0, 0, 0, 0.75f}));
    }
    if (!isAtSide && m_size != ALERT_BOX_RIGHT_SIDE) {
        const double top = m_size == CORNER ? 0.09 : 0;
        return Add<UICanvas>(this, {.margins = {0, 0, top, 0, ScreenHeight}, .depth = -50});
    }

    // Below the resource bar and beside the tabs.
    const float tabs = UIMaterial::TabsMainSideWidth();
    const float right =
        tabs * (m_size == HALF_SCREEN_SCALED ? UIManager::ScaleValueByAspectRatioUnclamped(0.5f, 0.8f)
                                             : UIManager::ScaleValueByAspectRatioUnclamped(0.15f, 0.5f));
    return Add<UICanvas>(
        this, {.width = 0.5 * ScreenWidth,
               .height = 1 * ScreenHeight,
               .margins = {0, right, BMUIConfig::ResourcesBarHeight + 0.0075, 0.005, ScreenShortest},
               .align = {.x = 1},
               .depth = -50});
}

UIPlace UIFramedPopup::PlaceOfPopup(const UIComponent& area) const {
    const auto screen = [](float narrow, float wide) {
        return UIManager::ScaleValueByAspectRatioUnclamped(narrow, wide) * ScreenHeight;
    };
    switch (m_size) {
        case HALF_SCREEN: {
            constexpr float kForm = BMUIConfig::UnitInfoPopupAspectRatio;
            const cpBB& margins = area.m_actualMargins;
            const bool isFlat = area.m_actualWidth - margins.l - margins.r >
                                kForm * (area.m_actualHeight - margins.t - margins.b);
            return isFlat ? UIPlace{.width = kForm * OwnHeight, .height = 1 * ParentHeight}
                          : UIPlace{.width = 1 * ParentWidth, .height = 1 / kForm * OwnWidth};
        }
        case HALF_SCREEN_SCALED:
            return {.width = 1 * ParentWidth, .height = 1 * ParentHeight};
        case BESIDE_FIELD:
            return {.width = 1 * ParentWidth, .height = Between(0.92, 0.7) * OwnWidth};
        case CHINA_HALF_SCREEN:
            return {.width = 0.5 * ScreenWidth, .height = 0.9 * ScreenHeight};
        case ALERT_BOX_RIGHT_SIDE:
        case ALERT_BOX_CENTER:
            return {.width = 1.7 * OwnHeight, .height = screen(0.36f, 0.45f)};
        case FTUE_TUTORIAL:
            return {.width = 1.4 * OwnHeight, .height = screen(0.65f, 0.7f), .offset = {0, 0.07, OwnHeight}};
        case REQUEST_REVIEW:
            return {.width = 1.15 * OwnHeight, .height = screen(0.55f, 0.6f), .offset = {0, 0.07, OwnHeight}};
        case PURCHASE:
        case PURCHASE_WIDE:
            return {.width = (m_size == PURCHASE ? 1.2 : 1.5) * OwnHeight,
                    .height =
                        UIManager::ScaleValueTo16by9DownFromTallerAspectRatios(0.65f, 0.825f) * ScreenHeight,
                    .offset = {0, 0.035, OwnHeight}};
        case PAPER: {
            const bool isWide = UIManager::ScreenAspectRatio() > 16 / 9.0f;
            return {.width = isWide ? 1.3 * ScreenHeight : 0.73125 * ScreenWidth,
                    .height = 0.975 * ScreenHeight};
        }
        case CORNER:
            return {.width = Between(0.3, 0.22) * ScreenWidth, .align = {Between(0.85, 0.9), 1}};
        case NOTICE:
            break;
    }
    return {};
}

// --- The frame

void UIFramedPopup::Construct(State* state, PopupSize size, const std::string& title, UIMaterial* material) {
    UIRootContainer::Construct(state, false, false, false, false, "Popup");
    m_material = material ? material : UIConfig::WoodMaterial();
    m_size = size;
    m_screen = dynamic_cast<BmState*>(state);
    SetBackAction({this, &UIFramedPopup::Close});
    FadeWhenClosed();
    UIComponent* area = CreateArea();
    area->Update();
    if (GrowsWithContent()) {
        Fill<UIPopupScaleToContentHeight, UIContainerScaleToContentHeight>(area, title);
    } else {
        Fill<Corbeline::UIPopup, UIContainer>(area, title);
    }
}

template <class Popup, class Content>
void UIFramedPopup::Fill(UIComponent* area, const std::string& title) {
    auto* popup = New<Popup>(area, m_material);
    UIPlace place = PlaceOfPopup(*area);
    place.stopsTouches = true;
    popup->Place(place);
    popup->SetTweenIn({m_material, &UIMaterial::DefaultTweenIn});
    m_header = New<UIHeaderTitle>(popup, title, true, Delegate<void()>(this, &UIFramedPopup::Close));
    m_header->m_text->SetWidth(0.82f, ParentWidth);
    popup->m_header = m_header.Get();
    auto* content = New<Content>(popup);
    popup->m_content = content;
    auto* footer = New<UIFooter>(popup);
    popup->m_footer = footer;
    m_footer = footer;
    m_popup = popup;
    m_content = content;
    if (GrowsWithContent()) {
        if (auto* wood = dynamic_cast<UIMaterialWood*>(m_material.Get()))
            footer->SetDrawHandler({wood, &UIMaterialWood::DrawFooterNOTopBewel});
        return;
    }
    const float bevel = m_material->m_defaultBevelWidth;
    content->SetMargins({bevel, 0, World});
    content->SetDrawHandler(m_size == PAPER
                                ? UIDrawDelegate(this, &UIFramedPopup::DrawPaper)
                                : UIDrawDelegate(m_material, &UIMaterial::PopupScrollableContentDrawHandler));
}

void UIFramedPopup::DrawPaper(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.Rect(), "#ece3c5",
                 {.material = ResourceManager::GetMaterial(BM_RESOURCE::PaperMaterial_Material),
                  .uv = c->GetUVRect()});
    UIMaterial::DrawSideBevels(c, m_material->m_popupBevelColors, m_material->m_defaultBevelWidth, 1);
}

bool UIFramedPopup::IsAnyOpen() {
    return std::ranges::any_of(UIManager::m_uiLayers,
                               [](UILayer* layer) { return dynamic_cast<UIFramedPopup*>(layer); });
}

void UIFramedPopup::Open(std::string_view sound) {
    if (m_scroller && m_buttons) {  // which stand below what scrolls
        const float bevel = m_material->m_defaultBevelWidth;
        m_content->SetMargins(
            {bevel, bevel, 0, 0.095f * static_cast<float>(UIManager::ScreenShortestSize()), World});
    }
    Update();
    FitButtons();
    TweenIn();
    if (m_scroller) m_scroller->SetScrollCameraToBeScaledWithTween(m_popup->m_inTween);
    if (!sound.empty()) SoundManager::PlayUISound(sound);
}

void UIFramedPopup::BeginPage(const std::string& title) {
    m_content->DestroyChildren();
    m_header->m_text->SetText(title);
}

void UIFramedPopup::Close() {
    if (m_isClosing || IsRetired() || (m_mayClose && !m_mayClose())) return;
    SoundManager::PlayUISound("/UIButtonClose");
    const Delegate<void()> action = std::exchange(m_closeAction, nullptr);
    Destroy();
    if (action) action();
}

void UIFramedPopup::StayOpen() {
    SetMayClose({nullptr, [] { return false; }});
    m_header->m_exitButton->Hide();
}

void UIFramedPopup::Destroy() {
    if (std::exchange(m_isClosing, true)) return;
    UIRootContainer::Destroy();
}

/// It doesn't outlive its screen.
void UIFramedPopup::Step() {
    if (m_state && m_state->IsRetired()) Destroy();
    UIRootContainer::Step();
}

// --- What stands in it

static constexpr float kButtonGap = 0.02f;

UICButton* UIFramedPopup::AddButton(const std::string& label, Delegate<void()> action,
                                    ButtonColorScheme scheme) {
    constexpr double kHeight = 0.1;
    if (!m_buttons) {
        m_buttons = New<UIHorizontalList>(m_content);
        m_buttons->Place({.height = kHeight * ScreenShortest, .depth = -6});
        static_cast<UIList&>(*m_buttons).SetSpacing(kButtonGap, ScreenShortest);
        if (!GrowsWithContent())
            m_buttons->Place(
                {.align = {.y = 0}, .offset = {0, -0.2, OwnHeight}, .ignoreParentMargins = true});
    }
    auto* button = New<UICButton>(m_buttons, std::move(action), m_material);
    button->SetMargins(0);
    UIButtonDrawer::DrawButton(button, scheme);
    button->SetText(label, BMUIConfig::GetBannerNameFontData());
    button->m_text->SetWidth(0.88f, ParentWidth);
    const std::vector<Ref<UIComponent>>& all = m_buttons->m_childs;
    for (UIComponent* each : all)
        each->Place({.width = (all.size() == 1 ? 3.4 : 2.8) * OwnHeight, .height = kHeight * ScreenShortest});
    return button;
}

/// Where several would stand out of the frame, as on narrow screens, they are less wide.
void UIFramedPopup::FitButtons() {
    if (!m_buttons) return;
    const std::vector<Ref<UIComponent>>& all = m_buttons->m_childs;
    const float gaps = kButtonGap * static_cast<float>(UIManager::ScreenShortestSize() * (all.size() - 1)),
                width = all.front()->m_actualWidth * static_cast<float>(all.size()),
                room = 0.95f * m_popup->m_actualWidth - gaps;
    if (width <= room) return;
    for (UIComponent* button : all)
        button->SetWidth(button->m_width * room / width, button->m_widthRelativeTo);
    Update();
}

UICTextbox* UIFramedPopup::AddText(const std::string& text, const UIPlace& place) {
    if (GrowsWithContent()) {
        UICTextbox* box = New<UIBlockText>(m_content, text)->m_text;
        box->SetTextAlign(Align::Top);
        return box;
    }
    const bool isPaper = m_size == PAPER,
               isSmall = m_size == ALERT_BOX_CENTER || m_size == ALERT_BOX_RIGHT_SIDE;
    // On tablets small ones are so low that two lines need room from the picture.
    const UIShare share = isSmall ? Between(3.5, 2, 2) : UIShare(2);
    auto* box = Add<UICTextbox>(AboveButtons(), {.height = share * Siblings}, text,
                                m_material->GetBodyFontData(), isPaper ? Align::TopLeft : Align::Center);
    if (isPaper) box->SetFontColors({.color = "38211a"});
    box->Place(place);
    return box;
}

UISpriteBase* UIFramedPopup::AddPicture(const std::string& name, const UIPlace& place) {
    const UIPlace share{.height = 3 * Siblings};
    Frame* frame = SpriteS::GetFrame(name, false);
    UISpriteBase* picture =
        frame ? static_cast<UISpriteBase*>(Add<UICSpriteFitted>(AboveButtons(), share, frame))
              : Add<UICBundledFittedTexture>(AboveButtons(), share, name);
    picture->Place(place);
    return picture;
}

UIStars* UIFramedPopup::AddStars(Delegate<void(int)> chosen, const UIPlace& place) {
    auto* stars = Add<UIStars>(AboveButtons(), {.height = 1 * Siblings}, std::move(chosen));
    stars->Place(place);
    return stars;
}

UIComponent* UIFramedPopup::AboveButtons() {
    if (m_aboveButtons) return m_aboveButtons;
    const UIMargins margins = m_size == PAPER ? UIMargins(0.05) : UIMargins(0.04, 0.04, 0.015, 0.11);
    m_aboveButtons = Add<UIFixedHeightVList>(m_content, {.margins = margins, .depth = -4});
    return m_aboveButtons;
}

void UIStars::Construct(UIComponent* parent, Delegate<void(int)> chosen) {
    UIHorizontalList::Construct(parent);
    m_chosen = std::move(chosen);
    for (int count = 1; count <= 5; ++count) {
        auto* star = Add<UICButton>(this, {.width = 1 * OwnHeight, .height = 1 * ParentHeight},
                                    Delegate<void()>(this, [this, count] {
                                        Choose(count);
                                        if (m_chosen) m_chosen(count);
                                    }));
        EntityManager::AddTagForEntity(star->m_entity, "Star " + IntText(count));
        star->RemoveDrawHandler();
        star->SetIcon("review_popup_star_empty");
    }
}

void UIStars::Choose(int count) {
    for (size_t i = 0; i < m_childs.size(); ++i)
        static_cast<UICButton&>(*m_childs[i])
            .SetIcon(static_cast<int>(i) < count ? "review_popup_star" : "review_popup_star_empty");
    Update();
}

UIContainerScrollableVertical* UIFramedPopup::AddScroller() {
    auto* scroller = New<UIContainerScrollableVertical>(m_content, nullptr, "ContainerVerticalScroll");
    scroller->CreateTopAndBottomGradients(-6);
    m_scroller = scroller;
    return scroller;
}

UICanvas* AddChances(UIComponent* list, const std::string& picture, const RarityChances& chances,
                     const std::string& title) {
    auto* block =
        Add<UICanvas>(IBlocksUIElement::AnchorOf(list), {.width = 1 * ParentWidth,
                                                         .height = 0.25 * ParentWidth,
                                                         .margins = {0.03, 0.03, 0.02, 0.04, OwnWidth},
                                                         .depth = -10});
    auto* panel = New<UICanvas>(block);
    panel->SetDrawHandler(UIDrawDelegate(nullptr, [](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.RoundedRect(0.02f * UIManager::ScreenAverageSize(), 4), "16161659");
    }));
    if (!picture.empty())
        Add<UICSpriteFitted>(panel,
                             {.width = 0.25 * ParentWidth, .height = 1 * ParentHeight, .align = {.x = 0}},
                             SpriteS::GetFrame(picture));
    const auto addLine = [panel](const std::string& text, const FontColors& colors, Align align, double x,
                                 double y) {
        FontData font = BMUIConfig::GetContentWhiteFontData();
        font.colors = colors;
        auto* line = Add<UICTextFitted>(panel,
                                        {.width = 0.33 * ParentWidth,
                                         .height = 0.19 * ParentHeight,
                                         .align = {.x = 0, .y = 1},
                                         .offset = {x * ParentWidth, y * ParentHeight},
                                         .depth = -2},
                                        text, font);
        line->SetTextAlign(align);
    };
    addLine(title.empty() ? I18n::Translate("Distribution of rarities:") : title,
            BMUIConfig::DefaultWhiteFontColors, Align::Center, 0.45, -0.06);
    double y = -0.3;
    for (const auto& [rarity, chance, colors] :
         {std::tuple("Common", chances.common, &BMUIConfig::BronzeRarityFontColors),
          {"Rare", chances.rare, &BMUIConfig::SilverRarityFontColors},
          {"Mythic", chances.mythic, &BMUIConfig::GoldRarityFontColors}}) {
        addLine(I18n::Translate(rarity) + ":", *colors, Align::Right, 0.27, y);
        addLine(chance > 0 ? I18n::Number(DoubleText(chance)) + "%" : "-", *colors, Align::Left, 0.63, y);
        y -= 0.21;
    }
    return block;
}

}  // namespace Brindlemark
