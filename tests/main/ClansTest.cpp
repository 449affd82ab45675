#include "app/FtueManager.h"
#include "backend/Clans.h"
#include "content/I18n.h"
#include "data/Clan.h"
#include "data/ClanRules.h"
#include "framework/EventS.h"
#include "main/MainRoad.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/OwnClan.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/PlayerBanner.h"

namespace Brindlemark {
namespace {

using Data::TeamDataObject;

class Clans : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([this](Data::PlayerData& player) {
            player.rank = m_rank;
            player.mmr = 400;
            player.resources->coins = m_coins;
            player.resources->gems = 1000;
            std::erase(player.ftueList, static_cast<int>(FtueSteps::clanPopup));
        });
        Prepare();
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(2);
    }

    virtual void Prepare() {}

    void Open() {
        m_player.Tap(Lobby()->Find(LobbyControl::Clan));
        m_player.WaitForState<ClanState>();
        m_player.Wait(1);
        if (m_player.Sees("OK")) m_player.Tap("OK");
        m_player.Wait(1);
    }
    static bool IsOpen() { return Main::m_currentGame->GetActiveStateOfType<ClanState>(); }
    void Close() {
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return !IsOpen(); }, "the lobby");
        m_player.Wait(1);
    }
    void WaitForClan(const std::string& name) {
        m_player.WaitUntil([&] { return Self().teamData && Self().teamData->name == name; }, "the clan");
        m_player.WaitForState<ViewOwnClanInfoState>();
        m_player.Wait(2);
    }
    /// Into the first field of the form that is in front, or the one so many behind it.
    void Write(size_t field, const std::string& text) {
        std::vector<const UIComponent*> fields;
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            FindFields(*root, fields);
        m_player.Tap(fields.at(field));
        m_player.Type(text);
        m_player.Wait(0.1);
        m_player.Press(Engine::Key::Enter);
        m_player.Wait(0.3);
    }
    static void FindFields(const UIComponent& component, std::vector<const UIComponent*>& fields) {
        if (dynamic_cast<const ClanTextField*>(&component)) fields.push_back(&component);
        for (const Ref<UIComponent>& child : component.m_childs)
            FindFields(*child, fields);
    }
    /// In a list.
    void TapClan(const std::string& name) {
        const UIComponent* found = nullptr;
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            if (!found) found = FindClan(*root, name);
        ASSERT_TRUE(found) << name;
        m_player.Tap(found);
    }
    const UIComponent* FindClan(const UIComponent& component, const std::string& name) {
        if (dynamic_cast<const ClanEntryUI*>(&component) && m_player.TextOf(&component).starts_with(name))
            return &component;
        for (const Ref<UIComponent>& child : component.m_childs)
            if (const UIComponent* found = FindClan(*child, name)) return found;
        return nullptr;
    }
    static std::string PriceLabel(const char* text, int amount, const char* currency) {
        return I18n::Translate(text, {amount, PriceTextUtil::SpriteOf(currency)});
    }
    void TapFound() { m_player.Tap(PriceLabel("clan_creation_button_label", 1000, "coins")); }

    int m_rank = 3, m_coins = 5000;
};

INSTANTIATE_TEST_SUITE_P(Screens, Clans, kAllScreensAndLobbies);

TEST_P(Clans, AreFoundedChangedAndLeft) {
    TakePicture("clans_1_lobby");
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitFor("OK");
    TakePicture("popup_clans_lesson");
    m_player.Tap("OK");
    m_player.Wait(1);
    TakePicture("clans_2_inbox");
    m_player.Tap("Found");
    m_player.Wait(0.5);
    TapFound();
    m_player.WaitFor("A clan's name has 6 to 20 characters.");
    Write(0, "Night Owls");
    TapFound();
    m_player.WaitFor("A clan's tag has 2 to 3 characters.");
    Write(1, "OWL");
    TakePicture("clans_3_form");
    TapFound();
    WaitForClan("Night Owls");
    TakePicture("clans_4_own");
    EXPECT_EQ(Self().resources->coins, m_coins - 1000);

    m_player.Tap("Edit");
    m_player.Wait(1);
    TakePicture("popup_clan_settings");
    Write(0, " II");
    m_player.Tap(PriceLabel("clan_settins_save_button_label_price", 200, "gems"));
    m_player.Wait(1);
    TakePicture("popup_clan_price");
    m_player.Tap("ACTION_CONFIRM_PAYMENT");
    WaitForClan("Night Owls II");
    TakePicture("clans_5_changed");
    EXPECT_EQ(Self().resources->gems, 800);

    m_player.Tap("Leave");
    m_player.Wait(1);
    TakePicture("popup_clan_leave");
    m_player.TapTwice("Leave");
    m_player.WaitUntil([] { return !IsOpen(); }, "the lobby");
    EXPECT_FALSE(Self().team);
    WaitForAnswers();
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
}

