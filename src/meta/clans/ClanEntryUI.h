#pragma once

#include <optional>

#include "data/Clan.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// A clan on one line: in searches, among recommendations and on leaderboards. A tap does what the list gives
/// it to do.
class ClanEntryUI final : public Corbeline::UICButton {
  public:
    TYPE_NAME(ClanEntryUI)
    /// What the row shows beside banner and name.
    struct BuildConfig {
        bool ownClan = false;   ///< the player's own is green
        std::string placement;  ///< "1."
        bool showMemberCount = false, showJoinType = false, showRequirement = false;
        bool showTrophies = false;
        std::optional<int> mmr;  ///< in place of what the clan has now
        std::optional<int> raidScore;
        std::optional<int> heartsClaimed;  ///< of the raid of the whole world, in place of trophies
        std::string invitedBy;             ///< a second line says who invites the player
        std::string role;                  ///< of the player whose clan it is
    };
    void Construct(UIComponent* parent, const Data::TeamDataObject& clan, const BuildConfig& config);
};

}  // namespace Brindlemark
