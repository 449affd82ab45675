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

}  // namespace Brindlemark
