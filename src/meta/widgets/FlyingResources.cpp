#include "meta/widgets/FlyingResources.h"

#include <optional>

#include "base/Numbers.h"
#include "common/BmState.h"
#include "content/ResourceManager.h"
#include "data/Artifacts.h"
#include "data/Currencies.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "framework/BMParticleS.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/PlayerInventoryData.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

namespace {

/// How a resource flies.
struct FlightLook {
    std::string_view particles;
    float particleSize;
    // Seconds.
    float flight = 0.85f, emission = 0.5f;
    /// How far the ways bend.
    float offsetStrength = 800;
};

/// None for what doesn't fly.
std::optional<FlightLook> FindFlight(std::string_view resource) {
    static constexpr std::pair<std::string_view, std::string_view> kElixirs[] = {
        {"autoPowerBoostElixir", "SeasonArmyBoostResourceParticles"},
        {"autoRangeBoostElixir", "SeasonRangeAttackBoostResourceParticles"},
        {"autoHealthBoostElixir", "SeasonHealthResourceParticles"},
    };
    for (const auto& [elixir, particles] : kElixirs)
        if (elixir == resource) return FlightLook{particles, 0.05f, 1.5f, 1};
    const Currency* currency = FindCurrency(resource);
    if (!currency || !*currency->particles) return {};
    return FlightLook{.particles = currency->particles,
                      .particleSize = currency->particleSize,
                      .offsetStrength = currency->bend};
}

/// These fly elsewhere, so the bar needs no place for them.
constexpr std::string_view kNotOnBar[] = {
    "bonusRP",   "autoRolls",  "QuestProgression", "WeeklyQuestProgression", "SeasonalQuestProgression",
    "SeasonExp", "commanderXP"};

Vector3 MiddleOf(const Engine::Camera* camera) {
    return camera ? Vector3(0, 0, -100) : CameraS::m_uiCamera->WorldToScreen({0, 0, -100});
}

Rect UsualArea() {
    const float size = 0.2f * UIManager::ScreenAverageSize();
    return {0, 0, size, size};
}

}  // namespace

/// Of the screens that are open; the last one is on top.
static std::vector<Handle<FlyingResourcesManager>> g_managers;

FlyingResourcesManager::FlyingResourcesManager(ResourceValues inventory, UICResourceBar* resourceBar)
    : m_inventory(Self(), std::move(inventory)), m_resourceBar(Self(), resourceBar) {
    if (const FlyingResourcesManager* beneath = Shown()) m_targets = beneath->m_targets;
    g_managers.emplace_back(this);
}

FlyingResourcesManager* FlyingResourcesManager::Shown() {
    std::erase_if(g_managers,
                  [](const auto& manager) { return !manager || manager->m_resourceBar->IsRetired(); });
    return g_managers.empty() ? nullptr : g_managers.back();
}

void FlyingResourcesManager::SendGains(PlayerInventoryData& inventory, Entity* lifeTimeEntity,
                                       const GachaRewardData* won, const UIComponent* from) {
    FlyingResourcesManager* shown = Shown();
    if (!shown) return inventory.SetCurrentValuesToUIValues(true);
    auto* gains = New<GachaRewardData>();
    for (const auto& [key, look] : BMUIConfig::ResourceUIDatas()) {
        const ObservableValue* value = inventory.GetObservableValue(key);
        const int gain = value ? value->GetCurrentValue() - TruncToInt32(value->GetUIValueAtRest()) : 0;
        if (gain > 0)
            gains->m_claimedRewards.push_back(
                New<GenericItemData>(std::string(ItemKinds::RESOURCE), key, 0, gain));
    }
    if (won)
        std::ranges::copy_if(won->m_claimedRewards, std::back_inserter(gains->m_claimedRewards),
                             [&](const GenericItemData* item) {
                                 return item->category == ItemKinds::RESOURCE &&
                                        !inventory.GetObservableValue(item->name);
                             });
    const Vector3 source =
        from ? from->m_camera->WorldToScreen(from->m_TC->transform->Position()) : MiddleOf(nullptr);
    shown->SendFlyingResources(source, UsualArea(), gains, lifeTimeEntity);
}

