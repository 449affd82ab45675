#pragma once

/// Builds a scene that shows what the engine can draw, as a screen of the game might look: 1600 x 900 pixels.
/// Its battle goes on with the frames.
void BuildGallery();
