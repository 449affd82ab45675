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
/// flies in.
class UICResources final : public Corbeline::UICButton, public IValueListener, public IUIValueController {
  public:
    TYPE_NAME(UICResources)
    enum class TweenState { SHOULD_TWEEN_IN, HAS_TWEENED_IN, SHOULD_TWEEN_OUT, HAS_TWEENED_OUT };
    static constexpr float TWEEN_IN_DURATION = 0.1f, TWEEN_OUT_DURATION = 0.1f;

    void Construct(UIComponent* parent, const std::string& type, ObservableValue* resource,
                   TweenState tweenState, Delegate<void(UICResources*)> tweenEnded = {});

    /// Into the bar or out of it, as the state asks for.
    void TweenResource();
    /// Slides out; the bar destroys it then.
    void DestroyWithDelay();

    void CurrentValueChanged(ObservableValue*) override {}
    void UIValueChanged(ObservableValue*) override;
    void ChangeUIValue(ObservableValue* value, double targetUIValue) override;
    void AddResourceProgress(IResourceProgress* progresser) override;
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

    std::string m_type;
    TweenState m_tweenState = TweenState::HAS_TWEENED_IN;
    /// What flies in aims at it.
    Ref<UICanvas> m_iconCanvas;
    Handle<TweenC> m_appearDisappearTween;

  private:
    std::string GetValueText() const;
    void DrawPlate(UIComponent* c);
    void OnCounted(TweenC* tween);
    void OnSlid(TweenC* tween);
    void Unlink() override;

    Ref<ObservableValue> m_resources;
    Ref<Corbeline::UICTextFitted> m_textComponent;
    std::string m_soundName;
    int m_maxAmount = -1;
    Handle<TweenC> m_valueTween;
    std::vector<Ref<IResourceProgress>> m_resourceProgresses;
    Delegate<void(UICResources*)> m_tweenEnded;
};

/// The resources at the top of the lobby: gems and gold, and what the open screen needs besides. Others come
/// in for as long as something flies to them.
class UICResourceBar final : public UICanvas {
  public:
    TYPE_NAME(UICResourceBar)
    // From this source come the names of the resources that the open screen needs, as ResourceNames.
    static constexpr const char *RESOURCE_BAR_GLOBAL_SOURCE = "RESOURCE_BAR_GLOBAL_SOURCE",
                                *RESOURCE_BAR_ADD_RESOURCE_EVENT = "RESOURCE_BAR_ADD_RESOURCE_EVENT",
                                *RESOURCE_BAR_REMOVE_RESOURCE_EVENT = "RESOURCE_BAR_REMOVE_RESOURCE_EVENT";
    using Names = std::vector<std::string>;

    /// What goes along with the events.
    class ResourceNames final : public Object {
      public:
        TYPE_NAME(ResourceNames)
        explicit ResourceNames(Names names) : m_names(std::move(names)) {}
        const Names m_names;
    };

    void Construct(UIComponent* container, ResourceValues inventory);

    /// Has cells for these, too. They go after two seconds, unless the open screen needs them. Calls back
    /// once they are there.
    void AddAdHocResources(const Names& resources, Delegate<void()> callback);
    /// Calls back when no cell is coming in any more.
    void RegisterForTweensEnd(Delegate<void()> callback);

    /// None when there is no cell for it.
    UICResources* GetResource(std::string_view resourceType) const;
    bool HasResource(std::string_view resourceType) const { return GetResource(resourceType); }
    static float GetCellWidthByType(std::string_view resourceType);

    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    enum class TweeningState { ENTERING, IDLE, EXITING };

    void UpdateResources(EventC*, const Any& names);
    void RemoveExtraResources(EventC*, const Any& names);
    void UpdateTweenState();
    void AddResources(Names& pending, bool moveOthers);
    UICResources* AddResourceIfNeeded(const std::string& resourceType);
    void RemoveResources();
    void DestroyExtrasImmediately();
    void OnCellSlid(UICResources* cell);
    void RefreshAfterAdditionsComplete(TimerC*);
    void RefreshAfterRemoveComplete(TimerC*);
    void RemoveAdHocResources(TimerC*);
    void RunTweenedDownActions();
    void RequestRemovalOfAllBut(const Names& kept);
    void Restart(Handle<TimerC>& timer, const char* name, float seconds,
                 void (UICResourceBar::*handler)(TimerC*));
    void StopTimers();
    void CreateDarkener();
    void RemoveDarkener();
    void Unlink() override;

    ResourceValues m_inventory;
    OrderedMap<std::string, Ref<UICResources>> m_resources;
    Ref<UIFixedWidthHList> m_parentContainer;
    /// Of the open screen.
    Names m_currentNonRemovableResources;
    Names m_pendingAdditionsList, m_pendingRemovalList, m_pendingAdHocList;
    int m_removalsInProgress = 0, m_additionsInProgress = 0;
    TweeningState m_tweenState = TweeningState::IDLE;
    Handle<Entity> m_eventReceiverEntity;
    Handle<TimerC> m_timerAfterAdding, m_timerAfterRemoving, m_timerToRemoveAdhocResources;
    std::vector<Delegate<void()>> m_resourcesTweenedDownActions;
    /// Behind a long bar.
    Ref<HideableUIElement> m_darkener;
};

}  // namespace Brindlemark
