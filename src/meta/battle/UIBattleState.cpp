#include "meta/battle/UIBattleState.h"

#include "base/Numbers.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Abilities.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "engine/Skeleton.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/SoundS.h"
#include "framework/TextMeshS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/battle/UIBattleStatScreen.h"
#include "meta/battle/UIBlockBattleResults.h"
#include "meta/progression/RankButton.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/UIEraBanner.h"
#include "meta/widgets/UIMenuComponents.h"
#include "meta/widgets/UIRewardScreenContainer.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIBackgroundShadow.h"
#include "ui/widgets/UIHoldToConfirmButton.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICButton, Corbeline::UICTextFitted;

namespace {

float ScreenWidthPixels() {
    return static_cast<float>(UIManager::ScreenWidth);
}

float ScreenHeightPixels() {
    return static_cast<float>(UIManager::ScreenHeight);
}

TweenC* Scale(const UIComponent* c, float from, float to, TweenStyle style, float duration, float delay = 0) {
    return TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, style, Vector3(from, from, 1),
                                     Vector3(to, to, 1), duration, delay, true);
}

TweenC* Move(const UIComponent* c, Vector2 way, TweenStyle style, float duration) {
    return TweenS::AddTransformTween(c->m_TC, TweenedProperty::Position, style,
                                     c->m_TC->transform->LocalPosition() + Vector3(way, 0), duration, 0,
                                     true);
}

/// The tween's value is the alpha of all sprites and texts below it.
TweenC* Fade(const UIComponent* c, float from, float to, float duration, float delay = 0) {
    TweenC* tween = TweenS::AddTransformTween(c->m_TC, TweenedProperty::Alpha, TweenStyle::Linear,
                                              Vector3(from), Vector3(to), duration, delay, true);
    TweenS::SetTweenAlphaProperties(tween, false, true, true);
    return tween;
}

}  // namespace

void UIBattleState::Construct(BattleState* state) {
    UIBattleCamera::Construct(state, "UIBattleState");
    m_battleState = state;
    SetTouchable();
    m_menuUIComponents = New<UIMenuComponents>(this, *state);
    m_surrenderContainer = Add<Corbeline::UIContainer>(
        this,
        {.width = UIMaterial::TabsMainSideWidth() * ScreenShortest,
         .height = UIManager::ScaleValueByAspectRatio(0.07f, 0.09f) * ScreenShortest,
         .margins = {0.15, 0, OwnHeight},
         .align = {0, 0.98f}},
        nullptr, "ContainerScaleToParent");
    UIPlace opponentPlace = PlayerCanvas::TopOfScreen();
    opponentPlace.width = 0.5 * ScreenWidth;
    opponentPlace.align.x = 1;
    m_opponentBannerCanvas = Add<UICanvas>(this, opponentPlace);
    m_menuUIComponents->CreatePlayerBanner(state->GetArmySlotsType(), false, false, true);
    m_countdownSound = SoundS::AddComponent(m_TC, "/Countdown");
    Update();
}

void UIBattleState::Destroy() {
    if (m_centerContainer) m_centerContainer->DestroyNow();
    if (m_message) m_message->DestroyNow();
    m_blockBattleResults = nullptr;
    ExitBattleStat();
    DestroyNow();
}

// --- Waiting

void UIBattleState::CreateLoadingIcon() {
    constexpr float kFade = 0.2f;
    if (m_loading) return;
    m_loading =
        Add<UIFittedSprite>(this, {.height = 0.05 * ScreenHeight, .align = {0.0125f, 0.0125f}, .depth = -5},
                            SpriteS::GetFrame("loading_circle"));
    EntityManager::AddTagForEntity(m_loading->m_entity, "Waiting sign");
    m_loading->Update();
    SpinForEver(m_loading, -0.6f);
    m_alphaTween = Fade(m_loading, 0, 1, kFade);
}

