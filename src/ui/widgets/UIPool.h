#pragma once

#include <vector>

#include "ui/widgets/UICanvas.h"

/// A piece of a long list, which is filled anew for other data once it was given back to its pool.
class IPoolableUI : public UICanvas {
  public:
    /// Without arguments: it gets its parent and data right after.
    void Construct() { UICanvas::Construct(nullptr); }

    /// Builds it and lays it out, so that its size is known.
    virtual void Create(const Any& data) = 0;
    /// The same for one that is used again.
    virtual void UpdateContent(const Any& data) = 0;
    /// What it shows; as long as it is in use, that must stay suitable for its pool.
    virtual Any GetDataObject() const = 0;
    /// It goes back to its pool. Nobody hides it: it does that itself if it can be seen.
    virtual void Release() = 0;
    /// Making it takes time, so the next one had better wait for the next frame.
    virtual bool LimitAllocating() const { return false; }
};

/// Gives each kind of data pieces of its own, and takes them back to use them again. Several lists may share
/// one; who made it destroys it.
///
///     pools->AddPoolDefinition<MessageRow>(&IsMessage);
class UIPoolController final : public Object {
  public:
    TYPE_NAME(UIPoolController)
    using Suitable = Delegate<bool(const Any& data)>;

    /// The first one that is suitable counts. A second one with the same question is ignored.
    template <std::derived_from<IPoolableUI> T>
    void AddPoolDefinition(Suitable isSuitable) {
        AddPool(std::move(isSuitable), []() -> IPoolableUI* { return New<T>(); });
    }

    /// A piece that shows the data; none for no data, and for those that nothing suits.
    IPoolableUI* GetContent(const Any& data, UIComponent* parent);
    /// It stays under its parent until it is used again or parked.
    void ReleaseContent(IPoolableUI* item);

    /// Takes the free pieces away from a parent that is about to go.
    void ParkItems(const UIComponent* parent);
    /// Takes back all pieces, also those in use, and parks them out of sight.
    void HibernateItems();
    /// Destroys the free pieces that are parked.
    void Destroy();

  private:
    using Maker = IPoolableUI* (*)();
    struct Pool {
        Suitable isSuitable;
        Maker make;
        std::vector<Ref<IPoolableUI>> used, free;
    };
    void AddPool(Suitable isSuitable, Maker make);
    Pool* PoolOf(const Any& data);
    void Park(IPoolableUI* item);

    Dropped<std::vector<Pool>> m_pools{Self()};
    Handle<UIComponent> m_hibernateParent;
};
