#pragma once

#include <string>
#include <string_view>

#include "base/Object.h"
#include "base/OrderedMap.h"

namespace Corbeline {

/// Which path of the server answers to which key. The endpoints themselves stand in FrameworkEndpoints.inc
/// and GameEndpoints.inc, a line for each.
class ServerUrls : public Object {
  public:
    TYPE_NAME(ServerUrls)
#define ENDPOINT(key, path) static constexpr std::string_view key = #key;
#include "net/FrameworkEndpoints.inc"
#undef ENDPOINT
    /// The base address of the host that stores armies and levels: no path, but scheme, host and what stands
    /// before "/" and a level's storage key.
    static constexpr std::string_view LEVEL_S3 = "LEVEL_S3";

    ServerUrls();

    /// Adds the key, or gives it another path.
    void AddUrl(std::string_view key, std::string_view path);
    /// "" for an unknown key; a request to it fails.
    std::string Get(std::string_view key) const;

  private:
    OrderedMap<std::string, std::string> m_serverUrls;
};

}  // namespace Corbeline

namespace Brindlemark {

/// The game's endpoints on top of the framework's.
class ServerUrls final : public Corbeline::ServerUrls {
  public:
#define ENDPOINT(key, path) static constexpr std::string_view key = #key;
#include "net/GameEndpoints.inc"
#undef ENDPOINT

    ServerUrls();
};

}  // namespace Brindlemark
