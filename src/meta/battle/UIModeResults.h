#pragma once

#include "ui/widgets/UICanvas.h"

namespace Brindlemark {

/// What a battle of the saga or of an event has brought, stage by stage. A tap first shows the end of what
/// moves; when nothing does any more, it ends the screen.
class UIModeResults : public UICanvas {
  public:
    TYPE_NAME(UIModeResults)
    void Construct(UIComponent* container) { UICanvas::Construct(container, false, "BlockBase"); }
    /// Its frame has come in: now everything is built.
    virtual void Open() = 0;
    void ContinueFlow();
    /// The screen goes.
    virtual void StartExitAnimations() {}

    /// The player is done. Called once.
    Dropped<Delegate<void()>> m_endListener{Self()};

  protected:
    /// Shows the end of the stage that runs.
    virtual void FinishStage();
    /// Part of this stage until it has ended.
    void AddToStage(TweenC* tween);
    /// Nothing is heard of what hasn't begun.
    void SilenceStage();
    bool IsStageRunning() const;
    /// All has been shown: the next tap ends the screen.
    void SetFinished() { m_isFinished = true; }
    /// The screen ends by itself unless the player is quicker.
    void EndSoon();

    bool m_isFinished = false;

  private:
    std::vector<Handle<TweenC>> m_stage;
};

/// Hangs a picture at both ends of a band, in the middle of so much room. Lengths are pixels.
void HangAtSides(UIComponent* band, const char* picture, float width, Vector2 rooms);

}  // namespace Brindlemark
