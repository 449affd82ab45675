#include "meta/commanders/CommanderTalentsState.h"

#include "common/Actions.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "meta/commanders/CommanderTalentsView.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/ItemQuestion.h"
#include "net/Metrics.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Data::PlayerData, Data::TalentDataObject;

/// Only of what is done: refused touches don't count.
static void ReportTalentTouch(const std::string& name) {
    Metrics::SendInteraction("click", "talents_screen", name);
}

void CommanderTalentsState::Construct(BmState* screen, std::string commanderId) {
    BmState::Construct(*screen);
    New<StateMachine>(this);
    m_commanderId = std::move(commanderId);
    SetAction(Actions::BACK, {this, &CommanderTalentsState::Close});
    const auto withTalent = [this](const char* action,
                                   void (CommanderTalentsState::*run)(const std::string&)) {
        SetAction(action,
                  {this, [this, run](const Any& talent) { (this->*run)(talent.Get<std::string>()); }});
    };
    withTalent(ACTION_UNLOCK, &CommanderTalentsState::Unlock);
    withTalent(ACTION_UPGRADE, &CommanderTalentsState::Upgrade);
    SetAction(UITalentNode::ACTION_TAPPED, {this, [this](const Any& talent) {
                                                SoundManager::PlayUISound("/UIButtonGeneral");
                                                m_view->Choose(talent.Get<std::string>());
                                            }});
    SetAction(ACTION_RESET, {this, &CommanderTalentsState::AskToReset});
}

void CommanderTalentsState::Enter() {
    BmState::Enter();
    m_view = New<UICommanderTalents>(this);
}

void CommanderTalentsState::Exit() {
    BmState::Exit();
    if (m_view) m_view->DestroyNow();
}

void CommanderTalentsState::StateDataUpdated() {
    if (m_view) m_view->Refresh();
}

void CommanderTalentsState::Close() {
    SoundManager::PlayUISound("/UIButtonClose");
    m_stateMachine->ClearState();
}

const CommanderSlotConfig& CommanderTalentsState::Commander() const {
    return *Ref(m_playerData->resources->FindCommander(m_commanderId));
}

void CommanderTalentsState::Tell(const char* text) const {
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_view->m_area, I18n::Translate(text));
}

void CommanderTalentsState::Unlock(const std::string& talentId) {
    const TalentDataObject* talent = Definitions::GetTalentMetaData(talentId);
    std::vector<const TalentDataObject*> learnt;
    for (const std::string& id : Commander().attachedTalents)
        learnt.push_back(Definitions::GetTalentMetaData(id));
    if (!talent || !Definitions::GetCommanderMetaData(m_commanderId)->CanLearn(*talent, learnt))
        return Tell("talent_cannot_be_unlocked");
    if (Commander().talentPoints < Economy::GetTalentUnlockCost(talent->talentRarity))
        return Tell("insufficient_talent_points");
    SoundManager::PlayUISound("/UIUnitDeploy");
    ReportTalentTouch("unlock_" + talentId);
    PlayerData::UnlockTalent(talentId, m_commanderId, CommandersAwaited(this));
}

void CommanderTalentsState::Upgrade(const std::string& talentId) {
    const TalentDataObject* talent = Definitions::GetTalentMetaData(talentId);
    const int level = Commander().TalentLevel(talentId) + 1;
    const auto* costs = talent ? Economy::GetCommanderTalentUpgradeConfig(talent->talentRarity) : nullptr;
    if (!costs || level > talent->maxLevel ||
        !CanPay(this, costs->GoldCost(level), ItemKinds::RESOURCE_GOLD, true) ||
        !CanPay(this, costs->PrismaticCost(level), ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC, true))
        return;
    SoundManager::PlayUISound("/UIUpgradeUnit_Button");
    ReportTalentTouch("upgrade_" + talentId);
    PlayerData::UpgradeTalent(talentId, m_commanderId, level, CommandersAwaited(this));
}

void CommanderTalentsState::AskToReset() {
    if (GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::commanderTalents)) return Reset();
    if (Commander().attachedTalents.empty()) return Tell("no_talents_to_reset");
    const int price = Economy::GetTalentTreeResetCost(Commander().resetTokensUsed);
    if (!CanPay(this, price, ItemKinds::RESOURCE_GEM, true)) return;
    const TalentDataObject* first =
        Definitions::GetTalentMetaData(Definitions::GetCommanderMetaData(m_commanderId)->effectType);
    New<UIItemQuestion>(this,
                        UIItemQuestion::Question{.title = "reset_talent_tree_dialog_header",
                                                 .text = "reset_talent_tree_popup_explanation",
                                                 .yes = "confirm_tree_reset",
                                                 .lost = first ? first->uiAssetName : ""},
                        Delegate<void()>(this, &CommanderTalentsState::Reset));
}

void CommanderTalentsState::Reset() {
    constexpr FtueSteps kLesson = FtueSteps::commanderTalents;
    const bool isLesson = GameManager::m_ftueManager->NextFtueStepIsThis(kLesson);
    SoundManager::PlayUISound("/UITomeDelete");
    ReportTalentTouch(isLesson ? "ftue_reset_tree" : "reset_tree");
    // The lesson ends with the answer: a server that knows it as done takes gems.
    const auto show = [this, isLesson](HttpC*) {
        if (isLesson) GameManager::m_ftueManager->SetFtueStepFinished(m_playerData, kLesson);
        m_view->Refresh();
        m_view->ShowFirst();
    };
    PlayerData::ResetTalentTree(m_commanderId,
                                isLesson ? std::optional(static_cast<int>(kLesson)) : std::nullopt,
                                CommandersAwaited(this, {this, show}));
}

}  // namespace Brindlemark
