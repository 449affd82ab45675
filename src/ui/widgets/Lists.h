#pragma once

#include "ui/widgets/UICanvas.h"

/// The base of containers that place their children one after another. Rogue children are left out.
class UIList : public UICanvas {
  public:
    /// Between two children.
    void SetSpacing(float value = UIManager::DefaultSpacing,
                    RelativeTo relativeTo = UIManager::DefaultRelativeTo);

    void ArrangeContents() override;
    void UpdateChildren() override;
    /// Takes over sizes of children that have changed, and neither lays them out nor draws anything.
    void LightUpdate();
    /// The whole layout, but that of the children.
    void UpdateAllExceptChildren();

    /// In lists that keep their size: with fewer children, empty ones hold the places.
    int m_minChildCount = 0;

  protected:
    /// One that keeps its size fills its parent, and its children share the room. Others take their size from
    /// what they hold.
    void Construct(UIComponent* parent, const std::string& tag, bool vertical, bool keepsSize);
    void Layout() override;
    bool m_vertical = false;
    /// The size across was asked for.
    bool m_isForced = false;

  private:
    using Side = float UIComponent::*;
    /// Of a component's size along the list.
    Side Length() const { return m_vertical ? &UIComponent::m_actualHeight : &UIComponent::m_actualWidth; }
    Side Ratio() const { return m_vertical ? &UIComponent::m_height : &UIComponent::m_width; }
    RelativeTo UIComponent::* Reference() const {
        return m_vertical ? &UIComponent::m_heightRelativeTo : &UIComponent::m_widthRelativeTo;
    }
    float MarginsAlong() const;
    void Measure();
    void TakeSizeOfContent();
    void PlaceContents();
    void TakeWidestChild();
    void ShareRoom();
    void FillPlaces();

    float m_spacing = 0, m_actualSpacing = 0;
    RelativeTo m_spacingRelativeTo = UIManager::DefaultRelativeTo;
    bool m_keepsSize = false;
    std::vector<Ref<UIComponent>> m_fakeChilds;
};

/// From left to right. A height of 0 is that of the highest child.
class UIHorizontalList : public UIList {
  public:
    TYPE_NAME(UIHorizontalList)
    void Construct(UIComponent* parent, const std::string& tag = "HorizontalList");
    void SetHeight(float ratio, RelativeTo relativeTo = UIManager::DefaultRelativeTo) override;
};

/// From top to bottom. A width of 0 is that of the widest child.
class UIVerticalList : public UIList {
  public:
    TYPE_NAME(UIVerticalList)
    void Construct(UIComponent* parent, const std::string& tag = "VerticalList");
    void SetWidth(float ratio, RelativeTo relativeTo = UIManager::DefaultRelativeTo) override;
    bool IsVerticalList() const override { return true; }
};

/// Fills its parent. Children whose width is relative to Siblings share the room that the others leave:
///
///     Add<UICanvas>(list, {.width = 3 * Siblings});  // thrice as wide as one with 1
class UIFixedWidthHList : public UIHorizontalList {
  public:
    TYPE_NAME(UIFixedWidthHList)
    void Construct(UIComponent* parent, int minChildCount = 0, const std::string& tag = "FixedWidthHList");
};

/// The same from top to bottom, with heights.
class UIFixedHeightVList : public UIVerticalList {
  public:
    TYPE_NAME(UIFixedHeightVList)
    void Construct(UIComponent* parent, int minChildCount = 0, const std::string& tag = "FixedHeightVList");
};
