#include "meta/commanders/CommanderRunesState.h"

#include "common/Actions.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Player.h"
#include "framework/TouchAreaS.h"
#include "meta/commanders/CommanderRunesView.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/widgets/ItemQuestion.h"
#include "net/Metrics.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Data::PlayerData, Data::RunesDataObject;

static void ReportRuneTouch(const std::string& name) {
    Metrics::SendInteraction("click", "runes_screen", name);
}

static std::string PictureOf(const std::string& runeId) {
    const RunesDataObject* rune = Definitions::GetRunesMetaData(runeId);
    return rune ? rune->uiAssetName : "";
}

void CommanderRunesState::Construct(BmState* screen, std::string commanderId) {
    BmState::Construct(*screen);
    New<StateMachine>(this);
    m_commanderId = std::move(commanderId);
    m_places = New<ItemPlaces>();
    m_places->m_canTake = {this, [this](const Any& rune, int slot) {
                               return Economy::CheckIfRuneIsValidForRuneSlot(slot == UICommanderRunes::kAnvil,
                                                                             rune.Get<std::string>(),
                                                                             Commander(), slot);
                           }};
    m_places->m_drop = {this, [this](const Any& rune, int slot) { Drop(rune.Get<std::string>(), slot); }};
    SetAction(Actions::BACK, {this, &CommanderRunesState::Close});
    SetAction(UIRuneList::ACTION_TAPPED, {this, [this](const Any& rune) {
                                              ReportRuneTouch("rune_info");
                                              SoundManager::PlayUISound("/UIButtonGeneral");
                                              m_view->Explain(rune.Get<std::string>());
                                          }});
    SetAction(ACTION_REMOVE, {this, [this](const Any& slot) { AskToRemove(slot.Get<int>()); }});
    SetAction(ACTION_COUNT, {this, [this] {
                                 SoundManager::PlayUISound("/UISliderValueChange");
                                 m_view->ShowWhetherItFits();
                             }});
    SetAction(ACTION_CRAFT, {this, &CommanderRunesState::Craft});
}

void CommanderRunesState::Enter() {
    BmState::Enter();
    if (GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::commanderRuneCraft) ||
        GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::commanderRuneEquip))
        ReportRuneTouch("ftue_runes");
    ForgetExpired();
    m_view = New<UICommanderRunes>(this, m_places);
}

void CommanderRunesState::Exit() {
    BmState::Exit();
    if (m_view) m_view->DestroyNow();
}

void CommanderRunesState::StateDataUpdated() {
    if (m_view) m_view->Refresh();
}

void CommanderRunesState::Close() {
    SoundManager::PlayUISound("/UIButtonClose");
    if (!m_view->StopExplaining()) m_stateMachine->ClearState();
}

CommanderSlotConfig& CommanderRunesState::Commander() const {
    return *Ref(m_playerData->resources->FindCommander(m_commanderId));
}

void CommanderRunesState::Tell(const char* text, const std::vector<Any>& arguments) const {
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_view->m_area, I18n::Translate(text, arguments));
}

// --- Where runes go

void CommanderRunesState::Drop(const std::string& runeId, int slot) {
    if (slot == UICommanderRunes::kAnvil) return PutOnAnvil(runeId);
    Commander().attachedRunes.Contains(slot) ? AskToReplace(runeId, slot) : Equip(runeId, slot);
}

/// It is shown at once; the answer has the last word.
void CommanderRunesState::Equip(const std::string& runeId, int slot) {
    constexpr FtueSteps kLesson = FtueSteps::commanderRuneEquip;
    const bool isLesson = GameManager::m_ftueManager->NextFtueStepIsThis(kLesson);
    ReportRuneTouch(isLesson ? "ftue_end" : "slot_" + std::to_string(slot + 1));
    m_view->m_slots[static_cast<size_t>(slot)]->Put(runeId);
    PlayerData::EquipRune(runeId, m_commanderId, slot,
                          isLesson ? std::optional(static_cast<int>(kLesson)) : std::nullopt,
                          CommandersAwaited(this, {this, &CommanderRunesState::ClearAnvil}));
    if (isLesson) GameManager::m_ftueManager->SetFtueStepFinished(m_playerData, kLesson);
}

