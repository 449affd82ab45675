#include "meta/collection/OwnedItems.h"

#include "base/Numbers.h"
#include "common/GameManager.h"
#include "data/Artifacts.h"
#include "data/Currencies.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/TomePicture.h"
#include "meta/widgets/UnitGain.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ValueTexts.h"
#include "ui/widgets/WhenSeen.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;
using Item = InventoryItemIdentifier;
using Kind = ItemKinds;

namespace {

int SortOrderOf(const std::string& elixir) {
    const Artifacts::RaidConsumableMetaData* data = Definitions::GetRaidConsumableMetaData(elixir);
    return data ? data->sortOrder : 0;
}

}  // namespace

// --- What there is

std::vector<Ref<Item>> Item::AllOwned(const PlayerInventoryData& inventory, Type type) {
    std::vector<Ref<Item>> items;
    const auto add = [&](const std::string& id) {
        auto* item = New<Item>(type, id);
        if (item->AmountIn(inventory) > 0) items.emplace_back(item);
    };
    switch (type) {
        case Type::Resource:
            for (const Currency& currency : CURRENCIES) {
                const bool isShown =
                    currency.name != Kind::RESOURCE_MANA || GameManager::ShowMana(*inventory.m_playerData);
                if (currency.IsOwned() && isShown) add(std::string(currency.name));
            }
            break;
        case Type::Tome:
            for (const Ref<Data::InventoryTome>& tome : inventory.m_clientTomes)
                add(tome->tomeId);
            break;
        case Type::Elixir:
            for (const auto& [id, amount] : inventory.m_raidConsumables)
                add(id);
            std::ranges::stable_sort(items, {},
                                     [](const Ref<Item>& item) { return SortOrderOf(item->identifier); });
            break;
    }
    return items;
}

int Item::AmountIn(const PlayerInventoryData& inventory) const {
    switch (type) {
        case Type::Resource: {
            const ObservableValue* value = inventory.GetObservableValue(identifier);
            return value ? value->GetCurrentValue() : 0;
        }
        case Type::Tome:
            return inventory.TomeAmount(identifier);
        case Type::Elixir: {
            const int* amount = inventory.m_raidConsumables.Find(identifier);
            return amount ? *amount : 0;
        }
    }
    return 0;
}

GenericItemData Item::Described() const {
    constexpr Kind::Word kCategories[] = {Kind::RESOURCE, Kind::TOME, Kind::ELIXIR};
    return {std::string(kCategories[static_cast<size_t>(type)]), identifier, 0, 1};
}

// --- How it looks

void UIOwnedItem::Construct(UIComponent* parent, const PlayerInventoryData& inventory, const Item& item) {
    UICanvas::Construct(parent);
    // As wide as the ground below the item.
    auto* place = Add<UICanvas>(this, {.width = 0.74 * ParentWidth,
                                       .height = 0.26 * ParentHeight,
                                       .align = {1, 0.165},
                                       .offset = {-0.16, 0, ParentWidth},
                                       .depth = -10});
    const FontData font = BMUIConfig::GetItemInventoryItemCountFontData();
    UICTextFitted* amount = nullptr;
    if (item.type == Item::Type::Resource) {
        if (const Currency* currency = FindCurrency(item.identifier))
            Add<UICSpriteFitted>(this,
                                 {.width = currency->pileWidth * ParentWidth,
                                  .offset = {0, currency->pileUp / 2, OwnHeight},
                                  .depth = -2},
                                 SpriteS::GetFrame(currency->pile));
        amount = New<UIChangingAmountText>(place, inventory.GetObservableValue(item.identifier), font);
    } else {
        if (item.type == Item::Type::Tome)
            Add<UITomePicture>(this,
                               {.width = 0.7 * ParentWidth, .offset = {0, 0.1, ParentHeight}, .depth = -2},
                               item.identifier);
        else {
            const ElixirFit fit(item.identifier);
            Add<UICSpriteFitted>(this,
                                 {.width = 0.75 * fit.scale * ParentWidth,
                                  .height = 0.75 * fit.scale * ParentHeight,
                                  .offset = {fit.offset.x, 0.1f + fit.offset.y, ParentHeight},
                                  .depth = -2},
                                 SpriteS::GetFrame(item.identifier));
        }
        amount = New<UICTextFitted>(place, "<size=85%>x</size>" + IntText(item.AmountIn(inventory)), font);
    }
    amount->SetTextAlign(Align::Right);
}

void UIItemCell::Construct(UIComponent* parent, Form form) {
    UICButton::Construct(parent);
    RemoveDrawHandler();
    SetMargins(0);
    SetTouchableOff();
    auto* ground = Add<UICanvas>(this, {.width = 0.8 * ParentWidth, .height = 1 * OwnWidth});
    ground->SetDrawHandler(form == Form::Square ? +[](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.CutRect(0.1f * c->GetActualWidth()), "00000033");
    } : +[](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.RoundedRect(0.5f * c->GetActualWidth(), 7), "0000001a");
    });
}

void UIItemCell::Construct(UIComponent* parent, const PlayerInventoryData& inventory, Item* item,
                           bool isNew) {
    Construct(parent);
    SetTouchable();
    SetHitStateActionCall(ACTION_INVENTORY_ITEM_SELECTED, item);
    EntityManager::AddTagForEntity(m_entity, item->identifier);
    m_inventory = &inventory;
    m_item = item;
    m_isNew = isNew;
    New<UIWhenSeen>(this, Delegate<void()>(this, &UIItemCell::Fill));
}

void UIItemCell::Fill() {
    m_touchTweeningComponent = New<UIOwnedItem>(this, *m_inventory, *m_item);
    if (!m_isNew) return;
    NotificationManager::ConsumeNotification(NotificationManager::Kind::Tome, m_item->identifier);
    Add<UINewLabel>(this, {.height = 0.25 * ParentHeight, .align = {0, 1}, .depth = -12});
    New<UICNotificationSingle>(this, NewNotification, 0)->Blink(0.3f, 1);
}

}  // namespace Brindlemark
