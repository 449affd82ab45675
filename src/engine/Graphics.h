#pragma once

#include <cstdint>
#include <string>

#include "base/Maths.h"
#include "engine/Texture.h"

namespace Engine {

class Material;
class Mesh;

/// The graphics device: OpenGL ES 3, on a window's context or off-screen.
namespace Graphics {

/// Opens the device off-screen with a screen of that size, or changes the size of an open one; a window calls
/// Attach instead. Answers whether it worked.
bool OpenOffScreen(int width, int height);
/// Takes over the context that a window has made current, also when it comes back after having been lost.
bool Attach(int width, int height);
/// The picture keeps its form. In a window of another one it is shown between black bars.
void SetWindowSize(int width, int height);
/// Where the picture stands in a window, in pixels from the bottom left.
Rect PlaceInWindow(int width, int height);
/// Puts the picture into its window, unless it was drawn there.
void ScaleIntoWindow();
void Close();
bool IsOpen();

/// Of the screen in pixels; 1600 x 900 as long as there is none.
int Width();
int Height();
/// How many pixels are drawn for each of these, in a row: a card draws as many as a larger window has.
float Sharpness();
void SetSharpness(float sharpness);

/// Draws all working cameras. Called once per frame by the loop, only for frames that somebody sees.
void DrawFrame();

/// Where DrawNow, Clear and ReadPixels work; null is the screen.
void SetTarget(RenderTexture* target);
RenderTexture* Target();
void Clear(Color color);
/// Draws one mesh at once, in the target's pixels from the bottom left.
void DrawNow(const Mesh& mesh, const Material& material, const Matrix4& toPixels);

/// Copies a rectangle on the device to a place in `to`, which reads it back when its pixels are asked for.
void Copy(Texture& from, Rect rect, Texture& to, int x, int y);
/// Copies a rectangle of the current target into the texture's bottom left corner.
void CopyTarget(Rect rect, Texture& to);
/// The pixels of the current target, row 0 at the bottom.
Texture* ReadPixels(Rect rect);

/// Whether somebody watches, so that pictures and shaders are made ready before they are drawn for the first
/// time. Tests draw few frames and save that time.
inline bool isWatched = true;

/// What a player sees now, as a PNG file. Answers whether it was written. With a window, call it before the
/// window shows the frame.
bool SaveScreen(const std::string& path);

/// What the last DrawFrame took.
struct Statistics {
    int draws = 0;
    int renderers = 0;
    int triangles = 0;
};
const Statistics& LastFrame();

}  // namespace Graphics
}  // namespace Engine
