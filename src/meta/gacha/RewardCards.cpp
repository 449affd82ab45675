#include "meta/gacha/RewardCards.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/RarityGlow.h"
#include "meta/widgets/UILevelIndicator.h"
#include "meta/widgets/UnitGain.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIPaperScrollInfo.h"
#include "ui/widgets/UIRig.h"
#include "ui/widgets/ValueTexts.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

namespace {

TweenC* Tween(const UIComponent* c, TweenedProperty property, TweenStyle style, Vector3 from, Vector3 to,
              float seconds, float delay = 0) {
    return TweenS::AddTransformTween(c->m_TC, property, style, from, to, seconds, delay, true);
}

TweenC* Grow(UIComponent* c, TweenStyle style, float from, float to, float seconds, float delay = 0) {
    return c->ScaleTo({.to = to, .from = from, .seconds = seconds, .after = delay, .style = style});
}

void Then(TweenC* tween, Object* owner, auto action) {
    TweenS::AddTweenEndEventListener(tween, {owner, action});
}

/// Shows it at its end at once.
void Settle(const UIComponent* c) {
    if (!c) return;
    TweenS::RemoveAllTweensFromEntity(c->m_entity);
    TransformS::SetScale(c->m_TC, 1);
}

}  // namespace

// --- What all cards have

void UICGachaRewardBase::Construct(UIComponent* parent, GenericItemData* item, bool isNew,
                                   const RewardLook& look) {
    UICanvas::Construct(parent, false, "UICGachaRewardBase");
    m_item = item;
    m_isNew = isNew;
    m_look = look;
    // The frame of an artifact ends in a tip.
    const float rise = item->category == ItemKinds::ARTIFACT ? 0.075f : 0.05f;
    m_header = Add<UICanvas>(
        this,
        {.height = 0.2 * ParentHeight, .align = {.y = 1}, .offset = {0, rise, ParentHeight}, .depth = -6});
    m_reward = Add<UICanvas>(this, {.width = 0.68 * ParentHeight, .height = 1 * ParentHeight});
    // Figures reach further down than other pictures.
    const bool isTall = item->category == ItemKinds::UNIT_FRAGMENT || item->category == ItemKinds::SKIN;
    const UIShare footerOffset = isTall ? Between(-0.15, -0.15, -0.2) : Between(-0.05, -0.05, -0.1);
    m_footer = Add<UICanvas>(this, {.height = m_look.footerHeight * ParentHeight,
                                    .align = {.y = 0},
                                    .offset = {0, footerOffset, ParentHeight},
                                    .depth = -30});
    if (m_look.footerDrop != 0) m_footer->SetOffset(0, -m_look.footerDrop, ParentHeight);
    m_picture = AddRewardPicture(AddPictureArea(), *item);
    if (isNew && !m_look.description.empty()) AddDescription();
}

/// Fragments stand on a podium.
UIComponent* UICGachaRewardBase::AddPictureArea() {
    if (m_item->category != ItemKinds::UNIT_FRAGMENT) return m_reward;
    auto* stand = Add<UICanvas>(
        m_reward, {.width = 0.72 * OwnHeight, .height = Between(0.58, 0.54, 0.5) * ParentHeight});
    m_podium = New<UICSpriteFitted>(stand, FragmentTile(m_item->rarity));
    return Add<UICanvas>(stand, {.width = 0.9 * ParentWidth,
                                 .height = 1.2 * OwnWidth,
                                 .offset = {0, 0.075, ParentWidth},
                                 .depth = -3});
}

UITextBase* UICGachaRewardBase::AddText(UIComponent* area, const UIPlace& place, const std::string& text,
                                        const FontData& font) {
    UITextBase* added = Add<UICTextFitted>(area, place, text, font);
    m_texts.emplace_back(added);
    return added;
}

void UICGachaRewardBase::AddRarity() {
    FontData font = BMUIConfig::GetRarityFontData(m_item->rarity);
    if (!m_look.rarityColor.empty()) font.colors.color = m_look.rarityColor;
    AddText(m_header, {.height = 0.4 * ParentHeight, .align = {.y = 1}}, m_look.rarity, font);
}

