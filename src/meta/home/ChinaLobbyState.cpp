#include "meta/home/ChinaLobbyState.h"

#include "base/Numbers.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "data/Commanders.h"
#include "data/Player.h"
#include "framework/EventS.h"
#include "meta/home/ChinaMenuShopState.h"
#include "meta/home/Clouds.h"
#include "meta/home/HomeState.h"
#include "meta/home/ModeCampState.h"
#include "meta/home/ModeMapState.h"
#include "meta/home/Ways.h"
#include "meta/lobby/LobbyEdges.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/ShopDataManager.h"
#include "ui/widgets/Covers.h"
#include "ui/widgets/Navigation.h"

namespace Brindlemark {

void ChinaLobbyState::Construct(Data::PlayerData* playerData, const Armies& levels,
                                const Armies& eventLevels) {
    LobbyBaseState::Construct(playerData, levels, eventLevels);
    m_shownTalents = Talents();
    for (const Way& way : Way::All())
        SetAction(way.action, {this, [this, &way] {
                                   way.screen ? (void)CallAction(way.screen) : GoTo(way.place(*this));
                               }});
}

void ChinaLobbyState::ShowHome(GameMode mode) {
    const LobbyPlace::Kind kind = mode == GameMode::NONE ? LobbyPlace::Home : LobbyPlace::Battles;
    m_subStateMachine->ChangeState(MakeScreenAt({.kind = kind, .mode = mode}));
}

/// Events come and go, and the world's raid has to be unlocked.
static bool CanBeEntered(GameMode mode, const Data::PlayerData& player) {
    if (mode == GameMode::NONE) return true;
    const ModeRow& row = ModeRow::Of(mode);
    if (row.comesAndGoes && !EventConfigDataLoader::GetEventConfigData(row.Kind())) return false;
    return (!row.comesAndGoes && mode != GameMode::GRB) || WhyLocked(mode, player).empty();
}

/// The map tells what is in the way of battles that can't be entered.
static LobbyPlace Reachable(LobbyPlace place, const Data::PlayerData& player) {
    if (place.kind == LobbyPlace::Battles && !CanBeEntered(place.mode, player)) place.mode = GameMode::NONE;
    return place;
}

void ChinaLobbyState::Open(const LobbyPlace& wanted) {
    const LobbyPlace place = Reachable(wanted, *m_playerData);
    if (place.kind == LobbyPlace::Shop && !ShopDataManager::IsShopDataAvailable()) return;
    if (place.kind == LobbyPlace::Shop &&
        dynamic_cast<ChinaMenuShopState*>(m_subStateMachine->GetCurrentState())) {
        using Tabs = Corbeline::UINavigationTabsMainRight;
        return EventS::SendEvent(
            Tabs::EVENT_SOURCE, Tabs::EVENT_CHANGE_SUB_TAB,
            New<Corbeline::ChangeTabEventData>(0, place.ShopTabIndex(), true, place.block));
    }
    SoundManager::PlayUISound("/UIButtonGeneral");
    if (place.kind == LobbyPlace::Battles && place.mode != GameMode::NONE)
        New<UICloudFader>(this, ChangeTo(place));
    else
        New<UIScreenFader>(this)->FadeOutAndIn(ChangeTo(place));
}

void ChinaLobbyState::GoBack(const LobbyPlace& wanted) {
    New<UIScreenFader>(this)->FadeOutAndIn(ChangeTo(Reachable(wanted, *m_playerData)));
}

Delegate<void()> ChinaLobbyState::ChangeTo(const LobbyPlace& place) {
    return {this, [this, place] { m_subStateMachine->ChangeStateImmediately(MakeScreenAt(place)); }};
}

BmState* ChinaLobbyState::MakeScreenAt(const LobbyPlace& place) {
    // Beginners go from battle to battle, until they have learnt what else there is.
    if (!GameManager::m_ftueManager->IsFirstFtueCompleted()) return New<ModeCampState>(this, LobbyPlace{});
    if (place.kind == LobbyPlace::Shop) return New<ChinaMenuShopState>(this, place, m_place);
    m_place = place;
    if (place.kind == LobbyPlace::Home) return New<HomeState>(this);
    const bool choosesOnMap = place.kind == LobbyPlace::Battles && place.mode == GameMode::NONE;
    if (choosesOnMap) return New<ModeMapState>(this);
    ShowTalents();
    return New<ModeCampState>(this, place);
}

// --- The commander's talents

/// With their levels.
std::string ChinaLobbyState::Talents() const {
    std::string talents;
    if (const CommanderSlotConfig* commander = m_playerData->resources->GetActiveCommander())
        for (const std::string& talent : commander->attachedTalents)
            talents += talent + " " + IntText(commander->TalentLevel(talent)) + "\n";
    return talents;
}

/// Some change how the army looks, which is made anew if others count by now.
void ChinaLobbyState::ShowTalents() {
    std::string talents = Talents();
    if (talents == m_shownTalents) return;
    m_shownTalents = std::move(talents);
    m_inventory->m_armySlots->SaveCurrentLevel(false);
    ShowOwnArmy();
}

// --- What is open

static HomeScreen* HomeOf(const StateMachine* machine) {
    return machine ? dynamic_cast<HomeScreen*>(machine->GetCurrentState()) : nullptr;
}

UIComponent* ChinaLobbyState::Find(LobbyControl control) const {
    const HomeScreen* home = HomeOf(m_subStateMachine);
    return home ? home->Find(control) : LobbyBaseState::Find(control);
}

UIMenuComponents* ChinaLobbyState::Components() const {
    const HomeScreen* home = HomeOf(m_subStateMachine);
    return home ? home->Components() : LobbyBaseState::Components();
}

UIComponent* ChinaLobbyState::Overlay() const {
    const HomeScreen* home = HomeOf(m_subStateMachine);
    return home ? home->View() : LobbyBaseState::Overlay();
}

void ChinaLobbyState::ClearForBattle() {
    if (auto* menu = dynamic_cast<ModeCampState*>(m_subStateMachine->GetCurrentState()))
        menu->ClearForBattle();
}

std::span<const EdgeButton> ChinaLobbyState::Edges() const {
    return UILobbyEdges::OfBattleMenus();
}

bool ChinaLobbyState::HasSideScreen(std::string_view action) const {
    const Way* way = Way::Find(action);
    return (way && !way->screen) || LobbyBaseState::HasSideScreen(way ? way->screen : action);
}

}  // namespace Brindlemark
