#include "features/liveops/boards/rows/leaderboard_rows.hpp"

#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/boards/model/entries.hpp"

using PrizeRow = ChickletRoomLeaderboardLiveOp;
const ClassInfo PrizeRow::info("ChickletRoomLeaderboardLiveOp", &EntrantRow::info, makes<PrizeRow>(),
                               {field("_collectionItem", &PrizeRow::_collectionItem),
                                field("_scoreArea", &PrizeRow::_scoreArea), field("_mlDisplay", &PrizeRow::_mlDisplay),
                                field("_tierIcon", &PrizeRow::_tierIcon), field("_tierIcons", &PrizeRow::_tierIcons),
                                field("_meGradientTop", &PrizeRow::_meGradientTop),
                                field("_meGradientBottom", &PrizeRow::_meGradientBottom)});
const ClassInfo ChickletLeaderboard::info("ChickletLeaderboard", &EntrantRow::info, makes<ChickletLeaderboard>(),
                                          {field("_collectionItem", &ChickletLeaderboard::_collectionItem)});
const ClassInfo ChickletLeaderboardEvent::info(
    "ChickletLeaderboardEvent", &EntrantRow::info, makes<ChickletLeaderboardEvent>(),
    {field("_collectionItem", &ChickletLeaderboardEvent::_collectionItem),
     field("_mlDisplay", &ChickletLeaderboardEvent::_mlDisplay), field("_mlArea", &ChickletLeaderboardEvent::_mlArea),
     field("_isHonor", &ChickletLeaderboardEvent::_isHonor), field("_firstRank", &ChickletLeaderboardEvent::_firstRank),
     field("_secondRank", &ChickletLeaderboardEvent::_secondRank),
     field("_thirdRank", &ChickletLeaderboardEvent::_thirdRank)});
const ClassInfo ChickletPreGameRank::info("ChickletPreGameRank", &EntrantRow::info, makes<ChickletPreGameRank>(),
                                          {field("_best_badge", &ChickletPreGameRank::_best_badge),
                                           field("_ownClubHighlight", &ChickletPreGameRank::_ownClubHighlight),
                                           field("_bestBadgeImage", &ChickletPreGameRank::_bestBadgeImage)});
const ClassInfo ChickletTopPlayers::info("ChickletTopPlayers", &EntrantRow::info, makes<ChickletTopPlayers>(),
                                         {field("_textScore", &ChickletTopPlayers::_textScore),
                                          field("_clubName", &ChickletTopPlayers::_clubName)});

namespace {
using Boards::whole;

void showScoreSprite(Image* image, const TypeRowPtr& tournamentType) {
    if (image && tournamentType && !tournamentType->getString("score_sprite").empty())
        Helpers::SetContent(image, tournamentType->getRaw("score_sprite"));
}

TypeRowPtr dailyTierOf(const Map& entry) {
    for (const char* key : {"tier_up_id", "tier_down_id"})
        if (entry.has(key)) return TypeSelect::Select("tiered_rewards", whole(entry[key]));
    if (!entry.has("max_tier")) return TypeSelect::Select("tiered_rewards", whole(entry["my_tier"]));
    return TypeSelect::Select("tiered_rewards")->where("group_id", "=", 1)->where("rank", "=", 1)->first();
}
}  // namespace

// With a prize

class ChickletRoomLeaderboardLiveOp::StateRewards : public MonoState {};
class ChickletRoomLeaderboardLiveOp::StateNoRewards : public MonoState {};

void ChickletRoomLeaderboardLiveOp::init(const Map& entry) {
    int32_t rank = whole(entry["rank"]);
    showName(entry[entry["name"].none() ? "user_name" : "name"]);
    _rankText->setText("#" + Format::grouped(rank));
    showScore(entry["score"]);
    showMe(whole(entry["is_me"]) == 1);
    if (auto* type = entry["tournament_type"].as<TypeRowPtr>()) showScoreSprite(_collectionItem.get(), *type);

    bool ofTournament = entry.has("object_id");
    _id = Convert::text(entry[ofTournament ? "object_id" : "userid"]);
    TypeRowPtr tier = ofTournament ? Boards::rewardAt(whole(entry["rewardId"]), rank) : dailyTierOf(entry);
    if (whole(entry["score"]) < 1) tier = nullptr;
    showPrize(tier);
    placeScore(!ofTournament || Boards::rewardAt(whole(entry["rewardId"]), 1));
    showMedal(whole(entry["score"]) < 1 ? 0 : rank);
    showTierIcon(Convert::text(entry["tier"]));
    for (Object* gradient : {_meGradientTop.get(), _meGradientBottom.get()})
        if (gradient) gradient->setActive(entry.has("is_anchor"));
    if (ofTournament && entry["objectType"].text() != "user")
        showClub();
    else
        showPlayer();
}

// At the end of the row when the board has no prizes.
void ChickletRoomLeaderboardLiveOp::placeScore(bool boardPays) {
    constexpr float atTheEnd = -28;
    Vec2 place = _scoreArea->anchoredPosition();
    if (_scorePlace == 0) _scorePlace = place.x;
    _scoreArea->setAnchoredPosition({boardPays ? _scorePlace : atTheEnd, place.y});
}

