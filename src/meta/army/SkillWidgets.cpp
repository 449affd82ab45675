#include "meta/army/SkillWidgets.h"

#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "framework/Entity.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/SkillSlots.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UICRadialProgresser.h"
#include "ui/widgets/UIPaperScrollInfo.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted;
using enum RelativeTo;

namespace {

constexpr int kLines = 3;
constexpr ScrollTextWidths kWidths{1.4f, 1.2f};

}  // namespace

// --- Buttons

void UISkillRemoveButton::Construct(UIComponent* parent, const char* stateAction) {
    UICButton::Construct(parent, stateAction);
    SetMargins(0);
    RemoveDrawHandler();
    SetMode(Mode::Enabled);
}

void UISkillRemoveButton::SetMode(Mode mode) {
    if (m_sprite) m_sprite->DestroyNow();
    if (mode != Mode::Hidden)
        m_sprite = New<UICSpriteFitted>(
            this, SpriteS::GetFrame(mode == Mode::Enabled ? "gizmo_trash" : "gizmo_trash_inactive"));
    if (mode == Mode::Enabled)
        Enable();
    else
        Disable();
    if (m_actualWidth > 0) Update();
}

UISkillsButton::Mode UISkillsButton::ModeFor(const UnitGroupData& group,
                                             const PlayerInventoryData& inventory) {
    if (inventory.m_playerData->rank < RankLadders::MaxRank()) return Mode::NotOnMaxRank;
    if (group.NumberOfValidSkillSlots() == 0) return Mode::NoSkills;
    return inventory.HasTomesFor(group.GetSlotTypesForAllSlots()) ? Mode::Enabled
                                                                  : Mode::NoSuitableTomesAvailable;
}

void UISkillsButton::Construct(UIComponent* parent, const UnitGroupData& group,
                               const PlayerInventoryData& inventory) {
    static constexpr const char* kTexts[] = {"skill_button_title_normal", "skill_button_title_under_rank_6",
                                             "skill_button_no_skills", "no_suitable_tomes_available"};
    const Mode mode = ModeFor(group, inventory);
    const bool leadsOn = mode == Mode::Enabled;
    UICButton::Construct(parent, leadsOn ? UISkillSlot::SKILL_SLOT_BUTTON_PRESSED : "", nullptr, 0);
    Place({.width = 1.05 * ParentWidth,
           .height = (leadsOn ? 0.35 : 0.54) * OwnWidth,
           .align = {.y = 1},
           .depth = -5});
    SetMargins(0);
    if (leadsOn)
        UIButtonDrawer::DrawCustomColoredButton(this, MaxLevelColors());
    else
        UIButtonDrawer::DrawButton(this, ButtonColorScheme::GrayScale);
    Add<Corbeline::UICTextbox>(this, {.width = 0.86 * ParentWidth, .height = 0.7 * ParentHeight, .depth = -2},
                               I18n::Translate(kTexts[static_cast<size_t>(mode)], {RankLadders::MaxRank()}),
                               BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), Align::Center)
        ->SetMinMaxFontSize(0.1f, 0.6f, OwnHeight);
}

void TrainByHolding(UICButton* button, UIComponent* tome, const Delegate<void()>& train) {
    auto* ring = Add<UICRadialProgresser>(tome, {.width = 0.8 * ParentWidth,
                                                 .height = 1 * OwnWidth,
                                                 .align = {.y = 1},
                                                 .offset = {0, 0.1, OwnHeight},
                                                 .depth = -4});
    ring->m_increaseDuration = 1.2f;
    ring->m_decreaseDuration = 1.5f;
    ring->m_startProgressBoost = 0.18f;
    button->SetHoldActions({ring,
                            [ring, train] {
                                SoundManager::PlayUISound("/UIButtonHold");
                                ring->StartProgressing(train);
                            }},
                           {ring, &UICRadialProgresser::StartRegressing});
}

// --- The slot

