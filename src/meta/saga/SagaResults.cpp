#include "meta/saga/SagaResults.h"

#include <algorithm>

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Saga.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/gacha/GachaState.h"
#include "meta/gacha/RewardCards.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/saga/SagaBattleState.h"
#include "meta/widgets/ModeBanners.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

// --- Crest, name and ornaments

void UIDebriefAnimation::Construct(UIComponent* parent, bool won, const SagaEncounterConfig& encounter) {
    UICanvas::Construct(parent);
    Place({.height = 1 * ScreenHeight});
    m_won = won;
    m_rig = New<UIRig>(this, "Debrief_Template", "", "", true, 0.0f);
    m_rig->PlayOneTimeAnimation(Animation("appear"), Animation("idleloop"), true);
    auto* crest = Add<UICanvas>(this, {.width = 1 * OwnHeight,
                                       .height = 0.16 * ParentHeight,
                                       .align = {.y = 1},
                                       .offset = {0, -0.07, ParentHeight},
                                       .depth = -3});
    UICSagaBanner::CreateSagaRankBadge(crest, encounter, 0.5f);
    auto* plate = Add<UICanvas>(this, {.width = 0.6 * ParentHeight,
                                       .height = 0.05 * ParentHeight,
                                       .align = {.y = 1},
                                       .offset = {0, -0.1975, ParentHeight},
                                       .depth = -135});  // before high letters of the result
    New<ThreePieceHorizontalSprite>(plate, StripPictures::Of("rank_progression_rank_header", DrawnEnd::Right))
        ->SetFilter(GameManager::GetSagaBannerBgTintColor());
    Add<UICTextFitted>(plate,
                       {.width = 0.7 * ParentWidth,
                        .height = 0.75 * ParentHeight,
                        .offset = {0, 0.05, ParentHeight},
                        .depth = -3},
                       UICSagaBanner::NameOf(encounter),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

std::string UIDebriefAnimation::Animation(const char* part) const {
    return std::string(m_won ? "cleared_" : "defeated_") + part;
}

void UIDebriefAnimation::PlayExit() {
    m_rig->PlayOneTimeAnimation(Animation("exit"));
}

// --- Both results

void UIBlockSagaBattleResults::Construct(UIComponent* container, SagaBattleState* battle) {
    UIModeResults::Construct(container);
    m_battle = battle;
}

UICanvas* UIBlockSagaBattleResults::CreateFrame(bool won, const std::string& header) {
    SoundManager::PlayUISound("/UIBannerAppear");
    m_debriefUI = New<UIDebriefAnimation>(this, won, *m_battle->m_sagaEncounter);
    auto* content = Add<UICanvas>(this, {.height = 0.31 * ScreenHeight,
                                         .align = {.y = 0},
                                         .offset = {0, -0.022, ScreenHeight},
                                         .depth = -10});
    // Before letters of the result that reach down to it.
    Add<UICTextFitted>(content, {.height = 0.04 * ScreenHeight, .align = {.y = 1}, .depth = -125},
                       header + ":", BMUIConfig::GetDebriefSmallHeaderFontData());
    return Add<UICanvas>(content, {.height = 0.26 * ScreenHeight, .align = {.y = 0}});
}

void UIBlockSagaBattleResults::FinishStage() {
    UIModeResults::FinishStage();
    SetFinished();
}

void UIBlockSagaBattleResults::StartExitAnimations() {
    SoundManager::PlayUISound("/TransitionWhoosh2");
    if (m_debriefUI) m_debriefUI->PlayExit();
}

// --- Won

namespace {

/// A whole unit counts towards the next level like its fragments.
Ref<GenericItemData> AsCounted(GenericItemData* item) {
    if (item->category != ItemKinds::UNIT) return item;
    auto* fragments =
        New<GenericItemData>(std::string(ItemKinds::UNIT_FRAGMENT), item->name, 0, item->amount);
    fragments->InitializeRarity();
    return fragments;
}

/// Units stand on a podium of their own.
bool HasFrame(const GenericItemData& item) {
    return item.category != ItemKinds::UNIT_FRAGMENT && item.category != ItemKinds::UNIT &&
           item.name != "ShopWagonCosmetic";
}

}  // namespace

void UIBlockSagaBattleWonResults::Open() {
    constexpr float kFirst = 0.75f, kBetween = 0.2f, kRest = 0.4f, kWidth = 0.868f, kSpacing = 0.05f;
    UICanvas* room = CreateFrame(true, I18n::Translate("rewards"));
    struct Slot {
        UICanvas* canvas;
        UICGachaRewardBase* card;
    };
    std::vector<Slot> slots;
    const SagaDebrief& debrief = m_battle->m_debrief;
    const std::vector<std::string> news = GachaState::NoteNewItems(*m_battle, debrief.shown);
    const size_t count = debrief.shown.size() + debrief.unlocked.size();
    const float fitting = 0.9f * static_cast<float>(UIManager::ScreenWidth) /
                          ((kWidth + kSpacing) * static_cast<float>(std::max<size_t>(count, 1)));
    auto* row = Add<UIHorizontalList>(
        room, {.height = std::min(0.21f * static_cast<float>(UIManager::ScreenHeight), fitting) * World,
               .align = {.y = 0.8}});
    row->SetSpacing(kSpacing, OwnHeight);
    PlayerInventoryData& inventory = *m_battle->m_inventory;
    const auto add = [&](GenericItemData* item, const RewardLook& look) {
        auto* slot = Add<UICanvas>(row, {.width = kWidth * ParentHeight, .height = 1 * ParentHeight});
        if (HasFrame(*item)) New<UIMirroredSprite>(slot, SpriteS::GetFrame("debrief_reward_container"));
        const ObservableValue* fragments = HasFrame(*item) ? nullptr : inventory.GetUnitFragments(item->name);
        const bool isNew = std::ranges::count(news, item->name) > 0;
        auto* card = MakeRewardCard(slot, item, isNew, look, inventory,
                                    fragments ? fragments->GetCurrentValue() : item->amount);
        // Without a frame there is room for more, and its bar can be read.
        if (item->category == ItemKinds::UNIT_FRAGMENT)
            card->Place({.width = 1.56 * ParentWidth, .height = 1.56 * ParentHeight});
        slots.push_back({slot, card});
    };
    for (GenericItemData* item : debrief.shown) {
        const Ref<GenericItemData> counted = AsCounted(item);
        RewardLook look = RewardLook::BriefOf(*counted, *m_battle);
        if (HasFrame(*counted)) look.footerDrop = -0.06f;  // the frame's edge stays free
        add(counted, look);
    }
    for (const std::string& group : debrief.unlocked) {
        auto* unit = New<GenericItemData>(std::string(ItemKinds::UNIT), group, 0, 1);
        unit->InitializeRarity();
        RewardLook look = RewardLook::BriefOf(*unit, *m_battle);
        look.amount.clear();
        look.name = I18n::Translate("saga_unit_unlocked");
        look.footerDrop = 0.28f;  // below the podium
        look.volume = 1;
        add(unit, look);
    }
    Update();
    float time = kFirst;
    for (const auto& [canvas, card] : slots) {
        const auto reveal = [this, card = Handle<UICGachaRewardBase>(card)] {
            card->Reveal();
            if (card->m_item->category == ItemKinds::RESOURCE) m_battle->SendResourceFlying(*card);
        };
        AddToStage(PopIn(canvas,
                         {.from = 0.75f,
                          .seconds = 0.3f,
                          .after = time,
                          .style = TweenStyle::ElasticOut,
                          .then = {card, reveal}},
                         "/RankItemAppear"));
        time += kBetween;
    }
    TimerS::CallLater(m_entity, "rewards", time + kRest, {this, [this] { SetFinished(); }});
}

// --- Lost

void UIBlockSagaBattleLostResults::FinishStage() {
    SilenceStage();
    UIBlockSagaBattleResults::FinishStage();
}

namespace {

struct Advice {
    const char *action, *label, *icon;
    bool isEnabled;
};

UICButton* AddAdvice(UICanvas* room, const UIPlace& place, const Advice& advice) {
    auto* button = Add<UICButton>(room, place, advice.isEnabled ? advice.action : "");
    button->RemoveDrawHandler();
    auto* strip = New<ThreePieceHorizontalSprite>(
        button, StripPictures::Of("saga_debrief_recommendation_button", DrawnEnd::Right));
    std::vector<UISpriteBase*> sprites = {
        strip->m_leftSprite, strip->m_middleSprite, strip->m_rightSprite,
        Add<UICSpriteFitted>(button, {.height = 1.5 * ParentHeight, .align = {.x = 0}, .depth = -4},
                             SpriteS::GetFrame(advice.icon)),
        Add<UICSpriteFitted>(button, {.height = 0.6 * ParentHeight, .align = {.x = 0.97f}, .depth = -4},
                             SpriteS::GetFrame("saga_debrief_go_arrows"))};
    Add<UICTextFitted>(button,
                       {.width = 0.5 * ParentWidth,
                        .height = 0.5 * ParentHeight,
                        .offset = {-0.05, 0, ParentWidth},
                        .depth = -4},
                       I18n::Translate(advice.label),
                       BMUIConfig::GetDebrieContentFontData(!advice.isEnabled));
    Add<UICTextFitted>(
        button,
        {.width = 0.12 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.x = 0.86f}, .depth = -4},
        I18n::Translate("go_button"),
        advice.isEnabled ? BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow()
                         : BMUIConfig::GrayscaleFontData());
    if (advice.isEnabled) return button;
    button->m_touchTweeningComponent = nullptr;
    for (UISpriteBase* sprite : sprites)
        ShowAs(sprite, PictureLook::Grey);
    return button;
}

UICButton* AddTryAgain(UICanvas* room, const UIPlace& place) {
    auto* again = Add<UICButton>(room, place, SagaBattleState::ACTION_TRY_AGAIN);
    again->RemoveDrawHandler();
    New<ThreePieceHorizontalSprite>(again, StripPictures::Of("saga_battle_button", DrawnEnd::Right));
    Add<UICTextFitted>(again, {.width = 0.7 * ParentWidth, .height = 0.6 * ParentHeight, .depth = -3},
                       I18n::Translate("try_again_button"), BMUIConfig::GetBannerNameFontData());
    return again;
}

}  // namespace

void UIBlockSagaBattleLostResults::Open() {
    constexpr float kFirst = 0.75f, kBetween = 0.2f;
    UICanvas* room = CreateFrame(false, I18n::Translate("recommended_actions"));
    const bool knowsStones = GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::trainFirstSkill);
    const bool hasStones = std::ranges::any_of(m_battle->m_inventory->m_clientTomes,
                                               [](const auto& tome) { return tome->amount > 0; });
    const UIPlace place{.width = 0.62 * ScreenHeight, .height = 0.07 * ScreenHeight, .margins = 0};
    UICButton* const buttons[] = {
        AddAdvice(room, place,
                  {SagaBattleState::ACTION_USE_POWER_STONES, "equip_powerstoners_button",
                   "saga_debrief_recommendation_icon_powerstones", knowsStones && hasStones}),
        AddAdvice(room, place,
                  {SagaBattleState::ACTION_TRY_AGAIN_AND_GO_TO_INVENTORY, "upgrade_units_button",
                   "saga_debrief_recommendation_icon_upgrade", true}),
        AddTryAgain(room, place)};
    for (size_t i = 0; i < std::size(buttons); ++i)
        buttons[i]->Place({.align = {.y = 1 - 0.5f * static_cast<float>(i)}});
    Update();
    for (size_t i = 0; i < std::size(buttons); ++i) {
        const bool isLast = i + 1 == std::size(buttons);
        AddToStage(PopIn(buttons[i],
                         {.from = 0.75f,
                          .seconds = 0.3f,
                          .after = kFirst + kBetween * static_cast<float>(i),
                          .style = TweenStyle::ElasticOut,
                          .then = {this,
                                   [this, isLast] {
                                       if (isLast) SetFinished();
                                   }}},
                         "/UIElementAppear"));
    }
}

}  // namespace Brindlemark
