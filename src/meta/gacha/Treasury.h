#pragma once

class UIComponent;

namespace Brindlemark {

/// The place where chests are opened: rewards come before its middle arch, and chests stand before the right
/// one.
class Treasury {
  public:
    /// Of the column in which they stand, in widths of what is within the margins.
    static constexpr float kChestWidth = 0.275f;
    /// How far that column is from the margin, in shorter sides of the screen.
    static float ChestFromEdge();

    /// Has a worker read its picture, which would take longer than a frame when the first chest is opened.
    static void LoadAhead();
    /// For draw handlers of what lies across the screen: by moonlight, or only what the light of a chest
    /// makes of it. Chests stand higher the nearer the number is to 1.
    static void Draw(UIComponent* c, float chestAlign, bool isLit);
};

}  // namespace Brindlemark
