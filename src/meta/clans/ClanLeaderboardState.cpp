#include "meta/clans/ClanLeaderboardState.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Actions.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/ServerTexts.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/Leaderboards.h"
#include "meta/clans/MemberProfile.h"
#include "meta/clans/OtherClan.h"
#include "meta/clans/PlayerEntryUI.h"
#include "meta/clans/TopRankedRewards.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/widgets/InfiniteScroll.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using Corbeline::ServerTime, Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextbox,
    Corbeline::UICTextFitted;
using Data::PlayerData, Data::PlayerProfileData, Data::TeamDataObject;
using enum RelativeTo;

// --- What a board shows

namespace {

/// A player or a clan.
struct BoardEntry final : Object {
    Ref<PlayerProfileData> player;
    PlayerEntryUI::BuildConfig playerLook;
    Ref<TeamDataObject> clan;
    ClanEntryUI::BuildConfig clanLook;
};

std::string OrdinalText(size_t place) {
    return IntText(static_cast<int>(place)) + ".";
}

/// Of the five best players, who get rewards: as ColorsByDirection has them.
constexpr const char* kBestEdges[][8] = {
    {"1fd3c4", "ffffff", "6ef5af", "1fd3c4", "148d91", "148d91", "148d91", "148d91"},
    {"fec150", "ffda5a", "ffc853", "d29f42", "b18638", "a27b35", "b18638", "b38838"},
    {"dde9f0", "faffff", "e5f2f9", "b7c1c6", "9aa2a7", "858d92", "9aa2a7", "9ca4a9"},
    {"f2a152", "ffb65d", "fba755", "c88544", "a97039", "956434", "a97039", "aa713a"},
    {"ef9988", "ffad9a", "f89f8e", "c57e71", "a66b5f", "8f5f55", "a66b5f", "a86c60"},
};

}  // namespace

struct LeaderboardContent {
    void Add(PlayerProfileData* player, PlayerEntryUI::BuildConfig look) {
        look.showClanTag = look.showMmr = true;
        auto* entry = New<BoardEntry>();
        entry->player = player;
        entry->playerLook = std::move(look);
        entries.emplace_back(entry);
    }
    /// Those of clans that the game doesn't know are left out, but keep their places.
    void Add(TeamDataObject* clan, const ClanEntryUI::BuildConfig& look) {
        if (!clan) return;
        auto* entry = New<BoardEntry>();
        entry->clan = clan;
        entry->clanLook = look;
        entry->clanLook.showMemberCount = true;
        entries.emplace_back(entry);
    }
    /// Whoever isn't among the best stands below them.
    void AddOwnClan(const PlayerData& self, ClanEntryUI::BuildConfig look) {
        if (entries.empty() || !self.team || !self.teamData ||
            std::ranges::any_of(entries, [](const BoardEntry* entry) { return entry->clanLook.ownClan; }))
            return;
        look.ownClan = true;
        look.placement = "-";
        Add(self.teamData.Get(), look);
    }

    std::vector<Ref<BoardEntry>> entries;
};

// --- From the server's records

