/*
 * Drives a skeleton made of short texts and checks bones, tracks, events and meshes against
 * numbers worked out by hand. The atlas text is read first, then the rig that uses its pictures,
 * and the body that plays the rig's animations comes last. Time moves only when a test hands
 * seconds to Update, so poses can be foretold exactly. Later tests load the units and the skull
 * that ship with the game, to check that the names battles ask for exist, and compare a picture of
 * some units.
 */
#include "engine/Skeleton.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/Camera.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/SkeletonPose.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "support/Assets.h"
#include "support/Damage.h"
#include "support/LogReader.h"
#include "support/Picture.h"

namespace Engine {
namespace {

// The page is 100 by 200. "box" lies 10 from the left and 20 from the top. "trimmed" is a piece of
// 10 by 10 left from a picture of 20 by 40. Changing a number here changes the expected values in
// the tests of atlases and skins.
constexpr std::string_view kAtlas = R"(page.png
size: 100,200
filter:linear
box
bounds:10,20,30,40
trimmed
bounds:0,0,10,10
offsets:5,2,20,40
)";

// At rest the bones lie in a row, each 10 further, which puts the hand at (20, 0). "Step" moves
// the root by 8 in 2 seconds, "Wave" turns the arm to 90 degrees and back in 1 second, and "Still"
// has no length and holds the arm at 45. Going from one animation to the next takes 0.2 seconds.
// Most expected numbers below follow from these.
constexpr std::string_view kRig = R"(
size 40 80
blend 0.2
bone root - 0 0
bone arm root 10 0
bone hand arm 10 0 90   # turned
slot body root
slot hand hand
slot hat root -
skin default
part body box 0 0 10 10
skin blue
part hand box 0 0 4 4
skin red
part hand trimmed 0 0 20 40
part hat/big box 0 20 8 8

animation Wave 1 loops
turn arm 0:0 line 0.5:90 line 1:0
event 0.25 wave
animation Step 2
x root line 0:0 line 2:8
scaley root 0:1
show hat 0:- 1:big
order 1 body:2
event 0 start
animation Still 0
turn arm 0:45
)";

void ForgetAssets() {
    // The scene goes first, as its objects still use the assets that are to be freed.
    Scene::Reset();
    FreeUnusedAssets();
}

class SkeletonTest : public testing::Test {
  protected:
    void SetUp() override {
        m_atlas = SkeletonAtlas::FromText(kAtlas, nullptr, nullptr, "atlas");
        m_data = SkeletonData::FromText(kRig, m_atlas, "rig", 1);
        ASSERT_TRUE(m_data) << m_log.Text();
        m_body = SkeletonAnimation::Create(m_data, "body");
        // Without this a scene update could move the time as well, and the sums in the tests would
        // not hold.
        m_body->m_updatesItself = false;
    }
    void TearDown() override { Scene::Reset(); }

    // The hand hangs on the arm and the arm on the root, so this one point shows both the slide of
    // "Step" and the turns of "Wave" and "Still".
    Vector2 Hand() const { return m_body->BonePosition(m_data->FindBone("hand")); }

    LogReader m_log;
    Ref<SkeletonAtlas> m_atlas;
    Ref<SkeletonData> m_data;
    Handle<SkeletonAnimation> m_body;
};

// The point is worked out once, and the loop makes the macro a single statement that needs its
// semicolon.
#define EXPECT_AT(point, X, Y)            \
    do {                                  \
        const Vector2 where = point;      \
        EXPECT_NEAR(where.x, (X), 1e-3f); \
        EXPECT_NEAR(where.y, (Y), 1e-3f); \
    } while (false)

