#include "engine/Animator.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/Log.h"
#include "engine/Resources.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/WordLines.h"

namespace Engine {

// --- Clips

namespace {

constexpr std::string_view kProperties[] = {
    "localPosition.x", "localPosition.y", "localPosition.z", "localRotation.x", "localRotation.y",
    "localRotation.z", "localRotation.w", "localScale.x",    "localScale.y",    "localScale.z"};

}  // namespace

void Clip::SetCurve(std::string_view property, Curve curve) {
    const size_t index = std::find(std::begin(kProperties), std::end(kProperties), property) - kProperties;
    if (index == std::size(kProperties)) {
        LogWarning("no clip moves \"" + std::string(property) + "\"");
        return;
    }
    std::erase_if(m_tracks, [&](const Track& track) { return track.property == index; });
    m_tracks.push_back({index, std::move(curve)});
}

float Clip::Length() const {
    float length = 0;
    for (const Track& track : m_tracks) {
        if (!track.curve.Keys().empty()) length = std::max(length, track.curve.Keys().back().time);
    }
    return length;
}

void Clip::Apply(SceneObject& object, float time) const {
    const Vector3 position = object.LocalPosition(), scale = object.LocalScale();
    const Quaternion rotation = object.LocalRotation();
    float values[] = {position.x, position.y, position.z, rotation.x, rotation.y,
                      rotation.z, rotation.w, scale.x,    scale.y,    scale.z};
    for (const Track& track : m_tracks)
        values[track.property] = track.curve.Evaluate(time);
    object.SetLocalPosition({values[0], values[1], values[2]});
    const Quaternion turned(values[6], values[3], values[4], values[5]);
    if (glm::dot(turned, turned) > 1e-8f) object.SetLocalRotation(glm::normalize(turned));
    object.SetLocalScale({values[7], values[8], values[9]});
}

// --- States

namespace {

int32_t HashOf(const std::string& text) {
    uint32_t hash = 2166136261u;
    for (const char c : text)
        hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return static_cast<int32_t>(hash);
}

template <class Item>
size_t IndexOf(const WordLines& line, const std::vector<Item>& items, std::string_view name) {
    for (size_t i = 0; i < items.size(); ++i) {
        if (items[i].name == name) return i;
    }
    line.Fail("\"" + std::string(name) + "\" isn't there");
}

void ReadParameter(const WordLines& line, AnimatorStates& states) {
    static constexpr std::string_view kKinds[] = {"float", "int", "bool", "trigger"};
    const std::string_view kind = line.Word(2, "kind");
    const size_t index = std::find(std::begin(kKinds), std::end(kKinds), kind) - kKinds;
    if (index == std::size(kKinds)) line.Fail("unknown kind \"" + std::string(kind) + "\"");
    states.m_parameters.push_back({std::string(line.Word(1, "name")),
                                   static_cast<AnimatorStates::Parameter::Kind>(index),
                                   line.Number(3, "first value", 0)});
}

void ReadState(const WordLines& line, AnimatorStates::Layer& layer) {
    AnimatorStates::State state;
    state.name = line.Word(1, "name");
    state.hash = HashOf(layer.name + "." + state.name);
    for (size_t i = 2; i < line.Count(); ++i) {
        const std::string_view word = line.Word(i, "word");
        if (word == "loops") {
            state.loops = true;
        } else if (word == "animation") {
            state.animation = line.Word(++i, "animation");
        } else {
            line.Fail("unknown word \"" + std::string(word) + "\"");
        }
    }
    layer.states.push_back(std::move(state));
}

void ReadCurve(const WordLines& line, AnimatorStates::State& state) {
    std::vector<Curve::Key> keys;
    for (size_t i = 2; i < line.Count(); ++i) {
        const std::string_view word = line.Word(i, "key");
        const size_t colon = std::min(word.find(':'), word.size() - 1);
        keys.push_back(
            {line.ToNumber(word.substr(0, colon), "time"), line.ToNumber(word.substr(colon + 1), "value")});
    }
    if (keys.empty()) line.Fail("no keys");
    if (!state.clip) state.clip = New<Clip>();
    state.clip->SetCurve(line.Word(1, "property"), Curve(std::move(keys)));
}

/// go FROM TO [at end] [when NAME [above|below NUMBER] | when not NAME] ...
void ReadWay(const WordLines& line, const AnimatorStates& states, AnimatorStates::Layer& layer) {
    using Condition = AnimatorStates::Condition;
    AnimatorStates::Way way{IndexOf(line, layer.states, line.Word(2, "state")), false, {}};
    for (size_t i = 3; i < line.Count(); ++i) {
        const std::string_view word = line.Word(i, "word");
        if (word == "at" && line.Word(++i, "end") == "end") {
            way.atEnd = true;
        } else if (word == "when") {
            Condition condition{0, Condition::Kind::IsSet};
            if (line.Word(++i, "parameter") == "not") {
                condition.kind = Condition::Kind::IsNotSet;
                ++i;
            }
            condition.parameter = IndexOf(line, states.m_parameters, line.Word(i, "parameter"));
            const std::string_view next = i + 1 < line.Count() ? line.Word(i + 1, "") : "";
            if (next == "above" || next == "below") {
                condition.kind = next == "above" ? Condition::Kind::IsAbove : Condition::Kind::IsBelow;
                condition.limit = line.Number(i + 2, "limit");
                i += 2;
            }
            way.conditions.push_back(condition);
        } else {
            line.Fail("unknown word \"" + std::string(word) + "\"");
        }
    }
    layer.states[IndexOf(line, layer.states, line.Word(1, "state"))].ways.push_back(std::move(way));
}

void ReadStates(std::string_view text, AnimatorStates& states) {
    WordLines line(text);
    while (line.Next()) {
        const std::string_view kind = line.Word(0, "word");
        if (kind == "parameter") {
            ReadParameter(line, states);
        } else if (kind == "layer") {
            states.m_layers.push_back({std::string(line.Word(1, "name")), {}});
        } else if (states.m_layers.empty()) {
            line.Fail("this belongs into a layer");
        } else if (kind == "state") {
            ReadState(line, states.m_layers.back());
        } else if (states.m_layers.back().states.empty()) {
            line.Fail("the layer has no states yet");
        } else if (kind == "curve") {
            ReadCurve(line, states.m_layers.back().states.back());
        } else if (kind == "go") {
            ReadWay(line, states, states.m_layers.back());
        } else {
            line.Fail("unknown word \"" + std::string(kind) + "\"");
        }
    }
    for (const AnimatorStates::Layer& layer : states.m_layers) {
        if (layer.states.empty()) throw std::runtime_error("layer " + layer.name + " has no states");
    }
}

}  // namespace

AnimatorStates* AnimatorStates::FromText(std::string_view text, std::string name) {
    return Resources::Read<AnimatorStates>({std::move(name), {}, Bytes(text.begin(), text.end())});
}

AnimatorStates* AnimatorStates::Read(const AssetSource& source) {
    AnimatorStates* states = New<AnimatorStates>();
    ReadStates(source.Text(), *states);
    return states;
}

void AnimatorStates::Clear() {
    m_parameters.clear();
    m_layers.clear();
}

// --- Animators

void Animator::SetStates(AnimatorStates* states) {
    m_states = states;
    Rebind();
}

void Animator::Rebind() {
    m_values.clear();
    m_layers.clear();
    if (!Alive(m_states)) return;
    for (const AnimatorStates::Parameter& parameter : m_states->m_parameters)
        m_values.push_back(parameter.start);
    m_layers.resize(m_states->m_layers.size());
    for (size_t layer = 0; layer < m_layers.size(); ++layer)
        Enter(layer, 0);
}

void Animator::OnEnabled() {
    if (!IsInitialized()) Rebind();
}

std::span<const AnimatorStates::Parameter> Animator::Parameters() const {
    if (!Alive(m_states)) return {};
    return m_states->m_parameters;
}

float Animator::Float(std::string_view parameter) const {
    const auto parameters = Parameters();
    for (size_t i = 0; i < std::min(parameters.size(), m_values.size()); ++i) {
        if (parameters[i].name == parameter) return m_values[i];
    }
    return 0;
}

void Animator::SetFloat(std::string_view parameter, float value) {
    const auto parameters = Parameters();
    for (size_t i = 0; i < std::min(parameters.size(), m_values.size()); ++i) {
        if (parameters[i].name == parameter) m_values[i] = value;
    }
}

int32_t Animator::StateHash(int layer) const {
    if (!Alive(m_states)) return 0;
    const size_t index = static_cast<size_t>(layer);
    return m_states->m_layers.at(index).states[m_layers.at(index).state].hash;
}

void Animator::Play(int32_t stateHash, int layer) {
    if (!Alive(m_states) || static_cast<size_t>(layer) >= m_layers.size()) return;
    const std::vector<AnimatorStates::State>& states = m_states->m_layers[static_cast<size_t>(layer)].states;
    for (size_t i = 0; i < states.size(); ++i) {
        if (states[i].hash == stateHash) return Enter(static_cast<size_t>(layer), i);
    }
}

void Animator::Enter(size_t layer, size_t state) {
    m_layers[layer] = {state, 0};
    const AnimatorStates::State& entered = m_states->m_layers[layer].states[state];
    if (SkeletonAnimation* skeleton = Owner()->FindInHierarchy<SkeletonAnimation>())
        skeleton->Play(static_cast<int>(layer), entered.animation, entered.loops);
}

void Animator::OnUpdate() {
    if (!Alive(m_states)) return;
    for (size_t layer = 0; layer < m_layers.size(); ++layer)
        Step(layer, Time::Delta() * m_speed);
}

void Animator::Step(size_t layer, float seconds) {
    Layer& now = m_layers[layer];
    const AnimatorStates::State& state = m_states->m_layers[layer].states[now.state];
    now.time += seconds;

    float length = 0;
    if (state.clip) {
        length = state.clip->Length();
        const bool repeats = state.loops && length > 0;
        state.clip->Apply(*Owner(), static_cast<float>(repeats ? std::fmod(now.time, length) : now.time));
    }
    SkeletonAnimation* skeleton =
        state.animation.empty() ? nullptr : Owner()->FindInHierarchy<SkeletonAnimation>();
    if (skeleton) {
        const int number = static_cast<int>(layer);
        SkeletonTrack* track = skeleton->Current(number);
        // The skeleton may have been initialised anew meanwhile.
        if (!track) track = skeleton->Play(number, state.animation, state.loops);
        if (track) {
            track->m_timeScale = m_speed;
            length = std::max(length, track->Length());
        }
    }

    for (const AnimatorStates::Way& way : state.ways) {
        if ((way.atEnd && now.time < length) || !Holds(way)) continue;
        for (const AnimatorStates::Condition& condition : way.conditions) {
            const bool trigger =
                m_states->m_parameters[condition.parameter].kind == AnimatorStates::Parameter::Kind::Trigger;
            if (trigger) m_values[condition.parameter] = 0;
        }
        Enter(layer, way.to);
        return;
    }
}

bool Animator::Holds(const AnimatorStates::Way& way) const {
    return std::all_of(way.conditions.begin(), way.conditions.end(), [&](const auto& condition) {
        using Kind = AnimatorStates::Condition::Kind;
        const float value = m_values[condition.parameter];
        switch (condition.kind) {
            case Kind::IsSet:
                return value != 0;
            case Kind::IsNotSet:
                return value == 0;
            case Kind::IsAbove:
                return value > condition.limit;
            case Kind::IsBelow:
                return value < condition.limit;
        }
        return false;
    });
}

void Animator::ReadFields(const TemplateFields& fields) {
    fields.Read("states", m_states);
    fields.Read("speed", m_speed);
}

}  // namespace Engine
