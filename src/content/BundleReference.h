#pragma once

#include <string>
#include <utility>

namespace Corbeline {

/// A reference that AssetBundleManager has given, which goes back at this value's end, or when another takes
/// its place. The bundle stays open for a while after that.
class BundleReference {
  public:
    BundleReference() = default;
    static BundleReference ToBundle(std::string name) { return {std::move(name), false}; }
    static BundleReference ToBundleOf(std::string asset) { return {std::move(asset), true}; }

    BundleReference(BundleReference&& other) noexcept
        : m_name(std::exchange(other.m_name, {})), m_isAsset(other.m_isAsset) {}
    BundleReference& operator=(BundleReference other) noexcept {
        std::swap(m_name, other.m_name);
        std::swap(m_isAsset, other.m_isAsset);
        return *this;
    }
    ~BundleReference();

  private:
    BundleReference(std::string name, bool isAsset) : m_name(std::move(name)), m_isAsset(isAsset) {}

    std::string m_name;
    bool m_isAsset = false;
};

}  // namespace Corbeline
