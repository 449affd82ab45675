#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "ui/core/UIModel.h"

/// A value that Any can't hold, such as a list or a table.
template <class T>
class Boxed final : public Object {
  public:
    TYPE_NAME(Boxed)
    explicit Boxed(T boxed) : value(std::move(boxed)) {}
    const T value;
};

using FlagList = std::vector<bool>;
using TextList = std::vector<std::string>;
using NumberTable = OrderedMap<std::string, float>;
using TextListTable = OrderedMap<std::string, TextList>;

template <class T>
Any Box(T value) {
    return New<Boxed<T>>(std::move(value));
}
/// What is in the box; throws when it is something else.
template <class T>
const T& Unbox(const Any& any) {
    const Boxed<T>* box = any.As<Boxed<T>>();
    if (!box) throw std::invalid_argument("value of another type than expected");
    return box->value;
}

/// A row of a model's table for a field that is a list or a table: see UIModel::FieldOf.
template <auto Member>
constexpr UIModel::Field BoxedFieldOf(std::string_view name) {
    using C = decltype(detail::ClassOf(Member));
    using V = decltype(detail::ValueOf(Member));
    return {name, [](const Object* object) { return Box<V>(static_cast<const C*>(object)->*Member); },
            [](Object* object, const Any& value) { static_cast<C*>(object)->*Member = Unbox<V>(value); }};
}

/// What a row of the inspector shows and changes: a model's field, or a part of it. Parts that are gone read
/// as none and take no value.
struct EditedValue {
    Ref<UIModel> model;
    /// All rows over the field or its parts hear of its changes.
    std::string field;
    std::function<Any()> read;
    std::function<void(const Any&)> write;
};

EditedValue FieldOf(UIModel* model, const std::string& field);
/// Of a list of flags or texts.
EditedValue ElementOf(EditedValue list, int index);
/// Of a table of numbers or lists of texts.
EditedValue EntryOf(EditedValue table, const std::string& key);
/// Of all lists of a table; reads as that of the one under the key. Longer ones get empty texts.
EditedValue LengthOf(EditedValue table, const std::string& key);

/// Lists are joined by ", ", and so are the keys of tables. What is empty or none has no text.
std::string TextOf(const Any& value);
