#pragma once

#include "base/DateTime.h"
#include "meta/raids/RaidKind.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UIAnimatedClock;

/// Counts down to the end of a raid's battles. When there is no time left, the state's action TIMES_UP is
/// called.
class UIRaidTimer final : public UICanvas {
  public:
    TYPE_NAME(UIRaidTimer)
    static constexpr const char* TIMES_UP = "RAID_TIMES_UP";
    /// In the end it shows the text with that key, or the kind's.
    void Construct(UIComponent* parent, const RaidKind& kind, const DateTime& end,
                   const char* timesUp = nullptr);

    void SetEndTime(const DateTime& end);
    /// Whole seconds; those from when it was frozen.
    int TimeLeft() const;
    /// It stands still from now on, while the raid goes on.
    void Freeze();

  private:
    void ShowThatTimeIsUp();

    const RaidKind* m_kind = nullptr;
    std::string_view m_timesUp;
    DateTime m_end;
    std::optional<int> m_frozenAt;
    Handle<UIComponent> m_content, m_caption;
    Handle<UIAnimatedClock> m_clock;
};

}  // namespace Brindlemark
