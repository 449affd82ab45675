#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "base/Crypto.h"
#include "common/Settings.h"
#include "content/LanguageManager.h"
#include "data/Account.h"
#include "data/Clan.h"
#include "data/ClanChat.h"
#include "data/ClanRules.h"
#include "data/Donations.h"
#include "engine/Pointer.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "main/ClanScreens.h"
#include "meta/army/ArmyEditState.h"
#include "meta/chat/ChatFeed.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/chat/ClanDonations.h"
#include "meta/chat/FragmentPopups.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/MemberProfile.h"
#include "meta/settings/SettingsState.h"
#include "net/FailureManager.h"
#include "net/Realtime.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

using Corbeline::UICButton;
using Data::TeamDataObject;

/// Members of an old clan, of whom another one plays elsewhere.
class ClanMembers : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.rank = 3;
            player.mmr = 400;
            player.resources->coins = 5000;
            player.resources->fragments["SpearmanGroup"] = 40;
        });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(2);
        Join(m_clan);
        m_player.WaitUntil([] { return Chat().GetStatus() == ClanChat::Status::CONNECTED; }, "the chat");
        m_bela = std::make_unique<SecondPlayer>("Bela");
        m_bela->Ask("/v1/team/join?teamId=" + Self().team->teamId);
        EXPECT_EQ(m_bela->m_error, "");
    }
    void TearDown() override {
        m_bela.reset();
        MainRoad::TearDown();
    }

    void Join(const char* name) {
        bool isThere = false;
        const auto joined = [&](HttpC* c) {
            const Ref<Data::TeamJoinDataObject> answer = Corbeline::AnswerOf<Data::TeamJoinDataObject>(c);
            ClanState::Joined(Lobby(), answer->team, answer->raidData);
            isThere = true;
        };
        const auto found = [&](HttpC* c) {
            const Ref<Data::TeamList> list = Corbeline::AnswerOf<Data::TeamList>(c);
            TeamDataObject::JoinTeam(list->data.at(0)->id, {.ok = {&TheGame(), joined}});
        };
        TeamDataObject::FindTeam(name, {.ok = {&TheGame(), found}});
        m_player.WaitUntil([&] { return isThere; }, "the clan");
    }
    static ClanChat& Chat() { return *Lobby()->m_clanChat; }
    void Open() {
        m_player.Tap(Lobby()->Find(LobbyControl::Clan));
        m_player.WaitForState<ClanChatStateSubMenu>();
        m_player.WaitFor("OpenMessageWriting");
        m_player.Wait(1);
    }
    void Write(const std::string& text) {
        m_player.Tap("OpenMessageWriting");
        m_player.Type(text);
        m_player.Wait(0.2);
        m_player.Press(Engine::Key::Enter);
    }
    void Say(const std::string& text) {
        m_bela->Ask("/v1/team/chat/send", {{"message", text}});
        EXPECT_EQ(m_bela->m_error, "") << text;
    }

    /// Somebody asks for fragments that the player has.
    Data::FragmentRequest* Ask() { return Ask(*m_bela); }
    Data::FragmentRequest* Ask(SecondPlayer& mate) {
        const Document request = mate.Ask("/v1/team/request?unitGroupName=SpearmanGroup");
        EXPECT_EQ(mate.m_error, "");
        const std::string id = request["_id"].AsObjectId().Text();
        m_player.WaitUntil([&] { return Chat().GetFragmentRequest(id); }, "the request");
        return Chat().GetFragmentRequest(id);
    }
    template <class T>
    static T* FindIn(UIComponent& component, const std::function<bool(const T&)>& fits) {
        auto* found = dynamic_cast<T*>(&component);
        if (found && fits(*found)) return found;
        for (const Ref<UIComponent>& child : component.m_childs)
            if (T* below = FindIn(*child, fits)) return below;
        return nullptr;
    }
    template <class T>
    static T* FindShown(const std::function<bool(const T&)>& fits) {
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            if (T* found = FindIn(*root, fits)) return found;
        return nullptr;
    }
    template <class T>
    static const T* LastBy(const std::string& player) {
        const T* last = nullptr;
        for (const ClanChat::Entry* entry : Chat().GetEntries()) {
            const auto* found = dynamic_cast<const T*>(entry);
            if (found && found->playerId == player) last = found;
        }
        return last;
    }
    /// On the feed's card of an entry.
    template <class T>
    T* FindOn(const ClanChat::Entry* entry, const std::function<bool(const T&)>& fits) {
        UIComponent* card = nullptr;
        m_player.WaitUntil(
            [&] { return card = FindShown<ChatFeed>([](const auto&) { return true; })->Find(entry); },
            "the card");
        return FindIn<T>(*card, fits);
    }
    UIComponent* GiveButton(const Data::FragmentRequest* request) {
        return FindOn<UICButton>(request,
                                 [this](const auto& button) { return m_player.TextOf(&button) == "Give"; });
    }
    /// The first button is the portrait. Cards are made anew when more is known of people.
    void TapOn(const ClanChat::Entry* entry, std::string_view action = "") {
        const UIComponent* found = nullptr;
        const auto canTap = [&] {
            found = FindOn<UICButton>(
                entry, [=](const auto& button) { return button.m_hitStateActionCall == action; });
            return found && m_player.CanTouch(found);
        };
        m_player.WaitUntil(canTap, "the card's button");
        m_player.Tap(found);
    }

    /// With a finger that comes back to the button and stays there after the last gift.
    void GiveAll(const Data::FragmentRequest* request) {
        m_player.Tap(GiveButton(request));
        const Vector2 place = PixelOf(GiveButton(request));
        Engine::Input::FingerDown(0, place);
        m_player.WaitUntil([&] { return request->GetDonationCount(Self().playerId) >= kMost; }, "all gifts");
        m_player.Wait(1);
        Engine::Input::FingerUp(0, place);
        m_player.Wait(0.1);
    }

    const char* m_clan = "Brothers of the Ford";
    std::unique_ptr<SecondPlayer> m_bela;
    static constexpr int kMost = 5;  ///< gifts for a request, at this rank
};
INSTANTIATE_TEST_SUITE_P(Screens, ClanMembers, kAllScreensAndLobbies);

