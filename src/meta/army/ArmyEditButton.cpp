#include "meta/army/ArmyEditButton.h"

#include "common/Actions.h"
#include "content/I18n.h"
#include "framework/TouchAreaS.h"
#include "meta/player/ArmySlots.h"
#include "meta/widgets/Badges.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UIArmyEditButton::Construct(UIComponent* parent, ArmySlotLevelManager* armies) {
    UICButton::Construct(parent, Actions::ENTER_ARMY_EDIT_STATE, UIConfig::WoodMaterial());
    m_armies = armies;
    SetDrawHandler({this, &UIArmyEditButton::Draw});
    m_buttonState = ButtonState::Exit;
    ChangeState(ButtonState::Normal);
}

void UIArmyEditButton::ChangeState(ButtonState state) {
    if (std::exchange(m_buttonState, state) == state) return Update();
    const bool isExit = state == ButtonState::Exit;
    DestroyChildren();
    m_icon = nullptr;
    if (m_TAC) m_TAC->m_places = {};  // the second touch of two isn't meant for what it does now
    SetHitStateActionCall(isExit ? Actions::ACTION_EXIT_ARMY_EDIT_STATE : Actions::ENTER_ARMY_EDIT_STATE);
    // Half of it lies below the screen then, and a whole board on the other half.
    UIComponent* board = this;
    if (isExit) {
        board = Add<UICanvas>(
            this,
            {.height = 0.6 * ParentHeight, .margins = 0, .align = {.y = 1}, .ignoreParentMargins = true});
        board->SetDrawHandler({this, &UIArmyEditButton::Draw});
    }
    const double icon = isExit ? 0.6 : 1.03;
    m_icon = Add<Corbeline::UICSpriteFitted>(
        board,
        {.width = icon * ParentHeight,
         .height = icon * ParentHeight,
         .align = {.x = 0},
         .offset = {isExit ? 0.4 : 0, isExit ? 0 : 0.12, ParentHeight}},
        SpriteS::GetFrame(isExit ? "army_editor_button_exit_icon" : "side_tab_icon_army_on"));
    FontData font = UIConfig::StoneMaterial()->GetSubHeaderFontData();
    font.size = 0.065f;
    font.colors = {.color = "#F9DA9F", .shadow = "#1E1311", .outline = "#1E1311", .shadowDirection = {0, 0}};
    Add<Corbeline::UICTextFitted>(board,
                                  {.width = 0.5 * ParentWidth,
                                   .height = (isExit ? 0.75 : 0.6) * ParentHeight,
                                   .align = {.x = 1},
                                   .offset = {isExit ? -0.3 : -0.1, 0, ParentHeight},
                                   .depth = -2},
                                  I18n::Translate(isExit ? "Exit" : "Army"), font);
    if (!isExit) {
        using enum NotificationManager::Kind;
        auto* news =
            Add<UICNotificationMulti>(this, {.offset = {0.4, 0.4, OwnHeight}, .depth = -6}, NewNotification);
        for (const auto kind : {Skin, UnitGroup, Banner, Title, Battlefield, Portrait, Tome, Artifact})
            news->Listen(kind);
    }
    Update();
}

void UIArmyEditButton::Draw(UIComponent* c) {
    if (c == this && m_buttonState == ButtonState::Exit) {
        const UIPainter nothing(c);
        return;
    }
    UIButtonDrawer::ButtonDrawhandler(c, ButtonEdgeSize::Medium, ButtonBevelSize::Medium,
                                      {"#80502a", "#624021", m_armies->GetCurrentColorsByDirection()});
}

}  // namespace Brindlemark
