#include "meta/saga/WorldMapState.h"

#include "data/Player.h"
#include "meta/field/Lobby.h"
#include "meta/progression/RankUpRewardsState.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/saga/SagaNews.h"
#include "meta/saga/WorldMap.h"
#include "meta/widgets/HideableUIElement.h"
#include "ui/Screen.h"
#include "ui/materials/UIMaterialWood.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

// --- The state

void WorldMapState::Construct(Lobby* lobby, BmState* screen) {
    BmState::Construct(*screen);
    m_lobby = lobby;
    SetAction("Back", Delegate<void()>(this, &WorldMapState::Close));
}

void WorldMapState::Unlink() {
    BmState::Unlink();
    m_lobby = nullptr;
}

void WorldMapState::Enter() {
    BmState::Enter();
    const SagaPosition now = m_playerData->saga->Position();
    const bool hasNewRegion = NewsSince(m_lobby->m_seenInSaga, now) == SagaNews::Region;
    if (hasNewRegion) {
        m_lobby->m_seenInSaga = {now.region, -1, 0};  // its first chapter is news, too
        PauseAction("Back");
    }
    const Delegate<void()> exit{this, &WorldMapState::Close}, entered{this, &WorldMapState::Celebrate};
    m_worldMapUI = New<UIWorldMap>(this, exit, hasNewRegion ? entered : Delegate<void()>());
}

void WorldMapState::Celebrate() {
    RankUpRewardsState::Open(this, RankUpKind::Region, m_playerData->saga->region, 0,
                             {this, [this] {
                                  ResumeAction("Back");
                                  m_worldMapUI->ShowExit();
                              }});
}

void WorldMapState::Close() {
    if (std::exchange(m_isClosing, true)) return;
    SoundManager::PlayUISound("/UIButtonClose");
    const Ref<State> screen = m_parentState;
    New<UIScreenFader>(screen)->FadeOutAndIn({this, [this, screen] {
                                                  if (m_stateMachine &&
                                                      m_stateMachine->GetCurrentState() == this)
                                                      m_stateMachine->ClearState();
                                                  screen->CallAction(MenuSagaState::ACTION_WORLD_MAP_LEFT);
                                              }});
}

void WorldMapState::Exit() {
    BmState::Exit();
    if (m_worldMapUI) m_worldMapUI->DestroyNow();
}

// --- The view

void UIWorldMap::Construct(WorldMapState* state, Delegate<void()> exit, Delegate<void()> enteredNewRegion) {
    UIWholeScreen::Construct(state, "World map");
    const bool hasNewRegion = static_cast<bool>(enteredNewRegion);
    m_worldMap = New<UIWorldMapHolder>(this, state->m_playerData.Get(), std::move(enteredNewRegion));
    Update();
    auto* front = New<UICanvas>(this);
    front->ShowOverEverything();
    AddFrame(front);
    AddExitButton(front, std::move(exit));
    front->Update();
    m_exitButton->HideUI(false);
    if (!hasNewRegion) ShowExit();
}

void UIWorldMap::Unlink() {
    UIWholeScreen::Unlink();
    m_exitButton = nullptr;
}

void UIWorldMap::AddFrame(UIComponent* front) {
    const auto addBoard = [front](double side, double out, void (UIMaterialWood::*look)(UIComponent*)) {
        auto* board = Add<UICanvas>(front, {.width = 1.1 * ParentWidth,
                                            .height = 0.1 * ParentHeight,
                                            .align = {.y = side},
                                            .offset = {0, out, OwnHeight}});
        board->SetDrawHandler({UIConfig::WoodMaterial(), look});
        New<UIBackgroundShadow>(board);
    };
    addBoard(1, 0.7, &UIMaterialWood::DrawHeaderWithBottomBewel);
    addBoard(0, -0.7, &UIMaterialWood::DrawFooterWithTopBewel);
}

void UIWorldMap::AddExitButton(UIComponent* front, Delegate<void()> exit) {
    UIMaterial* wood = UIConfig::WoodMaterial();
    auto* button = Add<UICButton>(front,
                                  {.width = 1.2 * OwnHeight,
                                   .height = Between(0.084, 0.1215) * ScreenHeight,
                                   .margins = 0,
                                   .align = {0, 1},
                                   .offset = {Between(0.015, 0.0275), Between(-0.03, -0.035), ScreenHeight},
                                   .depth = -10},
                                  std::move(exit), wood);
    button->SetIcon("side_tab_icon_sagamap_on");
    button->SetText(I18n::Translate("Back"), wood->GetSubHeaderFontData());
    New<UIBackgroundShadow>(button);
    m_exitButton = New<HideableUIElement>(button, Vector2(0, 2), OwnHeight);
    m_exitButton->OverrideTweenProperties(TweenStyle::BackOut, 0.65f, TweenStyle::CubicIn, 0.1f);
}

void UIWorldMap::ShowExit() {
    m_exitButton->ShowUI(true);
}

}  // namespace Brindlemark
