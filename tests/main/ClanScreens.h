/*
 * Gives tests of the clan screens a player who can afford a clan, and the steps that they share.
 * SetUp prepares the player, lets a subclass change more through Prepare, and then starts the game
 * and waits for the lobby. From there Open leads into the clan state and Close back out. The
 * finders walk the tree of UI components depth first from each root, and what they find is tapped
 * through m_player. Most helpers need the clan state to be open, while FoundClan works from the
 * lobby too.
 */
#pragma once

#include "common/FtueManager.h"
#include "content/I18n.h"
#include "data/Clan.h"
#include "data/ClanRules.h"
#include "main/MainRoad.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/OwnClan.h"
#include "meta/clans/PlayerEntryUI.h"
#include "meta/shop/Prices.h"

namespace Brindlemark {

/// Without its screens. The clan comes with the answer.
inline void FoundClan(const char* name, const char* tag, Data::TeamDataObject::JoinType joinType) {
    const Ref<Data::TeamDataObject> clan = New<Data::TeamDataObject>();
    clan->name = name;
    clan->clanTag = tag;
    clan->joinType = joinType;
    clan->location = "DE";
    clan->bannerID = Data::ClanBannerId(3);
    const auto founded = [](HttpC* answer) {
        auto* lobby = Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>();
        // Joined gets the team from the answer, so Self().teamData can't be relied on until the
        // answer has come. The method FoundClan below waits for that.
        ClanState::Joined(lobby, Corbeline::AnswerOf<Data::TeamCreationDataObject>(answer)->team, nullptr);
    };
    clan->CreateTeam({.ok = {Main::m_currentGame, founded}});
}

/// In the lobby of a player who can found a clan, and into the clans from there.
class ClanScreens : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([this](Data::PlayerData& player) {
            player.rank = m_rank;
            player.mmr = 400;
            player.resources->coins = m_coins;
            player.resources->gems = 1000;
            // With this step out of the list, the first visit to the clans brings up a lesson with
            // an OK button, which Open taps away.
            std::erase(player.ftueList, static_cast<int>(FtueSteps::clanPopup));
        });
        // Has to come before MainRoad::SetUp, so that what an override writes for the backend is
        // there when the game starts.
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
        // teamData is null until the player is in a clan, so it is checked before its name is
        // read.
        m_player.WaitUntil([&] { return Self().teamData && Self().teamData->name == name; }, "the clan");
        m_player.Tap("clan_info_header");
        m_player.WaitForState<ViewOwnClanInfoState>();
        m_player.Wait(2);
    }
    /// Into the first field of the form that is in front, or the one so many behind it.
    void Write(size_t field, const std::string& text) {
        std::vector<const UIComponent*> fields;
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            FindFields(*root, fields);
        m_player.Tap(fields.at(field));
        // Typing adds to what the field already holds: " II" in a field with "Night Owls" leaves
        // "Night Owls II".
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
        // A failed ASSERT_TRUE leaves this method before the null pointer is tapped, but the test
        // that called it goes on.
        ASSERT_TRUE(found) << name;
        m_player.Tap(found);
    }
    const UIComponent* FindClan(const UIComponent& component, const std::string& name) {
        // The beginning of the row's text is enough, so "Night Owls" would match "Night Owls II"
        // as well. The first hit wins.
        if (dynamic_cast<const ClanEntryUI*>(&component) && m_player.TextOf(&component).starts_with(name))
            return &component;
        for (const Ref<UIComponent>& child : component.m_childs)
            if (const UIComponent* found = FindClan(*child, name)) return found;
        return nullptr;
    }
    /// The first one in a list, unless somebody is named.
    void TapPlayer(const std::string& name = "") {
        const PlayerEntryUI* found = nullptr;
        // The list may be made anew meanwhile.
        m_player.WaitUntil(
            [&] {
                // Forgotten at each try, since a row found earlier may have gone with the old
                // list.
                found = nullptr;
                for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
                    if (!found) found = FindPlayer(*root, name);
                return found && m_player.CanTouch(found);
            },
            "the player's row");
        m_player.Tap(found);
        m_player.Wait(1);
    }
    static const PlayerEntryUI* FindPlayer(const UIComponent& component, const std::string& name) {
        const auto* row = dynamic_cast<const PlayerEntryUI*>(&component);
        // Rows without a profile are passed over, even when no name is asked for.
        if (row && row->m_profile && (name.empty() || row->m_profile->name == name)) return row;
        for (const Ref<UIComponent>& child : component.m_childs)
            if (const auto* found = FindPlayer(*child, name)) return found;
        return nullptr;
    }
    void FoundClan(const char* name, const char* tag) {
        // The namespace is needed because this method hides the free function of the same name.
        Brindlemark::FoundClan(name, tag, Data::TeamDataObject::JoinType::Open);
        m_player.WaitUntil([&] { return Self().teamData && Self().teamData->name == name; }, "the clan");
    }
    static std::string PriceLabel(const char* text, int amount, const char* currency) {
        return I18n::Translate(text, {amount, PriceTextUtil::SpriteOf(currency)});
    }
    void TapFound() { m_player.Tap(PriceLabel("clan_creation_button_label", 1000, "coins")); }

    // Rank 3 is the lowest that may found a clan. Founding costs 1000 coins, so 4000 are left.
    int m_rank = 3, m_coins = 5000;
};

}  // namespace Brindlemark
