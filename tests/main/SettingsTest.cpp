/*
 * Drives the settings by taps and keys, over the lobby and once over a fight, and checks sound,
 * language, web pages, ways to close, and the player's name. The base fixture waits for the lobby
 * and opens the settings, so most tests begin with them open. The name tests add typing to it, and
 * those for the first name replace the set-up with an account that has yet to accept the terms.
 * Language and address opener outlive a test, so the tests that change them put them back at their
 * end.
 */
#include "base/Guard.h"
#include "battle/modes/BattleFight.h"
#include "common/FtueManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "content/Pages.h"
#include "data/Config.h"
#include "data/Player.h"
#include "engine/Particles.h"
#include "engine/Platform.h"
#include "engine/RichText.h"
#include "framework/SoundS.h"
#include "framework/TransformS.h"
#include "main/Game.h"
#include "main/PreparedPlayer.h"
#include "main/TroubledServer.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/field/BackgroundManager.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/settings/NameChange.h"
#include "meta/settings/SettingsState.h"
#include "meta/shop/MenuShopState.h"
#include "support/KeptAccount.h"
#include "support/PlayedGame.h"
#include "ui/core/UIComponent.h"

namespace Brindlemark {
namespace {

/// The settings over the lobby.
class SettingsTest : public PlayedScreens {
  protected:
    void SetUp() override {
        PlayedScreens::SetUp();
        m_player.WaitForState<LobbyBaseState>();
        m_player.Wait(1);
        OpenSettings();
    }
    void OpenSettings() {
        m_player.Tap("ACTION_SETTINGS");
        // The title is translated before the search, so this also works after a change to Russian.
        m_player.WaitFor(I18n::Translate("Settings"));
    }
    static void Open(State* parent, State* screen) {
        // The new machine is not stored here: the next line relies on its constructor to enter it
        // as the parent's m_subStateMachine.
        if (!parent->m_subStateMachine) New<StateMachine>(parent);
        parent->m_subStateMachine->ChangeStateImmediately(screen);
    }
    static bool AreOpen() { return Main::m_currentGame->GetActiveStateOfType<SettingsState>(); }
    static bool IsGamePaused() { return static_cast<Game*>(Main::m_currentGame.Get())->paused; }
    /// Leaves and mist over the battlefields.
    static long CountMovingEffects() {
        // The lobby is used without a null check, so call this only while a LobbyBaseState is
        // active. What is counted are the playing particle systems below the left slide.
        const auto* lobby = Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>();
        const Engine::SceneObject* fields = lobby->m_backgroundManager->m_leftSlideTC->transform;
        return std::ranges::count_if(fields->FindAll<Engine::ParticleSystem>(),
                                     &Engine::ParticleSystem::IsPlaying);
    }
    void TapBesidePopup() {
        // The popup gets a second to appear before the tap near the screen's corner, which is
        // meant to miss it.
        m_player.Wait(1);
        m_player.TapAt({20, 20});
        Step();
    }
};

// An empty class gives these tests a suite of their own. They run on kWideAndTablet, while the
// name tests choose other screens on the same base.
class SettingsScreen : public SettingsTest {};
INSTANTIATE_TEST_SUITE_P(Screens, SettingsScreen, kWideAndTablet);

TEST_P(SettingsScreen, SwitchMusicAndSounds) {
    TakePicture("settings");
    // A switch is named after what the next tap does, but its text tells how things are now. After
    // a tap on ACTION_MUSIC_OFF it is found as ACTION_MUSIC_ON and reads "Off".
    m_player.Tap(SettingsState::ACTION_MUSIC_OFF);
    EXPECT_EQ(m_player.TextOf(SettingsState::ACTION_MUSIC_ON), "Off");
    EXPECT_TRUE(Settings::muteMusic);
    // Music and sounds are muted apart: m_canPlaySounds follows the sound switch and stays true
    // here.
    EXPECT_TRUE(SoundS::m_canPlaySounds);
    m_player.Tap(SettingsState::ACTION_SFX_OFF);
    EXPECT_EQ(m_player.TextOf(SettingsState::ACTION_SFX_ON), "Off");
    EXPECT_TRUE(Settings::muteSound);
    EXPECT_FALSE(SoundS::m_canPlaySounds);
    TakePicture("settings_silent");

    m_player.Tap(SettingsState::ACTION_SFX_ON);
    EXPECT_EQ(m_player.TextOf(SettingsState::ACTION_SFX_OFF), "On");
    EXPECT_FALSE(Settings::muteSound);
    EXPECT_TRUE(SoundS::m_canPlaySounds);
    m_player.Tap(SettingsState::ACTION_MUSIC_ON);
    EXPECT_EQ(m_player.TextOf(SettingsState::ACTION_MUSIC_OFF), "On");
    EXPECT_FALSE(Settings::muteMusic);
}

/// What plays or waits to.
static int CountSounds() {
    const auto objects = LiveObjects();
    // The list pairs a class name with a count. Without an entry for SoundInstance the count is 0.
    const auto sounds = std::ranges::find(objects, "SoundInstance", &std::pair<std::string, int>::first);
    return sounds == objects.end() ? 0 : sounds->second;
}

TEST_P(SettingsScreen, AreHeardUnderTheFinger) {
    constexpr const char* kBack = "Back";
    // "Change account" and "Change name" lead away from the buttons of the settings, so "Back"
    // follows both.
    for (const char* button :
         {"Support", "Privacy", "ACTION_OPEN_YOUTUBE", "Change account", kBack, "Change name", kBack}) {
        int before;
        do {  // earlier ones may begin late, and one that ended now would hide the new one
            // Two counts, 2 seconds apart, must agree. A 1 followed by 0 goes round again; 0 and 0
            // ends the loop, and one new sound then passes as 1 > 0.
            before = CountSounds();
            m_player.Wait(2);
        } while (CountSounds() != before);
        // This compares pointers, not letters. It works because the list holds kBack itself; a
        // "Back" written out there might not be recognised.
        button == kBack ? m_player.Press(Engine::Key::Escape) : m_player.Tap(button);
        EXPECT_GT(CountSounds(), before) << button;
    }
}

TEST_P(SettingsScreen, ChangeTheLanguage) {
    m_player.Tap("English");
    m_player.WaitFor("Language");
    TakePicture("settings_languages");
    // Choosing the current language must not start the game anew, which would close the settings.
    m_player.Tap("English");  // is spoken already
    m_player.Wait(0.5);
    EXPECT_TRUE(AreOpen());

    m_player.Tap("Русский");
    m_player.WaitUntil([] { return !AreOpen(); }, "a new start");
    m_player.WaitForState<LobbyBaseState>();
    OpenSettings();
    m_player.WaitFor("Музыка");
    TakePicture("settings_russian");
    m_player.Tap("Русский");
    m_player.Tap("English");
    m_player.WaitUntil([] { return !AreOpen(); }, "a new start");
    m_player.WaitForState<LobbyBaseState>();
    // The English texts serve as keys, so a key that comes back unchanged shows that English is in
    // use again.
    EXPECT_EQ(I18n::Translate("Music"), "Music");
}

// The place of the button is taken once and tapped eight times within about 1.6 seconds, while the
// list opens under the finger. The later taps may land on an entry there, and must neither choose
// it nor close the list.
TEST_P(SettingsScreen, KeepTheLanguageOfWhoOpensTheListInHaste) {
    const UIComponent* button = m_player.WaitFor("English");
    const Vector2 place(button->m_camera->WorldToScreen(button->m_TC->transform->Position()));
    for (int tap = 0; tap < 8; ++tap) {
        m_player.TapAt(place);
        m_player.Wait(0.2);
    }
    EXPECT_TRUE(m_player.Sees("Русский"));
    EXPECT_EQ(Corbeline::LanguageManager::CurrentlyUsedLocale(), "en-US");
}

TEST_P(SettingsScreen, OpenPagesOfTheWeb) {
    // Static, so that the opener can write to it without capturing anything.
    static std::string opened;
    Engine::Platform::SetAddressOpener([](const std::string& address) {
        opened = address;
        return true;
    });
    for (const auto& [button, address] : {std::pair{"Support", "support_url"},
                                          {"Terms of Service", "terms_of_service_url"},
                                          {"Privacy", "privacy_policy_url"}}) {
        m_player.Tap(button);
        // The opener's address is compared with the one PageAddress gives for the key, so a button
        // that opens another page runs into the wait's end.
        m_player.WaitUntil([&] { return opened == Corbeline::PageAddress(address); }, address);
        EXPECT_TRUE(opened.starts_with("http://127.0.0.1:")) << opened;
    }
    // An opener that returns false reports that the page could not be opened, and the player has
    // to be told.
    Engine::Platform::SetAddressOpener([](const std::string&) { return false; });
    m_player.Tap("Privacy");
    m_player.WaitFor("No browser was found");
    TakePictureNow("settings_without_browser");
    Engine::Platform::SetAddressOpener(nullptr);
}

TEST_P(SettingsScreen, CloseInAllWays) {
    const std::function<void()> ways[] = {
        [this] { m_player.Tap(SettingsState::ACTION_EXIT); },
        [this] { m_player.Press(Engine::Key::Escape); },
        [this] { TapBesidePopup(); },
    };
    for (const auto& close : ways) {
        // The set-up has opened the settings for the first way; the later ones need them opened
        // again.
        if (!AreOpen()) OpenSettings();
        EXPECT_TRUE(IsGamePaused());
        EXPECT_EQ(CountMovingEffects(), 0);
        close();
        m_player.WaitUntil([] { return !AreOpen(); }, "the settings to close");
        EXPECT_FALSE(IsGamePaused());
        EXPECT_GT(CountMovingEffects(), 0);
        // The state can end before its texts have left the screen, and the next round should not
        // meet the old ones.
        m_player.WaitUntilGone("Music");
    }

    // With the list of languages open, its own button and a tap beside it lead one step back to
    // the settings instead of closing both.
    OpenSettings();
    m_player.Tap("English");
    m_player.WaitFor("Language");
    m_player.Tap(SettingsState::ACTION_LANGUAGE_MENU_CLOSED);
    m_player.WaitFor("Music");
    m_player.Tap("English");
    m_player.WaitUntilGone("Music");
    TapBesidePopup();
    m_player.WaitFor("Music");
}

TEST_P(SettingsScreen, TakeTheirQuestionsAlongWhenTheGameBeginsAnew) {
    m_player.Tap(SettingsState::ACTION_ACCOUNT_CHANGE);
    m_player.Tap("New profile");
    m_player.WaitFor("Use this profile?");
    // The question is still open when the game logs in again, and must go with the old screens
    // rather than stay over the new ones.
    Main::m_currentGame->Login(true);
    m_player.WaitUntilGone("Use this profile?");
}

TEST_P(SettingsScreen, HoldAFight) {
    m_player.Tap(SettingsState::ACTION_EXIT);
    m_player.WaitUntilGone("Music");
    // The fight is built on the lobby's state, so the current state has to be a BmState: the cast
    // is dereferenced at once.
    auto* lobby = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
    const Ref<BattleFight> fight = New<BattleFight>(*lobby);
    // The states are nested by hand as lobby, fight, settings. Opening the settings pauses the
    // fight, and closing them lets it go on.
    Open(lobby, fight);
    Open(fight, New<SettingsState>(*fight));
    EXPECT_TRUE(fight->m_paused);
    m_player.Wait(1);
    TakePicture("popup_settings_in_fight");

    m_player.Tap("English");
    m_player.Tap("Русский");
    // In the lobby a new language starts the game anew. Here the settings must still be open after
    // a second, with their texts already changed.
    m_player.Wait(1);
    EXPECT_TRUE(AreOpen()) << "the fight goes on";
    EXPECT_EQ(I18n::Translate("Music"), "Музыка");
    m_player.Tap("English");
    m_player.Tap(SettingsState::ACTION_LANGUAGE_MENU_CLOSED);
    m_player.WaitFor("Music");
    m_player.Tap(SettingsState::ACTION_EXIT);
    m_player.WaitUntil([] { return !AreOpen(); }, "the settings to close");
    EXPECT_FALSE(fight->m_paused);

    Corbeline::LanguageManager::SetLocale("ru-RU");
    Lobby::Current()->GoHome();
    m_player.WaitFor("Армия");  // at the lobby's edge
    // The locale outlives this test, and others look for English texts.
    Corbeline::LanguageManager::SetLocale("en-US");
}

// --- The name

class NameChange : public SettingsTest {
  protected:
    /// A click puts the cursor where the pointer is: here behind the name.
    void TapBehindName() {
        const Rect field = m_player.WaitFor("NameInput")->GetRectInScreenSpace();
        m_player.Wait(0.5);
        // The rectangle is in fractions of the screen. With x 0.4 and width 0.2 on a screen 1000
        // wide, the tap lands at (0.4 + 0.194) * 1000 = 594, just inside the right edge at 600.
        m_player.TapAt({(field.x + 0.97f * field.width) * static_cast<float>(m_screenWidth),
                        (field.y + 0.5f * field.height) * static_cast<float>(m_screenHeight)});
    }
    void ChangeNameTo(const std::string& name) {
        m_player.Tap("Change name");
        TapBehindName();
        // Names have fewer than 17 letters, so 16 presses from the end empty the field whatever
        // the old name was.
        for (int i = 0; i < 16; ++i)
            m_player.Press(Engine::Key::Backspace);
        m_player.Type(name);
        // The button in the popup has the same label as the one that opened it; this second tap
        // confirms.
        m_player.Tap("Change name");
    }
    static std::string Name() { return static_cast<Game*>(Main::m_currentGame.Get())->m_playerData->name; }
};

INSTANTIATE_TEST_SUITE_P(WideScreen, NameChange, kWide);

TEST_P(NameChange, IsAwaited) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    // The server in between is given the real address before the next line replaces it. address is
    // a reference into the config, so the game's requests then take the detour, and those for this
    // path are delayed.
    TroubledServer server(address, {.delay = 1}, "/v1/player/paidChangeName");
    const ScopedValue troubled(address, server.Address());
    ChangeNameTo("Edda");
    m_player.WaitUntilGone("ChangeNamePopup");
    // Half a second after the popup has gone, the delayed answer is still to come, so the button
    // has to be locked.
    m_player.Wait(0.5);
    EXPECT_FALSE(m_player.CanTouch("Change name")) << "or it would have to be paid for";
    m_player.WaitFor("Edda");
    m_player.Wait(0.5);
    EXPECT_TRUE(m_player.CanTouch("Change name"));
    // The server in between ends with this test, so no request may still be on its way through it.
    WaitForAnswers();
}

TEST_P(NameChange, IsFreeOnce) {
    ChangeNameTo("Al");
    m_player.WaitFor("A name has at least 3 letters, and fewer than 17.");
    // The refused "Al" is still in the field, so typing goes on from there to "Alric <b>".
    m_player.Type("ric <b>");
    TakePicture("settings_name");
    m_player.Tap("Change name");
    m_player.WaitUntilGone("ChangeNamePopup");
    // On the screen the name is escaped, so that "<b>" shows as letters and not as bold type. The
    // name itself is kept as typed.
    m_player.WaitFor(Engine::RichText::Escape("Alric <b>"));
    EXPECT_EQ(Name(), "Alric <b>");

    m_player.Tap("Change name");
    TapBehindName();
    m_player.Type("a");
    // The free change is used up. Enter must therefore do nothing that leads to a payment, while
    // the button below leads to the shop.
    m_player.Press(Engine::Key::Enter);
    m_player.Wait(0.5);
    EXPECT_FALSE(m_player.Sees("ACTION_GO_TO_SHOP")) << "only the button with the price asks for it";
    m_player.Tap("Change name");
    m_player.WaitFor("ACTION_GO_TO_SHOP");
    TakePicture("settings_name_too_dear");
    m_player.Tap("ACTION_GO_TO_SHOP");
    m_player.WaitForState<MenuShopState>();
    EXPECT_FALSE(AreOpen());
    EXPECT_EQ(Name(), "Alric <b>");
    EXPECT_FALSE(m_player.Sees("Music")) << "the shop's cards are drawn over it";
    m_player.WaitFor(Engine::RichText::Escape("Alric <b>"));  // on the banner
}

// A refusal leaves the old name and does not use up the free change; otherwise the second try
// would have to be paid for.
TEST_P(NameChange, IsRefusedForNamesThatOffend) {
    const std::string oldName = Name();
    ChangeNameTo("Old dunghead");
    m_player.WaitFor("Another name, please");
    TakePicture("popup_settings_name_refused");
    m_player.Tap("OK");
    EXPECT_EQ(Name(), oldName);
    ChangeNameTo("Old Dunstan");  // it is still free
    m_player.WaitUntil([] { return Name() == "Old Dunstan"; }, "the new name");
}

class FirstName : public NameChange {
  protected:
    /// The lesson about it comes next.
    void SetUp() override {
        // The account has to be ready before the game starts and logs in with it.
        PrepareAccount([](Backend::Account& account) {
            account.acceptedTerms = 0;
            account.player->mmr = account.player->topRewardMmr = account.player->rank = 0;
            account.player->ftueList = {static_cast<int>(FtueSteps::massBattle)};
        });
        // Calls the base of SettingsTest directly, passing over its set-up: that would open the
        // settings, but here the lesson takes the player to the name.
        PlayedScreens::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstName, kAllScreens);

TEST_P(FirstName, ComesWithTheTerms) {
    const auto* lobby = m_player.WaitForState<MenuBattleState>();
    for (int i = 0; i < 2; ++i) {
        m_player.Wait(0.5);
        m_player.Tap("Bubble");
    }
    m_player.WaitFor("ChangeNamePopup");
    EXPECT_FALSE(lobby->m_playerData->dataGatheringAccepted);
    std::string chosen;
    // The delegate writes to a local of this test, which works because the state that calls it has
    // ended before the test does.
    Main::m_currentGame->GetActiveStateOfType<ChangePlayerNameState>()->SetNewNameDelegate(
        {Main::m_currentGame.Get(), [&](const std::string& name) { chosen = name; }});
    TakePicture("popup_first_name");
    m_player.Press(Engine::Key::Escape);  // there is no way around it
    m_player.Tap("NameInput");
    TapBehindName();
    for (int i = 0; i < 16; ++i)
        m_player.Press(Engine::Key::Backspace);
    // The field is empty now, so the button must answer with the rule for names and keep the popup
    // open.
    m_player.Tap("Continue");
    m_player.WaitFor("A name has at least 3 letters");
    m_player.Type("Wilma");
    m_player.Tap("Continue");
    // The popup stays until the server has answered, so the account read below already holds the
    // name.
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<ChangePlayerNameState>(); },
                       "the server's answers");
    EXPECT_EQ(chosen, "Wilma");
    EXPECT_TRUE(lobby->m_playerData->dataGatheringAccepted);
    EXPECT_EQ(Backend::ReadAccount()->player->name, "Wilma");
    m_player.WaitFor("Wilma");
}

}  // namespace
}  // namespace Brindlemark
