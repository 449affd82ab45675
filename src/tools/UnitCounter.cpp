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
    void Construct(UnitCounter* counter) {
        UICanvas::Construct(nullptr, counter->allowDrag, "Unit counter");
        m_counter = counter;
        counter->startRect = {static_cast<float>(UIManager::ScreenWidth) - 100, 5, 75, 50};
        Place({.width = counter->startRect.width * World, .height = counter->startRect.height * World});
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
        if (!m_counter) return;
        Rect& place = m_counter->startRect;
        place.x += by.x;
        place.y -= by.y;
        const Vector2 middle(place.x + place.width / 2, place.y + place.height / 2);
        const Vector2 screen(UIManager::ScreenWidth, UIManager::ScreenHeight);
        Place({.offset = {(middle.x - screen.x / 2) * World, (screen.y / 2 - middle.y) * World}});
        Update();
    }
    Handle<UnitCounter> m_counter;
    Handle<UIFittedText> m_text;
};

int LivingUnits() {
    const auto& units = Brindlemark::BrindlemarkUnitSystem::Get().m_singleUnits;
    int living = 0;
    for (const Brindlemark::Unit* unit : units)
        living += !unit->m_dead;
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
        m_window = New<CounterWindow>(this);
        m_window->ShowOverEverything();
    }
    if (m_window) static_cast<CounterWindow*>(m_window.Get())->ShowCount(LivingUnits());
    CallAfterSeconds(frequency, {this, &UnitCounter::Count});
}

void UnitCounter::OnDestroyed() {
    if (m_window) m_window->DestroyNow();
}
