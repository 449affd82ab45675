#include "meta/startup/LoadingScreens.h"

#include "app/Splash.h"
#include "base/Log.h"
#include "framework/Entity.h"
#include "meta/startup/TitlePicture.h"

namespace Brindlemark {

UISplash::UISplash(State* state) {
    AddTitlePicture(state->m_stateEntity);
    if (SplashCamera::Instance) SplashCamera::Instance->FadeOut();
}

BackgroundLoadingPopup::BackgroundLoadingPopup(State*) {
    LogMissing("signs that the game is being brought up to date");
}

UITermsAndConditionsPopupStateLess::UITermsAndConditionsPopupStateLess(State*, Delegate<void()> proceedAction)
    : m_proceedAction(std::move(proceedAction)) {
    LogError("the player can't be asked for consent, so the game goes no further");
}

}  // namespace Brindlemark
