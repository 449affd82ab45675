#pragma once

#include "data/Config.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"

namespace Corbeline {

/// Players rate the game on its page in the store, which opens in the system's browser.
class StorePage final : public Engine::Review {
  public:
    bool IsSupported() override { return !Config::m_config->STORE_ID.empty(); }
    void Prepare(const Delegate<void(bool success)>& done) override {
        if (done) done(IsSupported());
    }
    void Launch(const Delegate<void()>& done) override {
        if (IsSupported()) Engine::Platform::OpenAddress(Config::m_config->STORE_ID);
        if (done) done();
    }
};

}  // namespace Corbeline
