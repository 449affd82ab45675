#include "meta/army/SkillReplaceState.h"

#include "battle/field/UnitGroupGizmo.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Inventory.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/army/SkillEditState.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/TomePicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UICRadialProgresser.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

void DrawBox(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.CutRect(0.01f * static_cast<float>(UIManager::ScreenShortestSize())), "#3b4540");
}

}  // namespace

void SkillReplaceState::Construct(SkillEditState& above, Data::InventoryUnit* unit, int slot,
                                  const std::string& newTome) {
    ArmyDialogState::Construct(above, above.m_editor);
    m_skills = &above;
    m_unit = unit;
    m_slot = slot;
    m_old = unit->attachedSkills.At(slot)->tomeId;
    m_new = newTome;
    SetAction(ArmyFieldState::ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED,
              {this, &SkillReplaceState::Close});
    SetAction(UnitGroupGizmo::ACTION_UNIT_DRAG_STARTED,
              {this, [this](const std::string& key, const Any& data) {
                   const Ref<State> skills = m_parentState;
                   Close();
                   skills->CallAction(key, data);
               }});
}

void SkillReplaceState::Enter() {
    ArmyDialogState::Enter();
    const bool isRemoval = m_new.empty();
    CreatePopup(I18n::Translate(isRemoval ? "remove_skill_dialog_header" : "replace_skill_dialog_header"));
    if (isRemoval)
        AddRemoval();
    else
        AddReplacement();
    m_popup->Open("/UIButtonSmall");
}

// --- For another one

void SkillReplaceState::AddReplacement() {
    auto* text = Add<UICTextFitted>(
        m_popup->m_content,
        {.width = 0.9 * ParentWidth, .height = 0.14 * ParentHeight, .align = {.y = 0.97}, .depth = -4},
        I18n::Translate("season_powers_replace_popup_confirm_explanation"),
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    text->SetMinMaxFontSize(0.1f, 0.8f, OwnHeight);
    auto* box = Add<UICanvas>(
        m_popup->m_content,
        {.width = 0.75 * ParentWidth, .height = 0.62 * ParentHeight, .align = {.y = 0.55}, .depth = -2});
    box->SetDrawHandler(&DrawBox);
    const auto addBook = [box](const std::string& tome, double size, double x, float depth) {
        auto* place = Add<UICanvas>(
            box, {.width = 1 * OwnHeight, .height = size * ParentHeight, .align = {x, 0.5}, .depth = depth});
        return New<UITomePicture>(place, tome);
    };
    UITomePicture* strikes = addBook(m_new, 0.9, 0.12, -50);
    UITomePicture* struck = addBook(m_old, 0.72, 0.85, -4);
    struck->SetUsable(false);
    m_popup->AddButton(I18n::Translate("season_powers_replace_popup_confirm_button_label"),
                       {this, &SkillReplaceState::Confirmed});
    m_popup->Update();
    const float way = struck->m_TC->transform->Position().x - strikes->m_TC->transform->Position().x -
                      0.5f * strikes->GetActualWidth();
    StrikeForEver(strikes, {way, 0});
    ShowParticles(struck, BM_RESOURCE::EffectSeasonalPowersCrack_Template, 0.1f * struck->GetActualHeight(),
                  {0, 0, -11});
}

// --- For nothing

/// Nothing comes back, so the button has to be held.
void SkillReplaceState::AddRemoval() {
    auto* box = Add<UICanvas>(m_popup->m_content,
                              {.height = 0.5 * ParentHeight, .margins = {0.08, 0, OwnHeight}, .depth = -2});
    box->SetDrawHandler(&DrawBox);
    auto* picture = Add<UICanvas>(
        box, {.width = 1 * OwnHeight, .height = 0.6 * ParentHeight, .align = {.x = 0.085}, .depth = -4});
    New<UITomePicture>(picture, m_old);
    Add<UICSpriteFitted>(picture, {.depth = -12}, SpriteS::GetFrame("tome_remove_destroy"));
    auto* ring =
        Add<UICRadialProgresser>(picture, {.width = 1.5 * ParentWidth, .height = 1 * OwnWidth, .depth = -20});
    ring->m_increaseDuration = ring->m_decreaseDuration = 0.8f;
    m_ring = ring;
    auto* text = Add<Corbeline::UICTextbox>(
        box, {.width = 0.35 * ParentWidth, .height = 0.9 * ParentHeight, .align = {0.5, 0.5}, .depth = -4},
        I18n::Translate("skill_remove_description"), BMUIConfig::GetSkillRemoveInstructionFontData(),
        Align::Center);
    text->SetMinMaxFontSize(0.05f, 0.25f, OwnHeight);
    auto* destroy = Add<UICButton>(box, {.width = 0.28 * ParentWidth,
                                         .height = 0.6 * ParentHeight,
                                         .margins = 0,
                                         .align = {.x = 0.97},
                                         .depth = -6});
    UIButtonDrawer::DrawButton(destroy, ButtonColorScheme::Red, ButtonBevelSize::Small,
                               ButtonEdgeSize::Small);
    Add<UICTextFitted>(destroy, {.width = 0.85 * ParentWidth, .height = 0.4 * ParentHeight},
                       I18n::Translate("destroy_skill"),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    destroy->SetHoldActions({ring,
                             [this] {
                                 SoundManager::PlayUISound("/UIButtonHold");
                                 m_ring->StartProgressing({this, &SkillReplaceState::Confirmed});
                             }},
                            {ring, &UICRadialProgresser::StartRegressing});
}

void SkillReplaceState::Confirmed() {
    const Ref<SkillEditState> skills = m_skills;
    if (m_new.empty()) {
        m_inventory->RemoveSkill(*m_unit, m_slot);
    } else {
        m_inventory->ReplaceSkill(*m_unit, m_slot, m_new);
        NotificationManager::ConsumeNotification(NotificationManager::Kind::Tome, m_new);
    }
    SoundManager::PlayUISound(m_new.empty() ? "/UITomeDelete" : "/UITomeTrain");
    m_stateMachine->ClearState();
    skills->Execute();  // shows it again: a hidden popup doesn't show what is added to it
    skills->SkillChanged();
}

}  // namespace Brindlemark
