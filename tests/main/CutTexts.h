#pragma once

#include <string>
#include <utility>

#include "engine/TextRenderer.h"
#include "framework/TextMeshS.h"
#include "meta/widgets/FindShown.h"
#include "ui/widgets/UITextbox.h"

namespace Brindlemark {

/// The first text on the screen whose end is missing because there is too little room; none as a rule.
inline std::string CutText() {
    const auto isCut = [](const UIComponent* component) {
        const auto* text = dynamic_cast<const UITextBase*>(component);
        if (!text || text->Text().empty()) return false;
        Engine::TextRenderer& shown = *text->m_tmc->m_textMesh;
        const float width = shown.TextBounds().width;
        const auto overflow = std::exchange(shown.m_format.overflow, Engine::TextOverflow::Show);
        const bool hasMore = shown.TextBounds().width > width + 1;
        shown.m_format.overflow = overflow;
        return hasMore;
    };
    const auto* text = dynamic_cast<const UITextBase*>(FindShown(isCut));
    return text ? text->Text() : "";
}

}  // namespace Brindlemark
