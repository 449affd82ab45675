#include "meta/shop/OfferCards.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Numbers.h"
#include "common/BmState.h"
#include "content/AssetBundleManager.h"
#include "content/I18n.h"
#include "content/Pages.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/ServerTime.h"
#include "framework/ToolBox.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/shop/BundleItems.h"
#include "meta/shop/ContentPreviews.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/SeasonTimer.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;
using Category = PurchasableItemCategory;

namespace {

constexpr const char* kUsualBackground = "shop_bundle_holiday_background";

/// How high a card is, in widths, and what it stands on when the catalogue names nothing: "" for a plate.
struct OfferKind {
    Category category;
    float height;
    const char* background;
};
constexpr OfferKind kKinds[] = {{Category::seasonPass, 0.5f, "shop_season_pass_background_4"},
                                {Category::cosmeticWagon, 0.42f, ""},
                                {Category::starterPack, 0.66f, kUsualBackground},
                                {Category::cosmeticBundle, 0.5f, kUsualBackground},
                                {Category::offerBundle, 0.5f, kUsualBackground}};

const OfferKind& KindOf(const PurchasableItem& item) {
    const auto kind = std::ranges::find(kKinds, item.ItemCategory(), &OfferKind::category);
    return kind == std::end(kKinds) ? kKinds[std::size(kKinds) - 1] : *kind;
}

UICTextFitted* AddLabel(UIComponent* parent, const UIPlace& place, const std::string& text,
                        const FontData& font, Align align = Align::Center) {
    auto* label = Add<UICTextFitted>(parent, place, text, font);
    label->SetTextAlign(align);
    return label;
}

/// As the catalogue names it: from the bundles, where the server can add some, or from the atlas. All that
/// there isn't look as usual, for which `T` is made of a frame.
template <class T>
UISpriteBase* AddPicture(UIComponent* parent, const std::string& name, const char* usual) {
    Frame* frame = nullptr;
    for (const std::string& picture : {name, std::string(usual)}) {
        if (picture.empty()) continue;
        if (Corbeline::AssetBundleManager::ContainsBundleOfAsset(picture + ".png"))
            return New<Corbeline::UICBundledFittedTexture>(parent, picture, "", true);
        if ((frame = SpriteS::GetFrame(picture, false))) break;
    }
    return New<T>(parent, frame ? frame : SpriteS::GetFrame(usual));
}

/// Lets a light pass over it. Parts of that colour shine most.
void AddLight(UIComponent* card, UISpriteBase* picture, UIColor color, float steepness, bool isForEver) {
    auto* light = New<UICDirectionalFlashEffect>(card, picture);
    light->SetupEffect({.color = "#FFFCDF",
                        .tintAmount = 0.3f,  // more would turn the whole card grey
                        .brightness = 1.2f,
                        .glowiness = 0.3f,
                        .direction = -10,
                        .biasColor = color,
                        .biasAmount = 3.8f,
                        .biasSteepness = steepness,
                        .duration = 8,
                        .start = -4,
                        .end = 22,
                        .edgeSteepness = 5.8f,
                        .repeat = isForEver});
    light->StartEffect();
}

}  // namespace

static bool IsLargeKind(Category category) {
    static constexpr Category kLarge[] = {Category::starterPack, Category::cosmeticWagon,
                                          Category::offerBundle, Category::seasonPass};
    return std::ranges::count(kLarge, category) > 0;
}

bool HasLargeCard(const PurchasableItem& item) {
    if (item.ItemCategory() == Category::directShard) return false;  // its things take turns
    return IsLargeKind(item.ItemCategory()) || item.ItemContent().size() > 1;
}

bool HasLargeCards(const ShopBlock& block) {
    return !block.items.empty() && IsLargeKind(block.items.front().ItemCategory());
}

const char* KindOfPack(const PurchasableItem& pack) {
    return pack.currentSequenceIndex > 0 ? "army_starter_pack_booster" : "army_starter_pack";
}

