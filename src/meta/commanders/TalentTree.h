#pragma once

#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/ScrollableCanvas.h"

class CommanderSlotConfig;
class UIRig;

namespace Brindlemark {

class UILock;

namespace Artifacts {
class CommanderMetaData;
}
namespace Data {
class TalentDataObject;
}

/// A talent on the tree. A tap calls the state's action TALENT_ICON_TAPPED with its id.
class UITalentNode final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UITalentNode)
    static constexpr const char* ACTION_TAPPED = "TALENT_ICON_TAPPED";
    /// The first one is the commander's own, which shows its level from the beginning.
    void Construct(UIComponent* parent, const Data::TalentDataObject* talent, bool isFirst);
    /// Its lock breaks when it has been learnt since the last time, and then calls back.
    void ShowTalent(const CommanderSlotConfig& commander, const Delegate<void()>& opened);
    bool IsOpen() const;
    /// The chosen one does.
    void Glow(bool isChosen);

    const Data::TalentDataObject& Talent() const { return *m_talent; }

  private:
    void ShowState();
    void AddLevel();

    Link<const Data::TalentDataObject> m_talent{Self()};
    Handle<Corbeline::UICBundledFittedTexture> m_picture;
    Handle<UILock> m_lock;
    Handle<UIComponent> m_glow, m_plate;
    int m_level = 0;  ///< 0 until it is learnt
    bool m_isFirst = false;
};

/// The talents of a commander on a tree, with the ways from one to the next. It can be dragged, and seen from
/// nearer.
class UITalentTree final : public UIScrollableCanvas {
  public:
    TYPE_NAME(UITalentTree)
    void Construct(UIComponent* parent, const Artifacts::CommanderMetaData& commander);
    void ShowTalents(const CommanderSlotConfig& commander);
    void Choose(const std::string& talentId);
    /// By a step; less than 0 goes away from it. Answers whether that was possible.
    bool ComeNearer(int by);

  protected:
    void Layout() override;

  private:
    void DrawWays(UIComponent* c) const;

    Handle<UIComponent> m_ways;
    Handle<UIRig> m_rig;
    std::vector<Handle<UITalentNode>> m_nodes;
};

}  // namespace Brindlemark