void UICGachaRewardBase::AddTexts() {
    if (!m_look.rarity.empty()) AddRarity();
    if (!m_look.category.empty())
        AddText(m_header, {.height = 0.7 * ParentHeight, .align = {.y = 0}}, m_look.category,
                BMUIConfig::GetRewardCategoryFontData());
    if (!m_look.owner.empty())
        AddText(m_footer, {.height = 0.6 * ParentHeight, .align = {.y = 1}, .offset = {0, 0.5, ParentHeight}},
                m_look.owner, BMUIConfig::GetBannerNameFontData());
    if (!m_look.name.empty()) {
        FontData font = BMUIConfig::GetBannerNameFontData();
        font.colors = m_look.nameColors.value_or(font.colors);
        AddText(m_footer, {.align = {.y = 0}}, m_look.name, font);
    }
    if (m_look.amount.empty()) return;
    if (m_look.isAmountOnPicture) {
        AddText(m_reward,
                {.width = 0.4 * ParentWidth,
                 .height = 0.16 * ParentHeight,
                 .align = {1, 0.2f},
                 .offset = {0.1, 0, ParentWidth},
                 .depth = -32},
                m_look.amount, BMUIConfig::GetBannerNameFontData());
    } else {
        FontData font = BMUIConfig::GetBannerNameFontData();
        if (const ResourceUIData* look = BMUIConfig::ResourceUIDatas().Find(m_item->name))
            font.colors = look->fontColors;
        AddText(m_footer, {}, m_look.amount, font);
    }
}

UITextBase* UICGachaRewardBase::AddBadge() {
    const std::string text = m_isNew ? ToUpper(I18n::Translate("New")) : m_look.badge;
    if (text.empty()) return nullptr;
    return Add<UICTextFitted>(
        m_header, {.height = 0.85 * ParentHeight, .offset = {0, 1, ParentHeight}, .depth = -4}, text,
        m_isNew ? BMUIConfig::GetRewardNewTextFontData() : BMUIConfig::GetRewardCategoryFontData());
}

void UICGachaRewardBase::AddDescription() {
    m_description = Add<UICanvas>(this, {.width = Between(1.3, 1, 1) * ParentWidth,
                                         .height = 0.3 * ParentHeight,
                                         .align = {.y = 0},
                                         .offset = {0, Between(-0.21, -0.17, -0.15), ScreenAverage},
                                         .depth = -25});
    New<UIPaperScrollInfo>(m_description, "", m_look.description);
}

void UICGachaRewardBase::FlyIn() {
    constexpr float kSeconds = 0.25f;
    if (m_description) TransformS::SetScale(m_description->m_TC, 0);
    for (const Handle<UISpriteBase>& sprite : m_picture.sprites)
        New<UICTweeningColorEffect>(this, sprite, TweenStyle::Linear, kSeconds)
            ->StartEffect({}, RewardLook().landing);
}

void UICGachaRewardBase::Shine(UISpriteBase* picture, const RewardShine& shine) {
    if (!shine.sound.empty())
        SoundManager::PlaySingleShot(shine.sound, CameraS::m_mainCamera->Owner()->Position(), m_look.volume);
    if (!picture) return;
    auto* flash = New<UICDirectionalFlashEffect>(this, picture);
    flash->SetupEffect(shine.flash);
    flash->AdjustDelayForWaveTopToReachMidpointAtGivenDelay(shine.middle);
    flash->StartEffect();
}

void UICGachaRewardBase::Reveal() {
    if (IsAutoElixir(*m_item)) GameManager::autoElixirId = m_item->name;  // the newest one works
    AddTexts();
    m_badge = AddBadge();
    m_glow = Add<UICRarityGlow>(this, {.offset = {0, -0.1, OwnHeight}, .depth = 10}, m_look.glow);
    AddExtras();
    Update();
    Bloom();
    ShowTexts();
    StartExtras();
    m_glow->CreateParticles();
    Shine(m_picture.sprites.front(), RewardLook::ShineOf(*m_item));
    if (m_item->category == ItemKinds::TOME && m_item->rarity != ItemKinds::BRONZE)
        Shine(m_picture.sprites[1], RewardLook::GroundShineOf(*m_item));
    if (m_description) Grow(m_description, TweenStyle::ElasticOut, 0.75f, 1, 0.3f);
}