void UIBattleState::RemoveLoadingIcon() {
    constexpr float kFade = 0.2f;
    if (!m_loading) return;
    TweenS::RemoveComponent(m_alphaTween, false);
    const Ref<UIFittedSprite> icon = std::exchange(m_loading, nullptr);
    TweenS::AddTweenEndEventListener(Fade(icon, 1, 0, kFade), {icon, [icon] { icon->DestroyNow(); }});
}

// --- Banners

void UIBattleState::CreateOpponentBanner(Data::PlayerProfileData* opponentProfile,
                                         Data::LevelData* opponentLevelData) {
    constexpr float kDrop = 0.8f;
    if (m_opponentBanner) return;
    m_opponentBanner = MakeOpponentBanner(
        {.width = BMUIConfig::BannerWidth() * BMUIConfig::BannerWidthRelativeTo, .height = 0.259 * OwnWidth},
        opponentProfile);
    m_opponentBanner->CreateArtifactSlotsOnBanner(opponentLevelData->artifacts);
    m_opponentBanner->SetMmrVisibilityState(true, true, false);
    if (PlayerCanvas* own = m_menuUIComponents->m_playerBanner)
        own->m_banner->SetMmrVisibilityState(true, false, false);
    m_opponentBannerCanvas->Update();
    const Vector3 place = m_opponentBanner->m_TC->transform->LocalPosition();
    TweenC* drop =
        TweenS::AddTransformTween(m_opponentBanner->m_TC, TweenedProperty::Position, TweenStyle::ElasticOut,
                                  place + Vector3(0, ScreenHeightPixels() / 4, 0), place, kDrop, 0, true);
    TweenS::AddTweenEndEventListener(drop, {this, [this] { m_battleState->CreateBannersIfNeeded(); }});
}

UICPlayerBanner* UIBattleState::MakeOpponentBanner(const UIPlace& place, Data::PlayerProfileData* profile) {
    return Add<UICPlayerBanner>(m_opponentBannerCanvas, place, profile, true, GameMode::PVP);
}

void UIBattleState::TweenBannersOut() {
    constexpr float kDuration = 0.25f;
    const Vector2 up(0, ScreenHeightPixels());
    if (const Ref<UICPlayerBanner> banner = std::exchange(m_opponentBanner, nullptr))
        TweenS::AddTweenEndEventListener(Move(banner, up, TweenStyle::ExpoIn, kDuration),
                                         {banner, [banner] { banner->DestroyNow(); }});
    if (PlayerCanvas* own = m_menuUIComponents->m_playerBanner)
        TweenS::AddTweenEndEventListener(Move(own, up, TweenStyle::ExpoIn, kDuration),
                                         {this, [this] { m_menuUIComponents->DestroyPlayerBanner(); }});
}

// --- What the player may do before the fight

void UIBattleState::CreateStartAndExitBattleButtons(bool isBattleEnabled, bool isExitEnabled) {
    DestroyStartAndExitBattleButtons();
    m_startButtons = New<UIBattleStart>(this, isBattleEnabled, isExitEnabled);
}

void UIBattleState::DestroyStartAndExitBattleButtons() {
    if (m_startButtons) m_startButtons->Destroy();
    m_startButtons = nullptr;
}

UICanvas* UIBattleState::CreateLeftScroller() {
    DestroyLeftScroller();
    m_leftScrollerCanvas = Add<UICanvas>(this, {.width = 0.5 * ParentWidth, .align = {.x = 0}, .depth = 300},
                                         true, "Left scroller");
    m_leftScrollerCanvas->Update();
    return m_leftScrollerCanvas;
}

void UIBattleState::DestroyLeftScroller() {
    if (m_leftScrollerCanvas) m_leftScrollerCanvas->DestroyNow();
    m_leftScrollerCanvas = nullptr;
}

// --- The countdown

