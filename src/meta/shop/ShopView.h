#pragma once

#include <functional>
#include <set>

#include "data/Shop.h"
#include "meta/shop/ShopCards.h"
#include "ui/widgets/ScrollableCanvas.h"

namespace Brindlemark {

/// Which way a shop is scrolled: lobbies differ.
enum class ShopDirection { Down, Sideways };

/// The blocks of one tab: each has a header, and below it small cards in rows or large ones.
class UIShopSubStateView final : public UICanvas {
  public:
    TYPE_NAME(UIShopSubStateView)
    void Construct(UIComponent* container, BmState* screen, ShopDirection direction);

    /// In place of what is there. It stays scrolled as it is. What the player hasn't seen yet is marked.
    void AddShopItems(const Data::ShopData& shop, int tab);
    /// The player has looked at the item, which isn't marked as new any more when the cards are made anew.
    void Seen(const std::string& item) { m_news.erase(item); }
    /// Brings the block's header to the view's beginning. Blocks that aren't there change nothing.
    void SetScrollToShopBlock(std::string_view name);
    float ScrollPosition() const;
    void SetScrollPosition(float position);
    /// A finger lies on a card, which should stay there.
    bool IsTouched() const;
    void Step() override;

  private:
    /// At once those that are seen, and with each step a few of those that scrolling would show next.
    void FillCards(bool isFirst);
    using KeepCard = std::function<UIShopItemBase*(UIShopItemBase*)>;
    void AddBlock(const ShopBlock& block, int tab);
    void AddBlockBelow(const ShopBlock& block, const KeepCard& keep);
    void AddBlockBeside(const ShopBlock& block, const KeepCard& keep);
    UIComponent* AddShelfThings(UIComponent* parent);
    UICanvas* AddHeader(UIComponent* list, const ShopBlock& block);

    Link<BmState> m_screen{Self()};
    ShopDirection m_direction = ShopDirection::Down;
    Handle<UIScrollableCanvas> m_scroller;
    Handle<UIList> m_list;
    std::vector<Handle<UIShopItemBase>> m_cards, m_emptyCards;
    std::vector<std::pair<std::string, Handle<UIComponent>>> m_headers;
    std::set<std::string> m_news;  ///< items that were new when the player came
    int m_shelves = 0;             ///< with things of the merchant's own, which differ
    DateTime m_lastEnd;            ///< of the offers for which the next ones were asked for
};

}  // namespace Brindlemark
