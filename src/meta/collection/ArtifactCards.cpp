/*
 * Draws artifacts as cards: a picture, a badge for tier and level, a bar towards the next step,
 * and the draggable frame that joins them. The frame gives DraggableCell a function that makes the
 * picture, then adds the background and, for owned items, the other parts. Changes in the item
 * reach the card through RefreshStatus, which compares it with what was last shown and rebuilds
 * the bar when something differs. The rising animations first call StopTweens to restore the
 * resting pose, then block dragging until the picture is back at full size.
 */
#include "meta/collection/ArtifactCards.h"

#include <cmath>

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/PictureValues.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/ItemPicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UICRadialProgresser.h"
#include "ui/widgets/UIIcons.h"
#include "ui/widgets/UIRig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted, Corbeline::UICBundledFittedTexture;
using enum RelativeTo;
using Artifacts::ArtifactLevelUpStatus;

static FontData White() {
    return BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
}

// Moves the picture along a fixed zigzag that starts and ends at zero, so it comes to rest in
// place. The tween runs a number from 0 to 7 over the eight points: 2.25 lies a quarter of the way
// from point 2 to point 3, at (-0.325, 0.05). Offsets are scaled by the strength and the picture's
// actual height, so before layout, with height 0, nothing moves. Without a picture the answer is
// null.
TweenC* Shake(UIComponent* picture, float strength, float seconds, float delay) {
    static constexpr Vector2 kPath[] = {{0, 0},        {0.7f, 0.4f},   {-0.6f, 0.1f},  {0.5f, -0.1f},
                                        {-0.4f, 0.2f}, {0.3f, -0.15f}, {-0.1f, 0.05f}, {0, 0}};
    if (!picture) return nullptr;
    // A handle, because the picture may be destroyed while the tween still runs; the callback
    // tests it on each step.
    const Handle<UIComponent> held = picture;
    // Only the depth is kept, so the shake is around the parent's zero point and doesn't change
    // what lies in front.
    const Vector3 rest(0, 0, picture->m_TC->transform->LocalPosition().z);
    const float size = strength * picture->GetActualHeight();
    constexpr float kEnd = std::size(kPath) - 1;
    TweenC* tween = TweenS::AddFloatTween(
        picture->m_entity, TweenStyle::QuadOut, 0, kEnd, seconds, delay,
        {picture, [held, rest, size](float way) {
             // Staying just below the end keeps from + 1 inside the path. At 7 this gives segment
             // 6, and the mix, which uses the unclamped value, gets 7 - 6 = 1 and lands exactly on
             // the last point.
             const auto from = static_cast<size_t>(std::clamp(way, 0.0f, kEnd - 0.001f));
             const Vector2 at = glm::mix(kPath[from], kPath[from + 1], way - static_cast<float>(from));
             if (held) TransformS::SetPosition(held->m_TC, rest + Vector3(size * at, 0));
         }});
    // The tween goes away by itself when done, so whoever keeps it needs a handle rather than a
    // bare pointer.
    tween->removeComponentAtFinish = true;
    return tween;
}

UIRig* AddArtifactLight(UIComponent* parent, const UIPlace& place, std::string_view rarity) {
    // The animation's name ends in the medal name of the rarity, so the rig needs one animation
    // for each medal that is used.
    return Add<UIRig>(parent, place, "ArtifactMenuEffectRig_Template", "",
                      "Artifact_Idle_" + std::string(ItemKinds::GetRarityNameForRarityMedal(rarity)), true,
                      0.0f);
}

// --- The picture

void UIArtifactInventoryItemIcon::Construct(UIComponent* parent, const std::string& artifactId) {
    UICanvas::Construct(parent);
    const Artifacts::ArtifactItemMetaData* kind = UnitDatabase::GetArtifactItemMetaData(artifactId);
    // An unknown artifact leaves an empty canvas without an icon, which ShowAsSilhouette tests
    // for.
    if (!kind) return;
    // The offset is counted in parent widths, so each artifact's placement scales with the card.
    const Vector2 offset = Data::UiOffset(kind->values);
    auto* box = Add<UICanvas>(this, {.width = 0.9 * ParentWidth, .height = 0.9 * ParentWidth});
    m_icon = Add<UICBundledFittedTexture>(box,
                                          {.width = Data::UiWidthMpl(kind->values) * ParentWidth,
                                           .height = 2 * ParentWidth,
                                           .align = {.y = 0},
                                           .offset = {offset.x, offset.y, ParentWidth}},
                                          artifactId + "Icon");
}