TEST_F(SkeletonTest, AtlasesCountFromTheTopLeft) {
    const SkeletonAtlas::Region* box = m_atlas->Find("box");
    ASSERT_TRUE(box);
    // Files count from the top, uv from the bottom: the lower edge of the box is at 20 + 40 = 60
    // from the top, hence 1 - 60 / 200 = 0.7.
    EXPECT_EQ(box->uv, (Rect{0.1f, 1 - 60 / 200.0f, 0.3f, 0.2f}));
    // Shares of the whole picture: 5 / 20, 2 / 40, 10 / 20 and 10 / 40.
    EXPECT_EQ(m_atlas->Find("trimmed")->kept, (Rect{0.25f, 0.05f, 0.5f, 0.25f}));
    EXPECT_EQ(m_atlas->Find("nothing"), nullptr);
}

TEST_F(SkeletonTest, AnimationsMayHaveNamesOfSeveralWords) {
    const Ref<SkeletonData> data = SkeletonData::FromText(
        "bone root - 0 0\nanimation 2 wild steps 3\nanimation 2 idle 1.5 loops", nullptr, "rig");
    ASSERT_TRUE(data) << m_log.Text();
    // The length is the number at the end, before an optional "loops", so a name may itself begin
    // with a number.
    EXPECT_EQ(data->AnimationNames(), (std::vector<std::string>{"2 wild steps", "2 idle"}));
}

TEST_F(SkeletonTest, DamagedFilesAreRefusedByName) {
    const std::string_view kAtlases[] = {
        "",
        "page.png\nbox\nbounds:1,2,3,4",  // no size
        "page.png\nsize:8,8\nbox\nbounds:1,2,3",
        "page.png\nsize:8,8\nbox\nbounds:1,2,3,x",
        "page.png\nsize:8,8\nbox\nbounds:1,2,3,4\nhat",
        "page.png\nsize:8,8\nbox\nbounds:1,2,3,4\noffsets:0,0,0,0",
    };
    for (const std::string_view& text : kAtlases) {
        m_log.Clear();
        // The loop must go by reference: the address of the element gives its index, and with it
        // each case has a name of its own to look for in the log.
        const std::string name = "units/orc" + std::to_string(&text - kAtlases);
        EXPECT_EQ(SkeletonAtlas::FromText(text, nullptr, nullptr, name), nullptr) << text;
        EXPECT_NE(m_log.Text().find(name), std::string::npos) << text;
    }

    // A sound beginning, so that what is added below is the only reason to refuse the text.
    const std::string kStart = "bone root - 0 0\nslot body root\n";
    // Some lines are wrong only in their place: "part" comes before any skin and "turn" before any
    // animation. Others break a limit, such as a key at 2 in an animation of length 1, two keys at
    // the same time, or a slot moved by 3 where there is just one.
    const std::string_view kLines[] = {
        "dance",
        "bone arm shoulder 0 0",
        "bone arm root 1",
        "bone arm root 1 x",
        "bone root root 0 0",
        "bone arm root nan 0",
        "slot body root",
        "part body box 0 0 1 1",
        "turn root 0:1",
        "animation A -1",
        "animation A 1e9",
        "animation A 1\nturn root",
        "animation A 1\nturn root 0:1 0:2",
        "animation A 1\nturn root 2:1",
        "animation A 1\nturn root 0:1 slowly 1:1",
        "animation A 1\ncolor body 0:12345",
        "animation A 1\norder 0 body:3",
        "animation A 1\nevent 0",
        "use units/nobody",
    };
    for (const std::string_view& line : kLines) {
        m_log.Clear();
        const std::string name = "units/orc" + std::to_string(&line - kLines);
        EXPECT_EQ(SkeletonData::FromText(kStart + std::string(line), m_atlas, name), nullptr) << line;
        EXPECT_NE(m_log.Text().find(name + "\" is damaged: line"), std::string::npos) << line;
    }
}