TEST_P(Clans, AreJoinedAsTheyAre) {
    Open();
    m_player.Tap("Show more");
    m_player.Wait(0.5);
    // Escaped letters are shown as they were typed.
    const auto isApplication = [this] { return m_player.Sees("By application"); };
    EXPECT_TRUE(isApplication());
    TapClan("Nine Sails");
    m_player.WaitFor("Apply");
    m_player.Wait(1);
    TakePicture("clans_6_other");
    m_player.Tap("Apply");
    m_player.Wait(1);
    TakePicture("popup_clan_apply");
    m_player.Tap("Send");
    m_player.WaitFor("Applied");
    m_player.Tap("Applied");
    m_player.WaitFor("You have applied already. Give them some time to answer.");
    m_player.Tap("Report");
    m_player.Wait(1);
    m_player.TapTwice("Report");
    m_player.WaitFor("Please give a reason.");
    Write(0, "Too many sails");
    m_player.Tap("Report");
    m_player.WaitFor("Thank you. We will look at this clan.");
    m_player.Wait(0.5);

    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);

    TapClan("Brothers of the Ford");
    m_player.Tap("Join");
    WaitForClan("Brothers of the Ford");
    TakePicture("clans_7_joined");
    m_player.Tap("Edit");
    m_player.WaitFor("Only leaders and co-leaders can edit the clan.");
    Close();
    TakePicture("clans_8_button");
}

/// Who is in a clan, and hears of it what the server tells whoever looks for an opponent.
class ClanNews : public Clans {
  protected:
    void SetUp() override {
        Clans::SetUp();
        Open();
        TapClan("Brothers of the Ford");
        m_player.Tap("Join");
        WaitForClan("Brothers of the Ford");
        Close();
    }
    static void Hear(Data::ClanUpdateDataObject& news) {
        news.clanUpdate = true;
        Self().UpdateClan(news);
        EventS::SendEvent(UICPlayerBanner::EVENT_SOURCE, UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED);
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, ClanNews, kBothLobbies);

TEST_P(ClanNews, OfAKickClosesTheScreenOverABattleThatGoesOn) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    Lobby()->CallAction(ClanState::ACTION_OPEN);  // as a message over the battle does
    m_player.WaitForState<ClanState>();
    m_player.Wait(1);
    TakePicture("clans_a_battle");
    m_player.Wait(60);
    EXPECT_EQ(battle->m_subState, BattleSubState::BATTLE) << "it waits";
    const Ref<Data::ClanUpdateDataObject> news = New<Data::ClanUpdateDataObject>();
    news->kicked = New<KickReason>();
    news->kicked->reason = "Snores.";
    Hear(*news);
    m_player.WaitUntil([] { return !IsOpen(); }, "the battle");
    LookAtResult(battle);

    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitFor("You were removed from your clan. Snores.");
    TakePicture("popup_clan_kicked");
    m_player.Tap("OK");
    m_player.Wait(1);
    Close();
    m_player.Tap(Lobby()->Find(LobbyControl::Clan));
    m_player.WaitForState<ClanState>();
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("OK")) << "they know";
}

/// Members of two clans have asked the player to join.
class InvitedToClans : public Clans {
  protected:
    void Prepare() override {
        const Ref<Backend::SampleGame> game =
            Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
        Backend::Realm realm(Backend::ServerFolder());
        realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
        const std::string self = realm.Find<Backend::Commons>("")->lastPlayer;
        auto* standing = realm.Edit<Backend::Standing>(self);
        if (!standing) standing = &realm.Add<Backend::Standing>(self);
        for (const Ref<Backend::SampleClan>& clan : game->clans) {
            if (clan->name != "Iron Thistle" && clan->name != "Quiet Company") continue;
            auto* invitation = New<Data::TeamInviteDataObject>();
            invitation->_id = ObjectId::Parse("7fffffff" + clan->id.substr(8)).value();
            invitation->clanId = clan->id;
            invitation->inviterId = clan->members[0];
            invitation->inviteeId = self;
            standing->invites.emplace_back(invitation);
        }
        realm.Keep();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, InvitedToClans, kAllScreens);

TEST_P(InvitedToClans, DeclineAndAccept) {
    EXPECT_EQ(m_player.TextOf(Lobby()->Find(LobbyControl::Clan)), "2");
    Open();
    m_player.WaitFor("You are invited");
    m_player.WaitFor("Show more");
    TakePicture("clans_9_invited");
    m_player.Tap("Decline Quiet Company");
    m_player.WaitUntil([] { return Self().teamInvites.size() == 1; });
    m_player.Wait(0.5);
    TapClan("Iron Thistle");
    m_player.Tap("Accept");
    WaitForClan("Iron Thistle");
    EXPECT_TRUE(Self().teamInvites.empty());
}

}  // namespace
}  // namespace Brindlemark
