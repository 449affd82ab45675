#include "meta/saga/WorldMapState.h"

#include "common/Actions.h"
#include "content/ResourceManager.h"
#include "data/Player.h"
#include "meta/field/Lobby.h"
#include "meta/progression/RankUpRewardsState.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/saga/SagaNews.h"
#include "meta/saga/WorldMap.h"
#include "meta/widgets/FlyingResources.h"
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
    SetAction(Actions::BACK, Delegate<void()>(this, &WorldMapState::Close));
}

void WorldMapState::Enter() {
    BmState::Enter();
    const SagaPosition now = m_playerData->saga->Position();
    const bool hasNewRegion = NewsSince(m_lobby->m_seenInSaga, now) == SagaNews::Region;
    if (hasNewRegion) {
        m_lobby->m_seenInSaga = {now.region, -1, 0};  // its first chapter is news, too
        PauseAction(Actions::BACK);
    }
    const Delegate<void()> exit{this, &WorldMapState::Close}, entered{this, &WorldMapState::Celebrate};
    m_worldMapUI = New<UIWorldMap>(this, exit, hasNewRegion ? entered : Delegate<void()>());
}

void WorldMapState::Celebrate() {
    RankUpRewardsState::Open(this, RankUpKind::Region, m_playerData->saga->region, 0,
                             {this, [this] {
                                  ResumeAction(Actions::BACK);
                                  m_worldMapUI->ShowExit();
                              }});
}

void WorldMapState::Close() {
    if (std::exchange(m_isClosing, true)) return;
    SoundManager::PlayUISound("/UIButtonClose");
    const Ref<State> screen = m_parentState;
    New<UIScreenFader>(screen)->FadeOutAndIn(
        {this, [this, screen] {
             if (m_stateMachine && m_stateMachine->GetCurrentState() == this) m_stateMachine->ClearState();
             TellScreen(screen, MenuSagaState::ACTION_WORLD_MAP_LEFT);
             FlyingResourcesManager::SendKeptGains(dynamic_cast<BmState&>(*screen));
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
    for (const Ref<HideableUIElement>& board : m_boards) {
        board->HideUI(false);
        board->ShowUI(true);
    }
    m_exitButton->HideUI(false);
    if (!hasNewRegion) ShowExit();
}

/// A piece of wood at an upper corner.
static void DrawCorner(UIComponent* c) {
    static const ColorsByDirection kRim{"#6e4630", "#9f8b75", "#a57150", "#a57150",
                                        "#6e4630", "#583521", "#583521", "#583521"};
    const float side = UIManager::ScreenAverageSize();
    Engine::Material* wood = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material);
    const Rect grain{0.15f, 0, 1, c->GetActualHeight() / c->GetActualWidth()};
    UIPainter painter(c);
    const Points outline = painter.FlatTopRect(0.0225f * side, true);
    painter.Fill(outline, "#88592b", {.material = wood, .uv = grain});
    painter.Stroke(outline, kRim, 0.0045f * side, {.depth = -1.1f, .material = wood, .uv = grain});
}

/// Its boards slide in, a little too far first.
void UIWorldMap::AddFrame(UIComponent* front) {
    constexpr float kSeconds = 0.65f;
    const auto addBoard = [&](double side, double height, double out) {
        auto* board = Add<UICanvas>(front, {.width = 1.1 * ParentWidth,
                                            .height = height * ParentHeight,
                                            .align = {.y = side},
                                            .offset = {0, out, OwnHeight}});
        m_boards.emplace_back(New<HideableUIElement>(board, Vector2(0, out), OwnHeight));
        m_boards.back()->OverrideTweenProperties(TweenStyle::BackOut, kSeconds, TweenStyle::CubicIn,
                                                 kSeconds);
        return board;
    };
    for (const float corner : {0.0f, 1.0f}) {
        auto* piece = Add<UICanvas>(addBoard(1, 0.125, 0.4),
                                    {.width = 0.25 * ParentWidth, .align = {.x = corner}, .depth = -3});
        piece->SetDrawHandler(&DrawCorner);
        New<UIBackgroundShadow>(piece);
    }
    auto* top = addBoard(1, 0.1, 0.7);
    top->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterialWood::DrawHeaderWithBottomBewel});
    auto* bottom = addBoard(0, 0.1, -0.7);
    bottom->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterialWood::DrawFooterWithTopBewel});
    for (UIComponent* board : {top, bottom})
        New<UIBackgroundShadow>(board);
}

void UIWorldMap::AddExitButton(UIComponent* front, Delegate<void()> exit) {
    UIMaterial* wood = UIConfig::WoodMaterial();
    auto* button = Add<UICButton>(front,
                                  {.width = 1.2 * OwnHeight,
                                   .height = Between(0.084, 0.1215) * ScreenHeight,
                                   .margins = {0.05, 0, OwnWidth},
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
