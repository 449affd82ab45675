#include "meta/widgets/UILevelIndicator.h"

#include "base/Numbers.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using enum RelativeTo;

void UILevelIndicator::Construct(UIComponent* parent, int level, bool isGrey) {
    UICanvas::Construct(parent);
    Place({.depth = -8});
    m_badgeBackground = New<Corbeline::UICSpriteFitted>(
        this, SpriteS::GetFrame(UnitGroup::GetBadgeGraphicsNameByLevel(level, false)));
    FontData font = BMUIConfig::GetUnitLevelFontData(level, false);
    if (isGrey) {
        Apply(m_badgeBackground, kGreyLook);
        font.colors = {.color = "b4b4b4", .shadow = "383838"};
    }
    const auto addText = [&](const std::string& text, const UIPlace& place, float size) {
        auto* line = New<Corbeline::UICTextFitted>(Add<UICanvas>(this, place), text, font);
        line->SetFontSize(size, ParentHeight);
        line->SetMinMaxFontSize(0.1f, size);
    };
    addText(IntText(level), {.width = 0.6 * ParentHeight, .height = 0.92 * ParentHeight, .align = {.y = 1}},
            0.55f);
    addText(I18n::Translate("lvl"),
            {.width = 5 * OwnHeight, .height = 0.45 * ParentHeight, .align = {.y = 0.125f}}, 0.5f);
}

}  // namespace Brindlemark
