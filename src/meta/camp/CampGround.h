#pragma once

#include "ui/widgets/Containers.h"

namespace Brindlemark {

class Lobby;
class ScrollFollower;

/// What stands in one of the lobby's camps: it rolls along with the ground.
class UICampGround : public Corbeline::UIContainer {
  public:
    TYPE_NAME(UICampGround)
    void Construct(UIComponent* container, Lobby* lobby);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;
    /// On the players' own field beside this one, while no army stands there.
    void AddFeast();

  protected:
    void Layout() override;
    Link<Lobby> m_lobby{Self()};

  private:
    Link<ScrollFollower> m_rootFollower{Self()};
};

}  // namespace Brindlemark
