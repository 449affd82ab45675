#pragma once

#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Any.h"
#include "base/Delegate.h"

class UIComponent;

/// Binds the fields of an object to the components that show them: whoever changes a field through the model
/// has the others told. A component names its field in m_fieldName.
class UIModel : public Object {
  public:
    TYPE_NAME(UIModel)

    /// A row of the table of fields that a class offers:
    ///
    ///     constexpr UIModel::Field kFields[] = {UIModel::FieldOf<&Wall::m_height>("m_height"), ...};
    struct Field {
        std::string_view name;
        Any (*get)(const Object* object);
        void (*set)(Object* object, const Any& value);
    };
    template <auto Member>
    static constexpr Field FieldOf(std::string_view name);

    using ValueChangeDelegate =
        Delegate<void(const std::string& fieldName, const Any& newValue, const Any& oldValue)>;

    /// The delegate hears of a change once for each bound component.
    UIModel(Object* object, std::span<const Field> fields, ValueChangeDelegate valueChangeDelegate = {});

    // A field that the object lacks reads as none and takes no value.

    /// Also binds the component, unless told not to.
    Any GetValue(UIComponent* uiComponent, bool registerAsBound = true);
    Any GetValue(std::string_view fieldName) const;
    /// Binds the component and tells the others. A value of another type than the field's is an error.
    void SetValue(const Any& newValue, UIComponent* uiComponent);
    /// Tells all.
    void SetValue(const Any& newValue, std::string_view fieldName) { Write(newValue, fieldName, nullptr); }
    void RemoveBinding(UIComponent* uiComponent);
    const Field* GetFieldInfo(std::string_view fieldName) const;

  protected:
    /// For an object that is a model of itself.
    UIModel(std::span<const Field> fields, ValueChangeDelegate valueChangeDelegate)
        : UIModel(nullptr, fields, std::move(valueChangeDelegate)) {}

  private:
    void Write(const Any& newValue, std::string_view fieldName, const UIComponent* writer);
    Object* Target() const { return m_object ? m_object.Get() : const_cast<UIModel*>(this); }

    Ref<Object> m_object;
    std::span<const Field> m_fields;
    std::vector<Ref<UIComponent>> m_boundComponents;
    ValueChangeDelegate m_valueChangeDelegate;
};

namespace detail {
template <class C, class V>
C ClassOf(V C::*);
template <class C, class V>
V ValueOf(V C::*);
}  // namespace detail

template <auto Member>
constexpr UIModel::Field UIModel::FieldOf(std::string_view name) {
    using C = decltype(detail::ClassOf(Member));
    using V = decltype(detail::ValueOf(Member));
    return {name, [](const Object* object) { return Any(static_cast<const C*>(object)->*Member); },
            [](Object* object, const Any& value) {
                if (!value.Is<V>()) throw std::invalid_argument("value of another type than the field's");
                static_cast<C*>(object)->*Member = value.Get<V>();
            }};
}
