#pragma once

#include <optional>

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

namespace Data {
class PlayerProfileData;
}

/// A player on one line: in clans, searches, on leaderboards and after raids. A tap does what the list gives
/// it to do.
class PlayerEntryUI final : public Corbeline::UICButton {
  public:
    TYPE_NAME(PlayerEntryUI)
    /// What the row shows beside portrait and name.
    struct BuildConfig {
        bool ownEntry = false;  ///< the player's own row is green
        std::string placement;  ///< "1."
        bool active = false;    ///< the player is in the game
        bool showClanTag = false, showClanRole = false, showDonations = false;
        bool showActivity = false;  ///< "Online", or when the player was last there
        bool showMmr = false;
        std::optional<int> mmr;  ///< in place of the one that the player has now
        // Of raids. What is less than 0 isn't shown.
        int64_t showRaidScore = -1;
        Delegate<void()> showRaidScoreInfo;  ///< what a sign beside the score explains; none without a sign
        int64_t showRaidDamage = -1;
        int showRaidRations = -1;
        bool attemptsLeaderboard = false;  ///< the score counts attempts
        bool isGRB = false;                ///< the raid is that of the whole world
        /// For the best ones: eight colours, as ColorsByDirection has them.
        std::vector<UIColor> bevelColors;
    };

    /// Without a profile it shows that it waits for one.
    void Construct(UIComponent* parent, Data::PlayerProfileData* profile, BuildConfig config);

    void ShowProfile(Data::PlayerProfileData* profile);

    /// They count as being in the game where nobody hears of their coming and going.
    static bool HasJustPlayed(const Data::PlayerProfileData& profile);

    // Without such a field these do nothing.

    /// Counts to that score within some seconds.
    void TickRaidScore(int64_t target, float seconds);
    void SetRaidScore(double score);
    /// What the next count begins with.
    void SetPreviusRaidScore(int64_t score);
    void SetRaidDamage(int64_t damage);
    void Step() override;

    /// None while it is loaded.
    Link<Data::PlayerProfileData> m_profile{Self()};

  private:
    void Build();
    void AddName(UIComponent* list);
    void AddActivity(UIComponent* block);
    void AddStats(UIComponent* list);
    void Draw(UIComponent* c);
    void ShowRaidScore(double score);

    Dropped<BuildConfig> m_config{Self()};
    Handle<UITextBase> m_raidScoreText, m_raidDamageText;
    double m_targetRaidScore = 0, m_currentRaidScore = 0;
    float m_raidScoreTickTimer = 0, m_raidScoreTickTime = 0;
};

}  // namespace Brindlemark
