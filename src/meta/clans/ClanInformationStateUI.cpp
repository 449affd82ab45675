#include "meta/clans/ClanInformationStateUI.h"

#include <algorithm>
#include <tuple>

#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ClanRules.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/RichText.h"
#include "framework/Entity.h"
#include "framework/SortingAlgorithms.h"
#include "meta/clans/ClanCountries.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/PlayerEntryUI.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICTextbox,
    Corbeline::UICTextFitted;
using Data::PlayerProfileData, Data::TeamDataObject;
using enum RelativeTo;

// --- The order of members

namespace {

struct Member {
    const PlayerProfileData& profile;
    bool isOnline;
};

/// Whoever has more comes first, by the second number among equals.
using Rating = std::pair<int64_t, int64_t>;

struct MemberOrder {
    const char* text;
    Rating (*of)(const Member& member);
    /// In place of it, for names.
    bool (*goesBefore)(const Member& a, const Member& b) = nullptr;
};

/// Of names that only differ in case, small letters come first.
bool IsListedBefore(const std::string& a, const std::string& b) {
    const auto key = &ClansStateUI::SortingKey;
    return std::tuple(key(a), ToLower(a), b) < std::tuple(key(b), ToLower(b), a);
}

constexpr MemberOrder kOrders[] = {
    {"clan_sort_type_role",
     [](const Member& m) { return Rating{static_cast<int>(m.profile.team->role), m.profile.mmr}; }},
    {"clan_sort_type_mmr", [](const Member& m) { return Rating{m.profile.rank, m.profile.mmr}; }},
    {"clan_sort_type_donations",
     [](const Member& m) { return Rating{m.profile.GetDonationValueInCurrentSeason(), m.profile.mmr}; }},
    {"clan_sort_type_last_login",
     [](const Member& m) { return Rating{m.isOnline, m.profile.LastActivity().Ticks()}; }},
    {"clan_sort_type_alphabetical", nullptr,
     [](const Member& a, const Member& b) { return IsListedBefore(a.profile.name, b.profile.name); }},
    {"clan_sort_type_join_date",
     [](const Member& m) { return Rating{-m.profile.team->joinDate.Ticks(), 0}; }},
};

const MemberOrder& ChosenOrder() {
    return kOrders[ClanNotes::Current().m_memberOrder];
}

}  // namespace

// --- The clan

void ClanInformationStateUI::Construct(UIComponent* container, const std::string& ownPlayerId,
                                       MemberAction memberAction) {
    UIContainerScrollableVertical::Construct(container, nullptr, "ContainerVerticalScroll");
    m_ownPlayerId = ownPlayerId;
    m_memberAction = std::move(memberAction);
    m_vertiList->SetSpacing(0.01f, ScreenShortest);
    m_vertiList->SetMargins({0.02, 0.02, 0.055, 0.03});
    m_header = Add<UICanvas>(m_vertiList, {.width = 1 * ParentWidth, .height = 0.44 * ScreenShortest});
    auto* row = Add<UICanvas>(m_vertiList, {.width = 1 * ParentWidth, .height = 0.06 * ScreenShortest});
    m_order = ClansStateUI::AddButton(row, {.width = 0.3 * ParentWidth, .align = {.x = 1}}, "",
                                      {this, &ClanInformationStateUI::ChangeOrder});
    EntityManager::AddTagForEntity(m_order->m_entity, "PressSortButton");
    m_memberList = Add<UIVerticalList>(m_vertiList, {.width = 1 * ParentWidth});
    static_cast<UIList&>(*m_memberList).SetSpacing(0.006f, ScreenShortest);
}

void ClanInformationStateUI::ShowClan(const TeamDataObject& clan) {
    m_header->DestroyChildren();
    auto* panel = Add<UICanvas>(m_header, {.margins = {0.02, 0.02, 0.05, 0.015}});
    panel->SetDrawHandler(DrawPlate(ClanPlate::Boards));
    ClansStateUI::AddClanNameBanner(panel, clan);

    auto* upper = Add<UIFixedWidthHList>(panel, {.height = 0.78 * ParentHeight, .align = {.y = 1}});
    static_cast<UIList*>(upper)->SetSpacing(0.015f, ScreenShortest);
    Add<UICBundledFittedTexture>(upper, {.width = 0.62 * ParentHeight}, clan.bannerID);
    auto* description = Add<UICTextbox>(upper, {.width = 1 * Siblings}, Engine::RichText::Escape(clan.desc),
                                        ClansStateUI::DescriptionFont(), Align::TopLeft);
    description->SetDepthOffset(-2);
    description->SetMinMaxFontSize(ClansStateUI::kReadable, ClansStateUI::DescriptionFont().size,
                                   ScreenShortest);
    AddFacts(Add<UICanvas>(upper, {.width = 1.4 * Siblings, .margins = {0.014, 0.008}}), clan);

    auto* lower = Add<UIFixedWidthHList>(panel, {.height = 0.17 * ParentHeight, .align = {.y = 0}});
    static_cast<UIList*>(lower)->SetSpacing(0.015f, ScreenShortest);
    m_buttons = Add<UIFixedWidthHList>(lower, {.width = 1.2 * Siblings});
    static_cast<UIList&>(*m_buttons).SetSpacing(0.015f, ScreenShortest);
    AddScores(Add<UIFixedWidthHList>(lower, {.width = 1 * Siblings}), clan);
}

