#pragma once

#include <cstdint>
#include <deque>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

#include "base/Bytes.h"

// The binary format of stored levels, MS-NRBF: objects with named members that refer to each other. This part
// knows the format and no levels.

enum class RecordType : uint8_t {
    Header = 0,
    ClassAgain = 1,  ///< of a class that another object described
    SystemClass = 2,
    Class = 3,
    SystemClassWithTypes = 4,
    ClassWithTypes = 5,
    Text = 6,
    List = 7,
    Primitive = 8,
    Reference = 9,
    None = 10,
    End = 11,
    Library = 12,
    FewNones = 13,
    ManyNones = 14,
    ListOfPrimitives = 15,
    ListOfObjects = 16,
    ListOfTexts = 17,
};

enum class MemberType : uint8_t {
    Primitive = 0,
    Text = 1,
    Object = 2,
    SystemClass = 3,
    Class = 4,
    ListOfObjects = 5,
    ListOfTexts = 6,
    ListOfPrimitives = 7,
};

enum class PrimitiveType : uint8_t {
    Bool = 1,
    Byte = 2,
    Character = 3,
    Decimal = 5,
    Double = 6,
    Int16 = 7,
    Int32 = 8,
    Int64 = 9,
    SByte = 10,
    Float = 11,
    TimeSpan = 12,
    DateTime = 13,
    UInt16 = 14,
    UInt32 = 15,
    UInt64 = 16,
    None = 17,
    Text = 18,
};

/// Says why bytes are no stored level. It never leaves the level's readers.
struct UnreadableLevel : std::runtime_error {
    using runtime_error::runtime_error;
};

struct StoredObject;

/// An object that may come later in the bytes.
struct StoredReference {
    int32_t id;
};

/// None stands also for values that no level uses, such as dates.
using StoredValue = std::variant<std::monostate, bool, int64_t, double, const StoredObject*, StoredReference>;

struct StoredClass {
    std::string name;
    std::vector<std::string> keys;
    /// By key; without them the values say themselves what they are.
    std::vector<MemberType> types;
    std::vector<PrimitiveType> primitives;
};

struct StoredObject {
    enum class Kind { Members, List, Text, Bytes } kind;
    const StoredClass* type = nullptr;  ///< for members
    std::vector<StoredValue> values;    ///< of the members or the list
    std::string text;
    Bytes bytes;
};

/// Everything in the bytes of one stored level. It takes no more memory than a few times what it was given,
/// and its objects are nested in each other no deeper than a stack bears.
class ObjectGraph {
  public:
    /// Throws UnreadableLevel.
    explicit ObjectGraph(ByteView bytes);

    /// None when the level is none.
    const StoredObject* Root() const;
    /// The object that the value is or refers to; none for others. Throws for one that doesn't exist.
    const StoredObject* ObjectOf(const StoredValue& value) const;

  private:
    friend class ObjectGraphParser;
    std::deque<StoredClass> m_classes;
    std::deque<StoredObject> m_objects;
    std::unordered_map<int32_t, const StoredObject*> m_objectsById;
    int32_t m_rootId = 0;
};
