#include "backend/Backend.h"
#include "base/Numbers.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Metagame.h"
#include "data/Player.h"

namespace Backend {
namespace {

/// What players make of artifacts and commanders. Each step is a request, the error that it is answered with,
/// and what the player has left of something.
class UpgradesTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        auto* horn = New<Brindlemark::Artifacts::ArtifactItemMetaData>();
        horn->artifactId = "horn";
        horn->rarity = "bronze";
        horn->levelColor = "red";
        horn->attunementColor = "blue";
        m_game->definitions->artifacts.emplace_back(horn);
        m_game->newPlayer->commanderUnlockRankConfig->minimumRank = 2;
        auto& resources = *m_game->newPlayer->resources;
        resources.coins = 100'000;
        resources.gems = 1000;
        resources.artifactFragments = {{"red", 1000}, {"blue", 25}, {"prismatic", 500}};
        auto* own = New<Brindlemark::Artifacts::ArtifactInventoryItem>();
        own->artifactId = "horn";
        own->amount = 1;
        resources.artifacts.emplace_back(own);
        resources.runes = {{"emberRune1", 7}, {"stoneRune1", 1}};
    }

    struct Step {
        std::string request;
        const char* error;
        const char* place;  ///< in the player's resources: "gems", "artifacts.0.tier"
        int left;
    };
    void Play(const std::vector<Step>& steps) {
        for (const Step& step : steps) {
            SCOPED_TRACE(step.request);
            Ask(step.request);
            EXPECT_EQ(m_error, step.error);
            const Document resources = Login()["resources"];
            const Document* value = &resources;
            for (const std::string& name : Split(step.place, '.')) {
                const std::optional<int32_t> index = ParseInt32(name);
                value = value->Kind() == ValueKind::Array ? &(*value)[index.value_or(0)] : &(*value)[name];
            }
            EXPECT_EQ(value->AsInt32(), step.left) << step.place;
        }
    }
    /// As a bundle's only operation.
    Document Do(Document operation) {
        return Ask("/v1/resource/bundle", {{"operations", Document::Array{std::move(operation)}}});
    }
};

