#include "meta/artifacts/ArtifactAttuneViewState.h"

#include "base/Numbers.h"
#include "common/FtueManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/artifacts/ArtifactInventoryState.h"
#include "meta/artifacts/SecondaryEffects.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/PopupFrames.h"
#include "net/Requests.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using Artifacts::ArtifactAttunementValues, Artifacts::ArtifactInventoryItem;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

static const ArtifactMetaGameConfig& Costs() {
    return *GameConfig::m_artifactMetagameConfig;
}

void ArtifactAttuneViewState::Construct(ArtifactInventoryState* tab, ArtifactInventoryItem* item) {
    ArtifactDialogState::Construct(tab, item);
    SetAction(ACTION_ATTUNE_ARTIFACT, {this, &ArtifactAttuneViewState::Attune});
    SetAction(ACTION_ACCEPT_ATTUNEMENT, {this, &ArtifactAttuneViewState::Accept});
    SetAction(ACTION_DECLINE_ATTUNEMENT, {this, &ArtifactAttuneViewState::Decline});
    SetAction(UIArtifactSecondaryEffectRow::LOCKED_SECONDARY_EFFECT_PRESSED,
              {this, [this](const Any& index) {
                   ShowFloatingText("artifact_secondary_effect_tier_locked_floating_text",
                                    {Costs().GetArtifactSecondaryEffectSlotUnlockTier(index.Get<int>())});
               }});
}

// --- Rules

ArtifactAttuneButtonStatus ArtifactAttuneViewState::GetAttuneButtonState(
    const ArtifactInventoryItem& item, const PlayerInventoryData& inventory) {
    if (!inventory.m_playerArtifactDictionary.Find(item.artifactId))
        return ArtifactAttuneButtonStatus::DontHaveArtifact;
    if (!Costs().ArtifactSecondaryEffectIndexIsAvailableOnTier(0, item.tier))
        return ArtifactAttuneButtonStatus::TierTooLow;
    const auto* kind = Definitions::GetArtifactItemMetaData(item.artifactId);
    const bool gold =
        inventory.CanAffordPurchase(Costs().GetAttunementGoldCost(item.tier), ItemKinds::RESOURCE_GOLD);
    const bool fragments =
        inventory.CanAffordPurchase(Costs().GetAttunementFragmentCost(item.tier), kind->attunementColor);
    return gold && fragments ? ArtifactAttuneButtonStatus::CanAttune : ArtifactAttuneButtonStatus::CantAfford;
}

int ArtifactAttuneViewState::CalculateRollLuckyness(const ArtifactAttunementValues& values,
                                                    int artifactTier) {
    constexpr double kBounds[] = {0.5, 0.75, 0.87, 0.98};
    const int count = std::clamp(Costs().GetSecondaryEffectAmountOnArtifactTier(artifactTier), 1,
                                 std::max(1, static_cast<int>(values.rolls.size())));
    float sum = 0;
    for (int i = 0; i < std::min(count, static_cast<int>(values.rolls.size())); ++i)
        sum += static_cast<float>(values.rolls[static_cast<size_t>(i)]);
    const float share =
        sum / static_cast<float>(count * ItemKinds::ARTIFACT_ATTUNEMENT_RANDOMNESS_DIE_FACE_AMOUNT);
    return static_cast<int>(
        std::ranges::count_if(kBounds, [share](double bound) { return double(share) > bound; }));
}

bool ArtifactAttuneViewState::IsDecided() const {
    return !m_waitingForAttunementRollFromServer && !m_inventoryItem->pendingAttunements;
}

bool ArtifactAttuneViewState::CanClose() {
    if (m_waitingForAttunementRollFromServer)
        ShowWaitForAttuneDecisionFloatingText();
    else if (m_inventoryItem->pendingAttunements)
        ShowFloatingText("artifact_attune_decide_on_attunement_floater");
    return IsDecided();
}

