#include "meta/quests/QuestWidgets.h"

#include <algorithm>
#include <numbers>

#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/player/QuestManager.h"
#include "meta/quests/QuestBanners.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/Timers.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using Data::QuestTierState;
using enum RelativeTo;

// --- Looks

static constexpr QuestLook kLooks[] = {
    {.questType = "daily",
     .title = "Daily",
     .points = "QuestProgression",
     .icon = "resource_questdaily_icon",
     .claimedMark = "selected_mark_blue",
     .barTop = "00aeff",
     .barBottom = "0062cf",
     .panel = "0e476c",
     .text = "5cc4e8",
     .completed = "00d2ff",
     .number = "9FB6C7",
     .tint = "0F5CDB",
     .bevels = {"00aeff", "8ef0ff", "00d2ff", "00aeff", "00aeff", "0082e7", "0062cf", "0082e7"}},
    {.questType = "weekly",
     .title = "Weekly",
     .points = "WeeklyQuestProgression",
     .icon = "resource_questweekly_icon",
     .claimedMark = "selected_mark_teal",
     .barTop = "00ccbb",
     .barBottom = "00756b",
     .panel = "00544b",
     .text = "4fcfc2",
     .completed = "01dcca",
     .number = "A2BEBB",
     .tint = "26CF90",
     .bevels = {"00ccbb", "b1fff9", "00ffea", "00ccbb", "00998c", "00998c", "00756b", "00998c"}},
    {.questType = "seasonal",
     .title = "Seasonal Challenges",
     .points = "SeasonalQuestProgression",
     .icon = "resource_questseasonal_icon",
     .claimedMark = "selected_mark_gold",
     .barTop = "D24123",
     .barBottom = "702112",
     .panel = "531C11",
     .text = "e89b88",
     .completed = "ff8a70",
     .number = "C77462",
     .tint = "B72204",
     .bevels = {"e3421e", "FF8468", "E86F54", "CF6047", "994C3B", "994C3B", "793F31", "94402E"}},
    {.questType = "achievement",
     .title = "Achievements",
     .points = "",
     .icon = "resource_questweekly_icon",
     .claimedMark = "selected_mark_gold",
     .barTop = "FFe379",
     .barBottom = "BC7C00",
     .panel = "724c16",
     .text = "e8c65a",
     .completed = "f9cd15",
     .number = "cdbb95",
     .tint = "FFD800",
     .bevels = {"ffba00", "fff2c7", "ffd855", "ffba00", "ffba00", "e99900", "ce7900", "e99900"}},
};
static_assert(std::ranges::all_of(Data::QUEST_PERIODS, [](const Data::QuestPeriod& period) {
    return std::ranges::count(kLooks, period.questType, &QuestLook::questType) == 1;
}));

const QuestLook& QuestLook::Of(std::string_view questType) {
    const auto found = std::ranges::find(kLooks, questType, &QuestLook::questType);
    return found == std::end(kLooks) ? kLooks[0] : *found;
}

std::string DescribeQuest(const std::string& key, int goal) {
    // As a number: some texts have another form for one.
    return ReplaceAll(I18n::Translate(key, {goal}), "{0}", IntText(goal));
}

static FontData White(const char* color = "ffffff") {
    FontData font = BMUIConfig::GetDefaultWhiteFontData();
    font.colors = {.color = color, .shadow = "000000"};
    return font;
}

// --- The panel

static void DrawPanel(UIComponent* c, const UIPaint& body, const ColorsByDirection& bevels,
                      const char* paper) {
    UIPainter painter(c);
    const Points outline = painter.CutRect(UIConfig::DefaultMaterial()->m_roundedRectRadiusDefault);
    painter.Fill(
        outline, body,
        paper ? UILook{.material = ResourceManager::GetMaterial(std::string(paper)), .uv = c->GetUVRect()}
              : UILook{});
    painter.Stroke(outline, bevels,
                   ButtonEdgeSize::Medium.share * static_cast<float>(UIManager::ScreenShortestSize()),
                   {.depth = -0.1f});
}

