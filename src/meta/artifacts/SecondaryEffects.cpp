#include "meta/artifacts/SecondaryEffects.h"

#include "base/Numbers.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/GameConfig.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/artifacts/ArtifactTexts.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Artifacts::ArtifactInventoryItem, Artifacts::ArtifactSecondaryEffectMetaData;
using Corbeline::UICButton, Corbeline::UICSpriteFitted;
using Texts = ArtifactDescriptionTextFormatting;
using Status = Artifacts::ArtifactSecondaryEffectUnlockStatus;
using enum RelativeTo;

static int UnlockTierOf(int index) {
    return GameConfig::m_artifactMetagameConfig->GetArtifactSecondaryEffectSlotUnlockTier(index);
}

namespace {

/// With an outline, since these stand on dark grounds.
class NewsBadge final : public UICNotificationSingle {
  public:
    TYPE_NAME(NewsBadge)
    void Construct(UIComponent* parent) {
        UICNotificationSingle::Construct(parent, NewNotification, 0);
        m_notificationText->SetOutline("6b170f");
    }
};

}  // namespace

// --- Small

const char* UIArtifactSecondaryEffectSlot::GetSlotNumberSpriteName(int index) {
    if (index == 2) return "artifact_attunement_effect_third";
    return index == 1 ? "artifact_attunement_effect_second" : "artifact_attunement_effect_first";
}

void UIArtifactSecondaryEffectSlot::Construct(UIComponent* parent, const std::string& artifactId, int index) {
    UICanvas::Construct(parent);
    m_artifactId = artifactId;
    m_index = index;
}

void UIArtifactSecondaryEffectSlot::UpdateStatus(const ArtifactInventoryItem& item) {
    const auto statusOf = [this](const ArtifactInventoryItem& of) {
        return of.GetSecondaryEffectIndexUnlockStatus(m_index);
    };
    if (m_shown && m_shown->tier == item.tier && statusOf(*m_shown) == statusOf(item)) return;
    const bool opens =
        m_shown && m_lock && statusOf(*m_shown) == Status::Locked && statusOf(item) != Status::Locked;
    m_shown = New<ArtifactInventoryItem>(item);
    if (!opens) return Build();
    m_lock->Break({this, &UIArtifactSecondaryEffectSlot::Build}, this);
}

void UIArtifactSecondaryEffectSlot::Build() {
    if (m_body) m_body->DestroyNow();
    m_body = New<UICanvas>(this);
    const Status status = m_shown->GetSecondaryEffectIndexUnlockStatus(m_index);
    const char* plate = status == Status::Locked              ? "artifact_attunement_slot_locked"
                        : status == Status::UnlockedAndActive ? "artifact_attunement_slot_active"
                                                              : "artifact_attunement_slot_empty";
    New<UIMirroredFittedSprite>(m_body, SpriteS::GetFrame(plate));
    const UIPlace corner{
        .width = 0.45 * ParentWidth, .height = 0.45 * ParentWidth, .align = {1, 1}, .depth = -6};
    if (status == Status::Locked) {
        UIArtifactTierAndLevelBadge::AddLocked(
            m_body, {.width = 0.6 * ParentWidth, .height = 0.6 * ParentWidth, .depth = -2},
            UnlockTierOf(m_index), false);
        m_lock = Add<UILock>(m_body, corner);
    } else {
        const bool isActive = status == Status::UnlockedAndActive;
        auto* number = Add<UICSpriteFitted>(
            m_body.Get(), {.width = 0.55 * ParentWidth, .height = 0.55 * ParentHeight, .depth = -2},
            SpriteS::GetFrame(GetSlotNumberSpriteName(m_index)));
        if (!isActive) ShowAs(number, PictureLook::Grey);
        if (isActive && Settings::HasUnseenArtifactTierUp(m_artifactId) == -1)
            Add<UICSpriteFitted>(m_body.Get(), corner, SpriteS::GetFrame("selected_mark"));
        else
            Add<NewsBadge>(m_body, {.align = {1, 1}, .depth = -6})->Blink(0.3f, 1);
    }
    if (m_actualWidth > 0) Update();
}

// --- A row