void FlyingResourcesManager::SendKeptGains(const BmState& screen) {
    if (Shown() && !screen.IsRetired()) SendGains(*screen.m_inventory, screen.m_stateEntity);
}

int FlyingResourcesManager::GetVisualParticleAmount(int amount) {
    const auto between = [amount](int from, int to, int least, int more) {
        return least + static_cast<int>(static_cast<double>(more) *
                                        std::min(1.0, (amount - from) / double(to - from)));
    };
    if (amount < 10) return amount;
    if (amount < 100) return between(10, 99, 10, 30);
    if (amount < 1000) return between(100, 999, 40, 40);
    return between(1000, 2000, 80, 60);
}

// --- Ways to ask for a flight

void FlyingResourcesManager::SendFlyingResourcesFromRewardScreen(
    const std::vector<Ref<Data::ClaimedGachaData>>& rewardData, Entity* lifeTimeEntity,
    Engine::Camera* camera, End endAction) {
    if (!rewardData.empty())
        SendFlyingResourcesFromRewardScreen(New<GachaRewardData>(rewardData), lifeTimeEntity, camera,
                                            std::move(endAction));
}

void FlyingResourcesManager::SendFlyingResourcesFromRewardScreen(const GachaRewardData* rewardData,
                                                                 Entity* lifeTimeEntity,
                                                                 Engine::Camera* camera, End endAction) {
    SendFlyingResources(MiddleOf(camera), UsualArea(), rewardData, lifeTimeEntity, camera,
                        std::move(endAction));
}

void FlyingResourcesManager::SendSingleFlyingResources(const std::string& resource, int amount,
                                                       Entity* lifeTimeEntity, Engine::Camera* camera,
                                                       End endAction) {
    SendSingleFlyingResources(MiddleOf(nullptr), UsualArea(), resource, amount, lifeTimeEntity, camera,
                              std::move(endAction));
}

void FlyingResourcesManager::SendSingleFlyingResources(Vector3 sourcePos, const std::string& resource,
                                                       int amount, Entity* lifeTimeEntity,
                                                       Engine::Camera* camera) {
    SendSingleFlyingResources(sourcePos, UsualArea(), resource, amount, lifeTimeEntity, camera, {});
}

void FlyingResourcesManager::SendSingleFlyingResources(Vector3 sourcePos, Rect spawnArea,
                                                       const std::string& resource, int amount,
                                                       Entity* lifeTimeEntity, Engine::Camera* camera,
                                                       End endAction) {
    Send({sourcePos, spawnArea, lifeTimeEntity, camera, std::move(endAction)}, {{resource, amount}});
}

void FlyingResourcesManager::SendFlyingResources(Vector3 sourcePos, Rect spawnArea,
                                                 const GachaRewardData* rewardData, Entity* lifeTimeEntity,
                                                 Engine::Camera* camera, End endAction) {
    Amounts amounts;
    for (const GenericItemData* item : rewardData->m_claimedRewards) {
        if (item->category == ItemKinds::RESOURCE) amounts[item->name] += item->amount;
    }
    Send({sourcePos, spawnArea, lifeTimeEntity, camera, std::move(endAction)}, amounts);
}

void FlyingResourcesManager::SendFlyingResourcesElixir(const GachaRewardData* rewardData,
                                                       Entity* lifeTimeEntity) {
    Amounts amounts;
    for (const GenericItemData* item : rewardData->m_claimedRewards) {
        if (item->category != ItemKinds::ELIXIR || item->amount <= 0) continue;
        const auto* elixir = Definitions::GetRaidConsumableMetaData(item->name);
        if (elixir && elixir->elixirType == "auto") amounts.Set(item->name, 1);
    }
    Send({MiddleOf(nullptr), UsualArea(), lifeTimeEntity, nullptr, {}}, amounts);
}

// --- The flight