void AddTitlePlate(UIComponent* parent, const UIPlace& place, const PurchasableItem& item,
                   const std::string& title, bool isGrey) {
    auto* plate = Add<UICanvas>(parent, place);
    UISpriteBase* picture =
        AddPicture<UIMirroredSprite>(plate, item.offerHeaderGfx, "shop_deal_header_background");
    if (isGrey) ShowAs(picture, PictureLook::Grey);
    const std::string &top = item.headerColorTop, &bottom = item.headerColorBottom;
    auto* cloth = Add<UICanvas>(plate, {.width = 0.825 * ParentWidth, .margins = {0.6, 0, OwnHeight}});
    AddLabel(cloth, {.height = 0.6 * ParentHeight, .depth = -1}, title,
             isGrey                          ? BMUIConfig::LightGrayscaleFontData()
             : top.empty() || bottom.empty() ? BMUIConfig::ShopButtonFontData()
                                             : BMUIConfig::GetCustomFontDataWithGradient(top, bottom));
}

void UIBundleOfferShopItem::Construct(UIComponent* parent, const ShopOffer& offer, OfferForm form) {
    UIShopItemBase::Construct(parent, offer);
    m_form = form;
    const OfferKind& kind = KindOf(offer.item);
    Place({.width = 1 * ParentWidth, .height = kind.height * OwnWidth});
    if (offer.state.isBought) SetTouchableOff();
    if (IsInShop()) return;
    Place({.height = 1 * ParentHeight});
    SetTouchableOff();
    SetHitStateActionCall("");
    AddContent();
}

void UIBundleOfferShopItem::AddContent() {
    const ShopOffer& offer = m_offer;
    const OfferKind& kind = KindOf(offer.item);
    const std::string& own = offer.item.backgroundGfx;
    const std::string background = own.empty() ? kind.background : own;
    background.empty() ? DrawAs(PlateLook::Wagon) : AddBackground(background);
    switch (kind.category) {
        case Category::seasonPass:
            AddSeasonPass();
            break;
        case Category::cosmeticWagon:
            AddWagon();
            break;
        default: {
            AddHeader(offer.Title(),
                      kind.category == Category::starterPack ? I18n::Translate(KindOfPack(offer.item)) : "");
            if (kind.category == Category::starterPack) {
                AddThings();
                AddPreviewButton();
            } else {
                AddBundle();
            }
            if (!offer.item.tutorialVideoUrl.empty() && !offer.state.isBought) AddVideoButton();
            if (kind.category == Category::cosmeticBundle && offer.state.CanBeBought()) AddBonus();
        }
    }
    if (!IsGrey()) AddValue();
    if (IsInShop() && !m_complete) AddPrice();
    if (offer.state.CanBeBought() && !m_complete) AddLimits();
}

void UIBundleOfferShopItem::AddBackground(const std::string& name) {
    UISpriteBase* picture = AddPicture<UISprite>(this, name, kUsualBackground);
    if (IsGrey()) return ShowAs(picture, PictureLook::Grey);
    const auto* bundled = dynamic_cast<Corbeline::UICBundledFittedTexture*>(picture);
    if (m_offer.item.ItemCategory() == Category::seasonPass) {
        AddLight(this, picture, "#93907B", 0.6f, !IsInShop());
    } else if (bundled) {
        constexpr float kSample = 0.001f, kRandom = 0.15f;
        AddLight(this, picture,
                 ToolBox::GetAverageColorFromTexture(bundled->GetTexture(), kSample, kRandom, true), 1.8f,
                 !IsInShop());
    }
}

/// A ribbon across the corner.
void UIBundleOfferShopItem::AddBonus() {
    const std::string text = m_offer.Ribbon();
    if (text.empty()) return;
    constexpr float kDegrees = 12;
    auto* place = Add<UICanvas>(this, {.width = 0.3 * ParentWidth,
                                       .height = 0.075 * ParentWidth,
                                       .align = {0, 1},
                                       .offset = {-0.02, -0.03, ParentWidth},
                                       .depth = -16});
    TransformS::SetRotation(place->m_TC, {0, 0, kDegrees});
    New<UIMirroredSprite>(place, SpriteS::GetFrame("shop_deal_background"));
    AddLabel(place, {.width = 0.8 * ParentWidth, .height = 0.66 * ParentHeight, .depth = -1}, text,
             BMUIConfig::BonusLabelFontData());
}

