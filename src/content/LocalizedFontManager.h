#pragma once

namespace Engine {
class FontAsset;
}

namespace Corbeline {

/// The fonts that can write the current language. Texts that are there already keep theirs.
class LocalizedFontManager {
  public:
    static Engine::FontAsset* HeaderFont();
    static Engine::FontAsset* BodyFont();
    /// Its digits are equally wide.
    static Engine::FontAsset* MonospacedFont();
};

}  // namespace Corbeline
