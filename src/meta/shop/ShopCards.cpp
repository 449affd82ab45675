#include "meta/shop/ShopCards.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Text.h"
#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/BmState.h"
#include "common/Economy.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Tomes.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "meta/ads/AdManager.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/ContentPreviews.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/UnitGain.h"
#include "net/IAPManager.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UISlicedAndMirroredFrame.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;
using Kind = ItemKinds;
using Category = PurchasableItemCategory;

// --- What is offered

ShopOffer ShopOffer::Of(const PurchasableItem& item, const BmState& screen) {
    ShopOffer offer{.item = item,
                    .state = ShopDataManager::GetShopItemAvailabilityState(item),
                    .rank = screen.m_playerData->rank};
    for (const GenericItemData* content : item.ItemContent()) {
        offer.content.push_back(content->DeepCopy<GenericItemData>());
        if (content->rarity.empty()) offer.content.back()->InitializeRarity();
    }
    if (const Data::ShopData* shop = ShopDataManager::CurrentShopData())
        offer.block = shop->GetShopBlockWithItem(item.identifier);
    return offer;
}

int ShopOffer::AmountOf(size_t index, bool withExtra) const {
    const GenericItemData& thing = *content.at(index);
    const int extra = index == 0 ? item.extraAmount : 0;
    if (thing.name != Kind::RESOURCE_GOLD) return thing.amount + (withExtra ? extra : 0);
    const Data::GlobalGachaConfigDataObject* chests = GameConfig::m_globalGachaConfig;
    const int leastPaidRank = chests ? chests->shopGachaMinimumMultiplierRank : 0;
    const double multiplier =
        item.GetRewardMultiplier(rank, leastPaidRank, &Economy::GetGoldMultiplierForRank);
    const int whole = TruncToInt32((thing.amount + extra) * multiplier);
    return withExtra ? whole : whole - TruncToInt32(extra * multiplier);  // what was cut off isn't free
}

bool ShopOffer::IsForAd() const {
    return ToLower(item.currency) == Kind::RESOURCE_ADS;
}

bool ShopOffer::LacksAd() const {
    return IsForAd() && Corbeline::Settings::FindAdProbability(item.identifier) &&
           !Corbeline::AdManager::AdsAvailable();
}

bool ShopOffer::IsForMoney() const {
    return ToLower(item.currency) == Kind::RESOURCE_IAP;
}

bool ShopOffer::IsOwned() const {
    return !state.hasRoomInInventory && !(content.size() == 1 && content.front()->category == Kind::RESOURCE);
}

std::string ShopOffer::Title() const {
    const std::string key = item.offerHeader.empty() ? item.identifier + "_shopBlock" : item.offerHeader;
    const std::string title = I18n::Translate(key);
    return title == key && !content.empty() ? NameOf(*content.front()) : title;
}

std::string ShopOffer::Ribbon() const {
    if (item.discountPercent > 0) return I18n::Translate("shop_bonus_off", {item.discountPercent});
    return item.sticker.empty() ? "" : I18n::Translate(item.sticker);
}

int ShopOffer::ChestRank() const {
    return item.useMinimumGachaRank
               ? std::max(rank, GameConfig::m_globalGachaConfig->shopGachaMinimumMultiplierRank)
               : rank;
}

// --- Texts

PriceLook PriceOf(const ShopOffer& offer) {
    if (offer.IsForAd() && Corbeline::Settings::FindAdProbability(offer.item.identifier))
        return {I18n::Translate("Watch ad"), BMUIConfig::ShopButtonFontData(), true};
    if (offer.IsForMoney()) {
        const Engine::StoreProduct* product = Corbeline::IAPManager::GetProductWithInAppId(offer.item.iapId);
        return {product
                    ? PriceTextUtil::GetStorePriceText(product->priceText, product->price, product->currency)
                    : I18n::Translate("iap_no_price_found_error_label"),
                product ? BMUIConfig::ShopButtonFontData() : BMUIConfig::LightGrayscaleFontData()};
    }
    const int price = offer.IsForAd() ? 0 : offer.Price();
    return {PriceTextUtil::GetPriceText(price, offer.item.currency),
            price == 0                  ? BMUIConfig::ShopButtonGreenFontData()
            : offer.state.canAffordItem ? BMUIConfig::ShopButtonFontData()
                                        : BMUIConfig::DisabledButtonFontData()};
}