void UIArtifactInventoryItemIcon::ShowAsSilhouette(std::string_view rarity) {
    // Anything that is neither gold nor silver, an empty rarity included, gets the third tone.
    const UIColor metal = rarity == ItemKinds::GOLD     ? "#f3b840"
                          : rarity == ItemKinds::SILVER ? "#bfd0d8"
                                                        : "#c67b46";
    if (m_icon) Apply(m_icon, {metal, 0.7f, -1, -0.25f, -0.6f});
}

// --- Tier and level

/// Two digits need more room.
static UICTextFitted* AddTierNumber(UIComponent* badge, int tier, const FontData& font) {
    auto* number =
        Add<UICTextFitted>(badge, {.width = 0.8 * ParentHeight, .height = 0.723 * ParentHeight, .depth = -2},
                           IntText(tier), font);
    number->SetMinMaxFontSize(0, tier > 9 ? 0.8f : 1.0f, OwnHeight);
    return number;
}

void UIArtifactTierAndLevelBadge::Construct(UIComponent* parent, int tier, int level) {
    UICSpriteFitted::Construct(parent, SpriteS::GetFrame(FrameOf(tier)));
    // Stored before RefreshTexts runs at the end, so that call finds the tier unchanged and
    // doesn't set the frame a second time.
    m_tier = tier;
    const auto addRing = [this](UIColor color, float depth) {
        auto* ring = Add<UICRadialProgressBar>(
            this, {.width = 1.25 * ParentHeight, .height = 1.25 * ParentHeight, .depth = depth}, color);
        ring->SetOuterCircle(0.462f);
        return ring;
    };
    // A full black ring behind the coloured one, as the track that the progress fills.
    addRing(kBlack, 2)->SetProgressValue(1);
    m_ring = addRing("#31ffdf", 1);
    // Without its own background the coloured ring lets the black track show where it isn't
    // filled.
    m_ring->SetBgAlphaMultiplier(0);
    m_tierText = AddTierNumber(this, tier, White());
    m_levelText = Add<UICTextFitted>(this,
                                     {.width = 2.2 * ParentHeight,
                                      .height = 0.6 * ParentHeight,
                                      .align = {.y = 0},
                                      .offset = {0, -0.77, OwnHeight},
                                      .depth = -2},
                                     "", White());
    // The level text is made empty and the ring without a value; this call fills both.
    RefreshTexts(tier, level);
}

void UIArtifactTierAndLevelBadge::RefreshTexts(int tier, int level) {
    // Stores the new tier and compares the old one in one step, so the frame is exchanged only
    // when the tier has changed.
    if (std::exchange(m_tier, tier) != tier) {
        SetFrame(SpriteS::GetFrame(FrameOf(tier)));
        // A width of 0 means that there has been no layout yet, and then no update is asked for.
        if (m_actualWidth > 0) Update();
    }
    m_tierText->SetText(IntText(tier));
    m_levelText->SetText(I18n::Translate("artifact_level", {level}));
    // The cast keeps the division from being done in integers, where any level below the maximum
    // would give 0. Half the maximum fills half the ring.
    m_ring->SetProgressValue(static_cast<float>(level) / ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER);
}

UICSpriteFitted* UIArtifactTierAndLevelBadge::AddLocked(UIComponent* parent, const UIPlace& place, int tier,
                                                        bool withLock) {
    // A plain sprite instead of a full badge: it has no ring and no level text, and its tier is
    // fixed once made.
    auto* badge = Add<UICSpriteFitted>(parent, place, SpriteS::GetFrame(FrameOf(tier)));
    ShowAs(badge, PictureLook::UnusableArtifact);
    // A copy, so the duller colour doesn't touch the white used by other badges.
    FontData font = White();
    font.colors.color = "d8c3a5";
    AddTierNumber(badge, tier, font);
    if (withLock)
        Add<UICSpriteFitted>(badge,
                             {.height = 0.65 * ParentHeight,
                              .align = {1, 1},
                              .offset = {0.2, 0.15, ParentHeight},
                              .depth = -4},
                             SpriteS::GetFrame("lock"));
    return badge;
}

// --- What it needs

