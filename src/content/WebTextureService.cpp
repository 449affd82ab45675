#include "content/WebTextureService.h"

#include <algorithm>
#include <deque>

#include "base/Crypto.h"
#include "base/Guard.h"
#include "base/OrderedMap.h"
#include "content/ByteArrayDiskCache.h"
#include "engine/Texture.h"
#include "engine/WebRequest.h"
#include "framework/HttpS.h"
#include "framework/ToolBox.h"

using Engine::Texture;
using Engine::WebRequest;

namespace {

struct Picture {
    Ref<WebRequest> request;  ///< until it has ended
    Ref<Texture> texture;     ///< from then on
    std::vector<WebTextureService::Callback> users;
};

struct WebTextureRegistry {
    OrderedMap<std::string, Picture> pictures;
    std::deque<std::string> ahead;  ///< addresses of those that nobody waits for
    ByteArrayDiskCache diskCache{"WebTextureDiskCache", 100};
};
std::unique_ptr<WebTextureRegistry> g_webTextures;

/// Readable as far as it goes; the digest tells apart what is left of similar addresses. The port isn't a
/// part of it: a server on this machine has another one each time.
std::string KeyOf(std::string url) {
    const size_t host = url.find("://");
    const size_t end = host == url.npos ? url.npos : url.find('/', host + 3);
    const size_t port = host == url.npos ? url.npos : url.find(':', host + 3);
    if (port < end) url.erase(port, std::min(end, url.size()) - port);
    constexpr size_t kReadableLength = 80;
    return ToolBox::RemoveSpecialCharacters(url).substr(0, kReadableLength) + "_" +
           Sha256Hex(url).substr(0, 32);
}

/// They come large, and mostly are shown small.
Texture* Read(const Bytes& picture, const std::string& url) {
    Texture* texture = Texture::FromPicture(picture, url);
    if (texture) texture->SetSmallerVersions(Engine::SmallerVersions::Blended);
    return texture;
}

Texture* ReadFromDisk(const std::string& url) {
    const std::string key = KeyOf(url);
    if (!g_webTextures->diskCache.HasItem(key)) return nullptr;
    const std::optional<Bytes> content = g_webTextures->diskCache.GetContent(key);
    Texture* texture = content ? Read(*content, url) : nullptr;
    if (texture) {
        g_webTextures->diskCache.Touch(key);
    } else {
        g_webTextures->diskCache.RemoveItem(key);
    }
    return texture;
}

/// None when no picture has come.
Texture* ReadAnswer(const std::string& url, const WebRequest& request) {
    if (request.IsNetworkError() || request.IsHttpError()) return nullptr;
    Texture* texture = Read(request.Body(), url);
    if (texture) g_webTextures->diskCache.AddItem(KeyOf(url), request.Body());
    return texture;
}

void Download(const std::string& url) {
    Picture& picture = g_webTextures->pictures[url];
    picture.request = New<WebRequest>(url);
    picture.request->Send();
}

void Forget(const std::string& url) {
    Texture* texture = g_webTextures->pictures[url].texture;
    g_webTextures->pictures.Remove(url);
    if (texture) texture->Destroy();
}

bool IsUser(const std::string& url, const WebTextureService::Callback& callback) {
    const Picture* picture = g_webTextures->pictures.Find(url);
    return picture && std::ranges::find(picture->users, callback) != picture->users.end();
}

void Finish(const std::string& url) {
    Picture& picture = g_webTextures->pictures[url];
    const Ref<WebRequest> request = std::exchange(picture.request, nullptr);
    picture.texture = ReadAnswer(url, *request);
    const Ref<Texture> texture = picture.texture;
    const std::vector<WebTextureService::Callback> waiting = picture.users;
    if (!texture || waiting.empty()) return Forget(url);
    for (const WebTextureService::Callback& callback : waiting) {
        // One that was called before may have closed the screen of this one.
        if (IsUser(url, callback)) Guarded("web picture", [&] { callback(texture); });
    }
}

/// One at a time, and none begins while the game asks for something else: lines may be slow.
void FetchAhead() {
    std::deque<std::string>& ahead = g_webTextures->ahead;
    const auto isComing = [](const auto& picture) { return picture.value.request != nullptr; };
    if (ahead.empty() || !HttpS::LiveComponents().empty() ||
        std::ranges::any_of(g_webTextures->pictures, isComing))
        return;
    const std::string url = ahead.front();
    ahead.pop_front();
    if (!g_webTextures->diskCache.HasItem(KeyOf(url)) && !g_webTextures->pictures.Contains(url))
        Download(url);
}

}  // namespace

void WebTextureService::Initialize() {
    g_webTextures = std::make_unique<WebTextureRegistry>();
}

void WebTextureService::Shutdown() {
    g_webTextures.reset();
}

Texture* WebTextureService::LoadImage(const std::string& url, Callback callback) {
    if (!g_webTextures->pictures.Contains(url)) {
        if (Texture* texture = ReadFromDisk(url)) {
            g_webTextures->pictures[url].texture = texture;
        } else {
            Download(url);
        }
    }
    Picture& picture = g_webTextures->pictures[url];
    picture.users.push_back(std::move(callback));
    return picture.texture;
}

void WebTextureService::RemoveTextureReference(const std::string& url, const Callback& callback) {
    if (!IsUser(url, callback)) return;
    Picture& picture = g_webTextures->pictures[url];
    picture.users.erase(std::ranges::find(picture.users, callback));
    if (picture.users.empty() && picture.texture) Forget(url);
}

void WebTextureService::PreDiskCacheImage(const std::string& url) {
    g_webTextures->ahead.push_back(url);
}

void WebTextureService::Update() {
    std::vector<std::string> ended;
    for (const auto& [url, picture] : g_webTextures->pictures) {
        if (picture.request && picture.request->IsDone()) ended.push_back(url);
    }
    for (const std::string& url : ended)
        Finish(url);
    FetchAhead();
}
