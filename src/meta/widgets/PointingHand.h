#pragma once

#include "base/Memory.h"
#include "ui/widgets/UICanvas.h"

class PrefabC;

namespace Brindlemark {

/// The hand that shows players what to do, again and again. Nobody can touch it.
class UIPointingHand final : public UICanvas {
  public:
    TYPE_NAME(UIPointingHand)
    /// Gestures are the animations of ui/tutorialhand/hand.rig.
    void Construct(UIComponent* parent, const std::string& gesture);

    /// Where the finger touches, in pixels from the middle of the screen, and where a drag leads.
    void PointAt(Vector2 place, Vector2 end);
    void PointAt(Vector2 place) { PointAt(place, place); }
    /// Comes from the other side, or from above, so that all of it is on the screen.
    void Mirror(bool horizontally, bool vertically);
    /// Writes beside a flick what a hand alone doesn't tell: that it is fast, and lets go while it moves.
    void TellToLetGo();
    /// That can be read now. It stands where camps have words of their own.
    static bool IsTelling() { return *s_words; }
    /// Pixels.
    static Vector2 Size();
    void Step() override;

    Vector2 Start() const { return m_start; }
    Vector2 End() const { return m_end; }
    /// What it covers while it touches the start, in pixels from the middle of the screen.
    Rect Covered() const;
    /// What it shows.
    std::string m_gesture;

  private:
    Handle<PrefabC> m_hand;
    Vector2 m_start{0}, m_end{0};
    static inline LobbyMemory::Value<Handle<UIComponent>> s_words;
};

}  // namespace Brindlemark
