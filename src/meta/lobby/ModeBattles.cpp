#include "meta/battle/ModeBattles.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Match.h"
#include "data/RealTime.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "meta/battle/ExhibitionBattles.h"
#include "meta/battle/FtueMassBattleState.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/events/HuntBattleState.h"
#include "meta/events/HuntContract.h"
#include "meta/events/SkirmishBattleState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/raids/WatchedRaid.h"
#include "meta/saga/SagaBattleState.h"

namespace Brindlemark {

// The gear turns when an opponent is looked for. Hunts go on by themselves, so they have a way to end that.
const ModeBattles::Roll ModeBattles::kSaga{.muteGearSound = true}, ModeBattles::kSkirmish{},
    ModeBattles::kHunt{.buttons = {.showAutospins = true}}, ModeBattles::kFriendly{.countsForNothing = true},
    ModeBattles::kExhibition{.isForBoth = true, .countsForNothing = true};

template <class Battle, class... Args>
ModeBattles::Make ModeBattles::MakerOf(Args... args) {
    return {this, [=, lobby = m_lobby]() -> BattleState* {
                return New<Battle>(*lobby, lobby.Get(), lobby->m_backgroundManager->m_rightSlideTC.Get(),
                                   args...);
            }};
}

ModeBattles::ModeBattles(Lobby* lobby) : m_lobby(Self(), lobby) {
    using Retry = Data::MatchStartDataAndAdditionalParameters;
    lobby->SetAction(ACTION_NEXT_SAGA_BATTLE,
                     {this, [this] { Begin(MakerOf<SagaBattleState>(Ref<Retry>()), kSaga); }});
    lobby->SetAction(ACTION_START_SKIRMISH,
                     {this, [this](const std::string&, const Any& day) {
                          if (m_lobby->m_currentLevel->m_isValidArmy)
                              Begin(MakerOf<SkirmishBattleState>(SkirmishChallenge{.day = day.Get<int>()}),
                                    kSkirmish);
                          else
                              EventS::SendEvent(BackgroundScrollerRight::EVENT_SOURCE,
                                                BackgroundScrollerRight::EVENT_TRIED_TO_ROLL_INVALID_ARMY);
                      }});
    lobby->SetAction(ACTION_START_HUNT_BATTLE,
                     {this, [this](const std::string&, const Any& data) {
                          auto* contract = data.As<Data::HuntContractDataObject>();
                          if (contract && IsArmyValidForHuntContract(*m_lobby->m_currentLevel, *contract))
                              Begin(MakerOf<HuntBattleState>(Ref(contract), false), kHunt);
                      }});
}

void ModeBattles::TrySagaAgain(Data::MatchStartDataAndAdditionalParameters* again) {
    BeginNext(MakerOf<SagaBattleState>(Ref(again)), kSaga);
}

void ModeBattles::BeginWave(const SkirmishChallenge& challenge) {
    BeginNext(MakerOf<SkirmishBattleState>(challenge), kSkirmish);
}

bool ModeBattles::HuntOn(Data::HuntContractDataObject* contract) {
    if (!m_lobby->TakeAutoRoll()) return false;
    BeginNext(MakerOf<HuntBattleState>(Ref(contract), true), kHunt);
    return true;
}

// --- Battles that count for nothing

bool ModeBattles::MayWatchBattles() const {
    return GameManager::m_ftueManager->IsFirstFtueCompleted() &&
           Main::m_currentGame->GetActiveStateOfType<MenuBattleState>();
}

void ModeBattles::StartFriendlyMatch(const std::string& playerId) {
    if (m_lobby->m_currentLevel->m_isValidArmy)
        Begin(MakerOf<FriendlyMatchBattleState>(playerId), kFriendly);
    else
        EventS::SendEvent(BackgroundScrollerRight::EVENT_SOURCE,
                          BackgroundScrollerRight::EVENT_TRIED_TO_ROLL_INVALID_ARMY);
}

bool ModeBattles::IsFirstBattleDue() {
    return GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::massBattle);
}

