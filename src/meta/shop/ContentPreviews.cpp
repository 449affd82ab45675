#include "meta/shop/ContentPreviews.h"

#include <algorithm>

#include "common/BmState.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/RenderTextures.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/ChestDraw.h"
#include "meta/shop/OfferCards.h"
#include "meta/shop/ShopCards.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/UIMenuComponents.h"
#include "meta/widgets/UnitGain.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UICRadialProgresser.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;
using Kind = ItemKinds;

// --- What previews have in common

void UIContentPreview::Construct(BmState* screen, const std::string& title, UIComponent* opener) {
    // The second lobby has no field on the left that could stay in view.
    UIFramedPopup::Construct(
        screen, Corbeline::Settings::isChinaUI ? PopupSize::CHINA_HALF_SCREEN : PopupSize::HALF_SCREEN_SCALED,
        title);
    m_list = AddScroller()->m_vertiList.Get();
    auto* popup = opener ? dynamic_cast<UIFramedPopup*>(opener->GetRoot()) : nullptr;
    if (!popup) return;
    popup->Hide();
    const Handle<UIFramedPopup> covered = popup;
    SetCloseAction({screen, [covered] {
                        if (covered) covered->Show();
                    }});
}

void UIContentPreview::AddThings(const Things& things, const ShopOffer* offer) {
    constexpr int kPerRow = 3;
    AddGrid(m_list.Get(), kPerRow, things,
            [&](UIComponent* row, const Ref<GenericItemData>& thing) {
                auto* cell = New<UICanvas>(row);
                AddThing(cell, *thing, offer);
                return cell;
            },
            {.cellHeight = 1.25 * OwnWidth, .spacing = 0.025 * ParentWidth});
}

static const char* FrameOf(const std::string& rarity) {
    return rarity == Kind::GOLD     ? "cosmetic_gacha_frame_mythic"
           : rarity == Kind::SILVER ? "cosmetic_gacha_frame_rare"
                                    : "cosmetic_gacha_frame_common";
}

void UIContentPreview::AddThing(UIComponent* cell, const GenericItemData& thing, const ShopOffer* offer) {
    const bool isLook = Kind::IsCosmetic(thing.category);
    const bool isUnit = thing.category == Kind::UNIT || thing.category == Kind::UNIT_FRAGMENT;
    PlayerInventoryData& inventory = *m_screen->m_inventory;
    const bool isFramed = isLook && thing.category != Kind::BANNER_BG;
    if (isFramed) {
        New<UIMirroredSprite>(cell, SpriteS::GetFrame(FrameOf(thing.rarity)));
    } else {
        cell->SetDrawHandler(DarkPanel(0.4f));
    }
    UIPlace place{
        .width = 0.78 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.y = 0.88}, .depth = -3};
    if (isUnit) place.width = 0.66 * ParentWidth, place.align.y = 0.8;  // they are the highest
    if (isLook)  // portraits and clothes reach beyond their place
        place.width = 0.6 * ParentWidth, place.height = 0.32 * ParentHeight, place.align.y = 0.72;
    auto* area = Add<UICanvas>(cell, place);
    New<UIItemPicture>(area, thing);
    if (isUnit && (offer || GainOf(inventory, thing).isNew))
        New<UIUnitGain>(
            area, GainOf(inventory, thing),
            UnitGainPlaces{
                .level = {.width = 0.47 * ParentWidth, .height = 1 * OwnWidth, .align = {1, 1}, .depth = -5},
                .bar = {.width = 0.8 * ParentWidth,
                        .height = 0.15 * ParentWidth,
                        .align = {.y = 0},
                        .offset = {0.04, -0.05, ParentWidth},
                        .depth = -5},
                .newLabel = {.width = 0.75 * ParentWidth,
                             .height = 0.2 * ParentWidth,
                             .align = {.y = 0},
                             .depth = -5}});
    const bool isNew =
        thing.category == Kind::TOME
            ? m_screen->m_playerData->resources->GetTomeAmount(thing.name) < 1 &&
                  !inventory.ParticularPowerstoneIsEquipedSomewhereInWholeUnitInventory(thing.name)
            : thing.category == Kind::ARTIFACT && inventory.IsArtifactNew(thing.name);
    if (isNew)
        Add<UINewLabel>(
            area, {.width = 0.75 * ParentWidth, .height = 0.26 * ParentHeight, .align = {0, 1}, .depth = -5});
    AddItemTexts(Add<UICanvas>(cell, {.width = (isFramed ? 0.82 : 0.94) * ParentWidth,
                                      .height = 0.34 * ParentHeight,
                                      .align = {.y = 0.06},
                                      .depth = -8}),
                 thing, offer ? AmountText(thing, thing.amount) : "", false);
    New<UICGenericItemTooltipHandler>(cell, thing, offer ? offer->ChestRank() : 0);
    if (!isLook) return;
    if (inventory.HasCosmetic(thing.category, thing.name)) {
        auto* plate = Add<UICanvas>(cell, {.width = 0.85 * ParentWidth,
                                           .height = 0.15 * ParentWidth,
                                           .align = {.y = 0},
                                           .offset = {0, -0.05, ParentWidth},
                                           .depth = -9});
        plate->SetDrawHandler(DarkPanel(0.75f));
        Add<UICSpriteFitted>(plate,
                             {.width = 1.3 * ParentHeight, .height = 1.3 * ParentHeight, .align = {.x = 0}},
                             SpriteS::GetFrame("selected_mark"));
        Add<UICTextFitted>(plate,
                           {.width = 0.7 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 0.8}},
                           I18n::Translate("shop_owned"), BMUIConfig::ShopButtonGreenFontData());
    } else if (thing.category == Kind::BRINDLEMARK && UIFieldPreviewButton::IsFieldInView() &&
               !RenderTextureManager::IsOn()) {  // behind offers there is but a still picture
        Add<UIFieldPreviewButton>(
            cell, {.width = 0.24 * ParentWidth, .height = 1 * OwnWidth, .align = {0.97, 0.97}, .depth = -12},
            thing.name);
    }
}

