/*
 * Builds hierarchies of scene objects from JSON templates. Instantiate first makes the objects
 * with their components and sets each component's fields aside, then lets the components read
 * them, and last brings the root to life under its parent. TemplateFields wraps one node of the
 * document and turns its values into C++ types. While a template has no finished instance yet, the
 * fields also note which names were asked for, so that wrong forms and unknown names can be
 * logged; later instances skip that.
 */
#include "engine/Template.h"

#include <algorithm>
#include <limits>

#include "base/Guard.h"
#include "base/Log.h"
#include "engine/Components.h"

namespace Engine {

namespace {

/// The engine's table and those that other layers added.
std::vector<std::span<const Maker<Component>>>& ComponentTables() {
    // Made at the first call, so tables can be added without regard to the order in which files
    // start up.
    static std::vector<std::span<const Maker<Component>>> tables{EngineComponents()};
    return tables;
}

Component* MakeComponent(std::string_view name) {
    for (const std::span<const Maker<Component>> table : ComponentTables()) {
        if (Component* component = MakeByName(table, name)) return component;
    }
    return nullptr;
}

bool TakeNumber(const Document& node, float& value) {
    // NaN stands for "no number", and the caller's value stays untouched then.
    const double number = node.AsDouble(std::numeric_limits<double>::quiet_NaN());
    if (std::isnan(number)) return false;
    value = static_cast<float>(number);
    return true;
}

/// Takes a list of at least `minimum` numbers and at most as many as there are values.
bool TakeNumbers(const Document& node, float* values, size_t count, size_t minimum) {
    const Document::Array& items = node.AsArray();
    if (items.size() < minimum || items.size() > count) return false;
    // Callers pass a count of at most four. The numbers are gathered here first, so that a list
    // such as [1, "x", 3] changes nothing instead of half the value.
    float taken[4];
    for (size_t i = 0; i < items.size(); ++i) {
        if (!TakeNumber(items[i], taken[i])) return false;
    }
    // A shorter list leaves the rest as it was: a color of three numbers keeps its alpha.
    std::copy_n(taken, items.size(), values);
    return true;
}

std::string PathOf(const SceneObject* object) {
    return (object->Parent() ? PathOf(object->Parent()) + "/" : "") + object->Name();
}

}  // namespace

void AddComponentClasses(std::span<const Maker<Component>> classes) {
    // Only the span is kept, so the array behind it must outlive every use of templates. Tables
    // are asked in the order they were added, the engine's first, so an earlier class wins over a
    // later one of the same name.
    ComponentTables().push_back(classes);
}

// --- Fields

struct TemplateFields::Context {
    const std::string& file;
    // Null until AddObject has made the first object. The fields hold a pointer to this context,
    // not a copy, so they find the root once it is set.
    SceneObject* root;
    bool isChecking;
};

TemplateFields::TemplateFields(const Document& node, const Context& context, std::string place)
    : m_node(&node), m_context(&context), m_place(std::move(place)) {}

TemplateFields::TemplateFields(TemplateFields&& other) noexcept
    : m_node(std::exchange(other.m_node, nullptr)),
      m_context(other.m_context),
      m_place(std::move(other.m_place)),
      m_asked(std::move(other.m_asked)) {}

TemplateFields::~TemplateFields() {
    // The node is null after a move, and for a component whose class wasn't found.
    if (!m_node || !m_context->isChecking) return;
    for (const auto& [name, value] : m_node->AsFields()) {
        if (std::find(m_asked.begin(), m_asked.end(), name) == m_asked.end())
            Report("there is no field \"" + name + "\"");
    }
}

void TemplateFields::Report(std::string_view what) const {
    if (m_context->isChecking) LogError(m_context->file + ": " + m_place + ": " + std::string(what));
}

void TemplateFields::ReportForm(std::string_view name) const {
    Report("field \"" + std::string(name) + "\" doesn't have the right form");
}

const Document* TemplateFields::Find(std::string_view name) const {
    // Only views are kept, so a name must outlive these fields, as a literal does.
    if (m_context->isChecking) m_asked.push_back(name);
    return m_node->AsFields().Find(name);
}

bool TemplateFields::Has(std::string_view name) const {
    // This doesn't count as asking: a field that is only tested here is still logged as unknown.
    return m_node->AsFields().Contains(name);
}

TemplateFields TemplateFields::Group(std::string_view name) const {
    // A missing group reads from this empty document, so it needs no case of its own. It is static
    // because the returned fields point at it.
    static const Document none;
    const Document* group = Find(name);
    if (group && group->Kind() != ValueKind::Document) ReportForm(name);
    return {group ? *group : none, *m_context, m_place + "/" + std::string(name)};
}

std::vector<TemplateFields> TemplateFields::Groups(std::string_view name) const {
    std::vector<TemplateFields> groups;
    const Document* list = Find(name);
    if (!list) return groups;
    if (list->Kind() != ValueKind::Array) ReportForm(name);
    for (const Document& group : list->AsArray())
        groups.push_back({group, *m_context, m_place + "/" + std::string(name)});
    return groups;
}

int TemplateFields::ReadName(std::string_view name, std::span<const std::string_view> names) const {
    const Document* node = Find(name);
    // A missing field and an unknown name both give -1, which leaves the enumeration as it was,
    // but only the unknown name is logged.
    if (!node) return -1;
    const auto found = std::find(names.begin(), names.end(), std::string_view(node->AsText()));
    if (found != names.end()) return static_cast<int>(found - names.begin());
    ReportForm(name);
    return -1;
}

SceneObject* TemplateFields::ObjectAt(const Document& node) const {
    if (node.Kind() != ValueKind::Text) return nullptr;
    return node.AsText().empty() ? m_context->root : m_context->root->FindChild(node.AsText());
}

bool TemplateFields::Take(const Document& node, bool& value) {
    value = node.AsBool(value);
    return node.Kind() == ValueKind::Bool;
}

bool TemplateFields::Take(const Document& node, int& value) {
    // What is no integer becomes the largest int64_t, which fails the next test just as numbers
    // too big for an int do: 3000000000 turns into -1294967296 by the cast and is refused.
    const int64_t number = node.AsInt64(std::numeric_limits<int64_t>::max());
    if (number != static_cast<int>(number)) return false;
    value = static_cast<int>(number);
    return true;
}

bool TemplateFields::Take(const Document& node, float& value) {
    return TakeNumber(node, value);
}

bool TemplateFields::Take(const Document& node, std::string& value) {
    if (node.Kind() != ValueKind::Text) return false;
    value = node.AsText();
    return true;
}

bool TemplateFields::Take(const Document& node, Vector2& value) {
    return TakeNumbers(node, &value.x, 2, 2);
}
bool TemplateFields::Take(const Document& node, Vector3& value) {
    return TakeNumbers(node, &value.x, 3, 3);
}
bool TemplateFields::Take(const Document& node, Vector4& value) {
    return TakeNumbers(node, &value.x, 4, 4);
}
bool TemplateFields::Take(const Document& node, Rect& value) {
    return TakeNumbers(node, &value.x, 4, 4);
}

bool TemplateFields::Take(const Document& node, Color& value) {
    if (node.Kind() != ValueKind::Text) return TakeNumbers(node, &value.r, 4, 3);
    const std::optional<Color> color = ParseColor(node.AsText());
    value = color.value_or(value);
    return color.has_value();
}

// --- Templates

/// One instance while it is put together. Components read their fields when all objects are there, since
/// fields may name any of them.
struct ObjectTemplate::Build {
    const std::string& name;
    TemplateFields::Context context;
    // The fields point into the template's document and at the context above, so neither may move
    // or go before them.
    std::vector<std::pair<Component*, TemplateFields>> components;