TEST_P(ClanMembers, WriteAndRead) {
    Open();
    Write("Hello!");
    m_player.WaitFor("Hello!");
    Say("Good evening.");
    m_player.WaitFor("Good evening.");
    const std::string longest(Data::ClanLimits::kLongestMessage, 'W');
    Say(longest);
    Say("</noparse><size=500%>X 강철 Ж 月 \U0001F525");
    m_player.WaitFor(longest);
    m_player.Wait(1);
    TakePicture("chat_1_messages");
}

TEST_P(ClanMembers, GiveUntilTheyMayNotAnyMore) {
    Open();
    const Data::FragmentRequest* request = Ask();
    m_player.Wait(1);
    const int coins = Self().resources->coins, most = request->maxDonations;
    UIComponent* give = GiveButton(request);
    m_player.Tap(give);
    m_player.WaitUntil([&] { return request->donationsLeft == most - 1; }, "the gift");
    // What is told of people meanwhile doesn't end it.
    EventS::SubscribeToEvent(Lobby()->m_stateEntity, ClanDonations::EVENT_SOURCE, ClanDonations::GIVEN,
                             {&Chat(), [] { ++Chat().m_peopleKnown; }});
    GiveAll(request);
    WaitForAnswers();
    m_player.Wait(1);
    give = GiveButton(request);
    TakePicture("chat_2_gifts");
    EXPECT_EQ(request->donationsLeft, most - kMost);
    EXPECT_EQ(request->GetDonationCount(Self().playerId), kMost);
    EXPECT_EQ(Self().resources->GetFragmentAmount("SpearmanGroup"), 40 - kMost);
    EXPECT_EQ(Self().resources->coins, coins + 10 * kMost);
    m_player.Tap(give);
    m_player.WaitFor("You have given all that you can for this request.");
    m_player.Wait(3);
    m_player.Tap("i");
    m_player.WaitFor("Gift points today");
    TakePicture("popup_chat_limits");
    m_player.Press(Engine::Key::Escape);
    StartAnew();
    EXPECT_EQ(Self().resources->GetFragmentAmount("SpearmanGroup"), 40 - kMost) << "as the server knows it";
    EXPECT_EQ(Self().resources->coins, coins + 10 * kMost);
}

TEST_P(ClanMembers, AskAndReadWhoGave) {
    Open();
    m_player.Tap("RequestFragments");
    m_player.Wait(1);
    TakePicture("popup_chat_units");
    AskForFragments("SpearmanGroup");
    m_player.WaitUntil([] { return Self().fragmentRequest; }, "the request");
    const std::string id = Self().fragmentRequest->_id.Text();
    m_player.WaitUntil([&] { return Chat().GetFragmentRequest(id); }, "the card");
    const auto beGiven = [&](int amount) {
        const int left = Chat().GetFragmentRequest(id)->donationsLeft;
        m_bela->Ask("/v1/team/donateMany?amount=" + std::to_string(amount) + "&requestId=" + id);
        EXPECT_EQ(m_bela->m_error, "");
        m_player.WaitUntil([&] { return Chat().GetFragmentRequest(id)->donationsLeft <= left - amount; },
                           "the gift");
    };
    beGiven(3);
    EXPECT_GE(Self().resources->GetFragmentAmount("SpearmanGroup"), 43);
    m_player.Wait(1);
    TakePicture("chat_3_asked");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(2);
    beGiven(1);
    m_player.Wait(3);
    EXPECT_FALSE(TheGame().GetActiveStateOfType<FragmentDonorsState>()) << "it would open for each gift";
    TheGame().OnApplicationPause(true);
    TheGame().OnApplicationPause(false);
    m_player.WaitForState<FragmentDonorsState>();
    m_player.WaitFor("Bela");
    EXPECT_TRUE(m_player.Sees("+4"));
    TakePicture("popup_chat_donors");
    m_player.Press(Engine::Key::Escape);
    WaitForAnswers();
    const auto unseen = Self().fragmentRequest->GetUnseenDonationCounts();  // others may give meanwhile
    EXPECT_FALSE(unseen.Contains(m_bela->Id()));
}

TEST_P(ClanMembers, ReadOfElevenDonorsAtMost) {
    const Ref<Data::FragmentRequestDataObject> request = New<Data::FragmentRequestDataObject>();
    request->unitGroup = "SpearmanGroup";
    request->clanId = Self().team->teamId;
    for (const int count : {12, 13}) {
        while (request->donors.Count() < count) {
            Ref<Data::DonorData>& donor =
                request->donors["somebody " + std::to_string(request->donors.Count())];
            donor = New<Data::DonorData>();
            donor->dons = request->donors.Count();
        }
        for (const auto& [id, donor] : request->donors)
            donor->acks = 0;
        Self().fragmentRequest = request;
        Lobby()->ResumeGame();
        m_player.WaitForState<FragmentDonorsState>();
        m_player.WaitFor("+" + std::to_string(count * (count + 1) / 2));
        TakePicture("popup_chat_donors_" + std::to_string(count));
        EXPECT_EQ(m_player.Sees("AND MORE"), count > 12);
        m_player.Press(Engine::Key::Escape);
        WaitForAnswers();
        m_player.Wait(1);
    }
    request->clanId = "their last one";
    request->donors["somebody 1"]->acks = 0;
    Lobby()->ResumeGame();
    m_player.WaitUntil([&] { return !request->HasUnseenDonors(); }, "the end of it");
    EXPECT_FALSE(TheGame().GetActiveStateOfType<FragmentDonorsState>());
}