// --- Chests

OwnedLooks OwnedLooks::Of(const Data::GachaConfigDataObject* chest, const BmState& screen) {
    OwnedLooks looks;
    const auto* pool = chest && !chest->gachaEntries.empty()
                           ? Definitions::GetCosmeticPool(chest->gachaEntries.front()->cosmeticPool)
                           : nullptr;
    if (!pool) return looks;
    for (const auto& [category, names] : *pool) {
        looks.all += static_cast<int>(names.size());
        for (const std::string& name : names)
            looks.owned += screen.m_inventory->HasCosmetic(category, name);
    }
    return looks;
}

namespace {

/// Beside the chances.
std::string PictureOf(const ChestDraw& draw, const Data::GachaConfigDataObject& chest) {
    if (draw.category == Kind::UNIT_FRAGMENT) return "unit_fragment_random_reward";
    if (draw.category == Kind::TOME) return "powers_random_reward";
    return draw.category == Kind::ARTIFACT ? "artifact_reward_icon_mythic" : chest.spriteAssetName;
}

std::string TitleOfChances(int kinds, int ofEach) {
    if (ofEach > 1)
        return I18n::Translate("chances_of_kind",
                               {(kinds > 1 ? IntText(kinds) + " × " : "") + IntText(ofEach)});
    return kinds > 1 ? I18n::Translate("chances_of", {kinds}) : I18n::Translate("Distribution of rarities:");
}

}  // namespace

void UICustomItemPoolPopup::Construct(BmState* screen, const Data::GachaConfigDataObject* chest, int rank,
                                      UIComponent* opener) {
    UIContentPreview::Construct(screen, I18n::Translate("contents_of", {I18n::Translate(chest->name)}),
                                opener);
    std::string shown;
    const std::vector<ChestDraw> draws = ChestDraw::Of(*chest, *screen, rank);
    for (size_t i = 0; i < draws.size(); ++i) {
        const ChestDraw& draw = draws[i];
        const bool isNamed = draw.things.size() == 1 && draw.category == Kind::RESOURCE;
        const bool isLook = Kind::IsCosmetic(draw.category);
        if (shown != draw.category && !isLook) AddGridHeader(m_list, "contents_" + draw.category);
        shown = draw.category;
        GenericItemData first = *draw.things.front();
        first.amount = draw.amount;
        std::string title = isNamed ? I18n::Translate(first.name) + ": " + IntText(draw.amount)
                                    : TitleOfChances(draw.kinds, draw.amount / draw.kinds);
        if (draw.chanceToAppear < 100) title += " (" + I18n::Number(DoubleText(draw.chanceToAppear)) + "%)";
        if (isNamed) {
            auto* row = Add<UICanvas>(m_list.Get(),
                                      {.width = 1 * ParentWidth, .height = 0.12 * OwnWidth, .depth = -10});
            Add<UICSpriteFitted>(
                row, {.width = 0.16 * ParentWidth, .height = 0.8 * ParentHeight, .align = {0.08, 1}},
                SpriteS::GetFrame(GetItemFrameName(first.category, first.name, first.amount)));
            Add<UICTextFitted>(
                row, {.width = 0.66 * ParentWidth, .height = 0.55 * ParentHeight, .align = {.x = 0.8}}, title,
                BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow())
                ->SetTextAlign(Align::Left);
            continue;
        }
        UICanvas* block = AddChances(m_list, PictureOf(draw, *chest), draw.chances, title);
        if (isLook) AddOwnedCount(block, *chest, *screen);
        // Draws of the same things show them once, below the last one.
        if (i + 1 < draws.size() && std::ranges::equal(draw.things, draws[i + 1].things, {},
                                                       &GenericItemData::name, &GenericItemData::name))
            continue;
        isLook ? AddLooks(draw.things) : AddThings(draw.things);
    }
    AddGridEnd(m_list);
    Open();
}

