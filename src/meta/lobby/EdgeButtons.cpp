#include "meta/lobby/EdgeButtons.h"

#include "common/Actions.h"
#include "framework/TouchAreaS.h"
#include "meta/army/ArmyEditButton.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/quests/QuestPopup.h"
#include "meta/widgets/Badges.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

using Corbeline::UICButton;

namespace {

UICButton* MakePlain(UIComponent* view, const EdgeButton& row) {
    auto* button = New<UICButton>(view, row.action, UIConfig::WoodMaterial());
    button->SetMargins({0.15f, RelativeTo::OwnHeight});
    button->SetIcon(row.icon);
    if (row.control == LobbyControl::Settings) New<UISupportBadge>(button);
    return button;
}

}  // namespace

UICButton* MakeSeasonPathButton(UIComponent* view, LobbyBaseState* lobby) {
    return New<UISeasonPathButton>(view, lobby->m_playerData, lobby->m_inventory->m_bonusRp,
                                   Actions::ENTER_SEASON_PATH_STATE);
}

UIPlace PlaceOfRank() {
    using enum RelativeTo;
    return {.width = Between(0.07, 0.095) * ScreenAverage,
            .height = 1.5 * OwnWidth,
            .align = {0, 1},
            .offset = {0.026 * ScreenAverage, -0.011 * ScreenAverage},
            .depth = -20};
}

EdgeButtons::EdgeButtons(UIComponent* view, LobbyBaseState* lobby, std::span<const EdgeButton> table)
    : m_lobby(lobby) {
    for (const EdgeButton& row : table) {
        if (row.action && !lobby->HasSideScreen(row.action)) continue;
        UICButton* button = row.make ? row.make(view, lobby) : MakePlain(view, row);
        button->Place(row.place());
        New<UIBackgroundShadow>(button);
        m_buttons.push_back({&row, button});
    }
}

void EdgeButtons::Ready() {
    for (const Button& button : m_buttons) {
        button.button->DisableTouchAreas();
        button.button->StandAway(WayTo(button, Place::Out));
    }
}

UICButton* EdgeButtons::Find(LobbyControl control) const {
    const auto found = std::ranges::find(m_buttons, control, [](const Button& b) { return b.row->control; });
    return found == m_buttons.end() ? nullptr : found->button.Get();
}

void EdgeButtons::Show(const LobbyButtons& buttons, const std::string& screen) {
    for (const Button& button : m_buttons) {
        if (!button.button) continue;
        if (button.row->name) button.button->SetAnalyticsParams("click", screen, button.row->name, "button");
        const bool isHalf = button.row->control == LobbyControl::ArmyEdit && buttons.armyEditAsExit;
        const bool isShown = !button.row->isShown || buttons.*button.row->isShown;
        if (auto* edit = isShown ? dynamic_cast<UIArmyEditButton*>(button.button.Get()) : nullptr)
            edit->ChangeState(isHalf ? UIArmyEditButton::ButtonState::Exit
                                     : UIArmyEditButton::ButtonState::Normal);
        Move(button, !isShown ? Place::Out : isHalf ? Place::HalfWay : Place::In);
    }
}

void EdgeButtons::Slide(LobbyControl control, Place to) {
    for (const Button& button : m_buttons)
        if (button.row->control == control) Move(button, to);
}

Vector2 EdgeButtons::WayTo(const Button& button, Place place) {
    if (place == Place::In) return Vector2(0);
    if (place == Place::Out)
        return button.row->wayOut() * static_cast<float>(UIManager::ScreenShortestSize());
    // Its upper half looks out over the screen's lower edge.
    const float up = UIManager::ScaleValueByAspectRatio(0.025f, 0.015f) - 0.5f;
    return {0, up * static_cast<float>(UIManager::ScreenHeight) - button.button->PlaceInParent().y};
}

/// From wherever it stands now.
void EdgeButtons::Move(const Button& button, Place to) {
    constexpr float kAppear = 0.35f, kHide = 0.15f;
    if (!button.button) return;
    if (button.row->mayCome && !button.row->mayCome(*m_lobby)) to = Place::Out;
    const Handle<UICButton> moved = button.button;
    const Vector2 way = WayTo(button, to);
    if (to == Place::Out) {
        moved->DisableTouchAreas();
        moved->Slide({.to = way, .seconds = kHide});
    } else {  // it can be touched once it has arrived
        auto* quests = dynamic_cast<UIQuestPopupButton*>(moved.Get());
        if (quests && quests->m_TAC && !quests->m_TAC->m_active) quests->Blink();
        moved->Slide(
            {.to = way, .seconds = kAppear, .then = {moved.Get(), [moved] { moved->EnableTouchAreas(); }}});
    }
}

}  // namespace Brindlemark
