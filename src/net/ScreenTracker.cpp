#include "net/ScreenTracker.h"

#include <algorithm>

#include "common/Settings.h"
#include "data/Shop.h"

namespace Brindlemark {

struct ScreenTracker::Screen {
    std::string_view key, name;
    bool isTracked = true;
    /// Some have another one in the second lobby.
    std::string_view nameThere = {};

    std::string_view Name() const { return Settings::isChinaUI && !nameThere.empty() ? nameThere : name; }
};

const ScreenTracker::Screen* ScreenTracker::Find(std::string_view key) {
    static constexpr Screen kScreens[] = {
        {"MessageCenterState", "news"},
        {"MessageState", "news_reading", false},
        {"SettingsState", "settings"},
        {"RankUpRewardsState", "rankup"},
        {"GachaState", "gacha", false},
        {"FtueMassBattleState", "battle_ftue_mass", false},
        {"FtueBattleState", "battle_ftue", false},
        {"BaseState", "", false},
        {"MenuState", "menu", false},
        {"FtueMenuState", "ftuemenu", false},
        {"MenuBattleState", "default_screen", true, "default_battle_state"},
        {"EventMenuSubState", "menu_clans", true, "default_raid_state"},
        {"MenuSeasonOverviewState", "menu_season"},
        {"MenuEventsState", "menu_events"},
        {"ArmyEditState", "menu_army"},
        {"ArmyUnitsState", "menu_army_units", false},
        {"ArmyLooksState", "menu_army_looks", false},
        {"ArtifactInventoryState", "menu_army_artifact", false},
        {"SingleArtifactViewState", "single_artifact", false},
        {"ArtifactAttuneViewState", "single_artifact_attunement", false},
        {"MenuStateUnitInfo", "menu_army_units_upgrades", false},
        {"MenuStateUnitSkins", "menu_army_units_skins", false},
        {"SkillEditState", "menu_army_units_skills", false},
        {"BattleState", "battle", false},
        {"HuntBattleState", "battle_hunt"},
        {"SkirmishBattleState", "battle_skirmish"},
        {"RaidBattleState", "battle_raid"},
        {"MenuRankProgressionState", "menu_rank_progression"},
        {"HomeState", "lobby_screen"},
        {"ModeMapState", "mode_selection"},
        {"GlobalRaidBossMenuSubState", "", true, "default_global_raid_state"},
        {"MenuEventHuntState", "", true, "default_hunt_state"},
        {"MenuSkirmishState", "", true, "default_skirmish_state"},
        {"MenuSagaState", "", true, "default_saga_state"},
        {"ChinaMenuShopState", "default_shop_state"},
    };
    static const std::vector<Screen> screens = [] {
        std::vector<Screen> all(std::begin(kScreens), std::end(kScreens));
        for (const Data::ShopTabRow& tab : Data::SHOP_TABS)
            all.push_back({tab.screenKey, tab.screen});
        return all;
    }();
    const auto found = std::ranges::find(screens, key, &Screen::key);
    return found == screens.end() ? nullptr : &*found;
}

void ScreenTracker::EnterScreen(std::string_view key) {
    const Screen* screen = Find(key);
    if (!screen) return;
    s_open.push_back(screen);
    UpdateCurrent();
}

void ScreenTracker::ExitScreen(std::string_view key) {
    if (s_open.empty() || s_open.back() != Find(key)) return;
    s_open.pop_back();
    UpdateCurrent();
}

void ScreenTracker::UpdateCurrent() {
    const auto top = std::find_if(s_open.rbegin(), s_open.rend(),
                                  [](const Screen* s) { return s->isTracked && !s->Name().empty(); });
    if (top != s_open.rend()) s_current = (*top)->Name();
}

void ScreenTracker::Reset() {
    s_open.clear();
    s_current = {};
}

}  // namespace Brindlemark
