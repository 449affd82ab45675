/*
 * Kills a running game at changing moments and checks that nothing of the player's is lost,
 * doubled or had for free. Each test has two roles: the test process starts the same test as a
 * program of its own, where VARNHOLD_VICTIM is set and the body enters a method that plays until
 * it is killed. The two share a folder, in which the game writes a journal and its server keeps
 * its data. The test waits for words in the journal, kills, and then compares the journal with the
 * server's data. That data is opened after the kill and let go of before the next start, and what
 * is found there is what the next life has to come back with.
 */
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <fstream>
#include <thread>

#include "Long.h"
#include "backend/clans/Clans.h"
#include "backend/core/SampleGame.h"
#include "backend/server/Server.h"
#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitDatabase.h"
#include "common/Economy.h"
#include "data/ClientConfig.h"
#include "data/Config.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Raid.h"
#include "data/Rations.h"
#include "data/StorePurchases.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "engine/Files.h"
#include "engine/Sdk.h"
#include "main/MainRoad.h"
#include "main/ShopScreens.h"
#include "meta/army/ArmyEditState.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanDonations.h"
#include "meta/clans/ClanState.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidTab.h"
#include "meta/settings/ProfilePopups.h"
#include "net/IAPManager.h"
#include "net/PersistentData.h"
#include "support/OtherProcess.h"
#include "support/TestServer.h"

namespace Brindlemark {
namespace {

namespace Files = Engine::Files;

using Clock = std::chrono::steady_clock;

/// A platform's store: what was paid is delivered until the game confirms it, however the game ends.
class KeptStore final : public Engine::Store {
  public:
    // The test server's shop offers an item under these same two names, which ties the payment to
    // the goods.
    static constexpr const char *kProduct = "gems_500", *kItem = "manyGems";

    // A file that doesn't exist yet gives an empty list, so a store without payments needs no case
    // of its own.
    static std::vector<std::string> Lines(const std::string& file) {
        std::vector<std::string> lines;
        std::ifstream stream(file);
        for (std::string line; std::getline(stream, line);)
            lines.push_back(line);
        return lines;
    }
    static std::string PaidFile() { return Files::PersistentFolder() + "/paid"; }

    void Initialize(const std::vector<std::string>&, const Engine::StoreEvents& events) override {
        m_events = events;
        m_events.productsFound({m_product});
        const std::vector<std::string> paid = Lines(PaidFile()), confirmed = Lines(ConfirmedFile());
        // A payment's number is its line in the first file, and the second file lists the
        // confirmed numbers. With three payments and 0 and 2 confirmed, payment 1 is delivered
        // again.
        for (size_t i = 0; i < paid.size(); ++i) {
            if (std::ranges::count(confirmed, std::to_string(i)) == 0)
                m_events.delivered(Transaction(i, paid[i]));
        }
    }
    void AddProducts(const std::vector<std::string>&) override {}
    void Purchase(const std::string&, const std::string&, const std::string& purchaseId) override {
        // Counted before the new line is added, so it is that line's own index.
        const size_t number = Lines(PaidFile()).size();
        // Written before the delivery. If the game is killed between the two, the payment stands
        // in the file, and the next Initialize delivers it.
        std::ofstream(PaidFile(), std::ios::app) << purchaseId + "\n";
        m_events.delivered(Transaction(number, purchaseId));
    }
    void Confirm(const Engine::StoreTransaction& transaction) override {
        std::ofstream(ConfirmedFile(), std::ios::app) << transaction.id + "\n";
    }

  private:
    static std::string ConfirmedFile() { return Files::PersistentFolder() + "/confirmed"; }
    Engine::StoreTransaction Transaction(size_t number, const std::string& purchaseId) const {
        // The purchase's id lies three layers deep: a record as text within a payload, which is
        // itself text within the receipt.
        const std::string record = WriteJson({{"obfuscatedProfileId", purchaseId}});
        const std::string payload = WriteJson({{"json", record}, {"signature", "signed"}});
        return {m_product, std::to_string(number), WriteJson({{"Payload", payload}})};
    }

    const Engine::StoreProduct m_product{kProduct, "4,99", 4.99, "EUR"};
    // A copy, set by Initialize. Purchase delivers through it, so the store has to be initialised
    // first.
    Engine::StoreEvents m_events;
};

/// The test runs its own program once more. There it plays until it is killed, and writes down what it
/// believes of the player.
class KilledGames : public ShopScreens {
  protected:
    // One line of the journal: where the game was, and the numbers of the account as the game saw
    // them.
    struct Entry {
        std::string place;
        Account account;
    };

    /// The data of the game that is killed; none in the test itself.
    const char* const m_victim = std::getenv("VARNHOLD_VICTIM");

    // The test itself starts no game here and just names the victim's folder. The victim moves
    // into that folder first, so that its game and journal use it.
    void SetUp() override {
        if (!m_victim) {
            m_folder = Files::PersistentFolder() + "/victim";
            return;
        }
        Files::SetPersistentFolder(m_victim);
        const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
        // The victim's environment holds no more than the folder, so the test's name tells whether
        // it needs the server with a store.
        const bool sellsForMoney = std::string_view(test->name()).starts_with("GetOnceWhatTheyPaid");
        // This forks. A fork copies just the calling thread, so it has to happen before the game
        // is started.
        const std::string address = sellsForMoney ? StartServerWithStore() : "";
        MainRoad::SetUp();
        if (!sellsForMoney) return;
        // The configuration appears while the game starts, and its address can't be replaced
        // earlier.
        m_player.WaitUntil([] { return Corbeline::Config::m_config != nullptr; });
        Corbeline::Config::m_config->SERVER_BASE = address;
    }
    void TearDown() override {
        // In the test itself SetUp has started nothing that could be taken down.
        if (m_victim) MainRoad::TearDown();
    }

    // --- In the game that is killed

