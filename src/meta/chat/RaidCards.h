#pragma once

#include "data/ClanChat.h"
#include "ui/core/UIComponent.h"

namespace Brindlemark {

class ClanChatStateSubMenu;

namespace Data {
class RaidRules;
}

/// Also a raid that changed nothing counts, for a clan that has a score.
bool IsWon(const Data::RaidResult& result);

/// Which stars a bar shows around a score, and how it is filled.
struct RaidScoreWindow {
    static constexpr int kStars = 4;
    int firstStar = 1;
    std::array<float, kStars> stars{};  ///< where they stand, from 0 to 1
    float before = 0, now = 0;
};
/// None when the rules don't know so many stars.
std::optional<RaidScoreWindow> WindowAround(const Data::RaidRules& rules, int before, int now);

// The clan's raids in its chat.

UIComponent* AddRaidStartCard(UIComponent* feed, ClanChatStateSubMenu* tab, const Data::RaidStart& start);
UIComponent* AddRaidResultCard(UIComponent* feed, ClanChatStateSubMenu* tab, const Data::RaidResult& result);

}  // namespace Brindlemark
