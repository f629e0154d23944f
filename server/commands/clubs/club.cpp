#include "server/commands/clubs/club.hpp"

#include <algorithm>

#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/reply_codes.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club_card.hpp"
#include "server/commands/clubs/club_week.hpp"
#include "server/commands/clubs/contest/club_contest.hpp"
#include "server/commands/command.hpp"
#include "server/commands/contests/contest.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/regulars/regulars.hpp"
#include "sync/club/club_upkeep.hpp"

namespace {
constexpr int64_t firstFounded = 10001;

std::optional<Regular> regularOf(const Text& player) {
    return Regular::find(Convert::parseInteger(player.view()).value_or(0));
}
StoredObjects::Name nameOf(int64_t club) {
    return {"alliance", std::to_string(club)};
}
int32_t chairs() {
    return Helpers::settingInt("alliance_size", 0);
}
}  // namespace

std::optional<Club> Club::find(CommandCall& call, int64_t id) {
    std::optional<Club> club = findInContest(call, id);
    return club && club->closed() ? std::nullopt : club;
}
std::optional<Club> Club::findInContest(CommandCall& call, int64_t id) {
    if (id <= 0) return {};
    auto& rows = static_cast<Alliance&>(call.world.object(nameOf(id)));
    if (rows["alliances"]->count() == 0) return {};
    Club club(call, rows);
    if (!club.closed()) club.catchUp();
    return club;
}
std::optional<Club> Club::mine(CommandCall& call) {
    std::optional<Club> club = find(call, call.me().getInt("alliance"));
    return club && club->member(call.me().id()) ? club : std::nullopt;
}
Club Club::need(CommandCall& call) {
    std::optional<Club> club = mine(call);
    call.need(club.has_value(), ReplyCode::settled);  // he may have been put out as he tapped
    return *club;
}

std::vector<int64_t> Club::all(CommandCall& call) {
    std::vector<int64_t> ids;
    for (const std::string& stored : call.store.objects.owners("alliance", "alliances", ""))
        if (int64_t id = Convert::parseInteger(stored).value_or(0); id > 0 && !Regulars::isClub(id)) ids.push_back(id);
    for (int64_t shelf = Regulars::firstClub; shelf <= Regulars::lastClub; ++shelf) ids.push_back(shelf);
    return ids;
}

Club Club::found(CommandCall& call, const Map& columns) {
    const StoredObjects::Name counter{"alliance", "0"};  // no id is given twice, also when a club has closed
    int64_t id = std::max(firstFounded, call.store.objects.columns(counter, "_next")["id"].integer());
    call.store.objects.save(counter, {"_next", "", Json::write(Map{{"id", id + 1}})});

    Club club(call, static_cast<Alliance&>(call.world.object(nameOf(id))));
    for (auto& [column, value] : columns) club._rows->defaultRow()->set(column, value);
    club._rows->defaultRow()->set("create_time", call.now);
    club.renewPasscode();
    club.join(call.me(), host);
    return club;
}

int64_t Club::id() const {
    return Convert::parseInteger(_rows->id().view()).value_or(0);
}
bool Club::shelf() const {
    return Regulars::isClub(id());
}
bool Club::closed() const {
    return _rows->defaultRow()->getBool("closed");
}

std::vector<std::pair<TabulonRowPtr, Regular>> Club::regulars() const {
    std::vector<std::pair<TabulonRowPtr, Regular>> found;
    for (TabulonRow& member : &members())
        if (std::optional<Regular> regular = Regular::find(member.getLong("userid")))
            found.emplace_back(member.shared_from_this(), *regular);
    return found;
}
int32_t Club::rankOf(const Text& player) const {
    TabulonRowPtr row = member(player);
    return row ? row->getInt("rank") : 0;
}
bool Club::full() const {
    return std::ssize(_rows->people()) >= chairs() && ClubUpkeep::toKick(*_rows, _call->now).empty();
}
bool Club::highEnough(User& player) const {
    return player.getInt("level") >= _rows->minLevel() &&
           TabulonML::Make(Helpers::settingString("alliance_join_req_ml", "0"), 1, &player)->canAfford();
}