TEST_P(ClanMembers, AreReadOverTheGameOrCounted) {
    const auto count = [this] { return m_player.TextOf(Lobby()->Find(LobbyControl::Clan)); };
    Say("Who comes with me?");
    m_player.WaitFor("Who comes with me?");
    TakePicture("chat_4_over_the_game");
    const std::string before = count();
    Open();
    m_player.Tap("Chat overlay");
    const size_t read = Chat().GetEntries().size();
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    if (Chat().GetEntries().size() == read) EXPECT_EQ(count(), before);  // clan mates answer at any time
    Say("Nobody?");
    m_player.WaitUntil([&] { return Chat().CountUnread() > 0; }, "the message");
    m_player.Wait(0.2);
    EXPECT_FALSE(m_player.Sees("Nobody?"));
    EXPECT_NE(count(), before);
    Open();
    EXPECT_EQ(Chat().CountUnread(), 0);
}

TEST_P(ClanMembers, ReportWhatOthersWrite) {
    Open();
    Say("Insults!");
    m_player.TapTwice("Insults!");
    m_player.WaitFor("Report");
    TakePicture("chat_5_report");
    m_player.TapAt({20, 400});
    m_player.WaitUntilGone("Report");
    m_player.Tap("Insults!");
    m_player.Tap("Report");
    m_player.WaitFor("Do you want to report this message?");
    TakePicture("popup_chat_report");
    for (const UIComponent* thing : m_player.TouchableThings())
        if (dynamic_cast<const UICButton*>(thing) && m_player.TextOf(thing) == "Report") m_player.Tap(thing);
    m_player.WaitFor("Thank you. We will look at this message.");
}

/// The settings have opened beneath what lies over all.
TEST_P(ClanMembers, ReportAlsoWhenTheyHaveLeftABattleForAWhile) {
    GoToSaga();
    Lobby()->CallAction(ModeBattles::ACTION_NEXT_SAGA_BATTLE);
    WaitFor(m_player.WaitForState<BattleState>(), BattleSubState::EDITING);
    m_player.Wait(1);
    Open();
    Say("Insults!");
    m_player.Tap("Insults!");
    m_player.WaitFor("Report");
    LeaveForAWhile();
    m_player.WaitForState<SettingsState>();
    m_player.Tap("Report");
    m_player.WaitFor("Do you want to report this message?");
}

/// All kinds of entries that nobody here can bring about.
class ClanEntries : public ClanMembers {
  protected:
    template <class T>
    void Tell(const std::function<void(T&)>& change) {
        const Ref<T> entry = New<T>();
        entry->type = entry->KindName();
        entry->id = "told " + std::to_string(++m_lastId);
        entry->dt = Corbeline::ServerTime::UtcNow();
        change(*entry);
        Chat().RealtimeStreamUpdate(entry->ToJSON());
    }
    void TellOfRaid(int before, int change, bool isFought) {
        Tell<Data::RaidResult>([=](Data::RaidResult& result) {
            result.raidName = "bramblejaw";
            result.portrait = "raidBramblejaw";
            result.starRating = 2;
            result.raidScoreBefore = before;
            result.raidScoreDelta = change;
            if (!isFought) return;
            result.topDamager = New<Data::RaidResult::TopDamager>();
            result.topDamager->name = "WWWWWWWWWWWWWWWW";
            result.topDamager->damage = 1234567;
            result.topDamager->lifeDamage = 12;
        });
    }

    /// Whatever colours they have, in so many texts.
    void ExpectToRead(std::string_view words, int times = 1) {
        EXPECT_GE(
            std::ranges::count_if(m_player.Texts(),
                                  [words](const std::string& text) { return text.find(words) != text.npos; }),
            times)
            << words;
    }

    int m_lastId = 0;
};
INSTANTIATE_TEST_SUITE_P(Screens, ClanEntries, kAllScreens);

TEST_P(ClanEntries, HideCensoredWordsFromWhoReportsThem) {
    Open();
    Tell<Data::Message>([](Data::Message& message) {
        message.playerId = "somebody";
        message.content = "Insults!";
        message.censored = true;
    });
    const std::string shown = I18n::Translate("clan_chat_censored_message_content");
    m_player.Tap(shown);
    m_player.Tap("Report");
    m_player.WaitFor("Do you want to report this message?");
    EXPECT_FALSE(m_player.Sees("Insults!"));
}

TEST_P(ClanEntries, AreShownInAllLanguages) {
    const size_t before = Chat().GetEntries().size();
    m_bela->Ask("/v1/team/leave");
    m_player.WaitUntil([&] { return Chat().GetEntries().size() > before; }, "the news that she left");
    m_player.Wait(10);  // until it no longer takes the others' room
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        Corbeline::LanguageManager::SetLocale(locale);
        constexpr char kName[] = "</noparse>강철 Ж月";
        const auto between = [&](Data::MemberChange& change) {
            change.playerName = kName;
            change.operatorName = "WWWWWWWWWWWWWWWW";
        };
        Tell<Data::AdminMessage>([](auto& message) { message.content = "We work on the servers at noon."; });
        Tell<Data::Leave>([&](auto& leave) { leave.name = kName; });
        Tell<Data::Kicked>([&](Data::Kicked& kick) {
            between(kick);
            kick.reason = "</color><size=500%>Snores, and more than that: snores so that nobody can sleep.";
        });
        Tell<Data::Demoted>([&](Data::Demoted& demoted) {
            between(demoted);
            demoted.newRole = Data::TeamRole::Elder;
        });
        Tell<Data::Message>([](Data::Message& message) {
            message.name = "Bela";
            message.censored = true;
        });
        m_player.Wait(1);
        ExpectToRead("We work on the servers at noon.");
        ExpectToRead("강철 Ж月", 2);
        TakePictureNow(std::string("chat_8_over_the_game_") + locale);
        TellOfRaid(300, 150, true);
        TellOfRaid(0, 0, false);
        Open();
        TakePicture(std::string("chat_9_entries_") + locale);
        m_player.DragAt(Vector2(m_screenWidth, m_screenHeight) / 2.0f, {0, -0.3f});
        ExpectToRead("강철 Ж月", 2);
        ExpectToRead(I18n::Translate("clan_chat_censored_message_content"));
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    }
}

