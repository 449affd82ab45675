#include "meta/commanders/CommanderState.h"

#include "common/Actions.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Commanders.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "meta/commanders/CommanderRunesState.h"
#include "meta/commanders/CommanderScreen.h"
#include "meta/commanders/CommanderTalentsState.h"
#include "meta/commanders/CommanderView.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ResourceBarManager.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Data::PlayerData;

void CommanderState::Construct(BmState* screen) {
    BmState::Construct(*screen);
    New<StateMachine>(this);
    SetAction(Actions::BACK, {this, &CommanderState::Close});
    SetAction(ACTION_SELECT, {this, &CommanderState::Choose});
    SetAction(ACTION_UPGRADE, {this, &CommanderState::Upgrade});
    SetAction(ACTION_RUNES, {this, &CommanderState::OpenRunes});
    SetAction(ACTION_TALENTS, {this, &CommanderState::OpenTalents});
    SetAction(ACTION_SLOT_TAPPED, {this, [this] {
                                       if (HasShown()) Tell("upgrade_commander");
                                   }});
}

void CommanderState::Enter() {
    BmState::Enter();
    const CommanderSlotConfig* active = m_playerData->resources->GetActiveCommander();
    m_view = New<UICommanderView>(this, active ? active->commanderId : "");
}

void CommanderState::Exit() {
    BmState::Exit();
    if (m_view) m_view->DestroyNow();
}

void CommanderState::StateDataUpdated() {
    if (m_view) m_view->Refresh();
}

void CommanderState::Close() {
    if (std::exchange(m_isClosing, true)) return;
    SoundManager::PlayUISound("/UIButtonClose");
    New<UIScreenFader>(m_parentState.Get())->FadeOutAndIn({this, [this] {
                                                               if (m_stateMachine &&
                                                                   m_stateMachine->GetCurrentState() == this)
                                                                   m_stateMachine->ClearState();
                                                           }});
}

const Artifacts::CommanderMetaData* CommanderState::Shown() const {
    return m_view ? m_view->Shown() : nullptr;
}

const CommanderSlotConfig* CommanderState::Own() const {
    const auto* shown = Shown();
    return shown ? m_playerData->resources->FindCommander(shown->commanderId) : nullptr;
}

void CommanderState::Tell(const char* text, const std::vector<Any>& arguments) const {
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_view->m_area, I18n::Translate(text, arguments));
}

bool CommanderState::HasShown() const {
    if (!Own()) Tell("unlock_commander");
    return Own();
}

// --- Who leads

void CommanderState::Choose() {
    SoundManager::PlayUISound("/UIChangeSkin");
    if (!Shown()) return;
    // From the first one on the bar counts the splinters that they cost.
    PlayerData::ChooseCommander(Shown()->commanderId,
                                CommandersAwaited(this, {this, &ResourceBarManager::OnEnterScreen}));
}

// --- Levels

void CommanderState::Upgrade() {
    if (!HasShown()) return;
    const std::string& rarity = Shown()->commanderRarity;
    const Data::CommanderBaseValue* costs = Economy::GetCommanderUpgradeConfig(rarity);
    const int level = Own()->level + 1;
    if (!costs || Economy::HasCommanderMaxedOut(level - 1, rarity)) return;
    if (!costs->IsOpen(level, m_playerData->rank))
        return Tell("rankProgressionQuest",
                    {Economy::GetPlayerRankRequiredForCommanderUpgrade(level, rarity)});
    if (Own()->commanderXP < costs->XpCost(level)) return Tell("insufficient_commander_xp");
    const double gold = costs->GoldCost(level), prismatic = costs->PrismaticCost(level);
    if (!CanPay(this, static_cast<int>(gold), ItemKinds::RESOURCE_GOLD, true) ||
        !CanPay(this, static_cast<int>(prismatic), ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC, true))
        return;
    SoundManager::PlayUISound("/UIChangeSkin");
    PlayerData::RaiseCommander(Own()->commanderId, level, gold, prismatic,
                               CommandersAwaited(this, {this, &CommanderState::ShowChest}));
}

/// Some levels come with one.
void CommanderState::ShowChest(HttpC* answer) {
    const Ref<Data::ClaimedPlayerGachaData> claim = Corbeline::AnswerOf<Data::ClaimedPlayerGachaData>(answer);
    if (!claim || claim->claimedGachas.empty()) return;
    SoundManager::PlayUISound("/UIButtonGeneral");
    GameManager::m_ftueManager->m_gift = nullptr;  // no lesson has to show it
    GachaState::Show(this, claim->claimedGachas,
                     {this, [this] { FlyingResourcesManager::SendGains(*m_inventory, m_stateEntity); }});
}

// --- Runes and talents

void CommanderState::OpenRunes() {
    if (!HasShown()) return;
    SoundManager::PlayUISound("/UIButtonGeneral");
    m_subStateMachine->ChangeState(New<CommanderRunesState>(this, Own()->commanderId));
}

void CommanderState::OpenTalents() {
    if (!HasShown()) return;
    if (Own()->level < 1) return Tell("upgrade_commander_for_unlocking_talents");
    if (GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::commanderTalents))
        Metrics::SendInteraction("click", "commander_screen", "talents_ftue_click");
    SoundManager::PlayUISound("/UIButtonGeneral");
    m_subStateMachine->ChangeState(New<CommanderTalentsState>(this, Own()->commanderId));
}

}  // namespace Brindlemark
