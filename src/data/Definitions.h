#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Object.h"

namespace Brindlemark {

namespace Artifacts {
class ArtifactItemMetaData;
class CommanderMetaData;
}  // namespace Artifacts

namespace Data {
class EffectDataObject;
class GachaConfigDataObject;
class MetaDataObject;
class RunesDataObject;
class SkinDataObject;
class TomeDataObject;
class UnitDataObject;
class UnitGroupDataObject;
}  // namespace Data

/// What the server has defined, by name: units with all that they can do, learn and wear, and what players
/// collect. UnitDatabase inherits it. A Get gives none for an unknown name.
class Definitions {
  public:
    /// Sorts the record's lists and adds what they define. A newer definition takes the place of one with the
    /// same name; what isn't named any more stays.
    static void AddDefinitions(Data::MetaDataObject& meta);
    static void Shutdown();

    static Data::UnitDataObject* GetUnit(std::string_view name);
    static Data::UnitGroupDataObject* GetUnitGroup(std::string_view name);
    static Data::EffectDataObject* GetEffectData(std::string_view id);
    static Data::GachaConfigDataObject* GetGacha(std::string_view name);

    // Only what is live.
    static Data::TomeDataObject* GetTome(std::string_view id);
    static Data::RunesDataObject* GetRunesMetaData(std::string_view id);
    static Artifacts::CommanderMetaData* GetCommanderMetaData(std::string_view id);
    /// For an unknown one the spearmen's default skin.
    static Data::SkinDataObject* GetSkin(std::string_view id);
    static Data::SkinDataObject* GetDefaultSkinData(std::string_view unitName);

    static Artifacts::ArtifactItemMetaData* GetArtifactItemMetaData(std::string_view id);

    /// Puts effects into the order in which they are applied.
    static void SortEffects(std::vector<std::string>& effectIds);
};

}  // namespace Brindlemark
