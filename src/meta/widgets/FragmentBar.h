#pragma once

#include "meta/widgets/ProgressBars.h"
#include "ui/core/ObservableValue.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

/// Beats over what can rise to its next level.
class UIUpgradeArrow final : public UICanvas {
  public:
    TYPE_NAME(UIUpgradeArrow)
    void Construct(UIComponent* parent);
    void Step() override;
};

/// Of what says that a unit can't rise any further.
const ButtonColors& MaxLevelColors();

/// Stands where others have a bar.
class UIMaxedPlate final : public UICanvas {
  public:
    TYPE_NAME(UIMaxedPlate)
    void Construct(UIComponent* parent);
};

struct FragmentBarLook {
    /// What a full bar has beside it.
    enum class WhenFull { ArrowIfSeveral, Arrow, Plus, Nothing };
    WhenFull whenFull = WhenFull::ArrowIfSeveral;
    /// What an offer would add, in a colour of its own.
    int offered = 0;
    /// It fills up when it appears, and whenever there is more.
    bool isSmooth = false;
    /// How much of its left end lies below a picture, from which the numbers keep away.
    float covered = 0;
    /// Its numbers have a thick dark line, which they need on yellow and other bright colours.
    bool isBright = false;
    ProgressBarColors full{"#00FF5C", "#00AC21", "#77ffa9"}, notFull{"#3196E3", "#2177D6", "#2E4A56"};
};

/// How much there is of what something needs: "7 / 20". It follows what is shown of a value, and shines once
/// there is enough:
///
///     Add<UICUnitProgressBar>(card, {...}, inventory.GetUnitFragments(group), cost);
class UICUnitProgressBar final : public UICanvas, public IValueListener {
  public:
    TYPE_NAME(UICUnitProgressBar)
    void Construct(UIComponent* parent, ObservableValue* value, int needed, const FragmentBarLook& look = {});
    void DestroyNow(bool removeFromManager = true) override;
    void Step() override;

    bool IsFull() const { return m_filled >= 1; }
    /// Lets it fill anew, after what it counts was spent.
    void Refill();

    void CurrentValueChanged(ObservableValue*) override {}
    void UIValueChanged(ObservableValue* value) override;

    /// For the costs of skills.
    static FragmentBarLook SkillLook(bool isViolet);

  private:
    /// From 0; more than 1 when there is too much.
    float Share(double amount) const;
    void ShowProgress();
    void AddSign();
    void PlaceCount();

    Link<ObservableValue> m_value{Self()};
    int m_needed = 1;
    FragmentBarLook m_look;
    float m_filled = 0, m_target = 0;
    bool m_showsFull = false;
    Handle<UISimpleProgressBarChunk> m_bar;
    Handle<Corbeline::UICTextFitted> m_count;
    Handle<UIComponent> m_sign;
};

}  // namespace Brindlemark
