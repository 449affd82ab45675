#include "meta/widgets/FragmentBar.h"

#include <cmath>

#include "base/Numbers.h"
#include "content/I18n.h"
#include "framework/TransformS.h"
#include "meta/widgets/Effects.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

void UIUpgradeArrow::Construct(UIComponent* parent) {
    UICanvas::Construct(parent);
    Add<UICSpriteFitted>(this, {.align = {.y = 0}}, SpriteS::GetFrame("upgrade_available_arrow"));
}

void UIUpgradeArrow::Step() {
    UICanvas::Step();
    TransformS::SetScale(m_TC, BeatingScale(0.1f));
}

const ButtonColors& MaxLevelColors() {
    static const ButtonColors kViolet{
        "#9C00FF",
        "#9C00FF",
        {"#B538FF", "#EDD9FF", "#C566FF", "#8900CC", "#660085", "#660085", "#660085", "#7900AD"}};
    return kViolet;
}

void UIMaxedPlate::Construct(UIComponent* parent) {
    UICanvas::Construct(parent);
    SetDrawHandler(+[](UIComponent* c) {
        UIPainter painter(c);
        const Points outline = painter.RoundedRect(0.1f * c->GetActualHeight(), 2);
        painter.Fill(outline, MaxLevelColors().top);
        painter.Stroke(outline, MaxLevelColors().edges, 0.1f * c->GetActualHeight(), {.depth = -0.2f});
    });
    Add<Corbeline::UICTextFitted>(this, {.depth = -2}, I18n::Translate("MAXED"),
                                  BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

FragmentBarLook UICUnitProgressBar::SkillLook(bool isViolet) {
    const ProgressBarColors colors = isViolet ? ProgressBarColors{"#D75DFF", "#A632E5", "#824B98"}
                                              : ProgressBarColors{"#43D000", "#109D00", "#427B2B"};
    return {.whenFull = FragmentBarLook::WhenFull::Nothing, .full = colors, .notFull = colors};
}

void UICUnitProgressBar::Construct(UIComponent* parent, ObservableValue* value, int needed,
                                   const FragmentBarLook& look) {
    UICanvas::Construct(parent);
    m_value = value;
    m_needed = needed;
    m_look = look;
    m_bar = New<UISimpleProgressBarChunk>(this);
    m_bar->ShineWhenFull();
    m_count =
        Add<Corbeline::UICTextFitted>(this, {.depth = -3}, "",
                                      look.isBright ? BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow()
                                                    : BMUIConfig::GetUnitProgressFontData(true));
    PlaceCount();
    value->AddListener(this);
    m_filled = Share(value->GetUIValue());
    UIValueChanged(value);
    if (look.isSmooth) Refill();
}

void UICUnitProgressBar::DestroyNow(bool removeFromManager) {
    if (m_value) m_value->RemoveListener(this);
    UICanvas::DestroyNow(removeFromManager);
}

float UICUnitProgressBar::Share(double amount) const {
    return m_needed > 0 ? static_cast<float>(amount / m_needed) : 1;
}

void UICUnitProgressBar::Refill() {
    m_filled = 0;
    ShowProgress();
}

void UICUnitProgressBar::UIValueChanged(ObservableValue* value) {
    m_target = Share(value->GetUIValue());
    if (!m_look.isSmooth) m_filled = m_target;
    m_count->SetText(IntText(std::lround(value->GetUIValue())) + " / " + IntText(m_needed));
    ShowProgress();
}

void UICUnitProgressBar::Step() {
    constexpr float kPartOfTheWay = 0.4f, kNearEnough = 0.0001f;
    UICanvas::Step();
    if (m_filled == m_target) return;
    m_filled += (m_target - m_filled) * kPartOfTheWay;
    if (std::abs(m_target - m_filled) < kNearEnough) m_filled = m_target;
    ShowProgress();
}

/// Beside what covers the left end.
void UICUnitProgressBar::PlaceCount() {
    const float covered = m_sign ? 0.2f : m_look.covered;
    m_count->SetWidth(0.9f - covered, ParentWidth);
    m_count->SetOffset(covered / 2, 0, ParentWidth);
}

void UICUnitProgressBar::ShowProgress() {
    const bool isFull = IsFull();
    m_bar->SetProgressbarProperties(m_filled, m_filled + (m_look.offered > 0 ? Share(m_look.offered) : 0),
                                    isFull ? m_look.full : m_look.notFull, {"#00aa00", "#00ff00", "#008800"});
    if (isFull == m_showsFull) return;
    m_showsFull = isFull;
    if (!m_look.isBright) m_count->SetFontColors(BMUIConfig::GetUnitProgressFontData(isFull).colors);
    if (m_look.whenFull == FragmentBarLook::WhenFull::Nothing) {
        // The bar would keep its size on a card that is still growing.
        if (m_actualWidth > 0) m_count->Update();
        return;
    }
    if (m_sign) m_sign->DestroyNow();
    if (isFull) AddSign();
    PlaceCount();
    if (m_actualWidth > 0) Update();
}

void UICUnitProgressBar::AddSign() {
    using enum FragmentBarLook::WhenFull;
    if (m_look.whenFull == Plus) {
        m_sign = Add<UICSpriteFitted>(this,
                                      {.width = 2.5 * ParentHeight,
                                       .height = 2.5 * ParentHeight,
                                       .align = {0, 0.5},
                                       .offset = {-0.6, 0, OwnWidth},
                                       .depth = -5},
                                      SpriteS::GetFrame("upgrade_deploy_button_plus"));
    } else if (m_look.whenFull == Arrow || (m_look.whenFull == ArrowIfSeveral && m_needed > 1)) {
        m_sign = Add<UIUpgradeArrow>(this, {.width = 1.2 * ParentHeight,
                                            .height = 1.6 * ParentHeight,
                                            .align = {0, 0},
                                            .offset = {-0.4, 0, OwnWidth},
                                            .depth = -5});
    }
}

}  // namespace Brindlemark
