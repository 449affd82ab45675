#include "engine/Scene.h"

#include "benchmarks/Ratio.h"
#include "engine/Time.h"

using namespace Engine;

namespace {

constexpr int kObjects = 2000;

class Spinner : public Component {
  public:
    COMPONENT(Spinner)

  private:
    void OnUpdate() override { m_angle += Time::Delta(); }
    float m_angle = 0;
};

struct PlainSpinner {
    virtual ~PlainSpinner() = default;
    virtual void Update() { m_angle += Time::Delta(); }
    float m_angle = 0;
};

/// As large as a scene object, with a part of its own.
struct PlainObject {
    std::byte content[sizeof(SceneObject)];
    std::unique_ptr<PlainSpinner> spinner = std::make_unique<PlainSpinner>();
};

/// Effects and panels come and go: objects with one component, made and destroyed in a frame, against the
/// same memory taken and given back.
const bool g_made = CompareTimes("scene_objects_made", [] {
    Scene::Reset();
    return Contest{
        .measured =
            [] {
                for (int i = 0; i < kObjects; ++i) {
                    SceneObject* object = SceneObject::Create();
                    object->Add<Spinner>();
                    object->Destroy();
                }
                Scene::DestroyMarked();
                EndFrame();
            },
        .baseline =
            [] {
                std::vector<std::unique_ptr<PlainObject>> objects(kObjects);
                for (std::unique_ptr<PlainObject>& object : objects)
                    object = std::make_unique<PlainObject>();
            },
    };
});

/// Ten frames of components that do next to nothing, against virtual calls in a loop.
const bool g_stepped = CompareTimes("scene_objects_stepped", [] {
    Scene::Reset();
    auto plain = std::make_shared<std::vector<std::unique_ptr<PlainSpinner>>>(kObjects);
    for (std::unique_ptr<PlainSpinner>& spinner : *plain) {
        SceneObject::Create()->Add<Spinner>();
        spinner = std::make_unique<PlainSpinner>();
    }
    return Contest{
        .measured =
            [] {
                for (int frame = 0; frame < 10; ++frame)
                    Scene::Update();
            },
        .baseline =
            [plain] {
                for (int frame = 0; frame < 10; ++frame) {
                    for (const std::unique_ptr<PlainSpinner>& spinner : *plain)
                        spinner->Update();
                }
            },
    };
});

}  // namespace
