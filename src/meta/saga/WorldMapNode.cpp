#include "meta/saga/WorldMapNode.h"

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Saga.h"
#include "meta/saga/RegionTooltip.h"
#include "meta/widgets/Effects.h"
#include "ui/Screen.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

static RegionState StateOf(int region, const Data::SagaProgress& progress, bool isRegionNew) {
    const int current = std::max(progress.region, 1);
    if (isRegionNew && region == current) return RegionState::LockedOutside;
    if (region == current - (isRegionNew ? 1 : 0)) return RegionState::CurrentLocation;
    if (region < current) return RegionState::Completed;
    return region <= GameConfig::m_sagaConfig.m_sagaEndConfig->sagaEndRegion ? RegionState::LockedOutside
                                                                             : RegionState::UnReleased;
}

int EncountersWonIn(int region, const Data::SagaProgress& progress) {
    if (progress.region != region) return 0;
    // Whoever has won the last one still stands there.
    return progress.sagaComplete ? 10 * Data::SagaConfig::ChaptersInRank(region)
                                 : progress.index + 10 * progress.chapter;
}

void UIWorldMapLocationNode::Construct(UIComponent* map, int region, const Data::PlayerData* player,
                                       bool isRegionNew) {
    UICanvas::Construct(map, true, "Region " + IntText(region));
    m_region = region;
    m_player = player;
    m_state = StateOf(region, *player->saga, isRegionNew);
    SetTouchAreaSizeMultipler(1.6f);
    SetHitAction({this, &UIWorldMapLocationNode::Tapped});
    ShowState();
}

// --- What it shows

void UIWorldMapLocationNode::ShowState() {
    m_content = New<UICanvas>(this);
    const bool isThere = m_state != RegionState::UnReleased;
    if (m_state >= RegionState::LockedOutside)
        m_mist = Add<UICBundledFittedTexture>(
            this, {.width = 12.5 * ParentWidth, .height = 9 * ParentHeight, .depth = 2},
            isThere ? "worldmap_mist" : "worldmap_clouds");
    if (isThere) {
        AddMarker(m_content);
        if (m_state < RegionState::TapToUnlock) AddProgress();
    }
    AddName();
}

void UIWorldMapLocationNode::AddMarker(UIComponent* place) {
    const bool isLocked = m_state == RegionState::LockedOutside;
    const bool isOpen = m_state == RegionState::CurrentLocation || m_state == RegionState::TapToUnlock;
    Add<UICSpriteFitted>(place, {.offset = {0, 0.05, ParentHeight}},
                         SpriteS::GetFrame(isLocked ? "worldmap_node_locked"
                                           : isOpen ? "worldmap_node_active"
                                                    : "worldmap_node_cleared"));
    if (isLocked) {
        m_lock = Add<UILock>(
            place,
            {.width = 0.7 * ParentWidth, .height = 0.7 * ParentHeight, .offset = {0, 0.225, ParentHeight}});
        return;
    }
    if (isOpen) AddPointer(place);
    // Smaller than a fitted line may become, which the map's camera magnifies.
    Add<UICTextbox>(place,
                    {.width = 0.6 * ParentWidth,
                     .height = 0.375 * ParentHeight,
                     .offset = {0, 0.02, ParentHeight},
                     .depth = -2},
                    IntText(m_region), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), Align::Center);
    if (m_state != RegionState::TapToUnlock) return;
    auto* prompt = Add<UICTextFitted>(place,
                                      {.width = 8 * ParentWidth,
                                       .height = 0.45 * ParentHeight,
                                       .offset = {0, 1.75, ParentHeight},
                                       .depth = -2},
                                      I18n::Translate("Tap to unlock"),
                                      BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    SwingForEver(prompt->ScaleTo({.to = 0.925f, .seconds = 0.75f, .style = TweenStyle::CubicInOut}));
}

