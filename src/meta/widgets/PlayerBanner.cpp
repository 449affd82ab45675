#include "meta/widgets/PlayerBanner.h"

#include "base/Numbers.h"
#include "common/Actions.h"
#include "common/BmState.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Clan.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "engine/RichText.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ArtifactMiniIcon.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture;
using Corbeline::UICSpriteFitted;
using Corbeline::UICTextFitted;
using Engine::RichText;
using enum RelativeTo;

// --- What it shows

void UICPlayerBanner::Construct(UIComponent* parent, Data::PlayerData* playerData, GameMode gameMode,
                                bool forStatsScreen) {
    m_flipped = true;
    SetPlayerData(playerData);
    Build(parent, gameMode, forStatsScreen);
    EventS::SubscribeToEvent(m_entity, EVENT_SOURCE, EVENT_PLAYER_CLAN_BANNER_CHANGED,
                             {this, &UICPlayerBanner::PlayerClanBannerChanged});
}

void UICPlayerBanner::Construct(UIComponent* parent, Data::PlayerProfileData* profile, bool flipped,
                                GameMode gameMode, bool forStatsScreen) {
    m_flipped = flipped;
    m_playerProfileData = profile;
    Build(parent, gameMode, forStatsScreen);
}

void UICPlayerBanner::Build(UIComponent* parent, GameMode gameMode, bool forStatsScreen) {
    UICButton::Construct(parent);
    RemoveDrawHandler();
    SetMargins(0);
    SetTouchableOff();
    m_gameMode = gameMode;
    m_forStatsScreen = forStatsScreen;
    SetValues();
    CreateBanner();
}

void UICPlayerBanner::SetPlayerData(Data::PlayerData* playerData) {
    m_playerData = playerData;
    m_playerProfileData = New<Data::PlayerProfileData>(*playerData);
}

void UICPlayerBanner::SetValues() {
    const Data::PlayerProfileData& profile = *m_playerProfileData;
    const auto orElse = [](const std::string& id, std::string_view standard) {
        return id.empty() ? standard : std::string_view(id);
    };
    const auto* banner = Definitions::GetBanner(orElse(profile.bannerBgId, ItemKinds::DEFAULT_BANNER_ID));
    const auto* portrait =
        Definitions::GetPortrait(orElse(profile.portraitId, ItemKinds::DEFAULT_PORTRAIT_ID));
    m_bannerFrame = banner ? banner->uiAssetName : "";
    m_portraitFrame = portrait ? portrait->uiAssetName : "";
    m_titleDataObject = profile.titleId.empty() ? nullptr : Definitions::FindTitle(profile.titleId);
    m_titleLevel = profile.titleUpgradeLevel;
}

std::string UICPlayerBanner::GetUserName() const {
    return m_playerProfileData->name;
}

std::string UICPlayerBanner::TitleText() const {
    return m_titleDataObject ? m_titleDataObject->titleText : "";
}

std::string UICPlayerBanner::FormatPlayerLeaderboardPositionToString(int position) {
    return position < 1 ? "" : "#" + IntText(position);
}

void UICPlayerBanner::PlayerClanBannerChanged() {
    if (m_flipped) return;
    State* state = GetState();
    const auto* lobby = state ? dynamic_cast<BmState*>(state->GetRootState()) : nullptr;
    if (!lobby || !lobby->m_playerData) return;
    // In a battle between others it is one of them.
    if (lobby->m_playerData->playerId != m_playerData->playerId) return;
    SetPlayerData(lobby->m_playerData);
    if (Data::TeamMembership* team = m_playerProfileData->team; team && team->bannerId.empty()) {
        if (m_playerData->teamData) team->bannerId = m_playerData->teamData->bannerID;
    }
    CreateClanElements(m_banner);
}

// --- Its parts