namespace {

bool IsOwn(const TeamDataObject& clan, const PlayerData& self) {
    return self.teamData && self.teamData->id.Value() == clan.id.Value();
}

TeamDataObject* FindClan(const std::vector<Ref<TeamDataObject>>& clans, std::string_view id) {
    const auto found =
        std::ranges::find_if(clans, [id](const TeamDataObject* clan) { return clan->id.Value() == id; });
    return found == clans.end() ? nullptr : found->Get();
}

LeaderboardContent ContentOf(const ClanLeaderboardEntries& board, const PlayerData& self) {
    LeaderboardContent content;
    for (size_t i = 0; i < board.clans.size(); ++i) {
        TeamDataObject* clan = board.clans[i];
        const int* mmr = board.leaderboardMmr.Find(clan->id.Value());
        content.Add(clan, {.ownClan = IsOwn(*clan, self),
                           .placement = OrdinalText(i + 1),
                           .showTrophies = true,
                           .mmr = mmr ? *mmr : clan->mmr});
    }
    content.AddOwnClan(self, {.showTrophies = true});
    return content;
}

LeaderboardContent ContentOf(const PlayerLeaderboardEntries& board, const PlayerData& self) {
    LeaderboardContent content;
    bool isOwnThere = false;
    size_t place = 0;
    for (size_t i = 0; i < board.players.size(); ++i) {
        PlayerProfileData* player = board.players[i];
        const int* known = board.leaderboardMmr.Find(player->playerId);
        const int mmr = known ? *known : player->mmr;
        // Who has the same rating has the same place, and gets the same chest.
        if (i == 0 || mmr != content.entries.back()->playerLook.mmr) place = i + 1;
        PlayerEntryUI::BuildConfig look{
            .ownEntry = player->playerId == self.playerId, .placement = OrdinalText(place), .mmr = mmr};
        if (place <= std::size(kBestEdges) && std::ranges::count(board.top5players, player->playerId) > 0)
            look.bevelColors.assign(std::begin(kBestEdges[place - 1]), std::end(kBestEdges[place - 1]));
        isOwnThere = isOwnThere || look.ownEntry;
        content.Add(player, std::move(look));
    }
    if (!isOwnThere && !content.entries.empty()) {
        const int place = self.leaderBoardPos;
        content.Add(New<PlayerProfileData>(self),
                    {.ownEntry = true, .placement = place > 1 ? IntText(place) + "." : "-"});
    }
    return content;
}

LeaderboardContent ContentOf(const Data::RaidLeaderboard& board, const PlayerData& self) {
    LeaderboardContent content;
    for (size_t i = 0; i < board.entries.size(); ++i) {
        const Data::RaidLeaderboardEntry& entry = *board.entries[i];
        TeamDataObject* clan = FindClan(board.clans, entry._id.Text());
        content.Add(clan, {.ownClan = clan && IsOwn(*clan, self),
                           .placement = OrdinalText(i + 1),
                           .raidScore = entry.raidScore});
    }
    content.AddOwnClan(self, {.raidScore = self.teamData ? self.teamData->raidScore : 0});
    return content;
}

LeaderboardContent ContentOf(const GrbClanLeaderboardData& board, const PlayerData& self) {
    LeaderboardContent content;
    for (size_t i = 0; i < board.entries.size(); ++i) {
        const GrbClanLeaderboardEntry& entry = *board.entries[i];
        TeamDataObject* clan = FindClan(board.clans, entry.teamId);
        content.Add(clan, {.ownClan = clan && IsOwn(*clan, self),
                           .placement = OrdinalText(i + 1),
                           .heartsClaimed = entry.heartsClaimed});
    }
    content.AddOwnClan(self, {.heartsClaimed = self.teamData ? self.teamData->heartsClaimed : 0});
    return content;
}

// --- The list

class BoardRow final : public IPoolableUI {
  public:
    TYPE_NAME(BoardRow)
    void Create(const Any& data) override {
        SetTouchable();
        Place({.width = 0.955 * ParentWidth, .height = 0.09 * ScreenShortest, .depth = -3});
        UpdateContent(data);
    }
    void UpdateContent(const Any& data) override {
        m_entry = data.As<BoardEntry>();
        DestroyChildren();
        UICButton* row = nullptr;
        if (m_entry->player)
            row = New<PlayerEntryUI>(this, m_entry->player, m_entry->playerLook);
        else
            row = New<ClanEntryUI>(this, *m_entry->clan, m_entry->clanLook);
        row->SetHitAction({this, &BoardRow::Open});
        Update();
    }
    Any GetDataObject() const override { return m_entry; }
    void Release() override { m_entry = nullptr; }
    bool LimitAllocating() const override { return true; }

