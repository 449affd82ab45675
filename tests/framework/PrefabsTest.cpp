/*
 * Checks what entities show: prefabs, sprites, projectors, pooled quads and alpha tweens.
 * Components are added to a TransformC through static systems, which create the scene objects, and
 * the tests then read those objects, their meshes and materials. Sprites live on sheets until they
 * are converted into prefab meshes. Hiding or switching off an entity reaches its components
 * through EntityManager, and some effects only show after a Step, so the places of the steps
 * matter.
 */
#include "engine/Animator.h"
#include "engine/Particles.h"
#include "engine/Projector.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"
#include "framework/QuadMeshPool.h"
#include "support/Framework.h"
#include "support/Picture.h"

using namespace Engine;

namespace {

using Prefabs = ScreenTest;
using Sprites = ScreenTest;
using Projectors = ScreenTest;
using AlphaTweens = ScreenTest;

constexpr Color kRed{1, 0, 0, 1}, kBlue{0, 0, 1, 1};

Material* NewMaterial(std::string name = "Plain") {
    return New<Material>(Shader::Find("Sprites/Default"), std::move(name));
}

// A new quad has no vertex colours, so four white ones are set for the tests that tint or compare
// them. The default material is made anew in each call, so quads share one only when it is passed
// in.
PrefabC* AddQuad(TransformC* tc, Vector3 offset = Vector3(0), Material* material = NewMaterial()) {
    Mesh* mesh = Mesh::Quad();
    mesh->m_colors.assign(4, kWhite);
    return PrefabS::AddMeshComponent(tc, offset, mesh, material, CameraS::m_uiCamera);
}

TEST_F(Prefabs, OwnTheirObjectMeshAndMaterial) {
    TransformC* tc = EntityManager::AddEntityWithTC();
    // Without a mesh and a material no component is made.
    EXPECT_EQ(PrefabS::AddMeshComponent(tc, {}, nullptr, nullptr, CameraS::m_uiCamera), nullptr);
    Ref<Material> shared = NewMaterial();
    PrefabC* quad = AddQuad(tc, {1, 2, 3}, shared);
    // The Ref keeps the mesh readable after the removal, so that its retirement can be checked.
    const Ref<Mesh> mesh = quad->p_mesh;
    const Handle<SceneObject> object = quad->p_object;
    EXPECT_EQ(object->Position(), Vector3(1, 2, 3));
    EXPECT_EQ(object->Layer(), CameraS::m_uiCameraLayer);
    // Tinting gives the renderer a material of its own; the shared one stays white and must
    // survive the prefab.
    PrefabS::SetShaderColor(quad, kRed);
    const Ref<Material> own = object->Find<Renderer>()->SharedMaterial();
    EXPECT_EQ(shared->MainColor(), kWhite);

    PrefabS::RemoveComponent(quad);
    // Removing a component twice does no further harm.
    PrefabS::RemoveComponent(quad);
    EXPECT_TRUE(mesh->IsRetired());
    EXPECT_TRUE(own->IsRetired());
    EXPECT_FALSE(shared->IsRetired());
    EXPECT_TRUE(object) << "it goes when the frame ends";
    Step();
    EXPECT_FALSE(object);

    quad = AddQuad(tc, {}, NewMaterial("Bought (Instance)"));
    const Ref<Material> kept = quad->p_object->Find<Renderer>()->SharedMaterial();
    // With false as second argument the component goes, but the renderer's material isn't retired.
    PrefabS::RemoveComponentsByEntity(tc->p_entity, false);
    EXPECT_FALSE(kept->IsRetired());
    EXPECT_EQ(PrefabS::LiveCount(), 0);
}

TEST_F(Prefabs, KeepTheirSizeInTheWorldUnderAScaledTransform) {
    TransformC* tc = EntityManager::AddEntityWithTC();
    TransformS::SetScale(tc, {-2, 2, 2});
    TransformS::SetRotation(tc, {0, 0, 90});
    PrefabC* quad = AddQuad(tc, {5, 0, 0});
    EXPECT_EQ(quad->p_object->LocalPosition(), Vector3(5, 0, 0));
    EXPECT_EQ(quad->p_object->LocalRotation(), kNoRotation);
    // The parent's scale of 2 is undone by a local scale of 1/2. Only the size is compared, as the
    // parent also mirrors x.
    EXPECT_NEAR(std::abs(quad->p_object->LocalScale().x), 0.5f, 1e-4);
    TransformC* elsewhere = EntityManager::AddEntityWithTC();
    // Set so that the copy can be seen to take this flag over.
    quad->m_wasVisible = false;
    const std::vector<PrefabC*> copies = PrefabS::CopyComponents(elsewhere, {quad, quad});
    ASSERT_EQ(copies.size(), 2u);
    // The new parent has neither the scale nor the turn of the old one, yet the copy stands at the
    // same place in the world.
    EXPECT_NEAR(glm::distance(copies[1]->p_object->Position(), quad->p_object->Position()), 0, 1e-4);
    EXPECT_FALSE(copies[1]->m_wasVisible);
    // Each copy has its own mesh, so that tinting one leaves the source white.
    PrefabS::SetVertexColors(copies[0], kRed);
    EXPECT_EQ(copies[0]->p_mesh->m_colors[0], kRed);
    EXPECT_EQ(quad->p_mesh->m_colors[0], kWhite);
}

TEST_F(Prefabs, AreMadeFromTemplatesAndSkeletons) {
    AssetSource source{"spark", ".template", {}};
    const std::string_view text = R"({"name": "spark", "position": [1, 0, 0], "rotation": [0, 0, 30],
        "children": [{"name": "glow", "components": [{"class": "ParticleSystem", "playsFromStart": false}]}]})";
    source.bytes = Bytes(text.begin(), text.end());
    const Ref<ObjectTemplate> spark = ObjectTemplate::Read(source);
    ASSERT_TRUE(spark);
    TransformC* tc = EntityManager::AddEntityWithTC();
    const struct {
        bool resetRotation, resetPosition;
        // With both resets the template's own turn and place are dropped: angle 0 and x 10.
        // Without them the 30 degrees stay, and its x of 1 is added to the offset, 10 + 1 = 11.
        float angle, x;
    } cases[] = {{true, true, 0, 10}, {false, false, 30, 11}};
    for (const auto& [resetRotation, resetPosition, angle, x] : cases) {
        PrefabC* made = PrefabS::AddComponent(tc, {10, 0, 0}, spark, "id", resetRotation, resetPosition);
        EXPECT_NEAR(made->p_object->LocalEuler().z, angle, 1e-3);
        EXPECT_EQ(made->p_object->LocalPosition().x, x);
        PrefabS::SetCamera(made, CameraS::m_mainCamera);
        ParticleSystem* glow = made->p_object->FindInHierarchy<ParticleSystem>();
        // The particle system sits on a child, so the change of camera has to reach the whole
        // hierarchy.
        EXPECT_EQ(glow->Owner()->Layer(), CameraS::m_mainCameraLayer);
        // The template says that the particles don't play from the start, so they have to be
        // started here.
        PrefabS::PlayParticleSystems(made);
        EXPECT_TRUE(glow->IsPlaying());
        EntityManager::SetActivityOfEntity(tc->p_entity, {.active = false, .prefabs = true});
        EXPECT_TRUE(glow->IsPaused());
        EntityManager::SetActivityOfEntity(tc->p_entity, {.active = true, .prefabs = true});
        EXPECT_TRUE(glow->IsPlaying());
    }
    // The typed null picks the overload for templates. It still yields a component with an object.
    const ObjectTemplate* missing = nullptr;
    EXPECT_TRUE(PrefabS::AddComponent(tc, {}, missing)->p_object) << "shows nothing";
    SkeletonData* soldier = Resources::Load<SkeletonData>("units/soldier");
    EXPECT_EQ(PrefabS::AddComponent(tc, {}, soldier)->p_skeletalAnimation->Data(), soldier);
}