void ClanInformationStateUI::AddFacts(UIComponent* place, const TeamDataObject& clan) {
    place->SetDrawHandler(DrawPlate(ClanPlate::WhiteTextField));
    const int members = clan.members.IsNull() ? clan.memberCount : static_cast<int>(clan.members->size());
    const std::pair<const char*, std::string> facts[] = {
        {"members", IntText(members) + " / " + IntText(Data::ClanLimits::kMembers)},
        {"jointype", ClansStateUI::GetFormattedStringFromClanJointype(clan.joinType)},
        {"requirements", ClansStateUI::FormatJoinRequirement(clan.joinReq)},
        {"location", ClanCountries::NameOf(clan.location)},
        {"clan_player_facing_id", "#" + clan.uniqueTag.Value()},
        {"clan_info_donations", IntText(clan.GetDonationValueInCurrentSeason())},
    };
    auto* list = New<UIFixedHeightVList>(place);
    for (const auto& [label, value] : facts) {
        auto* line = Add<UIFixedWidthHList>(list, {.height = 1 * Siblings, .depth = -2});
        static_cast<UIList*>(line)->SetSpacing(0.01f, ScreenShortest);
        FontData labelStyle = ClansStateUI::ClanStateCyanText(),
                 valueStyle = ClansStateUI::ClanStateDarkerText();
        labelStyle.size = valueStyle.size = 0.03f;
        Add<UICTextFitted>(line, {.width = 1 * Siblings}, I18n::Translate(label), labelStyle)
            ->SetTextAlign(Align::Left);
        Add<UICTextbox>(line, {.width = 1.15 * Siblings}, value, valueStyle, Align::Left);
    }
}

void ClanInformationStateUI::AddScores(UIComponent* place, const TeamDataObject& clan) {
    static_cast<UIList*>(static_cast<UIFixedWidthHList*>(place))->SetSpacing(0.01f, ScreenShortest);
    const auto add = [place](const std::string& text) {
        auto* box = Add<UICanvas>(place, {.width = 1 * Siblings, .margins = {0.25, 0.16, OwnHeight}});
        box->SetDrawHandler(DrawPlate(ClanPlate::Dark));
        Add<UICTextFitted>(box, {.depth = -2}, text, BMUIConfig::GetSeasonCurrentMmrFontData());
    };
    if (Lobby* lobby = Lobby::Current()) lobby->AddRaidScore(place, clan);
    add(ClansStateUI::InlineSprite("deb_trophy_small") + " " + IntText(clan.mmr));
    auto* info =
        Add<UIInfoButton>(place, {.width = 0.9 * ParentHeight, .height = 0.9 * ParentHeight},
                          UICToolTip::Paragraph{.content = I18n::Translate("clan_info_rating_info")});
    EntityManager::AddTagForEntity(info->m_entity, "Rating info");
}

UICButton* ClanInformationStateUI::AddClanButton(const std::string& label, Delegate<void()> action,
                                                 ButtonColorScheme scheme) {
    return ClansStateUI::AddButton(m_buttons, {.width = 1 * Siblings}, label, std::move(action), scheme);
}

// --- Its members

void ClanInformationStateUI::ShowThatItWaits() {
    m_memberList->DestroyChildren();
    ClansStateUI::AddWheel(m_memberList);
}

void ClanInformationStateUI::ShowMembers(const ClanNotes::Members& members, std::optional<Online> online) {
    m_members = members;
    m_online = std::move(online);
    ShowRows();
}

void ClanInformationStateUI::ChangeOrder() {
    SoundManager::PlayUISound("/UIButtonSmall");
    int& order = ClanNotes::Current().m_memberOrder;
    order = (order + 1) % static_cast<int>(std::size(kOrders));
    ShowRows();
    Update();
}

void ClanInformationStateUI::ShowRows() {
    std::erase_if(m_members, [](const PlayerProfileData* member) { return !member || !member->team; });
    const auto isOnline = [this](const PlayerProfileData& member) {
        return m_online ? m_online->contains(member.playerId) : PlayerEntryUI::HasJustPlayed(member);
    };
    const MemberOrder& order = ChosenOrder();
    const auto goesBefore = [&](const Ref<PlayerProfileData>& a, const Ref<PlayerProfileData>& b) {
        const Member first{*a, isOnline(*a)}, second{*b, isOnline(*b)};
        return order.goesBefore ? order.goesBefore(first, second) : order.of(first) > order.of(second);
    };
    SortingAlgorithms::InsertionSort(m_members, 0, static_cast<int>(m_members.size()) - 1, goesBefore);

    auto* label = static_cast<UITextBase*>(m_order->m_childs.back().Get());
    label->SetText(ClansStateUI::InlineSprite("sort_arrow_down") + " " + I18n::Translate(order.text));
    m_memberList->DestroyChildren();
    for (size_t i = 0; i < m_members.size(); ++i) {
        PlayerProfileData* member = m_members[i];
        auto* row =
            New<PlayerEntryUI>(m_memberList, member,
                               PlayerEntryUI::BuildConfig{.ownEntry = member->playerId == m_ownPlayerId,
                                                          .placement = IntText(static_cast<int>(i) + 1) + ".",
                                                          .active = isOnline(*member),
                                                          .showClanRole = true,
                                                          .showDonations = true,
                                                          .showActivity = true,
                                                          .showMmr = true});
        row->SetHitAction({this, [this, chosen = Ref(member)] {
                               if (m_memberAction) m_memberAction(chosen);
                           }});
    }
}

}  // namespace Brindlemark
