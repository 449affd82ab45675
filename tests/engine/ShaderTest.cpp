/*
 * Reads shaders from short texts, draws with them on a tiny screen that nobody sees and compares a
 * pixel near the middle with colors worked out by hand. Texts with mistakes must give no shader
 * and one line in the log, which the fixture's reader collects. The last test loads the shaders
 * and materials that ship with the game and expects a silent log.
 */
#include "engine/ShaderCode.h"

#include "engine/Files.h"
#include "support/LogReader.h"
#include "support/Picture.h"

using namespace Engine;

namespace {

Shader* FromText(std::string_view text) {
    return Shader::Read({"test", ".shader", Bytes(text.begin(), text.end())});
}

/// What a shader shows in the middle of the screen over black.
Color32 Shown(const Material* material) {
    Graphics::Clear(kBlack);
    // The quad is far larger than the screen of 8 by 8, so the pixel read below is covered
    // whatever the shader does.
    Graphics::DrawNow(*Mesh::Quad(100, 100), *material, Matrix4(1));
    return PictureTest::Screen()->Pixel(4, 4);
}

class ShaderTest : public PictureTest {
  protected:
    void SetUp() override { Graphics::OpenOffScreen(8, 8); }
    LogReader m_log;
};

}  // namespace

TEST_F(ShaderTest, ValuesComeFromTheMaterialOrAreTheDefaults) {
    Material* material = New<Material>(FromText(R"(
float _Red 0.2
float _Green
color _Blue 0 0 1
float _Third 0.4
float _Fourth
float _Fifth 1
---
vec4 Pixel() { return vec4(_Red, _Green + _Third * 0.5, _Blue.b * _Fifth, _Blue.a) * color; })"));
    // Red is 0.2 * 255 = 51. Green has no default in the text and counts as 0, which leaves 0.4 *
    // 0.5 = 0.2, again 51. The color was given three numbers, so its alpha is 1 and nothing of the
    // black shows through.
    EXPECT_EQ(Shown(material), (Color32{51, 51, 255, 255}));
    material->m_properties.SetFloat("_Green", 0.6f);
    material->m_properties.SetFloat("_Fifth", 0.4f);
    material->SetMainColor({0, 1, 1, 0.5f});
    // Green is 0.6 + 0.4 * 0.5 = 0.8 and blue 1 * 0.4. The main color takes away the red and
    // halves the rest through its alpha over black: 204 becomes 102 and 102 becomes 51.
    EXPECT_EQ(Shown(material), (Color32{0, 102, 51, 255}));
}

TEST_F(ShaderTest, PicturesBlendInFourWays) {
    // The source is (0.8, 0.4, 0) with alpha 0.5 over a grey of 0.4. For red, "alpha" gives 0.8 *
    // 0.5 + 0.4 * 0.5 = 0.6 or 153, "add" gives 0.4 + 0.8 * 0.5 = 0.8 or 204, "multiply" gives 0.4
    // * (0.8 * 0.5 + 0.5) = 0.36 or 92, and "opaque" ignores the alpha.
    const std::pair<const char*, Color32> cases[] = {
        {"alpha", {153, 102, 51, 255}},
        {"add", {204, 153, 102, 255}},
        {"multiply", {92, 71, 51, 255}},
        {"opaque", {204, 102, 0, 255}},
    };
    for (const auto& [blend, expected] : cases) {
        const std::string text =
            std::string("blend ") + blend + "\n---\nvec4 Pixel() { return vec4(0.8, 0.4, 0, 0.5); }";
        const Material* material = New<Material>(FromText(text));
        Graphics::Clear({0.4f, 0.4f, 0.4f, 1});
        Graphics::DrawNow(*Mesh::Quad(100, 100), *material, Matrix4(1));
        const Color32 shown = Screen()->Pixel(4, 4);
        // A difference of up to 2 in 255 is let through for rounding.
        EXPECT_TRUE(std::abs(shown.r - expected.r) < 3 && std::abs(shown.g - expected.g) < 3 &&
                    std::abs(shown.b - expected.b) < 3)
            << blend << ": " << int{shown.r} << " " << int{shown.g} << " " << int{shown.b};
    }
}

TEST_F(ShaderTest, MidGreyLeavesTintedPicturesAsTheyAre) {
    struct Case {
        const char* colors;
        bool tints;
        int expected;
    };
    // Tints count double, so that 0.5 means unchanged: 0.4 shows as 0.8 or 204, plain values as
    // 102. With "mesh" the flag of the mesh decides, while "tints" and "values" overrule it.
    constexpr Case kCases[] = {{"mesh", false, 102}, {"mesh", true, 204},    {"tints", false, 204},
                               {"tints", true, 204}, {"values", false, 102}, {"values", true, 102}};
    for (const Case& test : kCases) {
        const Material* material = New<Material>(
            FromText(std::string("colors ") + test.colors + "\n---\nvec4 Pixel() { return color; }"));
        Mesh* mesh = Mesh::Quad(100, 100);
        mesh->m_colors.assign(4, {0.4f, 0.4f, 0.4f, 1});
        mesh->m_colorsAreTints = test.tints;
        Graphics::DrawNow(*mesh, *material, Matrix4(1));
        EXPECT_EQ(Screen()->Pixel(4, 4).r, test.expected) << test.colors << test.tints;
    }
}

TEST_F(ShaderTest, MistakesAreNamedOnceAndShowNothing) {
    const std::pair<const char*, const char*> cases[] = {
        {"float _A\nvec4 Pixel() { return vec4(1); }", "no line \"---\""},
        {"number _A\n---\n", "line 1: \"number\" is no kind of property"},
        {"float _A one\n---\n", "line 1: \"one\" is no number"},
        {"blend\n---\n", "line 1: no"},
        {"blend glow\n---\n", "line 1: there is no blend \"glow\""},
        {"use Nothing\n---\n", "line 1: there are no functions \"Nothing\""},
        {"color _Color\n---\n", "_Color tints everything"},
        {"texture _A\ntexture _B\ntexture _C\ntexture _D\ntexture _E\n---\n", "more properties than"},
    };
    for (const auto& [text, problem] : cases) {
        m_log.Clear();
        EXPECT_EQ(FromText(text), nullptr);
        ASSERT_EQ(m_log.Lines().size(), 1u) << text;
        EXPECT_NE(m_log.Lines()[0].find(problem), std::string::npos) << m_log.Lines()[0];
    }

    m_log.Clear();
    // The head of this text is sound, so reading succeeds and the mistake in the code, a number
    // returned as a vec4, comes out only on drawing. Two drawings must still log one line.
    const Material* wrong = New<Material>(FromText("name Wrong\n---\nvec4 Pixel() {\n    return 1; }"));
    EXPECT_EQ(Shown(wrong), (Color32{0, 0, 0, 255}));
    EXPECT_EQ(Shown(wrong), (Color32{0, 0, 0, 255}));
    ASSERT_EQ(m_log.Lines().size(), 1u);
    EXPECT_TRUE(m_log.Lines()[0].starts_with("shader \"Wrong\": ") &&
                m_log.Lines()[0].find(":2") != std::string::npos)
        << m_log.Lines()[0];
}

TEST_F(ShaderTest, NamesOfOneShaderMeanTheSame) {
    const Shader* shader = Shader::Find("Sprites/Default");
    ASSERT_NE(shader, nullptr);
    EXPECT_EQ(Shader::Find("Framework/Unlit/ColorUnlitTransparent"), shader);
    EXPECT_EQ(Shader::Find("No/Such"), nullptr);
    EXPECT_EQ(Shader::Find("No/Such"), nullptr);
    // The unknown name was asked for twice but is logged once.
    EXPECT_EQ(m_log.Lines().size(), 1u);
}

TEST_F(ShaderTest, AllThatTheGameShipsCanBeBuilt) {
    for (const std::string& file : Files::List(Files::ShippedFolder() + "/shaders")) {
        if (!file.ends_with(".shader")) continue;
        // Listed names are relative to the folder and have an ending, while resources are named
        // from the shipped folder and without one.
        const Shader* shader = Resources::Load<Shader>("shaders/" + file.substr(0, file.rfind('.')));
        ASSERT_NE(shader, nullptr) << file;
        for (const bool texturePerVertex : {false, true})
            for (const bool isPlain : {false, true})
                EXPECT_GE(shader->Code()->ProgramFor(texturePerVertex, isPlain).toScreen, 0) << file;
    }
    Shader::WarmUp();
    for (const std::string& file : Files::List(Files::ShippedFolder(), true)) {
        if (!file.ends_with(".material")) continue;
        const Material* material = Resources::Load<Material>(file.substr(0, file.rfind('.')));
        EXPECT_TRUE(material && material->GetShader()) << file;
    }
    // Catches complaints from the loading, building and warming up above that still gave a usable
    // result.
    EXPECT_EQ(m_log.Lines(), std::vector<std::string>());
}