/// It hangs over where the player is.
void UIWorldMapLocationNode::AddPointer(UIComponent* place) {
    auto* glow = Add<UICSprite>(place, {.width = 1.9 * ParentWidth, .height = 1.2 * ParentHeight, .depth = 1},
                                SpriteS::GetFrame("tome_glow"), "#fffb80");
    constexpr float kLowest = 0.7f, kBob = 0.35f, kSeconds = 3.5f;
    auto* pointer = Add<UICSpriteFitted>(place, {.offset = {0, kLowest, ParentHeight}, .depth = -3},
                                         SpriteS::GetFrame("worldmap_node_active_pointer"));
    SwingForEver(glow->ScaleTo({.to = 0.925f, .seconds = 1.75f, .style = TweenStyle::CubicInOut}));
    SwingForEver(TweenS::AddFloatTween(pointer->m_entity, TweenStyle::CubicInOut, kLowest, kLowest + kBob,
                                       kSeconds, 0, {pointer, [pointer](float height) {
                                                         pointer->SetOffset(0, height, ParentHeight);
                                                         pointer->UpdateOffset();
                                                     }}));
}

void UIWorldMapLocationNode::AddName() {
    const bool isThere = m_state != RegionState::UnReleased, isOpen = m_state < RegionState::LockedOutside;
    // The map's camera magnifies it, so the font may be smaller than that of a line on the screen.
    Add<UICTextbox>(m_content.Get(),
                    {.width = 6.5 * ParentWidth,
                     .height = 0.5 * ParentHeight,
                     .offset = {0, isThere ? -1.08 : 0.0, ParentHeight},
                     .depth = -2},
                    I18n::Translate(isThere ? IntText(m_region) + "region_name" : "region_opening_soon"),
                    BMUIConfig::GetCustomFontDataWithOutline(isOpen ? "ffd447" : "c9b98a", "2b241d"),
                    Align::Center);
}

/// A bar with a step for each chapter.
void UIWorldMapLocationNode::AddProgress() {
    const int chapters = Data::SagaConfig::ChaptersInRank(m_region);
    const bool isWon = m_region < m_player->saga->region;  // the pointer may still be there
    const float share = isWon ? 1
                              : 0.1f * static_cast<float>(EncountersWonIn(m_region, *m_player->saga)) /
                                    static_cast<float>(chapters);
    auto* bar = Add<UICanvas>(m_content.Get(), {.width = 1.4 * ParentWidth,
                                                .height = 0.2 * ParentHeight,
                                                .offset = {0, -0.66, ParentHeight},
                                                .depth = -2});
    const Ref<Engine::Material> look =
        New<Engine::Material>(*ResourceManager::GetMaterial(BM_RESOURCE::RegularSteppedProgressBar_Material));
    look->m_properties.SetFloat("_FillAmount", share);
    look->m_properties.SetFloat("_StepCount", static_cast<float>(chapters));
    look->m_properties.SetColor("_TopColorFill", UIColor("#FFF599"));
    look->m_properties.SetColor("_BottomColorFill", UIColor("#C0B515"));
    bar->SetDrawHandler({bar, [look](UIComponent* c) {
                             UIPainter painter(c);
                             painter.Fill(painter.Rect(), kWhite, {.material = look, .uv = Rect(0, 0, 1, 1)});
                         }});
}

// --- Changes

void UIWorldMapLocationNode::ChangeTo(RegionState state) {
    constexpr float kShrink = 0.1f, kGrow = 0.5f;
    m_state = state;
    UICanvas* old = m_content;
    old->ScaleTo({.to = 0, .seconds = kShrink, .then = {old, [old] { old->DestroyNow(); }}});
    if (m_mist) {
        m_mist->FadeTo({.to = 0, .seconds = 1});  // it lifts from the land
        m_mist->CloseAfter(1);
    }
    ShowState();
    m_content->Update();
    m_content->ScaleTo({.from = 0, .seconds = kGrow, .after = kShrink, .style = TweenStyle::BackOut});
    if (state == RegionState::Completed) SoundManager::PlayUISound("/UIWorldMapRegionCompleted");
    if (state == RegionState::TapToUnlock) SoundManager::PlayUISound("/UIWorldMapRegionNodeAppear");
}

void UIWorldMapLocationNode::BreakLock() {
    if (m_lock) m_lock->Break();
}

void UIWorldMapLocationNode::Tapped() {
    if (m_state != RegionState::TapToUnlock) {
        if (m_lock && m_hasTooltip) m_lock->Wiggle();
        if (m_state != RegionState::UnReleased && m_hasTooltip)
            ShowRegionTooltip(this, m_region, m_state, *m_player);
        return;
    }
    if (!m_entered) return;
    ChangeTo(RegionState::CurrentLocation);
    std::exchange(m_entered, nullptr)();
}

}  // namespace Brindlemark
