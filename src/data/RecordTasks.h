#pragma once

#include <functional>

#include "data/DataObject.h"

namespace Corbeline {

// For later screens: work with large records beside the game, ready for a TaskThreadContainer. What can't be
// read or written gives none, or no bytes. A record must be one that nobody else holds until the work is
// done.

struct SerializationBackgroundThreadTaskFunctions {
    template <class T>
    static std::function<Ref<T>()> DeserializeBsonByteArrayInBackgroundThread(Bytes bson) {
        return [bson = std::move(bson)] { return Ref<T>(DataObject::FromBytes<T>(bson)); };
    }
    static std::function<Bytes()> SerializeObjectIntoBsonInBackgroundThread(Ref<DataObject> record) {
        return [record = std::move(record)] { return record ? record->ToBSON() : Bytes(); };
    }
};

/// Files lie below the game's own folder.
struct StreamingAssetsBackgroundThreadTaskFunctions {
    template <class T>
    static std::function<Ref<T>()> ReadObjectFromStreamingAssets(std::string file) {
        return [file = std::move(file)] { return Ref<T>(DataObject::LoadFromDisk<T>(file, false)); };
    }
    /// Gives the record back once it is on the disk.
    template <class T>
    static std::function<Ref<T>()> WriteObjectAsBsonToStreamingAssets(Ref<T> record, std::string file) {
        return [record = std::move(record), file = std::move(file)] {
            return record && record->SaveToDisk(file, false) ? record : Ref<T>();
        };
    }
};

}  // namespace Corbeline