void UICArtifactProgressBar::Construct(UIComponent* parent, ObservableValue* value, int maxValue,
                                       const std::string& resourceName, bool isSmooth) {
    struct Resource {
        std::string_view name;
        const char* icon;
        ProgressBarColors full, notFull;
    };
    // The last row is for names that have no row of their own, such as artifact ids, and has to
    // stay last because the lookup below steps back to it.
    static const Resource kResources[] = {
        {"blue", "resource_fragment_blue", {"2bd5ff", "0097e6", "0097e6"}, {"00aeff", "007dca", "007dca"}},
        {"red", "resource_fragment_red", {"ff6d79", "fe3e4e", "fe3e4e"}, {"ff5a69", "fe2336", "fe2336"}},
        {"green", "resource_fragment_green", {"43ff5d", "00d23c", "00d23c"}, {"00ff5c", "00ab21", "00ab21"}},
        {"prismatic",
         "resource_fragment_prismatic",
         {"43ff5d", "00d23c", "00d23c"},
         {"00ff5c", "00ab21", "00ab21"}},
        {"", "", {"31ffdf", "00e4ad", "00e4ad"}, {"00fece", "00a966", "00a966"}},
    };
    UICanvas::Construct(parent);
    const auto* resource = std::ranges::find(kResources, resourceName, &Resource::name);
    // A failed search points one past the end; with five rows, stepping back from 5 gives row 4,
    // the general one.
    if (resource == std::end(kResources)) --resource;
    Add<ThreePieceHorizontalSprite>(this,
                                    {.width = 1.1 * ParentWidth, .height = 1.35 * ParentHeight, .depth = 1},
                                    StripPictures::Of("rank_progression_badge_minibar", DrawnEnd::Left));
    Add<UICUnitProgressBar>(this, {.depth = -1}, value, maxValue,
                            FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Nothing,
                                            .isSmooth = isSmooth,
                                            .covered = 0.15f,
                                            .full = resource->full,
                                            .notFull = resource->notFull});
    // Shifted left by 0.6 of its own width, so it stands out past the bar's start, and its depth
    // puts it in front of the bar.
    auto* podium = Add<UICSpriteFitted>(this,
                                        {.width = 1.7 * ParentHeight,
                                         .height = 1.7 * ParentHeight,
                                         .align = {.x = 0},
                                         .offset = {-0.6, 0, OwnWidth},
                                         .depth = -6},
                                        SpriteS::GetFrame("rank_progression_badge_minibar_podium"));
    // The general row has no icon, so the name is built from the resource: an artifact called "x"
    // uses "x_icon_small".
    const std::string icon = *resource->icon ? resource->icon : resourceName + "_icon_small";
    Add<UICSpriteFitted>(podium, {.width = 0.8 * ParentWidth, .height = 0.8 * ParentHeight, .depth = -2},
                         SpriteS::GetFrame(icon));
}

// --- In its frame

void UIArtifactInventoryItem::Construct(UIComponent* parent, Artifacts::ArtifactInventoryItem* item,
                                        ItemPlaces* places, bool isOwned, PlayerInventoryData* inventory) {
    const std::string id = item->artifactId;
    // The function is kept for dragging as well, so it owns a copy of the id instead of pointing
    // into the item. It tells the uses apart by the box it is given: in the card itself the
    // picture takes 0.8 of the height, anywhere else it is the dragged one and takes all of it.
    DraggableCell::Construct(
        parent, ACTION_ITEM_SELECTED, item, places,
        {this, [id](UIComponent* box) -> UIComponent* {
             const bool isDragged = !dynamic_cast<UIArtifactInventoryItem*>(box);
             const double size = isDragged ? 1 : 0.8;
             return Add<UIArtifactInventoryItemIcon>(
                 box, {.width = size * ParentHeight, .height = size * ParentHeight, .depth = -2}, id);
         }});
    m_item = item;
    m_inventory = inventory;
    m_isOwned = m_canBeDragged = isOwned;
    SetTouchAreaSizeMultipler(0.9f);
    // May be null for an unknown artifact; the frame and the silhouette then get an empty rarity.
    const Artifacts::ArtifactItemMetaData* kind = UnitDatabase::GetArtifactItemMetaData(id);
    m_background = New<UICSpriteFitted>(this, SpriteS::GetFrame(ArtifactFrameOf(kind ? kind->rarity : "")));
    // An item that isn't owned ends here without badge or bar place, which is why RefreshStatus
    // tests for the badge before anything else.
    if (!isOwned) {
        Apply(m_background, {.saturation = -0.25f, .brightness = -0.25f, .contrast = -0.35f});
        // The cast holds because the function given above makes no other type of picture.
        static_cast<UIArtifactInventoryItemIcon*>(m_picture.Get())
            ->ShowAsSilhouette(kind ? kind->rarity : "");
        return;
    }
    m_badge = Add<UIArtifactTierAndLevelBadge>(this,
                                               {.width = 0.3 * ParentHeight,
                                                .height = 0.3 * ParentHeight,
                                                .align = {1, 1},
                                                .offset = {0.05, 0.1, OwnWidth},
                                                .depth = -5},
                                               item->tier, item->level);
    // Without an inventory there is no place for a bar, and RefreshStatus then updates the badge
    // alone.
    if (inventory)
        m_barPlace = Add<UICanvas>(this, {.width = 0.7 * ParentWidth,
                                          .height = 0.12 * ParentHeight,
                                          .align = {.y = 0},
                                          .offset = {0, -0.2, OwnHeight},
                                          .depth = -3});
    // Comes after the badge and the bar place, since it fills both and skips whichever is absent.
    RefreshStatus();
    if (!inventory || !NotificationManager::IsNew(NotificationManager::Kind::Artifact, id)) return;
    auto* news = Add<UICNotificationSingle>(this, {.align = {0, 1}, .depth = -6}, NewNotification, 0);
    news->Blink(0.3f, 1);
    m_newBadge = news;
}

