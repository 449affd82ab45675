/*
 * Fights large battles to take two pictures of each artifact at work. Fight gives the player a
 * high rank, a full army and the artifact, starts the game only then, and waits until a sprite of
 * the artifact is drawn. The army is built from the shipped definitions, since the game isn't
 * running yet when the player is prepared.
 */
#include <algorithm>

#include "backend/core/Call.h"
#include "content/SoundManager.h"
#include "data/Artifacts.h"
#include "data/Level.h"
#include "engine/Renderer.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"

namespace Brindlemark {
namespace {

/// Some 250 units with all that they can do. Their pictures are to tell who is winning, and why.
class BigBattles : public MainRoad {
  protected:
    /// The game begins with the first battle.
    void SetUp() override {}

    /// The sprite tells that the artifact is at work.
    void Fight(const std::string& artifact, const std::string& sprite) {
        PreparePlayer([&](Data::PlayerData& player) {
            player.rank = 12;
            player.wins = 50;  // newcomers meet smaller armies
            player.mmr = player.topRewardMmr = 2600;
            // Fills the first level, which the artifact is then added to.
            TakeArmy(player);
            auto* item = New<Artifacts::ArtifactInventoryItem>();
            item->artifactId = artifact;
            item->tier = item->level = 5;
            item->attunements = New<Artifacts::ArtifactAttunementValues>();
            player.resources->artifacts.emplace_back(item);
            // The same item goes into the inventory and into slot 2, so what the player owns and
            // what the army carries agree in tier and level.
            player.levels.front()->SetArtifactSlotContent(2, item);
        });
        MainRoad::SetUp();
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        // Guards the point of these pictures: with too few units they would still be taken, but
        // show little.
        EXPECT_GT(battle->m_ownUnitCount + battle->m_enemyUnitCount, 200);
        m_player.Wait(2);
        m_player.WaitUntil([&] { return IsSeen(sprite); }, "the artifact");
        m_player.Wait(0.2);
        TakePictureNow("battle_" + artifact + "_1");
        EXPECT_GT(SoundManager::GetAttackingCount("Metal"), 0) << "blades are heard";
        m_player.Wait(1.5);
        TakePictureNow("battle_" + artifact + "_2");
    }

  private:
    // Looks through the renderers at work and skips those that draw no sprite or have none set.
    // Only the beginning of the name counts, so "meteor_2" would match "meteor".
    static bool IsSeen(const std::string& sprite) {
        return std::ranges::any_of(Engine::Renderer::Working(), [&](const Engine::Renderer* renderer) {
            const auto* picture = dynamic_cast<const Engine::SpriteRenderer*>(renderer);
            return picture && picture->m_sprite && picture->m_sprite->Name().starts_with(sprite);
        });
    }
    static void TakeArmy(Data::PlayerData& player) {
        constexpr int kLevel = 12;
        // Four rows of five groups. The mix of fighters, casters and archers brings many abilities
        // into one picture.
        const Backend::ArmyRows rows = {
            {"ShieldbearerGroup", "SpearmanGroup", "WardenGroup", "SwordsmanGroup", "SpearmanGroup"},
            {"BerserkerGroup", "SwordsmanGroup", "GhoulGroup", "SwordsmanGroup", "WolfGroup"},
            {"SunSeerGroup", "StormCallerGroup", "BowlerGroup", "FireMageGroup", "ToadGroup"},
            {"ArcherGroup", "NecromancerGroup", "EagleGroup", "FrostMageGroup", "ArcherGroup"},
        };
        const Ref<Backend::SampleGame> game =
            Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
        const Ref<Data::LevelMeta> army =
            Backend::BuildArmy(*game->definitions, rows, kLevel, "field_pineforest");
        // Each group needs a unit in the inventory, and the two are linked by a shared id.
        for (const Ref<UnitGroupLevelInfo>& group : army->unitGroupsOnSlide.Edit()) {
            auto* unit = New<Data::InventoryUnit>();
            unit->groupName = group->unitType;
            // The id is the number of units so far, so it must be taken before the unit is added:
            // with 7 in the inventory, the groups get "7", "8" and so on.
            unit->inventoryId = group->inventoryId = std::to_string(player.resources->units.size());
            unit->unitLevel = kLevel;
            player.resources->units.emplace_back(unit);
        }
        // Comes after the loop, so that the level receives the groups with their ids.
        player.levels.front()->unitGroupsOnSlide = army->unitGroupsOnSlide;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, BigBattles, kWide);

TEST_P(BigBattles, ShowEyesOfTheVoid) {
    // The first name is the artifact's id, the second the beginning of its sprite's name. The
    // comparison minds capitals, so the two can't be swapped.
    Fight("voidEye", "voideye");
}
TEST_P(BigBattles, ShowStonesFromTheSky) {
    Fight("fallingStar", "meteor");
}

}  // namespace
}  // namespace Brindlemark
