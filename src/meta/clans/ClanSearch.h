#pragma once

#include "common/BmState.h"

class UIComponent;

namespace Brindlemark {

/// What players type into a search: a name, or a sign and the tag behind it.
struct SearchText {
    /// How a search reads it.
    struct Rules {
        char sign;
        int shortestName;
        // The keys of what players read.
        const char *badTag, *tooShort, *nothing;
    };
    static const Rules kClans, kPlayers;

    /// Without a name there has to be something else to search by.
    static SearchText Read(std::string_view typed, const Rules& rules, bool hasFilters);

    std::string name, tag;
    std::string whyNot;  ///< as players read it; "" for a text that will do
};

/// The tab in which players look for clans, and for other players.
class ClanSearchParentState final : public BmState {
  public:
    TYPE_NAME(ClanSearchParentState)
    void Construct(const IBmState& shared, UIComponent* content);
    void Enter() override;
    /// With an empty form.
    void ShowForm(bool forPlayers);

  private:
    Link<UIComponent> m_content{Self()};
};

}  // namespace Brindlemark