void UIBundleOfferShopItem::AddHeader(const std::string& title, const std::string& subtitle) {
    if (m_form == OfferForm::Question) return;
    AddTitlePlate(this,
                  {.width = 0.62 * ParentWidth,
                   .height = 0.1 * ParentWidth,
                   .align = {.y = 1},
                   .offset = {0, 0.012, ParentWidth},
                   .depth = -6},
                  m_offer.item, title, IsGrey());
    if (subtitle.empty()) return;
    AddLabel(this,
             {.width = 0.5 * ParentWidth,
              .height = 0.05 * ParentWidth,
              .align = {.y = 1},
              .offset = {0, -0.095, ParentWidth},
              .depth = -4},
             subtitle, IsGrey() ? BMUIConfig::LightGrayscaleFontData() : BMUIConfig::BundleNameFontData());
}

void UIBundleOfferShopItem::AddVideoButton() {
    auto* button = Add<Corbeline::UICButton>(
        this, {.width = 0.11 * ParentWidth, .height = 1 * OwnWidth, .align = {0.01, 0.99}, .depth = -14},
        Delegate<void()>(this, [this] { Corbeline::OpenAddress(m_offer.item.tutorialVideoUrl); }));
    button->RemoveDrawHandler();
    button->SetMargins(0);
    AddRarityGlow(button, std::string(ItemKinds::GOLD));
    New<UICSpriteFitted>(button, SpriteS::GetFrame("shop_introduction_video_button"));
    if (IsInShop()) return;
    AddLabel(button,
             {.width = 1.4 * ParentWidth, .height = 0.25 * ParentHeight, .align = {.y = 0}, .depth = -2},
             I18n::Translate("watch_tutorial"), BMUIConfig::OfferTimerFontData());
}

void UIBundleOfferShopItem::AddPreviewButton() {
    if (IsGrey()) return;
    const bool isWagon = KindOf(m_offer.item).category == Category::cosmeticWagon;
    // Where nothing else is.
    UIPlace place{.width = 0.085 * ParentWidth, .height = 1 * OwnWidth, .align = {0.985, 0.92}, .depth = -14};
    if (isWagon) {
        place.align = {0.015, 0.97};
    } else if (m_form == OfferForm::Question) {  // below the things, between the time and how many are left
        place.width = 0.068 * ParentWidth;
        place.align = {0.5, 0.03};
    }
    auto* button = isWagon
                       ? Add<UIPreviewButton>(this, place, m_offer.content.front()->name, m_offer.ChestRank())
                       : Add<UIPreviewButton>(this, place, &m_offer);
    if (!isWagon && !IsInShop()) return;  // there is too little room
    // A tap on the words would buy it.
    auto* words = Add<Corbeline::UICButton>(button,
                                            {.width = 2.4 * ParentWidth,
                                             .height = 0.42 * ParentHeight,
                                             .align = {isWagon ? 0 : 1, 0},
                                             .offset = {isWagon ? 1.05 : -1.05, 0, ParentWidth},
                                             .depth = -2},
                                            button->d_hitAction);
    words->RemoveDrawHandler();
    words->SetMargins(0);
    AddLabel(words, {}, I18n::Translate("show_contents"),
             BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), isWagon ? Align::Left : Align::Right);
}

// --- What is in it

/// By the card's form.
static UICanvas* AddArea(UIComponent* card, OfferForm form, std::array<UIShare, 3> heights,
                         std::array<UIShare, 3> aligns) {
    const auto i = static_cast<size_t>(form);
    return Add<UICanvas>(card, {.width = 0.95 * ParentWidth,
                                .height = heights[i] * ParentHeight,
                                .align = {.y = aligns[i]},
                                .depth = -4});
}

