#pragma once

#include "ui/widgets/UITextbox.h"

/// Lies over a text that is being typed: shows the cursor and what is selected, and the longest length once
/// it is reached. A click places the cursor.
class UITextCursor final : public UIComponent {
  public:
    TYPE_NAME(UITextCursor)
    /// The style is that of the length. Without a positive limit there is none.
    void Construct(UITextBase* text, const FontData& style, int limit);
    void Step() override;

  private:
    void DrawCursor(UIComponent* c);
    void FollowFinger();
    bool IsFull() const;

    int m_limit = 0;
    Handle<UIText> m_length;
    /// The text, the cursor and the other end of what is selected, as they are shown.
    std::tuple<std::string, size_t, size_t> m_shown;
    int m_ticks = 0;
    bool m_isLit = false, m_isDragged = false;
};
