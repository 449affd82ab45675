/*
 * Writes records through their member tables to BSON, and by way of that to JSON. JSON that is
 * read becomes BSON first, so text, bytes and files all end in ReadNew, which makes a record and
 * then fills it. A step of loading that fails hands on empty bytes. Comparing versions stands
 * apart from this.
 */
#include "data/DataObject.h"

#include "base/Crypto.h"
#include "base/Document.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "data/Members.h"
#include "engine/Files.h"
#include "framework/Main.h"

namespace Files = Engine::Files;

namespace Corbeline {

static Bytes WriteRoot(const DataObject& record, bool complete) {
    RecordWriter writer(complete);
    record.Members().Write(writer, &record);
    return writer.Finish();
}

Bytes DataObject::ToBSON() const {
    return WriteRoot(*this, false);
}

std::string DataObject::ToJSON() const {
    return WriteJson(ReadBson(WriteRoot(*this, true)).value(), true);
}

bool DataObject::Read(const BsonReader& document) {
    return Members().Read(document, this);
}

DataObject* DataObject::ReadNew(ByteView bson, DataObject* (*make)(const BsonReader& document)) {
    const BsonReader document(bson);
    // Filled after it is made; one that fails halfway is dropped, so FromBytes gives a whole
    // record or none.
    DataObject* record = make(document);
    return record && record->Read(document) ? record : nullptr;
}

Bytes DataObject::JsonToBson(std::string_view json) {
    const std::optional<Document> document = ReadJson(json);
    if (!document) return {};
    try {
        return WriteBson(*document);
    } catch (const std::exception&) {
        return {};  // a list, too deep, or with names that BSON can't hold
    }
}

// Files

std::string DataFilePath(const std::string& file) {
    const std::string game = Main::m_currentGame ? Main::m_currentGame->m_projectCode : "Brindlemark";
    const std::string root = Files::PersistentFolder() + "/" + game + "/";
    // For "Settings/settings" this makes "Settings/". Without a slash, npos + 1 wraps to 0 and
    // just the root is made. Loading comes through here too, so it also makes folders.
    Files::MakeFolder(root + file.substr(0, file.rfind('/') + 1));
    return root + file;
}

/// The key of this installation's encrypted files.
static Bytes FileKey() {
    return HashGenerator::SaltedBytes(Config::m_deviceId);
}

/// A new nonce, then the encrypted bytes.
static Bytes Encrypt(ByteView bytes) {
    Bytes result = SecureRandomBytes(kAesNonceSize);
    // The result holds just the nonce here, so this must come before the insert below.
    const Bytes encrypted = EncryptAes(bytes, FileKey(), result);
    result.insert(result.end(), encrypted.begin(), encrypted.end());
    return result;
}

static std::optional<Bytes> Decrypt(ByteView bytes) {
    // Fewer bytes can't be split into nonce and content; first and subspan need at least that
    // many.
    if (bytes.size() < kAesNonceSize) return {};
    return DecryptAes(bytes.subspan(kAesNonceSize), FileKey(), bytes.first(kAesNonceSize));
}

bool DataObject::SaveToDisk(ByteView bson, const std::string& file, bool encrypted) {
    return encrypted ? Files::Write(DataFilePath(file), Encrypt(bson))
                     : Files::Write(DataFilePath(file), bson);
}

std::optional<Bytes> DataObject::LoadBytesFromDisk(const std::string& file) {
    const std::string path = DataFilePath(file);
    return Files::Exists(path) ? Files::Read(path) : std::nullopt;
}

Bytes DataObject::LoadDocument(const std::string& file, bool encrypted) {
    std::optional<Bytes> bytes = LoadBytesFromDisk(file);
    // A failed decryption leaves none, which then looks the same as a missing file.
    if (bytes && encrypted) bytes = Decrypt(*bytes);
    return bytes.value_or(Bytes());
}

// Versions

bool IsNewerVersion(std::string_view newVersion, std::string_view currentVersion) {
    if (newVersion.empty() || currentVersion.empty()) return !newVersion.empty();
    const std::vector<std::string> newParts = Split(newVersion, '.'),
                                   currentParts = Split(currentVersion, '.');
    // Parts compare as numbers: "1.10" is newer than "1.9", as 10 > 9. "1.2" and "1.2.0" are
    // equal, as the missing part is 0.
    for (size_t i = 0; i < std::max(newParts.size(), currentParts.size()); ++i) {
        const auto numberAt = [i](const std::vector<std::string>& parts) {
            return i < parts.size() ? ParseInt32(parts[i]).value_or(0) : 0;
        };
        if (numberAt(newParts) != numberAt(currentParts)) return numberAt(newParts) > numberAt(currentParts);
    }
    return false;
}

void VersionedDataObject::ListMembers(MemberTable& table) const {
    table.Add("version", {MemberMarks::Ordered<3>(version)});
}

}  // namespace Corbeline
