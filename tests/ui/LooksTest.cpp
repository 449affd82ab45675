#include "base/Guard.h"
#include "engine/Mesh.h"
#include "engine/Platform.h"
#include "engine/TextRenderer.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Blocks.h"

using enum RelativeTo;
using DrawHandler = void (UIMaterial::*)(UIComponent*);

namespace {

/// A text in a style, as large as its component, with its shadow.
struct Label : UICanvas {
    void Construct(UIComponent* parent, const std::string& text, const FontData& style) {
        UICanvas::Construct(parent);
        m_colors = style.colors;
        // The shadow lies at -0.5, behind the text at -1, as smaller depths are nearer. A style
        // without a shadow colour makes no shadow, so m_shadow can be null from here on.
        if (!m_colors.shadow.empty()) m_shadow = AddText(text, style.font, m_colors.shadow, -0.5f);
        if (m_shadow) TextMeshS::SetDilation(m_shadow, m_colors.shadowDilation);
        m_text = AddText(text, style.font, m_colors.color, -1);
    }
    TextMeshC* AddText(const std::string& text, Engine::FontAsset* font, const std::string& color,
                       float depth) {
        TextMeshC* added = TextMeshS::AddComponent(m_TC, {0, 0, depth}, font, 30, Align::Center, m_camera);
        TextMeshS::SetText(added, text);
        TextMeshS::SetColor(added, color);
        // The text shrinks to fit its box; UpdateSize sets the box and the upper limit of the font
        // size.
        added->m_textMesh->m_format.autoSize = true;
        return added;
    }
    void UpdateSize() override {
        // The base class must run first, as it works out the actual size used below.
        UICanvas::UpdateSize();
        // A label 60 high allows a font size of up to 39.
        const float size = m_actualHeight * 0.65f;
        for (TextMeshC* text : {m_text.Get(), m_shadow.Get()}) {
            if (!text) continue;
            TextMeshS::SetRectTransformSize(text, m_actualWidth * 0.9f, m_actualHeight);
            TextMeshS::SetMaxFontSize(text, size);
        }
        // The shift grows with the font size, so the shadow keeps its proportion on any screen.
        // Setting the position replaces all three coordinates, so the depth is given again.
        if (m_shadow) m_shadow->m_go->SetLocalPosition(Vector3(m_colors.shadowDirection * size, -0.5f));
    }
    Handle<TextMeshC> m_text, m_shadow;
    FontColors m_colors;
};

/// A canvas that a material draws.
UICanvas* AddPlate(UIComponent* parent, const UIPlace& place, UIMaterial* material, DrawHandler look,
                   const std::string& text = {}) {
    auto* plate = Add<UICanvas>(parent, place);
    plate->SetDrawHandler({material, look});
    // The label has no place of its own and so fills the plate.
    if (!text.empty()) New<Label>(plate, text, material->GetButtonFontData());
    return plate;
}

struct Header : UICanvas, Corbeline::IHeader {
    void Construct(UIComponent* parent, const std::string& title, UIMaterial* material,
                   bool hasTabs = false) {
        UICanvas::Construct(parent);
        // The height goes by the screen's shorter side, not by the popup, so headers are equally
        // high in popups of different size: 40.5 on a screen of 800 x 450.
        Place({.height = 0.09 * ScreenShortest, .align = {.y = 1}});
        New<Label>(this, title, material->GetHeaderFontData());
        if (hasTabs) m_tabs = New<UICanvas>(this);
    }
    // Null unless the header was built with hasTabs.
    UIComponent* Tabs() override { return m_tabs; }
    class Corbeline::TabsControl* TabsControl() override { return nullptr; }
    UIComponent* Divider() override { return nullptr; }
    bool IsTitle() const override { return true; }
    Ref<UICanvas> m_tabs;
};

struct Footer : UICanvas, Corbeline::IFooter {
    void Construct(UIComponent* parent) {
        UICanvas::Construct(parent);
        Place({.height = 0.06 * ScreenShortest, .align = {.y = 0}});
    }
    void EnableButtons() override {}
    void DisableButtons() override {}
};

struct Content : UICanvas, Corbeline::IContainer {};

struct Popup : UICanvas, Corbeline::IPopup {
    // UICanvas comes first among the bases and is therefore constructed before Self is handed to
    // IPopup.
    Popup() : IPopup(Self()) {}
    void Construct(UIComponent* parent, UIMaterial* material, const std::string& title) {
        UICanvas::Construct(parent);
        SetDrawHandler({material, &UIMaterial::ContainerPopupDrawHandler});
        // The body is held twice: m_body keeps its own type for this struct, and m_content is what
        // the interface shows to others.
        m_body = New<Content>(this);
        m_body->SetDrawHandler({material, &UIMaterial::PopupContentDrawHandler});
        m_content = m_body.Get();
        m_header = New<Header>(this, title, material);
        m_footer = New<Footer>(this);
        // A square button half as high as the header, near its right end.
        AddPlate(m_header.Component(),
                 {.width = 1 * OwnHeight, .height = 0.5 * ParentHeight, .align = {.x = 0.97f}}, material,
                 &UIMaterial::PopupCloseButtonDrawHandler);
    }
    void UpdateSize() override {
        UICanvas::UpdateSize();
        // Header and footer are measured first, since their actual heights decide what is left for
        // the body.
        m_header.Component()->Update();
        m_footer.Component()->Update();
        const float above = m_header.Component()->m_actualHeight,
                    below = m_footer.Component()->m_actualHeight;
        // The body fills the space between the two and its centre moves by half their difference.
        // With 40.5 above and 27 below, it is 67.5 lower than the popup and stands 6.75 below the
        // popup's middle.
        m_body->Place(
            {.height = (m_actualHeight - above - below) * World, .offset = {0, (below - above) / 2, World}});
    }
    Ref<Content> m_body;
};

class Looks : public UITest {
  protected:
    Looks() : Looks(800, 450) {}
    // The size is set in the constructor because SetUp runs later and the base class's part of it
    // comes first.
    Looks(int width, int height) {
        m_screenWidth = width;
        m_screenHeight = height;
    }
    void SetUp() override {
        UITest::SetUp();
        CameraS::m_mainCamera->m_background = Color{0.36f, 0.5f, 0.27f, 1};
    }