bool Club::keepsOut(const User& player) const {
    constexpr int64_t aDay = 86400;
    int64_t last = 0;
    bool putOut = false;
    for (TabulonRow& entry : (*_rows)["activity_log"]) {
        if (entry.getLong("id") < last || Json::read(entry.getString("vars").view())["who"] != Value(player.id()))
            continue;
        last = entry.getLong("id");
        putOut =
            entry.getInt("body") == static_cast<int>(ClubEvent::Kicked) && _call->now < entry.getLong("time") + aDay;
    }
    return putOut;
}

void Club::join(User& player, int32_t rank) {
    if (member(player.id())) return;
    _call->need(!full());
    if (std::optional<Club> before = find(*_call, player.getInt("alliance"))) before->leave(player.id());
    if (std::ssize(members().rows()) >= chairs()) freeChair();
    seat(player, rank, _call->now);
    if (ClubCard card(player); !card.dealt()) card.deal();
    player.personal()->set("club_card_schedule", ClubWeek::now(*_call).id);
    player.personal()->set("alliance_news_seen", 0);  // of another club
    if (&player == &_call->me()) _call->whole.push_back(nameOf(id()));
}

void Club::seat(User& player, int32_t rank, int64_t since) {
    TabulonRowPtr row = members().getOrCreate(player.id());
    const std::pair<const char*, Value> columns[] = {
        {"userid", player.id()}, {"name", player.defaultRow()->getString("name")},
        {"rank", rank},          {"rank_time", since},
        {"joined", since},       {"last_active", since}};
    for (auto& [column, value] : columns) row->set(column, value);
    if (regularOf(player.id())) row->set("regular", 1);
    resume(*row);
    player.defaultRow()->set("alliance", id());
    if (TabulonRowPtr invitation = invitations().get(player.id())) invitations().delete_(invitation.get());
    bool founds = !shelf() && members().count() == 1;
    log(founds ? ClubEvent::Founded : ClubEvent::Joined, {{"who", player.id()}});
}

void Club::leave(const Text& player, ClubEvent how) {
    TabulonRowPtr row = member(player);
    if (!row) return;
    if (how == ClubEvent::Left) _call->needHimHere();  // nobody keeps the chair for him
    remember(*row);
    keepWhatHeWon(*row);
    members().delete_(row.get());
    if (TabulonRowPtr user = _call->world.user(player).defaultRow(); user && user->getInt("alliance") == id())
        user->set("alliance", 0);
    Map names{{"who", player}};
    if (how == ClubEvent::Kicked) names.set("by", _call->me().id());
    log(how, names);
    takeLetterBack(player);  // by which he came
    if (how != ClubEvent::Left) write(player, farewell);
    if (shelf()) return bringBackRegulars();
    _rows->personal()->set("chair_free", _call->now);
    _rows->people().empty() ? close() : fillRanks();
}

void Club::write(const Text& player, int32_t text) {
    sendLetter(*_call, _call->world.user(player), {.text = text, .vars = {{"club", _rows->name()}}});
    int64_t id = Convert::parseInteger(player.view()).value_or(0);
    _call->pushes.push_back({id, "p2p", {{"cmd", "MSG"}, {"from", "0"}}});
}

// Whoever comes back in the same week goes on where he was: his next collection is not a first one again.
void Club::remember(const TabulonRow& member) {
    TabulonRowSet& left = leftThisWeek();
    int64_t week = ClubWeek::now(*_call).id;
    auto played = [week](const TabulonRow& row) {  // or later: a leaving may arrive late
        return std::max(row.getLong("called_schedule"), row.getLong("claim_schedule")) >= week;
    };
    for (TabulonRow& row : &left)
        if (!played(row)) left.delete_(&row);
    if (played(member)) left.createKey(member.rowKey(), member.nativeData());
}
void Club::resume(TabulonRow& member) {
    TabulonRowSet& left = leftThisWeek();
    TabulonRowPtr before = left.getKey(member.rowKey());
    if (!before) return;
    for (const char* column :
         {"called", "called_schedule", "claim_count", "claim_schedule", "claim_time", "event_score"})
        member.set(column, (*before)[column]);
    left.delete_(before.get());
}

