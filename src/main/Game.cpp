#include "main/Game.h"

#include "base/Guard.h"
#include "base/Numbers.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/Walls.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitObjectPool.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "common/UnitGraphics.h"
#include "content/AssetBundleManager.h"
#include "content/AssetPacker.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "content/ResourceManager.h"
#include "content/WebTextureService.h"
#include "data/Account.h"
#include "data/Config.h"
#include "data/GameConfig.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "framework/BMParticleS.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/ExpiringCache.h"
#include "framework/HttpS.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/ProjectorS.h"
#include "framework/SoundS.h"
#include "framework/SpriteAnimator.h"
#include "framework/SpriteS.h"
#include "framework/TextMeshS.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "framework/UnloadUnusedAssets.h"
#include "level/LevelManager.h"
#include "meta/ads/AdManager.h"
#include "meta/ads/AdSequenceState.h"
#include "meta/battle/BattleState.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/lessons/LessonPlayer.h"
#include "meta/lobby/BaseState.h"
#include "meta/offers/RollOfferState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/ShopDataManager.h"
#include "meta/startup/FailurePopups.h"
#include "meta/startup/LoadingScreens.h"
#include "meta/startup/PreloaderState.h"
#include "meta/startup/StartUpPopups.h"
#include "meta/startup/SyncMetagameState.h"
#include "meta/widgets/ResourceBarManager.h"
#include "native/ChipmunkProWrapper.h"
#include "net/AnalyticsS.h"
#include "net/FailureManager.h"
#include "net/Metrics.h"
#include "net/RequestBundleManager.h"
#include "net/ScreenTracker.h"
#include "net/ServerUrls.h"
#include "net/SupportManager.h"
#include "net/URL.h"
#include "physics/ChipmunkProS.h"
#include "tools/AutoGeometryManager.h"
#include "tools/ground/AutoGeometryNode.h"
#include "tools/ground/TileEngine.h"
#include "ui/core/UIManager.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/WhenSeen.h"

using Engine::Material;

namespace Brindlemark {

Game::Game() {
    m_projectCode = "Brindlemark";
    m_playerData = New<Data::PlayerData>();
    GameManager::SessionStartEpochTime = TruncToInt32(Main::m_EPOCHSeconds / 10);
}

// --- Start

void Game::Initialize(IScene* scene) {
    m_services.emplace();
    AnalyticsS::s_player = +[]() -> const Data::PlayerData* {
        const LobbyBaseState* lobby = Main::m_currentGame->GetActiveStateOfType<LobbyBaseState>();
        return lobby ? lobby->m_playerData.Get() : nullptr;
    };
    Corbeline::FailureManager::s_isFighting = +[] {
        const auto* battle = Main::m_currentGame->GetActiveStateOfType<BattleState>();
        return battle && battle->IsFighting();
    };
    Engine::Shader::WarmUp();
    WebTextureService::Initialize();
    UnitDatabase::Initialize();
    BrindlemarkUnitSystem::Initialize();
    BrindlemarkLevel::AddClasses();
    Corbeline::AddGroundClasses();
    BMParticleS::Initialize();
    GameManager::m_ftueManager = New<FtueManager>();
    FtueManager::s_sendFinishedStep = {
        this, [](FtueSteps step) { Data::PlayerData::SendFtueStepUpdate(static_cast<int>(step), {}); }};
    UnitAssets::s_containsBundle = &Corbeline::AssetBundleManager::ContainsBundle;
    UnitAssets::s_getBundleContent = &Corbeline::AssetBundleManager::GetResources;
    UnitAssets::s_addBundleReference = &Corbeline::AssetBundleManager::AddBundleRef;
    BmState::s_entered.Add(&ResourceBarManager::EnterState);
    BmState::s_entered.Add(+[](BmState* screen) { ScreenTracker::EnterScreen(screen->TypeName()); });
    BmState::s_exited.Add(&ResourceBarManager::ExitState);
    BmState::s_exited.Add(+[](BmState* screen) { ScreenTracker::ExitScreen(screen->TypeName()); });
    BmState::s_armySlotsType = +[](const Ref<PlayerInventoryData>& inventory) {
        return inventory ? inventory->m_armySlots->m_currentArmySlotsType : GameMode::PVP;
    };
    AssetPacker::s_reInitUnitGFX =
        +[](const std::vector<PackedAsset>& assets) { BrindlemarkUnitSystem::ReInitUnitGFX(assets); };
    SpriteAnimator::s_findAnimations = &UnitAssets::FindAnimations;
    Engine::Platform::s_addressNotOpened = +[] {
        if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera)
            text->AddMessage(I18n::Translate("no_browser_found"), 0.7f, 0.5f, {0.5f, 0.5f});
    };

