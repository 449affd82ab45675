/*
 * Swaps a unit's skin and, with it, the picture whose bundle stays open; the old flag must be
 * cleared before the change, since KeepPictureLoaded looks up the skin selected at that moment.
 */
#include "content/AssetBundleManager.h"
#include "data/Cosmetics.h"
#include "data/Level.h"

namespace Brindlemark::Data {

void LevelData::KeepPictureLoaded(const std::string& unitName, bool keep) const {
    if (const SkinDataObject* skin = GetSelectedSkinForUnit(unitName))
        Corbeline::AssetBundleManager::SetBundlesDisableUnloadingFlag(skin->uiAssetName + ".png", keep);
}

void LevelData::SetSkin(const std::string& unitName, const std::string& skinId) {
    KeepPictureLoaded(unitName, false);
    skins.Edit().Set(unitName, skinId);
    KeepPictureLoaded(unitName, true);
}

}  // namespace Brindlemark::Data
