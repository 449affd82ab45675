#include <cstdio>

#include "engine/Application.h"
#include "engine/Template.h"
#include "engine/Time.h"

namespace {

/// Moves its object to the right and back after a width at which its picture repeats.
class Drift final : public Engine::Component {
  public:
    COMPONENT(Drift)

  private:
    void OnUpdate() override {
        Vector3 place = Owner()->LocalPosition();
        place.x += m_speed * Engine::Time::Delta();
        if (place.x > m_width) place.x -= m_width;
        Owner()->SetLocalPosition(place);
    }
    void ReadFields(const Engine::TemplateFields& fields) override {
        fields.Read("speed", m_speed);
        fields.Read("width", m_width);
    }

    float m_speed = 0;
    float m_width = 0;
};

constexpr Maker<Engine::Component> kComponents[] = {Engine::ComponentMaker<Drift>()};

/// Shows the title's picture.
class Title final : public Engine::Application {
    void OnStart() override {
        Engine::AddComponentClasses(kComponents);
        if (auto* title = Engine::Resources::Load<Engine::ObjectTemplate>("title/title"))
            title->Instantiate();
    }
};

}  // namespace

int main(int count, char** arguments) {
    Engine::LaunchOptions options;
    const std::string error = options.Parse(count, arguments);
    if (!error.empty()) {
        std::fprintf(stderr, "varnhold: %s\n", error.c_str());
        return 2;
    }
    Title title;
    return Engine::Run(title, options);
}
