#include "meta/clans/ClanSearch.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Actions.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ClanRules.h"
#include "data/Player.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/MemberProfile.h"
#include "meta/clans/OtherClan.h"
#include "meta/clans/PlayerEntryUI.h"
#include "net/Requests.h"
#include "ui/widgets/Containers.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/WhenSeen.h"

namespace Brindlemark {

using Corbeline::AnswerOf, Corbeline::RequestCallbacks, Corbeline::UICTextbox;
using Data::PlayerProfileData, Data::PlayerSearchDataObject, Data::RatingBucket, Data::TeamDataObject,
    Data::TeamSearchDataObject;
using enum RelativeTo;

// --- What was typed

const SearchText::Rules SearchText::kClans{'#', 2, "clan_search_clan_tag_not_valid_error",
                                           "clan_search_clan_name_not_long_enough_error",
                                           "clan_search_clan_not_enough_parameters_error"},
    SearchText::kPlayers{'@', 3, "clan_not_a_valid_player_tag",
                         "clan_player_search_name_not_long_enough_error",
                         "clan_no_player_search_input_error"};

SearchText SearchText::Read(std::string_view typed, const Rules& rules, bool hasFilters) {
    const std::string text(Trim(typed));
    if (text.empty()) return {.whyNot = hasFilters ? "" : I18n::Translate(rules.nothing)};
    if (text.size() > 1 && text[0] == rules.sign) {
        const std::string tag = ToLower(text.substr(1));
        const bool isTag =
            std::ranges::all_of(tag, [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9'); });
        return isTag ? SearchText{.tag = tag} : SearchText{.whyNot = I18n::Translate(rules.badTag)};
    }
    if (Utf16Length(text) < rules.shortestName)
        return {.whyNot = I18n::Translate(rules.tooShort, {rules.shortestName})};
    return {.name = text};
}

// --- What both forms have

namespace {

/// A form with its results below. One search runs at a time.
class SearchForm : public Corbeline::UIContainerScrollableVertical {
  protected:
    void Construct(UIComponent* content, ClanSearchParentState* screen, bool forPlayers, int rows) {
        UIContainerScrollableVertical::Construct(content, nullptr, "ContainerVerticalScroll");
        m_screen = screen;
        m_vertiList->SetMargins({0.03, 0.03, 0.025, 0.03});
        m_vertiList->SetSpacing(0.015f, ScreenShortest);
        constexpr double kTabs = 0.065, kRow = 0.112;
        const double panelHeight = rows * kRow + 0.025;
        auto* top = Add<UICanvas>(m_vertiList, {.width = 1 * ParentWidth,
                                                .height = (kTabs - 0.004 + panelHeight) * ScreenShortest});
        auto* panel = Add<UICanvas>(
            top, {.height = panelHeight * ScreenShortest, .margins = {0.025, 0.016}, .align = {.y = 0}});
        panel->SetDrawHandler(DrawPlate(ClanPlate::SearchInput));
        const auto label = [](const char* key, bool isOpen) {
            return (isOpen ? ClansStateUI::InlineSprite("magnifying_glass") + " " : "") +
                   I18n::Translate(key);
        };
        Add<ClanSubTabs>(
            top,
            {.width = 0.6 * ParentWidth, .height = kTabs * ScreenShortest, .align = {.y = 1}, .depth = -2},
            std::vector{label("clan_search_toggle_clan_label", !forPlayers),
                        label("clan_search_toggle_player_label", forPlayers)},
            forPlayers ? 1 : 0, Delegate<void(int)>(this, [this](int tab) { m_screen->ShowForm(tab == 1); }));
        m_rows = Add<UIFixedHeightVList>(panel, {.depth = -2});
        static_cast<UIList&>(*m_rows).SetSpacing(0.01f, ScreenShortest);
        m_results = Add<UIVerticalList>(m_vertiList, {.width = 1 * ParentWidth});
        static_cast<UIList&>(*m_results).SetSpacing(0.006f, ScreenShortest);
    }

    UIComponent* AddRow() {
        auto* row = Add<UIFixedWidthHList>(m_rows.Get(), {.height = 1 * Siblings});
        static_cast<UIList*>(row)->SetSpacing(0.02f, ScreenShortest);
        return row;
    }
    static UIComponent* AddPart(UIComponent* row, double width, const char* label) {
        FontData style = ClansStateUI::ClanStateBaseText();
        style.size = 0.03f;
        return AddLabelled(row, {.width = width * Siblings}, I18n::Translate(label), style);
    }
    ClanTextField* AddNameField(const char* label, int maxCharacters) {
        m_name = New<ClanTextField>(AddPart(AddRow(), 1, label),
                                    ClanTextField::Style{.maxCharacters = maxCharacters});
        m_name->SetDoneAction({this, [this](bool isEnter) {
                                   if (isEnter && !m_isSearching) Search();
                               }});
        return m_name;
    }
    template <class Value, class Words>
    static UIToggleSelection* AddChoice(UIComponent* row, const char* label, Value last, Words words) {
        std::vector<std::string> options;
        for (int i = 0; i <= static_cast<int>(last); ++i)
            options.push_back(words(static_cast<Value>(i)));
        return New<UIToggleSelection>(AddPart(row, 1, label), options);
    }
    static UIToggleSelection* AddRatings(UIComponent* row, const char* label) {
        return AddChoice(row, label, RatingBucket::mmr4500plus, [](RatingBucket rating) {
            return ClansStateUI::GetFormattedStringFromPlayerRatingBucket(rating);
        });
    }
    void AddSearchButton(UIComponent* row, double width) {
        auto* place = Add<UICanvas>(row, {.width = width * Siblings});
        ClansStateUI::AddButton(
            place, {.height = 0.072 * ScreenShortest, .align = {.y = 0}},
            ClansStateUI::InlineSprite("magnifying_glass") + " " + I18n::Translate("search_button_label"),
            {this, [this] {
                 m_name->EndTyping();
                 if (!m_isSearching) Search();
             }});
    }

    virtual void Search() = 0;

    /// Tells the player when it won't do.
    bool IsGood(const SearchText& text) {
        if (!text.whyNot.empty()) UIForegroundText::AddDefaultFloatingTextToUIElement(this, text.whyNot);
        return text.whyNot.empty();
    }
    /// For the request that follows. `List` is the answer's record.
    template <class List, class Show>
    RequestCallbacks Begin(Show show) {
        SoundManager::PlayUISound("/UIButtonGeneral");
        ClansStateUI::ClearMessage();
        m_isSearching = true;
        m_results->DestroyChildren();
        ClansStateUI::AddWheel(m_results);
        Update();
        const auto end = [this, show](const List* list) {
            m_isSearching = false;
            if (IsRetired()) return;
            m_results->DestroyChildren();
            if (list) show(list->data);
            Update();
        };
        return {.ok = {this, [end](HttpC* answer) { end(AnswerOf<List>(answer)); }},
                .error = {this, [this, end](const Any& code) {
                              end(nullptr);
                              if (!IsRetired()) ShowClanError(m_screen, code.Get<std::string>());
                          }}};
    }
    void AddResultHeader(bool areThere, const char* title, const char* nothing) {
        if (areThere) {
            ClansStateUI::AddViewHeader(m_results, I18n::Translate(title));
            return;
        }
        auto* line =
            Add<UICanvas>(m_results.Get(), {.width = 1 * ParentWidth, .height = 0.12 * ScreenShortest});
        Add<UICTextbox>(line, {.width = 0.8 * ParentWidth, .depth = -2}, I18n::Translate(nothing),
                        ClansStateUI::ClanStateBaseText(), Align::Center);
    }

    Link<ClanSearchParentState> m_screen{Self()};
    Handle<ClanTextField> m_name;
    Handle<UIFixedHeightVList> m_rows;
    Handle<UIVerticalList> m_results;

  private:
    bool m_isSearching = false;
};

// --- Clans

class ClanSearchUI final : public SearchForm {
  public:
    TYPE_NAME(ClanSearchUI)
    void Construct(UIComponent* content, ClanSearchParentState* screen) {
        SearchForm::Construct(content, screen, false, 3);
        AddNameField("clan_name_search_inputfield_label", Data::ClanLimits::kLongestName);
        UIComponent* choices = AddRow();
        using JoinType = TeamDataObject::JoinType;
        m_joinType = AddChoice(choices, "clan_join_type_toggle_header", JoinType::Closed, [](JoinType type) {
            return ClansStateUI::ColorTag("#" + ClansStateUI::GetApplyTypeFontColors(type).color,
                                          ClansStateUI::GetFormattedStringFromClanJointype(type));
        });
        m_requirement = AddRatings(choices, "clan_join_requirement_toggle_header");
        using Members = TeamSearchDataObject::MemberCountBucket;
        m_members =
            AddChoice(choices, "clan_member_amount_toggle_header", Members::full, [](Members members) {
                return ClansStateUI::GetFormattedStringFromTeamMemberAmountBucket(members);
            });
        UIComponent* last = AddRow();
        m_country = New<ClanCountryField>(AddPart(last, 2, "clan_location_toggle_header"), screen, "", true);
        AddSearchButton(last, 1);
    }

  private:
    void Search() override {
        TeamSearchDataObject search;
        search.joinType = static_cast<TeamDataObject::JoinType>(m_joinType->Index());
        search.ratingBucket = static_cast<RatingBucket>(m_requirement->Index());
        search.memberCountBucket = static_cast<TeamSearchDataObject::MemberCountBucket>(m_members->Index());
        search.location = m_country->Code();
        const bool hasFilters = m_joinType->Index() > 0 || m_requirement->Index() > 0 ||
                                m_members->Index() > 0 || !search.location.empty();
        const SearchText text = SearchText::Read(m_name->Text(), SearchText::kClans, hasFilters);
        if (!IsGood(text)) return;
        search.text = text.name;
        const RequestCallbacks callbacks = Begin<Data::TeamList>(
            [this](const std::vector<Ref<TeamDataObject>>& clans) { ShowFound(clans); });
        text.tag.empty() ? search.SearchTeam(callbacks)
                         : TeamSearchDataObject::SearchTeamByTag(text.tag, callbacks);
    }
    /// The best one comes last.
    void ShowFound(const std::vector<Ref<TeamDataObject>>& clans) {
        AddResultHeader(!clans.empty(), "clan_clan_search_result_list_header",
                        "clan_no_clans_found_seach_result");
        for (size_t i = clans.size(); i-- > 0;) {
            auto* row =
                New<ClanEntryUI>(m_results, *clans[i],
                                 ClanEntryUI::BuildConfig{
                                     .showMemberCount = true, .showJoinType = true, .showRequirement = true});
            row->SetHitAction({this, [this, clan = clans[i]] { New<OtherClanPopup>(m_screen, clan); }});
        }
    }

    Handle<UIToggleSelection> m_joinType, m_requirement, m_members;
    Handle<ClanCountryField> m_country;
};

// --- Players

class PlayerSearchStateUI final : public SearchForm {
  public:
    TYPE_NAME(PlayerSearchStateUI)
    void Construct(UIComponent* content, ClanSearchParentState* screen) {
        constexpr int kMostCharacters = 60;
        SearchForm::Construct(content, screen, true, 2);
        AddNameField("clan_player_search_player_name_label", kMostCharacters);
        UIComponent* choices = AddRow();
        m_status = AddChoice(choices, "clan_player_search_membership_status_toggle_label", 2, [](int index) {
            return ClansStateUI::GetFormattedStringFromPlayerClanStatus(StatusOf(index));
        });
        m_rating = AddRatings(choices, "clan_player_search_rank_toggle_label");
        AddSearchButton(choices, 1);
    }

  private:
    using Status = PlayerSearchDataObject::ClanMemberShipStatus;
    static Status StatusOf(int index) { return static_cast<Status>(index - 1); }

    void Search() override {
        const Ref<PlayerSearchDataObject> search = New<PlayerSearchDataObject>();
        search->ratingBucket = static_cast<RatingBucket>(m_rating->Index());
        search->status = StatusOf(m_status->Index());
        const SearchText text = SearchText::Read(m_name->Text(), SearchText::kPlayers,
                                                 m_rating->Index() > 0 || m_status->Index() > 0);
        if (!IsGood(text)) return;
        search->name = text.name;
        const RequestCallbacks callbacks = Begin<Data::PlayerProfileList>(
            [this](const std::vector<Ref<PlayerProfileData>>& players) { ShowFound(players); });
        text.tag.empty() ? search->SearchPlayer(callbacks)
                         : PlayerSearchDataObject::SearchPlayerByTag(text.tag, callbacks);
    }
    void ShowFound(const std::vector<Ref<PlayerProfileData>>& players) {
        AddResultHeader(!players.empty(), "clan_player_search_result_list_header",
                        "clan_no_players_found_seach_result");
        for (size_t i = 0; i < players.size(); ++i) {
            auto* cell =
                Add<UICanvas>(m_results.Get(), {.width = 1 * ParentWidth, .height = 0.08 * ScreenShortest});
            New<UIWhenSeen>(cell, Delegate<void()>(this, [this, cell, i, player = players[i]] {
                                AddPlayer(cell, player, static_cast<int>(i) + 1);
                            }));
        }
    }
    void AddPlayer(UIComponent* cell, PlayerProfileData* player, int place) {
        auto* row = New<PlayerEntryUI>(
            cell, player,
            PlayerEntryUI::BuildConfig{.ownEntry = player->playerId == m_screen->m_playerData->playerId,
                                       .placement = IntText(place) + ".",
                                       .active = PlayerEntryUI::HasJustPlayed(*player),
                                       .showClanTag = true,
                                       .showClanRole = true,
                                       .showActivity = true,
                                       .showMmr = true});
        row->SetHitAction(
            {this, [this, found = Ref(player)] { New<ViewOwnClanMemberProfile>(m_screen, found.Get()); }});
    }

    Handle<UIToggleSelection> m_status, m_rating;
};

}  // namespace

// --- The tab

void ClanSearchParentState::Construct(const IBmState& shared, UIComponent* content) {
    BmState::Construct(shared);
    m_content = content;
    PassAction(Actions::BACK);
}

void ClanSearchParentState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    ShowForm(false);
}

void ClanSearchParentState::ShowForm(bool forPlayers) {
    m_content->DestroyChildren();
    if (forPlayers)
        New<PlayerSearchStateUI>(m_content, this);
    else
        New<ClanSearchUI>(m_content, this);
    m_content->Update();
}

}  // namespace Brindlemark
