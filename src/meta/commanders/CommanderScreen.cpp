#include "meta/commanders/CommanderScreen.h"

#include "common/Actions.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/Corner.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "net/Requests.h"
#include "ui/Screen.h"
#include "ui/materials/UIMaterialWood.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

/// The picture fills the screen; what doesn't fit lies beyond its edges.
static void DrawTent(UIComponent* c, Engine::Material* picture) {
    constexpr float kForm = 16 / 9.0f;
    const float form = c->m_actualWidth / c->m_actualHeight;
    const Vector2 seen(std::min(form / kForm, 1.0f), std::min(kForm / form, 1.0f));
    UIPainter painter(c);
    painter.Fill(painter.Rect(), kWhite,
                 {.material = picture, .uv = Rect((1 - seen.x) / 2, (1 - seen.y) / 2, seen.x, seen.y)});
}

void UICommanderScreen::Construct(BmState* screen, const std::string& title, ResourceManager::Key ground) {
    constexpr float kNotch = 0.05f;
    UIWholeScreen::Construct(screen, title);
    m_ground->SetDrawHandler({m_ground, [material = Ref(ResourceManager::GetMaterial(ground))](
                                            UIComponent* c) { DrawTent(c, material); }});
    const Delegate<void()> leave{screen, [screen] { screen->CallAction(Actions::BACK); }};
    UIPlace corner = UpperCorner(1, Between(0.055, 0.065), Between(0.02, 0.014));
    corner.offset.y = -0.016 * ScreenHeight;  // beside the resource bar
    m_exit = UIButtonDrawer::CreateExitButton(Add<UICanvas>(this, corner), leave, "e0a35c");

    auto* header = Add<UICanvas>(
        this, {.width = 0.46 * ScreenWidth, .height = 0.1 * ScreenHeight, .align = {0.02, 1}, .depth = -20});
    header->AdjustMarginsForNotch(kNotch);
    New<UITextGround>(header);
    Add<UICTextFitted>(header, {.height = 0.7 * ParentHeight, .depth = -2}, title,
                       BMUIConfig::GetRankUpHeaderFontData());
    m_area = Add<UICanvas>(this, {.height = 0.9 * ScreenHeight, .align = {.y = 0}, .depth = -10});
    m_area->AdjustMarginsForNotch(kNotch);
    New<TemporaryResourceBar>(*screen, this, true);
}

// --- Looks

static void DrawFramed(UIComponent* c, UIColor ground, ResourceManager::Key surface) {
    static const ColorsByDirection kRim{"#8a5a34", "#c58748", "#c58748", "#a1652f",
                                        "#6e4630", "#4d2f1e", "#4d2f1e", "#6e4630"};
    const float side = UIManager::ScreenAverageSize();
    UIPainter painter(c);
    const Points outline = painter.CutRect(0.014f * side);
    painter.Fill(outline, ground, {.material = ResourceManager::GetMaterial(surface), .uv = c->GetUVRect()});
    painter.Stroke(outline, kRim, 0.0065f * side, {.depth = -0.5f});
}

void DrawSheet(UIComponent* c) {
    DrawFramed(c, "ece3c5", BM_RESOURCE::PaperMaterial_Material);
}

void DrawShelf(UIComponent* c) {
    DrawFramed(c, "4a2f20", RESOURCE_CORBELINE::WoodMaterial_Material);
}

FontData InkFont() {
    FontData font = BMUIConfig::GetContentWhiteFontData();
    font.colors = {.color = "38211a"};
    return font;
}

UICButton* AddSignpost(UIComponent* parent, const UIPlace& place, const char* stateAction,
                       const std::string& icon, const std::string& text) {
    auto* button = Add<UICButton>(parent, place, stateAction, UIConfig::WoodMaterial());
    button->SetMargins(0);
    New<UIBackgroundShadow>(button);
    Add<UICSpriteFitted>(button,
                         {.width = Between(0.85, 1.15) * ParentHeight,
                          .height = 1.15 * ParentHeight,
                          .align = {.x = 0.02},
                          .offset = {0, 0.08, ParentHeight},
                          .depth = -3},
                         SpriteS::GetFrame(icon));
    Add<UICTextFitted>(
        button,
        {.width = 0.54 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.x = 0.92}, .depth = -3}, text,
        BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    return button;
}

// --- Answers

/// It has the player's resources alone, or among other things. Those have been taken over by now.
static void TakeResources(BmState* screen, HttpC* answer) {
    const Ref<Data::ClaimedPlayerGachaData> among = AnswerOf<Data::ClaimedPlayerGachaData>(answer);
    if (!among || !among->resources) {
        if (auto* alone = AnswerOf<Data::PlayerResources>(answer))
            screen->m_inventory->SetNewResources(alone);
    }
    if (auto* lobby = Lobby::Current()) lobby->StateDataUpdated();
}

RequestCallbacks CommandersAwaited(BmState* screen, HttpCallback then) {
    // The lobby would miss what it says, and the player the chest.
    screen->PauseAction(Actions::BACK);
    const auto taken = [screen, then = std::move(then)](HttpC* answer) {
        screen->ResumeAction(Actions::BACK);
        TakeResources(screen, answer);
        if (then) then(answer);
    };
    const auto refused = [screen] {
        screen->ResumeAction(Actions::BACK);
        screen->StateDataUpdated();
    };
    return Awaited(screen, {screen, taken}, {screen, refused});
}

}  // namespace Brindlemark