    void ComeToLobby() {
        // Who was killed in a battle is told first what that cost.
        const auto isInLobby = [this] {
            // The first polls may come before there is a game or a state. Besides looking, each
            // poll also taps a message away.
            if (!Main::m_currentGame || !Main::m_currentGame->GetCurrentState()) return false;
            if (m_player.CanTouch("OK")) m_player.Tap("OK");
            return Main::m_currentGame->GetActiveStateOfType<MenuState>() != nullptr;
        };
        m_player.WaitUntil(isInLobby, "the lobby");
    }
    void PlayForEver() {
        ComeToLobby();
        while (true) {
            // The word is written at the start of each round, so the second "lobby" in the journal
            // means that a whole battle lies between.
            m_player.WaitForState<MenuState>();
            WriteDown("lobby");
            // The words around the battle tell the test what the server can know. After "sends"
            // the result may or may not have arrived, while after "result" the game has had its
            // answer.
            BattleState* battle = BeginBattle();
            // An action of the frame that sends the result, just before it does.
            battle->SetAction("TWEEN_SETTINGS_OUT",
                              State::Action(battle, [](const std::string&) { WriteDown("sends"); }));
            WaitForResult(battle);
            WriteDown("result");
            ComeHome();
        }
    }
    /// Opens a chest of the camp, takes what the shop gives away, and then pays again and again.
    void BuyForEver() {
        // The chest and the gift come once in a life, before the endless purchases. The test puts
        // both back before it starts the next one.
        m_player.WaitForState<MenuState>();
        WriteDown("lobby");
        m_player.Tap("Gacha slot 1");
        // The slot can be touched again once the last reward has been tapped away, which is the
        // sign that the chest is done.
        LookAtGoodsUntil("Gacha slot 1");
        WriteDown("opened");
        OpenShop();
        m_player.Tap("resources");
        Find("dailyGems");
        Buy("dailyGems");
        WriteDown("claimed");
        Find("goldSmall");
        while (true) {
            Buy("goldSmall");
            WriteDown("bought");
        }
    }
    void Buy(const char* card) {
        // Returns when the card can be touched again, so that the next purchase can begin at once.
        m_player.Tap(card);
        m_player.Tap("ACTION_CONFIRM_PURCHASE");
        LookAtGoodsUntil(card);
    }
    void LookAtGoodsUntil(const char* thing) {
        const auto isOver = [&] {
            // The goods cover the screen one after the other. Each poll taps once and then gives
            // the screen 0.3 seconds before it looks for the thing below.
            if (m_player.CanTouch("Reward screen")) m_player.Tap("Reward screen");
            m_player.Wait(0.3);
            return m_player.CanTouch(thing);
        };
        m_player.WaitUntil(isOver, "the end of the rewards");
    }

    // --- In a store

    /// The sample's server sells nothing for money. This one does, and ends with the game.
    static std::string StartServerWithStore() {
        // The first pipe carries no data. It becomes the server's standard input, which ends when
        // the game's process is gone, even after SIGKILL. The second one brings back the port.
        int input[2], output[2];
        if (pipe(input) != 0 || pipe(output) != 0) throw std::runtime_error("No pipe to the server");
        const std::string folder = Files::PersistentFolder() + "/Server with store";
        Files::MakeFolder(folder);
        if (fork() == 0) {
            dup2(input[0], STDIN_FILENO);
            // The child has a copy of the writing end too. As long as that is open, its input
            // can't end, and the server would outlive the game.
            close(input[1]);
            ServeWithStore(folder, output[1]);
            // Leaves without the exit handlers and static destructors of the copied program, which
            // belong to the game's process.
            _exit(0);
        }
        int port = 0;
        // Blocks until the server has written its port. It writes that after it has begun to
        // listen, so the address can be used as soon as this returns.
        if (read(output[0], &port, sizeof port) != sizeof port) throw std::runtime_error("No server");
        return "http://127.0.0.1:" + IntText(port);
    }
    static void ServeWithStore(const std::string& folder, int output) {
        Corbeline::Config::m_config = New<Corbeline::Configuration>();
        const std::string content = Files::ShippedFolder() + "/game";
        const Ref<Backend::SampleGame> game = Backend::SampleGame::Load(content);
        // KeptStore's receipts carry a made-up signature, so this server accepts payments without
        // looking at them.
        game->isPaid = [](const Corbeline::IAPPurchase&) { return true; };
        PurchasableItem gems;
        // The names have to agree with KeptStore's, and the 500 gems below with kGoods in the test
        // that counts them.
        gems.identifier = KeptStore::kItem;
        gems.uiCategory = "resource";
        gems.currency = "iap";
        gems.iapId = KeptStore::kProduct;
        auto* goods = New<Data::PlayerInventoryItem>();
        goods->category = "resource";
        goods->name = "gems";
        goods->amount = 500;
        gems.content.emplace_back(goods);
        std::vector<PurchasableItem>& items = game->definitions->shopData->resourceShop.front()->items;
        // Goes to the front of the first resource shop, in the section that PayForEver opens.
        items.insert(items.begin(), gems);
        Backend::Service service(game, folder,
                                 Backend::LoadTexts(Files::ShippedFolder() + "/languages", content));
        // Port 0 lets the system choose a free one, which has to be asked for afterwards.
        Backend::Server server(service, Backend::Listen(0));
        const int port = server.Port();
        if (write(output, &port, sizeof port) == sizeof port) server.Run(true);
    }
    void PayForEver() {
        // Lives on the stack of a method that doesn't return, so the pointer in the Sdk stays
        // valid until the kill.
        KeptStore store;
        Engine::Sdk::store = &store;
        ComeToLobby();
        WriteDown("lobby");
        // Ties the store's product to the item of the server's shop.
        const Ref<Corbeline::ServerProduct> product = New<Corbeline::ServerProduct>();
        product->iapId = KeptStore::kProduct;
        product->shopItemId = KeptStore::kItem;
        Corbeline::IAPManager::Initialize({product});
        OpenShop();
        m_player.Tap("resources");
        while (true) {
            Buy(KeptStore::kItem);
            WriteDown("paid");
        }
    }

    static void WriteDown(const char* place) {
        // The line goes out as one string, with its end last. If the kill cuts it short, the end
        // is missing, and the reader in the test drops it.
        std::ofstream journal(Files::PersistentFolder() + "/journal", std::ios::app);
        std::string line = place;
        for (const int value : AccountOf(Self()))
            line += " " + IntText(value);
        journal << line + "\n";
    }

    // --- The same in the army editor