  private:
    void Open() {
        const Ref<BmState> screen = ScreenOf(*this);
        if (!screen || !m_entry) return;
        if (m_entry->player)
            New<ViewOwnClanMemberProfile>(screen, m_entry->player.Get());
        else
            New<OtherClanPopup>(screen, m_entry->clan);
    }

    Link<BoardEntry> m_entry{Self()};
};

class BoardProvider final : public IDataProvider {
  public:
    TYPE_NAME(BoardProvider)
    explicit BoardProvider(const LeaderboardContent& content) : m_entries(content.entries) {}
    Any GetData(int index) override {
        if (index < 0 || index >= static_cast<int>(m_entries.size())) return {};
        return m_entries[static_cast<size_t>(index)];
    }

  private:
    const std::vector<Ref<BoardEntry>> m_entries;
};

}  // namespace

// --- The boards

using ShowBoard = Delegate<void(const LeaderboardContent&)>;

struct ClanLeaderboardState::Board {
    const char* label;
    bool hasEras, hasRewards;
    int (*count)(const Leaderboards& all);
    bool (*ask)(Leaderboards& all, int age, const Ref<PlayerData>& self, const ShowBoard& show);
};

template <class Record, Ref<BoardCache<Record>> Leaderboards::* kCache>
static int Count(const Leaderboards& all) {
    return (all.*kCache)->m_count;
}

template <class Record, Ref<BoardCache<Record>> Leaderboards::* kCache>
static bool Ask(Leaderboards& all, int age, const Ref<PlayerData>& self, const ShowBoard& show) {
    return (all.*kCache)->GetEntries(age, {show.Target(), [self, show](Record* board) {
                                               show(board ? ContentOf(*board, *self) : LeaderboardContent());
                                           }});
}

const ClanLeaderboardState::Board ClanLeaderboardState::kBoards[] = {
    {"leaderboard_tab_topClans", false, false, &Count<ClanLeaderboardEntries, &Leaderboards::m_clans>,
     &Ask<ClanLeaderboardEntries, &Leaderboards::m_clans>},
    {"leaderboard_tab_topPlayers", false, true, &Count<PlayerLeaderboardEntries, &Leaderboards::m_players>,
     &Ask<PlayerLeaderboardEntries, &Leaderboards::m_players>},
    {"leaderboard_tab_topRaidClans", false, false, &Count<Data::RaidLeaderboard, &Leaderboards::m_raids>,
     &Ask<Data::RaidLeaderboard, &Leaderboards::m_raids>},
    {"leaderboard_tab_topGRBRaidClans", true, false,
     &Count<GrbClanLeaderboardData, &Leaderboards::m_worldRaids>,
     &Ask<GrbClanLeaderboardData, &Leaderboards::m_worldRaids>},
};

// --- The tab

void ClanLeaderboardState::Construct(const IBmState& shared, UIComponent* content) {
    BmState::Construct(shared);
    m_content = content;
    PassAction(Actions::BACK);
}

State* ClanLeaderboardState::ForWorldRaids(const IBmState& shared) {
    const auto* board = std::ranges::find(kBoards, true, &Board::hasEras);
    ClanNotes::Current().m_nextBoard = static_cast<int>(board - kBoards);
    return New<ClanState>(shared, ClanTab::Leaderboards);
}

