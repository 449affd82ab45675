#pragma once

#include <array>

#include "base/OrderedMap.h"
#include "common/GameMode.h"
#include "data/Level.h"
#include "ui/draw/Colors.h"

namespace Brindlemark {

class BrindlemarkLevel;

/// The armies that a player keeps for one kind of battle, of which one is in use. The server hears of those
/// that have changed when their editor pauses or closes, and when a battle begins.
class ArmySlotLevelData final : public Object {
  public:
    TYPE_NAME(ArmySlotLevelData)
    /// Places without an army hold none.
    using Levels = std::vector<Ref<Data::LevelData>>;
    using Metas = std::vector<Ref<Data::LevelMeta>>;

    /// `activeArmy` is what the server has as the player's ranked army.
    ArmySlotLevelData(GameMode type, Levels levels, int currentIndex, std::string activeArmy = {})
        : m_type(type),
          m_levels(std::move(levels)),
          m_currentIndex(currentIndex),
          m_activeBackgroundArmy(std::move(activeArmy)) {}

    /// None when there is no such army.
    Data::LevelData* GetCurrentLevel() const { return At(m_currentIndex); }
    /// Players can choose between them.
    bool IsMultiSlot() const { return m_levels.size() > 1; }

    void SetCurrentDirty();
    /// Those that changed since they were last sent, in the order in which they first did.
    Metas GetDirtyLevelMetas() const { return MetasOf(m_dirtyLevels); }
    void SendDirtyLevelsToServer();
    void SendCurrentToServer();

    /// The slot that an army's version names, counted from 0; -1 when it names none of the mode.
    static int GetIndexByVersion(GameMode gameMode, std::string_view version);

    GameMode m_type;
    Levels m_levels;
    int m_currentIndex;
    std::string m_activeBackgroundArmy;

  private:
    friend class ArmySlotLevelManager;
    Data::LevelData* At(int index) const;
    Metas MetasOf(const std::vector<int>& indexes) const;
    void Send(const std::vector<int>& indexes);
    void SaveEnded(const std::vector<int>& levels);
    void SaveFailed(const std::vector<int>& levels);
    template <class Update>
    void LevelsSavedOk(HttpC* c);
    void SetUpdatedLevels(const Metas& levels);

    std::vector<int> m_dirtyLevels;
    /// Each as often as it is on its way to the server.
    std::vector<int> m_beingSaved;
};

/// The armies of all kinds of battles, and which of them the lobby shows.
class ArmySlotLevelManager final : public Object {
  public:
    TYPE_NAME(ArmySlotLevelManager)
    struct Start {
        ArmySlotLevelData::Levels pvpLevels;
        ArmySlotLevelData::Levels eventLevels;  ///< of all other kinds; their versions tell which
        int pvpIndex = 0, pveIndex = 0;
        std::string activeArmy;
    };
    ArmySlotLevelManager(BrindlemarkLevel* currentLevel, const Start& start);

    void ChangeActiveArmySlotType(GameMode type);
    void ChangeArmySlotIndex(int index);
    /// Puts the groups of the ranked army into the mode's, when nobody stands there: as many as cost no more
    /// than `mostPower`, ordinary ones first.
    void CopyRankedArmy(GameMode mode, int mostPower);
    ArmySlotLevelData* GetArmySlotByType(GameMode type) const { return m_armySlotDatas.At(type); }
    ArmySlotLevelData* GetActiveArmySlot() const { return GetArmySlotByType(m_currentArmySlotsType); }
    ArmySlotLevelData* GetActiveMultiSlot() const { return GetArmySlotByType(m_currentMultiSlotsType); }
    Data::LevelData* GetCurrentLevel() const { return GetActiveArmySlot()->GetCurrentLevel(); }

    void SetCurrentDirty() { GetActiveArmySlot()->SetCurrentDirty(); }
    /// Takes the groups from the field over into the army in use.
    void SaveCurrentLevel(bool sendToServer);
    /// The same for a step of the tutorial.
    void SaveLevelFtue(bool sendToServer, std::optional<int> ftueStep = {});
    /// Before a battle: what has changed. Another ranked army becomes the player's own by fighting with it.
    void SendDirtyLevelsToServer();
    /// The same without a battle.
    void SendChangesToServer();

    // --- The mode's colours, all over the lobby.
    UIColor GetCurrentArmySlotColor() const;
    std::array<UIColor, 2> GetCurrentArmySlotArmyPowerBackgroundColors() const;
    ColorsByDirection GetCurrentColorsByDirection() const;

    GameMode m_currentArmySlotsType = GameMode::PVP;
    /// The last kind of battles with several armies to choose from.
    GameMode m_currentMultiSlotsType = GameMode::PVP;
    /// What stands on the lobby's battlefield.
    Link<BrindlemarkLevel> m_currentLevel{Self()};

  private:
    Dropped<OrderedMap<GameMode, Ref<ArmySlotLevelData>>> m_armySlotDatas{Self()};
};

}  // namespace Brindlemark