    /// Changes follow each other quickly, and then there is a pause of two seconds.
    void EditForEver() {
        ComeToLobby();
        // Compared by the test with what the server had kept at the end of the last life.
        WriteDownArmy("lobby");
        m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));
        ArmyEditState& editor = *m_player.WaitForState<ArmyEditState>();
        // The seed is the process's own number, so that the lives don't all make the same changes.
        Random chance(getpid());
        while (true) {
            // The two seconds give the editor time to send what has changed, and then the answers
            // are awaited. The army written at "pause" is therefore one that the server has to
            // know.
            m_player.Wait(2);
            WaitForAnswers();
            WriteDownArmy("pause");
            // The upper end isn't drawn, as the use of Range for an index below shows, so this
            // makes one to five changes.
            for (int changes = chance.Range(1, 6); changes > 0; --changes) {
                ChangeSomething(editor, chance);
                WriteDownArmy("change");
                m_player.Wait(0.8 * chance.Value());
            }
        }
    }
    static void ChangeSomething(ArmyEditState& editor, Random& chance) {
        // Changes one thing in the inventory or the army, with even chances for the six cases.
        // Changes to a unit's level or skills are passed on with ArmyChanged.
        PlayerInventoryData& has = *editor.m_inventory;
        const auto anyOf = [&chance](const auto& list) {
            return list[static_cast<size_t>(chance.Range(0, static_cast<int>(list.size())))].Get();
        };
        // Puts the units of all groups into one list, so that each unit has the same chance. There
        // has to be at least one.
        std::vector<Ref<Data::InventoryUnit>> units;
        for (const auto& [group, ofGroup] : has.m_unitItemDatas)
            units.insert(units.end(), ofGroup.begin(), ofGroup.end());
        Data::InventoryUnit& unit = *anyOf(units);
        const std::vector<Ref<UnitGroupNode>> army = editor.m_currentLevel->GetUnitGroupNodes();
        switch (chance.Range(0, 6)) {
            case 0:
                // The army can be empty when everything was taken back before, and nothing can be
                // drawn from an empty list.
                if (!army.empty()) editor.TakeBack(anyOf(army));
                break;
            case 1:
                has.UpgradeUnit(&unit, unit.unitLevel + 1);
                editor.ArmyChanged();
                break;
            case 2:
                LearnSomething(has, unit);
                editor.ArmyChanged();
                break;
            case 3:
                has.SellFragments(unit.groupName, chance.Range(1, 5));
                break;
            case 4:
                has.SellTomes(anyOf(has.m_clientTomes)->tomeId, 1);
                break;
            default:
                editor.Place(unit, {chance.Range(-8.0f, -1.0f), chance.Range(-4.0f, 4.0f)});
        }
    }
    static void LearnSomething(PlayerInventoryData& has, Data::InventoryUnit& unit) {
        // Works on the first slot. If it is taken, the skill is removed, so that a later call can
        // fill it again. Without an open slot or a fitting tome nothing happens.
        const Data::UnitGroupDataObject& group = *Definitions::GetUnitGroup(unit.groupName);
        if (Economy::SkillSlotsUnlocked(unit.unitLevel) == 0) return;
        if (unit.attachedSkills.Find(0)) return has.RemoveSkill(unit, 0);
        // Takes the first tome that fits and of which more than one is there, so the last one
        // stays.
        for (const Ref<Data::InventoryTome>& tome : has.m_clientTomes)
            if (tome->amount > 1 && UnitDatabase::GetTome(tome->tomeId)->CanBeLearnt(group, 0, 2, {}))
                return has.TrainSkill(unit, 0, tome->tomeId);
    }

    /// Two words that game and server have to agree on.
    template <class Groups>
    static std::string ArmyOf(const Groups& groups, std::string (*idOf)(const typename Groups::value_type&)) {
        std::vector<std::string> ids;
        for (const auto& group : groups)
            ids.push_back(idOf(group));
        // Sorted, so that the order in which game and server hold the groups doesn't matter: b and
        // a give "army:a,b". The prefix keeps this a word of its own even when the army is empty.
        std::ranges::sort(ids);
        return "army:" + Join(ids, ",");
    }
    static std::string PurseOf(const Data::PlayerResources& has) {
        // Writes the goods as name=value pairs in the order of their names. A unit u7 of level 2
        // with a tome x in slot 0 gives "u7=2,u7/0=x,". The text has no blanks of its own, because
        // the journal is split at them.
        std::map<std::string, std::string> things{{"coins", IntText(has.coins)}};
        for (const auto* amounts : {&has.tomes, &has.fragments})
            for (const auto& [name, amount] : *amounts)
                if (amount > 0) things[name] = IntText(amount);
        for (const Ref<Data::InventoryUnit>& unit : has.units) {
            things[unit->inventoryId] = IntText(unit->unitLevel);
            for (const auto& [slot, skill] : unit->attachedSkills)
                things[unit->inventoryId + "/" + IntText(slot)] = skill->tomeId;
        }
        std::string text;
        for (const auto& [name, value] : things)
            text += name + "=" + value + ",";
        return text;
    }
    static void WriteDownArmy(const std::string& place) {
        const std::string army = ArmyOf(
            Lobby()->m_currentLevel->GetUnitGroupNodes(),
            +[](const Ref<UnitGroupNode>& node) { return node->m_inventoryId; });
        // The amounts come from the game's own inventory, which a change reaches first. They are
        // put into the form that the server uses, so that PurseOf writes both sides alike.
        PlayerInventoryData& mirror = *Lobby()->m_inventory;
        auto* has = New<Data::PlayerResources>();
        has->coins = mirror.m_coins->GetCurrentValue();
        for (const auto& [group, amount] : Self().resources->fragments)
            has->fragments.Set(group, mirror.GetUnitFragments(group)->GetCurrentValue());
        for (const Ref<Data::InventoryTome>& tome : mirror.m_clientTomes)
            has->tomes.Set(tome->tomeId, tome->amount);
        for (const auto& [group, units] : mirror.m_unitItemDatas)
            has->units.insert(has->units.end(), units.begin(), units.end());
        std::ofstream(Files::PersistentFolder() + "/journal", std::ios::app)
            << place + " " + army + " " + PurseOf(*has) + "\n";
    }

    // --- In a clan

