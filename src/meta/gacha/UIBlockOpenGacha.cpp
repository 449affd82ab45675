/*
 * Shows what a chest held, one card per tap, beside the chest that it comes from. Construct turns
 * the chest's data into the list m_rewards and builds the light, chest and counter around it. From
 * then on taps drive it through ContinueFlow, which either completes the card on show, calls
 * NextReward or, after the last card, calls the end listener. m_next counts the rewards already
 * brought out, so m_next - 1 is the one on show, and the methods agree on this. The counter at the
 * end animates by itself, pose after pose, whenever it is told a new number.
 */
#include "meta/gacha/UIBlockOpenGacha.h"

#include "base/Text.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/gacha/GachaState.h"
#include "meta/gacha/RewardCards.h"
#include "meta/gacha/Treasury.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Effects.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

// --- What there is

/// The money that duplicates became comes with them.
static GachaRewardData::Items WithoutConverted(const GachaRewardData& chest) {
    // Takes from each sum of money what conversions paid in that currency. With 150 of a currency
    // and conversions worth 30 and 20 in it, 100 remain; with 50, nothing remains and the item is
    // left out, as the duplicates' own cards show that money.
    GachaRewardData::Items items;
    for (GenericItemData* item : chest.m_claimedRewards) {
        int amount = item->amount;
        if (item->category == ItemKinds::RESOURCE) {
            for (const ItemConversionInfo* converted : chest.m_conversionInfo)
                if (converted->currency == item->name) amount -= converted->convertedAmount;
        }
        // Untouched items are passed on as they are, so one that came with an amount of 0 is kept
        // too.
        if (amount == item->amount) {
            items.emplace_back(item);
        } else if (amount > 0) {
            // A new item carries the rest, because the claimed one still belongs to the chest's
            // data and must keep its full amount.
            items.emplace_back(New<GenericItemData>(item->category, item->name, 0, amount));
        }
    }
    return items;
}

/// Duplicates stand among things of their kind.
std::vector<UIBlockOpenGacha::Reward> UIBlockOpenGacha::InOrder(const GachaRewardData& chest) {
    // PrepareForReveal changes what it is called on, and the caller's chest is const, so it works
    // on a copy.
    const Ref<GachaRewardData> prepared = New<GachaRewardData>(chest);
    prepared->PrepareForReveal();
    const GachaRewardData::Items items = WithoutConverted(*prepared);
    const auto& duplicates = prepared->m_conversionInfo;
    std::vector<Reward> rewards;
    size_t item = 0, duplicate = 0;
    while (item < items.size() || duplicate < duplicates.size()) {
        // Merges two lists without reordering either, so each has to arrive in the order that
        // ComesBefore expects. An item goes ahead of a duplicate of the same name. When the
        // duplicates have run out, the loop's condition guarantees that an item is left; when the
        // items have, this is false and a duplicate is taken.
        const bool itemIsNext =
            duplicate == duplicates.size() ||
            (item < items.size() && (items[item]->name == duplicates[duplicate]->item ||
                                     GachaRewardData::ComesBefore(*items[item], *duplicates[duplicate])));
        if (itemIsNext) {
            // Exactly one half of a Reward is set, and the rest of the class tells the two kinds
            // apart by which one is null.
            rewards.push_back({items[item++], nullptr});
        } else {
            rewards.push_back({nullptr, duplicates[duplicate++]});
        }
    }
    return rewards;
}

// --- The chest