void UICustomItemPoolPopup::AddLooks(const Things& looks) {
    for (const auto& [kind, header] : {std::pair(Kind::BRINDLEMARK, "Fields"),
                                       {Kind::PORTRAIT, "Portraits"},
                                       {Kind::SKIN, "Skins"},
                                       {Kind::BANNER_BG, "Banner backgrounds"}}) {
        Things some;
        std::ranges::copy_if(looks, std::back_inserter(some),
                             [kind](const auto& look) { return look->category == kind; });
        if (some.empty()) continue;
        AddGridHeader(m_list, header);
        AddThings(some);
    }
}

void UICustomItemPoolPopup::AddOwnedCount(UIComponent* place, const Data::GachaConfigDataObject& chest,
                                          const BmState& screen) {
    const OwnedLooks looks = OwnedLooks::Of(&chest, screen);
    Add<UICTextFitted>(
        place,
        {.width = 0.26 * ParentWidth,
         .height = 0.26 * ParentHeight,
         .align = {1, 0},
         .offset = {-0.02, 0.04, ParentWidth},
         .depth = -6},
        "<sprite name=\"selected_mark_icon\"> " + IntText(looks.owned) + "/" + IntText(looks.all),
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow())
        ->SetTextAlign(Align::Right);
}

// --- Packs

