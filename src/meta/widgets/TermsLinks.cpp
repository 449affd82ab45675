#include "meta/widgets/TermsLinks.h"

#include "content/I18n.h"
#include "content/Pages.h"
#include "engine/RichText.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

void AddTermsLinks(UIComponent* parent, const UIPlace& place) {
    auto* row = Add<UICanvas>(parent, place);
    for (const auto& [align, title, address] :
         {std::tuple(0.0f, "Terms of Service", "terms_of_service_url"),
          std::tuple(1.0f, "privacy_policy_text", "privacy_policy_url")}) {
        auto* half = Add<UICanvas>(row, {.width = 0.48 * ParentWidth, .align = {.x = align}});
        half->SetTouchable();
        half->SetHitAction({half, [address] { Corbeline::OpenPage(address); }});
        auto* text =
            New<Corbeline::UICTextFitted>(half, I18n::Translate(title), BMUIConfig::GetQuestNameFontData());
        text->SetFontColors({.color = "9fd8f5"});
        text->SetFontStyle(Engine::TextStyle::Underline);
    }
}

}  // namespace Brindlemark