void UIArtifactInventoryItem::RemoveNewBadge() {
    if (m_newBadge) m_newBadge->Destroy();
}

// Keeps the mark, the dragging and the flag in step. Setting the same status again changes
// nothing, so a second mark can't pile up. Without an inventory the flag and the dragging still
// change, but no mark is drawn.
void UIArtifactInventoryItem::SetEquippedStatus(bool equipped) {
    if (std::exchange(m_isEquipped, equipped) == equipped) return;
    m_canBeDragged = m_isOwned && !equipped;
    if (!m_inventory) return;
    // Removed at once, also when the item has just been taken off; the return below then leaves
    // the card without a mark.
    if (m_equippedMark) m_equippedMark->DestroyNow();
    if (!equipped) return;
    RemoveNewBadge();  // whose place the mark takes
    auto* mark = Add<UISelectedMark>(
        this,
        {.width = 0.34 * ParentHeight, .height = 0.34 * ParentHeight, .align = {0.02f, 0.96f}, .depth = -6});
    mark->ShowSprite(m_actualWidth > 0);
    m_equippedMark = mark;
    // A mark added to a card already laid out needs its own update; one added earlier is laid out
    // with the card.
    if (m_actualWidth > 0) mark->Update();
}

// The delay applies to the badge, while the bar changes at once. With 1.5 seconds the badge grows
// from 1.5 to 1.533, changes its texts at its largest, and is back to normal size at 1.633.
void UIArtifactInventoryItem::RefreshStatus(float seconds) {
    if (!m_badge) return;
    if (seconds <= 0) {
        RefreshBadge();
    } else {
        m_badge->ScaleTo({.to = 1.2f,
                          .seconds = 0.033f,
                          .after = seconds,
                          .then = {this, [this] {
                                       RefreshBadge();
                                       if (m_badge) m_badge->ScaleTo({.to = 1, .seconds = 0.1f});
                                   }}});
    }
    // Fragments of the level colour aren't compared, because the bar for levels watches them
    // itself. Tier, level and amount have to be, since they decide which bar is shown and what it
    // needs.
    const bool isSame =
        m_shownTier == m_item->tier && m_shownLevel == m_item->level && m_shownAmount == m_item->amount;
    if (!m_barPlace || isSame) return;
    m_shownTier = m_item->tier;
    m_shownLevel = m_item->level;
    m_shownAmount = m_item->amount;
    CreateProgressBar();
}

void UIArtifactInventoryItem::RefreshBadge() {
    if (m_badge) m_badge->RefreshTexts(m_item->tier, m_item->level);
}

// Replaces the bar with the one for the item's next step: copies of the artifact for a tier,
// coloured fragments for a level.
void UIArtifactInventoryItem::CreateProgressBar() {
    m_barPlace->DestroyChildren();
    const ArtifactMetaGameConfig& costs = *GameConfig::m_artifactMetagameConfig;
    switch (m_item->GetLevelUpStatus()) {
        case ArtifactLevelUpStatus::CanTierUp:
            // The amount goes into a new observable that nothing here changes later, so this bar
            // stays right only because RefreshStatus rebuilds it when the amount differs.
            New<UICArtifactProgressBar>(m_barPlace, New<ObservableValue>(m_item->amount),
                                        costs.GetTierUpCostForTier(m_item->tier), m_item->artifactId);
            break;
        case ArtifactLevelUpStatus::CanLevelUp: {
            const std::string& color = UnitDatabase::GetArtifactItemMetaData(m_item->artifactId)->levelColor;
            // The inventory's own observable, so the bar follows fragments gained or spent
            // elsewhere. If there is none for the colour, the place stays empty.
            if (ObservableValue* fragments = m_inventory->GetObservableValue(color))
                New<UICArtifactProgressBar>(m_barPlace, fragments,
                                            costs.GetLevelUpCostForLevel(m_item->level), color);
            break;
        }
        // Nothing left to collect, so the place stays empty after the old bar is destroyed.
        case ArtifactLevelUpStatus::MaxLevel:
            break;
    }
    if (m_actualWidth > 0) m_barPlace->Update();
}

