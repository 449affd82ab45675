#include "meta/saga/UISagaBattleState.h"

#include "data/Player.h"
#include "data/Saga.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/saga/SagaBattleState.h"
#include "meta/saga/SagaResults.h"
#include "meta/widgets/ModeBanners.h"
#include "meta/widgets/UIRewardScreenContainer.h"

namespace Brindlemark {

using enum RelativeTo;

void UISagaBattleState::Construct(SagaBattleState* state, const SagaEncounterConfig* encounter) {
    UIModeBattleState::Construct(state);
    m_sagaBattle = state;
    m_sagaEncounter = encounter;
}

UICPlayerBanner* UISagaBattleState::MakeOpponentBanner(const UIPlace& place,
                                                       Data::PlayerProfileData* profile) {
    return Add<UICSagaBanner>(m_opponentBannerCanvas, place, profile, m_sagaEncounter.Get());
}

void UISagaBattleState::CreateStartAndExitBattleButtons(bool isBattleEnabled, bool isExitEnabled) {
    UIModeBattleState::CreateStartAndExitBattleButtons(isBattleEnabled, isExitEnabled);
    ShowPrice();
}

void UISagaBattleState::ShowPrice() {
    if (!m_startButtons) return;
    switch (m_sagaBattle->Payment()) {
        case Data::SagaButtonState::ENERGY:
            return m_startButtons->ShowPrice("1", "resource_energyRations");
        case Data::SagaButtonState::ADS:
            return m_startButtons->ShowPrice("", "ad_icon");
        case Data::SagaButtonState::GEMS:
            return m_startButtons->ShowPrice(std::to_string(m_sagaBattle->GemPrice()), "resource_diamond");
    }
}

/// Between the level's name and a header, which leave the word less room than other modes.
void UISagaBattleState::CreateBattleResultText(BattleFight::EndResult endResult) {
    UIModeBattleState::CreateBattleResultText(endResult);
    if (!m_resultTextCanvas) return;
    m_resultText->Place({.height = Between(0.9, 0.9, 0.54) * ParentHeight});
    m_resultGround->Place({.height = 0.8 * ParentHeight});
    m_resultTextCanvas->Update();
}

void UISagaBattleState::CreateSagaResultUI(bool won) {
    ShowResults([this, won](UIComponent* container) -> UIModeResults* {
        if (won) return New<UIBlockSagaBattleWonResults>(container, m_sagaBattle.Get());
        return New<UIBlockSagaBattleLostResults>(container, m_sagaBattle.Get());
    });
    SayHowToGoOn(m_centerContainer);
}

}  // namespace Brindlemark