void UICPlayerBanner::CreateBanner() {
    DestroyChildren();
    m_artifactListing = nullptr;
    m_artifactMiniIconListing.clear();
    m_mmrIndicator = m_clanCanvas = nullptr;

    const float outwards = m_flipped ? 1.0f : -1.0f;
    constexpr double kAside = 0.11;  // of the height: in the middle of what the portrait leaves
    m_bannerCanvas =
        Add<UICanvas>(this, {.offset = {-0.1 * outwards, 0, OwnHeight}}, false, "Banner parent canvas");
    m_banner = Add<UICBundledFittedTexture>(m_bannerCanvas, {.height = 1 * ParentHeight}, m_bannerFrame);

    m_nameBgCanvas = Add<UICanvas>(m_bannerCanvas,
                                   {.width = 0.75 * ParentWidth,
                                    .height = 0.3 * ParentHeight,
                                    .align = {.y = 0.5f},
                                    .offset = {0, 0.0775, ParentHeight}},
                                   false, "nameBGCanvas");
    m_nameBg = Add<UICBundledFittedTexture>(m_nameBgCanvas,
                                            {.width = 1.18 * ParentWidth,
                                             .margins = {0, 0, -0.03, 0.03, OwnHeight},
                                             .align = {.y = 0.5f},
                                             .depth = -5},
                                            GetBannerNameBar(), "", true);
    m_nameText = Add<UICTextFitted>(
        m_nameBgCanvas,
        {.width = 0.7 * ParentWidth, .offset = {-kAside / 0.3 * outwards, 0.065, ParentHeight}, .depth = -12},
        RichText::Escape(GetUserName()), BMUIConfig::GetBannerNameFontData());

    m_titleCanvas = Add<UICanvas>(m_bannerCanvas,
                                  {.height = 0.18 * ParentHeight,
                                   .align = {.y = 0.88f},
                                   .offset = {-kAside * outwards, 0, ParentHeight}},
                                  false, "titleCanvas");
    CreateTitle();

    m_portraitCanvas = Add<UICanvas>(m_bannerCanvas,
                                     {.width = 1.6 * ParentHeight,
                                      .height = 1.1 * ParentHeight,
                                      .offset = {0.3 * outwards, 0.08, OwnHeight},
                                      .depth = -8},
                                     false, "portrait_canvas");
    SetPortraitCanvasValues();
    CreatePortrait();
    CreateClanElements(m_bannerCanvas);
    SetMmrVisibilityState(true, false, !m_flipped);
}

void UICPlayerBanner::SetPortraitCanvasValues() {
    m_portraitCanvas->SetHorizontalAlign(1);
}

void UICPlayerBanner::FlipDatShit() {
    m_portraitCanvas->SetHorizontalAlign(0);
}

void UICPlayerBanner::CreateTitle() {
    m_titleCanvas->DestroyChildren();
    const std::string text = TitleText();
    if (text.empty()) return;
    AddTitleText(m_titleCanvas, m_titleDataObject, I18n::Translate(text),
                 m_playerProfileData->titleUpgradeLevel);
}

void UICPlayerBanner::CreatePortrait() {
    m_portraitCanvas->DestroyChildren();
    New<UICBundledFittedTexture>(m_portraitCanvas, m_portraitFrame)->flipX = m_flipped;
    if (m_playerProfileData->playerId == Settings::playerId.Get()) ShowWinStreak();
}

void UICPlayerBanner::ShowWinStreak() {
    constexpr int kHottest = 3;
    const FtueManager* tutorial = GameManager::m_ftueManager;
    if (tutorial && !tutorial->IsFirstFtueCompleted()) {  // these wins don't count
        Settings::winCount = 0;
        Settings::streakCount = 0;
    }
    const int streak = Settings::streakCount;
    if (streak == 0) return;
    auto* fire = Add<UIRig>(
        m_portraitCanvas,
        {.width = 1 * ParentWidth, .height = 1 * ParentWidth, .offset = {-0.05, -0.12, ParentWidth}},
        "StreakEffect_Template", "Character");
    fire->SetLoopingAnimation("streak test_lvl" + IntText(std::min(streak, kHottest)));
}

