#pragma once

#include "meta/widgets/PictureLooks.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class GenericItemData;
class UIUnitSetIcon;

/// Where items are shown: cards that sell them and rewards to come give them other sizes.
enum class ItemUse { Shop, Reward };

/// What stands for an item, and how large. Lengths are widths of the place that it gets, on whose lower edge
/// it stands.
struct ItemLook {
    /// The item. Without a category the name is that of a sprite.
    std::string category, name;
    /// Decides about the size of a pile.
    int amount = 1;
    float width = 1, height = 1.25f;
    Vector2 offset{0};
    /// For titles.
    int level = 0;
};
ItemLook LookOf(const GenericItemData& item, ItemUse use = ItemUse::Shop);

/// The sprite, or the picture in a bundle, that shows an item of such a kind; "" for those that are put
/// together of several.
std::string GetItemFrameName(std::string_view category, const std::string& name, int amount);
/// A resource's pile, which grows with the amount; "" for an unknown one.
std::string GetBundleNameAccordingToResourceAmount(std::string_view resource, int amount);
/// What an elixir's record says of its picture: how many times as large, and moved by widths of its box.
struct ElixirFit {
    explicit ElixirFit(const std::string& elixir);
    float scale = 1;
    Vector2 offset{0};
};
/// The sprite behind artifacts of that rarity.
const char* ArtifactFrameOf(std::string_view rarity);

/// The picture of whatever a player can own, win or buy:
///
///     auto* picture = New<UIItemPicture>(card, item);
///     if (!canBuy) picture->ShowAs(PictureLook::Grey);
///
/// It takes its own place in its parent.
class UIItemPicture final : public UICanvas {
  public:
    TYPE_NAME(UIItemPicture)
    void Construct(UIComponent* parent, const ItemLook& look);
    void Construct(UIComponent* parent, const GenericItemData& item, ItemUse use = ItemUse::Shop) {
        Construct(parent, LookOf(item, use));
    }
    void ShowAs(PictureLook look);

    /// What it is made of, for effects.
    std::vector<Handle<UISpriteBase>> m_sprites;
    /// Of units and chests that belong to a set.
    Handle<UIUnitSetIcon> m_setIcon;

  private:
    void ShowItem(const ItemLook& look);
    void ShowArtifact(const std::string& id);
    template <class T>
    T* Keep(T* sprite) {
        if (sprite) m_sprites.emplace_back(sprite);
        return sprite;
    }
};

}  // namespace Brindlemark