void UICGachaRewardBase::Bloom() {
    constexpr float kGrow = 0.45f, kSettle = 1.25f, kLight = 0.25f;
    for (const Handle<UISpriteBase>& sprite : m_picture.sprites)
        New<UICTweeningColorEffect>(this, sprite, TweenStyle::ExpoOut, kLight)
            ->StartEffect(m_look.landing, {});
    const Handle<UIComponent> held = Blooming();
    const float settled = UIManager::ScaleValueByAspectRatio(1.25f, 1.425f), bloom = BloomSize();
    Then(Grow(held, TweenStyle::ExpoOut, 1, bloom, kGrow), this, [held, bloom, settled] {
        if (held) Grow(held, TweenStyle::CubicInOut, bloom, settled, kSettle);
    });
}

/// Those above rise into their place, those below sink.
void UICGachaRewardBase::ShowTexts() {
    constexpr float kSeconds = 0.125f, kFrom = 0.25f;
    for (const Handle<UITextBase>& text : m_texts) {
        const Vector3 place = text->m_TC->transform->LocalPosition();
        const float y = text->m_TC->transform->Position().y;
        const Vector3 way{0, 0.5f * text->m_actualHeight * (y > 0 ? 1.0f : y < 0 ? -1.0f : 0.0f), 0};
        Tween(text, TweenedProperty::Position, TweenStyle::CubicOut, place - way, place, kSeconds);
        Grow(text, TweenStyle::CubicOut, kFrom, 1, kSeconds);
    }
    if (!m_badge) return;
    constexpr float kPulse = 1.065f;
    SoundManager::PlayUISound("/NewTextAppear");
    const Handle<UITextBase> badge = m_badge;
    Then(Grow(badge, TweenStyle::ElasticOut, 0, kPulse, 0.55f, 0.25f), this, [badge] {
        if (badge) SwingForEver(badge->ScaleTo({.seconds = 2.25f, .style = TweenStyle::CubicInOut}));
    });
    Tween(badge, TweenedProperty::Rotation, TweenStyle::ElasticOut, Vector3(0), {0, 0, 3}, 0.55f, 0.3325f);
}

// --- Units and artifacts

void UICGachaRewardCounted::Construct(UIComponent* parent, GenericItemData* item, bool isNew,
                                      const RewardLook& look, const RewardProgress& progress) {
    m_progress = progress;
    UICGachaRewardBase::Construct(parent, item, isNew, look);
    if (m_podium) m_picture.sprites.emplace_back(m_podium);
}

UIComponent* UICGachaRewardCounted::Stand() const {
    return m_podium ? m_podium->m_parent.Get() : m_picture.whole.Get();
}

UIComponent* UICGachaRewardCounted::Blooming() const {
    return Stand();
}

/// Units that all chests hold are marked, and a new one tells what can be done with it.
UITextBase* UICGachaRewardCounted::AddBadge() {
    UITextBase* badge = UICGachaRewardBase::AddBadge();
    const UnitGroupData* group = m_isNew && m_podium ? UnitDatabase::GetUnitGroup(m_item->name) : nullptr;
    if (!group) return badge;
    const std::vector<std::string>& pools = group->customPool;
    const bool isInAll =
        pools.empty() || (pools.size() == 1 && ToLower(pools[0]).find("default") != std::string::npos);
    if (!isInAll) return badge;
    badge->SetText("<sprite name=\"gacha_pool_icon\">" + ToUpper(I18n::Translate("New")));
    UINewLabel::ExplainOnTap(badge);
    return badge;
}