void ClanLeaderboardState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    m_leaderboards = &Leaderboards::Current();
    m_pools = New<UIPoolController>();
    m_pools->AddPoolDefinition<BoardRow>(
        {nullptr, [](const Any& data) { return data.As<BoardEntry>() != nullptr; }});
    const int first = ClanNotes::Current().m_nextBoard;

    auto* page = Add<UIFixedHeightVList>(m_content.Get(), {.margins = {0.006, 0.006, 0.018, 0}});
    std::vector<std::string> labels;
    for (const Board& board : kBoards)
        labels.push_back(I18n::Translate(board.label));
    Add<ClanSubTabs>(
        page, {.height = 0.07 * ScreenShortest, .margins = {0.02, 0}, .depth = -2}, labels, first,
        Delegate<void(int)>(this, [this](int board) { Show(board, m_ages[kBoards[board].hasEras]); }));
    auto* bar = Add<UICanvas>(page, {.height = 0.1 * ScreenShortest, .margins = {0.02, 0.01}});
    bar->SetDrawHandler(DrawPlate(ClanPlate::SearchInput));
    m_seasonBar = bar;
    m_list = Add<UICanvas>(page, {.height = 1 * Siblings});
    m_content->Update();
    Show(first, 0);
    m_leaderboards->LoadPast({this, &ClanLeaderboardState::PastIsKnown});
}

void ClanLeaderboardState::Execute() {
    BmState::Execute();
    if (!m_time) return;
    const std::string time = TimeText();
    if (time != m_time->Text()) m_time->SetText(time);
}

void ClanLeaderboardState::Exit() {
    BmState::Exit();
    if (m_list) m_list->DestroyNow();
    if (m_pools) m_pools->Destroy();
}

void ClanLeaderboardState::PastIsKnown() {
    if (IsRetired() || !m_list) return;
    // The board may be one that nobody could be asked for before.
    if (kBoards[m_board].hasEras)
        Show(m_board, m_ages[true]);
    else
        ShowSeason();
}

void ClanLeaderboardState::Show(int board, int age) {
    const Board& kind = kBoards[board];
    m_board = board;
    const int count = kind.count(*m_leaderboards);
    m_ages[kind.hasEras] = age = std::clamp(age, 0, std::max(count - 1, 0));
    ShowSeason();

    const int asked = ++m_asked;
    const auto show = [this, asked](const LeaderboardContent& content) {
        if (asked == m_asked && !IsRetired() && m_list) ShowContent(content);
    };
    const bool isWaiting = kind.hasEras && !m_leaderboards->m_eras;
    if (!isWaiting && kind.ask(*m_leaderboards, age, m_playerData, {this, show})) return;
    m_list->DestroyChildren();
    Add<UILoadingCircle>(m_list.Get(), {.width = 0.12 * ScreenShortest, .height = 0.12 * ScreenShortest});
    m_list->Update();
}

void ClanLeaderboardState::ShowContent(const LeaderboardContent& content) {
    m_list->DestroyChildren();
    if (content.entries.empty()) {
        Add<UICTextbox>(m_list.Get(), {.width = 0.8 * ParentWidth, .depth = -2},
                        I18n::Translate("leaderboard_not_available"), ClansStateUI::ClanStateBaseText(),
                        Align::Center);
    } else {
        auto* rows = New<UIInfiniteScrollableCanvas>(m_list, m_pools, New<BoardProvider>(content));
        rows->SetStartMargin(0.014f, ScreenShortest);
        rows->SetVerticalSpacing(0.007f, ScreenShortest);
    }
    m_list->Update();
}

// --- Its season

std::string ClanLeaderboardState::SeasonText() const {
    const bool hasEras = kBoards[m_board].hasEras;
    const auto age = static_cast<size_t>(m_ages[hasEras]);
    if (hasEras) {
        const GrbClanLeaderboardMetas* eras = m_leaderboards->m_eras;
        return eras && age < eras->grbClanLeaderboardMeta.size()
                   ? I18n::Translate(FillIn(eras->grbClanLeaderboardMeta[age]->eraName))
                   : "";
    }
    const int season = m_leaderboards->m_season - m_ages[false];
    std::string era = "current_era_name";
    if (m_leaderboards->m_seasons)
        for (const LeaderboardMetas::Meta* meta : m_leaderboards->m_seasons->teamMetas)
            if (meta->seasonNumber == season) era = meta->eraName;
    return I18n::Translate(era) + " - " + I18n::Translate("season") + " " +
           IntText(GameManager::GetSeasonNumber(season));
}

