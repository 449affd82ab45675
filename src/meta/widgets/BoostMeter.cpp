#include "meta/widgets/BoostMeter.h"

#include "battle/field/BrindlemarkLevel.h"
#include "content/I18n.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

constexpr int kLamps = 3;

/// Narrower at the bottom.
void DrawGround(UIComponent* c) {
    const float top = c->GetActualWidth() / 2, half = c->GetActualHeight() / 2, bottom = top - half;
    UIPainter painter(c);
    painter.Fill({{bottom, -half}, {-bottom, -half}, {-top, half}, {top, half}, {bottom, -half}},
                 Color{0, 0, 0, 0.75f}, {.depth = 10});
}

}  // namespace

void UICBoostMeter::Construct(UIComponent* parent, int level) {
    UICanvas::Construct(parent, false, "BoostMeter");
    SetDrawHandler(&DrawGround);
    Add<UICTextFitted>(
        this, {.width = 0.4 * ParentWidth, .height = 0.95 * ParentHeight, .align = {.x = 0.2}, .depth = -2},
        I18n::Translate("boost_meter_label"), BMUIConfig::GetUnitBoostMeterFontData());
    auto* lamps = Add<UICanvas>(this, {.width = 0.2 * ParentWidth, .align = {.x = 0.7}, .depth = -2});
    for (int i = 0; i < kLamps; ++i)
        m_lamps.emplace_back(
            Add<UICSpriteFitted>(lamps, {.height = 0.8 * ParentHeight, .align = {.x = 0.5 * i}}, nullptr));
    auto* info =
        Add<UICButton>(this, {.width = 1 * OwnHeight, .margins = 0, .align = {.x = 0.925}, .depth = -2});
    info->RemoveDrawHandler();
    EntityManager::AddTagForEntity(info->m_entity, "BoostMeter info");
    info->SetIcon("shop_wooden_info_button");
    info->SetHitAction(
        {this, [this] {
             constexpr float kUntilTouched = -1;
             const UICToolTip::Paragraph text{I18n::Translate("unit_boost_tooltip_header"),
                                              I18n::Translate("unit_boost_tooltip_content"), "6fc84b"};
             New<UICToolTip>(this, std::vector{text}, TooltipForm{.seconds = kUntilTouched})->Open();
         }});
    SetLevel(level);
    EventS::SubscribeToEvent(m_entity, BrindlemarkLevel::LEVEL_EVENT_SOURCE,
                             BrindlemarkLevel::BOOST_LEVEL_UPDATE_EVENT,
                             {this, [this](const Any& boost) { SetLevel(boost.Get<int>()); }});
}

void UICBoostMeter::SetLevel(int level) {
    for (int i = 0; i < kLamps; ++i) {
        m_lamps[static_cast<size_t>(i)]->SetFrame(
            SpriteS::GetFrame(i < level ? "armypower_boost_on" : "armypower_boost_off"));
        if (m_actualWidth > 0) m_lamps[static_cast<size_t>(i)]->Update();
    }
}

}  // namespace Brindlemark
