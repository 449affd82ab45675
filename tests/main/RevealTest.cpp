/*
 * Opens chests on the real screens and checks what the player sees, what is told back and what is
 * paid. Reveals makes chests by hand and shows them over the battle tab, so no server decides what
 * they hold. Claims asks the shop for the daily chest instead, and its callbacks leave words in
 * one shared record whose order the tests compare. TroubledClaims puts a faulty server between the
 * game and the shop's address before it claims. Payment is judged at the end, by comparing the
 * game's account with the backend's once the answers are in.
 */
#include "base/Guard.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Artifacts.h"
#include "data/Config.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Shop.h"
#include "framework/TextMeshS.h"
#include "main/MainRoad.h"
#include "main/TroubledServer.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/ShopDataManager.h"
#include "meta/widgets/Awaited.h"
#include "ui/widgets/UITextbox.h"

namespace Brindlemark {
namespace {

class Reveals : public MainRoad {
  protected:
    // The menu state alone is not enough: a chest is shown only after the canvas can be found and
    // has had a second to settle.
    void SetUp() override {
        MainRoad::SetUp();
        m_player.WaitForState<MenuState>();
        m_player.WaitFor("SCROLL CANVAS");
        m_player.Wait(1);
    }
    // Waits for the tab each time, so a call also holds the test until the lobby is back.
    BmState* Tab() { return m_player.WaitForState<MenuBattleState>(); }
    // An initializer list gives only constant access to its items, so each is copied into an
    // object of its own. The conversions begin empty, and a test that wants some adds them to
    // m_conversionInfo afterwards.
    static Ref<GachaRewardData> Chest(const char* chest, std::initializer_list<GenericItemData> items) {
        GachaRewardData::Items held;
        for (const GenericItemData& item : items)
            held.emplace_back(New<GenericItemData>(item));
        return New<GachaRewardData>(std::move(held), GachaRewardData::Conversions(), chest, 3,
                                    "gacha_rank_icon");
    }
};

// Only tests named after Reveals run here. Derived fixtures need a line of their own, even though
// they inherit the set-up.
INSTANTIATE_TEST_SUITE_P(Screens, Reveals, kAllScreens);

TEST_P(Reveals, ShowOneThingAfterAnother) {
    // Eighteen items of many kinds, with 1234567 twice to show how a long number fits.
    const Ref<GachaRewardData> chest = Chest("GoldenChest", {{"resource", "coins", 0, 450},
                                                             {"resource", "eternite", 0, 1},
                                                             {"resource", "energyRations", 0, 3},
                                                             {"fragment", "SpearmanGroup", 0, 15},
                                                             {"fragment", "KnightGroup", 0, 8},
                                                             {"fragment", "GiantGroup", 0, 3},
                                                             {"tome", "lastStand", 0, 2},
                                                             {"tome", "sharpBlades", 0, 1234567},
                                                             {"elixir", "elixir_power", 0, 2},
                                                             {"elixir", "autoHealthBoostElixir", 0, 1},
                                                             {"artifact", "voidEye", 0, 1},
                                                             {"rune", "emberRune1", 0, 1},
                                                             {"skin", "berserker", 0, 1},
                                                             {"portrait", "profileWitch", 0, 1},
                                                             {"banner", "iron-banner", 0, 1},
                                                             {"title", "slayer", 0, 1},
                                                             {"brindlemark", "field_snow", 0, 1},
                                                             {"resource", "gems", 0, 1234567}});
    // A skin that became 300 coins. It goes among the conversions and not among the items, so the
    // reveal meets both sorts.
    const auto own = New<ItemConversionInfo>();
    own->item = "knight";
    own->itemType = "skin";
    own->convertedAmount = 300;
    own->currency = "coins";
    chest->m_conversionInfo.emplace_back(own);
    bool isDone = false;
    // Two chests in one call: the callback sets isDone, which ends the tapping below.
    GachaState::Show(Tab(), {chest, Chest("GemPouch", {{"resource", "gems", 0, 20}})},
                     {nullptr, [&isDone] { isDone = true; }});
    m_player.Wait(1);
    TakePictureNow("reveal_00_chest");
    // Counting from 10 keeps two digits in the names of the pictures, so they sort in the order of
    // the taps. The bound ends the loop after 30 taps if isDone stays false.
    for (int card = 10; !isDone && card < 40; ++card) {
        const std::string step = std::to_string(card);
        m_player.Tap("Reward screen");
        m_player.Wait(0.5);
        // Half a second after the tap things still move, and one width is enough to show that. The
        // second picture, three seconds after the tap, is taken on each screen.
        if (m_screenWidth == 1600) TakePictureNow("reveal_" + step + "_a");
        m_player.Wait(2.5);
        TakePictureNow("reveal_" + step + "_b");
    }
}

/// Lessons say it, beside the badge with the chest's rank.
TEST_P(Reveals, SayInEachLanguageHowToOpenAChest) {
    const ScopedValue teaching(GameManager::m_ftueManager->m_isTeaching, true);
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        SCOPED_TRACE(locale);
        // Comes before Show and Translate, so that the chest's text and the text looked for are in
        // the same language.
        Corbeline::LanguageManager::SetLocale(locale);
        GachaState::Show(Tab(), {Chest("GoldenChest", {{"resource", "coins", 0, 450}})});
        const auto* text = dynamic_cast<const UITextBase*>(m_player.WaitFor(I18n::Translate("tap_to_open")));
        m_player.Wait(1.5);
        TakePictureNow(std::string("reveal_tap_to_open_") + locale);
        const UIComponent* badge = m_player.WaitFor("Chest's rank");
        // Two boxes are apart if, on one axis, their centres are further from each other than half
        // their sizes together. A text of 300 by 60 and a badge of 80 by 80 give halves of 190 and
        // 70. With centres 20 and 100 apart that leaves -170 and 30. The text itself is measured,
        // not the widget around it.
        const Vector2 sizes =
            TextMeshS::GetTextSize(text->m_tmc) + Vector2(badge->m_actualWidth, badge->m_actualHeight);
        const Vector2 apart = glm::abs(PixelOf(text) - PixelOf(badge)) - sizes / 2.0f;
        // A gap on one axis will do, so the larger value counts: 30 in that example. Edges that
        // just touch give 0 and fail.
        EXPECT_GT(std::max(apart.x, apart.y), 0);
        // Leaves no chest open for the next language.
        OpenChests();
    }
}

TEST_P(Reveals, MayBeginALesson) {
    FtueManager& lessons = *GameManager::m_ftueManager;
    // A copy of the player's finished steps without equipArtifact, so that this lesson alone is
    // taken out and the account's own list stays as it is.
    const Ref<Data::PlayerData> knows = New<Data::PlayerData>();
    knows->ftueList = Self().ftueList;
    std::erase(knows->ftueList, static_cast<int>(FtueSteps::equipArtifact));
    // Cleared before the shorter list is handed over, so that the step taken out does not linger
    // from earlier progress.
    lessons.ClearProgress();
    lessons.UpdateFinishedFtueStepList(knows);
    Self().rank = 5;
    // The chest below is only shown and pays nothing, so the artifact has to be put into the
    // account by hand.
    Self().resources->artifacts = {New<Artifacts::ArtifactInventoryItem>()};
    Self().resources->artifacts.front()->artifactId = "warHorn";
    GachaState::Show(Tab(), {Chest("GoldenChest", {{"artifact", "warHorn", 0, 1}})});
    OpenChests();
    EXPECT_TRUE(lessons.NextFtueStepIsThis(FtueSteps::equipArtifact));
}

/// The day's free chest, claimed behind the back of the shop's own screen.
class Claims : public Reveals {
  protected:
    void SetUp() override {
        Reveals::SetUp();
        // Claim reads the current shop data without a check, so the data must have come before any
        // test begins.
        m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
        m_player.WaitForState<MenuBattleState>();
    }
    // Returns at once, and the answer comes later through one of the callbacks. They hold the
    // record by Ref, so it lives as long as they do, even beyond the fixture.
    void Claim() {
        const Ref<Seen> seen = m_seen;
        ShopDataManager::CurrentShopData()->OpenDailyWagon(
            "dailyWoodenChest",
            ClaimReveal(Tab(), {.taken = {seen, [seen](HttpC*) { seen->Add("taken"); }},
                                .then = {seen, [seen] { seen->Add("seen"); }},
                                .refused = {seen, [seen](const Any&) { seen->Add("refused"); }}}));
    }
    /// The server has paid, and the game knows of it.
    void ExpectPaidOnce(int coinsBefore) {
        // Requests still under way could leave the two accounts apart for a moment, so they are
        // awaited before the comparison.
        WaitForAnswers();
        m_player.Wait(2);
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
        EXPECT_GT(Self().resources->coins, coinsBefore);
        // The counter on the screen keeps its own value, which can trail behind the real one.
        // After the two seconds above, both must have arrived at the account's coins.
        const ObservableValue& shown = *Tab()->m_inventory->m_coins;
        EXPECT_EQ(shown.GetCurrentValue(), Self().resources->coins);
        EXPECT_EQ(static_cast<int>(shown.GetUIValue()), Self().resources->coins);
    }