void ChickletRoomLeaderboardLiveOp::showTierIcon(const Text& picture) {
    Text shown = picture.empty() ? Text("icons/xp-star") : picture;
    if (_tierIcon) Helpers::SetContent(_tierIcon.get(), shown);
    for (const Ref<Image>& icon : _tierIcons) Helpers::SetContent(icon.get(), shown);
}

void ChickletRoomLeaderboardLiveOp::setPrize(int32_t rewardId, int32_t cohort) {
    TypeRowPtr tier = Boards::rewardAt(rewardId, cohort);
    if (tier && tier->getInt("cohort_min") == cohort) showPrize(tier);
}

void ChickletRoomLeaderboardLiveOp::showPrize(const TypeRowPtr& tier) {
    if (!tier) return void(toState<StateNoRewards>());
    toState<StateRewards>();
    _mlDisplay->show(Boards::prizeOf(*tier));
}

// Without

void ChickletLeaderboard::processData(const Map& entry) {
    constexpr int32_t unknown = 9999, dailyContest = 1;
    auto number = [&](std::string_view key) { return entry.has(key) ? whole(entry[key]) : unknown; };
    initialize(Convert::text(entry[entry.has("userid") ? "userid" : "object_id"]),
               entry.has("user_name") ? Convert::text(entry["user_name"]) : Text("Fake Name"), number("rank"),
               number("score"), dailyContest, whole(entry["is_me"]) == 1);
}

void ChickletLeaderboard::initialize(const Text& objectId, const Text& name, int32_t rank, int32_t score,
                                     int32_t tournamentType, bool isMe) {
    _id = objectId;
    showName(name);
    setRank(rank);
    showScore(score);
    showMe(isMe);
    showScoreSprite(_collectionItem.get(), TypeSelect::Select("tournaments", tournamentType));
    showPlayer();
}

void ChickletLeaderboard::setRank(int32_t rank) {
    _rankText->setText("#" + Format::grouped(rank));
    showMedal(rank);
}

// Of an event

void ChickletLeaderboardEvent::init(const Map& row) {
    int32_t rank = whole(row["rank"]);
    _id = Convert::text(row[row.has("object_id") ? "object_id" : "userid"]);
    showName(row["name"]);
    showScore(row["score"]);
    showMe(whole(row["is_me"]) == 1);
    if (auto* type = row["tournament_type"].as<TypeRowPtr>()) showScoreSprite(_collectionItem.get(), *type);
    if (row["objectType"].text() == "alliance")
        showClub();
    else
        showPlayer();

    TypeRowPtr tier = whole(row["score"]) > 0 ? Boards::rewardAt(whole(row["rewardId"]), rank) : nullptr;
    const Text captions[] = {_firstRank, _secondRank, _thirdRank};
    bool captioned = tier && 1 <= rank && rank <= std::ssize(captions);
    _rankText->setText(captioned ? StringLocalized(captions[rank - 1]).value() : Text("#" + Format::grouped(rank)));
    showMedal(tier ? rank : 0);
    _isHonor->setActive(tier && !captioned);
    _mlArea->setActive(tier != nullptr);
    if (tier) _mlDisplay->show(Boards::prizeOf(*tier));
}

// With a badge

void ChickletPreGameRank::initData(const Map& map) {
    bool club = map.has("objectid");
    showBadge(Convert::text(map["best"]));
    if (map.has("name")) showName(map["name"]);
    _id = Convert::text(map[club ? "objectid" : "userid"]);
    int32_t myClub = Game::Me()->getInt("alliance");
    if (_ownClubHighlight) _ownClubHighlight->setActive(club && myClub != 0 && myClub == whole(_id));
    showMe(Convert::text(map["is_me"]) == "1");
    club ? showClub() : void(showPlayer());
    fillChickletData(map);
}

void ChickletPreGameRank::fillChickletData(const Map& map) {
    if (map.has("user_name")) showName(map["user_name"]);
    if (map.has("rank")) _rankText->setText(Boards::grouped(map["rank"]));
    if (map.has("score")) showScore(map["score"]);
    if (!map.has("objectid") && _id == Game::Me()->id()) showMe(true);
}

void ChickletPreGameRank::showBadge(const Text& best) {
    if (!_best_badge) return;
    std::string_view table = best.view().starts_with('t') ? "tiered_rewards" : "tournament_ribbons";
    TypeRowPtr badge = best.empty() ? nullptr : TypeSelect::Select(table, whole(best.view().substr(1)));
    _best_badge->setActive(badge != nullptr);
    if (badge) Helpers::SetContent(_bestBadgeImage.get(), badge->getRaw("sprite"));
}

// Of the top players

void ChickletTopPlayers::fillChickletData(const Map& entry) {
    _id = Convert::text(entry["userid"]);
    showName(entry["name"]);
    _rankText->setText("#" + Boards::grouped(entry["rank"]).string());
    _textScore.apply({Boards::grouped(entry["score"])});
    showMe(Convert::flag(entry["isMe"]).value_or(false));
    showMedal(whole(entry["rank"]));
    User* who = showPlayer();
    if (!who) hidePlayer();
    Alliance* club = who ? who->alliance() : nullptr;
    _clubName->setTypedText(club && club->defaultRow() ? club->defaultRow()->getString("name") : Text());
}
