/*
 * Draws units side by side into still pictures and compares each picture with the one stored under
 * its name. ShowAll and the two tests of large foes open a picture, and Show then puts one
 * skeleton figure after another into it, frozen at a share of an animation. Places there are
 * pixels from the upper left corner, and Show turns them into places around the centre. The
 * picture must be open before Show runs, as Show reads its size. The last test instead places
 * things in world units, moves the projectiles for some frames and sets the camera to suit.
 */
#include "engine/Skeleton.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "support/LogReader.h"
#include "support/Picture.h"

using namespace Engine;

/// The figures of all units beside each other, as large as in a battle and as small as on the map, where they
/// still have to be told apart.
class FiguresTest : public PictureTest {
  public:
    // The scale of figures in Show and the camera's size in the last test both rest on this, so a
    // change alters every picture here.
    static constexpr float kPixels = 90;  ///< for a world unit

    // The name finds the skeleton under units/ and, with "-1" added, its skin. The width is that
    // of the column in pixels.
    struct Figure {
        const char* name;
        int width;
    };
    /// Each stands, runs, strikes and lies in a column, and stands and strikes below that, 40 pixels high.
    void ShowAll(const std::vector<Figure>& figures) {
        // The share runs from 0, the start of the animation, to 1, its end.
        struct Play {
            const char* animation;
            float share;
        };
        // A share of exactly 1 also tells ShowAll that the figure lies, so another animation shown
        // to its very end would be moved aside as well.
        constexpr Play kPlays[] = {{"Idle", 0.3f}, {"Run", 0.2f}, {"Attack", 0.45f}, {"Die", 1}};
        // A world unit takes 90 pixels, so a man is 114.3 high at scale 1, and 40 / 114.3 gives a
        // scale of about 0.35.
        constexpr float kSmall = 40 / (1.27f * kPixels);  // a man is 1.27 units high
        int width = 0;
        for (const Figure& figure : figures)
            width += figure.width;
        // The picture is as wide as its columns together: the twelve soldiers add up to 1840
        // pixels. Changing one width therefore resizes the picture and moves every figure to the
        // right of it.
        Open(width, 1050, {0.49f, 0.6f, 0.35f, 1});
        float x = 0;
        for (const Figure& figure : figures) {
            const auto across = static_cast<float>(figure.width);
            // The feet stand at 215, 435, 655 and 875, and the small row at 1030 fits below them
            // within the height of 1050.
            float y = 215;
            for (const auto& [animation, share] : kPlays) {
                // In a column of 150 pixels a standing figure has its feet at 75 and a fallen one
                // at 120, which leaves room on the left for the body.
                const float shift = share == 1 ? 0.3f : 0;  // who falls lies to the left of where he stood
                Show(figure.name, animation, share, {x + across * (0.5f + shift), y}, 1);
                y += 220;
            }
            Show(figure.name, "Idle", 0.3f, {x + across * 0.25f, 1030}, kSmall);
            Show(figure.name, "Attack", 0.45f, {x + across * 0.7f, 1030}, kSmall);
            x += across;
        }
    }

    /// Shows a figure that stands there, at a share of its animation; pixels from the top left corner.
    static void Show(const std::string& name, const char* animation, float share, Vector2 foot, float scale) {
        // The same name goes in twice: to load the data and as the second argument of Create.
        SkeletonAnimation* body =
            SkeletonAnimation::Create(Resources::Load<SkeletonData>("units/" + name), name);
        body->SetSkin(name + "-1");
        // The animation doesn't loop, so a share of 1 means its end and not its start again.
        SkeletonTrack* track = body->Play(0, animation, false);
        // A failed ASSERT leaves this method but not its caller, so the other figures are still
        // shown and each missing animation is reported by name.
        ASSERT_TRUE(track) << name << " " << animation;
        // Shares make the moments independent of how long an animation is: 0.45 of one that lasts
        // 2 seconds is 0.9 seconds.
        track->SetTime(track->Length() * share);
        // The origin is the middle of the picture and y points up. Feet at 75, 215 in a picture of
        // 1840 x 1050 come to -845, 310.
        body->Owner()->SetPosition(
            {foot.x - Graphics::Width() / 2.0f, Graphics::Height() / 2.0f - foot.y, 0});
        body->Owner()->SetLocalScale(Vector3(kPixels * scale));
    }
};