    /// A row of plates at a height of the component, from 0 to 1.
    struct Look {
        const char* text;
        UIMaterial* material;
        DrawHandler look;
    };
    static void AddRow(UIComponent* parent, float y, std::initializer_list<Look> looks) {
        // A float, so that the divisions below keep their fractions.
        const float count = static_cast<float>(looks.size());
        float x = 0.07f;
        for (const auto& [text, material, look] : looks) {
            // The plates share 0.82 of the width, and their alignment runs from 0.07 to 0.93.
            // Three plates get 0.07, 0.5 and 0.93, two get only the ends. The depth of -5 puts
            // them in front of plates that keep the default of -1.
            AddPlate(parent,
                     {.width = 0.82 / count * ParentWidth,
                      .height = 0.13 * ScreenShortest,
                      .align = {x, y},
                      .depth = -5},
                     material, look, text);
            x += 0.86f / (count - 1);
        }
    }

    /// A popup of stone, one of wood, and tabs at the edge of the screen.
    UIComponent* ShowPanels() {
        using M = UIMaterial;
        auto* screen = New<UICanvas>(nullptr);
        // Adjusted before anything is added, and the popups and tabs then measure themselves
        // within these margins.
        screen->AdjustMarginsForNotch(0.05f);

        M* stone = UIConfig::StoneMaterial();
        UIComponent* body = AddPopup(screen, 0.45, 0.03f, stone, "Raid camp");
        AddRow(body, 0.95f,
               {{"Army", stone, &M::SubTabButtonActiveDrawHandler},
                {"Clan", stone, &M::SubTabButtonDrawHandler},
                {"Saga", stone, &M::SubTabButtonDisabledDrawHandler}});
        // This plate keeps the default depth and lies between the two rows, which stand at 0.95
        // and 0.05.
        AddPlate(body, {.width = 0.94 * ParentWidth, .height = 0.54 * ParentHeight, .align = {.y = 0.53f}},
                 stone, &M::PopupScrollableContentDrawHandler);
        AddRow(body, 0.05f,
               {{"Rest", stone, &M::ButtonDrawHandler},
                {"Locked", stone, &M::ButtonDisabledDrawHandler},
                {"Claim", stone, &M::ButtonHighlighDrawHandler}});

        M *wood = UIConfig::WoodMaterial(), *violet = UIConfig::GRBMaterial(),
          *glass = UIConfig::MilkGlassMaterial();
        body = AddPopup(screen, 0.35, 0.8f, wood, "Workshop");
        AddRow(body, 0.95f, {{"Saw", wood, &M::ButtonDrawHandler}, {"Held", wood, &M::ButtonDrawHandler}});
        // These two handlers belong to UIMaterialWood, so their pointers must be cast to the base
        // class's type. Calling them is valid only on an object that really is a UIMaterialWood,
        // which is why they go with the wood material alone.
        AddRow(body, 0.69f,
               {{"Build", wood, static_cast<DrawHandler>(&UIMaterialWood::GreenButtonDrawHandler)},
                {"Later", wood, static_cast<DrawHandler>(&UIMaterialWood::GreyButtonDrawHandler)}});
        AddRow(body, 0.43f,
               {{"Boss", violet, &M::ButtonDrawHandler}, {"Glass", glass, &M::ButtonDrawHandler}});
        AddPlate(
            body,
            {.width = 0.86 * ParentWidth, .height = 0.2 * ParentHeight, .align = {.y = 0.05f}, .depth = -5},
            wood, &M::ContentBoxDrawHandler, "3 boards");
        // The second plate of the first row, "Held". The index counts the body's children in the
        // order they were added, so a plate added before that row would shift it.
        const Ref<UIComponent> held = body->m_childs[1];

        struct List : UICanvas {
            bool IsVerticalList() const override { return true; }
        };
        struct Tab : UICanvas, Corbeline::ITab {};
        auto* list =
            Add<List>(screen, {.width = 0.12 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.x = 1}});
        // Three tabs of a third each, aligned at 1, 0.5 and 0, fill the list from top to bottom.
        // All use the same handler; only m_active tells the first from the others.
        for (int i = 0; i < 3; ++i) {
            auto* tab = Add<Tab>(
                list, {.height = 0.333 * ParentHeight, .align = {.y = 1 - 0.5f * static_cast<float>(i)}},
                i < 2);
            tab->m_active = i == 0;
            tab->SetDrawHandler({wood, &M::MainTabButtonActiveDrawHandler});
            New<Label>(tab, std::to_string(i + 1), wood->GetHeaderFontData());
        }
        screen->Update();
        // The touch starts after the layout, so the button already has its size. Exactly five
        // frames follow, which fixes the state of the tween that the pictures show.
        wood->ButtonTouchTweenIn(held);
        Step(5);
        return screen;
    }