    struct Seen : Object {
        // Each word is appended, so order and repetition both show: a callback that came twice
        // would leave "taken;taken;".
        void Add(const char* what) { m_text += std::string(what) + ";"; }
        std::string m_text;
    };
    Ref<Seen> m_seen = New<Seen>();
};
INSTANTIATE_TEST_SUITE_P(WideScreen, Claims, kWide);

/// Each starts the game anew, since the chest is there once a day.
class TroubledClaims : public Claims {
  protected:
    // The button is the one the game must offer after the trouble, or null if it should get
    // through without asking.
    void ClaimDespite(const TestAnswer& trouble, const char* button) {
        const int coins = Self().resources->coins;
        std::string& address = Corbeline::Config::m_config->SERVER_BASE;
        TroubledServer server(address, trouble, "/v1/shop/openDailyGacha");
        // Declared after the server whose address it takes, and so destroyed before it.
        const ScopedValue troubled(address, server.Address());
        Claim();
        if (button) {
            m_player.WaitFor(button);
            // Escape must not wave the question away: the same button is tapped below, and until
            // then no callback may have run.
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.5);
            TakePictureNow("claim_failure");
            EXPECT_EQ(m_seen->m_text, "");
            // Before the tap, so that the second attempt meets a server that answers.
            server.MendAll();
            m_player.Tap(button);
        }
        // Waits for the first word only, since "seen" is told after the chest has been opened.
        m_player.WaitUntil([this] { return !m_seen->m_text.empty(); }, "the answer");
        OpenChests();
        EXPECT_EQ(m_seen->m_text, "taken;seen;");
        ExpectPaidOnce(coins);
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, TroubledClaims, kWide);

TEST_P(TroubledClaims, ComeOnceWhenTheServerIsAway) {
    ClaimDespite({.status = 0}, "Retry");
}
TEST_P(TroubledClaims, ComeOnceWhenTheAnswerIsLate) {
    // A late answer is still an answer, so no button is expected and the claim just goes on.
    ClaimDespite({.delay = 1.5}, nullptr);
}
TEST_P(TroubledClaims, ComeOnceWhenTheAnswerIsNotTheServers) {
    ClaimDespite({.body = "garbage", .headers = {{"play_status", "OK"}, {"play_hash", "wrong"}}}, "Retry");
}
TEST_P(TroubledClaims, ComeOnceWhenTheAnswerIsGarbage) {
    ClaimDespite({.body = "garbage", .headers = {{"play_status", "OK"}, {"play_hash", ""}}}, "Retry");
}

TEST_P(Claims, CanBeRefused) {
    const int coins = Self().resources->coins;
    Claim();
    OpenChests();
    ExpectPaidOnce(coins);
    const int paid = Self().resources->coins;
    // Forgets the words of the first claim, so that the comparison below tells of the second one
    // only.
    m_seen->m_text.clear();
    Claim();
    m_player.Tap("OK");
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<GachaState>(); }, "the lobby");
    EXPECT_EQ(m_seen->m_text, "refused;");
    EXPECT_EQ(Self().resources->coins, paid);
    m_player.Wait(0.5);
    // Nothing of the refused reveal may remain over the lobby and catch the touches.
    EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
}

