#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Any.h"
#include "base/DateTime.h"
#include "base/Delegate.h"
#include "base/Document.h"

/// All that players read, in their language.
class I18n {
  public:
    /// The text of a key, or the key itself when there is none. "{0}" in the text stands for the first
    /// argument, "{1}" for the second ... A text with forms for zero, one and other takes the one that fits
    /// the first argument when that is a number, else the one for zero.
    ///
    ///     I18n::Translate("format_x_time_ago", {time})
    static std::string Translate(std::string_view key, const std::vector<Any>& arguments = {});

    /// A number as the player's language writes it, with a comma before its decimals in Russian.
    static std::string Number(const std::string& digits);

    /// "en-US"
    static const std::string& GetLocale() { return s_currentLocale; }
    /// The texts are a document of keys with texts, or with documents of the forms. Texts that are on the
    /// screen stay until their screen makes them anew.
    static void SetLocale(std::string locale, Document texts);

    /// Told of each key that was asked for and has no text. So are names, which pass through Translate(),
    /// too.
    static inline Delegate<void(const std::string& key)> s_onMissing;

  private:
    static inline std::string s_currentLocale = "en-US";
    static inline Document s_texts;
};

namespace Brindlemark {

/// Lengths of time in short.
class TimeToStringFormatting {
  public:
    /// In the player's language and the largest unit that fits: "3 days". Two weeks are the first to count in
    /// weeks.
    static std::string timespan_to_user_readable_string_min_hour_one_entry(TimeSpan timeSpan);

    /// Shorter: "1mo" for 30 days, "29d", "5h", and "" for none.
    static std::string seconds_to_user_readable_string_one_entry_min_hour(int seconds);
};

}  // namespace Brindlemark