    Corbeline::Game::Initialize(scene);

    TextMeshS::SetFallbackFontSpriteAsset(
        ResourceManager::GetResourcesByGroup<Engine::SpriteAtlas>(AssetGroup::TextSprites));
    constexpr float kFarthestInterface = 2000;
    CameraS::m_uiCamera->m_far = kFarthestInterface;
    m_lessons = New<LessonPlayer>();
    GameManager::m_unloader = CameraS::m_mainCamera->Owner()->Find<UnloadUnusedAssets>();
    GameManager::m_packer = CameraS::m_mainCamera->Owner()->Find<AssetPacker>();
    Corbeline::AssetBundleManager::m_assetbundleUnloadedEvent.Add(&UnitDatabase::AssetbundleUnloaded);
}

void Game::Shutdown() {
    m_lessons->Destroy();
    RequestBundleManager::Shutdown();
    Corbeline::AdManager::Shutdown();
    Corbeline::Game::Shutdown();
    WebTextureService::Shutdown();
    ChipmunkProS::Shutdown();
    ParticleEffectManager::Shutdown();
    BMParticleS::Shutdown();
    SyncMetagameState::m_meta = nullptr;
    BrindlemarkUnitSystem::Shutdown();
    UnitObjectPool::Shutdown();
    SideDependantUnitValues::Shutdown();
    FtueManager::s_sendFinishedStep = nullptr;
    Engine::Platform::s_addressNotOpened = nullptr;
    BmState::s_entered = BmState::s_exited = {};
    ScreenTracker::Reset();
    UnitDatabase::Shutdown();
    GameManager::Shutdown();
    m_services.reset();
    m_server.reset();
    Corbeline::URL::s_serverKey.clear();
}

/// Of a server as players type it: "127.0.0.1:8080/".
static std::string AddressOf(std::string server) {
    while (server.ends_with('/'))
        server.pop_back();
    return server.empty() || server.find("://") != server.npos ? server : "http://" + server;
}

void Game::CreateConfig() {
    Corbeline::Config::m_config = New<Corbeline::Configuration>();
    Corbeline::Config::m_serverUrls = New<ServerUrls>();
    if (const char* server = std::getenv("VARNHOLD_SERVER"))
        Corbeline::Config::m_config->SERVER_BASE = AddressOf(server);
    if (Corbeline::Config::m_config->SERVER_BASE.empty()) Guarded("local server", [this] { StartServer(); });
}

void Game::StartServer() {
    const std::string folder = Engine::Files::PersistentFolder() + "/Server";
    Engine::Files::MakeFolder(folder);  // hides it from others; the server says when it can't use it
    m_server = std::make_unique<Backend::LocalServer>(folder);
    Corbeline::Config::m_config->SERVER_BASE = m_server->Address();
    Corbeline::URL::s_serverKey = m_server->Key();
}

void Game::KeepServerRunning() {
    if (m_server->KeepRunning()) Corbeline::URL::ChangeServerKey(m_server->Key());
}

void Game::GameLogicInitialize() {
    UIManager::m_config = New<BMUIConfig>();
    RequestBundleManager::Initialize();
}

void Game::InitPhysics() {
    ChipmunkProS::Initialize();
    ChipmunkProWrapper::ucpSpaceSetCollisionSlop(0.0001f);
    SetBattlePhysics();
    ChipmunkProWrapper::ucpSpaceSetGravity(Vector2(0));
}

void Game::InitializeFailureManager() {
    Corbeline::FailureManager::m_handler = New<FailureHandler>();
}

