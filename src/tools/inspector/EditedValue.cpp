/*
 * Makes pairs of read and write functions for a model's field and for parts of it, which can be
 * nested. A read fetches the whole value and picks the part; a write copies the whole, changes the
 * part and passes it to the outer write, until the model's SetValue gets it. Model and field are
 * copied along, so each part still names the field it belongs to.
 */
#include "tools/inspector/EditedValue.h"

#include "base/Numbers.h"
#include "base/Text.h"

namespace {

/// Calls with what is in the box, if it is one of these.
template <class... Kinds, class Call>
void VisitBox(const Any& any, Call call) {
    ((any.As<Boxed<Kinds>>() ? call(any.As<Boxed<Kinds>>()->value) : void()), ...);
}

// Any can't hold a list of texts, so that one goes into a box; numbers go in as they are.
template <class Part>
Any AnyOf(const Part& part) {
    if constexpr (std::is_same_v<Part, TextList>) {
        return Box(part);
    } else {
        return Any(part);
    }
}

/// The part as the value holds it; throws when it is of another type.
template <class Part>
Part PartOf(const Any& value) {
    if constexpr (std::is_same_v<Part, TextList>) {
        return Unbox<TextList>(value);
    } else {
        // The type must match exactly: an int isn't taken for a float.
        if (!value.Is<Part>()) throw std::invalid_argument("value of another type than the element's");
        return value.Get<Part>();
    }
}

std::string Joined(const TextList& texts) {
    std::string all;
    for (size_t i = 0; i < texts.size(); ++i)
        all += (i > 0 ? ", " : "") + texts[i];
    return all;
}

}  // namespace

EditedValue FieldOf(UIModel* model, const std::string& field) {
    // The functions may outlive the caller, so they hold the model by reference count.
    const Ref<UIModel> held = model;
    return {held, field, [held, field] { return held->GetValue(field); },
            [held, field](const Any& value) { held->SetValue(value, field); }};
}

EditedValue ElementOf(EditedValue list, int index) {
    // A negative index becomes a huge one here and so reads as none, like any index past the end.
    const size_t place = static_cast<size_t>(index);
    EditedValue element = list;
    element.read = [list, place] {
        Any found;
        VisitBox<FlagList, TextList>(list.read(), [&](const auto& elements) {
            if (place < elements.size())
                found = typename std::decay_t<decltype(elements)>::value_type(elements[place]);
        });
        return found;
    };
    element.write = [list, place](const Any& value) {
        // Takes the list by value because the boxed one is const. When PartOf throws, the outer
        // write hasn't happened and the list is unchanged.
        VisitBox<FlagList, TextList>(list.read(), [&](auto elements) {
            if (place >= elements.size()) return;
            elements[place] = PartOf<typename decltype(elements)::value_type>(value);
            list.write(Box(std::move(elements)));
        });
    };
    return element;
}

EditedValue EntryOf(EditedValue table, const std::string& key) {
    EditedValue entry = table;
    entry.read = [table, key] {
        Any found;
        VisitBox<NumberTable, TextListTable>(table.read(), [&](const auto& entries) {
            if (const auto* value = entries.Find(key)) found = AnyOf(*value);
        });
        return found;
    };
    entry.write = [table, key](const Any& value) {
        VisitBox<NumberTable, TextListTable>(table.read(), [&](auto entries) {
            auto* present = entries.Find(key);
            // A write doesn't bring back a key that was removed.
            if (!present) return;
            *present = PartOf<std::decay_t<decltype(*present)>>(value);
            table.write(Box(std::move(entries)));
        });
    };
    return entry;
}

EditedValue LengthOf(EditedValue table, const std::string& key) {
    EditedValue length = table;
    length.read = [list = EntryOf(table, key)] {
        Any found;
        VisitBox<TextList>(list.read(),
                           [&](const TextList& texts) { found = static_cast<int>(texts.size()); });
        return found;
    };
    length.write = [table](const Any& value) {
        VisitBox<TextListTable>(table.read(), [&](TextListTable entries) {
            // Resizes every list, not just the one that is read: going from 3 to 2 drops each
            // third text, and going back to 3 leaves it empty. The number must not be negative.
            for (auto& [name, texts] : entries)
                texts.resize(static_cast<size_t>(value.Get<int>()));
            table.write(Box(std::move(entries)));
        });
    };
    return length;
}

std::string TextOf(const Any& value) {
    if (value.Is<std::string>()) return value.Get<std::string>();
    if (value.Is<bool>()) return value.Get<bool>() ? "True" : "False";
    if (value.Is<int>()) return IntText(value.Get<int>());
    if (value.Is<float>()) return FloatText(value.Get<float>());
    TextList texts;
    VisitBox<FlagList>(value, [&](const FlagList& flags) {
        for (const bool flag : flags)
            texts.push_back(flag ? "True" : "False");
    });
    VisitBox<TextList>(value, [&](const TextList& list) { texts = list; });
    // Tables show their keys alone. A value of a kind not named here leaves the list empty and so
    // gives no text.
    VisitBox<NumberTable, TextListTable>(value, [&](const auto& table) {
        for (const auto& [key, entry] : table)
            texts.push_back(key);
    });
    return Joined(texts);
}
