#include "features/clubs/showing/chicklet_club_ranks.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/showing/modal_club_card.hpp"
#include "features/social/profile/modal_profile_v2.hpp"

using RankingRow = ChickletClubRanks;

const ClassInfo RankingRow::info(
    "ChickletClubRanks", &MonoChicklet::info, makes<RankingRow>(),
    {field("_best_badge", &RankingRow::_best_badge), field("_ownClubHighlight", &RankingRow::_ownClubHighlight),
     field("_rankFirst", &RankingRow::_rankFirst), field("_rankSecond", &RankingRow::_rankSecond),
     field("_rankThird", &RankingRow::_rankThird), field("_rankHigh", &RankingRow::_rankHigh),
     field("_rankLow", &RankingRow::_rankLow), field("_isMe", &RankingRow::_isMe),
     field("_bestBadgeImage", &RankingRow::_bestBadgeImage),
     field("_userNameDisplayText", &RankingRow::_userNameDisplayText),
     field("_rankDisplayTextHigh", &RankingRow::_rankDisplayTextHigh),
     field("_rankDisplayTextLow", &RankingRow::_rankDisplayTextLow),
     field("_scoreDisplayText", &RankingRow::_scoreDisplayText)},
    {method("tapMe", &RankingRow::tapMe), method("tapClub", &RankingRow::tapClub)});

void RankingRow::initData(const Map& entry) {
    if (_ownClubHighlight) _ownClubHighlight->setActive(false);
    showBest(Convert::text(entry["best"]));
    if (entry.has("name")) _userNameDisplayText->setTypedText(Convert::text(entry["name"]));
    if (entry.has("objectid")) {
        _id = Convert::text(entry["objectid"]);
        Alliance* own = Game::Me()->alliance();
        if (_ownClubHighlight) _ownClubHighlight->setActive(own && own->id() == _id);
    } else if (entry.has("userid")) {
        _id = Convert::text(entry["userid"]);
    }
    if (_isMe) _isMe->setActive(Convert::text(entry["is_me"]) == "1");
    fillChickletData(entry);
}

// Clubs and players have ids of their own, which may be equal.
void RankingRow::fillChickletData(const Map& entry) {
    if (entry.has("user_name")) _userNameDisplayText->setTypedText(Convert::text(entry["user_name"]));
    if (entry.has("rank")) setRankDisplay(Convert::integer32(entry["rank"]).value_or(0));
    if (entry.has("score")) _scoreDisplayText->setText(Format::grouped(Convert::integer(entry["score"]).value_or(0)));
    if (_isMe && !entry.has("objectid") && _id == Game::Me()->id()) _isMe->setActive(true);
}

void RankingRow::showBest(const Text& best) {
    if (!_best_badge) return;
    std::string_view table = best.view().starts_with('t') ? "tiered_rewards" : "tournament_ribbons";
    std::optional<int64_t> id = best.empty() ? std::nullopt : Convert::parseInteger(best.view().substr(1));
    TypeRowPtr badge = id ? TypeSelect::Select(table, static_cast<int32_t>(*id)) : nullptr;
    _best_badge->setActive(badge != nullptr);
    if (badge) Helpers::SetContent(_bestBadgeImage.get(), badge->getRaw("sprite"));
}

void RankingRow::disableAllRankDisplays() {
    for (const auto& display : {_rankFirst, _rankSecond, _rankThird, _rankHigh, _rankLow}) display->setActive(false);
}

void RankingRow::setRankDisplay(int32_t rank) {
    constexpr int32_t lastHigh = 10;
    disableAllRankDisplays();
    bool high = rank >= 1 && rank <= lastHigh;
    const Ref<Object>& display = rank == 1   ? _rankFirst
                                 : rank == 2 ? _rankSecond
                                 : rank == 3 ? _rankThird
                                 : high      ? _rankHigh
                                             : _rankLow;
    display->setActive(true);
    (high ? _rankDisplayTextHigh : _rankDisplayTextLow)->setText(Format::grouped(rank));
}

void RankingRow::tapMe() {
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(_id));
}
void RankingRow::tapClub() {
    ModalClubCard::Show(_id);
}
