#include "meta/shop/BundleItems.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "battle/units/UnitDatabase.h"
#include "common/BmState.h"
#include "content/I18n.h"
#include "data/Cosmetics.h"
#include "data/ItemKinds.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/UnitGain.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;
using Kind = ItemKinds;

/// From when a thing drops.
static constexpr float kUntilLight = 0.4f;
/// Things of a long row overlap, but all of their texts are seen.
static constexpr double kTextDepth = -24;

bool IsExclusive(const GenericItemData& item) {
    if (item.category == Kind::SKIN) {
        const Data::SkinDataObject* skin = UnitDatabase::GetSkin(item.name);
        return skin && skin->notInGacha;
    }
    const Data::PortraitDataObject* portrait =
        item.category == Kind::PORTRAIT ? UnitDatabase::GetPortrait(item.name) : nullptr;
    return portrait && portrait->notInGacha;
}

// --- The thing

void UIBundleItem::Construct(UIComponent* slot, const ShopOffer& offer, size_t index, bool isGrey,
                             bool isAlive) {
    constexpr float kBetween = 0.065f;
    UICanvas::Construct(slot);
    m_isAlive = isAlive && !isGrey;
    m_delay = kBetween * static_cast<float>(index);
    m_body = New<UICanvas>(this);
    const Ref<GenericItemData> item = offer.content[index]->DeepCopy<GenericItemData>();
    item->amount = offer.AmountOf(index);
    const double size = item->category == Kind::PORTRAIT ? 0.72 : 1;  // their hats would cover the title
    auto* area = Add<UICanvas>(
        m_body.Get(),
        {.width = size * ParentWidth, .height = size * ParentHeight, .align = {.y = 0}, .depth = -1});
    m_picture = New<UIItemPicture>(area, *item);
    if (item->category == Kind::ARTIFACT) AddArtifactBadge(*m_picture, item->name);
    if (isGrey) m_picture->ShowAs(PictureLook::Grey);
    constexpr size_t kFew = 4;
    const std::optional<int> gold = offer.block ? offer.block->GoldForOwned(item->name) : std::nullopt;
    if (gold && !isGrey && ScreenOf(*this)->m_inventory->HasCosmetic(item->category, item->name))
        AddOwned(*item, *gold);
    else
        AddTexts(*item, isGrey, offer.content.size() > kFew, offer.isPaid);
    if (m_isAlive) New<UICGenericItemTooltipHandler>(this, *item, offer.ChestRank());
}

void UIBundleItem::AddTexts(const GenericItemData& item, bool isGrey, bool isTight, bool isPaid) {
    PlayerInventoryData& inventory = *ScreenOf(*this)->m_inventory;
    const FontData font = isGrey ? BMUIConfig::LightGrayscaleFontData() : BMUIConfig::ShopButtonFontData();
    const bool isUnit = item.category == Kind::UNIT || item.category == Kind::UNIT_FRAGMENT;
    // There is room for how rare it is, its name and its kind.
    const bool isTold = !isTight && !isUnit && item.category != Kind::RESOURCE;
    const std::string amount = isTold ? "" : AmountText(item, item.amount);
    const bool isNamed = !isTold && (amount.empty() || (isUnit && GainOf(inventory, item).isNew));
    if (isTold) AddWhatItIs(item, isGrey);
    if (isUnit) AddUnitGain(item, isGrey, isPaid);
    if (item.category == Kind::ARTIFACT && inventory.IsArtifactNew(item.name))
        Add<UINewLabel>(
            m_body.Get(),
            {.width = 0.95 * ParentWidth, .height = 0.2 * ParentWidth, .align = {0, 1}, .depth = -8});
    if (!amount.empty())
        Add<UICTextFitted>(m_body.Get(),
                           {.width = 1.1 * ParentWidth,
                            .height = 0.2 * ParentWidth,
                            .align = {.y = 0},
                            .offset = {0, -0.06, ParentWidth},
                            .depth = kTextDepth},
                           amount, font);
    if (isNamed) {
        auto* name = Add<UICTextbox>(m_body.Get(),
                                     {.width = (isTight ? 0.76 : 1.25) * ParentWidth,
                                      .height = (isTight ? 0.42 : 0.28) * ParentWidth,
                                      .align = {.y = 0},
                                      .offset = {0, amount.empty() ? -0.3 : 0.12, ParentWidth},
                                      .depth = kTextDepth},
                                     NameOf(item), font, Align::Center);
        name->SetMinMaxFontSize(0.1f, isTight ? 0.42f : 0.6f, OwnHeight);  // one word as large as two
    }
    if (IsExclusive(item)) AddExclusiveLabel(isGrey);
}

