#include "ui/widgets/Blocks.h"

#include "ui/materials/UIConfig.h"

namespace Corbeline {

UIComponent* IBlocksUIElement::AnchorOf(UIComponent* parent) {
    const auto* element = dynamic_cast<IBlocksUIElement*>(parent);
    // What comes late is added to the destroyed parent, and goes along with it.
    return element && element->m_uiAnchor ? element->m_uiAnchor.Get() : parent;
}

UIMaterial* IBlocksUIElement::MaterialOf(const UIComponent* parent, UIMaterial* given) {
    if (given) return given;
    const auto* element = dynamic_cast<const IBlocksUIElement*>(parent);
    return element && element->m_material ? element->m_material.Get() : UIConfig::DefaultMaterial();
}

}  // namespace Corbeline
