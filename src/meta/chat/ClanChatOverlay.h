#pragma once

#include "ui/widgets/UICanvas.h"

namespace Brindlemark {

class ClanChat;

/// Tells over the game what happens in the clan: one message after the other grows out of the lower edge and
/// pushes the older ones up, which go after a while, or when there is no more room. What was shown here
/// counts as seen.
class ClanChatOverlay final : public UICanvas {
  public:
    TYPE_NAME(ClanChatOverlay)
    void Construct(UIComponent* parent, ClanChat* chat);
    void Step() override;
    /// Out of sight it tells nothing, so that this counts as unread.
    void StayAway(bool isAway);

  private:
    struct Message {
        Handle<UIComponent> shown;
        float secondsLeft = 8;
        bool hasEntered = false;
    };
    void Tell(const Any& event);
    size_t Next() const;
    bool HasRoomFor(const Message& next) const;
    void Age(float seconds);
    void LetIn(size_t index, float seconds);
    void Clear();

    Link<ClanChat> m_chat{Self()};
    std::vector<Message> m_messages;  ///< from the newest
    bool m_isAway = false;
    float m_entering = 0;  ///< seconds until the one that comes in is there
};

}  // namespace Brindlemark
