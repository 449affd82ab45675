#pragma once

#include "data/ClanChat.h"
#include "data/ClanRules.h"

class HttpC;

namespace Brindlemark {

class ClanChat;
class Lobby;

/// What the player gives to members of the clan. One request is under way at a time; what is given meanwhile
/// follows together. All numbers count in what the server hasn't answered yet.
class ClanDonations final : public Object {
  public:
    TYPE_NAME(ClanDonations)
    using Request = Data::FragmentRequest;
    // Events. The first one comes with a Gift, the second with the key of the text that says why.
    static constexpr const char *EVENT_SOURCE = "ClanDonations", *GIVEN = "given", *REFUSED = "refused";
    struct Gift final : Object {
        Ref<Request> request;  ///< none when it is gone
        int gold = 0;
    };

    void Construct(ClanChat* chat, Lobby* lobby);
    void Destroy() { Retire(); }

    /// How much more they can give for it, and why not more.
    Data::DonationRoom RoomFor(const Request& request) const;
    /// What it still takes.
    int LeftOf(const Request& request) const;
    int OwnFragments(std::string_view unitGroup) const;
    /// One fragment. Answers whether they can.
    bool Give(const Request& request);

  private:
    struct Donation {
        std::string request, unitGroup;
        int amount = 0;
        bool isSent = false;
    };
    template <class Counts>
    int Waiting(Counts counts) const;
    void SendNext();
    void Taken(HttpC* answer);
    void Refused(const Any& code);

    Link<ClanChat> m_chat{Self()};
    Link<Lobby> m_lobby{Self()};
    std::vector<Donation> m_donations;
};

}  // namespace Brindlemark
