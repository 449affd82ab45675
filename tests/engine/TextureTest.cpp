#include "engine/Texture.h"

#include "engine/DevicePixels.h"
#include "support/Damage.h"
#include "support/Picture.h"

using namespace Engine;

namespace {

constexpr Color32 kRed{255, 0, 0, 255}, kBlue{0, 0, 255, 255}, kFaint{255, 0, 0, 51};

Bytes JpegBytes() {
    return *Files::Read("tests/pictures/red_over_blue.jpg");
}

Texture* Filled(int width, int height, Color32 color) {
    Texture* texture = New<Texture>(width, height);
    texture->SetPixels(0, 0, width, height,
                       std::vector<Color32>(static_cast<size_t>(width) * static_cast<size_t>(height), color));
    texture->Apply();
    return texture;
}

}  // namespace

TEST(TextureTest, PicturesKeepTheirPixels) {
    Texture* texture = New<Texture>(3, 2);
    const std::vector<Color32> pixels{kRed, kBlue, kFaint, {}, kRed, {1, 2, 3, 4}};
    texture->SetPixels(0, 0, 3, 2, pixels);
    const Texture* read = Texture::FromPicture(texture->ToPng(), "copy");
    ASSERT_NE(read, nullptr);
    EXPECT_EQ(read->Name(), "copy");
    EXPECT_EQ(read->Pixels(0, 0, 3, 2), pixels);

    const Texture* photo = Texture::FromPicture(JpegBytes(), "photo");
    ASSERT_NE(photo, nullptr);
    EXPECT_GT(photo->Pixel(3, 7).r, 200) << "the top row is the last one";
    EXPECT_GT(photo->Pixel(3, 0).b, 200);
}

TEST(TextureTest, DamagedPicturesAreRefused) {
    const Bytes png = Filled(40, 40, kFaint)->ToPng(), jpeg = JpegBytes();
    Bytes flipped = png, huge = png;
    flipped[png.size() / 2] ^= 0x10;
    huge[16] = 0x7F;
    const std::pair<const char*, Bytes> cases[] = {
        {"nothing", {}},
        {"text", {'h', 'e', 'l', 'l', 'o', ' ', 'w', 'o', 'r', 'l', 'd'}},
        {"half a PNG", {png.begin(), png.begin() + static_cast<ptrdiff_t>(png.size() / 2)}},
        {"a PNG with a wrong bit", flipped},
        {"a PNG of absurd size", huge},
        {"half a JPEG", {jpeg.begin(), jpeg.end() - 40}},
    };
    for (const auto& [what, bytes] : cases)
        EXPECT_EQ(Texture::FromPicture(bytes, what), nullptr) << what;
}

TEST(TextureTest, DamagedBytesNeverCrash) {
    Random random(3);
    int read = 0;
    for (const Bytes& sound : {Filled(20, 20, kFaint)->ToPng(), JpegBytes()}) {
        for (int i = 0; i < 2000; ++i) {
            const Texture* texture = Texture::FromPicture(Damaged(sound, random), "damaged");
            if (texture) read += texture->Width() > 0 && texture->Pixels(0, 0, 1, 1).size() == 1;
            if (i % 100 == 0) EndFrame();
        }
    }
    EXPECT_LT(read, 3000);
}

TEST(TextureTest, BlocksMayReachOutside) {
    Texture* texture = Filled(4, 4, kRed);
    texture->SetPixels(3, -1, 2, 2, std::vector<Color32>{kBlue, kBlue, kFaint, kBlue});
    EXPECT_EQ(texture->Pixel(3, 0), kFaint);
    EXPECT_EQ(texture->Pixel(3, 1), kRed);
    EXPECT_EQ(texture->Pixels(3, 0, 2, 1), (std::vector<Color32>{kFaint, {}}));
    EXPECT_EQ(texture->Pixel(4, 0), Color32{});
    EXPECT_THROW(texture->SetPixels(0, 0, 4, 4, std::vector<Color32>(3)), std::invalid_argument);
}

