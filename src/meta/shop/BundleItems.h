#pragma once

#include "meta/shop/ShopCards.h"

namespace Brindlemark {

class UIItemPicture;

/// One thing of an offer, with what it would do for the player.
class UIBundleItem final : public UICanvas {
  public:
    TYPE_NAME(UIBundleItem)
    /// Those that come to life drop into their place one after the other, light up, and wobble now and then.
    /// They can be tapped for an explanation.
    void Construct(UIComponent* slot, const ShopOffer& offer, size_t index, bool isGrey, bool isAlive);
    void Step() override;

  protected:
    void Layout() override;

  private:
    void AddTexts(const GenericItemData& item, bool isGrey, bool isTight, bool isPaid);
    void AddWhatItIs(const GenericItemData& item, bool isGrey);
    void AddUnitGain(const GenericItemData& item, bool isGrey, bool isPaid);
    void AddExclusiveLabel(bool isGrey);
    /// The player has it, and gets gold instead.
    void AddOwned(const GenericItemData& item, int gold);
    void LightUp();
    void Move(double age);

    Handle<UICanvas> m_body;
    Handle<UIItemPicture> m_picture;
    Vector3 m_rest{0};
    double m_age = 0;   ///< seconds since it was there
    float m_delay = 0;  ///< until it drops
    bool m_isAlive = false, m_isLit = false;
};

/// Places them in a row, up and down, as large as fits.
void AddBundleItems(UIComponent* place, const ShopOffer& offer, bool isGrey, bool isAlive);

/// A skin or portrait that no chest can give.
bool IsExclusive(const GenericItemData& item);

}  // namespace Brindlemark
