#include "engine/DevicePixels.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace Engine {

namespace {

struct Head {
    std::array<char, 8> mark{'V', 'H', 'P', 'I', 'X', 'E', 'L', 'S'};
    int32_t width = 0, height = 0;
};

}  // namespace

DevicePixels DevicePixels::Read(ByteView file) {
    Head head;
    if (file.size() < sizeof head) return {};
    std::memcpy(&head, file.data(), sizeof head);
    const ByteView pixels = file.subspan(sizeof head);
    const bool isWhole = head.mark == Head().mark && head.width > 0 && head.height > 0 &&
                         int64_t{head.width} * head.height == std::ssize(pixels) / 4 &&
                         pixels.size() % 4 == 0;
    return isWhole ? DevicePixels{head.width, head.height, pixels} : DevicePixels();
}

Bytes DevicePixels::Write(const Texture& picture) {
    const Head head{.width = picture.Width(), .height = picture.Height()};
    std::vector<Color32> pixels = picture.Pixels(0, 0, head.width, head.height);
    std::ranges::transform(pixels, pixels.begin(), Multiplied);
    Bytes file(sizeof head + pixels.size() * sizeof(Color32));
    std::memcpy(file.data(), &head, sizeof head);
    std::memcpy(file.data() + sizeof head, pixels.data(), pixels.size() * sizeof(Color32));
    return file;
}

}  // namespace Engine
