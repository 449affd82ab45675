#include "net/services/LocalSocial.h"

#include "app/Settings.h"

namespace Corbeline {

/// Proves who has logged in on this device, whoever plays.
static constexpr Setting<std::string> kSocialToken{"socialToken"};

void LocalSocial::Initialize(const std::string&, const Delegate<void()>& done) {
    m_isInitialized = true;
    if (done) done();
}

void LocalSocial::LogIn(const std::vector<std::string>& permissions,
                        const Delegate<void(bool success)>& done) {
    const Document::Array asked(permissions.begin(), permissions.end());
    m_nearEnd.Post("/social/login", {{"permissions", asked}},
                   {done.Target(), [done](const Document* answer) {
                        const std::string token = answer ? (*answer)["token"].AsText() : "";
                        if (!token.empty()) kSocialToken = token;
                        if (done) done(!token.empty());
                    }});
}

bool LocalSocial::IsLoggedIn() {
    return !kSocialToken.Get().empty();
}

void LocalSocial::LogOut() {
    if (!IsLoggedIn()) return;
    m_nearEnd.Post("/social/logout", {{"token", kSocialToken.Get()}}, {nullptr, [] {}});
    kSocialToken = "";
}

void LocalSocial::Get(const std::string& path, const Delegate<void(const std::string* json)>& done) {
    // Which fields are wanted stands behind the path. This network always tells all of them.
    m_nearEnd.Get("/social/graph" + path.substr(0, path.find('?')), {{"token", kSocialToken.Get()}},
                  {done.Target(), [done](const Document* answer) {
                       const bool isRefused = answer && !(*answer)["error"].IsNull();
                       if (isRefused) kSocialToken = "";  // so that the player can log in anew
                       const std::string json = answer ? WriteJson(*answer) : "";
                       if (done) done(answer && !isRefused ? &json : nullptr);
                   }});
}

}  // namespace Corbeline