void Club::setRank(TabulonRow& member, int32_t rank) {
    int32_t before = member.getInt("rank");
    if (rank == before) return;
    member.set("rank", rank);
    member.set("rank_time", _call->now);
    log(rank > before ? ClubEvent::Promoted : ClubEvent::Demoted,
        {{"who", member.getString("userid")}, {"rank", rank}});
}

// A regular's, and of those who lead last. Among nothing but people it is that of one who has stayed away too long,
// even if none of them comes any more and tidies up. What somebody has scored in a week that is over counts before he
// goes.
void Club::freeChair() {
    ClubContest::closeWhatIsOver(*_call);
    if (std::ssize(_rows->people()) >= chairs())
        leave(ClubUpkeep::toKick(*_rows, _call->now).front()->getString("userid"), ClubEvent::StayedAway);
    if (std::ssize(members().rows()) < chairs()) return;
    auto standing = [](auto& member) { return std::pair(member.first->getInt("rank"), -member.second.id()); };
    if (auto all = regulars(); !all.empty()) giveUpChair(*std::ranges::min(all, {}, standing).first);
}

// In a founded club one of its Toads, who comes back when there is room again.
void Club::giveUpChair(TabulonRow& regular) {
    _call->world.user(regular.getString("userid")).defaultRow()->set("alliance", 0);
    keepWhatHeWon(regular);
    members().delete_(&regular);
    if (shelf()) return;
    _rows->personal()->set("toads", _rows->personal()->getLong("toads") - 1);
    _rows->personal()->set("chair_free", _call->now);
}

// What a regular has scored since he came is counted with the members. When he goes, it stays with a founded club.
void Club::keepWhatHeWon(const TabulonRow& member) {
    std::optional<Regular> regular = regularOf(member.getString("userid"));
    if (!regular || shelf()) return;
    ClubWeek week = ClubWeek::now(*_call);
    int64_t joined = member.getLong("joined"), won = week.scoreOf(*regular, std::max(week.start, joined), _call->now);
    if (won > 0) _call->store.scores.add(week.byPeople(), id(), won);
    Contest::keepForClub(*_call, id(), *regular, joined);
    _call->world.user(member.getString("userid")).defaultRow()->set("free_since", _call->now);
}

void Club::bringBackRegulars() {
    for (const Regular& regular : Regulars::membersOf(id())) {
        Text player = std::to_string(regular.id());
        if (std::ssize(members().rows()) < chairs() && !member(player))
            seat(_call->world.user(player), regular.leadsClub() ? host : 1, _call->now);
    }
}

void Club::close() {
    for (TabulonRow& row : &members()) {
        keepWhatHeWon(row);
        _call->world.user(row.getString("userid")).defaultRow()->set("alliance", 0);
        members().delete_(&row);
    }
    for (TabulonRow& row : &invitations()) {
        takeLetterBack(row.getString("id"));
        invitations().delete_(&row);
    }
    _rows->defaultRow()->set("closed", 1);
    forgetUnlessPlayedFor();
}
void Club::forgetUnlessPlayedFor() {
    if (members().count() == 0 && leftThisWeek().count() == 0) forget();
}
void Club::forget() {
    _call->store.scores.forget("alliance", id());
    _rows->reset();
}

// The highest of those below moves up; of equals, who was there last. Somebody who has stayed away long enough to be
// demoted comes after all others, or he would get back at once what he has just lost. Regulars only lead their shelves.
void Club::fillRanks() {
    while (int32_t rank = ClubUpkeep::rankToFill(*_rows)) {
        ClubUpkeep::Members below = members().toList();
        std::erase_if(below, [&](auto& member) { return member->getInt("rank") >= rank; });
        int32_t mayBeAway = TypeSelect::Select("alliance_ranks", rank)->getInt("idle_demote");
        auto standing = [&](const TabulonRowPtr& member) {
            int64_t seen = member->getLong("last_active");
            return std::tuple(!member->getBool("regular"), mayBeAway < 0 || _call->now <= seen + mayBeAway,
                              member->getInt("rank"), seen);
        };
        setRank(*std::ranges::max(below, {}, standing), rank);
    }
}

int32_t Club::right(std::string_view column) const {
    TypeRowPtr rank = TypeSelect::Select("alliance_ranks", rankOf(_call->me().id()));
    return rank ? rank->getInt(column) : 0;
}

