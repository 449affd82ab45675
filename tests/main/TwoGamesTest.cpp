/*
 * Lets two games in two processes meet in one clan on one server. Ada's process starts the same
 * test again with other environment variables, and these make the second process Bela. PlayAda and
 * PlayBela are two halves of one conversation: each waits for a text, a role or a membership that
 * the other brings about, so a step changed in one usually needs its match in the other. Ada's
 * process collects the other at the end and fails if it failed.
 */
#include <sys/wait.h>

#include <csignal>

#include "common/Settings.h"
#include "data/Account.h"
#include "data/Clan.h"
#include "data/ClanRules.h"
#include "data/Donations.h"
#include "engine/Files.h"
#include "main/ClanScreens.h"
#include "meta/chat/ChatFeed.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/OtherClan.h"
#include "net/URL.h"
#include "support/OtherProcess.h"

namespace Brindlemark {
namespace {

using Data::TeamDataObject, Data::TeamRole;

/// Ada plays here, and Bela in another game with files of its own, which the test starts. Both play on Ada's
/// server, and wait for each other by what they read in the chat.
class TwoGames : public MainRoad {
  protected:
    bool IsBela() const { return m_files != nullptr; }

    void SetUp() override {
        if (IsBela()) {
            // Set before the base class sets up, so that Bela's game does not touch Ada's files.
            Engine::Files::SetPersistentFolder(m_files);
            Corbeline::URL::s_serverKey = std::getenv("VARNHOLD_SERVER_KEY");
        } else {
            // Only Ada's process prepares a player.
            PreparePlayer([](Data::PlayerData& player) {
                player.rank = 3;
                player.mmr = 400;
                player.resources->coins = 5000;
            });
        }
        MainRoad::SetUp();
        if (IsBela()) {
            m_player.WaitUntil([] { return Corbeline::Config::m_config != nullptr; });
            // Waits for the configuration first, then asks for a new player.
            Settings::playerId = Corbeline::LoginData::NEW_PLAYER;
            Settings::playerName = "Bela";
        }
        WaitForHome();
        m_player.Wait(2);
    }

    void StartOtherGame() {
        // The address is cut from its host on, which drops the scheme, and gets a slash at the
        // end. Without "127" in it, substr would throw.
        const std::string files = Engine::Files::PersistentFolder() + "/Bela",
                          address = Corbeline::Config::m_config->SERVER_BASE,
                          asTyped = address.substr(address.find("127")) + "/";
        Engine::Files::MakeFolder(files);
        // The folder's variable is also the sign by which the new process knows that it is Bela.
        m_otherGame = PlayInOtherProcess(ThisTest(), {{"VARNHOLD_SECOND_GAME", files},
                                                      {"VARNHOLD_SERVER", asTyped},
                                                      {"VARNHOLD_SERVER_KEY", Corbeline::URL::s_serverKey}});
    }
    void TearDown() override {
        if (m_otherGame != 0) {
            int status = -1;
            // After a failure here Bela may wait for something that will not come, so that game is
            // ended at once instead of holding up waitpid.
            if (HasFailure()) kill(m_otherGame, SIGKILL);
            waitpid(m_otherGame, &status, 0);
            // Zero means that the other process ended normally and without a failed check.
            EXPECT_EQ(status, 0) << "Bela's game";
        }
        MainRoad::TearDown();
    }

    /// The other game takes its time.
    void WaitForOther(const std::function<bool()>& condition, const char* what) {
        constexpr double kSeconds = 90;
        // Each look at the condition also moves this game on by a step; otherwise it would stand
        // still and never receive what it waits for.
        const auto step = [&] {
            Step();
            return condition();
        };
        if (!::WaitUntil(step, kSeconds)) throw std::runtime_error(std::string("waited in vain for ") + what);
    }
    void WaitForText(const char* text) {
        WaitForOther([=, this] { return m_player.Sees(text); }, text);
    }

    static ClanChat& Chat() { return *Lobby()->m_clanChat; }
    void Open() {
        Lobby()->CallAction(ClanState::ACTION_OPEN);
        m_player.WaitForState<ClanChatStateSubMenu>();
        m_player.WaitFor("OpenMessageWriting");
    }
    void Write(const std::string& text) {
        m_player.Tap("OpenMessageWriting");
        m_player.Type(text);
        m_player.Wait(0.2);
        m_player.Press(Engine::Key::Enter);
    }
    // Makes a request look synchronous. The callback writes to a local variable, so this must not
    // return before it was called. Only success is listened for.
    void Ask(const std::function<void(const Corbeline::RequestCallbacks&)>& request) {
        bool isDone = false;
        request({.ok = {&TheGame(), [&](HttpC*) { isDone = true; }}});
        m_player.WaitUntil([&] { return isDone; }, "the server");
    }
    /// Somebody's role, as this game knows it.
    void WaitForRole(const std::string& name, TeamRole role) {
        // The clan and a member's role can both be absent while the data is still on its way,
        // which counts as not yet.
        const auto isIt = [&] {
            const TeamDataObject* clan = Self().teamData;
            return clan && std::ranges::any_of(*clan->members, [&](const Data::PlayerProfileData* member) {
                       return member->name == name && member->team && member->team->role == role;
                   });
        };
        WaitForOther(isIt, "the role");
    }
    // Needs the clan's data to be loaded. The text is empty if nobody has the name.
    static std::string IdOf(const std::string& name) {
        for (const Ref<Data::PlayerProfileData>& member : *Self().teamData->members)
            if (member->name == name) return member->playerId;
        return "";
    }

    void PlayAda();
    void PlayBela();