void UIBundleOfferShopItem::AddBundle() {
    AddBundleItems(AddArea(this, m_form, {0.5, 0.74, 0.62}, {0.64, 0.7, 0.55}), m_offer, IsGrey(),
                   !IsInShop());
}

/// Up to six stand in a row, and the first of a pack stands before its rows.
void UIBundleOfferShopItem::AddThings() {
    constexpr size_t kMostInARow = 6;
    const size_t count = m_offer.content.size();
    const bool hasFirst = m_offer.item.currentSequenceIndex == 0 && count > 1;
    const size_t first =
        hasFirst ? std::min(static_cast<size_t>(std::max(m_offer.item.highlightedContent, 0)), count - 1)
                 : count;
    UICanvas* area = AddArea(this, m_form, {0.53, 0.8, 0.56}, {0.52, 0.85, 0.34});
    double left = 0;
    if (hasFirst) {
        left = 0.27;
        AddThing(Add<UICanvas>(area, {.width = 0.25 * ParentWidth, .align = {.x = 0}}), first, 0.14f);
    }
    const size_t others = count - (hasFirst ? 1 : 0);
    const size_t rows = std::max<size_t>((others + kMostInARow - 1) / kMostInARow, 1),
                 perRow = (others + rows - 1) / rows;
    auto* column = Add<UICanvas>(area, {.width = (1 - left) * ParentWidth, .align = {.x = 1}});
    UIFixedWidthHList* row = nullptr;
    size_t placed = 0;
    for (size_t i = 0; i < count; ++i) {
        if (i == first) continue;
        if (placed % perRow == 0) {
            const size_t number = placed / perRow;
            const float share =
                rows == 1 ? 0.5f : 1 - static_cast<float>(number) / static_cast<float>(rows - 1);
            row = Add<UIFixedWidthHList>(
                column,
                {.width = std::min(1.0, 0.24 * static_cast<double>(perRow)) * ParentWidth,
                 .height = 0.96 / static_cast<double>(rows) * ParentHeight,
                 .align = {.y = share}},
                static_cast<int>(perRow), "Things");
            row->SetSpacing(0.012f, ParentWidth);
        }
        AddThing(Add<UICanvas>(row, {.width = 1 * Siblings}), i, 0.2f);
        ++placed;
    }
}

void UIBundleOfferShopItem::AddThing(UIComponent* place, size_t index, float textSize) {
    const GenericItemData& item = *m_offer.content[index];
    place->SetDrawHandler(DarkPanel(0.32f));
    auto* area = Add<UICanvas>(
        place, {.width = 0.8 * OwnHeight, .height = 0.66 * ParentHeight, .align = {.y = 0.94}, .depth = -1});
    GenericItemData shown = item;
    shown.amount = m_offer.AmountOf(index);
    auto* picture = New<UIItemPicture>(area, shown);
    if (IsGrey()) picture->ShowAs(PictureLook::Grey);
    const std::string amount = AmountText(item, shown.amount);
    AddLabel(place,
             {.width = 0.94 * ParentWidth,
              .height = std::max(textSize, 0.2f) * ParentHeight,
              .align = {.y = 0.04},
              .depth = -5},
             amount.empty() ? NameOf(item) : amount,
             IsGrey() ? BMUIConfig::LightGrayscaleFontData() : BMUIConfig::ShopButtonFontData());
    if (!IsInShop()) New<UICGenericItemTooltipHandler>(place, shown, m_offer.ChestRank());
}

// --- The season pass

