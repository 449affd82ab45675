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
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

using Data::TeamDataObject;

/// Members of an old clan, of whom another one plays elsewhere.
class ClanMembers : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.rank = 5;
            player.mmr = 600;
            for (const char* group : {"militia", "archers"})
                player.resources->fragments[group] = 40;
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

}  // namespace
}  // namespace Brindlemark
