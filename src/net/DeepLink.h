#pragma once

#include <string>

#include "base/Bytes.h"

/// Links and pictures between the game and others on the device.
class DeepLink {
  public:
    /// Hands them to whatever the player chooses.
    class Share {
      public:
        static void ShareTextOnPlatform(const std::string& text);
        static void ShareImageOnPlatform(const Bytes& png, const std::string& message);
    };

    /// What the game was started with. Each is told once.
    class Launch {
      public:
        static std::string GetLaunchUrl();
        static void SetLaunchUrl(const std::string& link);
        static std::string GetNotificationPayload();
    };
};
