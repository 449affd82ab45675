#pragma once

#include <cstdlib>

#include "engine/Files.h"
#include "engine/Platform.h"

/// For as long as it lives, the game keeps its files in an empty folder, as after it was installed. What is
/// said of the device meanwhile is taken back, too. New players know the game, unless a test calls
/// BeginWithLessons().
class Installation {
  public:
    Installation() {
        Engine::Files::DeleteFolder(m_own);  // of a run that was interrupted
        Engine::Files::MakeFolder(m_own);
        Engine::Files::SetPersistentFolder(m_own);
        setenv("VARNHOLD_TUTORIAL", "0", true);
    }
    static void BeginWithLessons() { setenv("VARNHOLD_TUTORIAL", "1", true); }
    static bool BeginsWithLessons() { return std::getenv("VARNHOLD_TUTORIAL") == std::string("1"); }
    ~Installation() {
        Engine::Files::DeleteFolder(m_own);
        Engine::Files::SetPersistentFolder(m_folder);
        Engine::Platform::Info() = m_device;
    }
    Installation(const Installation&) = delete;

  private:
    static inline int s_count = 0;  // a name of its own: preferences are remembered by it
    const std::string m_folder = Engine::Files::PersistentFolder();
    const std::string m_own = m_folder + "/installation-" + std::to_string(++s_count);
    const Engine::PlatformInfo m_device = Engine::Platform::Info();
};
