/*
 * Builds three sample screens from coloured plates and text labels and compares each with a named
 * picture. Plate and Label both stand on UICanvas: one draws a quad, the other fits text to its
 * rectangle. Each screen's Construct nests them, with places given as shares of the parent, the
 * screen or the widget's own other side, and ends with Update to lay the tree out. Changing a
 * number there moves something in the picture.
 */
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Resources.h"
#include "engine/TextRenderer.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/core/UILayer.h"

using enum RelativeTo;

// Three screens written the way that docs/SCREENS.md shows, with plain plates and labels.

namespace {

struct Plate : UICanvas {
    void Construct(UIComponent* parent, std::string_view color, bool touchable = false) {
        UICanvas::Construct(parent, touchable);
        m_color = ParseColor(color).value();
        SetDrawHandler({this, &Plate::Fill});
    }
    // Can run again when the plate is redrawn, so the old mesh is removed first; otherwise quads
    // would pile up on the entity. The colour goes into the quad's four corners, which lets plates
    // of different colours use the same material.
    void Fill(UIComponent*) {
        PrefabS::RemoveComponentsByEntity(m_entity);
        Engine::Mesh* mesh = Engine::Mesh::Quad(m_actualWidth, m_actualHeight);
        mesh->m_colors.assign(4, m_color);
        auto* material = Engine::Resources::Load<Engine::Material>("Framework/SolidMat");
        PrefabS::AddMeshComponent(m_TC, Vector3(0), mesh, material, m_camera);
    }
    Color m_color;
};

struct Label : UICanvas {
    void Construct(UIComponent* parent, const std::string& text, Align align = Align::Center) {
        UICanvas::Construct(parent);
        auto* font = Engine::Resources::Load<Engine::FontAsset>("Fonts/HurmeRegularSDF");
        m_text = TextMeshS::AddComponent(m_TC, {0, 0, -1}, font, 30, align, m_camera);
        TextMeshS::SetText(m_text, text);
        m_text->m_textMesh->m_format.autoSize = true;
    }
    // The base call must come first, as it works out the width and height that are handed to the
    // text.
    void UpdateSize() override {
        UICanvas::UpdateSize();
        TextMeshS::SetRectTransformSize(m_text, m_actualWidth, m_actualHeight);
    }
    Handle<TextMeshC> m_text;
};

struct BuyChestPopup : UIPopup {
    void Construct(State* state) {
        UIPopup::Construct(state);
        const float height = UIManager::ScaleValueTo16by9DownFromTallerAspectRatios(0.65f, 0.825f);
        // Width follows from height: a panel 200 high is 240 wide, so its shape stays the same on
        // a wider screen.
        auto* panel = Add<Plate>(
            m_content,
            {.width = 1.2 * OwnHeight, .height = height * ParentHeight, .offset = {0, 0.035, OwnHeight}},
            "825326", true);
        // The column covers 0.05 to 0.4 of the panel's width and the contents, added later at the
        // right, 0.425 to 0.975, so they don't touch.
        auto* column = Add<UICanvas>(
            panel, {.width = 0.35 * ParentWidth, .align = {.x = 0}, .offset = {0.05, 0.025, ParentWidth}});
        auto* chest =
            Add<Plate>(column, {.height = 0.575 * ParentHeight, .offset = {0, 0.05, ParentHeight}}, "b9aa83");
        m_timer = Add<Plate>(chest,
                             {.width = 0.675 * ParentWidth,
                              .height = 0.15 * ParentHeight,
                              .margins = {0.125, 0, OwnHeight},
                              .align = {.y = 1},
                              .offset = {0.4, 0, OwnHeight}},
                             "161616");
        Add<Label>(m_timer, {}, "2h 15min");
        Add<Label>(chest, {.height = 0.15 * ParentHeight, .align = {.y = 0}}, "Rank 12");

        m_contents = Add<Plate>(panel,
                                {.width = 0.55 * ParentWidth,
                                 .height = 0.75 * ParentHeight,
                                 .align = {.x = 1},
                                 .offset = {-0.025, 0, ParentWidth}},
                                "998259");
        // This covers 0.0275 to 0.1475 of the panel's height and the contents begin at 0.125, so
        // the two overlap; the depth of -12 keeps this plate in front.
        m_preview = Add<Plate>(panel,
                               {.width = 0.12 * ParentHeight,
                                .height = 0.12 * ParentHeight,
                                .align = {1, 0},
                                .offset = {-0.06, 0.0275, ParentHeight},
                                .depth = -12},
                               "83aa33", true);
        m_preview->SetHitStateActionCall("PREVIEW");

        // Hangs from the panel's lower edge: with this offset, three quarters of its height lie
        // below the panel.
        m_skip = Add<Plate>(panel,
                            {.width = 0.375 * ScreenHeight,
                             .height = 0.08 * ScreenShortest,
                             .align = {.y = 0},
                             .offset = {0, -0.75, OwnHeight}},
                            "d25a00", true);
        m_skip->SetHitStateActionCall("BUY");
        // Measured from the button's top, this label takes 0.1 to 0.425 of its height and the next
        // one 0.45 to 1.
        Add<Label>(m_skip,
                   {.height = 0.325 * ParentHeight, .align = {.y = 1}, .offset = {0, -0.1, ParentHeight}},
                   "Open now");
        Add<Label>(m_skip,
                   {.height = 0.55 * ParentHeight, .align = {.y = 1}, .offset = {0, -0.45, ParentHeight}},
                   "35");
        Update();
    }
    Ref<UIComponent> m_timer, m_contents, m_preview, m_skip;
};

struct ReminderBanner : UILayer {
    void Construct(State* state) {
        UILayer::Construct(state, false, false);
        m_banner =
            Add<Plate>(this, {.width = 6.5 * OwnHeight, .height = 0.115 * ScreenHeight, .align = {.y = 0.98}},
                       "444444", true);
        m_banner->SetHitStateActionCall("SETTINGS");
        // Shares of 0.7 and 0.3, aligned to opposite ends, fill the banner's width without
        // overlap.
        Add<Label>(m_banner, {.width = 0.7 * ParentWidth, .align = {.x = 0}}, "Backups need your permission",
                   Align::TopLeft);
        m_settings = Add<Label>(m_banner, {.width = 0.3 * ParentWidth, .align = {.x = 1}}, "Settings");
        Update();
    }
    Ref<UIComponent> m_banner, m_settings;
};

struct SettingsPopup : UIPopup {
    void Construct(State* state) {
        UIPopup::Construct(state);
        auto* panel =
            Add<Plate>(m_content, {.width = 1.05 * OwnHeight, .height = 0.95 * ParentHeight}, "2f3737", true);

        static constexpr struct {
            const char *title, *action;
            UIPlace place;
        } kCells[] = {
            {"Music", "MUSIC", {.align = {0, 0.9}}},
            {"Sounds", "SOUNDS", {.align = {1, 0.9}}},
            {"Language", "LANGUAGE", {.align = {0, 0.5}}},
        };
        for (const auto& [title, action, place] : kCells) {
            // The cell's height is the sum of what it holds: 0.125 of its width for the title and
            // 0.145 for the button make 0.27, so change them together.
            auto* cell = Add<UICanvas>(panel, {.width = 0.5 * ParentWidth, .height = 0.27 * OwnWidth});
            cell->Place(place);
            Add<Label>(cell, {.height = 0.125 * OwnWidth, .align = {.y = 1}}, title);
            m_button = Add<Plate>(
                cell, {.width = 0.8 * ParentWidth, .height = 0.145 * ParentWidth, .align = {.y = 0}},
                "83aa33", true);
            m_button->SetHitStateActionCall(action);
        }
        Update();
    }
    // Ends up as the Language button, since each round of the loop replaces it.
    Ref<UIComponent> m_button;
};

class Screens : public UITest {};

TEST_F(Screens, ReadLikeTheirDescriptions) {
    auto* chest = New<BuyChestPopup>(nullptr);
    EXPECT_TRUE(PictureTest::LooksLike("screen_chest"));
    // Removed at once, so that it can't show up in the picture of the next screen.
    chest->DestroyNow();
    auto* banner = New<ReminderBanner>(nullptr);
    EXPECT_TRUE(PictureTest::LooksLike("screen_banner"));
    banner->DestroyNow();
    New<SettingsPopup>(nullptr);
    EXPECT_TRUE(PictureTest::LooksLike("screen_settings"));
}

}  // namespace
