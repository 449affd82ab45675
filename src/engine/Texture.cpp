#include "engine/Texture.h"

#include <GLES3/gl3.h>
#include <png.h>
#include <turbojpeg.h>
#include <zlib.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>
#include <memory>

#include "base/ThreadPool.h"
#include "engine/DevicePixels.h"
#include "engine/Resources.h"

namespace Engine {

namespace {

/// Larger pictures are taken for damaged or hostile ones.
constexpr int64_t kMaxPixels = 8192 * 8192;

bool IsSound(int64_t width, int64_t height) {
    return width > 0 && height > 0 && width * height <= kMaxPixels;
}

struct Picture {
    int width = 0, height = 0;
    std::vector<Color32> pixels;  // none when the bytes are damaged
};

uint32_t BigEndian(ByteView bytes, size_t at) {
    return uint32_t{bytes[at]} << 24 | uint32_t{bytes[at + 1]} << 16 | uint32_t{bytes[at + 2]} << 8 |
           bytes[at + 3];
}

bool IsPng(ByteView bytes) {
    return bytes.size() > 8 && png_sig_cmp(bytes.data(), 0, 8) == 0;
}

/// Whether each part of the file is as it was written, which takes far less time than decoding it.
bool IsWholePng(ByteView bytes) {
    constexpr size_t kFrame = 12;  // length, name and checksum
    for (size_t at = 8; bytes.size() - at >= kFrame;) {
        const size_t length = BigEndian(bytes, at);
        if (length > bytes.size() - at - kFrame) return false;
        const ByteView part = bytes.subspan(at + 4, length + 4);
        if (crc32(0, part.data(), static_cast<uint32_t>(part.size())) != BigEndian(bytes, at + 8 + length))
            return false;
        if (AsText(part) == "IEND") return true;
        at += length + kFrame;
    }
    return false;
}

/// Without pixels.
Picture SizeOfPng(ByteView bytes) {
    png_image file{.version = PNG_IMAGE_VERSION};
    if (!IsWholePng(bytes) || !png_image_begin_read_from_memory(&file, bytes.data(), bytes.size())) return {};
    const bool isSound = IsSound(file.width, file.height);
    png_image_free(&file);
    if (!isSound) return {};
    return {static_cast<int>(file.width), static_cast<int>(file.height), {}};
}

Picture DecodePng(ByteView bytes) {
    Picture picture;
    png_image file{.version = PNG_IMAGE_VERSION};
    if (!png_image_begin_read_from_memory(&file, bytes.data(), bytes.size())) return {};
    if (IsSound(file.width, file.height)) {
        file.format = PNG_FORMAT_RGBA;
        picture.width = static_cast<int>(file.width);
        picture.height = static_cast<int>(file.height);
        picture.pixels.resize(size_t{file.width} * file.height);
        const int upwards = -static_cast<int>(PNG_IMAGE_ROW_STRIDE(file));
        if (!png_image_finish_read(&file, nullptr, picture.pixels.data(), upwards, nullptr)) picture = {};
    }
    png_image_free(&file);
    return picture;
}

Picture DecodeJpeg(ByteView bytes) {
    Picture picture;
    const tjhandle decoder = tjInitDecompress();
    int sampling = 0, colors = 0;
    if (tjDecompressHeader3(decoder, bytes.data(), bytes.size(), &picture.width, &picture.height, &sampling,
                            &colors) == 0 &&
        IsSound(picture.width, picture.height)) {
        picture.pixels.resize(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height));
        if (tjDecompress2(decoder, bytes.data(), bytes.size(),
                          reinterpret_cast<uint8_t*>(picture.pixels.data()), picture.width, 0, picture.height,
                          TJPF_RGBA, TJFLAG_BOTTOMUP | TJFLAG_LIMITSCANS) != 0)
            picture = {};
    }
    tjDestroy(decoder);
    return picture;
}

}  // namespace

Texture* Texture::FromPicture(ByteView bytes, std::string name) {
    return Resources::Read<Texture>({std::move(name), {}, Bytes(bytes.begin(), bytes.end())});
}

/// Of a file that holds them as the device takes them; none in a PNG or JPEG file.
static ByteView ReadyPixels(const FileContent& file) {
    return DevicePixels::Read(file).pixels;
}

/// The pixels that the build has made beside a shipped picture, or else the picture itself.
static FileContent FileOf(const AssetSource& picture) {
    constexpr std::string_view kReady[] = {".pixels"};
    AssetSource beside;
    const bool isShipped = !picture.ending.empty();
    const bool isReady = isShipped && Resources::ReadSource(picture.path, kReady, beside) &&
                         !ReadyPixels(beside.bytes).empty();
    return isReady ? beside.bytes : picture.bytes;
}

