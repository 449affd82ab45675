#pragma once

#include "meta/widgets/PictureLooks.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

namespace Data {
class SkinDataObject;
}

/// The skin that a group's units wear unless the player chose another one.
const Data::SkinDataObject* DefaultSkinOf(const std::string& unitGroup);

/// A unit in a skin. It stands on the lower edge of its parent, as wide and as far aside as the skin says:
///
///     auto* unit = New<UIUnitPicture>(card, skin);
///     if (!isUnlocked) ShowAs(unit, PictureLook::LockedUnit);
class UIUnitPicture final : public Corbeline::UICBundledFittedTexture {
  public:
    TYPE_NAME(UIUnitPicture)
    void Construct(UIComponent* parent, const Data::SkinDataObject* skin, float scale = 1);
    /// In its default skin.
    void Construct(UIComponent* parent, const std::string& unitGroup, float scale = 1) {
        Construct(parent, DefaultSkinOf(unitGroup), scale);
    }
    /// Shows with the next layout.
    void SetSkin(const Data::SkinDataObject* skin);

  private:
    void PlaceFor(const Data::SkinDataObject* skin);
    float m_scale = 1;
};

/// Marks the themed family that a unit group belongs to, or that a chest draws from. A tap explains it.
class UIUnitSetIcon final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UIUnitSetIcon)
    void Construct(UIComponent* parent, Frame* frame, const std::string& setName);

    // None without a set, or for one that has no icon.
    static UIUnitSetIcon* CreateForUnit(UIComponent* parent, const std::string& unitGroupName);
    static UIUnitSetIcon* CreateForGacha(UIComponent* parent, const std::string& gachaId);
    static UIUnitSetIcon* CreateUnitSetIcon(
        UIComponent* parent, const std::string& setName,
        const char* description = "unitset_unit_list_tooltip_description");

    /// On something that says which set it is.
    static void Explain(UIComponent* explained, const std::string& setName,
                        const char* description = "unitset_unit_list_tooltip_description");

    std::string m_setName;

  private:
    const char* m_description = nullptr;
};

/// A unit stands on a pile of slabs in its rarity's metal: one for each that the player could still use.
class UICUnitPodiumLayout final : public UICanvas {
  public:
    TYPE_NAME(UICUnitPodiumLayout)
    /// Without slabs there is no shadow either.
    void Construct(UIComponent* parent, const std::string& rarity, int slabs);
    void SetSlabs(int slabs);

    /// Where the unit's picture stands, and what the unit costs.
    Handle<UICanvas> m_unitCanvas, m_costCanvas;

  private:
    std::string m_rarity;
    Handle<UIComponent> m_slabs;
};

/// The tile behind a unit of that rarity.
Frame* FragmentTile(std::string_view rarity);

/// Fragments of a unit group: the unit on a tile of its rarity, with their number unless that is 0.
class UIUnitFragment final : public UICanvas {
  public:
    TYPE_NAME(UIUnitFragment)
    /// The unit is so many times as large as usual.
    void Construct(UIComponent* parent, const std::string& unitGroup, int count = 0, float unitSize = 1);
    void SetGrayscale();

    Handle<Corbeline::UICSpriteFitted> m_background;
    Handle<UIUnitPicture> m_unit;
    Handle<UIUnitSetIcon> m_setIcon;

  private:
    void CreateFragmentCounter(int count);
};

}  // namespace Brindlemark