void UICGachaRewardCounted::AddExtras() {
    UIComponent* stand = Stand();
    if (IsArtifact()) {
        m_light = Add<UIRig>(this, {.width = 2 * ParentWidth, .height = 2 * ParentHeight, .depth = 1},
                             "ArtifactMenuEffectRig_Template", "", "Gacha_Idle", true, 0.0f);
    } else if (auto* icon = UIUnitSetIcon::CreateForUnit(stand, m_item->name)) {
        icon->Place({.width = 0.325 * ParentWidth,
                     .align = {0, 1},
                     .offset = {-0.08, -0.1, ParentWidth},
                     .depth = -30});
    }
    if (m_progress.level > 0) AddLevel();
    if (m_progress.tier >= 0 && !m_isNew)
        Add<UIArtifactTierAndLevelBadge>(
            stand, {.width = 0.4 * ParentWidth, .height = 1 * OwnWidth, .align = {1.2, 1}, .depth = -5},
            m_progress.tier, m_progress.artifactLevel);
    m_barHolder = Add<UICanvas>(stand, {.width = 0.83 * ParentWidth,
                                        .height = 0.15 * ParentWidth,
                                        .align = {.y = 0},
                                        .offset = {0, -0.1, OwnHeight},
                                        .depth = -12});
    AddBar();
    m_counter = Add<UICanvas>(stand, {.width = 0.85 * ParentWidth,
                                      .height = (m_podium ? 0.24 : 0.2) * ParentWidth,
                                      .align = {.y = 0},
                                      .offset = {m_podium ? 0 : 0.45, 0.1, ParentWidth},
                                      .depth = -16});
    m_counterText = New<UICTextFitted>(m_counter, "+1", BMUIConfig::GetBannerNameFontData());
}

void UICGachaRewardCounted::AddLevel() {
    m_level = Add<UICanvas>(Stand(), {.width = 0.33 * ParentWidth,
                                      .height = 1 * OwnWidth,
                                      .align = {1, 1},
                                      .offset = {0.25, -0.3, OwnWidth},
                                      .depth = -14});
    New<UILevelIndicator>(m_level, m_progress.level);
    if (m_progress.isMaxed || !IsFull(m_progress.owned)) return;
    m_arrow = Add<UICanvas>(m_level, {.width = 0.6 * ParentWidth,
                                      .height = 0.8 * ParentHeight,
                                      .offset = {0.35, 0.35, ParentWidth},
                                      .depth = -4});
    New<UIUpgradeArrow>(m_arrow);
}

/// Copies of an artifact are just counted until its next tier needs them.
void UICGachaRewardCounted::AddBar() {
    if (m_progress.isMaxed) {
        New<UIMaxedPlate>(m_barHolder);
        return;
    }
    m_owned = New<ObservableValue>(m_progress.owned - m_item->amount);
    if (m_progress.needed <= 0) {
        auto* plate = Add<UICSpriteFitted>(
            m_barHolder, {.width = 1.75 * ParentWidth, .height = 1.75 * ParentHeight, .depth = -1},
            SpriteS::GetFrame("artifact_duplicate_background"));
        Add<UIChangingAmountText>(plate,
                                  {.width = 0.8 * ParentWidth, .height = 0.7 * ParentHeight, .depth = -2},
                                  m_owned, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    } else if (IsArtifact()) {
        New<UICArtifactProgressBar>(m_barHolder, m_owned, m_progress.needed, m_item->name, true);
    } else {
        New<UICUnitProgressBar>(
            m_barHolder, m_owned, m_progress.needed,
            FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Nothing, .isSmooth = true});
    }
}

float UICGachaRewardCounted::CountingTime(int amount) {
    return std::pow(static_cast<float>(std::max(amount, 1)), 0.25f) * 0.6f;
}