std::string NameOf(const ShopBlock& block) {
    const PurchasableItem& first = block.items.front();
    if (first.ItemCategory() == Category::starterPack) return I18n::Translate("army_starter_pack_shopBlock");
    const bool isNamedByItem = block.items.size() == 1 && first.ItemCategory() != Category::directShard;
    return I18n::Translate((isNamedByItem ? first.identifier : block.identifier) + "_shopBlock");
}

std::string NameOf(const GenericItemData& item) {
    const std::string_view category = item.category;
    if (category == Kind::SKIN) {
        const UnitGroupData* owner = UnitDatabase::GetSkinOwnerGroup(item.name);
        return owner ? I18n::Translate(owner->name) : I18n::Translate(item.category);
    }
    if (category == Kind::PORTRAIT || category == Kind::BANNER_BG) return I18n::Translate(item.category);
    if (category == Kind::RANDOM_TOME) return I18n::Translate("random_power_stones");
    if (category == Kind::RANDOM_RUNE) return I18n::Translate("random_runes");
    if (category == Kind::ELIXIR) return I18n::Translate("elixir_name_" + item.name);
    const std::string name = I18n::Translate(item.name);
    if (Kind::IsCosmetic(item.category) && name == item.name) return I18n::Translate(item.category);
    const Data::TomeDataObject* tome = category == Kind::TOME ? Definitions::FindTome(item.name) : nullptr;
    if (tome) return TomeDescription::GetTranslatedTomeName(item.name, tome->family, tome->tomeLevel);
    return name;
}

std::string DescriptionOf(const GenericItemData& item) {
    const std::string key = item.name + "_item_description";
    const std::string text = I18n::Translate(key, {"\n<size=75%>"});  // what follows says more
    return text == key ? "" : text;
}

std::string AmountText(const GenericItemData& item, int amount) {
    const std::string_view category = item.category;
    if (Kind::IsCosmetic(item.category)) return "";
    const bool isChest = category == Kind::GACHA || category == Kind::DAILY_GACHA;
    if (isChest) return amount > 1 ? "x" + IntText(amount) : "";
    static constexpr Kind::Word kGrowing[] = {Kind::UNIT, Kind::UNIT_FRAGMENT, Kind::TOME, Kind::ARTIFACT};
    return (std::ranges::count(kGrowing, category) > 0 ? "+" : "") + IntText(amount);
}

std::string AmountOrKindText(const GenericItemData& item, int amount) {
    const bool isNamedLook = item.category == Kind::SKIN || item.category == Kind::BRINDLEMARK;
    return isNamedLook ? I18n::Translate(item.category) : AmountText(item, amount);
}

