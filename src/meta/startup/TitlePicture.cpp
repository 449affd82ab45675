#include "meta/startup/TitlePicture.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/CameraS.h"
#include "framework/Easing.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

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

/// Pops up once, and breathes from then on.
class Entrance final : public Engine::Component {
  public:
    COMPONENT(Entrance)

  private:
    void OnUpdate() override {
        constexpr float kPop = 0.7f, kBreath = 4;        // seconds
        constexpr float kSmall = 0.6f, kDepth = 0.015f;  // shares of its size
        m_seconds += Engine::Time::Delta();
        if (m_seconds > kPop + kBreath) m_seconds -= kBreath;  // it may wait for a connection for days
        const float popped =
            Easing::tween(TweenStyle::BackOut, std::min(m_seconds, kPop), kPop, kSmall, 1 - kSmall);
        const float breath = std::max(m_seconds - kPop, 0.0f) / kBreath;
        const float size = popped + kDepth * std::sin(2 * std::numbers::pi_v<float> * breath);
        Owner()->SetLocalScale({size, size, 1});
    }

    float m_seconds = 0;
};

void AddTitlePicture(Entity* entity) {
    constexpr float kHeight = 9;  // of the drawing
    constexpr float kBehindAllElse = 400;
    const auto* picture = Engine::Resources::Load<Engine::ObjectTemplate>("title/title");
    if (!picture) return;
    TransformC* place = TransformS::AddComponent(entity, {0, 0, kBehindAllElse});
    PrefabC* shown = PrefabS::AddComponent(place, Vector3(0), picture);
    TransformS::SetScale(place, static_cast<float>(CameraS::m_screenHeight) / kHeight);
    PrefabS::SetCamera(shown, CameraS::m_uiCamera);
}

std::span<const Maker<Engine::Component>> TitleComponents() {
    static constexpr Maker<Engine::Component> kClasses[] = {Engine::ComponentMaker<Drift>(),
                                                            Engine::ComponentMaker<Entrance>()};
    return kClasses;
}

}  // namespace Brindlemark
