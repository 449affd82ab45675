#pragma once

#include <sqlite3.h>

#include <filesystem>
#include <map>
#include <string>

/// A disk for all databases that are opened while it lives. It has room for so many bytes beyond what the
/// files of a folder have at that time, all of them together.
class FullDisk {
  public:
    FullDisk(const std::string& folder, int64_t room) {
        s_folder = folder;
        Leave(room);
        s_usual = sqlite3_vfs_find(nullptr);
        s_disk = *s_usual;
        s_disk.zName = "full disk";
        s_disk.xOpen = &Open;
        sqlite3_vfs_register(&s_disk, true);
    }
    ~FullDisk() {
        sqlite3_vfs_register(s_usual, true);
        sqlite3_vfs_unregister(&s_disk);
        s_limit = INT64_MAX;  // for databases that stay open
    }
    FullDisk(const FullDisk&) = delete;
    static void Leave(int64_t room) { s_limit = Used() + room; }

  private:
    static int64_t Used() {
        int64_t size = 0;
        std::error_code gone;
        for (std::filesystem::recursive_directory_iterator entry(s_folder, gone), end; !gone && entry != end;
             entry.increment(gone)) {
            std::error_code isFolder;
            const uintmax_t own = entry->file_size(isFolder);
            if (!isFolder) size += static_cast<int64_t>(own);
        }
        return size;
    }

    static int Open(sqlite3_vfs* disk, sqlite3_filename name, sqlite3_file* file, int flags, int* result) {
        const int error = s_usual->xOpen(disk, name, file, flags, result);
        if (error != SQLITE_OK || !file->pMethods) return error;
        // Databases and their journals have different ones.
        const auto [known, isNew] = s_methods.try_emplace(file->pMethods);
        if (isNew) {
            known->second = {*file->pMethods, file->pMethods};
            known->second.own.xWrite = &Write;
        }
        file->pMethods = &known->second.own;
        return SQLITE_OK;
    }

    static int Write(sqlite3_file* file, const void* bytes, int count, sqlite3_int64 place) {
        sqlite3_int64 size = 0;
        file->pMethods->xFileSize(file, &size);
        const int64_t growth = place + count - size;
        if (growth > 0 && s_limit != INT64_MAX && Used() + growth > s_limit) return SQLITE_FULL;
        return reinterpret_cast<const Methods*>(file->pMethods)->usual->xWrite(file, bytes, count, place);
    }

    struct Methods {
        sqlite3_io_methods own;
        const sqlite3_io_methods* usual;
    };
    static inline std::map<const sqlite3_io_methods*, Methods> s_methods;
    static inline sqlite3_vfs* s_usual = nullptr;
    static inline sqlite3_vfs s_disk;
    static inline std::string s_folder;
    static inline int64_t s_limit = INT64_MAX;
};
