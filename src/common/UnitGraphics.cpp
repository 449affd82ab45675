/*
 * Holds one registry of tables that is made on first use, and takes entries out of it by asset
 * name; forgetting a bundle leaves its skeleton tables alone.
 */
#include "common/UnitGraphics.h"

#include "base/Text.h"
#include "framework/Main.h"

namespace Brindlemark {

UnitGraphics::Registry& UnitGraphics::Tables() {
    static Registry registry;
    return registry;
}

void UnitGraphics::ClearAnimationDatas(bool clearRigAtlases) {
    Tables().animations.Clear();
    if (clearRigAtlases) ClearRigAtlasDatas();
}

void UnitGraphics::AssetbundleUnloaded(const std::string& bundle) {
    // The tables use the name without the ending: "archer_sd" is forgotten as "archer".
    const std::string asset = Main::IsLowEndDevice() ? ReplaceAll(bundle, "_sd", "") : bundle;
    Tables().animations.Remove(asset);
    Tables().sprites.Remove(asset);
}

Engine::SkeletonData* UnitGraphics::GetRuntimeSkeletonAsset(std::string_view asset) {
    const Ref<Engine::SkeletonData>* skeleton = Tables().skeletons.Find(asset);
    return skeleton ? skeleton->Get() : nullptr;
}

}  // namespace Brindlemark
