#include "meta/progression/PreviousSeason.h"

#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/Main.h"
#include "meta/gacha/GachaState.h"
#include "meta/progression/SeasonBadge.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Data;

/// Whichever season the rewards are from: a clock that was ahead may have ended theirs before.
static std::string LastSeason() {
    return std::to_string(GameManager::GetPreviousSeasonRollingNumber());
}

bool HasSeenPreviousSeason() {
    return Settings::autoClaimedRewardsForSeason.Get() == LastSeason();
}

void ShowPreviousSeasonRewards(BmState* lobby, const Delegate<void()>& then) {
    const Ref<PreviousSeasonRewards> rewards =
        std::exchange(lobby->m_playerData->previousSeasonRewards, nullptr);
    auto* screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
    if (!rewards || !screen) return then();
    const std::vector<Ref<ClaimedGachaData>> chests = rewards->Chests();
    if (chests.empty()) return then();
    const bool wereSeen = HasSeenPreviousSeason();
    Settings::autoClaimedRewardsForSeason = LastSeason();
    ClaimPreviousSeasonRewardsDataObject::GetFromServer({});
    if (wereSeen) return then();
    UIComponent* view = GachaState::Show(screen, chests, then, {.chestAlign = 1})->View();
    auto* title = Add<UIGenericSeasonIndicator>(view,
                                                {.width = Between(0.35, 0.27) * ParentWidth,
                                                 .height = 0.18 * ParentHeight,
                                                 .align = {0.975, 0.025},
                                                 .offset = {0, 0.85, OwnHeight},
                                                 .depth = -100},
                                                *rewards);
    title->Update();
    title->Appear({.seconds = 0.15f, .after = 0.2f});  // once it has a ground
}

}  // namespace Brindlemark
