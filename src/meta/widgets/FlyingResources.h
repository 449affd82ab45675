#pragma once

#include "base/Maths.h"
#include "base/OrderedMap.h"
#include "meta/widgets/ResourceBar.h"

class TweenParticleSystem;

namespace Brindlemark {

class BmState;
class GachaRewardData;
class GenericItemData;
class PlayerInventoryData;

namespace Data {
class ClaimedGachaData;
}

/// Lets what the player earns fly from where it was earned to where it belongs: into the resource bar, whose
/// numbers rise as it arrives, or to a target of the screen. Each screen with a resource bar has one.
class FlyingResourcesManager final : public Object {
  public:
    TYPE_NAME(FlyingResourcesManager)
    using End = Delegate<void()>;

    FlyingResourcesManager(ResourceValues inventory, UICResourceBar* resourceBar);

    /// All that the player has and the resource bar doesn't show yet flies there, from a component or the
    /// middle of the screen. Without a bar on the screen it shows at once. With it flies what was won and is
    /// no amount of the inventory, such as experience.
    static void SendGains(PlayerInventoryData& inventory, Entity* lifeTimeEntity,
                          const GachaRewardData* won = nullptr, const UIComponent* from = nullptr);

    /// The same for what was won on a screen without a bar, which has closed. Where there is none either, it
    /// waits for the next one.
    static void SendKeptGains(const BmState& screen);

    /// That of the screen on top; none where there is no resource bar.
    static FlyingResourcesManager* Shown();

    /// Where a resource goes that has no place on the bar: bonus points to the season's button, for example.
    /// Screens that open over this one have the same targets.
    void SetTarget(const std::string& resource, UIComponent* target) { m_targets[resource] = target; }
    /// The middle of the world for what has neither.
    Vector3 GetTargetPosition(const std::string& resource) const;

    // What flies belongs to the entity and ends with it. The source is a place in the camera's world or,
    // without a camera, on the screen in pixels; the area around it is one of sizes in pixels. The end is
    // called for each kind of resource.

    /// From the middle of the screen.
    void SendFlyingResourcesFromRewardScreen(const std::vector<Ref<Data::ClaimedGachaData>>& rewardData,
                                             Entity* lifeTimeEntity, Engine::Camera* camera = nullptr,
                                             End endAction = {});
    void SendFlyingResourcesFromRewardScreen(const GachaRewardData* rewardData, Entity* lifeTimeEntity,
                                             Engine::Camera* camera = nullptr, End endAction = {});
    void SendFlyingResources(Vector3 sourcePos, Rect spawnArea, const GachaRewardData* rewardData,
                             Entity* lifeTimeEntity, Engine::Camera* camera = nullptr, End endAction = {});
    /// Those that work by themselves while they last, from the middle of the screen.
    void SendFlyingResourcesElixir(const GachaRewardData* rewardData, Entity* lifeTimeEntity);
    void SendSingleFlyingResources(Vector3 sourcePos, Rect spawnArea, const std::string& resource, int amount,
                                   Entity* lifeTimeEntity, Engine::Camera* camera = nullptr,
                                   End endAction = {});
    void SendSingleFlyingResources(Vector3 sourcePos, const std::string& resource, int amount,
                                   Entity* lifeTimeEntity, Engine::Camera* camera = nullptr);
    void SendSingleFlyingResources(const std::string& resource, int amount, Entity* lifeTimeEntity,
                                   Engine::Camera* camera = nullptr, End endAction = {});

    /// How many particles stand for an amount.
    static int GetVisualParticleAmount(int amount);

  private:
    struct Flight {
        Vector3 sourcePos;
        Rect spawnArea;
        Entity* lifeTimeEntity;
        Engine::Camera* camera;
        End endAction;
    };
    using Amounts = OrderedMap<std::string, int>;
    using Groups = std::vector<std::pair<std::string, Ref<TweenParticleSystem>>>;

    void Send(const Flight& flight, const Amounts& amounts);
    void SetupFlyingResourceSystem(const Flight& flight, const std::string& resource, int amount,
                                   Groups& groups);
    void StartFlyingResourceParticleSystems(const Groups& groups);
    Engine::Camera* GetParticleCamera();
    void DestroyParticleCamera();

    Dropped<ResourceValues> m_inventory{Self()};
    Link<UICResourceBar> m_resourceBar{Self()};
    OrderedMap<std::string, Handle<UIComponent>> m_targets;
    Handle<Engine::Camera> m_particleCamera;
    int m_cameraReferenceCount = 0;
};

}  // namespace Brindlemark
