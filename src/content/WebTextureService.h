#pragma once

#include <string>

#include "base/Delegate.h"

namespace Engine {
class Texture;
}

/// Pictures from the web, by their addresses. All users of an address share one texture, which goes with the
/// last of them. The latest 100 pictures are also kept on the disk.
class WebTextureService {
  public:
    using Callback = Delegate<void(Engine::Texture*)>;

    static void Initialize();
    static void Shutdown();

    /// The texture when it is there already. Otherwise none, and the callback gets it later; when the picture
    /// can't be fetched, it is never called. Whoever loads a picture also removes the reference, with an
    /// equal callback.
    static Engine::Texture* LoadImage(const std::string& url, Callback callback);
    static void RemoveTextureReference(const std::string& url, const Callback& callback);

    /// Has the picture on the disk before anybody asks for it, as soon as nothing else is on its way.
    static void PreDiskCacheImage(const std::string& url);

    /// Once per frame.
    static void Update();
};
