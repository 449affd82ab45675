/*
 * Turns a quest or one tier of an achievement into a common content record and draws a list card
 * from it. An empty title marks the plain quests, and that choice runs through the whole card: its
 * height, its text layout, whether it opens an info view and what its button does. Fill builds the
 * children from the stored content alone, so a change means storing new content, destroying the
 * children and filling again. TurnTo wraps this in an animation and asks for the new content only
 * when the card is out of sight.
 */
#include "meta/quests/QuestCard.h"

#include "content/I18n.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "framework/SpriteS.h"
#include "framework/TransformS.h"
#include "meta/player/QuestManager.h"
#include "meta/widgets/Badges.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using Data::QuestTierState;
using enum RelativeTo;

// --- What it tells

QuestCardContent QuestCardContent::Of(const Data::QuestDataObject& quest,
                                      const Data::DailyWeeklyQuestProgressionStatusDataObject& status) {
    // The points of the quest become a resource reward, so the card shows them the same way as an
    // achievement's item.
    return {.id = quest.identifier,
            .title = {},
            .description = DescribeQuest(quest.description, quest.requiredAmount),
            .amount = status.currentAmount,
            .goal = quest.requiredAmount,
            .state = status.State(quest),
            .reward = New<GenericItemData>(std::string(ItemKinds::RESOURCE),
                                           QuestLook::Of(quest.questType).points, 0, quest.points)};
}

QuestCardContent QuestCardContent::Of(const QuestData& achievement, int tier) {
    const Data::AchievementTierData& data = achievement.GetTierData(tier);
    Ref<GenericItemData> reward = data.reward;
    if (reward && achievement.IsTierTitleReward()) {
        // The tier's data holds a reference to this reward. Setting the level on a copy keeps the
        // shared one unchanged.
        reward = New<GenericItemData>(*reward);
        // The level of a title reward is the tier, counted from 0.
        reward->upgradeLevel = tier;
    }
    return {.id = achievement.m_achievement->identifier,
            .title = I18n::Translate(achievement.m_achievement->identifier),
            .description = DescribeQuest(achievement.m_achievement->description, data.requiredAmount),
            .amount = achievement.Amount(),
            .goal = data.requiredAmount,
            .state = achievement.GetTierState(tier),
            .reward = reward,
            .tier = tier,
            .tiers = achievement.NumberOfTiers()};
}

// --- The card

void UIDailyQuestListElement::Construct(UIComponent* list, const QuestLook& look,
                                        const QuestCardContent& content, bool hasButtons) {
    UICanvas::Construct(list, false, "Quest");
    // Only the address is kept, so the look must outlive the card; the content is copied.
    m_look = &look;
    m_content = content;
    m_hasButtons = hasButtons;
    Place({.width = BMUIConfig::QuestBlockRelativeWidth * ParentWidth,
           .height = (content.title.empty() ? 0.1 : BMUIConfig::QuestBlockHToWRatio) * OwnWidth,
           .margins = 0,
           .depth = -10});
    Fill();
}

void UIDailyQuestListElement::Fill() {
    const bool isClaimed = m_content.state == QuestTierState::CLAIMED;
    // With buttons the body keeps to the left: 0.845 for it and 0.145 for the button leave 0.01 of
    // the width between them. Without buttons it stands in the middle.
    auto* body = Add<UICanvas>(this, {.width = 0.845 * ParentWidth, .align = {m_hasButtons ? 0 : 0.5, 0.5}});
    auto* panel = Add<UICQuestBackground>(body, {.margins = {0.035, OwnHeight}}, m_content.state);
    // Only cards with a title open the info view, and only where buttons are wanted; the action
    // carries the quest's id.
    if (m_hasButtons && !m_content.title.empty()) {
        body->SetTouchable();
        body->SetHitStateActionCall(ACTION_OPEN_QUEST_INFO, m_content.id);
    }
    AddTexts(Add<UICanvas>(panel, {.width = 0.83 * ParentWidth, .align = {.x = 0}, .depth = -2}));
    m_reward = Add<UICQuestReward>(panel, {.height = 0.92 * ParentHeight, .align = {0.985, 0.5}, .depth = -3},
                                   m_content.reward, isClaimed, *m_look);
    if (m_content.tiers > 1) AddTierBadge(panel);
    if (m_hasButtons) AddButton();
}

