#include "net/PushNotificationManager.h"

#include "common/Settings.h"
#include "data/Account.h"
#include "framework/Debug.h"
#include "framework/EventS.h"
#include "net/Metrics.h"
#include "net/SupportManager.h"

namespace Corbeline {

using Engine::PushMessage;
using Engine::Sdk;

namespace {

constexpr const char* kForeground = "foreground";

constexpr struct {
    const char *id, *name, *description;
    int importance;
} kChannels[] = {
    {"wagon", "Wagons", "Notifies when a wagon arrives", 2},
    {"donationRequest", "Shard request", "Notifies when a request for donations can be made", 2},
    {"resource", "Generated resources", "Notifies when resource containers are full", 2},
    {kForeground, "In game messages", "Notifications while playing", 4},
    {"server", "Server messages", "Notifies about server maintenances or similar subjects", 2},
};

}  // namespace

void PushNotificationManager::Initialize() {
    Sdk::push->Check({nullptr, [](const std::string& problem) {
                          if (problem.empty()) return Sdk::push->Start(&OnTokenReceived, &OnMessageReceived);
                          Debug::LogError("No push messages: " + problem);
                      }});
}

void PushNotificationManager::OnTokenReceived(const std::string& token) {
    Metrics::RegisterUninstallTracking(token);
    SupportManager::RegisterPushToken(token);
    PushTokenData* device = New<PushTokenData>();
    device->token = token;
    const std::string old = Settings::deviceToken;
    if (!old.empty()) device->oldToken = old;
    device->UpdateToken({});
    Settings::deviceToken = token;
    for (const auto& [id, name, description, importance] : kChannels)
        Sdk::notifications->CreateChannel(id, name, description, importance);
}

void PushNotificationManager::OnMessageReceived(const PushMessage& message) {
    Debug::Log("Received a new message from: " + message.sender);
    Debug::Log(std::string("NotificationPressed: ") + (message.opened ? "True" : "False"));
    for (const auto& [key, value] : message.data)
        Debug::Log("data: " + key + ": " + value);
    if (message.opened) {
        EventS::SendEvent(EVENT_SOURCE, MESSAGE_RECEIVED, New<MessageReceivedData>(message.data));
    } else if (message.data.Find(kForeground)) {
        CreateLocalNotification(message);
    }
}

void PushNotificationManager::CreateLocalNotification(const PushMessage& message) {
    Sdk::notifications->ShowNotification(kForeground, message);
}

}  // namespace Corbeline
