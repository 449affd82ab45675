#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/Document.h"
#include "data/DataObject.h"
#include "data/Saga.h"

namespace Brindlemark::Data {
class HuntContractDataObject;
class HuntTownDataObject;
class ImageDataObject;
class LinkDataObject;
class MessageBlockDataObject;
class MetaDataObject;
class PlayerData;
class Raid;
class RaidBossCreationData;
class SkirmishEventDataObject;
}  // namespace Brindlemark::Data

namespace Brindlemark {
class ShopBlock;
}

namespace Corbeline {
class IAPPurchase;
}

namespace Backend {

using Corbeline::DataObject;

/// The names of an army's unit groups, row by row from the front.
using ArmyRows = std::vector<std::vector<std::string>>;

/// A bot: a player whom only the server plays. Its name is also its id.
class Opponent : public DataObject {
  public:
    RECORD(Opponent)
    std::string name;
    std::string portraitId;
    std::string countryCode;
    std::string slide;  ///< the battlefield
    int mmr = 0;
    std::vector<std::string> favourites;  ///< unit groups
    bool isWanderer = false;              ///< in no clan, unless a player invites them, and in no raid
};

/// A number that is always the same for a text, so that chance falls the same way for it.
int SeedOf(std::string_view text);

/// What ranked battles give. Gold is multiplied by the rank's multiplier, losses of rating by the rank's own.
class BattleRewards : public DataObject {
  public:
    RECORD(BattleRewards)
    int winMmr = 0;
    int loseMmr = 0;
    int winGold = 0;
    int winSeasonPoints = 0;
    int loseSeasonPoints = 0;
    int winKeys = 0;  ///< for a chest slot
    int winCommanderXp = 0;
    int loseCommanderXp = 0;
    int mana = 0;          ///< for whoever stays to the end
    int manaTickRate = 0;  ///< seconds in which one comes by itself; 0 for never
};

/// What waits at an encounter of the saga.
class SagaArmy : public DataObject {
  public:
    RECORD(SagaArmy)
    std::string place;  ///< "1-2-10": region, chapter and place in it as players count them
    std::string slide;
    int unitLevel = 1;
    ArmyRows army;
};

/// A battle of two bots, which players can watch. They are named, or chosen by their ratings.
class ShownBattle : public DataObject {
  public:
    RECORD(ShownBattle)
    int weekday = 0;  ///< from 1 for Monday
    int hour = 0;     ///< of the server's day
    std::vector<std::string> names;
    std::vector<int> ratings;
};

/// What players can hunt, and where that leads.
class HuntRules : public DataObject {
  public:
    RECORD(HuntRules)
    int contractsAtOnce = 0;
    std::vector<Ref<Brindlemark::Data::HuntTownDataObject>> towns;
    std::vector<Ref<Brindlemark::Data::HuntContractDataObject>> contracts;
};

/// A boss for the raids of clans, or of the world.
class RaidBoss : public DataObject {
  public:
    RECORD(RaidBoss)
    Ref<Brindlemark::Data::Raid> raid;
    Ref<Brindlemark::Data::RaidBossCreationData> level;  ///< with places as shares of the field
    std::vector<std::string> modifiers;                  ///< to choose from
};

/// A way to fight raids. Each bot has one.
class RaiderType : public DataObject {
  public:
    RECORD(RaiderType)
    double strength = 1;  ///< compared with others
    double activity = 1;  ///< the share of the possible battles that they fight
};

/// What bots do together in raids.
class Raiders : public DataObject {
  public:
    RECORD(Raiders)
    std::vector<Ref<RaiderType>> types;
    int heartsPerMember = 0;  ///< that a clan's boss has
    int fewestHearts = 0;
    int worldHearts = 0;  ///< of the world's boss
    int worldPlayers = 0;
    // The share of a boss's hearts that they take without players: the least and the most.
    std::vector<double> clanShare, worldShare;
    OrderedMap<std::string, int> tiers;  ///< per mille of the hearts that a clan's member takes for each
};

/// A clan as players find it who haven't entered it yet.
class SampleClan : public DataObject {
  public:
    RECORD(SampleClan)
    std::string name;
    std::string clanTag;
    std::string bannerID;
    std::string location;
    std::string language;
    int joinType = 0;
    int joinReq = 0;
    int size = 0;
    OrderedMap<std::string, std::string> desc;  ///< by language

