#include "meta/widgets/ResourceBarManager.h"

#include <algorithm>
#include <map>

#include "common/BmState.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Player.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/player/ModeLocks.h"
#include "meta/widgets/ResourceBar.h"

namespace Brindlemark {

namespace {

using Names = UICResourceBar::Names;

/// What most screens show comes first: it keeps its place while the rest comes and goes beside it.
const Names* ResourcesOf(std::string_view screen) {
    static const Names kArmies{"eternite"}, kCamp{"eternite", "mana"}, kSaga{"eternite", "energyRations"},
        kRaids{"eternite", "raidRations", "premiumRations"}, kGlobalRaids{"eternite", "etherealRations"},
        kShop{"eternite", "energyRations", "raidRations", "premiumRations", "etherealRations",
              "red",      "green",         "blue",        "prismatic"},
        kAll{"eternite",        "mana", "energyRations", "raidRations", "premiumRations",
             "etherealRations", "red",  "green",         "blue",        "prismatic"};
    static const std::map<std::string_view, Names> kScreens{
        {"MenuBattleState", kCamp},
        {"FtueMenuBattleState", kCamp},
        {"HomeState", kAll},
        {"ChinaMenuShopState", kAll},
        {"ModeMapState", {}},
        {"MenuSagaState", kSaga},
        {"BattleEditorState", {}},
        {"SagaBattleState", {"energyRations"}},
        {"MenuEventsState", kArmies},
        {"MenuEventHuntState", kArmies},
        {"MenuSkirmishState", kArmies},
        {"ArmyEditState", kArmies},
        {"FtueArmyEditState", kArmies},
        {"EventMenuSubState", kRaids},
        {"GlobalRaidBossMenuSubState", kGlobalRaids},
        {"ArtifactInventoryState", {"red", "green", "blue", "prismatic"}},
        {"CommanderState", {"prismatic"}},
        {"MenuShopState", kShop},
    };
    const auto found = kScreens.find(screen);
    return found == kScreens.end() ? nullptr : &found->second;
}

/// Rations and the like are counted once the player can fight where they are needed, and splinters once there
/// is an artifact, or a commander, to use them on.
bool MeansSomething(const std::string& resource, const Data::PlayerData& player) {
    static const std::map<std::string_view, GameMode> kModes{{"energyRations", GameMode::SAGA},
                                                             {"raidRations", GameMode::PVE},
                                                             {"premiumRations", GameMode::PVE},
                                                             {"etherealRations", GameMode::GRB}};
    if (const auto mode = kModes.find(resource); mode != kModes.end())
        return WhyLocked(mode->second, player).empty();
    const bool isForArtifacts = resource == "red" || resource == "green" || resource == "blue",
               isForAll = resource == "prismatic";
    if (!isForArtifacts && !isForAll) return true;
    return player.resources &&
           (!player.resources->artifacts.empty() || (isForAll && !player.resources->commanders.empty()));
}

}  // namespace

void ResourceBarManager::EnterState(BmState* screen) {
    if (!ResourcesOf(screen->TypeName())) return;
    s_screens->push_back(screen->TypeName());
    Show(screen);
}

void ResourceBarManager::ExitState(BmState* screen) {
    if (s_screens->empty() || s_screens->back() != screen->TypeName()) return;
    s_screens->pop_back();
    Show(screen);
}

void ResourceBarManager::OnEnterScreen() {
    Show(dynamic_cast<const BmState*>(Main::m_currentGame->GetCurrentState()));
}

void ResourceBarManager::Show(const BmState* asking) {
    if (s_screens->empty()) return;
    Names names = *ResourcesOf(s_screens->back());
    if (asking && asking->m_playerData)
        std::erase_if(names, [&](const auto& name) { return !MeansSomething(name, *asking->m_playerData); });
    // On a tablet more of them would lie over the player's banner.
    constexpr size_t kBesideBanner = 5;
    if (s_screens->back() == "MenuShopState" && UIManager::ScreenAspectRatio() < 1.5f)
        names.resize(std::min(names.size(), kBesideBanner));
    EventS::SendEvent(UICResourceBar::RESOURCE_BAR_GLOBAL_SOURCE,
                      UICResourceBar::RESOURCE_BAR_ADD_RESOURCE_EVENT,
                      New<UICResourceBar::ResourceNames>(std::move(names)));
}

}  // namespace Brindlemark