TEST_P(Claims, AreThereAfterANewStartThatLostTheAnswer) {
    const int coins = Self().resources->coins;
    LoseAnswer("/v1/shop/openDailyGacha", [this] { Claim(); });
    // No chest is opened here: the coins must be in the account and on the counter without it.
    ExpectPaidOnce(coins);
    EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
}

TEST_P(Claims, AndAllElseCanBeAskedBehindAShield) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.status = 0}, "/v1/shop/openDailyGacha");
    const ScopedValue troubled(address, server.Address());
    const Ref<Seen> seen = m_seen;
    ShopDataManager::CurrentShopData()->OpenDailyWagon(
        "dailyWoodenChest", Awaited(Tab(), {seen, [seen](HttpC*) { seen->Add("then"); }}));
    // Asked right after the call with no wait between, so the shield must be up before the answer,
    // or a second tap could slip through.
    EXPECT_FALSE(m_player.CanTouch("SCROLL CANVAS"));
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.3);
    EXPECT_FALSE(m_player.Sees("Leave the game?"));
    m_player.WaitFor("Retry");
    server.MendAll();
    m_player.Tap("Retry");
    m_player.WaitUntil([&] { return !seen->m_text.empty(); }, "the answer");
    m_player.WaitUntilGone("Shield");
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
    // Lets the last requests finish while the server of this test still stands.
    WaitForAnswers();
}

}  // namespace
}  // namespace Brindlemark