void UIDailyQuestListElement::AddTexts(UIComponent* area) {
    const bool isClaimed = m_content.state == QuestTierState::CLAIMED, hasTitle = !m_content.title.empty();
    // A goal of 1 has nothing between empty and full to show, and a claimed quest has the word
    // "Completed" in the bar's place.
    const bool hasBar = !isClaimed && m_content.goal > 1;
    // Shares of the height kept free for the title above and the bar or "Completed" below. The
    // description gets what remains of 0.94: with both, 0.94 - 0.3 - 0.36 = 0.28; with neither,
    // 0.94 - 0.04 = 0.9.
    const double top = hasTitle ? 0.3 : 0, bottom = hasBar || isClaimed ? 0.36 : 0.04;
    if (hasTitle) {
        FontData font = BMUIConfig::GetDefaultWhiteFontData();
        font.colors = {.color = isClaimed ? "cebda0" : "fff5d8", .shadow = "000000"};
        Add<UICTextFitted>(area,
                           {.width = 0.8 * ParentWidth,
                            .height = 0.27 * ParentHeight,
                            .align = {0.5, 1},
                            .offset = {0, -0.05, ParentHeight}},
                           m_content.title, font);
    }
    auto* text = Add<UICTextbox>(area,
                                 {.width = 0.94 * ParentWidth,
                                  .height = (0.94 - top - bottom) * ParentHeight,
                                  .align = {.y = 0},
                                  .offset = {0, bottom, ParentHeight}},
                                 m_content.description, BMUIConfig::GetQuestDescriptionFontData(isClaimed),
                                 Align::Center);
    // Of those with a title all are written alike, as the longest has room.
    text->SetMinMaxFontSize(0.01f, hasTitle ? 0.185f : 0.34f, ParentHeight);
    text->SetFontColors({.color = isClaimed ? m_look->text : "5b3408"});
    // Shared by the bar and "Completed", which never appear together. It ends at 0.08 + 0.29 =
    // 0.37 at most, about where the description begins.
    const UIPlace lower{.width = 0.72 * ParentWidth,
                        .height = (hasTitle ? 0.24 : 0.29) * ParentHeight,
                        .align = {.y = 0},
                        .offset = {0, 0.08, ParentHeight}};
    if (isClaimed) {
        FontData font = BMUIConfig::GetQuestCompletedFontData();
        font.colors = {.color = m_look->completed, .shadow = "000000"};
        Add<UICTextFitted>(area, lower, I18n::Translate("Completed"), font);
    } else if (hasBar) {
        Add<UICQuestProgressbar>(area, lower, m_content.amount, m_content.goal, m_look->Bar());
    }
}

