#include "meta/widgets/LessonPopup.h"

#include "app/BmState.h"
#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

void UILessonPopup::Construct(BmState* state, const std::string& name, FtueSteps step, float seconds) {
    UINoticePopup::Construct(state, {name + "_header", {name + "_content"}, "Ok"},
                             {this, &UILessonPopup::Understood}, UIConfig::StoneMaterial());
    m_player = state->m_playerData;
    m_step = step;
    SetBackAction({this, &UILessonPopup::Understood});
    CoverAll();
    if (seconds <= 0) return;
    Hide();
    m_holdsBack = true;
    TimerS::CallLater(m_entity, "lesson", seconds, {this, [this] {
                                                        m_holdsBack = false;
                                                        Show();
                                                        TweenIn();
                                                    }});
}

void UILessonPopup::Unlink() {
    UINoticePopup::Unlink();
    m_player = nullptr;
}

void UILessonPopup::Understood() {
    const Ref<Data::PlayerData> player = std::exchange(m_player, nullptr);
    if (!player) return;
    SoundManager::PlayUISound("/UIButtonGeneral");
    GameManager::m_ftueManager->SetFtueStepFinished(player, m_step);
    Destroy();
}

}  // namespace Brindlemark