double AddItemTexts(UIComponent* place, const GenericItemData& item, const std::string& amount, bool isGrey,
                    int extra) {
    struct Line {
        std::string text;
        FontData font;
        double height;  ///< in widths of the place
        bool isLong = false, isBand = false;
    };
    std::vector<Line> lines;
    const bool hasRarity = Kind::IsCosmetic(item.category)
                               ? item.category != Kind::BANNER_BG
                               : item.category == Kind::TOME || item.category == Kind::ARTIFACT;
    const bool isResource = item.category == Kind::RESOURCE;
    if (hasRarity)
        lines.push_back({RarityInWords(item.category, item.rarity),
                         BMUIConfig::GetShopRarityFontData(item.rarity), 0.105});
    if (item.category == Kind::GACHA && Kind::IsPowerstonePack(Definitions::GetGacha(item.name)))
        lines.push_back({I18n::Translate("season_number", {GameManager::GetCurrentSeasonNumber()}),
                         BMUIConfig::ShopButtonFontData(), 0.13});
    if (!isResource) lines.push_back({NameOf(item), BMUIConfig::ShopButtonFontData(), 0.2, true});
    if (!amount.empty()) lines.push_back({amount, BMUIConfig::ShopButtonFontData(), isResource ? 0.2 : 0.14});
    if (extra > 0)
        lines.push_back({I18n::Translate("shop_extra_free", {extra}), BMUIConfig::ExtraAmountLabelFontData(),
                         0.18, false, true});

    auto* list = Add<UIVerticalList>(place, {.width = 1 * ParentWidth, .depth = -4}, "textsVList");
    double height = 0;
    for (const Line& line : lines) {
        height += line.height;
        const FontData font = isGrey ? BMUIConfig::LightGrayscaleFontData() : line.font;
        auto* row = Add<UICanvas>(list, {.width = 0.94 * ParentWidth, .height = line.height * ParentWidth});
        if (line.isBand && !isGrey) {
            auto* band =
                Add<UICanvas>(row, {.width = 1.18 * ParentWidth, .depth = -0.5f});  // across the card
            New<UISlicedAndMirroredFrame>(band, SpriteS::GetFrame("shop_bonus_background"), 0.7f);
            Add<UICTextFitted>(band, {.width = 0.9 * ParentWidth, .height = 0.74 * ParentHeight, .depth = -1},
                               line.text, font);
            continue;
        }
        if (!line.isLong) {
            New<UICTextFitted>(row, line.text, font);
            continue;
        }
        auto* name = New<UICTextbox>(row, line.text, font, Align::Center);
        name->SetMinMaxFontSize(0.2f, 0.66f, OwnHeight);
        name->UseDotsOnOverflow();
    }
    return height;
}

// --- Parts of cards

UIItemPicture* AddItemPicture(UIComponent* card, const ShopOffer& offer, double height, double align,
                              size_t index) {
    const GenericItemData& item = *offer.content[index];
    const bool isUnit = item.category == Kind::UNIT_FRAGMENT || item.category == Kind::UNIT;
    // These are higher than wide, or reach beyond their place.
    const bool isHigh = isUnit || item.category == Kind::PORTRAIT || item.category == Kind::SKIN ||
                        item.category == Kind::ARTIFACT;
    const double width = isHigh ? 0.5 : 0.7;
    auto* area = Add<UICanvas>(
        card,
        {.width = width * ParentWidth, .height = height * ParentHeight, .align = {.y = align}, .depth = -2});
    GenericItemData shown = item;
    shown.amount = offer.AmountOf(index);
    ItemLook look = LookOf(shown);
    // For those that large cards show, too, the catalogue names what lies behind them.
    if (!offer.item.backgroundGfx.empty() && offer.item.ItemCategory() != Category::directShard)
        look = {.name = offer.item.backgroundGfx, .offset = {0, -0.05f}};
    return New<UIItemPicture>(area, look);
}

void AddRarityGlow(UIComponent* picture, const std::string& rarity) {
    auto* glow =
        Add<UICSpriteFitted>(picture, {.width = 1.4 * ParentHeight, .height = 1.4 * ParentHeight, .depth = 1},
                             SpriteS::GetFrame("quest_reward_glow"));
    glow->SetFilter(BMUIConfig::GetRarityColor(rarity));
    SpinForEver(glow, 30, 360 * SharedRandom().Value());
}

