#pragma once

#include <string_view>
#include <vector>

namespace Brindlemark {

/// Knows for the analytics which screen the player is on. Screens tell it by the names of their states, and
/// the shop's tabs by names of their own; it passes over those that it doesn't know.
class ScreenTracker {
  public:
    static void EnterScreen(std::string_view key);
    static void ExitScreen(std::string_view key);
    /// The analytics' name for it. Parts of a screen don't count, and the last one stays when all were left.
    static std::string_view CurrentScreen() { return s_current; }
    static void Reset();

  private:
    struct Screen;
    static const Screen* Find(std::string_view key);
    static void UpdateCurrent();

    static inline std::vector<const Screen*> s_open;
    static inline std::string_view s_current;
};

}  // namespace Brindlemark