/// Nobody waits for one that the server doesn't have.
void ModeBattles::ShowFirstBattle() {
    if (ExhibitionBattleDataObject* armies = FtueMassBattleState::Armies())
        Begin(MakerOf<FtueMassBattleState>(Ref(armies)), kExhibition);
    else
        GameManager::m_ftueManager->SetFtueStepFinished(m_lobby->m_playerData, FtueSteps::massBattle);
}

void ModeBattles::Watch(ExhibitionBattleDataObject* battle) {
    Begin(MakerOf<ExhibitionBattleState>(Ref(battle)), kExhibition);
}

void ModeBattles::Watch(const std::string& leftId, const std::string& rightId) {
    ExhibitionBattleDataObject::GetExhibitionBattle(leftId, rightId,
                                                    {this, [this](ExhibitionBattleDataObject* battle) {
                                                         if (battle && battle->left && battle->right)
                                                             Watch(battle);
                                                     }});
}

void ModeBattles::WatchRaid(const std::string& playerId, const std::string& armySlot,
                            const std::string& encounterId) {
    ExhibitionRaidBattleDataObject::GetExhibitionRaidBattle(
        playerId, armySlot, encounterId, {this, [this](ExhibitionRaidBattleDataObject* raid) {
                                              if (raid && ExhibitionRaidBattleState::CanBeWatched(*raid))
                                                  Begin(MakerOf<ExhibitionRaidBattleState>(Ref(raid)),
                                                        kExhibition);
                                          }});
}

void ModeBattles::Invite(Data::UserChannelMessage* invitation) {
    // Who comes to the second lobby's camp has just chosen a battle of their own.
    if (Corbeline::Settings::isChinaUI) return;
    const auto* battle = dynamic_cast<const ExhibitionBattleDataObject*>(invitation);
    const auto* raid = dynamic_cast<const ExhibitionRaidBattleDataObject*>(invitation);
    const bool areThere =
        battle && battle->left && battle->left->IsWhole() && battle->right && battle->right->IsWhole();
    if (areThere || (raid && ExhibitionRaidBattleState::CanBeWatched(*raid))) m_invitation = invitation;
}

bool ModeBattles::IsInvited() const {
    return m_invitation;
}

void ModeBattles::FollowInvitation() {
    const Ref<Data::UserChannelMessage> invitation = std::exchange(m_invitation, nullptr);
    if (auto* battle = dynamic_cast<ExhibitionBattleDataObject*>(invitation.Get())) Watch(battle);
    if (auto* raid = dynamic_cast<ExhibitionRaidBattleDataObject*>(invitation.Get()))
        Begin(MakerOf<ExhibitionRaidBattleState>(Ref(raid)), kExhibition);
}

void ModeBattles::EndWatched() {
    m_lobby->m_subStateMachine->ClearState();
    m_lobby->ShowOwnArmy();
    m_lobby->GoHome();
}

// --- The road

void ModeBattles::Begin(const Make& makeBattle, const Roll& roll) {
    TouchAreaS::CancelAllTouches();
    m_lobby->m_backgroundManager->SetBlurTexture(
        ResourceManager::GetTexture(BM_RESOURCE::scroll_1_Texture2D));
    LobbyButtons buttons = roll.buttons;
    buttons.showAutospins &= GameManager::GetAutoplayEnabled();
    m_lobby->CallAction(Actions::ACTION_SHOW_BUTTON_SETUP, New<ButtonSetup>(buttons));
    m_lobby->CallAction(Actions::ACTION_BUTTON_SETUP_LOCK_STATE, true);
    if (roll.isForBoth) m_lobby->m_leftScroller->StartRolling({});
    m_lobby->m_rightScroller->StartRolling(
        {.resetsLeftStrip = !roll.isForBoth, .muteGearSound = roll.muteGearSound});
    if (!roll.countsForNothing) m_lobby->m_inventory->m_armySlots->SendDirtyLevelsToServer();
    SoundManager::StopMusic();
    SoundManager::StopAmbientNoise();
    m_lobby->m_subStateMachine->ChangeState(makeBattle());
}

void ModeBattles::BeginNext(const Make& makeBattle, const Roll& roll) {
    m_lobby->LeaveBattle({this, [this, makeBattle, roll] { Begin(makeBattle, roll); }});
}

}  // namespace Brindlemark