void Game::InitializeUISpritesheet() {
    TextMeshS::SetFallbackFontSpriteAsset(
        ResourceManager::GetResourcesByGroup<Engine::SpriteAtlas>(AssetGroup::TextSprites));
    Engine::Texture* atlas = ResourceManager::GetTexture(BM_RESOURCE::ui_atlas_Texture2D);
    const Engine::TextAsset* names =
        atlas ? ResourceManager::GetTextAsset(BM_RESOURCE::ui_atlas_TextAsset) : nullptr;
    const Ref<TextureAtlas> frames = names ? TextureAtlas::FromText(names->Text()) : nullptr;
    if (!frames) return;  // what was there before stays

    const auto withAtlas = [atlas](Material* material) {
        material->SetMainTexture(atlas);
        return material;
    };
    const auto withShader = [&](std::string_view shader) {
        return withAtlas(New<Material>(Engine::Shader::Find(shader)));
    };
    const auto copyOf = [&](const AssetInfo& resource) {
        const Material* material = ResourceManager::GetMaterial(resource);
        return material ? withAtlas(New<Material>(*material)) : withShader("Framework/ColorUnlitTransparent");
    };
    SpriteS::AddSpriteSheet(CameraS::m_uiCamera, copyOf(RESOURCE_CORBELINE::UIAtlasMaterial_Material),
                            frames);

    Material* grey = copyOf(BM_RESOURCE::Grayscale_Material);
    grey->SetMainColor(ParseColor("818387").value());
    GameManager::m_sharedUIAtlasGrayscaleMaterial = grey;
    GameManager::m_sharedUIAtlasArtifactGlowMaterial = copyOf(BM_RESOURCE::ArtifactMiniIconMaterial_Material);
    GameManager::m_sharedUIAtlasTransparentMaterial = withShader("Framework/Unlit/ColorUnlitTransparent");
    GameManager::m_sharedUIAtlasTransparentMaterialPremultipliedAlpha =
        withShader("Framework/VertexColorUnlitV2PreMultiplied");

    Material* inactive = copyOf(BM_RESOURCE::CustomColorAdjust_Material);
    inactive->m_properties.SetColor("_TintColor", ParseColor("8EADEA").value());
    inactive->m_properties.SetFloat("_TintAmount", 0.2f);
    inactive->m_properties.SetFloat("_Saturation", -1);
    inactive->m_properties.SetFloat("_Brightness", -0.2f);
    inactive->m_properties.SetFloat("_Contrast", -0.2f);
    GameManager::m_sharedUIAtlasGrayscaleInactivityMaterial = inactive;
}

// --- Each frame

/// What goes wrong in a pass is logged, and the frame goes on.
template <class Call>
static void Pass(const char* name, Call&& call) {
    Guarded(name, call);
    if (Game::s_passEnded) Game::s_passEnded(name);
}

void Game::Update() {
    Pass("picture of the world", CameraS::ClearMainCameraRenderTexture);
    Pass("touches", TouchAreaS::Update);
    Pass("back key", [this] {
        if (!Engine::Input::WentDown(Engine::Key::Escape)) return;
        State* screen = GetCurrentState();
        if (!UIManager::PressBack(screen)) TellScreen(screen, ACTION_BACK_BUTTON_PRESSED);
    });
    Main::AdvanceClock();
    Main::m_gameplayTimeSinceAppStart += Main::m_dtD * Main::m_timeScaleD;

    Pass("tweens", TweenS::Update);
    Pass("failures", Corbeline::FailureManager::Update);
    Pass("events", EventS::Update);
    Pass("screens", [this] { m_stateMachine->Update(); });
    Pass("re-login", [this] { m_reloginStateMachine->Update(); });
    Pass("bundles", Corbeline::AssetBundleManager::Update);
    Pass("web pictures", WebTextureService::Update);
    Pass("flying particles", BMParticleS::Update);
    Pass("lessons", [this] { m_lessons->Update(); });
    Pass("interface", UIManager::Update);

    Pass("game logic", [this] { GameLogicUpdate(); });
    Pass("physics", [this] { PhysicsUpdate(Main::m_gameDeltaTime); });
    Pass("level", LevelManager::Update);

    Pass("transforms", TransformS::Update);
    Pass("prefabs", PrefabS::Update);
    Pass("projectors", ProjectorS::Update);
    Pass("cameras", CameraS::Update);
    Pass("sounds", SoundS::Update);
    Pass("requests", HttpS::Update);
    Pass("timers", TimerS::Update);
    Pass("ended tweens", TweenS::LateUpdate);
    Pass("new cells", UIWhenSeen::FillNew);
    Pass("caches", CacheManager::Update);
    Pass("entities", EntityManager::Update);

    Pass("blur", CameraS::UpdateBlur);
    Pass("bundled requests", RequestBundleManager::Update);
    Pass("analytics", AnalyticsS::Update);
    Pass("support", SupportManager::Update);
    Pass("services", [this] { m_services->Update(m_reloginStateMachine->GetCurrentState()); });
    if (m_server) Pass("local server", [this] { KeepServerRunning(); });
}

void Game::GameLogicUpdate() {
    if (paused) return;
    Corbeline::AutoGeometryManager::Update();
    Corbeline::TileEngine::Update();
}

void Game::PhysicsUpdate(float deltaTime) {
    if (!paused) ChipmunkProS::Update(deltaTime);
}

void Game::RemoveComponent(BasicComponent* component) {
    if (component->m_componentType == ComponentType::Unit) BrindlemarkUnitSystem::RemoveUnit(component);
}

// --- Background

