#include "content/LocalizedFontManager.h"

#include "engine/Font.h"
#include "engine/Resources.h"

using Engine::FontAsset;
using Engine::Resources::Load;

FontAsset* Corbeline::LocalizedFontManager::HeaderFont() {
    return Load<FontAsset>("Fonts/Rocher");
}

FontAsset* Corbeline::LocalizedFontManager::BodyFont() {
    return Load<FontAsset>("Fonts/AlphiiRg_Bold_SDF");
}

FontAsset* Corbeline::LocalizedFontManager::MonospacedFont() {
    return Load<FontAsset>("Fonts/Rocher_MonospaceNumbers");
}
