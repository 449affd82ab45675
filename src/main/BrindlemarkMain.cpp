/*
 * Passes the engine's callbacks on to the game and owns the game's start and end. The game is made
 * when the component starts but initialised later, from an update; until then the callbacks don't
 * reach it. Most of them set the clock first, so that the game works with the current time.
 */
#include "main/BrindlemarkMain.h"

#include "base/Log.h"
#include "battle/units/DebugShapes.h"
#include "engine/Application.h"
#include "engine/Platform.h"
#include "engine/Template.h"
#include "main/Game.h"
#include "meta/startup/LoadingScreens.h"

namespace Brindlemark {

void BrindlemarkMain::OnStart() {
    Instance = this;
    Main::SetEPOCHTime();
    Main::m_currentGame = New<Game>();
}

void BrindlemarkMain::OnUpdate() {
    // The first update only counts, the second initialises with a count of 1, and the third is the
    // first to step the game.
    if (m_currentGameInitialized) {
        Main::SetEPOCHTime();
        Main::m_currentGame->Update();
        return;
    }
    // The scene is to be seen once before the start holds anything up.
    if (m_currentGameInitializeTick > 0) InitializeGame();
    ++m_currentGameInitializeTick;
}

void BrindlemarkMain::InitializeGame() {
    Main::SetEPOCHTime();
    Engine::Platform::KeepAwake();
    try {
        Main::m_currentGame->Initialize(nullptr);
    } catch (const std::exception& error) {
        LogError(std::string("The game can't start: ") + error.what());
        Engine::Quit(true);
    }
    m_currentGameInitialized = true;
}

// The update that initialises doesn't step the game, so a late update right after it comes before
// the game's first Update.
void BrindlemarkMain::OnLateUpdate() {
    if (m_currentGameInitialized) Main::m_currentGame->LateUpdate();
}

void BrindlemarkMain::OnApplicationFocus(bool focusStatus) {
    Main::SetEPOCHTime();
    if (m_currentGameInitialized) Main::m_currentGame->OnApplicationFocus(focusStatus);
}

void BrindlemarkMain::OnApplicationPause(bool pauseStatus) {
    Main::SetEPOCHTime();
    if (m_currentGameInitialized) Main::m_currentGame->OnApplicationPause(pauseStatus);
}

void BrindlemarkMain::OnHidden() {
    Main::SetEPOCHTime();
    // The cast relies on OnStart having stored a Game.
    if (m_currentGameInitialized) static_cast<Game*>(Main::m_currentGame.Get())->UpdateHidden();
}

void BrindlemarkMain::OnDestroyed() {
    // A game that was never initialised is only released, without Shutdown.
    if (m_currentGameInitialized) static_cast<Game*>(Main::m_currentGame.Get())->Shutdown();
    Main::m_currentGame = nullptr;
}

void BrindlemarkMain::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("DEBUG_DRAW", g_debugDraw);
    // The fields go into globals rather than into this component, so they outlive it.
    LogoArea& logo = UISplash::s_logoArea;
    fields.Read("horizontalAlignmentValue", logo.horizontalAlignmentValue);
    fields.Read("verticalAlignmentValue", logo.verticalAlignmentValue);
    fields.Read("logoHeight", logo.logoHeight);
    fields.Read("logoHeightToWidthRatio", logo.logoHeightToWidthRatio);
}

std::span<const Maker<Engine::Component>> MainComponents() {
    // Static, because the returned span only points at the array.
    static constexpr Maker<Engine::Component> kClasses[] = {Engine::ComponentMaker<BrindlemarkMain>()};
    return kClasses;
}

}  // namespace Brindlemark
