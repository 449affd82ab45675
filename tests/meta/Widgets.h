/*
 * Prepares what the lobby's widgets need before a test can make them: sprites, fonts, rules,
 * texts, a fixed time and a purse of resources. SetUp loads these in order and TearDown undoes
 * them, with the UI destroyed before the asset bundles are shut down. Widgets read their amounts
 * through Purse::Value, so a test changes what they show by changing the values in m_purse.
 */
#pragma once

#include "base/Document.h"
#include "content/AssetBundleManager.h"
#include "content/Content.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "engine/Audio.h"
#include "meta/widgets/ResourceBar.h"
#include "support/GameRules.h"
#include "ui/UITest.h"

namespace Brindlemark {

/// What a player has of each resource.
struct Purse : Object {
    ObservableValue* Value(std::string_view name) {
        // A resource that the purse lacks gives null. The value stays owned by the map, so the
        // pointer is good while the purse holds it.
        const Ref<ObservableValue>* value = m_values.Find(name);
        return value ? value->Get() : nullptr;
    }
    OrderedMap<std::string, Ref<ObservableValue>> m_values;
};

/// The lobby's widgets on a screen of usual size, with pictures, texts and a purse.
class WidgetsTest : public Installed<UITest> {
  protected:
    WidgetsTest() {
        // Set in the constructor, so that a derived fixture can choose another size before SetUp
        // runs.
        m_screenWidth = 1600;
        m_screenHeight = 900;
    }

    void SetUp() override {
        Installed<UITest>::SetUp();
        // Has to come before the resources below are asked for.
        Corbeline::AssetBundleManager::Initialize();
        Engine::Texture* atlas = ResourceManager::GetTexture(BM_RESOURCE::ui_atlas_Texture2D);
        // A copy of the material, so that setting the atlas on it leaves the shared one unchanged.
        auto* material = New<Engine::Material>(
            *ResourceManager::GetMaterial(RESOURCE_CORBELINE::UIAtlasMaterial_Material));
        material->SetMainTexture(atlas);
        SpriteS::AddSpriteSheet(
            CameraS::m_uiCamera, material,
            TextureAtlas::FromText(ResourceManager::GetTextAsset(BM_RESOURCE::ui_atlas_TextAsset)->Text()));
        TextMeshS::SetFallbackFontSpriteAsset(
            ResourceManager::GetResourcesByGroup<Engine::SpriteAtlas>(AssetGroup::TextSprites));
        GameRules::Set(
            R"({"energyRationsConfig": {"maxAmount": 20}, "banners": [{"bannerId": "plank-banner", "uiAssetName": "plank-banner"},
                                       {"bannerId": "iron-banner", "uiAssetName": "iron-banner"}],
                           "portraits": [{"portraitId": "profileKnight", "uiAssetName": "profileKnight"},
                                         {"portraitId": "profileWitch", "uiAssetName": "profileWitch"}],
                           "titles": [{"titleId": "default", "titleText": "Recruit"}]})");
        for (const auto& [name, amount] :
             {std::pair{"gems", 320}, {"coins", 12450}, {"eternite", 12}, {"energyRations", 3}})
            m_purse->m_values.Set(name, New<ObservableValue>(amount));
        // The path is relative and the result is used without a check, so the tests must run from
        // the directory that holds assets.
        const std::optional<Bytes> texts = Engine::Files::Read("assets/languages/en-US.json");
        I18n::SetLocale("en-US", ReadJson(AsText(*texts), true).value());
        // A fixed time keeps clocks and countdowns alike in each run, and with them the pictures.
        GameRules::SetTime("2026-05-01T12:00:00Z");
        CameraS::m_mainCamera->m_background = {0.42f, 0.56f, 0.3f, 1};
    }

    void TearDown() override {
        Player::NoteWidgets();
        // The purse and the texts are released before the UI that showed them is destroyed.
        m_purse = nullptr;
        I18n::SetLocale("en-US", {});
        UIManager::DestroyUI();
        Corbeline::AssetBundleManager::Shutdown();
        Installed<UITest>::TearDown();
        Engine::Audio::Close();
    }

    UICResourceBar* AddBar(UIComponent* parent) {
        return Add<UICResourceBar>(parent, {}, ResourceValues(m_purse, &Purse::Value));
    }

    /// All texts below a component.
    static std::string TextsOf(const UIComponent* component) {
        // Goes depth first, a component before its children, and ends each text with a bar: a text
        // "a" with a child "b" gives "a|b|". Tests can thus look for a whole text by its bars.
        std::string texts;
        if (const auto* text = dynamic_cast<const UITextBase*>(component)) texts = text->Text() + "|";
        for (const Ref<UIComponent>& child : component->m_childs)
            texts += TextsOf(child);
        return texts;
    }

    Ref<Purse> m_purse = New<Purse>();
    GameRules m_rules;
};

}  // namespace Brindlemark
