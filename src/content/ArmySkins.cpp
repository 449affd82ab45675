#include "content/AssetBundleManager.h"
#include "data/Cosmetics.h"
#include "data/Level.h"

namespace Brindlemark::Data {

void LevelData::SetSkin(const std::string& unitName, const std::string& skinId) {
    const auto keepPictureLoaded = [&](bool keep) {
        if (const SkinDataObject* skin = GetSelectedSkinForUnit(unitName))
            Corbeline::AssetBundleManager::SetBundlesDisableUnloadingFlag(skin->uiAssetName + ".png", keep);
    };
    keepPictureLoaded(false);
    skins.Edit().Set(unitName, skinId);
    keepPictureLoaded(true);
}

}  // namespace Brindlemark::Data
