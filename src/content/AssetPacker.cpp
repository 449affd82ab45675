/*
 * Moves the sprites of queued assets into one texture, a step per frame. AddAssetsToPack fills two
 * queues, and OnUpdate takes a whole queue as a batch: PreloadAssets reads its bundles,
 * PackingLogic copies asset by asset and stores the copies in UnitGraphics, and FinishBatch has
 * them shown and gives the bundles back. When the texture is too small or its contents are lost,
 * StartOver puts the finished and current assets back into the queue. Reset must come first, as it
 * makes the texture.
 */
#include "content/AssetPacker.h"

#include <cmath>

#include "common/UnitAssets.h"
#include "content/AssetBundleManager.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/Level.h"
#include "engine/Graphics.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "framework/Debug.h"
#include "framework/Main.h"

using Corbeline::AssetBundleManager;
using Engine::Sprite;

namespace Brindlemark {

static std::string BundleOf(const std::string& assetName) {
    return Main::IsLowEndDevice() ? assetName + "_sd" : assetName;
}

/// The skeleton of a skin without a bundle of its own.
static std::string RigOf(const std::string& assetName) {
    return assetName.substr(0, assetName.find('-'));
}

static int MostPixels() {
    return Main::IsLowEndDevice() ? 2048 : 4096;
}

void AssetPacker::ReplaceMissingSkins(Data::LevelMeta& army, const std::vector<std::string>& unitNames) {
    for (const std::string& unitName : unitNames) {
        const Data::SkinDataObject* skin = army.GetSelectedSkinForUnit(unitName);
        const Data::SkinDataObject* usual = Definitions::GetDefaultSkinData(unitName);
        // A skin stays when its own bundle or its skeleton's is there, and a unit without a
        // default skin is passed over. Otherwise the skin whose id is "rival_" and the default's
        // id is tried, then the default itself.
        if (!usual || (skin && (AssetBundleManager::ContainsBundle(BundleOf(skin->assetName)) ||
                                AssetBundleManager::ContainsBundle(BundleOf(RigOf(skin->assetName))))))
            continue;
        const Data::SkinDataObject* rivals = Definitions::GetSkin("rival_" + usual->skinID);
        army.skins.Edit().Set(unitName, (rivals ? rivals : usual)->skinID);
    }
}

// The texture is kept when the height is the same, but still cleared, as it holds sprites copied
// before. The packer must forget its places along with it.
void AssetPacker::UseTexture(int height) {
    constexpr int kPadding = 2;
    const int width = MostPixels();
    if (!m_texture || m_texture->Height() != height) {
        m_texture = New<Engine::RenderTexture>(width, height, "GeneratedTexture");
        m_texture->SetSmallerVersions(Engine::SmallerVersions::Half);
    }
    const Ref<Engine::RenderTexture> before = Engine::Graphics::Target();
    Engine::Graphics::SetTarget(m_texture);
    Engine::Graphics::Clear(kClear);
    Engine::Graphics::SetTarget(before);
    UnitAssets::s_packedTexture = m_texture;
    m_packer.reset(width, height, kPadding);
}

void AssetPacker::Reset() {
    // A height once reached is kept for later battles; the first is 512 of at most 4096, or 256 of
    // 2048.
    UseTexture(m_texture ? m_texture->Height() : MostPixels() / 8);
    m_packedAssetNames.clear();
    m_done.clear();
    m_bundleNames.clear();
    m_firstAssets.clear();
    m_secondAssets.clear();
    m_currentSprites.clear();
    m_finalAdd = false;
    // A listener must therefore be set after Reset.
    CreatePackCompleted = nullptr;
}

void AssetPacker::AddAssetsToPack(const std::vector<std::string>& assetNames, bool finalAdd) {
    m_finalAdd = finalAdd;
    for (const std::string& assetName : assetNames) {
        // "archer-gold" and "archer-red" without bundles of their own both become "archer", which
        // is queued once until the next Reset.
        const bool isRig = !AssetBundleManager::ContainsBundle(BundleOf(assetName));
        const std::string name = isRig ? RigOf(assetName) : assetName;
        if (std::ranges::count(m_packedAssetNames, name) > 0) continue;
        m_packedAssetNames.push_back(name);
        (finalAdd ? m_secondAssets : m_firstAssets).push_back({name, isRig});
    }
    if (finalAdd || !m_done.empty()) return;  // or those that were packed ahead would be gone
    UnitGraphics::ClearSpriteDatas();
    UnitGraphics::ClearAnimationDatas(true);
}

void AssetPacker::StartOver(int height) {
    UseTexture(height);
    m_currentSprites.clear();
    // The queue that the batch came from. It ends up with the finished assets first, then the
    // current batch, then those still waiting.
    std::vector<PackedAsset>& again = m_isFirstBatch ? m_firstAssets : m_secondAssets;
    again.insert(again.begin(), m_batch.begin(), m_batch.end());
    again.insert(again.begin(), m_done.begin(), m_done.end());
    m_batch.clear();
    m_done.clear();
}

void AssetPacker::OnUpdate() {
    if (m_texture && m_texture->ContentsLost()) {
        StartOver(m_texture->Height());
    } else if (!m_currentSprites.empty()) {
        PackingLogic();
    } else if (!m_firstAssets.empty() || !m_secondAssets.empty()) {
        PreloadAssets();
    } else if (m_finalAdd) {
        // Cleared before the call, so that the listener may queue a new final batch.
        m_finalAdd = false;
        if (CreatePackCompleted) CreatePackCompleted();
    }
}

void AssetPacker::PreloadAssets() {
    m_isFirstBatch = !m_firstAssets.empty();
    m_batch = std::exchange(m_isFirstBatch ? m_firstAssets : m_secondAssets, {});
    for (const PackedAsset& asset : m_batch) {
        const std::string bundle = BundleOf(asset.m_assetName);
        m_currentSprites.push_back({asset.m_assetName, {}});
        const std::vector<Ref<Engine::Asset>> content = AssetBundleManager::GetResources(bundle);
        // One name for each reference taken. After StartOver a bundle may be listed twice, and
        // FinishBatch then gives both references back.
        if (!content.empty()) m_bundleNames.push_back(bundle);
        for (const Ref<Engine::Asset>& resource : content) {
            if (Sprite* sprite = dynamic_cast<Sprite*>(resource.Get()))
                m_currentSprites.back().sprites.emplace_back(sprite);
            const auto* text = asset.m_isRig ? dynamic_cast<Engine::TextAsset*>(resource.Get()) : nullptr;
            if (!text) continue;
            const auto add = text->Name().ends_with(".atlas") ? &UnitGraphics::AddRigAtlasData
                                                              : &UnitGraphics::AddRigSkeletonData;
            add(asset.m_assetName, std::string(text->Text()));
        }
    }
    std::vector<Engine::Texture*> pictures;
    for (const Sprites& asset : m_currentSprites)
        if (!asset.sprites.empty()) pictures.push_back(asset.sprites[0]->GetTexture());
    Engine::Texture::DecodeTogether(std::move(pictures));
}

void AssetPacker::PackingLogic() {
    do {
        const Sprites asset = std::move(m_currentSprites.front());
        m_currentSprites.erase(m_currentSprites.begin());
        const SpriteList copies = Copy(asset.sprites);
        // Fewer copies mean that there was no room. The height doubles, say from 512 to 1024, and
        // copying begins anew; at the greatest height the sprites that did fit are kept.
        if (copies.size() < asset.sprites.size()) {
            if (m_texture->Height() < MostPixels()) return StartOver(2 * m_texture->Height());
            Debug::LogError("the units of this battle don't fit into one texture: " + asset.assetName);
        }
        if (asset.assetName.find('-') == std::string::npos) {
            UnitGraphics::RemoveRuntimeRigAtlasData(asset.assetName);  // that of a smaller texture
            UnitAssets::ParseRigData(asset.assetName, copies);
        }
        UnitGraphics::AddSpriteData(asset.assetName, copies);
        // Slow devices copy one asset in a frame.
    } while (!m_currentSprites.empty() && !Main::IsLowEndDevice());
    if (m_currentSprites.empty()) FinishBatch();
}

SpriteList AssetPacker::Copy(const SpriteList& sprites) {
    // A pixel of what is around a sprite comes along on each side, since drawing blends with it.
    constexpr int kBorder = 1;
    for (size_t i = 0; i < sprites.size(); ++i) {
        const Rect rect = sprites[i]->PixelRect();
        // A sprite of 30.5 by 20 pixels asks for a place of 33 by 22. Its index goes along as the
        // id, to find the sprite again from its place.
        m_packer.insertRectangle(static_cast<int>(std::ceil(rect.width)) + 2 * kBorder,
                                 static_cast<int>(std::ceil(rect.height)) + 2 * kBorder, static_cast<int>(i));
    }
    m_packer.packRectangles(false);

    SpriteList copies;
    // The ids count from zero in each call, so starting before the new places would pair older
    // ones with the wrong sprites.
    for (int i = m_packer.packStartIndex; i < m_packer.rectangleCount(); ++i) {
        const IntegerRectangle& place = m_packer.rectangles()[static_cast<size_t>(i)];
        const Sprite& sprite = *sprites[static_cast<size_t>(place.id)];
        const Rect from = sprite.PixelRect();
        // With a sprite at x 10 and 30 wide, 32 pixels are copied from x 9; the copy's own
        // rectangle begins one pixel inside its place, leaving the border out.
        Engine::Graphics::Copy(*sprite.GetTexture(),
                               {std::floor(from.x) - kBorder, std::floor(from.y) - kBorder,
                                static_cast<float>(place.width), static_cast<float>(place.height)},
                               *m_texture, place.x, place.y);
        const Rect to{static_cast<float>(place.x + kBorder), static_cast<float>(place.y + kBorder),
                      from.width, from.height};
        copies.emplace_back(
            New<Sprite>(m_texture, to, sprite.Name(), sprite.Pivot(), sprite.PixelsPerUnit()));
    }
    return copies;
}

void AssetPacker::FinishBatch() {
    // Units must change to the copies before the bundles close, which empties the assets they
    // showed until then.
    if (s_reInitUnitGFX) s_reInitUnitGFX(m_batch);
    // Filled before FirstPackCompleted is called, so that a listener who adds more assets doesn't
    // make AddAssetsToPack clear the graphics just stored.
    m_done.insert(m_done.end(), m_batch.begin(), m_batch.end());
    for (const std::string& bundle : std::exchange(m_bundleNames, {}))
        AssetBundleManager::UnloadBundle(bundle);
    if (m_isFirstBatch && FirstPackCompleted) FirstPackCompleted();
}

std::span<const Maker<Engine::Component>> ContentComponents() {
    // Static, since the returned span points into it.
    static constexpr Maker<Engine::Component> kClasses[] = {Engine::ComponentMaker<AssetPacker>()};
    return kClasses;
}

}  // namespace Brindlemark