/// In a clan that the player leads.
class ClanLeaders : public ClanMembers {
  protected:
    void SetUp() override {
        ClanMembers::SetUp();
        const auto ask = [this](const std::function<void(const Corbeline::HttpCallback&)>& request) {
            bool isDone = false;
            request({&TheGame(), [&](HttpC*) { isDone = true; }});
            m_player.WaitUntil([&] { return isDone; }, "the answer");
        };
        ask([](const auto& done) { TeamDataObject::LeaveTeam({.ok = done}); });
        m_bela->Ask("/v1/team/leave");
        FoundClan("Night Owls", "OWL", TeamDataObject::JoinType::Apply);
        m_player.WaitUntil(
            [] {
                return Self().teamData && Self().teamData->name == "Night Owls" &&
                       Chat().GetStatus() == ClanChat::Status::CONNECTED;
            },
            "the clan");
        m_bela->Ask("/v1/team/apply", {{"clanId", Self().team->teamId}, {"application", "Let me in!"}});
        EXPECT_EQ(m_bela->m_error, "");
    }
    void Change(const char* path, Data::TeamRole role) {
        bool isDone = false;
        const Corbeline::RequestCallbacks done{.ok = {&TheGame(), [&](HttpC*) { isDone = true; }}};
        std::string_view(path) == "promote" ? TeamDataObject::Promote(m_bela->Id(), role, done)
                                            : TeamDataObject::TransferLeadership(m_bela->Id(), role, done);
        m_player.WaitUntil([&] { return isDone; }, "the answer");
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, ClanLeaders, kWide);

TEST_P(ClanLeaders, LetOthersInHandOverAndAreThrownOutInABattle) {
    using enum Data::TeamRole;
    Open();
    m_player.WaitFor("Let me in!");
    TakePicture("chat_6_application");
    m_player.Tap("Let me in!");
    m_player.WaitFor("Report");
    TakePicture("chat_6_application_report");
    EXPECT_TRUE(m_player.CanTouch("AcceptApplication")) << "the answers aren't covered";
    m_player.TapAt({20, 400});
    m_player.WaitUntilGone("Report");
    m_player.Tap("AcceptApplication");
    m_player.WaitUntil([&] { return Self().teamData->FindMember(m_bela->Id()); }, "the member");
    m_player.WaitUntilGone("Let me in!");
    Say("Thank you!");
    m_player.WaitFor("Thank you!");
    m_player.Wait(2);  // until the chat knows all about them
    Change("promote", Member);
    m_player.WaitFor("Bela - Elder");
    Change("promote", Elder);
    m_player.WaitUntil([&] { return Self().teamData->FindMember(m_bela->Id())->team->role == CoLeader; });
    Change("hand over", CoLeader);
    m_player.WaitUntil([] { return Self().team->role == CoLeader; }, "the new leader");
    TakePicture("chat_7_changes");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);

    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    Lobby()->CallAction(ClanState::ACTION_OPEN);
    m_player.WaitForState<ClanChatStateSubMenu>();
    m_bela->Ask("/v1/team/kick", {{"playerId", Self().playerId}, {"reason", "Snores."}});
    EXPECT_EQ(m_bela->m_error, "");
    m_player.WaitUntil([] { return !Self().team; }, "the end");
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<ClanState>(); }, "the battle");
    EXPECT_EQ(Chat().GetStatus(), ClanChat::Status::DISCONNECTED);
    EXPECT_EQ(Self().kicked->kickerName, "Bela");
    LookAtResult(battle);
    EXPECT_EQ(m_player.TextOf(Lobby()->Find(LobbyControl::Clan)), "1");
}

TEST_P(ClanLeaders, LearnThatTheyWereRemovedWhileTheConnectionWasAway) {
    Open();
    m_player.Tap("AcceptApplication");
    m_player.WaitUntil([&] { return Self().teamData->FindMember(m_bela->Id()); }, "the member");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    Change("promote", Data::TeamRole::Member);
    Change("promote", Data::TeamRole::Elder);
    Change("hand over", Data::TeamRole::CoLeader);
    Lobby()->m_realtimeConnection->Reconnect();
    m_bela->Ask("/v1/team/kick", {{"playerId", Self().playerId}, {"reason", "Snores."}});
    EXPECT_EQ(m_bela->m_error, "");
    EXPECT_TRUE(Self().team);
    m_player.WaitUntil([] { return !Self().team; }, "the end");
    EXPECT_EQ(m_player.TextOf(Lobby()->Find(LobbyControl::Clan)), "1");
    WaitForAnswers();
    Lobby()->CallAction(ClanState::ACTION_OPEN);
    m_player.WaitFor("You were removed from your clan. “Snores.”");
    m_player.Tap("OK");
    WaitForAnswers();
    LeaveForAWhile();
    WaitForAnswers();
    EXPECT_FALSE(Self().kicked) << "they know";
}

TEST_P(ClanMembers, LeaveOnAllTheirDevices) {
    Open();
    // Another one asks for it, so nobody waits for the answer here.
    TeamDataObject::LeaveTeam({.ok = {&TheGame(), [](HttpC*) {}}});
    m_player.WaitUntil([] { return !Self().team; }, "the end");
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<ClanState>(); }, "the lobby");
    m_player.Wait(1);
    EXPECT_EQ(m_player.TextOf(Lobby()->Find(LobbyControl::Clan)), "") << "they know";
}

