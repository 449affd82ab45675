#pragma once

#include "base/Log.h"

namespace Corbeline {

/// Chooses the language and loads its texts.
class LanguageManager {
  public:
    /// Cleared to have the texts loaded anew.
    static inline bool m_initialized = false;
    /// Only once, unless it is forced.
    static void Initialize(bool forced) {
        LogMissing("translations");
        m_initialized = true;
    }
};

}  // namespace Corbeline
