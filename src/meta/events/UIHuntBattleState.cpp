#include "meta/events/UIHuntBattleState.h"

#include "common/GameManager.h"
#include "data/Events.h"
#include "framework/CameraS.h"
#include "framework/TweenS.h"
#include "meta/battle/BattleState.h"
#include "meta/events/HuntContract.h"
#include "meta/events/HuntTowns.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/ModeBanners.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;
using Data::HuntContractDataObject, Data::PlayerHuntDataObject;

void UIHuntBattleState::Construct(BattleState* state, HuntContractDataObject* contract) {
    UIModeBattleState::Construct(state);
    m_contract = contract;
    ShowEntryCard({.portrait = "event_hunt_portrait",
                   .title = NameOfEvent(ModeRow::Of(GameMode::HUNT)),
                   .titleColor = "f4a79a",
                   .subtitle = I18n::Translate("contract_accepted")});
}

UICPlayerBanner* UIHuntBattleState::MakeOpponentBanner(const UIPlace& place,
                                                       Data::PlayerProfileData* profile) {
    return Add<UICHuntBanner>(m_opponentBannerCanvas, place, profile, m_contract.Get());
}

void UIHuntBattleState::CreateHuntResultUI(const Data::HuntEventDataObject& hunt,
                                           const PlayerHuntDataObject& before,
                                           const PlayerHuntDataObject& now, bool earnedRewards) {
    const bool goesOn = GameManager::GetAutoplayEnabled() && before.town == now.town && !earnedRewards;
    ShowResults([&, this](UIComponent* container) {
        auto* results = New<UIBlockHunthBattleResults>(container, hunt, before, now, goesOn);
        results->m_tweenResultText = {this, &UIHuntBattleState::TweenResultTextInPlace};
        if (!earnedRewards) results->m_leaves = {this, &UIHuntBattleState::SlideTownOut};
        return results;
    });
    SlideTownIn(hunt, before);
    constexpr float kAboveTown = 0.18f;
    if (!goesOn) SayThatAutoRollWaits(kAboveTown);
}

void UIHuntBattleState::Destroy() {
    if (m_strip) m_strip->DestroyNow();
    UIModeBattleState::Destroy();
}

// --- The way to the town

void UIHuntBattleState::SlideTownIn(const Data::HuntEventDataObject& hunt,
                                    const PlayerHuntDataObject& before) {
    constexpr float kSeconds = 0.8f;
    m_strip = New<Corbeline::UIRootContainer>(m_battleState.Get(), false, false, true, true, "Town strip");
    m_strip->CreateUniqueCamera();
    m_town = Add<UICTownProgression>(m_strip.Get(),
                                     {.width = UICTownProgression::ASPECT_RATIO * OwnHeight,
                                      .height = 0.145 * ScreenHeight,
                                      .align = {.y = 0.02},
                                      .depth = -100},
                                     hunt, before);
    m_town->SetTouchableOff();
    m_strip->Update();
    const Vector3 place = m_town->m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(m_town->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                              place - Vector3(0, 2 * m_town->GetActualHeight(), 0), place, kSeconds, 0, true);
}

void UIHuntBattleState::SlideTownOut() {
    constexpr float kSeconds = 0.4f;
    if (!m_town) return;
    const Vector3 place = m_town->m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(m_town->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                              place - Vector3(0, 2 * m_town->GetActualHeight(), 0), kSeconds, 0, true);
}

UICTownProgression* UIHuntBattleState::Town() const {
    return m_town.Get();
}

void UIHuntBattleState::BringTownToFront() {
    if (m_strip) CameraS::SetAsOverlayCamera(m_strip->m_camera);  // as that of the rewards
}

// --- The contracts

void UIBlockHunthBattleResults::Construct(UIComponent* container, const Data::HuntEventDataObject& hunt,
                                          const PlayerHuntDataObject& before, const PlayerHuntDataObject& now,
                                          bool continuesAutomatically) {
    UIModeResults::Construct(container);
    m_hunt = &hunt;
    m_oldProgress = &before;
    m_progressedHuntState = &now;
    m_continueAutomatically = continuesAutomatically;
}

void UIBlockHunthBattleResults::StartExitAnimations() {
    if (m_leaves) m_leaves();
}

void UIBlockHunthBattleResults::Open() {
    constexpr float kBetween = 0.1f;
    m_tweenResultText();
    auto* list = Add<UIFixedHeightVList>(
        this, {.width = 1.36 * OwnHeight, .height = 1.12 * ParentHeight, .depth = -3});
    static_cast<UIList*>(list)->SetSpacing(0.03f, ParentHeight);
    for (const double side : {-1.0, 1.0}) {
        auto* horn = Add<Corbeline::UICSpriteFitted>(list,
                                                     {.width = 0.2 * ParentHeight,
                                                      .align = {.x = side < 0 ? 0 : 1},
                                                      .offset = {1.1 * side, 0, OwnWidth}},
                                                     SpriteS::GetFrame("event_hunt_debrief_decoration"));
        horn->SetRogue();
        TransformS::SetScale(horn->m_TC, {side > 0 ? -1.0f : 1.0f, 1, 1});
    }
    const bool isCompleted = m_hunt->HuntCompleted(*m_progressedHuntState);
    std::vector<UICHuntContract*> cards;
    for (const Ref<HuntContractDataObject>& contract : m_oldProgress->contracts)
        cards.push_back(
            Add<UICHuntContract>(list, {.height = 1 * Siblings}, contract.Get(), isCompleted, false));
    Update();
    for (size_t i = 0; i < cards.size(); ++i) {
        const float delay = kBetween * static_cast<float>(i);
        AddToStage(cards[i]->ScaleTo(
            {.from = 0.5f, .seconds = 0.4f, .after = delay, .style = TweenStyle::ElasticOut}));
        if (i < m_progressedHuntState->contracts.size())
            ShowGain(cards[i], *m_oldProgress->contracts[i], *m_progressedHuntState->contracts[i],
                     delay + 0.5f);
    }
    SoundManager::PlayUISound("/MatchEnd_ContractListAppear");
    m_continueAutomatically ? EndSoon() : SetFinished();
}

void UIBlockHunthBattleResults::ShowGain(UICHuntContract* card, const HuntContractDataObject& before,
                                         const HuntContractDataObject& now, float delay) {
    if (!before.IsOngoing()) return;
    const bool isFulfilled = !now.IsOngoing();
    card->IncreaseProgress((isFulfilled ? before.logic->amount : now.amount) - before.amount, delay);
    if (isFulfilled) card->CreateRewardClaimEffect(delay);
}

}  // namespace Brindlemark
