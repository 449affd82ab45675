#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class GenericItemData;
class SagaEncounterConfig;

namespace Data {
class PlayerData;
}

/// An encounter on a chapter's path. The one that comes next can be entered; the others say why not.
class UICSagaLevelNode final : public UICanvas {
  public:
    TYPE_NAME(UICSagaLevelNode)
    enum class NodeState { COMPLETED, CURRENT, LOCKED };
    /// At the top of the path its reward lies beside it.
    void Construct(UIComponent* parent, const SagaEncounterConfig* encounter, const Data::PlayerData& player,
                   bool isAtTop = false);

    // How it comes to its state, after some seconds; until then it shows the one before.
    void Appear(float delay);
    void BecomeCurrent(float delay) { ChangeFrom(NodeState::LOCKED, delay); }
    void BecomeCompleted(float delay) { ChangeFrom(NodeState::CURRENT, delay); }

    void Step() override;

  private:
    static NodeState StateOf(const SagaEncounterConfig& encounter, const Data::PlayerData& player);
    UICanvas* AddPicture(UIComponent* parent, NodeState state);
    void AddRing();
    void AddReward(const GenericItemData& reward, const Data::PlayerData& player, bool isAtTop);
    void AddUnlockedUnit(UIComponent* card, const std::string& unitGroup);
    void ChangeFrom(NodeState before, float delay);
    void Pop(UIComponent* part, float delay);
    void Leap();
    void Land(Vector3 place);
    void Tapped();
    static void DrawRing(UIComponent* c);

    Link<const SagaEncounterConfig> m_encounter{Self()};
    NodeState m_nodeState = NodeState::LOCKED;
    Handle<Corbeline::UICButton> m_nodeButton;
    Handle<UICanvas> m_ring, m_reward;
};

}  // namespace Brindlemark
