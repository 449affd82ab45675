/*
 * Keeps the world and the latest answers in one file. Save locks the file, reads it or begins
 * anew, and holds the bytes of the world as it was last kept: HasChanged compares with them and
 * Undo rebuilds the world from them. Keep writes a change together with the answer that tells of
 * it, so neither is on the disk without the other.
 */
#include "backend/World.h"

#include <unistd.h>

#include <stdexcept>

#include "data/Members.h"
#include "engine/Files.h"

namespace Backend {

RECORD_MEMBERS(RankedMatch, DataObject, id, opponent, hasBegun, result, hasExtraGold)
RECORD_MEMBERS(ServedFile, DataObject, md5, version)
RECORD_MEMBERS(StorePurchase, DataObject, productId, transactionId, item, block, goods, nextOffer)
RECORD_MEMBERS(World, DataObject, player, earlierSession, day, seed, match, finishedMatch, lastOpponent,
               manaSince, leftBattle, paidEncounter, purchases, directOffers, foundOffer, searches,
               storePurchases, claimTimes, seenOffers, hunt, huntBattle, skirmish, skirmishBattle,
               skirmishBattleWeek, skirmishPrize, files)
RECORD_MEMBERS(GivenAnswer, DataObject, signature, body)

namespace {

/// What is in the file.
class SavedWorld : public DataObject {
  public:
    RECORD(SavedWorld)
    Ref<World> world;
    std::vector<Ref<GivenAnswer>> answers;
};

RECORD_MEMBERS(SavedWorld, DataObject, world, answers)

const SavedWorld* ReadSaved(const std::string& file) {
    const std::optional<Bytes> bytes = Engine::Files::Read(file);
    const SavedWorld* saved = bytes ? DataObject::FromBytes<SavedWorld>(*bytes) : nullptr;
    // A missing file, unreadable bytes and a file without a world all end here, so callers always
    // get a world.
    if (!saved || !saved->world) throw std::runtime_error("Can't read " + file);
    return saved;
}

// A game has at most 50 requests under way.
constexpr size_t kMaxAnswers = 60;

}  // namespace

World* ReadWorld(const std::string& file) {
    return ReadSaved(file)->world;
}

// The members are set up in the order of their declaration, so the lock is held before anything is
// read.
Save::Save(std::string file)
    : m_file(std::move(file)), m_lock(Engine::Files::Lock(m_file)), m_world(New<World>()) {
    if (m_lock < 0) throw std::runtime_error("Can't use " + m_file);
    if (Engine::Files::Exists(m_file)) {
        const SavedWorld* saved = ReadSaved(m_file);
        m_world = saved->world;
        m_answers = saved->answers;
    }
    m_keptWorld = m_world->ToBSON();
}

Save::~Save() {
    close(m_lock);
}

bool Save::HasChanged() const {
    // Compares the whole world as bytes, so that handlers needn't report what they touch.
    return m_world->ToBSON() != m_keptWorld;
}

void Save::Keep(GivenAnswer* answer) {
    // Works on a copy: when writing fails, the answers and the kept bytes stay those of the file.
    std::vector<Ref<GivenAnswer>> answers = m_answers;
    if (answer) answers.push_back(answer);
    // One answer at most is added each time, so dropping the oldest one is enough: 61 become 60.
    if (answers.size() > kMaxAnswers) answers.erase(answers.begin());

    SavedWorld* saved = New<SavedWorld>();
    saved->world = m_world;
    saved->answers = answers;
    // Somebody may have deleted the folder meanwhile; what the player has must not depend on it.
    Engine::Files::MakeFolder(m_file.substr(0, m_file.rfind('/')));
    if (!Engine::Files::Write(m_file, saved->ToBSON())) throw std::runtime_error("Can't write " + m_file);
    m_answers = std::move(answers);
    m_keptWorld = m_world->ToBSON();
}

void Save::Undo() {
    // This makes a new object. Pointers into the world from before the call don't lead to the
    // current one.
    m_world = DataObject::FromBytes<World>(m_keptWorld);
}

const GivenAnswer* Save::FindAnswer(std::string_view signature) const {
    for (const Ref<GivenAnswer>& answer : m_answers) {
        if (answer->signature == signature) return answer.Get();
    }
    return nullptr;
}

}  // namespace Backend
