#include "meta/field/SlideData.h"

#include <random>

#include "battle/units/UnitDatabase.h"
#include "content/AssetBundleManager.h"
#include "data/Cosmetics.h"
#include "engine/Texture.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {

using Corbeline::AssetBundleManager;

// --- Themes

void SlideData::LoadFromBundle() {
    constexpr float kOpacity = 0.5f;
    ++m_references;
    const std::vector<Ref<Engine::Asset>> assets = AssetBundleManager::GetResources(m_name);
    if (assets.empty()) return;
    m_sprites.clear();
    for (const Ref<Engine::Asset>& asset : assets) {
        if (auto* sprite = dynamic_cast<Engine::Sprite*>(asset.Get())) m_sprites.push_back(sprite);
    }
    const auto textureOf = [this](std::string_view text) {
        const Engine::Sprite* sprite = FindSprite(text);
        return sprite ? sprite->GetTexture() : nullptr;
    };
    m_decorationSprite = FindSprite("decoration");
    m_crackRotatedSprite = FindSprite("crack_rotated");
    m_borderSpriteTop = FindSprite("border_top");
    m_borderSpriteBottom = FindSprite("border_bottom");
    m_backgroundTextureTop = textureOf("texture1");
    m_backgroundTextureBottom = textureOf("texture2");
    m_backgroundMaskTexture = textureOf("mask");

    m_solidColor = {0, 0, 0, kOpacity};
    if (const Engine::Texture* tint = textureOf("gradient")) {
        const Engine::Color32 pixel = tint->Pixel(0, 0);
        m_solidColor = {pixel.r / 255.0f, pixel.g / 255.0f, pixel.b / 255.0f, kOpacity};
    }
}

void SlideData::UnloadBundle() {
    if (m_references == 0) return;
    --m_references;
    AssetBundleManager::RemoveBundleRef(m_name);
}

void SlideData::ChangeTheme(std::string name) {
    const int references = m_references;
    for (int i = 0; i < references; ++i)
        UnloadBundle();
    m_name = std::move(name);
    for (int i = 0; i < references; ++i)
        LoadFromBundle();
}

Engine::Sprite* SlideData::FindSprite(std::string_view text) const {
    const auto found = std::ranges::find_if(
        m_sprites, [&](const auto& sprite) { return sprite->Name().find(text) != std::string::npos; });
    return found == m_sprites.end() ? nullptr : found->Get();
}

/// By rank or region; the first one is for those without.
static std::string ThemeOf(int number, const char* fifth) {
    constexpr const char* kThemes[] = {"pineforest", "field",   "city",   "fortress", "frozen", nullptr,
                                       "jungle",     "swamp",   "desert", "campr9",   "snow",   "heaven",
                                       "fall",       "campr13", "bones",  "campr15",  "eternal"};
    const bool isKnown = number >= 0 && number < static_cast<int>(std::size(kThemes));
    const char* theme = kThemes[isKnown ? number : 0];
    return std::string("field_") + (theme ? theme : fifth);
}

// --- The camp

SlideDataCamp::SlideDataCamp(int league) : SlideData(Type::CAMP, SlideName(0, -1)), m_league(league) {
    for (const Ref<Engine::Asset>& asset : AssetBundleManager::GetResources("field_road"))
        if (auto* sprite = dynamic_cast<Engine::Sprite*>(asset.Get())) m_campRoadSprite = sprite;
}

std::string SlideDataCamp::SlideName(int rank, int league) {
    return league >= 0 ? "field_elven" : ThemeOf(rank, "field");
}

void SlideDataCamp::LoadFromBundle() {
    SlideData::LoadFromBundle();
    m_tentSprite = FindSprite(m_league < 0 ? "tent_r" + std::to_string(m_rank) : "tent_leagues1");
}

bool SlideDataCamp::SetRank(int rank, int league) {
    if (rank == m_rank) return false;
    m_rank = rank;
    ChangeTheme(SlideName(rank, league));
    return true;
}

namespace {

/// By rank, for screens of 4:3, 16:9 and 21:9.
struct Tent {
    Vector3 width, x, y;
};
constexpr Tent kTents[] = {
    {{13, 13.25f, 15.5f}, {-1, -0.65f, -0.75f}, {9.5f, 8.75f, 9.75f}},
    {{13, 13.25f, 15.5f}, {-1, -0.65f, -0.75f}, {9.5f, 8.75f, 9.75f}},
    {{15.5f, 16, 18.5f}, {-1.25f, -0.75f, -1}, {11.5f, 10.75f, 11.75f}},
    {{16, 16.5f, 19.2f}, {-2.25f, -1.75f, -2}, {13, 12.5f, 13}},
    {{20, 21, 24}, {-1.75f, -1.25f, -1.25f}, {14, 14, 14.25f}},
    {{20, 21, 23}, {-1.5f, -1.25f, -1.2f}, {14, 13.5f, 14.25f}},
    {{20, 21, 23}, {-2.25f, -2, -1.75f}, {15.5f, 14.75f, 15.5f}},
    {{20, 21, 23}, {-2.55f, -2, -2.25f}, {15.5f, 14.75f, 16}},
    {{20, 21, 23}, {-1.5f, -0.75f, -0.6f}, {15.5f, 14.75f, 16}},
    {{20.5f, 21.5f, 24}, {-2, -1.25f, -1.1f}, {15.5f, 14.75f, 16}},
    {{20.5f, 21.5f, 24}, {-2.25f, -1.75f, -1.65f}, {15.5f, 14.75f, 16}},
    {{20.5f, 21.5f, 24}, {-2.25f, -1.75f, -1.6f}, {15.5f, 14.75f, 16}},
    {{20.5f, 21.5f, 24}, {-2.25f, -1.75f, -1.65f}, {15.5f, 14.75f, 16}},
    {{21, 22, 25}, {-2.25f, -1.75f, -1.9f}, {15.5f, 14.75f, 16}},
};

constexpr Tent kUnknownTent{Vector3(13), Vector3(-1), Vector3(10)};
constexpr int kHighestRank = 16;

const Tent& TentOf(int rank) {
    const bool isKnown = rank >= 0 && rank <= kHighestRank;
    return isKnown ? kTents[std::min(rank, static_cast<int>(std::size(kTents)) - 1)] : kUnknownTent;
}

}  // namespace

