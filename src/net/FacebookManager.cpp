#include "net/FacebookManager.h"

#include <optional>

#include "base/Document.h"
#include "base/Text.h"
#include "common/RankLadders.h"
#include "common/Settings.h"
#include "data/Config.h"
#include "data/Player.h"
#include "engine/Sdk.h"
#include "net/Requests.h"

namespace Corbeline {

namespace {

constexpr const char *kNetwork = "facebook", *kFriends = "user_friends";

struct FBUser {
    std::string id, username;
    bool showsFriends = false;
};

/// None for whatever else came.
std::optional<FBUser> ParseFBUserData(const std::string* json) {
    const std::optional<Document> answer = json ? ReadJson(*json) : std::nullopt;
    if (!answer || (*answer)["id"].AsText().empty()) return std::nullopt;
    FBUser user;
    user.id = (*answer)["id"].AsText();
    user.username =
        (*answer)["first_name"].AsText() + " " + Utf16Substring((*answer)["last_name"].AsText(), 0, 1);
    for (const Document& entry : (*answer)["permissions"]["data"].AsArray())
        user.showsFriends |=
            entry["permission"].AsText() == kFriends && entry["status"].AsText() == "granted";
    return user;
}

std::vector<std::string> ParseFBFriendIds(const std::string* json) {
    const std::optional<Document> answer = json ? ReadJson(*json) : std::nullopt;
    std::vector<std::string> ids;
    if (!answer) return ids;
    for (const Document& entry : (*answer)["data"].AsArray())
        if (!entry["installed"].IsNull()) ids.push_back(entry["id"].AsText());
    return ids;
}

Ref<SocialConnectData> Question(const std::string& user) {
    auto* question = New<SocialConnectData>();
    question->network = kNetwork;
    question->networkUserId = user;
    return question;
}

/// Who an account belongs to, as players choose among such.
BackupProfileData* ProfileOf(const PlayerData& player) {
    auto* profile = New<Brindlemark::Data::BackupProfileData>();
    static_cast<PlayerData&>(*profile) = player;
    profile->rank = Brindlemark::RankLadders::GetRankAtMmr(player.mmr);
    profile->isLoading = false;
    return profile;
}

}  // namespace

/// One try. Answers to one that was cancelled change nothing.
class FacebookManager::Link final : public Object {
  public:
    TYPE_NAME(FacebookManager.Link)
    Link(Delegate<void()> done, Delegate<void(BackupProfileData*)> choose)
        : m_done(Self(), std::move(done)), m_choose(Self(), std::move(choose)) {}

    void Stop() { Retire(); }
    void Begin() {
        if (Engine::Sdk::social->IsInitialized()) return LogIn();
        Engine::Sdk::social->Initialize(Config::m_config->FB_ID, {this, &Link::LogIn});
    }
    void Keep() {
        const Ref<SocialConnectData> answer = Answer("disconnectExisting");
        answer->SendResolveToServer(Ending({this, [this](HttpC*) { Linked(); }}));
    }
    void Switch(const Delegate<void()>& allowed) {
        const auto opened = [this, allowed](HttpC*) {
            if (IsRetired()) return;
            // It opens both accounts now.
            Settings::SetSessionOf(m_other->playerId, Settings::sessionId);
            Note();
            Cancel();
            allowed();
        };
        Answer("switchToExisting")->SendResolveToServer(Ending({this, opened}));
    }

