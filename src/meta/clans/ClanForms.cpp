#include "meta/clans/ClanForms.h"

#include "common/BmState.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ClanRules.h"
#include "engine/Camera.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "meta/clans/ClanCountries.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/PopupFrames.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICSpriteFitted,
    Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;

UICanvas* AddLabelled(UIComponent* parent, const UIPlace& place, const std::string& label,
                      const FontData& style) {
    constexpr double kLabel = 0.036;
    auto* part = Add<UICanvas>(parent, place);
    Add<UICTextFitted>(part, {.height = kLabel * ScreenShortest, .align = {.y = 1}}, label, style)
        ->SetTextAlign(Align::Left);
    return Add<UICanvas>(part, {.margins = {0, 0, kLabel + 0.004, 0}});
}

// --- Tabs

void ClanSubTabs::Construct(UIComponent* parent, const std::vector<std::string>& labels, int active,
                            Delegate<void(int)> chosen) {
    UIFixedWidthHList::Construct(parent);
    m_chosen = std::move(chosen);
    for (int i = 0; i < static_cast<int>(labels.size()); ++i) {
        auto* tab = Add<UICButton>(this, {.width = 1 * Siblings, .margins = {0.015, 0.008}},
                                   Delegate<void()>(this, [this, i] {
                                       if (i == m_active) return;
                                       SoundManager::PlayUISound("/UIButtonSmall");
                                       Choose(i);
                                       if (m_chosen) m_chosen(i);
                                   }));
        Add<UICTextFitted>(tab, {.depth = -2}, labels[static_cast<size_t>(i)],
                           ClansStateUI::ClanSubTabFont());
    }
    Choose(active);
}

void ClanSubTabs::Choose(int tab) {
    m_active = tab;
    for (int i = 0; i < static_cast<int>(m_childs.size()); ++i) {
        const bool isActive = i == tab;
        m_childs[static_cast<size_t>(i)]->Place({.height = (isActive ? 1 : 0.82) * ParentHeight,
                                                 .align = {.y = 0},
                                                 .depth = isActive ? -3.0f : 0.0f});
        m_childs[static_cast<size_t>(i)]->SetDrawHandler(
            DrawPlate(isActive ? ClanPlate::ActiveSearchTab : ClanPlate::InactiveSearchTab));
    }
    if (m_actualWidth > 0) Update();
}

// --- Texts

void ClanTextField::Construct(UIComponent* parent, Style style, const std::string& text) {
    style.font = ClansStateUI::ClanStateDarkerText();
    style.lengthFont = ClansStateUI::CharacterCountFont();
    style.ground = DrawPlate(ClanPlate::WhiteTextField);
    TextField::Construct(parent, std::move(style), text);
    SetMargins({0.014, 0.01});
}

// --- One of several values

void UIToggleSelection::Construct(UIComponent* parent, std::vector<std::string> options, int index,
                                  Delegate<void()> changed) {
    UICanvas::Construct(parent, false, "UIToggleSelection");
    SetMargins({0.95, 0.08, OwnHeight});
    m_options = std::move(options);
    m_changed = std::move(changed);
    for (const int side : {-1, 1}) {
        auto* arrow = Add<UICButton>(this,
                                     {.width = 0.9 * ParentHeight,
                                      .height = 0.9 * ParentHeight,
                                      .margins = 0,
                                      .align = {.x = side < 0 ? 0 : 1},
                                      .depth = -3,
                                      .ignoreParentMargins = true},
                                     Delegate<void()>(this, [this, side] { Turn(side); }));
        arrow->RemoveDrawHandler();
        auto* picture = Add<UICSpriteFitted>(arrow, {}, SpriteS::GetFrame("button_toggle_arrow"));
        if (side < 0) TransformS::SetScale(picture->m_TC, Vector3(-1, 1, 1));
    }
    auto* field = Add<UICanvas>(this, {.margins = {0.15, 0.12, OwnHeight}});
    field->SetDrawHandler(DrawPlate(ClanPlate::ToggleInputField));
    m_value = Add<UICTextFitted>(field, {.depth = -2}, "", ClansStateUI::ToggleDefaultFont());
    m_index = index;
    ClansStateUI::SetColoredText(m_value, m_options[static_cast<size_t>(index)]);
}