namespace {

constexpr const char *kWhiteText = "#FFFFFF", *kGreenText = "#00FF00", *kRangeText = "#8fb0a6",
                     *kLockedText = "#849B97";

std::string Colored(const char* color, const std::string& text) {
    return std::string("<color=") + color + ">" + text + "</color>";
}

int DecimalsOf(const std::string& number) {
    const size_t point = number.find_first_of(".,");
    return point == std::string::npos ? 0 : static_cast<int>(number.size() - point - 1);
}

/// The edge of what works.
void DrawGreenFrame(UIComponent* c) {
    const auto shortest = static_cast<float>(UIManager::ScreenShortestSize());
    UIPainter painter(c);
    painter.Stroke(painter.RoundedRect(0.014f * shortest, 4), VerticalGradient{"379b00", "abf93c"},
                   0.005f * shortest);
}

}  // namespace

void UIArtifactSecondaryEffectRow::Construct(UIComponent* parent,
                                             const ArtifactSecondaryEffectMetaData* effect, int index) {
    UICanvas::Construct(parent, false, "ArtifactSecondaryEffectRow");
    m_effect = effect;
    m_index = index;
    m_text = Add<Corbeline::UICTextbox>(
        this,
        {.width = 0.82 * ParentWidth, .height = 0.86 * ParentHeight, .align = {0.83f, 0.5f}, .depth = -2}, "",
        BMUIConfig::GetContentWhiteFontData(), Align::MidlineLeft);
    m_text->SetMinMaxFontSize(0.018f, Between(0.03, 0.036).Now(), ScreenHeight);
    m_iconPlace = Add<UICanvas>(
        this,
        {.width = 0.108 * ParentWidth, .height = 0.108 * ParentWidth, .align = {0.01f, 0.5f}, .depth = -3});
    m_corner = Add<UICanvas>(this, {.width = 0.06 * ParentWidth,
                                    .height = 0.06 * ParentWidth,
                                    .align = {1, 1},
                                    .offset = {0.1, 0.35, OwnWidth},
                                    .depth = -4});
}

UICSpriteFitted* UIArtifactSecondaryEffectRow::SetIcon(const char* sprite, double size) {
    return Add<UICSpriteFitted>(m_iconPlace.Get(),
                                {.width = size * ParentWidth, .height = size * ParentHeight},
                                SpriteS::GetFrame(sprite));
}

void UIArtifactSecondaryEffectRow::Clear(Corner corner, bool hasFrame) {
    StopTweens();
    if (m_countUp) TweenS::RemoveComponent(m_countUp, false);
    m_iconPlace->DestroyChildren();
    m_corner->DestroyChildren();
    m_attuningResult = 0;
    if (hasFrame) {
        SetDrawHandler(&DrawGreenFrame);
    } else {
        RemoveDrawHandler();
        UIPainter{this};
    }
    if (corner == Corner::Mark) New<UICSpriteFitted>(m_corner, SpriteS::GetFrame("selected_mark"));
    if (corner == Corner::News) New<NewsBadge>(m_corner)->Blink(0.3f, 1);
}

std::string UIArtifactSecondaryEffectRow::Describe(const std::string& value, const char* color,
                                                   const std::string& range) const {
    return I18n::Translate(
        m_effect->effectId + "_secondary_effect_description",
        {value + Texts::UnitOf(m_effect->valueUIType), color, range, "<color=#FFFFFF>", "</color>"});
}

std::string UIArtifactSecondaryEffectRow::RangeTo(const std::string& top) const {
    const std::string& kind = m_effect->valueUIType;
    return "(" + Texts::FormatDescriptionVal(m_effect->baseVal, kind) + "-" + top + Texts::UnitOf(kind) + ")";
}

