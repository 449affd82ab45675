#include "meta/startup/FailurePopups.h"

#include "content/I18n.h"
#include "content/Pages.h"
#include "engine/Platform.h"
#include "framework/TouchAreaS.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

using namespace Corbeline;
using Kind = FailurePopup::Kind;

namespace {

UINoticePopup::Notice NoticeOf(Kind kind, const FailureText& text) {
    if (kind != Kind::PlayerBanned) return {text.title, {text.text}, text.button};
    return {text.title,
            {"You have been banned due to cheating or misconduct.",
             "If you feel the ban is undeserved, please contact support to remove it.",
             I18n::Translate("Your player tag is ") + text.text},
            text.button};
}

/// A failure together with what players see of it.
class ShownFailure final : public FailurePopup {
  public:
    ShownFailure(Kind kind, const FailureText& text, RetryAction buttonAction, State* owner)
        : FailurePopup(kind, text, std::move(buttonAction)) {
        if (m_kind == Kind::Loading) {
            m_screen = New<UILoadingScreen>(owner);
            m_screen->HoldBack();
            return;
        }
        // A screen may have switched touch off until its request is answered.
        TouchAreaS::Enable();
        UIMaterial* look =
            m_kind == Kind::ConnectionFailure ? UIConfig::DefaultMaterial() : UIConfig::StoneMaterial();
        m_screen = New<UINoticePopup>(owner, NoticeOf(m_kind, m_text),
                                      Delegate<void()>(this, &FailurePopup::PressButton), look);
        m_screen->CoverAll();
        m_screen->HoldBack();
        m_screen->m_nonHideable = m_screen->m_nonDisableable = true;  // by what opens beneath it
    }
    void Destroy() override {
        if (m_screen) m_screen->Destroy();
        FailurePopup::Destroy();
    }

  private:
    Handle<UIRootContainer> m_screen;
};

}  // namespace

FailurePopup* FailureHandler::Show(Kind kind, const FailureText& text, RetryAction buttonAction) {
    return New<ShownFailure>(kind, text, std::move(buttonAction), this);
}

void FailureHandler::ContactSupport() {
    Corbeline::OpenSupport();
}

}  // namespace Brindlemark
