#include "main/Program.h"

#include "app/Splash.h"
#include "base/Log.h"
#include "base/ThreadPool.h"
#include "content/AssetPacker.h"
#include "engine/Files.h"
#include "engine/Template.h"
#include "framework/VisualHelpers.h"
#include "main/BrindlemarkMain.h"
#include "meta/startup/TitlePicture.h"
#include "tools/ToolComponents.h"

namespace Brindlemark {

namespace {

bool Show(const std::string& scene) {
    if (Engine::Files::Exists(Engine::Files::ShippedFolder() + "/scenes/" + scene + ".template")) {
        const auto* found = Engine::Resources::Load<Engine::ObjectTemplate>("scenes/" + scene);
        if (found) found->Instantiate();
        return found;
    }
    std::string names;
    for (const std::string& file : Engine::Files::List(Engine::Files::ShippedFolder() + "/scenes"))
        names += " " + file.substr(0, file.find('.'));
    LogError("there is no scene " + scene + "; there are" + names);
    return false;
}

}  // namespace

void Program::OnStart() {
    static const bool areClassesKnown = [] {
        for (const auto classes : {FrameworkComponents(), SplashComponents(), ContentComponents(),
                                   TitleComponents(), MainComponents(), ToolComponents()})
            Engine::AddComponentClasses(classes);
        return true;
    }();
    (void)areClassesKnown;
    if (!Show(m_scene.empty() ? "boot" : m_scene)) Engine::Quit(true);
}

void Program::OnFocusChanged(bool focused) {
    if (BrindlemarkMain* root = BrindlemarkMain::Instance) root->OnApplicationFocus(focused);
}

void Program::OnPauseChanged(bool paused) {
    if (BrindlemarkMain* root = BrindlemarkMain::Instance) root->OnApplicationPause(paused);
}

void Program::OnHidden() {
    if (BrindlemarkMain* root = BrindlemarkMain::Instance) root->OnHidden();
}

void Program::OnQuit() {
    if (BrindlemarkMain* root = BrindlemarkMain::Instance) root->Owner()->DestroyNow();
}

}  // namespace Brindlemark