void UICQuestBackground::GoldDrawHandler(UIComponent* c) {
    static const ColorsByDirection kBevels{"ffba00", "fff2c7", "ffd855", "ffba00",
                                           "ffba00", "e99900", "e99900", "e99900"};
    DrawPanel(c, VerticalGradient{"ffd557", "e89a00"}, kBevels, nullptr);
}

void UICQuestBackground::Construct(UIComponent* parent, QuestTierState state) {
    UICanvas::Construct(parent);
    if (state == QuestTierState::COMPLETED_NOT_CLAIMED) return SetDrawHandler(&GoldDrawHandler);
    const char* body = state == QuestTierState::CLAIMED ? "75655d" : "d1bb97";
    SetDrawHandler(UIDrawDelegate(nullptr, [body](UIComponent* c) {
        static const ColorsByDirection kBevels{"C7B693", "C7B693", "E5D9C5", "DDCFB4",
                                               "BBAA84", "745F43", "745F43", "A59373"};
        DrawPanel(c, body, kBevels, "PaperMaterial_Material");
    }));
}

// --- The light

void UICQuestClaimParticles::Construct(UIComponent* parent) {
    UICanvas::Construct(parent);
}

void UICQuestClaimParticles::Layout() {
    UICanvas::Layout();
    if (!m_idleParticles) m_idleParticles = CreateParticle("EffectQuestClaimGlow_Template", 0.1f);
}

PrefabC* UICQuestClaimParticles::CreateParticle(const char* name, float scale) {
    return ShowParticles(this, std::string(name), scale * m_actualHeight);
}

void UICQuestClaimParticles::ClaimBurst() {
    if (m_idleParticles) PrefabS::RemoveComponent(m_idleParticles);
    CreateParticle("EffectQuestClaimBurst_Template", 0.12f);
}

// --- The bar

void UICQuestProgressbar::Construct(UIComponent* parent, int amount, int goal,
                                    const ProgressBarColors& colors) {
    UICanvas::Construct(parent);
    const bool isComplete = amount >= goal;
    const float share =
        std::clamp(static_cast<float>(amount) / static_cast<float>(std::max(goal, 1)), 0.0f, 1.0f);
    New<UISimpleProgressBarChunk>(this)->SetProgressbarProperties(share, share, colors, colors);
    FontData font = White();
    if (isComplete) font.colors = {"ffffff", "", "000000", "ffed93", "ffb503"};
    Add<UICTextFitted>(
        this, {.height = (isComplete ? 1.15 : 0.85) * ParentHeight, .depth = -2},
        isComplete ? I18n::Translate("Completed") : IntText(std::min(amount, goal)) + " / " + IntText(goal),
        font);
}

// --- The reward

