/*
 * Reads and changes the elixirs stored in the current army's level data, and draws them in two
 * places: a row of slots and a popup for choosing. Both widgets build a short-lived ArmyElixirs
 * over the screen they stand on, so neither keeps its own copy of the army. In the popup a tap
 * changes the chosen, explained and replacing state or writes through ArmyElixirs::Put, and then
 * Refresh destroys the content and builds it again from that state. The row draws itself anew only
 * in its own Refresh, so it has to be called after the army has changed.
 */
#include "meta/raids/Elixirs.h"

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "framework/SpriteS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/collection/OwnedItems.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/raids/RaidLooks.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Containers.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using Item = InventoryItemIdentifier;

// --- The army's

std::string ArmyElixirs::In(int slot) const {
    // Stays empty if no entry names this slot. If two entries did, the later one would win.
    std::string elixir;
    for (const Ref<Data::LevelConsumableSlot>& taken : m_screen.m_currentLevelData->elixirs)
        if (taken->slot == slot) elixir = taken->elixirId;
    return elixir;
}

// Looks from the lowest slot up. As In gives "" for an empty slot, a search for "" finds the first
// free one, which is all that FreeSlot does. With the slots {A, "", B}, "" gives 1, B gives 2 and
// C gives nothing.
std::optional<int> ArmyElixirs::SlotOf(const std::string& elixir) const {
    for (int slot = 0; slot < SLOTS; ++slot)
        if (In(slot) == elixir) return slot;
    return {};
}

// An elixir without an entry in the inventory counts as zero, so callers can compare the number
// without asking first whether there is one.
int ArmyElixirs::Owned(const std::string& elixir) const {
    const int* amount = m_screen.m_inventory->m_raidConsumables.Find(elixir);
    return amount ? *amount : 0;
}

/// Saved at once, since the player may leave the game without a battle.
void ArmyElixirs::Put(int slot, const std::string& elixir) {
    // A reference, so that the change reaches the level data that is saved below and not a copy.
    Data::LevelData& army = *m_screen.m_currentLevelData;
    // An empty name is not stored as content. It removes the entry, after which In falls back to
    // "" for this slot.
    elixir.empty() ? army.RemoveConsumableSlotContent(slot) : army.SetConsumableSlotContent(slot, elixir);
    m_screen.m_inventory->m_armySlots->SaveCurrentLevel(true);
}

// Saves only if the removal returns true, so a call that changes nothing doesn't cost a save.
void ArmyElixirs::RemoveUsedUp() {
    if (m_screen.m_currentLevelData->RemoveConsumablesWithZeroInInventoryLeft(
            m_screen.m_inventory->m_raidConsumables))
        m_screen.m_inventory->m_armySlots->SaveCurrentLevel(true);
}

// --- The row of slots

static UIComponent* AddElixirSlot(UIComponent* slot, const std::string& elixir, bool showsAmount = true) {
    // The ground is there for an empty slot too and is then what is returned, so the caller gets a
    // component in either case.
    auto* ground = New<UICSpriteFitted>(slot, SpriteS::GetFrame("raid_elixir_slot_background"));
    if (elixir.empty()) return ground;
    if (!showsAmount) {
        // The bare flask is scaled and moved by its own ElixirFit. With a fit scale of 1 it takes
        // 0.8 of the slot. Both parts of the offset are measured in slot widths.
        const ElixirFit fit(elixir);
        return Add<UICSpriteFitted>(slot,
                                    {.width = 0.8 * fit.scale * ParentWidth,
                                     .height = 0.8 * fit.scale * ParentHeight,
                                     .offset = {fit.offset.x, fit.offset.y, ParentWidth},
                                     .depth = -3},
                                    SpriteS::GetFrame(elixir));
    }
    // The picture with an amount needs the inventory, which comes from the screen that the slot
    // belongs to.
    const Ref<BmState> screen = ScreenOf(*slot);
    return Add<UIOwnedItem>(slot, {.depth = -3}, *screen->m_inventory,
                            *New<Item>(Item::Type::Elixir, elixir));
}

