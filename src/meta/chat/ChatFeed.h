#pragma once

#include <map>

#include "meta/chat/FeedLayout.h"
#include "ui/widgets/ScrollableCanvas.h"

class UITextBase;

namespace Brindlemark {

class ClanChatStateSubMenu;

/// The clan's entries, of which only those near the window are there. It follows the newest one until the
/// player scrolls back; buttons lead to it, and to requests that are out of sight.
class ChatFeed final : public UIScrollableCanvas {
  public:
    TYPE_NAME(ChatFeed)
    void Construct(UIComponent* parent, ClanChatStateSubMenu* tab);

    /// Also after the player has scrolled far away.
    void ShowNewest();
    /// None for an entry that isn't near the window.
    UIComponent* Find(const FeedLayout::Entry* entry) const;

    void Step() override;
    void ArrangeContents() override {}  // nothing here is measured
    void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;

    /// Entries have a camera of their own since the first layout; from then on what leads to others lies over
    /// them.
    void BringJumpsForward();

  private:
    struct Jump {
        Handle<UICanvas> base;  ///< it grows out of it
        Handle<UITextBase> count;
        float size = -1;
        int shown = 0;
    };
    FeedLayout::Size Make(FeedLayout::Entry& entry, const FeedLayout::Entry* previous);
    void Drop(const FeedLayout::Entry& entry);
    void AddJump(Jump& jump, bool isRight, bool isAbove, FeedLayout::Goal goal);
    void StepJump(Jump& jump, int count);
    void StepElements();
    void Scroll() override;

    Handle<ClanChatStateSubMenu> m_tab;  ///< none while all this fades out
    FeedLayout m_layout;
    int m_peopleKnown = 0;
    std::map<const FeedLayout::Entry*, Handle<UIComponent>> m_elements;
    Handle<UICanvas> m_front;  ///< with the jumps
    Jump m_toNewest, m_toNextRequest, m_toPreviousRequest;
};

}  // namespace Brindlemark
