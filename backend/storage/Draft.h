#pragma once

#include <memory>
#include <string>

#include "backend/storage/Database.h"

namespace Backend {

/// A database that is written beside its place and takes it as a whole, or is deleted: one that failed would
/// keep the last room on a full disk.
class Draft {
  public:
    explicit Draft(std::string file);
    ~Draft();
    Draft(const Draft&) = delete;

    Database& operator*() const { return *m_database; }
    /// Ends the writing. Throws when what is on the disk isn't what was written.
    void TakePlace();
    /// What is left of one when the server was killed.
    static void DeleteUnfinished(const std::string& file);

  private:
    const std::string m_file, m_draft;
    std::unique_ptr<Database> m_database;
};

}  // namespace Backend
