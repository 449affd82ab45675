#pragma once

#include <vector>

#include "base/Object.h"

class UIComponent;

/// Draws a component in each layout, after its draw handler, and owns what it has made.
class IUIDrawer : public Object {
  public:
    virtual void Draw(UIComponent* c) = 0;
    /// Takes away what it made.
    virtual void Destroy() = 0;
};

/// Several drawers as one.
class DrawerCombiner final : public IUIDrawer {
  public:
    TYPE_NAME(DrawerCombiner)
    explicit DrawerCombiner(std::vector<Ref<IUIDrawer>> drawHandlers = {})
        : m_drawHandlers(std::move(drawHandlers)) {}

    void Draw(UIComponent* c) override {
        m_drawn = true;
        for (size_t i = 0; i < m_drawHandlers.size(); ++i)
            m_drawHandlers[i]->Draw(c);
    }
    void Destroy() override {
        for (size_t i = 0; i < m_drawHandlers.size(); ++i)
            m_drawHandlers[i]->Destroy();
    }

    std::vector<Ref<IUIDrawer>> m_drawHandlers;
    /// It has drawn before.
    bool m_drawn = false;
};
