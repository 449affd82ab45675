#include "meta/widgets/PictureLooks.h"

#include "content/ResourceManager.h"
#include "ui/widgets/UISprite.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

void ShowAs(UISpriteBase* sprite, PictureLook look) {
    const auto fill = [sprite](UIColor color) {
        sprite->SetOverrideShader(
            ResourceManager::GetShader(BM_RESOURCE::BrindlemarkColoredSilhouette_Shader));
        sprite->SetFilter(color);
    };
    switch (look) {
        case PictureLook::Plain:
            return sprite->SetOverrideShader(nullptr);
        case PictureLook::Dimmed:
            return Apply(sprite, {.brightness = -0.5f, .contrast = -0.75f});
        case PictureLook::Grey:
            return Apply(sprite, {.saturation = -1, .brightness = -0.1f, .contrast = -0.4f});
        case PictureLook::LockedUnit:
            return Apply(sprite, {"#8EADEA", 0.27f, -1, -1.5f, -0.72f});
        case PictureLook::LockedCosmetic:
            return Apply(sprite, {"#41476A", 0.5f, -1, -0.4f, -0.2f});
        case PictureLook::UnusableTome:
            return Apply(sprite, {"#633D1C", 0.651f, -0.87f, 0, 0.43f});
        case PictureLook::UnusableArtifact:
            return Apply(sprite, {"#D9B48A", 0.25f, -1, -0.2f, -0.2f});
        case PictureLook::Silhouette:
            return fill("#3D2213");
        case PictureLook::DarkSilhouette:
            return fill("#26293A");
    }
}

}  // namespace Brindlemark