void UIBattleState::StartCountDown(Delegate<void()> callback) {
    constexpr float kFirst = 0.1f, kBetween = 0.25f, kShrink = 0.375f;
    SoundS::SetSoundParameter(m_countdownSound, "Gender", BattleFight::m_genderValueAllUnits);
    const FontData font = BMUIConfig::GetCountDownFontData();
    m_countDownCanvas = Add<UICanvas>(
        this, {.height = font.size * ScreenShortest, .offset = {0, font.size, ScreenShortest}, .depth = -38});
    m_countDownText = New<UICTextFitted>(m_countDownCanvas, "3", font);
    m_countDownCanvas->Update();
    TransformS::SetScale(m_countDownCanvas->m_TC, Vector3(0, 0, 1));
    for (const int number : {3, 2, 1})
        ShowCount(number, kFirst + static_cast<float>(3 - number) * kBetween);
    // The last number shrinks and fades.
    constexpr float kEnd = kFirst + 3 * kBetween;
    Fade(m_countDownText, 1, 0, kBetween, kEnd);
    TweenC* shrink = Scale(m_countDownCanvas, 1, 0.85f, TweenStyle::Linear, kShrink, kEnd);
    TweenS::AddTweenEndEventListener(shrink,
                                     {this, [this, callback = std::move(callback)] { SayBattle(callback); }});
}

void UIBattleState::ShowCount(int number, float delay) {
    constexpr float kDuration = 0.25f;
    static constexpr float kTilts[] = {0, 5, -4, 3};
    const float size = 1 + 0.1f * static_cast<float>(3 - number);
    TweenC* pop = Scale(m_countDownCanvas, 0.5f, size, TweenStyle::ElasticOut, kDuration, delay);
    TweenS::AddTweenStartEventListener(
        pop, {this, [this, number] {
                  m_countDownText->SetText(std::to_string(number));
                  m_countDownText->Update();
                  TransformS::SetRotation(m_countDownCanvas->m_TC, {0, 0, kTilts[number]});
                  SoundS::SetSoundParameter(m_countdownSound, "Step", static_cast<float>(number));
                  SoundManager::PlaySound(m_countdownSound);
              }});
}

void UIBattleState::SayBattle(const Delegate<void()>& callback) {
    constexpr float kPop = 0.25f, kStay = 0.25f, kFade = 0.55f;
    TransformS::SetRotation(m_countDownCanvas->m_TC, Vector3(0));
    m_countDownText->SetText(I18n::Translate("Battle!"));
    m_countDownText->Update();
    m_countDownText->SetAlpha(1);
    SoundS::SetSoundParameter(m_countdownSound, "Step", 0);
    SoundManager::PlaySound(m_countdownSound);
    Scale(m_countDownCanvas, 0, 1.2f, TweenStyle::ElasticOut, kPop);
    const Ref<UICanvas> canvas = m_countDownCanvas;
    TweenS::AddTweenEndEventListener(Fade(m_countDownText, 1, 0, kFade, kPop + kStay),
                                     {canvas, [canvas] { canvas->DestroyNow(); }});
    callback();
}

// --- The fight

void UIBattleState::CreateSurrenderButton() {
    m_surrenderButton = Add<UIHoldToConfirmButton>(m_surrenderContainer,
                                                   {.width = 1 * ParentHeight, .height = 1 * ParentHeight},
                                                   ACTION_SURRENDER, "Surrender");
    auto* button = New<UICButton>(m_surrenderButton);
    button->SetIcon("surrender");
    button->SetDrawHandler({UIConfig::StoneMaterial(), &UIMaterial::ButtonDrawHandler});
    New<UIBackgroundShadow>(button);
    m_surrenderButton->ProvideChildButton(button);
    m_surrenderContainer->Update();
    SlideIn(m_surrenderButton, {-0.25f, 0});
}