Texture* Texture::Read(const AssetSource& source) {
    const FileContent file = FileOf(source);
    const DevicePixels ready = DevicePixels::Read(file);
    Picture picture{ready.width, ready.height, {}};
    // Only decoding tells whether a JPEG is whole.
    if (ready.pixels.empty()) picture = IsPng(file) ? SizeOfPng(file) : DecodeJpeg(file);
    if (picture.width == 0) throw std::runtime_error("it is no whole PNG or JPEG picture");
    Texture* texture = New<Texture>(picture.width, picture.height);
    texture->m_file = file;
    texture->m_file.Forget();
    texture->m_pixels = std::move(picture.pixels);
    texture->m_smaller = SmallerVersions::Blended;
    return texture;
}

Texture::Texture(int width, int height, std::string name)
    : Asset(std::move(name)), m_width(std::max(0, width)), m_height(std::max(0, height)) {}

void Texture::Clear() {
    m_width = m_height = 0;
    m_file = {};
    m_pixels = std::vector<Color32>();
    m_texture.Drop();
}

std::vector<Color32> Texture::Pixels(int x, int y, int width, int height) const {
    FetchPixels();
    std::vector<Color32> block(static_cast<size_t>(std::max(0, width)) *
                               static_cast<size_t>(std::max(0, height)));
    if (m_pixels.empty()) return block;
    const int left = std::max(0, x), right = std::min(m_width, x + width);
    for (int row = std::max(0, y); row < std::min(m_height, y + height) && left < right; ++row) {
        const auto from = m_pixels.begin() + int64_t{row} * m_width;
        std::copy(from + left, from + right, block.begin() + int64_t{row - y} * width + (left - x));
    }
    return block;
}

Color32 Texture::Pixel(int x, int y) const {
    if (x < 0 || y < 0 || x >= m_width || y >= m_height) return {};
    FetchPixels();
    return m_pixels.empty() ? Color32{} : m_pixels[static_cast<size_t>(int64_t{y} * m_width + x)];
}

void Texture::SetPixels(int x, int y, int width, int height, std::span<const Color32> pixels) {
    const int64_t count = int64_t{std::max(0, width)} * std::max(0, height);
    if (static_cast<int64_t>(pixels.size()) < count)
        throw std::invalid_argument("too few pixels for the block");
    const int left = std::max(0, x), right = std::min(m_width, x + width);
    const int bottom = std::max(0, y), top = std::min(m_height, y + height);
    if (left >= right || bottom >= top) return;
    FetchPixels();
    m_file = {};
    m_pixels.resize(static_cast<size_t>(m_width) * static_cast<size_t>(m_height));
    for (int row = bottom; row < top; ++row) {
        const auto from = pixels.begin() + int64_t{row - y} * width - x;
        std::copy(from + left, from + right, m_pixels.begin() + int64_t{row} * m_width + left);
    }
    const Block before = m_changed.left < m_changed.right ? m_changed : Block{left, bottom, right, top};
    m_changed = {std::min(before.left, left), std::min(before.bottom, bottom), std::max(before.right, right),
                 std::max(before.top, top)};
}

Bytes Texture::ToPng() const {
    if (m_width == 0 || m_height == 0) return {};
    FetchPixels();
    m_pixels.resize(static_cast<size_t>(m_width) * static_cast<size_t>(m_height));
    png_image file{.version = PNG_IMAGE_VERSION};
    file.width = static_cast<uint32_t>(m_width);
    file.height = static_cast<uint32_t>(m_height);
    file.format = PNG_FORMAT_RGBA;
    file.flags = PNG_IMAGE_FLAG_FAST;  // a quarter larger, in a quarter of the time
    const int upwards = -m_width * 4;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(file);
    // Most of it isn't touched, and so takes no memory.
    const auto bytes = std::make_unique_for_overwrite<uint8_t[]>(size);
    if (!png_image_write_to_memory(&file, bytes.get(), &size, 0, m_pixels.data(), upwards, nullptr))
        return {};
    return {bytes.get(), bytes.get() + size};
}

uint64_t Texture::NextVersion() {
    static std::atomic<uint64_t> last = 0;  // pictures are also made on threads
    return ++last;
}

void Texture::SetWrap(Wrap wrap) {
    if (wrap == m_wrap) return;
    m_wrap = wrap;
    m_version = NextVersion();
}

void Texture::SetSmallerVersions(SmallerVersions versions) {
    if (versions == m_smaller) return;
    m_version = NextVersion();
    if (m_newerOnDevice) FetchPixels();
    m_texture.Drop();
    m_smaller = versions;
}

void Texture::MarkDrawnOn() {
    m_newerOnDevice = true;
    m_smallerAreOld = true;
    m_version = NextVersion();
    m_file = {};
    m_pixels = std::vector<Color32>();
}

