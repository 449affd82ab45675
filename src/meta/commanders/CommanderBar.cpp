#include "meta/commanders/CommanderBar.h"

#include "base/Numbers.h"
#include "common/Economy.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "meta/widgets/FragmentBar.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

void UICommanderBar::Construct(UIComponent* parent, const std::string& commanderId,
                               const CommanderSlotConfig* commander, int toCome) {
    UICanvas::Construct(parent);
    const int level = commander ? commander->level : 0;
    const auto* kind = Definitions::GetCommanderMetaData(commanderId);
    const auto* costs = kind ? Economy::GetCommanderUpgradeConfig(kind->commanderRarity) : nullptr;
    m_experience = New<ObservableValue>(commander ? commander->commanderXP - toCome : 0);

    if (costs && Economy::HasCommanderMaxedOut(level, kind->commanderRarity)) {
        Add<UIMaxedPlate>(this, {.margins = {0.65, 0, OwnHeight}});  // clear of the badges
    } else {
        Add<ThreePieceHorizontalSprite>(
            this, {.width = 1.04 * ParentWidth, .height = 1.35 * ParentHeight, .depth = 1},
            StripPictures::Of("rank_progression_badge_minibar", DrawnEnd::Left));
        Add<UICUnitProgressBar>(this, {.depth = -1}, m_experience.Get(),
                                costs ? TruncToInt32(costs->XpCost(level + 1)) : 0,
                                FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Nothing,
                                                .isSmooth = true,
                                                .full = {"#7ec8ff", "#3c8aff", "#3c8aff"},
                                                .notFull = {"#5aa2ff", "#2a6fd6", "#2a6fd6"}});
    }
    const auto addBadge = [this](const char* picture, double x) {
        return Add<UICSpriteFitted>(this,
                                    {.width = 2 * ParentHeight,
                                     .height = 2 * ParentHeight,
                                     .align = {.x = x},
                                     .offset = {x > 0.5 ? 0.72 : -0.72, 0, OwnWidth},
                                     .depth = -6},
                                    SpriteS::GetFrame(picture));
    };
    addBadge("commander_xp", 0);
    Add<UICTextFitted>(addBadge("crown_holder", 1),
                       {.width = 0.6 * ParentWidth,
                        .height = 0.42 * ParentHeight,
                        .offset = {0, -0.06, ParentHeight},
                        .depth = -2},
                       IntText(level), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UICommanderBar::Gain(int experience) {
    m_experience->SetCurrentValue(m_experience->GetCurrentValue() + experience);
    m_experience->SetUIValue(m_experience->GetCurrentValue());
}

}  // namespace Brindlemark