void AddArtifactBadge(UIItemPicture& picture, const std::string& artifact) {
    const Ref<BmState> screen = ScreenOf(picture);
    const auto* own = screen ? screen->m_inventory->m_playerArtifactDictionary.Find(artifact) : nullptr;
    auto* badge = Add<UIArtifactTierAndLevelBadge>(picture.m_sprites.front().Get(),
                                                   {.width = 1 * OwnHeight,
                                                    .height = 0.3 * ParentHeight,
                                                    .align = {.y = 1},
                                                    .offset = {0.4, 0.02, ParentHeight},
                                                    .depth = -5},
                                                   own ? (*own)->tier : 0, own ? (*own)->level : 0);
    picture.m_sprites.emplace_back(badge);
}

void AddGain(UIItemPicture* picture, const GenericItemData& item, bool isGrey) {
    if (item.category == Kind::RESOURCE) return;
    UIComponent* place = picture->m_parent;
    if (item.category == Kind::UNIT_FRAGMENT || item.category == Kind::UNIT) {
        New<UIUnitGain>(place, GainOf(*ScreenOf(*place)->m_inventory, item), UnitGainPlaces{},
                        isGrey ? UIUnitGain::Offer::Closed : UIUnitGain::Offer::Open);
        return;
    }
    if (item.category == Kind::ARTIFACT) AddArtifactBadge(*picture, item.name);
    // Its rays end within the card.
    if (!isGrey)
        AddRarityGlow(
            Add<UICanvas>(place, {.height = 0.94 * ParentHeight, .offset = {0, -0.1, ParentHeight}}),
            item.rarity);
}

UICanvas* AddPriceTag(UIComponent* parent, const UIPlace& place, const ShopOffer& offer) {
    auto* tag = Add<UICanvas>(parent, place);
    const ShopItemAvailabilityState& state = offer.state;
    const bool isOwned = offer.IsOwned();
    if (state.isBought || isOwned) {
        if (isOwned)
            Add<UIMirroredSprite>(tag,
                                  {.width = 1.06 * ParentWidth, .height = 0.95 * ParentHeight, .depth = 1},
                                  SpriteS::GetFrame("shop_item_eternite_owned_banner"));
        Add<UICSpriteFitted>(tag, {.width = 0.2 * ParentWidth, .align = {.x = 0.04}},
                             SpriteS::GetFrame("selected_mark"));
        Add<UICTextFitted>(tag,
                           {.width = 0.7 * ParentWidth, .height = 0.62 * ParentHeight, .align = {.x = 0.9}},
                           I18n::Translate(isOwned ? "shop_owned" : "purchased_text"),
                           BMUIConfig::ShopButtonGreenFontData());
        return tag;
    }
    const int firstRank =
        std::max(offer.item.unlocksAtRank, offer.item.ItemCategory() == Category::seasonPass ? 1 : 0);
    if (offer.rank < firstRank) {
        Add<UICTextFitted>(tag, {.width = 0.9 * ParentWidth, .height = 0.6 * ParentHeight},
                           I18n::Translate("shop_from_rank", {firstRank}),
                           BMUIConfig::LightGrayscaleFontData());
        return tag;
    }
    const PriceLook price = PriceOf(offer);
    if (price.hasAdIcon)
        Add<UICSpriteFitted>(tag, {.width = 0.22 * ParentWidth, .align = {.x = 0.95}},
                             SpriteS::GetFrame("ad_icon"));
    Add<UICTextFitted>(tag,
                       {.width = (price.hasAdIcon ? 0.66 : 0.9) * ParentWidth,
                        .height = 0.8 * ParentHeight,
                        .align = {.x = price.hasAdIcon ? 0.1 : 0.5}},
                       price.text, price.font);
    return tag;
}

void AddRibbon(UIComponent* card, const std::string& text, const char* picture) {
    if (text.empty()) return;
    auto* ribbon = Add<UIMirroredSprite>(card,
                                         {.width = 0.94 * ParentWidth,
                                          .height = 0.17 * ParentWidth,
                                          .align = {.y = 0},
                                          .offset = {0, -0.72, OwnHeight},
                                          .depth = -12,
                                          .ignoreParentMargins = true},
                                         SpriteS::GetFrame(picture));
    Add<UICTextFitted>(ribbon, {.width = 0.76 * ParentWidth, .height = 0.66 * ParentHeight, .depth = -1},
                       text, BMUIConfig::BonusLabelFontData());
}

