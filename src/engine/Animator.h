#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Asset.h"
#include "engine/Curve.h"
#include "engine/SceneObject.h"

namespace Engine {

struct AssetSource;
class SkeletonAnimation;

/// Curves that move an object: "localPosition.x", "localRotation.x" to ".w", "localScale.y" ...
class Clip final : public Object {
  public:
    TYPE_NAME(Clip)
    /// Replaces the property's curve; an unknown property is ignored with a log line.
    void SetCurve(std::string_view property, Curve curve);
    /// The time of the last key.
    float Length() const;
    /// Properties without a curve stay as they are.
    void Apply(SceneObject& object, float time) const;

  private:
    struct Track {
        size_t property;
        Curve curve;
    };
    std::vector<Track> m_tracks;
};

/// States of an object, what moves it in each, and what leads from one to another. assets/README.md describes
/// the file.
class AnimatorStates final : public Asset {
  public:
    TYPE_NAME(AnimatorStates)
    static constexpr std::string_view kEndings[] = {".animator"};
    static AnimatorStates* Read(const AssetSource& source);
    /// None, with a log line, when the text is damaged.
    static AnimatorStates* FromText(std::string_view text, std::string name);

    struct Parameter {
        enum class Kind { Float, Int, Bool, Trigger };
        std::string name;
        Kind kind;
        float start = 0;
    };
    /// All conditions of a way must hold.
    struct Condition {
        enum class Kind { IsSet, IsNotSet, IsAbove, IsBelow };
        size_t parameter;
        Kind kind;
        float limit = 0;
    };
    struct Way {
        size_t to;
        bool atEnd;  ///< only when the state has come to its end
        std::vector<Condition> conditions;
    };
    struct State {
        std::string name;
        int32_t hash;  ///< of "Layer.State"
        bool loops = false;
        std::string animation;  ///< of the object's skeleton
        Ref<Clip> clip;
        std::vector<Way> ways;
    };
    struct Layer {
        std::string name;
        std::vector<State> states;  ///< it begins in the first
    };
    std::vector<Parameter> m_parameters;
    std::vector<Layer> m_layers;

  protected:
    void Clear() override;
};

/// Brings its object through states. Layers play on the skeleton's track of the same number.
class Animator final : public Component {
  public:
    COMPONENT(Animator)
    void SetStates(AnimatorStates* states);
    /// It has states and has begun.
    bool IsInitialized() const { return !m_layers.empty(); }
    /// Begins anew, with the parameters' first values.
    void Rebind();
    float m_speed = 1;

    /// In the order of the file. Names that are not among them read as 0 and are ignored when set.
    std::span<const AnimatorStates::Parameter> Parameters() const;
    float Float(std::string_view parameter) const;
    int Int(std::string_view parameter) const { return static_cast<int>(Float(parameter)); }
    bool Bool(std::string_view parameter) const { return Float(parameter) != 0; }
    void SetFloat(std::string_view parameter, float value);
    void SetInt(std::string_view parameter, int value) { SetFloat(parameter, static_cast<float>(value)); }
    /// Stays set until a state was left because of it.
    void SetTrigger(std::string_view parameter) { SetFloat(parameter, 1); }

    int LayerCount() const { return static_cast<int>(m_layers.size()); }
    /// Names the state that the layer is in, for Play.
    int32_t StateHash(int layer) const;
    /// Goes to the start of a state at once; an unknown one is ignored.
    void Play(int32_t stateHash, int layer);

  private:
    struct Layer {
        size_t state = 0;
        double time = 0;
    };

    void OnEnabled() override;
    void OnUpdate() override;
    void ReadFields(const TemplateFields& fields) override;
    void Enter(size_t layer, size_t state);
    void Step(size_t layer, float seconds);
    bool Holds(const AnimatorStates::Way& way) const;

    Ref<AnimatorStates> m_states;
    std::vector<float> m_values;  // of the parameters
    std::vector<Layer> m_layers;
};

}  // namespace Engine
