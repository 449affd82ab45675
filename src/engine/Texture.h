#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/Bytes.h"
#include "base/Maths.h"
#include "engine/Asset.h"
#include "engine/Device.h"
#include "engine/FileContent.h"

namespace Engine {

struct AssetSource;

/// One byte a channel; what pixel blocks are made of.
struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Color32&) const = default;
};

enum class Wrap { Clamp, Repeat };

/// With smaller versions, things that are drawn much smaller than their picture don't glitter when they move.
enum class SmallerVersions : uint8_t {
    None,
    Half,     ///< one of half the size: for figures that are drawn by the thousand, since it is read quickly
    Blended,  ///< two, which go over into each other
};

/// A picture that materials show; row 0 is the bottom one. Pixels stay readable, but those of a file lie in
/// memory only until the device has them: whoever asks later has them decoded anew.
class Texture : public Asset {
  public:
    TYPE_NAME(Texture)
    static constexpr std::string_view kEndings[] = {".png", ".jpg"};
    static Texture* Read(const AssetSource& source);

    /// From the bytes of a PNG or JPEG file; none, with a log line, when they are damaged.
    static Texture* FromPicture(ByteView bytes, std::string name);
    /// Decodes the file now, on whatever thread this is, instead of when the picture is first shown.
    void DecodeAhead() { FetchPixels(); }
    /// The same for several that are about to be shown, side by side: one after the other, a new screen's
    /// would hold up its first frame. Those that the device has already are passed over.
    static void DecodeTogether(std::vector<Texture*> pictures);
    bool IsOnDevice() const { return m_texture.Id() != 0; }
    /// Until somebody asks for them.
    void ForgetPixels();

    /// All clear.
    Texture(int width, int height, std::string name = {});

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    Wrap GetWrap() const { return m_wrap; }
    void SetWrap(Wrap wrap);
    /// Those of pictures from files are blended.
    SmallerVersions GetSmallerVersions() const { return m_smaller; }
    void SetSmallerVersions(SmallerVersions versions);

    /// The pixels of a block, row by row from its bottom left corner. Parts outside are clear.
    std::vector<Color32> Pixels(int x, int y, int width, int height) const;
    Color32 Pixel(int x, int y) const;
    /// Parts outside are left out. The change shows after Apply().
    void SetPixels(int x, int y, int width, int height, std::span<const Color32> pixels);
    void Apply() {
        m_applied = true;
        m_version = NextVersion();
    }
    /// No other picture has it, nor this one after a change that shows.
    uint64_t Version() const { return m_version; }

    /// PNG file bytes of the whole picture.
    Bytes ToPng() const;

    /// The device's texture, up to date; 0 for an empty one. For the drawing code.
    uint32_t DeviceTexture(bool withSmaller = false);
    /// The drawing code has changed the device's texture; pixels are read back when somebody asks for them.
    void MarkDrawnOn();

  protected:
    void Clear() override;

    int m_width, m_height;
    Wrap m_wrap = Wrap::Clamp;
    DeviceObject m_texture;

  private:
    static uint64_t NextVersion();
    void FetchPixels() const;
    void Upload();

    mutable FileContent m_file;             // as long as the picture is as it stands there
    mutable std::vector<Color32> m_pixels;  // none when the picture is clear, or those of the file
    mutable bool m_newerOnDevice = false;
    bool m_applied = false;
    SmallerVersions m_smaller = SmallerVersions::None;
    bool m_smallerAreOld = true;
    uint64_t m_version = NextVersion();
    struct Block {
        int left = 0, bottom = 0, right = 0, top = 0;
    };
    Block m_changed;  // what the device doesn't have yet
};

/// A picture that cameras draw into. No depth buffer, one sample, bilinear, clamped.
class RenderTexture final : public Texture {
  public:
    TYPE_NAME(RenderTexture)
    RenderTexture(int width, int height, std::string name = {});

    /// True when the device lost the picture, for example after the app was in the background.
    bool ContentsLost() const { return m_texture.IsLost(); }

    uint32_t DeviceFramebuffer();

  protected:
    void Clear() override;

  private:
    DeviceObject m_framebuffer;
};

}  // namespace Engine
