#include "common/UnitAssets.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Material.h"
#include "engine/Resources.h"
#include "framework/Main.h"

namespace Brindlemark {

static std::string BeforeDash(const std::string& name) {
    return name.substr(0, name.find('-'));
}

static Engine::Texture* TextureOf(const SpriteList& sprites) {
    return sprites.empty() ? nullptr : sprites.front()->GetTexture();
}

static SpriteList SpritesOf(const UnitAssets::BundleContent& content) {
    SpriteList sprites;
    for (const Ref<Engine::Asset>& asset : content) {
        if (Engine::Sprite* sprite = dynamic_cast<Engine::Sprite*>(asset.Get())) sprites.emplace_back(sprite);
    }
    return sprites;
}

// --- Skins

UnitAssets::Skin UnitAssets::ParseSkinAsset(const std::string& assetName) {
    Skin skin{.realAssetName = assetName};
    if (assetName.empty()) return skin;
    const std::string size = Main::IsLowEndDevice() ? "_sd" : "";
    skin.isRig = !s_containsBundle(assetName + size);
    if (skin.isRig) skin.realAssetName = BeforeDash(assetName);
    const std::string& name = skin.realAssetName;

    if (const SpriteList* known = UnitGraphics::GetSprites(name)) {
        skin.texture = TextureOf(*known);
        skin.isBundleReferenced = skin.texture && skin.texture != s_packedTexture;
        if (skin.isBundleReferenced) s_addBundleReference(name + size);
        if (skin.isRig) RefreshRigAtlas(name, *known);
        return skin;
    }
    const BundleContent content = s_getBundleContent(name + size);
    if (content.empty()) return skin;
    skin.isBundleReferenced = true;
    skin.texture = skin.isRig ? ReadRig(name, content) : ReadSprites(name, content);
    return skin;
}

UnitAssets::Skin UnitAssets::ParseUIRigSkinAsset(const std::string& assetName) {
    const std::string bundle = BeforeDash(assetName);
    // Slow devices have another bundle for the units on the field, which must not find this one's sprites.
    Skin skin{.realAssetName = bundle + (Main::IsLowEndDevice() ? "_full" : ""), .isRig = true};
    if (assetName.empty()) return skin;
    const BundleContent content = s_getBundleContent(bundle);
    if (content.empty()) return skin;
    skin.isBundleReferenced = true;
    skin.texture = ReadRig(skin.realAssetName, content);
    return skin;
}

Engine::Texture* UnitAssets::ReadSprites(const std::string& name, const BundleContent& content) {
    const SpriteList sprites = SpritesOf(content);
    UnitGraphics::AddSpriteData(name, sprites);
    CreateSpriteAnimation(name);
    return TextureOf(sprites);
}

// --- Skeletons

/// The bundle's first text that is an atlas, or the first that is none: the skeleton.
static std::optional<std::string> FindText(const UnitAssets::BundleContent& content, bool isAtlas) {
    for (const Ref<Engine::Asset>& asset : content) {
        const auto* text = dynamic_cast<Engine::TextAsset*>(asset.Get());
        if (text && text->Name().ends_with(".atlas") == isAtlas) return std::string(text->Text());
    }
    return {};
}

Engine::Texture* UnitAssets::ReadRig(const std::string& name, const BundleContent& content) {
    const SpriteList sprites = SpritesOf(content);
    UnitGraphics::AddSpriteData(name, sprites);
    if (const auto atlas = FindText(content, true)) UnitGraphics::AddRigAtlasData(name, *atlas);
    if (const auto skeleton = FindText(content, false)) UnitGraphics::AddRigSkeletonData(name, *skeleton);
    UnitGraphics::RemoveRuntimeRigAtlasData(name);
    ParseRigData(name, sprites);
    return TextureOf(sprites);
}

bool UnitAssets::RefreshRigAtlas(const std::string& name, const SpriteList& sprites) {
    const std::string* atlas = UnitGraphics::GetRigAtlasData(name);
    if (!atlas || sprites.empty() || UnitGraphics::GetRuntimeRigAtlasData(name)) return false;
    UnitGraphics::AddRuntimeRigAtlasData(name, ParseNewRigAtlasAsset(*atlas, sprites));
    return true;
}

void UnitAssets::ParseRigData(const std::string& assetName, const SpriteList& sprites) {
    const std::string* skeleton = UnitGraphics::GetRigSkeletonData(assetName);
    if (!skeleton || !RefreshRigAtlas(assetName, sprites)) return;
    Engine::SkeletonAtlas* atlas = Engine::SkeletonAtlas::FromText(
        *UnitGraphics::GetRuntimeRigAtlasData(assetName), TextureOf(sprites),
        Engine::Resources::Load<Engine::Material>("Units/CharacterMaterial"), assetName);
    if (!atlas) return;
    UnitGraphics::AddRuntimeSkeletonAsset(assetName,
                                          Engine::SkeletonData::FromText(*skeleton, atlas, assetName));
}

/// The lines of an atlas's text that tell about clear borders, by region.
static OrderedMap<std::string, std::string> ReadOffsets(std::string_view atlas) {
    const std::vector<std::string> lines = Split(atlas, '\n');
    const auto startsWith = [&](size_t line, std::string_view word) {
        return line < lines.size() && Trim(lines[line]).starts_with(word);
    };
    size_t i = 0;
    while (i < lines.size() && !startsWith(i + 1, "bounds"))
        ++i;  // the page's own lines

    OrderedMap<std::string, std::string> offsets;
    while (i + 1 < lines.size()) {
        const std::string region(Trim(lines[i++]));
        if (startsWith(i, "bounds")) ++i;
        if (startsWith(i, "offsets")) offsets.Set(region, lines[i++]);
    }
    return offsets;
}

std::string UnitAssets::ParseNewRigAtlasAsset(std::string_view baseText, const SpriteList& sprites) {
    const Engine::Texture* texture = TextureOf(sprites);
    if (!texture) return {};
    const OrderedMap<std::string, std::string> offsets = ReadOffsets(baseText);
    std::string text =
        texture->Name() + "\nsize: " + IntText(texture->Width()) + "," + IntText(texture->Height()) + "\n";
    for (const Ref<Engine::Sprite>& sprite : sprites) {
        const std::string region = ReplaceAll(sprite->Name(), "(Clone)", "");
        const Rect rect = sprite->PixelRect();
        const float top = static_cast<float>(sprite->GetTexture()->Height()) - rect.y - rect.height;
        text += region + "\nbounds:";
        for (const float value : {rect.x, top, rect.width})
            text += IntText(TruncToInt32(value)) + ",";
        text += IntText(TruncToInt32(rect.height)) + "\n";
        if (const std::string* line = offsets.Find(region)) text += *line + "\n";
    }
    return text;
}

// --- Animations of sprites

/// From "archer-walk_12(Clone)" the name "Walk" and the number 12; absent for names of another form.
static std::optional<std::pair<std::string, int>> ReadFrameName(const std::string& name) {
    const size_t dash = name.rfind('-');
    if (dash == std::string::npos) return {};
    const std::vector<std::string> parts = Split(std::string_view(name).substr(dash + 1), '_');
    if (parts.size() < 2) return {};
    const std::optional<int> number = ParseInt32(parts[1].substr(0, parts[1].find('(')));
    if (!number) return {};
    const std::string first = Utf16Substring(parts[0], 0, 1);
    return std::pair(ToUpper(first) + parts[0].substr(first.size()), *number);
}

const SpriteAnimations* UnitAssets::FindAnimations(const std::string& assetName) {
    if (const SpriteAnimations* known = UnitGraphics::GetAnimations(assetName)) return known;
    return CreateSpriteAnimation(assetName) ? UnitGraphics::GetAnimations(assetName) : nullptr;
}

bool UnitAssets::CreateSpriteAnimation(const std::string& assetName) {
    const SpriteList* sprites = UnitGraphics::GetSprites(assetName);
    if (!sprites || sprites->size() < 3 || UnitGraphics::GetAnimations(assetName)) return false;
    SpriteAnimations animations;
    for (const Ref<Engine::Sprite>& sprite : *sprites) {
        const auto frame = ReadFrameName(sprite->Name());
        if (!frame) continue;
        SpriteAnimation& animation = animations[frame->first];
        animation.animationName = frame->first;
        animation.sprites.push_back({sprite, frame->second});
    }
    for (auto& [name, animation] : animations)
        std::ranges::stable_sort(animation.sprites, {}, &SpriteData::index);
    UnitGraphics::AddAnimationData(assetName, std::move(animations));
    return true;
}

}  // namespace Brindlemark
