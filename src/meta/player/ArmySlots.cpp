#include "meta/player/ArmySlots.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Settings.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "framework/HttpS.h"
#include "net/Requests.h"

namespace Brindlemark {

// --- The armies of one mode

Data::LevelData* ArmySlotLevelData::At(int index) const {
    const bool exists = index >= 0 && index < static_cast<int>(m_levels.size());
    return exists ? m_levels[static_cast<size_t>(index)].Get() : nullptr;
}

void ArmySlotLevelData::SetCurrentDirty() {
    if (std::ranges::find(m_dirtyLevels, m_currentIndex) == m_dirtyLevels.end())
        m_dirtyLevels.push_back(m_currentIndex);
}

ArmySlotLevelData::Metas ArmySlotLevelData::MetasOf(const std::vector<int>& indexes) const {
    Metas levels;
    for (const int index : indexes)
        if (Data::LevelData* level = At(index)) levels.push_back(level);
    return levels;
}

void ArmySlotLevelData::SendDirtyLevelsToServer() {
    Send(std::exchange(m_dirtyLevels, {}));
}

void ArmySlotLevelData::SendCurrentToServer() {
    std::erase(m_dirtyLevels, m_currentIndex);
    Send({m_currentIndex});
}

void ArmySlotLevelData::Send(const std::vector<int>& indexes) {
    Metas levels = MetasOf(indexes);
    if (levels.empty()) return;
    m_beingSaved.insert(m_beingSaved.end(), indexes.begin(), indexes.end());
    const auto ok = [this, &indexes](void (ArmySlotLevelData::*saved)(HttpC*)) {
        return Corbeline::HttpCallback(this, [this, indexes, saved](HttpC* c) {
            SaveEnded(indexes);
            (this->*saved)(c);
        });
    };
    // What wasn't saved is sent along with the next change; nobody has to wait for it.
    const Corbeline::HttpCallback fail = {this, [this, indexes] {
                                              SaveEnded(indexes);
                                              SaveFailed(indexes);
                                          }};
    if (m_type == GameMode::PVP) {
        auto* update = New<Data::LevelListUpdateData>();
        update->activeArmy = m_activeBackgroundArmy;
        update->levels = std::move(levels);
        update->SendToServer(ok(&ArmySlotLevelData::LevelsSavedOk<Data::LevelListUpdateData>), fail);
    } else {
        auto* update = New<Data::LevelUpdateDataSkirmish>();
        update->eventLevels = std::move(levels);
        update->SendToServer(ok(&ArmySlotLevelData::LevelsSavedOk<Data::LevelUpdateDataSkirmish>), fail);
    }
}

void ArmySlotLevelData::SaveEnded(const std::vector<int>& levels) {
    for (const int index : levels)
        if (const auto save = std::ranges::find(m_beingSaved, index); save != m_beingSaved.end())
            m_beingSaved.erase(save);
}

void ArmySlotLevelData::SaveFailed(const std::vector<int>& levels) {
    for (const int index : levels)
        if (std::ranges::find(m_dirtyLevels, index) == m_dirtyLevels.end()) m_dirtyLevels.push_back(index);
}

template <class Update>
void ArmySlotLevelData::LevelsSavedOk(HttpC* c) {
    const Update* answer = Corbeline::AnswerOf<Update>(c);
    if (!answer) return;
    if constexpr (std::is_same_v<Update, Data::LevelListUpdateData>)
        SetUpdatedLevels(answer->levels);
    else
        SetUpdatedLevels(answer->eventLevels);
}

/// Takes over what the server has made of the armies, but for those that the player has changed since they
/// were sent, also when they have been sent again.
void ArmySlotLevelData::SetUpdatedLevels(const Metas& levels) {
    for (const Ref<Data::LevelMeta>& level : levels) {
        const int index = level ? GetIndexByVersion(m_type, level->version) : -1;
        Data::LevelData* own = At(index);
        const bool hasChanged =
            std::ranges::count(m_dirtyLevels, index) > 0 || std::ranges::count(m_beingSaved, index) > 0;
        if (own && !hasChanged) own->PassValueToPointer(*level);
    }
}

int ArmySlotLevelData::GetIndexByVersion(GameMode gameMode, std::string_view version) {
    const auto single = [&](std::string_view name) { return version == name ? 0 : -1; };
    const auto numbered = [&](std::string_view name) {
        const char last = version.empty() ? ' ' : version.back();
        const bool isSlot = version.find(name) != std::string_view::npos && last >= '0' && last <= '9';
        return isSlot ? last - '0' : -1;
    };
    switch (gameMode) {
        case GameMode::PVP:
            return version == "0.0.1" ? 0 : numbered("slot_");
        case GameMode::PVE:
            return numbered("pve_");
        case GameMode::GRB:
            return numbered("global-raid");
        case GameMode::SKIRMISH:
            return single("skirmish");
        case GameMode::HUNT:
            return single("hunt");
        case GameMode::SAGA:
            return single("saga");
        case GameMode::NONE:
            break;
    }
    return -1;
}

// --- All modes

namespace {

constexpr int kEventPresets = 3;

struct ModeColors {
    GameMode mode;
    const char* color;
    const char *background1, *background2;
    std::array<const char*, 8> edges;  // from straight up on, clockwise
};

constexpr std::array kPvPEdges = {"#00b0e3", "#abf2ff", "#39d3ef", "#00b0e3",
                                  "#047da0", "#005881", "#005881", "#047da0"};
constexpr std::array kRaidEdges = {"#7156cf", "#d9aff2", "#a67fff", "#7156cf",
                                   "#5321a5", "#35126f", "#35126f", "#5321a5"};

constexpr ModeColors kColors[] = {
    {GameMode::PVP, "#5DBAF8", "#0093c7", "#007f99", kPvPEdges},
    {GameMode::PVE, "#B542FB", "#7b5fdc", "#7953a8", kRaidEdges},
    {GameMode::GRB, "#B542FB", "#7b5fdc", "#7953a8", kRaidEdges},
    {GameMode::SKIRMISH,
     "#F2AF00",
     "#cd872a",
     "#c47424",
     {"#e2830a", "#ffe5ae", "#ffbe32", "#e2830a", "#a04712", "#662108", "#662108", "#a04712"}},
    {GameMode::HUNT,
     "#D13D3F",
     "#b5403e",
     "#af3733",
     {"#d92626", "#ffb0b0", "#ff4949", "#d92626", "#9a1010", "#520300", "#520300", "#9a1010"}},
    {GameMode::SAGA,
     "#00d8e5",
     "#43b6c7",
     "#008d8d",
     {"#44b7c8", "#a8ffec", "#00d8e5", "#43b6c7", "#00889b", "#00889b", "#00889b", "#00889b"}},
    {GameMode::NONE, "#ffffff", "#00000000", "#00000000", kPvPEdges},
};
static_assert(std::size(kColors) == GAME_MODES + 1, "none has colours, too");

const ModeColors& ColorsOf(GameMode mode) {
    return *std::ranges::find(kColors, mode, &ModeColors::mode);
}

}  // namespace

ArmySlotLevelManager::ArmySlotLevelManager(BrindlemarkLevel* currentLevel, const Start& start)
    : m_currentLevel(Self(), currentLevel) {
    const auto levelsOf = [&](GameMode mode, int count) {
        ArmySlotLevelData::Levels levels(static_cast<size_t>(count));
        for (const Ref<Data::LevelData>& level : start.eventLevels) {
            const int index = level ? ArmySlotLevelData::GetIndexByVersion(mode, level->version) : -1;
            if (index >= 0 && index < count) levels[static_cast<size_t>(index)] = level;
        }
        return levels;
    };
    const auto add = [this](GameMode mode, ArmySlotLevelData::Levels levels, int index = 0,
                            const std::string& activeArmy = {}) {
        m_armySlotDatas.Set(mode, New<ArmySlotLevelData>(mode, std::move(levels), index, activeArmy));
    };
    // Both kinds of raids remember one place, where only one of them may have an army.
    const auto addOfRaid = [&](GameMode mode) {
        const ArmySlotLevelData::Levels levels = levelsOf(mode, kEventPresets);
        const auto place = static_cast<size_t>(start.pveIndex);
        const Data::LevelData* army = place < levels.size() ? levels[place].Get() : nullptr;
        const bool isArmyThere =
            army && !army->unitGroupsOnSlide.IsNull() && !army->unitGroupsOnSlide->empty();
        add(mode, levels, isArmyThere ? start.pveIndex : 0);
    };
    add(GameMode::PVP, start.pvpLevels, start.pvpIndex, start.activeArmy);
    add(GameMode::SAGA, levelsOf(GameMode::SAGA, 1));
    addOfRaid(GameMode::PVE);
    addOfRaid(GameMode::GRB);
    add(GameMode::SKIRMISH, levelsOf(GameMode::SKIRMISH, 1));
    add(GameMode::HUNT, levelsOf(GameMode::HUNT, 1));
    add(GameMode::NONE, {Data::LevelData::CreateEmptyLevelData()});
}

void ArmySlotLevelManager::ChangeActiveArmySlotType(GameMode type) {
    m_currentArmySlotsType = type;
    if (GetActiveArmySlot()->IsMultiSlot()) m_currentMultiSlotsType = type;
}

void ArmySlotLevelManager::ChangeArmySlotIndex(int index) {
    GetActiveArmySlot()->m_currentIndex = index;
    const bool isRaid = m_currentArmySlotsType == GameMode::PVE || m_currentArmySlotsType == GameMode::GRB;
    if (isRaid) Settings::currentPVELevelIndex = static_cast<int16_t>(index);
}

void ArmySlotLevelManager::CopyRankedArmy(GameMode mode, int mostPower) {
    ArmySlotLevelData* slot = GetArmySlotByType(mode);
    const ArmySlotLevelData& rankedOnes = *GetArmySlotByType(GameMode::PVP);
    const Data::LevelData* ranked = rankedOnes.GetCurrentLevel();
    // Players may just look at one in which nobody stands yet.
    if (ranked && ranked->unitGroupsOnSlide->empty())
        ranked = rankedOnes.At(
            ArmySlotLevelData::GetIndexByVersion(GameMode::PVP, rankedOnes.m_activeBackgroundArmy));
    Data::LevelData* army = slot->GetCurrentLevel();
    if (!ranked || ranked->unitGroupsOnSlide.IsNull() || !army || army->unitGroupsOnSlide.IsNull() ||
        !army->unitGroupsOnSlide->empty())
        return;
    const auto isOrdinary = [](const UnitGroupData& group) {
        const UnitData* unit = UnitDatabase::GetUnit(group.unitName);
        return unit && !unit->structure && !unit->trap && !unit->doNotCountTowardsWinCondition;
    };
    for (const bool areOrdinary : {true, false}) {
        for (const Ref<UnitGroupLevelInfo>& info : *ranked->unitGroupsOnSlide) {
            const UnitGroupData* group = UnitDatabase::GetUnitGroup(info->unitType);
            if (!group || isOrdinary(*group) != areOrdinary || group->cost > mostPower) continue;
            mostPower -= group->cost;
            army->unitGroupsOnSlide.Edit().emplace_back(New<UnitGroupLevelInfo>(*info))->spawnStarRating = 0;
        }
    }
    slot->SetCurrentDirty();
}

void ArmySlotLevelManager::SaveCurrentLevel(bool sendToServer) {
    Data::LevelData* level = GetCurrentLevel();
    if (!level) return;
    if (m_currentLevel) {
        level->unitGroupsOnSlide = m_currentLevel->GetSlimUnits();
        level->armyPower = m_currentLevel->armyPower;
    }
    if (sendToServer) GetActiveArmySlot()->SendCurrentToServer();
}

void ArmySlotLevelManager::SaveLevelFtue(bool sendToServer, std::optional<int> ftueStep) {
    SaveCurrentLevel(false);
    Data::LevelData* level = GetCurrentLevel();
    if (!sendToServer || !level) return;
    auto* update = New<Data::LevelListUpdateData>();
    update->activeArmy = level->version;
    update->levels = {level};
    update->ftueStep = ftueStep;
    ArmySlotLevelData* slot = GetActiveArmySlot();
    update->SendToServer({slot, &ArmySlotLevelData::LevelsSavedOk<Data::LevelListUpdateData>}, {slot, [] {}});
}

void ArmySlotLevelManager::SendDirtyLevelsToServer() {
    ArmySlotLevelData* ranked = GetArmySlotByType(GameMode::PVP);
    const Data::LevelData* level = ranked->GetCurrentLevel();
    if (m_currentArmySlotsType == GameMode::PVP && level &&
        level->version != ranked->m_activeBackgroundArmy) {
        ranked->m_activeBackgroundArmy = level->version;
        ranked->SetCurrentDirty();
    }
    SendChangesToServer();
}

void ArmySlotLevelManager::SendChangesToServer() {
    for (const auto& [mode, slot] : m_armySlotDatas)
        slot->SendDirtyLevelsToServer();
}

UIColor ArmySlotLevelManager::GetCurrentArmySlotColor() const {
    return ColorsOf(m_currentArmySlotsType).color;
}

std::array<UIColor, 2> ArmySlotLevelManager::GetCurrentArmySlotArmyPowerBackgroundColors() const {
    const ModeColors& colors = ColorsOf(m_currentArmySlotsType);
    return {colors.background1, colors.background2};
}

ColorsByDirection ArmySlotLevelManager::GetCurrentColorsByDirection() const {
    const ModeColors& colors = ColorsOf(m_currentArmySlotsType);
    return std::vector<UIColor>(colors.edges.begin(), colors.edges.end());
}

}  // namespace Brindlemark
