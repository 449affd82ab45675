#include <algorithm>

#include "backend/endpoints/Routes.h"
#include "base/Crypto.h"
#include "data/Player.h"

// The social network, as far as the game sees it. One of its people sits at the device, so only the game that
// has started the server meets them: whoever comes over the network sits elsewhere.

using Brindlemark::Data::BackupProfileData;
using Corbeline::SocialConnectData;

namespace Backend {

namespace {

const SocialPerson* FindPerson(const SampleGame& game, std::string_view id) {
    const auto person = std::ranges::find(game.socialPeople, id, &SocialPerson::id);
    return person == game.socialPeople.end() ? nullptr : person->Get();
}

const DataObject* LogIn(Call& call) {
    const SocialPerson* person = FindPerson(call.game, call.game.personAtDevice);
    Demand(person && call.isOwnGames, "LOGIN_REFUSED");
    // The device keeps one token. Those before it were lost.
    for (const auto& [old, login] : call.realm.List<SocialLogin>())
        call.realm.Remove<SocialLogin>(old);
    const std::string token = NewGuid();
    SocialLogin& login = call.realm.Add<SocialLogin>(token);
    login.person = call.account.socialPerson = person->id;
    const Document question = call.JsonBody();
    for (const Document& permission : question["permissions"].AsArray())
        login.permissions.push_back(permission.AsText());
    return AnswerJson({{"token", token}});
}

const SocialLogin& LoginOf(const Call& call, const std::string& token) {
    const SocialLogin* login = call.realm.Find<SocialLogin>(token);
    Demand(call.isOwnGames && login && FindPerson(call.game, login->person), "TOKEN_ERROR");
    return *login;
}

const DataObject* LogOut(Call& call) {
    call.realm.Remove<SocialLogin>(call.JsonBody()["token"].AsText());
    call.account.socialPerson.clear();
    return AnswerJson(Document::Fields());
}

const DataObject* ShowPerson(Call& call) {
    const SocialLogin& login = LoginOf(call, call.Text("token"));
    // Whoever plays on the device now has shown who they are there.
    call.account.socialPerson = login.person;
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
        if (!person) continue;
        Document entry{{"id", id}, {"name", person->first_name + " " + person->last_name}};
        if (person->installed) entry.Set("installed", true);
        friends.Add(entry);
    }
    return AnswerJson({{"data", friends}});
}

// --- Whose account of the game a person has

void Unlink(Call& call) {
    std::string& person = call.Player().socialIds->facebookId;
    if (!person.empty()) call.realm.Remove<SocialLink>(person);
    person.clear();
}

void Link(Call& call, const std::string& person) {
    if (call.Player().socialIds->facebookId == person) return;
    Unlink(call);
    call.realm.Add<SocialLink>(person).player = call.Player().playerId;
    call.Player().socialIds->facebookId = person;
}

/// Asks when the person has another player already; with the answer it is called again.
const DataObject* LinkPerson(Call& call) {
    const SocialConnectData& question = call.Body<SocialConnectData>();
    const std::string person = question.networkUserId, choice = question.resolveAction;
    // Ids are no secret, so only who has logged in to the network is linked.
    Demand(call.isOwnGames && !person.empty() && person == call.account.socialPerson);
    SocialConnectData* answer = question.DeepCopy<SocialConnectData>();
    answer->actionRequired = false;
    const SocialLink* link = call.realm.Find<SocialLink>(person);
    const std::string owner = link ? link->player : "";
    Account* other =
        owner.empty() || owner == call.Player().playerId ? nullptr : call.realm.Edit<Account>(owner);
    if (!other) {
        Link(call, person);
    } else if (choice == "disconnectExisting") {
        other->player->socialIds->facebookId.clear();
        call.realm.Remove<SocialLink>(person);
        Link(call, person);
    } else if (choice != "switchToExisting") {
        answer->actionRequired = true;
        answer->existingUserId = owner;
        answer->existingUser = BackupProfileData::Of(*other->player);
    }
    return answer;
}

const DataObject* EndLink(Call& call) {
    Demand(call.Text("network") == "facebook");
    Unlink(call);
    return nullptr;
}

constexpr Route kSocialEndpoints[] = {
    {"/v1/player/social", &LinkPerson}, {"/v1/player/social/disconnect", &EndLink},
    {"/social/login", &LogIn},          {"/social/logout", &LogOut},
    {"/social/graph/me", &ShowPerson},  {"/social/graph/me/friends", &ShowFriends},
};

}  // namespace

const std::span<const Route> kSocialRoutes = kSocialEndpoints;

}  // namespace Backend