uint32_t Texture::DeviceTexture(bool withSmaller) {
    if (m_width == 0 || m_height == 0) return 0;
    if (!m_texture.Id()) {
        glBindTexture(GL_TEXTURE_2D, m_texture.Make(DeviceObject::Kind::Texture));
        // No more than two smaller versions, since neighbours in an atlas run into each other there.
        const int levels =
            std::min(1 + static_cast<int>(m_smaller),
                     static_cast<int>(std::bit_width(static_cast<uint32_t>(std::max(m_width, m_height)))));
        glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, m_width, m_height);
        m_newerOnDevice = false;
        m_changed = {0, 0, m_width, m_height};
        Upload();
    } else if (m_applied) {
        glBindTexture(GL_TEXTURE_2D, m_texture.Id());
        Upload();
    }
    if (withSmaller && m_smaller != SmallerVersions::None && m_smallerAreOld) {
        glBindTexture(GL_TEXTURE_2D, m_texture.Id());
        glGenerateMipmap(GL_TEXTURE_2D);
        m_smallerAreOld = false;
    }
    return m_texture.Id();
}

/// Draws nothing for it, since a camera may be drawing just now.
void Texture::Upload() {
    m_applied = false;
    m_smallerAreOld = true;
    const auto [left, bottom, right, top] = std::exchange(m_changed, {});
    const int width = right - left;
    if (width == 0) return;
    // As long as there is a file, the picture is as it stands there.
    if (const ByteView ready = ReadyPixels(m_file); !ready.empty()) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, ready.data());
        m_file.Forget();
        return ForgetPixels();
    }
    FetchPixels();
    // In strips, since memory for a whole atlas would take longer to get than to fill.
    constexpr int kPixelsAtOnce = 1 << 16;
    const int height = std::max(1, kPixelsAtOnce / width);
    std::vector<Color32> strip(static_cast<size_t>(height) * static_cast<size_t>(width));
    for (int row = bottom; row < top; row += height) {
        const int rows = std::min(height, top - row);
        for (int i = 0; i < rows && !m_pixels.empty(); ++i) {  // without pixels it is clear
            const auto from = m_pixels.begin() + int64_t{row + i} * m_width;
            std::transform(from + left, from + right, strip.begin() + int64_t{i} * width, Multiplied);
        }
        glTexSubImage2D(GL_TEXTURE_2D, 0, left, row, width, rows, GL_RGBA, GL_UNSIGNED_BYTE, strip.data());
    }
    ForgetPixels();
}

void Texture::DecodeTogether(std::vector<Texture*> pictures) {
    std::erase_if(pictures, [](const Texture* picture) {
        return !picture || picture->IsOnDevice() || !ReadyPixels(picture->m_file).empty();
    });
    std::ranges::sort(pictures);
    pictures.erase(std::ranges::unique(pictures).begin(), pictures.end());
    SharedThreadPool().RunAll(pictures.size(), [&](size_t i) { pictures[i]->DecodeAhead(); });
}

void Texture::ForgetPixels() {
    if (!m_file.IsEmpty()) m_pixels = std::vector<Color32>();
}

void Texture::FetchPixels() const {
    if (const ByteView ready = ReadyPixels(m_file); m_pixels.empty() && !ready.empty()) {
        m_pixels.resize(ready.size() / sizeof(Color32));
        std::memcpy(m_pixels.data(), ready.data(), ready.size());
        std::ranges::transform(m_pixels, m_pixels.begin(), Divided);
        m_file.Forget();
    } else if (m_pixels.empty() && !m_file.IsEmpty()) {
        Picture picture = IsPng(m_file) ? DecodePng(m_file) : DecodeJpeg(m_file);
        if (picture.width == m_width && picture.height == m_height) m_pixels = std::move(picture.pixels);
        m_file.Forget();
        if (m_pixels.empty()) Resources::Report("Texture", Name(), "is damaged and stays clear");
        if (m_pixels.empty()) m_file = {};
    }
    if (!m_newerOnDevice) return;
    m_newerOnDevice = false;
    if (!m_texture.Id()) return;
    m_pixels.resize(static_cast<size_t>(m_width) * static_cast<size_t>(m_height));
    const TextureTarget target(m_texture.Id(), TextureTarget::Use::Read);
    glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, m_pixels.data());
    std::transform(m_pixels.begin(), m_pixels.end(), m_pixels.begin(), Divided);
}

// --- RenderTexture

RenderTexture::RenderTexture(int width, int height, std::string name)
    : Texture(width, height, std::move(name)) {}

uint32_t RenderTexture::DeviceFramebuffer() {
    const uint32_t texture = DeviceTexture();
    if (texture && !m_framebuffer.Id()) {
        glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer.Make(DeviceObject::Kind::Framebuffer));
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    return m_framebuffer.Id();
}

void RenderTexture::Clear() {
    m_framebuffer.Drop();
    Texture::Clear();
}

}  // namespace Engine
