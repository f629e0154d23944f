/*
 * Checks what the commands put on the wire and when. One table runs a command of each kind through
 * travels, which sends it under watch and sums up its way, name and parameters in one line. The
 * other tests look at single rules: whose parameters win, when callbacks run, what waits for
 * payment, and how answers change the player's rows. The fixture supplies the player and the
 * tables, and frames lets queued requests go out and be answered.
 */
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "net/commands/account/consent.hpp"
#include "net/commands/account/editor.hpp"
#include "net/commands/account/profile.hpp"
#include "net/commands/account/session.hpp"
#include "net/commands/command_link.hpp"
#include "net/commands/connection.hpp"
#include "net/commands/live/contests.hpp"
#include "net/commands/live/operations.hpp"
#include "net/commands/progress/missions.hpp"
#include "net/commands/progress/things.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "net/commands/round/round.hpp"
#include "net/commands/shop/ads.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/commands/social/friends.hpp"
#include "net/commands/social/messages.hpp"
#include "net/diagnostics/big_data.hpp"
#include "tests/net/server_test.hpp"

using namespace Server;
using testing::HasSubstr;

namespace {
// Row 11 is put there by the fixture, so this may only be called while a test runs.
const TypeRow& item() {
    return *TypeSelect::Select("shop_items", 11);
}
TabulonRowPtr coins(int32_t id) {
    TabulonRowPtr row = (*Game::Me())["currencies"]->getOrCreate(id);
    row->set("id", id);
    return row;
}

// A command is kept as a function and not as a finished request, because the player and the tables
// don't exist yet when the table of cases is built.
struct Case {
    void (*send)();
    std::string expected;
};
// How it travels, its name for the server, and its parameters in order: one case for each way, and for each kind of
// argument.
const Case cases[] = {
    {[] { FetchObject("a", "b"); }, "sync FetchObject id=a type=b"},
    {[] { LangSet("a"); }, "batched LangSet lang=a"},
    {[] { VideoAdsWatched(11); }, "alone VideoAdsWatched placementId=11"},  // lasting
    {[] { ClubCollection(true); }, "alone ClubCollection lobby=1"},
    {[] { NotifUnschedule("a"); }, "at once NotifUnschedule notifId=a"},
    {[] { TutorialStart("a", "b"); }, "at once alone TutorialStart tutorial=a key=b"},
    {[] { EditorLocalizeDialog("a", "b"); }, "editor EditorLocalizeDialog localized_key=a localized_text=b"},
    {[] { AvatarUpload("PNG"); }, "upload AvatarUpload avatar=PNG"},
    {[] { FriendsListBlock("a"); }, "sync FriendsListBlock2 userId=a"},
    {[] { LevelUp2({}, Map{{"a", "b"}}); }, "sync LevelUp2 a=b"},
    {[] { IAPInitiate(11, {{"a", 1}}); }, "sync IAPInitiate typeId=11 params={\"a\":1}"},
    {[] { CraftingItemSeen({3, 5}); }, "sync CraftingItemSeen craftingItemIds=[3,5]"},
    {[] { TelegramSend(11, 12, {Game::Me(), Game::Me()}, "a"); },
     "sync TelegramSend telegramType=11 telegramCardType=12 who=[\"42\",\"42\"] message=a"},
    {[] { EventsAnimatedLeaderboard(11, 1.5f); }, "sync EventsAnimatedLeaderboard eventType=11 pointsEarned=1.5"},
    {[] { WorkersBegin(WorkersReference::Specific, 11, "a"); },
     "sync WorkersBegin reference=Specific whichId=11 targetRowKey=a"},
    {[] { LiveOpsResetProgressCrafting(11, 12, item()); },
     "sync LiveOpsResetProgressCrafting schedulerId=11 loProgCraftingId=12 itemConversionGroup=11"},
};

// Counts from 0: word 1 of "sync FetchObject id=a" is "FetchObject".
std::string word(const std::string& text, size_t index) {
    std::istringstream words(text);
    std::string word;
    for (size_t i = 0; i <= index; ++i) words >> word;
    return word;
}

class CommandsTest : public ServerTest {
protected:
    CommandsTest() {
        // Both tables get a single row 11, the id that item() and the purchases below ask for.
        for (const char* table : {"shop_items", "chance_drop_groups"}) {
            TypeSelect::Singleton().register_(table, TypeTable::make(table));
            TypeSelect::Singleton().append(table, {{"11", Map{{"id", 11}, {"cost", "0"}}}});
        }
        Game::Me()->defaultRow()->setNativeData({{"name", "Zoe"}, {"dev", 1}, {"dev_bingo_pass", 1}});
    }