void UIBattleState::DestroySurrenderButton() {
    constexpr float kSlide = 0.4f;
    const Ref<UIHoldToConfirmButton> button = std::exchange(m_surrenderButton, nullptr);
    if (!button) return;
    button->Disable();
    TweenS::RemoveAllTweensFromEntity(button->m_entity);
    TweenS::AddTweenEndEventListener(Move(button, {0, ScreenHeightPixels() / 4}, TweenStyle::ExpoOut, kSlide),
                                     {button, [button] { button->DestroyNow(); }});
}

/// The skull has three turns, of which the last one ends with the battle, however many levels there are.
void UIBattleState::BerserkUp(int lvl) {
    constexpr float kCloserInAll = 0.3f, kDuration = 0.75f;
    const int last = TruncToInt32(GameConfig::m_battleConfig->berserkingIterations);
    SoundManager::PlayUISound("/Berserk_Step");
    if (lvl == 1) {
        CreateGradients();
        return CreateSkull();
    }
    if (lvl > last) return PlaySkull({"4 end", "1 idle"});
    if (lvl == last) {
        PlaySkull({"3 activate", "3 idle"});
        AwaitLastBerserkTick();
    } else if (lvl == 2) {
        PlaySkull({"2 activate", "2 idle"});
    }
    const float closer = kCloserInAll / static_cast<float>(last - 1);
    for (size_t i = 0; i < m_gradients.size(); ++i) {
        const float way = closer * m_gradients[i]->GetActualWidth();
        Move(m_gradients[i], {i == 0 ? way : -way, 0}, TweenStyle::CubicOut, kDuration);
    }
}

/// The skull's last turn begins anew, so that it ends with the battle.
void UIBattleState::AwaitLastBerserkTick() {
    constexpr double kTurn = 3;
    const double wait = GameConfig::m_battleConfig->berserkingFinalTick - kTurn;
    if (wait <= 0) return;
    m_animationTimer =
        TimerS::CallLater(m_entity, "LastBerserkTick", wait, {this, [this] { PlaySkull({"3 idle"}); }});
}

void UIBattleState::CreateGradients() {
    constexpr float kWidth = 0.275f, kOutside = 0.4f, kGrow = 1, kBreath = 1;
    constexpr auto kStyle = TweenStyle::CubicInOut;
    constexpr auto kScale = TweenedProperty::Scale;
    const UIColor red = Color{1, 0, 0, 0.4f}, clear = Color{1, 0, 0, 0};
    const float width = kWidth * UIManager::ScreenAverageSize();
    for (const float side : {-1.0f, 1.0f}) {
        // It grows from its outer edge, which is therefore its middle.
        auto* strip =
            Add<UICanvas>(this,
                          {.width = width * World,
                           .offset = {side * (kOutside * width + ScreenWidthPixels() / 2), 0, World}},
                          false, "Red edge");
        strip->SetDrawHandler({this, [=](UIComponent* c) {
                                   UIPainter painter(c);
                                   painter.Fill(painter.Rect(),
                                                side < 0 ? HorizontalGradient{red, clear}
                                                         : HorizontalGradient{clear, red},
                                                {.offset = {-side * width / 2, 0}});
                               }});
        strip->Update();
        TweenC* grow = TweenS::AddTransformTween(strip->m_TC, kScale, kStyle, Vector3(0, 1, 1), Vector3(1),
                                                 kGrow, 0, true);
        TweenS::AddTweenEndEventListener(
            grow, {strip, [strip] {
                       SwingForEver(TweenS::AddTransformTween(strip->m_TC, kScale, kStyle, Vector3(1),
                                                              Vector3(0.8f, 1, 1), kBreath, 0, false));
                   }});
        m_gradients.push_back(strip);
    }
}

