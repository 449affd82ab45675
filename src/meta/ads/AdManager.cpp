#include "meta/ads/AdManager.h"

#include "common/State.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Config.h"
#include "framework/CameraS.h"
#include "framework/Main.h"
#include "framework/SoundS.h"
#include "net/Metrics.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Popups.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UIRig.h"

namespace Corbeline {

using Brindlemark::ButtonColorScheme, Brindlemark::SoundManager, Brindlemark::UIButtonDrawer;
using enum RelativeTo;

namespace {

/// Five seconds of the game's own army. Who leaves earlier gets nothing.
class OwnAd final : public UIRootContainer {
  public:
    TYPE_NAME(OwnAd)
    static constexpr int kSeconds = 5;
    void Construct(State* state, Delegate<void(AdResult)> done);
    void Step() override;

  private:
    void Close();

    Dropped<Delegate<void(AdResult)>> m_done{Self()};
    Handle<UICTextFitted> m_text;
    Handle<UICButton> m_button;
    double m_end = 0;
};

void OwnAd::Construct(State* state, Delegate<void(AdResult)> done) {
    static constexpr const char* kHeroes[] = {"spearman", "knight", "archer", "firemage", "giant"};
    UIRootContainer::Construct(state, false, false, false, false, "Ad");
    m_done = std::move(done);
    m_end = Main::m_gameTimeSinceAppStarted + kSeconds;
    CoverAll();
    SetBackAction({this, &OwnAd::Close});
    SetDrawHandler(UIDrawHandlers::Filled(VerticalGradient{"20341b", "6f9a3c"}));
    float x = 0.1f;
    for (const char* hero : kHeroes) {
        Add<UIBundleSpline>(
            this,
            {.width = 0.3 * ScreenHeight, .height = 0.3 * ScreenHeight, .align = {x, 0.4f}, .depth = -5},
            hero, "", "Idle");
        x += 0.2f;
    }
    Add<UICTextFitted>(
        this, {.width = 0.7 * ParentWidth, .height = 0.14 * ParentHeight, .align = {.y = 0.9f}, .depth = -6},
        "Varnhold", BMUIConfig::GetRankUpHeaderFontData());
    m_text = Add<UICTextFitted>(
        this, {.width = 0.6 * ParentWidth, .height = 0.07 * ParentHeight, .align = {.y = 0.16f}, .depth = -6},
        "", BMUIConfig::GetBannerNameFontData());
    m_button = Add<UICButton>(
        this, {.width = 2.6 * OwnHeight, .height = 0.08 * ScreenHeight, .align = {0.97f, 0.95f}, .depth = -8},
        Delegate<void()>(this, &OwnAd::Close));
    UIButtonDrawer::DrawButton(m_button, ButtonColorScheme::Gray);
    m_button->SetText(I18n::Translate("ad_skip"), BMUIConfig::GetBannerNameFontData());
    Update();
}

void OwnAd::Step() {
    UIRootContainer::Step();
    if (m_state->IsRetired()) return Close();
    // Until then the button that leads here is heard.
    constexpr double kClick = 0.2;
    if (Main::m_gameTimeSinceAppStarted > m_end - kSeconds + kClick) SoundS::PauseMixer(true);
    const int left = static_cast<int>(std::ceil(m_end - Main::m_gameTimeSinceAppStarted));
    const std::string text = left > 0 ? std::to_string(left) : I18n::Translate("ad_earned");
    if (text == m_text->Text()) return;
    m_text->SetText(text);
    if (left <= 0) UIButtonDrawer::DrawButton(m_button, ButtonColorScheme::Green);
    m_button->Update();
}

void OwnAd::Close() {
    const Delegate<void(AdResult)> done = std::exchange(m_done, nullptr);
    const bool isSeen = Main::m_gameTimeSinceAppStarted >= m_end;
    DestroyNow();
    if (done) done(isSeen ? AdResult::Finished : AdResult::Skipped);
    SoundManager::PlayUISound("/UIButtonClose");
}

}  // namespace

// Plain functions, since no object lives as long as the program.
std::vector<AdNetwork> AdManager::s_networks = {
    {.name = "device",
     .isReady = +[] { return Engine::Sdk::ads->IsReady(); },
     .show =
         +[](const std::string& placement, const Delegate<void(AdResult)>& done) {
             SoundS::PauseMixer(true);
             Engine::Sdk::ads->Show(placement, done);
         }},
    {.name = "own",
     .priority = 9,
     .isReady = +[] { return true; },
     .show =
         +[](const std::string&, const Delegate<void(AdResult)>& done) {
             SoundManager::PlayUISound("/UIButtonGeneral");
             New<OwnAd>(Main::m_currentGame->GetCurrentState(), done);
         }},
};

const AdNetwork* AdManager::Next() {
    const AdNetwork* next = nullptr;
    for (const AdNetwork& network : s_networks)
        if (network.isEnabled && (!next || network.priority < next->priority) && network.isReady())
            next = &network;
    return next;
}

void AdManager::Initialize(const std::string& playerId) {
    if (std::exchange(m_initialized, true)) return;
    const auto report = [] {
        if (m_adMediationInitialized) m_adMediationInitialized();
    };
    Engine::Sdk::ads->m_onShown = &Metrics::SendAdImpression;
    Engine::Sdk::ads->Initialize(Config::m_config->ADS_GAME_ID, playerId, {nullptr, report});
}

void AdManager::Shutdown() {
    m_adMediationInitialized = nullptr;
    m_adCallback = nullptr;
    m_initialized = false;
}

/// One from before the game was in the background may never tell its end.
bool AdManager::AdsAvailable() {
    return m_initialized && (!m_adCallback || IGame::isApplicationPaused) && Next();
}

void AdManager::ShowAd(const Delegate<void(AdResult)>& done, const std::string& placement) {
    if (!AdsAvailable()) {
        if (done) done(AdResult::Failed);
        return;
    }
    IGame::isApplicationPaused = false;
    m_adCallback = done ? done : Delegate<void(AdResult)>(nullptr, [] {});
    Next()->show(placement, &AdManager::Report);
}

void AdManager::Report(AdResult result) {
    SoundS::PauseMixer(false);
    if (const Delegate<void(AdResult)> done = std::exchange(m_adCallback, nullptr)) done(result);
}

void AdManager::Watch(const UIComponent* element, const std::string& placement,
                      const Delegate<void()>& earned, bool forgivesFailures) {
    // Who has just skipped one has to watch the next.
    const bool mayFail = forgivesFailures && !s_wasSkipped && !IsShowing();
    if (!AdsAvailable() && !mayFail)
        return Brindlemark::UIForegroundText::AddDefaultFloatingTextToUIElement(element,
                                                                                "Ad is not available");
    ShowAd({earned.Target(),
            [earned, forgivesFailures, isReported = !placement.empty()](AdResult result) {
                s_wasSkipped = result == AdResult::Skipped;
                if (result == AdResult::Finished || (forgivesFailures && result == AdResult::Failed))
                    return earned();
                if (result == AdResult::Skipped && isReported)
                    Brindlemark::Metrics::SendAdEvent("ad_interrupted", "roll_offer");
            }},
           placement);
}

}  // namespace Corbeline
