#pragma once

#include <string>

/// What players read, in their language.
class I18n {
  public:
    /// The key itself when there is no translation of it.
    static std::string Translate(const std::string& key) { return key; }
};