void UIToggleSelection::Turn(int by) {
    const int count = static_cast<int>(m_options.size());
    m_index = (m_index + by + count) % count;
    ClansStateUI::SetColoredText(m_value, m_options[static_cast<size_t>(m_index)]);
    constexpr float kLoud = 1.3f;
    SoundManager::PlaySingleShot("/UISliderValueChange", CameraS::m_mainCamera->Owner()->Position(), kLoud);
    if (m_changed) m_changed();
}

// --- A country

void ClanCountryField::Construct(UIComponent* parent, BmState* screen, const std::string& code, bool mayBeAny,
                                 Delegate<void()> changed) {
    UICanvas::Construct(parent, false, "ClanCountryField");
    m_screen = screen;
    m_code = code;
    m_mayBeAny = mayBeAny;
    m_changed = std::move(changed);
    auto* row = New<UIFixedWidthHList>(this);
    static_cast<UIList*>(row)->SetSpacing(0.015f, ScreenShortest);
    auto* field = Add<UICanvas>(row, {.width = 1 * Siblings, .margins = {0.014, 0.01}, .stopsTouches = true});
    field->SetDrawHandler(DrawPlate(ClanPlate::WhiteTextField));
    field->SetHitAction({this, &ClanCountryField::Choose});
    auto* name = Add<UICTextFitted>(field, {.depth = -2}, ClanCountries::NameOf(code),
                                    ClansStateUI::ClanStateDarkerText());
    name->SetTextAlign(Align::Left);
    m_name = name;
    ClansStateUI::AddButton(row, {.width = 2.6 * ParentHeight}, I18n::Translate("browse"),
                            {this, &ClanCountryField::Choose});
}

void ClanCountryField::Choose() {
    New<ClanCountryPopup>(m_screen, m_code, m_mayBeAny,
                          Delegate<void(const std::string&)>(this, [this](const std::string& code) {
                              if (IsRetired()) return;
                              m_code = code;
                              m_name->SetText(ClanCountries::NameOf(code));
                              if (m_changed) m_changed();
                          }));
}

// --- A banner

namespace {

class BannerPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(BannerPopup)
    void Construct(State* screen, Delegate<void(const std::string&)> chosen) {
        UIFramedPopup::Construct(screen, PopupSize::PURCHASE_WIDE,
                                 I18n::Translate("clan_choose_clan_logo_popup_header"));
        std::vector<std::string> banners;
        for (int i = 1; i <= Data::ClanLimits::kBanners; ++i)
            banners.push_back(Data::ClanBannerId(i));
        AddGrid(AddScroller()->m_vertiList, 5, banners,
                [&](UIComponent* row, const std::string& banner) {
                    auto* button = New<UICButton>(row, Delegate<void()>(this, [this, banner, chosen] {
                                                      SoundManager::PlayUISound("/UIButtonGeneral");
                                                      chosen(banner);
                                                      Destroy();
                                                  }));
                    button->RemoveDrawHandler();
                    EntityManager::AddTagForEntity(button->m_entity, banner);
                    New<UICBundledFittedTexture>(button, banner);
                    return button;
                },
                {.cellHeight = 1.3 * OwnWidth});
        Open();
    }
};

}  // namespace

void ClanBannerField::Construct(UIComponent* parent, BmState* screen, const std::string& bannerId) {
    UICanvas::Construct(parent, false, "ClanBannerField");
    SetMargins({0, 0, 0, 0.075});
    m_screen = screen;
    m_bannerId = bannerId;
    const Delegate<void()> choose(this, &ClanBannerField::Choose);
    auto* banner = Add<UICButton>(this, {.margins = 0}, choose);
    banner->RemoveDrawHandler();
    m_picture = New<UICBundledFittedTexture>(banner, bannerId);
    ClansStateUI::AddButton(
        this, {.height = 0.065 * ScreenShortest, .align = {.y = 0}, .ignoreParentMargins = true},
        I18n::Translate("browse"), choose);
}

void ClanBannerField::Choose() {
    New<BannerPopup>(m_screen, Delegate<void(const std::string&)>(this, [this](const std::string& banner) {
                         if (IsRetired()) return;
                         m_bannerId = banner;
                         m_picture->SetTextureUsingAssetName(banner);
                         Update();
                     }));
}

}  // namespace Brindlemark
