#include "meta/lobby/ResourceBarManager.h"

#include <map>

#include "app/BmState.h"
#include "framework/EventS.h"
#include "meta/widgets/ResourceBar.h"

namespace Brindlemark {

namespace {

using Names = UICResourceBar::Names;

const Names* ResourcesOf(std::string_view screen) {
    static const Names kArmies{"eternite"}, kCamp{"eternite", "mana"}, kSaga{"eternite", "energyRations"},
        kRaids{"raidRations", "premiumRations", "eternite"}, kGlobalRaids{"etherealRations", "eternite"},
        kShop{"eternite", "energyRations", "raidRations", "premiumRations", "etherealRations",
              "red",      "green",         "blue",        "prismatic"},
        kAll{"eternite",        "mana", "energyRations", "raidRations", "premiumRations",
             "etherealRations", "red",  "green",         "blue",        "prismatic"};
    static const std::map<std::string_view, Names> kScreens{
        {"MenuBattleState", kCamp},
        {"FtueMenuBattleState", kCamp},
        {"ChinaFtueMenuBattleState", kCamp},
        {"ChinaLobbyState", kAll},
        {"ChinaMenuShopState", kAll},
        {"GameModeSelectionSubState", {"gems", "coins"}},
        {"MenuSagaState", kSaga},
        {"ChinaMenuSagaState", kSaga},
        {"ChinaSubBattleState", kArmies},
        {"BattleEditorState", {}},
        {"SagaBattleState", {"energyRations"}},
        {"MenuEventsState", kArmies},
        {"ChinaMenuHuntState", kArmies},
        {"ChinaMenuSkirmishState", kArmies},
        {"ArmyEditState", kArmies},
        {"FtueArmyEditState", kArmies},
        {"EventMenuSubState", kRaids},
        {"ChinaSubRaidBattleState", kRaids},
        {"GlobalRaidBossMenuSubState", kGlobalRaids},
        {"ChinaSubGlobalRaidBattleState", kGlobalRaids},
        {"ArtifactInventoryState", {"red", "green", "blue", "prismatic"}},
        {"MenuShopState", kShop},
    };
    const auto found = kScreens.find(screen);
    return found == kScreens.end() ? nullptr : &found->second;
}

}  // namespace

void ResourceBarManager::EnterState(BmState* screen) {
    if (!ResourcesOf(screen->TypeName())) return;
    s_screens.push_back(screen->TypeName());
    OnEnterScreen();
}

void ResourceBarManager::ExitState(BmState* screen) {
    if (s_screens.empty() || s_screens.back() != screen->TypeName()) return;
    s_screens.pop_back();
    OnEnterScreen();
}

void ResourceBarManager::OnEnterScreen() {
    if (s_screens.empty()) return;
    EventS::SendEvent(UICResourceBar::RESOURCE_BAR_GLOBAL_SOURCE,
                      UICResourceBar::RESOURCE_BAR_ADD_RESOURCE_EVENT,
                      New<UICResourceBar::ResourceNames>(*ResourcesOf(s_screens.back())));
}

}  // namespace Brindlemark
