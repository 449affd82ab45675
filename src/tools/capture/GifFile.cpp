#include "tools/capture/GifFile.h"

#include <gif_lib.h>

#include <memory>

using Engine::Color32;

namespace {

int Append(GifFileType* gif, const GifByteType* bytes, int count) {
    Bytes& all = *static_cast<Bytes*>(gif->UserData);
    all.insert(all.end(), bytes, bytes + count);
    return count;
}

/// Players of GIFs know it by this name.
bool PutRepeats(GifFileType* gif, int repeats) {
    const GifByteType count[] = {1, static_cast<GifByteType>(repeats & 255),
                                 static_cast<GifByteType>(repeats >> 8)};
    return EGifPutExtensionLeader(gif, APPLICATION_EXT_FUNC_CODE) == GIF_OK &&
           EGifPutExtensionBlock(gif, 11, "NETSCAPE2.0") == GIF_OK &&
           EGifPutExtensionBlock(gif, sizeof count, count) == GIF_OK &&
           EGifPutExtensionTrailer(gif) == GIF_OK;
}

/// The quantizer leaves out the lowest bits, which darkens the picture: each colour becomes the mean of its
/// pixels.
void TakeMeans(const std::vector<GifByteType> (&channels)[3], const std::vector<GifByteType>& indexes,
               GifColorType (&colors)[256]) {
    size_t sums[256][3] = {}, counts[256] = {};
    for (size_t i = 0; i < indexes.size(); ++i) {
        ++counts[indexes[i]];
        for (size_t channel = 0; channel < 3; ++channel)
            sums[indexes[i]][channel] += channels[channel][i];
    }
    for (size_t i = 0; i < 256; ++i) {
        if (counts[i] == 0) continue;
        const auto mean = [&](size_t channel) {
            return static_cast<GifByteType>(sums[i][channel] / counts[i]);
        };
        colors[i] = {mean(0), mean(1), mean(2)};
    }
}

bool PutPicture(GifFileType* gif, const std::vector<Color32>& pixels, const GifSettings& settings) {
    const size_t width = static_cast<size_t>(settings.width), height = static_cast<size_t>(settings.height);
    std::vector<GifByteType> channels[3], indexes(pixels.size());
    for (std::vector<GifByteType>& channel : channels)
        channel.reserve(pixels.size());
    for (size_t row = height; row-- > 0;) {
        for (size_t x = 0; x < width; ++x) {
            const Color32 pixel = pixels[row * width + x];
            channels[0].push_back(pixel.r);
            channels[1].push_back(pixel.g);
            channels[2].push_back(pixel.b);
        }
    }
    GifColorType colors[256] = {};
    int count = settings.colors;
    if (GifQuantizeBuffer(static_cast<unsigned>(width), static_cast<unsigned>(height), &count,
                          channels[0].data(), channels[1].data(), channels[2].data(), indexes.data(),
                          colors) != GIF_OK)
        return false;
    TakeMeans(channels, indexes, colors);
    const std::unique_ptr<ColorMapObject, decltype(&GifFreeMapObject)> map(
        GifMakeMapObject(1 << GifBitSize(std::max(count, 2)), colors), &GifFreeMapObject);
    if (!map) return false;

    const GraphicsControlBlock control{DISPOSE_DO_NOT, false, settings.hundredths, NO_TRANSPARENT_COLOR};
    GifByteType extension[4];
    const int length = static_cast<int>(EGifGCBToExtension(&control, extension));
    if (EGifPutExtension(gif, GRAPHICS_EXT_FUNC_CODE, length, extension) != GIF_OK ||
        EGifPutImageDesc(gif, 0, 0, settings.width, settings.height, false, map.get()) != GIF_OK)
        return false;
    for (size_t row = 0; row < height; ++row)
        if (EGifPutLine(gif, &indexes[row * width], settings.width) != GIF_OK) return false;
    return true;
}

}  // namespace

std::optional<Bytes> EncodeGif(std::vector<std::vector<Color32>> pictures, const GifSettings& settings,
                               GifProgress& progress) {
    Bytes file;
    int error = 0;
    GifFileType* gif = EGifOpen(&file, &Append, &error);
    if (!gif) return std::nullopt;
    EGifSetGifVersion(gif, true);
    bool isWhole = EGifPutScreenDesc(gif, settings.width, settings.height, 8, 0, nullptr) == GIF_OK &&
                   PutRepeats(gif, settings.repeats);
    for (std::vector<Color32>& picture : pictures) {
        isWhole = isWhole && !progress.isStopped && PutPicture(gif, picture, settings);
        if (!isWhole) break;
        picture = {};
        ++progress.done;
    }
    isWhole = EGifCloseFile(gif, &error) == GIF_OK && isWhole;
    return isWhole ? std::optional(std::move(file)) : std::nullopt;
}
