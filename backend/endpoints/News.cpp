/*
 * Serves the news, the lobby's banners and the answers to being asked for a review. A post has a
 * day instead of a date, and ReleaseOf counts it from account.begunAt, so the same post can come
 * out at different times for two players. LatestNews sets that start on its first call, and the
 * paging through older posts relies on it. Before picks and sorts the posts, and Print makes
 * messages of them with copied pictures, so that the game's own data stays unchanged.
 */
#include "backend/endpoints/News.h"

#include <algorithm>

#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/News.h"
#include "data/Player.h"
#include "data/Quests.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

constexpr size_t kAtOnce = 5;
constexpr int kNewToNewcomers = 7;  ///< days

// Day 0 is the moment in begunAt, and day 2 is 48 hours later. While begunAt is still 0, the times
// fall around 1970.
DateTime ReleaseOf(const Call& call, const NewsPost& post) {
    return DateTime::FromUnixMilliseconds(call.account.begunAt + post.day * kDayMs);
}

/// Pictures have addresses in place of the names that they have in the sample game.
ImageDataObject* Picture(const Call& call, const ImageDataObject& named) {
    // The address depends on the server in the call, so it goes into a copy; the named picture
    // belongs to the game and serves other calls too.
    ImageDataObject* image = named.DeepCopy<ImageDataObject>();
    image->uri = "http://" + call.serverAddress + "/pictures/" + named.name + ".png";
    return image;
}

MessageDataObject* Print(const Call& call, const NewsPost& post) {
    MessageDataObject* message = New<MessageDataObject>();
    message->id = post.id;
    message->releaseTime = ReleaseOf(call, post);
    message->live = true;
    message->sticky = post.sticky;
    message->popup = post.popup;
    message->bannerImage = Picture(call, *post.bannerImage);
    message->bannerText = post.bannerText;
    for (const Ref<MessageBlockDataObject>& block : post.content) {
        message->content.push_back(block->DeepCopy<MessageBlockDataObject>());
        if (block->image) message->content.back()->image = Picture(call, *block->image);
    }
    message->link = post.link;
    return message;
}

/// What came out before that time, the newest first.
std::vector<const NewsPost*> Before(const Call& call, int64_t time) {
    std::vector<const NewsPost*> posts;
    for (const Ref<NewsPost>& post : call.game.news) {
        if (ReleaseOf(call, *post).ToUnixMilliseconds() < time) posts.push_back(post);
    }
    // Stable, so that posts of the same day keep the order in which the game lists them.
    std::ranges::stable_sort(posts, std::ranges::greater(), &NewsPost::day);
    return posts;
}

DateTime AskedTime(const Call& call) {
    const std::optional<Document> request = ReadBson(call.body);
    Demand(request && (*request)["releaseTime"].Kind() == ValueKind::Time);
    return (*request)["releaseTime"].AsTime();
}

const DataObject* ShowLatest(Call& call) {
    MessageCenterDataObject* latest = New<MessageCenterDataObject>();
    latest->messages = LatestNews(call);
    return latest;
}

const DataObject* ShowOlder(Call& call) {
    std::vector<const NewsPost*> posts = Before(call, AskedTime(call).ToUnixMilliseconds());
    // Without min, resize could lengthen the list with null pointers, which the loop would
    // dereference.
    posts.resize(std::min(posts.size(), kAtOnce));
    OlderMessages* answer = New<OlderMessages>();
    for (const NewsPost* post : posts)
        answer->data.emplace_back(Print(call, *post));
    return answer;
}

/// Notes up to when the player has seen the news: never later than now, and never earlier than before.
const DataObject* NoteSeen(Call& call) {
    const int64_t seen = std::min(AskedTime(call).ToUnixMilliseconds(), call.now);
    DateTime& last = call.Player().lastSeenNews;
    if (seen > last.ToUnixMilliseconds()) last = DateTime::FromUnixMilliseconds(seen);
    return nullptr;
}

// What players think of the game. Either answer ends the asking, and the first yes is rewarded.

const DataObject* AcceptReview(Call& call) {
    const auto& config = *call.Definitions().inventoryConfig;
    // The exchange sets the mark and returns the old one, so a second yes, or a yes after a no,
    // brings no reward but still gets an answer.
    if (!std::exchange(call.account.wasAskedForReview, true))
        Give(call, *NewItem(ItemKinds::RESOURCE, config.reviewRewardCurrency, config.reviewRewardAmount),
             *New<ClaimedGachaData>());
    return ClaimAnswer(call);
}

const DataObject* DeclineReview(Call& call) {
    call.account.wasAskedForReview = true;
    return nullptr;
}

constexpr Route kNewsEndpoints[] = {
    {"/v1/news", &ShowLatest},
    {"/v1/news/getMore", &ShowOlder},
    {"/v1/news/setLastSeenNews", &NoteSeen},
    {"/v1/review/accept", &AcceptReview},
    {"/v1/review/decline", &DeclineReview},
};

}  // namespace

const std::span<const Route> kNewsRoutes = kNewsEndpoints;

std::vector<Ref<MessageDataObject>> LatestNews(Call& call) {
    // The first call starts the player's calendar. Setting the last look seven days back leaves
    // posts from that week unseen for a newcomer.
    if (call.account.begunAt == 0) {
        call.account.begunAt = call.now;
        call.Player().lastSeenNews = DateTime::FromUnixMilliseconds(call.now - kNewToNewcomers * kDayMs);
    }
    // Before compares strictly, so one millisecond more takes in a post that comes out right now,
    // such as one of day 0 on the first call.
    const std::vector<const NewsPost*> posts = Before(call, call.now + 1);
    std::vector<Ref<MessageDataObject>> latest;
    for (size_t i = 0; i < posts.size(); ++i) {
        // The posts are sorted, so the index is a rank: of eight posts with a sticky one in
        // seventh place, the first five and that one are sent.
        if (i < kAtOnce || posts[i]->sticky) latest.push_back(Print(call, *posts[i]));
    }
    return latest;
}

std::vector<Ref<LobbyDataObject>> LobbyBanners(const Call& call) {
    std::vector<Ref<LobbyDataObject>> banners;
    for (const Ref<LobbyItem>& item : call.game.lobbyItems) {
        LobbyDataObject* banner = New<LobbyDataObject>();
        banner->live = true;
        // The banner ends with the quest period that it names. The result of Find isn't tested, so
        // the name has to be a known one.
        banner->endTime = DateTime::FromUnixMilliseconds(EndOf(*QuestPeriod::Find(item->period), call.now));
        banner->bannerImage = Picture(call, *item->bannerImage);
        banner->bannerText = item->bannerText;
        banner->section = item->section;
        banner->redirectionLink = item->redirectionLink;
        banners.emplace_back(banner);
    }
    return banners;
}

}  // namespace Backend