TEST_F(SkeletonTest, DamagedBytesNeverCrash) {
    // A fixed seed, so a crash comes again in the same round.
    Random random(1);
    for (int i = 0; i < 3000; ++i) {
        const auto text = [](const Bytes& bytes) {
            return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        };
        const auto bytes = [](std::string_view sound) {
            return ByteView(reinterpret_cast<const uint8_t*>(sound.data()), sound.size());
        };
        // The atlas may be refused and be null here. The rig is read all the same, since that must
        // not crash either.
        SkeletonAtlas* atlas =
            SkeletonAtlas::FromText(text(Damaged(bytes(kAtlas), random)), nullptr, nullptr, "damaged");
        SkeletonData* data = SkeletonData::FromText(text(Damaged(bytes(kRig), random)), atlas, "damaged");
        // Refusing damaged text is fine. What is accepted has to survive being played and
        // measured.
        if (!data) continue;
        m_body->SetData(data);
        for (const std::string& animation : data->AnimationNames()) {
            m_body->Play(0, animation, true);
            m_body->Update(0.3f);
            m_body->WorldBounds();
        }
        if (i % 100 == 0) EndFrame();
    }
}

TEST_F(SkeletonTest, BonesCarryEachOtherAndFlip) {
    EXPECT_AT(Hand(), 20, 0);
    m_body->Play(0, "Wave", true)->SetTime(0.5f);
    m_body->Update(0);
    // The arm stands at (10, 0) and is turned by 90 degrees, which carries the hand from 10 beside
    // it to 10 above it. Seen from the arm the hand has not moved, as the next check shows.
    EXPECT_AT(Hand(), 10, 10);
    EXPECT_AT(m_body->BoneLocalPosition(m_data->FindBone("hand")), 10, 0);
    m_body->m_flipX = true;
    // Flipping shows at once, without another update.
    EXPECT_AT(Hand(), -10, 10);
    m_body->m_flipY = true;
    EXPECT_AT(Hand(), -10, -10);
    // The rig has bones 0 to 2. An index outside gives the origin.
    EXPECT_AT(m_body->BonePosition(7), 0, 0);
    EXPECT_AT(m_body->BonePosition(-1), 0, 0);
}

TEST_F(SkeletonTest, OneAnimationGoesOverIntoTheNext) {
    m_body->Play(0, "Step", false);
    m_body->Update(1);
    EXPECT_AT(Hand(), 24, 0);
    m_body->Play(0, "Still", true);
    // Play alone leaves the old pose standing. The way over starts with the next update.
    EXPECT_AT(Hand(), 24, 0);
    m_body->Update(0.1f);
    const Vector2 half = Hand();
    // Halfway through the 0.2 seconds the arm is partly raised: above 0, but below the 7.07 that
    // 45 degrees give.
    EXPECT_GT(half.y, 1);
    EXPECT_LT(half.y, 10 * std::sqrt(0.5f));
    m_body->Update(0.1f);
    // Now only "Still" counts. It does not move the root, so the 4 that "Step" had added are gone.
    EXPECT_AT(Hand(), 10 + 10 * std::sqrt(0.5f), 10 * std::sqrt(0.5f));

    // An update by nothing shows the new pose at once.
    m_body->Play(0, "Step", false)->SetTime(2);
    m_body->Update(0);
    EXPECT_AT(Hand(), 28, 0);
}

TEST_F(SkeletonTest, NothingGoesOverFromWhatNobodyHasSeen) {
    m_body->Play(0, "Still", true);
    m_body->Play(0, "Step", false);
    m_body->Update(0.1f);
    // "Still" was replaced before any update showed it, so its turned arm leaves no trace: 20 + 8
    // * 0.1 / 2 = 20.4, at height 0.
    EXPECT_AT(Hand(), 20.4f, 0);
}

TEST_F(SkeletonTest, HigherTracksWinWhereTheyMoveSomething) {
    m_body->Play(0, "Step", false)->SetTime(2);
    m_body->Play(2, "Still", true);
    m_body->Update(0);
    // "Still" on track 2 turns the arm but says nothing of the root, which keeps the 8 from track
    // 0: 8 + 10 + 7.07 across. Track 1 may stay empty.
    EXPECT_AT(Hand(), 18 + 10 * std::sqrt(0.5f), 10 * std::sqrt(0.5f));
}