void ArtifactAttuneViewState::ShowWaitForAttuneDecisionFloatingText() const {
    ShowFloatingText("artifact_attune_please_wait_for_attunement_result_floating_text");
}

/// Back to the artifact.
void ArtifactAttuneViewState::Closed() {
    m_tab->ChangeToSingleArtifactView(m_inventoryItem, true);
}

// --- The screen

void ArtifactAttuneViewState::Enter() {
    ArtifactDialogState::Enter();
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors = BMUIConfig::AttunementHeaderFontColors;
    UIFramedPopup* popup = CreateArtifactPopup(I18n::Translate("attunement_view_header"), font);
    CreateView(popup->m_content);
    popup->Open();
    ShowItem();
}

void ArtifactAttuneViewState::CreateView(UIComponent* content) {
    auto* top = Add<UICanvas>(content, {.height = 0.27 * ParentHeight, .align = {.y = 0.99}, .depth = -3});
    m_light = AddArtifactLight(top, {.width = 1.6 * ParentHeight, .height = 1.6 * ParentHeight, .depth = 1},
                               m_kind->rarity);
    const std::string& color = m_kind->attunementColor;
    m_light->SetAnimationForTrack(1,
                                  color == "blue"  ? "Attunement_Idle_Blue"
                                  : color == "red" ? "Attunement_Idle_Red"
                                                   : "Attunement_Idle_Green",
                                  true);
    auto* place =
        Add<UICanvas>(top, {.width = 0.94 * ParentHeight, .height = 0.94 * ParentHeight, .depth = -2});
    m_frame = New<UICSpriteFitted>(place, SpriteS::GetFrame(ArtifactFrameOf(m_kind->rarity)));
    m_icon = Add<UIArtifactInventoryItemIcon>(
        place, {.width = 0.8 * ParentHeight, .height = 0.8 * ParentHeight, .depth = -2},
        m_inventoryItem->artifactId);

    constexpr int kRows = 3;
    auto* list = Add<UICanvas>(
        content,
        {.width = 0.94 * ParentWidth, .height = 0.55 * ParentHeight, .align = {.y = 0.35}, .depth = -3});
    for (int i = 0; i < std::min(kRows, static_cast<int>(m_kind->secondaryEffects.size())); ++i) {
        auto* row = Add<UICanvas>(list, {.height = 1.0 / kRows * ParentHeight, .align = {.y = 1 - 0.5 * i}});
        Add<UICategoryDivider>(row,
                               {.width = 0.9 * ParentWidth, .height = 0.1 * ParentHeight, .align = {.y = 1}},
                               "transparent_divider_top_side", "transparent_divider_top_middle");
        m_secondaryEffects.emplace_back(Add<UIArtifactSecondaryEffectRow>(
            row, {.width = 0.97 * ParentWidth, .height = 0.78 * ParentHeight, .align = {.y = 0.3}},
            m_kind->secondaryEffects[static_cast<size_t>(i)].Get(), i));
    }
    m_buttonArea = Add<UICanvas>(
        content,
        {.width = 0.95 * ParentWidth, .height = 0.14 * ParentHeight, .align = {.y = 0.02}, .depth = -6});
}

void ArtifactAttuneViewState::ShowItem() {
    const ArtifactInventoryItem& item = *m_inventoryItem;
    int tierBefore = -1;
    if (!item.pendingAttunements) {  // a new tier is told after the offer was answered
        tierBefore = Settings::HasUnseenArtifactTierUp(item.artifactId);
        Settings::RemoveUnseenArtifactTierUp(item.artifactId);
    }
    if (m_waiting) m_waiting->DestroyNow();
    for (const Handle<UIArtifactSecondaryEffectRow>& row : m_secondaryEffects)
        item.pendingAttunements ? row->ShowOffer(item) : row->ShowAccepted(item, tierBefore);
    ShowButtons();
    if (!item.pendingAttunements) return m_light->SetAnimationForTrack(2, "Attunement_Rest", false);
    const int luck = CalculateRollLuckyness(*item.pendingAttunements, item.tier);
    for (const Handle<UIComponent>& part : {m_frame, m_icon})
        Shake(part, 0.1f, 0.5f);
    m_light->SetAnimationForTrack(2, "Attunement_Burst_" + IntText(luck + 1), false);
    SoundManager::PlaySingleShotWithParameter("/UIArtifactAttuneFinish",
                                              CameraS::m_mainCamera->Owner()->Position(), "Tier",
                                              static_cast<float>(luck + 1));
}

