#include "backend/storage/Draft.h"

#include "backend/storage/Tables.h"
#include "engine/Files.h"

namespace Files = Engine::Files;

namespace Backend {

static std::string DraftOf(const std::string& file) {
    return file + ".unfinished";
}

void Draft::DeleteUnfinished(const std::string& file) {
    Files::Delete(DraftOf(file));
    DeleteLeftovers(DraftOf(file));
}

Draft::Draft(std::string file) : m_file(std::move(file)), m_draft(DraftOf(m_file)) {
    DeleteUnfinished(m_file);
    m_database = std::make_unique<Database>(m_draft, Database::Use::Kept);
}

Draft::~Draft() {
    m_database.reset();
    DeleteUnfinished(m_file);
}

void Draft::TakePlace() {
    bool isWhole = false;
    Try([&] {
        isWhole =
            m_database->IsSound() && (Files::Size(m_draft) > kLargestRead || HasWholeRecords(*m_database));
    });
    m_database.reset();
    if (!isWhole) throw StorageTrouble(StorageTrouble::kClosed, "Can't write " + m_draft);
    DeleteLeftovers(m_file);
    Finish(m_draft, m_file);
}

}  // namespace Backend