void UICGachaRewardCounted::StartExtras() {
    constexpr float kBegin = 0.6f, kCounterAppears = 0.55f;
    constexpr int kSlowestTick = 5;
    if (m_light) {
        m_light->SetAnimationForTrack(2, "Gacha_Start", false);
        m_light->SetAnimationForTrack(
            1, "Gacha_Burst_" + std::string(ItemKinds::GetRarityNameForRarityMedal(m_item->rarity)), false);
    } else {
        constexpr float kGrowth = 1.5f, kLater = 0.2f;
        Shine(m_podium, RewardLook::GroundShineOf(*m_item));
        Grow(m_picture.whole, TweenStyle::ExpoOut, 1, UIManager::ScaleValueByAspectRatio(1.05f, 1.075f),
             kGrowth, kLater);
    }
    if (m_level) Grow(m_level, TweenStyle::CubicOut, 0.4f, 1, 0.25f, 0.075f);
    if (m_arrow) {
        const bool wasFull = IsFull(m_progress.owned - m_item->amount);
        TransformS::SetScale(m_arrow->m_TC, wasFull ? 1 : 0);
    }
    Grow(m_barHolder, TweenStyle::ExpoOut, 0.5f, 1, 0.3f);
    Grow(m_counter, TweenStyle::CubicOut, 0, 1, 0.05f, kCounterAppears);

    const int amount = std::max(m_item->amount, 1);
    const float seconds = CountingTime(amount);
    m_tickInterval = std::min(
        static_cast<int>(std::ceil(std::pow(seconds, 6.0f) * 5 / static_cast<float>(amount))), kSlowestTick);
    m_counting = TweenS::AddFloatTween(m_entity, TweenStyle::CubicOut, 0, static_cast<float>(amount), seconds,
                                       kBegin, {this, [this](float count) {
                                                    const int now = static_cast<int>(std::nearbyint(count));
                                                    if (now != m_count) ShowCount(now);
                                                }});
    Then(m_counting, this, [this] { Finish(); });
}

void UICGachaRewardCounted::ShowCount(int count) {
    m_count = count;
    const int before = m_progress.owned - m_item->amount, owned = before + count;
    if (m_counterText) m_counterText->SetText("+" + std::to_string(count));
    if (m_owned) m_owned->SetUIValue(owned);
    if (!m_counting) return;
    if (m_progress.needed > 0 && owned == m_progress.needed) {
        SoundManager::PlayUISound("/UIProgressBarFull");
        PopArrow();
    }
    constexpr double kLongestSilence = 0.15;
    const double now = Main::m_gameTimeSinceAppStarted;
    if (now - m_lastTick > kLongestSilence || m_sinceTick % m_tickInterval == 0) {
        Tick();
        m_lastTick = now;
        m_sinceTick = 0;
    }
    ++m_sinceTick;
}

void UICGachaRewardCounted::Tick() {
    constexpr float kJump = 1.3f, kSeconds = 0.5f;
    SoundManager::PlayUISound("/AddResource_Eternite");
    TweenS::RemoveAllTweensFromEntity(m_counter->m_entity);
    Grow(m_counter, TweenStyle::CubicOut, kJump, 1, kSeconds);
}

void UICGachaRewardCounted::PopArrow() {
    if (m_arrow) Grow(m_arrow, TweenStyle::BackOut, 0, 1, 0.25f, 0.075f);
}

bool UICGachaRewardCounted::Finish() {
    if (!m_counting) return false;
    TweenS::RemoveComponent(m_counting, false);
    for (const Handle<UICanvas>& part : {m_level, m_arrow, m_barHolder, m_counter})
        Settle(part);
    ShowCount(m_item->amount);
    return true;
}

// --- Duplicates

void UICGachaRewardDuplicate::Construct(UIComponent* parent, ItemConversionInfo* info,
                                        const IBmState& player) {
    m_info = info;
    auto* item = New<GenericItemData>(info->itemType, info->item, 0, 1);
    UICGachaRewardBase::Construct(parent, item, false, RewardLook::Of(*item, player));
}

void UICGachaRewardDuplicate::StartExtras() {
    constexpr float kBadge = 0.45f, kFade = 1.15f;
    m_isConverting = true;
    AddLabel();
    constexpr float kTurn = 4, kSlam = 0.3f;
    Tween(m_label, TweenedProperty::Rotation, TweenStyle::Linear, {0, 0, -kTurn}, {0, 0, kTurn}, kSlam,
          kBadge);
    const Handle<UICanvas> badge = m_label;
    TransformS::SetScale(badge->m_TC, 0);
    TimerS::CallLater(m_entity, "badge", kBadge,
                      {this, [this, badge] {
                           if (!badge || !m_isConverting) return;
                           SoundManager::PlayUISound("/Gacha_Duplicate");
                           Then(Grow(badge, TweenStyle::CubicIn, 2.25f, 0.8f, kSlam), this, [badge] {
                               if (badge) Grow(badge, TweenStyle::BounceOut, 0.8f, 1, 0.1f);
                           });
                       }});
    TimerS::CallLater(m_entity, "convert", kFade, {this, &UICGachaRewardDuplicate::FadeItem});
}