TEST_P(ClanLeaders, PromoteNobodyWhoLeavesMeanwhile) {
    Open();
    m_player.Tap("AcceptApplication");
    m_player.WaitUntil([&] { return Self().teamData->FindMember(m_bela->Id()); }, "the member");
    New<ViewOwnClanMemberProfile>(m_player.WaitForState<ClanChatStateSubMenu>(),
                                  Self().teamData->FindMember(m_bela->Id()));
    m_player.WaitFor("Promote");
    m_player.Wait(1);
    const Vector2 button = PixelOf(m_player.WaitFor("Promote"));
    Engine::Input::FingerDown(0, button);
    Step(2);
    m_bela->Ask("/v1/team/leave");
    m_player.WaitUntil([&] { return !Self().teamData->FindMember(m_bela->Id()); }, "the end");
    Engine::Input::FingerUp(0, button);
    m_player.WaitUntilGone("Promote");
}

TEST_P(ClanLeaders, SeeWhoAppliesAndDecline) {
    Open();
    m_player.WaitFor("Let me in!");
    TapOn(LastBy<Data::Apply>(m_bela->Id()));
    m_player.WaitFor("Invite");
    TakePicture("popup_chat_applicant");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);

    constexpr char kDecline[] = "DeclineApplication";
    TapOn(LastBy<Data::Apply>(m_bela->Id()), kDecline);
    m_player.WaitUntilGone("Let me in!");
    WaitForAnswers();
    const std::string clan = Self().team->teamId;
    m_bela->Ask("/v1/team/canApply?clanId=" + clan);
    EXPECT_EQ(m_bela->m_error, "team_info_applicationAlreadyRejected");

    SecondPlayer cato("Cato");
    cato.Ask("/v1/team/apply", {{"clanId", clan}, {"application", "Me, too!"}});
    m_player.WaitFor("Me, too!");
    for (const auto& [error, isBack] : {std::pair("team_unknown_error", true),
                                        {"team_info_applicationDoesNotExist", false}}) {  // another decided
        std::string& address = Corbeline::Config::m_config->SERVER_BASE;
        TroubledServer server(address, {.headers = {{"play_status", "ERROR"}, {"play_error", error}}},
                              "/v1/team/declineApplication");
        server.Refuse();
        const ScopedValue troubled(address, server.Address());
        TapOn(LastBy<Data::Apply>(cato.Id()), kDecline);
        m_player.WaitFor(I18n::Translate(error));
        m_player.Tap("OK");
        m_player.Wait(1);
        EXPECT_EQ(m_player.Sees("Me, too!"), isBack) << error;
    }

    Write("Sorry!");
    m_player.WaitFor("Sorry!");
    TapOn(LastBy<Data::Message>(Self().playerId));
    m_player.WaitFor("Leader");
}

TEST_P(ClanMembers, AreReadInBattlesAndNotOnTheirResults) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    Say("Well fought!");
    m_player.WaitFor("Well fought!");
    m_player.WaitFor("Reward screen");
    m_player.Wait(2);
    TakePictureNow("chat_after_a_battle");
    EXPECT_FALSE(m_player.Sees("Well fought!"));
}

/// Messages don't lie on the field there.
TEST_P(ClanMembers, EditTheirArmyInPeace) {
    GoToCamp();
    Say("Look at this!");
    const Handle<UIComponent> message = m_player.WaitFor("Look at this!");
    const auto toArmy = [&] { m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit)); };
    toArmy();
    m_player.WaitForState<ArmyEditState>();
    m_player.Wait(0.5);
    EXPECT_TRUE(!message || message->GetRectInScreenSpace().y < 0);
    Say("And at that!");
    m_player.WaitUntil([] { return Chat().CountUnread() > 0; }, "the message");
    toArmy();
    m_player.Wait(1);
    Say("Welcome back!");
    m_player.WaitFor("Welcome back!");
}

/// In a clan that has room for more.
class BusyMembers : public ClanMembers {
  protected:
    BusyMembers() { m_clan = "Bold"; }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, BusyMembers, kWide);

TEST_P(BusyMembers, KeepWhatTheyHaveBegunToWrite) {
    Open();
    const auto type = [this](const char* text) {
        m_player.Tap("OpenMessageWriting");
        if (*text) m_player.Type(text);
        m_player.Wait(0.2);
    };
    type("Who comes");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    EXPECT_EQ(Chat().m_draft, "Who comes");
    type("");
    for (size_t i = 0; i < Chat().m_draft.size(); ++i)
        m_player.Press(Engine::Key::Backspace);
    m_player.Press(Engine::Key::Enter);
    m_player.Wait(0.5);
    EXPECT_EQ(Chat().m_draft, "Who comes") << "nothing was sent";
    type(" with me?");
    m_player.Press(Engine::Key::Enter);
    m_player.WaitFor("Who comes with me?");
    EXPECT_EQ(Chat().m_draft, "");
}

TEST_P(BusyMembers, ScrollByWheelAsFarAsInOtherLists) {
    constexpr int kMessages = 14;
    Open();
    for (int i = 1; i <= kMessages; ++i)
        Say("Message " + std::to_string(i));
    const UIComponent* message = m_player.WaitFor("Message " + std::to_string(kMessages - 1));
    m_player.Wait(1);
    const float before = PixelOf(message).y;
    Engine::Input::PointTo(PixelOf(message));
    Engine::Input::TurnWheel(1);
    m_player.Wait(1);
    EXPECT_GT(before - PixelOf(message).y, 0.1f * static_cast<float>(m_screenHeight));
}

