#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Callbacks.h"
#include "data/Clan.h"
#include "engine/Input.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "meta/ads/AdManager.h"
#include "meta/artifacts/ArtifactInventoryState.h"
#include "meta/battle/BattleState.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/clans/Leaderboards.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/offers/RollOfferState.h"
#include "meta/quests/QuestPopup.h"
#include "meta/raids/RaidLooks.h"
#include "meta/startup/StartUpPopups.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Tooltips.h"
#include "ui/Screen.h"

// What a screen needs of a feature that it doesn't know.

namespace Brindlemark {

using enum RelativeTo;

bool LobbyBaseState::CanLeaveBattle() const {
    const auto* battle = Main::m_currentGame->GetActiveStateOfType<BattleState>();
    return !battle || battle->CanBeLeft();
}

/// While one screen gives way to another, all touches are taken, too.
bool LobbyBaseState::IsPlayerBusy() const {
    return !Engine::Input::Touches().empty() || TouchAreaS::HasOverrideCameraFilter() ||
           UIFramedPopup::IsAnyOpen() || UICToolTipCustomizable::IsOneOpen() || UIPopupOpsMessage::s_shown ||
           Corbeline::AdManager::IsShowing() || GameManager::m_ftueManager->m_isTeaching;
}

State* LobbyBaseState::MakeFoundOffer(BattleState* battle, const ShopBlock* offer, bool isTargeted) {
    return New<RollOfferState>(battle, offer, isTargeted);
}

void LobbyBaseState::MakeRoomForResult() {
    Leaderboards::ForgetRunning();
    EventS::SendEventImmidiately(ClanChat::EVENT_SOURCE, ClanChat::COVERED);
}

State* LobbyBaseState::MakeClanChat(const IBmState& clans, UIComponent* content) {
    return New<ClanChatStateSubMenu>(clans, content);
}

void LobbyBaseState::SeeClanChat() {
    EventS::SendEventImmidiately(ClanChat::EVENT_SOURCE, ClanChat::COVERED);
    if (m_clanChat) m_clanChat->SeeEverything();
}

Corbeline::RequestCallbacks LobbyBaseState::HoldingClanChat(const Corbeline::RequestCallbacks& callbacks) {
    return m_clanChat ? m_clanChat->Holding(callbacks) : callbacks;
}

ArmyScreen* LobbyBaseState::MakeArtifactTab(ArmyEditState* editor, UIComponent* container) {
    return New<ArtifactInventoryState>(editor, container);
}

void LobbyBaseState::AddRaidScore(UIComponent* row, const Data::TeamDataObject& clan) {
    const RaidKind& raids = RaidKind::Of(GameMode::PVE);
    if (const Data::RaidRules* rules = raids.Rules()) {
        auto* bar = AddRaidScoreBar(row, {.width = 1 * Siblings, .height = 0.8 * ParentHeight}, raids,
                                    clan.raidScore, true);
        AddStarRating(
            bar,
            {.width = 1.35 * ParentHeight, .height = 1.35 * ParentHeight, .align = {.x = 0}, .depth = -5},
            raids, rules->GetStarRatingForRaidScore(clan.raidScore));
    }
}

UIComponent* LobbyBaseState::AddQuestsButton(UIComponent* parent, const UIPlace& place, BmState* screen) {
    return Add<UIQuestPopupButton>(parent, place, screen);
}

}  // namespace Brindlemark
