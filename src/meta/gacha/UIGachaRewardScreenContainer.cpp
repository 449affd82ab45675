#include "meta/gacha/UIGachaRewardScreenContainer.h"

#include <algorithm>

#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/gacha/GachaState.h"
#include "meta/gacha/Treasury.h"
#include "meta/gacha/UIBlockOpenGacha.h"
#include "meta/player/GachaRewardData.h"
#include "meta/widgets/Reward.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted;

namespace {

constexpr float kCellHeight = 0.0975f, kCellSpacing = 0.01f;  // of the screen's average size
constexpr float kCurrentCell = 1.2f;

/// Rewards that didn't come in a chest stand for one, or for all of one whose definition says how it looks.
Ref<Data::GachaConfigDataObject> DefinitionOf(const GachaRewardData& chest) {
    Data::GachaConfigDataObject* known = Definitions::GetGacha(chest.m_gachaId);
    if (known && !known->gachaEntries.empty()) return known;
    auto* made = New<Data::GachaConfigDataObject>();
    if (known) {
        made->name = known->name;
        made->spriteAssetName = known->spriteAssetName;
    }
    made->doNotScaleShards = true;
    for (const GenericItemData* item : chest.m_claimedRewards) {
        auto* entry = New<Data::GachaEntryDataObject>();
        entry->category = item->category;
        entry->name = item->name;
        entry->amount = item->amount;
        made->gachaEntries.emplace_back(entry);
    }
    return made;
}

/// To which a league's title has risen.
int TitleLevelOf(const GachaRewardData& chest) {
    const auto title =
        std::ranges::find(chest.m_claimedRewards, ItemKinds::TITLE, &GenericItemData::category);
    return title == chest.m_claimedRewards.end() ? 0 : (*title)->upgradeLevel;
}

}  // namespace

void UIGachaRewardScreenContainer::Construct(GachaState* reveal, const RevealLook& look,
                                             Delegate<void()> endListener) {
    constexpr double kPatience = 1;
    UIRewardScreenContainer::Construct(reveal, 1);
    m_backgroundAlpha = look.darkness;
    m_reveal = reveal;
    m_chestAlign = look.chestAlign;
    m_endListener = std::move(endListener);
    CreateContentContainer(true, true, BMUIConfig::PrizeStateScreenHeight, 0.5f);
    CreateUniqueCamera();
    CameraS::SetAsOverlayCamera(m_camera);
    Update();
    TimerS::CallLater(m_entity, "waits", kPatience, {this, &UIGachaRewardScreenContainer::ShowThatItWaits});
}

void UIGachaRewardScreenContainer::DrawGround(UIComponent* c) {
    Treasury::Draw(c, m_chestAlign, false);
}

void UIGachaRewardScreenContainer::ShowThatItWaits() {
    if (!m_rewards.empty()) return;
    m_waiting =
        Add<UILoadingCircle>(m_uiAnchor, {.width = 0.1 * ScreenShortest, .height = 0.1 * ScreenShortest});
    m_waiting->Update();
}

void UIGachaRewardScreenContainer::StartRewardSequence(const std::vector<Ref<GachaRewardData>>& rewards) {
    m_rewards = rewards;
    if (m_waiting) m_waiting->DestroyNow();
    if (m_rewards.size() > 1) CreateQueueUI();
    ShowNextReward();
}

void UIGachaRewardScreenContainer::ShowNextReward() {
    if (m_rewardIndex == m_rewards.size()) return End();
    if (m_gachaBlock) m_gachaBlock->DestroyNow();
    const GachaRewardData& chest = *m_rewards[m_rewardIndex];
    m_gachaBlock =
        New<UIBlockOpenGacha>(m_uiAnchor, m_reveal, chest, FragmentsBefore(), m_chestAlign,
                              Delegate<void()>(this, &UIGachaRewardScreenContainer::ShowNextReward));
    m_screenHitListener = {m_gachaBlock, &UIBlockOpenGacha::ContinueFlow};
    Update();
    MoveQueue();
    ++m_rewardIndex;
    if (!m_gachaBlock->HasChest()) return m_gachaBlock->ContinueFlow();
    SoundManager::PlayUISound(chest.m_gachaRigPrefab == "AdPouch_GameObject" ? "/Gacha_BagDrop"
                                                                             : "/WagonDrop_Gacha");
}

void UIGachaRewardScreenContainer::End() {
    m_screenHitListener = nullptr;
    if (m_queueList) {
        FillCell(m_rewards.size() - 1, true);
        const Vector3 place = m_queueList->m_TC->transform->LocalPosition();
        TweenS::AddTransformTween(m_queueList->m_TC, TweenedProperty::Position, TweenStyle::ExpoIn, place,
                                  place - Vector3(0, 1.5f * m_queueList->m_actualHeight, 0), 0.25f, 0, true);
    }
    if (const Delegate<void()> end = std::exchange(m_endListener, nullptr)) end();
}