void Game::UpdateHidden() {
    const ScopedValue<float> step(Main::m_gameDeltaTime, Engine::Time::UnscaledDelta());
    m_services->Update(true);
    if (m_server) KeepServerRunning();
}

void Game::OnApplicationFocus(bool focusStatus) {
    m_services->SetInFront(focusStatus);
}

void Game::OnApplicationPause(bool pauseStatus) {
    m_services->SetInFront(!pauseStatus);
    Corbeline::Game::OnApplicationPause(pauseStatus);
}

bool Game::ReturningFromAds() {
    return GetActiveStateOfType<AdSequenceState>() || GetActiveStateOfType<RollOfferState>();
}

/// The fight waits behind the settings, unless it already waits for a lesson or behind another page. That one
/// would stay open when the settings let the fight go on.
void Game::PauseGame() {
    const BattleFight* battle = GetActiveStateOfType<BattleFight>();
    LobbyBaseState* lobby = GetActiveStateOfType<LobbyBaseState>();
    const bool goesOn =
        battle && !battle->m_ended && !battle->m_paused && !GameManager::m_ftueManager->m_isTeaching;
    if (goesOn && lobby) lobby->PauseGame();
    Metrics::SendPauseEvent();
}

void Game::ResumeGame() {
    if (LobbyBaseState* lobby = GetActiveStateOfType<LobbyBaseState>()) lobby->ResumeGame();
    Metrics::SendResumeEvent();
}

// --- Login

void Game::Login(bool restart) {
    if (restart) {
        SoundS::RemoveAllSounds();
        Corbeline::LanguageManager::m_initialized = false;
    }
    // A new season brings a new game, but nobody is thrown out of the tutorial or a battle for it.
    const Data::SeasonConfigDataObject* season = GameConfig::m_seasonConfig;
    const bool hasSeasonEnded = season && GameManager::TimeLeftInSeconds(season->endTime) < 0;
    if (hasSeasonEnded && !GameManager::m_ftueManager->RunFtue()) {
        const bool isFighting = GetActiveStateOfType<BattleFight>();
        if (isFighting) PutOffRestart();
        restart |= !isFighting;
    }
    if (restart) RenderTextureManager::SwitchRenderTextureToMainCamera();
    Corbeline::Game::Login(restart);
}

void Game::StartLogin(bool relogin) {
    if (!relogin) {
        GameManager::m_ftueManager->ForgetFirstMatch();
        if (AssetPacker* packer = GameManager::m_packer) packer->Reset();
        Corbeline::AssetBundleManager::UnloadAllBundles();
        UnitDatabase::ClearSpawnerUnitGroups();
        UnitDatabase::ClearAnimationDatas(true);
        UnitDatabase::ClearSpriteDatas();
    }
    Corbeline::Game::StartLogin(relogin);
}

Corbeline::StartUpState* Game::GetStartupState(Delegate<void()> completeAction) {
    return New<Corbeline::StartUpState>(std::move(completeAction));
}

Corbeline::StartUpState* Game::GetSyncState(Delegate<void()> completeAction) {
    return New<Corbeline::SyncState>(std::move(completeAction));
}

Corbeline::LoadingScreen* Game::CreateStartupLoadingScreen(Corbeline::StartUpState* state) {
    return New<UISplash>(state);
}

Corbeline::LoadingScreen* Game::CreateSyncLoadingScreen(Corbeline::StartUpState* state) {
    return New<BackgroundLoadingPopup>(state);
}

State* Game::GetClientVersionState() {
    return New<CheckClientVersionState>(GetClientVersionMaxProgress());
}

State* Game::GetPreloadState(const Corbeline::ClientConfigData* config) {
    return New<PreloaderState>(GetPreloadMaxProgress(), *config);
}

bool Game::PreloadNeeded(const Corbeline::ClientConfigData* config) {
    return !PreloaderState::FindNewFiles(*config).preDownloads.empty();
}

State* Game::GetAuthenticatePlayerState() {
    return New<AuthenticatePlayerState>(GetAuthenticateMaxProgress());
}

State* Game::GetSyncMetagameState() {
    constexpr float kShare = 0.25f;  // the bar stops at its end
    return New<SyncMetagameState>(kShare, m_playerData);
}

bool Game::MetaSyncNeeded() {
    const Data::MetaDataObject* meta = SyncMetagameState::m_meta;
    return m_playerData && meta && m_playerData->configHash != meta->checkSum;
}

bool Game::PutOffRestart() {
    auto* lobby = GetActiveStateOfType<LobbyBaseState>();
    if (lobby) lobby->m_startsAnew = true;
    return lobby || GetActiveStateOfType<BattleFight>();
}

