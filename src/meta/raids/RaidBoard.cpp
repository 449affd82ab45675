#include "meta/raids/RaidBoard.h"

#include <cmath>
#include <map>

#include "base/Numbers.h"
#include "common/BmState.h"
#include "content/I18n.h"
#include "data/Clan.h"
#include "data/Player.h"
#include "data/SettingsRecords.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/MemberProfile.h"
#include "meta/clans/PlayerEntryUI.h"
#include "meta/raids/RaidLooks.h"
#include "meta/raids/RaidRewards.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted,
    Corbeline::UIContainerScrollableVertical;
using Data::PlayerProfileData;
using enum RelativeTo;

// Heights of the screen.
constexpr double kRow = 0.070224, kRowWithGap = kRow + 0.008;

/// The players of one tier.
class UIRaidRows final : public UICanvas {
  public:
    TYPE_NAME(UIRaidRows)
    void Construct(UIComponent* tier, UIRaidBoard* board, std::span<const UIRaidBoard::Placed> places) {
        UICanvas::Construct(tier, false, "Rows");
        m_board = board;
        m_places = places;
        const auto own =
            std::ranges::find(places, board->m_player->playerId,
                              [](const UIRaidBoard::Placed& place) { return place.entry.playerId; });
        if (own != places.end()) m_ownRow = AddRow(static_cast<int>(own - places.begin()));
        if (places.empty())
            Add<UICanvas>(this, PlaceOf(0))->SetDrawHandler(UIDrawDelegate(nullptr, [](UIComponent* c) {
                UIPainter painter(c);
                painter.Fill(painter.RoundedRect(0.18f * c->m_actualHeight, 4),
                             VerticalGradient{"#00000040", "#00000050"});
            }));
    }

    void Step() override {
        UICanvas::Step();
        if (m_actualWidth <= 0) return;
        const Rect rows = GetRectInScreenSpace(), window = m_board->m_area->GetRectInScreenSpace();
        const double top = rows.y + rows.height;
        const int count = static_cast<int>(m_places.size());
        const int first = std::max(TruncToInt32((top - window.y - window.height) / kRowWithGap), 0);
        const int end = std::min(TruncToInt32(std::ceil((top - window.y) / kRowWithGap)), count);
        std::erase_if(m_rows, [&](const auto& row) {
            const bool isSeen = row.first >= first && row.first < end,
                       stays = isSeen || row.second == m_ownRow;
            if (!stays) row.second->DestroyNow();
            return !stays;
        });
        for (int i = first; i < end; ++i) {
            if (!m_rows.contains(i)) AddRow(i)->Update();
        }
    }

    void ShowProfiles() {
        for (const auto& [place, row] : m_rows) {
            const auto* profile =
                m_board->m_profiles.Find(m_places[static_cast<size_t>(place)].entry.playerId);
            if (profile && *profile && !row->m_profile) row->ShowProfile(*profile);
        }
    }

    size_t Count() const { return m_places.size(); }

    /// What has to be in the middle, so that the own row and as many others as fit are seen whole.
    UIComponent* MiddleAroundOwn(int rows) {
        const int count = static_cast<int>(Count()), half = rows / 2;
        if (rows < 1) return m_ownRow;
        if (count < rows) return m_parent;
        const auto own = std::ranges::find(m_rows, m_ownRow, [](const auto& row) { return row.second; });
        auto* middle = Add<UICanvas>(this, PlaceOf(std::clamp(own->first, half, count - 1 - half)));
        middle->Update();
        return middle;
    }

    Handle<PlayerEntryUI> m_ownRow;

  private:
    static UIPlace PlaceOf(int i) {
        return {
            .height = kRow * ScreenHeight, .align = {.y = 1}, .offset = {0, -i * kRowWithGap, ScreenHeight}};
    }
    PlayerEntryUI* AddRow(int i) {
        PlayerEntryUI* row = m_board->AddRow(this, m_places[static_cast<size_t>(i)]);
        row->Place(PlaceOf(i));
        m_rows[i] = row;
        return row;
    }

    Link<UIRaidBoard> m_board{Self()};
    std::span<const UIRaidBoard::Placed> m_places;
    std::map<int, Handle<PlayerEntryUI>> m_rows;  ///< those that are there, by place in the tier
};

// --- The board

