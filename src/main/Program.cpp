#include "main/Program.h"

#include "app/Splash.h"
#include "base/ThreadPool.h"
#include "content/AssetPacker.h"
#include "engine/Template.h"
#include "framework/VisualHelpers.h"
#include "main/BrindlemarkMain.h"
#include "meta/startup/TitlePicture.h"

#ifndef VARNHOLD_TRACK_OBJECTS  // then the address sanitizer has an allocator of its own
#include <mimalloc.h>
#endif

namespace Brindlemark {

namespace {

/// Large battles go through several megabytes in each tick, and with small pages the processor keeps looking
/// up where those are.
void UseLargePages() {
#ifndef VARNHOLD_TRACK_OBJECTS
    mi_option_enable(mi_option_large_os_pages);
#endif
}

}  // namespace

void Program::OnStart() {
    UseLargePages();
    static const bool areClassesKnown = [] {
        for (const auto classes : {FrameworkComponents(), SplashComponents(), ContentComponents(),
                                   TitleComponents(), MainComponents()})
            Engine::AddComponentClasses(classes);
        return true;
    }();
    (void)areClassesKnown;
    // What the game begins with takes long to read, and the logos leave the time for it.
    for (const char* picture : {"UI/ui_atlas", "UI/inline_atlas", "title/sky", "title/land", "title/clouds"})
        Engine::Resources::LoadAhead<Engine::Texture>(picture);
    if (const auto* boot = Engine::Resources::Load<Engine::ObjectTemplate>("scenes/boot")) {
        boot->Instantiate();
    } else {
        Engine::Quit(true);
    }
}

void Program::OnFocusChanged(bool focused) {
    if (BrindlemarkMain* root = BrindlemarkMain::Instance) root->OnApplicationFocus(focused);
}

void Program::OnPauseChanged(bool paused) {
    if (BrindlemarkMain* root = BrindlemarkMain::Instance) root->OnApplicationPause(paused);
}

void Program::OnQuit() {
    if (BrindlemarkMain* root = BrindlemarkMain::Instance) root->Owner()->DestroyNow();
}

}  // namespace Brindlemark
