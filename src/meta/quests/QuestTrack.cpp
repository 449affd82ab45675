#include "meta/quests/QuestTrack.h"

#include <algorithm>

#include "base/Numbers.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "framework/Main.h"
#include "framework/SpriteS.h"
#include "meta/widgets/Badges.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using Data::QuestTierState;
using enum RelativeTo;

// --- A chest

void UIDailyQuestListingRewardChest::Construct(UIComponent* parent, int index, int pointsRequired,
                                               UITextBase* number, QuestTierState state) {
    UICButton::Construct(parent, UIQuestTrack::ACTION_QUEST_PROGRESSION_REWARD_CHEST_PRESSED,
                         UIConfig::WoodMaterial(), Any(index));
    SetMargins(0);
    RemoveDrawHandler();
    m_pointsRequired = pointsRequired;
    m_number = number;
    m_state = state;
    m_chest = New<UIRig>(this, "Gacha_Template", "Quest", "Idle_1", true, -0.1f);
    ShowChest();
}

void UIDailyQuestListingRewardChest::ShowChest() {
    const bool isOpenable = m_state == QuestTierState::COMPLETED_NOT_CLAIMED;
    m_chest->SetLoopingAnimation(isOpenable                           ? "Push_to_open"
                                 : m_state == QuestTierState::CLAIMED ? "Open_empty"
                                                                      : "Idle_1");
    m_number->SetText(isOpenable ? I18n::Translate("quest_chest_open_prompt") : IntText(m_pointsRequired));
    FontColors colors = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow().colors;
    if (isOpenable) colors = {"ffffff", "", "000000", "ffea83", "ffb33a"};
    m_number->SetFontColors(colors);
    if (m_badge) m_badge->Destroy();
    if (!isOpenable) return;
    m_badge = New<UICNotificationSingle>(this, RewardNotification, 0);
    m_badge->SetOffset(-0.1f, -0.1f, OwnWidth);
    if (GetActualWidth() > 0) m_badge->Update();
    m_badge->Blink(0.3f, 1);
}

void UIDailyQuestListingRewardChest::UpdateState(QuestTierState state) {
    if (std::exchange(m_state, state) == state) return;
    ShowChest();
    if (state == QuestTierState::COMPLETED_NOT_CLAIMED) SoundManager::PlayUISound("/UIRewardNotification");
}

// --- The track

const UIQuestTrack::Chests& UIQuestTrack::Definitions() const {
    static const Chests kNone;
    const auto& config = GameConfig::m_questChestConfig;
    return config ? (*config).*m_period->chests : kNone;
}

float UIQuestTrack::ShareOf(int points) const {
    return m_length > 0 ? std::clamp(static_cast<float>(points) / static_cast<float>(m_length), 0.0f, 1.0f)
                        : 0;
}

void UIQuestTrack::Construct(UIComponent* parent, const Data::QuestPeriod& period,
                             const Data::QuestProgressDataObject& progress) {
    UICanvas::Construct(parent, false, "Quest track");
    m_period = &period;
    m_progress = &progress;
    for (const Data::QuestChestDataObject* chest : Definitions())
        m_length = std::max(m_length, chest->pointsRequired);
    const int points = State().*period.points;
    m_number = m_second = m_main = static_cast<float>(points);

    auto* chests = Add<UICanvas>(this, {.height = 0.7 * ParentHeight, .align = {.y = 1}});
    auto* row = Add<UICanvas>(this, {.height = 0.3 * ParentHeight, .align = {.y = 0}});
    auto* ground = Add<UICanvas>(row, {.height = 0.56 * ParentHeight, .align = {.y = 1}});
    ground->SetDrawHandler(&UIDrawHandlers::BlackBackgroundDrawhandler);
    m_bar = Add<UISimpleProgressBarChunk>(ground, {.margins = {0.09, OwnHeight}});
    m_icon = Add<UICSpriteFitted>(chests,
                                  {.width = 0.62 * ParentHeight,
                                   .height = 0.62 * ParentHeight,
                                   .align = {0, 0},
                                   .offset = {-0.5, 0.02, OwnWidth},
                                   .depth = -4},
                                  SpriteS::GetFrame(QuestLook::Of(period.questType).icon));
    m_points = AddNumber(row, points, 0, 1);
    m_points->SetFontColors({"ffffff", "000000", "000000", "e89a00", "ffd557"});
    for (size_t i = 0; i < Definitions().size(); ++i)
        AddChest(chests, row, i);
    const QuestLook& look = QuestLook::Of(period.questType);
    m_bar->SetProgressbarProperties(0, 0, look.Bar(), {"ffffff", "ffffff", "ffffff"});
    ShowPoints();
}