void UIBlockOpenGacha::Construct(UIComponent* container, GachaState* reveal, const GachaRewardData& chest,
                                 std::map<std::string, int> fragmentsBefore, float chestAlign,
                                 Delegate<void()> endListener) {
    UICanvas::Construct(container, false, "BlockGachaRewards");
    Place({.margins = {UIManager::DefaultMargin, UIManager::DefaultMargin, UIManager::DefaultMargin,
                       2 * UIManager::DefaultMargin}});
    m_reveal = reveal;
    m_rewards = InOrder(chest);
    m_unitFragments = std::move(fragmentsBefore);
    m_endListener = std::move(endListener);
    m_isPouch = chest.m_gachaRigPrefab == "AdPouch_GameObject";
    m_rewardCanvas = Add<UICanvas>(this, {.width = 0.45 * ParentWidth, .depth = -20});
    // Has to match Treasury::Draw, which puts the arch at the middle of this column from the same
    // width and edge. If half the width within the margins is 1000, the column is 550 wide and its
    // middle lies 275 from the margin, plus ChestFromEdge.
    auto* column = Add<UICanvas>(this, {.width = Treasury::kChestWidth * ParentWidth,
                                        .height = 0.75 * ParentHeight,
                                        .align = {1, chestAlign},
                                        .offset = {-Treasury::ChestFromEdge(), 0, ScreenShortest}});
    // Without a skin there is neither light nor chest: m_light, m_gachaCanvas and m_rigGfx stay
    // empty, which NextReward checks before using them. The chest must come before the texts
    // below, since the hint is placed on m_gachaCanvas.
    if (!chest.m_gachaSkinGfx.empty()) {
        CreateLight(chestAlign);
        CreateChest(column, chest);
    }
    // Above the badge with the rank, since some languages need the whole width.
    if (HasChest() && GameManager::m_ftueManager->m_isTeaching)
        m_tapToOpen = Add<UICTextFitted>(
            m_gachaCanvas,
            {.width = 0.8 * ParentWidth, .height = 0.085 * ParentHeight, .align = {.y = 1}, .depth = -6},
            I18n::Translate("tap_to_open"), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    // On the chest, which is smaller where the column is narrow.
    const float low =
        UIManager::ScaleValueByAspectRatioTwoReferencePoints({1.3333f, 1.7778f}, {0.05f, 0.12f});
    // Starts at the full number of rewards, duplicates included. It brings its own icon only where
    // no chest stands behind it.
    m_rewardCountText = Add<UICGachaCounter>(column,
                                             {.width = 2.5 * OwnHeight,
                                              .height = Between(0.16, 0.2) * ParentHeight,
                                              .align = {.y = 0},
                                              .offset = {HasChest() ? 0 : 0.075, -low, ParentHeight},
                                              .depth = -6},
                                             static_cast<int>(m_rewards.size()), !HasChest());
    if (HasChest()) AppearOnFallenChest(m_rewardCountText);
}

/// On the whole band, in whose middle this is but for the margins. The open chest gives more.
void UIBlockOpenGacha::CreateLight(float chestAlign) {
    constexpr float kOfClosed = 0.75f;
    // One vertical margin of this block is twice the other, which moves its middle by half a
    // margin from that of the band. The offset takes that back, so the light lies exactly over the
    // band.
    m_light = Add<UICanvas>(this, {.width = 1 * ScreenWidth,
                                   .height = BMUIConfig::PrizeStateScreenHeight * ScreenShortest,
                                   .offset = {0, -UIManager::DefaultMargin / 2, ScreenShortest},
                                   .depth = 1.5});
    m_light->SetDrawHandler({this, [chestAlign](UIComponent* c) { Treasury::Draw(c, chestAlign, true); }});
    AppearOnFallenChest(m_light, kOfClosed);
}

void UIBlockOpenGacha::CreateChest(UIComponent* column, const GachaRewardData& chest) {
    // Chests have some air around them, which reaches over the column.
    constexpr UIShare kSize = Between(1.05, 1.25);
    m_gachaCanvas = Add<UICanvas>(
        column, {.width = kSize * ParentWidth, .height = kSize * ParentHeight, .align = {.y = 0}});
    // The rig's template is found by name: "AdPouch_GameObject" becomes "AdPouch_Template".
    m_rigGfx = New<UIRig>(m_gachaCanvas, ReplaceAll(chest.m_gachaRigPrefab, "_GameObject", "_Template"),
                          chest.m_gachaSkinGfx, "Push_to_open");
    m_rigGfx->PlayOneTimeAnimation("Appear", "Push_to_open");
    // A negative rank means that there is none to show, neither as a badge nor as text.
    if (chest.m_gachaRank < 0) return;
    const Ref<Frame> icon = SpriteS::GetFrame(chest.m_gachaRankIcon, false);
    if (!icon) {
        // With no picture for the rank it is written out instead, except on cosmetic wagons, which
        // go without.
        if (!ItemKinds::IsCosmeticWagon(Definitions::GetGacha(chest.m_gachaId)))
            AppearOnFallenChest(
                Add<UICTextFitted>(m_gachaCanvas,
                                   {.height = 0.14 * ParentHeight,
                                    .align = {.y = 0},
                                    .offset = {0, 0.125, ParentHeight},
                                    .depth = -4},
                                   I18n::Translate("rank_requirement_rank_only", {chest.m_gachaRank}),
                                   BMUIConfig::ShopButtonFontData()));
        return;
    }
    auto* badge = Add<UICanvas>(m_gachaCanvas,
                                {.width = 1 * OwnHeight,
                                 .height = 0.26 * ParentHeight,
                                 .align = {1, 1},
                                 .offset = {Between(-0.3, -0.3, -1.5), -0.4, OwnHeight},
                                 .depth = -4},
                                false, "Chest's rank");
    New<UICSpriteFitted>(badge, icon);
    Add<UICTextFitted>(badge, {.width = 0.8 * ParentWidth, .height = 0.65 * ParentHeight, .depth = -2},
                       std::to_string(chest.m_gachaRank), BMUIConfig::GetBannerRankFontData());
    AppearOnFallenChest(badge);
}

// --- What taps do

bool UIBlockOpenGacha::IsNewToPlayer(const GenericItemData& item) const {
    // Skins, portraits and the like count as new whenever they come, without asking m_reveal, so
    // their cards hold back hasty taps each time.
    const std::string_view kind = item.category;
    return kind == ItemKinds::SKIN || kind == ItemKinds::BRINDLEMARK || kind == ItemKinds::PORTRAIT ||
           m_reveal->IsNew(item.name);
}

bool UIBlockOpenGacha::AbleToContinueFlow() {
    // Counts refused taps as well, which is what lets an impatient player through after
    // TAPS_BEFORE_FORCE_SKIP of them. NextReward sets the count back to 0 and restarts the clock
    // for each card.
    ++m_currentTapCount;
    // Null before the first card and for duplicates, and then a tap is let through at once.
    // Otherwise only an item that is not new, outside the tutorial, passes without the tap count
    // or the delay.
    const GenericItemData* item = m_next > 0 ? m_rewards[m_next - 1].item.Get() : nullptr;
    if (!item || (!IsNewToPlayer(*item) && !GameManager::m_ftueManager->RunFtue())) return true;
    return m_currentTapCount >= TAPS_BEFORE_FORCE_SKIP ||
           Main::m_gameTimeSinceAppStarted - m_lastContinueTime >=
               DELAY_BEFORE_PLAYER_CAN_SKIP_NEVER_SEEN_GACHA_ITEM;
}

void UIBlockOpenGacha::ContinueFlow() {
    if (!AbleToContinueFlow()) return;
    // A tap during the flight puts the card where the flight would have ended. The tween is
    // removed before its end, so what its listener does is called by hand here; without that the
    // card would not be revealed and m_rewardTweenIn would stay set.
    if (m_rewardTweenIn) {
        TweenS::RemoveAllTweensFromEntity(m_currentReward->m_entity);
        TransformS::SetScale(m_currentReward->m_TC, REWARD_TWEEN_IN_END_SCALE);
        TransformS::SetPosition(m_currentReward->m_TC, {0, 0, -3});
        CurrentRewardTweenFinished();
        // Asked again because revealing the card also tells the screen about it, and the card may
        // be gone after that.
        if (m_currentReward) m_currentReward->Finish();
        return;
    }
    // Finish returns true if the card still had something to complete, and that uses up the tap.
    // With a single reward whose taps are all let through, the first brings the card, one in
    // mid-flight lands it, and a later one ends the flow once Finish returns false.
    if (m_currentReward && m_currentReward->Finish()) return;
    if (m_next > 0 && m_rewards[m_next - 1].item) m_reveal->WasSeen(m_rewards[m_next - 1].item->name);
    if (m_next < m_rewards.size()) return NextReward();
    // The listener is taken out before it is called, so further taps can't end the flow twice. A
    // chest with no rewards gets here on the first tap.
    if (const Delegate<void()> end = std::exchange(m_endListener, nullptr)) end();
}

// Needs m_next to be below the number of rewards, which ContinueFlow checks.
void UIBlockOpenGacha::NextReward() {
    const bool isFirst = m_next == 0;
    const Reward& reward = m_rewards[m_next++];
    // Counted after m_next has moved on, so the card about to appear is no longer included: of 3
    // rewards the first leaves 2, and the last leaves 0, which picks "Open_empty" as the chest's
    // idle animation.
    const int left = static_cast<int>(m_rewards.size() - m_next);
    m_currentTapCount = 0;
    m_lastContinueTime = Main::m_gameTimeSinceAppStarted;
    if (m_rigGfx)
        m_rigGfx->PlayOneTimeAnimation(isFirst ? "Open" : "New_item", left == 0 ? "Open_empty" : "Open_idle",
                                       true);
    if (isFirst && m_light) m_light->FadeTo({.after = 0.15f});
    // The hint goes with the first reward; its handle is empty on later calls, or from the start
    // if there was no hint.
    for (const Handle<UIComponent>& last : {Handle<UIComponent>(m_currentReward.Get()), m_tapToOpen})
        if (last) last->DestroyNow();
    SoundManager::PlayUISound(m_isPouch ? "/Gacha_BagOpen" : "/Gacha_Open");

    if (reward.duplicate) {
        m_currentReward = New<UICGachaRewardDuplicate>(m_rewardCanvas, reward.duplicate, *m_reveal);
    } else {
        // A running total by name, starting from what the player had before the chest, or from 0
        // for names not listed. With 40 before and rewards of 10 and then 5, the cards are given
        // 50 and 55.
        int& fragments = m_unitFragments[reward.item->name];
        fragments += reward.item->amount;
        m_currentReward =
            MakeRewardCard(m_rewardCanvas, reward.item, IsNewToPlayer(*reward.item),
                           RewardLook::Of(*reward.item, *m_reveal), *m_reveal->m_inventory, fragments);
    }
    m_rewardCanvas->Update();
    m_currentReward->FlyIn();

    const float delay = isFirst && m_rigGfx ? FIRST_REWARD_DELAY : REWARD_DELAY;
    const TransformC* from = m_gachaCanvas ? m_gachaCanvas->m_TC : m_TC;
    // The flight starts at the chest, or at this block's own place without one, expressed relative
    // to the canvas that holds the card.
    Vector3 start = from->transform->Position() - m_rewardCanvas->m_TC->transform->Position();
    start.z = -3;
    TransformC* card = m_currentReward->m_TC;
    TransformS::SetPosition(card, start);
    // Keeps the card out of sight until the delay is over and the tweens begin.
    TransformS::SetScale(card, 0);
    TweenS::AddTransformTween(card, TweenedProperty::Position, TweenStyle::ExpoInOut, start, {0, 0, -3},
                              POSITION_TWEEN_DURATION, delay, true);
    // The scale tween stands for the whole flight: while m_rewardTweenIn is set a tap cuts it
    // short, and its end reveals the card, however long the position tween takes.
    m_rewardTweenIn = TweenS::AddTransformTween(
        card, TweenedProperty::Scale, TweenStyle::ExpoOut, Vector3(REWARD_TWEEN_IN_START_SCALE),
        Vector3(REWARD_TWEEN_IN_END_SCALE), SCALE_TWEEN_DURATION, delay, true);
    TweenS::AddTweenEndEventListener(m_rewardTweenIn, {this, &UIBlockOpenGacha::CurrentRewardTweenFinished});
    // Waits as long as the card does, so the number drops when the card sets out. The number left
    // is captured by value, since m_next may have moved on by then.
    TimerS::CallLater(m_entity, "counter", delay, {this, [this, left] {
                                                       if (m_rewardCountText)
                                                           m_rewardCountText->UpdateCountText(left);
                                                   }});
}

// Reached from the tween's end or from a tap that cuts the flight short. Clearing m_rewardTweenIn
// first makes the next tap count for the landed card.
void UIBlockOpenGacha::CurrentRewardTweenFinished() {
    m_rewardTweenIn = nullptr;
    if (!m_currentReward) return;
    m_currentReward->Reveal();
    // Duplicates have no item, so the screen hears nothing of them.
    if (GenericItemData* item = m_rewards[m_next - 1].item)
        TellScreen(m_reveal, GachaState::ACTION_GACHA_REWARD_SHOW, Any(item));
}

// --- How many are left

void UICGachaCounter::Construct(UIComponent* parent, int count, bool withIcon) {
    UICanvas::Construct(parent, false, "GachaCounter");
    // The icon takes 0.4 of the width and the text the right 0.55, which leaves a gap of 0.05.
    // Without the icon the text has it all.
    const double left = withIcon ? 0.45 : 0;
    if (withIcon)
        m_icon = Add<UICSpriteFitted>(this, {.width = 0.4 * ParentWidth, .align = {.x = 0}},
                                      SpriteS::GetFrame("gacha_item_quantity_icon"));
    FontData font = BMUIConfig::GetGachaItemCountFontData();
    font.colors.outline = "272f2f";  // some chests are bright there
    m_count = Add<UICTextFitted>(this, {.width = (1 - left) * ParentWidth, .align = {.x = 1}},
                                 "x" + std::to_string(count), font);
}

namespace {

/// Of something that jumps: its size, how far it is above its place in heights, and how it gets there.
struct Pose {
    // A scale, where 1 is the resting size. With a height of 50, an up of -0.12 is 6 below the
    // resting place.
    Vector2 size;
    float up, seconds;
    TweenStyle style;
};
constexpr Pose kSquashed{{1, 0.7f}, -0.12f, 0.1f, TweenStyle::CubicOut},
    kSpringsBack{{1, 1}, 0, 0.5f, TweenStyle::ElasticOut},
    kCollapsed{{0.5f, 0}, -2.0f / 7, 0.15f, TweenStyle::CubicOut};
// The width grows by as much as the height shrinks, 1 / 0.875 against 0.875, so the area stays the
// same.
constexpr Pose kNods[] = {{{1 / 0.875f, 0.875f}, -0.05f, 0.1f, TweenStyle::CubicOut},
                          {{1, 1}, 0, 0.1f, TweenStyle::CubicIn}};
// The first pose is the resting one and serves as a pause of 0.2 s, or brings back an icon caught
// in the middle of a nod. The whole takes 0.7 s.
constexpr Pose kJumpsAway[] = {{{1, 1}, 0, 0.2f, TweenStyle::Linear},
                               {{1 / 0.7f, 0.7f}, -0.12f, 0.15f, TweenStyle::CubicOut},
                               {{0.6f, 0.75f}, 0.6f, 0.15f, TweenStyle::CubicOut},
                               {{0, 0}, 0.6f, 0.2f, TweenStyle::CubicOut}};

/// From how it stands now.
void Take(UIComponent* c, const Pose& pose, const Delegate<void()>& then = {}) {
    // Old tweens must go first, or they would pull against the new ones. The target height is
    // counted from the resting place and not from the present one, so interrupted jumps don't add
    // up to a drift.
    TweenS::RemoveAllTweensFromEntity(c->m_entity);
    const Engine::SceneObject& object = *c->m_TC->transform;
    const Vector3 place = object.LocalPosition();
    // Fitted pictures and texts rest in the middle of their own places.
    TweenS::AddTransformTween(c->m_TC, TweenedProperty::Position, pose.style, place,
                              {place.x, pose.up * c->m_actualHeight, place.z}, pose.seconds, 0, true);
    TweenC* size = TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, pose.style, object.LocalScale(),
                                             {pose.size, 1}, pose.seconds, 0, true);
    // Both tweens last equally long, so the end of the size tween is the end of the pose.
    if (then) TweenS::AddTweenEndEventListener(size, then);
}

// Each pose starts the next when it ends, until the span is empty. The span doesn't own its poses
// and is kept between them, so they have to be constants like those above. The handle covers a
// component destroyed in the meantime.
void TakeAll(UIComponent* c, std::span<const Pose> poses) {
    if (poses.empty()) return;
    Take(c, poses.front(), {c, [held = Handle<UIComponent>(c), rest = poses.subspan(1)] {
                                if (held) TakeAll(held, rest);
                            }});
}

}  // namespace

void UICGachaCounter::UpdateCountText(int newCount) {
    if (!m_count) return;
    // The two arrays differ in length, so one is turned into a span by name to give both branches
    // a common type.
    if (m_icon) TakeAll(m_icon, newCount < 1 ? std::span<const Pose>(kJumpsAway) : kNods);
    // The last number collapses as it stands, so "x0" is never written.
    if (newCount < 1) return Take(m_count, kCollapsed);
    // The text changes at the flattest moment, 0.1 s in, and the new number then springs back over
    // 0.5 s.
    Take(m_count, kSquashed, {this, [this, newCount] {
                                  if (!m_count) return;
                                  m_count->SetText("x" + std::to_string(newCount));
                                  Take(m_count, kSpringsBack);
                              }});
}

}  // namespace Brindlemark
