#pragma once

#include "data/ClanChat.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class ClanChat;
class ClanChatStateSubMenu;

/// What stands for an entry in the feed.
struct ChatElement {
    UIComponent* root;
    float gap = 0;  ///< above it, in heights of the screen
};
/// `previous` is the entry before it, or none: who goes on talking isn't named again.
ChatElement AddChatEntry(UIComponent* feed, ClanChatStateSubMenu* tab, Data::ChatEntryDataObject* entry,
                         const Data::ChatEntryDataObject* previous);

/// "3 h ago", on the right of its place.
class ChatAge final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(ChatAge)
    void Construct(UIComponent* parent, const DateTime& time, const FontData& style);
    void Step() override;

  private:
    DateTime m_time;
    int m_minutes = 0;
};

// For later screens: a sender beside a message, and its time above it. Each is a part of the message.
UIComponent* AddPortraitToMessage(UIComponent* message, const std::string& portraitId, bool isMirrored,
                                  float horizontalAlign);
UIComponent* AddPlayerBannerAndNameToMessage(UIComponent* message, const std::string& portraitId,
                                             const std::string& name);
UIComponent* AddTimeStampToPlayerMessages(UIComponent* message, const std::string& time);

/// The same over the game, for what just happened. None for what isn't told there.
UIComponent* AddOverlayMessage(UIComponent* list, const ClanChat& chat,
                               const Data::ChatEventDataObject& event);

}  // namespace Brindlemark
