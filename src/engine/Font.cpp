#include "engine/Font.h"

#include "base/Log.h"
#include "base/Text.h"
#include "engine/FontFile.h"
#include "engine/Material.h"
#include "engine/Resources.h"
#include "engine/WordLines.h"

namespace Engine {

namespace {

/// Texts that change all the time would fill the memory with words.
constexpr size_t kMaxWords = 8192;

}  // namespace

FontAsset* FontAsset::Read(const AssetSource& source) {
    FontAsset* font = New<FontAsset>();
    try {
        WordLines line(source.Text());
        while (line.Next()) {
            const std::string_view kind = line.Word(0, "");
            if (kind == "dilation") {
                font->m_dilation = line.Number(1, "dilation");
                continue;
            }
            for (size_t i = 1; i < line.Count(); ++i) {
                const std::string word(line.Word(i, "name"));
                if (kind == "file") {
                    font->m_sources.insert(font->m_sources.begin(), {word, nullptr});
                } else if (kind == "fallback") {
                    font->m_sources.push_back({word, nullptr});
                } else if (kind == "feature") {
                    font->m_features.push_back(word);
                } else {
                    line.Fail("a font has no \"" + std::string(kind) + "\"");
                }
            }
        }
    } catch (const std::exception& problem) {
        LogError("font \"" + source.path + "\": " + problem.what());
        return nullptr;
    }
    return font;
}

}  // namespace Engine