    // Own parameters stand before the envelope, which begins with the name.
    static std::string describe(const Map& form) {
        // Relies on the map keeping its order. The name is set before the test below, so neither
        // "c" nor anything after it is added: a=b, c=LevelUp2 and the envelope become "LevelUp2
        // a=b". Texts of more than 200 bytes are shortened to keep failures readable.
        std::string name, own;
        for (auto& [key, value] : form) {
            std::string text = Convert::text(value).string();
            if (key == "c") name = text;
            if (name.empty()) own += " " + key.string() + "=" + (text.size() > 200 ? "…" : text);
        }
        return name + own;
    }

    // Sends it with statistics waiting; twice, to see whether two travel together; and again after the answer, which
    // may answer once more. Two that the next start may send again don't.
    std::string travels(void (*command)()) {
        // The user is held and put back after the change of player, so the rows the fixture and
        // the cases rely on stay in place under a new id.
        Ref<User> zoe = Game::Me().get();
        // Nothing is kept for another player.
        TabulonAuthorityServer::Singleton().becomePlayer({std::to_string(++_players), "credential"});
        Game::setMe(zoe);
        // Something must be waiting, or atOnce could not tell a command that takes the statistics
        // along from one that travels alone.
        StatsLog::Log("Waiting");
        size_t before = http.requests.size();
        command();
        // A request that is out before any frame has passed didn't go through the queue.
        if (http.requests.size() > before) return atOnce(http.requests.back());
        command();
        frames(3);
        if (posts.empty()) return "not sent";
        Map first = posts[0];
        // Two equal commands were queued, so a first post that is no batch shows that they don't
        // share one.
        if (first["c"] != Value("Batch")) return "alone " + describe(first);
        Map part = *read(first["batches"].text())[0].ifMap();
        // The third call meets a kept answer. If the queue stays empty, the command was answered
        // from it and is called "sync"; a "batched" one is queued again.
        command();
        bool kept = ServerRequest::QueueEmpty();
        return (kept ? "sync " : "batched ") + describe(part);
    }

private:
    // The order of the tests matters: an upload is known by the file in its last field, an
    // editor's command by lacking the player's credential, and only then do the statistics decide.
    std::string atOnce(const HttpRequest& request) {
        const HttpField& last = request.fields.back();
        Map form = fields(request);
        if (!last.fileName.empty()) return "upload " + describe(form) + " " + last.name + "=" + last.value;
        if (form["auth"] != Value("credential")) return "editor " + describe(form);
        return (form.has("_stats") ? "at once " : "at once alone ") + describe(form);
    }
    int _players = 0;
};
}  // namespace

TEST_F(CommandsTest, TravelAsTheServerExpects) {
    // Answers are kept for 1000 under the names of the commands, which travels needs to tell
    // "sync" from "batched".
    Map kept;
    for (const Case& each : cases) kept.set(word(each.expected, 1), 1000);
    setting("server_request_cache", Json::write(kept).c_str());
    // Only statistics on this list are sent, so "Waiting" has to be allowed.
    setting("client_stats_allowed", R"({"Stat":["Waiting"]})");
    for (const Case& each : cases) {
        EXPECT_EQ(travels(each.send), each.expected);
        // Lets the third call go out and throws its post away, so that the next case finds
        // posts[0] to be its own.
        frames(3);
        posts.clear();
    }
}

TEST_F(CommandsTest, TheCallersParametersGoFirst) {
    // Both commands get the same map. VideoAdsWatched has a placementId of its own, so 3 replaces
    // the 7 but keeps its place at the front; MissionsClaim has none, so the 7 stays and
    // missionType is added behind.
    Map callers{{"placementId", "7"}, {"item_conversions_auto", "1"}};
    VideoAdsWatched(3, {}, callers);
    MissionsClaim(5, {}, callers);
    frames(2);
    EXPECT_THAT(posts[0]["batches"].text(),
                HasSubstr(R"([{"placementId":"3","item_conversions_auto":"1","c":"VideoAdsWatched"},)"
                          R"({"placementId":"7","item_conversions_auto":"1","missionType":"5","c":"MissionsClaim"}])"));
    // The commands work on a copy, so the caller's map can be used again.
    EXPECT_EQ(callers["placementId"], Value("7"));
    // A recipe that the caller names as well is refused with an error instead of being replaced.
    EXPECT_THROW(CraftingUnlock(1, {}, Map{{"craftingRecipeId", "2"}}), GameError);
}

TEST_F(CommandsTest, BothCallbacksFindTheirPlace) {
    // The commands don't agree on the order of their two callbacks: the first three take the later
    // one first, the last two the earlier one. The earlier ones run for all five before the first
    // answer comes in.
    auto says = [this](const char* what) { return [this, what](const ServerRequest&) { tell(what); }; };
    IOSNotifBonus(says("after"), says("before"));
    AlliancesLeave(says("after"), says("before"));
    LoginRewardsGroupClaim2(1, says("after"), says("before"));
    PayoutsTimedClaim(1, says("before"), says("after"));
    MessagesOpenAttachment(says("before"), says("after"));
    frames(3);
    EXPECT_EQ(take(), "before before before before before after after after after after ");
}

