#include "tools/UnitCounter.h"

#include "base/Numbers.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "engine/Template.h"
#include "framework/TouchAreaS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UICanvas.h"
#include "ui/widgets/UITextbox.h"

using enum RelativeTo;

namespace {

class CounterWindow final : public UICanvas {
  public:
    TYPE_NAME(CounterWindow)
    void Construct(bool canBeDragged) {
        UICanvas::Construct(nullptr, canBeDragged, "Unit counter");
        // In the upper right corner, 25 and 5 pixels from its edges.
        m_place =
            Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight) / 2.0f - Vector2(25 + 75 / 2.0f, 5 + 25);
        Place({.width = 75 * World, .height = 50 * World});
        SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
        FontData letters = UIConfig::GetBodyFontData();
        letters.colors = {"ffffff"};
        m_text = New<UIFittedText>(this, "", letters);
        Move(Vector2(0));
    }
    void ShowCount(int count) {
        m_text->SetText(IntText(count) + " Units");
        Update();
    }
    void OnTouchMove(QLTouch* touch, bool inside) override {
        UICanvas::OnTouchMove(touch, inside);
        Move(touch->m_deltaPosition);
    }

  private:
    void Move(Vector2 by) {
        m_place += by;
        Place({.offset = {m_place.x * World, m_place.y * World}});
        Update();
    }
    Vector2 m_place{0};
    Handle<UIFittedText> m_text;
};

int LivingUnits() {
    const auto& units = Brindlemark::BrindlemarkUnitSystem::Get().m_singleUnits;
    int living = 0;
    for (int i = 0; i < units.Count(); ++i)
        living += !units.At(i)->m_dead;
    return living;
}

}  // namespace

void UnitCounter::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("allowDrag", allowDrag);
    fields.Read("frequency", frequency);
}

void UnitCounter::OnStart() {
    Count();
}

void UnitCounter::Count() {
    const bool hasInterface = UIManager::m_config;  // which the game begins later than its scene
    if (!m_window && hasInterface) {
        m_window = New<CounterWindow>(allowDrag);
        m_window->ShowOverEverything();
    }
    if (m_window) static_cast<CounterWindow*>(m_window.Get())->ShowCount(LivingUnits());
    CallAfterSeconds(frequency, {this, &UnitCounter::Count});
}

void UnitCounter::OnDestroyed() {
    if (m_window) m_window->DestroyNow();
}