float ForScreen(Vector3 values) {
    return UIManager::ScaleValueByAspectRatioThreeReferencePoints({1.33f, 1.7777778f, 2.3333333f}, values);
}

float SlideDataCamp::TentScale(int rank, int league) {
    return ForScreen(TentOf(league >= 0 ? 0 : rank).width);
}

Vector2 SlideDataCamp::TentOffset(int rank, int league) {
    constexpr float kNotch = -1.1f;
    const Tent& tent = league >= 0 ? std::end(kTents)[-1] : TentOf(rank);
    const float besideNotch = league < 0 && UIManager::HasNotch() ? kNotch : 0;
    return {ForScreen(tent.x) + besideNotch, ForScreen(tent.y)};
}

// --- Other camps and the map

void SlideDataEventCamp::LoadFromBundle() {
    SlideData::LoadFromBundle();
    m_decorationSprite = nullptr;
    m_backgroundTextureTop = m_backgroundTextureBottom = m_backgroundMaskTexture = nullptr;
    m_topDecorationSprite = FindSprite("decoration_top");
    m_bottomDecorationSprite = FindSprite("decoration_bottom");
    m_backgroundSprite = FindSprite("texture1");
    m_campRoadSprite = FindSprite("road");
}

std::string SlideDataSagaMap::SlideName(int region) {
    return ThemeOf(region, "campr5");
}

bool SlideDataSagaMap::SetRegion(int region) {
    if (region == m_region) return false;
    m_region = region;
    ChangeTheme(SlideName(region));
    return true;
}

// --- All of them

void SlideDataManager::Initialize(int rank, int region, int league) {
    m_homeSlideData = New<SlideDataCamp>(league);
    m_homeSlideData->LoadFromBundle();
    m_homeSlideData->SetRank(rank, league);
    m_pveSlideData = New<SlideDataEventCamp>(SlideData::Type::PVE, PVE_CAMP_SLIDE_NAME);
    m_pveSlideData->LoadFromBundle();
    m_globalRaidSlideData = New<SlideDataEventCamp>(SlideData::Type::PVE, GLOBAL_RAID_CAMP_SLIDE_NAME);
    m_globalRaidSlideData->LoadFromBundle();
    m_multiEventSlideData =
        New<SlideDataEventCamp>(SlideData::Type::MULTIEVENT_CAMP, MULTIEVENT_CAMP_SLIDE_NAME);
    m_multiEventSlideData->LoadFromBundle();
    m_sagaSlideData = New<SlideDataSagaMap>();
    m_sagaSlideData->LoadFromBundle();
    m_sagaSlideData->SetRegion(region);
}

void SlideDataManager::Shutdown() {
    for (SlideData* slide : std::initializer_list<SlideData*>{
             m_homeSlideData, m_multiEventSlideData, m_pveSlideData, m_globalRaidSlideData, m_sagaSlideData})
        if (slide) slide->UnloadBundle();
    m_homeSlideData = nullptr;
    m_multiEventSlideData = m_pveSlideData = m_globalRaidSlideData = nullptr;
    m_sagaSlideData = nullptr;
}

bool SlideDataManager::Contains(std::string_view slideName) {
    return !slideName.empty() && UnitDatabase::GetBattlefield(slideName);
}

SlideData* SlideDataManager::GetSlide(const std::string& slideName) {
    if (Contains(slideName)) return New<SlideData>(slideName);
    if (slideName == CAMP_SLIDE_NAME) return m_homeSlideData;
    if (slideName == MULTIEVENT_CAMP_SLIDE_NAME) return m_multiEventSlideData;
    if (slideName == PVE_CAMP_SLIDE_NAME) return m_pveSlideData;
    if (slideName == GLOBAL_RAID_CAMP_SLIDE_NAME) return m_globalRaidSlideData;
    if (slideName == SAGA_MAP_SLIDE_NAME) return m_sagaSlideData;
    return New<SlideData>(DEFAULT_SLIDE_NAME);
}

std::string SlideDataManager::GetRandomSlideName(std::string_view exclude) {
    auto fields = UnitDatabase::GetBattlefields();
    if (!fields.empty()) fields.pop_back();  // the last one is only for those who choose it
    std::vector<std::string> names;
    for (const Data::BattleFieldDataObject* field : fields)
        if (field->isLive && field->name != exclude) names.push_back(field->name);
    if (names.empty()) return DEFAULT_SLIDE_NAME;
    return names[std::random_device()() % names.size()];
}

std::string SlideDataManager::GetNextSlideName(std::string_view currentName) {
    const auto fields = UnitDatabase::GetBattlefields();
    if (fields.empty()) return DEFAULT_SLIDE_NAME;
    const auto found = std::ranges::find(fields, currentName, &Data::BattleFieldDataObject::name);
    const bool begins = found == fields.end() || found + 1 == fields.end();
    return begins ? fields.front()->name : found[1]->name;
}

void SlideDataManager::PlayerRankedUp(int newRank) {
    m_homeSlideData->SetRank(newRank, -1);
}

void SlideDataManager::PlayerProgressedToNewRegion(int newRegion) {
    m_sagaSlideData->SetRegion(newRegion);
}

}  // namespace Brindlemark
