#include "content/BundleReference.h"

#include "content/AssetBundleManager.h"

namespace Corbeline {

BundleReference::~BundleReference() {
    if (m_name.empty()) return;
    if (m_isAsset)
        AssetBundleManager::RemoveBundleRefForResource(m_name);
    else
        AssetBundleManager::RemoveBundleRef(m_name);
}

}  // namespace Corbeline