void UICPlayerBanner::CreateClanElements(UIComponent* parent) {
    if (m_clanCanvas) {
        m_clanCanvas->DestroyChildren();
    } else {
        m_clanCanvas = Add<UICanvas>(parent, {.width = 1 * OwnHeight,
                                              .height = 1 * ParentHeight,
                                              .align = {.x = m_flipped ? 0.0f : 1.0f},
                                              .offset = {0, m_forStatsScreen ? 0.02 : 0, OwnHeight},
                                              .depth = -7});
    }
    const Data::TeamMembership* team = m_playerProfileData->team;
    if (team && !team->teamId.empty()) {
        auto* flag = Add<UICanvas>(m_clanCanvas, {.width = (m_forStatsScreen ? 0.4 : 0.5) * ParentHeight,
                                                  .height = 1.35 * OwnWidth,
                                                  .align = {.y = m_forStatsScreen ? 0.45f : 0.285f}});
        New<UICBundledFittedTexture>(flag, team->bannerId);
        auto* tag = Add<UICanvas>(m_clanCanvas, {.height = 0.18 * ParentHeight, .align = {.y = 0.88f}}, false,
                                  "clan_tag_canvas");
        New<UICTextFitted>(tag, RichText::Escape("[" + team->clanTag + "]"),
                           BMUIConfig::GetBannerTitleFontData(0));
    }
    m_clanCanvas->Update();
}

// --- What the player has reached

bool UICPlayerBanner::ShouldShowMmr() const {
    return !m_onlyWinRate && m_gameMode == GameMode::PVP;
}

bool UICPlayerBanner::ShouldShowWinRate() const {
    const FtueManager* tutorial = GameManager::m_ftueManager;
    return m_playerData && !(tutorial && tutorial->RunFtue()) && m_gameMode == GameMode::PVP;
}

bool UICPlayerBanner::ShouldShowLeaderBoardPos() const {
    return m_playerProfileData->leaderBoardPos >= 1 && ShouldShowMmr();
}

void UICPlayerBanner::ChangeGameMode(GameMode gameMode) {
    m_gameMode = gameMode;
    SetMmrVisibilityState(m_bottomStatsVisible, m_isOpponent, m_onlyWinRate);
}

void UICPlayerBanner::SetMmrVisibilityState(bool visible, bool opponent, bool onlyWinRate) {
    m_bottomStatsVisible = visible;
    m_isOpponent = opponent;
    m_onlyWinRate = onlyWinRate;
    if (m_mmrIndicator) m_mmrIndicator->DestroyNow();
    m_mmrIndicator = m_mmrPointsCanvas = m_winrationCanvas = m_leaderPosCanvas = m_bottomBackground = nullptr;
    if (!visible || !m_bannerCanvas) return;

    m_mmrIndicator = Add<UICanvas>(
        m_bannerCanvas,
        m_forStatsScreen
            ? UIPlace{.width = 0.95 * ParentWidth, .height = 0.22 * ParentHeight, .align = {0.7f, 0.15f}}
            : UIPlace{.width = 1 * ParentWidth, .height = 0.29 * ParentHeight, .align = {0.5f, 0}},
        false, "mmr_box");
    const auto addBox = [&](Frame* icon, UIPlace iconPlace, const std::string& text, const FontData& style,
                            UIPlace textPlace) {
        auto* box = New<UICanvas>(m_mmrIndicator);
        iconPlace.align.x = 0;
        Add<UICSpriteFitted>(box, iconPlace, icon);
        textPlace.height = 0.72 * ParentHeight;
        textPlace.align.x = 1;
        textPlace.depth = -25;
        Add<UICTextFitted>(box, textPlace, text, style)->SetTextAlign(Align::Left);
        return box;
    };
    const Data::PlayerProfileData& profile = *m_playerProfileData;
    if (ShouldShowMmr()) {
        m_mmrPointsCanvas = addBox(
            RankLadders::GetFrameForMMR(profile.mmr),
            {.height = 1.14 * ParentHeight, .offset = {-0.05, -0.05, OwnWidth}, .depth = -11},
            IntText(profile.mmr), BMUIConfig::GetPlayerBannerWhiteFontData(), {.width = 0.55 * ParentWidth});
    }
    if (ShouldShowWinRate()) {
        const double rate = m_playerData->slidingWinRate;
        m_winrationCanvas =
            addBox(SpriteS::GetFrame("icon_winrate"),
                   {.height = 1.25 * ParentHeight, .offset = {-0.05, -0.16, OwnWidth}, .depth = -10},
                   DoubleText(rate) + "%",
                   rate < 50 ? BMUIConfig::GetPlayerBannerRedFontData()
                             : BMUIConfig::GetPlayerBannerYellowFontData(),
                   {.width = 0.65 * ParentWidth, .offset = {0.15, 0, OwnWidth}});
    }
    if (ShouldShowLeaderBoardPos()) {
        m_leaderPosCanvas =
            addBox(SpriteS::GetFrame("icon_placement"),
                   {.height = 1.1 * ParentHeight, .offset = {0, -0.115, OwnHeight}, .depth = -10},
                   FormatPlayerLeaderboardPositionToString(profile.leaderBoardPos),
                   BMUIConfig::GetPlayerBannerWhiteFontData(), {.width = 0.55 * ParentWidth});
    }
    if (m_mmrPointsCanvas || m_winrationCanvas || m_leaderPosCanvas) {
        m_bottomBackground = Add<UICanvas>(m_mmrIndicator, {.depth = -7.5f});  // before the clan's banner
        New<ThreePieceHorizontalSprite>(m_bottomBackground,
                                        StripPictures::Of("player_banner_bottom_gradient", DrawnEnd::Left))
            ->SetSharedMaterial(GameManager::m_sharedUIAtlasTransparentMaterialPremultipliedAlpha);
    }
    PlaceStatBoxes();
    m_mmrIndicator->Update();
}