void UIStarterPackContentPreview::Construct(BmState* screen, const ShopOffer& offer, UIComponent* opener) {
    UIContentPreview::Construct(screen, "", opener);
    const PurchasableItem& pack = offer.item;
    m_header->SetHeight(1.3f * m_header->m_height, m_header->m_heightRelativeTo);
    UIComponent* header = m_header->m_canvas;
    AddTitlePlate(header, {.width = 0.72 * ParentWidth, .height = 0.58 * ParentHeight, .align = {.y = 0.93}},
                  pack, offer.Title());
    Add<UICTextFitted>(
        header,
        {.width = 0.72 * ParentWidth, .height = 0.28 * ParentHeight, .align = {.y = 0.1}, .depth = -1},
        I18n::Translate(KindOfPack(pack)), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    AddGridHeader(m_list, "list_of_items");
    Things things;
    for (size_t i = 0; i < offer.content.size(); ++i) {
        things.push_back(offer.content[i]->DeepCopy<GenericItemData>());
        things.back()->amount = offer.AmountOf(i);
    }
    AddThings(things, &offer);
    AddGridEnd(m_list);
    Open();
    if (!pack.backgroundGfx.empty()) AddBackground(pack.backgroundGfx);
}

/// The header shows a strip from the middle of it.
void UIStarterPackContentPreview::AddBackground(const std::string& name) {
    constexpr float kWidth = 0.6f;
    auto* picture = Add<Corbeline::UICBundledFittedTexture>(
        m_header.Get(), {.depth = -0.5, .ignoreParentMargins = true}, name, "", true);
    if (picture->m_usingDefaultTexture) return picture->DestroyNow();
    const Engine::Texture& texture = *picture->GetTexture();
    const float height = kWidth * static_cast<float>(texture.Width()) / static_cast<float>(texture.Height()) *
                         m_header->GetActualHeight() / m_header->GetActualWidth();
    picture->m_part = {(1 - kWidth) / 2, (1 - height) / 2, kWidth, height};
    picture->Update();
}

// --- Buttons

static void DrawPreviewGround(UIComponent* c) {
    UIPainter painter(c);
    const Points outline = painter.RoundedRect(0.16f * c->m_actualHeight, 4);
    painter.Fill(outline, "3EABE1");
    painter.Stroke(outline, VerticalGradient{"4084A4", "9DE9FF"}, 0.0035f * UIManager::ScreenAverageSize(),
                   {.depth = -0.1f});
}

void UIPreviewButton::Construct(UIComponent* parent, const std::string& tag, Delegate<void()> open) {
    UICButton::Construct(parent, std::move(open));
    EntityManager::AddTagForEntity(m_entity, tag);
    SetDrawHandler({nullptr, &DrawPreviewGround});
    SetMargins(0);
    Add<UICSpriteFitted>(this, {.width = 0.9 * ParentWidth, .height = 0.9 * ParentHeight, .depth = -1},
                         SpriteS::GetFrame("preview_content_icon"));
}

void UIPreviewButton::Construct(UIComponent* parent, std::string chest, int rank) {
    Construct(parent, "Chances", {this, [this, chest = std::move(chest), rank] {
                                      const Ref<BmState> screen = ScreenOf(*this);
                                      const auto* kind = Definitions::GetGacha(chest);
                                      if (screen && kind)
                                          New<UICustomItemPoolPopup>(screen, kind, rank, this);
                                  }});
}

void UIPreviewButton::Construct(UIComponent* parent, const ShopOffer* offer) {
    Construct(parent, "Contents of " + offer->item.identifier,
              {this, [this, shown = *offer] {
                   if (const Ref<BmState> screen = ScreenOf(*this))
                       New<UIStarterPackContentPreview>(screen, shown, this);
               }});
}

static void ChangeField(const std::string& field) {
    EventS::SendEventImmidiately(BackgroundScrollerRight::EVENT_SOURCE,
                                 BackgroundScrollerRight::EVENT_CHANGE_LEFT_SLIDE, field);
    SoundManager::PlayUISound("/UIChangeField");
}

/// The second lobby's shop covers the whole screen.
bool UIFieldPreviewButton::IsFieldInView() {
    return !Corbeline::Settings::isChinaUI;
}

void UIFieldPreviewButton::Construct(UIComponent* parent, std::string field) {
    UICButton::Construct(parent);
    EntityManager::AddTagForEntity(m_entity, "See " + field);
    m_field = std::move(field);
    RemoveDrawHandler();
    SetMargins(0);
    SetTouchAreaSizeMultipler(1.5f);
    New<UICSpriteFitted>(this, SpriteS::GetFrame("preview_icon"));
    SetHoldActions({this, &UIFieldPreviewButton::Fill}, {this, &UIFieldPreviewButton::Release});
}

void UIFieldPreviewButton::Unlink() {
    if (m_isShown) HidePreview();
    if (m_ring) m_ring->DestroyNow();
    UICButton::Unlink();
}

/// The ring, which lies over the field that will change.
void UIFieldPreviewButton::Fill() {
    const Lobby* lobby = Lobby::Current();
    const UIMenuComponents* beside = lobby ? lobby->Components() : nullptr;
    if (!beside) return;
    if (!m_ring) {
        m_ring = Add<UICRadialProgresser>(
            beside->m_leftContainer.Get(),
            {.width = 0.2 * ScreenAverage, .height = 0.2 * ScreenAverage, .depth = -30});
        m_ring->m_increaseDuration = 0.3f;
        m_ring->m_decreaseDuration = 0.5f;
        m_ring->Update();
    }
    SoundManager::PlayUISound("/UIButtonHold");
    m_ring->StartProgressing({this, &UIFieldPreviewButton::ShowPreview});
}

void UIFieldPreviewButton::Release() {
    if (!m_isShown) UIForegroundText::AddHint(this, "hold_to_preview");
    HidePreview();
}

void UIFieldPreviewButton::ShowPreview() {
    m_isShown = true;
    ChangeField(m_field);
}

void UIFieldPreviewButton::HidePreview() {
    if (m_ring) m_ring->CancelProgress();
    const Ref<BmState> screen = ScreenOf(*this);
    if (!std::exchange(m_isShown, false) || !screen || !screen->m_currentLevelData) return;
    ChangeField(screen->m_currentLevelData->slide);
}

}  // namespace Brindlemark