  private:
    void LogIn() {
        if (IsRetired()) return;
        if (Engine::Sdk::social->IsLoggedIn()) return ReadUser();
        Engine::Sdk::social->LogIn({"public_profile", kFriends}, {this, [this](bool success) {
                                                                      if (IsRetired()) return;
                                                                      success ? ReadUser() : End();
                                                                  }});
    }
    void ReadUser() {
        Engine::Sdk::social->Get("/me?fields=id,first_name,last_name,permissions", {this, &Link::UserRead});
    }
    void UserRead(const std::string* json) {
        if (IsRetired()) return;
        const std::optional<FBUser> user = ParseFBUserData(json);
        if (!user) return End();
        m_user = *user;
        if (Settings::facebookId == m_user.id) return LoadFriends();
        Question(m_user.id)->SendConnectToServer(Ending({this, &Link::Connected}));
    }
    void Connected(HttpC* c) {
        const Ref<SocialConnectData> answer = AnswerOf<SocialConnectData>(c);
        if (!answer || !answer->actionRequired) return Linked();
        if (IsRetired() || !answer->existingUser) return End();
        m_other = ProfileOf(*answer->existingUser);
        m_choose(m_other);
    }
    /// The server has noted it, so the device does, whoever still waits.
    void Linked() {
        Note();
        if (!IsRetired()) LoadFriends();
    }
    void Note() const {
        Settings::facebookId = m_user.id;
        Settings::facebookName = m_user.username;
    }
    void LoadFriends() {
        if (!m_user.showsFriends) return End();
        Engine::Sdk::social->Get("/me/friends?fields=id,name,installed",
                                 {this, [this](const std::string* json) {
                                      m_friends = ParseFBFriendIds(json);
                                      End();
                                  }});
    }

    Ref<SocialConnectData> Answer(const char* choice) const {
        const Ref<SocialConnectData> answer = Question(m_user.id);
        answer->actionRequired = true;
        answer->existingUserId = m_other->playerId;
        answer->resolveAction = choice;
        return answer;
    }
    /// Whatever fails ends it.
    RequestCallbacks Ending(HttpCallback ok) {
        return {.ok = std::move(ok),
                .fail = {this, [this](HttpC*) { End(); }},
                .error = {this, [this](const Any&) { End(); }}};
    }
    void End() {
        if (IsRetired()) return;
        const Delegate<void()> done = m_done;
        Cancel();
        if (done) done();
    }

    Dropped<Delegate<void()>> m_done;
    Dropped<Delegate<void(BackupProfileData*)>> m_choose;
    FBUser m_user;
    Dropped<Ref<BackupProfileData>> m_other{Self()};
};

Ref<FacebookManager::Link> FacebookManager::s_link;

void FacebookManager::Initialize() {
    Engine::Sdk::social->Initialize(Config::m_config->FB_ID,
                                    {nullptr, [] { Engine::Sdk::social->Activate(); }});
}

void FacebookManager::ReturnedFromBackground() {
    Engine::Sdk::social->IsInitialized() ? Engine::Sdk::social->Activate() : Initialize();
}

void FacebookManager::Login(Delegate<void()> done, Delegate<void(BackupProfileData*)> choose) {
    Cancel();
    s_link = New<Link>(std::move(done), std::move(choose));
    s_link->Begin();
}

void FacebookManager::KeepCurrentPlayer() {
    if (s_link) s_link->Keep();
}

void FacebookManager::SwitchToOtherPlayer(Delegate<void()> allowed) {
    if (s_link) s_link->Switch(allowed);
}

void FacebookManager::Cancel() {
    if (const Ref<Link> link = std::exchange(s_link, nullptr)) link->Stop();
}

void FacebookManager::GetPicture(const std::string& facebookId, const HttpCallback& okCallback,
                                 const HttpCallback& failureCallback, bool largePicture) {
    const char* size = largePicture ? "200" : "50";
    HttpC* request =
        HttpS::AddGetComponent(Config::m_config->FACEBOOK_PICTURES + "/" + URL::Escape(facebookId) +
                               "/picture?width=" + size + "&height=" + size);
    request->requestComplete.Add(okCallback);
    request->requestFailed.Add(failureCallback);
}

void FacebookManager::SendTutorialComplete(bool complete) {
    if (complete) Engine::Sdk::social->LogEvent("fb_mobile_tutorial_completion");
}

void FacebookManager::Logout(Delegate<void()> done) {
    Cancel();
    Engine::Sdk::social->LogOut();
    Settings::facebookId = "";
    Settings::facebookName = "";
    m_friends.clear();
    const HttpCallback ended = {done.Target(), [done](HttpC*) { done(); }};
    Question("")->SendDisconnectToServer(
        {.ok = ended, .fail = ended, .error = {done.Target(), [done](const Any&) { done(); }}});
}

bool FacebookManager::IsLinked() {
    return !Settings::facebookId.Get().empty();
}

}  // namespace Corbeline