void UIDailyQuestListElement::AddTierBadge(UIComponent* panel) {
    auto* badge = Add<UICSpriteFitted>(panel,
                                       {.width = 0.42 * ParentHeight,
                                        .height = 0.42 * ParentHeight,
                                        .align = {0, 1},
                                        .offset = {-0.1, 0.12, OwnHeight},
                                        .depth = -4},
                                       SpriteS::GetFrame("quest_badge_golden_ground"));
    // Tiers count from 0 inside and from 1 for the player, so tier 0 of 3 reads "1/3".
    Add<UICTextFitted>(badge, {.width = 0.72 * ParentWidth, .height = 0.5 * ParentHeight, .depth = -2},
                       std::to_string(m_content.tier + 1) + "/" + std::to_string(m_content.tiers),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UIDailyQuestListElement::AddButton() {
    const FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    const bool isClaimable = m_content.state == QuestTierState::COMPLETED_NOT_CLAIMED;
    // Achievements come by themselves.
    const bool canPress =
        isClaimable || (m_content.state == QuestTierState::NOT_COMPLETED && m_content.title.empty());
    auto* button = Add<UICButton>(
        this, {.width = 0.145 * ParentWidth, .margins = {0.035, OwnHeight}, .align = {1, 0.5}, .depth = -3},
        canPress ? QUEST_CARD_CLAIM_BUTTON_PRESSED : "", UIConfig::WoodMaterial(), Any(m_content.id));
    const auto label = [&](const char* key) {
        return Add<UICTextFitted>(button,
                                  {.width = 0.8 * ParentWidth, .height = 0.42 * ParentHeight, .depth = -2},
                                  I18n::Translate(key), font);
    };
    if (isClaimable) {
        button->SetDrawHandler(&UICQuestBackground::GoldDrawHandler);
        label("CLAIM");
        // Kept because BeginClaim lets these particles burst; the other kinds of button have none.
        m_particles = Add<UICQuestClaimParticles>(button, {.depth = -4});
        auto* badge = New<UICNotificationSingle>(button, RewardNotification, 0);
        badge->SetOffset(0.02f, 0.1f, ParentHeight);
    } else if (m_content.state == QuestTierState::CLAIMED) {
        std::vector<UIColor> bevels(std::begin(m_look->bevels), std::end(m_look->bevels));
        UIButtonDrawer::DrawCustomColoredButton(button,
                                                {m_look->panel, m_look->panel, ColorsByDirection(bevels)},
                                                ButtonBevelSize::Medium, ButtonEdgeSize::Medium, false);
        Add<UICSpriteFitted>(button, {.width = 0.6 * ParentHeight, .height = 0.6 * ParentHeight, .depth = -2},
                             SpriteS::GetFrame(m_look->claimedMark));
        // Nothing is left to do once the reward is claimed, so the button is only a mark.
        button->SetTouchableOff();
    } else if (m_content.title.empty()) {
        UIButtonDrawer::DrawButton(button, ButtonColorScheme::Green);
        label("quest_claim_go_label");
    } else {
        // An achievement still in progress shows the same label as a quest, but in dull colours
        // and without touch.
        UIButtonDrawer::DrawCustomColoredButton(
            button,
            {"835F3C",
             "977450",
             {"97714A", "9F8872", "9C7E5F", "967554", "8B6844", "7F5F3F", "79593B", "8B6844"}},
            ButtonBevelSize::Medium, ButtonEdgeSize::Medium, false);
        label("quest_claim_go_label")->SetFontColors({.color = "9D8872", .shadow = "000000"});
        button->SetTouchableOff();
    }
}

// --- Changes

void UIDailyQuestListElement::ShowContent(const QuestCardContent& content) {
    // A turn under way fetches its own content at the halfway point, so a change that arrives
    // meanwhile is left to it rather than rebuilding the card in mid-animation.
    if (m_isTurning) return;
    m_content = content;
    DestroyChildren();
    Fill();
    Update();
}

void UIDailyQuestListElement::BeginClaim() {
    DisableTouchAreas();
    // Taking the particles out of the member makes the burst happen once, even if this is called
    // again before the card is refilled.
    if (m_particles) std::exchange(m_particles, nullptr)->ClaimBurst();
}

// Shrinks the card for 0.5 seconds, swaps its content and grows it again for 0.5. The function
// given is called once, between the two halves; if it answers nothing, the card removes itself
// from the list.
void UIDailyQuestListElement::TurnTo(std::function<std::optional<QuestCardContent>()> next) {
    constexpr float kHalf = 0.5f;
    // A second call during the first half is dropped together with its function.
    if (std::exchange(m_isTurning, true)) return;
    BeginClaim();
    const auto comeBack = [this, next = std::move(next)] {
        // Must come before ShowContent, which ignores new content while the card is turning.
        m_isTurning = false;
        const std::optional<QuestCardContent> content = next();
        if (!content) {
            // Taken before the card is destroyed, since its members mustn't be used afterwards.
            // The list then closes the gap through the local reference.
            const Ref<UIComponent> list = m_parent;
            DestroyNow();
            return list->Update();
        }
        // The card is at scale 0 here. Full scale is restored for filling and layout, and the
        // growing animation then starts from 0 again.
        TransformS::SetScale(m_TC, 1);
        ShowContent(*content);
        ScaleTo({.to = 1, .from = 0, .seconds = kHalf, .style = TweenStyle::QuadIn});
    };
    ScaleTo({.to = 0, .seconds = kHalf, .style = TweenStyle::QuadIn, .then = {this, comeBack}});
}

}  // namespace Brindlemark