// Without letters that look alike.
void Club::renewPasscode() {
    constexpr std::string_view letters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    constexpr size_t length = 6;
    std::string code;
    while (code.size() < length)
        code += letters[static_cast<size_t>(Random::current().integer(0, std::ssize(letters)))];
    _rows->defaultRow()->set("passcode", code);
    wakeMembers();
}

int64_t Club::everybodyUntil() const {
    int64_t asked = _rows->defaultRow()->getLong("last_global_invite");
    return asked == 0 ? 0 : asked + Helpers::settingInt("global_invite_rollover", 0);
}

void Club::inviteEverybody() {
    _rows->defaultRow()->set("last_global_invite", _call->now);
    _rows->personal()->set("toads_before", _rows->personal()->getLong("toads"));
    wakeMembers();
}

void Club::invite(User& player) {
    takeLetterBack(player.id());  // the last one holds
    TabulonRowPtr row = invitations().getOrCreate(player.id());
    row->set("send_time", _call->now);
    row->set("name", player.name());  // for those who don't know him
    wakeMembers();
}

void Club::takeLetterBack(const Text& player) {
    TabulonRowSet& letters = *_call->world.user(player)["messages"];
    for (TabulonRow& letter : &letters)
        if (letter.getInt("body") == Letter::clubInvitation && letter.getInt("p2p") != 1 &&
            Json::read(letter.getString("metadata").view())["alliance"] == Value(id()))
            letters.delete_(&letter);
}

void Club::withdraw(TabulonRow& invitation) {
    takeLetterBack(invitation.getString("id"));
    TabulonRowSet& withdrawn = *(*_rows)["_withdrawn"];
    for (TabulonRow& row : &withdrawn)
        if (_call->now >= row.getLong("send_time") + Helpers::settingInt(Constants::Settings::ClubInviteInterval))
            withdrawn.delete_(&row);
    withdrawn.createKey(invitation.rowKey(), invitation.nativeData());
    invitations().delete_(&invitation);
    wakeMembers();
}

int64_t Club::lastInvited(const User& player) const {
    int64_t last = 0;
    for (const char* rowSet : {"invites", "_withdrawn"})
        if (TabulonRowPtr row = (*_rows)[rowSet]->get(player.id())) last = std::max(last, row->getLong("send_time"));
    return last;
}

void Club::log(ClubEvent what, Map names) {
    constexpr size_t kept = 50;
    TabulonRowSet& entries = *(*_rows)["activity_log"];
    int64_t last = 0;
    for (TabulonRow& entry : &entries) last = std::max(last, entry.getLong("id"));
    TabulonRowPtr row = entries.getOrCreate(last + 1);
    row->set("time", _call->now);
    row->set("body", static_cast<int32_t>(what));
    row->set("vars", Json::write(names));
    while (entries.count() > kept) entries.delete_(entries.first().get());
    wakeMembers();
}

void Club::wakeMembers() {
    for (const Text& member : _rows->people()) _call->wake(Convert::parseInteger(member.view()).value_or(0));
}

void Club::count(const Text& stat, int64_t times) {
    TabulonRowPtr row = (*_rows)["stats"]->getOrCreate(stat);
    for (const char* column : {"c", "by_people"}) row->set(column, row->getLong(column) + times);
    wakeMembers();
}

// Nobody has counted what the regulars did: they come every day. What those did who have left stays.
void Club::countRegulars() {
    constexpr int64_t aDay = 86400, openingDay = 20'000, daysForCollection = 14;
    constexpr double firstYear = 365;
    int64_t balls = 0, collections = 0;
    for (auto& [row, regular] : regulars()) {
        int64_t firstVisit = openingDay + static_cast<int64_t>(firstYear * regular.chance(0, "first visit"));
        int64_t days = (_call->now - std::max(firstVisit * aDay, row->getLong("joined"))) / aDay;
        balls += days * Regular::usualCalls;
        collections += days / daysForCollection;
    }
    const std::pair<const char*, int64_t> all[] = {{"club_balls_called", balls},
                                                   {"collections_completed", collections},
                                                   {"event_score", collections * ClubWeek::usualPoints()}};
    for (auto [stat, theirs] : all) {
        if (theirs == 0) continue;
        TabulonRowPtr row = (*_rows)["stats"]->getOrCreate(stat);
        row->set("c", std::max(row->getLong("c"), row->getLong("by_people") + theirs));
    }
}

