#include "meta/home/ModeMap.h"

#include "common/Actions.h"
#include "common/BmState.h"
#include "engine/Material.h"
#include "meta/events/EventSlot.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

constexpr double kForm = 16.0 / 9;  // of a world

/// It lets nothing through, which is much cheaper to draw.
class UIBackdrop final : public Corbeline::UICBundledFittedTexture {
  public:
    TYPE_NAME(UIBackdrop)

  protected:
    Engine::Material* BaseMaterial() const override {
        m_opaque->SetMainTexture(BaseTexture());
        return m_opaque;
    }

  private:
    Link<Engine::Material> m_opaque{
        Self(), New<Engine::Material>(Engine::Shader::Find("Corbeline/Unlit/ColorUnlit"))};
};

}  // namespace

UICanvas* AddWorld(UIComponent* view, const char* picture) {
    const bool isWide = UIManager::ScreenAspectRatio() > static_cast<float>(kForm);
    UIPlace place = isWide ? UIPlace{.width = 1 * ScreenWidth, .height = 1 / kForm * OwnWidth}
                           : UIPlace{.width = kForm * OwnHeight, .height = 1 * ScreenHeight};
    place.align.y = 0;
    auto* world = Add<UICanvas>(view, place);
    New<UIBackdrop>(world, picture);
    return world;
}

void UIGameModeSelection::Construct(State* state, const IBmState& shared) {
    constexpr int kCells = 2;
    UIWholeScreen::Construct(state, "Map of modes");
    const Delegate<void()> leave = {state, [state] { state->CallAction(Actions::BACK); }};
    SetBackAction(leave);
    // All of the island is seen: on wider screens there is more sea beside it.
    constexpr double kSeaForm = 2.4, kSeaOnLeft = 0.55;
    m_world = Add<UICanvas>(
        this, {.width = kForm * OwnHeight, .height = 1 * ScreenHeight, .align = {.x = kSeaOnLeft}});
    Add<UIBackdrop>(m_world.Get(), {.width = kSeaForm * OwnHeight, .height = 1 * ParentHeight}, "modes_map");
    m_components = New<UIMenuComponents>(this, shared);
    m_components->CreateResourceBar(kCells, 0);
    auto* exit = Add<Corbeline::UICButton>(this,
                                           {.width = Between(0.09, 0.11) * ScreenShortest,
                                            .height = 1 * OwnWidth,
                                            .margins = 0,
                                            .align = {0.98, 0.03},
                                            .depth = -60},
                                           leave);
    UIButtonDrawer::DrawButton(exit, ButtonColorScheme::Toffee);
    Add<Corbeline::UICSpriteFitted>(exit,
                                    {.width = 0.7 * ParentWidth, .height = 0.7 * ParentHeight, .depth = -2},
                                    SpriteS::GetFrame("army_editor_button_exit_icon"));
    Update();
    ShowModes();
}

void UIGameModeSelection::ShowModes() {
    if (m_modes) m_modes->DestroyNow();
    m_modes = New<UICanvas>(m_world.Get());
    for (const ModeRow& mode : ModeRow::All())
        Add<UICEventSlot>(m_modes.Get(),
                          {.width = 0.2 * ParentHeight,
                           .height = 1 * OwnWidth,
                           .align = {0, 0},
                           .offset = {(mode.x - 0.056) * ParentWidth, (mode.y - 0.1) * ParentHeight},
                           .depth = static_cast<float>(-40 + 30 * mode.y)},
                          mode);
    m_modes->Update();
}

}  // namespace Brindlemark
