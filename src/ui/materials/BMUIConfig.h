#pragma once

#include <array>

#include "base/OrderedMap.h"
#include "framework/SpriteS.h"
#include "ui/materials/UIConfig.h"

/// How a currency or another thing that players collect is shown.
struct ResourceUIData {
    std::string frameName;
    /// Many of it, as a reward.
    std::string rewardFrameName;
    /// "/AddResource_" and this is played when there is more of it; "" for none.
    std::string soundEffectName;
    float scale = 1;
    /// It refills with time.
    bool hasTimer = false;
    FontColors fontColors = {};

    /// Looked up once, and kept in the fields below.
    Frame* GetFrame();
    Frame* GetRewardFrame();
    Ref<Frame> singleFrame = {}, rewardFrame = {};
};

/// The game's style sheet: the colours, sizes and pictures that its screens have in common. Eras are 1
/// Winter, 2 Elements, 3 Plaque, 4 Corrupted, 5 Festival of Veils and 6 Divination; rarities "bronze",
/// "silver" and "gold".
class BMUIConfig final : public UIConfig {
  public:
    TYPE_NAME(BMUIConfig)
    BMUIConfig();

    /// By the name under which data know the resource.
    static OrderedMap<std::string, ResourceUIData>& ResourceUIDatas();

#define COLORS(name, ...) static const FontColors name;
#include "ui/materials/TextColors.inc"
#undef COLORS
    /// That of TomeDescriptionBaseFontColor, for texts with colours of their own.
    static constexpr const char* TomeDescriptionColorString = "433F35";

    // --- Text styles.

#define STYLE(name, ...) static FontData name();
#define CHOICE(name, condition, ...) static FontData name(bool condition);
#include "ui/materials/TextStyles.inc"
#undef STYLE
#undef CHOICE
    /// From 1, the lowest, to 3.
    static FontData GetBannerTitleFontData(int tier);
    /// 1 was lost, 2 a draw, all else won.
    static FontData GetBattleEndResultFontData(int endResult);
    static FontData GetUnitLevelFontData(int unitLevel, bool isBoosted);
    static FontData GetTomeDescriptionTomeClassTextFontData(int tomeType);
    static FontData GetRarityFontData(std::string_view rarity);
    static FontData GetShopRarityFontData(std::string_view rarity);
    // 0 is light, 1 tinted, all else dark.
    static FontData GetSeasonRewardTitleFontData(int colorIndex);
    static FontData GetSeasonChestItemMultiplierFontData(int colorIndex);
    static FontData GetSeasonChestMmrThresholdFontData(int colorIndex);
    static FontData GetEraNameFontData(int eraNumber);
    static FontData GetEraThemedTextFontData();
    static Color GetEraThemeColor();

    // In colours that the caller chooses, as text.
    static FontData GetToolTipHeaderFontData(std::string color);
    static FontData GetToolTipContentFontData(std::string color);
    static FontData GetLeagueTopPercentFontData(std::string color);
    /// Leagues count from 0.
    static FontData GetLeagueTitleFontColors(int leagueNumber);
    static FontData GetCustomFontDataWithGradient(std::string topColor, std::string botColor);
    /// These keep the dark outline and shadow unless they get others.
    static FontData GetCustomFontDataWithOutline(std::string main, std::optional<std::string> outline = {});
    static FontData GetCustomFontDataWithOutlineAndShadow(std::string main, float shadowY,
                                                          std::optional<std::string> outline = {},
                                                          std::optional<std::string> shadow = {});
    static FontData GetCustomGradientFontDataWithOutlineAndShadow(std::string topColor, std::string botColor,
                                                                  float shadowY);
    static FontData TextOnlyPopUpMessageFont();
    static FontData GachaWagonTimerFontData();
    static FontData GetAdSequenceTimerFontData();

    // --- Sizes, as shares of what the components measure by.

    static constexpr float BannerContainerHeight = 0.17f;
    static constexpr RelativeTo BannerWidthRelativeTo = RelativeTo::ScreenWidth;
    static float BannerWidth();
    static constexpr float MainMenuLeftTopContentHeight = 0.15f;
    static constexpr float PrizeStateScreenHeight = 0.675f;
    static float BattleEndScreenHeight() { return UIManager::ScaleValueByAspectRatio(0.65f, 0.725f); }
    static float BattleEndScreenHeightEternal() { return UIManager::ScaleValueByAspectRatio(0.725f, 0.825f); }
    static constexpr float BattleEndResultTextCanvasHeight = 0.18f;
    static constexpr float BattleEndResultTextCanvasMarginTop = 0.08f;
    static float BattleMenuProgressBarHeight();
    static constexpr float ResourcesBarHeight = 0.05f;
    static constexpr float UnitInfoPopupAspectRatio = 0.9f;
    static constexpr float InventoryMinimumContainerAspectRatio = 0.2f;
    static constexpr float NotificationSize = 0.025f;
    static constexpr float QuestBlockRelativeWidth = 0.95f;
    static constexpr float QuestBlockHToWRatio = 0.15f;
    static float SelectedIconHeight() { return UIManager::ScaleValueByAspectRatio(0.04f, 0.085f); }
    static float LockSpriteSize() { return UIManager::ScaleValueByAspectRatio(0.04f, 0.07f); }

    // --- Eras.

    static std::string GetEraBackgroundBanner(int era);
    /// From the top to the bottom.
    static std::array<UIColor, 3> GetEraSpecificSeasonOverviewBackgroundColors(int era);
    /// These fit the banner's picture into its component.
    static void AdjustSeasonOverviewBannerGraphicsSize(UIComponent* component, int era);
    static void AdjustShopBannerGraphicsSize(UIComponent* component, int era);
    static float SeasonOverviewBannerNameYOffset(int era);
    static float ShopSeasonBannerTextsYOffset(int era);

    // --- Colours. Words that aren't known get one that shows it, or a plain one.

    static UIColor GetRarityColor(std::string_view rarity);
    /// From 0, common, to 4, legendary.
    static std::string GetRuneRarityFontColor(int rarity);
    /// By the kind of the tome's slot.
    static FontColors GetTomeClassFontColors(int tomeType);
    static const FontColors& GetUnitLevelBadgeFontColors(int level, bool isBoosted);

    static UIColor GetLeagueTitleDecorationTintColor(int league);

    // Flashes over rewards.
    static UIColor GetFragmentFlashColor(std::string_view rarity);
    static UIColor GetItemFlashColor(std::string_view rarity);
    static UIColor GetTomeFlashColor(std::string_view rarity);
    static UIColor GetResourceFlashColor(std::string_view resource);
    static const UIColor UnitUpgradeAndDeployFlashColor, UnitUpgradeBlingEffectColor,
        UnitUpgradeDefaultBiasColor;

    // What tints the flash over a picture.
    static UIColor GetBiasColorForArtifact(std::string_view rarity, std::string_view artifact);
    /// Of a battlefield, portrait or skin; white without one of its own.
    static UIColor GetItemBiasColor(const std::string& category, const std::string& item);

  private:
    OrderedMap<std::string, ResourceUIData> m_resourceUIDatas;
};