// Turns the component to and fro between 2 and -2 about its z axis. The seconds are those of one
// swing: 0.04 trembles before a burst, 0.11 rocks more calmly while a slot is to be picked.
static void Wiggle(const UIComponent* c, float seconds) {
    constexpr Vector3 kTurn{0, 0, 2};
    SwingForEver(TweenS::AddTransformTween(c->m_TC, TweenedProperty::Rotation, TweenStyle::CubicInOut, kTurn,
                                           -kTurn, seconds, 0, false));
}

// Updates itself at once, because Burst calls it long after the row has finished its own Update.
static void AddPlus(UIComponent* slot) {
    Add<UICSpriteFitted>(slot, {.width = 0.45 * ParentWidth, .height = 0.45 * ParentHeight, .depth = -3},
                         SpriteS::GetFrame("skill_available_plus"))
        ->Update();
}

/// The player has no more of what the army still carries. Another elixir can take its place.
static void Burst(UIComponent* slot, UIComponent* picture) {
    // Only the view changes here. The army keeps its entry until RemoveUsedUp or Put takes it out,
    // so a Refresh before that starts the burst again.
    Wiggle(picture, 0.04f);
    picture->ScaleTo({.to = 1.3f,
                      .seconds = 2,
                      .style = TweenStyle::Linear,
                      .then = {picture, [slot, picture] {
                                   // The particles hang on the slot, which outlives the picture
                                   // that is destroyed next.
                                   ShowParticles(slot, BM_RESOURCE::EffectConsumableConsumed_Template,
                                                 0.1f * slot->GetActualWidth(), {0, 0, -25});
                                   picture->DestroyNow();
                                   AddPlus(slot);
                               }}});
}

void UIElixirSlots::Construct(UIComponent* parent, const char* action) {
    UIHorizontalList::Construct(parent, "Elixirs");
    // Has to be set before Refresh, which reads it to decide between buttons and a mere display.
    // Only the pointer is kept, so the text must live as long as this widget, as a literal does.
    m_action = action;
    SetSpacing(0.1f, ParentHeight);
    UIHorizontalList::SetHeight(1, ParentHeight);
    Refresh();
}

void UIElixirSlots::Refresh() {
    DestroyChildren();
    const ArmyElixirs elixirs(*ScreenOf(*this));
    for (int slot = 0; slot < ArmyElixirs::SLOTS; ++slot) {
        // A mere display leaves empty slots out, so the row can have fewer children than there are
        // slots. ShowDrunk relies on this when it matches children to slots.
        if (!*m_action && elixirs.In(slot).empty()) continue;
        auto* button =
            Add<UICButton>(this, {.width = 1 * OwnHeight, .height = 1 * ParentHeight, .margins = 0}, m_action,
                           nullptr, slot);
        button->RemoveDrawHandler();
        if (!*m_action) button->SetTouchableOff();
        // Tags count from 1 and slots from 0: slot 0 is "Elixir 1".
        EntityManager::AddTagForEntity(button->m_entity, "Elixir " + std::to_string(slot + 1));
        const std::string elixir = elixirs.In(slot);
        // The first character of the action serves as the flag: an empty action gives false, and
        // then the flask is drawn without an amount. ShowOneLess adds the number to it later.
        UIComponent* picture = AddElixirSlot(button, elixir, *m_action);
        if (!*m_action) continue;
        // Three cases are left for a row that can be tapped: a plus for an empty slot, a burst for
        // an elixir that has run out, and the plain picture for one that is still owned.
        if (elixir.empty())
            AddPlus(button);
        else if (elixirs.Owned(elixir) < 1)
            Burst(button, picture);
    }
    Update();
}