/// The era's name on its banner, which stands above the card's edge.
void UIBundleOfferShopItem::AddEraBanner() {
    constexpr int kEra = 4;
    auto* place = Add<UICanvas>(this, {.width = 1.1 * ParentWidth,
                                       .height = (IsInShop() ? 0.2 : 0.15) * OwnWidth,
                                       .align = {.y = 1},
                                       .offset = {0, IsInShop() ? 0.2 : 0.15, OwnHeight},
                                       .depth = -6});
    auto* banner = New<UICanvas>(place);
    BMUIConfig::AdjustShopBannerGraphicsSize(banner, kEra);
    auto* picture = New<UICSpriteFitted>(banner, SpriteS::GetFrame("current_era_logo_background"));
    if (IsGrey()) ShowAs(picture, PictureLook::Grey);
    const auto line = [&](double y, double height, const std::string& text, const FontData& font) {
        AddLabel(picture,
                 {.width = 0.68 * ParentWidth,
                  .height = height * ParentHeight,
                  .offset = {0, y, ParentHeight},
                  .depth = -2},
                 text, IsGrey() ? BMUIConfig::LightGrayscaleFontData() : font);
    };
    const double middle = BMUIConfig::ShopSeasonBannerTextsYOffset(kEra);
    line(middle - 0.02, 0.34, I18n::Translate("current_era_name"), BMUIConfig::GetEraNameFontData(kEra));
    line(middle - 0.28, 0.22, "- " + SeasonName() + " -", BMUIConfig::SeasonNumberFont());
}

void UIBundleOfferShopItem::AddSeasonPass() {
    AddEraBanner();
    auto* row = Add<UICanvas>(this, {.width = 0.62 * ParentWidth,
                                     .height = 0.27 * ParentHeight,
                                     .align = {.y = IsInShop() ? 0.6 : 0.58},
                                     .depth = -5});
    auto* badge = Add<UICSpriteFitted>(row, {.width = 0.2 * ParentWidth, .align = {.x = 0}, .depth = -10},
                                       SpriteS::GetFrame("season_badge_premium"));
    if (IsGrey()) ShowAs(badge, PictureLook::Grey);
    AddLabel(row, {.width = 0.76 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 1}},
             I18n::Translate("season_pass"),
             IsGrey() ? BMUIConfig::LightGrayscaleFontData() : BMUIConfig::ShopButtonFontData(), Align::Left);
    if (IsInShop() || !GameConfig::m_seasonConfig) return;
    AddLabel(this,
             {.width = 0.84 * ParentWidth, .height = 0.13 * ParentHeight, .align = {.y = 0.3}, .depth = -5},
             I18n::Translate("season_pass_popup_text"), BMUIConfig::GetGoldFontData(false));
    AddSeasonTimer(
        this, {.width = 0.8 * ParentWidth, .height = 0.12 * ParentHeight, .align = {.y = 0.12}, .depth = -5},
        BMUIConfig::ShopButtonFontData(), I18n::Translate("season_ends_in") + " ");
}

/// How long the player's own pass still counts.
void UIBundleOfferShopItem::AddTimeOfPass() {
    auto* plate = Add<UICanvas>(this, {.width = 0.44 * ParentWidth,
                                       .height = 0.16 * ParentHeight,
                                       .align = {.y = 0},
                                       .offset = {0, 0.1, ParentHeight},
                                       .depth = -6});
    plate->SetDrawHandler(DarkPanel());
    Add<UICSpriteFitted>(
        plate, {.width = 1.3 * OwnHeight, .height = 1.3 * ParentHeight, .align = {.x = 0}, .depth = -2},
        SpriteS::GetFrame("selected_mark"));
    const int seconds = GameConfig::m_seasonConfig ? GameConfig::m_seasonConfig->SecondsLeftToSeasonEnd() : 0;
    AddLabel(plate,
             {.width = 0.76 * ParentWidth, .height = 0.7 * ParentHeight, .align = {.x = 0.94}, .depth = -2},
             I18n::Translate("active_until") + " " +
                 TimeToStringFormatting::seconds_to_user_readable_string_one_entry_min_hour(seconds),
             BMUIConfig::ShopButtonFontData());
}

// --- A chest of looks