// What the regulars have done is a function of the clock, so it only has to be written down.
void Club::catchUp() {
    deserted() ? letToadsGo() : seatToads();
    settleInvitations();
    ClubWeek week = ClubWeek::now(*_call);
    for (auto& [row, regular] : regulars()) {
        int64_t from = std::max(week.start, row->getLong("joined"));
        row->set("called_schedule", week.id);
        row->set("called", std::ssize(regular.calls(from, _call->now)));
        row->set("claim_schedule", week.id);
        row->set("claim_count", regular.collections(from, _call->now));
        row->set("claim_time", regular.lastCollection(_call->now));
        row->set("event_score", week.scoreOf(regular, from, _call->now));
    }
    countRegulars();
}

bool Club::deserted() const {
    int64_t mayBeAway = TypeSelect::Select("alliance_ranks", 1)->getInt("idle_kick");
    return !shelf() && std::ranges::all_of(_rows->people(), [&](const Text& person) {
        return member(person)->getLong("last_active") + mayBeAway < _call->now;
    });
}

// There are few of them, and others want company, too.
void Club::letToadsGo() {
    for (auto& [row, regular] : regulars()) giveUpChair(*row);
}

// A Toad comes into a new club a minute after it opens, then one an hour, if the door is open; into one by invitation
// while everybody is asked.
void Club::seatToads() {
    constexpr int64_t aMinute = 60, anHour = 3600, most = 9;
    bool open = _rows->joinRules() == Open;
    int64_t first = aMinute + (open ? _rows->createTime() : _rows->defaultRow()->getLong("last_global_invite"));
    int64_t until = open ? _call->now : std::min(_call->now, everybodyUntil());
    if (shelf() || _rows->joinRules() == Closed || until < first) return;
    TabulonRowPtr own = _rows->personal();
    int64_t before = open ? 0 : own->getLong("toads_before");  // everybody was asked this time
    int64_t due = std::min(most, before + 1 + (until - first) / anHour);
    for (int64_t come = own->getLong("toads"); come < due && std::ssize(members().rows()) < chairs(); ++come) {
        auto free = std::ranges::find_if(Regular::all(), [&](const Regular& regular) {
            if (regular.club() != 0) return false;
            User& toad = _call->world.user(std::to_string(regular.id()));
            return toad.getInt("alliance") == 0 && !keepsOut(toad);
        });
        if (free == Regular::all().end()) return;
        User& toad = _call->world.user(std::to_string(free->id()));
        int64_t possible = std::max(own->getLong("chair_free"), toad.defaultRow()->getLong("free_since"));
        seat(toad, 1, std::clamp(possible, first + (come - before) * anHour, _call->now));
        own->set("toads", come + 1);
    }
}

// They end with the letters that brought them. A regular comes after a minute, unless another club was quicker.
void Club::settleInvitations() {
    constexpr int64_t thinkItOver = 60;
    for (TabulonRow& row : &invitations()) {
        User& guest = _call->world.user(row.getString("id"));
        int64_t sent = row.getLong("send_time");
        bool regular = regularOf(guest.id()).has_value();
        if (_call->now < sent + (regular ? thinkItOver : Helpers::settingInt(Constants::Settings::LetterLifetime)))
            continue;
        bool comes = regular && std::ssize(members().rows()) < chairs() && guest.getInt("alliance") == 0;
        comes ? seat(guest, 1, sent + thinkItOver) : invitations().delete_(&row);
    }
}

int64_t Club::score() const {
    return ClubContest(*_call).scoreOf(*this);
}

void Club::addScore(int64_t points) {
    _call->store.scores.add(ClubWeek::now(*_call).byPeople(), id(), points);
    count("event_score", points);
}

Map Club::standing() const {
    std::optional<Standings::Line> line = ClubContest(*_call).standings().lineOf(id());
    return {{"rank", line ? line->place : 0}, {"score", line ? line->score : 0}};
}
