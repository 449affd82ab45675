#pragma once

#include "meta/camp/CampGround.h"
#include "meta/saga/SagaNews.h"

namespace Brindlemark {

class UICSagaLevelNode;

/// The chapter of the saga that the player is in: a path with its encounters, painted on the camp's ground.
class UISagaMenu final : public UICampGround {
  public:
    TYPE_NAME(UISagaMenu)
    /// Lets news come to life.
    void Construct(UIComponent* container, Lobby* lobby, SagaNews news = SagaNews::None);

    /// In the order of the path. Chapters may have fewer than others.
    std::vector<Handle<UICSagaLevelNode>> m_levelButtons;

  private:
    void AddHeader();
    void AddPath();
    void AddStamps(UIComponent* path);
    void ShowNews(SagaNews news);
    static void DrawBanner(UIComponent* c);
    const Data::SagaProgress& Progress() const;
};

}  // namespace Brindlemark
