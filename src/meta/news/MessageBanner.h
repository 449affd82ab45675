#pragma once

#include "data/News.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// How a message's picture and title are shown: in the list, at its top, or over the message itself.
struct BannerLook {
    float height;       ///< in pixels, of a banner that is 1,814 wide
    const char* frame;  ///< none for no frame
    bool hasAge;
    bool isHeader;
    static const BannerLook kInList, kSticky, kHeader;

    static constexpr float kWidth = 1814;
    float HeightFor(float width) const { return width * height / kWidth; }
};

class UIMessageBanner final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIMessageBanner)
    void Construct(UIComponent* parent, Data::MessageDataObject* message, float width, const BannerLook& look,
                   bool isNew = false);
    void RemoveNotification();

  private:
    void Fill();

    Link<Data::MessageDataObject> m_data{Self()};
    const BannerLook* m_look = nullptr;
    float m_lineHeight = 0;
    bool m_isNew = false;
    Handle<UIComponent> m_notification;
};

}  // namespace Brindlemark
