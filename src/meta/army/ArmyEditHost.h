#pragma once

namespace Brindlemark {

class UIMenuComponents;

/// The screen over whose field an army is edited.
class ArmyEditHost {
  public:
    /// What stands beside the field; none where there is nothing.
    virtual UIMenuComponents* Components() const = 0;
    /// Nothing can be put onto it then.
    virtual bool IsFieldMoving() const = 0;
    virtual void EditorOpened() = 0;
    virtual void EditorClosed() = 0;

  protected:
    ~ArmyEditHost() = default;
};

}  // namespace Brindlemark
