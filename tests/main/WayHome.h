#pragma once

#include "content/I18n.h"
#include "main/MainRoad.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/offers/RollOfferState.h"

namespace Brindlemark {

/// For players who may have opened anything.
class WayHome : public MainRoad {
  protected:
    /// One step nearer; answers whether the lobby is there.
    bool GoBack() {
        const LobbyBaseState* lobby = Lobby();
        if (const UIComponent* fight = lobby ? lobby->Find(LobbyControl::Fight) : nullptr;
            fight && m_player.CanTouch(fight))
            return true;
        const bool isCampHome = !GetParam().isSecondLobby && m_player.Sees("SCROLL CANVAS");
        if (isCampHome && m_player.CanTouch("SCROLL CANVAS")) return true;
        const MenuState* menu = TheGame().GetActiveStateOfType<MenuState>();
        const UIComponent* battles =
            menu && menu->m_menu ? menu->m_menu->m_tabbedContainer->m_tabs->m_childs.front() : nullptr;
        const BattleState* battle = TheGame().GetActiveStateOfType<BattleState>();
        const bool isFought = battle && battle->m_subState == BattleSubState::BATTLE && !TheGame().paused;
        const RollOfferState* offer = TheGame().GetActiveStateOfType<RollOfferState>();
        // They may have chosen any language.
        const std::string retry = I18n::Translate("Retry"), no = I18n::Translate("no");
        if (m_player.Sees(retry))
            m_player.Tap(retry);  // frames can be faster than the server
        else if (m_player.CanTouch(no))
            m_player.Tap(no);  // who has won often is asked for a review
        else if (LookAtRewards())
            ;  // they end somewhere
        else if (m_player.CanTouch(UIBattleStart::ACTION_EXIT_BATTLE_BEFORE_STARTING))
            m_player.Tap(UIBattleStart::ACTION_EXIT_BATTLE_BEFORE_STARTING);
        else if (m_player.CanTouch("Way home"))
            m_player.Tap("Way home");  // from battles that count for nothing
        else if (m_player.CanTouch("Royal shipment"))
            m_player.Tap("Royal shipment");  // can be declined once it is open
        else if (offer && offer->IsFree() && m_player.CanTouch(RollOfferState::ACTION_CONFIRM_PURCHASE))
            m_player.Tap(RollOfferState::ACTION_CONFIRM_PURCHASE);  // but a gift is taken
        else if (!TheGame().GetActiveStateOfType<MenuBattleState>() && battles && m_player.CanTouch(battles))
            m_player.Tap(battles);
        else if (!isFought)
            m_player.Press(Engine::Key::Escape);
        Step(30);
        return false;
    }
};

}  // namespace Brindlemark
