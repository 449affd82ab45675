#pragma once

#include <string>
#include <vector>

#include "base/Maths.h"
#include "engine/Sprite.h"

namespace Brindlemark {

/// What a field's part measures on this screen: the values are those for 4:3, 16:9 and 21:9.
float ForScreen(Vector3 values);

/// What a panel of the battlefield is drawn from. The type decides how.
class SlideDataBase : public Object {
  public:
    enum class Type { NORMAL, CAMP, PVE, MULTIEVENT_CAMP, SAGA, SIMPLE };
    Type TypeID() const { return m_typeID; }

    /// Takes a reference on the theme's bundle. Each panel that shows it has one.
    virtual void LoadFromBundle() {}
    virtual void UnloadBundle() {}

  protected:
    explicit SlideDataBase(Type type) : m_typeID(type) {}

  private:
    Type m_typeID;
};

/// A theme: the pictures of the bundle that is named like it. What the bundle lacks isn't drawn.
class SlideData : public SlideDataBase {
  public:
    TYPE_NAME(SlideData)
    explicit SlideData(std::string name) : SlideData(Type::NORMAL, std::move(name)) {}

    void LoadFromBundle() override;
    void UnloadBundle() final;

    std::string m_name;
    /// The picture that stands for it in menus.
    std::string Icon() const { return m_name + "_icon"; }

    Ref<Engine::Sprite> m_decorationSprite, m_crackRotatedSprite, m_borderSpriteTop, m_borderSpriteBottom;
    /// The ground is the first where the mask is bright, else the second.
    Ref<Engine::Texture> m_backgroundTextureTop, m_backgroundTextureBottom, m_backgroundMaskTexture;
    /// Covers what lies outside of the armies' places.
    Color m_solidColor{0, 0, 0, 0};

  protected:
    SlideData(Type type, std::string name) : SlideDataBase(type), m_name(std::move(name)) {}
    /// The first one whose name contains the text.
    Engine::Sprite* FindSprite(std::string_view text) const;
    /// All references go over to the new theme.
    void ChangeTheme(std::string name);
    std::vector<Ref<Engine::Sprite>> m_sprites;

  private:
    int m_references = 0;
};

/// The player's camp, whose theme goes with the rank, or the league.
class SlideDataCamp final : public SlideData {
  public:
    TYPE_NAME(SlideDataCamp)
    /// Below 0 for no league.
    explicit SlideDataCamp(int league);
    void LoadFromBundle() override;
    /// Answers whether it is another one.
    bool SetRank(int rank, int league);

    static std::string SlideName(int rank, int league);
    static float TentScale(int rank, int league);
    static Vector2 TentOffset(int rank, int league);

    Ref<Engine::Sprite> m_campRoadSprite, m_tentSprite;
    int m_rank = 0;

  private:
    int m_league;
};

/// The camp for events, or the one for battles that several players share.
class SlideDataEventCamp final : public SlideData {
  public:
    TYPE_NAME(SlideDataEventCamp)
    SlideDataEventCamp(Type type, std::string name) : SlideData(type, std::move(name)) {}
    void LoadFromBundle() override;

    Ref<Engine::Sprite> m_topDecorationSprite, m_bottomDecorationSprite, m_campRoadSprite, m_backgroundSprite;
};

/// The saga's map, whose theme goes with the region.
class SlideDataSagaMap final : public SlideData {
  public:
    TYPE_NAME(SlideDataSagaMap)
    SlideDataSagaMap() : SlideData(Type::SAGA, SlideName(0)) {}
    bool SetRegion(int region);
    static std::string SlideName(int region);

    int m_region = 0;
};

/// One picture, mirrored or not.
class SlideDataSimple final : public SlideDataBase {
  public:
    TYPE_NAME(SlideDataSimple)
    SlideDataSimple(Engine::Texture* tex2D, bool flipped)
        : SlideDataBase(Type::SIMPLE), m_tex2D(tex2D), m_flipped(flipped) {}

    Ref<Engine::Texture> m_tex2D;
    bool m_flipped;
};

/// Hands out battlefields by their names. The camps and the map are the same for all who ask.
class SlideDataManager {
  public:
    static constexpr const char *DEFAULT_SLIDE_NAME = "field_pineforest",
                                *DEFAULT_RAID_SLIDE_NAME = "field_fortress",
                                *DEFAULT_EVENT_SLIDE_NAME = "field_city", *CAMP_SLIDE_NAME = "field_camp",
                                *MULTIEVENT_CAMP_SLIDE_NAME = "field_multievent",
                                *PVE_CAMP_SLIDE_NAME = "field_camppve",
                                *GLOBAL_RAID_CAMP_SLIDE_NAME = "field_globalraidboss",
                                *SAGA_MAP_SLIDE_NAME = "field_saga";

    static void Initialize(int rank, int region, int league);
    static void Shutdown();

    /// The default one for an unknown name. Battlefields are new and not loaded yet.
    static SlideData* GetSlide(const std::string& slideName);
    static bool Contains(std::string_view slideName);
    /// One that is in use, but not that one.
    static std::string GetRandomSlideName(std::string_view exclude);
    static std::string GetNextSlideName(std::string_view currentName);

    static void PlayerRankedUp(int newRank);
    static void PlayerProgressedToNewRegion(int newRegion);

  private:
    static inline Ref<SlideDataCamp> m_homeSlideData;
    static inline Ref<SlideDataEventCamp> m_multiEventSlideData, m_pveSlideData, m_globalRaidSlideData;
    static inline Ref<SlideDataSagaMap> m_sagaSlideData;
};

}  // namespace Brindlemark