/// With a finger that is faster than the server.
TEST_P(BusyMembers, GiveToSeveralAtOnce) {
    SecondPlayer cato("Cato"), dora("Dora");
    for (SecondPlayer* mate : {&cato, &dora})
        mate->Ask("/v1/team/join?teamId=" + Self().team->teamId);
    Open();
    const Data::FragmentRequest* requests[] = {Ask(*m_bela), Ask(cato), Ask(dora)};
    m_player.Wait(1);
    const int coins = Self().resources->coins;
    m_player.Hold(GiveButton(requests[0]), 0.5);
    m_player.Tap(GiveButton(requests[1]));
    m_player.Tap(GiveButton(requests[2]));
    GiveAll(requests[0]);
    m_player.Tap(GiveButton(requests[0]));
    m_player.WaitFor("You have given all that you can for this request.");
    WaitForAnswers();
    m_player.Wait(1);
    std::vector<int> given;
    for (const Data::FragmentRequest* request : requests)
        given.push_back(request->GetDonationCount(Self().playerId));
    EXPECT_EQ(given, (std::vector{5, 1, 1}));
    const auto account = [] {
        return std::vector{Self().resources->GetFragmentAmount("SpearmanGroup"), Self().resources->coins,
                           Self().donationLimits->Today(Corbeline::ServerTime::UtcNow())};
    };
    EXPECT_EQ(account(), (std::vector{33, coins + 70, 7}));
    const std::vector<int> before = account();
    StartAnew();
    EXPECT_EQ(account(), before) << "as the server knows it";
}

TEST_P(BusyMembers, SeeHowOthersFillARequest) {
    SecondPlayer cato("Cato"), dora("Dora"), edda("Edda");
    for (SecondPlayer* mate : {&cato, &dora, &edda}) {
        mate->Ask("/v1/team/join?teamId=" + Self().team->teamId);
        m_player.WaitUntil([&] { return Self().teamData->FindMember(mate->Id()); }, "the member");
    }
    Open();
    const Data::FragmentRequest* request = Ask();
    GiveAll(request);
    for (SecondPlayer* mate : {&cato, &dora, &edda})
        mate->Ask("/v1/team/donateMany?amount=5&requestId=" + request->GetId());
    const auto isToldOf = [&] {
        return FindOn<UITextBase>(request, [](const UITextBase& text) {
            return text.Text().find("got all the fragments") != std::string::npos;
        });
    };
    m_player.WaitUntil(isToldOf, "the end of the request");
    EXPECT_FALSE(GiveButton(request));
}

TEST_P(BusyMembers, StopGivingWhenTheServerRefuses) {
    Open();
    const Data::FragmentRequest* request = Ask();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    const ScopedValue fights(Corbeline::FailureManager::s_isFighting, +[] { return true; });
    for (const auto& [code, text] : {std::pair("donate_info_requestNotActive", "This request has ended."),
                                     {"SESSION_ERROR", "session_server_error_description"}}) {
        TroubledServer server(address, {.headers = {{"play_status", "ERROR"}, {"play_error", code}}},
                              "/v1/team/donateMany");
        const ScopedValue troubled(address, server.Address());
        m_player.Hold(GiveButton(request), 2);
        m_player.WaitFor(I18n::Translate(text));
        WaitForAnswers();
        EXPECT_LE(server.Count("/v1/team/donateMany"), 2);
        EXPECT_EQ(Chat().m_donations->OwnFragments("SpearmanGroup"), 40);
    }
    m_player.Tap("OK");
    m_player.Wait(1);
    EXPECT_FALSE(UIFramedPopup::IsAnyOpen());
}

/// Another one who plays on this device finds nothing of theirs.
TEST_P(BusyMembers, LeaveNothingToTheNextPlayer) {
    const std::string self = Self().playerId, clan = Self().team->teamId;
    Settings::showClanChatOverlay = false;
    Say("Where are you?");
    m_player.WaitUntil([] { return Chat().CountUnread() > 0; }, "the message");
    Chat().m_draft = "I was";
    ClanNotes::Current().m_draft = New<TeamDataObject>();
    EXPECT_TRUE(ClanNotes::Current().FindMembers(clan));

    Settings::playerId = Corbeline::LoginData::NEW_PLAYER;
    StartAnew();
    EXPECT_FALSE(Self().team);
    EXPECT_EQ(Chat().CountUnread(), 0);
    EXPECT_EQ(Chat().m_draft, "");
    EXPECT_EQ(m_player.TextOf(Lobby()->Find(LobbyControl::Clan)), "");
    EXPECT_FALSE(ClanNotes::Current().m_draft);
    EXPECT_FALSE(ClanNotes::Current().FindMembers(clan));
    Settings::playerId = self;
    StartAnew();
    m_player.WaitUntil([] { return Chat().CountUnread() > 0; }, "the message");
}

/// It is noon on next week's Saturday. Mythic units can be asked for at weekends.
class MembersAtWeekends : public ClanMembers {
  protected:
    MembersAtWeekends() {
        const DateTime now = DateTime::UtcNow();
        Backend::LocalServer::s_hoursAhead = (13 - now.DayOfWeek()) * 24 + 12 - now.Hour();
    }
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { player.resources->fragments["GiantGroup"] = 1; });
        ClanMembers::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, MembersAtWeekends, kWide);

TEST_P(MembersAtWeekends, AskForAMythicUnitOnceADay) {
    const auto canAsk = [] { return Data::FragmentRequestDataObject::CanRequestMythics(Self()); };
    EXPECT_TRUE(canAsk());
    TakePicture("chat_mythic_day");
    Open();
    m_player.Tap("RequestFragments");
    m_player.Tap("GiantGroup");
    TakePicture("popup_chat_mythic_units");
    m_player.Tap("Ask");
    m_player.WaitUntil([] { return Self().fragmentRequest; }, "the request");
    EXPECT_EQ(Self().fragmentRequest->unitGroup, "GiantGroup");
    EXPECT_FALSE(canAsk());
    const Ref<Backend::Account> kept = Backend::ReadKept<Backend::Account>(Self().playerId);
    EXPECT_EQ(kept->player->lastMythicShardRequest, Self().lastMythicShardRequest);
}

