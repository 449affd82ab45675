#pragma once

#include "ui/widgets/FrameworkComponents.h"

class LobbyDataObject;

namespace Brindlemark {

class LobbyBaseState;

/// A strip with a picture and a headline of the server's, and how long it still counts. It leads where its
/// link says, if the lobby knows such a place.
class UILobbyScreenOfferBanner final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UILobbyScreenOfferBanner)
    void Construct(UIComponent* parent, LobbyBaseState* lobby, LobbyDataObject* item, int number);

  private:
    void AddTime(LobbyDataObject* item);
};

}  // namespace Brindlemark
