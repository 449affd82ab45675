#pragma once

#include <typeinfo>

#include "net/services/BusNotifications.h"
#include "net/services/GameAnalytics.h"
#include "net/services/LocalPush.h"
#include "net/services/LocalSocial.h"
#include "net/services/LocalSupport.h"
#include "net/services/StorePage.h"

namespace Corbeline {

/// The desktop's outside services, for as long as the game runs. Where a platform or a test has its own, that
/// stays.
class DesktopServices {
  public:
    /// After each login.
    void SetServer(const Brindlemark::Data::RealtimeConfig& server) { m_push->SetServer(server); }
    void SetInFront(bool isInFront) { m_push->SetInFront(isInFront); }

    /// Once per frame, and a few times a second while the window is hidden. What the player has clicked
    /// outside waits until the game has come back.
    void Update(bool isComingBack) {
        m_nearEnd.Update();
        m_notifications->Update();
        m_push->Update(isComingBack);
    }

  private:
    /// A service in its place, if nobody but the engine's own stands there, which does nothing.
    template <class Kind, class Service>
    class InPlace {
      public:
        template <class... Args>
        explicit InPlace(Kind*& place, Args&... args) : m_place(place), m_before(place), m_service(args...) {
            if (typeid(*place) == typeid(Kind)) place = &m_service;
        }
        ~InPlace() {
            if (m_place == &m_service) m_place = m_before;
        }
        InPlace(const InPlace&) = delete;
        Service* operator->() { return &m_service; }

      private:
        Kind*& m_place;
        Kind* const m_before;
        Service m_service;
    };

    NearEnd m_nearEnd;
    GameAnalytics m_analytics;
    InPlace<Engine::SocialNetwork, LocalSocial> m_social{Engine::Sdk::social, m_nearEnd};
    InPlace<Engine::CustomerSupport, LocalSupport> m_support{Engine::Sdk::support, m_nearEnd};
    InPlace<Engine::Review, StorePage> m_review{Engine::Sdk::review};
    InPlace<Engine::Notifications, BusNotifications> m_notifications{Engine::Sdk::notifications};
    InPlace<Engine::Push, LocalPush> m_push{Engine::Sdk::push};
};

}  // namespace Corbeline
