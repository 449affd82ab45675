#pragma once

#include "base/OrderedMap.h"
#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"

class EventC;
class TimerC;

namespace Brindlemark {

class HideableUIElement;

/// Where the amounts are, by the resources' names; none for what has no amount:
///
///     New<UICResourceBar>(container, ResourceValues(inventory, &PlayerInventoryData::GetObservableValue));
using ResourceValues = Delegate<ObservableValue*(std::string_view resource)>;

/// A resource on the bar. It shows the amount's UI value, and counts on when that changes or when something
/// flies in. A tap explains the resource.
class UICResources final : public Corbeline::UICButton, public IValueListener, public IUIValueController {
  public:
    TYPE_NAME(UICResources)
    /// What is said about a resource when its cell is tapped. The lobby knows.
    struct Explanation {
        std::string name;
        UIColor color;
        std::string description;
    };
    static inline Explanation (*s_explanation)(std::string_view resource) = nullptr;
    /// How many come in by themselves next, and when; "" where none do, or there is no room for them.
    static std::string WhenMoreCome(std::string_view resource, int owned);

    enum class TweenState { SHOULD_TWEEN_IN, HAS_TWEENED_IN, SHOULD_TWEEN_OUT, HAS_TWEENED_OUT };
    static constexpr float TWEEN_IN_DURATION = 0.1f, TWEEN_OUT_DURATION = 0.1f;

    void Construct(UIComponent* parent, const std::string& type, ObservableValue* resource,
                   TweenState tweenState, Delegate<void(UICResources*)> tweenEnded = {});

    /// Into the bar or out of it, as the state asks for.
    void TweenResource();
    bool IsSliding() const { return m_isSliding; }

    void CurrentValueChanged(ObservableValue*) override {}
    void UIValueChanged(ObservableValue*) override;
    void ChangeUIValue(ObservableValue* value, double targetUIValue) override;
    void AddResourceProgress(IResourceProgress* progresser) override;
    double ToCome() const override;
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

    // For later screens: numbers that drop from the cell and are gone after a second.
    /// "+20" in green, or "-20" in red. Nothing has changed by 0.
    void ShowResourceChangingNumber(int changeAmount);
    /// Over the amount, for what is being paid.
    void DoReductionNumberAnimation(int number);

    std::string m_type;
    TweenState m_tweenState = TweenState::HAS_TWEENED_IN;
    /// What flies in aims at it.
    Link<UICanvas> m_iconCanvas{Self()};

  private:
    std::string GetValueText() const;
    /// What it is for, and when more comes in by itself.
    void Explain();
    void OnCounted();
    void OnSlid();

    Ref<ObservableValue> m_resources;
    Link<Corbeline::UICTextFitted> m_textComponent{Self()};
    std::string m_soundName;
    int m_maxAmount = -1;
    /// While it counts; the tween goes from 0 to 1.
    double m_countFrom = 0, m_countTo = 0;
    Handle<TweenC> m_valueTween;
    bool m_isSliding = false;
    Dropped<ArrivingResources> m_arriving{Self()};
    Dropped<Delegate<void(UICResources*)>> m_tweenEnded{Self()};
};

/// The resources at the top of the lobby: gems and gold, and what the open screen needs besides. Others come
/// in for as long as something flies to them.
class UICResourceBar final : public UICanvas {
  public:
    TYPE_NAME(UICResourceBar)
    /// Sent with the ResourceNames that the open screen needs.
    static constexpr const char *RESOURCE_BAR_GLOBAL_SOURCE = "RESOURCE_BAR_GLOBAL_SOURCE",
                                *RESOURCE_BAR_ADD_RESOURCE_EVENT = "RESOURCE_BAR_ADD_RESOURCE_EVENT";
    using Names = std::vector<std::string>;
    class ResourceNames final : public Object {
      public:
        TYPE_NAME(ResourceNames)
        explicit ResourceNames(Names names) : m_names(std::move(names)) {}
        const Names m_names;
    };

    static constexpr int ALL = 100;
    /// What it has no room for opens from a button.
    void Construct(UIComponent* container, ResourceValues inventory, int mostCells = ALL);
    bool ShowsAll() const { return m_mostCells == ALL; }
    /// That button, while there is something behind it.
    const UIComponent* More() const { return m_more; }

    /// Has cells for these, too. They go after two seconds, unless the open screen needs them.
    void AddAdHocResources(const Names& resources);
    /// Calls back when no cell moves any more: now, if none does.
    void RegisterForTweensEnd(Delegate<void()> callback);

    /// None when there is no cell for it.
    UICResources* GetResource(std::string_view resourceType) const;
    bool HasResource(std::string_view resourceType) const { return GetResource(resourceType); }
    static float GetCellWidthByType(std::string_view resourceType);

    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    enum class TweeningState { ENTERING, IDLE, EXITING };

    void UpdateResources(const Any& names);
    void UpdateTweenState();
    void AddResources();
    void Arrange();
    bool HasCellFor(const std::string& resource) const;
    UICResources* CreateResource(const std::string& resourceType);
    void RemoveResources();
    void OnCellSlid(UICResources* cell);
    void SettleIfStill();
    void OnSettled();
    void RemoveAdHocResources();
    void RunActionsAtRest();
    void Restart(Handle<TimerC>& timer, float seconds, void (UICResourceBar::*handler)());
    void UpdateDarkener();
    void UpdateMore();
    void OpenMore();

    Dropped<ResourceValues> m_inventory{Self()};
    Dropped<OrderedMap<std::string, Ref<UICResources>>> m_resources{Self()};
    Link<UIFixedWidthHList> m_parentContainer{Self()};
    /// Of the open screen: those with a cell, and the others.
    Names m_currentResources, m_beyond;
    int m_mostCells = ALL;
    Handle<Corbeline::UICButton> m_more;
    Names m_pendingAdditions, m_pendingRemovals;
    TweeningState m_tweenState = TweeningState::IDLE;
    Handle<Entity> m_eventReceiverEntity;
    Handle<TimerC> m_settleTimer, m_adHocTimer;
    Dropped<std::vector<Delegate<void()>>> m_tweensEndActions{Self()};
    /// Behind a long bar.
    Ref<HideableUIElement> m_darkener;
};

}  // namespace Brindlemark