// --- The army's artifacts

void UICPlayerBanner::CreateArtifactSlotsOnBanner(const Data::LevelMeta::ArtifactList& artifacts) {
    if (!GameManager::m_ftueManager->IsFirstFtueCompleted()) return;
    if (m_artifactListing) m_artifactListing->DestroyNow();
    m_artifactMiniIconListing.clear();
    m_artifactSlotCount = 0;
    m_artifacts = artifacts;
    m_artifactSigns = ArtifactSigns();
    auto* row = Add<UIHorizontalList>(this,
                                      {.height = (m_forStatsScreen ? 0.5 : 0.6) * ParentHeight,
                                       .align = {0.5f, m_forStatsScreen ? 0.1f : 0},
                                       .offset = {m_flipped ? -0.1 : 0.1, 0, ParentHeight},
                                       .depth = -15},
                                      "artifactListing");
    row->SetSpacing(m_forStatsScreen ? 0.05f : 0.01f, ParentHeight);
    m_artifactListing = row;
    for (int slot = 0; slot < kArtifactSlots; ++slot)
        AddArtifactSlot(row, slot);
    if (m_canChangeArtifacts && m_artifactSlotCount > 0) {
        auto* catcher = Add<UICButton>(row,
                                       {.width = 1 * ParentWidth,
                                        .height = 1 * ParentHeight,
                                        .margins = 0,
                                        .offset = {0, -0.25, OwnHeight},
                                        .depth = -20,
                                        .stopsTouches = true},
                                       Delegate<void()>(&UICPlayerBanner::OpenArtifacts));
        catcher->RemoveDrawHandler();
        catcher->SetRogue();
        catcher->m_touchTweeningComponent = row;
        EntityManager::AddTagForEntity(catcher->m_entity, "Artifacts of the army");
    }
    PlaceStatBoxes();
    Update();
}

void UICPlayerBanner::LetArtifactsBeChanged() {
    constexpr double kSecondsBetweenLooks = 0.1;
    m_canChangeArtifacts = true;
    // Chests bring artifacts, and what they need to rise.
    TimerS::AddTickerComponent(m_entity, "Artifacts", kSecondsBetweenLooks, 0, false,
                               {this, [this] {
                                    if (!m_artifactListing || ArtifactSigns() == m_artifactSigns) return;
                                    const Data::LevelMeta::ArtifactList artifacts = m_artifacts;
                                    CreateArtifactSlotsOnBanner(artifacts);
                                }});
}

/// On screens of no mode there is no army to carry any.
const PlayerInventoryData* UICPlayerBanner::ArtifactsToChooseFrom() const {
    const Ref<BmState> screen = m_canChangeArtifacts ? ScreenOf(*this) : nullptr;
    return screen && screen->GetArmySlotsType() != GameMode::NONE ? screen->m_inventory.Get() : nullptr;
}

