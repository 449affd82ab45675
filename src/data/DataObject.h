#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Bson.h"
#include "base/Object.h"
#include "base/OrderedMap.h"
#include "base/Text.h"
#include "data/Nullable.h"

namespace Corbeline {

class MemberTable;

/// Stands first in the body of a record's class. Its source file lists the members with RECORD_MEMBERS.
#define RECORD(Name) \
    TYPE_NAME(Name)  \
    RECORD_OPERATIONS(override)

/// The same for a record that is a plain value: it is copied, can't be absent and derives from nothing.
#define VALUE_RECORD RECORD_OPERATIONS()

#define RECORD_OPERATIONS(override)                                                        \
    [[maybe_unused]] static Corbeline::DataObject* MakeRecord(const BsonReader& document); \
    const Corbeline::MemberTable& Members() const override;                                \
    void ListMembers(Corbeline::MemberTable& table) const;

/// The base of all records that travel to the server and back or lie on the disk. Members are keys:
/// docs/DATA.md tells how a record is declared.
class DataObject : public Object {
  public:
    virtual const MemberTable& Members() const = 0;
    void ListMembers(MemberTable&) const {}

    /// Without what is absent or marked NotWritten. Throws when the record is nested too deeply.
    Bytes ToBSON() const;
    /// Indented and complete, for people and for tables that are kept as text.
    std::string ToJSON() const;

    // A new record, or none for whatever can't be read as one. Dates come in local time.
    template <class T>
    static T* FromBytes(ByteView bson) {
        return static_cast<T*>(ReadNew(bson, T::MakeRecord));
    }
    template <class T>
    static T* FromJSON(std::string_view json) {
        return FromBytes<T>(JsonToBson(json));
    }

    /// An independent copy of what is written; all else has its first value.
    template <class T>
    T* DeepCopy() const {
        return FromBytes<T>(ToBSON());
    }

    // Files lie below the game's own folder and may name folders in it ("Settings/settings"), which are made
    // when missing. Encrypted ones can be read on this installation only, and not once a byte has changed.

    /// Replaces the file as a whole; false, with a line in the log, when that failed.
    bool SaveToDisk(const std::string& file, bool encrypted) const {
        return SaveToDisk(ToBSON(), file, encrypted);
    }
    static bool SaveToDisk(ByteView bson, const std::string& file, bool encrypted);

    /// As they lie on the disk; absent when there is no such file.
    static std::optional<Bytes> LoadBytesFromDisk(const std::string& file);
    /// None when there is no such file or it can't be read as such a record.
    template <class T>
    static T* LoadFromDisk(const std::string& file, bool encrypted) {
        return FromBytes<T>(LoadDocument(file, encrypted));
    }

    /// Sets the members that the document has, and adds to lists and maps. False for a damaged one and for a
    /// value that a member can't take; the record is then of no use.
    bool Read(const BsonReader& document);

  private:
    static DataObject* ReadNew(ByteView bson, DataObject* (*make)(const BsonReader& document));
    static Bytes JsonToBson(std::string_view json);
    static Bytes LoadDocument(const std::string& file, bool encrypted);
};

/// The full path of a file below the game's own folder; makes the folders that it names.
std::string DataFilePath(const std::string& file);

/// Versions are whole numbers between dots; missing parts and those that are no numbers count as 0. Any
/// version is newer than none.
bool IsNewerVersion(std::string_view newVersion, std::string_view currentVersion);

/// A record with a version of its own.
class VersionedDataObject : public DataObject {
  public:
    NullableText version = "0";

    /// Whether the given version is newer than the record's.
    bool IsNewerVersion(std::string_view other) const { return Corbeline::IsNewerVersion(other, version); }

    void ListMembers(MemberTable& table) const;
};

}  // namespace Corbeline