// Called when a flask has finished popping in. The owned number is handed over instead of being
// read here, so it is the one from the moment ShowDrunk ran.
static void ShowOneLess(UIComponent* flask, int owned) {
    ShowParticles(flask, BM_RESOURCE::EffectConsumableConsumed_Template, 0.1f * flask->GetActualWidth(),
                  {0, 0, -25});
    auto* one = Add<UICTextFitted>(flask, {.height = 0.5 * ParentHeight, .depth = -10}, "-1",
                                   BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    // Lays the text out first, since the slide below takes its distance from the actual height.
    one->Update();
    one->Slide({.to = Vector2(0, one->GetActualHeight()), .seconds = 1, .style = TweenStyle::CubicOut});
    // The fade starts after 0.6 seconds and takes 0.5, so the text removes itself after 1.1
    // seconds, shortly after the slide has ended.
    one->FadeTo({.to = 0, .seconds = 0.5f, .after = 0.6f, .then = {one, [one] { one->DestroyNow(); }}});
    // The server has taken it already.
    Add<UICTextFitted>(flask, {.height = 0.35 * ParentHeight, .align = {.y = 0}, .depth = -9}, IntText(owned),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow())
        ->Update();
}

// Expects a row that was built without an action, and an army that hasn't changed since, because
// it finds each child's slot by skipping the empty ones. With the slots {A, "", B} there are two
// children: the first stops at slot 0, the second passes slot 1 and stops at slot 2. The bound
// keeps the search from running past the last slot.
void UIElixirSlots::ShowDrunk() {
    const ArmyElixirs elixirs(*ScreenOf(*this));
    float after = 0.5f;
    int slot = -1;
    for (UIComponent* flask : m_childs) {
        do
            ++slot;
        while (slot < ArmyElixirs::SLOTS - 1 && elixirs.In(slot).empty());  // these have no flask
        const int owned = elixirs.Owned(elixirs.In(slot));
        // Three flasks start after 0.5, 0.57 and 0.64 seconds. Each takes 0.11, so the next one
        // begins before the last has come to rest.
        PopIn(flask, {.from = 0,
                      .seconds = 0.11f,
                      .after = after,
                      .style = TweenStyle::ElasticOut,
                      .then = {flask, [flask, owned] { ShowOneLess(flask, owned); }}});
        after += 0.07f;
    }
}

// --- The picker

static std::vector<Artifacts::RaidConsumableMetaData*> RaidElixirs() {
    // Elixirs of the type "auto" are erased from this local list only. The picker and CountNews
    // both start from here, so the count doesn't include an elixir that the picker wouldn't offer.
    std::vector<Artifacts::RaidConsumableMetaData*> all = Definitions::GetRaidConsumables();
    std::erase_if(all, [](const auto* elixir) { return elixir->elixirType == "auto"; });
    return all;
}

// Only asks for the marks. They are consumed in AddElixir, when the picker builds the cell of the
// elixir.
int UIElixirPicker::CountNews() {
    return static_cast<int>(std::ranges::count_if(RaidElixirs(), [](const auto* elixir) {
        return NotificationManager::IsNew(NotificationManager::Kind::Elixir, elixir->elixirId);
    }));
}

void UIElixirPicker::Construct(BmState* screen, int slot) {
    UIFramedPopup::Construct(screen, PopupSize::HALF_SCREEN,
                             I18n::Translate("raid_consumables_equip_view_header"));
    const ArmyElixirs elixirs(*screen);
    std::vector<Artifacts::RaidConsumableMetaData*> all = RaidElixirs();
    // False sorts before true, so owned elixirs come first and sortOrder decides within each half:
    // an owned one with 7 stands before a missing one with 2. Equal ones keep the order of the
    // definitions. The list is sorted once here, so cells don't change places while the popup is
    // open.
    std::ranges::stable_sort(all, {}, [&](const auto* elixir) {
        return std::pair(elixirs.Owned(elixir->elixirId) < 1, elixir->sortOrder);
    });
    for (const auto* elixir : all)
        m_elixirs.push_back(elixir->elixirId);
    // The elixir of the slot is chosen from the start. An empty slot gives "", which matches no
    // cell. Both have to be set before Refresh reads them.
    m_chosen = m_explained = elixirs.In(slot);
    Refresh();
    Open();
}

// The question which slot to replace was asked about the army shown before, so it is dropped. The
// chosen elixir stays chosen.
void UIElixirPicker::ShowArmy() {
    m_isReplacing = false;
    Refresh();
}

// Every tap that changes something ends here. All is built anew from the members and the army, so
// these have to be up to date before the call.
void UIElixirPicker::Refresh() {
    constexpr double kGrid = 0.55, kSlots = 0.23;  // of the popup; the words stand between them
    m_content->DestroyChildren();
    auto* band = Add<UICanvas>(m_content, {.height = kSlots * ParentHeight, .align = {.y = 1}});
    band->SetDrawHandler(+[](UIComponent* c) {
        // The function captures nothing and takes all its measures from the component that it is
        // given.
        const float height = c->GetActualHeight(), edge = 0.1f * height;
        Engine::Material* wood = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material);
        UIPainter painter(c);
        painter.Fill(painter.Rect(), VerticalGradient{"5f5278", "3b2e54"},
                     {.material = wood, .uv = c->GetUVRect()});
        // Coordinates start in the middle, so y is the upper edge. At a height of 200 the strip
        // reaches from 80 to 100.
        const float x = c->GetActualWidth() / 2, y = height / 2;
        painter.Fill({{-x, y - edge}, {-x, y}, {x, y}, {x, y - edge}}, VerticalGradient{"2a2140", "2a214000"},
                     {.depth = -0.1f});
    });
    for (const bool isRight : {false, true}) {
        Frame* ornament = SpriteS::GetFrame("raid_elixir_background_decoration");
        ornament->flipX = isRight;
        Add<UICSpriteFitted>(
            band, {.width = 0.135 * ParentWidth, .align = {.x = isRight ? 1.0f : 0.0f}, .depth = -1},
            ornament);
    }
    auto* slots =
        New<UIFixedWidthHList>(Add<UICanvas>(band, {.width = 0.8 * ParentWidth}), ArmyElixirs::SLOTS);
    for (int slot = 0; slot < ArmyElixirs::SLOTS; ++slot)
        AddSlot(slots, slot);
    // Takes what the others leave, 1 - 0.55 - 0.23 = 0.22 of the height, and is moved down by the
    // 0.23 of the slots above it.
    AddDescription(Add<UICanvas>(m_content, {.height = (1 - kGrid - kSlots) * ParentHeight,
                                             .align = {.y = 1},
                                             .offset = {0, -kSlots, ParentHeight}}));
    AddElixirs(Add<UICanvas>(m_content, {.height = kGrid * ParentHeight, .align = {.y = 0}}));
    // The cells need their places before the scroller can go to one of them. AddElixir has noted
    // which cell that is while the grid was built.
    m_content->Update();
    if (m_shownExplained) m_scroller->SetScrollPositionToChild(m_shownExplained);
    // Cleared after the slots are drawn, so that the changed slot jumps once and not again at each
    // later Refresh.
    m_changedSlot = -1;
}