TEST_F(SkeletonTest, MissingNamesAreIgnored) {
    SkeletonTrack* wave = m_body->Play(0, "Wave", true);
    // A name that is not found gives null and leaves the running track alone, so callers have to
    // check before they use the result.
    EXPECT_EQ(m_body->Play(0, "Dance", true), nullptr);
    EXPECT_EQ(m_body->Queue(0, "", true), nullptr);
    EXPECT_EQ(m_body->Current(0), wave);
    m_body->SetSkin("blue");
    m_body->SetSkin("green");
    EXPECT_EQ(m_body->Skin()->Name(), "blue");
    EXPECT_EQ(m_data->AnimationNames(), (std::vector<std::string>{"Wave", "Step", "Still"}));
}

/// Listens to ends, as units do.
struct Listener : Object {
    explicit Listener(SkeletonAnimation* body) : m_body(body) {}
    void Note(SkeletonTrack* track) { m_ends += track->AnimationName() + " "; }
    // Removes itself while the event is still calling its listeners.
    void Leave(SkeletonTrack* track) {
        Note(track);
        m_body->m_onComplete.Remove({this, &Listener::Leave});
    }
    void PlayOn(SkeletonTrack* track) {
        Note(track);
        m_body->Play(0, "Wave", true);
    }
    // The name is noted first, since the track may go with the body.
    void DestroyBody(SkeletonTrack* track) {
        Note(track);
        m_body->Owner()->DestroyNow();
    }
    // A handle turns false when the body is destroyed and does not keep it alive.
    Handle<SkeletonAnimation> m_body;
    std::string m_ends;
};

TEST_F(SkeletonTest, TellsOfEachEndOnce) {
    Ref<Listener> listener = New<Listener>(m_body.Get());
    m_body->m_onComplete.Add({listener, &Listener::Note});
    m_body->Play(0, "Step", false);
    m_body->Update(1.9f);
    EXPECT_EQ(listener->m_ends, "");
    EXPECT_FALSE(m_body->Current(0)->IsComplete());
    m_body->Update(0.2f);
    m_body->Update(5);
    // The end at 2 was passed between 1.9 and 2.1. The 5 seconds after it tell nothing more, and
    // the time within the animation stays at 2.
    EXPECT_EQ(listener->m_ends, "Step ");
    EXPECT_TRUE(m_body->Current(0)->IsComplete());
    EXPECT_EQ(m_body->Current(0)->AnimationTime(), 2);

    listener->m_ends.clear();
    m_body->Play(0, "Wave", true)->SetTime(0.5f);
    for (int i = 0; i < 10; ++i)
        m_body->Update(0.25f);
    // From 0.5 the track runs 2.5 seconds to 3, passing the ends at 1, 2 and 3. Quarters add up
    // exactly in floats, so the last end is hit and not missed by a hair.
    EXPECT_EQ(listener->m_ends, "Wave Wave Wave ");

    listener->m_ends.clear();
    SkeletonTrack* frozen = m_body->Play(0, "Step", false);
    frozen->m_timeScale = 0;
    m_body->Update(5);
    EXPECT_EQ(frozen->Time(), 0);
    // With a scale of 0 no update ever moves this track. Set to its end by hand, it must still
    // tell of it in an update by nothing.
    frozen->SetTime(frozen->Length());
    m_body->Update(0);
    EXPECT_EQ(listener->m_ends, "Step ");
}

