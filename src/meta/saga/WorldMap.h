#pragma once

#include "ui/widgets/ScrollableCanvas.h"

class UIRig;

namespace Brindlemark {

class UIWorldMapLocationNode;

namespace Data {
class PlayerData;
}

/// The sea with the regions' lands and their markers. Its skeleton's bones tell where they lie.
class UIWorldMapAnimation final : public UICanvas {
  public:
    TYPE_NAME(UIWorldMapAnimation)
    static constexpr int kRegions = 16;
    /// A new region is still closed.
    void Construct(UIComponent* parent, const Data::PlayerData* player, bool isRegionNew);

    UIWorldMapLocationNode* NodeOf(int region) const;
    void EnableTooltips(bool enabled);
    // Each region may have two animations in the skeleton: "01_active" for a player who finds it open, and
    // "01_activate", which opens it.
    void Welcome(int region);
    /// Its land also jumps for joy.
    void Stir(int region);
    void ArrangeContents() override;
    void Step() override;

  private:
    static void DrawSea(UIComponent* c);
    void FollowBones();

    Handle<UIRig> m_rig;
    // From region 1 on. Lands that nobody can reach yet aren't painted.
    std::vector<Handle<UIComponent>> m_lands;
    std::vector<Handle<UIWorldMapLocationNode>> m_nodes;
    float m_movesFor = 0;  ///< seconds in which the bones take lands and markers along
};

/// The window onto it: it can be dragged, rocks a little as if it swam, and flies from region to region.
class UIWorldMapHolder final : public UIScrollableCanvas {
  public:
    TYPE_NAME(UIWorldMapHolder)
    /// Opens on the player's region. When that is new, it shows how the region opens, and calls back once the
    /// player has entered it.
    void Construct(UIComponent* parent, const Data::PlayerData* player,
                   Delegate<void()> enteredNewRegion = {});
    void Step() override;

    Handle<UIWorldMapAnimation> m_worldMapAnimation;

  protected:
    void Layout() override;

  private:
    void UnlockRegion();
    void EnterRegion();
    void After(float seconds, Delegate<void()> step);

    int m_region = 1;
    Dropped<Delegate<void()>> m_enteredNewRegion{Self()};
    bool m_isUnlocking = false, m_isEntering = false, m_isWelcome = false;
    float m_afloat = 0;  ///< how much it rocks
    double m_time = 0;
};

}  // namespace Brindlemark
