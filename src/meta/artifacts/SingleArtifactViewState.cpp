#include "meta/artifacts/SingleArtifactViewState.h"

#include <cmath>

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/artifacts/ArtifactInventoryState.h"
#include "meta/artifacts/ArtifactTexts.h"
#include "meta/artifacts/SecondaryEffects.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/LessonPopup.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/SkillSlots.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIBackgroundShadow.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using Artifacts::ArtifactInventoryItem, Artifacts::ArtifactLevelUpStatus;
using Corbeline::UICButton, Corbeline::UICTextbox, Corbeline::UICTextFitted, Corbeline::UICSpriteFitted;
using enum RelativeTo;

// --- What both have in common

void ArtifactDialogState::Construct(ArtifactInventoryState* tab, ArtifactInventoryItem* item) {
    ArmyDialogState::Construct(*tab, tab->m_editor);
    m_tab = tab;
    m_inventoryItem = item;
    m_kind = UnitDatabase::GetArtifactItemMetaData(item->artifactId);
    for (const char* action :
         {ArmyFieldState::ACTION_SUBSTATE_TOUCH,
          ArmyFieldState::ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED,
          ArmyFieldState::ACTION_SUBSTATE_UNIT_SELECTED, ArmyFieldState::ACTION_SUBSTATE_UNIT_UNSELECTED})
        SetAction(action, {this, [this] {
                               if (m_popup) m_popup->Close();
                           }});
}

void ArtifactDialogState::Enter() {
    ArmyDialogState::Enter();
    SetFieldTouchable(false);
}

void ArtifactDialogState::Exit() {
    SetFieldTouchable(true);
    if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera) text->ClearMessage();
    ArmyDialogState::Exit();
}

UIFramedPopup* ArtifactDialogState::CreateArtifactPopup(const std::string& subtitle, const FontData& font) {
    UIFramedPopup* popup = CreatePopup(I18n::Translate(m_inventoryItem->artifactId), PopupSize::HALF_SCREEN);
    UITextBase* title = popup->m_header->m_text;
    title->Place({.height = 0.56 * ParentHeight, .align = {.y = 0.92}});
    Add<UICTextFitted>(
        title->m_parent.Get(),
        {.width = 0.8 * ParentWidth, .height = 0.34 * ParentHeight, .align = {.y = 0.06}, .depth = -2},
        subtitle, font);
    popup->m_content->SetDrawHandler(UIDrawHandlers::Filled("2a1710"));
    return popup;
}

bool ArtifactDialogState::IsOwned() const {
    return m_inventory->m_playerArtifactDictionary.Find(m_inventoryItem->artifactId) != nullptr;
}

void ArtifactDialogState::ShowFloatingText(const std::string& key, const std::vector<Any>& arguments) const {
    UIForegroundText::AddDefaultFloatingTextToUIElementCenter(m_popup->m_content,
                                                              I18n::Translate(key, arguments));
}

Corbeline::RequestCallbacks ArtifactDialogState::Answer(Corbeline::HttpCallback taken) {
    const Ref<PlayerInventoryData> inventory = m_inventory;
    const auto ok = [this, inventory, taken](HttpC* c) {
        inventory->TakeAnswer(c);
        if (taken && !IsRetired()) taken(c);
    };
    return Answered(this, {this, ok}, {this, [this] {
                                           if (!IsRetired()) Refused();
                                       }});
}

void ArtifactDialogState::Refused() {
    m_tab->ArtifactsChanged();
    ShowItem();
}

std::optional<int> ArtifactDialogState::Lesson(FtueSteps step) const {
    const bool isFinished = GameManager::m_ftueManager->FtueStepIsFinished(step);
    return isFinished ? std::nullopt : std::optional(static_cast<int>(step));
}

// --- The view