    /// Gives fragments to everybody who asks, as fast as that goes.
    void GiveForEver() {
        ComeToLobby();
        // Needed in the first life. Later ones find the clan in the player's data.
        if (!Self().team) JoinClan();
        ClanChat& chat = *Lobby()->m_clanChat;
        m_player.WaitUntil([&] { return chat.GetStatus() == ClanChat::Status::CONNECTED; }, "the chat");
        WriteDown("lobby");
        while (true) {
            // The list is taken as it is now, because the game goes on during the waits below, and
            // the chat may change.
            const ClanChat::Entries entries = chat.GetEntries();
            for (const Ref<ClanChat::Entry>& entry : entries) {
                const auto* request = dynamic_cast<const Data::FragmentRequest*>(entry.Get());
                // Written for a gift that Give has accepted, so the fifth "gave" stands for five
                // gifts and not five attempts.
                if (request && chat.m_donations->Give(*request)) WriteDown("gave");
                m_player.Wait(0.05);
            }
        }
    }
    void JoinClan() {
        // The steps are written in reverse: the search answers to found, which joins the first
        // clan, and that answers to joined. The wait at the end covers both requests.
        const auto joined = [](HttpC* c) {
            const Ref<Data::TeamJoinDataObject> answer = Corbeline::AnswerOf<Data::TeamJoinDataObject>(c);
            ClanState::Joined(Lobby(), answer->team, answer->raidData);
        };
        const auto found = [=](HttpC* c) {
            const Ref<Data::TeamList> clans = Corbeline::AnswerOf<Data::TeamList>(c);
            // Throws if the search has found no clan.
            Data::TeamDataObject::JoinTeam(clans->data.at(0)->id, {.ok = {&TheGame(), joined}});
        };
        Data::TeamDataObject::FindTeam("Brothers of the Ford", {.ok = {&TheGame(), found}});
        m_player.WaitUntil([] { return Self().team; }, "the clan");
    }

    // --- In the clan's raid

    RaidScreen* GoToRaid() {
        ComeToLobby();
        if (!Self().team) JoinClan();
        WriteDown("lobby");
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::PVE});
        return m_player.WaitForState<RaidScreen>();
    }
    /// It has ended, and its chest waits.
    void OpenRaidChest() {
        const Ref<RaidScreen> raid = GoToRaid();
        m_player.WaitFor("Open");
        // Written before the tap, because the test measures and kills from here on.
        WriteDown("opens");
        m_player.Tap("Open");
        const auto isOver = [&] {
            LookAtRewards();
            // The status changes when the reward is claimed, but cards may still be on show then,
            // so both have to be over.
            return raid->Status() != RaidStatus::CLAIM_REWARD && !m_player.Sees("Reward screen");
        };
        m_player.WaitUntil(isOver, "the last card");
        WriteDown("opened");
        // The test takes a game that ends by itself for an error, so this one stays until it is
        // killed.
        while (true)
            m_player.Wait(1);
    }
    void FightBossForEver() {
        GoToRaid();
        while (true) {
            // Each poll closes the introduction of a new boss, which would otherwise cover the
            // field.
            const auto canFight = [this] {
                if (m_player.Sees("I'm ready!")) m_player.Press(Engine::Key::Escape);  // the boss is new
                m_player.Wait(0.5);
                return m_player.CanTouch("SCROLL CANVAS");
            };
            m_player.WaitUntil(canFight, "the field");
            m_player.Wait(1);
            m_player.Flick("SCROLL CANVAS", {0, -0.5f});
            const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
            MainRoad::WaitFor(battle, BattleSubState::BATTLE);
            m_player.Wait(1);
            DefeatOpponent();
            m_player.WaitUntil([&] { return battle->IsResultKnown(); }, "the result");
            // By now the result is known, so the server has counted this battle. One that is
            // killed earlier may still be open there.
            WriteDown("fought");
            const auto isHome = [&] {
                // Taps near the corner until the battle is gone, however many screens follow its
                // result.
                m_player.TapAt({30, 300});
                m_player.Wait(0.5);
                return battle->IsRetired();
            };
            m_player.WaitUntil(isHome, "the raid");
        }
    }

    // --- With two players

    /// Each sells something, and lets the other play.
    void TakeTurnsForEver() {
        while (true) {
            ComeToLobby();
            m_player.WaitForState<MenuBattleState>();
            WriteDownPlayers("lobby");
            // The test refills these fragments after each life, so that there is something to
            // sell.
            Lobby()->m_inventory->SellFragments("WolfGroup", 1);
            WriteDownPlayers("sold");
            // The old lobby is held on to. Its retirement is the sign that the change of players
            // has begun, while Lobby() alone might still answer with the old one.
            const Ref<LobbyBaseState> before = Lobby();
            m_player.Tap("ACTION_SETTINGS");
            m_player.Tap("Change account");
            m_player.WaitFor("New profile");
            m_player.Tap(ButtonOfTheOther());
            m_player.Tap("Confirm");
            m_player.WaitUntil([&] { return before->IsRetired(); }, "the other player");
        }
    }
    const UIComponent* ButtonOfTheOther() {
        // Empty as long as the device knows one player. Then the button for a new one is wanted,
        // and later that of the other known player.
        const std::vector<Ref<Corbeline::BackupProfileData>> others = Corbeline::PersistentData::GetBackups();
        const UIComponent* found = nullptr;
        const auto isThere = [&] {
            for (const UIComponent* thing : m_player.TouchableThings()) {
                const auto* button = dynamic_cast<const UICBackupButton*>(thing);
                if (!button || !button->IsReady()) continue;
                const std::string& id = button->m_backup->playerId;
                const bool isOther = id != Self().playerId;
                const bool isNew = id == Corbeline::LoginData::NEW_PLAYER;
                // With others known, isNew has to be false; without them it has to be true. The
                // player's own button is ruled out in both cases.
                if (isOther && isNew == others.empty()) found = button;
            }
            return found != nullptr;
        };
        m_player.WaitUntil(isThere, "the other player");
        return found;
    }
    /// With the other players whom the device knows.
    static void WriteDownPlayers(const char* place) {
        // The line holds the place, the player's id, the coins and then the others' ids. With two
        // players on the device that makes four words.
        std::string line = std::string(place) + " " + Self().playerId + " " +
                           IntText(Lobby()->m_inventory->m_coins->GetCurrentValue());
        for (const Ref<Corbeline::BackupProfileData>& other : Corbeline::PersistentData::GetBackups())
            line += " " + other->playerId;
        std::ofstream(Files::PersistentFolder() + "/journal", std::ios::app) << line + "\n";
    }

    // --- In the test

    /// A process and its server.
    void StartGame() {
        // The journal of the last life would otherwise satisfy the waits at once and be taken for
        // this one's.
        Files::Delete(m_folder + "/journal");
        // Starts the very test that calls it. The variable is what makes the other process take
        // the victim's role.
        m_game = PlayInOtherProcess(ThisTest(), {{"VARNHOLD_VICTIM", m_folder}});
    }
    void Kill(bool serverToo) const {
        // A negative number signals the whole process group, and so the server too. Otherwise the
        // server is left to end on its own, and its data can't be opened before that.
        kill(serverToo ? -m_game : m_game, SIGKILL);
        int status = 0;
        waitpid(m_game, &status, 0);
        // A game that has crashed or finished before the signal would leave a journal that means
        // nothing, so the test stops here.
        if (!WIFSIGNALED(status)) throw std::runtime_error("The game has ended by itself");
    }
    /// Somebody of a clan who may fight in raids.
    void PrepareRaider() {
        // A first life creates the player and the clans. Both processes are killed before the data
        // is changed, and Keep writes the changes at the end.
        StartGame();
        WaitForLobby();
        Kill(true);
        Backend::Realm realm(m_folder + "/Server");
        realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
        const std::string id = realm.Find<Backend::Commons>("")->ownPlayer;
        m_clan = realm.Find<Backend::Standing>(id)->clan;
        Data::PlayerData& player = *realm.Edit<Backend::Account>(id)->player;
        player.rank = 6;
        player.mmr = 900;
        realm.Keep();
    }
    /// Whole lines, in words.
    std::vector<std::vector<std::string>> Lines() const {
        std::ifstream journal(m_folder + "/journal");
        std::vector<std::vector<std::string>> lines;
        // A last line that was cut off reaches the end of the file without a line break and is
        // dropped. From "lobby 1" with its end and then "sen", the first line alone is left.
        for (std::string line; std::getline(journal, line) && !journal.eof();)
            lines.push_back(Split(line, ' '));
        return lines;
    }
    std::vector<Entry> Journal() const {
        std::vector<Entry> entries;
        for (const std::vector<std::string>& words : Lines()) {
            entries.push_back({words[0], {}});
            // For lines written by WriteDown. The value of a word that isn't a number can't be
            // taken, so the army and player lines are read through Lines instead.
            for (size_t i = 1; i < words.size(); ++i)
                entries.back().account.push_back(ParseInt32(words[i]).value());
        }
        return entries;
    }
    /// Answers how long it took, in seconds.
    double WaitFor(const std::string& place, int times) const {
        constexpr double kPatience = 600;  // a busy machine needs it
        const auto start = Clock::now();
        const auto isThere = [&] {
            // Reads the file anew at each poll and counts the lines that begin with the place, so
            // the number is a total since the game was started.
            return std::ranges::count_if(Lines(), [&](const auto& line) { return line[0] == place; }) >=
                   times;
        };
        EXPECT_TRUE(WaitUntil(isThere, kPatience)) << "no " << place;
        return std::chrono::duration<double>(Clock::now() - start).count();
    }
    double WaitForLobby(int times = 1) const { return WaitFor("lobby", times); }
    /// A game that is killed anywhere on its road. The first one measures that: until it has been at the
    /// place so many times.
    void Live(double& road, const char* place, int times, bool serverToo) {
        // A road of 0 means that it hasn't been measured. Then the game lives until the place was
        // reached often enough, and that time is kept. If it was 40 seconds and the next random
        // value is 0.25, that life ends 10 seconds after the lobby.
        StartGame();
        WaitForLobby();
        if (road == 0)
            road = WaitFor(place, times);
        else
            Sleep(road * m_random.Value());
        Kill(serverToo);
    }
    static void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

    std::string m_folder, m_clan;
    pid_t m_game = 0;
    // The fixed seed gives the same fractions of the road in each run. The road itself is measured
    // anew.
    Random m_random{1};
};