TEST_F(UpgradesTest, ArtifactsRiseByLevelsAndTiersAndAreAttuned) {
    Login();
    for (int level = 1; level <= 10; ++level) {
        Do({{"operation", "/v1/artifact/levelup"},
            {"artifactId", "horn"},
            {"level", level},
            {"cost", 1},
            {"color", "green"}});
        EXPECT_EQ(m_error, "") << level;
    }
    const std::string horn = "?artifactId=horn",
                      accept = "/v1/artifact/attune/accept" + horn + "&tier=1&value1=1&value2=2&value3=3";
    Play({
        {"/v1/artifact/levelup" + horn + "&level=11", "VALIDATION_ERROR", "artifactFragments.red",
         1000 - 275},
        {"/v1/artifact/attune" + horn, "VALIDATION_ERROR", "artifactFragments.blue",
         25},  // no tier for it yet
        {"/v1/artifact/tierupWithPrismatic" + horn + "&tier=2", "VALIDATION_ERROR", "artifacts.0.tier", 0},
        {"/v1/artifact/tierupWithPrismatic" + horn + "&tier=1&cost=0", "", "artifacts.0.tier", 1},
        {"/v1/artifact/tierupWithPrismatic" + horn + "&tier=2", "VALIDATION_ERROR",
         "artifactFragments.prismatic", 490},
        {accept, "VALIDATION_ERROR", "artifacts.0.attunements.tier", 0},
        {"/v1/artifact/attune" + horn, "", "artifactFragments.blue", 15},
        {"/v1/artifact/attune/discard" + horn, "", "artifacts.0.attunements.tier", 0},
        {accept, "VALIDATION_ERROR", "artifacts.0.attunements.tier", 0},
        {"/v1/artifact/attune" + horn, "", "artifacts.0.pendingAttunements.tier", 1},
        {accept, "", "artifacts.0.attunements.tier", 1},
        {"/v1/artifact/attune" + horn, "RESOURCES_ERROR", "coins", 100'000 - 1000},
        {"/v1/artifact/attune?artifactId=lyre", "NOT_FOUND", "artifacts.0.level", 0},
    });
    const Document rolls = Login()["resources"]["artifacts"][0]["attunements"]["rolls"];
    ASSERT_EQ(rolls.AsArray().size(), 3u);
    EXPECT_NE(rolls, Document(Document::Array{1, 2, 3})) << "chance decides, not the game";
}

TEST_F(UpgradesTest, CommandersLearnAndWearRunes) {
    constexpr int kTalentsLesson = 98;
    std::erase(m_game->newPlayer->ftueList, kTalentsLesson);
    Login();
    const std::string ada = "?commanderId=captainAda";
    Play({{"/v1/commander/levelup" + ada + "&level=1", "NOT_FOUND", "gems", 1000},
          {"/v1/player/addCommander?commanderId=nobody", "NOT_FOUND", "gems", 1000},
          {"/v1/player/addCommander?commanderId=oldUlf", "", "commanders.0.active", 0},
          {"/v1/player/addCommander" + ada, "", "commanders.1.level", 0},
          {"/v1/commander/levelup" + ada + "&level=1", "RESOURCES_ERROR", "commanders.1.level", 0}});
    EXPECT_FALSE(Login()["resources"]["commanders"][0]["active"].AsBool(true));
    for (int i = 0; i < 40; ++i)
        Fight("1", "0");  // teaches the active one
    Play({{"/v1/commander/levelup" + ada + "&level=2", "VALIDATION_ERROR", "commanders.1.level", 0},
          {"/v1/commander/levelup" + ada + "&level=1", "", "commanders.1.talentPoints", 1}});
    EXPECT_EQ(Ask("/v1/commander/levelup" + ada + "&level=2")["claimedGachas"][0]["gachaId"].AsText(),
              "RunePouch");

    const auto with = [](const char* operation, Document::Fields more) {
        more.Set("operation", operation);
        more.Set("commanderId", "captainAda");
        return Document(std::move(more));
    };
    struct Case {
        Document operation;
        const char* error;
    };
    const Case cases[] = {
        {with("/v1/inventory/talent/unlock", {{"talentId", "quickFeet"}}),
         "VALIDATION_ERROR"},  // not the first
        {with("/v1/inventory/talent/unlock", {{"talentId", "battleCry"}}), ""},
        {with("/v1/inventory/talent/unlock", {{"talentId", "battleCry"}}), "VALIDATION_ERROR"},
        {with("/v1/inventory/talent/unlock", {{"talentId", "ironGrip"}}), "VALIDATION_ERROR"},  // too far
        {with("/v1/inventory/talent/unlock", {{"talentId", "wildHunt"}}),
         "VALIDATION_ERROR"},  // somebody else's
        {with("/v1/inventory/talent/unlock", {{"talentId", "quickFeet"}}), ""},
        {with("/v1/inventory/talent/unlock", {{"talentId", "strongBodies"}}), "RESOURCES_ERROR"},
        {with("/v1/inventory/talent/upgrade", {{"talentId", "strongBodies"}, {"targetLevel", 2}}),
         "VALIDATION_ERROR"},
        {with("/v1/inventory/talent/upgrade", {{"talentId", "battleCry"}, {"targetLevel", 3}}),
         "VALIDATION_ERROR"},
        {with("/v1/inventory/talent/upgrade", {{"talentId", "battleCry"}, {"targetLevel", 2}}), ""},
        {with("/v1/inventory/talent/reset/ftue", {{"ftueStep", kTalentsLesson}}), ""},
        {with("/v1/inventory/talent/unlock", {{"talentId", "battleCry"}}), ""},
        {with("/v1/inventory/talent/upgrade", {{"talentId", "battleCry"}, {"targetLevel", 3}}),
         ""},  // nobody loses upgrades to a lesson
        {with("/v1/inventory/talent/reset", {}), ""},
        {with("/v1/inventory/talent/reset", {{"ftueStep", 1000}}), ""},  // no lesson that makes it free
        {with("/v1/inventory/talent/unlock", {{"talentId", "battleCry"}}), ""},  // the points are back
        {with("/v1/inventory/rune/use", {{"runeId", "emberRune1"}, {"slotIdx", 2}}),
         "VALIDATION_ERROR"},  // locked
        {with("/v1/inventory/rune/use", {{"runeId", "emberRune1"}, {"slotIdx", 0}}), ""},
        {with("/v1/inventory/rune/use", {{"runeId", "stoneRune1"}, {"slotIdx", 0}}),
         "VALIDATION_ERROR"},  // taken
        {with("/v1/inventory/rune/craft", {{"baseRuneId", "emberRune1"}, {"amount", 4}}), "VALIDATION_ERROR"},
        {with("/v1/inventory/rune/craft", {{"baseRuneId", "emberRune1"}, {"amount", -3}}),
         "VALIDATION_ERROR"},
    };
    for (const Case& test : cases) {
        Do(test.operation);
        EXPECT_EQ(m_error, test.error) << WriteJson(test.operation);
    }
    const Document before = Login()["resources"];
    EXPECT_EQ(before["gems"].AsInt32(), 1000 - 50 - 100);
    const Document crafted =
        Do(with("/v1/inventory/rune/craft", {{"baseRuneId", "emberRune1"}, {"amount", 6}}));
    EXPECT_EQ(crafted["claimedGachas"][0]["addedResources"][0]["name"].AsText(), "emberRune2");
    EXPECT_EQ(crafted["resources"]["runes"]["emberRune2"].AsInt32(), 2) << "the bundle says what was won";
    EXPECT_EQ(crafted["resources"]["runes"]["emberRune1"].AsInt32(),
              before["runes"]["emberRune1"].AsInt32() - 6);

    m_now += 25 * 3'600'000;
    EXPECT_TRUE(Login()["resources"]["commanders"][1]["attachedRunes"].AsFields().IsEmpty())
        << "it has expired";
}

/// Each turn is the next one of its kind, or none. Just after midnight games still count the last day's.
TEST_F(UpgradesTest, TurnsOfTheWheelCountOnce) {
    Login();
    const auto turn = [](const std::string& type, int count) {
        return "/v1/wheelOfFortune/claim?spinType=" + type + "&count=" + std::to_string(count);
    };
    const struct {
        std::string request;
        bool isFine;
        int gems = 0;  ///< that it costs
        int days = 0;  ///< that pass before it
    } turns[] = {{turn("free", 0), true},    {turn("free", 0), false},   {turn("free", 1), false},
                 {turn("ad", 0), true},      {turn("ad", 0), false},     {turn("ad", 1), true},
                 {turn("ad", 2), false},     {turn("gem", -1), false},   {turn("gem", 0), true, 15},
                 {turn("gem", 0), false},    {turn("gem", 1), true, 25}, {turn("gem", 2), true, 40},
                 {turn("gem", 3), true, 40}, {turn("magic", 0), false},  {turn("gem", 4), true, 15, 1},
                 {turn("gem", 0), false},    {turn("free", 0), true}};
    for (const auto& [request, isFine, gems, days] : turns) {
        SCOPED_TRACE(request);
        m_now += days * 24 * 3'600'000;
        const Document before = Login(), answer = Ask(request);
        EXPECT_EQ(m_error, isFine ? "" : "VALIDATION_ERROR");
        int won = 0;
        for (const Document& item : answer["claimedGachas"][0]["addedResources"].AsArray())
            if (item["name"].AsText() == "gems") won += item["amount"].AsInt32();
        const Document after = Login();
        EXPECT_EQ(after["resources"]["gems"].AsInt32(), before["resources"]["gems"].AsInt32() - gems + won);
        EXPECT_EQ(after["playerWheelOfFortune"] == before["playerWheelOfFortune"], !isFine);
    }
}

}  // namespace
}  // namespace Backend