void SingleArtifactViewState::Construct(ArtifactInventoryState* tab, ArtifactInventoryItem* item,
                                        bool isBack) {
    ArtifactDialogState::Construct(tab, item);
    m_isBack = isBack;
    SetAction(ACTION_LEVEL_UP_ARTIFACT, {this, &SingleArtifactViewState::LevelUpButtonPressed});
    SetAction(ACTION_OPEN_ATTUNEMENT_MENU,
              {this, [this] { m_tab->ChangeToArtifactAttuneState(m_inventoryItem); }});
    SetAction(ACTION_INFO_BUTTON_PRESSED, {this, &SingleArtifactViewState::ShowInfo});
    // A tap on the large picture.
    SetAction(UIArtifactInventoryItem::ACTION_ITEM_SELECTED, {this, [] {}});
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_ARMY_ARTIFACTS_CHANGED,
                             {this, [this](const Any& army) {
                                  if (auto* level = army.As<Data::LevelData>()) m_currentLevelData = level;
                                  UpdateEquippedStatus();
                              }});
}

void SingleArtifactViewState::Enter() {
    ArtifactDialogState::Enter();
    UIFramedPopup* popup =
        CreateArtifactPopup(I18n::Translate(ItemKinds::GetRarityNameForRarityMedal(m_kind->rarity)),
                            BMUIConfig::GetShopRarityFontData(m_kind->rarity));
    CreateTopPart(popup->m_content);
    CreateBottomPart(popup->m_content);
    m_shownAmount = m_inventoryItem->amount;
    ShowItem();
    m_isBack ? popup->Update() : popup->Open();
    if (IsOwned()) return;
    const Corbeline::Setting<bool>& wasTold =
        m_kind->rarity == ItemKinds::GOLD     ? Settings::hasSeenNonOwnedMythicArtifactFloater
        : m_kind->rarity == ItemKinds::SILVER ? Settings::hasSeenNonOwnedRareArtifactFloater
                                              : Settings::hasSeenNonOwnedCommonArtifactFloater;
    if (wasTold) return;
    wasTold = true;
    constexpr double kOpens = 0.4;
    TimerS::CallLater(m_stateEntity, "not owned", kOpens, {this, &SingleArtifactViewState::ShowNotOwned});
}