TEST_F(PictureTest, PixelsThatTheBuildHasMadeReadyLookLikeTheirPicture) {
    Open(16, 16);
    const std::string file = Files::ShippedFolder() + "/ui/inline_atlas";
    const auto shown = [](Texture& picture) {
        Texture* copy = New<Texture>(picture.Width(), picture.Height());
        const Vector2 size(copy->Width(), copy->Height());
        Graphics::Copy(picture, {0, 0, size.x, size.y}, *copy, 0, 0);
        return copy->Pixels(0, 0, copy->Width(), copy->Height());
    };
    Texture* ready = Resources::Load<Texture>("UI/inline_atlas");
    Texture* picture = Texture::FromPicture(*Files::Read(file + ".png"), "picture");
    EXPECT_TRUE(shown(*ready) == shown(*picture));
    EXPECT_TRUE(ready->Pixels(0, 0, ready->Width(), ready->Height()) == shown(*picture));

    const Bytes whole = *Files::Read(file + ".pixels");
    EXPECT_EQ(DevicePixels::Read(whole).width, picture->Width());
    Bytes wider = whole;
    ++wider[8];
    EXPECT_TRUE(DevicePixels::Read(wider).pixels.empty());
    EXPECT_TRUE(DevicePixels::Read(ByteView(whole).first(whole.size() - 4)).pixels.empty());
    EXPECT_TRUE(DevicePixels::Read(ByteView(whole).first(5)).pixels.empty());
}

// Sprites of many bundles are packed into one texture in this way.
TEST_F(PictureTest, CopiesOnTheDeviceReachThePixels) {
    Open(16, 16);
    Texture* packed = New<Texture>(8, 8);
    Texture* sprite = Filled(4, 4, kRed);
    sprite->SetPixels(1, 1, 1, 1, std::vector<Color32>{kFaint});
    Graphics::Copy(*sprite, {1, 1, 3, 3}, *packed, 6, 2);
    EXPECT_EQ(packed->Pixels(5, 2, 3, 1), (std::vector<Color32>{{}, kFaint, kRed}));

    // Pixels set later join what was copied.
    packed->SetPixels(0, 0, 1, 1, std::vector<Color32>{kBlue});
    packed->Apply();
    Texture* again = New<Texture>(8, 8);
    Graphics::Copy(*packed, {0, 0, 8, 8}, *again, 0, 0);
    EXPECT_EQ(again->Pixel(0, 0), kBlue);
    EXPECT_EQ(again->Pixel(7, 2), kRed);
}

TEST_F(PictureTest, ClearPixelsLeaveNoSeamsWhereColoursMix) {
    Open(60, 60, {1, 0, 0, 1});
    Texture* texture = New<Texture>(5, 5);  // clear black, with a red middle
    texture->SetPixels(1, 1, 3, 3, std::vector<Color32>(9, kRed));
    texture->Apply();
    SpriteRenderer* sprite = SceneObject::Create()->Add<SpriteRenderer>();
    sprite->m_sprite = New<Sprite>(texture, Rect{0, 0, 5, 5}, "", Vector2(0.5f), 0.1f);
    sprite->Owner()->SetLocalEuler({0, 0, 30});
    Graphics::DrawFrame();
    EXPECT_EQ(Differences(*Screen(), *Filled(60, 60, kRed), nullptr, 1), 0);
}

TEST_F(PictureTest, TexturesOutliveTheDevice) {
    Open(16, 16);
    const Ref<Texture> texture = Filled(4, 4, kFaint);
    const Ref<RenderTexture> target = New<RenderTexture>(4, 4);
    Graphics::SetTarget(target);
    Graphics::Clear({0, 0, 1, 1});
    EXPECT_EQ(target->Pixel(2, 2), kBlue);
    EXPECT_FALSE(target->ContentsLost());
    texture->DeviceTexture();

    Graphics::Close();
    EXPECT_TRUE(target->ContentsLost());
    ASSERT_TRUE(Graphics::OpenOffScreen(16, 16));
    Texture* copy = New<Texture>(4, 4);
    Graphics::Copy(*texture, {0, 0, 4, 4}, *copy, 0, 0);
    EXPECT_EQ(copy->Pixel(1, 1), kFaint);
    Graphics::SetTarget(target);
    Graphics::Clear({1, 0, 0, 1});
    EXPECT_FALSE(target->ContentsLost());
    EXPECT_EQ(target->Pixel(0, 0), kRed);
}

TEST_F(PictureTest, ATextureThatIsFirstShownWhileACameraDrawsChangesNothingElse) {
    Camera* camera = Open(40, 20, {0, 0, 1, 1});
    camera->m_viewport = {0, 0, 0.5f, 1};
    for (const int z : {2, 1}) {
        SpriteRenderer* sprite = SceneObject::Create()->Add<SpriteRenderer>();
        Texture* texture = z == 2 ? New<RenderTexture>(4, 4) : Filled(64, 64, kRed);
        sprite->m_sprite = New<Sprite>(texture, Rect{0, 0, 4, 4}, "", Vector2(0.5f), 0.1f);
        sprite->Owner()->SetPosition({0, 0, z});
    }
    Graphics::DrawFrame();
    EXPECT_EQ(Screen()->Pixel(10, 10), kRed);
    EXPECT_EQ(Screen()->Pixel(30, 10), (Color32{0, 0, 0, 255})) << "outside of the viewport";
}
