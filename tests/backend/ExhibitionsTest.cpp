#include "backend/Backend.h"
#include "backend/bots/Opponents.h"
#include "data/Artifacts.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Player.h"

namespace Backend {
namespace {

using Brindlemark::Artifacts::ArtifactInventoryItem;

TEST_F(BackendTest, ExhibitionsHaveTheArmiesOfNow) {
    const Document unit = Login()["resources"]["units"][0];
    const std::string self = PlayerOf(m_session);
    Ask("/v1/resource/bundle", {{"operations", Document::Array{{{"operation", "/v1/unit/upgrade"},
                                                                {"id", unit["inventoryId"]},
                                                                {"newLevel", 2}}}}});
    const Document battle = Ask("/v1/exhibition/battle?left=" + self + "&right=Rurik");
    EXPECT_EQ(battle["left"]["profile"]["name"].AsText(), "Ada");
    std::vector<int> levels;
    for (const Document& group : battle["left"]["level"]["unitGroupsOnSlide"].AsArray()) {
        if (group["inventoryId"] == unit["inventoryId"]) levels.push_back(group["unitLevel"].AsInt32());
    }
    EXPECT_EQ(levels, std::vector{2});

    m_now += 60'000;
    const Document asked = Ask("/v1/exhibition/getOpponent?opponentId=Rurik")["opponent"];
    EXPECT_FALSE(asked["level"]["unitGroupsOnSlide"].AsArray().empty());
    EXPECT_EQ(WriteJson(asked["level"]), WriteJson(battle["right"]["level"])) << "the same all day";
    for (const char* path : {"battle?left=Rurik&right=Nobody", "getOpponent?opponentId=",
                             "battleWithArmySlots?left=Rurik&leftSlot=9&right=Rurik&rightSlot=0"}) {
        Ask(std::string("/v1/exhibition/") + path);
        EXPECT_EQ(m_error, "NOT_FOUND") << path;
    }
}

/// A changed game may send any. Whoever meets the army would crash.
TEST_F(BackendTest, ArmiesAreKeptWithoutHoles) {
    const Document::Array hole{nullptr};
    for (const char* armies : {"levels", "eventLevels"}) {
        Document army = Login()[armies][0];
        for (const char* list : {"artifacts", "elixirs", "skills"})
            army.Set(list, hole);
        army.Set("commander", Document{{"upgradedTalents", hole}});
        Ask(armies[0] == 'l' ? "/v1/level/save" : "/v1/level/event/save",
            {{armies, Document::Array{army}}, {"activeArmy", "none of them"}});
        EXPECT_EQ(m_error, "");
        EXPECT_EQ(WriteJson(Login()[armies]).find("[null"), std::string::npos) << armies;
    }
    Ask("/v1/exhibition/getOpponent?opponentId=" + PlayerOf(m_session));
    EXPECT_EQ(m_error, "");
}

/// Whatever a changed game has stored.
TEST_F(BackendTest, RivalsCarryOneArtifactInEachOpenSlot) {
    MetaDataObject& definitions = *m_game->definitions;
    const auto slot = [](int rank, const char* rarity) {
        auto* added = New<Brindlemark::ArtifactSlotMetaSetting>();
        added->unlockRank = rank;
        added->compatibleRarities = {rarity};
        return added;
    };
    definitions.artifactSlotConfig->artifactSlots = {slot(0, "bronze"), slot(0, "bronze"), slot(0, "gold"),
                                                     slot(99, "bronze")};
    std::vector<std::string> known;
    for (const auto& kind : definitions.artifacts) {
        if (kind->rarity != "bronze") continue;
        auto* own = New<ArtifactInventoryItem>();
        own->artifactId = kind->artifactId;
        own->level = 3;
        m_game->newPlayer->resources->artifacts.emplace_back(own);
        known.push_back(kind->artifactId);
    }
    ASSERT_GE(known.size(), 4u);
    const auto item = [&](size_t artifact, int place) {
        return Document{{"artifactId", known[artifact]}, {"slot", place}, {"level", 9}};
    };
    Document army = Login()["levels"][0];
    army.Set("artifacts",
             Document::Array{item(0, 0), item(0, 0), item(0, 1), item(1, 2), item(2, 3), item(3, 4)});
    Ask("/v1/level/save", {{"levels", Document::Array{army}}});
    const Document rival = Ask("/v1/exhibition/getOpponent?opponentId=" + PlayerOf(m_session))["opponent"];
    const Document::Array& carried = rival["level"]["artifacts"].AsArray();
    ASSERT_EQ(carried.size(), 1u);
    EXPECT_EQ(carried[0]["artifactId"].AsText(), known[0]);
    EXPECT_EQ(carried[0]["level"].AsInt32(), 3);
}

TEST_F(BackendTest, OpponentsWearPurpleAlsoInTheirSecondSkins) {
    const Ref<Brindlemark::Data::LevelMeta> army = New<Brindlemark::Data::LevelMeta>();
    army->skins.Edit().Set("ArcherUnit", "winterArcher");
    DressAsRivals(*m_game->definitions, *army);
    EXPECT_EQ(army->skins->At("ArcherUnit"), "rival_winterArcher");
    EXPECT_EQ(army->skins->At("KnightUnit"), "rival_knight");
}

}  // namespace
}  // namespace Backend
