#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "engine/Asset.h"
#include "engine/Renderer.h"

namespace Engine {

struct AssetSource;
struct SkeletonModel;
struct SkeletonPose;
class SkeletonMotion;

/// The pictures that a skeleton's skins are made of: named rectangles of one texture.
class SkeletonAtlas final : public Asset {
  public:
    TYPE_NAME(SkeletonAtlas)
    static constexpr std::string_view kEndings[] = {".atlas"};
    static SkeletonAtlas* Read(const AssetSource& source);

    explicit SkeletonAtlas(std::string name) : Asset(std::move(name)) {}

    /// None, with a log line, when the text is damaged. Skeletons are shown with the material unless they
    /// are given another one.
    static SkeletonAtlas* FromText(std::string_view text, Texture* texture, Material* material,
                                   std::string name);

    struct Region {
        std::string name;
        Rect uv;  ///< texture coordinates: the bottom left corner and the size
        /// The picture may be smaller than it was drawn, without its clear borders: the part that is left,
        /// in shares of the whole from the bottom left.
        Rect kept{0, 0, 1, 1};
    };
    /// The first region of that name, or none.
    const Region* Find(std::string_view name) const;
    Texture* GetTexture() const { return m_texture; }
    Material* GetMaterial() const { return m_material; }

  protected:
    void Clear() override;

  private:
    std::vector<Region> m_regions;
    Ref<Texture> m_texture;
    Ref<Material> m_material;
};

/// Which pictures hang on a skeleton. Skins can be put together from others of the same skeleton.
class SkeletonSkin final : public Object {
  public:
    TYPE_NAME(SkeletonSkin)
    explicit SkeletonSkin(std::string name) : m_name(std::move(name)) {}

    const std::string& Name() const { return m_name; }
    /// Takes over the other's pictures; where both have one, the other's wins.
    void Add(const SkeletonSkin& other);

    /// A picture's corners on its bone and in the texture, from the bottom left clockwise.
    struct Part {
        bool present = false;
        Vector2 corners[4], uvs[4];
    };
    /// By the index of SkeletonModel::pictures; short where the last ones are missing.
    std::vector<Part> m_parts;

  private:
    std::string m_name;
};

/// A skeleton with its skins and animations. assets/README.md describes the file.
class SkeletonData final : public Asset {
  public:
    TYPE_NAME(SkeletonData)
    static constexpr std::string_view kEndings[] = {".rig"};
    /// World units for each unit of the file.
    static constexpr float kImportScale = 0.0075f;
    /// With the atlas of the same path.
    static SkeletonData* Read(const AssetSource& source);

    /// None, with a log line, when the text is damaged. Pictures that the atlas lacks are not shown.
    static SkeletonData* FromText(std::string_view text, SkeletonAtlas* atlas, std::string name,
                                  float scale = kImportScale);
    /// An empty one.
    explicit SkeletonData(std::string name);
    ~SkeletonData() override;

    /// Of the whole figure in units of the file; times the import scale, in the world.
    float Width() const { return m_size.x; }
    float Height() const { return m_size.y; }
    float ImportScale() const { return m_scale; }

    /// -1 for a missing name.
    int FindBone(std::string_view name) const;
    SkeletonSkin* FindSkin(std::string_view name) const;
    const std::vector<Ref<SkeletonSkin>>& Skins() const { return m_skins; }
    bool HasAnimation(std::string_view name) const { return FindMotion(name) != nullptr; }
    std::vector<std::string> AnimationNames() const;

    SkeletonAtlas* Atlas() const { return m_atlas; }

    // For posing.
    const SkeletonModel& Model() const { return *m_model; }
    SkeletonMotion* FindMotion(std::string_view name) const;
    /// How long a figure takes to go over from one animation into another, in seconds.
    float BlendTime() const { return m_blendTime; }

  protected:
    void Clear() override;

  private:
    friend class SkeletonReader;

    std::unique_ptr<SkeletonModel> m_model;
    std::vector<Ref<SkeletonSkin>> m_skins;
    std::vector<Ref<SkeletonMotion>> m_motions;
    Ref<SkeletonAtlas> m_atlas;
    Vector2 m_size{0};
    float m_scale;
    float m_blendTime = 0.1f;
};

/// An animation that plays on one of a skeleton's tracks.
class SkeletonTrack final : public Object {
  public:
    TYPE_NAME(SkeletonTrack)
    SkeletonTrack(SkeletonMotion* motion, bool loop);

    const std::string& AnimationName() const;
    /// The animation's length: its end, in seconds.
    float Length() const;

