#include "meta/widgets/SkillSlots.h"

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "content/I18n.h"
#include "data/Tomes.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIIcons.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;
using TomeType = UnitGroupData::TOME_TYPE;

void UISkillTypeIcon::Construct(UIComponent* parent, TomeType type) {
    UICanvas::Construct(parent);
    auto* plate = New<UICSpriteFitted>(this, SpriteS::GetFrame("tome_slot_plate"));
    const std::string name = UITomePicture::GetNameOfSlotType(type);
    if (!name.empty())
        Add<UICSpriteFitted>(plate, {.height = 0.75 * ParentHeight, .depth = -2},
                             SpriteS::GetFrame("seasonal_power_slot_" + name));
}

void UISkillFrame::Construct(UIComponent* parent, const UnitGroupData& group, int slotIndex) {
    UICanvas::Construct(parent);
    const std::vector<TomeType>& types = group.GetSlotTypesForIndex(slotIndex);
    auto* column = Add<UICanvas>(
        this, {.width = 0.34 * ParentWidth, .align = {0, 0.5}, .offset = {-0.77, 0, OwnWidth}, .depth = -8});
    for (size_t i = 0; i < types.size(); ++i)
        Add<UISkillTypeIcon>(
            column,
            {.height = 1 * OwnWidth,
             .offset = {0, 0.5 - static_cast<double>(types.size()) / 2 + static_cast<double>(i), OwnHeight},
             .depth = -4},
            types[i]);
}

// --- Locked

void UILockedSkill::Construct(UIComponent* parent, int level) {
    UICanvas::Construct(parent, false, "UILockedSkill");
    auto* slot =
        New<UIMirroredFittedSprite>(this, SpriteS::GetFrame("seasonal_powers_slot_locked"), "powerBG");
    auto* place =
        Add<UICanvas>(slot, {.width = 0.7 * ParentWidth, .height = 0.6 * ParentHeight, .depth = -2});
    New<UICTextFitted>(place, "<size=50%>" + I18n::Translate("unit_level") + "<size=100%>\n" + IntText(level),
                       BMUIConfig::GetTomeRequiredLevelTextFontData());
    m_lock = Add<UILock>(this, {.width = 0.375 * ParentWidth, .align = {0, 1}, .depth = -5});
}

void UILockedSkill::Rattle() {
    if (m_lock) m_lock->Wiggle();
}

void UILockedSkill::Break(Delegate<void()> then) {
    if (!m_lock) return;
    m_then = std::move(then);
    m_lock->Break({this, &UILockedSkill::Open}, m_parent);
}

void UILockedSkill::Open() {
    const Delegate<void()> then = std::exchange(m_then, nullptr);
    DestroyNow();
    if (then) then();
}

// --- In use

void UIOnFieldIndicator::Construct(UIComponent* parent, bool onField, const std::string& textKey) {
    UICanvas::Construct(parent);
    Place({.width = 0.25 * ParentWidth, .height = 0.2 * OwnWidth, .align = {0.075f, 0.9f}, .depth = -20});
    m_text = I18n::Translate(textKey);
    if (onField) ShowIndicator(false);
}

void UIOnFieldIndicator::ShowIndicator(bool animated) {
    HideIndicator();
    SetDrawHandler(+[](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.CutRect(0.1f * c->GetActualHeight()), "00000080");
    });
    auto* mark = Add<UISelectedMark>(this, {.width = 1.3 * OwnHeight,
                                            .height = 1.7 * ParentHeight,
                                            .align = {0, 0.5},
                                            .offset = {-0.3, 0, OwnWidth},
                                            .depth = -2});
    mark->ShowSprite(animated);
    auto* text = Add<UICTextFitted>(
        this, {.width = 0.75 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 1}, .depth = -2},
        m_text, BMUIConfig::GetOnFieldIndicatorFontData());
    text->SetMinMaxFontSize(0, 1, OwnHeight);
    if (m_actualWidth > 0) Update();
}

void UIOnFieldIndicator::HideIndicator() {
    DestroyChildren();
    RemoveDrawHandler();
    UIPainter{this};
}

// --- Small

void UIMasterySkillSlotMiniIcon::Construct(UIComponent* parent, const Data::InventorySkill* skill) {
    UICanvas::Construct(parent);
    const Data::TomeDataObject* tome =
        skill && !skill->tomeId.empty() ? UnitDatabase::GetTome(skill->tomeId) : nullptr;
    const std::string type =
        tome ? UITomePicture::GetNameOfSlotType(UnitGroupData::GetSlotTypeForString(tome->tomeClass)) : "";
    auto* badge =
        New<UICSpriteFitted>(this, SpriteS::GetFrame("unit_lvl_skill_" + (type.empty() ? "empty" : type)));
    if (tome)
        Add<Corbeline::UICBundledFittedTexture>(badge, {.width = 0.7 * ParentWidth, .depth = -2},
                                                UITomePicture::GetTomeIconFileName(skill->tomeId));
}

void UIMasterySkillSlotMiniIconsPanel::Construct(UIComponent* parent, const Data::InventoryUnit& unit) {
    UICanvas::Construct(parent);
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(unit.groupName);
    if (!group) return;
    auto* row = Add<UIHorizontalList>(this, {.height = 0.95 * ParentHeight, .depth = -3});
    row->SetSpacing(0.04f, ParentWidth);
    for (int slot = 0; slot < group->NumberOfValidSkillSlots(); ++slot) {
        const Ref<Data::InventorySkill>* skill = unit.attachedSkills.Find(slot);
        Add<UIMasterySkillSlotMiniIcon>(row, {.width = 1 * OwnHeight, .height = 1 * ParentHeight},
                                        skill ? skill->Get() : nullptr);
    }
}

void UIMasteredUnitSkillSlotButton::Construct(UIComponent* parent, int index,
                                              const std::vector<TomeType>& slotTypes,
                                              const std::string& tomeId) {
    UICButton::Construct(parent, SKILL_SLOT_BUTTON_PRESSED, nullptr, index);
    for (size_t i = 0; i < std::min<size_t>(slotTypes.size(), 2); ++i) {
        const float corner = i == 0 ? 0.0f : 1.0f;
        auto* marker = Add<UICanvas>(this, {.width = 0.2 * ParentWidth,
                                            .height = 0.2 * ParentWidth,
                                            .align = {corner, 1 - corner},
                                            .depth = -10});
        marker->SetDrawHandler(UIDrawHandlers::Filled(UITomePicture::GetColorForSlotType(slotTypes[i])));
    }
    if (!tomeId.empty())
        Add<Corbeline::UICBundledFittedTexture>(
            this, {.width = 0.8 * ParentWidth, .height = 0.8 * ParentHeight, .depth = -10},
            UITomePicture::GetTomeIconFileName(tomeId));
}

}  // namespace Brindlemark
