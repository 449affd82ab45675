#include "meta/lobby/EdgeButtons.h"

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/army/ArmyEditButton.h"
#include "meta/lobby/SideScreens.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

using Corbeline::UICButton;

namespace {

UICButton* MakePlain(UIComponent* view, const EdgeButton& row) {
    auto* button = New<UICButton>(view, row.action, UIConfig::WoodMaterial());
    button->SetIcon(row.icon);
    return button;
}

}  // namespace

EdgeButtons::EdgeButtons(UIComponent* view, LobbyBaseState* lobby, std::span<const EdgeButton> table) {
    for (const EdgeButton& row : table) {
        if (row.action && !SideScreens::Find(row.action)) continue;
        UICButton* button = row.make ? row.make(view, lobby) : MakePlain(view, row);
        button->Place(row.place());
        New<UIBackgroundShadow>(button);
        m_buttons.push_back({&row, button});
    }
}

void EdgeButtons::Ready() {
    for (Button& button : m_buttons) {
        button.in = button.button->m_TC->transform->LocalPosition();
        button.button->DisableTouchAreas();
        TransformS::SetPosition(button.button->m_TC, PositionOf(button, Place::Out));
    }
}

UICButton* EdgeButtons::Find(LobbyControl control) const {
    const auto found = std::ranges::find(m_buttons, control, [](const Button& b) { return b.row->control; });
    return found == m_buttons.end() ? nullptr : found->button.Get();
}

void EdgeButtons::Show(const LobbyButtons& buttons) {
    for (Button& button : m_buttons) {
        const bool isHalf = button.row->control == LobbyControl::ArmyEdit && buttons.armyEditAsExit;
        const bool isShown = buttons.*button.row->isShown;
        if (auto* edit = isShown ? dynamic_cast<UIArmyEditButton*>(button.button.Get()) : nullptr)
            edit->ChangeState(isHalf ? UIArmyEditButton::ButtonState::Exit
                                     : UIArmyEditButton::ButtonState::Normal);
        Move(button, !isShown ? Place::Out : isHalf ? Place::HalfWay : Place::In);
    }
}

void EdgeButtons::Slide(LobbyControl control, Place to) {
    for (Button& button : m_buttons)
        if (button.row->control == control) Move(button, to);
}

Vector3 EdgeButtons::PositionOf(const Button& button, Place place) const {
    if (place == Place::In) return button.in;
    if (place == Place::Out)
        return button.in +
               Vector3(button.row->wayOut() * static_cast<float>(UIManager::ScreenShortestSize()), 0);
    // Its upper half looks out over the screen's lower edge.
    const float up = UIManager::ScaleValueByAspectRatio(0.025f, 0.015f) - 0.5f;
    return {button.in.x, up * static_cast<float>(UIManager::ScreenHeight), button.in.z};
}

/// From wherever it stands now.
void EdgeButtons::Move(Button& button, Place to) {
    constexpr float kAppear = 0.35f, kHide = 0.15f;
    const bool isOut = to == Place::Out;
    if (!button.button ||
        (!isOut && button.row->mayCome && !button.row->mayCome(*GameManager::m_ftueManager)))
        return;
    if (button.move) TweenS::RemoveComponent(button.move);
    button.button->DisableTouchAreas();
    button.move =
        TweenS::AddTransformTween(button.button->m_TC, TweenedProperty::Position, TweenStyle::CubicOut,
                                  PositionOf(button, to), isOut ? kHide : kAppear, 0, false);
    TweenS::SetRemoveComponentAtFinish(button.move, true);
    if (!isOut)
        TweenS::AddTweenEndEventListener(
            button.move, {button.button, [shown = button.button] { shown->EnableTouchAreas(); }});
}

}  // namespace Brindlemark
