#include "meta/battle/FtueMassBattleState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/AssetPacker.h"
#include "data/Abilities.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/RealTime.h"
#include "framework/Main.h"
#include "level/LevelSerializer.h"
#include "meta/battle/UIBattleState.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

namespace {

/// Nobody has won, and no touch slows it down or comes closer.
class UIMassBattle final : public UIBattleState {
  public:
    TYPE_NAME(UIMassBattle)
    void Step() override { UIRootContainer::Step(); }
    void CreateBattleResultText(BattleFight::EndResult endResult) override { BeginResult(endResult); }
};

/// Takes them from the army's content, if its record doesn't have them.
void ListGroups(Data::LevelMeta& army) {
    const auto* stored = dynamic_cast<const Data::LevelData*>(&army);
    if (!army.unitGroupsOnSlide.IsNull() || !stored || stored->data.IsNull()) return;
    const Ref<Level> level = LevelSerializer::DeSerializeLevelFromBytes(*stored->data);
    if (!level) return;
    level->UseLayer(0);
    if (const auto* groups = dynamic_cast<const BrindlemarkLevel*>(level.Get())) {
        int number = 0;
        for (const Ref<UnitGroupNode>& group : groups->GetUnitGroupNodes()) {
            group->m_inventoryId = "group " + std::to_string(++number);  // by which skills know it
            for (const auto& [slot, learned] : group->m_skillsOnUnitGroup) {
                auto* skill = New<Data::UnitSkill>();
                skill->unitId = group->m_inventoryId;
                skill->skillId = learned->tomeId;
                skill->slot = slot;
                army.skills.Edit().emplace_back(skill);
            }
        }
        army.unitGroupsOnSlide = groups->GetSlimUnits();
    }
    level->Destroy();
}

OpponentData* SideOf(const Data::PremadeLevelData& army) {
    OpponentData* side = New<OpponentData>();
    side->level = army.level;
    side->profile = New<Data::PlayerProfileData>();
    side->profile->rank = army.region;
    return side;
}

}  // namespace

ExhibitionBattleDataObject* FtueMassBattleState::Armies() {
    const Data::FirstMatchMeta* match = GameManager::m_ftueManager->m_firstMatchMeta;
    const auto isThere = [](const Data::PremadeLevelData* army) {
        if (!army || !army->level) return false;
        ListGroups(*army->level);
        return !army->level->unitGroupsOnSlide.IsNull() && !army->level->unitGroupsOnSlide->empty();
    };
    if (!match || !isThere(match->levelA) || !isThere(match->levelB)) return nullptr;
    ExhibitionBattleDataObject* battle = New<ExhibitionBattleDataObject>();
    battle->left = SideOf(*match->levelA);
    battle->right = SideOf(*match->levelB);
    return battle;
}

bool FtueMassBattleState::PackArmies(Delegate<void()> done) {
    const Ref<ExhibitionBattleDataObject> armies = Armies();
    if (!armies) return false;
    AssetPacker& packer = *GameManager::m_packer;
    packer.Reset();
    packer.CreatePackCompleted = std::move(done);
    for (const Ref<OpponentData>& side : {armies->left, armies->right}) {
        const Ref<Data::LevelData> army = ArmyToWatch(*side);
        const Ref<BrindlemarkLevel> level = New<BrindlemarkLevel>(100, 100);
        level->AddSlimUnitGroupsToLevel(army->unitGroupsOnSlide, army->skills, "", false, false);
        const std::set<std::string> units = level->GetUnitNames(side->profile->rank, 0);
        packer.AddAssetsToPack(army->GetUnitSkinAssetNames({units.begin(), units.end()}),
                               side == armies->right);
        level->Destroy();
    }
    return true;
}

void FtueMassBattleState::Exit() {
    ExhibitionBattleState::Exit();
    GameManager::m_packer->Reset();  // which the lobby doesn't do before this battle was seen
}

UIBattleState* FtueMassBattleState::CreateMenu() {
    UIMassBattle* menu = New<UIMassBattle>(this);
    menu->m_menuUIComponents->DestroyPlayerBanner();
    return menu;
}

/// From the beginning everybody grows wilder all the time, so that it is soon over.
void FtueMassBattleState::BerserkTimerUpdate() {
    constexpr float kTick = 3, kLastTick = 60;
    const Data::BattleConfigDataObject* config = GameConfig::m_battleConfig;
    if (!config) return;
    m_berserkingTimer = std::min(m_berserkingTimer, m_berserkStackCount == 0 ? kTick : m_berserkingTimer);
    m_berserkingTimer -= Main::m_gameDeltaTime;
    if (m_berserkingTimer > 0) return;
    ApplyBerserking();
    ++m_berserkStackCount;
    const int iterations = static_cast<int>(config->berserkingIterations);
    m_berserkingTimer = m_berserkStackCount < iterations ? kTick : kLastTick;
    if (m_berserkStackCount > iterations) m_draw = true;
}

/// Whoever it was that has won.
void FtueMassBattleState::FightEnded(EndResult) {
    ExhibitionBattleState::FightEnded(EndResult::Victory);
}

/// The battles of whoever has played here before don't count.
void FtueMassBattleState::CountForAbilities() {
    Settings::playedMatchesWithAbilities = 0;
}

void FtueMassBattleState::Leave() {
    if (std::exchange(m_isLeaving, true)) return;
    New<UIScreenFader>(m_parentBasestate)->FadeOutAndIn({this, [this] { CallExitAction(); }});
}

}  // namespace Brindlemark
