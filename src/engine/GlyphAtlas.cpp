#include "engine/GlyphAtlas.h"

namespace Engine {

namespace {

GlyphAtlas* s_shared = nullptr;

constexpr int kPageSize = DistanceField::kMaxSize;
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

}  // namespace

GlyphAtlas* GlyphAtlas::Shared() {
    if (!s_shared) s_shared = New<GlyphAtlas>();
    return s_shared;
}

GlyphAtlas::~GlyphAtlas() {
    if (s_shared == this) s_shared = nullptr;
}

int& GlyphAtlas::IndexOf(uint32_t font, uint32_t glyph, bool large) {
    if (m_pages.size() > kMaxPages) {
        m_pages.clear();
        m_layers.clear();
        m_shelves.clear();
        m_pictures.clear();
        m_indices.clear();
    }
    const size_t table = size_t{font} * 2 + large;
    if (table >= m_indices.size()) m_indices.resize(table + 1);
    if (glyph >= m_indices[table].size()) m_indices[table].resize(glyph + 1, -1);
    return m_indices[table][glyph];
}

const GlyphAtlas::Picture& GlyphAtlas::Find(const FontFile& font, uint32_t glyph, bool large) {
    int& index = IndexOf(font.Number(), glyph, large);
    if (index >= 0) return m_pictures[static_cast<size_t>(index)];
    return Keep(index, font.Draw(glyph, SizeOf(large), ReachOf(large)), large);
}

const GlyphAtlas::Picture& GlyphAtlas::Bar(bool large) {
    int& index = IndexOf(0, 0, large);  // no font has that number
    if (index >= 0) return m_pictures[static_cast<size_t>(index)];
    const float length = static_cast<float>(SizeOf(large)) / 4, half = length / 8;
    const Vector2 corners[] = {{0, -half}, {0, half}, {length, half}, {length, -half}};
    std::vector<DistanceField::Line> lines;
    for (size_t i = 0; i < 4; ++i)
        lines.push_back({corners[i], corners[(i + 1) % 4]});
    bool overlaps = false;
    return Keep(index, DistanceField::Draw(lines, ReachOf(large), overlaps), large);
}

const GlyphAtlas::Picture& GlyphAtlas::Keep(int& index, const DistanceField& field, bool large) {
    index = static_cast<int>(m_pictures.size());
    Picture& picture = m_pictures.emplace_back();
    if (field.texels.empty()) return picture;
    Shelf& shelf = FindShelf(field.width, field.height);
    const int x = shelf.used, y = shelf.bottom;
    shelf.used += field.width;

    Texture* page = m_pages[shelf.layer / kLayersPerPage];
    constexpr uint8_t Color32::* kColors[] = {&Color32::r, &Color32::g, &Color32::b};
    const size_t color = shelf.layer % kLayersPerPage;
    std::vector<Color32> pixels = page->Pixels(x, y, field.width, field.height);
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i].*kColors[color] = field.texels[i];
    page->SetPixels(x, y, field.width, field.height, pixels);
    page->Apply();

    const float toUv = 1.0f / kPageSize, toFont = 1.0f / static_cast<float>(SizeOf(large));
    const float width = static_cast<float>(field.width), height = static_cast<float>(field.height);
    picture.page = page;
    picture.uv = {static_cast<float>(x) * toUv, static_cast<float>(y) * toUv, width * toUv, height * toUv};
    picture.box = {static_cast<float>(field.left) * toFont, static_cast<float>(field.bottom) * toFont,
                   width * toFont, height * toFont};
    picture.reader[static_cast<int>(color)] = 1;
    picture.reader.w = static_cast<float>(2 * ReachOf(large)) * toUv;
    return picture;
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
