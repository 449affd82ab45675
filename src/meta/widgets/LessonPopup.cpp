#include "meta/widgets/LessonPopup.h"

#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

void UILessonPopup::Construct(State* state, const Words& words, Delegate<void()> understood, float seconds) {
    UIFramedPopup::Construct(state, PopupSize::PURCHASE_WIDE, I18n::Translate(words.header));
    if (!words.picture.empty()) AddPicture(words.picture);
    Corbeline::UICTextbox* text = AddText(I18n::Translate(words.text));
    text->SetFontColors(BMUIConfig::GetFTUEPopupDescriptionFontData().colors);
    if (I18n::GetLocale() == "ko-KR") text->SetTextAlign(Align::Justified);
    AddButton(I18n::Translate(words.button), {this, &UILessonPopup::Close});
    SetCloseAction(std::move(understood));
    CameraS::SetAsOverlayCamera(m_camera);
    TakeTouches();
    if (seconds <= 0) return Open();
    Hide();
    m_holdsBack = true;
    TimerS::CallLater(m_entity, "lesson", seconds, {this, [this] {
                                                        m_holdsBack = false;
                                                        Show();
                                                        Open();
                                                    }});
}

void UILessonPopup::Construct(BmState* state, const std::string& name, const std::string& picture,
                              FtueSteps step, float seconds) {
    const auto finish = [player = state->m_playerData, step] {
        GameManager::m_ftueManager->SetFtueStepFinished(player, step);
    };
    Construct(state, {name + "_header", name + "_content", picture}, {state, finish}, seconds);
}

}  // namespace Brindlemark