/// How long it still takes, or for how long it is over.
std::string ClanLeaderboardState::TimeText() const {
    if (kBoards[m_board].hasEras) return "";
    DateTime end = GameConfig::m_seasonConfig->endTime;
    if (m_ages[false] > 0) {
        if (!m_leaderboards->m_seasons) return "";
        for (const LeaderboardMetas::Meta* meta : m_leaderboards->m_seasons->teamMetas)
            if (meta->seasonNumber == m_leaderboards->m_season - m_ages[false]) end = meta->seasonEndTime;
    }
    const TimeSpan left = end - ServerTime::UtcNow();
    constexpr double kHour = 3600;
    if (left.TotalSeconds() > kHour)
        return ReplaceAll(I18n::Translate("time_left", {std::string(), AgeInWords(left, 2)}), "  ", " ");
    const bool isOver = left.TotalSeconds() < 0;
    const ShortAge time = AgeInShort(isOver ? ServerTime::UtcNow() - end : left);
    return I18n::Translate(isOver ? "ended_ago" : "time_left", {time.count, time.unit});
}

void ClanLeaderboardState::ShowSeason() {
    const Board& kind = kBoards[m_board];
    const int age = m_ages[kind.hasEras];
    m_seasonBar->DestroyChildren();
    auto* row = Add<UIFixedWidthHList>(m_seasonBar.Get(), {.depth = -2});
    static_cast<UIList*>(row)->SetSpacing(0.015f, ScreenShortest);
    const auto addButton = [](UIComponent* place, const char* picture, const char* name,
                              const Delegate<void()>& action) {
        auto* button =
            Add<UICButton>(place, {.width = 1 * ParentHeight, .margins = 0, .align = {.x = 0}}, action);
        button->RemoveDrawHandler();
        EntityManager::AddTagForEntity(button->m_entity, name);
        return Add<UICSpriteFitted>(button, {.height = 0.9 * ParentHeight}, SpriteS::GetFrame(picture));
    };
    const auto addArrow = [&](const char* name, int by) {
        const bool isOpen = age + by >= 0 && age + by < kind.count(*m_leaderboards);
        auto* arrow = addButton(row, isOpen ? "button_toggle_arrow" : "button_toggle_arrow_inactive", name,
                                {this, [this, isOpen, by] {
                                     if (!isOpen) return;
                                     SoundManager::PlayUISound("/UISliderValueChange");
                                     Show(m_board, m_ages[kBoards[m_board].hasEras] + by);
                                 }});
        if (by > 0) TransformS::SetScale(arrow->m_TC, Vector3(-1, 1, 1));
    };
    Add<UICanvas>(row, {.width = 1 * Siblings});
    addArrow("previousSeason", 1);
    auto* label = Add<UICanvas>(row, {.width = 0.52 * ParentWidth, .margins = {0.015, 0.004}});
    label->SetDrawHandler(DrawPlate(ClanPlate::InactiveSearchTab));
    const std::string time = TimeText();
    Add<UICTextFitted>(label,
                       {.height = (time.empty() ? 0.8 : 0.55) * ParentHeight,
                        .align = {.y = time.empty() ? 0.5 : 1},
                        .depth = -2},
                       SeasonText(), ClansStateUI::ClanSubTabFont());
    if (!time.empty())
        m_time = Add<UICTextFitted>(label, {.height = 0.42 * ParentHeight, .align = {.y = 0}, .depth = -2},
                                    time, ClansStateUI::ClanStateDarkerText());
    addArrow("nextSeason", -1);
    auto* last = Add<UICanvas>(row, {.width = 1 * Siblings});
    if (kind.hasRewards)
        addButton(last, "raid_boss_info", "OpenTopRankedPlayerRewardInformation",
                  {this, [this] { ExplainTopRankedRewards(this); }});
    m_seasonBar->Update();
}

}  // namespace Brindlemark