namespace {
// A player who can be offered what he lacks, and one who is asked.
struct Shopkeeper : CostLink {
    // Keeps both ways out instead of choosing one, so the test can see that nothing is sent in the
    // meantime.
    void resolveCost(const TabulonMLPtr&, Action success, Action fail) override { buy = success, decline = fail; }
    Action buy, decline;
};
struct Asker : CommandLink {
    void confirm(const Text&, Action answer) override { yes = answer; }
    Action yes;
};
}  // namespace

TEST_F(CommandsTest, WhatCostsWaitsUntilItCanBePaid) {
    Shopkeeper& shop = CostLink::use<Shopkeeper>();
    Asker& asker = CommandLink::use<Asker>();

    // Declining runs the caller's callback and sends nothing; only paying lets the command go.
    ShopBuy(11, tells(), true, [this] { tell("declined"); });
    frames(2);
    EXPECT_EQ(commands(), "");
    shop.decline();
    EXPECT_EQ(take(), "declined ");
    shop.buy();
    frames(2);
    EXPECT_EQ(commands(), "ShopBuy");

    // Here two gates stand one behind the other. A yes to the question only leads on to the price,
    // so the command is still held back until that is paid.
    ClubShopBuy(11, tells(), true, true);
    frames(2);
    EXPECT_EQ(commands(), "");
    asker.yes();
    frames(2);
    EXPECT_EQ(commands(), "");
    shop.buy();
    frames(2);
    EXPECT_EQ(commands(), "ClubShopBuy");
}

TEST_F(CommandsTest, ItemsOfARoundAreAddedUp) {
    auto found = [](const char* rowSet, int32_t id, int32_t amount) {
        return CollectedItem{rowSet, id, {{"id", id}, {"rowSet", rowSet}, {"amount", amount}}};
    };
    // Two finds of currency 4 and one power-up with the same id, to show that the row set belongs
    // to what makes items equal.
    std::vector<CollectedItem> items{found("currencies", 4, 2), found("power_ups", 4, 1), found("currencies", 4, 3)};
    BingoGameEnd({.collectedItems = items});
    frames(2);
    // 2 and 3 become one entry with "5", written as text because it was added up; the power-up was
    // found once and keeps its number 1.
    EXPECT_EQ(posts[0]["itemsCollected"].text(), R"([{"id":4,"rowSet":"currencies","amount":"5"},)"
                                                 R"({"id":4,"rowSet":"power_ups","amount":1}])");
    // The adding is done on a copy, since the list is needed again for the log.
    EXPECT_EQ(items[0].data["amount"], Value(2));
    BingoGameDataLog({.collectedItems = items});
    frames(2);
    EXPECT_EQ(posts[1]["cardItems"].text(), R"({"currencies":{"4":2},"power_ups":{"4":1}})");
}

TEST_F(CommandsTest, ASavedPlayerReplacesOnlyWhatItNames) {
    // This row exists only on the player's side, and the answer below doesn't mention it, so it
    // must still hold 10 afterwards.
    coins(4)->set("amount", 10);
    answer = [](const Map&) { return R"({"code":1,"blob":"{\"personal\":{\"\":{\"club_unlocked\":1}}}"})"; };
    CloudLoad(tells());
    frames(3);
    EXPECT_EQ(take(), "CloudLoad:1 ");
    EXPECT_EQ(Game::Me()->personal()->getInt("club_unlocked"), 1);
    EXPECT_EQ(coins(4)->getInt("amount"), 10);

    http.online = false;
    CloudLoad(tells());
    // No frames are needed here: without a connection the callback is told of the failure within
    // the call, with code 0.
    EXPECT_EQ(take(), "CloudLoad:0 ");
}

TEST_F(CommandsTest, AnAchievementIsToldToTheGameNetwork) {
    TypeSelect::Singleton().register_("achievements", TypeTable::make("achievements"));
    TypeSelect::Singleton().append("achievements", {{"3", Map{{"id", 3}, {"gpgs_id", "first-bingo"}}}});
    // Claimed once before the shop is set to Google and once after, so exactly one report is
    // expected. The server gets both claims either way.
    AchievementsClaim(3);
    PlatformProfile::current().shop = PlatformProfile::Shop::Google;
    AchievementsClaim(3);
    auto reports = ScriptedOutside::current()->calls("gaming", "reportAchievement");
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0]["id"], Value("first-bingo"));
    frames(2);
    EXPECT_EQ(commands(), "Batch[AchievementsClaim AchievementsClaim]");
}