/// The record has all of this reveal's by now.
std::map<std::string, int> UIGachaRewardScreenContainer::FragmentsBefore() const {
    std::map<std::string, int> fragments;
    for (const auto& [group, amount] : m_reveal->m_playerData->resources->fragments)
        fragments[group] = std::max(amount, 0);
    for (size_t i = m_rewardIndex; i < m_rewards.size(); ++i) {
        for (const GenericItemData* item : m_rewards[i]->m_claimedRewards) {
            if (item->category != ItemKinds::UNIT_FRAGMENT) continue;
            int& before = fragments[item->name];
            before = std::max(before - item->amount, 0);
        }
    }
    return fragments;
}

// --- The chests that are still to come

void UIGachaRewardScreenContainer::CreateQueueUI() {
    m_queueList = Add<UIHorizontalList>(this, {.height = kCellHeight * ScreenAverage,
                                               .align = {1, 0},
                                               .offset = {-0.02, 0.02, ScreenAverage},
                                               .depth = -40});
    m_queueList->SetSpacing(kCellSpacing, ScreenAverage);
    for (size_t i = 0; i < m_rewards.size(); ++i) {
        m_cells.emplace_back(
            Add<UICanvas>(m_queueList, {.width = 0.9 * OwnHeight, .height = 1 * ParentHeight}));
        FillCell(i, false);
    }
    m_queueList->Update();
}

void UIGachaRewardScreenContainer::FillCell(size_t index, bool isClaimed) {
    UICanvas* cell = m_cells[index];
    const GachaRewardData& chest = *m_rewards[index];
    cell->DestroyChildren();
    auto* plate = New<UIMirroredSprite>(cell, SpriteS::GetFrame("debrief_reward_container"));
    if (isClaimed) plate->SetFilter("7fd07f");
    Add<UICReward>(
        cell, {.width = 0.85 * ParentWidth, .height = 0.95 * ParentHeight, .align = {.y = 1}, .depth = -2},
        DefinitionOf(chest), RewardSource{.rank = chest.m_gachaRank}, TitleLevelOf(chest));
    if (isClaimed) {
        auto* mark = Add<UICSpriteFitted>(cell,
                                          {.width = 0.04 * ScreenAverage,
                                           .height = 0.04 * ScreenAverage,
                                           .align = {1, 1},
                                           .offset = {0.35, 0.35, OwnHeight},
                                           .depth = -6},
                                          SpriteS::GetFrame("selected_mark"));
        cell->Update();
        TweenS::AddTransformTween(mark->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(0.65f),
                                  Vector3(1), 0.4f, 0, true);
    } else {
        cell->Update();
    }
}

/// Above the others, up and down.
void UIGachaRewardScreenContainer::Bob(const UIComponent* cell) {
    constexpr float kLow = 0.05f, kHigh = 0.2f, kSeconds = 0.75f;
    const Vector3 place = cell->m_TC->transform->LocalPosition();
    const auto at = [&](float up) { return place + Vector3(0, up * cell->m_actualHeight, 0); };
    SwingForEver(TweenS::AddTransformTween(cell->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                                           at(kLow), at(kHigh), kSeconds, 0, false),
                 TweenStyle::ExpoOut);
}

/// The current chest's cell stays at one place, the others come up to it, and opened ones go.
void UIGachaRewardScreenContainer::MoveQueue() {
    if (!m_queueList) return;
    const size_t now = m_rewardIndex;
    const auto grow = [](const UIComponent* c, float from, float to, float seconds, float after = 0) {
        TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, TweenStyle::CubicOut, Vector3(from),
                                  Vector3(to), seconds, after, true);
    };
    if (now > 0) {
        FillCell(now - 1, true);
        TweenS::RemoveAllTweensFromEntity(m_cells[now - 1]->m_entity);
        m_cells[now - 1]->UpdateAlign();
        grow(m_cells[now - 1], kCurrentCell, 1, 0.2f);
        grow(m_cells[now - 1], 1, 0, 0.2f, 0.8f);  // new things are described there
    }
    grow(m_cells[now], 1, kCurrentCell, 0.5f);
    Bob(m_cells[now]);

    const float cell = m_cells[0]->m_actualWidth, step = cell + kCellSpacing * UIManager::ScreenAverageSize();
    m_queueList->UpdateAlign();
    // Room for two more beside the current one; the last of them shows only its edge, since more may follow.
    const float hidden = step * static_cast<float>(std::max<int>(static_cast<int>(m_rewards.size()) - 3, 0)) +
                         cell * UIManager::ScaleValueByAspectRatio(0.8f, 0.5f);
    const Vector3 right = m_queueList->m_TC->transform->LocalPosition();
    const auto placeAt = [&](float index) { return right + Vector3(hidden - step * index, 0, 0); };
    const auto index = static_cast<float>(now);
    const Vector3 from = placeAt(now == 0 ? -3 : index - 1);
    TweenS::AddTransformTween(m_queueList->m_TC, TweenedProperty::Position,
                              now == 0 ? TweenStyle::ExpoOut : TweenStyle::CubicInOut, from, placeAt(index),
                              now == 0 ? 0.25f : 0.5f, 0, true);
}

}  // namespace Brindlemark
