#include "engine/GlyphAtlas.h"

namespace Engine {

namespace {

GlyphAtlas* s_shared = nullptr;

constexpr int kPageSize = 1024;
constexpr size_t kLayersPerPage = 3;
/// So many hold several thousand Chinese characters. A full atlas begins anew; texts that still show old
/// pages keep them.
constexpr size_t kMaxPages = 8;

/// Font sizes in texels. How far fields reach around the edge bounds how thick letters and outlines can be
/// drawn.
constexpr int kSmallSize = 48, kLargeSize = 128;
constexpr int SizeOf(bool large) {
    return large ? kLargeSize : kSmallSize;
}
constexpr int ReachOf(bool large) {
    return SizeOf(large) / 8;
}

uint64_t KeyOf(uint32_t font, uint32_t glyph, bool large) {
    return uint64_t{font} << 32 | uint64_t{glyph} << 1 | (large ? 1 : 0);
}

}  // namespace

GlyphAtlas* GlyphAtlas::Shared() {
    if (!s_shared) s_shared = New<GlyphAtlas>();
    return s_shared;
}

GlyphAtlas::~GlyphAtlas() {
    if (s_shared == this) s_shared = nullptr;
}

const GlyphAtlas::Picture& GlyphAtlas::Find(const FontFile& font, uint32_t glyph, bool large) {
    const uint64_t key = KeyOf(font.Number(), glyph, large);
    const auto found = m_pictures.find(key);
    if (found != m_pictures.end()) return found->second;
    return Keep(key, font.Draw(glyph, SizeOf(large), ReachOf(large)), large);
}

const GlyphAtlas::Picture& GlyphAtlas::Bar(bool large) {
    const uint64_t key = KeyOf(0, 0, large);
    const auto found = m_pictures.find(key);
    if (found != m_pictures.end()) return found->second;
    const float length = static_cast<float>(SizeOf(large)) / 4, half = length / 8;
    const Vector2 corners[] = {{0, -half}, {0, half}, {length, half}, {length, -half}};
    std::vector<DistanceField::Line> lines;
    for (size_t i = 0; i < 4; ++i)
        lines.push_back({corners[i], corners[(i + 1) % 4]});
    bool overlaps = false;
    return Keep(key, DistanceField::Draw(lines, ReachOf(large), overlaps), large);
}

const GlyphAtlas::Picture& GlyphAtlas::Keep(uint64_t key, const DistanceField& field, bool large) {
    if (field.texels.empty() || field.width > kPageSize || field.height > kPageSize) return m_pictures[key];
    Shelf& shelf = FindShelf(field.width, field.height);
    const int x = shelf.used, y = shelf.bottom;
    shelf.used += field.width;

    Texture* page = m_pages[shelf.layer / kLayersPerPage];
    constexpr uint8_t Color32::*kColors[] = {&Color32::r, &Color32::g, &Color32::b};
    const size_t color = shelf.layer % kLayersPerPage;
    std::vector<Color32> pixels = page->Pixels(x, y, field.width, field.height);
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i].*kColors[color] = field.texels[i];
    page->SetPixels(x, y, field.width, field.height, pixels);
    page->Apply();

    const auto scaled = [&](float scale) {
        return Rect{0, 0, static_cast<float>(field.width) * scale, static_cast<float>(field.height) * scale};
    };
    const float toUv = 1.0f / kPageSize, toFont = 1.0f / static_cast<float>(SizeOf(large));
    Picture picture{page, scaled(toUv), scaled(toFont), Vector4(0)};
    picture.uv.x = static_cast<float>(x) * toUv;
    picture.uv.y = static_cast<float>(y) * toUv;
    picture.box.x = static_cast<float>(field.left) * toFont;
    picture.box.y = static_cast<float>(field.bottom) * toFont;
    picture.reader[static_cast<int>(color)] = 1;
    picture.reader.w = static_cast<float>(2 * ReachOf(large)) * toUv;
    return m_pictures[key] = picture;
}

GlyphAtlas::Shelf& GlyphAtlas::FindShelf(int width, int height) {
    Shelf* best = nullptr;
    for (Shelf& shelf : m_shelves) {
        const bool fits = shelf.height >= height && shelf.height <= height + height / 4 + 4 &&
                          shelf.used + width <= kPageSize;
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    if (best) return *best;

    size_t layer = 0;
    while (layer < m_layers.size() && m_layers[layer] + height > kPageSize)
        ++layer;
    if (layer == m_layers.size()) {
        if (m_pages.size() == kMaxPages) {
            m_pictures.clear();
            m_pages.clear();
            m_layers.clear();
            m_shelves.clear();
            layer = 0;
        }
        m_pages.push_back(New<Texture>(kPageSize, kPageSize, "Glyphs"));
        m_pages.back()->SetPixels(0, 0, kPageSize, kPageSize,
                                  std::vector<Color32>(kPageSize * kPageSize, {0, 0, 0, 255}));
        m_layers.resize(m_layers.size() + kLayersPerPage, 0);
    }
    const int rounded = std::min((height + 3) / 4 * 4, kPageSize - m_layers[layer]);
    m_shelves.push_back({layer, m_layers[layer], rounded, 0});
    m_layers[layer] += rounded;
    return m_shelves.back();
}

}  // namespace Engine