void UICGachaRewardDuplicate::AddLabel() {
    m_label = Add<UICanvas>(
        this,
        {.width = 0.7 * ParentHeight, .height = 0.14 * ParentHeight, .align = {.y = 0.78f}, .depth = -36});
    New<UICDublicateText>(m_label);
    m_label->Update();
}

void UICGachaRewardDuplicate::FadeItem() {
    constexpr float kSeconds = 0.5f;
    if (!m_isConverting || !m_picture.whole) return;
    for (const Handle<UISpriteBase>& sprite : m_picture.sprites) {
        auto* fade = New<UICTweeningColorEffect>(this, sprite, TweenStyle::CubicIn, kSeconds);
        fade->StartEffect({}, {.brightness = 0.4f, .alpha = 0});
        m_fades.emplace_back(fade);
    }
    TimerS::CallLater(m_entity, "money", kSeconds, {this, [this] {
                                                        if (m_isConverting) ShowMoney(false);
                                                    }});
}

/// Down to the left, to make room for the money.
void UICGachaRewardDuplicate::SendItemOff() {
    constexpr float kAway = 0.4f, kRest = 0.2f, kFade = 0.5f;
    const Handle<UIComponent> item = m_picture.whole;
    const Vector3 place = item->m_TC->transform->LocalPosition();
    const float width = m_reward->m_actualWidth;
    TweenS::RemoveAllTweensFromEntity(item->m_entity);
    for (const Handle<UICTweeningColorEffect>& fade : m_fades)
        if (fade) fade->DestroyNow();
    Grow(item, TweenStyle::CubicOut, 0.85f * BloomSize(), 0.4f * BloomSize(), kAway);
    Tween(item, TweenedProperty::Position, TweenStyle::CubicOut, place,
          place - width * Vector3(0.8f, 0.35f, 0), kAway);
    for (const Handle<UISpriteBase>& sprite : m_picture.sprites)
        New<UICTweeningColorEffect>(this, sprite, TweenStyle::CubicIn, kFade, kAway + kRest)
            ->StartEffect({}, {.alpha = 0});
    TimerS::CallLater(m_entity, "gone", kAway + kRest + kFade, {this, [item] {
                                                                    if (item) item->DestroyNow();
                                                                }});
}

void UICGachaRewardDuplicate::ShowMoney(bool atOnce) {
    static constexpr struct {
        std::string_view currency, picture;
        const char* burst;
        float size;
    } kMoney[] = {{"coins", "resource_gold_pile_2", "EffectCoinExplosion_b_Template", 0.05f},
                  {"gems", "shop_bundle_gems_small", "EffectCoinExplosion_b_Template", 0.05f},
                  {"eternite", "deb_eternite_big", "EffectEterniteExplosion_Template", 0.125f}};
    m_isConverting = false;
    if (m_money) return;
    const auto known =
        std::ranges::find(kMoney, m_info->currency, [](const auto& row) { return row.currency; });
    UIComponent* area = m_reward;
    if (known != std::end(kMoney)) {
        const bool standsBelow = m_item->category == ItemKinds::UNIT_FRAGMENT;
        m_money = Add<UICSpriteFitted>(
            area, {.width = 0.85 * ParentWidth, .align = {.y = standsBelow ? 0.0 : 0.5}, .depth = -2},
            SpriteS::GetFrame(known->picture));
    }
    const FontData font = m_info->currency == "gems"       ? BMUIConfig::GetGemFontData()
                          : m_info->currency == "eternite" ? BMUIConfig::GetEterniteFontData()
                                                           : BMUIConfig::GetGoldFontData(false);
    auto* amount =
        Add<UICTextFitted>(area, {.height = 0.2 * ParentHeight, .align = {.y = 0.18f}, .depth = -32},
                           "+" + std::to_string(m_info->convertedAmount), font);
    area->Update();
    if (m_picture.whole) atOnce ? SendItemOff() : m_picture.whole->DestroyNow();
    m_amount = amount;
    m_isPoppingUp = !atOnce;
    if (!atOnce)
        Then(Grow(amount, TweenStyle::CubicOut, 0, 1, 0.2f, 0.1f), this, [this] { m_isPoppingUp = false; });
    if (!m_money) return;
    if (!atOnce) {
        const Handle<UISpriteBase> money = m_money;
        Then(Grow(money, TweenStyle::ExpoInOut, 0.1f, 1.1f, 0.175f), this, [money] {
            if (money) Grow(money, TweenStyle::BounceOut, 1.1f, 1, 0.3f);
        });
    }
    Shine(m_money, RewardLook::ShineOf(m_info->currency));
    ShowParticles(this, std::string(known->burst), known->size * static_cast<float>(UIManager::ScreenHeight),
                  {0, 0, -100});
}

