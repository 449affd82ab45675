#include "meta/events/UISkirmishBattleState.h"

#include "content/I18n.h"
#include "data/Gacha.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/events/SkirmishResults.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/ModeBanners.h"
#include "meta/widgets/UIRewardScreenContainer.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UISkirmishBattleState::Construct(BattleState* state, int wave, int day) {
    UIModeBattleState::Construct(state);
    m_wave = wave;
    m_day = day;
}

std::string UISkirmishBattleState::WaveText() const {
    return I18n::Translate("wave") + " " + std::to_string(m_wave + 1);
}

void UISkirmishBattleState::CreateSkirmishEnterUI() {
    ShowEntryCard({.portrait = "event_skirmish_portrait",
                   .title = NameOfEvent(ModeRow::Of(GameMode::SKIRMISH)),
                   .titleColor = "f6ae41",
                   .subtitle = WaveText()});
}

UICPlayerBanner* UISkirmishBattleState::MakeOpponentBanner(const UIPlace& place,
                                                           Data::PlayerProfileData* profile) {
    return Add<UICSkirmishBanner>(m_opponentBannerCanvas, place, profile);
}

// --- The result

void UISkirmishBattleState::CreateBattleResultText(BattleFight::EndResult endResult) {
    constexpr const char* kWords[] = {"CLEARED", "DEFEATED", "DRAW"};
    BeginResult(endResult);
    const float top =
        BMUIConfig::BattleEndResultTextCanvasMarginTop + (1 - BMUIConfig::BattleEndScreenHeight()) / 2;
    auto* list = Add<UIVerticalList>(
        this, {.margins = {0, 0, top, 0, ScreenShortest}, .align = {.y = 0.7f}, .depth = -125});
    list->SetSpacing(-0.02f, ScreenShortest);
    m_resultTextCanvas = list;
    Add<Corbeline::UICSpriteFitted>(list, {.width = 1 * OwnHeight, .height = 0.1 * ScreenShortest},
                                    SpriteS::GetFrame("side_tab_icon_event_skirmish_on"));
    m_waveText = Add<Corbeline::UICTextFitted>(
        list, {.width = 1 * ScreenWidth, .height = 0.06 * ScreenShortest}, WaveText(),
        BMUIConfig::GetCustomFontDataWithOutlineAndShadow("fbfbef", 0, "3d4048", "3d4048"));
    const int result = static_cast<int>(endResult);
    m_resultText = Add<Corbeline::UICTextFitted>(
        list, {.width = 1 * ScreenWidth, .height = 0.15 * ScreenShortest}, I18n::Translate(kWords[result]),
        BMUIConfig::GetBattleEndResultFontData(result));
    list->Update();
    list->ScaleTo({.to = 0.75f, .from = 0.35f, .seconds = 0.5f, .style = TweenStyle::ElasticOut});
}

void UISkirmishBattleState::CreateSkirmishResultUI(bool won) {
    ShowResults([this, won](UIComponent* container) {
        auto* results = New<UIBlockSkirmishBattleResults>(container, m_wave, won);
        results->m_tweenResultText = {this, &UISkirmishBattleState::TweenResultTextInPlace};
        results->m_tweenCompleteTexts = {this, &UISkirmishBattleState::TweenCompleteTextsIn};
        return results;
    });
    if (m_rewards) SetBattleRewards(m_rewards);
    if (!won) SayHowToGoOn(m_centerContainer);  // after a victory it goes on by itself
}

void UISkirmishBattleState::SetBattleRewards(Data::ClaimedPlayerGachaData* rewards) {
    m_rewards = rewards;
    if (m_results) static_cast<UIBlockSkirmishBattleResults&>(*m_results).RewardsAreThere();
}

void UISkirmishBattleState::TweenCompleteTextsIn() {
    constexpr float kTurn = 0.25f, kFirst = 0.5f;
    if (!m_waveText || !m_resultText) return;
    const Handle<UITextBase> wave = m_waveText, result = m_resultText;
    const auto change = [](const Handle<UITextBase>& text, const std::string& words) {
        const Vector3 place = text->m_TC->transform->LocalPosition();  // which the list has given it
        text->SetText(words);
        text->Update();
        TransformS::SetPosition(text->m_TC, place);
    };
    // The first one turns over, the second one shrinks and grows.
    const auto turn = [wave](float from, float to, float after) {
        return TweenS::AddTransformTween(wave->m_TC, TweenedProperty::Rotation, TweenStyle::Linear,
                                         Vector3(from, 0, 0), Vector3(to, 0, 0), kTurn, after, true);
    };
    const auto turnBack = [=, day = m_day + 1] {
        change(wave, I18n::Translate("Skirmish") + " " + std::to_string(day));
        turn(90, 0, 0);
    };
    TweenS::AddTweenEndEventListener(turn(0, 90, kFirst), {wave, turnBack});
    const auto growBack = [=] {
        change(result, I18n::Translate("Completed"));
        result->ScaleTo({.seconds = kTurn, .style = TweenStyle::BackOut});
    };
    const auto shrink = [=] {
        result->ScaleTo(
            {.to = 0, .seconds = kTurn, .style = TweenStyle::CubicIn, .then = {result, growBack}});
    };
    result->ScaleTo({.to = 1.3f, .seconds = 0.15f, .after = kFirst + 0.1f, .then = {result, shrink}});
}

}  // namespace Brindlemark