auto UICPlayerBanner::ArtifactSigns() const -> std::array<SlotSign, kArtifactSlots> {
    std::array<SlotSign, kArtifactSlots> signs{};
    for (int slot = 0; slot < kArtifactSlots; ++slot)
        signs[static_cast<size_t>(slot)] = ArtifactSign(slot);
    return signs;
}

auto UICPlayerBanner::ArtifactSign(int slot) const -> SlotSign {
    const PlayerInventoryData* inventory = ArtifactsToChooseFrom();
    if (!inventory) return SlotSign::None;
    const auto& owned = inventory->m_playerArtifactDictionary;
    if (const auto* item = Data::LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(m_artifacts, slot)) {
        // The army's record doesn't count the copies that have come since.
        const Ref<Artifacts::ArtifactInventoryItem>* own = owned.Find(item->artifactId);
        return own && inventory->CanAffordUpgrade(**own) ? SlotSign::Upgrade : SlotSign::None;
    }
    const auto isFree = [&](const auto& one) {
        return std::ranges::count(m_artifacts, one.key, &Artifacts::ArtifactInventoryItem::artifactId) == 0 &&
               Economy::CheckIfArtifactIsValidForArtifactSlot(slot, *one.value, m_playerData->rank);
    };
    const bool knowsSlots = GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::equipArtifact);
    return knowsSlots && std::ranges::any_of(owned, isFree) ? SlotSign::FreeArtifact : SlotSign::None;
}

void UICPlayerBanner::AddArtifactSlot(UIComponent* row, int slot) {
    static constexpr const char* kEmpty[] = {"artifact_background_common_small_empty",
                                             "artifact_background_rare_small_empty",
                                             "artifact_background_mythic_small_empty"};
    const auto* item = Data::LevelMeta::GetArtifactInventoryItemBasedOnSlotIndex(m_artifacts, slot);
    if (ArtifactsToChooseFrom() ? !GameConfig::m_artifactSlotConfig->IsOpen(slot, m_playerData->rank) : !item)
        return;

    const SlotSign sign = m_artifactSigns[static_cast<size_t>(slot)];
    const UIPlace place{.width = 2 * OwnHeight, .offset = {m_flipped ? -0.12 : 0.12, -0.28, OwnHeight}};
    ++m_artifactSlotCount;
    if (item) {
        m_artifactMiniIconListing.push_back(Add<ArtifactMiniIcon>(row, place, *item));
        if (sign == SlotSign::Upgrade)
            Add<UIUpgradeArrow>(m_artifactMiniIconListing.back().Get(), {.width = 0.3 * ParentHeight,
                                                                         .height = 0.3 * ParentHeight,
                                                                         .align = {0.75f, 0.1f},
                                                                         .depth = -5});
        return;
    }
    auto* frame = Add<UICSpriteFitted>(row, place, SpriteS::GetFrame(kEmpty[slot]));
    if (sign == SlotSign::FreeArtifact) {
        auto* mark = Add<UICSpriteFitted>(
            frame, {.width = 0.6 * ParentHeight, .height = 0.6 * ParentHeight, .depth = -5},
            SpriteS::GetFrame("event_notification_icon"));
        EntityManager::AddTagForEntity(mark->m_entity, "Free artifact");
        SwingForEver(mark->ScaleTo({.to = 1.1f, .seconds = 0.5f, .style = TweenStyle::ExpoIn}),
                     TweenStyle::Linear);
    } else {
        ExplainEmptySlot(frame);
    }
}

