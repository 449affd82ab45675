/*
 * Reads and writes an object's fields by name through a table of getters and setters, and passes
 * changes on to bound components. Both forms of SetValue end in Write, which finds the field,
 * stores the value and then notifies. The table is only viewed, so it must outlive the model.
 */
#include "ui/core/UIModel.h"

#include "ui/core/UIComponent.h"

UIModel::UIModel(Object* object, std::span<const Field> fields, ValueChangeDelegate valueChangeDelegate)
    : m_object(object), m_fields(fields), m_valueChangeDelegate(std::move(valueChangeDelegate)) {}

const UIModel::Field* UIModel::GetFieldInfo(std::string_view fieldName) const {
    for (const Field& field : m_fields) {
        if (field.name == fieldName) return &field;
    }
    return nullptr;
}

Any UIModel::GetValue(std::string_view fieldName) const {
    const Field* field = GetFieldInfo(fieldName);
    return field ? field->get(Target()) : Any();
}

Any UIModel::GetValue(UIComponent* uiComponent, bool registerAsBound) {
    if (!GetFieldInfo(uiComponent->m_fieldName)) return {};
    if (registerAsBound && std::find(m_boundComponents.begin(), m_boundComponents.end(), uiComponent) ==
                               m_boundComponents.end()) {
        m_boundComponents.emplace_back(uiComponent);
    }
    return GetValue(uiComponent->m_fieldName);
}

void UIModel::SetValue(const Any& newValue, UIComponent* uiComponent) {
    // Called for its binding; the value read is dropped.
    GetValue(uiComponent);
    Write(newValue, uiComponent->m_fieldName, uiComponent);
}

void UIModel::Write(const Any& newValue, std::string_view fieldName, const UIComponent* writer) {
    const Field* field = GetFieldInfo(fieldName);
    if (!field) return;
    // Copies, as a handler may change what the arguments refer to. The old value has to be read
    // before the set.
    const std::string name(fieldName);
    const Any value = newValue, oldValue = field->get(Target());
    field->set(Target(), value);
    std::erase_if(m_boundComponents, [](const Ref<UIComponent>& bound) { return bound->IsRetired(); });
    // Goes by index, since a handler may bind more components and so make the vector move its
    // items.
    for (size_t i = 0; i < m_boundComponents.size(); ++i) {
        const Ref<UIComponent> bound = m_boundComponents[i];
        if (bound->m_fieldName != name) continue;
        if (bound != writer) bound->OnValueChange(value, oldValue);
        if (m_valueChangeDelegate) m_valueChangeDelegate(name, value, oldValue);
    }
}

void UIModel::RemoveBinding(UIComponent* uiComponent) {
    std::erase(m_boundComponents, uiComponent);
}