void UIBundleOfferShopItem::AddWagon() {
    if (m_offer.content.empty()) return;
    const GenericItemData& chest = *m_offer.content.front();
    auto* area = Add<UICanvas>(
        this, {.width = 0.34 * ParentWidth, .height = 0.8 * ParentHeight, .align = {0.04, 0.4}, .depth = -3});
    New<UIItemPicture>(area, chest);
    // Its rays end within the card.
    AddRarityGlow(Add<UICanvas>(area, {.height = 0.75 * ParentWidth}), chest.rarity);
    auto* texts = Add<UICanvas>(
        this, {.width = 0.56 * ParentWidth, .height = 0.86 * ParentHeight, .align = {0.9, 0.5}, .depth = -3});
    AddLabel(texts, {.height = 0.24 * ParentHeight, .align = {.y = 1}}, NameOf(chest),
             BMUIConfig::ShopButtonFontData(), Align::Left);
    if (const std::string description = DescriptionOf(chest); !description.empty())
        Add<UICTextbox>(texts, {.height = 0.32 * ParentHeight, .align = {.y = 0.62}}, description,
                        BMUIConfig::GetContentWhiteFontData(), Align::Left)
            ->SetMinMaxFontSize(0.2f, 0.42f, OwnHeight);
    const OwnedLooks looks = OwnedLooks::Of(Definitions::GetGacha(chest.name), *ScreenOf(*this));
    const std::string count = IntText(looks.owned) + " / " + IntText(looks.all);
    AddPreviewButton();
    if (!looks.IsComplete() || !IsInShop()) {
        AddLabel(texts, {.width = 0.36 * ParentWidth, .height = 0.17 * ParentHeight, .align = {0, 0.05}},
                 count, BMUIConfig::OfferTimerFontData(), Align::Left);
        return;
    }
    m_complete = Add<UICanvas>(this, {.width = 0.24 * ParentWidth,
                                      .height = 0.08 * ParentWidth,
                                      .align = {.x = 0.93, .y = 0},
                                      .offset = {0, 0.03, ParentWidth},
                                      .depth = -6});
    m_complete->SetDrawHandler(DarkPanel(0.55f));
    AddLabel(m_complete.Get(),
             {.width = 0.68 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.x = 0.9}, .depth = -1},
             count, BMUIConfig::ShopButtonFontData());
    Add<UICSpriteFitted>(
        m_complete.Get(),
        {.width = 1.35 * ParentHeight, .height = 1.35 * ParentHeight, .align = {-0.1, 0.5}, .depth = -2},
        SpriteS::GetFrame("selected_mark"));
    SetHitStateActionCall("");
    SetHitAction({this, &UIBundleOfferShopItem::ShowThatItIsComplete});
}

/// There is nothing left to win.
void UIBundleOfferShopItem::ShowThatItIsComplete() {
    SoundManager::PlayUISound("/UIError2");
    m_complete->ScaleTo({.from = 1.15f, .seconds = 1, .after = 0.25f, .style = TweenStyle::CubicInOut});
}

// --- Around it

/// What it would cost elsewhere, on a star that swings.
void UIBundleOfferShopItem::AddValue() {
    const double value = m_offer.item.offerValue;
    if (value < 1) return;
    auto* star = Add<UICanvas>(this, {.width = 0.17 * ParentWidth,
                                      .height = 1 * OwnWidth,
                                      .align = {1, 1},
                                      .offset = {0.012, 0.03, ParentWidth},
                                      .depth = -15});
    AddPicture<UISprite>(star, m_offer.item.offerValueStickerGfx, "shop_deal_star_background");
    const bool isFactor = m_offer.item.offerValueVisualization == "multiplier";
    AddLabel(star,
             {.width = 0.6 * ParentWidth, .height = 0.26 * ParentHeight, .align = {.y = 0.6}, .depth = -1},
             isFactor ? I18n::Number(FloatText(std::nearbyint(static_cast<float>(value) * 10) / 10)) + "x"
                      : IntText(TruncToInt32(value * 100)) + "%",
             BMUIConfig::ShopButtonFontData());
    AddLabel(star,
             {.width = 0.6 * ParentWidth, .height = 0.15 * ParentHeight, .align = {.y = 0.31}, .depth = -1},
             I18n::Translate("shop_value_text"), BMUIConfig::ShopButtonFontData());
    SwingForEver(
        star->ScaleTo({.to = 1.06f, .seconds = 1.25f, .after = 2.75f, .style = TweenStyle::CubicInOut}));
    SwingForEver(TweenS::AddTransformTween(star->m_TC, TweenedProperty::Rotation, TweenStyle::CubicInOut,
                                           Vector3(0), {0, 0, 4}, 2.5f, 1.5f, false));
}

