#pragma once

#include <optional>

#include "base/Maths.h"
#include "base/Memory.h"
#include "common/BmState.h"
#include "data/Saga.h"
#include "framework/TweenS.h"

class TransformC;
class UIComponent;
struct UIPlace;

namespace Corbeline {
struct RequestCallbacks;
}

namespace Brindlemark {

class ArmyEditState;
class ArmyScreen;
class BackgroundManager;
class BackgroundScrollerLeft;
class BackgroundScrollerRight;
class BattleState;
class ClanChat;
class ClanNotes;
class DailyQuestBackgroundLoadingSystem;
class LobbyScreen;
class ModeBattles;
class ShopBlock;
class UIMenuComponents;
enum class ShopTab;

namespace Artifacts {
class ArtifactInventoryItem;
}
namespace Data {
class TeamDataObject;
}  // namespace Data

/// Where a button, a quest or a banner leads, in whichever lobby.
struct LobbyPlace {
    /// Battles are those of the mode.
    enum Kind { Home, Battles, Shop } kind = Home;
    GameMode mode = GameMode::PVP;
    std::optional<ShopTab> shopTab = {};  ///< without: the one that was open last
    std::string block = {};               ///< of the shop's tab, which is scrolled there

    /// From 0, or -1.
    int ShopTabIndex() const { return shopTab ? static_cast<int>(*shopTab) : -1; }
};

/// Asks the lobby to put an artifact into a slot of the army that it shows. None empties the slot.
class ArtifactChangedEvent final : public Object {
  public:
    TYPE_NAME(ArtifactChangedEvent)
    static constexpr const char *EVENT_SOURCE = "ArtifactInventoryStateEventSource",
                                *EVENT_CHANGED = "ArtifactInventoryStateChangedArtifactEvent";
    int slotIndex = 0;
    Ref<Artifacts::ArtifactInventoryItem> artifactItem;
};

/// All that screens know of the lobby that they are in, whichever it is: the army that stands on its field,
/// what stands beside it, and the ways to other places.
class Lobby : public BmState {
  public:
    TYPE_NAME(Lobby)
    static constexpr const char *EVENT_SOURCE = "BaseState",
                                *EVENT_LEVEL_PRESET_CHANGED = "EVENT_LEVEL_CHANGED",
                                *EVENT_PRESET_SCROLL_STARTED = "EVENT_PRESET_SCROLL_STARTED",
                                *EVENT_PRESET_SCROLL_ENDED = "EVENT_PRESET_SCROLL_ENDED";
    /// Sent with the army's record.
    static constexpr const char* EVENT_ARMY_ARTIFACTS_CHANGED = "CurrentArmyArtifactsChanged";

    /// None before the player is in one.
    static Lobby* Current();

    // --- Ways.

    /// Leads the player there, from any screen. Before a battle, while the army can still be changed, it
    /// leaves that first; from a result it leads once the battle has ended; in a fight nowhere.
    virtual void GoTo(const LobbyPlace& place) = 0;
    /// Whether a screen opens over whatever runs when that action is called.
    virtual bool HasSideScreen(std::string_view action) const = 0;
    /// Something lies over the screens or speaks to the player, or a finger is down, which may be about to
    /// lead elsewhere. Whatever opens by itself waits until that is over.
    virtual bool IsPlayerBusy() const = 0;

    // --- Where a mode's screen lives.

    /// The resource bar and all else that the lobby's screens share. None during battles.
    virtual UIMenuComponents* Components() const = 0;
    /// Where the army's editor opens. What can be worn flies there.
    virtual UIComponent* ArmyButton() const { return nullptr; }
    /// For what lies over all of them: locks, and the hand that points.
    virtual UIComponent* Overlay() const = 0;
    /// The screen on which the mode's battles begin, with its contents in the container.
    virtual LobbyScreen* MakeScreen(GameMode mode, UIComponent* container) = 0;
    /// The mode's camp comes into view on the right.
    void ShowCamp(GameMode mode);
    using MakeBattle = Delegate<BattleState*(TransformC* rightSlide)>;
    /// A flick on the surface begins a battle, as long as that is there: a ranked one unless said. No
    /// surface, no battles.
    virtual void StartBattlesFrom(UIComponent* surface, MakeBattle make = {}) = 0;

    // --- The army. One is shown: that of the open screen's mode.

    virtual void ChangeToDifferentArmyslots(GameMode type) = 0;
    /// After the player's artifacts have changed, of which the army may carry some.
    virtual void ArtifactsChanged() = 0;

    // --- For battles.