void UIBattleState::CreateSkull() {
    constexpr float kSize = 0.0345f;
    m_middleTopContent =
        Add<UICanvas>(this, {.width = 0.1 * ScreenWidth, .height = 1.5 * OwnWidth, .align = {.y = 1}});
    m_middleTopContent->Update();
    m_skull = PrefabS::AddComponent(m_middleTopContent->m_TC, {0, 0, -1},
                                    ResourceManager::GetObjectTemplate(BM_RESOURCE::HudSkull_Template));
    m_skull->p_object->SetLocalScale(Vector3(kSize * static_cast<float>(UIManager::ScreenWidth)));
    PrefabS::SetCamera(m_skull, m_camera);
    PlaySkull({"0 appear", "1 activate", "1 idle"});
}

void UIBattleState::PlaySkull(std::initializer_list<std::string> animations) {
    Engine::SkeletonAnimation* figure = m_skull ? m_skull->p_skeletalAnimation.Get() : nullptr;
    if (!figure) return;
    for (const std::string& animation : animations) {
        const bool loops = animation.ends_with("idle");
        if (&animation == animations.begin())
            figure->Play(0, animation, loops);
        else
            figure->Queue(0, animation, loops);
    }
}

// --- The end

void UIBattleState::BeginResult(BattleFight::EndResult endResult) {
    constexpr const char* kSkull[] = {"player win", "player lose", "4 end"};
    DestroySurrenderButton();
    TweenBannersOut();
    if (endResult == BattleFight::EndResult::InProgress) return;
    if (m_animationTimer) TimerS::RemoveComponent(m_animationTimer);
    PlaySkull({kSkull[static_cast<int>(endResult)]});
}

std::string UIBattleState::ResultText(BattleFight::EndResult endResult) const {
    constexpr const char* kWords[] = {"VICTORY", "DEFEAT", "DRAW"};
    return I18n::Translate(kWords[static_cast<size_t>(endResult)]);
}

void UIBattleState::CreateBattleResultText(BattleFight::EndResult endResult) {
    constexpr float kPop = 0.5f;
    BeginResult(endResult);
    if (endResult == BattleFight::EndResult::InProgress) return;
    const float top =
        BMUIConfig::BattleEndResultTextCanvasMarginTop + (1 - BMUIConfig::BattleEndScreenHeight()) / 2;
    const int result = static_cast<int>(endResult);
    m_resultTextCanvas =
        Add<UICanvas>(this, {.height = (top + BMUIConfig::BattleEndResultTextCanvasHeight) * ScreenShortest,
                             .margins = {0, 0, top, 0, ScreenShortest},
                             .align = {.y = 1},
                             .depth = -125});
    m_resultText = Add<UICTextFitted>(m_resultTextCanvas, {.width = 0.9 * ParentWidth}, ResultText(endResult),
                                      BMUIConfig::GetBattleEndResultFontData(result));
    // On long screens the season's line follows close below.
    m_resultGround =
        Add<UITextGround>(m_resultTextCanvas, {.height = Between(1.1, 1.1, 0.78) * ParentHeight, .depth = 2});
    m_resultTextCanvas->Update();
    Scale(m_resultTextCanvas, 0.5f, 1, TweenStyle::ElasticOut, kPop);
}

void UIBattleState::TweenResultTextInPlace() {
    constexpr float kDuration = 0.35f, kBadge = 0.27f;
    if (!m_resultTextCanvas) return;
    // Letters of some languages reach down to where the way to the report stands.
    const bool hasReport = m_battleReportButton;
    const float up = hasReport ? 0.495f : 0.445f, size = Between(1.3, 1.3, hasReport ? 1.1 : 1.3);
    Move(m_resultTextCanvas, {0, up * m_resultTextCanvas->GetActualHeight()}, TweenStyle::CubicInOut,
         kDuration);
    // The rank's badge comes beside it, which leaves less room for long words on a tablet.
    const float room =
        static_cast<float>(UIManager::ScreenWidth) - 2 * kBadge * static_cast<float>(UIManager::ScreenHeight);
    Scale(m_resultTextCanvas, 1, std::min(size, room / TextMeshS::GetTextSize(m_resultText->m_tmc).x),
          TweenStyle::CubicInOut, kDuration);
}

