#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

namespace Data {
class TitleDataObject;
}

/// A player's title. Those of a higher tier stand between ornaments.
class UICTitleText final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(UICTitleText)
    void Construct(UIComponent* parent, const std::string& text, int tierLevel);
};

/// That of a place on the ranked ladder.
class UICRankedTitleText final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(UICRankedTitleText)
    void Construct(UIComponent* parent, const std::string& text, int tierLevel);
    static const char* GetRankedTitleFontColor(int rankValue);
};

/// That of a league, with its tier as a Roman number between two ornaments.
class UICLeagueTitleTextWithDecorations final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(UICLeagueTitleTextWithDecorations)
    void Construct(UIComponent* parent, const std::string& text, int leagueNumber, int tier);
    static std::string AddSuffixToTitle(const std::string& prefix, int tier);

    Handle<Corbeline::UICSpriteFitted> leftSprite, rightSprite;

  private:
    void AddDecoration(Handle<Corbeline::UICSpriteFitted>& sprite, const std::string& picture,
                       int leagueNumber, bool isLeft);
};

/// The fitting one of these for a title, in the given words. The title may be none.
UITextBase* AddTitleText(UIComponent* parent, const Data::TitleDataObject* title, const std::string& text,
                         int tier);

/// A title on a banner, as players choose or win it.
class UICTitleBanner final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UICTitleBanner)
    /// Without a title there is just the banner.
    void Construct(UIComponent* parent, const Data::TitleDataObject* title, int tierLevel = 0,
                   bool unlocked = true, const std::string& graphicsName = "rankprize_banner");
};

}  // namespace Brindlemark