    // These follow from the file.
    std::string id;
    std::vector<std::string> members;  ///< from the leader down
};

/// What a bot does in its clan: how many times a day, or how likely.
class Habit : public DataObject {
  public:
    RECORD(Habit)
    double writes = 0;
    double fights = 0;
    double asks = 0;
    double answers = 0;
    double gives = 0;
    double stays = 0;  ///< days
};

/// One of the battles that every new player fights, in order. Whoever has fought it has the rating, and is
/// ready for what comes next: a group to recruit, or one to train.
class TutorialBattle : public DataObject {
  public:
    RECORD(TutorialBattle)
    int lesson = 0;  ///< that ends with it, by its number
    int rating = 0;
    int gold = 0;
    int seasonPoints = 0;
    int keys = 0;  ///< for a chest slot
    std::string slide;
    int unitLevel = 1;
    ArmyRows army;
    std::string recruit, train;
    int trainTo = 0;  ///< a level
};

/// How players begin who don't know the game.
class Tutorial : public DataObject {
  public:
    RECORD(Tutorial)
    ArmyRows newArmy;
    std::vector<Ref<TutorialBattle>> battles;
    OrderedMap<int, std::string> chests;  ///< that lessons give, by their numbers
    ArmyRows showLeft, showRight;         ///< the great battle that is only watched
};

/// A message to all players. It comes out so many days after the player's first login; before it when that is
/// below 0. Pictures are named, and texts are keys in braces.
class NewsPost : public DataObject {
  public:
    RECORD(NewsPost)
    std::string id;
    int day = 0;
    bool sticky = false;
    bool popup = false;
    Ref<Brindlemark::Data::ImageDataObject> bannerImage;
    std::string bannerText;
    std::vector<Ref<Brindlemark::Data::MessageBlockDataObject>> content;
    Ref<Brindlemark::Data::LinkDataObject> link;
};

/// One of the people on the social network.
class SocialPerson : public DataObject {
  public:
    RECORD(SocialPerson)
    std::string id;
    std::string first_name, last_name;
    bool installed = false;            ///< has the game
    std::vector<std::string> friends;  ///< ids
};

/// A question that players often have. All are keys of texts.
class SupportQuestion : public DataObject {
  public:
    RECORD(SupportQuestion)
    std::string question, answer;
};

/// A banner of the second lobby's home screen.
class LobbyItem : public DataObject {
  public:
    RECORD(LobbyItem)
    std::string period;   ///< as in QuestPeriod: when what it shows ends and begins anew
    std::string section;  ///< as in LobbyDataObject
    Ref<Brindlemark::Data::ImageDataObject> bannerImage;
    std::string bannerText;
    std::string redirectionLink;
};

/// The content that the backend serves: assets/game, in JSON with comments. README.md there tells what stands
/// where.
class SampleGame : public DataObject {
  public:
    RECORD(SampleGame)
    /// Throws when a file is missing or wrong; the text has a line "FILE:LINE: what is wrong" for each fault.
    static SampleGame* Load(const std::string& folder);

    /// Asks a store whether it has taken the money. Without one, nothing is sold for real money.
    std::function<bool(const Corbeline::IAPPurchase&)> isPaid;

    Ref<Brindlemark::Data::MetaDataObject> definitions;  ///< what games get to know
    Ref<Brindlemark::Data::PlayerData> newPlayer;
    /// The same at the beginning of the tutorial: the file has only what differs.
    Ref<Brindlemark::Data::PlayerData> beginner;
    /// Else new players know the game already.
    bool hasBeginners = false;
    Ref<Tutorial> tutorial;
    ArmyRows newArmy, newSagaArmy;
    int termsVersion = 1;                   ///< whoever has accepted an older one is asked again
    std::vector<std::string> refusedNames;  ///< words that offend others
    int rankedArmies = 1;                   ///< how many players can keep, 3 at most
    Ref<BattleRewards> battleRewards;
    std::vector<std::string> chestOrder;                  ///< in which chests come into the camp
    std::vector<Ref<Brindlemark::ShopBlock>> rollOffers;  ///< found in place of opponents
    OrderedMap<std::string, int> questsAtOnce;            ///< by type; absent for all
    OrderedMap<int, std::string> commanderLevelChests;    ///< absent for levels that open none
    std::vector<std::vector<std::string>> seasonTomes;    ///< that can be found; the seasons take turns
    Ref<HuntRules> hunt;
    Ref<Brindlemark::Data::SkirmishEventDataObject> skirmish;  ///< rewards and prices
    /// All bots, by rising rating: those whom the file describes, and those of whom it only has the names.
    std::vector<Ref<Opponent>> opponents;
    std::vector<std::string> opponentNames;
    std::vector<std::string> wanderers;         ///< the same for those who wander
    std::vector<std::string> champions;         ///< wanderers who stand in the leagues above all others
    std::vector<std::string> trustedArtifacts;  ///< that the best opponents carry
    std::vector<Ref<SagaArmy>> sagaArmies;
    std::vector<Ref<ShownBattle>> shownBattles;
    std::vector<Ref<NewsPost>> news;
    std::vector<Ref<SocialPerson>> socialPeople;
    std::string personAtDevice;  ///< who logs in there; "" when nobody does
    std::vector<Ref<SupportQuestion>> supportQuestions;
    std::vector<std::string> supportMessages;  ///< to each player, as keys of texts
    std::vector<Ref<LobbyItem>> lobbyItems;
    std::vector<Ref<SampleClan>> clans;
    OrderedMap<std::string, Ref<Habit>> habits;
    /// What members of clans say, by language and occasion.
    OrderedMap<std::string, OrderedMap<std::string, std::vector<std::string>>> lines;
    std::vector<Ref<RaidBoss>> raids;
    Ref<Raiders> raiders;

    /// The files with the texts of all languages, by name.
    std::map<std::string, Bytes> texts;
    /// In a player's language; the key when there is none.
    std::string Text(std::string_view locale, std::string_view key) const;

    /// None when it has no army.
    const SagaArmy* ArmyAt(const Brindlemark::SagaEncounterConfig& encounter) const;

  private:
    void Complete();
    void AddOpponents(const std::vector<std::string>& names, bool areWanderers, int lowest, int highest);
    void FillClans();
};

}  // namespace Backend