/// The bar first makes room for what it doesn't show yet, unless it has a button for more.
void FlyingResourcesManager::Send(const Flight& flight, const Amounts& amounts) {
    UICResourceBar::Names toBar;
    for (const auto& [resource, amount] : amounts) {
        const bool hasPlace = m_resourceBar->HasResource(resource) ||
                              std::ranges::find(kNotOnBar, resource) != std::end(kNotOnBar);
        if (amount > 0 && !hasPlace && m_inventory(resource)) toBar.push_back(resource);
    }
    if (!toBar.empty() && !m_resourceBar->More()) m_resourceBar->AddAdHocResources(toBar);

    Groups groups;
    for (const auto& [resource, amount] : amounts) {
        if (amount > 0) SetupFlyingResourceSystem(flight, resource, amount, groups);
    }
    if (groups.empty()) return;
    m_resourceBar->RegisterForTweensEnd(
        {this, [this, groups] { StartFlyingResourceParticleSystems(groups); }});
}

void FlyingResourcesManager::SetupFlyingResourceSystem(const Flight& flight, const std::string& resource,
                                                       int amount, Groups& groups) {
    const std::optional<FlightLook> look = FindFlight(resource);
    if (!look) return;
    Engine::Camera* camera = flight.camera;
    Vector3 source = flight.sourcePos;
    if (!camera) {
        camera = GetParticleCamera();
        source = camera->ScreenToWorld(source);
    }
    // Only the second lobby, whose bar has a button for more, has a place for it.
    const bool staysThere = resource == "commanderXP" && !m_resourceBar->More();
    const Rect& area = flight.spawnArea;
    auto* group = New<TweenParticleSystem>(
        source + Vector3(area.x, area.y, 0), Vector3(0), GetVisualParticleAmount(amount),
        staysThere ? 0 : look->flight, look->emission,
        ResourceManager::GetObjectTemplate(std::string(look->particles) + "_Template"), look->particleSize,
        area.width, area.height, TweenStyle::CubicIn, camera);
    group->m_offsetStrength = look->offsetStrength;
    group->Pause();
    ParticleProgress* progress = group->GetProgressObject(resource, amount);
    if (!flight.camera) group->AddFinishedCallback({this, &FlyingResourcesManager::DestroyParticleCamera});
    if (flight.endAction) group->AddFinishedCallback(flight.endAction);
    BMParticleS::AddTweenParticleSystem(flight.lifeTimeEntity, group);
    groups.emplace_back(resource, group);

    ObservableValue* value = m_inventory(resource);
    if (!value) return;
    if (const Held<IUIValueController> cell = value->m_uiValueController) {
        cell->AddResourceProgress(progress);
    } else {
        value->SetUIValue(value->GetUIValue() + amount);
    }
}

void FlyingResourcesManager::StartFlyingResourceParticleSystems(const Groups& groups) {
    for (const auto& [resource, group] : groups) {
        if (!group->IsRetired()) group->SendParticles(GetTargetPosition(resource) + Vector3(0, 0, -15));
    }
}

Vector3 FlyingResourcesManager::GetTargetPosition(const std::string& resource) const {
    const Handle<UIComponent>* target = m_targets.Find(resource);
    const UIComponent* place = target ? target->Get() : nullptr;
    if (const UICResources* cell = place ? nullptr : m_resourceBar->GetResource(resource))
        place = cell->m_iconCanvas;
    if (!place) place = m_resourceBar->More();
    return place ? place->m_TC->transform->Position() : Vector3(0);
}

// --- The camera that shows them over everything else

Engine::Camera* FlyingResourcesManager::GetParticleCamera() {
    if (!m_particleCamera) {
        m_particleCamera =
            CameraS::AddCamera("Flying particle camera", true, Engine::Camera::Clear::DepthOnly);
        CameraS::SetAsOverlayCamera(m_particleCamera);
        m_cameraReferenceCount = 0;
    }
    ++m_cameraReferenceCount;
    return m_particleCamera;
}

void FlyingResourcesManager::DestroyParticleCamera() {
    if (--m_cameraReferenceCount <= 0) CameraS::RemoveCamera(std::exchange(m_particleCamera, nullptr));
}

}  // namespace Brindlemark
