/*
 * Plays a game client against a test server: the tests send the requests a game would send, then
 * compare the answers, the balances and m_error with what the offers promise. The fixture fills
 * the purse before its first login, and its helpers ask the server anew on each call, so a test
 * can move the clock in m_now or change the rules in m_game and see the effect in the next answer.
 * Purchases, fights and time add up within a test, which makes the order of steps matter. Two
 * tests, on gifts and on gold at higher ranks, check the rules directly.
 */
#include <set>

#include "backend/Backend.h"
#include "backend/core/Call.h"
#include "data/Artifacts.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "support/KeptAccount.h"

namespace Backend {
namespace {

// m_now counts milliseconds, so a day is 24 * 60 * 60 * 1000 of them.
constexpr int64_t kDay = 86'400'000;

class OffersTest : public BackendTest {
  protected:
    // The amounts are set before Login() so that the player starts with them. 2000 eternite pays
    // for 100 purchases at 20 each, which leaves the collection test room to buy until nothing is
    // missing.
    void SetUp() override {
        BackendTest::SetUp();
        m_game->newPlayer->resources->gems = 2000;
        m_game->newPlayer->resources->eternite = 2000;
        m_game->newPlayer->resources->coins = 20'000;
        Login();
    }
    Document Block(const std::string& identifier) { return BlockIn(Ask("/v1/shop"), identifier); }
    // Goes through the tabs in the order of SHOP_TABS and returns the first block with this
    // identifier, or an empty document when no tab has it.
    static Document BlockIn(const Document& shop, const std::string& identifier) {
        for (const Brindlemark::Data::ShopTabRow& tab : Brindlemark::Data::SHOP_TABS) {
            for (const Document& block : shop[tab.member].AsArray()) {
                if (block["identifier"].AsText() == identifier) return block;
            }
        }
        return {};
    }
    Document Buy(const std::string& id) { return Ask("/v4/shop/purchase?itemId=" + id); }
    int Gems() { return Login()["resources"]["gems"].AsInt32(); }
};

TEST_F(OffersTest, DirectOnesHaveThreeStepsAndChangeEachDay) {
    const Document block = Block("directShardOffers");
    ASSERT_EQ(block["items"].AsArray().size(), 3u);
    const Document first = block["items"][0];
    const std::string id = first["identifier"].AsText();
    const int price = first["price"].AsInt32();
    int coins = Login()["resources"]["coins"].AsInt32();
    // The price grows with each step: an offer at 100 costs 100, then 200, then 300. The balance
    // is taken anew from each answer, so every comparison sees the cost of one purchase alone.
    for (int step = 1; step <= 3; ++step) {
        const Document bought = Buy(id);
        EXPECT_EQ(coins - bought["resources"]["coins"].AsInt32(), step * price);
        EXPECT_EQ(bought["nextSequenceOffer"]["currentSequenceIndex"].AsInt32(), step);
        coins = bought["resources"]["coins"].AsInt32();
    }
    Buy(id);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "sold out";

    // Others cost gems, and more each time.
    const auto refresh = [this](int index) {
        // The index says how many refreshes the client believes were paid for today. After index 0
        // the block reports 1, so sending 0 again is refused and 1 is the next one accepted.
        return Ask("/v1/shopUpdate?identifier=dailyShards&gemCountIndex=" + std::to_string(index));
    };
    const int gems = Gems();
    EXPECT_EQ(BlockIn(refresh(0), "directShardOffers")["gemCountIndex"].AsInt32(), 1);
    refresh(0);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "yesterday's price";
    refresh(1);
    // The first refresh costs 10 and the second 20. The refused one between them must cost
    // nothing.
    EXPECT_EQ(Gems(), gems - 10 - 20);
    std::set<std::string> days;
    for (int day = 0; day < 8; ++day) {
        // Equal lists of items give equal text and fall together in the set, so its size is the
        // number of different days. Chance may repeat a list, hence more than 3 of 8 and not all
        // 8.
        days.insert(WriteJson(Block("directShardOffers")["items"]));
        m_now += kDay;
    }
    EXPECT_GT(days.size(), 3u);
    // Eight days later the count has begun anew, yet the client still sends the index it saw last.
    // The request is served at the first price: from 2000 gems the balance goes to 1990, 1970 and
    // now 1960.
    refresh(2);  // a popup from before midnight
    EXPECT_EQ(Gems(), gems - 10 - 20 - 10);
}

TEST_F(OffersTest, AreForWhatPlayersCanUse) {
    const auto artifacts = [this] {
        std::set<std::string> ids;
        const Document block = Block("directArtifactOffers");
        for (const Document& item : block["items"].AsArray())
            ids.insert(item["identifier"].AsText());
        return ids;
    };
    EXPECT_EQ(artifacts().size(), 0u) << "nobody wears one at rank 2";
    Ask("/v1/shopUpdate?identifier=dailyArtifacts&gemCountIndex=0");
    EXPECT_EQ(m_error, "NOT_FOUND") << "there are no others either";
    // Victories have to raise the rank, or this loop does not end. The checks above must come
    // first, as they need the rank below 3.
    while (Login()["rank"].AsInt32() < 3)
        Fight("1", "0");
    const std::set<std::string> first = artifacts();
    EXPECT_EQ(first.size(), 3u);
    Ask("/v1/shopUpdate?identifier=dailyArtifacts&gemCountIndex=0");
    // Sets ignore order, so the refresh has to bring at least one artifact that was not offered
    // before; a new arrangement of the same three would fail.
    EXPECT_NE(artifacts(), first) << "others were paid for";
    for (const std::string& id : artifacts())
        EXPECT_NE(id, "artifactThunderDrum") << "a silver one";
    Buy("etherealKey");
    EXPECT_EQ(m_error, "NOT_FOUND");

    // The service is taken down before its kept account is edited in m_folder, and Restart() then
    // begins from the edited one. Each KeptAccount here is a temporary that ends with its
    // statement, so both changes are finished before the restart.
    m_service.reset();
    for (const char* id : {"warHorn", "eagleQuiver"}) {
        auto* best = New<Brindlemark::Artifacts::ArtifactInventoryItem>();
        best->artifactId = id;
        best->tier = Brindlemark::ItemKinds::MAX_ARTIFACT_TIER_AMOUNT;
        KeptAccount(m_folder)->player->resources->artifacts.emplace_back(best);
    }
    Restart();
    // A new day brings a new choice of offers. With two artifacts owned in the highest amount,
    // only two others remain, so the block holds fewer than its usual three.
    m_now += kDay;
    EXPECT_EQ(artifacts(), std::set<std::string>({"artifactIronBoots", "artifactCrowdBanner"}))
        << "more of the others is of no use";
}

TEST_F(OffersTest, HaveAgainWhatIsUsedUp) {
    m_game->battleRewards->winMmr = 5000;
    Fight("1", "0");
    // Adds up all entries of one kind, because the test does not fix which tome, elixir or rune a
    // pack gives. Any of them raises the sum.
    const auto owned = [this](const char* kind) {
        int sum = 0;
        const Document resources = Login()["resources"];
        for (const auto& [name, amount] : resources[kind].AsFields())
            sum += amount.AsInt32();
        return sum;
    };
    Buy("runePouch");
    EXPECT_EQ(m_error, "NOT_FOUND") << "the old lobby has no commanders";
    Ask("/v1/player/updateUI?uiState=new");
    // The first element spells out std::pair because the type of the list is deduced from it; the
    // braces after it could not give one.
    for (const auto& [item, kind] :
         {std::pair("tomeCase", "tomes"), {"elixirPack", "elixirs"}, {"runePouch", "runes"}}) {
        // Buying four times in a row shows that these packs do not sell out as the bundles do.
        for (int i = 0; i < 4; ++i) {
            const int before = owned(kind);
            Buy(item);
            EXPECT_GT(owned(kind), before) << item << m_error;
        }
    }
}

TEST_F(OffersTest, ThatComeInPlaceOfABattleCostNoAutoRoll) {
    const auto rolls = [this] { return Login()["resources"]["autoRolls"].AsInt32(); };
    // Nine searches, each after a fight, bring the player right up to the offer: the tenth search
    // below is the one that gets it in place of a battle.
    for (int search = 1; search < 10; ++search) {
        Fight("1", "0");
        Ask("/v6/match/ranked?autoRoll=false");
    }
    Fight("1", "0");
    const int before = rolls();
    EXPECT_TRUE(Ask("/v6/match/ranked?autoRoll=true")["match"].IsNull());
    EXPECT_EQ(rolls(), before);
    // With rollOffer=false the same search finds a battle, and only now is one auto roll taken.
    EXPECT_FALSE(Ask("/v6/match/ranked?autoRoll=true&rollOffer=false")["match"].IsNull());
    EXPECT_EQ(rolls(), before - 1);
}

TEST_F(OffersTest, ThatAreFoundComeInTurn) {
    std::set<std::string> found;
    // Each round is nine searches that find a battle and a tenth that finds an offer. Declining it
    // starts the count again. After as many rounds as there are offers, the set has the same size
    // only if none came twice.
    for (size_t i = 0; i < m_game->rollOffers.size(); ++i) {
        for (int search = 1; search < 10; ++search) {
            Fight("1", "0");
            EXPECT_FALSE(Ask("/v6/match/ranked")["match"].IsNull()) << i << ", " << search;
        }
        Fight("0", "1");
        const Document answer = Ask("/v6/match/ranked");
        // The offer arrives under one of two names, depending on its kind. The reference points
        // into answer, which therefore has to be a named variable.
        const Document& offer = answer[answer["rollOffer"].IsNull() ? "targetedOffer" : "rollOffer"];
        found.insert(offer["identifier"].AsText());
        Ask("/v1/rolloffer/decline");
    }
    EXPECT_EQ(found.size(), m_game->rollOffers.size());
}

// For example, if a victory gives 50 gold and the multiplier at a rank is 3, the gift has to hold
// 2 * 50 * 3 = 300 there. The item's own multiplier must therefore grow just as the gold of a
// victory does.
TEST_F(OffersTest, ThatAreGiftsAreWorthTwoVictoriesAtAnyRank) {
    const auto gift = std::ranges::find(m_game->rollOffers, "royalGift", &Brindlemark::ShopBlock::identifier);
    ASSERT_NE(gift, m_game->rollOffers.end());
    const Brindlemark::PurchasableItem& item = (*gift)->items.front();
    const auto multiplier = [this](int rank) { return GoldMultiplier(*m_game->definitions, rank); };
    for (const int rank : {1, 8, 15})
        EXPECT_EQ(item.content.front()->amount * item.GetRewardMultiplier(rank, 0, multiplier),
                  2 * m_game->battleRewards->winGold * multiplier(rank));
}

TEST_F(OffersTest, HoldMoreGoldAtHigherRanks) {
    constexpr int kRank = 15;
    const auto multiplier = [this](int rank) { return GoldMultiplier(*m_game->definitions, rank); };
    // Items without gold are passed over, as their multiplier may follow other rules. Those with
    // gold must use the full multiplier of the rank, whatever else they contain.
    const auto expectGrowing = [&](const Brindlemark::PurchasableItem& item) {
        if (std::ranges::count(item.content, Brindlemark::ItemKinds::RESOURCE_GOLD,
                               &Brindlemark::Data::PlayerInventoryItem::name) > 0)
            EXPECT_EQ(item.GetRewardMultiplier(kRank, 0, multiplier), multiplier(kRank)) << item.identifier;
    };
    m_game->definitions->shopData->ForEachItem([&](int, const auto& item) { expectGrowing(item); });
    for (const Brindlemark::ShopBlock* block : m_game->rollOffers)
        std::ranges::for_each(block->items, expectGrowing);
}

// Searches without a fight, and fights that end with "-1", must not count towards an offer.
// Otherwise one would replace a battle by the tenth search, well within these 40.
TEST_F(OffersTest, AreFoundOnlyByThoseWhoFightToTheEnd) {
    for (int search = 0; search < 40; ++search) {
        const Document match = Ask("/v6/match/ranked")["match"];
        ASSERT_FALSE(match.IsNull()) << search;
        if (search % 2 == 0) Fight("-1", "0");
    }
}

TEST_F(OffersTest, OfTheSeasonAreSoldOnceInEach) {
    // The second round repeats the first one a season later: the bundle can be bought again, and
    // again only once.
    for (int season = 0; season < 2; ++season) {
        SCOPED_TRACE(season);
        Buy("campaignBundle");
        EXPECT_EQ(m_error, "");
        Buy("campaignBundle");
        EXPECT_EQ(m_error, "VALIDATION_ERROR");
        m_now += 14 * kDay;
        Login();
    }
    Buy("ironBundle");
    m_now += 14 * kDay;
    Login();
    Buy("ironBundle");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "that one is no season's";
}

TEST_F(OffersTest, PacksFollowEachOther) {
    for (const char* due : {"starterPack", "starterPackBooster1", "starterPackBooster2"}) {
        EXPECT_EQ(Block("armyStarterPack")["items"][0]["identifier"].AsText(), due);
        EXPECT_EQ(Block("armyStarterPack")["items"].AsArray().size(), 1u);
        // The answer to a purchase names the pack that follows. It is empty after the third, which
        // is what the last check of the loop compares.
        const std::string next = Buy(due)["nextSequenceOffer"]["identifier"].AsText();
        EXPECT_EQ(m_error, "");
        Buy(due);
        EXPECT_NE(m_error, "") << due;
        // One side is made a std::string so that the texts are compared; two plain char pointers
        // would compare addresses.
        EXPECT_EQ(next.empty(), due == std::string("starterPackBooster2"));
    }
    const Document last = Block("armyStarterPack")["items"][0];
    EXPECT_EQ(last["currentSequenceIndex"], last["sequenceLength"]) << "it stays as bought";
}

/// The game opens whatever is there after each login.
TEST_F(OffersTest, AreGoneOnceAllAreBought) {
    const auto offers = [this] {
        const Document shop = Ask("/v1/shop");
        std::set<std::string> shown;
        for (const Document& block : shop["offerShop"].AsArray())
            shown.insert(block["identifier"].AsText());
        return shown;
    };
    const std::set<std::string> all = offers(), pass = {"seasonPass"};
    for (const char* offer :
         {"starterPack", "starterPackBooster1", "starterPackBooster2", "ironBundle", "campaignBundle"}) {
        // Checked before each purchase: packs and bundles already bought stay in the list as long
        // as one of the five is still for sale. Only after the fifth do they go, leaving the
        // season pass.
        EXPECT_EQ(offers(), all) << "before " << offer;
        Buy(offer);
        EXPECT_EQ(m_error, "");
    }
    EXPECT_EQ(offers(), pass);
    Buy("campaignBundle");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "another game may still show it";
    m_now += 14 * kDay;
    Login();
    EXPECT_EQ(offers(), all) << "one of them is for sale again";
    EXPECT_LT(Block("seasonOffers")["displayOrder"].AsInt32(),
              Block("armyStarterPack")["displayOrder"].AsInt32())
        << "it comes before those that were bought";
}

TEST_F(OffersTest, CollectionsSellWhatIsMissing) {
    std::set<std::string> won;
    const auto eternite = [this] { return Login()["resources"]["eternite"].AsInt32(); };
    int left = eternite();
    // Buys until the server refuses. Each round must bring exactly one item not won before and
    // cost 20, so after n purchases the balance is n * 20 lower, and the refused one at the end
    // takes nothing.
    for (;;) {
        const Document items = Buy("cosmeticWagon")["claimedGachas"][0]["addedResources"];
        if (!m_error.empty()) break;
        ASSERT_EQ(items.AsArray().size(), 1u);
        EXPECT_TRUE(won.insert(items[0]["name"].AsText()).second) << "sold twice";
        left -= 20;
    }
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "complete";
    EXPECT_GT(won.size(), 5u);
    EXPECT_EQ(eternite(), left) << "and paid for what came";
}

TEST_F(OffersTest, ABundlePaysForWhatIsThere) {
    // Owning the portrait beforehand makes the bundle pay out 800 in its place. That amount must
    // also be among the added resources, where the bundle may have other gold, hence "at least"
    // below.
    Buy("portraitWitch");
    const Document bundle = Buy("winterBundle");
    const Document opened = bundle["claimedGachas"][0];
    EXPECT_EQ(opened["conversionInfos"][0]["convertedAmount"].AsInt32(), 800);
    int gold = 0;
    for (const Document& item : opened["addedResources"].AsArray())
        gold += item["name"].AsText() == "coins" ? item["amount"].AsInt32() : 0;
    EXPECT_GE(gold, 800) << "it is among what the player sees";
}

TEST_F(OffersTest, AreAnnouncedOnceUntilTheyComeAnew) {
    // A reference into the rules the server is using, so an assignment takes effect with the next
    // request. Having seen rotation 1 hides only that one; rotation 2 is announced again until the
    // pack is bought.
    int& rotation = m_game->definitions->shopData->offerPopups["starterPack"];
    const auto isAnnounced = [this] { return !Ask("/v1/shop")["offerPopups"]["starterPack"].IsNull(); };
    rotation = 1;
    EXPECT_TRUE(isAnnounced());
    Ask("/v1/offer/seen?id=starterPack&rotationNumber=1");
    EXPECT_FALSE(isAnnounced());
    rotation = 2;
    EXPECT_TRUE(isAnnounced());
    Buy("starterPack");
    EXPECT_FALSE(isAnnounced()) << "it is sold";
}

TEST_F(OffersTest, DailyChestsSayWhenTheyComeBack) {
    const Document shop = Ask("/v1/shop");
    for (const Document& block : shop["wagonShop"].AsArray()) {
        for (const Document& item : block["items"].AsArray()) {
            if (!item["isClaimable"].AsBool(false)) continue;
            // The division drops the time of day, so this is the next midnight. At two and a half
            // days it gives (2 + 1) * kDay, the start of the day after.
            EXPECT_EQ(item["resetTime"].AsInt64(), (m_now / kDay + 1) * kDay) << "others come then";
        }
    }
    const Document opened = Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    // The default is the opposite of the expected value, so an answer without the field fails here
    // instead of passing unnoticed.
    EXPECT_FALSE(opened["dailyGacha"]["isClaimable"].AsBool(true));
    EXPECT_EQ(opened["dailyGacha"]["resetTime"].AsInt64(), (m_now / kDay + 1) * kDay);
}

TEST_F(OffersTest, DailyChestsTakenJustBeforeMidnightAreOfThatDay) {
    const int64_t midnight = (m_now / kDay + 1) * kDay;
    // The order matters, since each chest taken changes what the next case may take. The first
    // case uses up the first day and the second the day after. One second before that day ends,
    // the third takes the following day's chest in advance, so at noon of that day the fourth is
    // refused.
    const struct {
        int64_t time;
        const char* error;
    } cases[] = {{midnight - 1000, ""},
                 {midnight + kDay / 2, ""},
                 {midnight + kDay - 1000, ""},  // the next day's, by a clock that is a little ahead
                 {midnight + kDay + kDay / 2, "VALIDATION_ERROR"}};
    for (const auto& [time, error] : cases) {
        m_now = time;
        Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
        EXPECT_EQ(m_error, error) << time - midnight;
    }
}

}  // namespace
}  // namespace Backend