// Hiding an entity captures its animator's parameters, and showing it puts them back. Speed is 7
// and Jump is set when the entity is hidden; both are then lost or changed before it is shown
// again, which tells restored values from values that merely stayed.
TEST_F(Prefabs, TakeTheirAnimationsUpAgainAfterTheyWereHidden) {
    TransformC* tc = EntityManager::AddEntityWithTC();
    PrefabC* soldier = PrefabS::AddComponent(tc, {}, Resources::Load<SkeletonData>("units/soldier"));
    Animator* animator = soldier->p_object->Add<Animator>();
    // There are no transitions that could use up a trigger, so a trigger that was set can still be
    // read later.
    animator->SetStates(AnimatorStates::FromText(R"(
        parameter Speed float 1
        parameter Jump trigger
        parameter Fall trigger
        layer Body
        state Rest
        state Run)",
                                                 "moves"));
    animator->SetFloat("Speed", 7);
    animator->SetTrigger("Jump");
    const int32_t rest = animator->StateHash(0);
    const LastAnimatorStateInfo before(*animator);

    const ActivitySwitch hide{.active = false, .visibility = true, .prefabs = true};
    EntityManager::SetActivityOfEntity(tc->p_entity, hide);
    EXPECT_FALSE(soldier->p_skeletalAnimation->IsEnabled());
    // Puts the parameters back to their defaults, Speed to 1, so that there is something to
    // restore.
    animator->Rebind();
    animator->SetTrigger("Fall");
    PrefabS::PauseAnimations(soldier, true, true);  // keeps what was captured first
    ActivitySwitch show = hide;
    show.active = true;
    EntityManager::SetActivityOfEntity(tc->p_entity, show);
    EXPECT_TRUE(soldier->p_skeletalAnimation->IsWorking()) << "it comes with all that is shown";
    Step();
    // The values don't come back in the first step after showing but in the second, so Speed is
    // still at its default here.
    EXPECT_EQ(animator->Float("Speed"), 1);
    Step();
    EXPECT_EQ(animator->Float("Speed"), 7);
    EXPECT_TRUE(animator->Bool("Jump"));
    EXPECT_TRUE(animator->Bool("Fall")) << "a trigger that was not set is left alone";
    EXPECT_EQ(animator->StateHash(0), rest);

    animator->m_speed = 3;
    PrefabS::PauseAnimations(soldier, true, false);
    EXPECT_EQ(animator->m_speed, 0);
    PrefabS::PauseAnimations(soldier, false, false);
    // Resuming without restored parameters sets the speed to 1; the 3 from before doesn't return.
    EXPECT_EQ(animator->m_speed, 1);
    EXPECT_EQ(soldier->p_skeletalAnimation->m_timeScale, 1);
}