void UIArtifactSecondaryEffectRow::ShowLockedOrUnattuned(const ArtifactInventoryItem& item, bool isLocked) {
    Clear(isLocked ? Corner::Empty : Corner::News, false);
    const std::string& kind = m_effect->valueUIType;
    const std::string range = "(" + Texts::FormatDescriptionVal(m_effect->baseVal, kind) + "-" +
                              Texts::FormatDescriptionVal(m_effect->GetMaxValue(item.tier), kind);
    const char* color = isLocked ? kLockedText : kWhiteText;
    m_text->SetColor(isLocked ? kLockedText : "#00cea9");
    m_text->SetText(Describe(range, color, Colored(color, ")")));
    if (isLocked) {
        auto* button = Add<UICButton>(m_iconPlace.Get(), {.margins = 0}, LOCKED_SECONDARY_EFFECT_PRESSED,
                                      nullptr, m_index);
        button->RemoveDrawHandler();
        UIArtifactTierAndLevelBadge::AddLocked(button, {}, UnlockTierOf(m_index), true);
    } else {
        ShowAs(SetIcon(UIArtifactSecondaryEffectSlot::GetSlotNumberSpriteName(m_index), 0.8),
               PictureLook::Grey);
    }
    if (m_actualWidth > 0) Update();
}

void UIArtifactSecondaryEffectRow::ShowAccepted(const ArtifactInventoryItem& item, int tierBefore) {
    const Status status = item.GetSecondaryEffectIndexUnlockStatus(m_index);
    if (status != Status::UnlockedAndActive) return ShowLockedOrUnattuned(item, status == Status::Locked);
    const std::string& kind = m_effect->valueUIType;
    const double top = m_effect->GetMaxValue(item.tier);
    const double before = tierBefore >= 0 ? m_effect->GetMaxValue(tierBefore) : top;
    Clear(before != top ? Corner::News : Corner::Mark, true);
    SetIcon(UIArtifactSecondaryEffectSlot::GetSlotNumberSpriteName(m_index), 0.8);
    m_text->SetColor("#00cea9");
    const float value = m_effect->CalculateSecondaryEffectValue(m_index, item.tier, item.attunements);
    CountUp(Texts::FormatDescriptionVal(value, kind), before, top);
    if (m_actualWidth > 0) Update();
}

/// The rows count one after the other.
void UIArtifactSecondaryEffectRow::CountUp(const std::string& value, double from, double to) {
    constexpr float kSeconds = 2, kFirst = 0.4f;
    const std::string& kind = m_effect->valueUIType;
    const auto withRange = [this, value](const char* color, const std::string& top) {
        return Describe(value, kWhiteText, " " + Colored(color, RangeTo(top)));
    };
    const std::string last = withRange(kRangeText, Texts::FormatDescriptionVal(to, kind));
    if (from == to) return m_text->SetText(last);
    const int decimals = std::max(DecimalsOf(Texts::FormatDescriptionVal(from, kind)),
                                  DecimalsOf(Texts::FormatDescriptionVal(to, kind)));
    const auto show = [this, withRange, decimals](float top) {
        if (m_text)
            m_text->SetText(
                withRange(kWhiteText, Texts::FormatDescriptionVal(top, m_effect->valueUIType, decimals)));
    };
    show(static_cast<float>(from));
    m_countUp =
        TweenS::AddFloatTween(m_entity, TweenStyle::Linear, static_cast<float>(from), static_cast<float>(to),
                              kSeconds, kSeconds * static_cast<float>(m_index) + kFirst, {this, show});
    m_countUp->removeComponentAtFinish = true;
    TweenS::AddTweenEndEventListener(m_countUp, {this, [this, last] {
                                                     if (m_text) m_text->SetText(last);
                                                 }});
}

