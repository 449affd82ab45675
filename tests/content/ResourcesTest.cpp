/*
 * Looks assets up by table row, by name and by group, and reads the log to see which lookups
 * complained. Both tests share the content fixture under a name that suits their titles.
 */
#include "content/Content.h"
#include "content/ResourceManager.h"

namespace {

using AssetTables = ContentTest;

TEST_F(AssetTables, LeadToAssetsByRowAndName) {
    const Ref<Engine::Material> units = ResourceManager::GetMaterial(BM_RESOURCE::CharacterMaterial_Material);
    ASSERT_TRUE(units);
    // Row and name must lead to the same object, not to two copies of it.
    EXPECT_EQ(ResourceManager::GetMaterial("CharacterMaterial_Material"), units.Get());
    EXPECT_NE(ResourceManager::GetObjectTemplate(std::string("AppearEffect") + "_Template"), nullptr);
    EXPECT_NE(ResourceManager::GetShader("OptimizedSDFShader_Shader"), nullptr);
    EXPECT_NE(ResourceManager::GetFont(RESOURCE_CORBELINE::MikadoBoldSDF_FontAsset), nullptr);
    EXPECT_EQ(ResourceManager::GetMaterial("OptimizedSDFShader_Shader"), nullptr) << "of another kind";

    // Two assets of different kinds may share one path, so a path doesn't identify an asset.
    EXPECT_EQ(ResourceManager::GetAssetInfoByName("ui_atlas_TextAsset")->path,
              ResourceManager::GetAssetInfoByName("ui_atlas_Texture2D")->path);
    EXPECT_EQ(ResourceManager::GetResourcesByGroup<Engine::Material>(AssetGroup::Lobby).size(), 2u);
    EXPECT_EQ(m_log.Text(), "");
}

TEST_F(AssetTables, GiveNothingForWhatIsMissingAndSaySoOnce) {
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(ResourceManager::GetObjectTemplate("Unheard_Template"), nullptr);
        EXPECT_EQ(ResourceManager::GetTexture(RESOURCE_FRAMEWORK::Line8Gradient2Dif_Texture2D), nullptr);
    }
    // Both lookups ran twice and returned null both times, yet each name is logged once.
    EXPECT_EQ(Logged("Unheard_Template"), 1);
    EXPECT_EQ(Logged("Line8Gradient2Dif"), 1);
}

}  // namespace
