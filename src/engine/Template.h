#pragma once

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Document.h"
#include "base/Factory.h"
#include "engine/Asset.h"
#include "engine/Resources.h"
#include "engine/SceneObject.h"

namespace Engine {

/// What an object template says about one component, by field name. A component reads it so:
///
///     void Lamp::ReadFields(const TemplateFields& fields) {
///         fields.Read("color", m_color);
///         fields.Read("blend", m_blend, {"normal", "add"});
///     }
class TemplateFields {
  public:
    /// Takes the field's value over. What the template leaves out keeps its value; so does what it gives in
    /// another form, which is logged with its place. In the file
    /// - bool, int, float and std::string stand as they are,
    /// - Vector2, Vector3, Vector4 and Rect are lists of numbers,
    /// - Color is "#RRGGBB", "#RRGGBBAA" or a list of three or four numbers from 0 to 1,
    /// - Ref<T> of an asset that Resources loads is its path,
    /// - Handle<SceneObject> and Handle<T> of a component are the object's path from the template's root (""
    /// is
    ///   the root), which may lie anywhere in the template,
    /// - std::vector of any of these is a list,
    /// - other types have a function `bool ReadValue(const Document&, T&)` beside them.
    template <class T>
    void Read(std::string_view name, T& value) const {
        const Document* node = Find(name);
        if (node && !Take(*node, value)) ReportForm(name);
    }

    /// The same for an enumeration whose values, counted from 0, have these names.
    template <class E>
    void Read(std::string_view name, E& value, std::initializer_list<std::string_view> names) const {
        const int found = ReadName(name, names);
        if (found >= 0) value = static_cast<E>(found);
    }

    /// A value that isn't a field itself, for ReadValue functions.
    template <class T>
    static bool ReadPart(const Document& node, T& value) {
        return Take(node, value);
    }

    bool Has(std::string_view name) const;
    /// The fields of a group within this one; none are set when the template leaves it out.
    TemplateFields Group(std::string_view name) const;
    /// The groups of a list.
    std::vector<TemplateFields> Groups(std::string_view name) const;

    /// Logs the fields that nobody asked for.
    ~TemplateFields();
    TemplateFields(TemplateFields&& other) noexcept;
    TemplateFields& operator=(const TemplateFields&) = delete;

  private:
    friend class ObjectTemplate;
    struct Context;
    TemplateFields(const Document& node, const Context& context, std::string place);

    const Document* Find(std::string_view name) const;
    int ReadName(std::string_view name, std::span<const std::string_view> names) const;
    void Report(std::string_view what) const;
    void ReportForm(std::string_view name) const;
    SceneObject* ObjectAt(const Document& node) const;

    static bool Take(const Document& node, bool& value);
    static bool Take(const Document& node, int& value);
    static bool Take(const Document& node, float& value);
    static bool Take(const Document& node, std::string& value);
    static bool Take(const Document& node, Vector2& value);
    static bool Take(const Document& node, Vector3& value);
    static bool Take(const Document& node, Vector4& value);
    static bool Take(const Document& node, Rect& value);
    static bool Take(const Document& node, Color& value);

    template <std::derived_from<Asset> T>
    bool Take(const Document& node, Ref<T>& asset) const {
        std::string path;
        if (!Take(node, path)) return false;
        asset = Resources::Load<T>(path);
        return true;
    }
    bool Take(const Document& node, Handle<SceneObject>& object) const {
        object = ObjectAt(node);
        return object.Get() != nullptr;
    }
    template <std::derived_from<Component> T>
    bool Take(const Document& node, Handle<T>& component) const {
        const SceneObject* object = ObjectAt(node);
        component = object ? object->Find<T>() : nullptr;
        return component.Get() != nullptr;
    }
    template <class T>
        requires requires(const Document& node, T& value) { ReadValue(node, value); }
    static bool Take(const Document& node, T& value) {
        return ReadValue(node, value);
    }
    template <class T>
    bool Take(const Document& node, std::vector<T>& values) const {
        if (node.Kind() != ValueKind::Array) return false;
        std::vector<T> taken(node.AsArray().size());
        for (size_t i = 0; i < taken.size(); ++i) {
            if (!Take(node.AsArray()[i], taken[i])) return false;
        }
        values = std::move(taken);
        return true;
    }

    const Document* m_node;
    const Context* m_context;
    std::string m_place;  // within the template, for the log; kept only while it is checked
    mutable std::vector<std::string_view> m_asked;
};

/// A hierarchy of objects with their components as data. assets/README.md shows the file's form.
class ObjectTemplate final : public Asset {
  public:
    TYPE_NAME(ObjectTemplate)
    static constexpr std::string_view kEndings[] = {".template"};
    static ObjectTemplate* Read(const AssetSource& source);

    /// A new object under the parent, at the template's own place moved by the offset.
    SceneObject* Instantiate(SceneObject* parent = nullptr, Vector3 offset = {0, 0, 0}) const;

  private:
    struct Build;

    Document m_root;
    std::string m_file;
    // What is wrong in the file is logged when the first instance is made.
    mutable bool m_checked = false;
};

/// The classes of components that templates may name. The engine's own stand in Components.cpp; the game adds
/// those of its layers when it starts, each with a call of its own:
///
///     constexpr Maker<Component> kComponents[] = {ComponentMaker<LineTrail>(), ComponentMaker<Flicker>()};
///     AddComponentClasses(kComponents);
void AddComponentClasses(std::span<const Maker<Component>> classes);

template <std::derived_from<Component> T>
constexpr Maker<Component> ComponentMaker() {
    return {T::kTypeName, []() -> Component* { return Component::Make<T>(); }};
}

}  // namespace Engine
