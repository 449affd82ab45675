#pragma once

#include "base/Maths.h"
#include "data/DataObject.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;

/// How a unit looks and sounds.
class SkinDataObject : public DataObject {
  public:
    RECORD(SkinDataObject)
    std::string skinID;
    bool isLive = false;
    std::string skinRarity;
    int skinUnlockRank = 0;
    std::string spineAssetName;  ///< what `assetName` begins with; no part of the record
    std::string assetName;
    std::string uiAssetName;
    std::string parentSkin;
    std::string idleEffect;
    std::string audioUnitMovementLoop;
    std::string audioUnitFlavorLoop;
    std::string audioUnitDeath;
    std::string effectBiasColor;
    int displayOrder = 0;
    bool notInGacha = false;
    OrderedMap<std::string, std::string> values;
    std::vector<std::string> cosmeticPools;

    /// A unit in a skin.
    struct UnitSkinPair {
        std::string unit;
        std::string skin;
    };
    /// The unit that those in this skin call, and what it wears then; absent for most.
    std::optional<UnitSkinPair> GetSpawnedSkins() const;

    // How the unit's picture is shown: 1 is its usual width.
    float UiWidthMpl() const;
    Vector2 UiOffset() const;
    /// The voice's; 0 unless said.
    int Gender() const;
};

// What players put on their banner.

/// The picture on a banner.
class PortraitDataObject : public DataObject {
  public:
    RECORD(PortraitDataObject)
    std::string portraitId;
    bool isLive = false;
    std::string rarity;
    std::string uiAssetName;
    int displayOrder = 0;
    std::string effectBiasColor;
    bool notInGacha = false;
    OrderedMap<std::string, std::string> values;
    std::vector<std::string> cosmeticPools;
};

/// The title under a player's name.
class TitleDataObject : public DataObject {
  public:
    RECORD(TitleDataObject)
    std::string titleId;
    bool isLive = false;
    std::string titleText;  ///< the key of its text
    int displayOrder = 0;
    OrderedMap<std::string, std::string> values;

    /// Whether it goes with a league, or with a place on the ranked ladder.
    bool IsLeagueTitle() const;
    bool IsRankedTitle() const;
    int TitleRankValue() const;
    /// In lower case; null without one.
    NullableText LeagueId() const;
    /// As GameManager counts leagues, whose layer answers this; 1 without one.
    int LeagueNumber() const;
};

/// The banner itself.
class BannerDataObject : public DataObject {
  public:
    RECORD(BannerDataObject)
    std::string bannerId;
    bool isLive = false;
    std::string uiAssetName;
    int displayOrder = 0;
    OrderedMap<std::string, std::string> values;
};

/// How a battlefield looks.
class BattleFieldDataObject : public DataObject {
  public:
    RECORD(BattleFieldDataObject)
    std::string name;
    std::string rarity;
    bool isLive = false;
    std::string effectBiasColor;
    int displayOrder = 0;
    std::vector<std::string> cosmeticPools;
};

}  // namespace Brindlemark::Data
