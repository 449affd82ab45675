#include "meta/widgets/ModeBanners.h"

#include "base/Numbers.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/Events.h"
#include "data/Player.h"
#include "data/Saga.h"
#include "data/Units.h"
#include "meta/widgets/RankBadges.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture;
using Corbeline::UICSpriteFitted;
using enum RelativeTo;

void AddRibbon(UIComponent* parent, UIColor color) {
    auto* ribbon =
        New<ThreePieceHorizontalSprite>(parent, StripPictures::Of("event_header_banner", DrawnEnd::Left));
    ribbon->SetFilter(color);
    // Its folded ends hang lower.
    ribbon->m_middleSprite->SetHeight(0.82f, ParentHeight);
    ribbon->m_middleSprite->SetOffset(0, 0.09f, ParentHeight);
}

/// All events have the same.
static std::string EventBannerFrame() {
    const Data::BannerDataObject* banner = Definitions::GetBanner("smoothwood-banner");
    return banner ? banner->uiAssetName : "";
}

// --- Hunts

void UICHuntBanner::Construct(UIComponent* parent, Data::PlayerProfileData* profile,
                              const Data::HuntContractDataObject* contract) {
    UICPlayerBanner::Construct(parent, profile, true, GameMode::HUNT);
    const Data::UnitGroupDataObject* hunted =
        contract->logic ? Definitions::GetUnitGroup(contract->logic->sourceUnit.Value()) : nullptr;
    const Data::SkinDataObject* skin = hunted ? Definitions::GetDefaultSkinData(hunted->unitName) : nullptr;
    if (!skin) return;
    const Vector2 offset = skin->UiOffset();
    Add<UICBundledFittedTexture>(m_unitCanvas,
                                 {.width = skin->UiWidthMpl() * ParentWidth,
                                  .align = {.y = 0},
                                  .offset = {-offset.x, offset.y, ParentWidth},
                                  .depth = -5},
                                 skin->uiAssetName)
        ->flipX = true;
}

void UICHuntBanner::SetValues() {
    m_bannerFrame = EventBannerFrame();
}

std::string UICHuntBanner::GetUserName() const {
    return I18n::Translate("hunt_event");
}

void UICHuntBanner::CreatePortrait() {
    m_portraitCanvas->DestroyChildren();
    auto* target =
        Add<UICSpriteFitted>(m_portraitCanvas, {.width = 0.55 * ParentWidth, .offset = {0, 0.05, OwnWidth}},
                             SpriteS::GetFrame("event_hunt_target_background"));
    m_unitCanvas = Add<UICanvas>(target, {.width = 0.8 * ParentWidth,
                                          .height = 2 * OwnWidth,
                                          .align = {.y = 0},
                                          .offset = {0, 0.2, ParentHeight}});
}

// --- Skirmishes

void UICSkirmishBanner::SetValues() {
    m_bannerFrame = EventBannerFrame();
}

void UICSkirmishBanner::CreatePortrait() {
    m_portraitCanvas->DestroyChildren();
    New<UICBundledFittedTexture>(m_portraitCanvas, "event_skirmish_portrait")->flipX = true;
}

void UICSkirmishBanner::CreateTitle() {
    m_titleCanvas->DestroyChildren();
    New<UICTitleText>(m_titleCanvas,
                      I18n::Translate("skirmish_day", {m_playerProfileData->titleUpgradeLevel}), 0);
}

void UICSkirmishBanner::CreateClanElements(UIComponent* parent) {
    auto* badge = Add<UICanvas>(parent, {.width = 1 * OwnHeight, .align = {.x = 0}, .depth = -7});
    auto* ground = Add<UICSpriteFitted>(badge, {.height = 0.75 * ParentHeight},
                                        SpriteS::GetFrame("event_skirmish_wave_banner_wave_bg"));
    Add<Corbeline::UICTextFitted>(ground,
                                  {.width = 0.8 * ParentWidth, .height = 0.45 * ParentHeight, .depth = -2},
                                  I18n::Translate("wave") + " " + IntText(m_playerProfileData->rank),
                                  BMUIConfig::GetBannerNameFontData());
}

// --- The saga

void UICSagaBanner::Construct(UIComponent* parent, Data::PlayerProfileData* profile,
                              const SagaEncounterConfig* encounter) {
    UICPlayerBanner::Construct(parent, profile, true, GameMode::SAGA);
    auto* header =
        Add<UICanvas>(this, {.width = Between(1.13, 1.2, 1.2) * ParentWidth, .height = 0.5 * ParentHeight});
    auto* strip = New<ThreePieceHorizontalSprite>(
        header, StripPictures::Of("rank_progression_rank_header", DrawnEnd::Right));
    strip->SetFilter(GameManager::GetSagaBannerBgTintColor());
    auto* crest = Add<UICanvas>(strip, {.width = 1 * OwnHeight,
                                        .height = 1.3 * ParentHeight,
                                        .align = {.x = 0},
                                        .offset = {0.5, 0, ParentHeight},
                                        .depth = -3});
    crest->SetRogue();
    CreateSagaRankBadge(crest, *encounter, 0);

    // Between the crest and a boss's sign.
    auto* label = Add<Corbeline::UICTextbox>(
        header,
        {.width = 0.6 * ParentWidth, .height = 0.55 * ParentHeight, .offset = {0.25, 0.05, ParentHeight}},
        NameOf(*encounter), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), Align::Center);
    label->SetFontSize(1, OwnHeight);
    label->SetMinMaxFontSize(0.1f, 1);
    const SagaEncounterConfig* configured =
        GameConfig::m_sagaConfig.GetSagaEncounterConfig(encounter->Position());
    if (!configured || !configured->boss) return;
    Add<UICSpriteFitted>(
        header,
        {.height = 1.15 * ParentHeight, .align = {.x = 1}, .offset = {-0.25, 0, OwnWidth}, .depth = -4},
        SpriteS::GetFrame("saga_banner_boss_icon"));
}

std::string UICSagaBanner::NameOf(const SagaEncounterConfig& encounter) {
    const std::string place =
        IntText(encounter.region) + "-" + IntText(encounter.chapter + 1) + "-" + IntText(encounter.index + 1);
    const std::string key = "saga_level_" + place, name = I18n::Translate(key);
    return name == key ? place : IntText(encounter.number) + ". " + name;
}

UIComponent* UICSagaBanner::CreateSagaRankBadge(UIComponent* parent, const SagaEncounterConfig& encounter,
                                                float alignX) {
    return Add<UICSagaCrestIcon>(parent, {.align = {.x = alignX}}, encounter.region);
}

}  // namespace Brindlemark