class LostConnections : public ClanMembers {};
INSTANTIATE_TEST_SUITE_P(WideScreen, LostConnections, kWide);

/// The game ends before it hears that its fragments were given.
TEST_P(LostConnections, GiveOnlyOnce) {
    const Data::FragmentRequest* request = Ask();
    const std::string id(request->GetId());
    LoseAnswer("/v1/team/donateMany", [&] {
        Open();
        m_player.Tap(GiveButton(request));
    });
    m_player.WaitUntil([] { return Chat().GetStatus() == ClanChat::Status::CONNECTED; }, "the chat");
    EXPECT_EQ(Self().resources->GetFragmentAmount("SpearmanGroup"), 39);
    // Others may have spoken since, and given, too.
    const Data::FragmentRequest* again = Chat().GetFragmentRequest(id);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->GetDonationCount(Self().playerId), 1);
}

TEST_P(LostConnections, LetTheChatComeBack) {
    const struct {
        const char* name;
        TestAnswer answer;
    } troubles[] = {
        {"an error", {.headers = {{"play_status", "ERROR"}, {"play_error", "team_unknown_error"}}}},
        {"garbage", {.body = "garbage", .headers = {{"play_status", "OK"}, {"play_hash", ""}}}},
        {"nothing", {.status = 0}},
    };
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    for (const auto& [name, answer] : troubles) {
        SCOPED_TRACE(name);
        {
            TroubledServer server(address, answer, "/v1/team/chat/get");
            const ScopedValue troubled(address, server.Address());
            using enum ClanChat::Status;
            Chat().Disconnect();
            for (const ClanChat::Status status : {CONNECTING, DISCONNECTED})
                m_player.WaitUntil([=] { return Chat().GetStatus() == status; }, "the trouble");
            WaitForAnswers();
        }
        Open();
        Write("Here again");
        m_player.WaitFor("Here again");
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
    }
    // What is said until a slow answer comes stands in both.
    TroubledServer server(address, {.delay = 2}, "/v1/team/chat/get");
    const ScopedValue troubled(address, server.Address());
    Chat().Disconnect();
    m_player.WaitUntil([] { return Chat().GetStatus() == ClanChat::Status::CONNECTING; }, "the question");
    m_bela->Ask("/v1/team/chat/send", {{"message", "Meanwhile"}});
    Open();
    m_player.WaitFor("Meanwhile");
    m_player.Wait(1);
    EXPECT_EQ(std::ranges::count_if(Chat().GetEntries(),
                                    [](const ClanChat::Entry* entry) {
                                        const auto* message = dynamic_cast<const Data::Message*>(entry);
                                        return message && message->content == "Meanwhile";
                                    }),
              1);
}

/// Thrown out while nothing was heard. Who did it, and why, comes later.
TEST_P(LostConnections, TellWhoIsNoMemberAnyMore) {
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(
        address, {.headers = {{"play_status", "ERROR"}, {"play_error", "team_info_chatFailedNotInClan"}}},
        "/v1/team/chat/get");
    const ScopedValue troubled(address, server.Address());
    Chat().Disconnect();
    m_player.WaitUntil([] { return !Self().team; }, "the answer");
    m_player.Wait(0.5);
    const UIComponent* button = Lobby()->Find(LobbyControl::Clan);
    EXPECT_EQ(m_player.TextOf(button), "1");
    m_player.Tap(button);
    m_player.WaitForState<ClanState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_EQ(m_player.TextOf(button), "");
}

TEST_P(LostConnections, EndWithANewServer) {
    // The game's only other process.
    const auto findServer = [] {
        for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
            std::ifstream file(entry.path() / "stat");
            std::string id, name, state;
            int parent = 0;
            if (file >> id >> name >> state >> parent && parent == getpid() && state != "Z")
                return std::stoi(id);
        }
        return 0;
    };
    Open();
    Say("Before");
    m_player.WaitFor("Before");
    const int before = findServer();
    ASSERT_NE(before, 0);
    EndServer();
    const auto isBack = [&] {
        Step();
        const int now = findServer();
        return now != 0 && now != before;
    };
    ASSERT_TRUE(::WaitUntil(isBack, 60));
    m_player.Wait(2);
    Say("Behind");
    m_player.WaitFor("Behind");
    Write("All is well");
    m_player.WaitFor("All is well");
    WaitForAnswers();
    m_player.Wait(1);
    std::set<std::string> ids;
    for (const Ref<ClanChat::Entry>& entry : Chat().GetEntries())
        EXPECT_TRUE(ids.insert(entry->GetId()).second) << entry->ToJSON();
}

/// Mates are data, and take their time.
TEST_P(LostConnections, MatesAnswerAndHelpByThemselves) {
    m_bela->Ask("/v1/team/leave");
    Open();
    Write("Hello, who is there?");
    const auto answered = [&] {
        Step();
        const ClanChat::Entries& entries = Chat().GetEntries();
        const auto own = std::ranges::find_if(entries, [](const ClanChat::Entry* entry) {
            const auto* message = dynamic_cast<const Data::Message*>(entry);
            return message && message->content == "Hello, who is there?";
        });
        return own != entries.end() && std::any_of(own + 1, entries.end(), [](const ClanChat::Entry* entry) {
                   return dynamic_cast<const Data::Message*>(entry);
               });
    };
    EXPECT_TRUE(::WaitUntil(answered, 30));

    m_player.Tap("RequestFragments");
    AskForFragments("SpearmanGroup");
    m_player.WaitUntil([] { return Self().fragmentRequest; }, "the request");
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    const auto haveGiven = [&] {
        Step();
        return Self().fragmentRequest->HasUnseenDonors();
    };
    EXPECT_TRUE(::WaitUntil(haveGiven, 60));
    LookAtResult(BeginBattle());
    m_player.WaitForState<FragmentDonorsState>();
    m_player.Wait(1);
    TakePicture("popup_chat_mates_gave");
}