void UIBundleItem::AddWhatItIs(const GenericItemData& item, bool isGrey) {
    constexpr double kWidth = 1.2, kBelow = 0.2, kHighest = 0.3;
    auto* texts = Add<UICanvas>(m_body.Get(), {.width = kWidth * ParentWidth,
                                               .align = {.y = 0},
                                               .offset = {0, -kBelow, ParentWidth},
                                               .depth = kTextDepth});
    const double height = kWidth * AddItemTexts(texts, item, AmountOrKindText(item, item.amount), isGrey);
    texts->Place({.height = height * ParentWidth});
    // The thing stands above them, as far as the card's title allows.
    const double rise = std::clamp(height - kBelow - LookOf(item).offset.y, 0.0, kHighest);
    m_picture->m_parent->Place({.offset = {0, rise, ParentWidth}});
}

void UIBundleItem::AddUnitGain(const GenericItemData& item, bool isGrey, bool isPaid) {
    New<UIUnitGain>(
        Add<UICanvas>(m_body.Get(), {.depth = -6}), GainOf(*ScreenOf(*this)->m_inventory, item),
        UnitGainPlaces{
            .level = {.width = 0.33 * ParentWidth, .height = 1 * OwnWidth, .align = {1.04, 0.9}},
            .bar = {.width = 0.64 * ParentWidth,
                    .height = 0.125 * ParentWidth,
                    .align = {.y = 0},
                    .offset = {0.04, 0.14, ParentWidth}},
            .newLabel = {.width = 0.95 * ParentWidth, .height = 0.2 * ParentWidth, .align = {0, 1}}},
        isGrey   ? UIUnitGain::Offer::Closed
        : isPaid ? UIUnitGain::Offer::Taken
                 : UIUnitGain::Offer::Open);
}

void UIBundleItem::AddExclusiveLabel(bool isGrey) {
    auto* label = Add<UICTextFitted>(
        m_body.Get(),
        {.width = 1 * ParentWidth,
         .height = 0.18 * ParentWidth,
         .align = {.y = 1},
         .offset = {0, 0.12, ParentWidth},
         .depth = -9},
        I18n::Translate("shop_exclusive_text"),
        isGrey ? BMUIConfig::LightGrayscaleFontData() : BMUIConfig::GetRewardNewTextFontData());
    if (m_isAlive)
        label->ScaleTo({.to = 1,
                        .from = 0,
                        .seconds = 0.5f,
                        .after = m_delay + kUntilLight,
                        .style = TweenStyle::CubicOut});
}

/// What is paid back stands where others say how rare they are.
void UIBundleItem::AddOwned(const GenericItemData& item, int gold) {
    constexpr double kHeight = 0.56, kBelow = 0.27, kLine = 0.3;
    auto* plate = Add<UICanvas>(m_body.Get(), {.width = 1.2 * ParentWidth,
                                               .height = kHeight * ParentWidth,
                                               .align = {.y = 0},
                                               .offset = {0, -kBelow, ParentWidth},
                                               .depth = kTextDepth});
    plate->SetDrawHandler(DarkPanel(0.75f));
    const auto add = [plate](double y, const std::string& text, const FontData& font) {
        Add<UICTextFitted>(
            plate,
            {.width = 0.9 * ParentWidth, .height = kLine * ParentHeight, .align = {.y = y}, .depth = -1},
            text, font);
    };
    add(0.93, NameOf(item), BMUIConfig::ShopButtonFontData());
    add(0.5, I18n::Translate("shop_owned"), BMUIConfig::ShopButtonGreenFontData());
    add(0.07, "+" + PriceTextUtil::GetPriceText(gold, Kind::RESOURCE_GOLD),
        BMUIConfig::GetGoldFontData(false));
    m_picture->m_parent->Place({.offset = {0, kHeight - kBelow - LookOf(item).offset.y, ParentWidth}});
}

// --- Its life

void UIBundleItem::Layout() {
    UICanvas::Layout();
    m_rest = m_body->m_TC->transform->LocalPosition();
    if (m_isAlive) Move(m_age - m_delay);
}

void UIBundleItem::Step() {
    UICanvas::Step();
    if (!m_isAlive || IsRetired()) return;
    m_age += Main::m_dt;
    Move(m_age - m_delay);
    if (m_age - m_delay > kUntilLight && !std::exchange(m_isLit, true)) LightUp();
}