TEST_F(Prefabs, StayHiddenWhenTheyWereHiddenAlone) {
    TransformC* parent = EntityManager::AddEntityWithTC();
    TransformC* child = EntityManager::AddEntityWithTC();
    TransformS::ParentComponent(child, parent);
    PrefabC* a = AddQuad(parent);
    PrefabC* b = AddQuad(child);
    // The last argument marks the prefab as hidden on its own account, so that hiding and showing
    // the whole entity doesn't bring it back.
    PrefabS::SetVisibility(a, false, true);
    EntityManager::SetVisibilityOfEntity(parent->p_entity, false);
    EntityManager::SetVisibilityOfEntity(parent->p_entity, true);
    EXPECT_FALSE(a->p_object->IsActive());
    // Started at the child with the last flag set, the call goes up to the parent, and it also
    // ends the hiding that was meant for a alone.
    PrefabS::SetVisibilityByTransformComponent(child, true, false, true);
    EXPECT_TRUE(a->p_object->IsActive());
    // With both flags off only the parent's own prefabs are hidden, and b on the child stays.
    PrefabS::SetVisibilityByTransformComponent(parent, false, false, false);
    EXPECT_TRUE(b->p_object->IsActive());
    // Here the first flag is set, and the colour goes down to the child.
    PrefabS::ColorizeByTransformComponent(parent, kRed, true, false);
    EXPECT_EQ(b->p_mesh->m_colors[3], kRed);
}

TEST_F(Prefabs, ColourTheCornersOfQuads) {
    Mesh* quad = Mesh::Quad();
    // A mesh without vertex colours is left as it is; none are added.
    PrefabS::SetVertexColorsGradient(quad, kRed, kBlue, true);
    EXPECT_TRUE(quad->m_colors.empty());
    quad->m_colors.resize(4);
    // With true corners 0 and 2 take the first colour; with false it is corners 1 and 2.
    PrefabS::SetVertexColorsGradient(quad, kRed, kBlue, true);
    EXPECT_EQ(quad->m_colors, (std::vector{kRed, kBlue, kRed, kBlue}));
    PrefabS::SetVertexColorsGradient(quad, kRed, kBlue, false);
    EXPECT_EQ(quad->m_colors, (std::vector{kBlue, kRed, kRed, kBlue}));
}

