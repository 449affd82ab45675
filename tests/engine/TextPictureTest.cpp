#include "engine/TextRenderer.h"
#include "support/Picture.h"

using namespace Engine;

TEST_F(PictureTest, TextSizes) {
    Open(1400, 760, {0.95f, 0.95f, 0.95f, 1});
    float y = 370;
    for (const float size : {8, 10, 12, 16, 24, 48, 100, 200}) {
        TextRenderer* text = SceneObject::Create()->Add<TextRenderer>();
        text->m_text = "Varnhold battle, 1234567890 Tower";
        text->m_format.fontSize = size * 0.75f;
        text->m_format.box = {1380, size * 1.3f};
        text->m_look.color = kBlack;
        y -= size * 0.65f + 5;
        text->Owner()->SetPosition({0, y, 0});
        y -= size * 0.65f + 5;
    }
    EXPECT_TRUE(LooksLike("text_sizes"));
}
