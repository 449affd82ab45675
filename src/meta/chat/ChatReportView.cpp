#include "meta/chat/ChatReportView.h"

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "meta/clans/ClansStateUI.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using enum RelativeTo;

void ChatReportView::Construct(State* state, UIComponent* message, double buttonPlace,
                               Delegate<void()> report) {
    UIRootContainer::Construct(state, false, false, false, false, "Report a message");
    CoverAll();
    SoundManager::PlayUISound("/UIButtonGeneral");
    const auto close = [this] {
        SoundManager::PlayUISound("/UIButtonClose");
        Destroy();
    };
    SetBackAction({this, close});
    auto* dark = Add<UICanvas>(
        this, {.width = 1 * ScreenWidth, .height = 1 * ScreenHeight, .depth = 200, .stopsTouches = true});
    dark->SetDrawHandler(UIDrawHandlers::Filled(Color{0, 0, 0, 0.75f}));
    dark->SetHitAction({this, close});
    const float screen = static_cast<float>(UIManager::ScreenHeight);
    m_height = message->m_TC->transform->Position().y;
    m_button = ClansStateUI::AddButton(this,
                                       {.width = 0.22 * ScreenHeight,
                                        .height = 0.07 * ScreenHeight,
                                        .offset = {buttonPlace, m_height / screen, ScreenHeight},
                                        .depth = -150},
                                       I18n::Translate("clan_report_message_button_label"),
                                       {this,
                                        [this, report] {
                                            Destroy();
                                            report();
                                        }},
                                       ButtonColorScheme::Red);
    Update();
    m_message = message;
    m_messagesCamera = message->m_camera;
    message->SetCamera(m_camera, true, false);
}

void ChatReportView::Step() {
    UIRootContainer::Step();
    if (!m_message) return Destroy();
    // New messages push it up.
    if (m_button) m_button->StandAway({0, m_message->m_TC->transform->Position().y - m_height});
}

void ChatReportView::DestroyNow(bool removeFromManager) {
    if (m_message && m_messagesCamera) m_message->SetCamera(m_messagesCamera, true, false);
    m_message = nullptr;
    UIRootContainer::DestroyNow(removeFromManager);
}

}  // namespace Brindlemark