  private:
    // Read when the fixture is made, so IsBela can already be asked in SetUp.
    const char* const m_files = std::getenv("VARNHOLD_SECOND_GAME");
    pid_t m_otherGame = 0;
};
INSTANTIATE_TEST_SUITE_P(WideScreen, TwoGames, kWide);

// Founds the clan, lets Bela in, asks for fragments, hands over the lead and goes into battle,
// where Ada is thrown out.
void TwoGames::PlayAda() {
    FoundClan("Night Owls", "OWL", TeamDataObject::JoinType::Apply);
    m_player.WaitUntil([] { return Self().team; }, "the clan");
    // Only now, because Bela searches for the clan once and takes the first result.
    StartOtherGame();
    Open();
    WaitForText("AcceptApplication");
    m_player.Tap("AcceptApplication");
    WaitForText("Thank you!");
    Write("Who has fragments?");

    m_player.Tap("RequestFragments");
    AskForFragments("SpearmanGroup");
    m_player.WaitUntil([] { return Self().fragmentRequest; }, "the request");
    // Read before the gifts are waited for. Three of twenty arrive, so the amount must grow by 3.
    const int before = Self().resources->GetFragmentAmount("SpearmanGroup");
    WaitForText("3/20");
    EXPECT_EQ(Self().resources->GetFragmentAmount("SpearmanGroup"), before + 3);

    const std::string bela = IdOf("Bela");
    // One step after the other, each waiting for the server, so that the next finds the role
    // already changed.
    Ask([&](const auto& done) { TeamDataObject::Promote(bela, TeamRole::Member, done); });
    Ask([&](const auto& done) { TeamDataObject::Promote(bela, TeamRole::Elder, done); });
    Ask([&](const auto& done) { TeamDataObject::TransferLeadership(bela, TeamRole::CoLeader, done); });
    // The server has agreed by now, but this game still has to hear of it.
    WaitForRole("Bela", TeamRole::Leader);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(2);
    m_player.Wait(1);
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    Open();
    // This is Bela's sign to throw Ada out, so it must not be sent before the battle runs.
    Write("Now I fight.");
    WaitForOther([] { return !Self().team; }, "the end");
    // The clan's screen has to close by itself and give the battle back, which is then played to
    // its result.
    m_player.WaitUntil([] { return !TheGame().GetActiveStateOfType<ClanState>(); }, "the battle");
    LookAtResult(battle);
    EXPECT_EQ(Self().kicked->reason, "Snores.");
}

// Applies to the clan, thanks Ada, gives three fragments and, once leader, throws Ada out.
void TwoGames::PlayBela() {
    Ref<TeamDataObject> clan;
    // Throws if the search finds nothing.
    const auto found = [&](HttpC* answer) { clan = Corbeline::AnswerOf<Data::TeamList>(answer)->data.at(0); };
    Data::TeamSearchDataObject::SearchTeamByTag("OWL", {.ok = {&TheGame(), found}});
    m_player.WaitUntil([&] { return clan; }, "the clan");
    New<OtherClanPopup>(Lobby(), clan);
    m_player.Tap("Apply");
    m_player.Tap("Send");
    m_player.WaitFor("Applied");
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    // Ada has to read it first. Who looks at the clans then is in hers.
    const auto isMember = [&] {
        bool isIn = false;
        Ask([&](Corbeline::RequestCallbacks done) {
            // Puts itself before the callback from Ask: it notes the answer and then calls the
            // kept one, without which Ask would wait in vain. Ada alone makes one member, so more
            // than one means that Bela is in.
            done.ok = {&TheGame(), [&isIn, told = done.ok](HttpC* c) {
                           isIn = Corbeline::AnswerOf<Data::TeamMembers>(c)->members.size() > 1;
                           told(c);
                       }};
            TeamDataObject::GetMembers(clan->id, done);
        });
        return isIn;
    };
    WaitForOther(isMember, "Ada's answer");
    Open();
    m_player.WaitFor("Ada has let you into Night Owls.");
    m_player.Tap("OK");
    Write("Thank you!");
    WaitForText("Who has fragments?");
    const Data::FragmentRequest* request = nullptr;
    // The request reaches the chat later than the text before it, so the entries are searched
    // again at each step.
    const auto isThere = [&] {
        for (const Ref<ClanChat::Entry>& entry : Chat().GetEntries())
            if (const auto* asked = dynamic_cast<const Data::FragmentRequest*>(entry.Get())) request = asked;
        return request != nullptr;
    };
    WaitForOther(isThere, "the request");
    const int fragments = Self().resources->GetFragmentAmount("SpearmanGroup"),
              coins = Self().resources->coins;
    // The number left is read once, before the first gift. If it were 5, the taps would wait for
    // 4, 3 and 2, so no tap comes before the last gift has counted.
    for (int left = request->donationsLeft, i = 1; i <= 3; ++i) {
        m_player.Tap("Give");
        m_player.WaitUntil([&] { return request->donationsLeft == left - i; }, "the gift");
    }
    WaitForText("3/20");
    EXPECT_EQ(Self().resources->GetFragmentAmount("SpearmanGroup"), fragments - 3);
    // Thirty coins for three gifts, ten for each.
    EXPECT_EQ(Self().resources->coins, coins + 30);
    // Bela needs the lead before the kick, and Ada has to be in battle for it.
    WaitForRole("Bela", TeamRole::Leader);
    WaitForText("Now I fight.");
    Ask([](const auto& done) { TeamDataObject::Kick(IdOf("Ada"), "Snores.", done); });
}

TEST_P(TwoGames, MeetInAClan) {
    // Both processes run this same test and part ways here.
    IsBela() ? PlayBela() : PlayAda();
}

}  // namespace
}  // namespace Brindlemark