void ArtifactAttuneViewState::ShowButtons() {
    const ArtifactInventoryItem& item = *m_inventoryItem;
    const auto status = GetAttuneButtonState(item, *m_inventory);
    m_buttonArea->DestroyChildren();
    const bool canAttune = status == ArtifactAttuneButtonStatus::CanAttune;
    const auto add = [this](const char* action, const std::string& label, double width, double x,
                            ButtonColorScheme scheme) {
        auto* button = Add<UICButton>(
            m_buttonArea.Get(), {.width = width * ParentWidth, .margins = 0, .align = {.x = x}, .depth = -2},
            action);
        UIButtonDrawer::DrawButton(button, scheme);
        auto* text = Add<UICTextFitted>(
            button, {.width = 0.86 * ParentWidth, .height = 0.76 * ParentHeight, .depth = -3}, label,
            BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        text->SetMinMaxFontSize(0.1f, 0.55f, OwnHeight);
        return button;
    };
    const std::string label =
        status == ArtifactAttuneButtonStatus::DontHaveArtifact
            ? I18n::Translate("attune_button_no_artifact_label")
            : I18n::Translate("attune_button_label",
                              {Costs().GetAttunementFragmentCost(item.tier),
                               PriceTextUtil::SpriteOf(m_kind->attunementColor),
                               Costs().GetAttunementGoldCost(item.tier), PriceTextUtil::SpriteOf("coins")});
    add(ACTION_ATTUNE_ARTIFACT, label, 0.37, 0.5,
        canAttune ? ButtonColorScheme::LightBlue : ButtonColorScheme::Gray)
        ->SetNeedsPause(NeedsPause::AfterEnds);
    if (item.pendingAttunements) {
        m_declineButton =
            add(ACTION_DECLINE_ATTUNEMENT, I18n::Translate("artifact_attune_decline_button_label"), 0.29, 0,
                ButtonColorScheme::Red);
        m_acceptButton = add(ACTION_ACCEPT_ATTUNEMENT, I18n::Translate("artifact_attune_accept_button_label"),
                             0.29, 1, ButtonColorScheme::Green);
    }
    if (m_buttonArea->m_actualWidth > 0) m_buttonArea->Update();
}

/// Nothing can be pressed meanwhile.
void ArtifactAttuneViewState::ShowWaiting() {
    for (const Handle<UIArtifactSecondaryEffectRow>& row : m_secondaryEffects)
        row->StopTweens();
    auto* cover =
        Add<UICanvas>(m_popup->m_content.Get(),
                      {.height = 0.74 * ParentHeight, .align = {.y = 0}, .depth = -20, .stopsTouches = true});
    cover->SetDrawHandler(UIDrawHandlers::Filled("2a171099"));
    Add<UILoadingCircle>(cover, {.width = 0.19 * ParentHeight, .height = 0.19 * ParentHeight, .depth = -2});
    m_waiting = cover;
    cover->Update();
    m_light->SetAnimationForTrack(2, "Attunement_Pending", true);
}

// --- What the player does

void ArtifactAttuneViewState::Attune() {
    if (m_waitingForAttunementRollFromServer) return;
    const ArtifactInventoryItem& item = *m_inventoryItem;
    switch (GetAttuneButtonState(item, *m_inventory)) {
        case ArtifactAttuneButtonStatus::DontHaveArtifact:
            return;
        case ArtifactAttuneButtonStatus::TierTooLow:
            return ShowFloatingText("artifact_attune_tier_too_low_floater_text",
                                    {Costs().GetArtifactSecondaryEffectSlotUnlockTier(0)});
        case ArtifactAttuneButtonStatus::CantAfford:
        case ArtifactAttuneButtonStatus::CanAttune:
            break;
    }
    const int fragments = Costs().GetAttunementFragmentCost(item.tier),
              gold = Costs().GetAttunementGoldCost(item.tier);
    if (!CanPay(this, gold, ItemKinds::RESOURCE_GOLD, true) ||
        !CanPay(this, fragments, m_kind->attunementColor, true))
        return;
    item.SendAttune(fragments, m_kind->attunementColor, gold,
                    Answer({this, &ArtifactAttuneViewState::Rolled}), Lesson(FtueSteps::attuneArtifact));
    m_inventory->ConsumeSpendResourcesFromUIImmediately(m_kind->attunementColor, fragments);
    m_inventory->ConsumeSpendResourcesFromUIImmediately(ItemKinds::RESOURCE_GOLD, gold);
    m_waitingForAttunementRollFromServer = true;
    ShowWaiting();
    SoundManager::PlayUISound("/UIArtifactAttuneStart");
}

/// The inventory may take the answer over later, so the roll comes from the answer itself.
void ArtifactAttuneViewState::Rolled(HttpC* c) {
    const bool hadOffer = m_acceptButton;
    m_waitingForAttunementRollFromServer = false;
    const auto* answer = Corbeline::AnswerOf<Data::PlayerData>(c);
    if (answer && answer->resources)
        for (const Ref<ArtifactInventoryItem>& artifact : answer->resources->artifacts)
            if (artifact && artifact->artifactId == m_inventoryItem->artifactId)
                m_inventoryItem->pendingAttunements = artifact->pendingAttunements;
    if (!m_popup) return;
    ShowItem();
    if (!m_inventoryItem->pendingAttunements) return;
    const int open = Costs().GetSecondaryEffectAmountOnArtifactTier(m_inventoryItem->tier);
    for (int i = 0; i < std::min(open, static_cast<int>(m_secondaryEffects.size())); ++i)
        m_secondaryEffects[static_cast<size_t>(i)]->ActivateResultReceivedAnimation(0.2f *
                                                                                    static_cast<float>(i));
    if (hadOffer) return;
    m_declineButton->ScaleTo({.from = 0, .seconds = 0.2f, .after = 0.3f, .style = TweenStyle::BackOut});
    m_acceptButton->ScaleTo({.from = 0, .seconds = 0.2f, .after = 0.4f, .style = TweenStyle::BackOut});
}

void ArtifactAttuneViewState::Refused() {
    m_waitingForAttunementRollFromServer = false;
    ArtifactDialogState::Refused();
}

void ArtifactAttuneViewState::Accept() {
    ArtifactInventoryItem& item = *m_inventoryItem;
    if (!item.pendingAttunements || m_waitingForAttunementRollFromServer) return;
    item.SendAccept(Answer());
    item.attunements = std::exchange(item.pendingAttunements, nullptr);
    m_tab->ArtifactsChanged();
    ShowItem();
    m_light->SetAnimationForTrack(2, "Attunement_Accept", false);
    SoundManager::PlayUISound("/UIArtifactAttuneAccept");
}

void ArtifactAttuneViewState::Decline() {
    ArtifactInventoryItem& item = *m_inventoryItem;
    if (!item.pendingAttunements || m_waitingForAttunementRollFromServer) return;
    item.SendDecline(Answer());
    item.pendingAttunements = nullptr;
    // The answer has no new record.
    for (const Ref<ArtifactInventoryItem>& stored : m_inventory->m_playerData->resources->artifacts)
        if (stored->artifactId == item.artifactId) stored->pendingAttunements = nullptr;
    ShowItem();
    SoundManager::PlayUISound("/UIArtifactAttuneDecline");
}

}  // namespace Brindlemark
