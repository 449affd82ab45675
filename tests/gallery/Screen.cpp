/*
 * Builds a game's screen out of panels, texts, bars and pictures, laid out in pixels of a 1600 x
 * 900 view. Small helpers turn a box into a place in the world and add a renderer there, and many
 * return it or its properties so that the caller can change them further. On these rest functions
 * that build one part of the screen each, and BuildScreen calls them in turn. Everything lies on a
 * layer, which a camera made by AddCamera shows. The portrait and the list of the army have
 * cameras with small windows, which cut off what reaches beyond.
 */
#include "engine/Resources.h"
#include "engine/Skeleton.h"
#include "engine/TextRenderer.h"
#include "gallery/Stage.h"

using namespace Engine;
using namespace Stage;

// Boxes and places count from the screen's upper left corner. What has more depth lies behind.

namespace {

// One world unit is one pixel, the origin is the middle of the screen and y points up: the upper
// left corner becomes -800, 450.
Vector3 At(float x, float y, float depth) {
    return {x - 800, 450 - y, depth};
}
Vector3 MiddleOf(Rect box, float depth) {
    return At(box.x + box.width / 2, box.y + box.height / 2, depth);
}

/// Shows a layer in that part of the screen only.
void AddCamera(Layer layer, Rect window) {
    // It stands 500 in front of depth 0, so things with a small negative depth are still before
    // it.
    Camera* camera = Add<Camera>(layer, MiddleOf(window, -500));
    camera->m_depth = static_cast<float>(layer);
    // A mask with one bit for the layer. The 1 has 64 bits before it is shifted, so layers up to
    // 63 fit.
    camera->m_layers = uint64_t{1} << layer;
    // What other cameras drew before must stay, since the layers are laid over each other.
    camera->m_clear = Camera::Clear::Nothing;
    // The viewport is in shares of the screen and counts from the lower left corner. The army's
    // window, 528 high from 164, ends at 692, so its y is 1 - 692 / 900, about 0.23.
    camera->m_viewport = {window.x / 1600, 1 - (window.y + window.height) / 900, window.width / 1600,
                          window.height / 900};
    // Half the window's height keeps one unit at one pixel, so things in a small window are as
    // large as on the whole screen.
    camera->m_size = window.height / 2;
    camera->m_aspect = window.width / window.height;  // whatever the screen's proportions are
}

// --- Parts that many screens are made of

SpriteRenderer* AddPicture(Layer layer, const char* name, Vector3 middle, float scale = 1) {
    SpriteRenderer* picture = Add<SpriteRenderer>(layer, middle);
    picture->m_sprite = Sprite::Load(std::string("ui/kit#") + name);
    picture->Owner()->SetLocalScale(Vector3(scale));
    return picture;
}

/// Borders keep their size: left, bottom, right, top.
SpriteRenderer* AddFrame(Layer layer, const char* name, Rect box, Vector4 borders, float depth,
                         float scale = 1) {
    SpriteRenderer* frame = AddPicture(layer, name, MiddleOf(box, depth), scale);
    frame->m_mode = SpriteRenderer::Mode::Sliced;
    // The object's scale multiplies this again, so the frame fills the box whatever the scale,
    // while the borders shrink with it. A panel 392 wide at 0.7 gets the size 560, and its borders
    // of 52 show as 36.4 pixels.
    frame->m_size = Vector2(box.width, box.height) / scale;
    frame->m_borders = borders;
    return frame;
}
void AddPanel(Rect box, float depth, float scale = 1) {
    AddFrame(kScreen, "panel", box, {52, 52, 52, 52}, depth, scale);
}
SpriteRenderer* AddPlate(Layer layer, Rect box, float depth, float scale = 1) {
    return AddFrame(layer, "plate", box, {24, 20, 24, 20}, depth, scale);
}
SpriteRenderer* AddRibbon(Layer layer, Rect box, float depth, float scale) {
    // Without borders above and below, the picture is stretched over the whole height. At a scale
    // of 0.82 each end keeps 82 pixels, and the middle takes the rest of the width.
    return AddFrame(layer, "ribbon", box, {100, 0, 100, 0}, depth, scale);
}

/// A surface of wood or paper. The grain runs on from one to the next.
void AddBoard(Layer layer, const char* texture, Rect box, Color top, Color bottom, float depth) {
    Mesh* mesh = Mesh::Quad(box.width, box.height);
    // The coordinates come from the place on the screen, one repeat for 512 pixels, so boards that
    // meet share their grain. A board from x 1206 to 1574 runs from about 2.36 to 3.07, which
    // needs a repeating texture. The y is negated because v grows upwards.
    for (Vector2& uv : mesh->m_uvs)
        uv = (Vector2(box.x, -box.y - box.height) + uv * Vector2(box.width, box.height)) / 512.0f;
    // Two colours at the lower and two at the upper corners make a gradient, which remains alone
    // when there is no texture.
    mesh->m_colors = {bottom, top, top, bottom};
    MeshRenderer* board = Add<MeshRenderer>(layer, MiddleOf(box, depth));
    board->SetMesh(mesh);
    board->SetSharedMaterial(NewMaterial("Sprites/Default", texture ? Repeating(texture) : nullptr));
}

Properties& AddBar(Layer layer, const char* shader, Rect box, float depth) {
    MeshRenderer* bar = Add<MeshRenderer>(layer, MiddleOf(box, depth));
    bar->SetMesh(Mesh::Quad(box.width, box.height));
    bar->SetSharedMaterial(NewMaterial(shader));
    // The shader sees coordinates from 0 to 1 in both directions and can't tell the shape from
    // them. A bar of 250 x 14 gets about 17.9.
    bar->OwnProperties().SetFloat("_WidthToHeightRatio", box.width / box.height);
    // A reference to the bar's own values, which the callers fill in after this returns.
    return bar->OwnProperties();
}

enum Alignment { kTopLeft = 257, kLeft = 513, kCenter = 514 };

TextRenderer* AddText(Layer layer, std::string text, Rect box, float size, Color color, float depth,
                      Alignment alignment = kLeft, const char* font = "AlphiiRg_Bold_SDF") {
    TextRenderer* renderer = Add<TextRenderer>(layer, MiddleOf(box, depth));
    renderer->m_text = std::move(text);
    renderer->m_format.font = Resources::Load<FontAsset>(std::string("fonts/") + font);
    renderer->m_format.sprites = Resources::Load<SpriteAtlas>("ui/kit");
    // Sizes are passed in larger than the font's: 24 becomes 18.
    renderer->m_format.fontSize = size * 0.75f;
    renderer->m_format.alignment = alignment;
    // Only text that starts at the top left breaks its lines at the box's width; the other two
    // alignments keep to the lines they are given.
    renderer->m_format.wrap = alignment == kTopLeft;
    renderer->m_format.box = {box.width, box.height};
    renderer->m_look.color = color;
    return renderer;
}

/// Letters with a dark outline and a shadow below.
TextRenderer* AddHeading(Layer layer, std::string text, Rect box, float size, Color color, float depth,
                         Alignment alignment = kCenter) {
    TextRenderer* heading = AddText(layer, std::move(text), box, size, color, depth, alignment, "Rocher");
    heading->m_look.dilation = heading->m_look.outlineWidth = 0.2f;
    heading->m_look.outlineColor = kInk;
    // The shadow is a copy with the same text, box and font. It is made before the caller gets the
    // heading, so later changes to the heading, such as a gradient, don't reach it.
    TextRenderer* shadow = heading->Owner()->Copy()->Find<TextRenderer>();
    // Replaces the whole look, so the outline goes. The higher dilation makes the letters fatter,
    // so that they show around those above.
    shadow->m_look = {.color = kInk, .dilation = 0.4f};
    // It lies lower in proportion to the letters, 4.7 pixels at size 52, and half a unit behind
    // the heading.
    shadow->Owner()->SetPosition(heading->Owner()->Position() + Vector3(0, -0.09f * size, 0.5f));
    return heading;
}

SpriteRenderer* AddButton(Layer layer, std::string text, Rect box, float size, float depth,
                          float scale = 0.6f) {
    SpriteRenderer* button = AddFrame(layer, "button", box, {26, 38, 26, 26}, depth, scale);
    // Done after the frame was made with the whole box. The label's middle moves up by 4 * scale,
    // or 5.2 pixels on a button with the scale 1.3.
    box.height -= 8 * scale;  // its lower edge is thick
    // One unit before the button, so the label's shadow, half a unit further back, is still in
    // front of it.
    AddHeading(layer, std::move(text), box, size, kWhite, depth - 1);
    return button;
}

void AddFigure(Layer layer, const char* rig, Vector3 feet, float scale) {
    SkeletonAnimation* figure = Add<SkeletonAnimation>(layer, feet);
    figure->SetData(Resources::Load<SkeletonData>(std::string("units/") + rig));
    figure->SetSkin(std::string(rig) + "-1");
    figure->Play(0, "Idle", true);
    figure->Owner()->SetLocalScale(Vector3(scale / SkeletonData::kImportScale));
}

// --- The screen

void AddCommander() {
    const Rect portrait{36, 36, 100, 100};
    AddCamera(kPortrait, portrait);
    AddBoard(kPortrait, nullptr, portrait, FromHex(0x6fb6e8), FromHex(0x2a5f9e), 10);
    // The feet are at 205, far below the window's end at 136, so the portrait's camera shows the
    // upper part of the figure.
    AddFigure(kPortrait, "soldier", At(84, 205, 0), 1.25f);
    AddPicture(kFront, "ring", At(86, 86, 0), 0.86f);
    AddPicture(kFront, "badge", At(140, 132, -1), 0.62f);
    // Its shadow comes to lie at -1.5, still before the badge at -1.
    AddHeading(kFront, "25", {110, 116, 60, 28}, 24, kWhite, -2);

    AddPlate(kScreen, {110, 44, 330, 56}, 5);
    AddHeading(kScreen, "Ylva of the Watch", {176, 43, 260, 34}, 25, kCream, 2, kLeft);
    Properties& experience = AddBar(kScreen, "Shaders/BrindlemarkGradientProgress", {176, 77, 250, 14}, 2);
    experience.SetFloat("_FillAmount", 0.64f);
    experience.SetFloat("_StepCount", 5);
}

void AddCounters() {
    constexpr const char* kCounters[][2] = {{"coin", "12,450"}, {"gem", "320"}, {"food", "48/60"}};
    // The plates start at 1010, 1206 and 1402, with gaps of 28 pixels. Icon and plus sit at the
    // plate's ends, and the icon reaches out over its edge.
    float x = 1010;
    for (const auto& [icon, count] : kCounters) {
        AddPlate(kScreen, {x, 18, 168, 44}, 5);
        AddPicture(kScreen, icon, At(x + 6, 39, 0), 0.6f);
        AddHeading(kScreen, count, {x + 36, 20, 96, 38}, 23, kCream, 2);
        AddPicture(kScreen, "plus", At(x + 152, 39, 0), 0.62f);
        x += 196;
    }
}

void AddSeason() {
    AddRibbon(kScreen, {470, 10, 420, 92}, 5, 0.82f);
    // The reference leads to the heading's look and not to the shadow's, which stays dark under
    // the gradient.
    TextLook& title = AddHeading(kScreen, "Wave 25", {530, 12, 300, 66}, 52, kWhite, 2)->m_look;
    title.hasGradient = true;
    title.gradient.topLeft = title.gradient.topRight = FromHex(0xfff4b8);
    title.gradient.bottomLeft = title.gradient.bottomRight = FromHex(0xffa62b);

    const Rect box{530, 106, 300, 26};
    Properties& points = AddBar(kScreen, "Shaders/BrindlemarkPlayerProgressBar", box, 2);
    // This is 1,120 / 2,000 as in the text below, and the flash starts at the same value. Nothing
    // links them, so they must be changed together.
    points.SetFloat("_PointProgress", 0.56f);
    points.SetFloat("_BonusProgress", 0.78f);
    points.SetFloat("_Flash", 1);
    points.SetFloat("_FlashStart", 0.56f);
    points.SetFloat("_FlashStartAlpha", 0.7f);
    points.SetFloat("_FlashEnd", 0.42f);
    AddHeading(kScreen, "1,120 / 2,000", box, 17, kWhite, 0);
    AddPicture(kScreen, "star", At(528, 118, 0), 0.62f);
}

void AddArmy() {
    const Rect window{1222, 164, 322, 528};
    AddRibbon(kFront, {1222, 78, 336, 84}, 4, 0.72f);
    AddHeading(kFront, "Your army", {1250, 80, 280, 60}, 36, kCream, 2);
    AddPanel({1196, 96, 388, 624}, 5);
    AddPlate(kScreen, {window.x - 8, window.y - 6, 336, 542}, 8);
    // The wood is 10 pixels smaller than the panel on each side and lies behind it, so the panel's
    // border covers its edges.
    AddBoard(kScreen, "ui/wood", {1206, 106, 368, 604}, FromHex(0x9a6230), FromHex(0x7c4a22), 9);
    AddFrame(kScreen, "knob", {1526, 196, 18, 240}, {0, 30, 0, 30}, 6, 0.55f);

    struct Group {
        const char *rig, *name, *level;
        // The share that the count stands for, as 0.3 for "3 / 10". It is kept at 1 for "12 / 10",
        // and 1 also marks a group that is full.
        float fragments;
        const char *count, *price;
    };
    constexpr Group kGroups[] = {
        {"archer", "Forest archers", "Level 11", 0.3f, "3 / 10", "400"},
        {"soldier", "Tower guard", "Level 14", 0.7f, "7 / 10", "650"},
        {"archer", "Red feathers", "Level 9", 1, "12 / 10", "250"},
        {"soldier", "Old company", "Level 17", 0.45f, "9 / 20", "1,200"},
        {"archer", "Night watch", "Level 5", 0.8f, "4 / 5", "120"},
    };
    // Cuts the list to the window, since the cards are on a layer of their own.
    AddCamera(kList, window);
    const float x = window.x + 2;
    // The cards start at 118, 252, 386, 520 and 654, while the window reaches from 164 to 692. The
    // first and the last are therefore cut off, as in a list that has been scrolled.
    float y = window.y - 46;
    for (const Group& group : kGroups) {
        AddFrame(kList, "card", {x, y, 300, 126}, {24, 24, 24, 24}, 8);
        AddPlate(kList, {x + 14, y + 16, 88, 94}, 6);
        AddFigure(kList, group.rig, At(x + 58, y + 102, 4), 0.5f);
        AddText(kList, group.name, {x + 114, y + 12, 176, 28}, 20, kInk, 4);
        AddText(kList, group.level, {x + 114, y + 34, 176, 22}, 15, FromHex(0x8a5a34), 4);

        const bool isFull = group.fragments >= 1;
        const Rect box{x + 114, y + 60, 168, 18};
        Properties& fragments = AddBar(kList, "Shaders/Brindlemark2ColorProgressBar", box, 4);
        fragments.SetFloat("_FillAmount1", group.fragments);
        fragments.SetColor("_TopColorFill1", FromHex(isFull ? 0x8bff5d : 0x7ec8ff));
        fragments.SetColor("_BottomColorFill1", FromHex(isFull ? 0x35a813 : 0x156ed1));
        // The second amount goes a tenth further than the first: 0.4 for a group at 0.3, and 1.1
        // for a full one.
        fragments.SetFloat("_FillAmount2", group.fragments + 0.1f);
        fragments.SetColor("_TopColorFill2", FromHex(0xfff0b0));
        fragments.SetColor("_BottomColorFill2", FromHex(0xe0a440));
        AddHeading(kList, group.count, box, 14, kWhite, 2);
        SpriteRenderer* button = AddButton(kList, std::string("<sprite name=\"coin\"> ") + group.price,
                                           {x + 166, y + 82, 118, 38}, 18, 4);
        // AddButton returns the frame without its label, so the price and its coin keep their
        // colours on a grey button.
        if (!isFull) button->SetSharedMaterial(NewMaterial("Shaders/BrindlemarkGreyscale"));
        y += 134;
    }
}

void AddAbilities() {
    struct Ability {
        const char *icon, *cost;
        float ready;
    };
    constexpr Ability kAbilities[] = {{"ability_fire", "3", 1},
                                      {"ability_frost", "2", 0.62f},
                                      {"ability_heal", "4", 0.2f},
                                      {"ability_storm", "5", 1}};
    float x = 500;
    for (const Ability& ability : kAbilities) {
        SpriteRenderer* icon = AddPicture(kScreen, ability.icon, At(x, 816, 4), 0.9f);
        if (ability.ready < 1) {
            // The sprite goes into the material as well, because a shader that works by angle or
            // direction needs the icon's bounds within the sheet.
            icon->SetSharedMaterial(
                NewMaterial("Shaders/BrindlemarkRadialCooldownIndicator", *icon->m_sprite));
            // The value runs from where the ability stands to 1 in 20 seconds and then starts
            // again, so an ability at 0.2 fills faster than one at 0.62.
            Repeat(icon, "_Progress", ability.ready, 1, 20);
        } else {
            icon->SetSharedMaterial(NewMaterial("Shaders/BrindlemarkDirectionalFlash", *icon->m_sprite));
            icon->OwnProperties().SetFloat("_FlashLength", 0.6f);
            icon->OwnProperties().SetFloat("_FlashBrightness", 1.6f);
            // The range goes beyond 0 to 1 on both sides, so the flash can enter and leave the
            // icon between its repeats.
            Repeat(icon, "_FlashStart", -1, 1.5f, 3);
        }
        AddPicture(kScreen, "tile_frame", At(x, 816, 3), 0.9f);
        AddPicture(kScreen, "gem", At(x + 42, 862, 2), 0.46f);
        AddHeading(kScreen, ability.cost, {x + 22, 846, 40, 30}, 26, kWhite, 1);
        x += 132;
    }
}

void AddMessages() {
    AddPanel({16, 662, 392, 222}, 5, 0.7f);
    AddBoard(kScreen, "ui/paper", {26, 672, 372, 202}, FromHex(0xece3c5), FromHex(0xdcc796), 9);
    // One text mixes four scripts with tags for colour, bold, italics, underline and pictures from
    // the kit. It wraps at 336 pixels, besides the line breaks it contains.
    AddText(kScreen,
            "<color=#B23A28>Ylva:</color> Hold the <b>old tower</b>, <i>whatever comes</i>! "
            "<sprite name=\"star\"><sprite name=\"star\">\n"
            "<color=#2A5F9E>Анна:</color> Победа близко, держитесь!\n"
            "<color=#5B7F1E>민준:</color> 궁수 부대가 곧 도착합니다.\n"
            "<color=#7A4FC0>小龍:</color> 多謝你的 <u>援軍</u>！送你 50 <sprite name=\"coin\">",
            {46, 690, 336, 130}, 18, kInk, 4, kTopLeft, "HurmeRegularSDF");
    AddPlate(kScreen, {44, 824, 250, 36}, 4, 0.7f);
    AddText(kScreen, "Write to your clan ...", {60, 824, 220, 34}, 16, FromHex(0xb99f83), 3);
    AddButton(kScreen, "Send", {302, 820, 80, 42}, 20, 4);
}

void AddNumbers() {
    // A depth of 20 puts the numbers behind everything else that this file adds to the layer.
    AddHeading(kScreen, "-128", {574, 300, 120, 40}, 34, FromHex(0xffe27a), 20);
    AddHeading(kScreen, "Critical!", {712, 214, 160, 40}, 30, FromHex(0xff8a5c), 20);
    AddHeading(kScreen, "+40", {500, 190, 100, 40}, 26, FromHex(0xa8ff7a), 20);
}

void AddBattleButton() {
    SpriteRenderer* button = AddButton(kScreen, "To battle!", {1206, 738, 368, 132}, 62, 5, 1.3f);
    // Replaces the material of the frame and not of the label, so the flash doesn't run over the
    // letters.
    button->SetSharedMaterial(NewMaterial("Shaders/BrindlemarkDirectionalFlash", *button->m_sprite));
    Properties& flash = button->OwnProperties();
    flash.SetFloat("_FlashLength", 0.4f);
    flash.SetFloat("_FlashBrightness", 1.3f);
    flash.SetFloat("_FlashTintAmount", 0.2f);
    flash.SetColor("_FlashBiasColor", FromHex(0x7fb02a));
    Repeat(button, "_FlashStart", -2, 2, 3);
}

}  // namespace

// The cameras here show the whole screen on two layers; AddCommander and AddArmy add the ones for
// the portrait and the list. No part uses what another has made, as each has its places written
// into it.
void Stage::BuildScreen() {
    AddCamera(kScreen, {0, 0, 1600, 900});
    AddCamera(kFront, {0, 0, 1600, 900});
    AddCommander();
    AddCounters();
    AddSeason();
    AddArmy();
    AddAbilities();
    AddMessages();
    AddNumbers();
    AddBattleButton();
}