// --- How it rises

TweenC* UIArtifactInventoryItem::Scale(UIComponent* part, TweenStyle style, float from, float to,
                                       float seconds, float delay) {
    TweenC* tween = TweenS::AddTransformTween(part->m_TC, TweenedProperty::Scale, style, {from, from, 1},
                                              {to, to, 1}, seconds, delay, true);
    // Remembered so that StopTweens can end it early; once the tween is finished the handle is
    // empty.
    m_tweens.emplace_back(tween);
    return tween;
}

// Ends what is still running and puts the parts back, so that a new animation can start from scale
// 1 whenever it comes.
void UIArtifactInventoryItem::StopTweens() {
    for (Handle<TweenC>& tween : m_tweens)
        if (tween) TweenS::RemoveComponent(tween, false);
    m_tweens.clear();
    // Set here because the tween that HoldUntil waits for may be among those just removed.
    m_canBeDragged = m_isOwned && !m_isEquipped;
    for (UIComponent* part : {m_picture.Get(), static_cast<UIComponent*>(m_background.Get())})
        if (part) {
            // A tween stopped halfway leaves its last value behind, say a scale of 0.7, so scale
            // and position are reset by hand. The depth is kept, as it decides what lies in front.
            TransformS::SetScale(part->m_TC, Vector3(1));
            TransformS::SetPosition(part->m_TC, {0, 0, part->m_TC->transform->LocalPosition().z});
        }
}

// The picture moves a little more than the background, so the two seem loose from each other. At
// strength 1 a picture 100 high has a size of 6, and its first point lies at (4.2, 2.4). Shake may
// return null for a missing part, which StopTweens skips.
void UIArtifactInventoryItem::ShakeAll(float strength, float seconds, float delay) {
    m_tweens.emplace_back(Shake(m_background, 0.05f * strength, seconds, delay));
    m_tweens.emplace_back(Shake(m_picture, 0.06f * strength, seconds, delay));
}

/// A drop would begin another tween of the same picture.
void UIArtifactInventoryItem::HoldUntil(TweenC* last) {
    m_canBeDragged = false;
    // Looks at the status again when the tween ends, because the item may have been equipped in
    // the meantime.
    TweenS::AddTweenEndEventListener(last, {this, [this] { m_canBeDragged = m_isOwned && !m_isEquipped; }});
}

// Both parts shrink for 1.5 seconds, the picture to half and the background to 0.8, then spring
// back by 1.65, while a shake runs from 1.5 to 2. The hold is tied to the picture's return, so
// dragging is allowed again at 1.65.
void UIArtifactInventoryItem::TierUpTween() {
    constexpr float kShrinks = 1.5f, kReturns = 0.15f;
    // Has to come first: it clears the list that the calls below fill, and it allows dragging,
    // which HoldUntil then forbids.
    StopTweens();
    Scale(m_picture, TweenStyle::QuadOut, 1, 0.5f, kShrinks, 0);
    Scale(m_background, TweenStyle::QuadOut, 1, 0.8f, kShrinks, 0);
    // BackOut overshoots full size a little before settling, unlike the background's even return.
    HoldUntil(Scale(m_picture, TweenStyle::BackOut, 0.5f, 1, kReturns, kShrinks));
    Scale(m_background, TweenStyle::Linear, 0.8f, 1, kReturns, kShrinks);
    ShakeAll(0.6f, 0.5f, kShrinks);
}

// A short pulse: the picture grows to 1.4 by 0.12 seconds and is back by 0.24, when dragging is
// allowed again. The background keeps its size and takes part in the shake alone.
void UIArtifactInventoryItem::LevelUpTween() {
    constexpr float kHalf = 0.12f;
    StopTweens();
    Scale(m_picture, TweenStyle::Linear, 1, 1.4f, kHalf, 0);
    HoldUntil(Scale(m_picture, TweenStyle::Linear, 1.4f, 1, kHalf, kHalf));
    ShakeAll(1, 0.25f);
}

}  // namespace Brindlemark
