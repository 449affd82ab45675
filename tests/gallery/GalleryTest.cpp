/*
 * Runs the gallery for 90 frames without a window, so that its battle gets going, then compares
 * the picture.
 */
#include "gallery/Gallery.h"

#include "engine/Application.h"
#include "support/Picture.h"

using GalleryTest = PictureTest;

TEST_F(GalleryTest, AllThatCanBeDrawnMakesOneScreen) {
    Engine::Graphics::OpenOffScreen(1600, 900);
    BuildGallery();
    for (int frame = 0; frame < 90; ++frame)
        Engine::StepFrame(nullptr);
    EXPECT_TRUE(LooksLike("gallery"));
}
