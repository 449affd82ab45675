#include "meta/widgets/Awaited.h"

#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "meta/player/PlayerInventoryData.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/Popups.h"

using namespace Corbeline;

namespace Brindlemark {

namespace {

using enum RelativeTo;

class Shield final : public UIRootContainer {
  public:
    TYPE_NAME(Shield)
    /// The callbacks hold the answer-to-be, so it is gone when none can come any more.
    void Construct(State* screen, Object* answer, std::string text) {
        UIRootContainer::Construct(screen, false, false, false, false, "Shield");
        m_answer = answer;
        m_text = std::move(text);
        CoverAll();
        HoldBack();  // who has left the screen would never hear the answer
        Update();
        constexpr double kPatience = 1;
        TimerS::CallLater(m_entity, "awaits", kPatience, {this, &Shield::ShowThatItWaits});
    }
    void Step() override {
        UIRootContainer::Step();
        if (!m_answer || m_state->IsRetired()) DestroyNow();
    }

  private:
    void ShowThatItWaits() {
        UIComponent* place = this;
        if (!m_text.empty()) {
            place = Add<UICanvas>(this, {.width = 0.7 * ScreenShortest, .height = 0.3 * ScreenShortest});
            place->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
            Add<UICTextFitted>(
                place, {.width = 0.9 * ParentWidth, .height = 0.25 * ParentHeight, .align = {.y = 0.85}},
                m_text, UIConfig::WoodMaterial()->GetHeaderFontData());
        }
        Add<UILoadingCircle>(place, {.width = 0.1 * ScreenShortest,
                                     .height = 0.1 * ScreenShortest,
                                     .align = {.y = m_text.empty() ? 0.5 : 0.25}});
        Update();
    }
    Handle<Object> m_answer;
    std::string m_text;
};

}  // namespace

RequestCallbacks Awaited(BmState* screen, HttpCallback then, ErrorCallback refused, const std::string& text) {
    const Ref<BmState> owner = screen;
    const Ref<PlayerInventoryData> inventory = screen->m_inventory;
    const Ref<Object> answerToBe = New<Object>();
    const Handle<Shield> shield = New<Shield>(screen, answerToBe, text);
    const auto ok = [=, awaited = answerToBe](HttpC* answer) {
        if (shield) shield->DestroyNow();
        if (inventory) inventory->TakeAnswer(answer);
        if (then && !owner->IsRetired()) then(answer);
    };
    const auto error = [=](const Any& code) {
        if (shield) shield->DestroyNow();
        if (refused && !owner->IsRetired()) refused(code);
    };
    return Answered(screen, {screen, ok}, {screen, error});
}

}  // namespace Brindlemark