// --- Cards

void UIShopItemBase::Construct(UIComponent* parent, const ShopOffer& offer) {
    UICButton::Construct(parent, SELECTED_ITEM, nullptr, offer.item.identifier);
    RemoveDrawHandler();
    SetMargins(0);
    m_offer = offer;
    EntityManager::AddTagForEntity(m_entity, offer.item.identifier);
}

/// The card has its size from the list, and keeps it.
void UIShopItemBase::Fill() {
    AddContent();
    Draw();
    for (size_t i = 0; i < m_childs.size(); ++i)
        m_childs[i]->Update();
}

void UIShopItemBase::MarkAsNew() {
    if (IsGrey()) return;  // collected in the meantime
    Add<UICNotificationSingle>(this, {.offset = {0.4, 0.4, OwnHeight}, .depth = -16}, ShopNotification, 0)
        ->Blink(0.3f, 1);
}

bool UIShopItemBase::IsGrey() const {
    const bool hasPass = m_offer.state.isBought && m_offer.item.ItemCategory() == Category::seasonPass;
    return !hasPass && (!m_offer.state.CanBeBought() || m_offer.LacksAd());
}

void UIShopItemBase::DrawAs(const PlateLook& look, float footer) {
    SetDrawHandler(DrawPlate(IsGrey() ? PlateLook::Grey : look, footer));
}

void UISingleShopItem::Construct(UIComponent* parent, const ShopOffer& offer) {
    UIShopItemBase::Construct(parent, offer);
    if (offer.state.isBought && offer.item.ItemCategory() == Category::directShard) SetTouchableOff();
}

bool UISingleShopItem::IsGrey() const {
    return UIShopItemBase::IsGrey() && !(m_offer.IsOwned() && !m_offer.state.isBought);
}

bool UISingleShopItem::IsAllGrey() const {
    return m_offer.IsWaiting() ||
           (m_offer.state.isBought && m_offer.item.ItemCategory() == Category::directShard);
}

void UISingleShopItem::AddContent() {
    const ShopOffer& offer = m_offer;
    if (offer.content.empty()) return;
    const GenericItemData& content = *offer.content.front();
    DrawAs(PlateLook::Of(content), 0.215f);
    for (size_t i = 0; i < offer.content.size(); ++i)
        AddFace(i);
    if (offer.IsWaiting()) return AddCountdown();
    AddStep();
    AddPriceTag(
        this, {.width = 0.9 * ParentWidth, .height = 0.17 * ParentHeight, .align = {.y = 0.045}, .depth = -4},
        offer);
    if (offer.state.CanBeBought())
        AddRibbon(this, offer.Ribbon(),
                  offer.item.ItemCategory() == Category::resource ? "shop_deal_bundle_background"
                                                                  : "shop_deal_background");
    if (content.category == Kind::BRINDLEMARK && offer.state.hasRoomInInventory &&
        UIFieldPreviewButton::IsFieldInView())
        Add<UIFieldPreviewButton>(
            this, {.width = 0.24 * ParentWidth, .height = 1 * OwnWidth, .align = {0.96, 0.97}, .depth = -9},
            content.name);
}

