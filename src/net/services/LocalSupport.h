#pragma once

#include <deque>

#include "engine/Sdk.h"
#include "net/services/NearEnd.h"

namespace Corbeline {

/// The customer support, which the game's server plays. Its questions open in the system's browser.
class LocalSupport final : public Engine::CustomerSupport {
  public:
    explicit LocalSupport(NearEnd& nearEnd) : m_nearEnd(nearEnd) {}

    using Happened = Delegate<void(const std::string& event, const OrderedMap<std::string, Any>& data)>;
    bool IsSupported() override { return true; }
    void Install(const std::string& applicationId, const std::string& domain,
                 const Happened& happened) override {
        m_happened = happened;
    }
    void LogIn(const std::string& playerId, const std::string& playerName) override {}  // by the session
    void AddBreadcrumb(const std::string& text) override;
    void ClearBreadcrumbs() override { m_breadcrumbs.clear(); }
    void OpenQuestions(const Engine::SdkParameters& metadata) override;
    void RequestUnreadCount() override;
    void RegisterPushToken(const std::string& token) override {}  // the game asks often enough

  private:
    NearEnd& m_nearEnd;
    Happened m_happened;
    std::deque<std::string> m_breadcrumbs;
};

}  // namespace Corbeline
