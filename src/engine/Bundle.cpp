#include "engine/Bundle.h"

#include <set>

#include "base/Bson.h"
#include "base/Crypto.h"
#include "base/Log.h"
#include "engine/Files.h"
#include "engine/Material.h"
#include "engine/Resources.h"
#include "engine/Sprite.h"

namespace Engine {

static constexpr std::string_view kMark = "VHBUNDLE";
static constexpr size_t kDigestSize = 32;

Bundle* Bundle::Open(const std::string& path) {
    std::optional<FileContent> file = FileContent::Open(path);
    if (!file) return nullptr;
    Bundle* bundle = New<Bundle>();
    bundle->SetName(path);
    bundle->m_file = std::move(*file);
    if (bundle->ReadEntries()) return bundle;
    LogWarning("Bundle is damaged: " + path);
    return nullptr;
}

bool Bundle::ReadEntries() {
    const ByteView all = m_file;
    if (all.size() < kMark.size() + kDigestSize || !AsText(all).starts_with(kMark)) return false;
    const ByteView digest = all.subspan(kMark.size(), kDigestSize);
    const ByteView document = all.subspan(kMark.size() + kDigestSize);
    if (AsText(Sha256(document)) != AsText(digest)) return false;

    BsonReader reader(document);
    while (reader.Next()) {
        BsonReader parts = reader.Inner();
        const std::optional<int32_t> kind = parts.Next() ? parts.AsInt32() : std::nullopt;
        const std::optional<ByteView> content = parts.Next() ? parts.AsBinary() : std::nullopt;
        if (!kind || !content || *kind < 0 || *kind > static_cast<int>(Kind::Text)) return false;
        m_entries.push_back({std::string(reader.Name()), static_cast<Kind>(*kind), *content});
    }
    m_assets.resize(m_entries.size());
    m_file.Forget();
    return !reader.IsDamaged();
}

bool Bundle::Write(const std::string& path, const std::vector<Entry>& entries) {
    BsonWriter writer;
    std::set<std::string_view> names;
    for (const Entry& entry : entries) {
        if (!names.insert(entry.name).second) {
            LogError("Bundle not written: " + path + ": two files are called " + entry.name);
            return false;
        }
        writer.BeginArray(entry.name);
        writer.AddInt32({}, static_cast<int>(entry.kind));
        writer.AddBinary({}, entry.content);
        writer.End();
    }
    const Bytes document = writer.Finish();
    Bytes file(kMark.begin(), kMark.end());
    const Bytes digest = Sha256(document);
    file.insert(file.end(), digest.begin(), digest.end());
    file.insert(file.end(), document.begin(), document.end());
    return Files::Write(path, file);
}

const Bundle::Entry* Bundle::Find(std::string_view name) const {
    for (const Entry& entry : m_entries) {
        if (entry.name == name) return &entry;
    }
    return nullptr;
}

Asset* Bundle::Load(std::string_view name) {
    const Entry* entry = Find(name);
    if (!entry) return nullptr;
    Ref<Asset>& asset = m_assets[static_cast<size_t>(entry - m_entries.data())];
    if (!Alive(asset)) asset = Read(*entry);
    return asset;
}

AssetSource Bundle::SourceOf(const Entry& entry) const {
    return {Name() + "/" + entry.name.substr(0, entry.name.rfind('.')), {}, m_file.Part(entry.content)};
}

Asset* Bundle::Read(const Entry& entry) {
    const std::string stem = entry.name.substr(0, entry.name.rfind('.'));
    switch (entry.kind) {
        case Kind::Texture:
            return Resources::Read<Texture>(SourceOf(entry));
        case Kind::Material:
            return Resources::Read<Material>(SourceOf(entry));
        case Kind::Sprites:
            for (const std::string_view ending : Texture::kEndings) {
                Texture* picture = dynamic_cast<Texture*>(Load(stem + std::string(ending)));
                if (picture) return SpriteAtlas::FromText(AsText(entry.content), picture);
            }
            return nullptr;
        case Kind::Text:
            break;
    }
    TextAsset* text = New<TextAsset>(Bytes(entry.content.begin(), entry.content.end()));
    text->SetName(entry.name);
    return text;
}

std::vector<Ref<Asset>> Bundle::LoadAll() {
    std::vector<Ref<Asset>> all;
    for (const Entry& entry : m_entries) {
        Asset* asset = Load(entry.name);
        if (const SpriteAtlas* atlas = dynamic_cast<SpriteAtlas*>(asset)) {
            all.insert(all.end(), atlas->m_sprites.begin(), atlas->m_sprites.end());
        } else if (asset) {
            all.emplace_back(asset);
        }
    }
    return all;
}

void Bundle::Clear() {
    for (const Ref<Asset>& asset : m_assets) {
        if (asset) asset->Destroy();
    }
    m_assets.clear();
    m_entries.clear();
    m_file = {};
}

}  // namespace Engine