// The rectangle is the part of a texture that fills a square of 100 by 100. For 200 x 100 it is
// half the width, set in by a quarter on each side. The texture of 50 x 25 keeps its full width,
// so it needs 50 / 25 = 2 times its height, from -0.5 to 1.5.
TEST(PrefabTextures, FillATargetWithoutDistortion) {
    const struct {
        float width, height;
        Rect part;
    } cases[] = {{100, 100, {0, 0, 1, 1}},        {200, 100, {0.25f, 0, 0.5f, 1}},
                 {100, 200, {0, 0.25f, 1, 0.5f}}, {400, 200, {0.25f, 0, 0.5f, 1}},
                 {200, 400, {0, 0.25f, 1, 0.5f}}, {50, 25, {0, -0.5f, 1, 2}}};
    for (const auto& [width, height, part] : cases)
        EXPECT_EQ(PrefabS::GetLargestUVRect(width, height, 100, 100), part) << width << " x " << height;
}

// --- Sprites

constexpr std::string_view kAtlas = R"({"frames": [
    {"filename": "torso.png", "frame": {"x": 136, "y": 284, "w": 114, "h": 124}, "rotated": false},
    {"filename": "head.png", "frame": {"x": 316, "y": 8, "w": 144, "h": 162}, "rotated": false}]})";

// Each call adds another sheet with the same frames, which lets a test have two sheets that know
// the same names.
SpriteSheet* AddSoldierSheet(float scale = 1) {
    Material* material = NewMaterial();
    material->SetMainTexture(Resources::Load<Texture>("units/soldier"));
    return SpriteS::AddSpriteSheet(CameraS::m_uiCamera, material, TextureAtlas::FromText(kAtlas), scale);
}

TEST_F(Sprites, FindFramesByNameInTheFirstSheetThatKnowsThem) {
    SpriteSheet* first = AddSoldierSheet();
    SpriteSheet* second = AddSoldierSheet();
    // Both sheets know "head", and the one added first wins until it is removed.
    EXPECT_EQ(SpriteS::GetFrame("head")->sheet, first);
    SpriteS::RemoveSpriteSheet(first);
    EXPECT_EQ(SpriteS::GetSheet("head"), second);
    EXPECT_NE(SpriteS::GetFrame("head"), SpriteS::GetFrame("head")) << "its holder may change it";
    EXPECT_EQ(SpriteS::GetFrame(""), nullptr);
    EXPECT_EQ(SpriteS::GetFrame("missing", false), nullptr);
    // Unless false is passed, an unknown name gives a frame that covers its whole texture. All
    // such frames share one sheet.
    const Frame* unknown = SpriteS::GetFrame("missing");
    EXPECT_EQ(unknown->GetUVRect(), (Rect{0, 0, 1, 1}));
    EXPECT_EQ(SpriteS::GetFrame("missing")->sheet, unknown->sheet);
    EXPECT_EQ(second->m_atlas->GetFrameNames("tor"), std::vector<std::string>{"torso"});

    Frame frame(0, 0, 100, 50, nullptr);
    // A fifth of the width is cut off around the middle: 20 of 100, so x moves by 10 and 80 are
    // left.
    frame.CropFrame(0.2f, 0, 0.5f, 0.5f);
    EXPECT_EQ((Rect{frame.x, frame.y, frame.width, frame.height}), (Rect{10, 0, 80, 50}));
}

TEST_F(Sprites, RefuseDamagedAtlases) {
    // Empty text, broken JSON, no frames, a frame without its rectangle, and a name with nothing
    // before ".png". One bad frame is enough to refuse the atlas.
    for (const std::string_view text :
         {"", "{", "{}", R"({"frames": [{"filename": "a.png"}]})",
          R"({"frames": [{"filename": ".png", "frame": {"x":0,"y":0,"w":1,"h":1}}]})"})
        EXPECT_EQ(TextureAtlas::FromText(text), nullptr) << text;
}

