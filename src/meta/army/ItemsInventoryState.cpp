#include "meta/army/ItemsInventoryState.h"

#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Tomes.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/SellItemsState.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/collection/ItemsInventory.h"
#include "meta/collection/OwnedItems.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/EraPlate.h"
#include "meta/widgets/PopupFrames.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIPaperScrollInfo.h"

namespace Brindlemark {

using enum RelativeTo;
using Item = InventoryItemIdentifier;

void ItemsInventoryState::Construct(ArmyEditState* editor, UIComponent* container) {
    ArmyScreen::Construct(*editor, editor);
    m_items = New<UIItemsInventory>(container, m_inventory);
    m_items->m_state = this;  // hears of the cells' actions
    SetAction(UIItemCell::ACTION_INVENTORY_ITEM_SELECTED,
              {this, [this](const Any& data) {
                   if (auto* item = data.As<Item>())
                       m_subStateMachine->ChangeState(New<ItemDescriptionPopupState>(*this, item));
               }});
    EventS::SubscribeToEvent(m_stateEntity, ArmyEditState::EVENT_SOURCE, ArmyEditState::EVENT_ARMY_CHANGED,
                             {this, [this] {
                                  if (m_items) m_items->Refresh();
                              }});
}

// --- One of them

void ItemDescriptionPopupState::Construct(const ArmyScreen& tab, Item* item) {
    ArmyDialogState::Construct(tab, tab.m_editor);
    m_item = item;
    SetAction(
        UISellButton::ACTION_OPEN_SELL_ITEMS_POPUP,
        {this, [this] {
             m_subStateMachine->ChangeState(New<SellItemsState>(*this, ItemKinds::TOME, m_item->identifier));
         }});
    SetAction(SellItemsState::UPDATE_PARENT_STATE_AFTER_SALE,
              {this, [this] { m_stateMachine->ClearState(); }});
}

std::string ItemDescriptionPopupState::Title() const {
    switch (m_item->type) {
        case Item::Type::Tome: {
            const std::string& kind = UnitDatabase::GetTome(m_item->identifier)->tomeClass;
            return "<size=110%><sprite name=\"seasonal_power_slot_" + kind + "\"><size=100%> " +
                   I18n::Translate(kind + "_tome");
        }
        case Item::Type::Elixir:
            return I18n::Translate("elixir_inventory_description_popup_header");
        case Item::Type::Resource:
            break;
    }
    return I18n::Translate(m_item->identifier);
}

void ItemDescriptionPopupState::Enter() {
    ArmyDialogState::Enter();
    UIFramedPopup* popup = CreatePopup(Title());
    UIComponent* content = popup->m_content;
    auto* upper = Add<UICanvas>(content, {.height = 0.46 * ParentHeight, .align = {.y = 0.96}, .depth = -3});
    Add<UIOwnedItem>(upper, {.width = 1 * OwnHeight}, *m_inventory, *m_item);
    if (m_item->type == Item::Type::Tome)
        Add<UISellButton>(upper, {.width = 0.17 * ParentWidth, .align = {0.96, 0.9}, .depth = -5},
                          m_item->AmountIn(*m_inventory) > 0);
    AddDescription(
        Add<UICanvas>(
            content,
            {.width = 0.94 * ParentWidth, .height = 0.38 * ParentHeight, .align = {.y = 0.2}, .depth = -3}),
        ExplanationOf(m_item->Described(), *this));
    AddFooter(*popup);
    popup->Open();
}

void ItemDescriptionPopupState::AddDescription(UIComponent* place, const ItemExplanation& explanation) {
    if (explanation.description.empty()) return;
    const ItemExplanation::Line& name = explanation.lines.front();
    const FontData font = BMUIConfig::GetTomeDescriptionNameFontData();
    const bool isTome = m_item->type == Item::Type::Tome;
    auto* scroll = New<UIPaperScrollInfo>(
        place, m_item->type == Item::Type::Resource ? "" : name.text,
        // Its numbers in colours for paper.
        isTome ? TomeDescription::TextFor("", m_item->identifier, nullptr, {}, 0) : explanation.description,
        &font, m_item->type == Item::Type::Resource ? 5 : -1);
    if (m_item->type == Item::Type::Elixir) {
        const Artifacts::RaidConsumableMetaData* elixir =
            Definitions::GetRaidConsumableMetaData(m_item->identifier);
        const std::string* color = elixir ? elixir->values.Find("headerColor") : nullptr;
        return scroll->SetHeaderTextColor({.color = color ? *color : "ffffff", .shadow = "000000"});
    }
    if (!isTome) return;
    const std::string& kind = UnitDatabase::GetTome(m_item->identifier)->tomeClass;
    scroll->SetHeaderTextColor(
        BMUIConfig::GetTomeClassFontColors(static_cast<int>(UnitGroupData::GetSlotTypeForString(kind))));
}

void ItemDescriptionPopupState::AddFooter(const UIFramedPopup& popup) {
    if (m_item->type == Item::Type::Tome) return AddEraTimer(popup.m_footer);
    if (m_item->type != Item::Type::Elixir) return;
    FontData font = UIConfig::StoneMaterial()->GetBodyFontData();
    font.colors = {.color = "ACB5AE", .shadow = "000000"};
    popup.m_footer->SetHeight(0.05f, ScreenAverage);
    Add<Corbeline::UICTextFitted>(popup.m_footer,
                                  {.width = 0.95 * ParentWidth, .height = 0.8 * ParentHeight, .depth = -3},
                                  I18n::Translate("elixir_pop_up_description_box_footer_disclaimer"), font);
}

}  // namespace Brindlemark
