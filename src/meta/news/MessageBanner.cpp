#include "meta/news/MessageBanner.h"

#include "content/ServerTexts.h"
#include "meta/widgets/WebPictures.h"
#include "ui/Screen.h"
#include "ui/draw/Drawers.h"
#include "ui/widgets/UITextGround.h"
#include "ui/widgets/WhenSeen.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

constexpr float kPlainHeight = 240;
constexpr const char* kBacking = "2D3A3A";

const BannerLook BannerLook::kInList{kPlainHeight, "ui_element_border_silver_", true, false};
const BannerLook BannerLook::kSticky{450, "ui_element_border_gold_", false, false};
const BannerLook BannerLook::kHeader{280, nullptr, false, true};

void UIMessageBanner::Construct(UIComponent* parent, Data::MessageDataObject* message, float width,
                                const BannerLook& look, bool isNew) {
    UICButton::Construct(parent, UIConfig::StoneMaterial());
    m_data = message;
    m_look = &look;
    m_isNew = isNew;
    m_lineHeight = BannerLook::kInList.HeightFor(width);
    Place({.width = width * World, .height = look.HeightFor(width) * World, .margins = 0});
    SetDrawHandler(look.isHeader ? UIDrawDelegate() : UIDrawHandlers::Filled(kBacking));
    New<UIWhenSeen>(this, Delegate<void()>(this, &UIMessageBanner::Fill));
}

void UIMessageBanner::Fill() {
    auto* picture = Add<UICanvas>(this, {.depth = -1});
    const bool isStrip = m_look == &BannerLook::kInList;
    picture->m_drawer =
        m_look->isHeader ? New<TextureDrawHandlerHeader>(m_data->bannerImage, *UIConfig::StoneMaterial())
        : isStrip        ? static_cast<IUIDrawer*>(New<TextureDrawHandlerSliced>(m_data->bannerImage))
                         : New<WebTextureDrawer>(m_data->bannerImage);
    if (m_look->frame) {
        auto* frame = Add<UICanvas>(this, {.depth = -3});
        frame->m_drawer = New<NineSliceDrawHandler>(m_look->frame, 0.2f * m_lineHeight, World);
    }

    const FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    if (!m_data->bannerText.empty()) {
        // Ends before the figures, who stand on the left.
        if (m_look->isHeader)
            Add<UITextGround>(this, {.width = 0.74 * ParentWidth,
                                     .height = 0.5 * ParentHeight,
                                     .align = {.x = 1},
                                     .offset = {-0.02, 0, ParentWidth},
                                     .depth = -3});
        auto* line = Add<UICanvas>(this, {.height = m_lineHeight * World,
                                          .margins = {0.36, 0.1, 0.01, 0.02, OwnWidth},
                                          .align = {.y = m_look->isHeader ? 0.5 : 1},
                                          .depth = -6});
        auto* text = New<UICTextbox>(line, FillIn(m_data->bannerText), font,
                                     m_look->isHeader ? Align::Left : Align::TopLeft);
        text->SetFontSize(0.36f, ParentHeight);
        text->SetMinMaxFontSize(0.2f, 0.36f);
    }
    if (m_look->hasAge) {
        const std::string age =
            I18n::Translate("format_x_time_ago", {AgeInWords(AgeOf(m_data->releaseTime)), ""});
        auto* line = Add<UICanvas>(this, {.width = 0.2 * ParentWidth,
                                          .height = 0.22 * ParentHeight,
                                          .align = {0, 0},
                                          .offset = {0.02, 0.01, ParentWidth},
                                          .depth = -6});
        New<UITextGround>(line);
        auto* text = Add<UICTextFitted>(line, {.depth = -1}, age, font);
        text->SetTextAlign(Align::Left);
        text->SetColor("fee498");
    }
    if (m_isNew) {
        auto* badge =
            Add<UICanvas>(this, {.width = 0.2 * ParentWidth,
                                 .height = 0.25 * m_lineHeight * World,
                                 .align = {1, 1},
                                 .offset = {-0.1 * m_lineHeight * World, -0.05 * m_lineHeight * World},
                                 .depth = -7});
        auto* text = New<UICTextFitted>(badge, I18n::Translate("NEW"), font);
        text->SetTextAlign(Align::Right);
        text->SetColor("E09A00");
        m_notification = badge;
    }
    Update();
}

void UIMessageBanner::RemoveNotification() {
    m_isNew = false;
    if (m_notification) m_notification->Destroy();
}

}  // namespace Brindlemark
