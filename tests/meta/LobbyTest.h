/*
 * Gives tests a player with an inventory in a lobby, and a test server to talk to. SetUp prepares
 * the databases and the server, EnterLobby then builds the player's state, and TearDown takes it
 * apart. Answer, Refuse and AnswerGarbage change what the server says from then on, through
 * strings that it shares with the test under one mutex.
 */
#pragma once

#include "battle/units/UnitDatabase.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Player.h"
#include "meta/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/Net.h"
#include "support/GameRules.h"

namespace Brindlemark {

/// A player in the lobby, with a server that gives all requests the same answer.
class LobbyTest : public Corbeline::NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        UnitDatabase::Initialize();
        GameManager::m_ftueManager = New<FtueManager>();
        UseServer(m_server);
    }
    /// The rules have to be set by then.
    void EnterLobby(const char* player) {
        m_player = Corbeline::DataObject::FromJSON<Data::PlayerData>(player);
        m_inventory = New<PlayerInventoryData>(m_player, nullptr, ArmySlotLevelManager::Start{});
        m_lobbyGame->m_lobby = New<TestLobby>(IBmState{.m_playerData = m_player, .m_inventory = m_inventory});
        Main::m_currentGame = m_lobbyGame;
    }
    // Needs a lobby to leave, so EnterLobby must have been called in the test or in its SetUp.
    void TearDown() override {
        m_lobbyGame->m_lobby->Exit();
        m_lobbyGame->m_lobby = nullptr;
        m_lobbyGame = nullptr;
        m_inventory = nullptr;
        m_player = nullptr;
        GameManager::m_ftueManager = nullptr;
        PlayerMemory::Clear();
        UnitDatabase::Shutdown();
        NetTest::TearDown();
    }

    template <class Record>
    void Answer(const char* json) {
        const Ref<Record> record = Corbeline::DataObject::FromJSON<Record>(json);
        const std::lock_guard lock(m_mutex);
        m_answer = AsText(record->ToBSON());
    }
    void Refuse(const char* error) {
        const std::lock_guard lock(m_mutex);
        m_refusal = error;
    }
    void AnswerGarbage() {
        const std::lock_guard lock(m_mutex);
        m_answer = "garbage";
    }

    std::mutex m_mutex;
    std::string m_answer, m_refusal;
    // Declared after the mutex and the strings that its handler uses, so it is destroyed before
    // them. A refusal stays in force once set. The delay keeps requests under way for a while, so
    // a test can act before the answer.
    TestServer m_server{[this](const TestRequest& request) {
        const std::lock_guard lock(m_mutex);
        TestAnswer answer = Signed(request, m_answer);
        if (!m_refusal.empty()) answer.headers = {{"play_status", "ERROR"}, {"play_error", m_refusal}};
        answer.delay = 0.05;
        return answer;
    }};
    GameRules m_rules;
    Ref<LobbyGame> m_lobbyGame = New<LobbyGame>();
    Ref<Data::PlayerData> m_player;
    Ref<PlayerInventoryData> m_inventory;
};

}  // namespace Brindlemark