    static UIComponent* AddPopup(UIComponent* screen, double width, float x, UIMaterial* material,
                                 const char* title) {
        // Returns the body and not the popup, so that callers place their plates between header
        // and footer.
        return Add<Popup>(screen,
                          {.width = width * ParentWidth, .height = 0.92 * ParentHeight, .align = {.x = x}},
                          material, title)
            ->m_body;
    }
};

TEST_F(Looks, ShowPanelsButtonsAndTabs) {
    const Ref<UIComponent> screen = ShowPanels();
    EXPECT_TRUE(PictureTest::LooksLike("looks_panels"));

    // Counts the prefabs in use. A layout that drew anew without giving back the old pieces would
    // raise the number.
    const int shown = PrefabS::LiveCount();
    screen->Update();
    EXPECT_EQ(PrefabS::LiveCount(), shown) << "each layout draws anew";
}

/// Nearly square, as on tablets.
struct LooksOnTablets : Looks {
    // A ratio of 4:3, where widths taken from the parent shrink more than heights taken from the
    // shorter side.
    LooksOnTablets() : Looks(640, 480) {}
};
TEST_F(LooksOnTablets, PanelsFit) {
    ShowPanels();
    EXPECT_TRUE(PictureTest::LooksLike("looks_panels_tablet"));
}

struct LooksBesideNotches : Looks {
    LooksBesideNotches() : Looks(950, 450) {}
};
TEST_F(LooksBesideNotches, PanelsFit) {
    Engine::PlatformInfo& info = Engine::Platform::Info();
    // Restores the platform's values at the end of the test, so the notch does not reach other
    // tests.
    const ScopedValue<Engine::PlatformInfo> device(info, info);
    // Cuts 60 from either side of the 950. It must be set before ShowPanels, which reads it when
    // it adjusts the margins.
    info.safeArea = {60, 0, 890, 450};
    ShowPanels();
    EXPECT_TRUE(PictureTest::LooksLike("looks_panels_notch"));
}

}  // namespace
