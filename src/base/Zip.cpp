#include "base/Zip.h"

#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <stdexcept>

namespace {

void RequireWritten(bool succeeded, const char* what) {
    if (!succeeded) throw std::runtime_error(std::string("zip archive not written: ") + what);
}

void AddEntry(zip_t* archive, const ZipEntry& entry, int level) {
    zip_source_t* content = zip_source_buffer(archive, entry.content.data(), entry.content.size(), 0);
    RequireWritten(content, "memory");
    const zip_int64_t place = zip_file_add(archive, entry.name.c_str(), content, ZIP_FL_ENC_UTF_8);
    if (place < 0) zip_source_free(content);
    RequireWritten(place >= 0, "name");
    const auto index = static_cast<zip_uint64_t>(place);
    const int method = level == 0 ? ZIP_CM_STORE : ZIP_CM_DEFLATE;
    RequireWritten(zip_set_file_compression(archive, index, method, std::clamp(level, 0, 9)) == 0,
                   "compression");
    constexpr int kFirstOfJanuary1980 = 1 << 5 | 1;
    RequireWritten(zip_file_set_dostime(archive, index, 0, kFirstOfJanuary1980, 0) == 0, "time");
}

Bytes Contents(zip_source_t* source) {
    RequireWritten(zip_source_open(source) == 0, "no entries");
    zip_source_seek(source, 0, SEEK_END);
    Bytes bytes(static_cast<size_t>(std::max<zip_int64_t>(0, zip_source_tell(source))));
    zip_source_seek(source, 0, SEEK_SET);
    const zip_int64_t read = zip_source_read(source, bytes.data(), bytes.size());
    zip_source_close(source);
    RequireWritten(read == static_cast<zip_int64_t>(bytes.size()), "memory");
    return bytes;
}

}  // namespace

Bytes WriteZip(const std::vector<ZipEntry>& entries, int level) {
    using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;
    using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
    const Source target(zip_source_buffer_create(nullptr, 0, 0, nullptr), zip_source_free);
    RequireWritten(target != nullptr, "memory");
    Archive archive(zip_open_from_source(target.get(), ZIP_TRUNCATE, nullptr), zip_discard);
    RequireWritten(archive != nullptr, "memory");
    zip_source_keep(target.get());  // the archive lets go of it when it closes
    for (const ZipEntry& entry : entries)
        AddEntry(archive.get(), entry, level);
    RequireWritten(zip_close(archive.get()) == 0, "memory");
    archive.release();
    return Contents(target.get());
}

Bytes Gzip(ByteView bytes) {
    constexpr int kQuick = 4, kLargestWindow = 15, kWithHead = 16, kMemory = 8;
    z_stream stream = {};
    RequireWritten(deflateInit2(&stream, kQuick, Z_DEFLATED, kLargestWindow + kWithHead, kMemory,
                                Z_DEFAULT_STRATEGY) == Z_OK,
                   "memory");
    Bytes packed(deflateBound(&stream, static_cast<uLong>(bytes.size())));
    stream.next_in = const_cast<Bytef*>(bytes.data());
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = packed.data();
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    packed.shrink_to_fit();
    deflateEnd(&stream);
    return packed;
}

ZipReader::ZipReader(Bytes archive) : m_bytes(std::move(archive)) {
    if (m_bytes.empty()) return;  // which the library takes for a new archive
    zip_source_t* source = zip_source_buffer_create(m_bytes.data(), m_bytes.size(), 0, nullptr);
    if (!source) return;
    m_archive = zip_open_from_source(source, ZIP_RDONLY, nullptr);
    if (!m_archive) {
        zip_source_free(source);
        return;
    }
    const zip_int64_t count = zip_get_num_entries(m_archive, 0);
    for (zip_int64_t i = 0; i < count; ++i) {
        const char* name = zip_get_name(m_archive, static_cast<zip_uint64_t>(i), 0);
        m_names.emplace_back(name ? name : "");
    }
}

ZipReader::~ZipReader() {
    if (m_archive) zip_discard(m_archive);
}

std::optional<Bytes> ZipReader::Read(std::string_view name, size_t maximumSize) const {
    const auto found = std::find(m_names.begin(), m_names.end(), name);
    if (found == m_names.end()) return {};
    const auto index = static_cast<zip_uint64_t>(found - m_names.begin());

    // Deflated bytes grow at most 1032 times, so a larger claim is a lie that would only cost memory.
    zip_stat_t claim;
    if (zip_stat_index(m_archive, index, 0, &claim) != 0 || !(claim.valid & ZIP_STAT_SIZE)) return {};
    if (claim.size > maximumSize || claim.size / 1032 > m_bytes.size()) return {};

    using File = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;
    const File file(zip_fopen_index(m_archive, index, 0), zip_fclose);
    if (!file) return {};
    Bytes content(claim.size);
    size_t filled = 0;
    while (filled < content.size()) {
        const zip_int64_t read = zip_fread(file.get(), content.data() + filled, content.size() - filled);
        if (read <= 0) return {};
        filled += static_cast<size_t>(read);
    }
    // Reading on past the end makes the library compare the checksum.
    uint8_t more;
    if (zip_fread(file.get(), &more, 1) != 0) return {};
    return content;
}
