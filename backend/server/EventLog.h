#pragma once

#include <string>

#include "base/Bytes.h"

namespace Backend {

/// What players do, for those who run the game: a line of JSON in "events.jsonl" for each event. A full file
/// becomes "events.old.jsonl".
class EventLog {
  public:
    explicit EventLog(const std::string& folder);
    /// Refuses what is no event.
    void Add(ByteView event) const;

  private:
    const std::string m_file, m_oldFile;
};

}  // namespace Backend