INSTANTIATE_TEST_SUITE_P(WideScreen, KilledGames, kWide);

/// What the backend has confirmed is there exactly once, and a fight that was left counts as surrendered.
TEST_P(KilledGames, ComeBackToTheLobby) {
    if (m_victim) return PlayForEver();
    Files::MakeFolder(m_folder);
    // The two counters that a finished battle can raise. The second of them also grows when a
    // fight is surrendered.
    const auto battles = [](const Account& account) { return account[5] + account[6]; };
    Account kept;
    // Both describe how the last life ended, and so decide what the next one has to come back
    // with.
    bool wasFighting = false, hasSent = false;
    double road = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(30, 2); ++life) {
        SCOPED_TRACE(life);
        // Every second life takes the server down too, so that the state is found both after an
        // orderly end and after a sudden one.
        Live(road, "lobby", 2, life % 2 == 1);

        const std::vector<Entry> journal = Journal();
        // The fight was still open on the server, but its result was about to be sent. It may be a
        // victory or a defeat, so just the number of battles is compared.
        if (wasFighting && hasSent) {  // too late for the server, so the next start has sent it again
            EXPECT_EQ(battles(journal.front().account), battles(kept) + 1);
        } else if (life > 0) {
            Account expected = kept;
            // A fight that was left adds one defeat, otherwise nothing is added.
            expected[6] += wasFighting;
            // What a surrender costs isn't worked out here. The value is taken over and then
            // bounded: from 500 it may come back as 480 but not as 510, and without a fight it has
            // to be 500.
            expected[0] = journal.front().account[0];
            EXPECT_EQ(journal.front().account, expected) << "what it comes back with";
            EXPECT_LE(expected[0], kept[0]);
            if (!wasFighting) {
                EXPECT_EQ(expected[0], kept[0]);
            }
        }
        const Backend::KeptAccount server(m_folder + "/Server");  // waits until that one has ended
        kept = AccountOf(*server->player);
        // Read from the server, since the journal can't tell whether a battle had begun there when
        // the game died.
        wasFighting = server->match && server->match->hasBegun;
        const auto& [place, account] = journal.back();
        hasSent = place == "sends";
        if (hasSent) {
            // The kill came around the sending, so the server has counted the battle or hasn't
            // yet.
            EXPECT_LE(battles(kept) - battles(account), 1);
        } else {
            // At the other places nothing is under way that could change the account, so game and
            // server have to agree in each number.
            EXPECT_EQ(kept, account) << "killed after " << place;
        }
    }
}