void UIElixirPicker::AddSlot(UIComponent* row, int slot) {
    const std::string elixir = ArmyElixirs(*ScreenOf(*this)).In(slot);
    auto* place = Add<UICanvas>(row, {.width = 1 * Siblings});
    auto* button = Add<UICButton>(
        place, {.width = 1 * OwnHeight, .height = Between(0.8, 0.88) * ParentHeight, .margins = 0},
        Delegate<void()>{this, [this, slot] { TapSlot(slot); }});
    button->RemoveDrawHandler();
    EntityManager::AddTagForEntity(button->m_entity, "Slot " + std::to_string(slot + 1));
    UIComponent* picture = AddElixirSlot(button, elixir);
    // An empty slot keeps its button. A tap on it clears the choice, as TapSlot then reads "".
    if (elixir.empty()) return;
    // While replacing, the whole slot is the answer, so it gets no button to remove its elixir.
    if (m_isReplacing) return Wiggle(picture, 0.11f);
    // Outside a change m_changedSlot is -1, which equals no slot.
    if (slot == m_changedSlot)
        TweenS::SetAdditionalTweenProperties(
            picture->ScaleTo({.to = 1.1f, .seconds = 0.08f, .style = TweenStyle::BounceOut}), 0, true,
            TweenStyle::Linear);
    // Lies in front of the slot's own button and takes touches a little beyond its picture.
    // Removing leaves m_chosen alone, so a chosen elixir that was taken out can be equipped again
    // from its cell.
    auto* remove =
        Add<UICButton>(button,
                       {.width = 0.32 * ParentHeight,
                        .height = 0.32 * ParentHeight,
                        .margins = 0,
                        .align = {1, 1},
                        .depth = -8,
                        .touchArea = 1.4},
                       Delegate<void()>{this, [this, slot] { Change(slot, "", "/UIElixirRemove"); }});
    remove->RemoveDrawHandler();
    New<UICSpriteFitted>(remove, SpriteS::GetFrame("gizmo_remove"));
    EntityManager::AddTagForEntity(remove->m_entity, "Remove " + std::to_string(slot + 1));
}