/// Those with texts of their own have no room in the middle.
bool UIBundleOfferShopItem::IsWide() const {
    return KindOf(m_offer.item).category != Category::cosmeticWagon;
}

void UIBundleOfferShopItem::AddPrice() {
    const ShopItemAvailabilityState& state = m_offer.state;
    const bool isPass = m_offer.item.ItemCategory() == Category::seasonPass;
    if (isPass && state.isBought) return AddTimeOfPass();
    if (IsWide() && !isPass) {
        auto* glare = Add<UISprite>(this,
                                    {.width = 0.93 * ParentWidth,
                                     .height = 0.115 * ParentWidth,
                                     .align = {.y = 0},
                                     .offset = {0, 0.01, ParentWidth},
                                     .depth = -2},
                                    SpriteS::GetFrame("bundle_price_glare"));
        if (IsGrey()) ShowAs(glare, PictureLook::Grey);
    }
    auto* button = Add<UICanvas>(this, {.width = 0.32 * ParentWidth,
                                        .height = 0.095 * ParentWidth,
                                        .align = {.x = IsWide() ? 0.5 : 0.93, .y = 0},
                                        .offset = {0, 0.022, ParentWidth},
                                        .depth = -6});
    UIButtonDrawer::DrawButton(button,
                               !state.CanBeBought()  ? ButtonColorScheme::GrayScale
                               : state.canAffordItem ? ButtonColorScheme::Green
                                                     : ButtonColorScheme::Gray,
                               ButtonBevelSize::Medium, ButtonEdgeSize::Small, false);
    AddPriceTag(button, {.width = 0.92 * ParentWidth, .height = 0.86 * ParentHeight, .depth = -2}, m_offer);
}

void UIBundleOfferShopItem::AddLimits() {
    const ShopBlock* block = m_offer.block;
    if (IsWide() && block && block->endTime != DateTime()) {
        auto* row = Add<UICanvas>(this, {.width = 0.315 * ParentWidth,
                                         .height = 0.05 * ParentWidth,
                                         .align = {.x = 0.02, .y = 0},
                                         .offset = {0, 0.04, ParentWidth},
                                         .depth = -6});
        Add<UIAnimatedClock>(row, {.width = 1 * OwnHeight, .align = {.x = 0}});
        auto* time =
            Add<UICTimerText>(row, {.width = 0.83 * ParentWidth, .align = {.x = 1}},
                              Corbeline::ServerTime::SecondsLeft(block->endTime),
                              BMUIConfig::OfferTimerFontData(), I18n::Translate("ends_in_timer_text") + " ");
        time->SetTextAlign(Align::Left);
        time->SetTimerDelegates(
            {this, [end = block->endTime] { return Corbeline::ServerTime::SecondsLeft(end); }});
    }
    std::string left;
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    const Ref<PurchaseLimitDataObject>* limit =
        shop ? shop->purchases.Find(m_offer.item.identifier) : nullptr;
    if (m_offer.item.currentSequenceIndex > 0)
        left = IntText(m_offer.item.sequenceLength - m_offer.item.currentSequenceIndex) + "/" +
               IntText(m_offer.item.sequenceLength - 1);
    else if (limit && (*limit)->purchaseLimit > 1)
        left = IntText((*limit)->purchasesLeft) + "/" + IntText((*limit)->purchaseLimit);
    if (!left.empty())
        AddLabel(this,
                 {.width = 0.2 * ParentWidth,
                  .height = 0.05 * ParentWidth,
                  .align = {.x = 0.96, .y = 0},
                  .offset = {0, 0.04, ParentWidth},
                  .depth = -6},
                 left + " " + I18n::Translate("left_or_remaining_text"), BMUIConfig::OfferTimerFontData(),
                 Align::Right);
}

}  // namespace Brindlemark