TEST_F(FiguresTest, SoldiersCanBeToldApart) {
    ShowAll({{"spearman", 150},
             {"soldier", 140},
             {"archer", 125},
             {"crossbowman", 130},
             {"knight", 215},
             {"priest", 125},
             {"firemage", 130},
             {"frostmage", 130},
             {"berserker", 145},
             {"assassin", 150},
             {"shieldbearer", 140},
             {"giant", 260}});
    EXPECT_TRUE(LooksLike("figures"));
}

TEST_F(FiguresTest, AndWhoFightsForOrderWithThem) {
    ShowAll({{"pikeman", 330}, {"monk", 160}, {"valkyrie", 220}});
    EXPECT_TRUE(LooksLike("figures_order"));
}

TEST_F(FiguresTest, TheirFoesToo) {
    ShowAll({{"wolf", 170},
             {"ghoul", 190},
             {"skeleton", 140},
             {"necromancer", 150},
             {"ballista", 200},
             {"golem", 280}});
    EXPECT_TRUE(LooksLike("figures_foes"));
}

TEST_F(FiguresTest, AndWhoCommandsMagicAndStones) {
    ShowAll({{"sunseer", 140}, {"stormcaller", 140}, {"warden", 130}, {"bowler", 160}, {"devourer", 320}});
    EXPECT_TRUE(LooksLike("figures_masters"));
}

TEST_F(FiguresTest, AndWhoCommandsWindsAndPlants) {
    ShowAll({{"druid", 140}, {"windweaver", 180}});
    EXPECT_TRUE(LooksLike("figures_druids"));
}

TEST_F(FiguresTest, AndBeasts) {
    ShowAll({{"eagle", 230}, {"toad", 330}, {"treant", 280}});
    EXPECT_TRUE(LooksLike("figures_beasts"));
}

TEST_F(FiguresTest, AndWhoComesByNight) {
    ShowAll({{"plaguerat", 170}, {"banshee", 170}, {"vampire", 170}, {"beguiler", 160}});
    EXPECT_TRUE(LooksLike("figures_night"));
}

TEST_F(FiguresTest, AndWhatCraftsmenMade) {
    ShowAll({{"powderkeg", 130}, {"volleyengine", 210}, {"clockwork", 160}});
    EXPECT_TRUE(LooksLike("figures_crafted"));
}

/// Each stands, strikes, roars as it arrives, and lies; a giant, a man and a stone stand beside them.
TEST_F(FiguresTest, BossesTowerOverGiants) {
    // Each pose has an x of its own instead of a column, since the poses differ much in width.
    constexpr struct {
        const char* animation;
        float share, x;
    } kPlays[] = {{"Idle", 0.3f, 125}, {"Attack", 0.4f, 370}, {"Special3", 0.6f, 635}, {"Special2", 1, 1075}};
    Open(1110, 775, {0.49f, 0.6f, 0.35f, 1});
    // At 0.46 a world unit takes 41.4 pixels, so a man is about 53 pixels high. The stone's own
    // scale comes on top: 2.2 * 0.46 is about 1.01.
    constexpr float kScale = 0.46f, kStoneScale = 2.2f;  // as units.json says
    // The three rows have their feet at 245, 503 and 761. The giant and the soldier share the
    // first row's ground, and the stone the last one's.
    float y = 245;
    for (const char* boss : {"bramblejaw", "cinderhulk", "palecrown"}) {
        for (const auto& [animation, share, x] : kPlays)
            Show(boss, animation, share, {x, y}, kScale);
        y += 258;
    }
    Show("giant", "Idle", 0.3f, {775, 245}, kScale);
    Show("soldier", "Idle", 0.3f, {835, 245}, kScale);
    Show("froststone", "Idle", 0.3f, {750, 761}, kStoneScale * kScale);
    EXPECT_TRUE(LooksLike("figures_bosses"));
}

