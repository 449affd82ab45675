#include "meta/collection/UIElixirResourceButton.h"

#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UIElixirResourceButton::Construct(UIComponent* parent, const std::string& elixirId,
                                       const Delegate<int()>& secondsLeft) {
    UICButton::Construct(parent);
    Place({.width = 2 * OwnHeight, .margins = 0});
    Frame* small = SpriteS::GetFrame(elixirId + "_small", false);
    Add<Corbeline::UICSpriteFitted>(
        this, {.width = 1 * ParentHeight, .height = 1 * ParentHeight, .offset = {0, 0.4, ParentHeight}},
        small ? small : SpriteS::GetFrame(elixirId));
    const UIMaterial* wood = UIConfig::WoodMaterial();
    auto* place = Add<UICanvas>(this, {.width = 0.84 * ParentWidth, .height = 0.6 * ParentHeight});
    auto* timer = Add<UICTimerText>(
        place, {.height = 0.215 * ParentWidth, .offset = {0, -0.375, ParentHeight}, .depth = -2},
        secondsLeft(), wood->GetSubHeaderFontData({.colors = FontColors{"#fce9b5", "#1E1311"}}));
    timer->SetTimerDelegates(secondsLeft);
    SetDrawHandler({this, &UIElixirResourceButton::ButtonDrawHandler});
    auto* explanation = New<UICGenericItemTooltipHandler>(
        this, GenericItemData(std::string(ItemKinds::ELIXIR), elixirId, 0, 1));
    EntityManager::AddTagForEntity(explanation->m_entity, elixirId);
}

void UIElixirResourceButton::ButtonDrawHandler(UIComponent* c) {
    static const ColorsByDirection kGold{"ffc500", "ffeb00", "ffeb00", "#ffc500",
                                         "ffa500", "ffa500", "ff9000", "#ffc500"};
    UIMaterialWood* wood = UIConfig::WoodMaterial();
    wood->DrawButton(c, wood->m_buttonBody, kGold, {.solidBevels = true});
}

}  // namespace Brindlemark
