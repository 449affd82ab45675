#include "meta/home/ModeCampState.h"

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/home/Ways.h"
#include "meta/widgets/LobbyScreen.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/materials/UIMaterial.h"

namespace Brindlemark {

using enum RelativeTo;

void ModeCampState::Construct(ChinaLobbyState* lobby, const LobbyPlace& place) {
    LobbyHomeState::Construct(*lobby, lobby);
    m_place = place;
    constexpr const char* kWayOut = Actions::ACTION_BATTLE_TO_LOBBY;
    SetAction(Actions::BACK, {this, [this] {
                                  if (!GameManager::m_ftueManager->IsFirstFtueCompleted()) return AskToExit();
                                  m_lobby->CallAction(kWayOut);
                              }});
    SetAction(LobbyScreen::ACTION_LEAVE,
              {this, [lobby = Ref(lobby)] { lobby->GoBack(Way::Find(kWayOut)->place(*lobby)); }});
}

void ModeCampState::Exit() {
    LobbyHomeState::Exit();
    if (m_view) m_view->DestroyNow();
}

UIMenuComponents* ModeCampState::Components() const {
    return m_components;
}

UIComponent* ModeCampState::View() const {
    return m_view;
}

void ModeCampState::CreateView() {
    m_view = New<Corbeline::UIRootContainer>(this, false, false, true, false, "Battle menu");
    m_components = New<UIMenuComponents>(m_view, *this);
    m_components->CreateArmyPowerTextIfNeeded();
    auto* half =
        Add<Corbeline::UIContainer>(m_view, {.width = 0.5 * ScreenWidth, .align = {.x = 1}}, nullptr);
    // The same room as beside the other lobby's tabs.
    auto* room =
        Add<UICanvas>(half, {.margins = {0, UIMaterial::TabsMainSideWidth(), 0.08, 0, ScreenShortest}});
    m_components->CreateResourceBar();
    m_view->Update();
    m_components->SetResourceVisibility(false, false);
    OpenScreen(m_lobby->MakeScreen(m_place.mode, room));
}

void ModeCampState::SlideViewIn() {
    if (GameManager::m_ftueManager->ShowResources()) m_components->SetResourceVisibility(true, true);
}

void ModeCampState::ClearForBattle() {
    m_components->DestroyResourceBar();
    m_components->DestroyArmyPresets();
    if (Screen()) Screen()->m_container->Hide();
}

}  // namespace Brindlemark
