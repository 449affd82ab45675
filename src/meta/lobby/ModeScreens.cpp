#include "meta/lobby/ModeScreens.h"

#include <algorithm>
#include <iterator>

#include "meta/camp/MenuBattleState.h"
#include "meta/events/HuntMenu.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/raids/RaidTab.h"
#include "meta/saga/MenuSagaState.h"

namespace Brindlemark {

namespace {

template <class Screen>
LobbyScreen* Make(Lobby* lobby, UIComponent* container) {
    return New<Screen>(lobby, container);
}

constexpr struct {
    GameMode mode;
    LobbyScreen* (*make)(Lobby* lobby, UIComponent* container);
} kModeScreens[] = {
    {GameMode::PVP, &Make<MenuBattleState>},     {GameMode::SAGA, &Make<MenuSagaState>},
    {GameMode::HUNT, &Make<MenuEventHuntState>}, {GameMode::SKIRMISH, &Make<MenuSkirmishState>},
    {GameMode::PVE, &Make<EventMenuSubState>},   {GameMode::GRB, &Make<GlobalRaidBossMenuSubState>},
};
static_assert(std::size(kModeScreens) == GAME_MODES);

}  // namespace

LobbyScreen* MakeModeScreen(GameMode mode, Lobby* lobby, UIComponent* container) {
    const auto row = std::ranges::find(kModeScreens, mode, [](const auto& r) { return r.mode; });
    return row->make(lobby, container);
}

}  // namespace Brindlemark
