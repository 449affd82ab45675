#pragma once

#include <memory>

#include "engine/Sdk.h"

namespace Corbeline {

/// The notifications of a Linux desktop, over its session bus. No call waits for an answer.
class BusNotifications final : public Engine::Notifications {
  public:
    /// Connects when the first notification comes. With a socket, whoever has its other end plays the
    /// desktop.
    explicit BusNotifications(int socket = -1);
    ~BusNotifications() override;

    bool IsSupported() override { return true; }
    /// Desktops have no channels, only notifications that are more urgent than others.
    void CreateChannel(const std::string& id, const std::string& name, const std::string& description,
                       int importance) override;
    void ShowNotification(const std::string& channel, const Engine::PushMessage& message,
                          const Delegate<void()>& opened) override;
    void ClearNotifications() override;

    /// Once per frame. Whoever waits for a click hears of it here.
    void Update();

  private:
    class Bus;
    const std::unique_ptr<Bus> m_bus;
};

}  // namespace Corbeline
