#include "engine/Skeleton.h"
#include "support/Picture.h"

using namespace Engine;

/// The figures of all units beside each other, as large as in a battle and as small as on the map, where they
/// still have to be told apart.
class FiguresTest : public PictureTest {
  public:
    static constexpr float kPixels = 90;  ///< for a world unit

    /// Shows a figure that stands there, at a share of its animation; pixels from the top left corner.
    static void Show(const std::string& name, const char* animation, float share, Vector2 foot, float scale) {
        SkeletonAnimation* body =
            SkeletonAnimation::Create(Resources::Load<SkeletonData>("units/" + name), name);
        body->SetSkin(name + "-1");
        SkeletonTrack* track = body->Play(0, animation, false);
        ASSERT_TRUE(track) << name << " " << animation;
        track->SetTime(track->Length() * share);
        body->Owner()->SetPosition(
            {foot.x - Graphics::Width() / 2.0f, Graphics::Height() / 2.0f - foot.y, 0});
        body->Owner()->SetLocalScale(Vector3(kPixels * scale));
    }
};

TEST_F(FiguresTest, CanBeToldApart) {
    Open(1840, 1050, {0.49f, 0.6f, 0.35f, 1});
    struct Figure {
        const char* name;
        float width;
    };
    const Figure kFigures[] = {{"spearman", 150},    {"soldier", 140},      {"archer", 125},
                               {"crossbowman", 130}, {"knight", 215},       {"priest", 125},
                               {"firemage", 130},    {"frostmage", 130},    {"berserker", 145},
                               {"assassin", 150},    {"shieldbearer", 140}, {"giant", 260}};
    struct Play {
        const char* animation;
        float share;
    };
    const Play kPlays[] = {{"Idle", 0.3f}, {"Run", 0.2f}, {"Attack", 0.45f}, {"Die", 1}};
    constexpr float kSmall = 40 / (1.27f * kPixels);  // a man is 1.27 units high
    float x = 0;
    for (const Figure& figure : kFigures) {
        for (int row = 0; row < 4; ++row) {
            const auto [animation, share] = kPlays[row];
            // Who lies, lies to the left of where he stood.
            const float shift = share == 1 ? 0.3f : 0;
            Show(figure.name, animation, share, {x + figure.width * (0.5f + shift), 215.0f + 220 * row}, 1);
        }
        Show(figure.name, "Idle", 0.3f, {x + figure.width * 0.25f, 1030}, kSmall);
        Show(figure.name, "Attack", 0.45f, {x + figure.width * 0.7f, 1030}, kSmall);
        x += figure.width;
    }
    EXPECT_TRUE(LooksLike("figures"));
}
