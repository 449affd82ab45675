#pragma once

#include <tuple>

#include "data/Raid.h"
#include "meta/raids/RaidKind.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

namespace Data {
class PlayerProfileData;
}

class PlayerEntryUI;
class UIRaidBoardTabs;
class UIRaidRows;

/// Who fought in a raid, by the tiers of rewards that they are in. A tap on a tier's chest shows what is in
/// it; one on a player opens their profile.
///
/// Rows are made when they come into view, and their profiles are asked for together.
class UIRaidBoard final : public UICanvas {
  public:
    TYPE_NAME(UIRaidBoard)
    /// With a number of rows, there is room for just as many.
    void Construct(UIComponent* parent, const RaidKind& kind, Data::PlayerData* player, int rows = 0);

    void ShowBoard(Data::RaidBoard board);
    /// Has room for so many tiers of one player, and shows them whole.
    void ScrollToOwn(int tiers = 3);
    /// When others have fought meanwhile. The list is made anew and keeps its place.
    void BringUpToDate();
    /// It is there at once; none for who has no place.
    PlayerEntryUI* OwnRow() const;
    void Step() override;

    struct Placed {
        int number = 0;  ///< from 1, through all tiers
        Data::RaidBoardEntry entry;
        bool isListed = true;  ///< else the player stands behind those that are
    };

  private:
    friend UIRaidRows;
    /// What the rows show of each player: hearts, damage and rations.
    using Results = std::vector<std::tuple<std::string, int64_t, int64_t, int>>;
    static Results ResultsOf(const std::vector<Data::RaidBoardEntry>& entries);
    void AddBorder(bool isLower);
    void AddTier(UIComponent* list, int number, std::span<const Placed> places);
    void AddRequirement(UIComponent* tier, const Data::RaidRewardTier& rewards);
    void OpenRewards(int tier);
    PlayerEntryUI* AddRow(UIComponent* rows, const Placed& place);
    void ExplainDamage(const Data::RaidParticipation& results);
    void TakeProfiles(const std::vector<Ref<Data::PlayerProfileData>>& profiles);

    const RaidKind* m_kind = nullptr;
    Link<Data::PlayerData> m_player{Self()};
    int m_rowCount = 0;
    Link<Data::RaidState> m_raid{Self()};
    Data::RaidBoard m_board = Data::RaidBoard::Damage;
    std::vector<Placed> m_places;
    Results m_results;  ///< that were known when the list was made
    /// Those of the world; the clan has its own. None for who is asked for.
    Dropped<OrderedMap<std::string, Ref<Data::PlayerProfileData>>> m_profiles{Self()};
    std::vector<std::string> m_toAskFor;
    bool m_isAsking = false;

    Handle<UICanvas> m_area;
    Handle<Corbeline::UIContainerScrollableVertical> m_scroller;
    Handle<UIRaidBoardTabs> m_tabs;
    std::vector<Handle<UIRaidRows>> m_tiers;
    std::vector<Handle<UIComponent>> m_newSigns;
};

}  // namespace Brindlemark
