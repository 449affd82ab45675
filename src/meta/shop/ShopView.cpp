#include "meta/shop/ShopView.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/BmState.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/ItemKinds.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "meta/player/NotificationManager.h"
#include "meta/shop/DirectOffers.h"
#include "meta/shop/OfferCards.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Containers.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;
using Category = PurchasableItemCategory;

void UIShopSubStateView::Construct(UIComponent* container, BmState* screen, ShopDirection direction) {
    UICanvas::Construct(container, false, "Shop");
    m_screen = screen;
    m_state = screen;  // hears of the cards' actions
    m_direction = direction;
    if (direction == ShopDirection::Down) {
        auto* scroller = New<UIContainerScrollableVertical>(this, nullptr, "ContainerVerticalScroll");
        scroller->CreateTopAndBottomGradients(-8);
        m_scroller = scroller;
        m_list = scroller->m_vertiList;
    } else {
        auto* scroller = New<UIContainerScrollableHorizontal>(this, nullptr, "ContainerHorizontalScroll");
        m_scroller = scroller;
        m_list = scroller->m_horizontalList;
        m_list->SetSpacing(0.03f, ParentHeight);
    }
}

/// Whether it takes an ad to get them is decided anew each time that they can be had.
static void DecideAboutAds(const Data::ShopData::Tab& blocks) {
    bool isDecided = false;
    for (const ShopBlock* block : blocks) {
        for (const PurchasableItem& item : block->items) {
            if (ToLower(item.currency) != ItemKinds::RESOURCE_ADS || item.isClaimable != true) continue;
            Settings::SetShowAdStatistics(item.identifier, item.resetTime, ServerTime::Epoch());
            isDecided = true;
        }
    }
    if (isDecided) Settings::SaveAdProbability();
}

void UIShopSubStateView::AddShopItems(const Data::ShopData& shop, int tab) {
    const Data::ShopData::Tab& blocks = *shop.GetTabContentByIndex(tab);
    DecideAboutAds(blocks);
    const float position = ScrollPosition();
    m_cards.clear();
    m_headers.clear();
    m_shelves = 0;
    m_list->DestroyChildren();
    if (m_direction == ShopDirection::Sideways)
        Add<UICanvas>(m_list.Get(), {.width = UIManager::DefaultXOffSet() * ScreenShortest});
    for (const ShopBlock* block : blocks) {
        if (!block->items.empty()) AddBlock(*block, tab);
    }
    if (m_direction == ShopDirection::Down) AddGridEnd(m_list);
    m_emptyCards = m_cards;
    SetScrollPosition(position);
    Update();
    FillCards(true);
}

void UIShopSubStateView::FillCards(bool isFirst) {
    constexpr float kBeside = 0.1f, kAhead = 1;  // in screens
    constexpr int kAtATime = 2;
    int count = 0;
    std::erase_if(m_emptyCards, [&](const Handle<UIShopItemBase>& card) {
        if (!card) return true;
        const Rect place = card->GetRectInScreenSpace();
        const auto isWithin = [&place](float beyond) {
            return place.y < 1 + beyond && place.y + place.height > -beyond && place.x < 1 + beyond &&
                   place.x + place.width > -beyond;
        };
        if (!isWithin(kBeside) && (isFirst || count >= kAtATime || !isWithin(kAhead))) return false;
        card->Fill();
        ++count;
        return true;
    });
}

void UIShopSubStateView::Step() {
    UICanvas::Step();
    FillCards(false);
}

void UIShopSubStateView::AddBlock(const ShopBlock& block, int tab) {
    const auto keep = [this, tab](UIShopItemBase* card) {
        m_cards.emplace_back(card);
        const std::string& item = card->Identifier();
        if (NotificationManager::IsShopItemNew(tab, item)) m_news.insert(item);
        if (m_news.contains(item)) card->MarkAsNew();
        return card;
    };
    m_direction == ShopDirection::Down ? AddBlockBelow(block, keep) : AddBlockBeside(block, keep);
}

/// Things of the merchant's own, where a shelf would stay empty.
UIComponent* UIShopSubStateView::AddShelfThings(UIComponent* parent) {
    constexpr int kPictures = 3;
    return New<UICSpriteFitted>(parent,
                                SpriteS::GetFrame("shop_shelf_" + IntText(m_shelves++ % kPictures + 1)));
}

void UIShopSubStateView::AddBlockBelow(const ShopBlock& block, const KeepCard& keep) {
    constexpr int kPerRow = 3;
    m_headers.emplace_back(block.identifier, AddHeader(m_list, block));
    const bool isLarge = HasLargeCards(block);
    std::vector<const PurchasableItem*> small;
    for (const PurchasableItem& item : block.items) {
        if (!isLarge) {
            small.push_back(&item);
            continue;
        }
        auto* place = Add<UICanvas>(m_list.Get(), {.width = 1 * ParentWidth, .depth = -10});
        UIShopItemBase* card = keep(New<UIBundleOfferShopItem>(place, ShopOffer::Of(item, *m_screen)));
        place->SetHeight(card->m_height * 0.95f + 0.04f, ParentWidth);
        card->Place({.width = 0.95 * ParentWidth});
    }
    while (small.size() % kPerRow != 0)
        small.push_back(nullptr);
    AddGrid(m_list, kPerRow, small,
            [&](UIComponent* row, const PurchasableItem* item) {
                return item ? keep(New<UISingleShopItem>(row, ShopOffer::Of(*item, *m_screen)))
                            : AddShelfThings(row);
            },
            {.cellHeight = UISingleShopItem::kHeight * OwnWidth,
             .spacing = 0.025 * ParentWidth,
             .margins = {0.025, 0.025, 0.02, 0.045, ParentWidth}});
}

