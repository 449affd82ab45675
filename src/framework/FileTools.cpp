#include "framework/FileTools.h"

#include <cmath>
#include <limits>

#include "base/Guard.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/Zip.h"
#include "engine/Files.h"
#include "engine/Platform.h"

namespace Files = Engine::Files;

const std::string& DeviceInfo::GetManufacturer() {
    return Engine::Platform::Info().maker;
}

const char* DeviceInfo::GetDeviceType() {
    if (Engine::Platform::Info().type == Engine::DeviceType::Desktop) return "desktop";
    return GetDiagonalSizeInInches() > TABLET_MINIMUM_DIAGONAL_SIZE_INCHES ? "tablet" : "phone";
}

float DeviceInfo::GetDiagonalSizeInInches() {
    const Engine::PlatformInfo& info = Engine::Platform::Info();
    return std::hypot(static_cast<float>(info.screenWidth), static_cast<float>(info.screenHeight)) /
           info.dotsPerInch;
}

namespace {

constexpr size_t kLengthSize = 4;
constexpr char kSizes[] = "FILE_SIZES";

std::string SizeText(size_t size) {
    return IntText(static_cast<int64_t>(size));
}

}  // namespace

Bytes FilePacker::ZipBytes(ByteView input, int compressionLevel) {
    Bytes packed;
    for (size_t i = 0; i < kLengthSize; ++i)
        packed.push_back(static_cast<uint8_t>(input.size() >> 8 * i));
    const Bytes archive = WriteZip({{"LevelData", Bytes(input.begin(), input.end())}}, compressionLevel);
    packed.insert(packed.end(), archive.begin(), archive.end());
    return packed;
}

std::optional<Bytes> FilePacker::UnZipBytes(ByteView packed) {
    if (packed.size() < kLengthSize) return {};
    size_t length = 0;
    for (size_t i = 0; i < kLengthSize; ++i)
        length |= size_t{packed[i]} << 8 * i;
    if (length > std::numeric_limits<int32_t>::max()) return {};
    const ZipReader archive(Bytes(packed.begin() + kLengthSize, packed.end()));
    if (archive.Names().empty()) return {};
    std::optional<Bytes> content = archive.Read(archive.Names().front(), length);
    return content && content->size() == length ? content : std::nullopt;
}

Bytes FilePacker::CombineByteArrays(const std::vector<Bytes>& byteArrays, HeaderTable& header) {
    if (header.Contains(kSizes)) throw std::invalid_argument("the header has file sizes already");
    Bytes joined;
    std::vector<std::string> sizes;
    for (const Bytes& bytes : byteArrays) {
        joined.insert(joined.end(), bytes.begin(), bytes.end());
        sizes.push_back(SizeText(bytes.size()));
    }
    header.Set(kSizes, Join(sizes, ","));
    return joined;
}

Bytes FilePacker::AddByteArrayToExistingByteArray(ByteView oldBytes, ByteView newBytes, HeaderTable& header) {
    Bytes joined(oldBytes.begin(), oldBytes.end());
    joined.insert(joined.end(), newBytes.begin(), newBytes.end());
    std::string& sizes = header[kSizes];
    if (!sizes.empty()) sizes += ',';
    sizes += SizeText(newBytes.size());
    return joined;
}

void WriteToFile::Write(std::string_view text, const std::string& fileName,
                        const Delegate<void(bool)>& callback) {
    const std::string path = GetSaveFilePath(fileName);
    const bool written = Files::MakeFolder(path.substr(0, path.rfind('/'))) && Files::Write(path, text);
    if (!callback) return;
    if (written && Guarded("after writing a file", [&] { callback(true); })) return;
    callback(false);
}

std::string WriteToFile::GetSaveFilePath(const std::string& fileName) {
    return Files::PersistentFolder() + "/VH/" + fileName;
}