void UISkillSlot::Construct(UIComponent* parent, const UnitGroupData& group, int slotIndex,
                            const std::string& tomeId) {
    UICanvas::Construct(parent, false, "SkillSlot");
    Place({.width = 1 * OwnHeight});
    auto* button = New<UICButton>(this, SKILL_SLOT_BUTTON_PRESSED);
    button->SetMargins(0);
    button->RemoveDrawHandler();
    m_frame = New<UISkillFrame>(button, group, slotIndex);
    if (tomeId.empty()) {
        m_stone = New<UIMirroredFittedSprite>(m_frame, SpriteS::GetFrame("seasonal_powers_slot_empty"));
        return;
    }
    m_stone = New<UITomePicture>(m_frame, tomeId, UITomePicture::Form::Stone)->m_gem.Get();
    Add<UISkillRemoveButton>(this,
                             {.width = 0.24 * ParentHeight,
                              .height = 0.24 * ParentHeight,
                              .align = {1, 1},
                              .offset = {0.08, 0.08, ParentWidth},
                              .depth = -40},
                             ACTION_OPEN_REMOVE_SKILL_MENU);
}

void UISkillSlot::ShowOffered(const std::string& tomeId) {
    if (m_offered) m_offered->DestroyNow();
    if (tomeId.empty()) return;
    m_offered = Add<UITomePicture>(m_frame, {.offset = {-0.18, 0.12, OwnWidth}, .depth = -50}, tomeId,
                                   UITomePicture::Form::Stone);
    m_offered->Update();
}

void UISkillSlot::Flash() {
    constexpr float kThereAndBack = 0.3f;
    auto* gleam = New<UICPulsatingColorEffect>(this, m_stone.Get());
    gleam->SetupEffect(kThereAndBack, {}, {.tintAmount = 0.8f}, 0, 1, 1);
    gleam->StartEffect();
    ShowParticles(m_stone, BM_RESOURCE::EffectTomeUpgrade_Template, 0.1f * m_stone->GetActualWidth(),
                  {0, 0, -25});
}

void UISkillSlot::Crack() {
    ShowParticles(m_stone, BM_RESOURCE::EffectTomeCrack_Template, 0.1f * m_stone->GetActualWidth(),
                  {0, 0, -25});
}

// --- What is written about a tome

void UITomeDescriptionBlock::Construct(UIComponent* parent) {
    UICanvas::Construct(parent);
    const FontData font = BMUIConfig::GetTomeDescriptionNameFontData();
    m_scroll = New<UIPaperScrollInfo>(this, "", "", &font, kLines, kWidths, false);
    ShowPrompt();
}

void UITomeDescriptionBlock::Write(const std::string& header, const std::string& text) {
    if (m_sign) m_sign->DestroyNow();
    m_scroll->UpdateTextElements(header, text, kLines, kWidths);
}

void UITomeDescriptionBlock::ShowPrompt(const char* text) {
    Write("", "<size=120%>" + I18n::Translate(text) + "</size>");
}

void UITomeDescriptionBlock::ShowTome(const std::string& tomeId, const std::string& text) {
    const Data::TomeDataObject* tome = UnitDatabase::GetTome(tomeId);
    Write(TomeDescription::GetTranslatedTomeName(tomeId, tome->family, tome->tomeLevel), text);
    m_scroll->SetHeaderTextColor(BMUIConfig::GetTomeClassFontColors(tome->SlotType()));
    if (!tome->unique) return;
    const std::string kind = tome->family == "changeFaction" ? "tome_type_faction" : "tome_type_unique";
    auto* sign = Add<UICSpriteFitted>(this,
                                      {.width = 0.06 * ParentWidth,
                                       .height = 1 * OwnWidth,
                                       .align = {1, 1},
                                       .offset = {-0.18, 0.015, ParentHeight},
                                       .depth = -14,
                                       .stopsTouches = true},
                                      SpriteS::GetFrame(kind));
    sign->SetHitAction(
        {sign, [sign, kind] { New<UICToolTip>(sign, I18n::Translate(kind + "_tooltip"))->Open(); }});
    EntityManager::AddTagForEntity(sign->m_entity, kind);
    if (GetActualWidth() > 0) sign->Update();
    m_sign = sign;
}

}  // namespace Brindlemark
