#include "app/Settings.h"
#include "data/Clan.h"
#include "data/ClanChat.h"
#include "data/Donations.h"
#include "framework/EventS.h"
#include "main/MainRoad.h"
#include "meta/chat/ChatFeed.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/chat/FragmentPopups.h"
#include "meta/clans/ClanState.h"
#include "net/Realtime.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

using Data::TeamDataObject;

/// Members of an old clan, of whom another one plays elsewhere.
class ClanMembers : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.rank = 3;
            player.mmr = 400;
            player.resources->fragments["SpearmanGroup"] = 40;
        });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(2);
        Join("Brothers of the Ford");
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
    Data::FragmentRequest* Ask() {
        const Document request = m_bela->Ask("/v1/team/request?unitGroupName=SpearmanGroup");
        EXPECT_EQ(m_bela->m_error, "");
        const std::string id = request["_id"].AsObjectId().Text();
        m_player.WaitUntil([&] { return Chat().GetFragmentRequest(id); }, "the request");
        return Chat().GetFragmentRequest(id);
    }
    template <class T>
    static T* FindShown(const std::function<bool(const T&)>& fits = {}) {
        const std::function<T*(UIComponent&)> search = [&](UIComponent& component) -> T* {
            auto* found = dynamic_cast<T*>(&component);
            if (found && (!fits || fits(*found))) return found;
            for (const Ref<UIComponent>& child : component.m_childs)
                if (T* below = search(*child)) return below;
            return nullptr;
        };
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            if (T* found = search(*root)) return found;
        return nullptr;
    }
    /// The card's button to give with.
    UIComponent* GiveButton(const Data::FragmentRequest* request) {
        UIComponent* card = nullptr;
        m_player.WaitUntil([&] { return card = FindShown<ChatFeed>()->Find(request); }, "the card");
        UIComponent* found = nullptr;
        const std::function<void(UIComponent&)> search = [&](UIComponent& component) {
            auto* button = dynamic_cast<Corbeline::UICButton*>(&component);
            if (button && m_player.TextOf(button) == "Give") found = button;
            for (const Ref<UIComponent>& child : component.m_childs)
                search(*child);
        };
        search(*card);
        return found;
    }

    std::unique_ptr<SecondPlayer> m_bela;
};
INSTANTIATE_TEST_SUITE_P(Screens, ClanMembers, kAllScreensAndLobbies);

TEST_P(ClanMembers, WriteAndRead) {
    Open();
    Write("Hello!");
    m_player.WaitFor("Hello!");
    Say("Good evening.");
    m_player.WaitFor("Good evening.");
    constexpr char kLong[] =
        "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW";
    Say(kLong);
    Say("</noparse><size=500%>X 강철 Ж 月 \U0001F525");
    m_player.WaitFor(kLong);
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
    m_player.Hold(give, 2);
    WaitForAnswers();
    m_player.Wait(1);
    TakePicture("chat_2_gifts");
    constexpr int kMost = 5;  // at this rank
    EXPECT_EQ(request->donationsLeft, most - kMost);
    EXPECT_EQ(request->GetDonationCount(Self().playerId), kMost);
    EXPECT_EQ(Self().resources->GetFragmentAmount("SpearmanGroup"), 40 - kMost);
    EXPECT_EQ(Self().resources->coins, coins + 10 * kMost);
    m_player.Tap(give);
    m_player.WaitFor("You have given all that you can for this request.");
    StartAnew();
    EXPECT_EQ(Self().resources->GetFragmentAmount("SpearmanGroup"), 40 - kMost) << "as the server knows it";
    EXPECT_EQ(Self().resources->coins, coins + 10 * kMost);
}

TEST_P(ClanMembers, AskAndReadWhoGave) {
    Open();
    m_player.Tap("RequestFragments");
    m_player.Wait(1);
    TakePicture("popup_chat_units");
    m_player.Tap("SpearmanGroup");
    m_player.Tap("Ask");
    m_player.WaitUntil([] { return Self().fragmentRequest; }, "the request");
    const std::string id = Self().fragmentRequest->_id.Text();
    m_player.WaitUntil([&] { return Chat().GetFragmentRequest(id); }, "the card");
    const int left = Chat().GetFragmentRequest(id)->donationsLeft;
    m_bela->Ask("/v1/team/donateMany?amount=2&requestId=" + id);
    EXPECT_EQ(m_bela->m_error, "");
    m_player.WaitUntil([&] { return Chat().GetFragmentRequest(id)->donationsLeft <= left - 2; }, "the gift");
    EXPECT_GE(Self().resources->GetFragmentAmount("SpearmanGroup"), 42);
    m_player.Wait(1);
    TakePicture("chat_3_asked");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<FragmentDonorsState>();
    m_player.WaitFor("Bela");
    TakePicture("popup_chat_donors");
    m_player.Press(Engine::Key::Escape);
    WaitForAnswers();
    EXPECT_FALSE(Self().fragmentRequest->HasUnseenDonors());
}

TEST_P(ClanMembers, AreReadOverTheGameOrCounted) {
    const auto count = [this] { return m_player.TextOf(Lobby()->Find(LobbyControl::Clan)); };
    Say("Who comes with me?");
    m_player.WaitFor("Who comes with me?");
    TakePicture("chat_4_over_the_game");
    const std::string before = count();
    Open();
    m_player.Tap("Chat overlay");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_EQ(count(), before);
    Say("Nobody?");
    m_player.WaitUntil([&] { return Chat().CountUnread() > 0; }, "the message");
    m_player.Wait(0.2);
    EXPECT_FALSE(m_player.Sees("Nobody?"));
    EXPECT_NE(count(), before);
    Open();
    EXPECT_EQ(Chat().CountUnread(), 0);
}

class LostConnections : public ClanMembers {};
INSTANTIATE_TEST_SUITE_P(WideScreen, LostConnections, kWide);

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