TEST_F(SkeletonTest, LoopsKeepTheirPaceForDays) {
    m_body->Play(0, "Wave", true);
    // After these 96 hours, 345600 seconds, neighbouring floats lie 1/32 of a second apart, more
    // than a frame of 1/60. A clock that simply added frames to such a float would run at the
    // wrong pace.
    for (int hour = 0; hour < 4 * 24; ++hour)
        m_body->Update(3600);
    // Added after the long run, so that only the ends of the frames below are counted.
    Ref<Listener> listener = New<Listener>(m_body.Get());
    m_body->m_onComplete.Add({listener, &Listener::Note});
    constexpr int kFrames = 60;
    // One frame more than three rounds, so the third end is passed even if 180 steps of 1/60 fall
    // a little short of 3.
    for (int frame = 1; frame <= 3 * kFrames + 1; ++frame) {
        m_body->Update(1.0f / kFrames);
        // Runs from 0 to 2 in each round, and the smaller of it and 2 minus it rises to 1 and
        // falls again. Frames 15 and 45 give 0.5 and 1.5, both 45 degrees.
        const float way = 2 * static_cast<float>(frame % kFrames) / kFrames;
        const float angle = 90 * kDegreesToRadians * std::min(way, 2 - way);
        const Vector2 hand = Hand();
        ASSERT_NEAR(hand.x, 10 + 10 * std::cos(angle), 0.02f) << "in frame " << frame;
        ASSERT_NEAR(hand.y, 10 * std::sin(angle), 0.02f) << "in frame " << frame;
    }
    EXPECT_EQ(listener->m_ends, "Wave Wave Wave ");
}

TEST_F(SkeletonTest, ListenersMayLeavePlayOnAndDestroy) {
    Ref<Listener> listener = New<Listener>(m_body.Get());
    m_body->m_onComplete.Add({listener, &Listener::Leave});
    m_body->m_onComplete.Add({listener, &Listener::PlayOn});
    m_body->Play(0, "Step", false);
    m_body->Update(2);
    // Both listeners heard the same end, although the first left the list during the call and the
    // second is the one behind it.
    EXPECT_EQ(listener->m_ends, "Step Step ");
    EXPECT_EQ(m_body->Current(0)->AnimationName(), "Wave");
    EXPECT_EQ(m_body->m_onComplete.Count(), 1);

    m_body->m_onComplete.Clear();
    m_body->m_onComplete.Add({listener, &Listener::DestroyBody});
    // "Wave" still loops on track 0, so the next update brings an end on both tracks. After the
    // first one the body is gone, and the update has to stop without touching it again.
    m_body->Play(1, "Step", false);
    m_body->Update(2);
    EXPECT_FALSE(m_body);
}

TEST_F(SkeletonTest, QueuedAnimationsFollowWithoutAGap) {
    m_body->Play(0, "Step", false);
    m_body->Queue(0, "Wave", true);
    m_body->Queue(0, "Still", true);
    m_body->Update(2.25f);
    EXPECT_EQ(m_body->Current(0)->AnimationName(), "Wave");
    // The 0.25 seconds left over after "Step" go into "Wave" and are not lost.
    EXPECT_NEAR(m_body->Current(0)->Time(), 0.25f, 1e-5f);
    m_body->Update(1);
    // A loop does not hold up the queue: "Wave" gives way at the end of its round.
    EXPECT_EQ(m_body->Current(0)->AnimationName(), "Still");
    m_body->Queue(3, "Wave", false);
    // Nothing plays on track 3, so what is queued there starts at once.
    EXPECT_EQ(m_body->Current(3)->AnimationName(), "Wave");
}

TEST_F(SkeletonTest, EventsComeInEachRound) {
    std::string events;
    m_body->m_onEvent.Add(
        {m_body.Get(), [&](SkeletonTrack*, const std::string& name) { events += name + " "; }});
    m_body->Play(0, "Wave", true);
    m_body->Update(0.25f);
    // An update tells the events from its start up to, but not including, its end. The one at 0.25
    // therefore waits for the next update, while "start" at 0 comes with the first update of
    // "Step" below.
    EXPECT_EQ(events, "");
    m_body->Update(0.25f);
    EXPECT_EQ(events, "wave ");
    m_body->Update(2);
    // From 0.5 to 2.5 the loop passes 1.25 and 2.25, which makes two more.
    EXPECT_EQ(events, "wave wave wave ");
    events.clear();
    m_body->Play(0, "Step", false);
    m_body->Update(0.1f);
    m_body->Update(5);
    EXPECT_EQ(events, "start ");
}

