#pragma once

#include <array>

#include "common/GameMode.h"
#include "meta/widgets/Titles.h"
#include "ui/widgets/FrameworkComponents.h"

class EventC;

namespace Brindlemark {

class ArtifactMiniIcon;
class PlayerInventoryData;

namespace Artifacts {
class ArtifactInventoryItem;
}

namespace Data {
class PlayerData;
class PlayerProfileData;
class TitleDataObject;
}  // namespace Data

/// A player's nameplate: name, title, portrait, clan, and below it what the player has reached.
class UICPlayerBanner : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICPlayerBanner)
    static constexpr const char *EVENT_SOURCE = "EVENT_SOURCE",
                                *EVENT_PLAYER_CLAN_BANNER_CHANGED = "EVENT_PLAYER_CLAN_BANNER_CHANGED";

    /// The player's own, who may change their clan meanwhile.
    void Construct(UIComponent* parent, Data::PlayerData* playerData, GameMode gameMode,
                   bool forStatsScreen = false);
    /// Anybody's. An opponent's is flipped: the portrait is on the right.
    void Construct(UIComponent* parent, Data::PlayerProfileData* profile, bool flipped, GameMode gameMode,
                   bool forStatsScreen = false);

    /// Rating, rate of wins and place on the leaderboard, which only ranked battles show.
    void SetMmrVisibilityState(bool visible, bool opponent, bool onlyWinRate);
    void ChangeGameMode(GameMode gameMode);
    /// The portrait to the left, on a banner that isn't flipped.
    void FlipDatShit();
    /// Those of an army, below the name, instead of those that were there.
    void CreateArtifactSlotsOnBanner(const std::vector<Ref<Artifacts::ArtifactInventoryItem>>& artifacts);
    /// From now on the row also has the slots that are empty, and tells what could be done about each. A tap
    /// leads to the army's artifacts.
    void LetArtifactsBeChanged();
    /// None when the banner doesn't show it.
    ArtifactMiniIcon* GetArtifactMiniIcon(std::string_view artifactID) const;
    /// After the artifacts on the banner have changed: makes room for them.
    void PlaceStatBoxes();

    /// The key of its text; "" without a title.
    std::string TitleText() const;
    /// "#12"; "" for somebody without a place.
    static std::string FormatPlayerLeaderboardPositionToString(int position);

    // --- What other banners replace.

    /// Has the banner show these data when it is built next.
    virtual void SetPlayerData(Data::PlayerData* playerData);
    /// Builds all of it anew. The artifacts go.
    virtual void CreateBanner();
    virtual void CreatePortrait();
    virtual void CreateTitle();
    virtual void CreateClanElements(UIComponent* parent);
    virtual std::string GetUserName() const;

    /// What is shown, never none.
    Ref<Data::PlayerProfileData> m_playerProfileData;
    /// None on banners of others.
    Ref<Data::PlayerData> m_playerData;
    GameMode m_gameMode = GameMode::NONE;

    Link<UICanvas> m_bannerCanvas{Self()}, m_portraitCanvas{Self()}, m_nameBgCanvas{Self()},
        m_titleCanvas{Self()}, m_clanCanvas{Self()};
    Link<Corbeline::UICBundledFittedTexture> m_banner{Self()}, m_nameBg{Self()};
    Link<Corbeline::UICTextFitted> m_nameText{Self()};
    /// These come and go with SetMmrVisibilityState().
    Link<UICanvas> m_mmrIndicator{Self()}, m_mmrPointsCanvas{Self()}, m_winrationCanvas{Self()},
        m_leaderPosCanvas{Self()}, m_bottomBackground{Self()};
    Link<UIComponent> m_artifactListing{Self()};
    Dropped<std::vector<Ref<ArtifactMiniIcon>>> m_artifactMiniIconListing{Self()};

  protected:
    /// Looks up what the profile names.
    virtual void SetValues();
    virtual std::string GetBannerNameBar() const { return "BannerNamebarOpponent"; }
    virtual void SetPortraitCanvasValues();

    std::string m_bannerFrame, m_portraitFrame;
    Ref<Data::TitleDataObject> m_titleDataObject;
    int m_titleLevel = 0;
    bool m_flipped = false, m_forStatsScreen = false;

  private:
    void Build(UIComponent* parent, GameMode gameMode, bool forStatsScreen);
    void PlayerClanBannerChanged();
    bool ShouldShowMmr() const;
    bool ShouldShowWinRate() const;
    bool ShouldShowLeaderBoardPos() const;
    void ShowWinStreak();
    /// What the player could do about a slot for artifacts.
    enum class SlotSign { None, Upgrade, FreeArtifact };
    static constexpr int kArtifactSlots = 3;
    std::array<SlotSign, kArtifactSlots> ArtifactSigns() const;
    SlotSign ArtifactSign(int slot) const;
    /// None when the artifacts are only shown.
    const PlayerInventoryData* ArtifactsToChooseFrom() const;
    void AddArtifactSlot(UIComponent* row, int slot);
    void ExplainEmptySlot(UIComponent* frame);
    static void OpenArtifacts();

    Dropped<std::vector<Ref<Artifacts::ArtifactInventoryItem>>> m_artifacts{Self()};
    std::array<SlotSign, kArtifactSlots> m_artifactSigns{};
    int m_artifactSlotCount = 0;
    bool m_canChangeArtifacts = false;
    bool m_bottomStatsVisible = false, m_isOpponent = false, m_onlyWinRate = false;
};

/// That of the player in the lobby and in battles. It follows what they change about themselves and their
/// army.
class UICLocalPlayerBanner final : public UICPlayerBanner {
  public:
    TYPE_NAME(UICLocalPlayerBanner)
    // Sent with the player's data. Without them, UPDATE_TITLE does nothing.
    static constexpr const char *EVENT_SOURCE = "UICLocalPlayerBanner",
                                *EVENT_UPDATE_PLAYER_NAME = "EVENT_UPDATE_PLAYER_NAME",
                                *EVENT_UPDATE_TITLE = "EVENT_UPDATE_TITLE";

    void Construct(UIComponent* parent, Data::PlayerData* playerData, GameMode gameMode,
                   bool forStatsScreen = false);

    void UpdateName();
    void UpdateTitle(const Any& argument);
    /// Shows another banner, portrait or title, as far as there is one.
    void RefreshCustomizableParts(Data::PlayerData* newData);

    void CreateBanner() override;
    std::string GetUserName() const override;
    /// The name may have changed in the settings, and no event reaches what they cover.
    void Enable(bool affectChildren = true) override;

  protected:
    std::string GetBannerNameBar() const override { return "BannerNamebarPlayer"; }
    void SetPortraitCanvasValues() override;
};

/// Holds the player's banner at the top of a screen. A tap on it opens the player's profile.
class PlayerCanvas final : public UICanvas {
  public:
    TYPE_NAME(PlayerCanvas)
    /// With `tweenIn` the banner drops in from above.
    void Construct(UIComponent* parent, bool touchable, const std::string& tag, Data::PlayerData* playerData,
                   GameMode gameMode, bool tweenIn, bool setBannerTouchable);
    void SetBannerTouchableStatus(bool touchable);
    /// Where a banner's row stands on its half of the screen.
    static UIPlace TopOfScreen();

    Link<UICLocalPlayerBanner> m_banner{Self()};
};

}  // namespace Brindlemark