void UIRaidBoard::Construct(UIComponent* parent, const RaidKind& kind, Data::PlayerData* player, int rows) {
    UICanvas::Construct(parent, false, "Raid board");
    m_rowCount = rows;
    m_kind = &kind;
    m_player = player;
    m_raid = kind.State(*player);
    m_area = Add<UICanvas>(this, {.margins = {0.02, 0.05, ScreenHeight}});
    m_area->SetDrawHandler(
        {UIConfig::WoodMaterial(), &UIMaterialWood::PopupScrollableContentWithOuterStoneDrawHandler});
    for (const float side : {0.0f, 1.0f})
        Add<UISprite>(this, {.width = 0.02 * ParentWidth, .align = {.x = side}, .depth = -19},
                      SpriteS::GetFrame("raid_board_post"));
    AddBorder(false);
    AddBorder(true);
    if (kind.Boards().size() > 1) {
        m_tabs = Add<UIRaidBoardTabs>(this, {.align = {0, 0.6}, .offset = {-0.91, 0, OwnWidth}, .depth = 5},
                                      kind, Delegate<void(Data::RaidBoard)>(this, &UIRaidBoard::ShowBoard));
        m_tabs->Choose(Data::RaidBoard::Damage);
    } else {
        ShowBoard(Data::RaidBoard::Damage);
    }
}

/// The picture is its left half: an end, what stretches, and a part of the middle.
void UIRaidBoard::AddBorder(bool isLower) {
    constexpr float kEnd = 61.26f, kMiddle = 38.45f;
    auto* border = Add<UIFixedWidthHList>(
        this, {.height = 0.055 * ScreenHeight, .align = {.y = isLower ? 0 : 1}, .depth = -20});
    for (int i = 0; i < 6; ++i) {
        const bool isRight = i > 2;
        const int part = isRight ? 5 - i : i;
        Frame* frame = SpriteS::GetFrame(m_kind->Picture("raid_reward_leaderboard_decoration"));
        const float starts[] = {0, kEnd, frame->width - 1 - kMiddle, frame->width - 1};
        frame->x += starts[part];
        frame->width = starts[part + 1] - starts[part];
        frame->flipX = isRight;
        frame->flipY = isLower;
        const UILength width = part == 1 ? 1 * Siblings : frame->width / frame->height * OwnHeight;
        Add<UISprite>(border, {.width = width}, frame);
    }
}

void UIRaidBoard::ShowBoard(Data::RaidBoard board) {
    const bool isFirst = !m_scroller;
    m_board = board;
    m_tiers.clear();
    m_newSigns.clear();
    m_area->DestroyChildren();
    auto* window = New<UICanvas>(m_area);
    if (m_rowCount > 0)
        window->Place({.height = (m_rowCount * kRowWithGap + kRowWithGap - kRow) * ScreenHeight});
    // Below the last tier there is as much room as above it.
    m_scroller = Add<UIContainerScrollableVertical>(window, {.margins = {0, 0, 0, 0.04, ScreenHeight}});
    m_scroller->CreateTopAndBottomGradients(-10);
    if (!m_raid || !m_raid->Run()) return;

    m_results = ResultsNow();
    m_places.clear();
    bool hasOwn = false;
    int number = 0;
    const std::span tiers = m_raid->Tiers();
    const int last = static_cast<int>(tiers.size());
    const bool isWorlds = m_kind->mode == GameMode::GRB;
    for (Data::RaidBoardEntry& entry : m_raid->GetLeaderboardEntries(board)) {
        ++number;
        const bool isOwn = entry.playerId == m_player->playerId;
        hasOwn = hasOwn || isOwn;
        // In the world's last tier are all others.
        if (isOwn || !isWorlds || entry.tier < last) m_places.emplace_back(number, std::move(entry));
    }
    Data::RaidParticipation* own = m_raid->Own(m_player->playerId);
    if (isWorlds && !hasOwn && own && number > 0)
        m_places.emplace_back(number + 1, Data::RaidBoardEntry{last, m_player->playerId, own}, false);

    auto next = m_places.cbegin();
    for (int tier = 1; tier <= last; ++tier) {
        const auto end = std::find_if(next, m_places.cend(),
                                      [tier](const Placed& place) { return place.entry.tier > tier; });
        // Who has a place needs none among the others.
        if (isWorlds && tier == last && hasOwn && next == end) break;
        if (tier > 1) New<UICategoryDivider>(m_scroller->m_vertiList);
        AddTier(m_scroller->m_vertiList, tier, std::span(next, end));
        next = end;
    }
    if (isFirst) return;
    ScrollToOwn();
    m_area->Update();
}

UIRaidBoard::Results UIRaidBoard::ResultsNow() const {
    Results results;
    for (const Data::RaidBoardEntry& entry : m_raid->GetLeaderboardEntries(m_board))
        results.emplace_back(entry.playerId, entry.results->lifeDamage, entry.results->GetTotalDamage(),
                             entry.results->rationsUsed);
    return results;
}

