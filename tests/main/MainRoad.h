#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Guard.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "data/Config.h"
#include "data/Inventory.h"
#include "data/Match.h"
#include "data/Player.h"
#include "engine/Camera.h"
#include "engine/Files.h"
#include "framework/TransformS.h"
#include "main/Game.h"
#include "main/PreparedPlayer.h"
#include "main/TroubledServer.h"
#include "meta/battle/BattleState.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/gacha/GachaState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/saga/MenuSagaState.h"
#include "net/Requests.h"
#include "support/KeptAccount.h"
#include "support/PlayedGame.h"
#include "ui/core/UIComponent.h"

namespace Brindlemark {

/// From the lobby to battles and back, in either lobby.
class MainRoad : public PlayedScreens {
  protected:
    void SetUp() override {
        if (GetParam().isSecondLobby) PreparePlayer([](Data::PlayerData& player) { player.uiState = "new"; });
        PlayedScreens::SetUp();
    }
    /// The screen between battles is there, whichever the lobby begins with.
    LobbyBaseState* WaitForHome() {
        m_player.WaitForState<LobbyBaseState>();
        m_player.WaitUntil([] { return Lobby() && Lobby()->Overlay(); }, "the screen between battles");
        return Lobby();
    }
    /// Where players choose an event: on the map, or on its tab.
    void GoToEvents() {
        WaitForHome();
        const UIComponent* map = Lobby()->Find(LobbyControl::Modes);
        if (!map) map = Lobby()->Find(LobbyControl::Exit);
        map ? m_player.Tap(map) : m_player.Tap("Event tab");
        m_player.WaitFor("Event skirmish");
    }
    void GoToSaga() {
        WaitForHome();
        if (Lobby()->Find(LobbyControl::Modes)) {
            GoToEvents();
            m_player.Tap("Event saga");
        } else {
            m_player.Tap("Saga tab");
        }
        m_player.WaitForState<MenuSagaState>();
    }
    /// From a list to a place, sideways first, so that the list doesn't scroll.
    void Carry(const Player::Thing& from, const Player::Thing& to, const char* picture = nullptr) {
        const Vector2 start = PixelOf(m_player.WaitFor(from)),
                      end = PixelOf(m_player.WaitFor(to)) - Vector2(0, 45);
        Engine::Input::FingerDown(0, start);
        Step(2);
        for (int i = 1; i <= 20; ++i) {
            const float share = static_cast<float>(i) / 20;
            Engine::Input::FingerMove(0,
                                      {glm::mix(start.x, end.x, share),
                                       i < 12 ? start.y : glm::mix(start.y, end.y, (share - 0.55f) / 0.45f)});
            Step();
            if (i == 16 && picture) TakePictureNow(picture);
        }
        Step(5);
        Engine::Input::FingerUp(0, end);
        m_player.Wait(0.7);
    }
    /// Where ranked battles begin.
    void GoToCamp() {
        WaitForHome();
        if (!TheGame().GetActiveStateOfType<MenuBattleState>()) {
            if (GetParam().isSecondLobby) {
                GoToStart();
                m_player.Tap(Lobby()->Find(LobbyControl::Fight));
            } else {
                m_player.Tap("menu_tab_pvp tab");
            }
        }
        m_player.WaitForState<MenuBattleState>();
        m_player.WaitFor("SCROLL CANVAS");
    }
    /// Where the lobby begins, with the ways to all else.
    void GoToStart() {
        WaitForHome();
        if (!GetParam().isSecondLobby) return;
        if (const UIComponent* home = Lobby()->Find(LobbyControl::Home))
            m_player.Tap(home);
        else if (!Lobby()->Find(LobbyControl::Fight))
            m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return Lobby()->Find(LobbyControl::Fight); }, "the home screen");
    }

    /// What battles change: rating, rank, gold, what is left of the day's gold, season points, victories and
    /// defeats.
    using Account = std::vector<int>;

    BattleState* BeginBattle() {
        GoToCamp();
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
        return m_player.WaitForState<BattleState>();
    }
    void WaitFor(const BattleState* battle, BattleSubState state) {
        m_player.WaitUntil([&] { return battle->m_subState >= state; }, "the battle");
    }
    template <class Tell>
    static void ForEachEnemy(Tell tell) {
        ForEachUnit(true, tell);
    }
    template <class Tell>
    static void ForEachUnit(bool isEnemy, Tell tell) {
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (Unit* unit : units)
            if (unit->m_enemy == isEnemy && !unit->m_dead) tell(unit);
    }
    /// Whatever the armies are worth.
    static void DefeatOpponent() { DefeatArmy(true); }
    static void DefeatOwnArmy() { DefeatArmy(false); }
    static void DefeatArmy(bool isEnemy) {
        std::vector<Ref<Unit>> units;
        ForEachUnit(isEnemy, [&](Unit* unit) { units.emplace_back(unit); });
        for (const Ref<Unit>& unit : units)
            unit->Die(nullptr, DamageType::Undefined, false, false, false);
    }
    /// Tells the server of a victory in a ranked battle that the game never shows.
    void WinUnfought() {
        bool hasWon = false;
        const auto win = [&](HttpC* c) {
            const Ref<Data::MatchStartDataObject> found = Corbeline::AnswerOf<Data::MatchStartDataObject>(c);
            found->match->SetResult(Data::MatchDataObject::Result::Won);
            found->SendToServer({&TheGame(), [&](HttpC*) { hasWon = true; }});
        };
        New<Data::MatchStartDataObject>()->GetRankedMatchmaking({&TheGame(), win}, false);
        m_player.WaitUntil([&] { return hasWon; }, "a victory");
    }
    Ref<Data::MatchResponseDataObject> WaitForResult(const BattleState* battle) {
        WaitFor(battle, BattleSubState::RESULTS);
        m_player.WaitUntil([&] { return battle->m_matchResultData; }, "the server's answer");
        return battle->m_matchResultData;
    }
    void ComeHome() {
        const auto isHome = [this] {
            LookAtRewards();
            m_player.Wait(0.5);
            return m_player.Sees("SCROLL CANVAS");
        };
        m_player.WaitUntil(isHome, "the lobby");
        m_player.Wait(3);  // the camp rolls home
    }
    /// Into a new lobby, with what the server knows.
    void StartAnew() {
        const Ref<State> before = TheGame().m_stateMachine->GetCurrentState();
        TheGame().Login(true);
        m_player.WaitUntil([&] { return before->IsRetired(); }, "the new start");
        WaitForHome();
        m_player.Wait(2);
    }
    /// The server does what it is asked at the path, but the game starts anew without having heard of it.
    void LoseAnswer(const std::string& path, const std::function<void()>& ask) {
        {
            std::string& address = Corbeline::Config::m_config->SERVER_BASE;
            TroubledServer server(address, {.status = 0}, path);
            const ScopedValue troubled(address, server.Address());
            ask();
            m_player.WaitFor("Retry");
            HttpS::ClearAllRequests();
        }
        StartAnew();
    }
    /// Answers what it has brought.
    Ref<Data::MatchResponseDataObject> LookAtResult(const BattleState* battle) {
        const Ref<Data::MatchResponseDataObject> result = WaitForResult(battle);
        ComeHome();
        return result;
    }

    /// To its end, after the tap that has begun it.
    void WatchAd() {
        m_player.Wait(5.5);
        m_player.Tap("Close");
    }
    /// Opens what was won, and goes on until all of it was seen.
    void OpenChests() {
        const auto isOver = [this] {
            if (m_player.CanTouch("Reward screen")) m_player.Tap("Reward screen");
            m_player.Wait(0.5);
            return !Main::m_currentGame->GetActiveStateOfType<GachaState>();
        };
        m_player.WaitUntil(isOver, "the end of the rewards");
    }

    /// On the board of the clan's chat. Where one may ask for mythic ones, it opens at these, far below.
    void AskForFragments(const std::string& group) {
        const Vector2 middle(m_screenWidth / 2, m_screenHeight / 2);
        m_player.WaitFor(group);
        m_player.Wait(1);
        for (int drags = 0; !m_player.CanTouch(group) && drags < 10; ++drags)
            m_player.DragAt(middle, {0, -0.3f});
        m_player.Tap(group);
        m_player.Tap("Ask");
    }

    static Game& TheGame() { return *static_cast<Game*>(Main::m_currentGame.Get()); }
    static Data::PlayerData& Self() { return *TheGame().m_playerData; }
    static LobbyBaseState* Lobby() { return TheGame().GetActiveStateOfType<LobbyBaseState>(); }
    /// The player as the server knows them.
    static Ref<Data::PlayerData> Stored() { return Backend::ReadAccount()->player; }
    /// A component's middle, as its own camera shows it.
    static Vector2 PixelOf(const UIComponent* component) {
        return Vector2(component->m_camera->WorldToScreen(component->m_TC->transform->Position()));
    }
    static Account AccountOf(const Data::PlayerData& player) {
        return {player.mmr,  player.rank,  player.resources->coins, player.goldPoolLeft, player.rankPoints,
                player.wins, player.losses};
    }
    static Account AccountInBackend() { return AccountOf(*Stored()); }
};

}  // namespace Brindlemark