/// What they buy, what is given away, and what is in a chest: each comes once, for its price, or not at all.
TEST_P(KilledGames, PayOnceForWhatTheyBuy) {
    if (m_victim) return BuyForEver();
    // Price, gift and number of tomes have to agree with the shipped shop. The gems are far more
    // than a life can spend.
    constexpr int kGems = 1'000'000, kPrice = 30, kGift = 10, kTomes = 2;
    Files::MakeFolder(m_folder);
    // This life just creates the account, so that there is something to change below.
    StartGame();
    WaitForLobby();
    Kill(true);
    const auto tomesOf = [](const Data::PlayerResources& has) {
        int all = 0;
        for (const auto& [name, amount] : has.tomes)
            all += amount;
        return all;
    };
    int coins = 0, tomes = 0, bought = 0, goods = 0;
    double road = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(60, 3); ++life) {
        SCOPED_TRACE(life);
        {
            // The block ends before Live, so the data is let go of before the next server needs
            // it.
            const Backend::KeptAccount server(m_folder + "/Server");
            Backend::Account& account = *server;
            Data::PlayerData& player = *account.player;
            player.resources->gems = kGems;
            coins = player.resources->coins;
            tomes = tomesOf(*player.resources);
            player.gachaSlots[0]->gacha = "TomeCase";
            player.gachaSlots[0]->state = "timerRunning";
            // An end that lies far in the past makes the chest ready to open. Its state is still
            // "timerRunning", which is how an unopened one is recognised below.
            player.gachaSlots[0]->endTime = 1;
            // Makes the daily gift available again in each life.
            account.claimTimes.Clear();
        }
        Live(road, "bought", 2, life % 2 == 1);

        const Backend::KeptAccount server(m_folder + "/Server");  // waits until that one has ended
        const Backend::Account& account = *server;
        const Data::PlayerResources& has = *account.player->resources;
        const int* count = account.purchases.Find("goldSmall");
        // The server counts the purchases over all lives, so the last total is taken off: 7 after
        // 4 means 3 in this life.
        const int paid = (count ? *count : 0) - std::exchange(bought, count ? *count : 0);
        if (life == 0) {
            ASSERT_GT(paid, 0);
            // What one purchase brings is measured in the first life and has to hold in the later
            // ones. The check above also rules out a division by 0.
            goods = (has.coins - coins) / paid;
        }
        const bool isClaimed = account.claimTimes.Find("dailyGems");
        const bool isOpened = account.player->gachaSlots[0]->state != "timerRunning";
        // The bool counts as 0 or 1. Three purchases and the gift leave 1,000,000 - 90 + 10 =
        // 999,920 gems.
        EXPECT_EQ(has.gems, kGems - paid * kPrice + isClaimed * kGift);
        EXPECT_EQ(has.coins, coins + paid * goods);
        EXPECT_EQ(tomesOf(has), tomes + isOpened * kTomes);
    }
}

/// Also when the game ends between the payment and the goods.
TEST_P(KilledGames, GetOnceWhatTheyPaidInAStore) {
    if (m_victim) return PayForEver();
    constexpr int kGoods = 500;
    Files::MakeFolder(m_folder);
    int gems = 0;
    double road = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(60, 3); ++life) {
        SCOPED_TRACE(life);
        // Just the game is killed each time. Its server is its own child and ends with the pipe
        // between them.
        Live(road, "paid", 2, false);

        const Backend::KeptAccount server(m_folder + "/Server with store");  // waits until that one has ended
        const Backend::Account& account = *server;
        // A purchase is entered before it is paid for and has no transaction until then, so those
        // without one don't count.
        const auto isGranted = [](const auto& purchase) { return !purchase.value->transactionId.empty(); };
        const int granted = static_cast<int>(std::ranges::count_if(account.storePurchases, isGranted));
        const int paid = static_cast<int>(KeptStore::Lines(m_folder + "/paid").size());
        if (life == 0) {
            ASSERT_GE(granted, 2);
            // The gems from before the first payment, worked out backwards: 1200 with two payments
            // granted means 200.
            gems = account.player->resources->gems - granted * kGoods;
        }
        EXPECT_EQ(account.player->resources->gems, gems + granted * kGoods);
        EXPECT_LE(granted, paid);
        // At most the last payment may be without its goods, because the game waits for them
        // before it pays again. A lasting loss would show in a later life, when the gap grows to
        // two.
        EXPECT_GE(granted, paid - 1) << "the next start brings it";
    }
}

/// What had two seconds' time is there, and all that is there has been paid for.
TEST_P(KilledGames, KeepTheArmyAndWhatItsUnitsHaveLearnt) {
    if (m_victim) return EditForEver();
    Files::MakeFolder(m_folder);
    StartGame();
    WaitForLobby();
    Kill(true);
    {
        const Backend::KeptAccount server(m_folder + "/Server");
        Data::PlayerResources& has = *server->player->resources;
        // Plenty of everything, so that changes don't fail for want of coins, fragments or tomes.
        has.coins = 1'000'000;
        for (auto* amounts : {&has.fragments, &has.tomes})
            for (const auto& [name, amount] : OrderedMap<std::string, int>(*amounts))
                amounts->Set(name, 1000);
    }
    // The army and the purse as the server had them, in the two words that the journal uses.
    std::vector<std::string> kept;
    double rounds = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(30, 2); ++life) {
        SCOPED_TRACE(life);
        StartGame();
        // Each life gets to one pause before it can be killed, so the search for the last pause
        // below finds one.
        WaitFor("pause", 1);
        if (life == 0)
            rounds = WaitFor("pause", 3);
        else
            Sleep(rounds * m_random.Value());
        Kill(life % 2 == 1);

        const auto lines = Lines();
        if (life > 0) {
            // The first line was written on arrival in the lobby. Its place is left out, and the
            // two words have to be the server's.
            EXPECT_EQ(std::vector(lines[0].begin() + 1, lines[0].end()), kept) << "what it comes back with";
        }
        const Backend::KeptAccount server(m_folder + "/Server");  // waits until that one has ended
        const Data::PlayerData& player = *server->player;
        kept = {ArmyOf(
                    *player.levels.front()->unitGroupsOnSlide,
                    +[](const Ref<UnitGroupLevelInfo>& group) { return std::string(group->inventoryId); }),
                PurseOf(*player.resources)};
        const auto isPause = [](const auto& line) { return line[0] == "pause"; };
        // Looks from the end, so it finds the latest pause.
        const auto lastPause = std::ranges::find_if(lines.rbegin(), lines.rend(), isPause);
        // Army and purse are judged separately, since one may have arrived without the other. With
        // states A at the pause and then B and C, each may be A, B or C, but nothing from before
        // A.
        for (size_t part = 0; part < kept.size(); ++part)
            EXPECT_TRUE(std::any_of(lines.rbegin(), lastPause + 1,
                                    [&](const auto& line) { return line[part + 1] == kept[part]; }))
                << "kept: " << kept[part] << "\nin the last pause: " << (*lastPause)[part + 1]
                << "\nat the end: " << lines.back()[part + 1];
    }
}

