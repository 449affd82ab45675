#include "ui/widgets/WhenSeen.h"

#include "framework/Main.h"

static std::vector<Handle<UIWhenSeen>> g_new;

void UIWhenSeen::Construct(UIComponent* parent, Delegate<void()> fill) {
    UICanvas::Construct(parent, false, "When seen");
    SetRogue();
    m_fill = std::move(fill);
    g_new.emplace_back(this);
}

bool UIWhenSeen::IsDue() const {
    constexpr float kAhead = 0.5f;  // of the screen
    static double s_lastAhead = 0;  // one in each frame
    if (m_hidden || m_parent->GetActualWidth() <= 0) return false;
    const Rect place = m_parent->GetRectInScreenSpace();
    const auto isWithin = [&place](float border) {
        return place.x < 1 + border && place.x + place.width > -border && place.y < 1 + border &&
               place.y + place.height > -border;
    };
    if (isWithin(0)) return true;
    if (!isWithin(kAhead)) return false;
    return std::exchange(s_lastAhead, Main::m_gameTimeSinceAppStarted) != Main::m_gameTimeSinceAppStarted;
}

void UIWhenSeen::Step() {
    if (!IsDue()) return;
    const Ref<UIComponent> filled = m_parent;
    DestroyNow();
    const UnitScale unscaled(filled);
    m_fill();
    filled->UpdateChildren();  // its own place may depend on its siblings
}

void UIWhenSeen::FillNew() {
    for (const Handle<UIWhenSeen>& cell : std::exchange(g_new, {}))
        if (cell && !cell->IsRetired()) cell->Step();
}