/// Once, to players who could need help.
void UICPlayerBanner::ExplainEmptySlot(UIComponent* frame) {
    constexpr double kLosesOften = 40;
    if (GameManager::shownArtifactPurchaseTooltip || !m_playerData->isArtifactPurchaseTooltipFeatureActive ||
        !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::equipArtifact) ||
        m_gameMode != GameMode::PVP || m_playerData->slidingWinRate >= kLosesOften)
        return;
    const Handle<UIComponent> explained = frame;
    // Not when the row is made anew meanwhile; then its new slots are explained.
    TimerS::CallLater(
        frame->m_entity, "artifactPurchaseTooltip", 0.5,
        {this, [explained] {
             if (!explained || std::exchange(*GameManager::shownArtifactPurchaseTooltip, true)) return;
             const UICToolTip::Paragraph text{I18n::Translate("artifact_purchase_tooltip_header"),
                                              I18n::Translate("artifact_purchase_tooltip_description"),
                                              "#FEBB2C"};
             New<UICToolTip>(explained, std::vector{text}, TooltipForm{.seconds = 5, .outlivesTouches = true})
                 ->Open();
         }});
}

void UICPlayerBanner::OpenArtifacts() {
    TouchAreaS::CancelAllTouches();
    if (auto* lobby = Lobby::Current()) lobby->CallAction(Actions::ACTION_MINI_ICONS_PRESSED);
}

ArtifactMiniIcon* UICPlayerBanner::GetArtifactMiniIcon(std::string_view artifactID) const {
    const auto icon = std::ranges::find(m_artifactMiniIconListing, artifactID, &ArtifactMiniIcon::m_stringID);
    return icon == m_artifactMiniIconListing.end() ? nullptr : icon->Get();
}

void UICPlayerBanner::PlaceStatBoxes() {
    const int artifacts = m_artifactSlotCount;
    const bool rating = ShouldShowMmr(), rate = ShouldShowWinRate(), position = ShouldShowLeaderBoardPos();
    const double outwards = m_isOpponent ? 1 : -1;
    double ratingX, positionX, rateX, y;
    if (artifacts == 0) {
        ratingX = position ? (rate ? -0.18 : -0.08) : (rate ? -0.1 : 0);
        positionX = rating != rate ? 0.1 : 0;
        rateX = 0.1 * (rating + position);
        y = 0.03;
    } else {  // beside them
        const double beside = artifacts == 1 ? 0.175 : artifacts == 2 ? 0.2625 : 0.35;
        ratingX = (position && !m_isOpponent ? -0.18 : 0) + outwards * beside;
        positionX = (rating && m_isOpponent ? 0.18 : 0) + outwards * beside;
        rateX = beside;
        y = m_isOpponent ? -0.055 : -0.02;  // an opponent's portrait is there
    }
    double width = 0.175;
    // Three of an opponent and both boxes only have room on the plate when all move closer together.
    const bool isFull = m_isOpponent && artifacts == kArtifactSlots && position;
    if (isFull) {
        ratingX = 0.245;
        positionX = 0.405;
        width = 0.16;
        m_artifactListing->Place({.align = {.x = 0.34f}});
        m_artifactListing->Update();
    }
    double first = 1, last = -1;
    const auto place = [&](UICanvas* box, double x) {
        if (!box) return;
        box->Place({.width = width * ParentWidth,
                    .height = 1 * ParentHeight,
                    .align = {.x = 0.5f},
                    .offset = {x, y, ParentWidth}});
        first = std::min(first, x);
        last = std::max(last, x);
    };
    place(m_mmrPointsCanvas, ratingX);
    place(m_leaderPosCanvas, positionX);
    place(m_winrationCanvas, rateX);

    if (!m_bottomBackground) return;
    // Beside artifacts they stand over the plate's lower edge, on whatever lies there.
    m_bottomBackground->Place({.width = (last - first + width + 0.08) * ParentWidth,
                               .height = (artifacts == 0 ? 1 : 1.4) * ParentHeight,
                               .offset = {(first + last) / 2, y, ParentWidth}});
}

// --- The player's own

void UICLocalPlayerBanner::Construct(UIComponent* parent, Data::PlayerData* playerData, GameMode gameMode,
                                     bool forStatsScreen) {
    UICPlayerBanner::Construct(parent, playerData, gameMode, forStatsScreen);
    EventS::SubscribeToEvent(m_entity, EVENT_SOURCE, EVENT_UPDATE_PLAYER_NAME,
                             {this, &UICLocalPlayerBanner::UpdateName});
    EventS::SubscribeToEvent(m_entity, EVENT_SOURCE, EVENT_UPDATE_TITLE,
                             {this, &UICLocalPlayerBanner::UpdateTitle});
    EventS::SubscribeToEvent(m_entity, Lobby::EVENT_SOURCE, Lobby::EVENT_ARMY_ARTIFACTS_CHANGED,
                             {this, [this](const Any& army) {
                                  if (const auto* data = army.As<Data::LevelData>())
                                      CreateArtifactSlotsOnBanner(data->artifacts);
                              }});
}

