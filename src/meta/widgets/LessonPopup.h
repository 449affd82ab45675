#pragma once

#include "ui/widgets/Popups.h"

namespace Brindlemark {

class BmState;
enum class FtueSteps;
namespace Data {
class PlayerData;
}

/// A text that each player gets to read once, in front of everything. Closing it finishes the step.
class UILessonPopup final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UILessonPopup)
    /// The name is that of its texts. It can wait for an animation; until it shows, nothing can be touched.
    void Construct(BmState* state, const std::string& name, FtueSteps step, float seconds = 0);

  private:
    void Understood();
    void Unlink() override;

    Ref<Data::PlayerData> m_player;  // until it is closed
    FtueSteps m_step{};
};

}  // namespace Brindlemark
