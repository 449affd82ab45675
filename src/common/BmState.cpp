/*
 * Gives screens their shared data, tells listeners when screens come and go, and answers what
 * depends on the kind of army in view.
 */
#include "common/BmState.h"

#include "common/Actions.h"
#include "data/Player.h"

namespace Brindlemark {

// The shared objects are set first, so that the base's construction already finds them.
void BmState::Construct(const IBmState& shared) {
    static_cast<IBmState&>(*this) = shared;
    State::Construct();
}

void BmState::Enter() {
    s_entered(this);
    State::Enter();
}

void BmState::Exit() {
    State::Exit();
    s_exited(this);
}

// Without a delegate the mode is PVP, so GetArmySensitiveMaxPower then gives the ranked limit.
GameMode BmState::GetArmySlotsType() const {
    return s_armySlotsType ? s_armySlotsType(m_inventory) : GameMode::PVP;
}

const Ref<ObservableValue>& BmState::GetArmySensitiveMaxPower() const {
    return GetArmySlotsType() == GameMode::SAGA ? m_maxSagaArmyPower : m_maxArmyPower;
}

void BmState::SetupMenuButtons() {
    CallAction(Actions::ACTION_SHOW_BUTTON_SETUP, m_defaultButtonVisibilitySetup);
}

int BmState::DailyGoldRemaining() const {
    return m_playerData->goldPoolLeft;
}

}  // namespace Brindlemark
