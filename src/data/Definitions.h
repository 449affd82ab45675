#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "base/OrderedMap.h"

namespace Brindlemark {

class GenericItemData;

namespace Artifacts {
class ArtifactItemMetaData;
class CommanderMetaData;
class RaidConsumableMetaData;
}  // namespace Artifacts

namespace Data {
class AbilityDataObject;
class BannerDataObject;
class BattleFieldDataObject;
class EffectDataObject;
class GachaConfigDataObject;
class MetaDataObject;
class PortraitDataObject;
class ProjectileDataObject;
class RaidModifierData;
class RunesDataObject;
class SkinDataObject;
class TalentDataObject;
class TitleDataObject;
class TomeDataObject;
class UnitDataObject;
class UnitGroupDataObject;
}  // namespace Data

/// What the server has defined, by name: units with all that they can do, learn and wear, and what players
/// collect. UnitDatabase inherits it, and has units and groups ready for battles and screens. For an unknown
/// name there is none, or what the operation says. Lists are in the order in which the names first came.
class Definitions {
  public:
    /// Sorts the record's lists and adds what they define. A newer definition takes the place of one with the
    /// same name; what isn't named any more stays.
    static void AddDefinitions(Data::MetaDataObject& meta);
    /// Told of each record behind that, for the layer above.
    static inline DelegateList<void(const Data::MetaDataObject& meta)> s_added;
    static void Shutdown();

    // --- Units and what they can do.
    static Data::UnitDataObject* GetUnit(std::string_view name);
    static Data::UnitGroupDataObject* GetUnitGroup(std::string_view name);
    static Data::AbilityDataObject* GetAbilityData(std::string_view name);
    static Data::EffectDataObject* GetEffectData(std::string_view id);
    static Data::ProjectileDataObject* GetProjectileData(std::string_view name);
    static Data::RaidModifierData* GetRaidModifierMetaData(std::string_view effectId);
    /// Puts effects into the order in which they are applied.
    static void SortEffects(std::vector<std::string>& effectIds);

    // --- What they learn and carry. There is only what is live, apart from artifacts.
    static Data::TomeDataObject* FindTome(std::string_view id);
    /// Logs an unknown one, and gives a tome that shows as a fault and does nothing.
    static Data::TomeDataObject* GetTome(std::string_view id);
    static std::vector<Data::TomeDataObject*> GetTomes();
    static int GetAmountOfTomesInThisFamily(std::string_view family);
    static bool IsThisSeasonalPowerAvailableThisSeason(std::string_view tomeId);
    static Artifacts::ArtifactItemMetaData* GetArtifactItemMetaData(std::string_view id);
    /// Those that the newest record has.
    static const std::vector<Ref<Artifacts::ArtifactItemMetaData>>& GetArtifacts();
    static Artifacts::RaidConsumableMetaData* GetRaidConsumableMetaData(std::string_view elixirId);
    static std::vector<Artifacts::RaidConsumableMetaData*> GetRaidConsumables();
    static Artifacts::CommanderMetaData* GetCommanderMetaData(std::string_view id);
    static std::vector<Artifacts::CommanderMetaData*> GetCommanders();
    static Data::RunesDataObject* GetRunesMetaData(std::string_view id);
    /// Without the samples.
    static std::vector<Data::RunesDataObject*> GetRunes();
    static Data::TalentDataObject* GetTalentMetaData(std::string_view id);
    static std::vector<Data::TalentDataObject*> GetTalents();

    // --- How units and players look.
    /// For an unknown one the spearmen's default skin.
    static Data::SkinDataObject* GetSkin(std::string_view id);
    static Data::SkinDataObject* GetDefaultSkinData(std::string_view unitName);
    /// Those of them that players may see.
    static std::vector<Data::SkinDataObject*> GetSkins(const std::vector<std::string>& ids);
    static std::vector<Data::SkinDataObject*> GetAllSkins();
    static Data::BannerDataObject* FindBanner(std::string_view id);
    /// For an unknown one that of planks.
    static Data::BannerDataObject* GetBanner(std::string_view id);
    static std::vector<Data::BannerDataObject*> GetBanners();
    /// Also finds the titles of the tutorial's opponents, which no server defines.
    static Data::TitleDataObject* FindTitle(std::string_view id);
    /// For an unknown one "default".
    static Data::TitleDataObject* GetTitle(std::string_view id);
    static std::vector<Data::TitleDataObject*> GetTitles();
    /// For an unknown one the knight. The tutorial's opponents have one that no server defines.
    static Data::PortraitDataObject* GetPortrait(std::string_view id);
    /// For an unknown one, and for the tutorial's opponents, that of the knight.
    static std::string GetPortraitAssetName(std::string_view id);
    static std::vector<Data::PortraitDataObject*> GetPortraits();
    static Data::BattleFieldDataObject* GetBattlefield(std::string_view name);
    static std::vector<Data::BattleFieldDataObject*> GetBattlefields();

    // --- Chests.
    static Data::GachaConfigDataObject* GetGacha(std::string_view name);
    static Data::GachaConfigDataObject* GetGachaByRank(int rank);
    /// A new one that holds just this.
    static Data::GachaConfigDataObject* GetGeneratedGachaConfig(const std::string& category,
                                                                const std::string& name, int amount);
    /// A new one that stands for the rewards: it holds the first, or all tomes when that is one. None without
    /// rewards.
    static Data::GachaConfigDataObject* GetGeneratedGachaConfig(
        const std::vector<Ref<GenericItemData>>& claimedRewards);

    // --- The names that chests and offers draw from, by the pool's id.
    using Pool = std::vector<std::string>;
    static const Pool* GetUnitPool(std::string_view id);
    static const Pool* GetPowerstonePool(std::string_view id);
    static const Pool* GetArtifactPool(std::string_view id);
    /// By category: "skin", "portrait" and "brindlemark", which are battlefields.
    static const OrderedMap<std::string, Pool>* GetCosmeticPool(std::string_view id);
};

}  // namespace Brindlemark