void SingleArtifactViewState::CreateTopPart(UIComponent* content) {
    auto* top = Add<UICanvas>(content, {.height = 0.5 * ParentHeight, .align = {.y = 1}, .depth = -3});
    m_light = AddArtifactLight(top,
                               {.width = 1.15 * ParentHeight,
                                .height = 1.15 * ParentHeight,
                                .offset = {0, 0.02, ParentHeight},
                                .depth = 1},
                               m_kind->rarity);
    auto* place = Add<UICanvas>(
        top, {.width = 0.66 * ParentHeight, .height = 0.66 * ParentHeight, .align = {.y = 0.8}, .depth = -2});
    m_artifactItem = New<UIArtifactInventoryItem>(place, m_inventoryItem, m_tab->m_places, IsOwned());
    if (IsOwned()) {
        m_artifactAmountText = Add<UICTextFitted>(place,
                                                  {.width = 0.5 * ParentHeight,
                                                   .height = 0.18 * ParentHeight,
                                                   .align = {1, 0},
                                                   .offset = {0.1, 0.1, ParentHeight},
                                                   .depth = -6},
                                                  "", BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        m_artifactAmountText->SetTextAlign(Align::Right);
    }

    auto* effects = Add<UICanvas>(
        top, {.width = 3 * OwnHeight, .height = 0.28 * ParentHeight, .align = {.y = 0.02}, .depth = -5});
    const int count = static_cast<int>(m_kind->secondaryEffects.size());
    for (int i = 0; i < count; ++i) {
        auto* button = Add<UICButton>(
            effects,
            {.width = 1 * ParentHeight, .margins = 0, .offset = {i - 0.5 * (count - 1), 0, ParentHeight}},
            ACTION_OPEN_ATTUNEMENT_MENU);
        button->RemoveDrawHandler();
        m_secondaryEffectSlots.emplace_back(Add<UIArtifactSecondaryEffectSlot>(
            button, {.width = 0.85 * ParentHeight, .height = 0.85 * ParentHeight},
            m_inventoryItem->artifactId, i));
    }
    m_equippedOnArmyIndicator = New<UIOnFieldIndicator>(top, false, "equipped");
    m_equippedOnArmyIndicator->Place({.align = {0.075f, 0.9f}, .depth = -20});
}

void SingleArtifactViewState::CreateBottomPart(UIComponent* content) {
    auto* bottom = Add<UICanvas>(content, {.height = 0.49 * ParentHeight, .align = {.y = 0}, .depth = -3});
    FontData font = BMUIConfig::GetContentWhiteFontData();
    font.colors.color = "00cea9";
    m_mainEffectText = Add<UICTextbox>(
        bottom,
        {.width = 0.92 * ParentWidth, .height = 0.44 * ParentHeight, .align = {.y = 0.98}, .depth = -2}, "",
        font, Align::Midline);
    EntityManager::AddTagForEntity(m_mainEffectText->m_entity, "What it does");
    m_mainEffectText->SetMinMaxFontSize(0.02f, Between(0.036, 0.044).Now(), ScreenHeight);
    m_levelUpOrTierUpButton =
        Add<UICButton>(bottom, {.margins = 0, .align = {.y = 0.06}, .depth = -5}, ACTION_LEVEL_UP_ARTIFACT);
    m_levelUpOrTierUpButton->SetNeedsPause(NeedsPause::AfterEnds);
    m_infoButton = Add<UICButton>(bottom,
                                  {.width = 0.2 * ParentHeight,
                                   .height = 0.2 * ParentHeight,
                                   .margins = 0,
                                   .align = {0.985f, 0.04f},
                                   .depth = -5},
                                  ACTION_INFO_BUTTON_PRESSED);
    m_infoButton->RemoveDrawHandler();
    New<UICSpriteFitted>(m_infoButton, SpriteS::GetFrame("shop_wooden_info_button"));
}

void SingleArtifactViewState::ShowItem(float seconds) {
    const ArtifactInventoryItem& item = *m_inventoryItem;
    m_mainEffectText->SetText(ArtifactDescriptionTextFormatting::MainEffect(*m_kind, item, IsOwned()));
    for (const Handle<UIArtifactSecondaryEffectSlot>& slot : m_secondaryEffectSlots)
        if (slot) slot->UpdateStatus(item);
    m_artifactItem->RefreshStatus(seconds);
    ShowButton();
    ShowCopies(seconds > 0);
    UpdateEquippedStatus();
}

/// What it says and counts changes with each level, so it is made anew.
void SingleArtifactViewState::ShowButton() {
    const ArtifactInventoryItem& item = *m_inventoryItem;
    const ArtifactMetaGameConfig& costs = *GameConfig::m_artifactMetagameConfig;
    const ArtifactLevelUpStatus status =
        IsOwned() ? item.GetLevelUpStatus() : ArtifactLevelUpStatus::MaxLevel;
    const bool canPay = IsOwned() && m_inventory->CanAffordUpgrade(item);
    const int prismatic = costs.GetTierUpPrismaticCostForTier(item.tier);
    const bool isTierUp = status == ArtifactLevelUpStatus::CanTierUp, hasTwoBars = isTierUp && prismatic > 0;

    UICButton* button = m_levelUpOrTierUpButton;
    button->DestroyChildren();
    button->Place({.width = (hasTwoBars ? 0.66 : 0.42) * ParentWidth, .height = 0.42 * ParentHeight});
    UIButtonDrawer::DrawButton(button, canPay ? ButtonColorScheme::Turqoise : ButtonColorScheme::Gray);
    if (canPay && isTierUp)
        New<UIBackgroundGlow>(
            button, UIBackgroundGlow::Colors{UIColor("40ffbecc"), UIColor("40ffbe00")},
            UIBackgroundGlow::Form{.size = 1.25f, .cornerSize = 0.29f, .drawInnerMesh = false});

    const bool hasBar = status != ArtifactLevelUpStatus::MaxLevel;
    const char* label = !IsOwned() ? "artifact_level_up_button_dont_own_artifact"
                        : status == ArtifactLevelUpStatus::CanLevelUp ? "artifact_level_up_button_level_up"
                        : isTierUp                                    ? "artifact_level_up_button_tier_up"
                                                                      : "artifact_level_up_button_max_level";
    Add<UICTextFitted>(button,
                       {.width = 0.86 * ParentWidth,
                        .height = (hasBar ? 0.4 : 0.5) * ParentHeight,
                        .align = {.y = hasBar ? 0.86 : 0.5},
                        .depth = -3},
                       I18n::Translate(label), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    const auto addBar = [&](double width, double x, ObservableValue* value, int needed,
                            const std::string& name) {
        Add<UICArtifactProgressBar>(button,
                                    {.width = width * ParentWidth,
                                     .height = 0.2 * ParentHeight,
                                     .align = {.y = 0.2},
                                     .offset = {x, 0, ParentWidth},
                                     .depth = -3},
                                    value, needed, name);
    };
    if (status == ArtifactLevelUpStatus::CanLevelUp)
        addBar(0.66, 0.05, m_inventory->GetObservableValue(m_kind->levelColor),
               costs.GetLevelUpCostForLevel(item.level), m_kind->levelColor);
    if (isTierUp)
        addBar(hasTwoBars ? 0.34 : 0.66, hasTwoBars ? -0.2 : 0.05, New<ObservableValue>(item.amount),
               costs.GetTierUpCostForTier(item.tier), item.artifactId);
    if (hasTwoBars)
        addBar(0.34, 0.25, m_inventory->m_prismaticArtifactFragments, prismatic,
               std::string(ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC));
    if (button->m_actualWidth > 0) button->Update();
}

void SingleArtifactViewState::ShowCopies(bool animate) {
    constexpr float kCounts = 1.5f;
    if (!m_artifactAmountText) return;
    if (m_count) TweenS::RemoveComponent(m_count, false);
    const int from = std::exchange(m_shownAmount, m_inventoryItem->amount);
    const auto show = [text = m_artifactAmountText](float amount) {
        if (text) text->SetText("x" + IntText(std::lround(amount)));
    };
    if (!animate || from == m_shownAmount) return show(static_cast<float>(m_shownAmount));
    m_count =
        TweenS::AddFloatTween(m_artifactAmountText->m_entity, TweenStyle::Linear, static_cast<float>(from),
                              static_cast<float>(m_shownAmount), kCounts, 0, {this, show});
    m_count->removeComponentAtFinish = true;
}

void SingleArtifactViewState::UpdateEquippedStatus() {
    if (!m_equippedOnArmyIndicator) return;
    const bool isEquipped = std::ranges::count(m_currentLevelData->artifacts, m_inventoryItem->artifactId,
                                               &ArtifactInventoryItem::artifactId) > 0;
    m_artifactItem->SetEquippedStatus(isEquipped);
    if (std::exchange(m_isShownEquipped, isEquipped) == isEquipped) return;
    if (isEquipped)
        m_equippedOnArmyIndicator->ShowIndicator(m_equippedOnArmyIndicator->m_actualWidth > 0);
    else
        m_equippedOnArmyIndicator->HideIndicator();
}

// --- What the button does

void SingleArtifactViewState::LevelUpButtonPressed() {
    if (!IsOwned()) return ShowNotOwned();
    switch (m_inventoryItem->GetLevelUpStatus()) {
        case ArtifactLevelUpStatus::CanLevelUp:
            return LevelUp();
        case ArtifactLevelUpStatus::CanTierUp:
            return TierUp();
        case ArtifactLevelUpStatus::MaxLevel:
            return;
    }
}

void SingleArtifactViewState::LevelUp() {
    ArtifactInventoryItem& item = *m_inventoryItem;
    const int cost = GameConfig::m_artifactMetagameConfig->GetLevelUpCostForLevel(item.level);
    if (!CanPay(this, cost, m_kind->levelColor)) return;
    const std::optional<int> lesson = item.level + 1 == ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER
                                          ? Lesson(FtueSteps::tierUpArtifact)
                                          : std::nullopt;
    m_inventory->ConsumeSpendResourcesFromUIImmediately(m_kind->levelColor, cost);
    item.SendLevelUp(item.level + 1, cost, m_kind->levelColor, lesson);
    ++item.level;
    m_artifactItem->LevelUpTween();
    m_light->SetAnimationForTrack(1, "Artifact_Upgrade", false);
    SoundManager::PlaySingleShotWithParameter("/UIArtifactUpgrade",
                                              CameraS::m_mainCamera->Owner()->Position(), "Level",
                                              static_cast<float>(item.level));
    m_tab->ArtifactsChanged();
    ShowItem();
    if (lesson)
        New<UILessonPopup>(this, "ftue_tierup_popup", "tutorial_artifact_tiers", FtueSteps::tierUpArtifact,
                           1.0f);
}

void SingleArtifactViewState::TierUp() {
    constexpr float kBadgeFollows = 2;
    ArtifactInventoryItem& item = *m_inventoryItem;
    const ArtifactMetaGameConfig& costs = *GameConfig::m_artifactMetagameConfig;
    const int copies = costs.GetTierUpCostForTier(item.tier),
              prismatic = costs.GetTierUpPrismaticCostForTier(item.tier);
    if (item.amount < copies) return ShowFloatingText("not_enough_artifacts_floater", {copies - item.amount});
    if (!CanPay(this, prismatic, ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC)) return;
    item.SendTierUp(item.tier + 1, copies, prismatic, Answer(),
                    item.tier == 0 ? Lesson(FtueSteps::attunementIntroduction) : std::nullopt);
    Settings::AddUnseenArtifactTierUp(item.artifactId, item.tier);
    m_inventory->ConsumeSpendResourcesFromUIImmediately(ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC,
                                                        prismatic);
    item.level = 0;
    item.amount -= copies;
    ++item.tier;
    m_artifactItem->TierUpTween();
    m_light->SetAnimationForTrack(1, "Artifact_TierUp", false);
    SoundManager::PlayUISound("/UIArtifactTierUp");
    m_tab->ArtifactsChanged();
    ShowItem(kBadgeFollows);
}

void SingleArtifactViewState::ShowNotOwned() const {
    const std::string rarity = m_kind->rarity == ItemKinds::GOLD     ? "mythic"
                               : m_kind->rarity == ItemKinds::SILVER ? "rare"
                                                                     : "common";
    ShowFloatingText("artifact_not_owned_floater_" + rarity);
}

void SingleArtifactViewState::ShowInfo() {
    constexpr const char* kGreen = "6FF371";
    const auto text = [](const char* key, const std::vector<Any>& arguments = {}) {
        return I18n::Translate(std::string("artifact_upgrade_info_pop_up_") + key, arguments);
    };
    std::vector<UICToolTip::Paragraph> paragraphs = {{text("header_one"), text("content_one"), kGreen},
                                                     {text("header_two"), text("content_two"), kGreen}};
    const int tier = m_inventoryItem->tier;
    if (tier < ItemKinds::MAX_ARTIFACT_TIER_AMOUNT) {
        const ArtifactMetaGameConfig& costs = *GameConfig::m_artifactMetagameConfig;
        std::string needed = text("content_three", {costs.GetTierUpCostForTier(tier),
                                                    I18n::Translate(m_inventoryItem->artifactId)});
        if (const int prismatic = costs.GetTierUpPrismaticCostForTier(tier); prismatic > 0)
            needed += "\n" + text("content_three", {prismatic, I18n::Translate("prismatic")});
        paragraphs.push_back({text("header_three", {tier + 1}), needed, kGreen});
    }
    New<UICToolTip>(m_infoButton, paragraphs)->Open();
}

}  // namespace Brindlemark
