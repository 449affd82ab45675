#pragma once

#include <string>

#include "base/Log.h"

/// Pictures from the web, which are kept on the disk.
class WebTextureService {
  public:
    static void Initialize() { LogMissing("pictures from the web"); }
    /// Has the picture on the disk before anybody asks for it.
    static void PreDiskCacheImage(const std::string& url) {}
    static void Update() {}
};