    /// Seconds since the start, all rounds of a loop together, but for those of past hours; may be set to
    /// start elsewhere.
    float Time() const { return m_time; }
    void SetTime(float seconds);
    /// The place within the animation.
    float AnimationTime() const;
    bool IsLooping() const { return m_loop; }
    /// It has reached its end; a loop, for the first time.
    bool IsComplete() const { return m_time >= Length(); }

    /// 0 stands still.
    float m_timeScale = 1;

  private:
    friend class SkeletonAnimation;
    /// How often the end was reached by a time.
    int64_t RoundsAt(float time) const;
    /// For a loop that plays for days: its time would get too large to count frames.
    void ForgetRounds();

    Ref<SkeletonMotion> m_motion;
    bool m_loop;
    float m_time = 0;
    int64_t m_rounds = 0;  ///< ends that were told of
};

/// Shows a skeleton and plays its animations. Names that the skeleton lacks are ignored.
class SkeletonAnimation final : public Renderer {
  public:
    COMPONENT(SkeletonAnimation)

    /// A new object that shows the skeleton.
    static SkeletonAnimation* Create(SkeletonData* data, std::string name = {});
    SkeletonAnimation();
    SkeletonAnimation(const SkeletonAnimation& other);
    ~SkeletonAnimation() override;

    SkeletonData* Data() const { return m_data; }
    /// Shows another skeleton, initialised; none shows nothing.
    void SetData(SkeletonData* data);
    /// Begins anew: no listeners, the setup pose, the initial skin and animation.
    void Initialize();
    std::string m_initialSkin;
    std::string m_initialAnimation;
    bool m_loop = true;  ///< for the initial animation

    // --- Playing. Tracks count from 0; a higher one wins over lower ones where it moves the same bones.
    SkeletonTrack* Play(int track, std::string_view animation, bool loop);
    /// After what plays and waits on the track; a loop ends its round first.
    SkeletonTrack* Queue(int track, std::string_view animation, bool loop);
    /// What plays on the track, also after its end; none on an empty one.
    SkeletonTrack* Current(int track) const;

    /// At each end of an animation, after Update has moved all tracks.
    DelegateList<void(SkeletonTrack*)> m_onComplete;
    /// At the events that an animation names.
    DelegateList<void(SkeletonTrack*, const std::string&)> m_onEvent;

    /// Moves all tracks on. By 0 seconds, the animations that were set show at once, without a transition.
    void Update(float seconds);
    /// Off, the figure moves only by calls of Update.
    bool m_updatesItself = true;
    float m_timeScale = 1;

    // --- Looks.
    /// Shows at once; no slot has to be reset. Pictures that the skin lacks come from the skin "default".
    void SetSkin(SkeletonSkin* skin) { m_skin = skin; }
    void SetSkin(std::string_view name);
    SkeletonSkin* Skin() const { return m_skin; }
    bool m_flipX = false, m_flipY = false;
    /// Times the slots' colours, into the vertices; not multiplied by alpha.
    Color m_color = kWhite;

    // --- Bones. Positions are (0, 0) for an index that the skeleton lacks.
    /// Within the skeleton, flips included.
    Vector2 BonePosition(int index) const;
    /// Within the parent bone.
    Vector2 BoneLocalPosition(int index) const;

    Bounds WorldBounds() const override;
    void Draw(DrawList& list) override;

  private:
    struct Track {
        Ref<SkeletonTrack> current;
        std::vector<Ref<SkeletonTrack>> waiting;
    };
    struct Happening {
        Ref<SkeletonTrack> track;
        const std::string* event;  // none: the animation's end
    };

    void OnUpdate() override;
    void Unlink() override;
    void ReadFields(const TemplateFields& fields) override;
    Track& TrackAt(int track);
    void Advance(Track& track, float seconds, std::vector<Happening>& happenings);
    void BeginBlend();
    const SkeletonPose& Pose() const;
    const Mesh& Shown() const;

    mutable bool m_posed = false, m_meshed = false;
    float m_blendLeft = 0;
    Ref<SkeletonData> m_data;
    std::vector<Track> m_tracks;
    std::vector<float> m_blendFrom;
    Ref<SkeletonSkin> m_skin;

    // The pose and the mesh are made when somebody looks, for what was set then.
    struct Look {
        bool flipX, flipY;
        Color color;
        Ref<SkeletonSkin> skin;
        bool operator==(const Look&) const = default;
    };
    mutable std::unique_ptr<SkeletonPose> m_pose;
    mutable Ref<Mesh> m_mesh;
    mutable Look m_shown;
};

}  // namespace Engine
