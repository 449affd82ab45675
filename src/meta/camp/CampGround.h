#pragma once

#include "ui/widgets/Containers.h"

namespace Brindlemark {

class LobbyBaseState;
class ScrollFollower;

/// What stands in one of the lobby's camps: it rolls along with the ground.
class UICampGround : public Corbeline::UIContainer {
  public:
    TYPE_NAME(UICampGround)
    void Construct(UIComponent* container, LobbyBaseState* lobby);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  protected:
    void Layout() override;
    void Unlink() override;
    Ref<LobbyBaseState> m_lobby;

  private:
    Ref<ScrollFollower> m_rootFollower;
};

}  // namespace Brindlemark