/// What left them has arrived, and was paid for.
TEST_P(KilledGames, GiveFragmentsOnce) {
    if (m_victim) return GiveForEver();
    constexpr int kFragments = 1000;
    // Loaded in the test as well, for the names of the groups and their rarity.
    const Ref<Backend::SampleGame> game = Backend::SampleGame::Load(Files::ShippedFolder() + "/game");
    Files::MakeFolder(m_folder);
    StartGame();
    WaitForLobby();
    Kill(true);
    double road = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(40, 2); ++life) {
        SCOPED_TRACE(life);
        std::string id, clan;
        int coins = 0;
        {
            // The whole realm is opened rather than one account, because the requests lie in the
            // clan and the limits in the player's standing.
            Backend::Realm realm(m_folder + "/Server");  // waits until that one has ended
            realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
            id = realm.Find<Backend::Commons>("")->ownPlayer;
            Backend::Standing& standing = *realm.Edit<Backend::Standing>(id);
            // What was given in the last life mustn't use up the next one's allowance.
            standing.donations = nullptr;
            clan = standing.clan;
            Data::PlayerResources& has = *realm.Edit<Backend::Account>(id)->player->resources;
            coins = has.coins;
            for (const auto& group : game->definitions->groups)  // mates may ask for any of them
                has.fragments.Set(group->name, kFragments);
            for (const Ref<Backend::ChatEntryDataObject>& entry : realm.Edit<Backend::Clan>(clan)->entries) {
                auto* request = dynamic_cast<Backend::FragmentRequest*>(entry.Get());
                if (!request) continue;
                // Opens the requests again and forgets their donors, so that the counts below are
                // those of this life.
                request->donationsLeft = request->maxDonations;
                request->donors.Clear();
            }
            // Edits stay in memory until this, and the next server wouldn't see them.
            realm.Keep();
        }
        Live(road, "gave", 5, life % 2 == 1);

        Backend::Realm realm(m_folder + "/Server");
        realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
        const Data::PlayerResources& has = *realm.Find<Backend::Account>(id)->player->resources;
        std::map<std::string, int> arrived;
        int gold = 0;
        for (const Ref<Backend::ChatEntryDataObject>& entry : realm.Find<Backend::Clan>(clan)->entries) {
            const auto* request = dynamic_cast<const Backend::FragmentRequest*>(entry.Get());
            if (!request) continue;
            const int given = request->GetDonationCount(id);
            // Several requests may ask for the same group, so the gifts are added up: 3 and 2 mean
            // that 5 have left the player.
            arrived[request->unitGroup] += given;
            const bool isCommon =
                Backend::FindUnitGroup(*game->definitions, request->unitGroup)->rarity == "bronze";
            // A gift earns 10 coins for a group of bronze and 40 for others. Two of the first kind
            // and one of the second make 60.
            gold += given * (isCommon ? 10 : 40);
        }
        for (const auto& [group, count] : arrived)
            EXPECT_EQ(has.fragments.At(group), kFragments - count) << group;
        EXPECT_EQ(has.coins, coins + gold);
        if (life == 0) {
            // Without a single gift the comparisons above would hold as well and prove nothing.
            EXPECT_GT(gold, 0);
        }
    }
}

/// Whoever plays then has all that was theirs, and so has the other.
TEST_P(KilledGames, KeepBothPlayersOfTheDevice) {
    if (m_victim) return TakeTurnsForEver();
    Files::MakeFolder(m_folder);
    // The last known coins of each player by id. They come from the journal during a life and from
    // the server at its end.
    std::map<std::string, std::string> coins;
    double road = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(30, 2); ++life) {
        SCOPED_TRACE(life);
        // The third "lobby" is that of the first player again, so the first life has made both
        // players known.
        Live(road, "lobby", 3, life % 2 == 1);

        const auto lines = Lines();
        if (life > 0) {
            ASSERT_TRUE(coins.contains(lines[0][1])) << "a stranger";
        }
        // Filled between a sale and the next line from a lobby. In that time the server may not
        // know of the sale yet.
        std::string unsure;  // what is sold arrives at the latest before the other player comes
        for (const std::vector<std::string>& line : lines) {
            const std::string &id = line[1], &has = line[2];
            // In the first life the device doesn't know the second player from the start, so the
            // line may be shorter.
            if (life > 0) {
                ASSERT_EQ(line.size(), 4u);
                EXPECT_TRUE(line[3] != id && coins.contains(line[3]));
            }
            if (line[0] == "sold") {
                unsure = has;
            } else {
                unsure.clear();
                // A line from a lobby has to show what the player had last. One who appears for
                // the first time has nothing to be compared with.
                if (const auto known = coins.find(id); known != coins.end()) {
                    EXPECT_EQ(has, known->second) << "what " << id << " comes back with";
                }
            }
            coins[id] = has;
        }
        Backend::Realm realm(m_folder + "/Server");  // waits until that one has ended
        realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
        ASSERT_EQ(coins.size(), 2u);
        for (auto& [id, known] : coins) {
            Data::PlayerResources& has = *realm.Edit<Backend::Account>(id)->player->resources;
            const std::string kept = IntText(has.coins);
            // The exception is for the player of the last line, and just if that line was a sale.
            // The other one's sale had to arrive before the change of players.
            if (id != lines.back()[1] || unsure.empty()) {
                EXPECT_EQ(kept, known);
            }
            // The server's amount is what the next life has to begin with, whether the last sale
            // has arrived or not.
            known = kept;
            has.fragments.Set("WolfGroup", 100);
        }
        realm.Keep();
    }
}

