/*
 * Holds one default service of each kind and points the game's service pointers at them, so that
 * calls find an object until a platform puts its own in place.
 */
#include "engine/Sdk.h"

#include "base/Log.h"

namespace Engine {

namespace {

Store g_store;
GamesAccount g_games;
Push g_push;
Notifications g_notifications;
SocialNetwork g_social;
Ads g_ads;
Analytics g_analytics;
Attribution g_attribution;
CustomerSupport g_support;
Review g_review;
CrashReports g_crashReports;
AndroidBridge g_android;

}  // namespace

// These addresses are constants, so the pointers are set before the constructors of global objects
// run.
Store* Sdk::store = &g_store;
GamesAccount* Sdk::games = &g_games;
Push* Sdk::push = &g_push;
Notifications* Sdk::notifications = &g_notifications;
SocialNetwork* Sdk::social = &g_social;
Ads* Sdk::ads = &g_ads;
Analytics* Sdk::analytics = &g_analytics;
Attribution* Sdk::attribution = &g_attribution;
CustomerSupport* Sdk::support = &g_support;
Review* Sdk::review = &g_review;
CrashReports* Sdk::crashReports = &g_crashReports;
AndroidBridge* Sdk::android = &g_android;

void SdkService::Unavailable() {
    LogOnce(LogLevel::Info, std::string(m_name) + ": not available on this device");
}

}  // namespace Engine