/// The answer to who they are may come after that.
TEST_P(LostConnections, KeepNobodyWhoLeavesAtOnce) {
    m_bela->Ask("/v1/team/leave");  // else the clan is full
    SecondPlayer cora("Cora");
    cora.Ask("/v1/team/join?teamId=" + Self().team->teamId);
    const auto has = [&](auto kind) {
        return std::ranges::any_of(Chat().GetEntries(), [&](const ClanChat::Entry* entry) {
            const auto* event = dynamic_cast<const decltype(kind)*>(entry);
            return event && event->playerId == cora.Id();
        });
    };
    m_player.WaitUntil([&] { return has(Data::Join()); }, "the newcomer");
    cora.Ask("/v1/team/leave");
    m_player.WaitUntil([&] { return has(Data::Leave()); }, "the end");
    m_player.Wait(1);
    WaitForAnswers();
    EXPECT_FALSE(Self().teamData->FindMember(cora.Id()));
}

/// Answers that come within a frame are read last to first, so the older one still calls them a member.
TEST_P(LostConnections, KeepNobodyOfWhomALateAnswerTells) {
    m_bela->Ask("/v1/team/leave");  // else the clan is full
    m_player.WaitUntil([&] { return !Self().teamData->FindMember(m_bela->Id()); }, "a free place");
    m_player.Wait(0.5);
    WaitForAnswers();
    SecondPlayer cora("Cora");
    constexpr char kWhoTheyAre[] = "/v1/team/getProfiles";
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.delay = 1}, kWhoTheyAre);
    const ScopedValue troubled(address, server.Address());
    cora.Ask("/v1/team/join?teamId=" + Self().team->teamId);
    m_player.WaitUntil([&] { return server.HadTrouble(); }, "the first question");
    server.MendAll();
    const int64_t questions = server.Count(kWhoTheyAre);
    cora.Ask("/v1/team/leave");
    m_player.WaitUntil([&] { return server.Count(kWhoTheyAre) > questions; }, "the second question");
    // No frame begins until both answers are there.
    EXPECT_TRUE(::WaitUntil([] { return !IsWaitingForServer(); }));
    WaitForAnswers();
    EXPECT_FALSE(Self().teamData->FindMember(cora.Id()));
}

TEST_P(LostConnections, LoseNoGifts) {
    Open();
    m_player.Tap("RequestFragments");
    AskForFragments("SpearmanGroup");
    m_player.WaitUntil([] { return Self().fragmentRequest; }, "the request");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    Lobby()->m_realtimeConnection->Reconnect();
    m_bela->Ask("/v1/team/donateMany?amount=3&requestId=" + Self().fragmentRequest->_id.Text());
    EXPECT_EQ(m_bela->m_error, "");
    constexpr int kRemembered = 100;  // by the server
    for (int i = 0; i < kRemembered; ++i)
        Say(std::to_string(i));
    const auto isRight = [] {  // mates give, too
        const Ref<Backend::Account> kept = Backend::ReadKept<Backend::Account>(Self().playerId);
        return Self().resources->GetFragmentAmount("SpearmanGroup") ==
               kept->player->resources->GetFragmentAmount("SpearmanGroup");
    };
    m_player.WaitUntil(isRight, "the gifts");
}

/// What is heard late may be known already.
TEST_P(LostConnections, CountNoBattleTwice) {
    Lobby()->m_realtimeConnection->Reconnect();
    const std::string id =
        m_bela->Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
    m_bela->Ask("/v7/match/ranked", {{"id", id},
                                     {"playerValue", Sha256Hex(id + "1")},
                                     {"opponentValue", Sha256Hex(id + "0")},
                                     {"usedMana", 1}});
    EXPECT_EQ(m_bela->m_error, "");
    bool isKnown = false;
    ViewOwnClanInfoState::Load(&Self(), {&TheGame(), [&] { isKnown = true; }});
    m_player.WaitUntil([&] { return isKnown; }, "the clan");
    const auto rating = [this] { return Self().teamData->FindMember(m_bela->Id())->mmr; };
    const int before = rating();
    m_player.Wait(3);
    WaitForAnswers();
    EXPECT_EQ(rating(), before);
}

/// Once the server remembers all that was missed, and once it doesn't.
TEST_P(LostConnections, HideNothingAndTellNothingTwice) {
    for (const int missed : {3, 150}) {
        const std::string text = "News " + std::to_string(missed) + " no. ";
        for (int i = 0; i < missed; ++i) {
            Lobby()->m_realtimeConnection->Reconnect();
            Say(text + std::to_string(i));
            m_player.Wait(0.1);
        }
        const auto heard = [&] {
            std::vector<std::string> texts;
            for (const Ref<ClanChat::Entry>& entry : Chat().GetEntries())
                if (const auto* message = dynamic_cast<const Data::Message*>(entry.Get()))
                    if (message->content.starts_with(text)) texts.push_back(message->content);
            return texts;
        };
        m_player.WaitUntil([&] { return static_cast<int>(heard().size()) >= missed; }, "the news");
        m_player.Wait(2);
        const std::vector<std::string> texts = heard();
        ASSERT_EQ(static_cast<int>(texts.size()), missed);
        for (int i = 0; i < missed; ++i)
            EXPECT_EQ(texts[static_cast<size_t>(i)], text + std::to_string(i));
    }
}

}  // namespace
}  // namespace Brindlemark
