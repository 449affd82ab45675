/*
 * Plays the game with a stored account that can't be read and with a server that refuses to store,
 * and checks what the player is told and what they keep. The fixture saves a known number of coins
 * and picks the damage by the beginning of the test's name. All of that happens before the game
 * starts. Comparing the coins afterwards tells a restored account from a new one.
 */
#include <algorithm>

#include "base/Guard.h"
#include "content/I18n.h"
#include "data/Config.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "main/Game.h"
#include "main/PreparedPlayer.h"
#include "main/TroubledServer.h"
#include "meta/lobby/MenuState.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

namespace Files = Engine::Files;

constexpr int kCoins = 123'456;

/// What the game's server has kept can't be read, or nothing more can be written.
class DamagedFiles : public PlayedScreens {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { player.resources->coins = kCoins; });
        Backend::KeptAccount();  // opening it makes a copy
        const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
        // GoOn spoils the account and leaves its copy, Begin also loses the copy, and AreExplained
        // starts with both intact. Renaming a test can therefore change its setting.
        if (test.starts_with("GoOn") || test.starts_with("Begin")) Damage();
        if (test.starts_with("Begin")) Files::Delete(Backend::ServerFolder() + "/copy-1.db");
        PlayedScreens::SetUp();
        m_player.WaitUntil([] { return Corbeline::Config::m_config != nullptr; }, "the game");
    }
    /// The player's account, with one byte too many.
    static void Damage() {
        Backend::Database(Backend::ServerFolder() + "/realm.db")
            .Run("UPDATE records SET content = content || x'00' WHERE key LIKE ?",
                 {std::string(Backend::Account::kTypeName) + "/%"});
    }
    static Data::PlayerData& Self() { return *static_cast<Game*>(Main::m_currentGame.Get())->m_playerData; }
};

INSTANTIATE_TEST_SUITE_P(Screens, DamagedFiles, kAllScreens);

TEST_P(DamagedFiles, GoOnFromTheLastCopy) {
    m_player.WaitFor("Your progress can't be opened");
    TakePicture("popup_lost_progress");
    m_player.Tap("Use the copy");
    m_player.WaitForState<MenuState>();
    // The damage came after the copy was made, so this sum can only have come from the copy.
    EXPECT_EQ(Self().resources->coins, kCoins);
}

TEST_P(DamagedFiles, BeginAnewWithoutACopy) {
    m_player.WaitFor("Your progress can't be opened");
    TakePicture("popup_lost_without_copy");
    m_player.Tap("Start over");
    m_player.WaitForState<MenuState>();
    EXPECT_LT(Self().resources->coins, kCoins);
}

TEST_P(DamagedFiles, AreExplained) {
    m_player.WaitForState<MenuState>();
    m_player.Wait(2);
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    for (const std::string trouble : {"full", "closed", "in_use", "damaged"}) {
        SCOPED_TRACE(trouble);
        // For "full" the header says STORAGE_FULL and the awaited title is the text for
        // storage_full_title.
        TroubledServer server(address,
                              {.status = 500, .headers = {{"play_error", "STORAGE_" + ToUpper(trouble)}}},
                              "/v1/player/updateStreak");
        const ScopedValue troubled(address, server.Address());
        bool isAnswered = false;
        Data::PlayerQuestDataObject::UpdateStreak({nullptr, [&isAnswered] { isAnswered = true; }}, {});
        m_player.WaitFor(I18n::Translate("storage_" + trouble + "_title"));
        TakePicture("popup_storage_" + trouble);
        // Mended before the tap, so that the repeated request gets through.
        server.MendAll();
        m_player.Tap("Retry");
        m_player.WaitUntil([&] { return isAnswered; }, "the answer");
        m_player.WaitUntilGone(I18n::Translate("storage_" + trouble + "_title"));
        WaitForAnswers();
    }
}

}  // namespace
}  // namespace Brindlemark