void UISingleShopItem::AddFace(size_t index) {
    const GenericItemData& content = *m_offer.content[index];
    UIComponent* face = this;
    if (m_offer.content.size() > 1)
        face = m_faces.emplace_back(Add<UICanvas>(this, {.width = 1 * ParentWidth, .depth = -1})).Get();
    UIItemPicture* picture = AddPicture(face, index);
    if (m_offer.IsWaiting()) return;
    auto* texts = Add<UICanvas>(
        face,
        {.width = 0.92 * ParentWidth, .height = 0.26 * ParentHeight, .align = {.y = 0.34}, .depth = -4});
    const double height =
        AddItemTexts(texts, content, AmountOrKindText(content, m_offer.AmountOf(index, false)), IsAllGrey(),
                     m_offer.ExtraOf(index));
    constexpr double kTwoLines = 0.34;
    UIComponent* place = picture->m_parent;
    if (content.category == Kind::PORTRAIT || content.category == Kind::BANNER_BG) {
        place->Place({.offset = {0, -0.07, ParentWidth}});  // they hang higher than other things
    } else if (height > kTwoLines) {
        place->Place({.offset = {0, 0.5 * (height - kTwoLines), ParentWidth}});
        if (content.category == Kind::SKIN || content.category == Kind::ARTIFACT)
            place->Place({.width = 0.44 * ParentWidth});  // else they would reach beyond the card
    }
}

UIItemPicture* UISingleShopItem::AddPicture(UIComponent* face, size_t index) {
    UIItemPicture* picture = AddItemPicture(face, m_offer, 0.42, 0.93, index);
    if (!m_offer.IsWaiting()) AddGain(picture, *m_offer.content[index], IsGrey());
    if (IsAllGrey()) picture->ShowAs(PictureLook::Grey);
    return picture;
}

/// Where the player is in a row of offers.
void UISingleShopItem::AddStep() {
    const int step = m_offer.item.currentSequenceIndex + 1, steps = m_offer.item.sequenceLength;
    if (steps <= 1 || step > steps || IsGrey()) return;
    Add<UICTextFitted>(
        this, {.width = 0.2 * ParentWidth, .height = 0.1 * ParentWidth, .align = {0.06, 0.97}, .depth = -6},
        IntText(step) + "/" + IntText(steps), BMUIConfig::OfferTimerFontData());
}

/// Its things turn like cards, one after the other.
void UISingleShopItem::Step() {
    UIShopItemBase::Step();
    const size_t count = m_faces.size();
    if (count < 2 || IsRetired()) return;
    constexpr float kTurn = 0.35f, kHold = 3.5f, kPhase = kTurn + kHold + kTurn, kFirst = 1.25f;
    constexpr float kQuarter = std::numbers::pi_v<float> / 2;
    m_age += Main::m_gameDeltaTime;
    for (size_t i = 0; i < count; ++i) {
        const auto time =
            static_cast<float>(std::fmod(m_age + static_cast<float>(i + count - 1) * kPhase - kTurn - kFirst,
                                         static_cast<float>(count) * kPhase));
        const float width = time <= kTurn           ? std::sin(time / kTurn * kQuarter)
                            : time <= kTurn + kHold ? 1
                            : time <= kPhase        ? std::cos((time - kTurn - kHold) / kTurn * kQuarter)
                                                    : 0;
        if (m_faces[i]) TransformS::SetScale(m_faces[i]->m_TC, {width, 1, 1});
    }
}

/// Until it can be had again.
void UISingleShopItem::AddCountdown() {
    Add<UICTextFitted>(
        this, {.width = 0.8 * ParentWidth, .height = 0.1 * ParentHeight, .align = {.y = 0.42}, .depth = -4},
        I18n::Translate("Collected"), BMUIConfig::ShopButtonGreenFontData());
    auto* left = Add<UICTimerText>(
        this, {.width = 0.86 * ParentWidth, .height = 0.2 * ParentHeight, .align = {.y = 0.1}, .depth = -4},
        m_offer.item.TimeLeftInSeconds(), BMUIConfig::LightGrayscaleFontData(),
        I18n::Translate("Next in") + ":\n");
    left->SetTimerDelegates({this, [this] { return m_offer.item.TimeLeftInSeconds(); }});
}

}  // namespace Brindlemark