void UIArtifactSecondaryEffectRow::ShowOffer(const ArtifactInventoryItem& item) {
    const Artifacts::ArtifactAttunementValues &offer = *item.pendingAttunements, *own = item.attunements;
    const Status status = item.GetSecondaryEffectIndexUnlockStatus(m_index, &offer);
    if (status != Status::UnlockedAndActive) return ShowLockedOrUnattuned(item, status == Status::Locked);
    const std::string& kind = m_effect->valueUIType;
    const std::string range =
        " " +
        Colored(kRangeText, RangeTo(Texts::FormatDescriptionVal(m_effect->GetMaxValue(item.tier), kind)));
    // A higher tier makes both stronger in battles, whenever they were rolled.
    const float value = m_effect->CalculateSecondaryEffectValue(m_index, item.tier, &offer);
    Clear(Corner::Empty, false);
    m_text->SetColor("#00cea9");
    if (item.GetSecondaryEffectIndexUnlockStatus(m_index, own) != Status::UnlockedAndActive) {
        SetIcon("artifact_attunement_new_icon", 0.85);
        m_text->SetText(Describe(Texts::FormatDescriptionVal(value, kind), kGreenText, range));
    } else {
        // What chance gave counts: more steps may look the same.
        const auto rollOf = [place = static_cast<size_t>(m_index)](const auto& values) {
            return place < values.rolls.size() ? values.rolls[place] : 0;
        };
        const int gain = rollOf(offer) - rollOf(*own);
        m_attuningResult = gain > 0 ? 1 : gain < 0 ? -1 : 0;
        if (gain)
            SetIcon(gain > 0 ? "artifact_attunement_effect_upgrade" : "artifact_attunement_effect_downgrade",
                    0.85);
        const auto change = gain > 0   ? Texts::Change::Better
                            : gain < 0 ? Texts::Change::Worse
                                       : Texts::Change::None;
        const float ownValue = m_effect->CalculateSecondaryEffectValue(m_index, item.tier, own);
        m_text->SetText(Describe(Texts::FormatValueChangeDescriptionVal(ownValue, value, kind, change),
                                 kWhiteText, range));
    }
    if (m_actualWidth > 0) Update();
}

// --- A new roll comes in

void UIArtifactSecondaryEffectRow::ActivateResultReceivedAnimation(float delay) {
    constexpr float kAfterLight = 0.12f, kUnfolds = 0.167f, kUp = 0.0833f, kDown = 0.1666f;
    if (m_actualWidth <= 0) return;
    const auto tween = [this](UIComponent* part, TweenedProperty property, TweenStyle style, Vector3 from,
                              Vector3 to, float seconds, float after) {
        m_tweens.emplace_back(
            TweenS::AddTransformTween(part->m_TC, property, style, from, to, seconds, after, true));
    };
    const float start = delay + kAfterLight;
    for (UIComponent* part :
         {static_cast<UIComponent*>(m_text.Get()), static_cast<UIComponent*>(m_iconPlace.Get())})
        TransformS::SetScale(part->m_TC, {1, 0, 1});
    tween(m_text, TweenedProperty::Scale, TweenStyle::BackOut, {1, 0, 1}, Vector3(1), kUnfolds, start);
    tween(m_iconPlace, TweenedProperty::Scale, TweenStyle::Linear, {1, 2.2f, 1}, Vector3(1), kUnfolds, start);

    auto* light = Add<UICanvas>(this, {.height = 0.9 * ParentHeight, .depth = -8});
    light->SetDrawHandler(UIDrawHandlers::Filled(HorizontalGradient{"7df5ff00", "d8fbffcc"}));
    light->Update();
    light->FadeTo({.to = 0, .from = 1, .seconds = 0.25f, .after = delay, .then = {light, [light] {
                                                                                      light->Destroy();
                                                                                  }}});

    if (m_attuningResult == 0) return;
    const Vector3 rest = m_iconPlace->m_TC->transform->LocalPosition();
    const Vector3 bumped =
        rest + Vector3(0, 0.2f * static_cast<float>(m_attuningResult) * m_iconPlace->GetActualHeight(), 0);
    float at = start + kUnfolds + 1.2f * delay + 1.5f;
    for (int i = 0; i < 2; ++i, at += kUp + kDown) {
        tween(m_iconPlace, TweenedProperty::Position, TweenStyle::Linear, rest, bumped, kUp, at);
        tween(m_iconPlace, TweenedProperty::Position, TweenStyle::Linear, bumped, rest, kDown, at + kUp);
    }
}

void UIArtifactSecondaryEffectRow::StopTweens() {
    bool wasRunning = false;
    for (Handle<TweenC>& tween : m_tweens) {
        if (!tween) continue;
        wasRunning = true;
        TweenS::RemoveComponent(tween, false);
    }
    m_tweens.clear();
    if (!wasRunning) return;
    TransformS::SetScale(m_text->m_TC, Vector3(1));
    TransformS::SetScale(m_iconPlace->m_TC, Vector3(1));
    Update();
}

}  // namespace Brindlemark
