#include "engine/FirstPictures.h"

#include <algorithm>
#include <vector>

#include "base/ThreadPool.h"
#include "engine/Texture.h"

namespace Engine {

namespace {

struct Shown : Texture {
    static bool Is(const Texture& picture) { return (picture.*&Shown::m_texture).Id() != 0; }
};

}  // namespace

void DecodeTogether(std::span<Texture* const> pictures) {
    std::vector<Texture*> first;
    for (Texture* picture : pictures)
        if (picture && !Shown::Is(*picture) && std::ranges::count(first, picture) == 0)
            first.push_back(picture);
    SharedThreadPool().RunAll(first.size(), [&](size_t i) { first[i]->DecodeAhead(); });
}

}  // namespace Engine
