#pragma once

#include "ui/core/UILayer.h"
#include "ui/widgets/FrameworkComponents.h"

class QLTouch;
class TimerC;

namespace Brindlemark {

/// Where a tooltip stands, and for how long.
struct TooltipForm {
    UILength width = Between(0.48, 0.6) * RelativeTo::ScreenHeight;
    /// From the middle of what it explains; lengths of its own are those of that component. Else it stands
    /// above, or below when there is no room.
    UIOffset offset;
    /// Of its frame, in widths of the tooltip.
    UIMargins margins{0.055, 0.055, 0.035, 0.035, RelativeTo::OwnWidth};
    /// Below 0 it stays until somebody closes it. Else texts stay as long as reading takes, and other things
    /// 10 s.
    std::optional<float> seconds;
    /// For what is shown only once, and not because the player asked.
    bool outlivesTouches = false;
};

/// A frame with what the caller makes on its list, over everything and within the screen:
///
///     auto* tooltip = New<UICToolTipCustomizable>(icon);
///     tooltip->AddHeader(I18n::Translate("coins"), "#FEBB2C");
///     New<UIUnitPicture>(tooltip->m_contentList, unit);
///     tooltip->Open();
///
/// Any touch and the back key close it, and so does the next tooltip; a touch on what it explains does
/// nothing else. It goes with that, too.
class UICToolTipCustomizable : public UILayer {
  public:
    TYPE_NAME(UICToolTipCustomizable)
    void Construct(UIComponent* explained, const TooltipForm& form = {});

    void AddHeader(const std::string& text, UIColor color = kWhite,
                   UILength height = Between(0.045, 0.054) * RelativeTo::ScreenShortest);
    Corbeline::UICTextbox* AddText(const std::string& text, Align align = Align::Center);
    /// Lays it out and lets it pop up, with its sound.
    void Open();
    static bool IsOneOpen() { return s_open; }
    /// From now on, for players who are still busy with it.
    void StayFor(float seconds);

    void Destroy() override;
    void Step() override;

    Handle<UIVerticalList> m_contentList;

  protected:
    void Layout() override;

  private:
    void PlaceBeside();

    Handle<UIComponent> m_explained, m_frame;
    TooltipForm m_form;
    Handle<TimerC> m_timer;
    bool m_isClosing = false, m_explainsButton = false;
    static inline Handle<UICToolTipCustomizable> s_open;
    /// The finger that closed the last one, and on what that was.
    static inline Handle<QLTouch> s_closedBy;
    static inline Handle<UIComponent> s_closedOn;
};

/// One that is read: paragraphs, each with a header or without. It stays as long as reading takes.
///
///     New<UICToolTip>(icon, I18n::Translate("tooltip_gold_text"), I18n::Translate("coins"),
///     "#FEBB2C")->Open();
class UICToolTip final : public UICToolTipCustomizable {
  public:
    TYPE_NAME(UICToolTip)
    struct Paragraph {
        std::string header, content;
        UIColor headerColor = kWhite, contentColor = kWhite;
    };
    void Construct(UIComponent* explained, const std::vector<Paragraph>& paragraphs, TooltipForm form = {},
                   Align align = Align::Center);
    void Construct(UIComponent* explained, const std::string& content, const std::string& header = {},
                   UIColor headerColor = kWhite) {
        Construct(explained, std::vector<Paragraph>{{header, content, headerColor}});
    }

    /// Seconds.
    static float TimeToRead(const std::vector<Paragraph>& paragraphs);
};

/// A small wooden sign that explains something when it is touched.
class UIInfoButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIInfoButton)
    void Construct(UIComponent* parent, const UICToolTip::Paragraph& text);
};

}  // namespace Brindlemark