TEST_F(SkeletonTest, SkinsFillTheSlots) {
    m_body->SetSharedMaterial(New<Material>(nullptr, "plain"));
    // Four corners for each picture shown. Without a chosen skin that is the body from "default",
    // which keeps filling its slot under the other skins too.
    EXPECT_EQ(ShownMesh(*m_body).mesh.m_positions.size(), 4u);
    m_body->SetSkin("blue");
    EXPECT_EQ(ShownMesh(*m_body).mesh.m_positions.size(), 8u);

    SkeletonSkin* combined = New<SkeletonSkin>("character-combined");
    m_body->SetSkin(combined);
    // An empty skin takes the place of "blue", so the hand is gone again.
    EXPECT_EQ(ShownMesh(*m_body).mesh.m_positions.size(), 4u);
    // Has the name of the skin now worn but is another object, and the body must take it all the
    // same.
    combined = New<SkeletonSkin>("character-combined");
    combined->Add(*m_data->FindSkin("blue"));
    // Both skins have a picture for the hand, and the one added later wins.
    combined->Add(*m_data->FindSkin("red"));
    m_body->SetSkin(combined);
    m_body->m_color = {0, 0, 0, 0.5f};
    const Mesh red = ShownMesh(*m_body).mesh;
    // Body and hand. "red" has a hat too, but its slot shows nothing at rest.
    ASSERT_EQ(red.m_positions.size(), 8u);
    EXPECT_EQ(red.m_colors[0], (Color{0, 0, 0, 0.5f}));
    // The trimmed picture covers only its part, on a bone that is turned by a quarter.
    EXPECT_AT(Vector2(red.m_positions[4]), 20 + 18, -5);
    // Around the hand the whole picture spans -10 to 10 and -20 to 20, and the part kept spans -5
    // to 5 and -18 to -8. A quarter turn makes (x, y) into (-y, x), so the corner (5, -8) lands at
    // (8, 5).
    EXPECT_AT(Vector2(red.m_positions[6]), 20 + 8, 5);

    // The animation shows the hat and puts the body before it.
    m_body->Play(0, "Step", false)->SetTime(1);
    m_body->Update(0);
    const Mesh hat = ShownMesh(*m_body).mesh;
    ASSERT_EQ(hat.m_positions.size(), 12u);
    EXPECT_EQ(hat.m_triangles.size(), 18u);
    // The order is now hand, hat, body. The root stands at 4, so the hat, 8 wide and high around
    // (0, 20), has its lower left corner at (0, 16), and the body, 10 wide, at (-1, -5).
    EXPECT_AT(Vector2(hat.m_positions[4]), 0, 16);
    EXPECT_AT(Vector2(hat.m_positions[8]), -1, -5);
}

TEST_F(SkeletonTest, CopiesPlayOnTheirOwn) {
    m_body->Play(0, "Step", false);
    SkeletonAnimation* copy = m_body->Owner()->Copy()->Find<SkeletonAnimation>();
    m_body->Update(1);
    // The copy took over the animation but has a track of its own, which this update did not move.
    EXPECT_EQ(copy->Current(0)->Time(), 0);
    EXPECT_AT(copy->BonePosition(0), 0, 0);
    // The body still refers to the data when it is destroyed, and must then rest at the origin and
    // play nothing.
    m_data->Destroy();
    m_body->Update(1);
    EXPECT_EQ(m_body->Play(0, "Step", false), nullptr);
    EXPECT_AT(Hand(), 0, 0);
}

TEST_F(SkeletonTest, TemplatesStartWithTheirAnimation) {
    constexpr std::string_view kTemplate = R"({"components": [{"class": "SkeletonAnimation",
        "skeleton": "units/soldier", "animation": "Run", "skin": "soldier-1", "flipX": true}]})";
    ObjectTemplate* unit = Resources::Read<ObjectTemplate>(
        {"Units/test", ".template", Bytes(kTemplate.begin(), kTemplate.end())});
    SkeletonAnimation* body = unit->Instantiate()->Find<SkeletonAnimation>();
    ASSERT_TRUE(body && body->Current(0)) << m_log.Text();
    EXPECT_EQ(body->Current(0)->AnimationName(), "Run");
    EXPECT_TRUE(body->Current(0)->IsLooping());
    EXPECT_TRUE(body->SharedMaterial());
    Time::Advance(0.25f);
    // This body was not told to leave its updates to the test, so the scene moves it by the time
    // advanced above.
    Scene::Update();
    EXPECT_EQ(body->Current(0)->Time(), 0.25f);
    Time::Reset();
    ForgetAssets();
}