/// On a slab: large cards, and then small ones, two below each other. Lengths are heights of the slab.
void UIShopSubStateView::AddBlockBeside(const ShopBlock& block, const KeepCard& keep) {
    constexpr float kHeader = 0.13f, kGap = 0.025f, kLarge = 0.82f;
    constexpr float kBelow = 0.07f, kSmall = (kLarge - kBelow) / 2;  // ribbons hang from the upper cards
    constexpr float kWidth = kSmall / UISingleShopItem::kHeight;
    constexpr int kFewest = 4;  // places, so that the header has room
    // Also a tablet shows a large card whole.
    const float widest =
        1.25f * static_cast<float>(UIManager::ScreenWidth) / static_cast<float>(UIManager::ScreenHeight);
    auto* slab = Add<UICanvas>(m_list.Get(), {.height = 1 * ParentHeight}, false, "Block");
    slab->SetDrawHandler(DarkPanel(0.45f));
    m_headers.emplace_back(block.identifier, slab);
    const bool isLarge = HasLargeCards(block);
    float x = kGap;
    int small = 0;
    const auto place = [](float left, float top, float width, float height) {
        return UIPlace{.width = width * ParentHeight,
                       .height = height * ParentHeight,
                       .align = {0, 1},
                       .offset = {left, -top, ParentHeight},
                       .depth = -10};
    };
    const auto placeNext = [&] {
        const bool isBelow = small++ % 2 == 1;
        if (!isBelow) x += kWidth + kGap;
        return place(x - kWidth - kGap, kHeader + (isBelow ? kSmall + kBelow : 0), kWidth, kSmall);
    };
    for (const PurchasableItem& item : block.items) {
        const ShopOffer offer = ShopOffer::Of(item, *m_screen);
        if (isLarge) {
            UIShopItemBase* card = keep(New<UIBundleOfferShopItem>(slab, offer));
            const float width = std::min(kLarge / card->m_height, widest), height = width * card->m_height;
            card->Place(place(x, kHeader + (kLarge - height) / 2, width, height));
            x += width + kGap;
            continue;
        }
        keep(New<UISingleShopItem>(slab, offer))->Place(placeNext());
    }
    while (!isLarge && (small < kFewest || small % 2 == 1))
        AddShelfThings(slab)->Place(placeNext());
    slab->SetWidth(x, OwnHeight);
    AddHeader(slab, block)->Place({.height = 0.09 * ParentHeight, .align = {.y = 0.985f}});
}

UICanvas* UIShopSubStateView::AddHeader(UIComponent* list, const ShopBlock& block) {
    const bool isDirect = block.items.front().ItemCategory() == Category::directShard;
    const GridHeaderLook besideButtons{.width = 0.42f};
    UICanvas* header = AddGridHeader(list, NameOf(block), isDirect ? besideButtons : GridHeaderLook{});
    if (HasLargeCards(block) || block.endTime == DateTime()) return header;
    const bool isOver = ServerTime::SecondsLeft(block.endTime) <= 0;
    if (isOver && m_lastEnd < block.endTime) {  // others are for sale by now
        m_lastEnd = block.endTime;
        ShopDataManager::InvalidateShopDataExpirationDate();
    }
    if (isDirect) New<UIDirectOfferButtons>(header, block);
    if (isDirect && isOver) {  // the next ones are on their way
        Add<UILoadingCircle>(header, {.width = 0.6 * ParentHeight,
                                      .height = 0.6 * ParentHeight,
                                      .align = {.x = 0.97, .y = 0.55},
                                      .offset = {-2.15, 0, ParentHeight},
                                      .depth = -4});
        return header;
    }
    auto* time = Add<UICTimerText>(header,
                                   {.width = 0.25 * ParentWidth,
                                    .height = 0.46 * ParentHeight,
                                    .align = {.x = isDirect ? 0.97 : 0.94, .y = 0.55},
                                    .offset = {isDirect ? -2.05 : 0, 0, ParentHeight},
                                    .depth = -4},
                                   ServerTime::SecondsLeft(block.endTime), BMUIConfig::OfferTimerFontData());
    time->SetTextAlign(Align::Right);
    time->m_visualTimeOffset = 1;  // by then the server has the next ones
    Delegate<void()> ended;
    if (!isOver) ended = &ShopDataManager::UpdateAfterResourcesSync;  // nothing of it can be bought any more
    time->SetTimerDelegates({this, [end = block.endTime] { return ServerTime::SecondsLeft(end); }}, ended);
    return header;
}

// --- Scrolling

float UIShopSubStateView::ScrollPosition() const {
    const Vector2 position = m_scroller->ScrollPosition();
    return m_direction == ShopDirection::Down ? position.y : position.x;
}

void UIShopSubStateView::SetScrollPosition(float position) {
    m_direction == ShopDirection::Down ? m_scroller->SetScrollPosition(0, position)
                                       : m_scroller->SetScrollPosition(position, 0);
}

void UIShopSubStateView::SetScrollToShopBlock(std::string_view name) {
    if (name == ItemKinds::ONLY_FOR_YOU && !m_headers.empty()) name = m_headers.back().first;
    const auto header = std::ranges::find(m_headers, name, [](const auto& row) { return row.first; });
    if (header == m_headers.end() || !header->second) return;
    if (m_direction == ShopDirection::Down) {
        m_scroller->ScrollToYPositionWhileClampingToNormalBounds(
            header->second->m_TC->transform->Position().y + header->second->GetActualHeight() / 2);
    } else {
        m_scroller->SetScrollPositionToChild(header->second);
        m_scroller->Update();
    }
}

bool UIShopSubStateView::IsTouched() const {
    return std::ranges::any_of(m_cards, [](const auto& card) { return card && card->m_isDown; });
}

}  // namespace Brindlemark