void UIRaidBoard::BringUpToDate() {
    Data::RaidState* raid = m_kind->State(*m_player);
    // The next raid has another boss than the screen around.
    if (!raid || !raid->Run() || !m_raid || !m_raid->Run() || raid->Run()->_id != m_raid->Run()->_id) return;
    m_raid = raid;
    if (ResultsNow() == m_results) return;
    const Vector2 place = m_scroller->ScrollPosition();
    ShowBoard(m_board);
    m_scroller->SetScrollPosition(place.x, place.y);
}

PlayerEntryUI* UIRaidBoard::OwnRow() const {
    const auto tier = std::ranges::find_if(m_tiers, [](const auto& rows) { return rows->m_ownRow; });
    return tier == m_tiers.end() ? nullptr : (*tier)->m_ownRow.Get();
}

void UIRaidBoard::ScrollToOwn(int tiers) {
    const auto own = std::ranges::find_if(m_tiers, [](const auto& rows) { return rows->m_ownRow; });
    if (own == m_tiers.end()) return;
    if ((*own)->Count() > 1) return m_scroller->SetScrollPositionToChild((*own)->MiddleAroundOwn(m_rowCount));
    // The middle is a tier, or what parts two of them.
    const auto& parts = m_scroller->m_vertiList->m_childs;
    auto middle = std::ranges::find(parts, (*own)->m_parent);
    if (tiers % 2 == 0) middle = middle + 1 == parts.end() ? middle - 1 : middle + 1;
    m_scroller->SetScrollPositionToChild(*middle);
}

// --- Tiers

void UIRaidBoard::AddTier(UIComponent* list, int number, std::span<const Placed> places) {
    const Data::RaidRewardTier& rewards = m_raid->Tiers()[static_cast<size_t>(number) - 1];
    const double rows = kRowWithGap * static_cast<double>(std::max<size_t>(places.size(), 1));
    auto* tier = Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = (0.086 + rows) * ScreenHeight});

    auto* button = Add<UICButton>(tier,
                                  {.width = 0.12 * ScreenHeight,
                                   .height = 0.12 * ScreenHeight,
                                   .margins = 0,
                                   .align = {0, 1},
                                   .offset = {0.015, -0.022, ScreenHeight},
                                   .depth = -3},
                                  Delegate<void()>(this, [this, number] { OpenRewards(number); }));
    button->SetDrawHandler(DrawnForTier(rewards));
    AddRaidTierEmblem(button, *m_kind, rewards, *m_raid);
    if (!m_kind->HasSeen(&RaidKind::Seen::m_lastSeenRewards, *m_raid))
        m_newSigns.emplace_back(Add<UICNotificationSingle>(
            button, {.align = {1, 1}, .offset = {0.45, 0.55, OwnHeight}, .depth = -8}, RewardNotification,
            0));
    AddRequirement(tier, rewards);
    m_tiers.emplace_back(Add<UIRaidRows>(tier,
                                         {.width = 1 * ParentWidth,
                                          .height = rows * ScreenHeight,
                                          .margins = {0.15, 0.025, 0, 0, ScreenHeight},
                                          .align = {.y = 0},
                                          .offset = {0, 0.025, ScreenHeight},
                                          .depth = -3},
                                         this, places));
}

/// The hearts that a member of a clan has to take for it.
void UIRaidBoard::AddRequirement(UIComponent* tier, const Data::RaidRewardTier& rewards) {
    const auto* clans = dynamic_cast<const Data::RaidData*>(m_raid.Get());
    const int hearts = clans ? clans->LifeDamageRequirement(rewards) : 0;
    if (hearts < 1) return;
    auto* line = Add<UIFixedWidthHList>(tier, {.width = 0.6 * ParentWidth,
                                               .height = 0.034 * ScreenHeight,
                                               .align = {1, 1},
                                               .offset = {-0.06, -0.022, ScreenHeight},
                                               .depth = -3});
    static_cast<UIList*>(line)->SetSpacing(0.2f, OwnHeight);
    FontData font = RaidFont();
    font.colors.color = DebugDraw::ColorToHex(RaidTierLook::Of(rewards).text);
    Add<UICTextFitted>(line, {.width = 1 * Siblings}, I18n::Translate("raid_reward_tier_requires"), font)
        ->SetTextAlign(Align::Right);
    Add<UICSpriteFitted>(line, {.width = 1.12 * ParentHeight, .height = 1.12 * ParentHeight},
                         SpriteS::GetFrame(m_kind->Picture("raid_boss_heart")));
    Add<UICTextFitted>(line, {.width = 1.2 * ParentHeight}, IntText(hearts), font)->SetTextAlign(Align::Left);
}