TEST_F(Sprites, BecomeOneMeshForEachSheetInTheirSortingOrder) {
    const SpriteSheet* sheet = AddSoldierSheet(2);
    TransformC* tc = EntityManager::AddEntityWithTC();
    TransformS::SetPosition(tc, {100, 0, 0});
    // The values are added out of order, and the red channel carries each value, so that the
    // colours in the mesh reveal how the sprites were sorted.
    for (const float value : {3.0f, 1.0f, 2.0f}) {
        SpriteC* sprite = SpriteS::AddComponent(tc, "head");
        SpriteS::SetDimensions(sprite, 32, 16);
        SpriteS::SetSortValue(sprite, value);
        SpriteS::SetColor(sprite, {value, 0, 0, 1});
        SpriteS::SetOffset(sprite, {0, 0, -5}, 90);
    }
    SpriteS::SetVisibility(SpriteS::AddComponent(tc, "torso"), false);
    SpriteS::AddComponent(tc, "missing");
    const std::vector<PrefabC*> converted = SpriteS::ConvertSpritesToPrefabComponent(tc, true);
    // One prefab for the sheet of heads and one for the unknown name. The hidden torso isn't
    // drawn: the heads' mesh has just 3 * 4 = 12 corners.
    ASSERT_EQ(converted.size(), 2u);
    // The conversion takes the sprites off their sheet, the hidden one included.
    EXPECT_EQ(sheet->m_components.Count(), 0);
    const PrefabC& heads = *converted[0];
    ASSERT_EQ(heads.p_mesh->m_positions.size(), 12u);
    EXPECT_EQ(heads.p_mesh->m_colors[0].r, 1);
    EXPECT_EQ(heads.p_mesh->m_colors[11].r, 3);
    EXPECT_EQ(heads.p_object->Position(), Vector3(100, 0, -5)) << "their depth decides what lies over them";
    const Vector3 topLeft = heads.p_object->PointToWorld(heads.p_mesh->m_positions[0]);
    // The sheet's scale of 2 makes 64 x 32 of 32 x 16. The corner (-32, 16), turned by 90 degrees,
    // becomes (-16, -32), and the entity stands at x 100.
    EXPECT_NEAR(glm::distance(topLeft, Vector3(100 - 16, -32, -5)), 0, 1e-3);
}

TEST_F(Sprites, AreTurnedRoundAndCut) {
    AddSoldierSheet();
    TransformC* tc = EntityManager::AddEntityWithTC();
    SpriteC* sprite = SpriteS::AddComponent(tc, "head");
    const Vector4 uv = sprite->frame->GetUVBounds();
    SpriteS::SetFlip(sprite, true, false);
    // Cuts a quarter off the width and half off the height: 144 * 0.75 = 108 and 162 * 0.5 = 81.
    SpriteS::SetClip(sprite, 0.25f, 0, 0, 0.5f);
    const PrefabC* shown = SpriteS::ConvertSpritesToPrefabComponent(tc, true)[0];
    EXPECT_NEAR(shown->p_mesh->LocalBounds().Size().x, 144 * 0.75f, 1e-3);
    EXPECT_NEAR(shown->p_mesh->LocalBounds().Size().y, 81, 1e-3);
    // The flip swaps the horizontal bounds, so the cut is counted from uv.y towards uv.x: clipping
    // goes by the sides as they are shown.
    EXPECT_NEAR(shown->p_mesh->m_uvs[0].x, Lerp(uv.y, uv.x, 0.25f), 1e-6);
    EXPECT_NEAR(shown->p_mesh->m_uvs[0].y, Lerp(uv.z, uv.w, 0.5f), 1e-6);
}

/// Frames of a sheet and a mesh on a camera that was added, seen in front of the UI.
TEST_F(Sprites, ShowOnAnAddedCamera) {
    AddSoldierSheet(0.6f);
    // Clearing only depth leaves the picture of the cameras before it in place, so this one draws
    // over the UI.
    Camera* camera = CameraS::AddCamera("added", true, Camera::Clear::DepthOnly);
    TransformC* tc = EntityManager::AddEntityWithTC();
    TransformS::SetRotation(tc, {0, 0, 10});
    Mesh* panel = Mesh::Quad(300, 180);
    panel->m_colors = {
        {0.3f, 0.15f, 0.1f, 1}, {0.9f, 0.7f, 0.4f, 1}, {0.9f, 0.7f, 0.4f, 1}, {0.3f, 0.15f, 0.1f, 1}};
    PrefabS::AddMeshComponent(tc, {0, 0, 10}, panel, NewMaterial(), camera);
    SpriteS::SetOffset(SpriteS::AddComponent(tc, "torso"), {-70, -40, 0}, 0);
    SpriteS::SetOffset(SpriteS::AddComponent(tc, "head"), {-70, 20, 0}, 0);
    SpriteC* turned = SpriteS::AddComponent(tc, "head");
    SpriteS::SetOffset(turned, {60, 30, 0}, 90);
    SpriteS::SetColor(turned, {0.9f, 0.4f, 0.4f, 1});
    SpriteC* unknown = SpriteS::AddComponent(tc, "no such picture");
    // An unknown name has no picture to take a size from, so one is given.
    SpriteS::SetDimensions(unknown, 60, 60);
    SpriteS::SetOffset(unknown, {60, -50, 0}, 0);
    // The sheet belongs to the UI camera; this overload puts the meshes on the added camera
    // instead.
    SpriteS::ConvertSpritesToPrefabComponent(tc, camera, true);
    // Compared with a stored picture, so a change to the places, colours or sizes above also needs
    // a new one.
    EXPECT_TRUE(PictureTest::LooksLike("converted_sprites"));
}

