/*
 * Tests how armies are matched to slots and saved. The first test checks how a version's name
 * gives a slot. The others run a manager against a local server that sends back what it got with
 * one field changed, so a test can see whether an answer was taken over. Armies are marked as
 * changed, sent, and compared with the requests that arrived.
 */
#include "meta/player/ArmySlots.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/Settings.h"
#include "net/Net.h"

namespace Brindlemark {
namespace {

using Corbeline::DataObject;

// -1 stands for no slot: an unknown name, one that belongs to another mode, or a prefix without a
// number. The number is not taken as a whole, since "slot_12" gives 2. Modes with a single army
// want the exact name, so "hunting" is not "hunt".
TEST(ArmySlots, AreNamedByTheVersionsOfArmies) {
    const struct {
        GameMode mode;
        const char* version;
        int index;
    } cases[] = {
        {GameMode::PVP, "0.0.1", 0},
        {GameMode::PVP, "slot_1", 1},
        {GameMode::PVP, "slot_12", 2},
        {GameMode::PVP, "0.0.2", -1},
        {GameMode::PVP, "", -1},
        {GameMode::PVP, "slot_", -1},
        {GameMode::PVP, "pve_1", -1},
        {GameMode::PVE, "pve_1", 1},
        {GameMode::GRB, "global-raid_2", 2},
        {GameMode::SKIRMISH, "skirmish", 0},
        {GameMode::HUNT, "hunt", 0},
        {GameMode::HUNT, "hunting", -1},
        {GameMode::SAGA, "saga", 0},
        {GameMode::NONE, "empty_level", -1},
    };
    for (const auto& [mode, version, index] : cases)
        EXPECT_EQ(ArmySlotLevelData::GetIndexByVersion(mode, version), index) << version;
}

class StoredArmies : public Corbeline::NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        UseServer(m_server);
        // "pve_7" has no slot among the three of its mode and is there to be left out.
        m_armies = New<ArmySlotLevelManager>(
            nullptr, ArmySlotLevelManager::Start{
                         .pvpLevels = {Army("0.0.1"), Army("slot_1")},
                         .eventLevels = {Army("pve_1"), Army("hunt"), Army("pve_7"), Army("global-raid_2")},
                         .activeArmy = "0.0.1"});
    }
    void TearDown() override {
        // The manager goes before the network that it sends through.
        m_armies = nullptr;
        NetTest::TearDown();
    }

    static Data::LevelData* Army(const char* version) {
        auto* army = New<Data::LevelData>();
        army->version = version;
        // This is the name that the server below replaces.
        army->slide = "field_city";
        return army;
    }

    /// What was saved: the path, the army in use and the versions.
    std::string Saved() {
        // Sends what has changed, waits until no request is running, and tells about the requests
        // since the last call. Slot 1 in use and saved gives "slot_1: slot_1;", an event's army
        // "event: pve_1;", and nothing sent gives an empty text.
        m_armies->SendDirtyLevelsToServer();
        EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
        std::string text;
        const std::vector<TestRequest> requests = m_server.Requests();
        for (; m_seen < requests.size(); ++m_seen) {
            const Document body = ReadBson(AsBytes(requests[m_seen].body)).value_or(nullptr);
            const bool isEvent = requests[m_seen].target.find("/event/") != std::string::npos;
            text += isEvent ? "event:" : std::string(body["activeArmy"].AsText()) + ":";
            for (const Document& army : body[isEvent ? "eventLevels" : "levels"].AsArray())
                text += " " + std::string(army["version"].AsText());
            text += ";";
        }
        return text;
    }

    /// The server moves all saved armies to another field.
    std::atomic<bool> m_isAway = false;
    // Sends the body back with another field. Both names have ten letters, so the lengths written
    // in the BSON stay right. The flag is declared before the server and so outlives it.
    TestServer m_server{[this](const TestRequest& request) {
        if (m_isAway) return TestAnswer{.status = 503};
        Document body = ReadBson(AsBytes(request.body)).value_or(nullptr);
        std::string answer(AsText(WriteBson(body)));
        for (size_t at = 0; (at = answer.find("field_city", at)) != answer.npos;)
            answer.replace(at, 10, "field_snow");
        return Signed(request, answer);
    }};
    // How many requests Saved has told about already.
    size_t m_seen = 0;
    Ref<ArmySlotLevelManager> m_armies;
};