/// Each stands, breathes, bites and lies.
TEST_F(FiguresTest, DragonsTowerOverGiants) {
    constexpr struct {
        const char* animation;
        float share, x;
    } kPlays[] = {{"Idle", 0.3f, 150}, {"Breath", 0.3f, 430}, {"Attack", 0.5f, 720}, {"Die", 1, 1010}};
    Open(1420, 620, {0.49f, 0.6f, 0.35f, 1});
    constexpr float kScale = 0.8f;
    // Two rows, with feet at 285 and 595; the giant and the soldier stand on the ground of the
    // first.
    float y = 285;
    for (const char* dragon : {"dragon", "stormdrake"}) {
        for (const auto& [animation, share, x] : kPlays)
            Show(dragon, animation, share, {x, y}, kScale);
        y += 310;
    }
    Show("giant", "Idle", 0.3f, {1250, 285}, kScale);
    Show("soldier", "Idle", 0.3f, {1350, 285}, kScale);
    EXPECT_TRUE(LooksLike("figures_dragons"));
}

TEST_F(FiguresTest, WhatFliesAndWhatIsLeft) {
    Open(1200, 640, {0.49f, 0.6f, 0.35f, 1});
    // Made before anything is loaded, so that messages from loading, creating and updating count
    // in the check for an empty log below.
    LogReader log;
    constexpr const char* kProjectiles[] = {
        "Arrow",         "MechanicalArrow",       "BallistaBolt",
        "Frostball",     "SunFireMageProjectile", "ShadowMancerProjectile",
        "CelestialSpear"};
    std::vector<SceneObject*> flying;
    for (const char* name : kProjectiles) {
        const auto* projectile = Resources::Load<ObjectTemplate>(std::string("Projectiles/") + name);
        ASSERT_TRUE(projectile) << name;
        flying.push_back(projectile->Instantiate());
        // The size already includes the new projectile, hence the - 1. The seven start at -7.4,
        // -5.45 and so on up to 4.3.
        flying.back()->SetPosition({-7.4f + 1.95f * static_cast<float>(flying.size() - 1), 2.4f, 0});
    }
    // Eight steps of 0.2 carry each projectile 1.6 units to the right, so the first ends at -5.8,
    // inside the view, although it starts left of its edge at -6.67. Each is moved before the
    // update, which thus sees the new place.
    for (int frame = 0; frame < 8; ++frame) {
        for (SceneObject* projectile : flying)
            projectile->SetPosition(projectile->Position() + Vector3(0.2f, 0, 0));
        Time::Advance(1 / 60.0f);
        Scene::Update();
    }
    Vector2 place(-5.9f, 1.2f);
    for (const Ref<Sprite>& corpse : Resources::Load<SpriteAtlas>("Units/Remains/SkullAtlas")->m_sprites) {
        SpriteRenderer* picture = SceneObject::Create()->Add<SpriteRenderer>();
        picture->m_sprite = corpse;
        picture->Owner()->SetPosition({place, 0});
        place.x += 1.47f;
        // Nine pictures fit into a row, from -5.9 to 5.86. The tenth would be at 7.33, so it
        // starts the next row 1.3 units lower.
        if (place.x > 6.5f) place = {-5.9f, place.y - 1.3f};
    }
    // The size is half the height of the view in world units: 320 pixels / 90 is about 3.56, so
    // one unit takes 90 pixels here too.
    Camera::Main()->m_size = 640 / 2.0f / kPixels;
    EXPECT_EQ(log.Text(), "");
    EXPECT_TRUE(LooksLike("projectiles_and_remains"));
    // The time is shared with other tests, so the frames advanced above must not remain in it. The
    // ASSERT for a missing projectile leaves the test before the first of them.
    Time::Reset();
}