    SceneObject* AddObject(TemplateFields fields, SceneObject* parent) {
        SceneObject* object = SceneObject::MakeLifeless(parent);
        if (!parent) {
            context.root = object;
            // The template's own name serves until its "name" field, if there is one, replaces it.
            object->m_name = name;
        }
        fields.Read("name", object->m_name);
        // Only now, since the path contains the name just read.
        if (context.isChecking) fields.m_place = PathOf(object);
        fields.Read("active", object->m_active);
        fields.Read("static", object->m_static);
        int layer = 0;
        fields.Read("layer", layer);
        // A layer outside the range is logged and still used, moved to the nearest end: 64 becomes
        // 63.
        if (layer < 0 || layer > 63) fields.ReportForm("layer");
        object->m_layer = std::clamp(layer, 0, 63);
        fields.Read("position", object->m_localPosition);
        fields.Read("scale", object->m_localScale);
        Vector3 angles{0};
        fields.Read("rotation", angles);
        object->m_localRotation = FromEuler(angles);
        for (TemplateFields& component : fields.Groups("components"))
            AddComponent(std::move(component), object);
        for (TemplateFields& child : fields.Groups("children"))
            AddObject(std::move(child), object);
        return object;
    }

    void AddComponent(TemplateFields fields, SceneObject* object) {
        if (context.isChecking) fields.m_place = PathOf(object);
        std::string name;
        fields.Read("class", name);
        Component* component = MakeComponent(name);
        if (!component) {
            fields.Report("there is no component class \"" + name + "\"");
            // Without its node the destructor stays silent; else each field of the unknown class
            // would be logged as well.
            fields.m_node = nullptr;
            return;
        }
        if (context.isChecking) fields.m_place += ", " + name;
        fields.Read("enabled", component->m_enabled);
        component->m_owner = object;
        object->m_components.emplace_back(component);
        // So far only "class" and "enabled" were asked for. The component asks for the others in
        // Instantiate, and what is left then is logged.
        components.emplace_back(component, std::move(fields));
    }
};

ObjectTemplate* ObjectTemplate::Read(const AssetSource& source) {
    const std::string_view text = source.Text();
    size_t faultAt = 0;
    std::optional<Document> root = ReadJson(text, true, &faultAt);
    if (!root || root->Kind() != ValueKind::Document) {
        const auto linesBefore = std::ranges::count(text.substr(0, faultAt), '\n');
        throw std::runtime_error("line " + std::to_string(linesBefore + 1) + ": this is no JSON document");
    }
    ObjectTemplate* read = New<ObjectTemplate>();
    read->m_root = std::move(*root);
    read->m_file = source.path + source.ending;
    return read;
}

SceneObject* ObjectTemplate::Instantiate(SceneObject* parent, Vector3 offset) const {
    Build build{Name(), {m_file, nullptr, !m_checked}, {}};
    // The root is built without the parent, which it gets from ComeToLife, when its components
    // have read their fields.
    SceneObject* object = build.AddObject({m_root, build.context, ""}, nullptr);
    // All objects exist now, so a handle may name one that stands later in the file than its
    // component.
    for (const auto& [component, fields] : build.components)
        Guarded(m_file.c_str(), [&] { component->ReadFields(fields); });
    // Destroying the fields logs the names that no component asked for, before the object comes to
    // life.
    build.components.clear();
    m_checked = true;
    // Added to what the template says: position (1, 0, 0) with offset (0, 2, 0) starts at (1, 2,
    // 0).
    object->m_localPosition += offset;
    object->ComeToLife(parent);
    return object;
}

}  // namespace Engine
