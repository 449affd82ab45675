#include "meta/lobby/ExitQuestion.h"

#include "content/I18n.h"
#include "engine/Application.h"
#include "framework/Entity.h"
#include "meta/widgets/PopupFrames.h"
#include "net/Metrics.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

void ExitQuestion::Toggle(State* screen) {
    if (m_popup) return Close();
    auto* popup = New<UIFramedPopup>(screen, PopupSize::NOTICE, I18n::Translate("exit_game_prompt_title"),
                                     UIConfig::StoneMaterial());
    EntityManager::AddTagForEntity(popup->m_entity, "Exit question");
    popup->AddText(I18n::Translate("exit_game_prompt_text"));
    popup->AddButton(I18n::Translate("button_cancel"), {popup, &UIFramedPopup::Close},
                     ButtonColorScheme::Green);
    popup->AddButton(I18n::Translate("button_exit"),
                     {nullptr,
                      [] {
                          Engine::Quit();
                          Metrics::SendQuitEvent();
                      }},
                     ButtonColorScheme::Red);
    popup->Open();
    m_popup = popup;
}

void ExitQuestion::Close() {
    if (m_popup) m_popup->Destroy();
    m_popup = nullptr;
}

}  // namespace Brindlemark
