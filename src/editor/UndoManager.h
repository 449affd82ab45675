#pragma once

#include <cstdint>
#include <vector>

#include "editor/GizmoManager.h"

namespace Corbeline {

/// One step of the player's editing. It knows its elements by their ids on the current layer, so it outlives
/// them; those that are missing are left out. Making one records it.
class UndoAction : public Object {
  public:
    virtual void ApplyUndo() = 0;
    virtual void ApplyRedo() = 0;
    /// The step is forgotten.
    virtual void Destroy() { Retire(); }

  protected:
    using Ids = std::vector<uint32_t>;
    static Ids IdsOf(const GraphElements& elements);
};

/// The last steps, and the way back and forth through them.
class UndoManager {
  public:
    /// Steps that were undone can't be redone after it.
    static void Add(UndoAction* step);
    static void Undo();
    static void Redo();
    static void Purge();

    static constexpr size_t m_maxSteps = 10;
    /// The newest first.
    static inline std::vector<Ref<UndoAction>> m_steps;
    /// How many of them are undone.
    static inline size_t m_currentStep = 0;
};

/// Elements were moved from the positions given.
class MoveUndoAction final : public UndoAction {
  public:
    TYPE_NAME(Corbeline.MoveUndoAction)
    void Construct(const GraphElements& elements, const std::vector<Vector3>& originalPositions);
    void ApplyUndo() override { Apply(m_originalPositions); }
    void ApplyRedo() override { Apply(m_newPositions); }

  private:
    void Apply(const std::vector<Vector3>& positions) const;
    Ids m_elements;
    std::vector<Vector3> m_originalPositions, m_newPositions;
};

/// Elements were turned from the rotations given.
class RotateUndoAction final : public UndoAction {
  public:
    TYPE_NAME(Corbeline.RotateUndoAction)
    void Construct(const GraphElements& elements, const std::vector<Vector3>& originalRotations);
    void ApplyUndo() override { Apply(m_originalRotations); }
    void ApplyRedo() override { Apply(m_newRotations); }

  private:
    void Apply(const std::vector<Vector3>& rotations) const;
    Ids m_elements;
    std::vector<Vector3> m_originalRotations, m_newRotations;
};

class FlipUndoAction final : public UndoAction {
  public:
    TYPE_NAME(Corbeline.FlipUndoAction)
    void Construct(const GraphElements& elements);
    void ApplyUndo() override { Flip(); }
    void ApplyRedo() override { Flip(); }

  private:
    void Flip() const;
    Ids m_elements;
};

/// Can take elements off the layer and bring them back with their connections: it keeps copies that stand
/// nowhere.
class PresenceUndoAction : public UndoAction {
  public:
    void Destroy() override;

  protected:
    void Keep(const GraphElements& elements);
    /// They are selected, too.
    void BringBack() const;
    /// Nothing is selected then.
    void TakeAway() const;

  private:
    struct Link {
        Ref<GraphElement> connection;
        uint32_t startId, endId;
    };
    GraphElements m_elements;
    std::vector<Link> m_links;
    Ids m_elementIDs;
};

/// Made before the elements are removed.
class RemoveUndoAction final : public PresenceUndoAction {
  public:
    TYPE_NAME(Corbeline.RemoveUndoAction)
    void Construct(const GraphElements& elements);
    void ApplyUndo() override { BringBack(); }
    void ApplyRedo() override { TakeAway(); }
};

class CopyUndoAction final : public PresenceUndoAction {
  public:
    TYPE_NAME(Corbeline.CopyUndoAction)
    void Construct(const GraphElements& originals, const GraphElements& copies);
    /// The originals are selected then.
    void ApplyUndo() override;
    void ApplyRedo() override { BringBack(); }

  private:
    Ids m_originalElementIDs;
};

class SelectUndoAction final : public UndoAction {
  public:
    TYPE_NAME(Corbeline.SelectUndoAction)
    void Construct(const GraphElements& before, const GraphElements& after);
    void ApplyUndo() override { Select(m_oldElements); }
    void ApplyRedo() override { Select(m_newElements); }

  private:
    static void Select(const Ids& ids);
    Ids m_oldElements, m_newElements;
};

}  // namespace Corbeline
