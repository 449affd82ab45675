#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <string>
#include <thread>
#include <vector>

#include "backend/server/LocalServer.h"
#include "base/Log.h"
#include "base/Object.h"
#include "content/I18n.h"
#include "engine/Audio.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/WebRequest.h"
#include "framework/HttpS.h"
#include "main/Program.h"
#include "meta/battle/ModeBattles.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/WhatWaits.h"
#include "meta/player/ShopDataManager.h"
#include "support/Assets.h"
#include "support/Installation.h"
#include "support/Player.h"

/// The whole game with its server, as ./play starts it for the first time, for a player who touches it:
///
///     TEST_F(Chests, OpenWithATap) {
///         m_player.Tap("Chest");
///
/// A fixture's constructor may set another screen.
class PlayedGame : public testing::Test {
  protected:
    void SetUp() override {
        SetLogSink(&FailWithErrors);
        s_endsServer = false;
        ASSERT_TRUE(Engine::Graphics::OpenOffScreen(m_screenWidth, m_screenHeight));
        // The longest screens are those of phones, which have a notch.
        const bool isPhone = m_screenWidth > 2 * m_screenHeight;
        Engine::Platform::Info().SetScreen(m_screenWidth, m_screenHeight, isPhone ? m_screenWidth / 18 : 0);
        Engine::Graphics::isWatched = m_isWatched;
        Engine::Time::Reset();
        Main::ResetClock();
        // These would take touches that mean something else, or lead away.
        Brindlemark::ModeBattles::s_listensToServer = false;
        Brindlemark::WhatWaits::s_tellsSeasonsEnd = false;
        Brindlemark::WhatWaits::s_offersPass = false;
        Brindlemark::ShopDataManager::s_showsFirstRow = false;
        // Names pass through Translate(), too.
        I18n::s_onMissing = {nullptr, [this](const std::string& key) {
                                 const bool isName = key.find('_') == key.npos || key.find(' ') != key.npos;
                                 if (!isName && std::ranges::count(m_keysWithoutText, key) == 0)
                                     m_keysWithoutText.push_back(key);
                             }};
        m_program.OnStart();
    }

    void TearDown() override {
        m_program.OnQuit();
        Engine::Scene::Reset();
        Engine::Audio::Close();
        Engine::Input::Reset();
        FreeUnusedAssets();
        SetLogSink(nullptr);
        I18n::s_onMissing = nullptr;
        Backend::LocalServer::s_hoursAhead = 0;
    }

    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            GiveServerTime();
            Engine::StepFrame(&m_program);
            if (!m_keysWithoutText.empty() && ++m_frames % 30 == 0) LookForKeys();
        }
    }
    /// A text that lacks in all languages is read as its key.
    void LookForKeys() {
        for (const std::string& text : m_player.Texts())
            std::erase_if(m_keysWithoutText, [&text](const std::string& key) {
                const bool isRead = text.find(key) != text.npos;
                if (isRead) ADD_FAILURE() << "The player reads " << key;
                return isRead;
            });
    }
    /// As when the window is hidden and shown again.
    void LeaveForAWhile() {
        m_program.OnPauseChanged(true);
        m_program.OnPauseChanged(false);
        m_player.Wait(2);
    }
    /// Goes on where the game shows rewards: those of a battle, and what a new rank has brought. Answers
    /// whether it does.
    bool LookAtRewards() {
        const bool areThere = m_player.Sees("Reward screen") || m_player.Sees("Rating path");
        if (areThere) m_player.Press(Engine::Key::Escape);
        return areThere;
    }
    /// Before a server that a test has put in the real one's place goes, for example.
    void WaitForAnswers() {
        m_player.WaitUntil([] { return HttpS::LiveComponents().empty(); }, "the server's answers");
    }

    /// Until the game starts it again.
    static void EndServer() {
        const std::string id = std::to_string(getpid());
        pid_t server = 0;
        std::ifstream("/proc/" + id + "/task/" + id + "/children") >> server;
        ASSERT_GT(server, 0);
        s_endsServer = true;
        kill(server, SIGKILL);
        const auto hasEnded = [server] {
            std::string name, state;
            std::ifstream("/proc/" + std::to_string(server) + "/stat") >> name >> name >> state;
            return state == "Z" || state.empty();
        };
        while (!hasEnded())
            usleep(1000);
    }

    /// Frames run faster here than on a screen. So that no time limit ends because the machine is busy, those
    /// that wait for an answer take a while.
    static void GiveServerTime() {
        constexpr std::chrono::milliseconds kLongest(8);
        const auto start = std::chrono::steady_clock::now();
        while (IsWaitingForServer() && std::chrono::steady_clock::now() - start < kLongest)
            std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    /// Not while requests wait for the player, who has yet to press "Retry".
    static bool IsWaitingForServer() {
        return std::ranges::any_of(HttpS::LiveComponents(), [](const HttpC* c) {
            return c->fired && c->request && !c->request->IsDone();
        });
    }

    /// A step of the game that fails ends there, and mostly nobody sees it. Nor does anybody see that the
    /// server has crashed: the game starts it again.
    static void FailWithErrors(LogLevel level, std::string_view text) {
        const bool isCrash = !s_endsServer && text.find("local server has ended") != text.npos;
        if (level == LogLevel::Error || isCrash) ADD_FAILURE() << "The game has logged an error: " << text;
        std::cerr << text << "\n";
    }

    static inline bool s_endsServer = false;

    const Installation m_installation;
    int m_screenWidth = 1600, m_screenHeight = 900;
    /// Most tests draw a few frames at most, so the game needn't get ready for all of them.
    bool m_isWatched = std::getenv("VARNHOLD_WATCHED") != nullptr;
    std::vector<std::string> m_keysWithoutText;
    int m_frames = 0;
    Brindlemark::Program m_program;
    Player m_player{[this] { Step(); }};
};

