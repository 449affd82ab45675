#pragma once

#include "common/BmState.h"
#include "data/Callbacks.h"

class UIComponent;

namespace Brindlemark {

class GachaRewardData;
class GenericItemData;
class UIGachaRewardScreenContainer;

namespace Data {
class ClaimedGachaData;
class ClaimedPlayerGachaData;
}  // namespace Data

/// How a reveal lies over its screen.
struct RevealLook {
    float darkness = 0.75f;
    /// 1 keeps the chests at the top, clear of what else stands below.
    float chestAlign = 0;
};

/// Shows players what they get, chest by chest and thing by thing, over the screen that opened it:
///
///     GachaState::Show(this, answer->claimedGachas, {this, &QuestState::Refresh});
///
/// It runs in that screen's sub-machine and leaves it by itself; then it calls back.
class GachaState final : public BmState {
  public:
    TYPE_NAME(GachaState)
    static constexpr const char *ACTION_EXIT_GACHA_STATE = "ACTION_EXIT_GACHA_STATE",
                                *ACTION_GACHA_REWARD_SHOW = "ACTION_GACHA_REWARD_SHOW";
    using Chests = std::vector<Ref<GachaRewardData>>;
    using ClaimedChests = std::vector<Ref<Data::ClaimedGachaData>>;

    static GachaState* Show(BmState* screen, const Chests& chests, Delegate<void()> then = {},
                            const RevealLook& look = {});
    static GachaState* Show(BmState* screen, const ClaimedChests& claimed, Delegate<void()> then = {},
                            const RevealLook& look = {});
    /// Before it is known what there is. SetClaimedRewards() tells, or Close() when it is nothing.
    static GachaState* Open(BmState* screen, Delegate<void()> then = {}, const RevealLook& look = {});

    /// Nothing to show ends the reveal.
    void SetClaimedRewards(const Chests& chests);
    void SetClaimedRewards(const ClaimedChests& claimed);
    void Close();
    /// Closes when this is gone, since then nobody can tell any more.
    void Await(Object* answer) { m_answer = answer; }

    void Construct(BmState* screen, Delegate<void()> then, const RevealLook& look);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// Gives what the player never had a badge, and answers its names. For rewards that are shown elsewhere,
    /// too.
    static std::vector<std::string> NoteNewItems(const BmState& screen,
                                                 const std::vector<Ref<GenericItemData>>& items);

    /// For what else stands on it.
    UIComponent* View() const;

    /// The player never had it before. Each thing is new only once.
    bool IsNew(std::string_view item) const;
    void WasSeen(std::string_view item);

  private:
    void Begin();
    void Advance();
    void GachaRewardsFinished();
    void Leave();

    Link<UIGachaRewardScreenContainer> m_gachaUIContainer{Self()};
    Chests m_rewardData;
    Dropped<Delegate<void()>> m_then{Self()};
    RevealLook m_look;
    bool m_claimed = false, m_uiTweenedIn = false, m_isEnding = false;
    std::optional<Handle<Object>> m_answer;
    std::vector<std::string> m_newItems;
};

/// What belongs to a claim beside its rewards.
struct Claim {
    /// Finds the rewards in an answer that has them beside other things. None for an answer that can't be
    /// read.
    Delegate<Data::ClaimedPlayerGachaData*(HttpC*)> won;
    /// Takes over what else the answer says, such as the mark of what was claimed. Called also when the
    /// screen has gone, so it changes nothing but records.
    Corbeline::HttpCallback taken;
    /// What the answer gives beside its chests, to be shown with them; may be none.
    Delegate<Data::ClaimedGachaData*(HttpC*)> more;
    /// All has been seen.
    Delegate<void()> then;
    /// Takes back the mark on what can still be claimed. Gets the server's error code.
    Corbeline::ErrorCallback refused;
    RevealLook look;
    /// There is no resource bar here: the screen sends the gains there when it closes.
    bool keepsGains = false;
    const char* sound = "/WagonFly";  ///< of the touch
};

/// Callbacks for the request behind a button that claims a reward:
///
///     slot->Claim(ClaimReveal(this, {.taken = ..., .then = ..., .refused = ...}));
///
/// The reveal opens at once and is filled by the answer, which has to be a ClaimedPlayerGachaData, or derived
/// from it, unless the claim knows where to find one. The inventory takes over the player's resources, and
/// what was won flies to the resource bar at the end. When the server refuses, the player reads why and the
/// reveal closes. An answer that is lost or damaged is asked for again, which the server pays only once.
Corbeline::RequestCallbacks ClaimReveal(BmState* screen, Claim claim = {});

}  // namespace Brindlemark