void UIElixirPicker::AddDescription(UIComponent* box) {
    box->SetDrawHandler(UIDrawHandlers::Filled("332845"));
    New<ThreePieceHorizontalSprite>(box, StripPictures{.middle = "raid_elixir_description_background_middle",
                                                       .left = "raid_elixir_description_background_side",
                                                       .right = "raid_elixir_description_background_side"});
    const auto* elixir = Definitions::GetRaidConsumableMetaData(m_explained);
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    // The question about the replacement goes before the explanation, even though m_explained is
    // still set then. Without a known elixir a hint stands here instead.
    if (!elixir || m_isReplacing) {
        font.colors.color = "b4dccf";
        const char* text = m_isReplacing ? "elixir_choose_replacement_description_box_text"
                                         : "elixir_no_elixir_selected_description_box_text";
        auto* words = Add<UICTextbox>(box, {.width = 0.88 * ParentWidth, .height = 0.64 * ParentHeight},
                                      I18n::Translate(text), font, Align::Center);
        return words->SetMinMaxFontSize(0.015f, 0.033f, ScreenShortest);
    }
    // The words are those of the item tooltips, so the id is wrapped as a general item of the
    // elixir kind first.
    const ItemExplanation words =
        ExplanationOf(GenericItemData(std::string(ItemKinds::ELIXIR), m_explained, 0, 1), *ScreenOf(*this));
    // The colour of the title is optional in the definition; white stands in for it.
    const FontData header =
        RaidFont(elixir->values.Find("headerColor") ? *elixir->values.Find("headerColor") : "ffffff");
    // The first line of the explanation serves as the title. Without lines the title stays empty.
    Add<UICTextFitted>(box, {.width = 0.9 * ParentWidth, .height = 0.3 * ParentHeight, .align = {.y = 0.84}},
                       words.lines.empty() ? "" : words.lines.front().text, header);
    auto* text =
        Add<UICTextbox>(box, {.width = 0.9 * ParentWidth, .height = 0.4 * ParentHeight, .align = {.y = 0.17}},
                        words.description, font, Align::Center);
    text->SetMinMaxFontSize(0.015f, 0.033f, ScreenShortest);
}