/// It falls, is squashed where it lands, and from then on breathes slowly and wobbles on its place.
void UIBundleItem::Move(double age) {
    constexpr float kFall = 0.125f, kHeight = 0.225f, kSquash = 0.2f, kFirstWobble = 3, kInterval = 5,
                    kWobble = 0.2f, kFirstBreath = 2, kBreath = 12, kGrowth = 0.05f;
    const float width = m_actualWidth;
    const auto time = static_cast<float>(age);
    const auto arc = [](double share) {
        return static_cast<float>(std::sin(std::numbers::pi * std::clamp(share, 0.0, 1.0)));
    };
    Vector3 scale(time < 0 ? 0 : 1);
    float y = 0;
    if (time >= 0 && time < kFall) {
        y = kHeight * width * (1 - std::pow(time / kFall, 3.0f));
    } else if (time >= kFall && time < kFall + kSquash) {
        const float squashed = 0.1f * arc((time - kFall) / kSquash);
        scale = {1 + squashed, 1 / (1 + squashed), 1};
        y = -0.5f * squashed * width;
    } else if (time >= kFirstWobble) {
        const float squashed = 0.075f * arc(std::fmod(age - kFirstWobble, kInterval) / kWobble);
        scale = {1 + squashed, 1 - squashed, 1};
        y = -0.5f * squashed * m_actualHeight;
    }
    if (time > kFirstBreath)
        scale = scale * (1 + kGrowth * arc(std::fmod(age - kFirstBreath, kBreath) / kBreath));
    TransformS::SetScale(m_body->m_TC, scale);
    TransformS::SetPosition(m_body->m_TC, m_rest + Vector3(0, y, 0));
}

void UIBundleItem::LightUp() {
    static const ColorAdjustment kLit{
        .tintColor = "ffffe6", .tintAmount = 0.75f, .saturation = 0.25f, .brightness = 0.1f, .contrast = 1};
    float seconds = 0.25f;
    for (const Handle<UISpriteBase>& sprite : m_picture->m_sprites) {
        if (!sprite) continue;
        auto* light = New<UICPulsatingColorEffect>(this, sprite.Get());
        light->SetupEffect(seconds, {}, kLit, 0, 1, 1);
        light->StartEffect();
        seconds += 0.175f;
    }
}

// --- The row

namespace {

/// For so many things and more: how large they are, how close, and how high they stand in turn.
struct RowLook {
    size_t count;
    float width, spacing;
    std::array<float, 5> heights;
    size_t period;
    std::array<float, 2> shifts{};  ///< to the right, in widths of the thing
};
constexpr RowLook kRowLooks[] = {
    {18, 0.09f, -0.04f, {0.2f, 0, -0.2f}, 3},
    {17, 0.09f, -0.038f, {0.2f, 0, -0.2f}, 3},
    {16, 0.09f, -0.033f, {0.2f, 0, -0.2f}, 3},
    {13, 0.09f, -0.03f, {0.2f, 0, -0.2f}, 3},
    {12, 0.1f, -0.03f, {0.2f, 0, -0.2f}, 3},
    {11, 0.11f, -0.03f, {0.2f, 0, -0.2f}, 3},
    {10, 0.12f, -0.03f, {0.2f, 0, -0.2f}, 3},
    {9, 0.13f, -0.03f, {0.15f, -0.08f}, 2},
    {8, 0.14f, -0.03f, {0.15f, -0.08f}, 2},
    {7, 0.16f, -0.042f, {0.15f, -0.08f}, 2},
    {6, 0.18f, -0.033f, {0.15f, -0.08f}, 2},
    {5, 0.2f, -0.015f, {-0.02f, 0.13f, -0.05f, 0.13f, -0.02f}, 5},
    {4, 0.22f, 0, {0.12f, -0.04f}, 2},
    {3, 0.25f, 0.05f, {0.02f}, 1},
    {2, 0.26f, 0.18f, {0.03f}, 1},
    {0, 0.26f, 0, {0.04f}, 1},
};
/// Two things that stand one before the other, which is tried out on some players.
constexpr RowLook kTriedOut{2, 0.2f, 0, {0.2f, -0.12f}, 2, {1.5f, 0.53f}};

}  // namespace

void AddBundleItems(UIComponent* place, const ShopOffer& offer, bool isGrey, bool isAlive) {
    const size_t count = offer.content.size();
    const bool isTriedOut = count == 2 && offer.item.identifier.find("ab_test") != std::string::npos;
    const RowLook& look =
        isTriedOut
            ? kTriedOut
            : *std::ranges::find_if(kRowLooks, [count](const RowLook& row) { return count >= row.count; });
    auto* row = Add<UIHorizontalList>(place, {.height = 1 * ParentHeight, .depth = -3}, "Things");
    row->SetSpacing(look.spacing, ParentWidth);
    for (size_t i = 0; i < count; ++i) {
        const float height = look.heights[i % look.period];
        const float shift = isTriedOut ? look.shifts[i] : 0;
        auto* slot = Add<UICanvas>(row, {.width = look.width * ParentWidth,
                                         .height = 1 * OwnWidth,
                                         .margins = {shift, -shift, 0, 0, OwnHeight},
                                         .offset = {0, height, ParentHeight},
                                         .depth = 50 * height - 12});
        New<UIBundleItem>(slot, offer, i, isGrey, isAlive);
    }
}

}  // namespace Brindlemark