std::string UICLocalPlayerBanner::GetUserName() const {
    return m_playerData->name;
}

void UICLocalPlayerBanner::SetPortraitCanvasValues() {
    m_portraitCanvas->SetHorizontalAlign(0);
}

void UICLocalPlayerBanner::CreateBanner() {
    m_flipped = false;
    UICPlayerBanner::CreateBanner();
    m_banner->flipX = true;
}

void UICLocalPlayerBanner::Enable(bool affectChildren) {
    UICPlayerBanner::Enable(affectChildren);
    if (m_nameText) UpdateName();
}

void UICLocalPlayerBanner::UpdateName() {
    m_nameText->SetText(RichText::Escape(GetUserName()));
}

void UICLocalPlayerBanner::UpdateTitle(const Any& argument) {
    auto* playerData = argument.As<Data::PlayerData>();
    if (!playerData) return;
    SetPlayerData(playerData);
    CreateTitle();
    Update();
}

void UICLocalPlayerBanner::RefreshCustomizableParts(Data::PlayerData* newData) {
    const std::string banner = m_bannerFrame, portrait = m_portraitFrame;
    const Ref<Data::TitleDataObject> title = m_titleDataObject;
    const int titleLevel = m_titleLevel;
    SetPlayerData(newData);
    SetValues();
    if (newData->titleId.empty()) {
        m_titleDataObject = title;
        m_titleLevel = titleLevel;
    } else if (!m_titleDataObject) {
        m_titleDataObject = Definitions::GetTitle(newData->titleId);
    }
    if (m_bannerFrame != banner) m_banner->SetTextureUsingAssetName(m_bannerFrame);
    if (m_portraitFrame != portrait) CreatePortrait();
    if (m_titleDataObject != title || m_titleLevel != titleLevel) CreateTitle();
}

// --- Its place in the lobby

UIPlace PlayerCanvas::TopOfScreen() {
    constexpr float kMargin = UIManager::DefaultMargin;
    return {
        .height = BMUIConfig::BannerContainerHeight * UIManager::DefaultRelativeTo,
        .margins = {kMargin, kMargin, UIManager::ScaleValueByAspectRatio(0.35f * kMargin, 4 * kMargin), 0},
        .align = {.y = 1}};
}

void PlayerCanvas::Construct(UIComponent* parent, bool touchable, const std::string& tag,
                             Data::PlayerData* playerData, GameMode gameMode, bool tweenIn,
                             bool setBannerTouchable) {
    UICanvas::Construct(parent, touchable, tag);
    Place(TopOfScreen());
    m_banner = Add<UICLocalPlayerBanner>(
        this,
        {.width = BMUIConfig::BannerWidth() * BMUIConfig::BannerWidthRelativeTo, .height = 0.259 * OwnWidth},
        playerData, gameMode);
    m_banner->SetHitAction({m_banner, [] {
                                if (auto* lobby = Lobby::Current())
                                    lobby->CallAction(Actions::ACTION_OWN_PLAYER_BANNER_SELECTED);
                            }});
    m_banner->SetAnalyticsParams("click", "home_screen", "player_profile", "button");
    Update();
    SetBannerTouchableStatus(setBannerTouchable);
    if (!tweenIn) return;
    const Vector3 shown = m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(m_TC, TweenedProperty::Position, TweenStyle::CubicOut,
                              shown + Vector3(0, 2 * m_actualHeight, 0), shown, 0.25f, 0, true);
}

void PlayerCanvas::SetBannerTouchableStatus(bool touchable) {
    m_banner->m_touchable = touchable;
    touchable ? m_banner->CreateTouchAreas() : m_banner->RemoveTouchAreas();
}

}  // namespace Brindlemark