void UIRaidBoard::OpenRewards(int tier) {
    New<UIRaidRewards>(GetState(), *m_kind, m_raid, tier)->SetCloseAction({this, [this] {
                                                                               for (const auto& sign :
                                                                                    m_newSigns)
                                                                                   if (sign) sign->Destroy();
                                                                               m_newSigns.clear();
                                                                           }});
}

// --- Players

PlayerEntryUI* UIRaidBoard::AddRow(UIComponent* rows, const Placed& place) {
    const std::string& id = place.entry.playerId;
    const Ref<Data::RaidParticipation> results = place.entry.results;
    const bool isOwn = id == m_player->playerId, isWorlds = m_kind->mode == GameMode::GRB;
    const bool countsTries = m_board == Data::RaidBoard::Tries;
    Ref<PlayerProfileData> profile;
    if (isOwn) {
        profile = New<PlayerProfileData>(*m_player);
    } else if (auto* member = m_player->teamData ? m_player->teamData->FindMember(id) : nullptr) {
        profile = member;
    } else if (const Ref<PlayerProfileData>* known = m_profiles.Find(id)) {
        profile = *known;
    } else {
        m_profiles.Set(id, nullptr);
        m_toAskFor.push_back(id);
    }
    auto* row = New<PlayerEntryUI>(
        rows, profile,
        PlayerEntryUI::BuildConfig{
            .ownEntry = isOwn,
            .placement = IntText(place.number) + ".",
            .active = isOwn || (m_player->teamData && m_player->teamData->online.contains(id)),
            .showActivity = !isWorlds || !place.isListed,
            .showRaidScore = countsTries ? results->tries : m_kind->TotalDamage(*results),
            .showRaidScoreInfo = {this, [this, results] { ExplainDamage(*results); }},
            .showRaidDamage = results->lifeDamage,
            .showRaidRations = results->rationsUsed,
            .attemptsLeaderboard = countsTries,
            .isGRB = isWorlds,
            .bevelColors =
                RaidTierLook::Of(m_raid->Tiers()[static_cast<size_t>(place.entry.tier) - 1]).bevels});
    row->SetHitAction({row, [row] {
                           if (row->m_profile)
                               New<ViewOwnClanMemberProfile>(ScreenOf(*row), row->m_profile.Get());
                       }});
    return row;
}

/// The battles that count, from the best.
void UIRaidBoard::ExplainDamage(const Data::RaidParticipation& results) {
    std::vector<int64_t> damages = results.damages;
    std::ranges::sort(damages, std::greater());
    auto* tooltip = New<UICToolTipCustomizable>(
        this, TooltipForm{.width = 0.42 * ScreenHeight, .offset = {-0.25, 0, OwnWidth}});
    tooltip->AddHeader(I18n::Translate("raid_damage_info_header"), "#729DC7");
    tooltip->AddText(I18n::Translate("raid_damage_info_description"));
    for (size_t i = 0; i < Data::RaidParticipation::COUNTED_TRIES; ++i) {
        auto* line = Add<UICanvas>(tooltip->m_contentList,
                                   {.width = 0.8 * ParentWidth, .height = 0.03 * ScreenHeight});
        const auto addText = [line](const std::string& text, Align align) {
            New<UICTextFitted>(line, text, RaidFont())->SetTextAlign(align);
        };
        addText(IntText(static_cast<int>(i) + 1) + ".", Align::Left);
        addText(i < damages.size() ? ClansStateUI::GroupDigits(damages[i]) : "-", Align::Right);
    }
    tooltip->Open();
}

void UIRaidBoard::Step() {
    UICanvas::Step();
    if (m_isAsking || m_toAskFor.empty()) return;
    m_isAsking = true;
    PlayerProfileData::GetManyFromServer(
        std::exchange(m_toAskFor, {}),
        {this,
         [this](Data::PlayerProfileList* answer) {
             TakeProfiles(answer ? answer->data : std::vector<Ref<PlayerProfileData>>());
         }},
        {this, [this](HttpC*) { TakeProfiles({}); }});
}

void UIRaidBoard::TakeProfiles(const std::vector<Ref<PlayerProfileData>>& profiles) {
    if (IsRetired()) return;
    m_isAsking = false;
    for (const Ref<PlayerProfileData>& profile : profiles)
        if (profile) m_profiles.Set(profile->playerId, profile);
    for (const Handle<UIRaidRows>& tier : m_tiers)
        tier->ShowProfiles();
}

}  // namespace Brindlemark
