#pragma once

#include "common/Actions.h"
#include "data/Raid.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// The clans that have taken most of the world's boss, one after the other. A tap shows all of them.
class UITopClans final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UITopClans)
    static constexpr const char* ACTION = Actions::ACTION_TOP_GRB_CLAN_BUTTON;
    void Construct(UIComponent* parent, const std::vector<Ref<Data::GRBTopClan>>& clans);

  private:
    void AddClan(int place, const Data::GRBTopClan& clan);
    void StayAWhile();
    void ShowNext();

    std::vector<Handle<UICanvas>> m_rows;
    size_t m_shown = 0;
};

}  // namespace Brindlemark
