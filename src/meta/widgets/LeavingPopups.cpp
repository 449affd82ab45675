#include "meta/widgets/LeavingPopups.h"

#include "framework/TweenS.h"
#include "ui/core/UILayer.h"

namespace Brindlemark {

void EndLeavingPopups() {
    const std::vector<Ref<UILayer>> layers = UIManager::m_uiLayers;
    for (const Ref<UILayer>& layer : layers)
        if (layer->m_outTween && !(layer->m_nonHideable && layer->m_nonDisableable)) layer->DestroyNow();
}

}  // namespace Brindlemark
