#include "net/StartUpPhases.h"

#include "base/Log.h"
#include "data/ClientConfig.h"
#include "framework/ServerTime.h"

namespace Brindlemark {

using Corbeline::StartUpState;

void StartUpPhase::Execute() {
    State::Execute();
    if (!std::exchange(m_isRunning, true)) Run();
}

void StartUpPhase::Finish(const char* progressKey, const char* doneAction, const Any& result) {
    const Ref<State> start = m_parentState;
    start->CallAction(progressKey, m_maxProgress);
    start->CallAction(doneAction, result);
}

void CheckClientVersionState::Run() {
    LogMissing("servers that know which versions may play");
    auto* config = New<Corbeline::ClientConfigData>();
    config->serverTime = Corbeline::ServerTime::Epoch();
    Finish(StartUpState::CLIENT_VERSION_PROGRESS, StartUpState::ACTION_CLIENT_VERSION_OK, config);
}

void PreloaderState::Run() {
    LogMissing("downloads before the start");
    Finish(StartUpState::PRELOAD_PROGRESS, StartUpState::ACTION_PRELOAD_OK);
}

void AuthenticatePlayerState::Run() {
    LogMissing("servers to log in at");
    Finish(StartUpState::AUTHENTICATION_PROGRESS, StartUpState::ACTION_AUTHENTICATION_OK);
}

void SyncMetagameState::Run() {
    LogMissing("configurations from a server");
    Finish(StartUpState::METAGAME_PROGRESS, StartUpState::ACTION_METAGAME_OK);
}

}  // namespace Brindlemark
