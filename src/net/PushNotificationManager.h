#pragma once

#include <string>

#include "engine/Sdk.h"

namespace Corbeline {

/// What a message brings whose notification the player has opened.
struct MessageReceivedData final : Object {
    TYPE_NAME(MessageReceivedData)
    explicit MessageReceivedData(Engine::SdkParameters itsData) : data(std::move(itsData)) {}
    const Engine::SdkParameters data;
};

/// Messages that reach the player outside of the game, too.
class PushNotificationManager {
  public:
    /// Sent when the player has come by a notification, with MessageReceivedData.
    static constexpr std::string_view EVENT_SOURCE = "PushNotificationManager";
    static constexpr std::string_view MESSAGE_RECEIVED = "MessageReceived";

    /// After each login, so that the device belongs to whoever plays.
    static void Initialize();
    /// Takes the game's notifications off the device's screen.
    static void ClearNotifications() { Engine::Sdk::notifications->ClearNotifications(); }
    static void CreateLocalNotification(const Engine::PushMessage& message);

  private:
    static void OnTokenReceived(const std::string& token);
    static void OnMessageReceived(const Engine::PushMessage& message);
};

}  // namespace Corbeline