void UICQuestReward::Construct(UIComponent* parent, const GenericItemData* reward, bool isClaimed,
                               const QuestLook& look) {
    UICanvas::Construct(parent, false, "Reward");
    Place({.width = 1 * OwnHeight});
    if (!isClaimed)
        Add<UICSpriteFitted>(this, {.width = 1.2 * ParentHeight, .height = 1.2 * ParentHeight, .depth = 0.5f},
                             SpriteS::GetFrame("quest_reward_glow"));
    if (!reward) return;
    ItemLook picture = LookOf(*reward);
    const bool isCounted =
        reward->category == ItemKinds::RESOURCE || reward->category == ItemKinds::GENERIC_ARTIFACT_FRAGMENT;
    picture.width = isCounted ? 0.9f : 1;
    picture.height = 0.95f;
    picture.offset = {0, isCounted ? 0.1f : reward->category == ItemKinds::TITLE ? 0.35f : 0.02f};
    auto* item = New<UIItemPicture>(this, picture);
    if (isClaimed) {
        for (const Handle<UISpriteBase>& sprite : item->m_sprites)
            if (sprite) Apply(sprite, {look.tint, 0.3f, -1, -0.2f, 0.2f});
    }
    if (isCounted)
        Add<UICTextFitted>(
            this, {.width = 1.1 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.y = 0}, .depth = -4},
            IntText(reward->amount),
            isClaimed ? White(look.number) : BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UICQuestReward::MoveRewardToPos(Vector3 target, Delegate<void()> arrived) {
    constexpr float kSwells = 0.3f, kWaits = 0.8f, kFlies = 0.5f;
    ScaleTo({.to = 1.15f, .seconds = kSwells, .style = TweenStyle::BackInOut});
    TweenC* flight =
        TweenS::AddTransformTween(m_TC, TweenedProperty::Position, TweenStyle::QuadIn,
                                  m_TC->transform->Position(), target, kFlies, kWaits, true, true);
    TweenS::AddTweenEndEventListener(flight, {this, [this, arrived = std::move(arrived)] {
                                                  DestroyNow();
                                                  arrived();
                                              }});
}

// --- The countdown

void UIQuestTimerBanner::Construct(UIComponent* parent, const DateTime& end, UIColor color) {
    UICanvas::Construct(parent, false, "Quest timer");
    auto* ground = New<UICanvas>(this);
    ground->SetDrawHandler({nullptr, [color](UIComponent* c) {
                                UIPainter painter(c);
                                const Points outline = painter.RoundedRect(c->GetActualHeight() / 2, 8);
                                painter.Fill(outline, color);
                                painter.Stroke(outline, "38211a", 0.07f * c->GetActualHeight(),
                                               {.depth = -0.1f});
                            }});
    m_content = Add<UICanvas>(this, {.margins = {0.35, 0.35, 0.08, 0.08, OwnHeight}, .depth = -1});
    if (Corbeline::ServerTime::SecondsLeft(end) < 1) return;
    Add<UIAnimatedClock>(m_content,
                         {.width = 1.1 * ParentHeight, .height = 1.1 * ParentHeight, .align = {.x = 0}});
    auto* beside = Add<UICanvas>(m_content, {.margins = {1.25, 0, 0, 0, OwnHeight}});
    auto* time = Add<UICTimerText>(beside, {.depth = -1}, Corbeline::ServerTime::SecondsLeft(end),
                                   BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(),
                                   I18n::Translate("quests_new_in") + " ");
    time->SetTimerDelegates({this, [end] { return std::max(Corbeline::ServerTime::SecondsLeft(end), 0); }});
}

void UIQuestTimerBanner::ShowThatSeasonHasEnded() {
    m_content->DestroyChildren();
    New<UICTextFitted>(m_content, I18n::Translate("season_has_ended"),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    Update();
}

// --- What is complete

void UICQuestNotificationBanner::Construct(UIComponent* parent, const QuestNotificationQueueEntry& entry) {
    UICanvas::Construct(parent, true, "Quest banner");
    const QuestLook& look = QuestLook::Of(entry.questType);
    auto* panel = New<UICQuestBackground>(this, QuestTierState::COMPLETED_NOT_CLAIMED);
    Add<UICSpriteFitted>(panel,
                         {.width = 0.75 * ParentHeight,
                          .height = 0.75 * ParentHeight,
                          .align = {0, 0.5},
                          .offset = {-0.45, 0, OwnHeight},
                          .depth = -3},
                         SpriteS::GetFrame("quest_badge_double_golden"));
    auto* texts = Add<UICanvas>(panel, {.margins = {0.5, 1.25, 0.1, 0.1, OwnHeight}});
    const bool hasHeader = !entry.header.empty();
    if (hasHeader) {
        auto* header = Add<UICTextFitted>(texts, {.height = 0.42 * ParentHeight, .align = {.y = 1}},
                                          entry.header, BMUIConfig::GetQuestNameFontData());
        header->SetTextAlign(Align::Left);
    } else {
        Add<UICQuestProgressbar>(texts, {.height = 0.34 * ParentHeight, .align = {.y = 0}}, 100, 100,
                                 look.Bar());
    }
    auto* description = Add<UICTextbox>(
        texts, {.height = 0.56 * ParentHeight, .align = {.y = hasHeader ? 0.0 : 1.0}}, entry.description,
        BMUIConfig::GetQuestDescriptionFontData(false), hasHeader ? Align::Left : Align::Center);
    description->SetMinMaxFontSize(0, 0.6f, OwnHeight);
    Add<UICQuestReward>(
        panel,
        {.height = 0.84 * ParentHeight, .align = {1, 0.5}, .offset = {-0.15, 0, OwnHeight}, .depth = -3},
        entry.reward, false, look);
}

}  // namespace Brindlemark