void UIElixirPicker::AddElixirs(UIComponent* place) {
    constexpr size_t kPerRow = 5;
    place->SetDrawHandler(+[](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.Rect(), VerticalGradient{"6b5d84", "4a3e60"},
                     {.material = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material),
                      .uv = c->GetUVRect()});
    });
    // A copy, so that the empty names which fill up the last row don't get into m_elixirs.
    std::vector<std::string> places = m_elixirs;
    // Rounds up to whole rows: 12 elixirs give (12 + 4) / 5 * 5 = 15 places, 10 stay 10 and none
    // stay none.
    places.resize((places.size() + kPerRow - 1) / kPerRow * kPerRow);  // some of the last row stay empty
    m_scroller = New<Corbeline::UIContainerScrollableVertical>(place);
    AddGrid(m_scroller->m_vertiList, kPerRow, places,
            [this](UIComponent* row, const std::string& elixir) {
                auto* cell = New<UICanvas>(row);
                auto* niche = Add<UICanvas>(cell, {.depth = 3});
                niche->SetDrawHandler(+[](UIComponent* c) {
                    UIPainter painter(c);
                    const Points outline = painter.CutRect(0.1f * c->GetActualWidth());
                    painter.Fill(outline, VerticalGradient{"1f1630b0", "2b204070"});
                    painter.Stroke(outline, VerticalGradient{"1a122880", "a58fc860"},
                                   0.03f * c->GetActualWidth(), {.depth = -0.1f});
                });
                // Places without a name show only their niche and can't be tapped.
                if (!elixir.empty()) AddElixir(cell, elixir);
                return cell;
            },
            {.cellHeight = 1.3 * OwnWidth});
}

void UIElixirPicker::AddElixir(UIComponent* cell, const std::string& elixir) {
    const ArmyElixirs elixirs(*ScreenOf(*this));
    const bool isEquipped = elixirs.SlotOf(elixir).has_value(), isOwned = elixirs.Owned(elixir) > 0;
    auto* button =
        Add<UICButton>(cell, {.margins = 0}, Delegate<void()>{this, [this, elixir] { Choose(elixir); }});
    button->RemoveDrawHandler();
    EntityManager::AddTagForEntity(button->m_entity, elixir);
    const ElixirFit fit(elixir);
    // Both sides are measured by the width, so the box of the flask is square although the cell is
    // 1.3 times as high as wide.
    auto* flask = Add<UICSpriteFitted>(button,
                                       {.width = 1.1 * fit.scale * ParentWidth,
                                        .height = 1.1 * fit.scale * ParentWidth,
                                        .offset = {fit.offset.x, 0.1f + fit.offset.y, ParentWidth},
                                        .depth = -2},
                                       SpriteS::GetFrame(elixir));
    // An elixir that isn't owned is greyed and has no number, but it can still be chosen to read
    // about it. It just gets no button to equip it.
    if (isOwned)
        Add<UICTextFitted>(button, {.height = 0.22 * ParentHeight, .align = {.y = 0.03}, .depth = -4},
                           "<size=85%>x</size>" + IntText(elixirs.Owned(elixir)),
                           BMUIConfig::GetItemInventoryItemCountFontData());
    else
        Apply(flask, {.tintColor = "d2a9ea",
                      .tintAmount = 0.2f,
                      .saturation = -1,
                      .brightness = -0.2f,
                      .contrast = -0.2f});
    constexpr auto kKind = NotificationManager::Kind::Elixir;
    // The name is inserted only if it is new, and the insertion succeeds only once, so the badge
    // blinks at the first drawing alone. The mark is consumed below at that same drawing; m_news
    // is what keeps the badge there through later refreshes of this popup.
    const bool isFirstLook = NotificationManager::IsNew(kKind, elixir) && m_news.insert(elixir).second;
    if (m_news.contains(elixir)) {
        auto* badge = New<UICNotificationSingle>(button, NewNotification, 0);
        if (isFirstLook) badge->Blink(0.3f, 1);
        NotificationManager::ConsumeNotification(kKind, elixir);
    }
    if (isEquipped)
        Add<UICSpriteFitted>(
            button,
            {.width = 0.36 * ParentWidth, .height = 0.36 * ParentWidth, .align = {1, 1}, .depth = -10},
            SpriteS::GetFrame("selected_mark"));
    if (elixir == m_explained) m_shownExplained = cell;
    // What follows belongs to the chosen cell alone. After equipping into a free slot m_chosen is
    // empty, so the frame goes away while the explanation and the scroll position stay.
    if (elixir != m_chosen) return;
    Add<Corbeline::UICSprite>(button, {.width = 1.1 * ParentWidth, .height = 1.08 * ParentHeight, .depth = 2},
                              SpriteS::GetFrame("inventory_selection"));
    // Cancel keeps m_chosen, so the next Refresh shows the button to equip again. An elixir that
    // is already in a slot, or isn't owned, gets neither button.
    if (m_isReplacing)
        AddSmallButton(cell, "Cancel", ButtonColorScheme::Red,
                       {this, [this] {
                            m_isReplacing = false;
                            SoundManager::PlayUISound("/UIButtonSmall");
                            Refresh();
                        }});
    else if (isOwned && !isEquipped)
        AddSmallButton(cell, "equip", ButtonColorScheme::Green, {this, &UIElixirPicker::Equip});
}