UITextBase* UIQuestTrack::AddNumber(UIComponent* bar, int number, float share, double height) {
    return Add<UICTextFitted>(bar,
                              {.width = 4 * ParentHeight,
                               .height = 0.62 * height * ParentHeight,
                               .align = {.x = 0.5, .y = 0},
                               .offset = {(share - 0.5) * ParentWidth, 0 * ParentHeight},
                               .depth = -15},
                              IntText(number), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UIQuestTrack::AddChest(UIComponent* chests, UIComponent* bar, size_t index) {
    const Data::QuestChestDataObject& chest = *Definitions()[index];
    const float share = ShareOf(chest.pointsRequired);
    auto* mark = Add<UICanvas>(bar, {.width = 0.1 * ParentHeight,
                                     .height = 0.62 * ParentHeight,
                                     .align = {0.5, 1},
                                     .offset = {(share - 0.5) * ParentWidth, 0.03 * ParentHeight},
                                     .depth = -2});
    mark->SetDrawHandler(UIDrawHandlers::Filled("7a4f27"));
    m_chests.emplace_back(Add<UIDailyQuestListingRewardChest>(
        chests,
        {.width = 1.3 * ParentHeight,
         .height = 1 * ParentHeight,
         .align = {0.5, 0},
         .offset = {(share - 0.5) * ParentWidth, 0 * ParentHeight},
         .depth = -3},
        static_cast<int>(index), chest.pointsRequired, AddNumber(bar, chest.pointsRequired, share, 0.9),
        StateOfChest(State(), *m_period, index, chest)));
}

void UIQuestTrack::UpdateChestStates() {
    for (size_t i = 0; i < m_chests.size() && i < Definitions().size(); ++i)
        m_chests[i]->UpdateState(StateOfChest(State(), *m_period, i, *Definitions()[i]));
}

// --- Points come in

void UIQuestTrack::StartExperienceGainAnimation() {
    constexpr float kFlight = 0.8f;
    m_delay = kFlight;
}

void UIQuestTrack::ShowPoints() {
    const auto length = static_cast<float>(std::max(m_length, 1));
    m_bar->SetProgressbarProperties(std::min(m_main / length, 1.0f), std::min(m_second / length, 1.0f));
    m_points->SetText(IntText(static_cast<int>(m_number)));
}

void UIQuestTrack::Step() {
    constexpr float kCounting = 0.35f, kSecond = 0.7f, kMain = 0.3f;  // the bar's in lengths for each second
    UICanvas::Step();
    if (m_delay < 0) return;
    const auto goal = static_cast<float>(State().*m_period->points);
    // What the server has refused goes at once.
    for (float* shown : {&m_number, &m_second, &m_main})
        *shown = std::min(*shown, goal);
    const float seconds = Main::m_gameDeltaTime;
    if (m_delay > 0) {
        m_delay = std::max(m_delay - seconds, 0.0f);
        m_countFrom = m_number;
        return;
    }
    const auto length = static_cast<float>(std::max(m_length, 1));
    // One after the other: the number, the light, the bar.
    if (m_number < goal) {
        m_number = std::min(m_number + (goal - m_countFrom) * seconds / kCounting, goal);
    } else if (m_second < std::min(goal, length)) {
        m_second = std::min(m_second + length * kSecond * seconds, goal);
    } else if (m_main < std::min(goal, length)) {
        m_main = std::min(m_main + length * kMain * seconds, goal);
    } else {
        m_delay = -1;
        UpdateChestStates();
    }
    ShowPoints();
}

}  // namespace Brindlemark
