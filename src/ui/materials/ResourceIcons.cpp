/*
 * Looks up a resource's picture in the table that BMUIConfig keeps by name.
 */
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark::Data {

ResourceUIData* BasicResource::GetIcon() const {
    return BMUIConfig::ResourceUIDatas().Find(name);
}

std::string BasicResource::GetIconFrameName() const {
    // Without a name, the gacha's chest supplies the picture; "gold" is the fallback on both
    // paths.
    if (name.empty()) {
        const GachaConfigDataObject* chest = Definitions::GetGacha(gachaId);
        return chest ? chest->spriteAssetName : "gold";
    }
    const ResourceUIData* icon = GetIcon();
    return icon ? icon->frameName : "gold";
}

}  // namespace Brindlemark::Data