void UIBattleState::RemoveBerserkSigns() {
    for (const Ref<UICanvas>& gradient : m_gradients)
        gradient->DestroyNow();
    m_gradients.clear();
    // The result's word comes up there.
    if (m_middleTopContent) m_middleTopContent->DestroyNow();
}

void UIBattleState::CreateEndScreen(Data::MatchResponseDataObject* resultData) {
    RemoveBerserkSigns();
    BattleState* state = m_battleState;
    m_centerContainer = New<UIRewardScreenContainer>(state, 0);
    m_centerContainer->m_backgroundAlpha = 0.6f;  // those who cheer can be made out behind it
    m_centerContainer->SetDepthOffset(-100);
    m_centerContainer->CreateContentContainer(true, false, BMUIConfig::BattleEndScreenHeightEternal(), 0);
    constexpr int kEra = 4;  // whose banner has the right form
    const std::string picture = resultData->result == "loss"   ? "ui_battle_banner_defeat"
                                : resultData->result == "draw" ? "ui_battle_banner_draw"
                                                               : BMUIConfig::GetEraBackgroundBanner(kEra);
    auto* banner = New<UIEraBanner>(m_centerContainer->m_uiAnchor, picture);
    m_blockBattleResults = New<UIBlockBattleResults>(
        m_centerContainer->m_uiAnchor, Delegate<void()>(this, &UIBattleState::TweenElementsOut));
    m_blockBattleResults->m_tweenResultText = {this, &UIBattleState::TweenResultTextInPlace};
    m_blockBattleResults->m_showRankBadge = {this, &UIBattleState::CountRating};
    const Delegate<void()> goOn = {m_blockBattleResults, &UIBlockBattleResults::ContinueFlow};
    m_centerContainer->m_screenHitListener = goOn;
    state->SetAction(Actions::BACK, goOn);
    m_centerContainer->Update();
    // The very first results are plain.
    const bool isPlain = !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::claimProgressionReward3);
    if (isPlain)
        banner->Hide();
    else
        banner->Open();
    if (Corbeline::Settings::isChinaUI && GameManager::m_ftueManager->IsFirstFtueCompleted())
        CreateBattleReportButton();
    const Ref<Data::MatchResponseDataObject> result = resultData;
    m_centerContainer->TweenIn(
        {this, [this, result, place = Ref<UIComponent>(banner)] {
             const FtueManager& lessons = *GameManager::m_ftueManager;
             // Beginners have no chests until a lesson asks for a victory that brings keys.
             const std::optional<int>& keys = m_battleState->m_keysWon;
             m_blockBattleResults->CreateResultsUI(
                 m_battleState, place, *m_battleState->m_matchData, *result,
                 {.keys = lessons.IsFirstFtueCompleted() || keys > 0 ? keys : std::nullopt,
                  .mana = m_battleState->m_manaWon,
                  .isRankedUp = m_battleState->m_rankedUp || m_battleState->m_rankedUpLeague,
                  .hasSeason = lessons.FtueStepIsNextOrFinished(FtueSteps::seasonIntroduction)});
         }});
}

void UIBattleState::ProceedOnTouch() {
    constexpr float kOverAll = -150;
    auto* surface = Add<UICanvas>(this, {.depth = kOverAll}, true, "Way home");
    surface->SetHitStateActionCall(ACTION_PROCEED);
    SayHowToGoOn(surface);
    surface->Update();
    m_battleState->AddKeyToAction(ACTION_PROCEED, Actions::BACK);
}

