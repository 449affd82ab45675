#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "engine/Camera.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "support/Assets.h"

/// The particles of all that stands in the scene fly alike in each run.
inline void SeedParticles() {
    int seed = 0;
    for (const Ref<Engine::SceneObject>& object : Engine::Scene::Roots())
        for (Engine::ParticleSystem* system : object->FindAll<Engine::ParticleSystem>())
            system->SetSeed(++seed);
}

/// Tests that look at what is drawn:
///
///     TEST_F(PictureTest, IconsAreRound) {
///         Open(160, 120);
///         SceneObject::Create()->Add<SpriteRenderer>()->m_sprite = Sprite::Load("UI/icon");
///         EXPECT_TRUE(LooksLike("icon"));
///     }
///
/// The expected picture is tests/pictures/NAME.png. `./check --save-pictures PATTERN` writes those anew that
/// differ: look at them before you commit them. When a test fails, what was drawn and where it differs are in
/// build/.../pictures/.
class PictureTest : public testing::Test {
  public:
    /// A screen of that size and a camera on it: one unit is one pixel, the origin is in the middle.
    Engine::Camera* Open(int width, int height, Color background = {0.2f, 0.3f, 0.4f, 1}) {
        EXPECT_TRUE(Engine::Graphics::OpenOffScreen(width, height));
        Engine::Camera* camera = Engine::SceneObject::Create("Main Camera")->Add<Engine::Camera>();
        camera->Owner()->SetPosition({0, 0, -500});
        camera->m_size = static_cast<float>(height) / 2;
        camera->m_background = background;
        return camera;
    }

    void TearDown() override {
        Engine::Graphics::SetTarget(nullptr);
        Engine::Scene::Reset();
        FreeUnusedAssets();
    }

    static Engine::Texture* Screen() {
        using namespace Engine::Graphics;
        return ReadPixels({0, 0, static_cast<float>(Width()), static_cast<float>(Height())});
    }

    /// Draws a frame and compares the screen with the saved picture. Processors round a little differently,
    /// so slight differences count nowhere and larger ones only where there are several.
    static testing::AssertionResult LooksLike(const std::string& name) {
        Engine::Graphics::DrawFrame();
        return Compare(*Screen(), name);
    }

    static testing::AssertionResult Compare(const Engine::Texture& shown, const std::string& name) {
        const std::string saved = "tests/pictures/" + name + ".png";
        const Engine::Texture* expected =
            Engine::Texture::FromPicture(Engine::Files::Read(saved).value_or(Bytes()), saved);
        const bool isWanted = std::getenv("VARNHOLD_SAVE_PICTURES") != nullptr;
        const std::filesystem::path folder =
            std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "pictures";
        std::filesystem::create_directories(folder);
        if (!expected || expected->Width() != shown.Width() || expected->Height() != shown.Height()) {
            if (isWanted) return Save(saved, shown);
            Write(folder / (name + ".png"), shown);
            return testing::AssertionFailure() << saved << " is missing or of another size; see " << folder;
        }

        Engine::Texture* difference = New<Engine::Texture>(shown.Width(), shown.Height());
        const int count = Differences(shown, *expected, difference);
        if (count * 1000 <= shown.Width() * shown.Height()) return testing::AssertionSuccess();
        if (isWanted) return Save(saved, shown);
        Write(folder / (name + ".png"), shown);
        Write(folder / (name + "-difference.png"), *difference);
        return testing::AssertionFailure()
               << count << " pixels differ from " << saved << "; see " << folder / (name + "-difference.png");
    }

    /// How many pixels differ by more than `tolerance` of 255 in a channel; marks them in white.
    static int Differences(const Engine::Texture& a, const Engine::Texture& b,
                           Engine::Texture* marks = nullptr, int tolerance = 12) {
        const std::vector<Engine::Color32> left = a.Pixels(0, 0, a.Width(), a.Height());
        const std::vector<Engine::Color32> right = b.Pixels(0, 0, a.Width(), a.Height());
        std::vector<Engine::Color32> marked(left.size(), {0, 0, 0, 255});
        int count = 0;
        for (size_t i = 0; i < left.size(); ++i) {
            const int largest =
                std::max({std::abs(left[i].r - right[i].r), std::abs(left[i].g - right[i].g),
                          std::abs(left[i].b - right[i].b), std::abs(left[i].a - right[i].a)});
            if (largest <= tolerance) continue;
            marked[i] = {255, 255, 255, 255};
            ++count;
        }
        if (marks) marks->SetPixels(0, 0, a.Width(), a.Height(), marked);
        return count;
    }

  private:
    static testing::AssertionResult Save(const std::filesystem::path& path, const Engine::Texture& picture) {
        Write(path, picture);
        return testing::AssertionSuccess();
    }
    static void Write(const std::filesystem::path& path, const Engine::Texture& picture) {
        Engine::Files::Write(path, picture.ToPng());
    }
};

/// Keeps the mesh that a renderer shows.
struct ShownMesh : Engine::DrawList {
    explicit ShownMesh(Engine::Renderer& renderer)
        : camera(Engine::SceneObject::Create("Camera")->Add<Engine::Camera>()) {
        renderer.Draw(*this);
    }
    void Add(const Engine::Mesh& shown, const Engine::Material&, const Matrix4&, const Engine::Properties*,
             Engine::Texture*) override {
        mesh = shown;
    }
    const Engine::Camera& For() const override { return *camera; }
    Engine::Camera* camera;
    Engine::Mesh mesh;
};