bool UICGachaRewardDuplicate::Finish() {
    if (std::exchange(m_isPoppingUp, false)) {
        for (const Handle<UIComponent>& part : {m_amount, Handle<UIComponent>(m_money.Get())})
            Settle(part);
        return true;
    }
    if (!m_isConverting) return false;
    Settle(m_label);
    TransformS::SetRotation(m_label->m_TC, {0, 0, 4});
    ShowMoney(true);
    return true;
}

void UICDublicateText::Construct(UIComponent* parent) {
    UICTextFitted::Construct(parent, I18n::Translate("Duplicate"), BMUIConfig::GetDuplicateBadgeFontData());
    SetDrawHandler({this, &UICDublicateText::DublicateTextDrawHandler});
}

/// A plate on a darker one, which sticks out at the left and below.
void UICDublicateText::DublicateTextDrawHandler(UIComponent* c) {
    const float height = c->m_actualHeight, left = 0.03f * height, below = 0.08f * height;
    const float line = 0.002f * static_cast<float>(UIManager::ScreenHeight);
    UIPainter painter(c);
    const Points plate = painter.Rect();
    Points shade = plate;
    for (Vector2& corner : shade) {
        if (corner.x < 0) corner.x -= left;
        if (corner.y < 0) corner.y -= below;
    }
    painter.Fill(shade, VerticalGradient{"473721", "785d37"}, {.depth = 2});
    painter.Stroke(shade, "38211a", line, {.depth = 1.5f});
    painter.Fill(plate, VerticalGradient{"d19030", "916421"}, {.depth = 1});
    painter.Stroke(plate, "38211a", line, {.depth = 0.5f});
}

// --- Which card

static RewardProgress ProgressOf(const GenericItemData& item, PlayerInventoryData& inventory, int owned) {
    if (item.category == ItemKinds::ARTIFACT) {
        const auto* own = inventory.m_playerArtifactDictionary.Find(item.name);
        if (!own) return {.owned = item.amount};
        const Artifacts::ArtifactInventoryItem& artifact = **own;
        const auto status = artifact.GetLevelUpStatus();
        // Copies count once the next tier waits for them.
        const int needed = status == Artifacts::ArtifactLevelUpStatus::CanTierUp
                               ? GameConfig::m_artifactMetagameConfig->GetTierUpCostForTier(artifact.tier)
                               : 0;
        return {.owned = std::max(artifact.amount, item.amount),
                .needed = needed,
                .tier = artifact.tier,
                .artifactLevel = artifact.level,
                .isMaxed = status == Artifacts::ArtifactLevelUpStatus::MaxLevel};
    }
    const UnitGain gain = GainOf(inventory, item);
    return {.owned = owned,
            .needed = gain.isMaxed ? 0 : gain.needed,
            .level = gain.isOwned ? gain.level : 0,
            .isMaxed = gain.isMaxed};
}

UICGachaRewardBase* MakeRewardCard(UIComponent* parent, GenericItemData* item, bool isNew,
                                   const RewardLook& look, PlayerInventoryData& inventory, int owned) {
    if (item->category == ItemKinds::UNIT_FRAGMENT || item->category == ItemKinds::ARTIFACT)
        return New<UICGachaRewardCounted>(parent, item, isNew, look, ProgressOf(*item, inventory, owned));
    return New<UICGachaRewardBase>(parent, item, isNew, look);
}

}  // namespace Brindlemark