void UIBattleState::SayHowToGoOn(UIComponent* screen, float height, const char* text) {
    if (m_howToGoOn) return;
    m_howToGoOn =
        Add<UICTextFitted>(screen, {.height = 0.045 * ScreenHeight, .align = {.y = height}, .depth = -5},
                           I18n::Translate(text), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_howToGoOn->Update();
    m_howToGoOn->Appear({.seconds = 0.3f, .after = 2});
}

/// Ranked battles may go on by themselves. From the season's introduction on results stand there, so then it
/// is said beside them, for the last time.
void UIBattleState::SayHowToGoOnToBeginners() {
    const FtueManager& lessons = *GameManager::m_ftueManager;
    if (!m_centerContainer || GameManager::GetAutoplayEnabled() ||
        lessons.FtueStepIsFinished(FtueSteps::seasonIntroduction))
        return;
    if (!lessons.NextFtueStepIsThis(FtueSteps::seasonIntroduction)) return SayHowToGoOn(m_centerContainer);
    const auto sayBeside = [this] {
        if (!m_centerContainer) return;
        auto* place =
            Add<UICanvas>(m_centerContainer, {.width = 0.34 * ParentWidth, .align = {.x = 1}, .depth = -30});
        place->Update();
        SayHowToGoOn(place);
    };
    m_blockBattleResults->WhenExplained({this, sayBeside});
}

/// In a badge at the upper left, as in the lobby.
void UIBattleState::CountRating() {
    constexpr float kAppear = 0.25f, kDelay = 0.5f;
    const double fromLeft = UIManager::HasNotch() ? 0.5 : 0.15;
    auto* badge =
        Add<UICRankProgressionButton>(m_centerContainer,
                                      {.width = 0.2 * ScreenHeight,
                                       .height = 1.5 * OwnWidth,
                                       .align = {0, 1},
                                       .offset = {fromLeft, -0.075, OwnWidth},
                                       .depth = -110},
                                      m_battleState.Get(), m_battleState->m_matchData->match->playerRating);
    m_rankProgressionButton = badge;
    badge->Update();
    // That is celebrated first. Beginners are led there by the badge, as to all their rewards.
    if ((m_battleState->m_rankedUp || m_battleState->m_rankedUpLeague) && !IsRewardLessonNext())
        badge->DisableTouchAreas();
    const Vector3 place = badge->m_TC->transform->LocalPosition();
    const Vector3 above(0, 2 * badge->GetActualHeight(), 0);
    TweenS::AddTransformTween(badge->m_TC, TweenedProperty::Position, TweenStyle::CubicOut, place + above,
                              place, kAppear, 0, true);
    badge->CountOn(kDelay, m_resultTextCanvas, {this, &UIBattleState::RatingCounted});
    // A lesson may lead on through the badge.
    const bool isBadgeNext =
        m_battleState->m_newTopCardThresholdReached || (m_battleState->m_rankedUp && IsRewardLessonNext());
    if (!isBadgeNext) SayHowToGoOnToBeginners();
}

/// Whoever has come to a new reward may look at it, also when armies roll by themselves. They go on once it
/// is claimed.
void UIBattleState::RatingCounted() {
    if (!m_battleState->m_newTopCardThresholdReached || !m_rankProgressionButton->HasReward())
        return m_blockBattleResults->RatingCounted();
    constexpr double kBesideBadge = 0.66;
    m_blockBattleResults->WhenExplained({this, [this] { SayThatAutoRollWaits(1, kBesideBadge); }});
}

void UIBattleState::SayThatAutoRollWaits(float height, double width) {
    if (m_howToGoOn || !GameManager::GetAutoplayEnabled()) return;
    auto* place = Add<UICanvas>(m_centerContainer, {.width = width * ParentWidth, .depth = -30});
    place->Update();
    SayHowToGoOn(place, height, "autoroll_reward");
    const auto goWithAutoRoll = [place] {
        if (GameManager::GetAutoplayDisabled()) place->DestroyNow();
    };
    TimerS::AddTickerComponent(place->m_entity, "auto-roll", 0.1, 0, false, {place, goWithAutoRoll});
}

void UIBattleState::CreateBattleReportButton() {
    constexpr float kAppears = 0.5f;
    m_battleReportButton = Add<UICButton>(this,
                                          {.width = 4 * OwnHeight,
                                           .height = Between(0.07, 0.08) * ScreenHeight,
                                           .align = {.y = Between(0.72, 0.72, 0.765)},
                                           .depth = -135},  // before letters that reach down to it
                                          Delegate<void()>(this, &UIBattleState::CreateStatScreen));
    EntityManager::AddTagForEntity(m_battleReportButton->m_entity, "Way to the report");
    m_battleReportButton->SetText(I18n::Translate("Battle Report"),
                                  BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_battleReportButton->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
    m_battleReportButton->Update();
    m_battleReportButton->ScaleTo({.to = 1, .from = 0, .seconds = 0.01f, .after = kAppears});
}

void UIBattleState::CreateStatScreen() {
    if (m_battleStatScreen) return;
    SoundManager::PlayUISound("/UIButtonGeneral");
    m_battleStatScreen =
        New<UIBattleStatScreen>(m_battleState, Delegate<void()>(this, &UIBattleState::ExitBattleStat));
    HoldResult();
}

void UIBattleState::ExitBattleStat() {
    const Ref<UIBattleStatScreen> screen = std::exchange(m_battleStatScreen, nullptr);
    if (!screen) return;
    SoundManager::PlayUISound("/UIButtonClose");
    screen->DestroyNow();
    ReleaseResult();
}

void UIBattleState::HoldResult() {
    if (GameManager::GetAutoplayEnabled()) GameManager::PauseAutoplay();
}

void UIBattleState::ReleaseResult() {
    SayHowToGoOnToBeginners();
    if (!GameManager::GetAutoplayPaused()) return;
    GameManager::EnableAutoplay();
    if (m_blockBattleResults && m_rankProgressionButton && !m_rankProgressionButton->IsCounting())
        RatingCounted();
}

void UIBattleState::TellOfOtherDevice(Data::MatchResponseDataObject* resultData) {
    if (m_resultTextCanvas) m_resultTextCanvas->DestroyNow();
    CreateBattleResultText(BattleFight::EndResult::Defeat);
    const auto goOn = [this, result = Ref(resultData)] {
        m_message->DestroyNow();
        m_message = nullptr;
        CreateEndScreen(result);
    };
    m_message = New<Corbeline::UIPopupInformativeFailure>("Session error", "other_device_surrender",
                                                          m_battleState, Delegate<void()>(this, goOn));
}

void UIBattleState::CreateRestartPopup(Delegate<void()> restartAction) {
    m_message = New<Corbeline::UIPopupInformativeFailure>("SeasonChangePopupTitle", "SeasonChangePopupText",
                                                          m_battleState, std::move(restartAction));
}

void UIBattleState::TweenElementsOut() {
    constexpr float kDuration = 0.25f;
    // What opens by them would hold a result that is gone, and auto-roll with it.
    if (m_rankProgressionButton) m_rankProgressionButton->DisableTouchAreas();
    if (m_battleReportButton) m_battleReportButton->DisableTouchAreas();
    if (m_resultTextCanvas)
        Move(m_resultTextCanvas, {-ScreenWidthPixels(), 0}, TweenStyle::ExpoIn, kDuration);
    if (m_rankProgressionButton)
        Move(m_rankProgressionButton, {0, ScreenHeightPixels() / 2}, TweenStyle::ExpoIn, kDuration);
    if (m_battleReportButton)
        Move(m_battleReportButton, {-ScreenWidthPixels(), 0}, TweenStyle::ExpoIn, kDuration);
    if (m_howToGoOn) m_howToGoOn->FadeTo({.to = 0, .seconds = kDuration});
    m_centerContainer->TweenOut({this, [this] {
                                     std::exchange(m_centerContainer, nullptr)->DestroyNow();
                                     m_blockBattleResults = nullptr;
                                     SoundManager::PlayUISound("/TransitionWhoosh");
                                     m_battleState->CallAction(ACTION_PROCEED);
                                 }});
}

}  // namespace Brindlemark