// The text is a key for the translation, not the words themselves.
UICButton* UIElixirPicker::AddSmallButton(UIComponent* parent, const char* text, ButtonColorScheme scheme,
                                          Delegate<void()> action) {
    auto* button = Add<UICButton>(
        parent, {.height = 0.3 * ParentHeight, .margins = {0.12, OwnHeight}, .align = {.y = 0}, .depth = -12},
        action);
    UIButtonDrawer::DrawButton(button, scheme, ButtonBevelSize::Small, ButtonEdgeSize::Small);
    button->SetText(I18n::Translate(text), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    return button;
}

void UIElixirPicker::TapSlot(int slot) {
    // The chosen elixir takes the place of the one in this slot. It stays chosen, and its cell now
    // bears the mark of an equipped one.
    if (m_isReplacing) return Change(slot, m_chosen, "/UIElixirEquip");
    m_chosen = m_explained = ArmyElixirs(*ScreenOf(*this)).In(slot);
    if (!m_chosen.empty()) SoundManager::PlayUISound("/UIElixirSelect");
    Refresh();
}

// The name may belong to the tapped button, which Refresh destroys, so it has to be used before
// that. Choosing another elixir also ends the question about a replacement.
void UIElixirPicker::Choose(const std::string& elixir) {
    m_chosen = m_explained = elixir;
    m_isReplacing = false;
    SoundManager::PlayUISound("/UIElixirSelect");
    Refresh();
}

// Reached from a button that is drawn only for an owned elixir in no slot, which keeps the same
// one from being equipped twice.
void UIElixirPicker::Equip() {
    // The exchange clears the choice, yet hands its former name on as a temporary that lives until
    // Change has returned.
    if (const auto slot = ArmyElixirs(*ScreenOf(*this)).FreeSlot())
        return Change(*slot, std::exchange(m_chosen, ""), "/UIElixirEquip");
    // Nothing is written yet. TapSlot completes the replacement; Cancel, another choice or
    // ShowArmy gives it up.
    m_isReplacing = true;
    SoundManager::PlayUISound("/UIElixirReplace");
    Refresh();
}

// The picker writes to the army only here. Refresh comes last, as it reads the slots,
// m_isReplacing and m_changedSlot. After a removal nothing jumps, because AddSlot returns early
// for an empty slot.
void UIElixirPicker::Change(int slot, const std::string& elixir, const char* sound) {
    ArmyElixirs(*ScreenOf(*this)).Put(slot, elixir);
    m_isReplacing = false;
    m_changedSlot = slot;
    SoundManager::PlayUISound(sound);
    Refresh();
}

}  // namespace Brindlemark
