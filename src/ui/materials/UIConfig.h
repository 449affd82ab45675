/*
 * Holds one of each panel material and passes requests for text styles on to them. The static
 * methods all work on the instance in UIManager::m_config, which must be set before a shared
 * material is needed. A style getter picks the material, the default one for null, and leaves it
 * to that material to merge the changes with its own font, size and colours. BMUIConfig derives
 * from this class and builds most of its styles on these getters.
 */
#pragma once

#include "ui/materials/UIMaterialStone.h"
#include "ui/materials/UIMaterialWood.h"

/// The panel materials that all screens share. The game makes one at its start and gives it to UIManager.
class UIConfig : public Object {
  public:
    TYPE_NAME(UIConfig)

    static UIMaterial* DefaultMaterial() { return UIManager::m_config->m_defaultMaterial; }
    static UIMaterialStone* StoneMaterial() { return UIManager::m_config->m_stoneMaterial; }
    static UIMaterialWood* WoodMaterial() { return UIManager::m_config->m_woodMaterial; }
    static UIMaterialMilkGlass* MilkGlassMaterial() { return UIManager::m_config->m_milkGlassMaterial; }
    static UIMaterialWoodGRB* GRBMaterial() { return UIManager::m_config->m_grbMaterial; }

    // Styles of a material, or of the default one.

    static FontData GetHeaderFontData(const UIMaterial* _uiMaterial = nullptr,
                                      const FontChanges& _changes = {}) {
        return OrDefault(_uiMaterial)->GetHeaderFontData(_changes);
    }
    static FontData GetSubHeaderFontData(const UIMaterial* _uiMaterial = nullptr,
                                         const FontChanges& _changes = {}) {
        return OrDefault(_uiMaterial)->GetSubHeaderFontData(_changes);
    }
    static FontData GetBodyFontData(const UIMaterial* _uiMaterial = nullptr,
                                    const FontChanges& _changes = {}) {
        return OrDefault(_uiMaterial)->GetBodyFontData(_changes);
    }
    static FontData GetSmallFontData(const UIMaterial* _uiMaterial = nullptr,
                                     const FontChanges& _changes = {}) {
        return OrDefault(_uiMaterial)->GetSmallFontData(_changes);
    }
    static FontData GetButtonFontData(const UIMaterial* _uiMaterial = nullptr,
                                      const FontChanges& _changes = {}) {
        return OrDefault(_uiMaterial)->GetButtonFontData(_changes);
    }

    // Made before the constructor body of a derived class runs, so that body can already restyle
    // them through the members; the static getters work only once m_config is set.
    Ref<UIMaterial> m_defaultMaterial = New<UIMaterial>();
    Ref<UIMaterialStone> m_stoneMaterial = New<UIMaterialStone>();
    Ref<UIMaterialWood> m_woodMaterial = New<UIMaterialWood>();
    Ref<UIMaterialMilkGlass> m_milkGlassMaterial = New<UIMaterialMilkGlass>();
    Ref<UIMaterialWoodGRB> m_grbMaterial = New<UIMaterialWoodGRB>();

  private:
    // The default is looked up only for null, so a material that is passed in doesn't need
    // m_config.
    static const UIMaterial* OrDefault(const UIMaterial* material) {
        return material ? material : DefaultMaterial();
    }
};
