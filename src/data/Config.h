#pragma once

#include <string>

#include "base/Object.h"

namespace Corbeline {

class ServerUrls;

/// What a build of the game is tied to. cmake/Configuration.cmake tells the meaning and the first values.
class Configuration : public Object {
  public:
    TYPE_NAME(Configuration)
    Configuration();

    std::string SERVER_BASE;
    std::string LEVEL_S3;
    std::string STORE_ID;
    std::string FB_ID;
    std::string ADS_GAME_ID;
    std::string AD_NETWORK_APP_ID;
    std::string AD_NETWORK_APP_SIGNATURE;
    std::string SUPPORT_DOMAIN;
    std::string SUPPORT_APP_ID;
    std::string FACEBOOK_PAGE;
    std::string FACEBOOK_PICTURES;
    std::string YOUTUBE_CHANNEL;
    std::string INSTAGRAM_ACCOUNT;

    // Never shown, logged or sent.
    std::string SIGNING_SECRET;
    std::string SAVE_SALT;
};

class Config {
  public:
    /// Finds the installation's identifier, or makes a new one, and lets the running game create the rest;
    /// without a game, this class does. Throws when a new identifier can't be saved, since encrypted files
    /// would be lost with it.
    static void Initialize();
    static void Shutdown();

    static inline Ref<Configuration> m_config;
    static inline Ref<ServerUrls> m_serverUrls;
    /// The password of all encrypted files. It never leaves the device.
    static inline std::string m_deviceId;
};

}  // namespace Corbeline