TEST_F(SkeletonTest, TheSkullOverBattlesKnowsAllItsMoods) {
    const SkeletonData* skull = Resources::Load<SkeletonData>("ui/skull/skull");
    ASSERT_TRUE(skull) << m_log.Text();
    // Play only returns null for a name it does not know, so a missing animation would otherwise
    // go unnoticed until a battle needs it.
    for (const char* animation : {"0 appear", "1 activate", "1 idle", "2 activate", "2 idle", "3 activate",
                                  "3 idle", "4 end", "player win", "player lose"})
        EXPECT_TRUE(skull->HasAnimation(animation)) << animation;
    ForgetAssets();
}

TEST_F(SkeletonTest, UnitsBringAllThatBattlesPlay) {
    for (const char* unit : {"spearman", "soldier", "archer", "crossbowman", "knight", "priest", "firemage",
                             "frostmage", "berserker", "shieldbearer", "giant", "assassin"}) {
        SkeletonData* data = Resources::Load<SkeletonData>(std::string("units/") + unit);
        ASSERT_TRUE(data) << m_log.Text();
        const SkeletonSkin* skin = data->FindSkin(std::string(unit) + "-1");
        ASSERT_TRUE(skin) << unit;
        for (const char* animation : {"Idle", "ActiveIdle", "Run", "Attack", "Die", "Haka"})
            EXPECT_TRUE(data->HasAnimation(animation)) << unit << " " << animation;
        // Every slot that shows something in the pose of rest has its picture in the atlas.
        for (const char* slot : {"body", "head", "arm_front", "hand_back"}) {
            // The parts of a skin are in the order of this list, so the index found here serves
            // for both.
            const std::vector<SkeletonModel::Picture>& pictures = data->Model().pictures;
            const auto picture = std::find_if(pictures.begin(), pictures.end(),
                                              [&](const auto& other) { return other.name == slot; });
            // Has to stop the test, as the index of the end would reach past the parts.
            ASSERT_NE(picture, pictures.end());
            EXPECT_TRUE(skin->m_parts[picture - pictures.begin()].present) << unit << " " << slot;
        }
    }
    ForgetAssets();
}

using SkeletonPicture = PictureTest;

TEST_F(SkeletonPicture, UnitsRunAndFight) {
    Camera* camera = Open(480, 200, {0.49f, 0.6f, 0.35f, 1});
    camera->m_size = 2;
    const char* const kPlays[] = {"Idle", "Run", "Attack", "Haka"};
    // Soldiers stand in the upper row and flipped archers in the lower, one column for each
    // animation. The sixth body, i = 5, is an archer playing "Run" at x = 2.3 - 3.6 = -1.3.
    for (int i = 0; i < 8; ++i) {
        const std::string unit = i < 4 ? "soldier" : "archer";
        SkeletonAnimation* body =
            SkeletonAnimation::Create(Resources::Load<SkeletonData>("units/" + unit), unit);
        body->m_flipX = i >= 4;
        SkeletonTrack* track = body->Play(0, kPlays[i % 4], true);
        ASSERT_TRUE(track);
        // Half of the length shows each animation in the middle of its movement, where a fault in
        // the pose is easier to see than at its start.
        track->SetTime(track->Length() * 0.5f);
        body->Owner()->SetPosition({static_cast<float>(i % 4) * 2.3f - 3.6f, i < 4 ? 0.3f : -1.7f, 0});
    }
    EXPECT_TRUE(LooksLike("units"));
    ForgetAssets();
}

}  // namespace
}  // namespace Engine
