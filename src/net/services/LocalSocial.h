/*
 * Turns the engine's social network calls into requests through NearEnd, so their answers come
 * within NearEnd::Update(). Whether somebody is logged in is separate from m_isInitialized.
 */
#pragma once

#include "engine/Sdk.h"
#include "net/services/NearEnd.h"

namespace Corbeline {

/// The social network, which the game's server plays.
class LocalSocial final : public Engine::SocialNetwork {
  public:
    explicit LocalSocial(NearEnd& nearEnd) : m_nearEnd(nearEnd) {}

    bool IsSupported() override { return true; }
    void Initialize(const std::string& applicationId, const Delegate<void()>& done) override;
    bool IsInitialized() override { return m_isInitialized; }
    void LogIn(const std::vector<std::string>& permissions,
               const Delegate<void(bool success)>& done) override;
    bool IsLoggedIn() override;
    void LogOut() override;
    void Get(const std::string& path, const Delegate<void(const std::string* json)>& done) override;
    void LogEvent(const std::string& name) override {}  // it keeps none

  private:
    // Not owned, so it must outlive this object; DesktopServices declares its NearEnd first for
    // that order.
    NearEnd& m_nearEnd;
    bool m_isInitialized = false;
};

}  // namespace Corbeline