bool Game::IsUpToDate() {
    return ShopDataManager::IsShopDataAvailable();
}

void Game::LoginFinished() {
    Corbeline::Game::LoginFinished();
    SupportManager::AddCustomMetadata("PlayerTag", m_playerData->tag);
    SupportManager::AddCustomMetadata("Locale", m_playerData->locale);
    const Engine::PlatformInfo& device = Engine::Platform::Info();
    SupportManager::AddCustomMetadata("DeviceModel", device.model);
    SupportManager::AddCustomMetadata("DeviceMemory", IntText(device.memoryMegabytes) + "MB");
    SupportManager::AddCustomMetadata("CurrentRank", IntText(m_playerData->rank));
    SupportManager::AddCustomMetadata("CurrentRating", IntText(m_playerData->mmr));
    const Data::PurchaseDataObject* purchases = m_playerData->purchaseData;
    SupportManager::AddCustomMetadata("HasPurchases", purchases ? "true" : "false");
    if (!purchases) return;
    SupportManager::AddCustomMetadata("PurchaseCount", IntText(purchases->count));
    SupportManager::AddCustomMetadata("DollarValue", DoubleText(purchases->dollarValue));
}

// --- From the login to the lobby

void Game::ClosePopup() {
    if (m_popup) m_popup->Destroy();
    m_popup = nullptr;
}

void Game::ContinuePopupFlow() {
    ClosePopup();
    if (const Ref<Data::LeftBattleDataObject> battle = std::exchange(m_playerData->leftBattle, nullptr)) {
        m_popup = New<UILeftBattlePopup>(GetCurrentState(), *battle,
                                         Delegate<void()>(this, &Game::ContinuePopupFlow));
        return;
    }
    const bool mayAsk = GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::giveName);
    if (m_playerData->dataGatheringAccepted || !mayAsk) return AfterPlayerConsentChecked();
    const auto agreed = [this] {
        Data::PlayerData::SendDataGathering(
            {{m_playerData, [player = m_playerData] { player->dataGatheringAccepted = true; }}});
        AfterPlayerConsentChecked();
    };
    m_popup = New<UITermsAndConditionsPopupStateLess>(GetCurrentState(), Delegate<void()>(this, agreed));
}

void Game::AfterPlayerConsentChecked() {
    ClosePopup();
    Delegate<void()>& whenAdsStarted = Corbeline::AdManager::m_adMediationInitialized;
    if (whenAdsStarted) {
        AfterPlayerCMPConsentChecked();
    } else {
        whenAdsStarted = {this, &Game::AfterPlayerCMPConsentChecked};
    }
    Corbeline::AdManager::Initialize(Settings::playerId);
}

void Game::AfterPlayerCMPConsentChecked() {
    constexpr double kDelay = 0.5;
    TimerS::CallLater(GetCurrentState()->m_stateEntity, "proceedTimer", kDelay, {this, &Game::EnterLobby});
}

/// Gives back what only the start needed, such as its logos.
static void ForgetStart() {
    CameraS::m_storedRenderTexture->Destroy();
    CameraS::m_renderTexture = CameraS::CreateRenderTexture();  // a new one takes no memory yet
    GameManager::m_unloader->Unload();
}

void Game::EnterLobby() {
    constexpr float kFadeTime = 0.2f;
    // What the interface showed last turns black over the lobby. In tests, drawing it would take a third of
    // the start.
    StoredRenderTexture* picture = CameraS::m_storedRenderTexture;
    if (Engine::Graphics::isWatched)
        picture->StoreRenderTexture(CameraS::RenderCameraToRenderTexture(CameraS::m_uiCamera));
    CameraS::SetCustomRTShader(Engine::Shader::Find("Corbeline/Unlit/ColorUnlit"));
    picture->FadeOutRTBlack(
        kFadeTime, {this, [] {
                        CameraS::SetCustomRTShader(Engine::Shader::Find("Framework/ColorUnlitTransparent"));
                        CameraS::RemoveFromOverlayCameras(CameraS::m_renderTextureViewCamera);
                        ForgetStart();
                    }});
    CameraS::MoveToFront(CameraS::m_renderTextureViewCamera);
    CameraS::SetAsOverlayCamera(CameraS::m_renderTextureViewCamera);

    GameManager::m_ftueManager->DetermineNextFtueStep(m_playerData, false);
    m_stateMachine->ChangeState(
        Settings::isChinaUI
            ? static_cast<State*>(New<ChinaLobbyState>(m_playerData, m_playerLevels, m_eventLevels))
            : New<BaseState>(m_playerData, m_playerLevels, m_eventLevels));
}

}  // namespace Brindlemark
