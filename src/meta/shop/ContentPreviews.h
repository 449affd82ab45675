#pragma once

#include "data/Gacha.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class BmState;
class UICRadialProgresser;
struct ShopOffer;

/// The base of popups that show what is in something, kind by kind. What they were opened from makes room for
/// them meanwhile.
class UIContentPreview : public UIFramedPopup {
  public:
    TYPE_NAME(UIContentPreview)
    void Construct(BmState* screen, const std::string& title, UIComponent* opener);

  protected:
    using Things = std::vector<Ref<GenericItemData>>;
    /// Offered things come with their amounts, and with what they would do for the player.
    void AddThings(const Things& things, const ShopOffer* offer = nullptr);

    Handle<UIComponent> m_list;

  private:
    void AddThing(UIComponent* cell, const GenericItemData& thing, const ShopOffer* offer);
};

/// What a chest can give, how likely each rarity is, and what of it the player has.
class UICustomItemPoolPopup final : public UIContentPreview {
  public:
    TYPE_NAME(UICustomItemPoolPopup)
    void Construct(BmState* screen, const Data::GachaConfigDataObject* chest, int rank,
                   UIComponent* opener = nullptr);

  private:
    /// Kind by kind.
    void AddLooks(const Things& looks);
    void AddOwnedCount(UIComponent* place, const Data::GachaConfigDataObject& chest, const BmState& screen);
};

/// All that is in a pack.
class UIStarterPackContentPreview final : public UIContentPreview {
  public:
    TYPE_NAME(UIStarterPackContentPreview)
    void Construct(BmState* screen, const ShopOffer& offer, UIComponent* opener);

  private:
    void AddBackground(const std::string& name);
};

/// Opens the preview of a chest of some rank, or of an offer's content.
class UIPreviewButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIPreviewButton)
    void Construct(UIComponent* parent, std::string chest, int rank);
    void Construct(UIComponent* parent, const ShopOffer* offer);

  private:
    void Construct(UIComponent* parent, const std::string& tag, Delegate<void()> open);
};

/// Shows a battlefield behind the shop for as long as it is held.
class UIFieldPreviewButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIFieldPreviewButton)
    /// Elsewhere the button would show nothing.
    static bool IsFieldInView();
    void Construct(UIComponent* parent, std::string field);

  private:
    void Fill();
    void Release();
    void ShowPreview();
    void HidePreview();
    void Unlink() override;

    std::string m_field;
    bool m_isShown = false;
    Handle<UICRadialProgresser> m_ring;
};

/// How many of the looks that a chest can give the player has, and how many there are.
struct OwnedLooks {
    int owned = 0, all = 0;
    static OwnedLooks Of(const Data::GachaConfigDataObject* chest, const BmState& screen);
    bool IsComplete() const { return owned == all; }
};

}  // namespace Brindlemark
