#pragma once

#include "content/ResourceManager.h"
#include "data/Callbacks.h"
#include "ui/materials/FontData.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

class BmState;

/// What the commanders' three screens share: the inside of their tent, a title, what the player has to spend,
/// and the way out.
class UICommanderScreen : public UIWholeScreen {
  public:
    TYPE_NAME(UICommanderScreen)
    /// The cross and the back key call the screen's "Back".
    void Construct(BmState* screen, const std::string& title, ResourceManager::Key ground);

    /// Below the title, and beside a notch.
    Handle<UICanvas> m_area;
    Handle<UIComponent> m_exit;
};

/// A sheet of paper in a wooden frame.
void DrawSheet(UIComponent* c);
/// Dark wood, on which pictures and bright letters stand out.
void DrawShelf(UIComponent* c);
/// For texts on a sheet.
FontData InkFont();
/// A button of wood with a picture before its text.
Corbeline::UICButton* AddSignpost(UIComponent* parent, const UIPlace& place, const char* stateAction,
                                  const std::string& icon, const std::string& text);

/// Callbacks for a request that changes the player's commanders, see Awaited(). All open screens show what
/// has become of them before `then` is called.
Corbeline::RequestCallbacks CommandersAwaited(BmState* screen, Corbeline::HttpCallback then = {});

}  // namespace Brindlemark
