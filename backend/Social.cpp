/*
 * Plays the social network out of the sample game's list of people. LogIn gives out a token and
 * stores it in the realm with the person and the permissions; ShowPerson and ShowFriends find
 * their way back from the token through LoginOf, and LogOut removes it. The world also remembers
 * which person was last seen on the device.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "base/Crypto.h"
#include "data/Player.h"

// The social network, as far as the game sees it. One of its people sits at the device.

namespace Backend {

namespace {

// Null for an unknown id. The person belongs to the game.
const SocialPerson* FindPerson(const SampleGame& game, std::string_view id) {
    const auto person = std::ranges::find(game.socialPeople, id, &SocialPerson::id);
    return person == game.socialPeople.end() ? nullptr : person->Get();
}

const DataObject* LogIn(Call& call) {
    // Who logs in is settled by the game's setting, not by the request.
    const SocialPerson* person = FindPerson(call.game, call.game.personAtDevice);
    Demand(person != nullptr, "LOGIN_REFUSED");
    const std::string token = NewGuid();
    SocialLogin& login = call.realm.Add<SocialLogin>(token);
    login.person = call.world.socialPerson = person->id;
    const Document question = call.JsonBody();
    for (const Document& permission : question["permissions"].AsArray())
        login.permissions.push_back(permission.AsText());
    return AnswerJson({{"token", token}});
}

const SocialLogin& LoginOf(const Call& call, const std::string& token) {
    const SocialLogin* login = call.realm.Find<SocialLogin>(token);
    // Also refuses a token whose person is no longer in the game, so callers can use FindPerson()
    // for this login without checking for null.
    Demand(login && FindPerson(call.game, login->person), "TOKEN_ERROR");
    return *login;
}

const DataObject* LogOut(Call& call) {
    call.realm.Remove<SocialLogin>(call.JsonBody()["token"].AsText());
    call.world.socialPerson.clear();
    return AnswerJson(Document::Fields());
}

const DataObject* ShowPerson(Call& call) {
    const SocialLogin& login = LoginOf(call, call.Text("token"));
    // Whoever plays on the device now has shown who they are there.
    call.world.socialPerson = login.person;
    const SocialPerson& person = *FindPerson(call.game, login.person);
    Document permissions = Document::Array();
    for (const std::string& permission : login.permissions)
        permissions.Add({{"permission", permission}, {"status", "granted"}});
    return AnswerJson({{"id", person.id},
                       {"first_name", person.first_name},
                       {"last_name", person.last_name},
                       {"permissions", {{"data", permissions}}}});
}

const DataObject* ShowFriends(Call& call) {
    const SocialLogin& login = LoginOf(call, call.Text("token"));
    Document friends = Document::Array();
    for (const std::string& id : FindPerson(call.game, login.person)->friends) {
        const SocialPerson* person = FindPerson(call.game, id);
        // A friend's id for which the game has no person is passed over, and the rest of the list
        // still goes out.
        if (!person) continue;
        Document entry{{"id", id}, {"name", person->first_name + " " + person->last_name}};
        // For others the field is left out rather than sent as false.
        if (person->installed) entry.Set("installed", true);
        friends.Add(entry);
    }
    return AnswerJson({{"data", friends}});
}

constexpr Route kRoutes[] = {
    {"/social/login", &LogIn},
    {"/social/logout", &LogOut},
    {"/social/graph/me", &ShowPerson},
    {"/social/graph/me/friends", &ShowFriends},
};

}  // namespace

const std::span<const Route> kSocialRoutes = kRoutes;

}  // namespace Backend