/// The chest of a raid, wherever the game ends between the tap and the last card.
TEST_P(KilledGames, GetARaidsRewardOnce) {
    if (m_victim) return OpenRaidChest();
    using Data::PlayerResources;
    // The four kinds of goods in which the reward is measured, in a fixed order so that they can
    // be subtracted.
    const auto goodsOf = [](const PlayerResources& has) {
        return std::vector{has.coins, has.gems, has.autoRolls, has.premiumRations};
    };
    Files::MakeFolder(m_folder);
    PrepareRaider();
    std::vector<int> before, reward;
    double road = 0;  // measured first
    int claimed = 0;
    // The first and the last life are left to open the chest completely. That makes two claims
    // even if no kill in between comes late enough.
    const int last = WholeOrShort(100, 3);
    for (int life = 0; life <= last; ++life) {
        SCOPED_TRACE(life);
        {
            const Backend::KeptAccount server(m_folder + "/Server");  // waits until that one has ended
            // A new raid is set up after a claim. An unclaimed chest stays as it is, since it must
            // still be there after the kill. In the first life the old raid isn't asked for.
            if (life == 0 || server->clanRaid->wasClaimed) server->clanRaid = InRaid(*server, -1000, m_clan);
            before = goodsOf(*server->player->resources);
        }
        StartGame();
        WaitFor("opens", 1);
        if (life == 0 || life == last)
            road = WaitFor("opened", 1);
        else
            Sleep(road * m_random.Value());
        Kill(life % 2 == 1);

        const Backend::KeptAccount server(m_folder + "/Server");
        std::vector<int> gained = goodsOf(*server->player->resources);
        // Leaves what this life has brought: 520 and 30 after 500 and 30 give 20 and 0.
        std::ranges::transform(gained, before, gained.begin(), std::minus());
        if (life == 0) {
            reward = gained;
            EXPECT_GT(reward.front(), 0);
        }
        claimed += server->clanRaid->wasClaimed;
        // Either the whole reward of the first life or nothing. Goods without the mark, or the
        // mark without goods, fail alike.
        EXPECT_EQ(gained, server->clanRaid->wasClaimed ? reward : std::vector<int>(reward.size()));
    }
    EXPECT_GT(claimed, 1);
}

/// A battle costs a ration and one of each elixir, and counts once at most.
TEST_P(KilledGames, PayOnceForARaidsBattle) {
    if (m_victim) return FightBossForEver();
    constexpr int kMany = 100;
    Files::MakeFolder(m_folder);
    PrepareRaider();
    double road = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(40, 3); ++life) {
        SCOPED_TRACE(life);
        {
            const Backend::KeptAccount server(m_folder + "/Server");  // waits until that one has ended
            server->clanRaid = InRaid(*server, 5 * 3'600'000, m_clan);
            server->clanRaid->results->tries = 0;
            Data::PlayerResources& has = *server->player->resources;
            // The ordinary rations are used up and their clock is set to now, so the battles are
            // paid for from the hundred premium ones.
            has.rations->amount = 0;
            has.rations->dt = DateTime::UtcNow();
            has.premiumRations = kMany;
            has.elixirs.Set("elixir_power", kMany);
            for (const Ref<Data::LevelMeta>& army : server->player->eventLevels) {
                auto* elixir = New<Data::LevelConsumableSlot>();
                elixir->elixirId = "elixir_power";
                // One slot with one elixir, so that a battle takes one of them.
                if (army->version == "pve_0") army->elixirs = {elixir};
            }
        }
        // The day has three parts of eight hours. A life that runs from 7:59 to 8:01 goes from 0
        // to 1 and may find one ration more.
        const auto third = [] { return DateTime::UtcNow().Hour() / 8; };  // each brings a ration
        const int before = third();
        Live(road, "fought", 2, life % 2 == 1);

        const Backend::KeptAccount server(m_folder + "/Server");
        const Data::PlayerResources& has = *server->player->resources;
        const Data::RaidParticipation& own = *server->clanRaid->results;
        const int counted = static_cast<int>(own.damages->size());
        const int left = has.rations->amount + has.premiumRations;
        // After three battles 97 are left, or 98 if a new part of the day has begun.
        EXPECT_GE(left, kMany - own.tries);
        EXPECT_LE(left, kMany - own.tries + (third() != before));
        EXPECT_EQ(has.elixirs.At("elixir_power"), kMany - own.tries);
        EXPECT_EQ(own.rationsUsed, own.tries);
        // A battle that was begun but not finished has been paid for and has no damage yet: three
        // tries with one still open make two entries.
        EXPECT_EQ(counted, own.tries - server->clanRaid->isFighting);
        if (life == 0) {
            // Two battles were seen to end in the first life, so the sums above have something to
            // count.
            EXPECT_GE(own.tries, 2);
        }
    }
}

TEST_P(KilledGames, StartAgainWhenTheyHadNotEvenStarted) {
    if (m_victim) return PlayForEver();
    double start = 0;
    for (int life = 0; life <= WholeOrShort(15, 1); ++life) {
        SCOPED_TRACE(life);
        // Each life begins with an empty folder, so the kill falls into the very first start and
        // not into a later one.
        Files::DeleteFolder(m_folder);
        Files::MakeFolder(m_folder);
        // The first round just measures how long a start takes.
        if (life > 0) {
            StartGame();
            // A fraction of the time to the lobby, so the game dies while it still sets itself up.
            Sleep(start * m_random.Value());
            Kill(life % 2 == 1);
        }
        // Begins on whatever the killed start has left in the folder. Reaching the lobby is all
        // that is asked.
        StartGame();
        start = WaitForLobby();
        // The server goes too, since its folder is deleted next.
        Kill(true);
    }
}

}  // namespace
}  // namespace Brindlemark
