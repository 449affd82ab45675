#pragma once

#include <cstdint>

#include "base/Maths.h"

// What the drawing code shares about the graphics device. Each of its steps binds what it needs itself and
// leaves bound whatever it used.

namespace Engine {

class RenderTexture;
class Texture;

namespace Device {

/// The open device's number, which no other one of this run has; 0 when none is open.
uint32_t Number();
/// Drawing is done by the processor: filling the screen costs more than draw calls.
bool IsSoftware();

/// Binds the screen or a texture as what is drawn to and read from. False when it is gone.
bool BindTarget(RenderTexture* target);
struct Size {
    int width = 0, height = 0;
};
/// In pixels that are drawn.
Size TargetSize(const RenderTexture* target);
/// Lets only a rectangle of the target change.
void ClipTo(Rect pixels);
/// Copies the whole screen to a place in a texture that is large enough, and back. The screen is bound then.
void CopyScreenTo(RenderTexture& texture, int x, int y);
void CopyToScreen(RenderTexture& texture, int x, int y);
/// Fills what the clip leaves.
void Clear(Color color);

/// Binds a texture for reading; none is white. What is drawn much smaller reads its smaller versions.
void BindTexture(int unit, Texture* texture, bool shrinks);

/// Adds to the frame's statistics.
void Count(int draws, int renderers, int triangles);

}  // namespace Device

/// A thing of the graphics device. It reads as 0 once the device that it was made on was closed or lost. Its
/// holder may go on any thread; the device takes it back when it draws next.
class DeviceObject {
  public:
    enum class Kind : uint8_t { Texture, Framebuffer, Buffer };

    DeviceObject() = default;
    DeviceObject(const DeviceObject&) = delete;
    DeviceObject& operator=(const DeviceObject&) = delete;
    ~DeviceObject() { Drop(); }

    /// Makes a new one; throws when no device is open.
    uint32_t Make(Kind kind);
    void Drop();
    uint32_t Id() const;
    /// True when there was one and the device lost it.
    bool IsLost() const { return m_id && !Id(); }

  private:
    uint32_t m_id = 0;
    uint32_t m_device = 0;
    Kind m_kind = Kind::Texture;
};

/// Binds a texture as what is read from, or as what is drawn to, for as long as it lives.
class TextureTarget {
  public:
    enum class Use : uint8_t { Read, Draw };

    TextureTarget(uint32_t texture, Use use);
    ~TextureTarget();
    TextureTarget(const TextureTarget&) = delete;
    TextureTarget& operator=(const TextureTarget&) = delete;

  private:
    uint32_t m_framebuffer = 0;
};

}  // namespace Engine