/// In which surroundings a test is played.
struct PlayedOn {
    int width, height;
    /// The lobby that begins with a home screen.
    bool isSecondLobby = false;
};

/// The same on a wide screen, on a tablet's and on a phone's, for what has to look right on all of them:
///
///     class Chests : public PlayedScreens {};
///     INSTANTIATE_TEST_SUITE_P(Screens, Chests, kWideAndTablet);
///     TEST_P(Chests, OpenWithATap) {
class PlayedScreens : public PlayedGame, public testing::WithParamInterface<PlayedOn> {
  protected:
    PlayedScreens() {
        m_screenWidth = GetParam().width;
        m_screenHeight = GetParam().height;
    }

    /// Of a screen that has had the time to come in. Those of tablets are called NAME_tablet, of phones
    /// NAME_phone, and those of the second lobby NAME_second. Popups, whose pictures are called "popup_...",
    /// have to be readable, too.
    void TakePicture(const std::string& name) {
        m_player.Wait(1);
        TakePictureNow(name);
        if (name.starts_with("popup_")) m_player.ExpectReadableTexts();
    }
    void TakePictureNow(const std::string& name) {
        const float ratio = static_cast<float>(m_screenWidth) / static_cast<float>(m_screenHeight);
        m_player.TakePicture(name + (GetParam().isSecondLobby ? "_second" : "") +
                             (ratio < 1.5f ? "_tablet"
                              : ratio > 2  ? "_phone"
                                           : ""));
    }
};

/// For what doesn't depend on the screen.
inline const auto kWide = testing::Values(PlayedOn{1600, 900});
inline const auto kWideAndTablet = testing::Values(PlayedOn{1600, 900}, PlayedOn{1200, 900});
inline const auto kAllScreens =
    testing::Values(PlayedOn{1600, 900}, PlayedOn{1200, 900}, PlayedOn{1900, 900});
/// For what players do in both lobbies: a MainRoad.
inline const auto kAllScreensAndLobbies =
    testing::Values(PlayedOn{1600, 900}, PlayedOn{1200, 900}, PlayedOn{1900, 900}, PlayedOn{1600, 900, true});
inline const auto kBothLobbies = testing::Values(PlayedOn{1600, 900}, PlayedOn{1600, 900, true});