    /// Has the battlefields change to the size that the army's has now, and calls back.
    virtual void GrowBattlefields(Delegate<void()> then) = 0;
    /// To the size that belongs to any rank. Between battles they have that of the army's again.
    virtual void ResizeBattlefields(int rank, Delegate<void()> then) = 0;
    /// A stranger's army takes the place of the player's. It is for the battle to put it up.
    virtual void ShowArmyOf(Data::LevelData* army, int rank) = 0;
    virtual void ShowOwnArmy() = 0;
    /// Nothing lies over the camp from which ranked battles begin, and nothing moves there.
    virtual bool IsCampFree() const = 0;
    virtual void GoHome(GameMode mode = GameMode::PVP) = 0;
    /// Pays for a battle that begins by itself. Answers whether the player wants that and can.
    virtual bool TakeAutoRoll() = 0;
    /// For another one, which may begin when the field is clear.
    virtual void LeaveBattle(Delegate<void()> next) = 0;
    /// Not in the middle of a fight.
    virtual bool CanLeaveBattle() const = 0;
    /// What the search has found in place of an opponent.
    virtual State* MakeFoundOffer(BattleState* battle, const ShopBlock* offer, bool isTargeted) = 0;
    /// Of a battle: what is told over the game goes away, and boards are asked for anew.
    virtual void MakeRoomForResult() = 0;

    // --- Parts of some screens that others show, too.

    virtual State* MakeClanChat(const IBmState& clans, UIComponent* content) = 0;
    /// Everything in it, since the clan's screen has opened or closes.
    virtual void SeeClanChat() = 0;
    /// The clan's chat tells of raids, too. What it says waits for a request's answer, which would be dropped
    /// as an old one otherwise.
    virtual Corbeline::RequestCallbacks HoldingClanChat(const Corbeline::RequestCallbacks& callbacks) = 0;
    virtual ArmyScreen* MakeArtifactTab(ArmyEditState* editor, UIComponent* container) = 0;
    /// What the clan has won in its raids, in a row of its scores.
    virtual void AddRaidScore(UIComponent* row, const Data::TeamDataObject& clan) = 0;
    virtual UIComponent* AddQuestsButton(UIComponent* parent, const UIPlace& place, BmState* screen) = 0;

    // --- The camera.

    /// At which a battlefield of that width fills the view. Screens wider than 16:9 see more beside it,
    /// taller ones more above and below.
    static float CalculateCamOrthoSize(float levelWidth);
    /// At once; a zoom that runs goes on.
    void SetupCamera(float levelWidth);
    /// Calls back when it is there, which is at once when nothing changes. Another zoom takes its place.
    /// Until somebody allows it again, settings can't be opened.
    void TweenCamera(float levelWidth, Delegate<void()> ready, TweenStyle style, float duration);
    /// From `min` for the smallest battlefield to `max` for the largest.
    float GetValueBetweenRelativeToCurrentZoom(float min, float max) const;

    /// Settings may not be opened while the lobby turns into something else.
    static inline LobbyMemory::Value<bool> AllowEntryToClanAndSettingsState;

    Handle<TweenC> m_cameraZoomTwc;
    /// The strips of battlefields follow another army's size at once.
    bool m_isFastZoomChangeInProgress = false;
    Link<BackgroundManager> m_backgroundManager{Self()};
    Link<BackgroundScrollerLeft> m_leftScroller{Self()};
    Link<BackgroundScrollerRight> m_rightScroller{Self()};

    Link<DailyQuestBackgroundLoadingSystem> m_questRefresh{Self()};
    Link<ModeBattles> m_modeBattles{Self()};
    Link<ClanNotes> m_clanNotes{Self()};
    Ref<ClanChat> m_clanChat;

    // --- What screens remember from one visit to the next.

    /// How far the player was in the saga when it was shown last; none before that.
    std::optional<SagaPosition> m_seenInSaga;
    /// The text that tells it where the mode's battles begin; none while it goes on or is off.
    const char* WhyAutoRollWaits(GameMode mode);
    struct AutoRollStop {
        GameMode mode = GameMode::NONE;
        const char* why = nullptr;
    } m_autoRollStop;
    /// The event that the player was in last, to come back to; NONE after leaving it.
    GameMode m_openEvent = GameMode::NONE;
    /// The one whose army stays on the field among the events.
    GameMode m_eventArmies = GameMode::NONE;

  protected:
    /// Has the camera follow a zoom. Once per tick.
    void UpdateCamera();

    /// Whose camp is in view.
    GameMode m_shownCamp = GameMode::PVP;

  private:
    void PlaceCamera(float orthoSize);
    Delegate<void()> m_zoomReady;
};

}  // namespace Brindlemark