// --- Projectors, quads, fading

TEST_F(Projectors, FollowTheirTransformOnceItMoves) {
    TransformC* tc = EntityManager::AddEntityWithTC();
    // Named before the projector is added, because its object takes the name over.
    tc->transform->SetName("tower");
    Step(2);
    ProjectorC* shadow = ProjectorS::AddComponent(tc, NewMaterial(), 0, {0, 50, 0});
    const Handle<SceneObject> object = shadow->m_projector->Owner();
    EXPECT_EQ(object->Name(), "tower shadow");
    EXPECT_NEAR(object->Forward().y, -1, 1e-5);
    Step();
    // Nothing has moved since the projector was added, so its offset of 50 isn't applied yet. The
    // move to x 7 brings both together.
    EXPECT_EQ(object->Position(), Vector3(0));
    TransformS::SetPosition(tc, {7, 0, 0});
    Step();
    EXPECT_EQ(object->Position(), Vector3(7, 50, 0));
    ActivitySwitch how{.active = false, .visibility = true};
    EntityManager::SetActivityOfEntity(tc->p_entity, how);
    EXPECT_FALSE(object->IsActive());
    how.active = true;
    EntityManager::SetActivityOfEntity(tc->p_entity, how);
    EXPECT_TRUE(object->IsActive());
    ProjectorS::RemoveComponent(shadow);
    // The object goes at once, unlike that of a prefab, which lasts until the frame ends.
    EXPECT_FALSE(object);
}

TEST(QuadMeshes, AreHandedOutAgain) {
    using namespace Framework::Core::Systems;
    QuadMeshPool::Initialize();
    Mesh* quad = QuadMeshPool::GetQuadMesh({2, 1}, {{0.5f, 0.5f}, {0.5f, 0.5f}}, kWhite);
    // The quad lies around its middle, so a size of 2 x 1 begins at -1 and -0.5.
    EXPECT_EQ(quad->m_positions[0], Vector3(-1, -0.5f, 0));
    EXPECT_EQ(quad->m_uvs[2], Vector2(1, 1));
    QuadMeshPool::ReturnMesh(quad);
    // The returned mesh is handed out again with new corners and colours, so nobody may go on
    // using a mesh after returning it.
    EXPECT_EQ(QuadMeshPool::GetQuadMesh({4, 4}, {}, kRed), quad);
    EXPECT_EQ(quad->LocalBounds().Size().x, 4);
    EXPECT_EQ(quad->m_colors[3], kRed);
    QuadMeshPool::Shutdown();
}

// The tween fades sprites and materials towards 0. Halfway through it is told to leave sprites
// alone and to go on with materials under another shader.
TEST_F(AlphaTweens, FadeSpritesAndMaterials) {
    AddSoldierSheet();
    TransformC* tc = EntityManager::AddEntityWithTC();
    const SpriteC* sprite = SpriteS::AddComponent(tc, "head");
    Ref<Material> shared = NewMaterial();
    shared->SetMainColor(kRed);
    const PrefabC* quad = AddQuad(tc, {}, shared);
    TweenC* tween =
        TweenS::AddTransformTween(tc, TweenedProperty::Alpha, TweenStyle::Linear, Vector3(0), 1, 0, true);
    Step(31);
    // After 31 steps half of the fade is done.
    EXPECT_NEAR(sprite->color.a, 0.5f, 1e-3);
    Shader* shader = Shader::Find("Corbeline/Unlit/ColorUnlit");
    TweenS::SetTweenAlphaProperties(tween, false, true, false, shader);
    const Material* own = quad->p_object->Find<Renderer>()->SharedMaterial();
    EXPECT_EQ(own->GetShader(), shader);
    // The changed settings take effect without a Step: the prefab's own material has the new
    // shader and the alpha reached so far, and keeps its red. The shared one isn't touched.
    EXPECT_NEAR(own->MainColor().a, 0.5f, 1e-3);
    EXPECT_EQ(own->MainColor().r, 1);
    EXPECT_EQ(shared->MainColor(), kRed);
    // Enough steps to pass the end, where the alpha stops at 0. The sprite keeps the 0.5 it had
    // when it was left out.
    Step(40);
    EXPECT_EQ(own->MainColor().a, 0);
    EXPECT_NEAR(sprite->color.a, 0.5f, 1e-3);
}

}  // namespace