TEST_F(StoredArmies, StandInTheSlotsOfTheirModes) {
    const auto versionsOf = [&](GameMode mode) {
        std::string text;
        for (const Ref<Data::LevelData>& army : m_armies->GetArmySlotByType(mode)->m_levels)
            text += (army ? std::string(army->version) : "-") + " ";
        return text;
    };
    // A dash is an empty slot.
    EXPECT_EQ(versionsOf(GameMode::PVE), "- pve_1 - ");
    EXPECT_EQ(versionsOf(GameMode::GRB), "- - global-raid_2 ");
    EXPECT_EQ(versionsOf(GameMode::HUNT), "hunt ");
    EXPECT_EQ(versionsOf(GameMode::SAGA), "- ");

    m_armies->ChangeActiveArmySlotType(GameMode::PVE);
    m_armies->ChangeArmySlotIndex(2);
    // An empty slot can be chosen: there is no army then, but the index is still kept in the
    // settings.
    EXPECT_FALSE(m_armies->GetCurrentLevel());
    EXPECT_EQ(Settings::currentPVELevelIndex.Get(), 2);
    m_armies->ChangeActiveArmySlotType(GameMode::HUNT);
    // Hunting has one slot and thus no choice, so the mode with several slots that was used before
    // is kept.
    EXPECT_EQ(m_armies->GetActiveMultiSlot()->m_type, GameMode::PVE) << "the last one with a choice";
}

TEST_F(StoredArmies, AreSavedOnceAfterTheyChanged) {
    EXPECT_EQ(Saved(), "");
    m_armies->SetCurrentDirty();
    m_armies->SetCurrentDirty();
    // Two marks make one request.
    EXPECT_EQ(Saved(), "0.0.1: 0.0.1;");
    EXPECT_EQ(m_armies->GetCurrentLevel()->slide, "field_snow") << "the server's word counts";
    EXPECT_EQ(Saved(), "");

    m_armies->ChangeArmySlotIndex(1);
    // Choosing another slot is not sent by this call, but it is by SendDirtyLevelsToServer, which
    // Saved uses.
    m_armies->SendChangesToServer();
    EXPECT_TRUE(HttpS::LiveComponents().empty()) << "the player only looks at it";
    EXPECT_EQ(Saved(), "slot_1: slot_1;") << "it becomes the player's army by fighting";
    EXPECT_EQ(Saved(), "");

    m_armies->ChangeActiveArmySlotType(GameMode::HUNT);
    m_armies->SetCurrentDirty();
    m_armies->ChangeActiveArmySlotType(GameMode::PVE);
    m_armies->ChangeArmySlotIndex(0);
    m_armies->SetCurrentDirty();  // nobody is there
    m_armies->ChangeArmySlotIndex(1);
    m_armies->SetCurrentDirty();
    // One request for each army, with the raid's mode before the hunt although the hunt was
    // changed first. Marking the empty slot sends nothing.
    EXPECT_EQ(Saved(), "event: pve_1;event: hunt;");
}

TEST_F(StoredArmies, AreSavedWithTheirPower) {
    m_armies->m_currentLevel = New<BrindlemarkLevel>(10, 10);
    // The power is set on the level being played and not on the stored army, so saving has to
    // carry it over.
    m_armies->m_currentLevel->armyPower = 12;
    m_armies->SetCurrentDirty();
    m_armies->SaveCurrentLevel(true);
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    const Document saved = ReadBson(AsBytes(m_server.Requests().back().body)).value_or(nullptr);
    EXPECT_EQ(saved["levels"][0]["armyPower"].AsInt32(), 12);
}

TEST_F(StoredArmies, AreSentAgainWhenTheyWerentSaved) {
    m_armies->SetCurrentDirty();
    m_isAway = true;
    // The request did arrive, so it is listed, but it was answered with 503. The army stays marked
    // and goes out again with the next call, and after that success there is nothing left.
    EXPECT_EQ(Saved(), "0.0.1: 0.0.1;");
    m_isAway = false;
    EXPECT_EQ(Saved(), "0.0.1: 0.0.1;");
    EXPECT_EQ(Saved(), "");
}

TEST_F(StoredArmies, KeepWhatChangesWhileTheyAreSaved) {
    m_armies->SetCurrentDirty();
    m_armies->SendDirtyLevelsToServer();
    // Changed while the first request is under way. Its answer says "field_snow" and must not
    // replace the newer choice.
    m_armies->GetCurrentLevel()->slide = "field_pineforest";
    m_armies->SetCurrentDirty();
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(m_armies->GetCurrentLevel()->slide, "field_pineforest");

    // A slow answer comes when the change is on its way, too.
    m_armies->GetCurrentLevel()->slide = "field_city";
    m_armies->SendDirtyLevelsToServer();
    m_armies->GetCurrentLevel()->slide = "field_pineforest";
    m_armies->SetCurrentDirty();
    // Now two requests are under way, the older with "field_city" and the newer with
    // "field_pineforest", which the server leaves as it is.
    m_armies->SendDirtyLevelsToServer();
    // Stops when one of the two is answered, to look at the army between the answers as well as
    // after both.
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().size() == 1; }));
    EXPECT_EQ(m_armies->GetCurrentLevel()->slide, "field_pineforest");
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(m_armies->GetCurrentLevel()->slide, "field_pineforest");
}

}  // namespace
}  // namespace Brindlemark
