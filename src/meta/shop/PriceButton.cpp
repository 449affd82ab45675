#include "meta/shop/PriceButton.h"

#include "content/I18n.h"
#include "data/ItemKinds.h"
#include "framework/TouchAreaS.h"
#include "meta/shop/Prices.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted, Corbeline::UICTextbox;

static void AddLabel(UIComponent* place, const std::string& text, const char* color) {
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = color;
    New<UICTextbox>(place, text, font, Align::Center)->SetMinMaxFontSize(0.1f, 0.75f, OwnHeight);
}

void UIPriceButton::Construct(UIComponent* parent, const std::string& price, bool canAfford,
                              const char* stateAction, const Any& data) {
    UICButton::Construct(parent, stateAction, nullptr, data);
    SetMargins({0.22, 0.17, OwnHeight});
    m_label = Add<UICanvas>(this, {.depth = -2});
    SetPrice(price, canAfford);
}

void UIPriceButton::SetPrice(const std::string& price, bool canAfford) {
    UIButtonDrawer::DrawButton(this, canAfford ? ButtonColorScheme::Green : ButtonColorScheme::Gray);
    m_label->DestroyChildren();
    if (!price.empty()) AddLabel(m_label, price, canAfford ? "ffffff" : "ff7575");
    SetNeedsPause(PriceTextUtil::PauseFor(price));
    if (m_actualWidth > 0) Update();
}

void UIPriceButton::Construct(UIComponent* parent, int price, const std::string& currency, bool canAfford,
                              const char* stateAction, const Any& data) {
    const bool isAd = currency == ItemKinds::RESOURCE_ADS;
    Construct(parent, isAd ? "" : PriceTextUtil::GetPriceText(price, currency), canAfford, stateAction, data);
    if (!isAd) return;
    SetNeedsPause(NeedsPause::AfterEnds);  // the player's time
    Add<UICSpriteFitted>(m_label, {.width = 0.25 * ParentWidth, .align = {.x = 0}},
                         SpriteS::GetFrame("ad_icon"));
    AddLabel(Add<UICanvas>(m_label, {.width = 0.72 * ParentWidth, .align = {.x = 1}}),
             I18n::Translate("Watch ad"), "ffffff");
}

void UIPriceButton::AddCaption(const std::string& text) {
    SetMargins({0.22, 0.08, OwnHeight});
    m_label->Place({.height = 0.6 * ParentHeight, .margins = {0.1, 0, ParentWidth}, .align = {.y = 0.04}});
    m_caption = Add<UICanvas>(
        this,
        {.width = 0.86 * ParentWidth, .height = 0.38 * ParentHeight, .align = {.y = 0.96}, .depth = -2});
    AddLabel(m_caption, text, "ffffff");
}

void UIPriceButton::ShowThatItWaits() {
    for (const Handle<UICanvas>& part : {m_label, m_caption}) {
        if (part) part->DestroyNow();
    }
    UIButtonDrawer::DrawButton(this, ButtonColorScheme::GrayScale);
    Disable();
    SetMargins(0);
    Add<UICTextbox>(
        this, {.width = 0.92 * ParentWidth, .height = 0.4 * ParentHeight, .align = {.y = 0.92}, .depth = -3},
        I18n::Translate("waiting_purchase_response"), BMUIConfig::GetDefaultWhiteFontData(), Align::Center);
    Add<UILoadingCircle>(
        this,
        {.width = 0.45 * ParentHeight, .height = 0.45 * ParentHeight, .align = {.y = 0.1}, .depth = -3});
    Update();
}

}  // namespace Brindlemark