void CommanderRunesState::AskToReplace(const std::string& runeId, int slot) {
    const auto replace = [this, runeId, slot] {
        ReportRuneTouch("replace_btn");
        if (!Commander().attachedRunes.Contains(slot)) return Equip(runeId, slot);  // its time is over
        PlayerData::ReplaceRuneRequest(m_commanderId, slot, runeId,
                                       CommandersAwaited(this, {this, &CommanderRunesState::ClearAnvil}));
    };
    auto* question = New<UIItemQuestion>(
        this,
        UIItemQuestion::Question{.title = "replace_rune_dialog_header",
                                 .text = "rune_replace_popup_explanation",
                                 .yes = "confirm_rune_replace",
                                 .lost = PictureOf(Commander().attachedRunes.At(slot)->runeId),
                                 .replacement = PictureOf(runeId)},
        Delegate<void()>(this, replace));
    const auto keep = [this, slot] {
        SoundManager::PlayUISound("/UIError2");
        m_view->m_slots[static_cast<size_t>(slot)]->BounceBack();
    };
    question->SetCloseAction({this, keep});
}

void CommanderRunesState::AskToRemove(int slot) {
    const Ref<AttachedRuneConfig>* worn = Commander().attachedRunes.Find(slot);
    if (!worn) return;
    const auto remove = [this, slot] {
        if (!Commander().attachedRunes.Contains(slot)) return;
        SoundManager::PlayUISound("/UITomeDelete");
        PlayerData::RemoveRuneRequest(m_commanderId, slot, CommandersAwaited(this));
    };
    New<UIItemQuestion>(this,
                        UIItemQuestion::Question{.title = "remove_rune_dialog_header",
                                                 .text = "rune_remove_popup_explanation",
                                                 .yes = "confirm_rune_remove",
                                                 .lost = PictureOf((*worn)->runeId)},
                        Delegate<void()>(this, remove));
}

/// The server has done so, too.
void CommanderRunesState::ForgetExpired() {
    auto& worn = Commander().attachedRunes;
    const int before = worn.Count();
    for (int slot = 0; slot < UIRuneSlot::kCount; ++slot)
        if (const Ref<AttachedRuneConfig>* rune = worn.Find(slot);
            rune && GameManager::TimeLeftInSeconds((*rune)->runeExpirationTime) <= 0)
            worn.Remove(slot);
    if (worn.Count() < before) Lobby::Current()->StateDataUpdated();
}

// --- The anvil

void CommanderRunesState::PutOnAnvil(const std::string& runeId) {
    const RunesDataObject* rune = Definitions::GetRunesMetaData(runeId);
    if (!rune || rune->upgradeResult.empty()) return Tell("rune_cannot_be_craft");
    if (!GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::commanderRuneCraft) &&
        !Economy::CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(0, Commander()))
        return Tell("ineligible_for_crafting");
    m_view->PutOnAnvil(runeId);
}

void CommanderRunesState::ClearAnvil() {
    m_view->PutOnAnvil("");
}

void CommanderRunesState::Craft() {
    constexpr FtueSteps kLesson = FtueSteps::commanderRuneCraft;
    const std::string id = m_view->OnAnvil();
    const RunesDataObject* rune = Definitions::GetRunesMetaData(id);
    if (!rune) return;
    if (!m_view->CanCraft()) return Tell("insufficient_runes_to_craft", {rune->upgradeRequirement});
    const bool isLesson = GameManager::m_ftueManager->NextFtueStepIsThis(kLesson);
    const auto finish = [this] {
        ClearAnvil();
        m_view->Refresh();
    };
    ReportRuneTouch(isLesson ? "ftue_craft" : "craft");
    PlayerData::CraftRune(
        id, m_view->CraftCount(), rune->upgradeResult,
        isLesson ? std::optional(static_cast<int>(kLesson)) : std::nullopt,
        ClaimReveal(this, {.then = {this, finish}, .refused = {this, finish}, .sound = "/UIButtonGeneral"}));
    if (isLesson) GameManager::m_ftueManager->SetFtueStepFinished(m_playerData, kLesson);
}

}  // namespace Brindlemark
